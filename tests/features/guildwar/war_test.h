// A ready player on the map of a guild war.
#pragma once
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/key_value_store.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "server/guild_war.h"
#include "support/game_test.h"

namespace zaro {

class WarTest : public GameTest {
 protected:
  void enter(War war, const std::string& player = "mid") {
    login(player);
    auto& own = g_roleData->player;
    engine().store().setString("guild_war_guide_" + toText(own.district) + "_" + toText(own.id), "1");
    openMap(war);
  }
  void openMap(War war) {
    g_warEntry->enter(war);
    play(4);
    ASSERT_TRUE(g_war);
  }
  server::Player& player() { return *server_->players().find(g_roleData->player.id); }
  static bool shown(const std::string& name) { return !findShown(name).empty(); }
};

}  // namespace zaro
