/*
 * Reports errors by two routes: as a message over the game connection, or as a plain web post. The
 * first reads the player, the server time and the socket manager, so these must exist; the second
 * needs just the config and the engine.
 */
#include "model/error_report.h"

#include "base/text.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "engine/platform.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "services/config.h"
#include "services/server_time.h"

namespace zaro {

void REPORT_SERVER_ERR(const ErrorReport& report) {
  auto& player = g_roleData->player;
  proto::ErrorReportReq message;
  message.set_name(player.nickname);
  message.set_build_number(g_config.GAME_VERSION);
  message.set_reported_by(player.username);
  // Some fields carry something other than their names say: severity holds the player's district,
  // and environment the platform's number as text.
  message.set_severity(int(player.district));
  message.set_reported_on(g_timeManager->getTime());
  message.set_environment(toText(int64_t(engine().platform().os)));
  message.set_priority(report.priority);
  message.set_component(report.component);
  message.set_category(report.category);
  message.set_reason(report.reason);
  message.set_description(report.description);
  message.set_attachments(report.attachments);
  message.set_area_path(report.area_path);
  g_socketManager->sendMsg(message, {.noWait = true});
}

void sendGameErrorToServer(const std::string& text) {
  // Without a configured ERROR_URL the text is dropped silently.
  if (!g_config.ERROR_URL.empty()) engine().http().post(g_config.ERROR_URL, {{"error", text}}, {});
}

}  // namespace zaro
