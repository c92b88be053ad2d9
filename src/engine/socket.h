// A stream to a server, over TLS or plain. Everything is reported on the game thread.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace zaro {

struct TlsSettings {
  bool enabled = true;
  std::string trustedCertificate;  // a PEM file; empty: the system's list
  std::string serverName;          // what the certificate must name; empty: the host
};

class Socket {
 public:
  enum class Event { Connected, Failed, Broken };
  struct Handlers {
    std::function<void(Event, const std::string& why)> event;
    std::function<void(std::string bytes)> received;
  };

  Socket(const std::string& host, int port, const TlsSettings& tls, Handlers handlers);
  ~Socket();  // closes; no handler runs any more
  Socket(const Socket&) = delete;

  void send(std::string bytes);

 private:
  struct Link;
  std::shared_ptr<Link> link_;
};

}  // namespace zaro
