/*
 * Keeps each player's list of tasks, works out how far he is with them and pays the prizes.
 * updateTasks makes a record for each valid task that his level has unlocked and writes progress
 * and done into it, mostly from the player's present state and otherwise from counted deeds.
 * Handing a task in moves it from the records to the account's map, which keeps it from coming
 * back; daily ones leave that map on a new day. The new day must first send what was earned, then
 * clear deeds and map, and update last.
 */
#include "server/tasks.h"

#include <algorithm>

#include "proto/arena_state.pb.h"
#include "proto/server_state.pb.h"
#include "proto/tasks.pb.h"
#include "server/game_server.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/nobility.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

// Most kinds are read from what the player has now; a won stage counts as 1. All other kinds are
// counts in the account's deeds, where a missing one is 0.
int progressOf(GameServer& server, Player& player, const Row& task) {
  auto& record = player.record();
  // Takes a getter of the hero and returns the highest value among all heroes, or 0 without any.
  auto highest = [&](auto value) {
    int best = 0;
    for (auto& hero : record.heroes()) best = std::max(best, (hero.*value)());
    return best;
  };
  switch (int64_t kind = task.integer("kind")) {
    case TaskKind::PlayerLevel: return player.info().level();
    case TaskKind::StageWon:
    case TaskKind::EliteWon: {
      StageRecord* stage = player.stage(int(task.integer("arg1")));
      return stage && stage->star() > 0;
    }
    case TaskKind::HeroCount: return record.heroes_size();
    case TaskKind::VipLevel: return player.info().vip();
    case TaskKind::HeroStar: return highest(&ServerHero::star);
    case TaskKind::HeroQuality: return highest(&ServerHero::quality);
    case TaskKind::AngelCount: return record.angels_size();
    case TaskKind::ArenaRank: return player.state<ArenaState>().best_rank();
    case TaskKind::InGuild: return player.info().guild_id() > 0;
    case TaskKind::Nobility:
      return int(server.row("nobility_level_info", "level", player.info().nobility_level()).integer("class"));
    default: {
      auto& deeds = player.state<Account>().deeds();
      auto at = deeds.find(int(kind));
      return at == deeds.end() ? 0 : at->second;
    }
  }
}

// A meal waits from an hour on until another, maybe after midnight.
bool isTime(GameServer& server, const Row& task) {
  // Works in local minutes of the day; arg3 lets the meal begin some minutes earlier. From 22 to 1
  // o'clock start is 1320 and end is 60, so start is the larger and either side will do: minute 30
  // is in time, minute 600 is not.
  int64_t minute = (server.now() + kTimeZone) / 60 % 1440;
  int64_t start = task.integer("arg1") * 60 - task.integer("arg3"), end = task.integer("arg2") * 60;
  return start <= end ? minute >= start && minute < end : minute >= start || minute < end;
}

// Meals and the month card depend on the clock, so they are decided before any progress. For a
// rank less is better, and 0 means none yet: with a goal of 100, rank 37 is done, but 0 and 101
// are not.
bool isDone(GameServer& server, Player& player, const Row& task) {
  if (task.integer("kind") == TaskKind::Timed) return isTime(server, task);
  if (task.integer("kind") == TaskKind::MonthCard) return player.info().vvip1() > server.now();
  int progress = progressOf(server, player, task);
  if (task.integer("kind") == TaskKind::ArenaRank) return progress > 0 && progress <= task.integer("arg0");
  return progress >= task.integer("arg0");
}

// Meals are larger for the noble.
void giveMealBonus(GameServer& server, Player& player) {
  double more = nobleAmount(server.table("nobility_level_info"), kNobleMeals, player.info().nobility_level(),
                            player.info().vip());
  // The cast drops any fraction of the bonus.
  player.give(COST_SPRITE_TYPE, int64_t(more));
}

// What the day's tasks have earned comes by letter, but for the month card's diamonds: they are for who comes.
void sendUntaken(GameServer& server, Player& player) {
  Drops prizes;
  // Goes by the stored done, not by a new test. updateTasks never marks a meal as done, so missed
  // meals are not sent.
  for (auto& record : player.record().events()) {
    Row task = server.row("event_info", "entry", record.entry());
    if (record.done() && task.integer("catalog") == TaskCatalog::Daily && task.integer("kind") != TaskKind::MonthCard)
      addUp(prizes, wholeDrop(server.tables(), task.integer("drops")));
  }
  if (!prizes.empty()) sendLetter(server, player, Letter::DailyTasks, prizes);
}

}  // namespace

void updateTasks(GameServer& server, Player& player) {
  auto& handedIn = player.state<Account>().tasks();
  for (auto& task : server.table("event_info")) {
    int entry = int(task.integer("entry"));
    // A task that was handed in stays away for as long as it is in the account's map.
    if (task.integer("valid") != 1 || task.integer("unlock_level") > player.info().level() || handedIn.contains(entry))
      continue;
    auto* tasks = player.record().mutable_events();
    auto known = std::find_if(tasks->begin(), tasks->end(), [&](auto& one) { return one.entry() == entry; });
    TaskRecord& record = known == tasks->end() ? *tasks->Add() : *known;
    record.set_entry(entry);
    // Clients see the time themselves.
    bool done = task.integer("kind") != TaskKind::Timed && isDone(server, player, task);
    // What is done stays as it was: news of its progress would take that back.
    if (done && record.done()) continue;
    // Progress stops at the goal, but not for a rank: there a cap would show rank 500 as 100 and
    // make a goal of 100 look reached.
    int progress = progressOf(server, player, task);
    record.set_cur_progress(
        task.integer("kind") == TaskKind::ArenaRank ? progress : std::min(progress, int(task.integer("arg0"))));
    // This can also take done back, as when the month card has run out.
    record.set_done(done);
  }
}

void answerTasks(GameServer& server) {
  server.on<TaskPrizeReq, TaskPrizeRes>([&](Session& session, const TaskPrizeReq& request, TaskPrizeRes& reply) {
    Player& player = *session.player;
    auto* tasks = player.record().mutable_events();
    auto known = std::find_if(tasks->begin(), tasks->end(), [&](auto& one) { return one.entry() == request.entry(); });
    Row task = server.row("event_info", "entry", request.entry());
    if (known == tasks->end() || !task) return status::kNotFound;
    // Tested anew instead of reading the record, where a meal is never done.
    if (!isDone(server, player, task)) return status::kNotReached;
    // The record goes before the prize is given, so a second request finds nothing to hand in.
    tasks->erase(known);
    (*player.state<Account>().mutable_tasks())[request.entry()] = task.integer("catalog") == TaskCatalog::Daily;
    player.give(wholeDrop(server.tables(), task.integer("drops")));
    if (task.integer("kind") == TaskKind::Timed) giveMealBonus(server, player);
    reply.set_entry(request.entry());
    return 0;
  });
  server.onNewDay([&](Player& player) {
    sendUntaken(server, player);
    auto& account = player.state<Account>();
    account.clear_deeds();
    auto& handedIn = *account.mutable_tasks();
    // The value is true for daily tasks. Only these are erased and can come again; the others stay
    // handed in for good.
    for (auto at = handedIn.begin(); at != handedIn.end();) at = at->second ? handedIn.erase(at) : std::next(at);
    // Must come after the clearing: it brings the daily tasks back and, with the deeds gone, sets
    // done to false for those that count them. Otherwise the next letter would pay for them again.
    updateTasks(server, player);
  });
}

}  // namespace zaro::server
