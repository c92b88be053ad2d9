/*
 * Plans the reminders that the device shows: fixed hours, shop refreshes, full energy and finished
 * island gathers. The platform's list is always cleared as a whole, so resetNotification plans
 * everything anew. Gathers can't be derived from the tables, so they are also kept in a small JSON
 * file from which they are planned again.
 */
#include "model/my_group_info_data.h"

#include "base/json_text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/key_value_store.h"
#include "engine/platform.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/server_time.h"
#include "tables/store_types.h"

namespace zaro {

MyGroupInfoData* g_groupInfo = nullptr;

bool MyGroupInfoData::getGroupInfoRemindFlag(const std::string& key) const {
  // A reminder that was never switched counts as on.
  return engine().store().getBool(key, true);
}
void MyGroupInfoData::setGroupInfoRemindFlag(const std::string& key, bool on) { engine().store().setBool(key, on); }

static void plan(const std::string& text, int64_t second, bool daily, const std::string& key) {
  // The platform gets a second of the day, so times past midnight wrap: 88200 becomes 1800, or
  // 00:30.
  engine().platform().scheduleNotification({text, int(second % 86400), daily, key});
}

static int64_t secondOfDay(const std::tm& time) { return time.tm_hour * 3600 + time.tm_min * 60 + time.tm_sec; }

void MyGroupInfoData::resetNotification(bool withEnergy) {
  engine().platform().clearNotifications();
  // Gathers must come back right after the clearing, which removed them too.
  checkIslandGather();
  // Tables tell hours of the server's clock, but the device reminds by its own: `shift` leads from one to the other.
  // Some minutes by chance keep all players from coming at once.
  auto server = g_timeManager->getDate();
  // With the device at 10:00 and the server at 12:00, this is -7200. A server time of 12:00 then
  // lands at 10:00 on the device, plus the minutes by chance.
  int64_t ahead = secondOfDay(engine().clock().localTime()) - (server.hour * 3600 + server.min * 60 + server.sec);
  // The extra day keeps the sum from going negative, and the remainder in plan() takes it away
  // again.
  int64_t shift = 86400 + ahead + randomBetween(1, 599);
  auto isOn = [&](const char* key) { return getGroupInfoRemindFlag(key); };

  if (isOn(SUVO_MY_INFO_GET_SPRINT_12)) {
    plan(getTxt("c00150"), 12 * 3600 + shift, true, "test_1");
    plan(getTxt("c00151"), 18 * 3600 + shift, true, "test_2");
  }
  if (isOn(SUVO_MY_INFO_SHOP_REFRESH)) {
    int count = 0;
    if (Row store = g_dataManager->getRow("store_info", int(STORE_TYPE_NORMAL), "entry")) {
      // The column lists hours separated by commas. Empty pieces are skipped without using up a
      // number of the key.
      for (auto& time : split(store.text("refresh_time"), ",")) {
        if (!time.empty())
          plan(getTxt("c00240"), toInt(time) * 3600 + shift, true, "shopRefreshTime_" + toText(++count));
      }
    }
  }
  if (withEnergy && isOn(SUVO_MY_INFO_SPRITE_FULL) && g_roleData) {
    int64_t cycle = g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER_CYCLE");
    int64_t step = g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER");
    int64_t missing = g_roleData->player.max_energy - g_roleData->player.energy;
    // Missing 20 points at 1 point per 360 seconds gives 7200 seconds. A cycle of 0 falls back to
    // 360, and a step below 1 to 1, which also avoids dividing by zero.
    int64_t seconds = missing * (cycle ? cycle : 360) / (step > 0 ? step : 1);
    // Half an hour or less isn't worth a reminder, and full energy gives 0 or less. No shift is
    // needed, as this counts from the device's own time.
    if (seconds > 1800)
      plan(getTxt("c00241"), secondOfDay(engine().clock().localTime()) + seconds, false, SUVO_MY_INFO_SPRITE_FULL);
  }
}

static std::string gatherFile() { return engine().files().writableFolder() + "gatherNot.n"; }

static nlohmann::json plannedGathers() {
  auto bytes = engine().files().read(gatherFile());
  // Parsing without exceptions turns broken text into a value that is no array, so a missing or
  // damaged file reads as an empty list.
  auto planned = bytes ? nlohmann::json::parse(*bytes, nullptr, false) : nlohmann::json();
  return planned.is_array() ? planned : nlohmann::json::array();
}

void MyGroupInfoData::planIslandGather(const std::string& text, const std::string& key, int64_t seconds) {
  int64_t due = secondOfDay(engine().clock().localTime()) + seconds;
  plan(text, due, false, key);
  auto planned = plannedGathers();
  // The absolute time lets checkIslandGather work out later how much is left; `time` holds only
  // the hour of the day.
  planned.push_back({{"timeSec", engine().clock().seconds() + seconds},
                     {"time", format("%02d:%02d:%02d", int(due / 3600 % 24), int(due / 60 % 60), int(due % 60))},
                     {"dec", text},
                     {"key", key}});
  engine().files().write(gatherFile(), planned.dump());
}

void MyGroupInfoData::forgetIslandGather(const std::string& key) {
  auto planned = plannedGathers(), kept = nlohmann::json::array();
  for (auto& one : planned)
    if (!one.is_object() || one.value("key", "") != key) kept.push_back(one);
  // The file must be written before the reset, which reads it to plan the remaining gathers.
  engine().files().write(gatherFile(), kept.dump());
  resetNotification();
}

void MyGroupInfoData::checkIslandGather() {
  auto planned = plannedGathers();
  if (planned.empty()) return;
  auto kept = nlohmann::json::array();
  for (auto& one : planned) {
    // Entries without a usable time are dropped from the file, as are those already due.
    if (!one.is_object() || !one.contains("timeSec") || !one["timeSec"].is_number()) continue;
    int64_t due = one["timeSec"].get<int64_t>(), left = due - engine().clock().seconds();
    if (left <= 0) continue;
    // The time left is measured anew at each call and added to the device's present time of day.
    plan(textOf(one, "dec"), secondOfDay(engine().clock().localTime()) + left, false, textOf(one, "key"));
    kept.push_back(one);
  }
  engine().files().write(gatherFile(), kept.dump());
}

}  // namespace zaro
