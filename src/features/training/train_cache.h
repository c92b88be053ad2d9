// The training ground as the server last told it. From login to logout it asks again every minute, but not during a
// fight, so that units in training rise before the player's eyes and the screen opens at once.
#pragma once
#include "engine/scheduler.h"
#include "model/fight_end.h"
#include "model/told.h"
#include "proto/training.pb.h"

namespace zaro {

inline constexpr Event<> TRAIN_TOLD{"TRAIN_TOLD"};

class TrainCache : public EventTarget {
 public:
  TrainCache();

  Told<proto::TrainInfoReq, proto::TrainInfoRes> state;

 private:
  void requestTrainInfo();
  void pause() { isFighting_ = true; }
  void resume();
  void onFightEnd(const FightEnd&) { resume(); }

  bool isFighting_ = false;
  Timer poll_;
};

extern TrainCache* g_trainCache;  // from login to logout

}  // namespace zaro
