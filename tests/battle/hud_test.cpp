// What the player does in a battle and reads at its end.
#include "battle/hud/battle_end_layer.h"
#include "battle/hud/battle_ui.h"
#include "battle/scene/battle_scene.h"
#include "engine/director.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "shell/guide/guide.h"
#include "shell/open/level_line_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {
namespace {

class BattleHudTest : public GameTest {
 protected:
  BattleHudTest() {
    login("mid");
    FightType::setAuto(FightType::MAIN_LINE_COPY, g_roleData->player.username, false);
  }

  BattleScene& enter(int stage) {
    g_systemEventManager->openUI(UI_LEVEL_LINE, LevelLineOpen{.dstLevel = stage});
    play(1.5f);
    step("tap btn_one");
    step("tap btn_fight");
    step("wait stopBtn 30");
    return dynamic_cast<BattleScene&>(*engine_->director().runningScene());
  }
  BattleUnit& hero(BattleScene& scene) {
    for (auto& unit : scene.fight().attackers().units)
      if (unit && !unit->isAngel()) return *unit;
    std::abort();
  }
};

TEST_F(BattleHudTest, ATapCastsWhenTheHeroCanPay) {
  BattleScene& scene = enter(13030);
  BattleUnit& unit = hero(scene);
  std::string tap = "tap hero_" + std::to_string(unit.place());
  unit.setValue(UnitKey::energy, unit.spells[1]->energy - 1);
  step(tap);
  EXPECT_FALSE(scene.battle()->hasManualSi(unit));
  unit.setValue(UnitKey::energy, unit.getValue(UnitKey::max_energy));
  step("tap stopBtn");  // the battle holds: nobody casts meanwhile
  step("tap 取消");
  scene.pauseFighting();
  step(tap);
  EXPECT_TRUE(scene.battle()->hasManualSi(unit));
  scene.resumeFighting();
  play(4);
  EXPECT_FALSE(scene.battle()->hasManualSi(unit));
  EXPECT_LT(unit.getValue(UnitKey::energy), unit.getValue(UnitKey::max_energy));
}

TEST_F(BattleHudTest, WhoLetsThemFightByThemselvesNeedNotCallThemOn) {
  enter(13030);
  step("wait nextArrow 120");
  play(1);
  step("tap autoBtn");
  step("gone nextArrow");
  step("wait 2/3 20");
}

TEST_F(BattleHudTest, DropsAreCountedAsCoinsAndAsPieces) {
  BattleScene& scene = enter(13030);
  BattleHud& hud = *scene.battleUI();
  for (int64_t amount : {5, 20}) {
    hud.showAddBag({COST_COIN_TYPE, 0, amount});
    hud.showAddBag({ITEM_TYPE, 1, amount});
  }
  EXPECT_EQ(hud.childByName<MMLabel>("boxNum")->text(), "2");
  scene.pauseFighting();
  play(0.6f);
  EXPECT_EQ(hud.childByName<MMLabel>("coinNum")->text(), "25");
}

TEST_F(BattleHudTest, ExperienceRunsOverANewLevel) {
  struct Case {
    ExpChange change;
    std::vector<int> levels;
    float end;
  };
  int64_t need = g_dataManager->getRow("xp_for_level", 6, "lvl").integer("hero_xp_for_next_level");
  const Case cases[] = {
      {{.level = 5, .exp = 10, .newLevel = 6, .newExp = need / 4}, {5, 6, 6}, 0.25f},
      {{.level = 5, .exp = 10, .newLevel = 6, .newExp = 0}, {5, 6, 6}, 0},
      {{.level = 6, .exp = need / 4, .newExp = need / 2}, {6}, 0.5f},
      {{.level = 80}, {80}, 1},                // the last one
      {{.level = 9999, .exp = 5}, {9999}, 1},  // no such level: full
  };
  for (auto& [change, levels, end] : cases) {
    auto bar = make<MMProcessBar>(g_load_ui + "fight_end_exp_bar_bg.png", g_load_ui + "fight_end_exp_bar.png");
    engine_->director().topNode().addChild(bar);
    std::vector<int> seen;
    runExpBar(*bar, change, "hero_xp_for_next_level", [&](int level) { seen.push_back(level); });
    play(0.7f);
    EXPECT_EQ(seen, levels);
    EXPECT_NEAR(bar->rate(), end, 0.02f);
    bar->removeFromParent();
  }
}

using FirstBattlesTest = GameTest;

TEST_F(FirstBattlesTest, TheGuideTakesNoOtherVictoryForTheOneThatItWaitsFor) {
  constexpr int kKept = 10230, kFight = 10280, kVictory = 10290, kFirstStage = 10000, kSecondStage = 10010;
  login("new");
  g_roleData->player.guide_id = kKept;
  g_guide->resume();
  g_guide->start(kFight);
  g_gameManager->isBattleScene = true;
  for (int stage : {kFirstStage, kSecondStage}) {
    auto layer = make<BattleEndLayer>(BattleResultShow{.win = true, .stage = stage});
    engine_->director().topNode().addChild(layer);
    step("wait returnBtn 8");
    EXPECT_EQ(g_guide->isAt(kVictory), stage == kSecondStage);
    layer->removeFromParent();
  }
}

TEST_F(BattleHudTest, TheResultAlwaysLeadsOn) {
  int gone = 0;
  auto onward = [&] { ++gone; };
  std::vector<BattleResultShow> shows{{.win = false},
                                      {.win = true, .star = 0},
                                      {.win = true, .star = 2},
                                      {.win = true, .goldTry = BattleResultShow::GoldTry{}},
                                      {.win = true, .bossDamage = 5},
                                      {.win = true, .star = 1, .angelTry = BattleResultShow::AngelTry{}}};
  for (auto& show : shows) {
    gone = 0;
    show.goOn = onward;
    auto layer = make<BattleEndLayer>(show);
    engine_->director().topNode().addChild(layer);
    step("wait returnBtn 8");
    play(0.3f);
    step("tap returnBtn");
    step("tap returnBtn");  // an impatient player
    EXPECT_EQ(gone, 1);
    layer->removeFromParent();
    frame();
  }
}

}  // namespace
}  // namespace zaro
