/*
 * Finds differences in two ways. The held model and a fresh one, filled from the server's record,
 * are both flattened into maps from name to text and compared entry by entry. Each watched answer
 * is compared with a new answer to the same question, field by field, with rules for what may
 * rightly have moved. The heartbeat must settle before the record is taken, so that the client has
 * had its chance to catch up.
 */
#include "programs/comparison.h"

#include <google/protobuf/util/message_differencer.h>

#include <map>

#include "base/text.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "model/told.h"
#include "net/net_manager.h"
#include "programs/local_game.h"
#include "proto/crossarena.pb.h"
#include "proto/guild.pb.h"
#include "proto/guildwar.pb.h"
#include "proto/login.pb.h"
#include "proto/training.pb.h"
#include "server/player_store.h"
#include "server/tasks.h"
#include "services/server_time.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

using Facts = std::map<std::string, std::string>;

// What screens read of the model, by name.
Facts factsOf(const RoleData& role, LevelManager& levels) {
  Facts facts;
  // Everything goes through double, so that flags, counts and fractions are written in the same
  // way on both sides.
  auto note = [&](const std::string& name, auto value) { facts[name] = toText(double(value)); };
  auto& player = role.player;
  for (auto& [name, number] : ClientPlayer::numbers())
    if (name != "guide_id") note(std::string(name), player.*number);
  facts["nickname"] = player.nickname;
  note("mail_new", role.mail_new != 0);
  note("gold_trial_damage", role.goldTryAward.damage);
  note("gold_trial_prizes", role.goldTryAward.flags);
  note("first_reward", int(role.getFirstRewardStatus()));
  note("gold_trails_times", role.stats.gold_trails_times);
  note("friendly_fights", role.stats.challengeNum);
  for (auto& hero : role.heroes) {
    std::string name = format("hero %d ", hero->entry);
    note(name + "level", hero->level);
    note(name + "star", hero->star);
    note(name + "quality", hero->quality);
    note(name + "xp", hero->xp);
    note(name + "ability", hero->ability);
    note(name + "runes", hero->runes.size());
    // All values of both units go into one text, so a single changed value shows the whole series.
    for (auto* unit : {&hero->unit, &hero->base_unit})
      for (double value : unit->values()) facts[name + "strength"] += toText(value) + " ";
    for (size_t i = 0; i < hero->items.size(); ++i) note(name + format("item%zu", i), hero->items[i]);
    for (size_t i = 0; i < hero->spells.size(); ++i) note(name + format("spell%zu", i), hero->spells[i]);
  }
  for (auto& angel : role.angelManager.getCalledAngelTable()) {
    facts[format("angel %d", angel->angel_entry)] =
        angel->serverInfo->ShortDebugString() + format(" shows star %d", angel->star);
  }
  for (auto& stock : role.inventory) note(format("item %d", stock.entry), stock.amount);
  for (auto& task : role.events) {
    bool timed = task.vo.integer("kind") == TaskKind::Timed;  // each end looks at its own clock
    bool done = task.done && !timed;
    if (task.vo) facts[format("task %d", task.entry)] = format("%d%s", task.cur_progress, done ? " done" : "");
  }
  for (int type : {LevelManager::Mode_Common, LevelManager::Mode_Elite}) {
    note(format("next stage of %d", type), levels.getMaxLevel(type));
    for (Stage* stage : levels.stagesOf(type)) {
      // Untouched stages leave no fact, on either side. For common stages the fights are written
      // as 0, so differing counts there give the same text.
      if (stage->star || stage->count || stage->reset_count) {
        facts[format("stage %d", stage->entry)] =
            format("%d stars, %d fights, %d resets", stage->star, type == LevelManager::Mode_Elite ? stage->count : 0,
                   stage->reset_count);
      }
    }
    for (Chapter* chapter : levels.chaptersOf(type))
      if (chapter->server_award) facts[format("star box %d", chapter->entry)] = "opened";
  }
  for (auto& level : role.levels)
    if (level.clean_elite_count) note(format("ticket sweeps of %d", level.level), level.clean_elite_count);
  return facts;
}

// The model as a login would fill it now.
Facts freshFacts(const proto::PlayerRes& record) {
  // The globals point to the fresh objects while updateData and factsOf run, because code that
  // they reach may go through the globals and would then touch or read the held model. They must
  // be put back before anything else uses them.
  RoleData* role = g_roleData;
  LevelManager* levels = g_levelManager;
  LevelManager freshLevels;
  RoleData fresh;
  // Carried over before the update, so that both models work with the same festival.
  fresh.festivalId = role->festivalId;
  g_roleData = &fresh;
  g_levelManager = &freshLevels;
  fresh.updateData(record);
  Facts facts = factsOf(fresh, freshLevels);
  g_roleData = role;
  g_levelManager = levels;
  return facts;
}

// A countdown may have fewer seconds left by now. One that has run out on one side only, or that began anew, is a
// difference, but for the moment in which a free draw comes.
class RunningClocks : public google::protobuf::util::MessageDifferencer::IgnoreCriteria {
  // True means that the difference doesn't count. The first message is the held one, the second
  // the new one, in the order that Compare gets them.
  bool IsIgnored(const Message& held, const Message& now, const google::protobuf::FieldDescriptor* field,
                 const std::vector<google::protobuf::util::MessageDifferencer::SpecificField>&) override {
    constexpr int kMoment = 5, kLearnedInAMinute = 500;
    // Who trains may have reached the next level since the last minute's answer.
    if (auto* slot = dynamic_cast<const proto::TrainSlot*>(&held)) {
      // With maxexp 10000, a slot held at exp 9600 may have moved on, since 10100 reaches it; one
      // at 9000 may not, and its new level is reported.
      return (field->name() == "level" || field->name() == "maxexp") &&
             slot->exp() + kLearnedInAMinute >= slot->maxexp();
    }
    // Applies to each message type that has a field of this name; others get no leniency here.
    auto* clock = field->containing_type()->FindFieldByName("cooldown");
    if (!clock) return false;
    int before = held.GetReflection()->GetInt32(held, clock), left = now.GetReflection()->GetInt32(now, clock);
    // Held 3 and now 0 is that moment, and the count of free draws may differ with it. Held 60 and
    // now 0 is reported.
    if (left == 0 && before > 0 && before <= kMoment) return field == clock || field->name() == "freetimes";
    // From 60 to 45 is the clock running; from 45 to 60 it began anew and is reported.
    return field == clock && left > 0 && before >= left;
  }
};

// Sends the held question once more and compares the new answer in the callback. The callback
// refers to held and found, so settle is called before they go out of reach.
void compareAnswer(LocalGame& game, const ToldAnswer& told, std::vector<std::string>& found) {
  const Message& held = told.answerMessage();
  auto compare = [&](const Message& now) {
    google::protobuf::util::MessageDifferencer differencer;
    std::string report;
    differencer.ReportDifferencesToString(&report);
    // The differencer takes ownership of the criteria.
    differencer.AddIgnoreCriteria(new RunningClocks);
    // What moves all the time, by itself or by what members do, is another number with each question.
    auto ignore = [&](const google::protobuf::Descriptor* type, std::initializer_list<const char*> fields) {
      // Each name must exist in its message type: FindFieldByName gives null for an unknown one.
      // Renaming a field in the proto files means changing it here too.
      for (const char* field : fields) differencer.IgnoreField(type->FindFieldByName(field));
    };
    ignore(proto::TrainSlot::descriptor(), {"addxp", "exp"});
    ignore(proto::MemberTraining::descriptor(), {"refer_exp"});
    ignore(proto::Mercenary::descriptor(), {"incoming"});
    ignore(proto::HeroRentInfo::descriptor(), {"incoming"});
    ignore(proto::WarBossRes::descriptor(), {"guildRank"});
    ignore(proto::Guild::descriptor(), {"exp", "level", "rank", "tdy_total_actives"});
    ignore(proto::GuildMember::descriptor(),
           {"name", "level", "avatar", "avatar_type", "last_login_time", "activity_val", "level_activity_val",
            "angel_activity_val", "arena_activity_val", "rank", "ability"});
    if (!differencer.Compare(held, now)) {
      std::string lines;
      // The report also lists what was ignored; those lines are left out.
      for (auto& line : split(report, "\n"))
        if (!line.empty() && !line.starts_with("ignored")) lines += "\n    " + line;
      found.push_back(held.GetDescriptor()->name() + " (held, now):" + lines);
    }
  };
  g_socketManager->send(told.questionMessage(), held.GetDescriptor(), nullptr, compare, {},
                        {.safeToRepeat = true, .service = told.service()});
  game.driver->settle();
}

}  // namespace

std::vector<std::string> differencesFromServer(LocalGame& game) {
  // What the clock has changed is told with the next answer.
  g_socketManager->sendMsg(proto::HeartbeatReq(), {.noWait = true});
  game.driver->settle();
  proto::PlayerRes record;
  game.server->perform([&] {
    // Runs inside the server's perform, and copies the record after its tasks are brought up to
    // date. If the player isn't found, the record stays empty and the held facts are compared with
    // an empty login.
    if (server::Player* player = game.server->players().find(g_roleData->player.id)) {
      server::updateTasks(*game.server, *player);
      record = player->record();
    }
  });
  std::vector<std::string> found;
  Facts held = factsOf(*g_roleData, *g_levelManager), now = freshFacts(record);
  for (auto& [name, value] : now) {
    if (auto known = held.find(name); known == held.end()) {
      found.push_back(name + " is missing, the server has " + value);
    } else if (known->second != value) {
      found.push_back(name + " is " + known->second + ", the server has " + value);
    }
  }
  // The first loop can't see facts that only the client has; this one finds them.
  for (auto& [name, value] : held)
    if (!now.contains(name)) found.push_back(name + " is " + value + ", the server has none");
  // Goes over a copy of the list, so that sending questions meanwhile can't upset the loop.
  for (ToldAnswer* told : std::vector(ToldAnswer::all()))
    if (*told && told->isWatched()) compareAnswer(game, *told, found);
  return found;
}

}  // namespace zaro
