// The mines of an island of the first guild war, and the player's own: who defends them, and the records of attacks.
#include <algorithm>
#include <set>

#include "proto/battle.pb.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_mines.h"
#include "tables/pages.h"

namespace zaro::server {

using namespace proto;

namespace {

// The full time, 14400, is for protection the player asks for; a mine just taken gets a quarter of
// it, 3600.
constexpr int64_t kProtectionTime = 4 * 3600;

// Whether somebody else fights for the mine, or the player has won it and may take it.
int statusOf(GameServer& server, const HeldMine& mine, const Player& player) {
  // A fight by somebody else is checked first, so a mine that the player has won but that is busy
  // shows as fought for.
  return isBusy(server, mine, player) ? WarMine::FOUGHT : isWonBy(server, mine, player) ? WarMine::WON : WarMine::QUIET;
}

std::set<int> unitsOf(const Team& team) {
  std::set<int> units(team.heroes().begin(), team.heroes().end());
  // Angel 5 becomes -5 while hero 5 stays 5. Empty places are 0 in both cases and are dropped
  // below, or else two teams with gaps would seem to share a unit.
  units.insert(-team.angel());  // angels and heroes may have the same numbers
  units.erase(0);
  return units;
}
// Nobody defends two mines. `teams` is to come, the others stay.
bool standTwice(GameServer& server, const Player& player, const std::vector<std::pair<HeldMine*, Team>>& teams) {
  // This is the state as it would be after the change: the teams of today, overwritten or extended
  // by those of the request.
  std::map<const HeldMine*, std::set<int>> all;
  for (auto* mine : minesOf(server, player)) all[mine] = unitsOf(mine->team());
  for (auto& [mine, team] : teams) all[mine] = unitsOf(team);
  for (auto& [mine, team] : teams) {
    // The old team is still read from the mine, so the check must run before any new team is
    // stored. Units that already stood there are passed over, and only newcomers can clash.
    std::set<int> before = unitsOf(mine->team());
    for (int unit : unitsOf(team)) {
      // Say hero 7 moves from mine A to B. If both teams are sent, A no longer has 7 and the move
      // is fine; if only B is sent, A still holds 7 and it is refused.
      for (auto& [other, units] : all)
        if (other != mine && units.contains(unit) && !before.contains(unit)) return true;
    }
  }
  return false;
}

}  // namespace

static void answerIsland(GameServer& server) {
  server.on<WarIslandReq, WarIslandRes>([&](Session& session, const WarIslandReq& request, WarIslandRes& reply) {
    auto mines = minesOf(server, [&](auto& mine) { return mine.island() == request.id(); });
    if (mines.empty()) return status::kNotFound;
    int page = request.page();
    // Page 0 asks for the page with the player's own mine. If there are several, the last one
    // found decides; if there is none, the clamp below turns 0 into 1.
    for (auto* mine : mines)
      if (!request.page() && mine->owner() == session.player->id()) page = pageOf(mine->idx(), kMinesOnPage);
    // A page past the end becomes the last one. The check for an empty island above makes sure
    // that there is at least one mine to count.
    page = std::clamp(page, 1, pageOf(int(mines.size()), kMinesOnPage));
    reply.set_page(page);
    reply.set_mine_count(int(mines.size()));
    for (auto* mine : mines) {
      // The ids of the whole island are sent, but the details only for mines on the chosen page.
      reply.add_mine_ids(mine->id());
      if (pageOf(mine->idx(), kMinesOnPage) != page) continue;
      WarMine& one = *reply.add_mines();
      one.set_id(mine->id());
      one.set_protection_cd(mine->protected_until());
      one.set_defender_npc_group(guardsOf(server, *mine).stage);
      one.set_status(statusOf(server, *mine, *session.player));
      Player* owner = ownerOf(server, *mine);
      // A mine without an owner is held by its guards, so the fields about the owner stay unset.
      if (!owner) continue;
      one.set_occupied(mine->since());
      *one.mutable_owner()->mutable_id() = guidOf(owner->id());
      *one.mutable_owner()->mutable_guild_id() = guidOf(owner->info().guild_id());
      one.mutable_owner()->set_name(owner->info().nickname());
      one.mutable_owner()->set_level(owner->info().level());
    }
    // Zero means that no guild rules the island, and then neither name nor bonus is sent.
    if (int64_t ruler = rulerOf(server, request.id())) {
      reply.set_guild_name(guildName(server, ruler));
      reply.set_addition(kRulersBonus);
    }
    return 0;
  });

  // The cases are tried in a fixed order: a mine won but not yet taken, then one without an owner,
  // then one with a player's team. Each fills its own fields and returns, while the terms and
  // yields above are sent for all of them.
  server.on<WarMineInfoReq, WarMineInfoRes>(
      [&](Session& session, const WarMineInfoReq& request, WarMineInfoRes& reply) {
        HeldMine* mine = findMine(server, request.mine_id());
        if (!mine) return status::kNotFound;
        Player& player = *session.player;
        reply.set_mine_id(mine->id());
        *reply.mutable_terms() = termsOf(server, *mine);
        reply.set_base_efficiency(yieldOf(server, *mine));
        reply.set_extra_efficiency(int(bonusYield(server, *mine)));
        Player* owner = ownerOf(server, *mine);
        bool ours = owner && owner->info().guild_id() == player.info().guild_id();
        // This comes before the owner is looked at: between the victory and the taking, nobody
        // defends the mine. The winner must be a known player, as the result of the search is used
        // without a check.
        if (isWon(server, *mine)) {
          reply.set_defender_type(HELD_BY_NOBODY);
          reply.set_attacker_name(server.players().find(mine->winner())->info().nickname());
          reply.set_cd(mine->take_until());
          return 0;
        }
        if (!owner) {
          Guards guards = guardsOf(server, *mine);
          // Settlers take the place of monsters. Only their id is sent, and the defender type
          // keeps its default.
          if (guards.settlers) {
            reply.set_npc_id(guards.settlers);
            return 0;
          }
          reply.set_defender_type(HELD_BY_MONSTERS);
          reply.set_level(guards.stage);
          reply.set_defender_npc_level(guards.level);
          return 0;
        }
        // The player is also in the owner's guild when the mine is their own, so that case must be
        // tested before the comrade.
        reply.set_defender_type(owner == &player ? HELD_BY_SELF : ours ? HELD_BY_COMRADE : HELD_BY_ENEMY);
        WarDefender& defender = *reply.mutable_defender();
        defender.set_district(guidOf(0).h32());
        defender.set_guild(owner->info().guild_id());
        defender.set_guild_name(owner->info().guild_name());
        *defender.mutable_team() = fightTeam(server, *owner, mine->team());
        // This must follow the assignment of the team, which would overwrite it.
        defender.mutable_team()->set_origin(kDistrictName);
        for (auto& buff : buffsOf(server, owner->info().guild_id())) reply.add_defender_buffs(buff.entry());
        reply.set_resource_amount(gathered(server, *mine, server.now()));
        reply.set_cd(mine->since());
        reply.set_protection_cd(mine->protected_until());
        for (auto& loot : lootOf(server, *mine)) *reply.add_drop() = loot;
        return 0;
      });
}

static void answerOwnMines(GameServer& server) {
  server.on<WarOwnMinesReq, WarOwnMinesRes>([&](Session& session, const WarOwnMinesReq&, WarOwnMinesRes& reply) {
    for (auto* mine : minesOf(server, *session.player)) {
      WarOwnMine& one = *reply.add_mines();
      one.set_id(mine->id());
      one.set_island_id(mine->island());
      one.set_idx(mine->idx());
      one.set_page(pageOf(mine->idx(), kMinesOnPage));
      one.set_efficiency(yieldOf(server, *mine));
      one.set_efficiency_fix(bonusYield(server, *mine));
      for (double bonus : bonusesOf(server, *mine)) one.add_efficiency_factors(bonus);
      // The amount is worked out for this moment from the mine; asking does not collect anything.
      one.set_accumulation(gathered(server, *mine, server.now()));
      one.set_protection_cd(mine->protected_until());
      one.set_protection_time(kProtectionTime);
    }
    reply.set_occupy_limit(mostMines(*session.player));
    reply.set_award_time(server.nextDay());
    return 0;
  });

  server.on<WarProtectReq, WarProtectRes>([&](Session& session, const WarProtectReq& request, WarProtectRes& reply) {
    HeldMine* mine = findMine(server, request.mine_id());
    WarMember& member = session.player->state<WarMember>();
    // A mine may have been lost since the client last saw it, so a foreign owner is reported as a
    // change.
    if (!mine || mine->owner() != session.player->id()) return status::kChanged;
    if (member.protections() >= kProtections) return status::kNoTimesLeft;
    // Protection cannot be prolonged while it runs. Protected at 1000, the mine is covered until
    // 15400, and a request at exactly 15400 is still refused. No refusal here uses up one of the
    // protections.
    if (mine->protected_until() >= server.now()) return status::kAlreadyDone;
    member.set_protections(member.protections() + 1);
    mine->set_protected_until(server.now() + kProtectionTime);
    reply.set_mine_id(mine->id());
    reply.set_protection_cd(mine->protected_until());
    return 0;
  });

  server.on<WarDefencesReq, WarDefencesRes>([&](Session& session, const WarDefencesReq&, WarDefencesRes& reply) {
    for (auto* mine : minesOf(server, *session.player)) {
      // The lists of the reply run side by side: the same index in each belongs to one unit. An
      // empty place must therefore be left out of all of them at once.
      auto add = [&](UnitKind kind, int entry, int place) {
        if (!entry) return;
        auto& unit = *reply.add_units();
        unit.set_h32(int(kind));
        unit.set_l32(entry);
        reply.add_mines(mine->id());
        reply.add_positions(place);
        reply.add_islands(mine->island());
        reply.add_mine_levels(islandLevel(server, mine->island()));
        reply.add_mine_numbers(mine->idx());
      };
      add(UnitKind::Angel, mine->team().angel(), 0);
      // Place 0 is the angel's, so heroes start at 1. A gap in the team still counts, and the
      // heroes after it keep their places.
      for (int i = 0; i < mine->team().heroes_size(); ++i) add(UnitKind::Hero, mine->team().heroes(i), i + 1);
    }
    return 0;
  });

  server.on<WarSetDefencesReq, WarSetDefencesRes>([&](Session& session, const WarSetDefencesReq& request,
                                                      WarSetDefencesRes& reply) {
    Player& player = *session.player;
    // This is how many more mines the player may take. It is counted once at the start, so mines
    // given up in the same request do not make room.
    int room = mostMines(player) - int(minesOf(server, player).size());
    std::vector<std::pair<HeldMine*, Team>> teams;
    for (auto& defence : request.defences()) {
      HeldMine* mine = findMine(server, defence.mine_id());
      bool own = mine && mine->owner() == player.id();
      bool again = std::any_of(teams.begin(), teams.end(), [&](auto& one) { return one.first == mine; });
      // Seven numbers are expected, the angel and six heroes, with 0 for an empty place. The test
      // for a missing mine must stay first, because isWonBy is given the mine itself. The same
      // mine twice in one request is refused.
      if (!mine || again || defence.units_size() != 7 || (!own && !isWonBy(server, *mine, player)))
        return status::kChanged;
      Team team;
      team.set_angel(defence.units(0));
      for (int i = 1; i < 7; ++i) team.add_heroes(defence.units(i));
      bool empty = std::all_of(defence.units().begin(), defence.units().end(), [](int unit) { return unit == 0; });
      if (!empty && !isOwnTeam(player, team)) return status::kInvalidTeam;
      // Only mines that are newly taken use up room. With room for one, the second new mine brings
      // it to -1 and the whole request is refused.
      if (!empty && !own && --room < 0) return status::kNoTimesLeft;
      // Seven zeros mean that the mine is to be left. Clearing the team drops its six zero heroes,
      // and the second loop knows the case by the missing heroes.
      if (empty) team.Clear();
      teams.emplace_back(mine, team);
    }
    // Nothing has been changed up to here, so any refusal leaves the mines untouched. From the
    // next line on, the request can no longer fail.
    if (standTwice(server, player, teams)) return status::kInvalidTeam;
    for (auto& [mine, team] : teams) {
      if (team.heroes_size() == 0) {  // nobody stays there
        leave(server, *mine);
      } else if (mine->owner() == player.id()) {
        *mine->mutable_team() = team;
        // The stored lives belong to the defenders who stood there before and must not be laid on
        // the new team.
        mine->clear_lives();
      } else {
        take(server, *mine, player, team, server.now());
        mine->set_protected_until(server.now() + kProtectionTime / 4);
      }
    }
    // Both numbers are counted after the changes, so they include mines just taken and leave out
    // those just left.
    reply.set_own_mines(int(minesOf(server, player).size()));
    reply.set_guild_mines(int(
        minesOf(server, [&](auto& mine) { return guildHolding(server, mine) == player.info().guild_id(); }).size()));
    return 0;
  });

  server.on<WarForgoReq, WarForgoRes>([&](Session& session, const WarForgoReq&, WarForgoRes&) {
    // This gives up the right to mines that the player has won but not taken. Mines already owned
    // are left by WarGiveUpReq instead.
    for (auto* mine : minesOf(server, [&](auto& mine) { return isWonBy(server, mine, *session.player); }))
      release(server, *mine, server.now());
    return 0;
  });

  server.on<WarGiveUpReq, WarGiveUpRes>([&](Session& session, const WarGiveUpReq& request, WarGiveUpRes&) {
    HeldMine* mine = findMine(server, request.mine_id());
    if (!mine || mine->owner() != session.player->id()) return status::kChanged;
    leave(server, *mine);
    return 0;
  });
}

static void answerRecords(GameServer& server) {
  server.on<WarRecordsReq, WarRecordsRes>([](Session& session, const WarRecordsReq&, WarRecordsRes& reply) {
    *reply.mutable_records() = recordsOf(*session.player, session.service);
    return 0;
  });

  server.on<WarRecordInfoReq, WarRecordInfoRes>(
      [&](Session&, const WarRecordInfoReq& request, WarRecordInfoRes& reply) {
        auto fight = server.players().fight(request.batch_id());
        // A report needs both sides, as the first team is read as the attackers and the second as
        // the defenders.
        if (!fight || fight->teams_size() != 2) return status::kFightForgotten;
        WarBattle& battle = *reply.add_records();
        // The stored result is the attackers' and the record shows the defenders' view, so a won
        // attack becomes a lost defence.
        battle.set_is_win(!fight->fight_result());
        *battle.mutable_attackers() = fight->teams(0).team().units();
        *battle.mutable_defenders() = fight->teams(1).team().units();
        battle.set_reporter_id(request.batch_id());
        return 0;
      });

  server.on<WarRecordPrizeReq, WarRecordPrizeRes>([](Session& session, const WarRecordPrizeReq& request,
                                                     WarRecordPrizeRes& reply) {
    auto& records = *session.player->state<WarMember>().mutable_records();
    // Only a record that counts as won can bring a prize. One that was lost is answered as if it
    // did not exist.
    auto record = std::find_if(records.begin(), records.end(),
                               [&](auto& one) { return one.batch_id() == request.batch_id() && one.is_win() == 1; });
    if (record == records.end()) return status::kNotFound;
    if (record->prize_taken()) return status::kAlreadyDone;
    // The record is marked before anything is given, so each one pays once.
    record->set_prize_taken(true);
    Drops prizes = earnDefencePrize(session.server, *session.player);
    reply.set_batch_id(request.batch_id());
    reply.set_count(int(prizes.size()));
    append(reply.mutable_prizes(), session.player->give(prizes));
    tellPrizes(session);
    return 0;
  });
}

void answerWarmines(GameServer& server) {
  answerIsland(server);
  answerOwnMines(server);
  answerRecords(server);
}

}  // namespace zaro::server
