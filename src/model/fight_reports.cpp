#include "model/fight_reports.h"

#include <google/protobuf/text_format.h>

#include <algorithm>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/role_data.h"
#include "net/net_manager.h"

namespace zaro {

using google::protobuf::TextFormat;

constexpr float kMoment = 1;

// A line each: the message's id, a blank, and its fields as text.
static std::string lineOf(const Message& report) {
  TextFormat::Printer printer;
  printer.SetSingleLineMode(true);
  std::string fields;
  printer.PrintToString(report, &fields);
  return messageId(report.GetDescriptor()) + " " + fields;
}

static std::string ownKey() {
  auto& player = g_roleData->player;
  return toText(player.id) + "_" + toText(player.district) + "_fight_reports";
}

static std::vector<std::string> linesOf(const std::string& key) {
  std::string all = engine().store().getString(key);
  return all.empty() ? std::vector<std::string>() : split(all, "\n");
}

static void keep(const std::string& key, const std::vector<std::string>& lines) {
  auto& store = engine().store();
  if (lines.empty()) store.remove(key);
  else store.setString(key, join(lines, "\n"));
  store.flush();
}

static void drop(const std::string& key, const std::string& line) {
  auto lines = linesOf(key);
  if (std::erase(lines, line)) keep(key, lines);
}

static std::vector<std::string> inHand;  // lines of fights that still send their reports themselves

void FightReport::keep(const Message& report) {
  std::string line = lineOf(report);
  if (line == line_) return;
  std::string key = line_.empty() ? ownKey() : key_;
  auto lines = linesOf(key);
  std::erase(lines, line_);
  lines.push_back(line);
  zaro::keep(key, lines);
  release();
  key_ = key;
  line_ = line;
  inHand.push_back(line);
}

void FightReport::drop() {
  std::string line = line_;
  if (release()) zaro::drop(key_, line);
}

bool FightReport::release() {
  std::erase(inHand, line_);
  return !std::exchange(line_, {}).empty();
}

bool sendFightReports() {
  std::string key = ownKey();
  auto lines = linesOf(key);
  std::erase_if(lines, [](auto& line) { return std::ranges::find(inHand, line) != inHand.end(); });
  LinkState state = g_socketManager->state();
  if (lines.empty() || (state != LinkState::Playing && state != LinkState::LoggingIn)) return false;
  qx_eventManager->dispatchEvent(ANSWER_LOST);  // so that the next record tells what the fights brought
  for (auto& line : lines) {
    size_t blank = line.find(' ');
    auto report = newMessage(line.substr(0, blank));
    if (!report || !TextFormat::ParseFromString(line.substr(blank + 1), report.get())) {
      drop(key, line);  // of another version of the game
      continue;
    }
    auto answered = [=](const Message& reply) {
      drop(key, line);
      // During a login nobody is there yet who could tell the player.
      std::shared_ptr<Message> told(reply.New());
      told->CopyFrom(reply);
      engine().scheduler().later(kMoment, [told] { qx_eventManager->dispatchEvent(FIGHT_REPORTED, told); });
    };
    auto failed = [=](const RequestFailure& failure) {
      if (failure.status && failure.status != kNotLoggedIn) drop(key, line);
    };
    // In the background, where no request is given up while the server takes its time.
    g_socketManager->send(*report, nullptr, nullptr, answered, failed,
                          {.noWait = true, .ownErrors = true, .isLogin = true});
  }
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
  return true;
}

}  // namespace zaro
