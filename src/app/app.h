// The client as one object: it makes the long-lived services in their order, starts the game, and takes all down again.
#pragma once
#include <memory>
#include <string>

namespace zaro {

struct AppSettings {
  std::string directoryHost = "127.0.0.1";
  int directoryPort = 8087;
  std::string patchUrl = "http://127.0.0.1:8086/";
  std::string certificate;  // of the game servers; empty: the system's list
  bool tls = true;
  std::string player;       // logs in by itself with this name; for scripted play
};

class App {
 public:
  explicit App(AppSettings settings);  // needs an Engine
  ~App();
  void start();

 private:
  struct Services;
  AppSettings settings_;
  std::unique_ptr<Services> services_;
};

}  // namespace zaro
