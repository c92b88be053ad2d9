/*
 * Carries numbered raw messages over several lines and fetches files. Bytes from a socket go into
 * the line's FrameReader; each whole frame is passed to the dispatcher's handler for its number
 * and then to the hook. Sending takes the opposite way, through the first line that stands.
 * Downloads are kept by address, so that several askers share one request.
 */
#include "net/message_line.h"

#include "base/log.h"
#include "base/wire.h"
#include "engine/engine.h"
#include "engine/http.h"

namespace zaro {

// --- who hears what

void MessageDispatcher::bindMsg(int id, Handler handler) {
  if (!handler) return logError("[MessageDispatcher:bindMsg] param is invalid!");
  msgMap_[id] = std::move(handler);
}

// The connect handler goes too, so it has to be set again along with the messages.
void MessageDispatcher::clearMsg() {
  msgMap_.clear();
  connect_ = {};
}

void MessageDispatcher::onNetMessage(int id, const std::string& bytes) const {
  trace("[QX] message %d, %zu bytes", id, bytes.size());
  auto found = msgMap_.find(id);
  if (found == msgMap_.end()) return;
  Handler handler = found->second;  // it may bind another
  handler(id, bytes);
}

void MessageDispatcher::onConnect(ConnectState state, int index) const {
  // A copy is called, so the handler may replace or clear connect_ while it runs.
  if (auto handler = connect_) handler(state, index);
}

// --- the lines

struct NetManager::Line {
  std::unique_ptr<Socket> socket;
  FrameReader reader;
  // True from the Connected event until another event or a damaged stream; sending and reading
  // both depend on it.
  bool stands = false;
};

NetManager::NetManager(MessageDispatcher& dispatcher) : dispatcher_(dispatcher) {}
NetManager::~NetManager() = default;

bool NetManager::isConnected(int index) const {
  auto found = lines_.find(index);
  return found != lines_.end() && found->second->stands;
}

void NetManager::connectToServer(int index, const std::string& ip, int port) {
  if (isConnected(index)) return;
  // A line that no longer stands is replaced whole, so half a frame left in its old reader can't
  // mix with the new stream.
  auto& line = lines_[index] = std::make_unique<Line>();
  line->socket = std::make_unique<Socket>(
      ip, port, tls,
      Socket::Handlers{.event = [this, index](Socket::Event event, const std::string&) { onEvent(index, event); },
                       .received = [this, index](std::string bytes) { receive(index, std::move(bytes)); }});
}

void NetManager::removeConnect(int index) { lines_.erase(index); }

void NetManager::onEvent(int index, Socket::Event event) {
  lines_[index]->stands = event == Socket::Event::Connected;
  dispatcher_.onConnect(event == Socket::Event::Connected ? ConnectState::Connected
                        : event == Socket::Event::Failed  ? ConnectState::Failed
                                                          : ConnectState::Broken,
                        index);
}

void NetManager::receive(int index, std::string bytes) {
  lines_[index]->reader.add(bytes);
  // A handler may end the line.
  while (isConnected(index)) {
    auto frame = lines_[index]->reader.next();
    // No whole frame is left; the reader keeps the rest until more bytes come.
    if (!frame) break;
    int id = messageNumber(frame->service, frame->command);
    dispatcher_.onNetMessage(id, frame->body);
    if (auto hook = hook_) hook(false, id, frame->body);
  }
  // A handler may have removed the line, so it is looked up again before its reader is asked. A
  // broken reader stops the line from standing but leaves it in lines_.
  if (!isConnected(index) || !lines_[index]->reader.broken()) return;
  lines_[index]->stands = false;
  dispatcher_.onConnect(ConnectState::Exception, index);
}

void NetManager::sendMsg(int id, const std::string& bytes) {
  for (auto& [index, line] : lines_) {
    if (!line->stands) continue;
    // The number is split as messageNumber() joined it: 329701 gives service 5 in the upper 16
    // bits and command 2021 in the lower ones.
    line->socket->send(encodeFrame({.service = uint16_t(id >> 16), .command = uint16_t(id), .body = bytes}));
    if (auto hook = hook_) hook(true, id, bytes);
    return;
  }
}

// --- downloads

DownloadManager::~DownloadManager() {
  // The completion callbacks hold this, so requests still under way must not outlive it.
  for (auto& [url, task] : downloadTask_) engine().http().cancel(task.request);
}

void DownloadManager::addDownloadTask(const std::string& url, const std::string& path, Done done) {
  if (url.empty() || path.empty()) return;
  auto [entry, isNew] = downloadTask_.try_emplace(url);
  if (done) entry->second.waiting.push_back(std::move(done));
  if (!isNew) return;
  entry->second.request =
      engine().http().send({.url = url, .file = path, .done = [this, url](const HttpResult& result) {
                              // The entry is taken out before the callbacks run, so one of them
                              // may ask for the same address again and start a new download.
                              auto task = downloadTask_.extract(url);
                              for (auto& waiting : task.mapped().waiting) waiting(url, result.isGood());
                            }});
}

}  // namespace zaro
