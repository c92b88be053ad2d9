// Activities: goals that run for some weeks. What a player has reached is read from his record.
#include <algorithm>

#include "base/log.h"
#include "proto/activities.pb.h"
#include "proto/player.pb.h"
#include "server/changes.h"
#include "server/game_server.h"
#include "server/letters.h"
#include "server/lists.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

// The beginning of the period also serves as its mark: a stored one that differs shows that a new
// period has come.
GameDay::Period periodNow(GameServer& server) { return server.today().period(30); }

// A name that isn't known here is logged and counts 0, so its goals stay out of reach instead of
// failing the whole list.
int64_t countOf(Player& player, const std::string& what) {
  if (what == "level") return player.info().level();
  if (what == "heroes") return player.record().heroes_size();
  if (what == "gold_purchases") return player.record().stats().buy_gold();
  if (what == "paid") return player.info().paycount();
  logError("an activity counts %s", what.c_str());
  return 0;
}

// Event 3 of activity 12 is 1203, and 1203 / 100 gives the activity back. That holds while an
// activity has fewer than 100 events.
int keyOf(int activity, int event) { return activity * 100 + event; }

// Events are numbered from 1.
ActivitiesRes activitiesOf(GameServer& server, Player& player) {
  // The list is built anew from the tables and the record at every call. Claiming, letters and red
  // points all read their statuses from it, so they agree with what the player sees.
  ActivityState& state = player.state<ActivityState>();
  ActivitiesRes all;
  for (auto& row : server.table("activity_info")) {
    Activity& activity = *all.add_activitys();
    int id = int(row.integer("entry"));
    activity.set_activity_id(id);
    activity.set_start_time(periodNow(server).begins);
    activity.set_end_time(periodNow(server).ends);
    activity.set_icon(row.text("icon"));
    activity.set_title(row.text("title"));
    activity.set_short_title(row.text("short_title"));
    activity.set_desc(row.text("desc"));
    auto before = state.before().find(id);
    // What he had when the period began is taken off: with 40 then and 52 now, 12 count. Without a
    // stored number everything counts.
    int64_t count = countOf(player, row.text("counts")) - (before == state.before().end() ? 0 : before->second);
    for (auto& goal : server.table("activity_goal_info")) {
      if (goal.integer("activity") != id) continue;
      ActivityEvent& event = *activity.add_events();
      // The number is the goal's place among this activity's rows. Claims are stored by it, so
      // putting a row in between would move old claims to other goals.
      int number = activity.events_size();
      int64_t needed = goal.integer("needed");
      event.set_event_id(number);
      event.set_sort(number);
      event.set_desc(replaceAll(row.text("goal"), "$", toText(needed)));
      event.set_where(int(row.integer("place")));
      append(event.mutable_prizes(), wholeDrop(server.tables(), goal.integer("drops")));
      event.set_complete_progress(int(needed));
      // Shown progress stops at the goal, so 12 of 10 reads as 10, but the status below compares
      // the full count.
      event.set_progress(int(std::min(count, needed)));
      // Claimed is asked first, because a claimed goal usually still has its count reached.
      event.set_event_status(contains(state.claimed(), keyOf(id, number)) ? ActivityEvent::CLAIMED
                             : count >= needed                            ? ActivityEvent::CLAIMABLE
                                                                          : ActivityEvent::RUNNING);
    }
  }
  return all;
}

// Adds up the claimable prizes of one activity into a single letter, and sends none when nothing
// was left. It reads the list it is given, not the present state.
void sendUnclaimed(GameServer& server, Player& player, const ActivitiesRes& all, int id) {
  for (auto& activity : all.activitys()) {
    if (activity.activity_id() != id) continue;
    Drops prizes;
    for (auto& event : activity.events()) {
      if (event.event_status() == ActivityEvent::CLAIMABLE)
        addUp(prizes, {event.prizes().begin(), event.prizes().end()});
    }
    if (!prizes.empty()) sendLetter(server, player, Letter::ActivityOver, prizes).set_subject(activity.title());
  }
}

}  // namespace

void answerActivities(GameServer& server) {
  server.on<ActivitiesReq, ActivitiesRes>([&](Session& session, const ActivitiesReq&, ActivitiesRes& reply) {
    reply = activitiesOf(server, *session.player);
    return 0;
  });

  server.on<ClaimActivityReq, ClaimActivityRes>(
      [&](Session& session, const ClaimActivityReq& request, ClaimActivityRes& reply) {
        Player& player = *session.player;
        // The claim is checked against a fresh list, so the client's own view of its progress
        // plays no part.
        ActivitiesRes all = activitiesOf(server, player);
        for (auto& activity : all.activitys()) {
          for (auto& event : activity.events()) {
            if (activity.activity_id() != request.activity_id() || event.event_id() != request.event_id()) continue;
            if (event.event_status() == ActivityEvent::CLAIMED) return status::kAlreadyDone;
            if (event.event_status() != ActivityEvent::CLAIMABLE) return status::kNotReached;
            // The stored key is what makes the next list show the event as claimed, and a second
            // request is then refused.
            player.state<ActivityState>().add_claimed(keyOf(activity.activity_id(), event.event_id()));
            append(reply.mutable_prizes(), player.give({event.prizes().begin(), event.prizes().end()}));
            reply.set_activity_id(activity.activity_id());
            reply.set_event_id(event.event_id());
            *reply.mutable_event() = event;
            // The copied event still has the status from before the claim.
            reply.mutable_event()->set_event_status(ActivityEvent::CLAIMED);
            return 0;
          }
        }
        return status::kNotFound;
      });

  // Some begin anew: what the player has by then doesn't count, and what he has claimed can be claimed again. What he
  // has reached in a period and not claimed comes by letter.
  server.onNewDay([&](Player& player) {
    ActivityState& state = player.state<ActivityState>();
    int64_t period = periodNow(server).begins;
    // A player without a stored period has just been seen for the first time: his period is noted,
    // but nothing is renewed or sent.
    bool isNew = state.period() && state.period() != period;
    state.set_period(period);
    // Taken before the loop changes the starting counts and claims. Afterwards the old progress
    // could no longer be worked out.
    ActivitiesRes before = isNew ? activitiesOf(server, player) : ActivitiesRes();
    for (auto& row : server.table("activity_info")) {
      int id = int(row.integer("entry"));
      std::string renews = row.text("renews");
      // Activities of a period renew when a new one begins, with a letter and a new starting
      // count. Those of a day lose just their claims, every day, and their counts run on. Any
      // other value leaves the activity as it is.
      if (renews == "period" && isNew) {
        sendUnclaimed(server, player, before, id);
        (*state.mutable_before())[id] = countOf(player, row.text("counts"));
      } else if (renews != "day") {
        continue;
      }
      auto& claimed = *state.mutable_claimed();
      // Drops the keys of this activity alone: for 12 these are 1200 to 1299.
      claimed.erase(std::remove_if(claimed.begin(), claimed.end(), [id](int key) { return key / 100 == id; }),
                    claimed.end());
    }
  });

  server.onRecordTold([](Session& session) {
    constexpr int activities = 10360;
    ActivityButtonsNtf buttons;
    auto& button = *buttons.add_activitys();
    button.set_entry(activities);
    button.set_show_status(1);
    session.push(buttons);
  });
  onRedPoints(server, [&](Session& session) {
    bool waits = false;
    ActivitiesRes all = activitiesOf(server, *session.player);
    // One claimable event anywhere is enough. The point is also sent when nothing waits, which
    // puts it out.
    for (auto& activity : all.activitys())
      for (auto& event : activity.events()) waits |= event.event_status() == ActivityEvent::CLAIMABLE;
    session.push(redPoint(RedPointOf::Activities, waits));
  });
}

}  // namespace zaro::server
