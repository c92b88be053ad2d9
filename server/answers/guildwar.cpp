// The first guild war: eight guilds hold the mines of twelve islands. Its map, and what has happened there before.
#include <algorithm>

#include "server/guilds.h"
#include "server/lists.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/war_mines.h"
#include "server/world.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

// A new war looks as if it had gone on for a while: most mines are held, merits have been won.
void beginWar(GameServer& server) {
  WarWorld& war = warWorld(server);
  // The list of mines also marks that the war has begun. Once it holds a mine, nothing here runs
  // again, so joinFirstWar can call this each time.
  if (war.mines_size()) return;
  OwnStream before(server, 945196);  // the ready player `mid` holds two mines among strong and weak neighbours
  // Indexed by the island's level: nine mines on level 1, eight on level 2, six on level 3 and
  // above. The leading 0 only fills the place of level 0, which the clamp below never picks.
  constexpr int kMines[] = {0, 9, 8, 6};
  // Has to come before the MVP and the list of possible owners, since both are taken from these
  // merits.
  beginCamps(server, *war.mutable_guilds(), *war.mutable_merits());
  *war.mutable_mvp() = mvpOf(server, war.merits());
  std::vector<Player*> all;
  for (auto& merit : war.merits()) all.push_back(server.players().find(merit.player()));
  for (auto& island : server.table("guildwar_island_info")) {
    if (island.integer("type") != IslandKind::Mines) continue;
    int level = int(island.integer("level"));
    for (int i = 1; i <= kMines[std::clamp(level, 1, 3)]; ++i) {
      HeldMine& mine = *war.add_mines();
      mine.set_island(int(island.integer("entry")));
      mine.set_idx(i);
      // Island 7, index 3 becomes mine 703. With at most nine mines on an island, the numbers of
      // two islands can't meet.
      mine.set_id(mine.island() * 100 + i);
      // Indexes 1, 4 and 7 stay without an owner, which makes three of nine mines or two of six.
      // The check for an empty list also keeps the modulo below from dividing by zero.
      if (i % 3 == 1 || all.empty()) continue;  // monsters
      Player* owner = all[server.random()() % all.size()];
      auto others = minesOf(server, *owner);
      // Nobody starts with more than two mines. If the draw hits someone who has two, nobody else
      // is drawn and the mine stays with the monsters.
      if (others.size() >= 2) continue;
      // For a second mine bestTeam is told of the team that holds the first one. If isOwnTeam
      // turns the result down, the plain best team steps in, so take gets a team either way.
      Team team = others.empty() ? bestTeam(*owner) : bestTeam(*owner, {others[0]->team()});
      // The mine counts as held since 600 to 40599 seconds ago, that is ten minutes to a little
      // over eleven hours.
      take(server, mine, *owner, isOwnTeam(*owner, team) ? team : bestTeam(*owner),
           server.now() - int64_t(600 + server.random()() % 40000));
      // About one held mine in five begins under protection, for less than two hours; passTime
      // spares it until then.
      if (server.random()() % 5 == 0) mine.set_protected_until(server.now() + int64_t(server.random()() % 7200));
    }
  }
}

// Counts are worked out from the mines at each call and stored nowhere, so they can't lag behind a
// change of holder. A guild without mines is still listed, with 0.
void tellGuilds(GameServer& server, google::protobuf::RepeatedPtrField<WarGuild>& list) {
  for (int64_t id : warWorld(server).guilds()) {
    WarGuild& guild = *list.Add();
    *guild.mutable_member() = guidOf(id);
    guild.set_name(guildName(server, id));
    guild.set_mines(int(minesOf(server, [&](auto& mine) { return guildHolding(server, mine) == id; }).size()));
  }
}

// Mines that nobody protects are attacked while their owner is away. Who beats the defence has the mine.
void passTime(GameServer& server, Player& player) {
  for (int64_t time : raidTimes(server, player, kFirstWar)) {
    OwnStream rivals(server, time);
    // Looked up anew for every raid, because an earlier one in this loop may have cost the player
    // a mine. Both times must lie strictly before the raid: at 5000, a mine taken at 5000 or
    // protected until 5000 is spared.
    auto mines = minesOf(server, [&](auto& mine) {
      return mine.owner() == player.id() && mine.since() < time && mine.protected_until() < time &&
             !isAttacked(server, mine);
    });
    Player* rival = rivalOf(server, warWorld(server).merits(), player);
    // Skips only this raid; the later ones are still tried. It also guards the modulo below
    // against an empty list.
    if (mines.empty() || !rival) continue;
    HeldMine& mine = *mines[server.random()() % mines.size()];
    WarRecord record;
    record.set_island_id(mine.island());
    record.set_fight_time(time);
    // True means that the defence held. The record is handed in with island and time set, and is
    // remembered whichever way the raid ends.
    bool held = raid(server, {fightTeam(server, *rival, bestTeam(*rival))},
                     {warTeam(server, kFirstWar, player, mine.team())}, record);
    rememberAttack(server, player, kFirstWar, record);
    // The arguments are worked out before take runs, so robbed still sees the mine as the player
    // held it. The new holder's time starts at the raid, not at now.
    if (!held) take(server, mine, *rival, bestTeam(*rival), time, robbed(server, mine, time));
  }
}

// Whoever comes to the map for the first time finds that something has happened to his mines already.
void welcome(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (member.welcomed()) return;
  // Set before the mines are looked at: who comes without any gets no invented past later on
  // either.
  member.set_welcomed(true);
  constexpr int kTries = 8;
  auto mines = minesOf(server, player);
  // Six records, the oldest first: i = 5 lies 36200 seconds back, about ten hours, and i = 0
  // twenty minutes. With two mines the records take turns between their islands.
  for (int i = 5; i >= 0 && !mines.empty(); --i) {
    WarRecord record;
    record.set_island_id(mines[size_t(i) % mines.size()]->island());
    record.set_fight_time(server.now() - 1200 - i * 7000);
    // Draws rivals until the raid ends as wanted: held for i from 5 to 1, lost for i = 0. After
    // eight misses the last outcome is remembered as it is, so the pattern is likely but not
    // certain.
    for (int tries = 0; tries < kTries; ++tries) {  // every attack but the latest is beaten off
      Player* rival = rivalOf(server, warWorld(server).merits(), player);
      if (!rival) return;
      if (raid(server, {fightTeam(server, *rival, bestTeam(*rival))}, {fightTeam(server, player, bestTeam(player))},
               record) == (i > 0))
        break;
    }
    // Unlike in passTime, a lost raid has no effect on the mine here: it is only told of, and the
    // player keeps what he holds.
    rememberAttack(server, player, kFirstWar, record);
  }
}

// Whether the player has an attack running, or a won mine that waits for him, in either war: the way to the first one
// leads over the second one's map.
bool hasBegun(GameServer& server, Player& player) {
  return isRunning(server, player.state<SpardaMember>()) || attackOf(server, player).mine() ||
         !minesOf(server, [&](auto& mine) { return isWonBy(server, mine, player); }).empty();
}

}  // namespace

bool joinFirstWar(GameServer& server, Player& player) {
  beginWar(server);
  WarWorld& war = warWorld(server);
  int64_t guild = player.info().guild_id();
  if (contains(war.guilds(), guild)) return true;
  auto left = takePart(server, *war.mutable_guilds(), *war.mutable_merits(), guild);
  // Nothing in the result means there was no place for the guild. Otherwise it holds the guild
  // that had to go, or 0 if none did.
  if (!left) return false;
  // Without the test for 0, every mine that no guild holds would match a result of 0. The list is
  // complete before the loop frees its first mine.
  for (auto* mine : minesOf(server, [&](auto& mine) { return *left && guildHolding(server, mine) == *left; }))
    leave(server, *mine);
  return true;
}

void answerGuildwar(GameServer& server) {
  server.onTime([&] {
    warWorld(server);  // so that its days end in time
    return false;
  });

  server.on<WarStateReq, WarStateRes>([&](Session& session, const WarStateReq&, WarStateRes&) {
    Player& player = *session.player;
    // Runs before hasBegun is asked below, so the state told is the one after the open fight has
    // been dealt with.
    leaveWarFight(server, player);
    if (player.info().guild_id())  // the war's rankings can be seen even when nobody fights
      session.service == kFirstWar ? joinFirstWar(server, player) : joinSecondWar(server, player);
    WarStateNtf state;
    // For a player whose attack still runs the season isn't over.
    state.set_season_state(hasBegun(server, player) ? SEASON_RUNS : seasonState(server));
    session.push(state, session.service);
    return 0;
  });

  server.on<WarMapReq, WarMapRes>([&](Session& session, const WarMapReq&, WarMapRes& reply) {
    Player& player = *session.player;
    if (!player.info().guild_id()) return status::kNoGuild;
    // The order matters: joining makes sure that the war has mines, welcome picks islands from
    // those the player holds, and passTime may take some away. The counts in the reply are read
    // after all of these.
    if (!joinFirstWar(server, player)) return status::kFull;
    welcome(server, player);
    passTime(server, player);
    tellPrizes(session);
    WarWorld& war = warWorld(server);
    WarMember& member = attackOf(server, player);
    reply.set_match_mines(war.mines_size());
    reply.set_match_prize_fix(1);
    reply.set_own_mines(int(minesOf(server, player).size()));
    reply.set_max_own_mines(mostMines(player));
    tellGuilds(server, *reply.mutable_guilds());
    // Camps are numbered by their guild's place in the war's list, from 1. They come from that
    // list and not from the table, whose rows of other types than mines and bosses are passed
    // over.
    for (int i = 0; i < war.guilds_size(); ++i) {
      WarIsland& camp = *reply.add_islands();
      camp.set_id(i + 1);
      camp.set_type(IslandKind::Camp);
      *camp.mutable_member() = guidOf(war.guilds(i));
    }
    for (auto& island : server.table("guildwar_island_info")) {
      if (int type = int(island.integer("type")); type == IslandKind::Mines || type == IslandKind::Boss) {
        WarIsland& one = *reply.add_islands();
        one.set_id(int(island.integer("entry")));
        one.set_type(type);
      }
    }
    for (auto& buff : buffsOf(server, player.info().guild_id())) *reply.add_buffs() = buff;
    reply.set_renter_times(visitOf(player, kFirstWar).hires());
    reply.set_max_renter_times(kWarHires);
    tellBossTime(session);
    reply.set_protection_times(member.protections());
    reply.set_max_protection_times(kProtections);
    // A won mine goes before a running attack if there are both. The state decides what cd means:
    // the end of the attack, or the time until which the won mine can be taken. With neither,
    // these fields stay unset.
    auto won = minesOf(server, [&](auto& mine) { return isWonBy(server, mine, player); });
    if (HeldMine* mine = won.empty() ? findMine(server, member.mine()) : won[0]) {
      reply.set_state(won.empty() ? UNFINISHED_ATTACK : UNFINISHED_DEFENCE);
      reply.set_island_id(mine->island());
      reply.set_mine_id(mine->id());
      reply.set_mine_index(mine->idx());
      reply.set_mine_level(islandLevel(server, mine->island()));
      reply.set_cd(won.empty() ? member.until() : mine->take_until());
    }
    return 0;
  });

  server.on<WarGuildsReq, WarGuildsRes>([&](Session&, const WarGuildsReq&, WarGuildsRes& reply) {
    tellGuilds(server, *reply.mutable_guilds());
    return 0;
  });

  server.on<WarCampReq, WarCampRes>([&](Session& session, const WarCampReq& request, WarCampRes& reply) -> int {
    // The upper half must be the one that guidOf gives to guilds; only then is the lower half
    // looked up as a guild's number. Other kinds of id end in kNotFound.
    bool here = request.guild_id().h32() == guidOf(0).h32();
    WorldGuild* guild = here ? findGuild(server, request.guild_id().l32()) : nullptr;
    if (!guild) return status::kNotFound;
    *reply.mutable_guild() = guildWithMembers(server, *guild);
    // Who has applied to a guild is shown to its own members only. The list is cleared in the
    // reply, not in the guild itself.
    if (guild->id() != session.player->info().guild_id()) reply.mutable_guild()->clear_applications();
    return 0;
  });

  server.on<WarIslandsReq, WarIslandsRes>([&](Session&, const WarIslandsReq& request, WarIslandsRes& reply) {
    for (int id : request.ids()) {
      WarIslandMines& island = *reply.add_islands();
      island.set_id(id);
      std::map<int64_t, int> held;
      // Mines of monsters count for the total but for no guild. If guild 5 holds three of nine
      // mines and guild 8 two, the island tells 9 mines and the shares 3 and 2. An unknown island
      // gets an entry without mines instead of a refusal.
      for (auto* mine : minesOf(server, [&](auto& mine) { return mine.island() == id; })) {
        island.set_mines(island.mines() + 1);
        if (int64_t guild = guildHolding(server, *mine)) ++held[guild];
      }
      for (auto [guild, count] : held) {
        WarOccupancy& one = *island.add_guild_occupancys();
        *one.mutable_member() = guidOf(guild);
        one.set_occupancy(count);
      }
    }
    return 0;
  });

  server.onLogin([&](Player& player) { awake(server, player); });
  server.onNewDay([&](Player& player) {
    passTime(server, player);  // what was lost meanwhile isn't paid
    payMines(server, player);
    // Must be paid before it is cleared in the next line; clearing it keeps the next new day from
    // paying it again.
    payStake(server, player.state<WarOrder>());
    player.state<WarOrder>().clear_stake();
    player.state<WarMember>().set_protections(0);
    for (int war : {kFirstWar, kSecondWar}) visitOf(player, war).set_hires(0);
    endBossDay(server, player);
  });
}

}  // namespace zaro::server
