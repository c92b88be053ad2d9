// Activities: goals that run for some weeks. What a player has reached is read from his record.
#include <algorithm>

#include "proto/activities.pb.h"
#include "proto/player.pb.h"
#include "server/changes.h"
#include "server/game_server.h"
#include "server/lists.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kClaimable = 1, kClaimed = 2;
constexpr int64_t kLength = 30 * 86400;

struct Goal {
  int needed;
  std::vector<std::array<int, 3>> prizes;  // kind, which, how many
};

struct Kind {
  const char *icon, *title, *shortTitle, *description;
  const char* goal;  // "$" is the number that it takes
  int where;         // the feature where progress is made
  std::function<int(Player&)> progress;
  std::vector<Goal> goals;
};

const std::vector<Kind>& kinds() {
  static const std::vector<Kind> all{
      {"act_7",
       "冒险者之路",
       "等级有礼",
       "活动期间，等级达到目标即可领取丰厚奖励，助你一路高歌猛进！",
       "等级达到$级",
       10230,
       [](Player& player) { return player.info().level(); },
       {{10, {{COST_CASH_TYPE, 0, 50}, {ITEM_TYPE, 1001, 2}}},
        {20, {{COST_CASH_TYPE, 0, 100}, {ITEM_TYPE, 30000, 10}}},
        {30, {{COST_CASH_TYPE, 0, 150}, {ITEM_TYPE, 30001, 10}}},
        {45, {{COST_CASH_TYPE, 0, 200}, {ITEM_TYPE, 1002, 3}}},
        {60, {{COST_CASH_TYPE, 0, 300}, {ITEM_TYPE, 30002, 10}}},
        {80, {{COST_CASH_TYPE, 0, 500}, {ITEM_TYPE, 1003, 1}}}}},
      {"act_6",
       "群英荟萃",
       "招募英雄",
       "召集更多英雄加入队伍，他们会带来见面礼。",
       "拥有$名英雄",
       10010,
       [](Player& player) { return player.record().heroes_size(); },
       {{8, {{COST_COIN_TYPE, 0, 50000}, {ITEM_TYPE, 50006, 1}}},
        {15, {{ITEM_TYPE, 1002, 1}, {COST_COIN_TYPE, 0, 100000}}},
        {25, {{ITEM_TYPE, 1002, 3}, {COST_COIN_TYPE, 0, 200000}}},
        {40, {{ITEM_TYPE, 1003, 1}, {COST_CASH_TYPE, 0, 300}}}}},
      {"act_2",
       "点石成金",
       "每日点金",
       "每天点金达到次数，即可领取额外奖励，次日重置。",
       "今日点金$次",
       10260,
       [](Player& player) { return player.record().stats().buy_gold(); },
       {{1, {{COST_COIN_TYPE, 0, 20000}}},
        {2, {{ITEM_TYPE, 50001, 3}}},
        {5, {{ITEM_TYPE, 50002, 2}, {COST_CASH_TYPE, 0, 30}}}}},
      {"act_4",
       "充值回馈",
       "充值回馈",
       "活动期间充值达到目标，超值大礼等你来拿！",
       "累计充值￥$",
       10220,
       [](Player& player) { return player.info().paycount(); },
       {{6, {{ITEM_TYPE, 50004, 2}}},
        {30, {{ITEM_TYPE, 50004, 5}, {ITEM_TYPE, 1002, 2}}},
        {198, {{ITEM_TYPE, 50005, 5}, {ITEM_TYPE, 1003, 2}}}}},
  };
  return all;
}

int keyOf(int activity, int event) { return activity * 100 + event; }

// Activities and their events are numbered from 1.
ActivityEvent eventOf(Player& player, int activity, int number) {
  const Kind& kind = kinds()[size_t(activity - 1)];
  const Goal& goal = kind.goals[size_t(number - 1)];
  ActivityEvent event;
  event.set_event_id(number);
  event.set_sort(number);
  event.set_desc(replaceAll(kind.goal, "$", toText(int64_t(goal.needed))));
  event.set_where(kind.where);
  for (auto& [category, refer, amount] : goal.prizes) *event.add_prizes() = makeDrop(category, amount, refer);
  event.set_complete_progress(goal.needed);
  event.set_progress(std::min(kind.progress(player), goal.needed));
  bool isClaimed = contains(player.state<ActivityState>().claimed(), keyOf(activity, number));
  event.set_event_status(isClaimed ? kClaimed : event.progress() >= goal.needed ? kClaimable : 0);
  return event;
}

}  // namespace

void answerActivities(GameServer& server) {
  server.on<ActivitiesReq, ActivitiesRes>([&](Session& session, const ActivitiesReq&, ActivitiesRes& reply) {
    int id = 0;
    for (auto& kind : kinds()) {
      Activity& activity = *reply.add_activitys();
      activity.set_activity_id(++id);
      activity.set_start_time((server.now() + kTimeZone) / kLength * kLength - kTimeZone);
      activity.set_end_time(activity.start_time() + kLength);
      activity.set_icon(kind.icon);
      activity.set_title(kind.title);
      activity.set_short_title(kind.shortTitle);
      activity.set_desc(kind.description);
      for (size_t event = 1; event <= kind.goals.size(); ++event)
        *activity.add_events() = eventOf(*session.player, id, int(event));
    }
    return 0;
  });

  server.on<ClaimActivityReq, ClaimActivityRes>([](Session& session, const ClaimActivityReq& request,
                                                   ClaimActivityRes& reply) {
    int id = request.activity_id(), number = request.event_id();
    if (id < 1 || size_t(id) > kinds().size() || number < 1 || size_t(number) > kinds()[size_t(id - 1)].goals.size())
      return status::kNotFound;
    ActivityEvent event = eventOf(*session.player, id, number);
    if (event.event_status() == kClaimed) return status::kAlreadyDone;
    if (event.event_status() != kClaimable) return status::kNotReached;
    session.player->state<ActivityState>().add_claimed(keyOf(id, number));
    append(reply.mutable_prizes(), session.player->give({event.prizes().begin(), event.prizes().end()}));
    reply.set_activity_id(id);
    reply.set_event_id(number);
    *reply.mutable_event() = eventOf(*session.player, id, number);
    return 0;
  });

  // The daily ones begin anew.
  server.onNewDay([](Player& player) {
    constexpr int daily = 3;
    auto& claimed = *player.state<ActivityState>().mutable_claimed();
    claimed.erase(std::remove_if(claimed.begin(), claimed.end(), [](int key) { return key / 100 == daily; }),
                  claimed.end());
  });

  server.onGameStarted([](Session& session) {
    constexpr int activities = 10360;
    ActivityButtonsNtf buttons;
    auto& button = *buttons.add_activitys();
    button.set_entry(activities);
    button.set_show_status(1);
    session.push(buttons);
    bool waits = false;
    for (size_t id = 1; id <= kinds().size(); ++id)
      for (size_t event = 1; event <= kinds()[id - 1].goals.size(); ++event)
        waits |= eventOf(*session.player, int(id), int(event)).event_status() == kClaimable;
    session.push(redPoint(RedPointOf::Activities, waits));
  });
}

}  // namespace zaro::server
