// The training ground as the server last told it. From login to logout it asks again every minute, but not during a
// fight, so that units in training rise before the player's eyes and the screen opens at once.
#pragma once
#include "engine/scheduler.h"
#include "model/fight_end.h"
#include "model/told.h"
#include "proto/training.pb.h"
#include "proto/unit_kind.h"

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
  void onHero(const HeroChange& hero) { onUnit(UnitKind::Hero, hero.entry); }
  void onAngel(const AngelChange& angel) { onUnit(UnitKind::Angel, angel.entry); }
  void onUnit(UnitKind kind, int entry);
  void light();  // the city's button: somebody could be trained

  bool isFighting_ = false;
  Timer poll_;
};

extern TrainCache* g_trainCache;  // from login to logout

}  // namespace zaro
