// The city's time of day, by the server's hour.
#pragma once
#include "engine/scheduler.h"
#include "qx/event_manager.h"

namespace zaro {

// Raised at every check, once a minute; true when the time of day has just changed.
inline constexpr Event<bool> SUVO_CHANGE_MAIN_CITY_BG_EVENT{"SUVO_CHANGE_MAIN_CITY_BG_EVENT"};

class MainSceneData {
 public:
  MainSceneData();

  int mainCityImgId = 0;      // 1 morning, 2 day, 3 evening, 4 night: part of the names of the city's pictures
  bool isFirstHeart = false;  // from a login until the server has told its time

  void checkTimeHdr();
  // At a login the server is asked for its time at once; its answer calls this again with false.
  void refreshBagScene(bool first = true);

 private:
  Timer check_;
};

}  // namespace zaro
