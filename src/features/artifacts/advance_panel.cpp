/*
 * Shows what an artifact becomes at its next stage and what that costs, and orders the step. Each
 * update or change of items rebuilds the content from the stored artifact: the two stages, the
 * attribute that opens, and the recipe with what the player has of it. The button lives outside
 * that content and is enabled when the recipe allows the step. A successful reply opens a second
 * panel, which plays a short animation of the old stage turning into the new one.
 */
#include "features/artifacts/advance_panel.h"

#include "engine/action.h"
#include "features/artifacts/get_path_panel.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "qx/node_effects.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/spend.h"

namespace zaro {

void AdvancePanel::ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window) {
  window_ = window;
  setContentSize(kArtifactTab);
  button_ = add_btn(g_load_ui + "btn/btn_gold.png", "btn_advance", kArtifactTab.width / 2, 50, this, getTxt("f00275"));
  button_->setOnClickHandlerWithSound([this] { onAdvanceClick(); });
  // The recipe shows how many parts the player owns, so a change of items redraws it and may
  // enable the button.
  qx_eventManager->addEventListener<ItemChange>(INFO_CHANGE_NTF_ITEM, this, [this](const ItemChange&) { show(); });
  update(data);
}

void AdvancePanel::update(const proto::ArtifactRes& data) {
  artifact_ = ArtifactInfo(data.af_info().base_info());
  show();
}

static void addAttribute(Node& parent, const std::vector<ArtifactAttr>& opened, Vec2 middle) {
  // Nothing is drawn when no attribute opens; of several, the first is shown.
  if (opened.empty()) return;
  auto line = make<RecordText>(getTxt("f00272") + "  ", opened[0].name() + "+" + toText(opened[0].attr_value),
                               RecordStyle{.valuePosition = {120, 0}, .fieldColor = C3_WHITE2, .valueColor = C3_GREEN});
  line->setPosition(middle.x - 120, middle.y);
  parent.addChild(line);
}

void AdvancePanel::show() {
  // The rebuild removes the old content whole, so what belongs to a single state must be added to
  // content_ and not to the panel.
  if (content_) content_->removeFromParent();
  content_ = make<MMNode>();
  addChild(content_);
  auto box = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {650, 230}, {0, 0});
  box->setPosition(25, 284);
  content_->addChild(box);

  // 0 means that the last stage is reached: the artifact then stands alone in the middle, and the
  // button is disabled. The preview is told of the 0 too.
  int next = ArtifactDataHelp::getNextEntry(artifact_.entry);
  window_.preview(next, artifact_.level);
  if (!next) {
    addStage(artifact_, 350);
    add_txt(24, getTxt("f00273"), 350, 308, content_.get(), {.color = C3_GOLD});
    return button_->setEnabled(false);
  }
  addStage(artifact_, 190);
  auto arrow = add_img(g_load_ui + "upstar_fight_arrow.png", "", 350, 430, content_.get());
  arrow->runAction(act::repeatForever(act::sequence({act::moveBy(0.5f, {10, 0}), act::moveBy(0.5f, {-10, 0})})));
  ArtifactInfo after(next);
  // Built from the entry alone, the next stage knows no level, so the present one is carried over.
  after.level = artifact_.level;
  addStage(after, 510);
  addAttribute(*content_, ArtifactDataHelp::getNextActiveInfo(artifact_.entry, artifact_.level), {350, 308});

  auto recipe = ArtifactDataHelp::getCompositeByEntry(next, artifact_.level);
  addRecipe(recipe);
  // Set on each rebuild, as the button outlives the content and would keep its former state.
  button_->setEnabled(recipe.isCanAdv);
}

void AdvancePanel::addStage(const ArtifactInfo& artifact, float x) {
  auto icon = make<MMPieceItem>(artifact.picture(), DropItemStyle{.tips = true});
  // x is the middle of the stage while the icon is placed by its left edge, hence half its size
  // less; the name below is centred on x itself.
  icon->setPosition(x - MMDropItem::kSize / 2, 376);
  content_->addChild(icon);
  add_txt(22, artifact.name(), x, 352, content_.get(), {.color = getQualityColor(artifact.quality()), .maxWidth = 280});
}

void AdvancePanel::addRecipe(const ArtifactDataHelp::Recipe& recipe) {
  add_txt(22, getTxt("f00274"), 40, 262, content_.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  constexpr float kStep = 150;
  // Centres a row of one icon more than the parts, as the artifact itself comes first. Two parts
  // give three icons, at 200, 350 and 500.
  float x = 350 - kStep * float(recipe.need.size()) / 2;
  auto add = [&](const ArtifactInfo& item, std::function<void()> click, int64_t have, int64_t need,
                 const char* before) {
    auto icon = make<MMPieceItem>(item.picture(), DropItemStyle{.tips = false, .click = std::move(click)});
    icon->setPosition(x - MMDropItem::kSize / 2, 134);
    icon->setName("need_" + toText(item.entry));
    content_->addChild(icon);
    auto amount = make<MMNumPerNumLabel>(22.f);
    amount->updateShow(before + toText(have), toText(need), have >= need ? C3_GREEN : C3_RED,
                       have >= need ? C3_GREEN : C3_WHITE);
    amount->setAnchor(0.5f, 0.5f);
    amount->setPosition(x, 114);
    content_->addChild(amount);
    // `add` moves the place on for the next call, so the order of calls is the order from left to
    // right.
    x += kStep;
  };
  // The artifact itself, with its level; while that is short, a tap leads to where it grows.
  add(
      artifact_,
      [this, short_ = artifact_.level < recipe.needLevel] {
        // Level 12 of a needed 20 leads to feeding; at 20 or more the tap does nothing.
        if (short_) window_.toFeeding();
      },
      artifact_.level, recipe.needLevel, "Lv.");
  for (auto& part : recipe.need) {
    add(
        ArtifactInfo(part.entry),
        [this, entry = part.entry] { make<ArtifactGetPathPanel>(entry)->show(*window_.screen); },
        g_roleData->getItemNum(part.entry), part.amount, "");
  }
  auto cost = make<ResIconNum>(COST_COIN_TYPE, recipe.cost);
  cost->markIfMissing();
  cost->setAnchor(0, 0.5f);
  cost->setPosition(60, 50);
  content_->addChild(cost);
}

void AdvancePanel::onAdvanceClick() {
  proto::ArtifactAdvanceReq request;
  request.set_id(artifact_.id);
  *request.mutable_seen() = artifact_.seen();
  // The artifact is copied into the callback, because an update may replace artifact_ before the
  // reply is handled and the old stage would be lost.
  spend<proto::ArtifactAdvanceRes>(
      *button_, request, this, [this, before = artifact_](const proto::ArtifactAdvanceRes& reply) {
        ArtifactInfo after(reply.af_advance_up_info().base_info());
        window_.screen->addChild(make<ArtifactAdvSucPanel>(before, after), LayerDepth::Dialog);
      });
}

// --- the show

void ArtifactAdvSucPanel::ctor(const ArtifactInfo& before, const ArtifactInfo& after) {
  Vec2 middle{g_gameManager->winSize.width / 2, g_gameManager->winSize.height / 2};
  addChild(make<GameMaskPanel>(MaskStyle{.opacity = 200}), -1);
  onBackKey(this, [this] {
    removeFromParent();
    return true;
  });
  // The parts follow one another by their delays: the old stage at 0, the arrow from 0.1 to 0.4
  // seconds, the new stage at 0.4, the title at 0.5, and the attribute with the button at 0.6.
  // Changing one delay means checking its neighbours.
  auto title = createSprite(g_load_ui + "artifact/adv_suc.png", middle.x, middle.y + 190);
  title->setScale(0);
  title->runAction(act::sequence({act::delay(0.5f), act::ease(Ease::BackOut, act::scaleTo(0.1f, 1))}));
  shimmer(title.get(), 150, 1.2f);
  addChild(title);

  auto card = [&](const ArtifactInfo& artifact, float delay, float from, float to) {
    auto node = make<MMNode>();
    auto icon = make<MMPieceItem>(artifact.picture());
    icon->setPosition(-MMDropItem::kSize / 2, -20);
    node->addChild(icon);
    add_txt(24, artifact.name(), 0, -44, node.get(), {.color = getQualityColor(artifact.quality())});
    node->setPosition(middle + Vec2{from, 20});
    node->setOpacity(0);
    node->runAction(
        act::sequence({act::delay(delay), act::spawn({act::fadeIn(0.1f), act::moveTo(0.1f, middle + Vec2{to, 20})})}));
    addChild(node);
  };
  card(before, 0, -170, -170);
  // Starts where the old stage stands and slides to the right, as if it came out of it; the old
  // one has equal ends and just fades in.
  card(after, 0.4f, -170, 170);
  auto arrow = createSprite(g_load_ui + "upstar_fight_arrow.png", middle.x - 30, middle.y + 50);
  arrow->setVisible(false);
  // The moves add up to 30, which takes the arrow from 30 left of the middle to the middle, with a
  // small swing back on the way.
  arrow->runAction(act::sequence({act::delay(0.1f), act::show(), act::moveBy(0.1f, {30, 0}),
                                  act::moveBy(0.1f, {-15, 0}), act::moveBy(0.1f, {15, 0})}));
  addChild(arrow);

  auto end = make<MMNode>();
  // Takes the entry from before the step, as the lookup gives what the following stage opens;
  // asked with the new entry it would tell of the stage after.
  addAttribute(*end, ArtifactDataHelp::getNextActiveInfo(before.entry, after.level), middle + Vec2{0, -90});
  auto ok = add_btn(g_load_ui + "btn/btn_gold.png", "btn_ok", middle.x, middle.y - 190, end.get(), getTxt("f00013"));
  ok->setOnClickHandlerWithSound([this] { removeFromParent(); });
  // Its children have screen positions, so the node must end at 0: it starts 100 below and rises
  // by 100.
  end->setY(-100);
  end->setVisible(false);
  end->runAction(act::sequence({act::delay(0.6f), act::show(), act::moveBy(0.1f, {0, 100})}));
  addChild(end);
}

}  // namespace zaro
