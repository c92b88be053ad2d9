/*
 * Finds the fighters of a stage's enemy group, and shows one in a slot that can be filled again
 * and again. The entry a slot keeps is 0 whenever no npc_info row was found, and the tip, the
 * empty frame and the talking team go by that. The talk runs as a loop of delayed calls on its own
 * node, each picking a slot at random and arranging the next.
 */
#include "widgets/team_slot.h"

#include <tuple>

#include "engine/action.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "tables/hero_quality.h"
#include "tables/npc_group.h"
#include "widgets/chat_bubble.h"
#include "widgets/gui_creator.h"
#include "widgets/tips.h"

namespace zaro {

constexpr float kScale = 0.8f;
constexpr Vec2 kMiddle{CoinTryItem::kSize.width / 2, CoinTryItem::kSize.height / 2};

Row firstGroupOf(int64_t stage) {
  int64_t group = g_dataManager->getRow("stage_info", stage, "entry").integer("group0");
  return group > 0 ? g_dataManager->getRow("npc_group_info", group, "entry") : Row();
}

// Entries of 0 or less and those without a row are passed over; if none is left, the result is an
// empty row. Tuples compare from left to right: at equal ability the one with more hero_quality
// rows wins, and then the higher entry.
Row strongestOf(const Row& group) {
  Row best;
  auto strength = [](const Row& npc) {  // among equals a hero comes first
    return std::tuple(npc.integer("ability"),
                      g_dataManager->getTableData("hero_quality", npc.text("entry"), "prototype").size(),
                      npc.integer("entry"));
  };
  for (int entry : unitsOf(group)) {
    Row npc = entry > 0 ? g_dataManager->getRow("npc_info", entry, "entry") : Row();
    if (npc && (!best || strength(npc) > strength(best))) best = npc;
  }
  return best;
}

Ref<MMArmatureBox> createNpcFigure(const Row& npc, bool toLeft) {
  auto figure = createArmature("avt/hero1/" + npc.text("image_id") + "/" + npc.text("image_id"));
  float zoom = float(npc.number("image_zoom_rate"));
  // A negative x scale mirrors the figure, while the height keeps its sign.
  figure->setScale(toLeft ? -zoom : zoom, zoom);
  figure->playAnimation(ActionType::IDLE, true);
  return figure;
}

void CoinTryItem::ctor(int npcEntry, const TeamSlotStyle& style) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  bg_ = add_img(g_load_ui + "itemBoxEmpty.png", "", kMiddle.x, kMiddle.y, this);
  heroItem_ = make<MMHeroItem>();
  addChild(heroItem_, 1);
  // Set once, as heroItem_ stays for the slot's whole life; npcEntry_ is read at the press and so
  // fits the latest data.
  setPressTip(*heroItem_, [this]() -> Ref<Node> {
    constexpr int description = 2;
    return npcEntry_ ? make<TipHero>(npcEntry_, description) : nullptr;
  });
  registData(npcEntry, style);
}

// Starts by undoing what earlier data left: the name and tick are removed, and the portrait gets
// its place and scale back, since an interrupted reveal can leave it at any size down to 0.
void CoinTryItem::registData(int npcEntry, const TeamSlotStyle& style) {
  for (auto& former : {std::exchange(nameLabel_, nullptr), std::exchange(check_, nullptr)})
    if (former) former->removeFromParent();
  stopAllActions();
  heroItem_->stopAllActions();
  heroItem_->setPosition(kMiddle);
  heroItem_->setScale(kScale);
  Row npc = npcEntry > 0 ? g_dataManager->getRow("npc_info", npcEntry, "entry") : Row();
  npcEntry_ = npc ? npcEntry : 0;
  faceAt_ = style.faceAt;
  bg_->setVisible(!npc);
  heroItem_->setVisible(bool(npc));
  if (!npc) return;
  heroItem_->init(HeroFace::npc(npcEntry));
  heroItem_->setHeadFlap(float(faceAt_));
  if (style.level > 0) heroItem_->showLevel(style.level);
  else heroItem_->hideLevel();
  if (style.name) {
    int64_t quality = npc.integer("quality"), marks = marksOf(quality);
    nameLabel_ = createMMLabel(npc.text("name") + (marks ? "+" + toText(marks) : ""), 24, {kMiddle.x, -20},
                               {.color = getHeroColor(quality), .maxWidth = 170});
    addChild(nameLabel_);
  }
  if (style.ownedTick && g_roleData->getHeroByEntry(npcEntry)) {
    check_ = add_img(g_load_ui + "sign_checkIcon.png", "", kSize.width - 12, 14, this);
    check_->setScale(0.6f);
    check_->setZOrder(2);
  }
  // 0 also goes through the reveal, just without a wait.
  if (style.revealAfter >= 0) reveal(style.revealAfter);
}

// Turns round what registData has just set: the empty frame is shown and the portrait hidden until
// the burst. The frame goes 0.4 seconds into the portrait's growth of 0.5, when it is nearly
// covered.
void CoinTryItem::reveal(float after) {
  bg_->setVisible(true);
  heroItem_->setVisible(false);
  performWithDelay(
      [this] {
        playEffect(*this, "card_baopo_ef", "body", kMiddle, 2);
        heroItem_->setVisible(true);
        heroItem_->setScale(0);
        heroItem_->runAction(act::ease(Ease::BackOut, act::scaleTo(0.5f, kScale)));
        performWithDelay([this] { bg_->setVisible(false); }, 0.4f);
      },
      after);
}

void CoinTryItem::talk() {
  // The text x02050 holds the count. With 5 lines a draw of 3 reads x02053.
  int64_t lines = toInt(getTxt("x02050"));  // how many there are; they follow
  // The bubble is put into the parent and placed in its coordinates, so a slot without one stays
  // silent.
  if (lines < 1 || !parent()) return;
  std::string line = getTxt("x0" + toText(2050 + randomBetween(1, int(lines))));
  auto bubble = make<MMChatBubble>();
  Vec2 place = position() + Vec2{0, 20};
  bubble->show(parent(), line, place.x, place.y, {.seconds = 3, .style = 2, .arrow = faceAt_ < 0 ? 2 : 1});
  constexpr float size = 0.8f;
  bubble->setScale(0);
  // Swells to 1.2 * 0.8 = 0.96 and settles at 0.8.
  bubble->runAction(
      act::sequence({act::ease(Ease::BackOut, act::scaleTo(0.25f, 1.2f * size)), act::scaleTo(0.05f, size)}));
}

void TeamTalk::ctor(std::vector<Ref<CoinTryItem>> team) {
  // Empty slots would have nobody to speak; if no one remains, next() returns at once and no loop
  // starts.
  std::erase_if(team, [](auto& one) { return !one->npcEntry(); });
  talkList_ = std::move(team);
  next(2);
}

void TeamTalk::next(float seconds) {
  if (talkList_.empty()) return;
  performWithDelay(
      [this] {
        talkList_[size_t(randomBetween(0, int(talkList_.size()) - 1))]->talk();
        // The first line comes after 2 seconds, later ones 4 to 10 seconds apart. The same slot
        // may be drawn twice running.
        next(float(randomBetween(4, 10)));
      },
      seconds);
}

}  // namespace zaro
