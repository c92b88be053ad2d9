/*
 * Builds the tower screen from the place that towerPlace() reports: one scene with two panels over
 * it, the floor view and the group cards, between which showChapter switches. A challenge walks
 * the figure up, asks g_tower for the floor and turns to the groups when the answer is there.
 * While place_.cleared is set, the same button walks on to the next floor instead, and a waiting
 * chest (last_god_chest above 0) holds back both. After a fight with cards still to draw, the
 * screen waits for god_pve_continue before it plays the fall and shows the chest or the arrow.
 */
#include "features/tower/npc_tower.h"

#include "engine/action.h"
#include "features/tower/tower_state.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kChallengeStep = 14180;  // of the guide
constexpr float kMiddle = 332;         // of the window with the floor, from below

// Without a floor it stops before the scene and the panels are made, so these members stay null.
// That is why the handlers test place_.floor before they touch a panel.
void NpcTowerUI::ctor(const OpenArgs& data) {
  uiLayerBg = "angel_train_type_bigBg1";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true, .alwaysOpen = true});
  place_ = towerPlace();
  teamIndex_ = data.getOr<TowerOpen>().teamIndex;
  aloneLayer_ = MMAloneLayer::create();
  aloneLayer_->hide();
  if (!place_.floor) return;
  scene_ = make<TowerScene>(place_);
  scene_->setPosition(width() / 2, kMiddle);
  addChild(scene_);
  // A released tap anywhere on the scene counts as a tap on the waiting chest, or else as a
  // challenge. While the groups are shown it does nothing.
  scene_->setTouchHandler([this](TouchPhase phase, Vec2) {
    if (phase != TouchPhase::Ended || !chapterPanel_->isVisible()) return true;
    auto* chest = award_ ? award_->childByName<MMSButton>("btn_chest") : nullptr;
    if (chest && g_roleData->player.last_god_chest > 0) chest->click();
    else onChallenge(true);
    return true;
  });
  auto frame = createScale9Sprite(g_load_ui + "bg/ui_bg_stone_1.png", {40, 40, 40, 40},
                                  {TowerScene::kSize.width + 40, TowerScene::kSize.height + 40});
  frame->setPosition(width() / 2, kMiddle);
  addChild(frame);
  auto plate =
      add_img(g_load_ui + "npc_tower_title.png", "", width() / 2, kMiddle + TowerScene::kSize.height / 2 + 8, this);
  title_ = createMMLabel("", 30, {plate->width() / 2, plate->height() / 2}, {.maxWidth = plate->width() - 80});
  plate->addChild(title_);

  addFloorView();
  detailPanel_ = make<TowerGroups>(*place_.floor);
  detailPanel_->setPosition(width() / 2, kMiddle);
  addChild(detailPanel_);
  // Registered after the panels exist, since both handlers use them.
  addEventListener(god_pve_continue, this, &NpcTowerUI::onContinue);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &NpcTowerUI::onPlayerChange);
  showProgress();
  // True when the player comes back from a group but the floor still stands, for example with
  // teamIndex_ 2 and no cleared floor: he gets the groups again at once, without a tap.
  bool goesOn = teamIndex_ && !place_.cleared && !place_.atTop && !g_roleData->player.needShowDraw();
  showChapter(!goesOn);                           // with the floor's other groups
  if (g_roleData->player.needShowDraw()) return;  // the cards come first
  // On a cleared floor roleDieEnd chooses between chest and arrow. On a floor still to be fought
  // the chest is shown as well, but as long as none is waiting it has no glow and a tap on it
  // gives just a message.
  if (place_.cleared) roleDieEnd();
  else if (g_roleData->player.last_god_chest > 0 || hasChest(*place_.floor)) setAwardShow(true);
  if (goesOn) askForGroups();
}

void NpcTowerUI::onExit() {
  // The layer is not a child of this screen, so it has to be disposed of by hand.
  if (aloneLayer_) aloneLayer_->dispose();
  BaseUI::onExit();
}

// --- the floor view

void NpcTowerUI::addFloorView() {
  // The panel's origin is the middle of the window, so places within it count from there: y 222
  // lies above the middle, -196 below.
  chapterPanel_ = make<Node>();
  chapterPanel_->setPosition(width() / 2, kMiddle);
  addChild(chapterPanel_);
  addProgress({0, 222});
  addDrops({-170, -196});
  cost_ = createScale9Sprite(g_load_ui + "npc_tower_cost_bg.png", {22, 20, 22, 20}, {210, 44});
  cost_->setPosition(316, -146);
  chapterPanel_->addChild(cost_);
  auto line = createContentNode({{.text = getTxt("x07004"), .fontSize = 22},
                                 {.picture = g_load_ui + "img/costIcon2.png", .scale = 0.7f},
                                 {.text = "x" + place_.floor->info.text("energy"), .fontSize = 22}});
  line->setAnchor(0.5f, 0.5f);
  line->setPosition(cost_->width() / 2, cost_->height() / 2);
  cost_->addChild(line);
  auto button = [this](const char* picture, const char* name, float x, const char* key, std::function<void()> click) {
    auto made = add_btn(g_load_ui + picture + ".png", name, x, -212, chapterPanel_.get(), getTxt(key), 28);
    made->setPressScale(1.1f);
    made->setOnClickHandlerWithSound(std::move(click));
    return made;
  };
  button("btn/btn_blue", "btn_sweep", 228, "x07003", [] { g_systemEventManager->openUI(UI_NPC_TOWER_SWEEP); });
  auto challenge = button("btn/btn_red", "btn_challenge", 404, "x07001", [this] { onChallenge(true); });
  // The guide passes false and gets the groups without the walk.
  g_newGuideManager->setCheckPoint(kChallengeStep, challenge.get(), UI_NPC_TOWER, [this] { onChallenge(false); });
}

// The chapter's floors along a bar, with the chests that wait on some.
void NpcTowerUI::addProgress(Vec2 place) {
  auto shade = make<ColorRect>(Size{TowerScene::kSize.width - 12, 70}, C3_BLACK, 110);
  shade->setAnchor(0.5f, 0.5f);
  shade->setPosition(place.x, place.y);
  chapterPanel_->addChild(shade);
  progress_ = make<MMProcessBar>(g_load_ui + "npc_tower_progress_bg.png", g_load_ui + "npc_tower_progress.png");
  progress_->setPosition(place);
  chapterPanel_->addChild(progress_);
  float length = progress_->totalWidth(), left = place.x - length / 2;
  chapterPanel_->addChild(createMMLabel(getTxt("x07002"), 26, {left - 16, place.y}, {.anchor = {1, 0.5f}}));
  auto& floors = place_.floor->chapter->stages;
  for (size_t i = 0; i < floors.size(); ++i) {
    // With ten floors the first mark stands a tenth along the bar and the last at its right end,
    // which fits showProgress, where the bar is filled by idx out of the number of floors.
    float x = left + length * float(i + 1) / float(floors.size());
    // The flag goes by the floor's own number, not by its place in the loop: 3, 6 and 10 have
    // their own pictures, the rest share number 8.
    int number = floors[i]->idx, flag = number == 10 ? 4 : number == 6 ? 1 : number == 3 ? 2 : 8;
    add_img(g_load_ui + "npc_tower_flag_" + toText(flag) + ".png", "", x + 12, place.y + 18, chapterPanel_.get())
        ->setScale(0.42f);
    if (hasChest(*floors[i]))
      add_img(g_load_ui + "level_box_ele.png", "", x, place.y - 6, chapterPanel_.get())->setScale(0.36f);
  }
}

// As long as a cleared floor is kept, title and bar stay with it. They move to the new floor when
// onShowNextLevel has set place_.cleared to null and calls this again.
void NpcTowerUI::showProgress(float speed) {
  const Stage& shown = place_.cleared ? *place_.cleared : *place_.floor;
  title_->setText(shown.chapter->info.text("name"));
  progress_->setProgress(shown.idx, double(shown.chapter->stages.size()), {.speed = speed});
}

void NpcTowerUI::addDrops(Vec2 place) {
  auto ground = createScale9Sprite(g_load_ui + "npc_tower_drop_bg.png", {30, 30, 30, 30}, {620, 150});
  ground->setPosition(place);
  chapterPanel_->addChild(ground);
  ground->addChild(createMMLabel(getTxt("z00201"), 22, {20, 130}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  auto list = make<MMScrollPanel>(16.f, 8.f, 588.f, 108.f, false);
  for (auto& drop : DropList(int(place_.floor->info.integer("visible_drops")))) {
    auto icon = make<MMDropItem>(drop);
    icon->setScale(0.95f);
    list->addScrollNode(icon, 10);
  }
  ground->addChild(list);
}

// One of the two panels is visible at a time, and chapterPanel_'s visibility is the record of
// which: the touch handler and onBackHandler read it, so both must be switched here together.
void NpcTowerUI::showChapter(bool floorView) {
  chapterPanel_->setVisible(floorView);
  detailPanel_->setVisible(!floorView);
  scene_->setColor(floorView ? C3_WHITE : C3_DARK);
  scene_->showFigures(floorView);
}

void NpcTowerUI::onBackHandler() {
  // The floor is tested first because chapterPanel_ is null without one.
  if (!place_.floor || chapterPanel_->isVisible()) return onCloseHandler();
  showChapter(true);
  scene_->putBack();
}

// --- up to the enemies

void NpcTowerUI::onChallenge(bool walk) {
  // The chest comes before all else, even before walking on from a cleared floor. If it is on
  // screen it hops five times, 0.2 seconds a hop, so for one second.
  if (g_roleData->player.last_god_chest > 0) {
    g_alertManager->floatMsg(getTxt("x07030"));
    if (award_)
      award_->runAction(act::repeat(5, act::sequence({act::moveBy(0.1f, {0, 5}), act::moveBy(0.1f, {0, -5})})));
    return;
  }
  if (place_.cleared) return onShowNextLevel();
  if (!walk) return askForGroups();
  // The block lasts for the whole walk; askForGroups lifts it when walkUp calls back.
  block(true);
  scene_->putBack();
  scene_->walkUp([this] { askForGroups(); });
}

// The answer may come after the screen is closed, so both callbacks hold it weakly and test it.
// The first turns to the groups, the last just puts the scene back and leaves the panels as they
// are.
void NpcTowerUI::askForGroups() {
  block(false);
  g_tower->floor.ask(
      [screen = Weak<NpcTowerUI>(this)] {
        if (!screen) return;
        screen->scene_->putBack();
        screen->showChapter(false);
      },
      false,
      [screen = Weak<NpcTowerUI>(this)] {
        if (screen) screen->scene_->putBack();
      });
}

// --- a cleared floor

void NpcTowerUI::onContinue() {
  if (!place_.floor) return;
  // Without a group just fought there is no fall to play, so it goes straight to chest or arrow.
  if (!teamIndex_) return roleDieEnd();
  block(true);
  showControls(false);
  // The exchange sets teamIndex_ to 0 at once, so a second event doesn't play the fall again.
  scene_->fall(std::exchange(teamIndex_, 0), [this] {
    block(false);
    showControls(true);
    roleDieEnd();
  });
}

void NpcTowerUI::showControls(bool shown) {
  cost_->setVisible(shown);
  chapterPanel_->childByName("btn_challenge")->setVisible(shown);
}

// The chest goes before the arrow. When it has been opened, onPlayerChange takes it away and shows
// the arrow in its place.
void NpcTowerUI::roleDieEnd() {
  if (g_roleData->player.last_god_chest > 0) setAwardShow(true);
  else showNextArrow(place_.cleared);
  if (place_.atTop) g_alertManager->popupMsg(getTxt("x07035"), C3_YELLOW);
}

// The old arrow is removed first, so a repeated call never leaves two of them.
void NpcTowerUI::showNextArrow(bool show) {
  if (arrow_) arrow_->removeFromParent();
  arrow_ = show ? add_img(g_load_ui + "battle_go_tip.png", "tower_next", 320, 0, chapterPanel_.get()) : nullptr;
  if (arrow_)
    arrow_->runAction(act::repeatForever(act::sequence({act::moveBy(0.7f, {30, 0}), act::moveBy(0.7f, {-30, 0})})));
}

// Needs place_.cleared, which onChallenge has tested. The chapters are compared before the pointer
// is set to null, as the callbacks still need the result.
void NpcTowerUI::onShowNextLevel() {
  bool newChapter = place_.cleared->chapter != place_.floor->chapter;
  showNextArrow(false);
  setAwardShow(false);
  setWalkPending(false);
  place_.cleared = nullptr;
  block(true);
  if (newChapter) g_alertManager->popupMsg(getTxt("x07034"), C3_YELLOW);
  scene_->goOn(
      [this, newChapter] {
        // For a new chapter the bar is emptied first, so that it fills from the left and doesn't
        // run back from the old chapter's end.
        if (newChapter) progress_->setProgress(0, 1);
        showProgress(newChapter ? 2 : 0.5f);
      },
      [this] {
        // The chest now belongs to the new floor, and the block from above ends here.
        setAwardShow(hasChest(*place_.floor));
        block(false);
      });
}

// The chest at the end of some floors: it glows when it can be opened.
void NpcTowerUI::setAwardShow(bool show) {
  // The chest is rebuilt on each call, so its glow follows the present last_god_chest. A null
  // award_ means that none is shown.
  if (award_) award_->removeFromParent();
  award_ = nullptr;
  if (!show) return;
  award_ = make<Node>();
  award_->setPosition(410, -20);
  chapterPanel_->addChild(award_);
  if (g_roleData->player.last_god_chest > 0) {
    add_img(g_load_ui + "level_box_circle.png", "", 0, 0, award_.get())
        ->runAction(act::repeatForever(act::rotateBy(6, 360)));
  }
  add_btn(g_load_ui + "level_box_ele.png", "btn_chest", 0, 0, award_.get())->setOnClickHandlerWithSound([this] {
    openChest();
  });
}

void NpcTowerUI::openChest() {
  if (g_roleData->player.last_god_chest <= 0) {
    g_alertManager->floatMsg(getTxt("x07038"));
    return;
  }
  auto* button = award_ ? award_->childByName<MMSButton>("btn_chest") : nullptr;
  if (!button) return;
  // The answer just shows the rewards. The chest itself goes when the change of last_god_chest
  // reaches onPlayerChange.
  spend<proto::TowerChestRes>(*button, proto::TowerChestReq(), this,
                              [](const proto::TowerChestRes& reply) { showRewards(reply.drops()); });
}

// --- news of the server, whoever asked for them

void NpcTowerUI::onPlayerChange(const FieldChanges& changes) {
  if (!place_.floor) return;
  if (isFloorCleared(changes)) {  // the fight's end was told late
    // The screen is closed and opened anew, so that ctor reads the place again with the floor
    // cleared. Nothing of this instance is used afterwards.
    onCloseHandler();
    g_functionType->openUIByIdNotCheck(FunctionType::NPC_TOWER);
    return;
  }
  if (changes.has("fight_status")) scene_->refresh();
  // Goes on when the chest has just been used up; other changes leave chest and arrow alone.
  if (!changes.has("last_god_chest") || g_roleData->player.last_god_chest > 0) return;
  setAwardShow(false);
  showNextArrow(place_.cleared);
}

}  // namespace zaro
