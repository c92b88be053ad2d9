// The 2D layer as a whole: one window, one display tree, one game thread. Subsystems have headers of their own.
#pragma once
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace zaro {

class Audio;
class Clock;
class Director;
class Files;
class Fonts;
class HttpClient;
class KeyValueStore;
class Mailbox;
class Platform;
class Renderer;
class Scheduler;
class TextureCache;
class TouchDispatcher;
struct Image;

struct EngineOptions {
  std::string title = "Zaro";
  int windowWidth = 1280, windowHeight = 720;
  Size design{1280, 720};
  bool video = true;       // false: no window and no GL; pictures still have their sizes
  bool offscreen = false;  // a window that nobody sees
  bool sound = true;
  bool virtualTime = false;    // the clock moves by the frames that frame() is given, not by itself
  double now = 0;              // seconds since 1970 when it starts; 0: the device's time
  std::string writableFolder;  // default: the user's data folder for this game
  std::vector<std::string> searchPaths{"res/", "res/font/"};
};

// Where the window would be seen by nobody.
struct NoDisplay : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Engine {
 public:
  explicit Engine(EngineOptions options = {});
  ~Engine();
  static Engine& get();
  static bool exists();

  Audio& audio() { return *audio_; }
  Clock& clock() { return *clock_; }
  Director& director() { return *director_; }
  Files& files() { return *files_; }
  Fonts& fonts() { return *fonts_; }
  HttpClient& http() { return *http_; }
  KeyValueStore& store() { return *store_; }
  Platform& platform() { return *platform_; }
  Renderer& renderer() { return *renderer_; }
  Scheduler& scheduler() { return *scheduler_; }
  TextureCache& textures() { return *textures_; }
  TouchDispatcher& touches() { return *touches_; }

  bool hasVideo() const { return window_ != nullptr; }
  Size designSize() const { return design_; }
  void setDesignSize(Size size);  // shown whole in the middle of the window
  Size windowSize() const;        // the window in design units: at least the design size
  Rect viewport() const;          // where the design lies in the window, in pixels from the lower left
  float pixelScale() const;       // pixels a design unit

  // One frame: input, calls from other threads, timers, actions, updates, and the picture when it is wanted.
  void frame(float seconds, bool draw = true);
  void run();  // frames at the set interval until quit()
  void quit() { quit_ = true; }
  bool isQuitting() const { return quit_; }
  void setFrameInterval(float seconds) { frameInterval_ = seconds; }
  double swapSeconds() const { return swapSeconds_; }  // the last frame's wait for the display
  Image screenshot();                                  // what the display shows now

  // Runs `call` on the game thread with the next frame. May be called from any thread.
  void post(std::function<void()> call);
  // Runs `work` on another thread, then `done` on the game thread. `work` touches no game objects.
  void background(std::function<void()> work, std::function<void()> done);

  // Work under way outside the game thread (downloads, loads, requests): while there is some, scripted play lets no
  // time pass. May be called from any thread.
  void beginWork();
  void endWork();
  bool isWorking() const;
  const std::shared_ptr<Mailbox>& mailbox() const { return mailbox_; }
  // Handles what has come in without letting time pass.
  void pump();

  // What a callback throws ends here, and the frame goes on. Without it the exception ends the program.
  std::function<void(const std::exception&)> onError;
  void guard(const std::function<void()>& call);

  // Exit hooks run once, last first, when the engine goes.
  void atExit(std::function<void()> hook) { exitHooks_.push_back(std::move(hook)); }

 private:
  void pollInput();
  void runPosted();

  struct Threads;
  void* window_ = nullptr;
  void* context_ = nullptr;
  Size design_;
  bool quit_ = false;
  double swapSeconds_ = 0;
  float frameInterval_ = 1 / 30.f;
  std::vector<std::function<void()>> exitHooks_;
  std::shared_ptr<Mailbox> mailbox_;
  std::unique_ptr<Threads> threads_;
  std::unique_ptr<Clock> clock_;
  std::unique_ptr<Platform> platform_;
  std::unique_ptr<Files> files_;
  std::unique_ptr<KeyValueStore> store_;
  std::unique_ptr<Scheduler> scheduler_;
  std::unique_ptr<TextureCache> textures_;
  std::unique_ptr<Fonts> fonts_;
  std::unique_ptr<Renderer> renderer_;
  std::unique_ptr<Audio> audio_;
  std::unique_ptr<HttpClient> http_;
  std::unique_ptr<TouchDispatcher> touches_;
  std::unique_ptr<Director> director_;
};

inline Engine& engine() { return Engine::get(); }

}  // namespace zaro
