/*
 * Runs the connections to the servers, the login state of the game line and the requests that
 * await an answer. send() numbers a request and keeps it in requests_; receive() finds it by that
 * number, and end() takes it out and runs its callback. When the game line is lost, repeatable
 * requests stay and go out again once enter() reaches Playing, while the others fail. A timer ages
 * the requests, and updateWait() derives from them what the player sees. Callbacks and events may
 * come back into this class at any point, so state is settled before they run.
 */
#include "net/net_manager.h"

#include <google/protobuf/util/json_util.h>

#include <algorithm>
#include <fstream>

#include "base/log.h"
#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "net/msg_dispatcher.h"
#include "qx/release_hook.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"

namespace zaro {

MMNetManager* g_socketManager = nullptr;

constexpr int kDirectoryService = 194;
constexpr int64_t kStaleAfter = 120'000;  // milliseconds without a message, not even a heartbeat's answer
constexpr float kBattlePatience = 30;     // a battle isn't disturbed, but its result can't hang for ever
// Counts the times waiting was given up since the last login, as failCnt_ starts anew with
// Playing.
constexpr int kFailuresUntilRelogin = 4;
constexpr float kQuietPause = 5;  // seconds between two tries behind the player's back

struct MMNetManager::Connection {
  std::string ip;
  int port;
  std::unique_ptr<Socket> socket;
  FrameReader reader;
  bool open = false;
  bool inDoubt = false;  // an answer never came, nor anything since: the record is asked for with the next message
};

struct MMNetManager::Request {
  int index;
  WireFrame frame;
  EventTarget* owner;
  std::function<void(const Message&)> done;
  std::function<void(const RequestFailure&)> failed;
  RequestOptions options;
  bool sent = false;  // or it waits for the re-login
  int times = 0;      // that it was sent
  bool forgotten = false;
  float waited = 0;

  bool isTracked() const { return !options.noWait && !forgotten; }
  bool isAnsweredBy(const WireFrame& reply) const {
    // An answer has the service of its request and the next command: 5/2021 is answered by 5/2022.
    return reply.service == frame.service && reply.command == frame.command + 1;
  }
  // Whether the player misses the answer when it is lost: only its asker would have shown what came of the request.
  bool isMissed() const { return isTracked() && sent && done && !options.countsOnce && !options.isLogin; }
  bool isOverdue() const { return isTracked() && sent && waited >= SEND_TIP_DELAY + SEND_ALERT_DELAY; }
};

MMNetManager::MMNetManager() {
  dropWithTarget<g_socketManager, &MMNetManager::forget>();
  tick_ = engine().scheduler().every(0.25f, [this] { tick(0.25f); });
}

MMNetManager::~MMNetManager() = default;

int MMNetManager::openRequests() const {
  return int(std::count_if(requests_.begin(), requests_.end(), [](auto& entry) { return entry.second.sent; }));
}

// --- connections

bool MMNetManager::isConnected(int index) const {
  // For the game line an open socket isn't enough: it counts as connected only after the login.
  if (index == SERVER_GAME) return state_ == LinkState::Playing;
  auto found = connections_.find(index);
  return found != connections_.end() && found->second->open;
}

void MMNetManager::connectToServer(int index, const std::string& ip, int port) {
  if (index == SERVER_GAME) enter(LinkState::Connecting);
  auto& connection = connections_[index] = std::make_unique<Connection>();
  connection->ip = ip;
  connection->port = port;
  open(index);
}

void MMNetManager::open(int index) {
  Connection* connection = connections_.at(index).get();
  // A new try starts with an empty reader, or half a frame of the former socket would spoil the
  // first one of the new.
  connection->reader = {};
  Socket::Handlers handlers;
  handlers.event = [this, index, connection](Socket::Event event, const std::string& why) {
    if (event == Socket::Event::Connected) {
      connection->open = true;
      lastReceived_ = engine().clock().millis();
      if (index == SERVER_GAME) enter(LinkState::LoggingIn);
      return g_socketListener->onConnect(ConnectEvent::Connected, index);
    }
    trace("connection %d: %s", index, why.c_str());
    if (event == Socket::Event::Failed) onFailed(index);
    else lose(index);
  };
  handlers.received = [this, index, connection](std::string bytes) {
    connection->reader.add(bytes);
    while (auto frame = connection->reader.next()) {
      receive(*frame);
      // Handling the frame may have removed or replaced the connection. The pointer is compared
      // before anything else is read through it, since a new connection may stand under the same
      // index.
      auto found = connections_.find(index);
      if (found == connections_.end() || found->second.get() != connection) return;
    }
    // Something has come, so the line is alive and the doubt left by onNoReply() can be settled
    // now. Exchanging the flag makes it happen once.
    if (state_ == LinkState::Playing && std::exchange(connection->inDoubt, false))
      return qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
    if (!connection->reader.broken()) return;
    logError("connection %d sent a damaged frame", index);
    lose(index);
  };
  connection->socket = std::make_unique<Socket>(connection->ip, connection->port, tls, std::move(handlers));
}

void MMNetManager::onFailed(int index) {
  // The connection stays in the map between tries, since open() needs its address. Only the game
  // line is tried again; another one fails at once.
  if (index == SERVER_GAME && ++tries_ < MAX_TIMES_RECONNECT) {
    again_ = engine().scheduler().after(INTERVAL_RECONNECT, [this, index] { open(index); });
    return updateWait();
  }
  connections_.erase(index);
  g_socketListener->onConnect(ConnectEvent::Failed, index);
}

void MMNetManager::removeConnect(int index) {
  connections_.erase(index);
  if (index == SERVER_GAME) enter(relogin_ ? LinkState::Lost : LinkState::Out);
  endLost([&](auto& request) { return request.index == index && request.sent; });
}

void MMNetManager::lose(int index) {
  connections_.erase(index);
  // Worked out before the state changes below. A line lost during the login isn't taken up again
  // from here.
  bool again = index == SERVER_GAME && relogin_ && state_ == LinkState::Playing;
  auto waits = [&](const Request& request) { return again && request.options.safeToRepeat; };
  bool asked = false;
  for (auto& [number, request] : requests_) {
    if (request.index == index && request.sent && waits(request)) {
      // Marked as not sent, these are passed over by endLost() below and go out again from
      // enter(). If the state becomes Lost or Out instead, enter() ends them as failed.
      request.sent = false;
      asked = asked || request.isTracked();
    }
  }
  g_socketListener->onConnect(ConnectEvent::Broken, index);
  // A battle goes on undisturbed until it needs the server.
  if (again && (asked || !g_gameManager->isBattleScene)) autoConnect();
  else if (index == SERVER_GAME && state_ == LinkState::Playing) enter(again ? LinkState::Lost : LinkState::Out);
  // Last, since who hears of it may ask again at once.
  if (endLost([&](auto& request) { return request.index == index && request.sent; }) && display.floatText)
    display.floatText(getTxt("c00160"));
  updateWait();
}

// --- logging in

void MMNetManager::enter(LinkState next) {
  state_ = next;
  if (next == LinkState::Playing || next == LinkState::Out) givenUp_ = false;
  // Only the two login states keep a planned try. A timer meant for Lost must therefore be set
  // after entering it, as loginEnded() does.
  if (next != LinkState::Connecting && next != LinkState::LoggingIn) again_.cancel();
  if (next == LinkState::Playing) {
    tries_ = failCnt_ = 0;
    // Sends what was kept over the re-login, in the order of the numbers and so of the asking.
    for (auto& [number, request] : requests_)
      if (!request.sent) transmit(request);
  }
  if (next == LinkState::Lost || next == LinkState::Out) {
    tries_ = 0;
    // No login is under way any more that could send the waiting requests, so they fail now.
    endLost([](auto& request) { return !request.sent; });
  }
  updateWait();
}

void MMNetManager::setRelogin(std::function<void()> relogin) {
  relogin_ = std::move(relogin);
  if (!relogin_) enter(LinkState::Out);
}

void MMNetManager::autoConnect() {
  if (std::exchange(givenUp_, false)) tries_ = 0;  // a quiet login that is under way gets all tries
  logInAgain(MAX_TIMES_RECONNECT);
  updateWait();
}

void MMNetManager::logInAgain(int tries) {
  if (!relogin_ || state_ == LinkState::Connecting || state_ == LinkState::LoggingIn) return;
  trace("the link is lost: logging in again");
  enter(LinkState::Connecting);
  // Leaves just the given number of tries: with 1, tries_ starts one below the limit and the first
  // failure reaches it. It has to be set before relogin_() runs.
  tries_ = MAX_TIMES_RECONNECT - tries;
  relogin_();
}

void MMNetManager::loginEnded(LoginEnd end) {
  if (end == LoginEnd::In) return enter(LinkState::Playing);
  connections_.erase(SERVER_GAME);  // a line without a login is of no use
  // A refusal would only be repeated, so the re-login is dropped and the state becomes Out.
  if (end == LoginEnd::Refused) relogin_ = {};
  if (!relogin_) return enter(LinkState::Out);
  if (++tries_ < MAX_TIMES_RECONNECT) {
    enter(LinkState::Connecting);
    again_ = engine().scheduler().after(INTERVAL_RECONNECT, [this] { relogin_(); });
    return;
  }
  // Set before enter(), whose updateWait() then takes the waiting layer away. The old value keeps
  // the player from being asked again after each quiet try that fails.
  bool known = std::exchange(givenUp_, true);
  enter(LinkState::Lost);
  if (state_ != LinkState::Lost) return;  // a listener has begun a new login
  again_ = engine().scheduler().every(kQuietPause, [this] {
    if (!g_gameManager->isBattleScene) logInAgain(1);
  });
  if (!known && display.askReconnect) display.askReconnect();
}

// --- requests

// All but the account's secret.
static void logRequest(const std::string& file, ServiceCommand to, const Message& message) {
  // The token is cleared in a copy, as the message itself still has to be sent with it.
  std::unique_ptr<Message> told(message.New());
  told->CopyFrom(message);
  if (auto* token = told->GetDescriptor()->FindFieldByName("token"))
    told->GetReflection()->ClearField(told.get(), token);
  std::string values;
  (void)google::protobuf::util::MessageToJsonString(*told, &values);
  std::ofstream(file, std::ios::app) << format("SOCK_Request\t{\"major_id\": %d, \"minor_id\": %d, \"values\": ",
                                               int(to.service), int(to.command))
                                     << values << "}\n";
}

bool MMNetManager::sendMsg(const Message& message, RequestOptions options) {
  return send(message, nullptr, nullptr, {}, {}, options);
}

bool MMNetManager::send(const Message& message, const google::protobuf::Descriptor* reply, EventTarget* owner,
                        std::function<void(const Message&)> done, std::function<void(const RequestFailure&)> failed,
                        RequestOptions options) {
  const std::string& id = messageId(message.GetDescriptor(), options.service);
  ServiceCommand to = splitMessageId(id);
  if (id.empty()) logError("%s has no message id", message.GetTypeName().c_str());
  trace("[net] asks %s (%s)", message.GetDescriptor()->name().c_str(), id.c_str());
  if (!requestLog.empty()) logRequest(requestLog, to, message);
  Request request{to.service == kDirectoryService ? SERVER_SER : SERVER_GAME,
                  {uint16_t(to.service), uint16_t(to.command), 0, district_, 0, message.SerializeAsString()},
                  owner,
                  std::move(done),
                  std::move(failed),
                  options};
  // The answer's type is looked up under the next command. When there is none, the request is sent
  // without being kept, since nothing could end it.
  auto answer = newMessage(joinMessageId(to.service, to.command + 1));
  if (reply && (!answer || answer->GetDescriptor() != reply)) {
    logError("%s isn't answered by %s", message.GetTypeName().c_str(), reply->name().c_str());
    return false;
  }
  // The login request itself must pass before the state is Playing, or no login could ever finish.
  bool ready = !id.empty() && (isConnected(request.index) ||
                               (options.isLogin && request.index == SERVER_GAME && state_ == LinkState::LoggingIn));
  if (!ready) {
    bool comesBack = request.index == SERVER_GAME && relogin_ && !options.isLogin;
    trace("not connected: %s isn't sent", id.c_str());
    if (comesBack && !(options.noWait && (givenUp_ || g_gameManager->isBattleScene))) autoConnect();
    // Read after autoConnect(), which may have changed the state. A repeatable request with a
    // known answer is kept while a login is under way; anything else fails here. A query made on a
    // lost line thus starts the login and goes out at Playing.
    if (!(comesBack && state_ != LinkState::Lost && answer && options.safeToRepeat)) {
      if (request.isTracked() && !options.isLogin && state_ != LinkState::Out && display.floatText)
        display.floatText(getTxt(comesBack ? "c00233" : "c00160"));
      if (request.failed) request.failed({0, true});
      return false;
    }
  }
  // Only a ready request comes this far without an answer type, so the connection exists.
  if (!answer) {
    connections_.at(request.index)->socket->send(encodeFrame(request.frame));
    return true;
  }
  // The record is asked for first: else it would tell once more what this answer brings.
  if (ready && request.isTracked() && std::exchange(connections_.at(request.index)->inDoubt, false))
    qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
  if (owner) owner->markListening();
  // The number travels in the frame and comes back with the answer; 0 in a frame means that it
  // belongs to no request.
  request.frame.request = ++lastNumber_;
  Request& kept = requests_[lastNumber_] = std::move(request);
  if (ready) transmit(kept);
  updateWait();
  return true;
}

void MMNetManager::transmit(Request& request) {
  request.sent = true;
  ++request.times;
  // Each sending starts the wait anew, so time spent before a re-login doesn't make the request
  // overdue.
  request.waited = 0;
  connections_.at(request.index)->socket->send(encodeFrame(request.frame));
}

void MMNetManager::receive(const WireFrame& frame) {
  lastReceived_ = engine().clock().millis();
  std::string id = joinMessageId(frame.service, frame.command);
  auto message = newMessage(id);
  if (!message) return logError("an unknown message came: %s", id.c_str());
  if (!message->ParseFromString(frame.body)) {
    logError("a damaged message came: %s", id.c_str());
    if (frame.request && requests_.contains(frame.request)) {
      if (display.floatText) display.floatText(getTxt("c00160"));
      // The answer can't be read, but the server may have acted on the request. It ends as lost,
      // and the record is asked for.
      end(frame.request, nullptr, {0, true});
      if (state_ == LinkState::Playing) qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
    }
    return;
  }
  bool shown = false, inDoubt = false;
  auto request = frame.request ? requests_.find(frame.request) : requests_.end();
  if (request != requests_.end() && !request->second.isAnsweredBy(frame)) {
    logError("%s isn't the answer to request %u", id.c_str(), frame.request);
    // The message is still delivered to listeners, while the request stays open for its true
    // answer.
    request = requests_.end();
  }
  // The server has ended this login, and its notice never came. To a request repeated after a new login, that status is
  // a refusal like any other.
  bool asksAgain = request != requests_.end() && request->second.times > 1;
  if (frame.status == kNotLoggedIn && state_ == LinkState::Playing && !asksAgain) return lose(SERVER_GAME);
  if (request != requests_.end()) {
    // Copied, because end() takes the request out of the map and the reference would dangle.
    const RequestOptions options = request->second.options;
    // A refusal is read by the player, unless it belongs to something that went on behind his back.
    bool awaited = request->second.done || request->second.failed || !options.noWait;
    if (frame.status != 0 && awaited && !options.ownErrors && display.floatText)
      display.floatText(g_dataManager->getErrorMessage(frame.status).content);
    shown = awaited || options.ownErrors;
    inDoubt = frame.status != 0 && awaited && (options.countsOnce || !options.safeToRepeat) && !options.isLogin;
    // The asker hears of the answer before the general listeners do.
    end(frame.request, frame.status == 0 ? message.get() : nullptr, {frame.status, false});
  }
  g_socketListener->onNetMessage(id, *message, frame.status, shown);
  // What the server refuses was offered by mistake: the client's record is out of date.
  if (inDoubt && state_ == LinkState::Playing) qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
}

void MMNetManager::end(uint32_t number, const Message* reply, const RequestFailure& failure) {
  // Taken out before any callback, so that a callback may send again and the same request can't
  // end twice. A number already gone is ignored.
  auto request = requests_.extract(number);
  if (request.empty()) return;
  updateWait();
  if (request.mapped().forgotten) return;
  if (reply) {
    if (auto& done = request.mapped().done) done(*reply);
    return;
  }
  if (failure.lost && request.mapped().isMissed()) qx_eventManager->dispatchEvent(ANSWER_LOST);
  if (auto& failed = request.mapped().failed) failed(failure);
}

// True when the player waited for one of them.
bool MMNetManager::endLost(const std::function<bool(const Request&)>& which) {
  // The numbers are gathered first, since the callbacks run by end() may change requests_ during
  // the loop.
  std::vector<uint32_t> numbers;
  bool tracked = false;
  for (auto& [number, request] : requests_) {
    if (which(request)) {
      numbers.push_back(number);
      tracked = tracked || (request.isTracked() && !request.options.isLogin);
    }
  }
  for (uint32_t number : numbers) end(number, nullptr, {0, true});
  return tracked;
}

void MMNetManager::forget(EventTarget* owner) {
  // What was never sent can simply go. A sent request stays as forgotten, so its answer is still
  // matched, but no callback of the vanished owner runs and nobody waits for it.
  std::erase_if(requests_, [&](auto& entry) { return entry.second.owner == owner && !entry.second.sent; });
  for (auto& [number, request] : requests_)
    if (request.owner == owner) request.forgotten = true;
}

// --- waiting

void MMNetManager::tick(float seconds) {
  for (auto& [number, request] : requests_)
    if (request.sent) request.waited += seconds;
  // The link is dead, whatever the device says. So it is after a long sleep.
  if (state_ == LinkState::Playing && engine().clock().millis() - lastReceived_ > kStaleAfter) lose(SERVER_GAME);
  if (std::any_of(requests_.begin(), requests_.end(), [](auto& entry) { return entry.second.isOverdue(); }))
    onNoReply();
  updateWait();
}

void MMNetManager::onNoReply() {
  if (closeAlert_) return;
  if (g_gameManager->isBattleScene) {
    // Overdue requests are left alone in a battle until they have waited 30 seconds; then they end
    // without an alert.
    if (endLost([](auto& request) { return request.isOverdue() && request.waited >= kBattlePatience; }))
      qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
    return;
  }
  auto giveUp = [this] {
    // Cleared first: ending the requests calls updateWait(), which would otherwise close the alert
    // a second time.
    closeAlert_ = nullptr;
    if (state_ == LinkState::LoggingIn) tries_ = MAX_TIMES_RECONNECT;  // the player has given it up
    endLost([](auto& request) { return request.isOverdue(); });
    // The fourth time without a login in between, the line itself is given up.
    if (++failCnt_ >= kFailuresUntilRelogin) return lose(SERVER_GAME);
    if (state_ != LinkState::Playing) return;
    // If nothing at all came in that time, asking for the record would hang as well, so only a
    // mark is left, for the next message or the next tracked request. If other messages did come,
    // the record is asked for at once.
    bool silent = engine().clock().millis() - lastReceived_ > int64_t(1000 * (SEND_TIP_DELAY + SEND_ALERT_DELAY));
    if (silent) connections_.at(SERVER_GAME)->inDoubt = true;
    else qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
  };
  if (!display.alert || givenUp_) return giveUp();
  closeAlert_ = display.alert(getTxt("c00160"), giveUp);
}

// One layer for all that the player waits for: nothing but touches held back at first, then a text.
void MMNetManager::updateWait() {
  bool overdue = false, waiting = false;
  std::string text;
  for (auto& [number, request] : requests_) {
    if (!request.isTracked()) continue;
    overdue = overdue || request.isOverdue();
    // An overdue request no longer counts as waiting; the alert stands for it.
    waiting = waiting || !request.isOverdue();
    // A request held back for the login decides the text, whatever the others would show.
    if (!request.sent) text = "c00233";
    else if (text.empty() && request.waited >= SEND_TIP_DELAY) text = "c00159";
  }
  // The late reply came after all.
  if (!overdue && closeAlert_) std::exchange(closeAlert_, nullptr)();
  // The first try of a login adds no layer of its own; from the first failure on, it shows even
  // without a request.
  if (state_ == LinkState::Connecting && tries_ > 0) {
    waiting = true;
    text = "c00233";
  }
  if (closeAlert_ || givenUp_) waiting = false;
  if (!waiting) text.clear();
  // This runs on every tick and after many changes, so the display is called only when something
  // differs.
  if (waiting == isWaiting_ && text == waitText_) return;
  isWaiting_ = waiting;
  waitText_ = text;
  if (waiting && display.showWait) display.showWait(text.empty() ? "" : getTxt(text));
  if (!waiting && display.hideWait) display.hideWait();
}

}  // namespace zaro
