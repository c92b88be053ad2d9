// A ready player on the map of a guild war.
#pragma once
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/key_value_store.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "server/guild_war.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {

template <class Base>
class OnWarMap : public Base {
 protected:
  void enter(War war, const std::string& player = "mid") {
    this->login(player);
    auto& own = g_roleData->player;
    engine().store().setString("guild_war_guide_" + toText(own.district) + "_" + toText(own.id), "1");
    openMap(war);
  }
  void openMap(War war) {
    g_warEntry->enter(war);
    this->play(4);
    ASSERT_TRUE(g_war);
  }
  server::Player& player() { return *this->server_->players().find(g_roleData->player.id); }
  int64_t seasonMerits(War war) {
    auto* own = server::meritOf(*(war == War::First ? server::warWorld(*this->server_).mutable_merits()
                                                    : server::spardaWorld(*this->server_).mutable_merits()),
                                player().id());
    return own ? own->season() : 0;
  }

  // --- in the second war

  void openIslandOf(bool ours) {
    auto& war = *secondWar();
    for (auto& guild : war.guildList) {
      if (isSame(guild.member, ownGuild()) == ours) {
        return g_systemEventManager->openUI(UI_ISLANDS,
                                            IslandsOpen{war.getResIslandModelsByGuildIsland(guild.island)[0], guild});
      }
    }
  }
  // Sends a team to an island of the own guild.
  void gather() {
    openIslandOf(true);
    for (std::string button : {"btn_gather", "btn_gather_1"}) {
      this->step("wait " + button);
      this->step("tap " + button);
    }
  }
  // A mine on the best island of another guild, and the attack on it.
  void openIslandOfOthers(bool attack = true) {
    openIslandOf(false);
    this->step("wait mine_1");
    this->step("tap mine_1");
    this->step("wait btn_attack");
    if (!attack) return;
    this->step("tap btn_attack");
    this->step("wait btn_giveup");
  }
  // Opens the line-up against the first team of the attacked mine that still stands.
  void attackTeam() {
    for (int team = 3; team >= 1; --team) {
      if (std::string button = "btn_attack_" + toText(team); isShown(button)) {
        this->play(1);
        this->step("tap " + button);
        this->play(0.5f);
      }
    }
    this->step("wait btn_quick");
  }
  void attackTeamWithTheBest() {
    attackTeam();
    this->play(1);
    this->step("tap btn_one");
    this->play(2);
  }
  // The server fights, until the mine is robbed.
  void robTeamAfterTeam() {
    for (int fight = 0; fight < 6 && isShown("btn_giveup"); ++fight) {
      attackTeamWithTheBest();
      this->step("tap btn_quick");
      this->step("wait btn_go_on");
      this->step("tap btn_go_on");
      this->play(1.5f);
    }
  }
};

using WarTest = OnWarMap<GameTest>;

}  // namespace zaro
