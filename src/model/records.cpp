/*
 * Builds bag stacks, stages, tasks and daily counters of the player model from server records, and
 * looks up the table rows they need. BagCopy works on amounts copied from the inventory, so a
 * recipe can be tried without touching the real bag; what a successful try took stays taken for
 * the next one. A task takes its done flag from the record, and the two meal tasks then replace it
 * by the time of day.
 */
#include "model/records.h"

#include <google/protobuf/descriptor.h>

#include <algorithm>

#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/server_time.h"
#include "tables/row_kinds.h"

namespace zaro {

ClientStock::ClientStock(const proto::ServerStock& record)
    : id(record.id()),
      entry(record.entry()),
      state(record.state()),
      index(record.index()),
      amount(record.amount()),
      itemVo(g_dataManager->getItemData(record.entry())) {
  if (!itemVo) return;
  itemClass = int(itemVo.integer("class"));
  quality = int(itemVo.integer("quality"));
  if (itemClass == ItemClass::Artifact) artifactVo = g_dataManager->getRow("artifact_info", entry, "entry");
}

Row ItemVO::getModel() const { return g_dataManager->getItemData(entry); }

BagCopy::BagCopy(const std::vector<ClientStock>& inventory) {
  for (auto& stock : inventory) amounts_.emplace(stock.entry, stock.amount);
}

int64_t BagCopy::amount(int entry) const {
  auto at = amounts_.find(entry);
  return at == amounts_.end() ? 0 : at->second;
}

bool BagCopy::take(int entry, int64_t amount) {
  auto at = amounts_.find(entry);
  if (at == amounts_.end() || at->second < amount) return false;
  at->second -= amount;
  return true;
}

// combine takes parts as it goes and may fail halfway, so the former state is kept to put back
// both the amounts and the cost.
bool BagCopy::checkCombine(int entry) {
  BagCopy before = *this;
  if (combine(entry, 0)) return true;
  *this = std::move(before);
  return false;
}

bool BagCopy::checkCombine_Direct(int entry) {
  BagCopy before = *this;
  auto parts = g_dataManager->getCombineItemAry(entry);
  if (!parts.empty() &&
      std::all_of(parts.begin(), parts.end(), [&](auto& part) { return take(part.itemId, part.num); }))
    return true;
  *this = std::move(before);
  return false;
}

// A whole piece in the bag is used before its parts. At depth 8 a piece can still be taken but no
// longer combined. Pieces are made one by one, so two that must both be combined add the recipe's
// cost twice.
bool BagCopy::combine(int entry, int depth) {
  constexpr int kDeepest = 8;  // a recipe that needs itself never ends
  if (take(entry, 1)) return true;
  auto parts = g_dataManager->getCombineItemAry(entry);
  if (parts.empty() || depth == kDeepest) return false;
  for (auto& part : parts) {
    for (int64_t i = 0; i < part.num; ++i)
      if (!combine(part.itemId, depth + 1)) return false;
  }
  cost_ += g_dataManager->getCombineItemData(entry).integer("cost");
  return true;
}

void ClientLevel::updateData(const proto::StageRecord& r) {
  level = r.level();
  star = r.star();
  count = r.count();
  reset_count = r.reset_count();
  clean_elite_count = r.clean_elite_count();
}

ClientEvent::ClientEvent(const proto::TaskRecord& record)
    : entry(record.entry()),
      cur_progress(record.cur_progress()),
      done(record.done()),
      vo(g_dataManager->getRow("event_info", record.entry(), "entry")) {
  checkShow();
}

void ClientEvent::checkShow() {
  if ((entry != kNoonMeal && entry != kEveningMeal) || !vo) return;
  auto date = g_timeManager->getDate();
  int64_t minute = date.hour * 60 + date.min;
  // With arg1 12, arg2 14 and arg3 5 the task is done from minute 715 (11:55) until just before
  // minute 840 (14:00).
  int64_t start = vo.integer("arg1") * 60 - vo.integer("arg3"), end = vo.integer("arg2") * 60;
  // An end before the start lies on the next day.
  done = start <= end ? minute >= start && minute < end : minute >= start || minute < end;
}

void ClientDailyStats::updateData(const proto::DailyStats& record) {
  gold_trails_times = record.gold_trails_times();
  challengeNum = record.pk_num();
  hadBuySprintNum = 0;
  maxBuySprintNum = -1;
}

}  // namespace zaro
