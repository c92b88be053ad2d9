/*
 * Runs a login as a chain of requests, each sent from the handler of the reply before it: version,
 * table digests, login or registration, then the player's record. A reconnect leaves out the
 * digests, a development build both comparisons. Success, refusal and lost connection all end in
 * finish, which detaches the run from the socket before telling its owner. The run uses the socket
 * listener's one connect handler, so two runs must not be under way together.
 */
#include "app/login_socket_data.h"

#include "app/table_files.h"
#include "base/log.h"
#include "base/text.h"
#include "base/version.h"
#include "engine/engine.h"
#include "model/error_report.h"
#include "model/fight_reports.h"
#include "model/role_data.h"
#include "proto/refusals.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "services/server_time.h"
#include "tables/checked_tables.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

// Patches change the first three numbers of a version; the last one tells packages apart.
static std::string withoutPackage(const std::string& version) { return version.substr(0, version.rfind('.')); }

// Reasons without a text of their own get the general one that refuse(0) shows too.
std::string reasonOf(const proto::KickNtf& kick) {
  int reason = kick.reason();
  return getTxt(reason == proto::KickNtf::LOGGED_IN_ELSEWHERE ? "c00234"
                : reason == proto::KickNtf::SENT_AWAY         ? "c00239"
                : reason == proto::KickNtf::MAINTENANCE       ? "c00235"
                                                              : "c00160");
}

LoginSocketData::LoginSocketData(Options options) : options_(std::move(options)) {
  // Who is in the game already is sent away by his GameLink.
  if (!options_.isReconnect) g_socketListener->addEventListener(this, &LoginSocketData::onKick);
  g_socketListener->setConnectHandler([this](ConnectEvent event, int index) {
    if (index != MMNetManager::SERVER_GAME) return;
    if (event == ConnectEvent::Connected) checkVersion();
    else fail();
  });
  // Calls onStep before the constructor returns, so the owner's callback can't rely on holding
  // this object yet.
  step("c00312");
  g_socketManager->connectToServer(MMNetManager::SERVER_GAME, g_socketManager->IP_GAME, g_socketManager->PORT_GAME);
}

LoginSocketData::~LoginSocketData() {
  // After finish lives_ is null and the handler may belong to a newer run, so it is left alone.
  // The listener itself may be gone already.
  if (g_socketListener && lives_) g_socketListener->setConnectHandler({});
}

template <class Reply>
void LoginSocketData::ask(const Message& request, void (LoginSocketData::*done)(const Reply&),
                          std::function<void(int)> refused) {
  g_socketManager->request<Reply>(
      request, this, [this, done](const Reply& reply) { (this->*done)(reply); },
      [this, refused = std::move(refused)](const RequestFailure& failure) {
        // A lost request ends the run in the same way whatever was asked; the caller's `refused`
        // sees just the server's own status.
        if (failure.lost) fail();
        else refused(failure.status);
      },
      {.ownErrors = true, .isLogin = true});
}

void LoginSocketData::checkVersion() {
  proto::VersionReq request;
  request.set_issue(g_config.GAME_VERSION);
  ask(request, &LoginSocketData::onVersion, [this](int status) { refuse(status); });
}

void LoginSocketData::onVersion(const proto::VersionRes& reply) {
  auto parts = split(reply.issue_required(), ":");
  trace("version %s, the server's %s", g_config.GAME_VERSION.c_str(), parts[0].c_str());
  if (g_config.CONFIG_DEVELOP) return login();
  // A patch may have been taken back: then the package begins anew with those that are left.
  if (withoutPackage(parts[0]) != withoutPackage(g_config.GAME_VERSION))
    return leave("c00143", versionNumbers(g_config.GAME_VERSION) > versionNumbers(parts[0]));
  if (options_.isReconnect) return login();
  step("c00313");
  if (parts.size() < 2 || parts[1].empty()) {
    logError("the server sent no digests to compare the tables with");
    return refuse(0);
  }
  checkData(parts[1]);
}

void LoginSocketData::checkData(const std::string& theirs) {
  findTableDigests([this, theirs, lives = std::weak_ptr<bool>(lives_)](const std::string& ours) {
    // The digests may come after this run has finished or been destroyed, so no member may be
    // touched before this check.
    if (lives.expired()) return;  // it has ended meanwhile
    if (ours == theirs) return login();
    auto mine = split(ours, "|"), wanted = split(theirs, "|");
    // Looks for the first table that differs, to name it in the report: "a|b" against "a|c" names
    // the second. A digest absent on either side counts as different. The run ends even if no
    // table is found.
    for (size_t i = 0; i < std::size(kCheckedTables); ++i) {
      if (i >= mine.size() || i >= wanted.size() || mine[i] != wanted[i]) {
        sendGameErrorToServer(std::string(kCheckedTables[i]) + " 的数据 比较 存在异常 ");
        break;
      }
    }
    leave("c00314", true);
  });
}

template <class Request>
Request LoginSocketData::account() const {
  Request request;
  request.set_imei(g_sdkManager->getDeviceId());
  request.set_device(g_sdkManager->get_pToken());
  request.set_username(options_.username);
  request.set_token(options_.token);
  request.set_datetime(g_timeManager->getTime());
  return request;
}

void LoginSocketData::login() {
  step("c00315");
  ask(account<proto::LoginReq>(), &LoginSocketData::enter<proto::LoginRes>, [this](int status) {
    // An unknown account is registered at once with the same data, and both replies go on in
    // enter. Other refusals end the run, as does one of the registration.
    if (status != refusal::kUnknownAccount) return refuse(status);
    createRole_ = true;
    ask(account<proto::RegisterReq>(), &LoginSocketData::enter<proto::RegisterRes>, [this](int why) { refuse(why); });
  });
}

template <class Reply>
void LoginSocketData::enter(const Reply& reply) {
  g_roleData->setFunctionBlackList(reply.blacklist());
  g_timeManager->setTime(reply.timestamp(), reply.time_zone_offset());
  ask(proto::PlayerReq(), &LoginSocketData::onPlayer, [this](int status) { refuse(status); });
}

void LoginSocketData::onPlayer(const proto::PlayerRes& reply) {
  g_roleData->updateData(reply, options_.isReconnect);
  bool reported = !g_gameManager->isBattleScene && sendFightReports();  // a battle sends its own
  qx_eventManager->dispatchEvent(GAME_PLAYER_LOGIN_SUCCESS_EVENT);
  // The city is made in a later frame than the record, as either takes as long as a frame may.
  next_ = engine().scheduler().after(0.04f, [this, isNew = createRole_, inDoubt = reported && !options_.isReconnect] {
    finish(LoginEnd::In);  // this run may be gone after it
    g_sdkManager->onGameEvent("enterGame");
    if (isNew) g_sdkManager->onGameEvent("login");
    qx_eventManager->dispatchEvent(GAME_LOGIN_COMPLETE_GET_IN_MAIN_SCENE_EVENT);
    if (inDoubt) qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);  // GameLink, which hears it, exists only now
  });
}

void LoginSocketData::refuse(int status) {
  refuse(status ? g_dataManager->getErrorMessage(status).content : getTxt("c00160"));
}

void LoginSocketData::refuse(const std::string& why) {
  if (options_.refused) options_.refused(why);
  else MMAlert::show(why);
  finish(LoginEnd::Refused);
}

void LoginSocketData::leave(const char* text, bool reset) {
  // The run is over before the box is answered, so the box has no target and its callback holds
  // `reset` alone, not `this`.
  MMAlert::show(getTxt(text),
                {.ok = [reset] { qx_eventManager->queueEvent(out_game_event, reset); }, .target = nullptr});
  finish(LoginEnd::Refused);
}

void LoginSocketData::fail() {
  // A reconnect fails without a message here; its owner learns of it through done(false).
  if (!options_.isReconnect) g_alertManager->floatMsg(getTxt("f00161"), C3_YELLOW);
  finish(LoginEnd::Lost);
}

void LoginSocketData::finish(LoginEnd end) {
  // Clearing lives_ first makes a pending checkData callback harmless. The connect handler is
  // cleared before `done` is called, because that may start a new run whose handler would be wiped
  // otherwise. `done` is moved out, so it is called once at most and survives the destruction of
  // options_.
  lives_ = nullptr;
  next_.cancel();
  releaseListeners();
  g_socketListener->setConnectHandler({});
  // Whoever is told may destroy this run.
  auto done = std::exchange(options_.done, {});
  g_socketManager->loginEnded(end);
  if (done) done(end == LoginEnd::In);
}

}  // namespace zaro
