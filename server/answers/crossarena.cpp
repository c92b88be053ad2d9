// The cross-server arena. Enemies are this server's own players, shown with another server's name.
#include <set>

#include "proto/arena_state.pb.h"
#include "proto/battle.pb.h"
#include "proto/crossarena.pb.h"
#include "proto/crossarena_state.pb.h"
#include "proto/fight_kind.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/ladder.h"
#include "server/letters.h"
#include "server/open_level.h"
#include "server/rules/rewards.h"
#include "server/teams.h"
#include "sim/battle_define.h"
#include "tables/price_list.h"

namespace zaro::server {

using namespace proto;

namespace {

// A player's id picks his name here by remainder, so adding or removing an entry changes the
// server that most players seem to come from.
constexpr const char* kServers[] = {"暮港", "霜谷", "银溪", "龙脊", "永夜"};

// With five names, id 7 gives 7 % 5 = 2, the third one. The same player thus has the same origin
// in the enemy view and in the reports.
std::string originOf(const Player& player) { return kServers[player.id() % std::size(kServers)]; }

// What the next purchase costs after the given number of them. Any cost that isn't positive
// becomes -1, which the purchase handler takes as "no more to buy".
int price(GameServer& server, int bought) {
  int64_t cost = getCostNum(server.text("BATTLEFIELD_FIGHT_BUY_COST"), bought);
  return cost > 0 ? int(cost) : -1;
}

// One draw among the ids of all players. There must be at least one, as the remainder is taken by
// their number. The draw can hit the asking player himself, so callers have to sort him out.
Player& someone(GameServer& server) {
  auto players = server.players().all();
  return *server.players().find(players[server.random()() % players.size()]);
}

// Somebody about as strong as the player, whomever he lets defend him.
int64_t findEnemy(GameServer& server, Player& player) {
  // His best team is measured against the other's defending team. A least of -1 means that nobody
  // has been accepted yet.
  int own = teamPower(player, bestTeam(player)), least = -1;
  int64_t enemy = 0;
  // Forty draws, not a search through everybody, and the same player may be drawn twice. If each
  // draw hits the player himself, the result is 0, which counts as having no enemy.
  for (int i = 0; i < 40; ++i) {
    Player& other = someone(server);
    // The aim is nine tenths of the own power. With 1000 the aim is 900, so a defence of 850
    // (distance 50) is preferred to one of 980 (distance 80).
    int distance = std::abs(teamPower(other, defence(other)) - own * 9 / 10);
    if (&other != &player && (least < 0 || distance < least)) {
      least = distance;
      enemy = other.id();
    }
  }
  return enemy;
}

// Replaces the whole list of offers. It gives up after 60 draws, so the list may be shorter than
// the table wants, or even empty.
void offerMercenaries(GameServer& server, Player& player, CrossArenaState& state) {
  state.clear_mercenaries();
  int64_t offers = server.variable("BATTLEFIELD_MERCENARIES_COUNT");
  for (int tries = 0; tries < 60 && state.mercenaries_size() < offers; ++tries) {
    Player& owner = someone(server);
    // An owner without heroes must be skipped before the next line, which takes a remainder by
    // their number.
    if (&owner == &player || owner.record().heroes().empty()) continue;
    const ServerHero& hero = owner.record().heroes(int(server.random()() % unsigned(owner.record().heroes_size())));
    // At player level 40, heroes from level 25 to 50 are accepted. Others use up a try.
    if (hero.level() > player.info().level() + 10 || hero.level() < player.info().level() - 15) continue;
    // The offer is a copy of the hero as he is now. His price is fixed with it, while the fight
    // later takes the hero himself from his owner.
    BattlefieldMercenary& offer = *state.add_mercenaries();
    offer.set_entry(hero.entry());
    offer.set_star(hero.star());
    offer.set_quality(hero.quality());
    offer.set_ability(hero.ability());
    offer.set_level(hero.level());
    offer.set_prototype(hero.prototype());
    offer.set_nickname(owner.info().nickname());
    // The id stored as renter is that of the hero's owner. Together with the entry it is how the
    // fight finds the offer again.
    offer.set_renter(owner.id());
    offer.set_price(hero.ability() * server.variable("BATTLEFIELD_MERCENARIES_GOLD"));
  }
}

// A template because two different replies, to the query and to the search for an enemy, carry the
// same fields.
template <class Reply>
void tellEnemy(GameServer& server, const CrossArenaState& state, Reply& reply) {
  // Without a stored enemy the reply simply has none. Power and level are read anew, so they may
  // differ from those at the time he was chosen.
  if (Player* enemy = server.players().find(state.enemy())) {
    BattlefieldEnemy& shown = *reply.add_enemy();
    shown.set_name(enemy->info().nickname());
    shown.set_origin(originOf(*enemy));
    shown.set_fightability(teamPower(*enemy, defence(*enemy)));
    shown.set_level(enemy->info().level());
    shown.set_avatar(enemy->info().avatar());
    shown.set_avatar_type(enemy->info().avatar_type());
  }
  // The price of refreshing the offers, not of hiring one.
  reply.set_diamond(int(server.variable("BATTLEFIELD_MERCENARIES_COST")));
  *reply.mutable_mercenaries() = state.mercenaries();
}

// A new state has medal level 0, but medals count from 1: the prize bits are shifted by level - 1.
// Going through here keeps that true, so prefer it to reading the state directly.
CrossArenaState& stateOf(Player& player) {
  CrossArenaState& state = player.state<CrossArenaState>();
  if (!state.medal_level()) state.set_medal_level(1);
  return state;
}

// With 5 free fights, 1 for each purchase, 2 purchases and 6 fights fought, 5 + 2 * 1 - 6 = 1 is
// left.
int64_t fightsLeft(GameServer& server, const CrossArenaState& state) {
  return server.variable("BATTLEFIELD_FIGHT_DEFAULT_COUNT") +
         state.paid_count() * server.variable("BATTLEFIELD_FIGHT_BUY_COUNT") - state.daily_count();
}

// A star more or less; enough of them make the next medal.
void changeStars(GameServer& server, CrossArenaState& state, bool won) {
  // A defeat takes one star but stops at zero. It lowers neither the medal nor the season's total
  // of stars.
  if (!won) return state.set_medal_star(std::max(0, state.medal_star() - 1));
  auto medal = [&](int level) { return server.row("battlefield_star_for_level_info", "medal_level", level); };
  int needed = int(medal(state.medal_level()).integer("star_for_next_medal_level"));
  state.set_all_medal_star(state.all_medal_star() + 1);
  // The cap matters at the highest medal, where further wins would otherwise pile up stars beyond
  // what is needed.
  state.set_medal_star(std::min(needed, state.medal_star() + 1));
  // If 3 stars are needed and the player had 2, this win makes 3 and the next medal begins at 0.
  // Without a row for a next level he stays at 3.
  if (state.medal_star() < needed || !medal(state.medal_level() + 1)) return;
  state.set_medal_star(0);
  state.set_medal_level(state.medal_level() + 1);
}

// A fight that has been fought, or left. Without a record there is nothing to watch.
void endFight(GameServer& server, Player& player, bool won, int64_t record) {
  CrossArenaState& state = stateOf(player);
  // The report must be made before the enemy is cleared below. If he can't be found, the fight
  // still counts, but without a report.
  if (Player* enemy = server.players().find(state.enemy())) {
    BattlefieldFightRecord report;
    report.set_enemy_nickname(enemy->info().nickname());
    report.set_enemy_level(enemy->info().level());
    report.set_enemy_avatar(enemy->info().avatar());
    report.set_enemy_avatar_type(enemy->info().avatar_type());
    report.set_enemy_district(originOf(*enemy));
    report.set_fight_time(server.now());
    report.set_result(won);
    report.set_reporter_id(record);
    report.set_fight_id(record);
    addReport(*state.mutable_reports(), report);
  }
  // A fight is counted when it ends, not when it begins, and the cooldown also starts from here.
  state.set_daily_count(state.daily_count() + 1);
  state.set_cd_time(server.now() + server.variable("BATTLEFIELD_FIGHT_CD"));
  // Without an enemy the next search draws a new one, with new offers.
  state.clear_enemy();
  state.clear_mercenaries();
  // Clearing the fight lets the next begin open a new one. As long as it is stored, begin repeats
  // the old answer.
  CrossArenaMemory& memory = player.state<CrossArenaMemory>();
  memory.clear_enemy();
  memory.clear_fight();
  player.did(Deed::Arena);
  changeStars(server, state, won);
}

// Seasons begin on Mondays. A new one brings the prize of the old one, and all medals anew.
void beginSeason(GameServer& server, Player& player) {
  // With 28 days a season lasts 4 weeks: week 4 gives 1 + 3 / 4 = 1, and week 5 gives 1 + 4 / 4 =
  // 2. The division is in whole weeks, so the variable must be at least 7.
  int64_t season = 1 + (server.today().week() - 1) / (server.variable("BATTLEFIELD_SEASON_DAYS") / 7);
  CrossArenaMemory& memory = player.state<CrossArenaMemory>();
  int64_t before = memory.season();
  memory.set_season(season);
  // The number is stored before this return, so a season is closed once. For a player with no
  // earlier season there is nothing to close, and his first one is just noted.
  if (!before || before == season) return;
  CrossArenaState& state = stateOf(player);
  Drops prize;
  // Adds the drop named in a column of the medal's row to the common prize. A drop of 0 means
  // there is none.
  auto add = [&](int level, const char* column) {
    int64_t drop = server.row("battlefield_medal_prize_info", "medal_level", level).integer(column);
    if (drop) addUp(prize, wholeDrop(server.tables(), drop));
  };
  add(state.medal_level(), "season_drops");
  // Level 1 is where everybody starts, so its prize is owed only to those who have won at least
  // one star.
  if (state.medal_level() > 1 || state.all_medal_star()) {  // and what wasn't taken of the medals
    // At medal level 3 with prizes 0b001, level 1 has been taken and levels 2 and 3 are added.
    for (int level = 1; level <= state.medal_level(); ++level)
      if (!(state.prizes() >> (level - 1) & 1)) add(level, "drops");
  }
  if (!prize.empty()) sendLetter(server, player, Letter::CrossSeason, prize);
  // The letter carries the prize. This message just shows it to a player who is connected now.
  if (Session* session = prize.empty() ? nullptr : server.sessionOf(player.id())) {
    BattlefieldSeasonPrizeQueryRes over;
    over.set_medal_level(state.medal_level());
    append(over.mutable_prizes(), prize);
    session->push(over);
  }
  // The reset has to come last: the prize and the message above still need the old medal level and
  // the old bits.
  state.set_medal_level(1);
  state.set_medal_star(0);
  state.set_all_medal_star(0);
  state.set_prizes(0);
}

// What a lent hero has earned: the stronger, the more.
void countIncome(GameServer& server, Player& player, CrossArenaState& state) {
  constexpr int kHour = 3600;
  // The income is worked out from the start of the lending, not added to, so calling this often
  // does no harm. A hero with ability 100 lent for 5400 seconds has earned 5400 * 100 / 3600 =
  // 150.
  for (auto& slot : *state.mutable_rent()) {
    // A slot whose hero can't be found keeps the income it had.
    if (ServerHero* hero = slot.hero() ? player.hero(slot.hero()) : nullptr)
      slot.set_incoming((server.now() - slot.rent_time()) * hero->ability() / kHour);
  }
}

}  // namespace

// Registers the arena's handlers. A fight goes through three of them: the search stores an enemy
// and offers in CrossArenaState, the begin stores the opened fight in CrossArenaMemory, and the
// end replays it, counts it and clears both. The handlers keep a reference to the server, so it
// must outlive them.
void answerCrossarena(GameServer& server) {
  server.onRecordTold([&](Session& session) {
    const CrossArenaState& state = stateOf(*session.player);
    // At medal level 3 the full mask is (1 << 3) - 1 = 7. Prizes of 5 differ from it, as level 2
    // hasn't been taken, so the red point is shown.
    bool waits = state.prizes() != (1u << state.medal_level()) - 1;
    session.push(redPoint(RedPointOf::CrossArena, waits && isOpenTo(server, *session.player, CrossArenaFeature)));
  });

  server.on<BattlefieldQueryReq, BattlefieldQueryRes>(
      [&](Session& session, const BattlefieldQueryReq&, BattlefieldQueryRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        reply.set_fight_count(int(fightsLeft(server, state)));
        reply.set_cd_time(state.cd_time());
        reply.set_medal_level(state.medal_level());
        reply.set_medal_star(state.medal_star());
        reply.set_all_medal_star(state.all_medal_star());
        // This is the bit mask of the prizes taken, bit 0 for level 1, not a level.
        reply.set_medal_prize_level(state.prizes());
        // The client gets -1 here when nothing more can be bought.
        reply.set_cost(price(server, state.paid_count()));
        reply.set_ability(teamPower(*session.player, defence(*session.player)));
        tellEnemy(server, state, reply);
        return 0;
      });

  server.on<BattlefieldGetEnemyReq, BattlefieldGetEnemyRes>(
      [&](Session& session, const BattlefieldGetEnemyReq&, BattlefieldGetEnemyRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        // Times and cooldown are checked here and not at the begin of the fight, which relies on
        // the enemy that is stored only after these checks.
        if (fightsLeft(server, state) <= 0) return status::kNoTimesLeft;
        if (state.cd_time() > server.now()) return status::kCoolingDown;
        // An enemy once found stays until the fight with him has ended. Asking again shows the
        // same one instead of drawing an easier one.
        if (!state.enemy()) {
          state.set_enemy(findEnemy(server, *session.player));
          offerMercenaries(server, *session.player, state);
        }
        tellEnemy(server, state, reply);
        return 0;
      });

  server.on<BattlefieldBuyFightReq, BattlefieldBuyFightRes>(
      [&](Session& session, const BattlefieldBuyFightReq&, BattlefieldBuyFightRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        // The price goes by the purchases made before this one. The reply gives the price after
        // it, so the counter has to be raised in between.
        int cost = price(server, state.paid_count());
        if (cost < 0) return status::kNoTimesLeft;
        if (int refused = session.player->pay(COST_CASH_TYPE, cost)) return refused;
        state.set_paid_count(state.paid_count() + 1);
        reply.set_cost(price(server, state.paid_count()));
        return 0;
      });

  server.on<BattlefieldResetCdReq, BattlefieldResetCdRes>(
      [&](Session& session, const BattlefieldResetCdReq&, BattlefieldResetCdRes&) {
        if (stateOf(*session.player).cd_time() <= server.now()) return 0;  // it has run out by itself
        if (int refused = session.player->pay(COST_CASH_TYPE, server.variable("BATTLEFIELD_FIGHT_CD_COST")))
          return refused;
        stateOf(*session.player).set_cd_time(0);
        return 0;
      });

  server.on<BattlefieldMedalPrizeReq, BattlefieldMedalPrizeRes>(
      [&](Session& session, const BattlefieldMedalPrizeReq& request, BattlefieldMedalPrizeRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        Row prize = server.row("battlefield_medal_prize_info", "medal_level", request.medal_level());
        // The range is checked before the shift below, because the mask has 32 bits. Level 1 uses
        // bit 0 and level 32 uses bit 31.
        if (!prize || request.medal_level() < 1 || request.medal_level() > 32) return status::kNotFound;
        if (request.medal_level() > state.medal_level()) return status::kNotReached;
        uint32_t bit = 1u << (request.medal_level() - 1);
        if (state.prizes() & bit) return status::kAlreadyDone;
        // The bit also keeps the end of the season from paying the same prize again by letter.
        state.set_prizes(state.prizes() | bit);
        session.player->give(wholeDrop(server.tables(), prize.integer("drops")));
        reply.set_medal_prize_level(state.prizes());
        return 0;
      });

  server.on<BattlefieldQryFightReq, BattlefieldQryFightRes>(
      [&](Session& session, const BattlefieldQryFightReq&, BattlefieldQryFightRes& reply) {
        *reply.mutable_fight_record() = stateOf(*session.player).reports();
        return 0;
      });

  server.on<RefreshMercenariesReq, RefreshMercenariesRes>(
      [&](Session& session, const RefreshMercenariesReq&, RefreshMercenariesRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        if (int refused = session.player->pay(COST_CASH_TYPE, server.variable("BATTLEFIELD_MERCENARIES_COST")))
          return refused;
        // The old offers are dropped, whether hired or not. A fight already begun isn't touched,
        // as its answer with the hired units lies in the memory.
        offerMercenaries(server, *session.player, state);
        reply.set_diamond(int(server.variable("BATTLEFIELD_MERCENARIES_COST")));
        *reply.mutable_mercenaries() = state.mercenaries();
        return 0;
      });

  // --- the fight

  server.on<BattlefieldFightBeginReq, BattlefieldFightBeginRes>(
      [&](Session& session, const BattlefieldFightBeginReq& request, BattlefieldFightBeginRes& reply) {
        Player& player = *session.player;
        CrossArenaState& state = stateOf(player);
        CrossArenaMemory& memory = player.state<CrossArenaMemory>();
        if (memory.has_fight()) {  // asked again: the same fight, whatever team is named now
          // The stored answer keeps the units and the urandom of the first time, and a mercenary
          // isn't paid for again.
          reply = memory.fight();
          return 0;
        }
        Player* enemy = server.players().find(state.enemy());
        if (!enemy) return status::kNotFound;
        Team team;
        team.set_angel(request.teams().angel());
        *team.mutable_heroes() = request.teams().heroes();
        std::vector<ServerFightUnit> hired;
        BattlefieldMercenary* offer = nullptr;
        // Places count from 1. Zero, or a place beyond the team, means that no mercenary is used.
        if (int place = request.teams().mer_pos(); place >= 1 && place <= team.heroes_size()) {
          int entry = team.heroes(place - 1);
          // Entry and owner must both match an offer made to this player, so he can't name just
          // any hero of another player.
          for (auto& one : *state.mutable_mercenaries())
            if (one.entry() == entry && one.renter() == request.teams().renter()) offer = &one;
          // The hero is taken from his owner as he is now. If the owner no longer has him, the
          // team is refused, though the offer is still listed.
          Player* owner = server.players().find(request.teams().renter());
          ServerHero* hero = owner ? owner->hero(entry) : nullptr;
          if (!offer || !hero) return status::kInvalidTeam;
          hired.push_back(server.units().fighter(*hero, place));
          // The hired hero isn't the player's own. His place is emptied before the check of the
          // own team, which is told the number of hired ones instead.
          team.set_heroes(place - 1, 0);
        }
        if (!isOwnTeam(player, team, hired.size())) return status::kInvalidTeam;
        // Payment comes after the checks of the team, so a refused team costs nothing. An offer
        // already hired isn't paid for again.
        if (offer && offer->status() == BattlefieldMercenary::FOR_HIRE)
          if (int refused = player.pay(COST_COIN_TYPE, offer->price())) return refused;
        if (offer) offer->set_status(BattlefieldMercenary::HIRED);
        // From here on nothing is refused. The answer is filled from these units and then stored
        // whole, together with the enemy's team as it is now, so what the enemy changes later
        // doesn't alter this fight.
        const FightUnitsRes& units = openTicket(server, player, FightKind::KF_ARENA, team, hired);
        *reply.mutable_team() = units.team_base();
        for (auto& unit : hired) *reply.add_merunits() = unit;
        *reply.mutable_urandom() = units.urandom();
        reply.set_refer(units.refer());
        *memory.mutable_enemy() = fightTeam(server, *enemy, defence(*enemy));
        *reply.mutable_enemyunits() = memory.enemy().units();
        *memory.mutable_fight() = reply;
        return 0;
      });

  // The fight is run again with what the player did: that is what counts. Who leaves it has lost.
  server.once<BattlefieldFightEndReq, BattlefieldFightEndRes>(
      [&](Session& session, const BattlefieldFightEndReq& request, BattlefieldFightEndRes& reply) {
        Player& player = *session.player;
        CrossArenaMemory& memory = player.state<CrossArenaMemory>();
        if (!memory.has_fight()) return status::kNotFound;
        // A refer of 0 is let through. Any other must be that of the stored fight, so a late
        // answer to an older fight isn't counted for this one.
        if (request.refer() && request.refer() != memory.fight().refer()) return status::kFightRefused;
        // Just the player's operations come from the request. The urandom and both teams are those
        // kept since the begin, his own team first and the enemy second.
        FightRecordRes record;
        record.set_fight_type(FightKind::KF_ARENA);
        record.set_fight_mode(MODE_GLOBAL_MANUAL);
        *record.mutable_op() = request.op();
        *record.mutable_urandom() = memory.fight().urandom();
        *record.add_teams()->mutable_team() = memory.fight().team();
        *record.add_teams()->mutable_team() = memory.enemy();
        refight(server, record);
        bool won = request.fight_result() == FIGHT_WON;
        // A claimed victory must be confirmed by the replay, while a claimed defeat is taken as it
        // is. After this refusal the fight is still stored and may be ended again.
        if (won && record.fight_result() != FIGHT_WON) return status::kFightRefused;
        // True if claim and replay agree. If the player reports a defeat but the replay is won, he
        // has left early: the record wouldn't show his defeat, so it isn't kept and the report
        // gets 0.
        bool fought = won == (record.fight_result() == FIGHT_WON);
        endFight(server, player, won, fought ? server.players().keepFight(record) : 0);
        // Read after endFight, so the reply has the new cooldown, stars and medal.
        const CrossArenaState& state = stateOf(player);
        reply.set_cd_time(state.cd_time());
        reply.set_medal_star(state.medal_star());
        reply.set_medal_level(state.medal_level());
        reply.set_all_medal_star(state.all_medal_star());
        return 0;
      });

  // --- own heroes to lend

  server.on<QueryHeroMarketReq, QueryHeroMarketRes>(
      [&](Session& session, const QueryHeroMarketReq&, QueryHeroMarketRes& reply) {
        CrossArenaState& state = stateOf(*session.player);
        // The stored income is as old as the last call, so it is brought up to now before it is
        // shown.
        countIncome(server, *session.player, state);
        *reply.mutable_rent() = state.rent();
        return 0;
      });

  server.on<HeroRentOutReq, HeroRentOutRes>(
      [&](Session& session, const HeroRentOutReq& request, HeroRentOutRes& reply) {
        Player& player = *session.player;
        CrossArenaState& state = stateOf(player);
        std::set<int> slots(request.entry().begin(), request.entry().end());
        std::set<int> heroes(request.hero().begin(), request.hero().end());
        int count = request.entry_size();
        // Slots and heroes come as pairs by position, without repeats. Slots 1, 2 with heroes 7, 7
        // are refused, as the set of heroes has 1 member and not 2.
        if (!count || int(slots.size()) != count || int(heroes.size()) != count || request.hero_size() != count)
          return status::kBadRequest;
        // Taken means either that the slot is in use or that the hero is already lent in another
        // slot.
        auto isOut = [&](int slot, int hero) {
          return std::any_of(state.rent().begin(), state.rent().end(),
                             [&](auto& rent) { return rent.hero() && (rent.entry() == slot || rent.hero() == hero); });
        };
        // The pairs are all checked before the first is stored, so a refusal leaves nothing half
        // done.
        for (int i = 0; i < request.entry_size(); ++i) {
          Row slot = server.row("mercenarise_info", "entry", request.entry(i));
          if (!slot || !player.hero(request.hero(i))) return status::kNotFound;
          // Either the VIP level or the player level is enough. The slot is refused if both are
          // too low.
          if (player.info().vip() < slot.integer("vip_need") && player.info().level() < slot.integer("level_need"))
            return status::kLevelTooLow;
          if (isOut(request.entry(i), request.hero(i))) return status::kSlotTaken;
        }
        for (int i = 0; i < request.entry_size(); ++i) {
          HeroRentInfo& rent = *state.add_rent();
          rent.set_entry(request.entry(i));
          rent.set_hero(request.hero(i));
          rent.set_rent_time(server.now());
        }
        countIncome(server, player, state);
        *reply.mutable_rent() = state.rent();
        return 0;
      });

  server.on<HeroCallbackReq, HeroCallBackRes>([&](Session& session, const HeroCallbackReq& request, HeroCallBackRes&) {
    CrossArenaState& state = stateOf(*session.player);
    // The income must be brought up to now first, since the stored figure is what gets paid out.
    countIncome(server, *session.player, state);
    auto& rents = *state.mutable_rent();
    auto rent = std::find_if(rents.begin(), rents.end(), [&](auto& rent) { return rent.entry() == request.entry(); });
    if (rent == rents.end()) return status::kNotFound;
    // Pay before erasing, because the iterator is no longer valid afterwards.
    session.player->give(COST_COIN_TYPE, rent->incoming());
    rents.erase(rent);
    return 0;
  });

  server.onNewDay([&](Player& player) {
    // The season goes first, while the state still has the medals it is judged by.
    beginSeason(server, player);
    CrossArenaState& state = player.state<CrossArenaState>();
    state.set_daily_count(0);
    state.set_paid_count(0);
    state.set_cd_time(0);
    // If the clock was set back, a lending time in the future would make the income negative.
    for (auto& rent : *state.mutable_rent()) rent.set_rent_time(std::min(rent.rent_time(), server.now()));
  });
}

}  // namespace zaro::server
