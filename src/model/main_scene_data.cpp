/*
 * Checks the server's hour at creation, every 60 seconds and on each refresh, and tells listeners
 * which picture of the city fits.
 */
#include "model/main_scene_data.h"

#include "engine/engine.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "services/server_time.h"

namespace zaro {

MainSceneData::MainSceneData() {
  checkTimeHdr();
  check_ = engine().scheduler().every(60, [this] { checkTimeHdr(); });
}

void MainSceneData::checkTimeHdr() {
  int hour = g_timeManager->getDate().hour;
  // Hours 5 to 8 give 1, 9 to 14 give 2, 15 to 18 give 3; the rest, such as 23 or 2, give 4.
  int now = hour < 5 ? 4 : hour < 9 ? 1 : hour < 15 ? 2 : hour < 19 ? 3 : 4;
  bool changed = now != mainCityImgId;
  mainCityImgId = now;
  qx_eventManager->dispatchEvent(SUVO_CHANGE_MAIN_CITY_BG_EVENT, changed);
}

void MainSceneData::refreshBagScene(bool first) {
  isFirstHeart = first;
  if (first && g_socketManager) {
    proto::HeartbeatReq heartbeat;
    heartbeat.set_time(g_timeManager->getTime());
    g_socketManager->sendMsg(heartbeat, {.noWait = true});
  }
  checkTimeHdr();
}

}  // namespace zaro
