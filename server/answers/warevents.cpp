// What turns up on the maps of both guild wars: gifts, monsters, and bottles for tired fighters.
#include <algorithm>

#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/war_mines.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

// New ones turn up while the player is away.
void refreshEvents(GameServer& server, Player& player, int war) {
  // The pause is counted from the visit that last refilled the map, in the units of server.now().
  constexpr int64_t kPause = 600;
  constexpr std::pair<int, int> kKinds[] = {
      {WarEventKind::Gift, 3}, {WarEventKind::Monster, 3}, {WarEventKind::Bottle, 1}};
  WarVisit& visit = visitOf(player, war);
  // A player without a guild returns here before the pause is set, so joining a guild brings
  // events at the next request. While the pause lasts, the map stays as it is.
  if (server.now() < visit.next_event() || !player.info().guild_id()) return;
  visit.set_next_event(server.now() + kPause);
  auto& visits = player.state<WarVisits>();
  // Each kind is only topped up to its number. With one monster left, two are added and the old
  // one keeps its id and level; a full map gets nothing, though its pause starts anew.
  for (auto [kind, number] : kKinds) {
    auto& events = *visit.mutable_events();
    int left =
        int(std::count_if(events.begin(), events.end(), [kind = kind](auto& event) { return event.entry() == kind; }));
    for (; left < number; ++left) {
      // The counter lies in WarVisits and not in the visit of one war, so an id is not repeated
      // between the two seas. findEvent and seaOf rely on this, as they search by id without being
      // told the war.
      visits.set_last_event(visits.last_event() + 1);
      WarEvent& event = *events.Add();
      event.set_id(visits.last_event());
      event.set_entry(kind);
      if (kind != WarEventKind::Monster) continue;
      // The draw gives 1 to 3. A 2 makes level 3200002 and defender level 40; the first is later
      // used as the key of a row in stage_info, the second is the strength of the monsters.
      int level = 1 + int(server.random()() % 3);
      event.set_level(3200000 + level);
      event.set_defender_npc_level(20 + 10 * level);
    }
  }
}

// An event on either sea.
WarEvent* findEvent(Player& player, int id, int kind) {
  // The kind must match as well as the id, so a request for a gift cannot use up a bottle or a
  // monster. The result points into the visit's list and must not be used after removeEvent.
  for (int war : {kFirstWar, kSecondWar}) {
    for (auto& event : *visitOf(player, war).mutable_events())
      if (event.id() == id && event.entry() == kind) return &event;
  }
  return nullptr;
}
int seaOf(Player& player, int id) {
  // Only the second sea is searched. An id that is on neither sea counts as the first, so ask
  // before the event is removed.
  for (auto& event : visitOf(player, kSecondWar).events())
    if (event.id() == id) return kSecondWar;
  return kFirstWar;
}
void removeEvent(Player& player, int id) {
  // An unknown id leads to the first sea, where nothing matches and nothing is erased.
  auto& events = *visitOf(player, seaOf(player, id)).mutable_events();
  events.erase(std::remove_if(events.begin(), events.end(), [&](auto& event) { return event.id() == id; }),
               events.end());
}

}  // namespace

void endHunt(GameServer& server, Player& player) {
  WarVisits& visits = player.state<WarVisits>();
  // restFallen needs the list of hunters, so it must run before the list is cleared.
  restFallen(server, player, visits.hunters());
  visits.clear_hunters();
  visits.set_hunt(0);
}

void leaveHunt(GameServer& server, Player& player) {
  // Without a begun hunt this does nothing, so callers need not check first.
  if (!begunFight(player, kHuntFight)) return;
  Lives monsters;
  WarVisits& visits = player.state<WarVisits>();
  // The target is noted as the current hunt, and endFight gets no battle report but a null
  // pointer. The hunters' lives stay in WarVisits, while those of the monsters go into a local
  // that is dropped.
  visits.set_hunt(player.state<WarOrder>().target());
  endFight(server, player, nullptr, *visits.mutable_hunters(), monsters);
}

// A hunt goes through three requests: the line shows wounds and cost, the fight stores an order,
// and the result is judged by that stored order. Retreating ends the hunt without a result.
static void answerMonsters(GameServer& server) {
  onWarOrder<WarEventLineReq, WarLineRes>(
      server, {}, [&](Session& session, const WarEventLineReq& request, WarLineRes& reply) {
        Player& player = *session.player;
        WarEvent* event = findEvent(player, request.event_id(), WarEventKind::Monster);
        // The client may still show a monster that is gone from the list; it is told that things
        // have changed.
        if (!event) return status::kChanged;
        *reply.mutable_attacker_lives() = woundsFrom(server, player, *event);
        tellActivities(server, player, *reply.mutable_activity());
        reply.mutable_terms()->set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")));
        return 0;
      });

  onWarOrder<WarEventFightReq, WarFightRes>(
      server, {}, [&](Session& session, const WarEventFightReq& request, WarFightRes& reply) {
        Player& player = *session.player;
        // A repeated request for the same monster and team gets the teams of the stored order. It
        // must be caught before leaveWarFight and orderFight, so that it neither leaves the fight
        // nor orders it a second time.
        if (auto* again = orderedAgain(player, kHuntFight, request.event_id(), request.team())) {
          reply = again->teams();
          return 0;
        }
        leaveWarFight(server, player);
        WarEvent* event = findEvent(player, request.event_id(), WarEventKind::Monster);
        if (!event) return status::kChanged;
        WarOrder order;
        order.set_war(seaOf(player, event->id()));
        order.set_fight(kHuntFight);
        order.set_target(event->id());
        order.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")));
        *order.mutable_team() = request.team();
        *order.mutable_teams() = monsterDefence(server, event->level(), event->defender_npc_level());
        // Any status but zero is a refusal and goes straight to the client. The reply is filled
        // from the order only once it has been accepted.
        if (int refused = orderFight(server, player, order, woundsFrom(server, player, *event))) return refused;
        reply = order.teams();
        return 0;
      });

  onResult<GuildEventOutReq, GuildEventOutRes>(
      server, [&](Session& session, const GuildEventOutReq& request, GuildEventOutRes& reply) {
        Player& player = *session.player;
        WarVisits& visits = player.state<WarVisits>();
        // The monster comes from the stored order, not from the request, so a result counts only
        // for the fight that was begun. A missing order and a vanished monster are refused alike.
        const WarOrder* order = begunFight(player, kHuntFight);
        WarEvent* event = order ? findEvent(player, order->target(), WarEventKind::Monster) : nullptr;
        if (!event) return status::kFightRefused;
        visits.set_hunt(event->id());
        Lives monsters;
        WarFightEnd end = endFight(server, player, &request.fight(), *visits.mutable_hunters(), monsters);
        reply.set_fight_result(end.win);
        reply.set_score(end.star);
        // After a defeat the monster stays on the map and the hunt stays noted, so the player can
        // try again or retreat.
        if (!end.win) return 0;
        int64_t drops = server.row("stage_info", "entry", event->level()).integer("visible_drops");
        Drops prizes = rollDrop(server.tables(), drops, server.random());
        // This must come before removeEvent: the event points into the list, and seaOf would take
        // a removed id for one of the first sea.
        append(reply.mutable_prizes(), player.give(countMerits(server, seaOf(player, event->id()), player, prizes)));
        removeEvent(player, event->id());
        endHunt(server, player);
        return 0;
      });

  server.on<WarEventRetreatReq, WarEventRetreatRes>(
      [&](Session& session, const WarEventRetreatReq&, WarEventRetreatRes&) {
        endHunt(server, *session.player);
        return 0;
      });
}

static void answerRest(GameServer& server) {
  // Resting units can be bought back only while the player's attack names a mine.
  auto attacks = [&](Player& player, const WarRestReq&) { return attackOf(server, player).mine() != 0; };
  onWarOrder<WarRestReq, WarRestRes>(
      server, attacks, [&](Session& session, const WarRestReq& request, WarRestRes& reply) {
        Player& player = *session.player;
        attackOf(server, player);
        int full = int(server.variable("GUILDWAR_ACTIVITY"));
        int64_t price = 0;
        // The first pass only checks and adds up the price, and the second changes the units. A
        // foreign unit or a refused payment thus leaves everything as it was.
        for (auto& unit : request.units()) {
          if (!isOwnUnit(player, kindOf(int(unit.h32())), int(unit.l32()))) return status::kNotFound;
          int missing = full - tiredOf(server, player, kindOf(int(unit.h32())), int(unit.l32())).activity();
          // Each missing point is charged, and any fraction is cut off for each unit, not for the
          // sum.
          price += int64_t(toNumber(server.text("GUILDWAR_ACTIVITY_BUY_COST")) * missing);
        }
        if (int refused = player.pay(COST_CASH_TYPE, price)) return refused;
        for (auto& unit : request.units()) {
          Tired& tired = tiredOf(server, player, kindOf(int(unit.h32())), int(unit.l32()));
          tired.set_activity(full);
          tired.set_rests(false);
          *reply.add_activities() = activityOf(server, player, kindOf(tired.type()), tired.entry());
        }
        return 0;
      });

  server.on<WarBottleReq, WarBottleRes>([&](Session& session, const WarBottleReq&, WarBottleRes& reply) {
    attackOf(server, *session.player);
    tellActivities(server, *session.player, *reply.mutable_units());
    return 0;
  });

  server.on<WarDrinkReq, WarDrinkRes>([&](Session& session, const WarDrinkReq& request, WarDrinkRes& reply) {
    constexpr int kSip = 50;
    Player& player = *session.player;
    int full = int(server.variable("GUILDWAR_ACTIVITY"));
    if (!findEvent(player, request.id(), WarEventKind::Bottle)) return status::kChanged;
    if (!isOwnUnit(player, kindOf(request.ref_type()), request.ref_id())) return status::kNotFound;
    Tired& tired = tiredOf(server, player, kindOf(request.ref_type()), request.ref_id());
    // A unit that is already full is refused before the bottle is removed, so the bottle is not
    // wasted.
    if (tired.activity() >= full) return status::kAlreadyDone;
    // If full is 100, a unit at 70 ends at 100 and not 120, and its rest is over. One at 30 ends
    // at 80, and its resting flag is left alone.
    tired.set_activity(std::min(full, tired.activity() + kSip));
    if (tired.activity() >= full) tired.set_rests(false);
    removeEvent(player, request.id());
    reply.set_id(request.id());
    *reply.mutable_unit() = activityOf(server, player, kindOf(request.ref_type()), request.ref_id());
    return 0;
  });
}

void answerWarevents(GameServer& server) {
  server.on<WarEventsReq, WarEventsRes>([&](Session& session, const WarEventsReq&, WarEventsRes& reply) {
    // There is no timer: the map is refilled when the player asks for it. The session's service
    // tells which of the two wars is meant.
    refreshEvents(server, *session.player, session.service);
    *reply.mutable_revents() = visitOf(*session.player, session.service).events();
    return 0;
  });

  server.on<WarGiftReq, WarGiftRes>([&](Session& session, const WarGiftReq& request, WarGiftRes& reply) {
    if (!findEvent(*session.player, request.id(), WarEventKind::Gift)) return status::kChanged;
    // Removing the gift first means that a second request with the same id finds nothing.
    removeEvent(*session.player, request.id());
    constexpr int kCoral = 70002;
    // A player of level 10 gets 2000 + 10 * 200 = 4000 coins, and two of the item whatever the
    // level.
    Drops gifts{makeDrop(COST_COIN_TYPE, 2000 + session.player->info().level() * 200), makeDrop(ITEM_TYPE, 2, kCoral)};
    append(reply.mutable_prizes(), session.player->give(gifts));
    reply.set_id(request.id());
    return 0;
  });

  answerMonsters(server);
  answerRest(server);
}

}  // namespace zaro::server
