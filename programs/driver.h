// Plays the client step by step, as docs/playing-by-script.md tells: for `drive` and for tests.
#pragma once
#include <cstdint>
#include <string>

#include "engine/engine.h"

namespace zaro {

namespace server {
class GameServer;
}

class Driver {
 public:
  // `server` may be null: then no step can stop or delay it.
  Driver(Engine& engine, server::GameServer* server) : engine_(engine), server_(server) {}

  // Throws when the game ends by itself (or by Ctrl-C), for scripts that can't go on without it.
  bool endsWithGame = false;

  // One frame, after all that is on its way has arrived: no time passes while the game waits for something outside it,
  // unless the script made it wait.
  void frame(float seconds = 1 / 30.f);
  void settle();  // takes in what is on its way; no time passes
  void run(float seconds);
  void tap(Vec2 point) { press(point, 0); }
  void drag(Vec2 from, Vec2 by);
  // Empty when all went well, else what went wrong.
  std::string step(const std::string& line);

 private:
  bool isUnderWay();
  bool find(const std::string& name, Vec2& point);
  void press(Vec2 point, float seconds);
  void passTo(int hour, int minute);
  void measure(const std::string& name, float seconds);

  Engine& engine_;
  server::GameServer* server_;
  int64_t serverTime_ = 0;  // at the last frame; the server lives by the game's time
};

}  // namespace zaro
