#include "net/net_manager.h"

#include <algorithm>

#include "base/log.h"
#include "engine/engine.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"

namespace zaro {

MMNetManager* g_socketManager = nullptr;

struct MMNetManager::Connection {
  std::unique_ptr<Socket> socket;
  FrameReader reader;
  bool open = false;
};

struct MMNetManager::Request {
  std::string reply;  // the id that answers it
  EventTarget* owner;
  std::function<void(const Message&)> done;
  std::function<void(const RequestFailure&)> failed;
  RequestOptions options;
  bool forgotten = false;
};

MMNetManager::MMNetManager() {
  static const bool hooked = [] {
    EventTarget::addReleaseHook([](EventTarget* owner) {
      if (g_socketManager) g_socketManager->forget(owner);
    });
    return true;
  }();
  (void)hooked;
}

MMNetManager::~MMNetManager() {
  for (auto& request : requests_) (void)request, engine().endWork();
}

bool MMNetManager::isConnected(int index) const {
  auto found = connections_.find(index);
  return found != connections_.end() && found->second->open;
}

void MMNetManager::connectToServer(int index, const std::string& ip, int port) {
  if (isConnected(index)) return g_socketListener->onConnect(ConnectEvent::Connected, index);
  auto& connection = connections_[index] = std::make_unique<Connection>();
  newest_ = index;
  Socket::Handlers handlers;
  handlers.event = [this, index](Socket::Event event, const std::string& why) {
    auto found = connections_.find(index);
    if (found == connections_.end()) return;
    found->second->open = event == Socket::Event::Connected;
    if (event == Socket::Event::Connected) return g_socketListener->onConnect(ConnectEvent::Connected, index);
    trace("connection %d: %s", index, why.c_str());
    connections_.erase(found);
    failAll();
    g_socketListener->onConnect(event == Socket::Event::Failed ? ConnectEvent::Failed : ConnectEvent::Broken, index);
  };
  handlers.received = [this, index](std::string bytes) {
    auto found = connections_.find(index);
    if (found == connections_.end()) return;
    Connection* connection = found->second.get();
    connection->reader.add(bytes);
    while (auto frame = connection->reader.next()) {
      receive(index, *frame);
      if (connections_.find(index) == connections_.end()) return;
    }
    if (!connection->reader.broken()) return;
    logError("connection %d sent a damaged frame", index);
    removeConnect(index);
  };
  connection->socket = std::make_unique<Socket>(ip, port, tls, std::move(handlers));
}

void MMNetManager::removeConnect(int index) {
  if (connections_.erase(index)) failAll();
}

bool MMNetManager::sendMsg(const Message& message, RequestOptions options) {
  return send(message, nullptr, {}, {}, options);
}

bool MMNetManager::send(const Message& message, EventTarget* owner, std::function<void(const Message&)> done,
                        std::function<void(const RequestFailure&)> failed, RequestOptions options) {
  const std::string& id = messageId(message.GetDescriptor());
  if (id.empty()) {
    logError("%s has no message id", message.GetTypeName().c_str());
    if (failed) failed({0, true});
    return false;
  }
  auto connection = connections_.find(newest_);
  if (connection == connections_.end() || !connection->second->open) {
    trace("not connected: %s isn't sent", id.c_str());
    if (failed) failed({0, true});
    return false;
  }
  ServiceCommand to = splitMessageId(id);
  WireFrame frame{uint16_t(to.service), uint16_t(to.command), 0, district_, 0, message.SerializeAsString()};
  std::string reply = joinMessageId(to.service, to.command + 1);
  if (newMessage(reply)) {
    frame.request = ++lastNumber_;
    requests_[frame.request] = {reply, owner, std::move(done), std::move(failed), options};
    if (owner) owner->markListening();
    engine().beginWork();
    updateWait();
  }
  connection->second->socket->send(encodeFrame(frame));
  return true;
}

void MMNetManager::receive(int, const WireFrame& frame) {
  std::string id = joinMessageId(frame.service, frame.command);
  auto message = newMessage(id);
  if (!message) return logError("an unknown message came: %s", id.c_str());
  if (!message->ParseFromString(frame.body)) {
    logError("a damaged message came: %s", id.c_str());
    if (frame.request) end(frame.request, nullptr, {0, true});
    return;
  }
  bool shown = false;
  auto request = frame.request ? requests_.find(frame.request) : requests_.end();
  if (request != requests_.end()) {
    bool asked = request->second.done || request->second.failed;
    if (frame.status != 0 && asked && !request->second.options.ownErrors && display.floatText) {
      display.floatText(g_dataManager->getErrorMessage(frame.status).content);
      shown = true;
    }
    shown = shown || request->second.options.ownErrors;
    end(frame.request, frame.status == 0 ? message.get() : nullptr, {frame.status, false});
  }
  g_socketListener->onNetMessage(id, *message, frame.status, shown);
}

void MMNetManager::end(uint32_t number, const Message* reply, const RequestFailure& failure) {
  auto request = requests_.extract(number);
  if (request.empty()) return;
  engine().endWork();
  updateWait();
  if (request.mapped().forgotten) return;
  if (reply) {
    if (auto& done = request.mapped().done) done(*reply);
  } else if (auto& failed = request.mapped().failed) {
    failed(failure);
  }
}

void MMNetManager::forget(EventTarget* owner) {
  for (auto& [number, request] : requests_)
    if (request.owner == owner) request.forgotten = true;
}

void MMNetManager::failAll() {
  std::vector<uint32_t> numbers;
  for (auto& [number, request] : requests_) numbers.push_back(number);
  for (uint32_t number : numbers) end(number, nullptr, {0, true});
}

void MMNetManager::updateWait() {
  bool waiting = std::any_of(requests_.begin(), requests_.end(), [](auto& r) { return !r.second.options.noWait; });
  if (waiting && display.showWait) display.showWait("");
  if (!waiting && display.hideWait) display.hideWait();
}

}  // namespace zaro
