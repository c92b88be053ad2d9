// The training ground as the server last told it. From login to logout it asks again every minute, but not during a
// fight, so that units in training rise before the player's eyes and the screen opens at once.
#pragma once
#include <functional>
#include <optional>

#include "engine/scheduler.h"
#include "model/fight_end.h"
#include "proto/training.pb.h"

namespace zaro {

class TrainCache : public EventTarget {
 public:
  TrainCache();

  const std::optional<proto::TrainInfoRes>& getData() const { return data_; }
  // The screen has opened: `done` hears what is new, once.
  void open(EventTarget* screen, std::function<void(const proto::TrainInfoRes&)> done);
  void keep(const proto::TrainSlot& slot);  // an answer has changed it

 private:
  void requestTrainInfo();
  void pause() { isFighting_ = true; }
  void resume();
  void onFightEnd(const FightEnd&) { resume(); }

  std::optional<proto::TrainInfoRes> data_;
  bool isFighting_ = false;
  Timer poll_;
};

extern TrainCache* g_trainCache;  // from login to logout

}  // namespace zaro
