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

// A line each: the message's id, a blank, and its fields as text.
static std::string lineOf(const Message& report) {
  TextFormat::Printer printer;
  printer.SetSingleLineMode(true);
  std::string fields;
  printer.PrintToString(report, &fields);
  return messageId(report.GetDescriptor()) + " " + fields;
}

static std::string keyOf(const std::string& account) {
  return account + "_" + toText(g_roleData->player.district) + "_fight_reports";
}

static std::vector<std::string> linesOf(const std::string& account) {
  std::string all = engine().store().getString(keyOf(account));
  return all.empty() ? std::vector<std::string>() : split(all, "\n");
}

static void keep(const std::string& account, const std::vector<std::string>& lines) {
  auto& store = engine().store();
  if (lines.empty()) store.remove(keyOf(account));
  else store.setString(keyOf(account), join(lines, "\n"));
  store.flush();
}

static void drop(const std::string& account, const std::string& line) {
  auto lines = linesOf(account);
  if (std::erase(lines, line)) keep(account, lines);
}

void keepFightReport(const Message& report) {
  const std::string& account = g_roleData->player.username;
  auto lines = linesOf(account);
  lines.push_back(lineOf(report));
  keep(account, lines);
}

void dropFightReport(const Message& report) { drop(g_roleData->player.username, lineOf(report)); }

void sendFightReports() { sendFightReports(g_roleData->player.username); }

void sendFightReports(const std::string& account) {
  for (auto& line : linesOf(account)) {
    size_t blank = line.find(' ');
    auto report = newMessage(line.substr(0, blank));
    if (!report || !TextFormat::ParseFromString(line.substr(blank + 1), report.get())) {
      drop(account, line);  // of another version of the game
      continue;
    }
    g_socketManager->send(
        *report, nullptr, nullptr, [=](const Message&) { drop(account, line); },
        [=](const RequestFailure& failure) {
          if (failure.status) drop(account, line);
        },
        {.ownErrors = true, .isLogin = true});
  }
}

}  // namespace zaro
