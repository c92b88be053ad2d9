// The ways from one screen of a guild war to the next: each asks the server and opens what the answer is for.
#pragma once
#include <optional>

#include "engine/node.h"
#include "features/guildwar/war_data.h"
#include "model/fight_end.h"
#include "shell/open_args.h"
#include "tables/pages.h"

namespace zaro {

// Which mine, and where it lies.
struct WarMineRef {
  int island_id = 0, mine_id = 0;
  int mine_index = 0;  // its number on the island, from 1
  int page() const { return pageOf(mine_index, kMinesOnPage); }
};

// --- the first war
struct RobMineOpen {
  Row island;
  int page = 0;  // 0: where the player holds a mine, or the first one
};
struct RobMineTeamInfoOpen {
  proto::WarMineInfoRes info;
  WarMineRef mine;
  std::vector<int> mine_ids{};  // of the whole island: to page through
};
struct WarLineOpen {
  proto::WarLineRes serverData;
  WarMineRef mine{};
  int event_id = 0;
  bool isContinue = false;  // after a fight that wasn't the last
};
struct WarDefenceOpen {
  proto::WarDefencesRes teams;
  WarMineRef mine;  // the one to begin with; it may have no team yet
  int64_t cd = 0;   // until when a won mine waits for its defence
};

void openIsland(int island, int page = 0);
// `seen`: what the player has been told of it.
void openMineAttack(const WarMineRef& mine, bool isContinue = false,
                    const std::optional<proto::WarMineTerms>& seen = {});
void openEventAttack(int event, bool isContinue = false);
void openDefence(const WarMineRef& mine, int64_t cd = 0);
void openBottle(int event);

// --- the second war
struct IslandsOpen {
  Row model;
  WarGuildInfo guild;  // whose island it is
};
struct IslandsChallengeOpen {
  int mine_id = 0;
  proto::WarMineInfoRes2 playerData;
  bool isContinueAttack = false;
};
void openMine2(int mine, bool isContinueAttack = false);
void openMineAttack2(const WarMineRef& mine);
// What a robbery has brought. False when the fight wasn't the last one.
bool tellLoot(const FightEnd& end, Node* owner = nullptr, std::function<void()> then = {});

// --- both
void openGuild(const proto::Guid& guild);  // somebody's camp
struct BossGateOpen {
  War war = War::First;
  int rank = 0;                  // of the player's guild
  proto::WarBossGateRes gate{};  // without guilds: only the bosses
};
void openBossGate(War war);
struct HeroBoxOpen {
  proto::WarBottleRes data;
  int event_id = 0;
};

}  // namespace zaro
