// The top arena: three line-ups against another player's three; two of them have to win. Ranks bring coins by the hour.
#include <set>

#include "proto/toparena.pb.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/ladder.h"
#include "server/teams.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kTopArenaFight = 16, kShown = 50, kTeams = 3, kPlayer = 1;
constexpr int kCoinsARank = 5, kMostCoins = 500, kHour = 3600, kMostHours = 24;
constexpr char kArena[] = "TOP_ARENA";

using Teams = google::protobuf::RepeatedPtrField<Team>;

// The three that others meet: the player's own choice, else the strongest ones dealt out.
const Teams& defences(Player& player) {
  Teams& teams = *player.state<TopArenaState>().mutable_lineup();
  if (teams.size() == kTeams) return teams;
  std::vector<const ServerHero*> heroes;
  for (auto& hero : player.record().heroes()) heroes.push_back(&hero);
  std::stable_sort(heroes.begin(), heroes.end(), [](auto* a, auto* b) { return a->ability() > b->ability(); });
  teams.Clear();
  for (int t = 0; t < kTeams; ++t) {
    Team& team = *teams.Add();
    for (int place = 0; place < 6; ++place) team.add_heroes(0);
    if (t < player.record().angels_size()) team.set_angel(player.record().angels(t).angel_entry());
  }
  constexpr int kMostHeroes = 5, kFront[] = {1, 0, 2, 4, 3, 5}, kBack[] = {4, 3, 5, 1, 0, 2};
  for (size_t i = 0; i < heroes.size() && i < size_t(kMostHeroes * kTeams); ++i) {
    Team& team = *teams.Mutable(int(i % kTeams));
    for (int place : heroes[i]->entry() < 200000 ? kFront : kBack)  // warriors in front
      if (!team.heroes(place)) {
        team.set_heroes(place, heroes[i]->entry());
        break;
      }
  }
  return teams;
}

// 0 for those who can't fill three teams.
int64_t power(Player& player) {
  constexpr int kLeast = 9;
  if (player.record().heroes_size() < kLeast || player.record().angels_size() < kTeams) return 0;
  int64_t sum = 0;
  for (auto& team : defences(player)) sum += teamPower(player, team);
  return sum;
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
  constexpr uint32_t kDead = 1, kAlive = 2;
  auto add = [&](int entry, int level, int quality, int star, size_t place) {
    TopArenaSlot& slot = *slots.Add();
    if (!entry) return;
    bool dead = place < fallen.size() && fallen[place];
    slot.set_l32(uint32_t(entry));
    slot.set_h32(uint32_t(level) | uint32_t(quality) << 8 | uint32_t(star) << 16 | (dead ? kDead : kAlive) << 24);
  };
  ServerAngel* angel = player.angel(team.angel());
  add(angel ? team.angel() : 0, angel ? angel->level() : 0, 0, angel ? angel->star() : 0, 0);
  for (int i = 0; i < 6; ++i) {
    ServerHero* hero = i < team.heroes_size() && team.heroes(i) ? player.hero(team.heroes(i)) : nullptr;
    add(hero ? hero->entry() : 0, hero ? hero->level() : 0, hero ? hero->quality() : 0, hero ? hero->star() : 0,
        size_t(i) + 1);
  }
}

bool isOwnTeams(Player& player, const google::protobuf::RepeatedPtrField<TopArenaLine>& lines, Teams& teams) {
  std::set<int> heroes, angels;
  if (lines.size() != kTeams) return false;
  for (auto& line : lines) {
    Team& team = *teams.Add();
    team.set_angel(line.angel());
    *team.mutable_heroes() = line.heros();
    if (!line.angel() || !isOwnTeam(player, team) || !angels.insert(line.angel()).second) return false;
    for (int hero : line.heros())
      if (hero && !heroes.insert(hero).second) return false;  // nobody fights twice
  }
  return true;
}

class TopArena {
 public:
  TopArena(GameServer& server, Player& player)
      : state(player.state<TopArenaState>()),
        ladder(server, *server.players().world().state<TopArenaOrder>().mutable_players(), power),
        server_(server),
        player_(player) {
    if (!state.best_rank()) state.set_best_rank(rank());
    earn();
    if (state.reports().empty()) rememberFights();
    if (state.enemies().empty()) ladder.draw(player.id(), *state.mutable_enemies());
  }

  TopArenaState& state;
  Ladder ladder;

  int rank() { return ladder.rankOf(player_.id()); }

  TopArenaEnemy describe(int64_t id, bool withTeams) {
    TopArenaEnemy enemy;
    Player& other = *server_.players().find(id);
    auto& info = other.info();
    enemy.set_player_id(id), enemy.set_player_type(kPlayer);
    enemy.set_rank(ladder.rankOf(id));
    enemy.set_nickname(info.nickname()), enemy.set_level(info.level());
    enemy.set_avatar(info.avatar()), enemy.set_avatar_type(info.avatar_type());
    enemy.set_ability(int(power(other) / kTeams));
    if (withTeams)
      for (auto& team : defences(other)) *enemy.add_lineup() = server::describe(other, team);
    return enemy;
  }

  template <class Reply>
  void tellEnemies(Reply& reply) {
    for (int64_t id : state.enemies()) *reply.add_enemy() = describe(id, true);
  }

  // All three fights. Gives the attacker's view, and keeps it for both.
  TopArenaReport fight(Player& attacker, const Teams& teams, Player& defender, int64_t when) {
    TopArenaReport report;
    int won = 0;
    for (int t = 0; t < kTeams; ++t) {
      const Team& other = defences(defender)[t];
      FightRecordRes record;
      record.set_fight_type(kTopArenaFight);
      Fallen end = duel(server_, record, fightTeam(server_, attacker, teams[t]), {fightTeam(server_, defender, other)});
      report.add_reporter_id(server_.players().keepFight(record));
      report.add_fight_result(record.fight_result() == 1);
      won += record.fight_result() == 1;
      addSlots(attacker, teams[t], end.attackers, *report.mutable_attackers());
      addSlots(defender, other, end.defenders, *report.mutable_defenders());
    }
    report.set_fight_time(when);
    report.set_change_rank(won >= 2 ? ladder.climb(attacker.id(), defender.id()) : 0);
    remember(attacker, defender, report, true);
    remember(defender, attacker, report, false);
    return report;
  }

  // Coins for the time since the last look, by the rank that the player had.
  void earn() {
    int64_t now = server_.now(), since = state.coins_since() ? state.coins_since() : now - 6 * kHour;
    int64_t hours = std::min<int64_t>((now - since) / kHour, kMostHours);
    state.set_coins_since(since + hours * kHour);
    state.set_coins(std::min<int64_t>(state.coins() + hours * coinsAnHour(), kMostHours * coinsAnHour()));
  }

 private:
  int64_t coinsAnHour() { return bandOf(server_.table("toparena_rank_prize_info"), rank()).integer("amount"); }

  void rememberFights() {
    for (int i = 2; i >= 1; --i) {
      int own = rank(), other = own > i ? own - i : own + i;
      Player& neighbour = *server_.players().find(ladder.order()[other - 1]);
      fight(neighbour, defences(neighbour), player_, server_.now() - i * 7000);
    }
  }

  static void remember(Player& player, Player& enemy, TopArenaReport report, bool attacker) {
    report.set_is_attacker(attacker);
    report.set_enemy_nickname(enemy.info().nickname());
    report.set_enemy_avatar(enemy.info().avatar()), report.set_enemy_avatar_type(enemy.info().avatar_type());
    if (!attacker)
      for (int& result : *report.mutable_fight_result()) result = !result;
    addReport(*player.state<TopArenaState>().mutable_reports(), report);
  }

  GameServer& server_;
  Player& player_;
};

}  // namespace

void answerToparena(GameServer& server) {
  server.onGameStarted([&](Session& session) {
    const TopArenaState& state = session.player->state<TopArenaState>();
    if (!state.best_rank()) return;  // never been there
    session.push(redPoint(RedPointOf::TopArena, TopArena(server, *session.player).state.coins() > 0));
  });

  server.on<TopArenaReq, TopArenaRes>([&](Session& session, const TopArenaReq&, TopArenaRes& reply) {
    TopArena arena(server, *session.player);
    reply.set_rank(arena.rank()), reply.set_max_rank(arena.state.best_rank());
    reply.set_daily_count(arena.state.daily_count()), reply.set_paid_count(arena.state.paid_count());
    reply.set_cd_time(arena.state.cd_time()), reply.set_refresh_count(arena.state.refresh_count());
    arena.tellEnemies(reply);
    for (auto& team : defences(*session.player)) *reply.add_lineup() = describe(*session.player, team);
    return 0;
  });

  server.on<TopArenaRankReq, TopArenaRankRes>([&](Session& session, const TopArenaRankReq&, TopArenaRankRes& reply) {
    TopArena arena(server, *session.player);
    for (int i = 0; i < std::min(kShown, int(arena.ladder.order().size())); ++i)
      *reply.add_players() = arena.describe(arena.ladder.order()[i], false);
    return 0;
  });

  server.on<TopArenaTeamsReq, TopArenaTeamsRes>(
      [&](Session&, const TopArenaTeamsReq& request, TopArenaTeamsRes& reply) {
        Player* player = request.ref_id() > 0 ? server.players().find(request.ref_id()) : nullptr;
        if (!player) return status::kNotFound;
        for (auto& team : defences(*player)) *reply.add_lineups() = describe(*player, team);
        return 0;
      });

  server.on<TopArenaDefenceReq, TopArenaDefenceRes>(
      [](Session& session, const TopArenaDefenceReq& request, TopArenaDefenceRes&) {
        Teams teams;
        if (!isOwnTeams(*session.player, request.lineups(), teams)) return status::kInvalidTeam;
        *session.player->state<TopArenaState>().mutable_lineup() = teams;
        return 0;
      });

  server.on<TopArenaFightReq, TopArenaFightRes>(
      [&](Session& session, const TopArenaFightReq& request, TopArenaFightRes& reply) {
        Player& player = *session.player;
        TopArena arena(server, player);
        TopArenaState& state = arena.state;
        Player* enemy = request.player_id() > 0 ? server.players().find(request.player_id()) : nullptr;
        Teams teams;
        if (!enemy || enemy == &player) return status::kNotFound;
        if (!isOwnTeams(player, request.lineup(), teams)) return status::kInvalidTeam;
        if (attacksLeft(server, kArena, state) <= 0) return status::kNoTimesLeft;
        if (state.cd_time() > server.now()) return status::kCoolingDown;
        if (!arena.ladder.isThere(state.enemies(), enemy->id(), request.rank())) {
          arena.ladder.draw(player.id(), *state.mutable_enemies());
          reply.set_is_refresh(1);
          reply.set_rank(arena.rank());
          arena.tellEnemies(reply);
          return 0;
        }
        TopArenaReport fight = arena.fight(player, teams, *enemy, server.now());
        countAttack(server, state);
        player.did(Deed::Arena);
        int rank = arena.rank(), risen = state.best_rank() - rank;
        if (risen > 0) {
          state.set_best_rank(rank);
          reply.set_max_up_rank(risen);
          reply.set_coins(std::min(kMostCoins, risen * kCoinsARank));
          player.give(COST_TOP_ARENA_TYPE, reply.coins());
        }
        arena.ladder.draw(player.id(), *state.mutable_enemies());
        reply.set_rank(rank);
        *reply.mutable_fight_result() = fight.fight_result();
        *reply.mutable_attackers() = fight.attackers();
        *reply.mutable_defenders() = fight.defenders();
        *reply.mutable_reported_id() = fight.reporter_id();
        arena.tellEnemies(reply);
        return 0;
      });

  server.on<TopArenaReportsReq, TopArenaReportsRes>(
      [&](Session& session, const TopArenaReportsReq&, TopArenaReportsRes& reply) {
        *reply.mutable_fight_record() = TopArena(server, *session.player).state.reports();
        return 0;
      });

  server.on<TopArenaGetEnemyReq, TopArenaGetEnemyRes>(
      [&](Session& session, const TopArenaGetEnemyReq&, TopArenaGetEnemyRes& reply) {
        TopArena arena(server, *session.player);
        if (int refused = payForOthers(server, *session.player, kArena, arena.state)) return refused;
        arena.ladder.draw(session.player->id(), *arena.state.mutable_enemies());
        arena.tellEnemies(reply);
        return 0;
      });
  server.on<TopArenaBuyAttacksReq, TopArenaBuyAttacksRes>(
      [&](Session& session, const TopArenaBuyAttacksReq&, TopArenaBuyAttacksRes&) {
        return buyAttacks(server, *session.player, kArena, session.player->state<TopArenaState>());
      });
  server.on<TopArenaClearCooldownReq, TopArenaClearCooldownRes>(
      [&](Session& session, const TopArenaClearCooldownReq&, TopArenaClearCooldownRes&) {
        return clearCooldown(server, *session.player, kArena, session.player->state<TopArenaState>());
      });

  server.on<TopArenaPrizeInfoReq, TopArenaPrizeInfoRes>(
      [&](Session& session, const TopArenaPrizeInfoReq&, TopArenaPrizeInfoRes& reply) {
        TopArena arena(server, *session.player);
        reply.set_toparena_money(arena.state.coins());
        reply.set_toparena_rank(arena.rank());
        auto single = [](Player& player) { return teamPower(player, defence(player)); };
        Ladder other(server, *server.players().world().state<ArenaOrder>().mutable_players(), single);
        reply.set_arena_rank(other.rankOf(session.player->id()));
        return 0;
      });
  server.on<TopArenaPrizeReq, TopArenaPrizeRes>(
      [&](Session& session, const TopArenaPrizeReq&, TopArenaPrizeRes& reply) {
        TopArena arena(server, *session.player);
        if (arena.state.coins() <= 0) return status::kNotReached;
        Drop coins;
        coins.set_category(COST_TOP_ARENA_TYPE);
        coins.set_amount(arena.state.coins());
        for (auto& prize : session.player->give(Drops{coins})) *reply.add_prizes() = prize;
        arena.state.set_coins(0);
        return 0;
      });

  server.onNewDay([](Player& player) { resetAttacks(player.state<TopArenaState>()); });
}

}  // namespace zaro::server
