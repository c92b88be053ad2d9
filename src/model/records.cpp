#include "model/records.h"

#include <google/protobuf/descriptor.h>

#include "services/data_manager.h"
#include "services/server_time.h"

namespace zaro {

ClientStock::ClientStock(const proto::ServerStock& record)
    : id(record.id()), entry(record.entry()), state(record.state()), index(record.index()), amount(record.amount()),
      itemVo(g_dataManager->getItemData(record.entry())) {
  if (!itemVo) return;
  itemClass = int(itemVo.integer("class"));
  quality = int(itemVo.integer("quality"));
  if (itemClass == 130) artifactVo = g_dataManager->getRow("artifact_info", entry, "entry");
}

void ClientLevel::updateData(const proto::StageRecord& r) {
  level = r.level(), star = r.star(), count = r.count(), deadline = r.deadline();
  reset_count = r.reset_count(), clean_elite_count = r.clean_elite_count();
}

ClientEvent::ClientEvent(const proto::TaskRecord& record)
    : entry(record.entry()), cur_progress(record.cur_progress()), done(record.done()),
      vo(g_dataManager->getRow("event_info", record.entry(), "entry")) {
  checkShow();
}

void ClientEvent::checkShow() {
  if ((entry != 10580 && entry != 10590) || !vo) return;
  auto date = g_timeManager->getDate();
  int64_t minute = date.hour * 60 + date.min;
  int64_t start = vo.integer("arg1") * 60 - vo.integer("arg3"), end = vo.integer("arg2") * 60;
  // An end before the start lies on the next day.
  done = start <= end ? minute >= start && minute < end : minute >= start || minute < end;
}

void ClientDailyStats::updateData(const proto::DailyStats& record) {
  counters = record;
  for (int store : {1, 2, 3, 4, 5, 7, 9, 10, 11}) {
    auto* field = record.GetDescriptor()->FindFieldByName("store_refresh_times_" + std::to_string(store));
    storeRefreshTimes_[store] = record.GetReflection()->GetInt32(record, field);
  }
  gold_trails_times = hero_trails_times = record.gold_trails_times();
  challengeNum = record.pk_num();
  hadBuySprintNum = 0;
  maxBuySprintNum = -1;
}

int ClientDailyStats::getHeroTryTime(int kind) const { return kind >= 1 && kind <= 3 ? heroTryTime_[kind - 1] : 0; }

void ClientDailyStats::setHeroTryTime(int kind, int count) {
  if (kind >= 1 && kind <= 3) heroTryTime_[kind - 1] = count;
}

int ClientDailyStats::getHeroTryTotalTime() {
  if (totalTime_ < 0) totalTime_ = int(g_dataManager->getVariableInt("GOLD_TRAILS_TIMES"));
  return totalTime_;
}

}  // namespace zaro
