/*
 * Drives the line-up screen with taps and drags in a running game and checks the heroes and angel
 * it holds against what the client has stored. The fixture opens the screen for a stage, lets it
 * settle and returns it as a LineFrame, so the tests can press nodes by name and read the state
 * directly. The reference belongs to the screen now open; a test that leaves and comes back has to
 * call open again.
 */
#include "engine/find.h"
#include "engine/touch.h"
#include "features/lineup/line_frame.h"
#include "model/drag_manager.h"
#include "model/role_data.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "shell/open/level_line_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class LineUpTest : public GameTest {
 protected:
  // The cast to a reference throws when the topmost UI is some other screen, which ends the test
  // at once. The pause comes first so that the screen is up before it is asked for.
  LineFrame& open(int stage = 10000) {
    g_systemEventManager->openUI(UI_LEVEL_LINE, LevelLineOpen{.dstLevel = stage});
    play(1.5f);
    return dynamic_cast<LineFrame&>(*g_systemEventManager->getFirstUI());
  }
  static LineUp saved() { return readLayInfoFromFront(LineType::STORE_TYPE_LEVEL); }
};

TEST_F(LineUpTest, OneKeyPutsWarriorsInFrontAndTheNextVisitFindsThem) {
  login("mid");
  LineFrame* line = &open();
  step("tap btn_one");
  LineUp lineUp = line->rightLineInfo();
  EXPECT_EQ(line->heroNum(), 5);
  EXPECT_NE(lineUp.angel, 0);
  // Places 1 to 3 are the front row and the place behind lies three further on: place 1 compares
  // heroes[0] with heroes[3]. An empty place holds 0 and is skipped; the rule broken would be a
  // type 1 hero behind one of another type.
  for (int place = 1; place <= 3; ++place) {
    int here = lineUp.heroes[size_t(place) - 1], behind = lineUp.heroes[size_t(place) + 2];
    if (here && behind && RoleData::getHeroType(behind) == 1) {
      EXPECT_EQ(RoleData::getHeroType(here), 1) << place;
    }
  }
  step("tap baseUIBackBtn");
  EXPECT_EQ(saved().heroes, lineUp.heroes);
  line = &open();
  EXPECT_EQ(line->rightLineInfo().heroes, lineUp.heroes);
  EXPECT_EQ(line->angelID(), lineUp.angel);
}

TEST_F(LineUpTest, HeroesGoUpAndDownByTapsAndChangePlacesByDragging) {
  login("mid");
  LineFrame& line = open();
  step("tap btn_one");
  step("tap left_hero_coin_9");  // no room for a sixth
  step("wait 最多上阵五名英雄");
  EXPECT_EQ(line.heroNum(), 5);
  auto before = line.rightLineInfo().heroes;
  // 120 to the left is the place behind, so heroes[0] and heroes[3] trade and nobody else moves.
  step("drag Rect_Coin_1 -120 0");
  auto after = line.rightLineInfo().heroes;
  EXPECT_EQ(after[0], before[3]);
  EXPECT_EQ(after[3], before[0]);
  step("drag Rect_Coin_2 0 -600");  // beside every place: back where it was
  EXPECT_EQ(line.rightLineInfo().heroes, after);
  play(1);
  int power = line.getLayFightAbility();
  step("tap Rect_Coin_2");
  EXPECT_EQ(line.heroNum(), 4);
  EXPECT_LT(line.getLayFightAbility(), power);
  // The place he left stays empty; the others do not close up.
  EXPECT_EQ(line.rightLineInfo().heroes[1], 0);
}

TEST_F(LineUpTest, AHeroHeldByAnotherFingerStaysBehindWithTheScreen) {
  login("mid");
  LineFrame& line = open();
  step("tap btn_one");
  int place = 1;
  while (!line.rightLineInfo().heroes[size_t(place) - 1]) ++place;
  // Finger 7 is put down straight on the touch handler and never lifted, so the drag is still
  // running when the next step taps the back button.
  engine_->touches().handle(7, TouchPhase::Began, line.lineRight->heroPanel().coin(place).worldRect().center());
  EXPECT_TRUE(g_dragManager->isDragging());
  step("tap baseUIBackBtn");
  EXPECT_FALSE(g_dragManager->isDragging());
}

TEST_F(LineUpTest, AFightNeedsAHeroAndLaterAnAngel) {
  login("mid");
  LineFrame* line = &open(10000);
  // Every round reads the places anew and taps the first one taken, which sends that hero down.
  // Names count from 1: heroes[0] is Rect_Coin_1.
  while (line->heroNum()) {
    auto heroes = line->rightLineInfo().heroes;
    size_t place = 0;
    while (!heroes[place]) ++place;
    step("tap Rect_Coin_" + std::to_string(place + 1));
  }
  step("tap btn_fight");
  step("wait 请至少上阵一名英雄");
  step("tap baseUIBackBtn");
  line = &open(10023);
  step("tap btn_one");
  // The one-key button has also chosen an angel; this tap sends it away again, so that only the
  // angel is lacking at stage 10023.
  step("tap fly_coin_0");
  EXPECT_EQ(line->angelID(), 0);
  play(2.5f);
  step("tap btn_fight");
  step("wait 还没有上阵天使");
}

TEST_F(LineUpTest, AHiredHeroTakesTheHireButtonsPlace) {
  login("mid");
  // The using lines make two members callable from the test, and ctor goes straight to
  // LineFrame::ctor with the line type wanted here.
  struct HireLine : LineFrameHireGuild {
    void ctor() { LineFrame::ctor(LineType::STORE_TYPE_GOLD_TRY, {}); }
    using LineFrameHireGuild::refreshLeft;
    using LineFrameHireGuild::selectedCompleteFun;
  };
  auto line = make<HireLine>();
  g_LayerManager->uiLayer->addChild(line, nullptr);
  play(1.5f);
  auto soldier = make<LineUnit>();
  soldier->entry = g_roleData->heroes.front()->entry;
  soldier->hire = true;
  soldier->renter_id = 7;
  line->selectedCompleteFun(soldier);
  EXPECT_EQ(line->getHire().hero, soldier);
  line->refreshLeft();  // as after a broken link
  play(1);
  EXPECT_EQ(line->lineLeft->getHeroList().getCoin(soldier.get())->unit(), soldier);  // in place of the hire button
  // The empty token marks the second round: the hero is hired again first, because the place he
  // gets is known only then.
  for (std::string token : {"left_hero_coin_1", ""}) {                               // in the list, or on his place
    if (token.empty()) {
      line->selectedCompleteFun(soldier);
      token = "Rect_Coin_" + std::to_string(line->getHire().pos);
    }
    step("tap " + token);
    EXPECT_FALSE(line->getHire().hero) << token;
    EXPECT_FALSE(line->lineLeft->getHeroList().getCoin(soldier.get())->unit()) << token;
  }
  line->removeFromParent();
}

}  // namespace
}  // namespace zaro
