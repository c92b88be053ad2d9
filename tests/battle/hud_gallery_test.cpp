// Plays a battle by hand and shows its result in all its states. With ZARO_GALLERY set it leaves pictures in
// build/gallery/battle_*.png, to be looked at.
#include "battle/hud/battle_end_layer.h"
#include "engine/director.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "shell/open/level_line_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {

class HudGallery : public GameTest {
 protected:
  HudGallery() : GameTest(std::getenv("ZARO_GALLERY") != nullptr) {
    login("mid");
    FightType::setAuto(FightType::MAIN_LINE_COPY, g_roleData->player.username, false);
  }

  void shot(const std::string& name) {
    if (engine_->hasVideo()) step("shot build/gallery/battle_" + name + ".png");
  }
  void enter(int stage) {
    g_systemEventManager->openUI(UI_LEVEL_LINE, LevelLineOpen{.dstLevel = stage});
    play(1.5f);
    step("tap btn_one");
    step("tap btn_fight");
    step("wait stopBtn 30");
  }

  void result(BattleResultShow show, std::initializer_list<float> moments, const std::string& name) {
    auto layer = make<BattleEndLayer>(std::move(show));
    engine_->director().topNode().addChild(layer);
    int picture = 0;
    for (float moment : moments) {
      play(moment);
      shot(name + std::to_string(++picture));
    }
    layer->removeFromParent();
  }

  static BattleResultShow win(int star) {
    BattleResultShow show{.win = true, .star = star};
    show.player = {.level = 20, .exp = 500, .newLevel = 21, .newExp = 200, .added = 60};
    show.gold = 1250;
    show.angels = {{AngelFace(500000, 3), {.level = 11, .exp = 30, .added = 40}}};
    for (int i = 0; i < 6; ++i) {
      show.heroes.push_back(
          {HeroFace(100000 + 1000 * i, 21 + i, 2 + i % 4),
           {.level = 19, .exp = 100 * i, .newLevel = 19 + i % 2, .newExp = 200 + 50 * i, .added = 40}});
    }
    show.drops = {{COST_COIN_TYPE, 0, 500}};
    RowList items = g_dataManager->getWholeTable("item_info");
    for (size_t i = 0; i < 8; ++i)
      show.drops.push_back({ITEM_TYPE, int(items[i * items.size() / 8].integer("entry")), int(i)});
    return show;
  }
};

TEST_F(HudGallery, AFightByHandAndByItself) {
  enter(13030);
  play(2);
  step("tap stopBtn");
  play(0.5f);
  shot("pause");
  step("tap 取消");
  for (int i = 1; game_->driver->step("wait nextArrow 1") != ""; ++i) {
    for (int place = 1; place <= 6; ++place) game_->driver->step("tap hero_" + std::to_string(place));
    if (i % 3 == 0) shot("hand" + std::to_string(i / 3));
  }
  shot("next");
  step("tap nextArrow");
  step("wait 2/3 20");
  shot("angel");
  step("wait autoBtn 20");
  step("tap autoBtn");
  play(3);
  shot("auto");
  step("wait returnBtn 120");
  shot("result");
}

TEST_F(HudGallery, Results) {
  result(win(3), {0.6f, 1.4f, 0.8f, 0.4f, 0.8f, 3}, "win");
  result({.win = false}, {3}, "lost");
  result({.win = true,
          .title = "ui/battle_end_coin_try_txt.png",
          .goldTry = BattleResultShow::GoldTry{48260, 12000, 3000, false}},
         {5}, "gold");
  auto boss = win(0);
  boss.star = {};
  boss.bossDamage = 1284500;
  result(boss, {5}, "boss");
  auto angel = win(2);
  angel.angelTry = BattleResultShow::AngelTry{120, 1.5};
  result(angel, {5}, "angel");
}

}  // namespace zaro
