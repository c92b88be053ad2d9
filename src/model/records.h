// Small records of the player model: bag stacks, stages, tasks, the day's counters.
#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "tables/row.h"

namespace zaro {

namespace proto {
class DailyStats;
class ServerStock;
class StageRecord;
class TaskRecord;
}  // namespace proto

struct ClientStock {
  explicit ClientStock(const proto::ServerStock& record);
  int64_t id = 0;
  int entry = 0, state = 0, index = 0;
  int64_t amount = 0;
  Row itemVo;      // its item_info row
  Row artifactVo;  // of artifacts only
  int itemClass = 99999, quality = 0;
};

// So many of an item.
struct ItemVO {
  int64_t id = 0;
  int entry = 0;
  int64_t num = 0;
  Row getModel() const;  // its item_info row
};

// What the bag holds, to try something out on: what is taken here is gone from this copy only.
class BagCopy {
 public:
  explicit BagCopy(const std::vector<ClientStock>& inventory);
  int64_t amount(int entry) const;
  bool take(int entry, int64_t amount);  // false, and nothing taken, when it holds less
  // Takes one piece of an item, or all that it can be combined from.
  bool checkCombine(int entry);
  bool checkCombine_Direct(int entry);    // takes its parts, as far as they are there as they are
  int64_t cost() const { return cost_; }  // gold for all that was combined

 private:
  bool combine(int entry, int depth);
  std::map<int, int64_t> amounts_;
  int64_t cost_ = 0;
};

struct ClientLevel {
  int level = 0;  // the stage's entry
  int star = 0, count = 0, reset_count = 0, clean_elite_count = 0;
  void updateData(const proto::StageRecord& record);
};

struct ClientEvent {
  explicit ClientEvent(const proto::TaskRecord& record);
  int entry = 0, cur_progress = 0, done = 0, sort = 0;
  Row vo;  // its event_info row
  bool isShow = true;
  void checkShow();  // timed tasks are done while their time of day lasts
};

struct ClientDailyStats {
  int gold_trails_times = 0, challengeNum = 0;
  bool checkChallengeNumEnough() const { return challengeNum > 0; }  // for one more friendly fight
  int hadBuySprintNum = 0, maxBuySprintNum = -1;                     // -1 until the server told
  void updateData(const proto::DailyStats& record);
};

}  // namespace zaro
