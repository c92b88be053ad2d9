/*
 * Makes up the data that certain screens are opened with, so that they have something to show
 * without the play that normally leads there. openExample() looks the screen's name up in a table
 * of functions and runs the one it finds. Small builders fill in the larger messages, and those
 * with fighters share one example team.
 */
#include "programs/open_examples.h"

#include <functional>
#include <map>
#include <vector>

#include "features/guildwar/war_ways.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "shell/open/guildwar_open.h"
#include "shell/open/level_line_open.h"
#include "shell/open/player_card_open.h"
#include "shell/open/store_open.h"
#include "shell/open/tower_open.h"
#include "shell/open/trial_open.h"

namespace zaro {

static proto::ServerTeamBase exampleTeam() {
  proto::ServerTeamBase team;
  team.set_name("对手");
  team.set_avatar(1);
  team.set_avatar_type(proto::AVATAR_BASE);
  for (int hero : {100000, 101000, 102000, 200000, 201000, 300000}) {
    auto& unit = *team.add_units();
    unit.set_refer(hero);
    // add_units() has already lengthened the list, so positions run from 1 to 6 and not from 0.
    unit.set_position(team.units_size());
    unit.set_quality(40);
    unit.set_star(3);
    unit.set_level(60);
  }
  return team;
}

// Serves two screens. The record lies inside the reply, so filling it through the reference fills
// the reply, and both sides get the same six heroes.
static OpenArgs warRecord() {
  proto::WarRecordInfoRes reply;
  auto& battle = *reply.add_records();
  *battle.mutable_attackers() = exampleTeam().units();
  *battle.mutable_defenders() = exampleTeam().units();
  return reply;
}

static OpenArgs warMonsters() {
  proto::WarEvent event;
  event.set_level(3200001);
  return event;
}

static OpenArgs ownIsland() {
  // The row and the player's guild are looked up when the screen is opened, which is why the
  // player has to be logged in by then.
  return IslandsOpen{g_dataManager->getRow("sparda_island_info", 111, "entry"), {.member = ownGuild()}};
}

// The same team goes in twice, as the single defender and as the only entry in the list of
// defending teams.
static OpenArgs minersTeams() {
  IslandsChallengeOpen open;
  open.playerData.set_mine_entry(1);
  *open.playerData.mutable_defender() = exampleTeam();
  *open.playerData.add_defender_teams()->mutable_team() = exampleTeam();
  return open;
}

static OpenArgs recommendedHeroes() { return std::vector{200000, 211000, 111000, 313000}; }

OpenArgs openExample(const std::string& screen) {
  // Built once, at the first call, but it holds functions and not finished data: each call makes a
  // fresh example from the tables and the player as they are then.
  static const std::map<std::string, std::function<OpenArgs()>> examples{
      {UI_SOCIATY_BATTLE_BOSS_ENTRY, [] { return BossGateOpen{.rank = 1}; }},
      {UI_SOCIATY_DefendRecord, warRecord},
      {UI_SOCIATY_DefendRecord_2, warRecord},
      {UI_ROB_MINE1, [] { return RobMineOpen{.island = g_dataManager->getRow("guildwar_island_info", 101, "entry")}; }},
      {UI_ROB_EVENT, warMonsters},
      {UI_ISLANDS, ownIsland},
      {UI_ISLANDS_CHALLENGE, minersTeams},
      {UI_LEVEL_LINE, [] { return LevelLineOpen{.dstLevel = 10000}; }},
      {UI_NPC_TOWER_LINE, [] { return TowerLineOpen{.levelEntry = 801010}; }},
      {UI_NPC_TOWER_SWEEP_DETAIL, [] { return TowerSweepOpen{.chapter = 801}; }},
      {UI_COIN_LINE, [] { return LevelLineOpen{.dstLevel = 1000000}; }},
      {UI_COIN_TRAIN_RECOMMAND, recommendedHeroes},
      {UI_HERO_TRAIN_DETAIL, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_HERO_TRAIN_AWARD, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_HERO_TRY_LINE, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_CHALLENGE_ROLEDETAILINFO,
       [] { return PlayerCardOpen{.player_id = 20, .nickname = "对手", .avatar = 1, .avatar_type = 1}; }},
      {UI_STORE, [] { return StoreOpen{.shopType = STORE_TYPE_NORMAL}; }},
  };
  auto example = examples.find(screen);
  // A screen without an entry gets empty arguments, whether it needs none or its name is unknown;
  // the caller can't tell which.
  return example == examples.end() ? OpenArgs() : example->second();
}

}  // namespace zaro
