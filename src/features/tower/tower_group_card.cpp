/*
 * Draws a card with two faces, both made at once in ctor. Whatever belongs to a face is put
 * through add, which notes a place in view and one outside the clipped window; showDetail then
 * slides one set in and the other out. The fight button lies above the window and stays on both
 * faces. showAsDead puts the beaten state over either face and can be called again with any value.
 */
#include "features/tower/tower_group_card.h"

#include "engine/action.h"
#include "engine/clip.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "tables/npc_group.h"
#include "widgets/gui_creator.h"
#include "widgets/team_slot.h"

namespace zaro {

void NpcTowerMonstorTeam::ctor(int index, int npcGroupId, std::function<void()> fight) {
  setContentSize(kSize);
  std::string number = toText(index);
  picture_ = createButton(g_load_ui + "npc_tower_monstor_item_bg_" + number + ".png", "",
                          {kSize.width / 2, kSize.height / 2}, "btn_group_" + number);
  picture_->setPressScale(1);
  picture_->setOnClickHandlerWithSound([this] { showDetail(!isShowDetail_); });
  addChild(picture_);
  // Clips 10 inside the edges, so parts that have slid out can't be seen. They must therefore be
  // children of view_, not of the card.
  view_ = make<ClipRect>(Rect{10, 10, kSize.width - 20, kSize.height - 20});
  addChild(view_, 1);

  Row group = g_dataManager->getRow("npc_group_info", npcGroupId, "entry");
  // The power is the sum over the angel and all fighters: an angel of 500 with two fighters of 100
  // and 200 gives 800. Ids of 0 or less are empty places and are not looked up.
  int64_t power = group.integer("angel") > 0
                      ? g_dataManager->getRow("angel_info", group.integer("angel"), "entry").integer("ability")
                      : 0;
  for (int npc : unitsOf(group))
    if (npc > 0) power += g_dataManager->getRow("npc_info", npc, "entry").integer("ability");
  // A group without a strongest fighter leaves figure_ null, which showAsDead allows for.
  if (Row strongest = strongestOf(group)) {
    figure_ = createNpcFigure(strongest);
    add(figure_, {kSize.width / 2, 130}, {0, 355}, false);
  }
  auto digits = make<DigitLabel>(toText(power), g_load_ui + "line_num_yellow.png", 13.f, 20.f);
  digits->setScale(1.2f);
  digits->setAnchor(0, 0.5f);
  add(createSprite(g_load_ui + "level_line_img_fight.png"), {86, 356}, {0, 125}, false);
  add(digits, {130, 356}, {0, 125}, false);
  addLineUp(group);
  fight_ = createButton(g_load_ui + "btn/btn_red.png", "", {kSize.width / 2, 22}, "btn_fight_" + number,
                        getTxt("x07001"), 30);
  fight_->setPressScale(1.1f);
  fight_->setOnClickHandlerWithSound(std::move(fight));
  addChild(fight_, 2);
}

void NpcTowerMonstorTeam::addLineUp(const Row& group) {
  // Gives the portrait for a taken place or an empty box, scaled to the same width: a picture 148
  // wide asked for at 74 gets scale 0.5. The test for width keeps the division from zero.
  auto slot = [](bool taken, const Ref<MMPortrait>& portrait, float size) -> Ref<Node> {
    if (taken) portrait->setHeadFlap(-1);
    Ref<Node> node = taken ? Ref<Node>(portrait) : Ref<Node>(createSprite(g_load_ui + "itemBoxEmpty.png"));
    if (node->width() > 0) node->setScale(size / node->width());
    return node;
  };
  int64_t angel = group.integer("angel");
  int kind = angel > 0 ? int(g_dataManager->getRow("angel_info", angel, "entry").integer("angel_entry")) : 0;
  add(slot(kind > 0, make<MMAngelItem>(AngelFace(kind)), 96), {kSize.width / 2, 344}, {0, 140}, true);
  // Units 0 to 2 fill the left column from the top and 3 to 5 the right one, at heights 250, 175
  // and 100. Unit 4 thus stands at 176, 175. Each column hides towards its own side.
  for (int i = 0; int npc : unitsOf(group)) {
    bool left = i < 3;
    Vec2 place{left ? 84.f : 176.f, 250 - 75 * float(i++ % 3)};
    add(slot(npc > 0, make<MMHeroItem>(HeroFace::npc(npc)), 74), place, {left ? -150.f : 150.f, 0}, true);
  }
}

// The card starts on its front, so parts of the detail face begin at their hidden place.
void NpcTowerMonstorTeam::add(const Ref<Node>& node, Vec2 shown, Vec2 way, bool onDetail) {
  node->setPosition(onDetail ? shown + way : shown);
  view_->addChild(node);
  parts_.push_back({node, shown, shown + way, onDetail});
}

void NpcTowerMonstorTeam::showDetail(bool show) {
  isShowDetail_ = show;
  for (auto& part : parts_) {
    bool comes = part.onDetail == show;
    // A quick second tap stops the slide halfway. The new one goes to a fixed place, not by a
    // distance, so the parts still end where they belong.
    part.node->stopAllActions();
    part.node->runAction(
        act::ease(comes ? Ease::BackOut : Ease::BackIn, act::moveTo(0.2f, comes ? part.shown : part.hidden)));
  }
}

// A dead group can't be turned or fought, and the card keeps the face it had.
void NpcTowerMonstorTeam::showAsDead(bool dead) {
  picture_->setEnabled(!dead);
  fight_->setVisible(!dead);
  for (auto& part : parts_)
    if (part.onDetail) part.node->setGrey(dead);
  if (figure_) {
    if (dead) figure_->playAnimationAtEnd(ActionType::DIE);  // it lies there
    else figure_->playAnimation(ActionType::IDLE, true);
  }
  // The old mark goes first, since each refresh of the floor calls this again.
  if (dead_) dead_->removeFromParent();
  dead_ = nullptr;
  if (!dead) return;
  dead_ = make<Node>();
  add_img(g_load_ui + "npc_tower_dead_icon.png", "", kSize.width / 2, 80, dead_.get());
  addChild(dead_, 3);
}

}  // namespace zaro
