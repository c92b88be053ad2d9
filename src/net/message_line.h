// Plain lines to a server, for tools: numbered messages of raw bytes, with nothing of the login, the requests and the
// waiting that the game's own connection has (net_manager.h).
//
//   NetManager line(dispatcher);
//   dispatcher.bindMsg(messageNumber(5, 2021), [](int id, const std::string& bytes) { ... });
//   line.connectToServer(1, "127.0.0.1", 8088);
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/socket.h"

namespace zaro {

constexpr int messageNumber(int service, int command) { return service << 16 | command; }

enum class ConnectState { Connected, Failed, Broken, Exception };

class MessageDispatcher {
 public:
  using Handler = std::function<void(int id, const std::string& bytes)>;
  void bindMsg(int id, Handler handler);  // one an id; the last one counts
  void setConnectHandler(std::function<void(ConnectState state, int index)> handler) { connect_ = std::move(handler); }
  void clearMsg();

  void onNetMessage(int id, const std::string& bytes) const;
  void onConnect(ConnectState state, int index) const;

 private:
  std::map<int, Handler> msgMap_;
  std::function<void(ConnectState, int)> connect_;
};

class NetManager {
 public:
  explicit NetManager(MessageDispatcher& dispatcher);
  ~NetManager();

  TlsSettings tls;

  void connectToServer(int index, const std::string& ip, int port);  // nothing while that line stands
  void removeConnect(int index);
  bool isConnected(int index) const;
  void sendMsg(int id, const std::string& bytes);  // over the first line that stands

  // Sees every message that goes out or comes in.
  using Hook = std::function<void(bool sent, int id, const std::string& bytes)>;
  void hookNetEvent(Hook hook) { hook_ = std::move(hook); }

 private:
  struct Line;
  void receive(int index, std::string bytes);
  void onEvent(int index, Socket::Event event);

  MessageDispatcher& dispatcher_;
  std::map<int, std::unique_ptr<Line>> lines_;
  Hook hook_;
};

// Downloads into files. Who asks for an address that is on its way already waits with the others.
class DownloadManager {
 public:
  using Done = std::function<void(const std::string& url, bool good)>;
  void addDownloadTask(const std::string& url, const std::string& path, Done done = {});
  ~DownloadManager();

 private:
  struct Task {
    int request = 0;
    std::vector<Done> waiting;
  };
  std::map<std::string, Task> downloadTask_;
};

}  // namespace zaro
