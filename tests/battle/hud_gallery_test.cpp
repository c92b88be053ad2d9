// Draws a battle's HUD and its result in their states into build/gallery/battle_*.png, to be looked at.
#include "battle/hud/battle_end_layer.h"
#include "engine/director.h"
#include "model/level_manager.h"
#include "services/data_manager.h"
#include "shell/open/level_line_open.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {

class HudGallery : public GameTest {
 protected:
  HudGallery() : GameTest(true) { login("mid"); }

  void result(BattleResultShow show, std::initializer_list<float> moments, const std::string& name) {
    auto layer = make<BattleEndLayer>(std::move(show));
    engine_->director().topNode().addChild(layer);
    int picture = 0;
    for (float moment : moments) {
      play(moment);
      step("shot build/gallery/battle_" + name + std::to_string(++picture) + ".png");
    }
    layer->removeFromParent();
  }

  static BattleResultShow win(int star) {
    BattleResultShow show{.win = true, .star = star};
    show.player = {.level = 20, .exp = 500, .newLevel = 21, .newExp = 200, .added = 60};
    show.gold = 1250;
    show.angels = {{AngelFace(500000, 3), {.level = 11, .exp = 30, .added = 40}}};
    for (int i = 0; i < 6; ++i)
      show.heroes.push_back({HeroFace(100000 + 1000 * i, 21 + i, 2 + i % 4), {.level = 19, .exp = 100 * i, .newLevel = 19 + i % 2, .newExp = 200 + 50 * i, .added = 40}});
    show.drops = {{COST_COIN_TYPE, 0, 500}};
    RowList items = g_dataManager->getWholeTable("item_info");
    for (size_t i = 0; i < 8; ++i) show.drops.push_back({ITEM_TYPE, int(items[i * items.size() / 8].integer("entry")), int(i)});
    return show;
  }
};

TEST_F(HudGallery, Fight) {
  g_systemEventManager->openUI(UI_LEVEL_LINE, LevelLineOpen{.dstLevel = g_levelManager->getMaxLevel(LevelManager::Mode_Common)});
  play(1.5f);
  step("tap btn_one");
  step("tap btn_fight");
  int picture = 0;
  auto save = [&] { step("shot build/gallery/battle_fight" + std::to_string(++picture) + ".png"); };
  for (const char* wave : {"1/3", "2/3", "3/3"}) {
    step(std::string("wait ") + wave + " 20");
    for (int i = 0; i < 3; ++i) play(3), save();
    if (wave[0] != '3') step("wait nextArrow 90"), save(), step("tap nextArrow");
  }
  step("wait returnBtn 90");
  save();
  step("tap returnBtn");
  play(1);
  save();
}

TEST_F(HudGallery, Results) {
  result(win(3), {0.6f, 1.4f, 0.8f, 0.4f, 0.8f, 3}, "win");
  result({.win = false}, {3}, "lost");
  result({.win = true, .title = "ui/battle_end_coin_try_txt.png", .goldTry = BattleResultShow::GoldTry{48260, 12000, 3000, false}}, {5}, "gold");
  auto boss = win(0);
  boss.star = {}, boss.bossDamage = 1284500;
  result(boss, {5}, "boss");
  auto angel = win(2);
  angel.angelTry = BattleResultShow::AngelTry{120, 1.5};
  result(angel, {5}, "angel");
}

}  // namespace zaro
