/*
 * Shows won rewards one after another on a shaded screen until the player confirms. reveal() adds
 * one cell and hands it a callback; once the cell's coin has appeared, after the entrance in the
 * case of a hero, the callback waits a little and calls reveal() again. Closing by button, back
 * key or, after letThrough(), a tap anywhere ends in onSureClick(), which removes the panel and
 * then tells the one who opened it.
 */
#include "widgets/reward_panel.h"

#include "base/text.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "model/client_player.h"
#include "model/reward_name.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"
#include "widgets/entrance_stage.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {
namespace {

constexpr int kInRow = 5;
constexpr float kCellWidth = 190, kCellHeight = 190, kAround = 36;
constexpr float kBelowName = 24;  // from a cell's lower edge to its name

// The light behind a reward, by how rare it is; 0: none.
int sphereOf(const DropRecord& drop) {
  switch (drop.drop_type) {
    case HERO_TYPE:
      // The star names a picture from 1 to 6, so values outside are pulled to the nearest; a hero
      // therefore always has a light.
      return int(std::clamp<int64_t>(g_dataManager->getRow("hero_info", drop.item_id, "entry").integer("star"), 1, 6));
    case ANGEL_TYPE: return 3;
    case COST_ARENA_COIN_TYPE:
    case COST_ANGEL_TRY_COIN_TYPE:
    case COST_BAN_PICK_TYPE:
    case COST_KUA_ARENA_TYPE: return 2;
    case ITEM_TYPE: {
      Row item = g_dataManager->getItemData(drop.item_id);
      int64_t quality = item.integer("quality");
      if (quality < 3 || !ItemClass::shinesWhenWon(item.integer("class"))) return 0;
      // Qualities 3, 4 and 5 give 1, 2 and 3, while 6 gives 2 like quality 4.
      return quality == 6 ? 2 : int(quality - 2);
    }
    default: return 0;
  }
}

}  // namespace

Ref<MMDropRewardPanel> showRewards(const DropList& rewards, Node* owner, std::function<void()> closed) {
  auto panel = make<MMDropRewardPanel>(rewards);
  // The callback is set before the panel joins the layer. The constructor has already revealed the
  // first reward by then.
  panel->onClosed(owner, std::move(closed));
  g_LayerManager->dragLayer->addChild(panel, nullptr, LayerDepth::Panel);
  return panel;
}

void MMDropRewardPanel::ctor(const DropList& rewards) {
  rewards_ = rewards;
  float width = g_gameManager->sceneWidth, height = g_gameManager->sceneHeight;
  setContentSize({width, height});
  shade_ = make<GameMaskPanel>(MaskStyle{.opacity = 190});
  addChild(shade_, -10);
  auto title = add_img(g_load_ui + "angelTrain_buy_buff_panel_titleBg.png", "", width / 2, height - 90, this);
  title->addChild(
      createMMLabel(getTxt("f00033"), 36, {title->width() / 2, title->height() / 2}, {.color = C3_YELLOW_GOLD}));

  sureBtn_ = add_btn(g_load_ui + "common_big1.png", "reward_btn_ok", width / 2, 84, this, getTxt("c00031"), 30);
  sureBtn_->setOnClickHandlerWithSound([this] { onSureClick(); });
  onBackKey(this, [this] {
    onSureClick();
    return !letsThrough_;
  });

  // A single row stands in the middle of the free place, more of them scroll in it.
  int rows = (int(rewards.size()) + kInRow - 1) / kInRow;
  // Title and button take 270 of the height. On a screen 640 high 370 remain; one row needs 190 +
  // 72 = 262, so the panel starts at 130 + 54 = 184. Only what exceeds the place scrolls and
  // bounces.
  float place = height - 270;
  float needed = float(rows) * kCellHeight + 2 * kAround + (rows > 2 ? kBelowName : 0);
  float shown = std::min(place, needed);
  scrollPanel_ = make<MMScrollPanel>(0.f, 130 + (place - shown) / 2, width, shown);
  scrollPanel_->setInnerContainerSize({width, needed});
  scrollPanel_->setBounceEnabled(needed > place);
  addChild(scrollPanel_);
  if (g_mediaManager) g_mediaManager->playEffect("common_awardvoice");
  reveal();
}

void MMDropRewardPanel::reveal() {
  if (next_ >= rewards_.size()) return;
  // next_ moves on before the cell is made, so the next call takes the next reward. With fewer
  // than five rewards inRow is their number, which centres the row: three stand at -190, 0 and 190
  // from the middle. Later rows keep the columns of the first.
  int index = int(next_++), inRow = std::min(int(rewards_.size()), kInRow), row = index / kInRow;
  const DropRecord& reward = rewards_[size_t(index)];
  auto follow = [this, wait = reward.drop_type == HERO_TYPE ? 0 : 0.2f] {  // a hero's entrance took long enough
    performWithDelay([this] { reveal(); }, wait);
  };
  auto cell = make<MMAwardDropItem>(reward, follow);
  cell->setPosition(width() / 2 + (float(index % kInRow) - float(inRow - 1) / 2) * kCellWidth,
                    scrollPanel_->inner().height() - kAround - (float(row) + 0.5f) * kCellHeight);
  scrollPanel_->inner().addChild(cell);
  float room = scrollPanel_->inner().height() - scrollPanel_->height();
  // Runs at the first cell of the third row and of each later one. With four rows the content is
  // 856 high; if 452 are in view, room is 404, so the third row scrolls to -190 and the fourth to
  // 0, the lower end.
  if (room > 0 && row > 1 && index % kInRow == 0)  // two whole rows are in view
    scrollPanel_->setScrollMoveHdr(-std::max(0.f, room - float(row - 1) * kCellHeight - kBelowName), 0.2f);
}

void MMDropRewardPanel::letThrough() {
  letsThrough_ = true;
  shade_->setOpacity(150);  // lighter, since the screen below can be tapped
  // An invisible lid above the content catches the tap that closes the panel.
  auto lid = make<GameMaskPanel>(MaskStyle{.opacity = 0, .touchable = false});
  addChild(lid, 10);
  lid->setTouchHandler([this, lid = lid.get()](TouchPhase phase, Vec2) {
    if (phase != TouchPhase::Began) return false;
    if (!engine().touches().isRead(*lid)) return true;  // the tap was meant for what was there before
    onSureClick();
    return false;
  });
  // Above the lid, which has order 10, so the button keeps its own taps.
  sureBtn_->setZOrder(11);
}

void MMDropRewardPanel::onClosed(Node* owner, std::function<void()> closed) {
  owner_ = owner;
  closed_ = std::move(closed);
  owned_ = owner != nullptr;
}

void MMDropRewardPanel::onSureClick() {
  // Both locals are filled before removeFromParent(), which may destroy the panel. Taking closed_
  // out also keeps a second call from telling twice. If an owner was given, it is told only while
  // it is still running.
  auto closed = std::exchange(closed_, {});
  bool wanted = !owned_ || (owner_ && owner_->isRunning());
  removeFromParent();
  if (closed && wanted) closed();
}

Ref<MMNode> createRewardCoin(const DropRecord& reward) {
  auto coin = make<MMNode>();
  coin->setAnchor(0.5f, 0.5f);
  coin->setContentSize({kCellWidth, kCellHeight});
  // What is shown can differ from what was given, so everything below goes by drop and not by
  // reward.
  DropRecord drop = shownDrop(reward);
  auto icon = make<MMDropItem>(drop);
  Vec2 middle{kCellWidth / 2, kCellHeight / 2 + 16};
  if (int sphere = sphereOf(drop)) {
    auto light = createSprite(g_load_ui + "tavern_sphere" + toText(sphere) + ".png", middle.x, middle.y);
    light->runAction(act::repeatForever(act::rotateBy(6, 360)));
    light->setOpacity(0);
    // Starts at 0.6 seconds, when the flash (0.5) and the icon's fade-in (0.1) are over.
    light->runAction(act::sequence({act::delay(0.6f), act::fadeIn(0.3f)}));
    coin->addChild(light, 1);
  }
  RewardName name = getitemstring(drop.drop_type, drop.item_id);
  if (drop.drop_type == ITEM_TYPE && g_dataManager->getItemData(drop.item_id).integer("class") == ItemClass::SoulStone)
    name.color = C3_PURPLE;
  // Assets show their amount where others have a name, so the icon's own number goes. An amount of
  // 1 leaves the label empty.
  if (ClientPlayer::checkTypeIsAsset(drop.drop_type)) {
    name = {drop.amount > 1 ? getShowNum(drop.amount) : ""};
    icon->hideNum();
  }
  auto label =
      createMMLabel(name.text, 24, {middle.x, middle.y - 76}, {.color = name.color, .maxWidth = kCellWidth - 10});
  coin->addChild(label, 2);
  icon->setAnchor(0.5f, 0.5f);
  icon->setPosition(middle);
  coin->addChild(icon, 2);
  // Out of the flash the icon bursts in, and its text with it.
  constexpr float kFlash = 0.5f, kBurst = 0.1f;
  icon->setScale(0.3f);
  icon->setOpacity(0);
  // After the flash the icon grows from 0.3 to 1.5 and settles at 1, both within 0.2 seconds, the
  // time in which the label fades in.
  icon->runAction(act::sequence(
      {act::delay(kFlash),
       act::spawn({act::fadeIn(kBurst), act::sequence({act::scaleTo(kBurst, 1.5f), act::scaleTo(kBurst, 1)})})}));
  label->setOpacity(0);
  label->runAction(act::sequence({act::delay(kFlash), act::fadeIn(2 * kBurst)}));
  playEffect(*coin, "card_baopo_ef", "body", middle, 3);
  return coin;
}

void MMAwardDropItem::ctor(const DropRecord& reward, std::function<void()> shown) {
  setAnchor(0.5f, 0.5f);
  setContentSize({kCellWidth, kCellHeight});
  // An entrance may outlast the panel. If the cell is gone when it ends, nothing happens, and
  // shown, which holds a bare pointer to the panel, isn't called.
  auto appear = [cell = Weak<Node>(this), reward, shown = std::move(shown)] {
    if (!cell) return;
    auto coin = createRewardCoin(reward);
    coin->setPosition(kCellWidth / 2, kCellHeight / 2);
    cell->addChild(coin);
    if (shown) shown();
  };
  // Without an entrance appear() runs inside this constructor, before reveal() has placed the
  // cell. That works because the callback from reveal() only schedules the next reward and doesn't
  // touch the cell.
  if (reward.drop_type == HERO_TYPE) playEntrance(make<TavernHeroStage>(reward, appear));
  else appear();
}

}  // namespace zaro
