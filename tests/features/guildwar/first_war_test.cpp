#include "engine/engine.h"
#include "engine/find.h"
#include "engine/key_value_store.h"
#include "features/guildwar/war_data.h"
#include "model/role_data.h"
#include "services/kinds.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/screen_names.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class FirstWarTest : public GameTest {
 protected:
  void enter() {
    login("mid");
    auto& player = g_roleData->player;
    engine().store().setString("guild_war_guide_" + toText(player.district) + "_" + toText(player.id), "1");
    step("open 55006");
    step("wait war_island_102");
    play(2);
  }
  ConsortiaBattleData& war() { return dynamic_cast<ConsortiaBattleData&>(*g_war); }
};

TEST_F(FirstWarTest, AMineIsAttackedWonAndDefended) {
  enter();
  int held = war().mynum;
  step("tap war_island_102");
  step("wait mine_1");
  step("tap mine_1");  // monsters guard it
  step("wait btn_attack");
  step("tap btn_attack");
  step("wait btn_one");
  play(0.5f);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait returnBtn 300");
  step("tap returnBtn");
  // Back on the map the won mine asks for its defence at once.
  step("wait btn_save 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_CONSORTIA_BATTLE);
  step("tap baseUIBackBtn");
  step("wait 确定离开");  // leaving gives it away
  step("tap 取消");
  play(1);
  step("tap btn_one");
  play(1);
  step("tap btn_save");
  step("wait mine_1");
  EXPECT_FALSE(findShown("我").empty());
  EXPECT_EQ(war().mynum, held + 1);
}

}  // namespace
}  // namespace zaro
