#include "features/guildwar/war_entry.h"

#include "engine/find.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using namespace proto;
using MapOpen = WarMapOpen<WarMapRes2>;

// Kept outside the scene, because the registry creates the scene and the tests hold no pointer to
// it. The fixture empties it, so a value from an earlier test can't pass for a new one.
std::optional<MapOpen> opened;

class Map : public BasicScene {
 protected:
  // The arguments are read without a check, so this scene has to be opened with a MapOpen, even a
  // default one.
  void init(const OpenArgs& data) override { opened = *data.get<MapOpen>(); }
};

class WarEntryTest : public GameTest {
 protected:
  WarEntryTest() { opened.reset(); }
  // The answers are set before the login, so they already hold for what the client asks while it
  // logs in. Without `mapComes` the request for the map fails with code 5.
  void begin(int season, bool mapComes = true) {
    server_->on<WarStateReq, WarStateRes>([season](server::Session& session, const WarStateReq&, WarStateRes&) {
      WarStateNtf state;
      state.set_season_state(season);
      session.push(state, session.service);
      return 0;
    });
    server_->on<WarMapReq2, WarMapRes2>([mapComes](server::Session&, const WarMapReq2&, WarMapRes2& reply) {
      reply.set_match(7);
      return mapComes ? 0 : 5;
    });
    login("mid");
    g_features->scene<BasicScene>(SCENE_MAIN, FeatureRegistry::StandIn);
    g_features->scene<Map>(SCENE_GUILD_BATTLE, FeatureRegistry::StandIn);
    g_roleData->player.guild_id = 5;
  }
  // The fight counts as won in any case; `result` is what the server said about it and may be left
  // out.
  void endFight(std::shared_ptr<const Message> result = {}) {
    auto fight = std::make_shared<FightData>();
    fight->fightType = FightType::GUILD_SPARDA_MINE;
    qx_eventManager->dispatchEvent(FIGHT_END, {.fight = fight, .win = true, .result = result});
  }
};

TEST_F(WarEntryTest, AFightOfARunningWarLeadsBackToItsMap) {
  begin(2);
  endFight();
  play(0.5f);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
  ASSERT_TRUE(opened);
  // The 7 is the match from the server's answer, so the map was opened with what was fetched after
  // the fight.
  EXPECT_EQ(opened->map.match(), 7);
  EXPECT_TRUE(opened->fight && opened->fight->win);
  EXPECT_FALSE(isShown("正在前往群岛"));
}

TEST_F(WarEntryTest, WithoutAMapThePlayerStandsFreeInTheCity) {
  // Tried in two states of the season, with a new login for each; both must end in the city.
  for (int season : {2, 1}) {
    begin(season, false);
    // The fight has begun on the map, where the main screen hides its buttons.
    g_systemEventManager->openScene(SCENE_GUILD_BATTLE, MapOpen());
    g_systemEventManager->closeAllUI();
    endFight();
    play(0.5f);
    EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
    EXPECT_TRUE(isShown("mainBtnGongHui"));
    EXPECT_FALSE(isShown("正在前往群岛")) << "nothing covers the city";
  }
}

// The player has won in the season's last minute, and leaves the fight after it.
TEST_F(WarEntryTest, LootIsToldWithoutTheMap) {
  begin(SEASON_IS_OVER);
  auto result = std::make_shared<SpardaMineOutRes>();
  result->set_rob_success(true);
  endFight(result);
  play(0.5f);
  // Nothing in this test opens the map directly, so an empty value proves that the fight's end
  // didn't either.
  EXPECT_FALSE(opened);
  EXPECT_TRUE(isShown("掠夺成功"));
}

TEST_F(WarEntryTest, OnlyMembersOfAGuildGoToWar) {
  begin(2);
  // This must follow begin(), which puts the player into guild 5.
  g_roleData->player.guild_id = 0;
  g_functionType->openUIByIdNotCheck(FunctionType::Sociaty_Wharf2);
  play(0.1f);
  EXPECT_FALSE(opened);
  EXPECT_TRUE(isShown("你还没有加入公会"));
}

}  // namespace
}  // namespace zaro
