// The top arena: three teams against another player's three; two of them have to win. Ranks bring coins by the hour.
#include "proto/fight_kind.h"
#include "proto/toparena.pb.h"
#include "server/changes.h"
#include "server/rank_arena.h"
#include "server/rules/rewards.h"
#include "tables/rank_bands.h"

namespace zaro::server {

using namespace proto;

namespace {

// Supplies the rules by which the shared RankArena template runs an arena of three teams, and
// answers the requests that are special to it. ThreeTeams hands the template its message types and
// its hooks for line-ups, reports and rewards. TopArenaState holds a player's defending teams,
// reports and coins. Coins aren't added by a timer: earn works them out from the time gone by, so
// it has to run before coins are read and before a rank changes.
constexpr int kTeams = 3, kHour = 3600;

// The strongest ones dealt out; nothing for who can't fill three teams.
Teams bestTeams(Player& player) {
  Teams teams;
  std::vector<const ServerHero*> heroes;
  for (auto& hero : player.record().heroes()) heroes.push_back(&hero);
  // Each team needs a hero and an angel of its own, hence three of both. The empty result tells
  // that there are no teams.
  if (heroes.size() < size_t(kTeams) || player.record().angels_size() < kTeams) return teams;
  // Stable, so heroes of equal ability keep the order of the record and the same teams come out
  // each time.
  std::stable_sort(heroes.begin(), heroes.end(), [](auto* a, auto* b) { return a->ability() > b->ability(); });
  for (int t = 0; t < kTeams; ++t) {
    Team& team = *teams.Add();
    // Six zeros stand for empty places; set_heroes below needs the places to exist.
    for (int place = 0; place < 6; ++place) team.add_heroes(0);
    team.set_angel(player.record().angels(t).angel_entry());
  }
  // The places in the order in which they are tried. A second hero of the front finds 1 taken and
  // gets 0. With five heroes for six places there is always a free one.
  constexpr int kMostHeroes = 5, kFront[] = {1, 0, 2, 4, 3, 5}, kBack[] = {4, 3, 5, 1, 0, 2};
  for (size_t i = 0; i < heroes.size() && i < size_t(kMostHeroes * kTeams); ++i) {
    // Dealt in turn: the strongest goes to team 0, the next to 1 and 2, the fourth to team 0
    // again. That keeps the teams near each other in strength, with 15 heroes at most.
    Team& team = *teams.Mutable(int(i % kTeams));
    for (int place : heroes[i]->entry() < 200000 ? kFront : kBack) {  // warriors in front
      if (!team.heroes(place)) {
        team.set_heroes(place, heroes[i]->entry());
        break;
      }
    }
  }
  return teams;
}

// The three that others meet: the player's own choice, else the best ones.
const Teams& defences(Player& player) {
  Teams& teams = *player.state<TopArenaState>().mutable_lineup();
  // The replacement is stored in the player's state, so the returned reference stays good after
  // the call. This also happens when somebody else looks at the player.
  if (!areOwnTeams(player, teams, kTeams)) teams = bestTeams(player);
  return teams;
}

TopArenaTeam describe(Player& player, const Team& team) {
  TopArenaTeam shown;
  describeTeam(player, team, *shown.mutable_heros(), *shown.mutable_angel());
  shown.set_ability(teamPower(player, team));
  return shown;
}

// Who stood there and how it ended, for both sides of one team's fight.
void addSlots(Player& player, const Team& team, const std::vector<bool>& fallen,
              google::protobuf::RepeatedPtrField<TopArenaSlot>& slots) {
  constexpr uint32_t kStanding = 1, kFallen = 2;
  // Place 0 is the angel and 1 to 6 are the heroes, which is also how fallen is indexed.
  auto add = [&](int entry, int level, int quality, int star, size_t place) {
    TopArenaSlot& slot = *slots.Add();
    // The slot has been added already: an empty place still takes one, so each team fills exactly
    // seven and the reader can count them off.
    if (!entry) return;
    // A fallen list that is too short counts the rest as standing.
    bool dead = place < fallen.size() && fallen[place];
    slot.set_l32(uint32_t(entry));
    // One byte each for level, quality, star and state, from the lowest up. Level 60, quality 5,
    // star 3 and standing make 0x0103053C. A level above 255 would run into the quality.
    slot.set_h32(uint32_t(level) | uint32_t(quality) << 8 | uint32_t(star) << 16 | (dead ? kFallen : kStanding) << 24);
  };
  ServerAngel* angel = player.angel(team.angel());
  add(angel ? team.angel() : 0, angel ? angel->level() : 0, 0, angel ? angel->star() : 0, 0);
  for (int i = 0; i < 6; ++i) {
    // A hero whom the player no longer has is shown as an empty place.
    ServerHero* hero = i < team.heroes_size() && team.heroes(i) ? player.hero(team.heroes(i)) : nullptr;
    add(hero ? hero->entry() : 0, hero ? hero->level() : 0, hero ? hero->quality() : 0, hero ? hero->star() : 0,
        size_t(i) + 1);
  }
}

// Of a report or an answer.
template <class Message>
void addFights(const Clash& clash, bool forAttacker, Message& message,
               google::protobuf::RepeatedField<int64_t>& records) {
  for (auto& fight : clash.fights) {
    // fight.won is the attacker's view. For the defender false == false gives true: the attack
    // failed, so the defender won. The slots below keep attackers and defenders apart whoever
    // reads them.
    message.add_fight_result(fight.won == forAttacker);
    records.Add(fight.record);
    addSlots(clash.attacker, fight.attackers, fight.fallen.attackers, *message.mutable_attackers());
    addSlots(clash.defender, fight.defenders, fight.fallen.defenders, *message.mutable_defenders());
  }
}

// Copies the lines unchecked; the defence handler tests the result with areOwnTeams before storing
// it.
Teams teamsOf(const google::protobuf::RepeatedPtrField<TopArenaLine>& lines) {
  Teams teams;
  for (auto& line : lines) {
    Team& team = *teams.Add();
    team.set_angel(line.angel());
    *team.mutable_heroes() = line.heros();
  }
  return teams;
}

// Declared early because earn needs the rank, while the arena that knows it can only be named
// after ThreeTeams, which itself calls earn.
int rankOf(GameServer& server, Player& player);

// Coins for the time since the last look, by the rank that the player had.
void earn(GameServer& server, Player& player) {
  TopArenaState& state = player.state<TopArenaState>();
  int rank = rankOf(server, player);
  // Without a rank the clock isn't started either.
  if (!rank) return;
  int64_t each = bandOf(server.table("toparena_rank_prize_info"), rank).integer("amount");
  int64_t most = server.variable("TOP_ARENA_COIN_HOURS");
  // Who has no time noted yet is paid as if the last look was six hours ago.
  int64_t now = server.now(), since = state.coins_since() ? state.coins_since() : now - 6 * kHour;
  int64_t hours = std::min<int64_t>((now - since) / kHour, most);
  // Only whole hours are used up: after 9000 seconds two are paid and 1800 seconds stay for the
  // next look. Beyond the most hours the surplus is dropped and counting starts from now.
  state.set_coins_since((now - since) / kHour > most ? now : since + hours * kHour);
  // At 20 coins an hour and 10 hours at most the limit is 200, so 190 and two more hours make 200.
  // The outer max leaves 250 from a better rank untouched, and takes nothing away when the clock
  // was set back.
  state.set_coins(std::max(state.coins(), std::min(state.coins() + hours * each, most * each)));
}

struct ThreeTeams {
  static constexpr char kName[] = "TOP_ARENA";  // begins the names of its constants
  static constexpr int kFightType = FightKind::TOP_ARENA_TYPE, kTeams = server::kTeams, kVisits = 2;
  using State = TopArenaState;
  using Order = TopArenaOrder;
  using Enemy = TopArenaEnemy;
  using Report = TopArenaReport;
  using FightReq = TopArenaFightReq;
  using FightRes = TopArenaFightRes;
  using EnemiesReq = TopArenaGetEnemyReq;
  using EnemiesRes = TopArenaGetEnemyRes;
  using RankReq = TopArenaRankReq;
  using RankRes = TopArenaRankRes;
  using BuyReq = TopArenaBuyAttacksReq;
  using BuyRes = TopArenaBuyAttacksRes;
  using ClearReq = TopArenaClearCooldownReq;
  using ClearRes = TopArenaClearCooldownRes;

  static const Teams& defences(Player& player) { return server::defences(player); }
  static void addTeams(Player& player, TopArenaEnemy& enemy) {
    for (auto& team : defences(player)) *enemy.add_lineup() = describe(player, team);
  }
  static Teams teamsOf(const TopArenaFightReq& request) { return server::teamsOf(request.lineup()); }
  static int64_t bonusAttacks(GameServer&, Player&) { return 0; }
  // Settles the coins while the old rank still holds; afterwards the hours gone by would be paid
  // at the new one.
  static void beforeMove(GameServer& server, Player& player) { earn(server, player); }
  static void tellMoved(TopArenaFightRes& reply) { reply.set_is_refresh(1); }
  static void payForBest(Player& player, int coins, TopArenaFightRes& reply) {
    reply.set_coins(coins);
    player.give(COST_TOP_ARENA_TYPE, coins);
  }
  static void remember(const Clash& clash, bool attacker, TopArenaReport& report, TopArenaState&) {
    addFights(clash, attacker, report, *report.mutable_reporter_id());
  }
  // Gives no prize: it only fills the reply with the fights, seen by the attacker.
  static void pay(GameServer&, const Clash& clash, TopArenaFightRes& reply) {
    addFights(clash, true, reply, *reply.mutable_reported_id());
  }
};
using TopArena = RankArena<ThreeTeams>;

int rankOf(GameServer& server, Player& player) { return TopArena(server, player).rank(); }

}  // namespace

void answerToparena(GameServer& server) {
  answerRankArena<ThreeTeams>(server);
  onRedPoints(server, [&](Session& session) {
    TopArenaState& state = session.player->state<TopArenaState>();
    if (!state.best_rank()) return;  // never been there
    // Brings the coins up to date, or the red point would miss the hours since the last look.
    earn(server, *session.player);
    session.push(redPoint(RedPointOf::TopArena, state.coins() > 0));
  });

  server.on<TopArenaReq, TopArenaRes>([&](Session& session, const TopArenaReq&, TopArenaRes& reply) {
    TopArena arena(server, *session.player);
    // A refusal ends the request before anything is told or earned.
    if (int refused = arena.enter()) return refused;
    reply.set_rank(arena.rank());
    reply.set_max_rank(arena.state.best_rank());
    reply.set_daily_count(arena.state.daily_count());
    reply.set_paid_count(arena.state.paid_count());
    reply.set_cd_time(arena.state.cd_time());
    reply.set_refresh_count(arena.state.refresh_count());
    arena.tellEnemies(reply);
    for (auto& team : defences(*session.player)) *reply.add_lineup() = describe(*session.player, team);
    earn(server, *session.player);
    session.push(redPoint(RedPointOf::TopArena, arena.state.coins() > 0));
    return 0;
  });

  server.on<TopArenaTeamsReq, TopArenaTeamsRes>(
      [&](Session&, const TopArenaTeamsReq& request, TopArenaTeamsRes& reply) {
        Player* player = server.players().find(request.ref_id());
        if (!player) return status::kNotFound;
        for (auto& team : defences(*player)) *reply.add_lineups() = describe(*player, team);
        return 0;
      });

  server.on<TopArenaDefenceReq, TopArenaDefenceRes>(
      [](Session& session, const TopArenaDefenceReq& request, TopArenaDefenceRes&) {
        Teams teams = teamsOf(request.lineups());
        // On a refusal the teams stored before remain.
        if (!areOwnTeams(*session.player, teams, kTeams)) return status::kInvalidTeam;
        *session.player->state<TopArenaState>().mutable_lineup() = teams;
        return 0;
      });

  server.on<TopArenaReportsReq, TopArenaReportsRes>(
      [](Session& session, const TopArenaReportsReq&, TopArenaReportsRes& reply) {
        *reply.mutable_fight_record() = session.player->state<TopArenaState>().reports();
        return 0;
      });

  server.on<TopArenaPrizeInfoReq, TopArenaPrizeInfoRes>(
      [&](Session& session, const TopArenaPrizeInfoReq&, TopArenaPrizeInfoRes& reply) {
        Player& player = *session.player;
        // Has to precede the reading of coins, which holds only what was settled so far.
        earn(server, player);
        reply.set_toparena_money(int(player.state<TopArenaState>().coins()));
        reply.set_toparena_rank(rankOf(server, player));
        // Who never was in the other arena isn't paid for a rank there.
        if (player.state<ArenaState>().best_rank()) reply.set_arena_rank(arenaRank(server, player.id()));
        return 0;
      });
  server.on<TopArenaPrizeReq, TopArenaPrizeRes>(
      [&](Session& session, const TopArenaPrizeReq&, TopArenaPrizeRes& reply) {
        TopArenaState& state = session.player->state<TopArenaState>();
        earn(server, *session.player);
        if (state.coins() <= 0) return status::kNotReached;
        append(reply.mutable_prizes(), session.player->give(Drops{makeDrop(COST_TOP_ARENA_TYPE, state.coins())}));
        // Cleared after the coins were given, since the amount is read from here. The started hour
        // isn't lost: it lives on in coins_since.
        state.set_coins(0);
        return 0;
      });

  server.onNewDay([](Player& player) { resetAttacks(player.state<TopArenaState>()); });
}

}  // namespace zaro::server
