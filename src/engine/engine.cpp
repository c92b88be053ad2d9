/*
 * Brings up a window, an OpenGL ES 2 context and the subsystems, then drives them frame by frame.
 * run() decides when a frame is due and calls frame(), which takes input, posted calls, timers,
 * actions and drawing in that order. Other threads reach the game thread through the mailbox:
 * background() queues a job for the workers, and its result comes back by post() to run in
 * runPosted(). The destructor stops the workers before it takes apart what their jobs may use. The
 * running engine, its picture preparation and its pace are file-level variables, so the code
 * expects one engine at a time.
 */
#include "engine/engine.h"

#include <GLES2/gl2.h>
#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdarg>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "base/log.h"
#include "base/text.h"
#include "engine/audio.h"
#include "engine/clock.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/font.h"
#include "engine/http.h"
#include "engine/key_value_store.h"
#include "engine/mailbox.h"
#include "engine/pace.h"
#include "engine/platform.h"
#include "engine/preparing.h"
#include "engine/renderer.h"
#include "engine/scheduler.h"
#include "engine/scroll_view.h"
#include "engine/text_field.h"
#include "engine/texture.h"
#include "engine/touch.h"

namespace zaro {

// Set in the constructor before the subsystems are built, and cleared in the destructor just
// before the texture cache is freed. get() dereferences it unchecked, so code that may run outside
// that span has to ask exists() first.
static Engine* current = nullptr;
static std::unique_ptr<Preparing> preparing;

// How long a frame waits for its last pictures and letters: less than what is left of it on a slow phone.
static constexpr double kPatience = 0.012;

static struct Pace {
  // In the clock's milliseconds, so 20 seconds without input; the two intervals below are seconds
  // a frame.
  static constexpr int64_t kRestAfter = 20'000;
  static constexpr float kResting = 1 / 14.f, kUnseen = 1 / 5.f;
  bool mayRest = true;
  int64_t touched = 0;  // when the player last did something, by the clock
} pace;

// The Engine constructor resets the whole pace, so a call made before the engine exists is lost.
void setMayRest(bool may) { pace.mayRest = may; }

// Threads for work in the background.
struct Engine::Threads {
  std::mutex mutex;
  std::condition_variable wake;
  std::deque<std::function<void()>> work;
  std::vector<std::thread> workers;
  bool ending = false;

  // Each worker stays in this loop until the engine ends. The lock covers only the taking of a
  // job, so that other workers and background() can use the queue while the job runs.
  void run() {
    for (;;) {
      std::function<void()> job;
      {
        std::unique_lock lock(mutex);
        wake.wait(lock, [&] { return ending || !work.empty(); });
        // Checked before the queue: at the end, jobs that are still waiting are dropped, while one
        // that is already running finishes.
        if (ending) return;
        job = std::move(work.front());
        work.pop_front();
      }
      job();
    }
  }
};

Engine& Engine::get() { return *current; }
bool Engine::exists() { return current != nullptr; }

// ZARO_HOME wins over SDL's choice. SDL hands over ownership of its string, so it is copied before
// it is freed.
static std::string defaultFolder() {
  if (const char* folder = std::getenv("ZARO_HOME")) return folder;
  char* own = SDL_GetPrefPath("", "zaro");
  if (!own) throw std::runtime_error(std::string("no folder to write to: ") + SDL_GetError());
  std::string folder = own;
  SDL_free(own);
  return folder;
}

// What libraries would print where something is missing goes to the log: the game says it in its own words.
static void onAlsa(const char*, int, const char*, int, const char* format, va_list args) {
  trace("alsa: %s", formatList(format, args).c_str());
}
static void onWayland(const char* format, va_list args) {
  trace("wayland: %s", trim(formatList(format, args)).c_str());
}
static void hearLibraries() {
  // The last argument, 0, keeps a value that the environment already has.
  SDL_setenv("EGL_LOG_LEVEL", "fatal", 0);
  // Both libraries are looked up at run time, so the game starts without them; a missing library
  // or setter is passed over. The setter is cast to take exactly the listener's type, so a
  // listener's signature must match what its library calls.
  auto hear = [](const char* library, const char* setter, auto* listener) {
    void* loaded = SDL_LoadObject(library);
    void* set = loaded ? SDL_LoadFunction(loaded, setter) : nullptr;
    if (set) reinterpret_cast<void (*)(decltype(listener))>(set)(listener);
  };
  hear("libasound.so.2", "snd_lib_error_set_local", onAlsa);
  hear("libwayland-client.so.0", "wl_log_set_handler_client", onWayland);
}

// SDL falls back on drivers that show nothing, and on the machine's own screen when the display that was named is gone.
static bool openDisplay(bool offscreen) {
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    trace("no display: %s", SDL_GetError());
    return false;
  }
  std::string_view driver = SDL_GetCurrentVideoDriver();
  // Example: DISPLAY names a server that is gone and SDL ends up on KMSDRM. That is refused,
  // unless SDL_VIDEODRIVER is set. On a bare console neither display variable is set, and KMSDRM
  // is accepted.
  bool elsewhere = driver == "KMSDRM" && !std::getenv("SDL_VIDEODRIVER") &&
                   (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"));
  if (offscreen || !(elsewhere || driver == "offscreen" || driver == "dummy" || driver == "evdev")) return true;
  // A refused driver is shut down again, so that the next try initializes video afresh.
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  return false;
}

// Opens the window with a context for OpenGL ES 2. X11 has two ways to one, and not every machine offers both.
static SDL_Window* openWindow(const EngineOptions& options, void*& context) {
  std::string why;
  for (const char* throughEgl : {"1", "0"}) {
    // Has to come before video is initialized. That is why a failed try ends with
    // SDL_QuitSubSystem: the second round starts over with the other value.
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, throughEgl);
    if (!openDisplay(options.offscreen)) {
      // Only when no earlier round left a reason. Otherwise a display was there and OpenGL was the
      // trouble, and the error after the loop says so.
      if (why.empty()) throw NoDisplay("no display");
      break;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (auto color : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_STENCIL_SIZE})
      SDL_GL_SetAttribute(color, 8);
    SDL_Rect room{0, 0, options.windowWidth, options.windowHeight};
    if (!options.offscreen) SDL_GetDisplayUsableBounds(0, &room);
    // With several monitors a desktop may call most of the first one unusable.
    if (room.w < options.windowWidth / 2 || room.h < options.windowHeight / 2) SDL_GetDisplayBounds(0, &room);
    // The window shrinks to the room there is. With 1280x720 wanted, a usable area of 1280x680
    // gives a height of 680; a usable width of 500 is below half of 1280, so the full bounds of
    // the display count instead.
    SDL_Window* window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                          std::min(options.windowWidth, room.w), std::min(options.windowHeight, room.h),
                                          SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (context) return window;
    trace("no OpenGL ES 2 %s EGL: %s", *throughEgl == '1' ? "through" : "without", SDL_GetError());
    // The first failure is the one reported, even if the second try fails differently.
    if (why.empty()) why = SDL_GetError();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  throw std::runtime_error("no OpenGL ES 2: " + why);
}

// What a phone's system tells can't wait for the next frame: there may be none.
static int onSystemEvent(void* self, SDL_Event* event) {
  // SDL calls an event watch as the event is added, possibly on another thread than the game's.
  // What is done here directly must bear that.
  auto& engine = *static_cast<Engine*>(self);
  bool window = event->type == SDL_WINDOWEVENT;
  if (event->type == SDL_APP_DIDENTERBACKGROUND || (window && event->window.event == SDL_WINDOWEVENT_MINIMIZED))
    engine.platform().tell(AppEvent::Background);
  if (event->type == SDL_APP_WILLENTERFOREGROUND || (window && event->window.event == SDL_WINDOWEVENT_RESTORED))
    engine.platform().tell(AppEvent::Foreground);
  // Only posted, so that the removal happens on the game thread, in runPosted().
  if (event->type == SDL_APP_LOWMEMORY) engine.post(removeUnused);
  // SDL ignores what an event watch returns; the event still reaches pollInput().
  return 0;
}

Engine::Engine(EngineOptions options)
    : design_(options.design), mailbox_(std::make_shared<Mailbox>()), threads_(std::make_unique<Threads>()) {
  IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);  // its tables, before several threads read pictures
  if (options.offscreen) {                // whatever the user's desktop sets
    // Override priority beats environment variables. It must be set before openWindow() starts the
    // video driver.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
  } else {
    hearLibraries();
  }
  if (options.video) {
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that activates a window counts, too
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // it closes a screen of the game, not the game
    window_ = openWindow(options, context_);
    SDL_GL_SetSwapInterval(options.offscreen ? 0 : 1);
  }
  // From here on engine() works, but the subsystems further down are still null: a constructor
  // below may use only what was built above it.
  current = this;
  clock_ = std::make_unique<Clock>(options.virtualTime);
  if (options.now != 0) clock_->setNow(options.now);
  platform_ = std::make_unique<Platform>();
  files_ = std::make_unique<Files>(options.writableFolder.empty() ? defaultFolder() : options.writableFolder);
  files_->setSearchPaths(options.searchPaths);
  // On Android SDL_RWFromFile also finds files inside the app's package, which ordinary file calls
  // can't open.
  if (platform_->os == Os::Android)
    files_->openPackaged = [](const std::string& path) { return SDL_RWFromFile(path.c_str(), "rb"); };
  store_ = std::make_unique<KeyValueStore>(files_->writableFolder() + "settings.db");
  scheduler_ = std::make_unique<Scheduler>();
  // Forgets what an earlier engine in the same process left behind.
  pace = {};
  preparing = std::make_unique<Preparing>();
  textures_ = std::make_unique<TextureCache>();
  fonts_ = std::make_unique<Fonts>();
  if (options.video) renderer_ = std::make_unique<Renderer>();
  audio_ = std::make_unique<Audio>(options.sound);
  http_ = std::make_unique<HttpClient>();
  touches_ = std::make_unique<TouchDispatcher>();
  director_ = std::make_unique<Director>();
  // Started after the subsystems, so a job finds them complete. The event watch comes last for the
  // same reason: it uses the platform.
  for (int i = 0; i < 2; ++i) threads_->workers.emplace_back([this] { threads_->run(); });
  SDL_AddEventWatch(onSystemEvent, this);
}

Engine::~Engine() {
  SDL_DelEventWatch(onSystemEvent, this);
  // Hooks run while every subsystem still exists. Each is taken off the list before it is called,
  // so a hook may register another one, which then runs next.
  while (!exitHooks_.empty()) {
    auto hook = std::move(exitHooks_.back());
    exitHooks_.pop_back();
    hook();
  }
  http_.reset();
  {
    // Set under the mutex, or a worker that has just found nothing to do could miss the wake-up
    // and sleep for good, and join() would never return.
    std::lock_guard lock(threads_->mutex);
    threads_->ending = true;
  }
  threads_->wake.notify_all();
  // Waits for jobs that are running: they use this engine and may still post to the mailbox, which
  // is closed only afterwards.
  for (auto& worker : threads_->workers) worker.join();
  director_.reset();
  scheduler_->clear();
  mailbox_->close();
  // Needs no lock now that the workers are gone. What the dropped jobs captured is released here,
  // while the textures still exist.
  threads_->work.clear();
  preparing.reset();
  audio_.reset();
  renderer_.reset();
  fonts_.reset();
  textures_->clear();
  store_.reset();
  current = nullptr;
  textures_.reset();
  // The context goes after the renderer, fonts and textures, so that it is still there while they
  // are destroyed.
  if (context_) SDL_GL_DeleteContext(context_);
  if (window_) SDL_DestroyWindow(static_cast<SDL_Window*>(window_));
  SDL_Quit();
}

// --- the window

static Size drawableSize(void* window) {
  // Without a window the size stays 0 by 0, which the callers below take as the sign to fall back
  // on the design size.
  int width = 0, height = 0;
  if (window) SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(window), &width, &height);
  return {float(width), float(height)};
}

void Engine::setDesignSize(Size size) { design_ = size; }

// The smaller ratio lets the whole design fit. A design of 1280x720 in 1920x1200 pixels has the
// ratios 1.5 and 1.67, so the scale is 1.5; viewport() is then 1920x1080 at (0, 60), and
// windowSize() is 1280x800.
float Engine::pixelScale() const {
  Size pixels = drawableSize(window_);
  return pixels.width > 0 ? std::min(pixels.width / design_.width, pixels.height / design_.height) : 1;
}

Rect Engine::viewport() const {
  Size pixels = drawableSize(window_);
  if (pixels.width <= 0) return {0, 0, design_.width, design_.height};
  float scale = pixelScale(), width = design_.width * scale, height = design_.height * scale;
  return {std::floor((pixels.width - width) / 2), std::floor((pixels.height - height) / 2), width, height};
}

Size Engine::windowSize() const {
  Size pixels = drawableSize(window_);
  if (pixels.width <= 0) return design_;
  float scale = pixelScale();
  return {pixels.width / scale, pixels.height / scale};
}

Image Engine::screenshot() {
  Image image;
  if (!window_) return image;
  for (int turn = 0; turn < 2; ++turn) {  // labels that were never drawn ask for their letters at the first
    preparing->finish();
    renderer_->begin(design_, viewport());
    director_->draw(*renderer_);
    renderer_->end();
  }
  Size pixels = drawableSize(window_);
  image.width = int(pixels.width);
  image.height = int(pixels.height);
  size_t row = size_t(image.width) * 4;
  std::vector<uint8_t> upsideDown(row * image.height);
  // Read before any swap, after which the back buffer's content is undefined. Rows of four-byte
  // pixels already meet GL's default alignment, so they come without padding.
  glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.data());
  image.pixels.resize(upsideDown.size());
  // GL delivers the bottom row first: in a picture 720 high, row 0 is taken from row 719.
  for (int y = 0; y < image.height; ++y)
    std::copy_n(&upsideDown[size_t(image.height - 1 - y) * row], row, &image.pixels[size_t(y) * row]);
  // Makes the picture opaque, whatever alpha blending left in the frame buffer.
  for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
  return image;
}

// --- input

void Engine::pollInput() {
  SDL_Event event;
  Size pixels = drawableSize(window_);
  Rect view = viewport();
  float scale = pixelScale();
  // The design counts y from the bottom. In a 1920x1200 window with scale 1.5 and the viewport at
  // (0, 60), the point (0.5, 0.25) becomes x = 960 / 1.5 = 640 and y = (900 - 60) / 1.5 = 560.
  auto toDesign = [&](float x, float y) {  // parts of the window, from the top left
    return Vec2{(x * pixels.width - view.x) / scale, ((1 - y) * pixels.height - view.y) / scale};
  };
  // Mouse positions come in window units, which differ from pixels on dense displays, so they are
  // divided by the window's size first.
  auto mouse = [&](int x, int y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(static_cast<SDL_Window*>(window_), &width, &height);
    return toDesign(float(x) / float(width), float(y) / float(height));
  };
  // Only the start of a touch is filtered. Moves and ends go through from anywhere, so that a
  // touch dragged off the design still ends.
  auto touchDown = [&](int id, Vec2 point) {  // what lies beside the design hears nothing
    if (Rect{0, 0, design_.width, design_.height}.contains(point)) touches_->handle(id, TouchPhase::Began, point);
  };
  auto handle = [&] {
    // SDL's event numbers in this range cover keys, text, mouse, controllers and fingers; window
    // events lie below it and don't keep the game from resting.
    if (event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE) pace.touched = clock_->millis();
    switch (event.type) {
      case SDL_QUIT: quit(); break;
      case SDL_MOUSEBUTTONDOWN:
        // SDL also reports fingers as a mouse. Those copies are skipped, or a tap would count
        // twice. The real mouse acts as the touch with id -1.
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
          touchDown(-1, mouse(event.button.x, event.button.y));
        break;
      case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID && event.motion.state & SDL_BUTTON_LMASK)
          touches_->handle(-1, TouchPhase::Moved, mouse(event.motion.x, event.motion.y));
        break;
      case SDL_MOUSEBUTTONUP:
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
          touches_->handle(-1, TouchPhase::Ended, mouse(event.button.x, event.button.y));
        break;
      case SDL_FINGERDOWN: touchDown(int(event.tfinger.fingerId), toDesign(event.tfinger.x, event.tfinger.y)); break;
      case SDL_FINGERMOTION:
        touches_->handle(int(event.tfinger.fingerId), TouchPhase::Moved, toDesign(event.tfinger.x, event.tfinger.y));
        break;
      case SDL_FINGERUP:
        touches_->handle(int(event.tfinger.fingerId), TouchPhase::Ended, toDesign(event.tfinger.x, event.tfinger.y));
        break;
      case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        // Goes from the node under the pointer up through its parents until a scroll view takes
        // the turn, so an inner one that declines leaves it to an outer one.
        for (Node* node = touches_->nodeAt(mouse(x, y)); node; node = node->parent())
          if (auto* area = dynamic_cast<ScrollView*>(node); area && area->turnWheel(event.wheel.preciseY)) break;
        break;
      }
      case SDL_RENDER_DEVICE_RESET:  // the device had dropped all that GL knew
        context_ = SDL_GL_GetCurrentContext();
        preparing->restorePictures();
        preparing->restoreLetters();
        // Destroys the old renderer first; the assignment below alone would build the new one
        // while the old still existed.
        renderer_ = nullptr;
        renderer_ = std::make_unique<Renderer>();
        break;
      case SDL_TEXTINPUT: TextField::typeText(event.text.text); break;
      case SDL_TEXTEDITING: TextField::composeText(event.edit.text); break;
      case SDL_KEYDOWN:
        // A text field gets the key first. If it takes Escape, the director doesn't hear of it as
        // a back key.
        if (TextField::pressKey(event.key.keysym.sym, event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI))) break;
        if (event.key.keysym.sym == SDLK_AC_BACK || event.key.keysym.sym == SDLK_ESCAPE) director_->pressBackKey();
        if (event.key.keysym.sym == SDLK_MENU || event.key.keysym.sym == SDLK_F1) director_->pressMenuKey();
        break;
      default: break;
    }
  };
  while (window_ && SDL_PollEvent(&event)) guard(std::ref(handle));
}

// --- other threads

void Engine::post(std::function<void()> call) { mailbox_->post(std::move(call)); }
void Engine::beginWork() { mailbox_->beginWork(); }
void Engine::endWork() { mailbox_->endWork(); }
bool Engine::isWorking() const { return mailbox_->isWorking(); }

// Without onError nothing is caught. With it, only what derives from std::exception is; anything
// else still passes through.
void Engine::guard(const std::function<void()>& call) {
  if (!onError) return call();
  try {
    call();
  } catch (const std::exception& error) {
    onError(error);
  }
}

void Engine::runPosted() {
  // The mailbox is emptied once, before the loop, and each call is guarded by itself, so one that
  // throws doesn't cost the others their turn.
  for (auto& call : mailbox_->take()) guard(call);
}

void Engine::background(std::function<void()> work, std::function<void()> done) {
  // Counted before the job is queued, and ended only after `done` is posted. In the other order
  // isWorking() could be false while the result was not yet in the mailbox. No guard() surrounds
  // `work`, so it must not throw: that would end the program.
  beginWork();
  std::lock_guard lock(threads_->mutex);
  threads_->work.push_back([this, work = std::move(work), done = std::move(done)]() mutable {
    work();
    post(std::move(done));
    endWork();
  });
  threads_->wake.notify_one();
}

void Engine::pump() {
  runPosted();
  preparing->finish(0);
  director_->endFrame();
}

// --- frames

void Engine::frame(float seconds, bool draw) {
  // Only a virtual clock is moved by hand. It gets the unscaled seconds; the time scale below
  // applies to timers and actions alone.
  if (clock_->isVirtual()) clock_->advance(seconds);
  pollInput();
  runPosted();
  float scaled = seconds * scheduler_->timeScale();
  scheduler_->tick(scaled);
  ActionManager::get().tick(scaled);
  draw = draw && renderer_ && !platform_->isHidden;
  if (!platform_->isHidden) preparing->finish(draw ? kPatience : 0);  // phones forbid GL in the background
  if (draw) {
    renderer_->begin(design_, viewport());
    director_->draw(*renderer_);
    renderer_->end();
    // SDL notices here that the display has gone, and ends the game: Mesa would go on drawing for half a minute.
    if (platform_->os == Os::Linux) SDL_PumpEvents();
    // Measured around the swap alone, so that swapSeconds() tells the wait for the display without
    // the drawing.
    auto drawn = std::chrono::steady_clock::now();
    SDL_GL_SwapWindow(static_cast<SDL_Window*>(window_));
    swapSeconds_ = std::chrono::duration<double>(std::chrono::steady_clock::now() - drawn).count();
  }
  director_->endFrame();
}

void Engine::run() {
  using Steady = std::chrono::steady_clock;
  auto last = Steady::now(), next = last;
  while (!quit_) {
    bool rests = pace.mayRest && clock_->millis() - pace.touched > Pace::kRestAfter;
    float interval = platform_->isHidden ? Pace::kUnseen
                     : rests             ? std::max(frameInterval_, Pace::kResting)
                                         : frameInterval_;
    // Counted from when the last frame was due, not from when the thread woke: small delays must not add up.
    next += std::chrono::duration_cast<Steady::duration>(std::chrono::duration<float>(interval));
    // After a late frame the schedule restarts from now. If a frame was due at 133 ms and it is
    // already 180, it runs at once, with no burst of frames to catch up.
    next = std::max(next, Steady::now());
    std::this_thread::sleep_until(next);
    auto now = Steady::now();
    // From one waking to the next, so the game gets the time that really passed, not the interval
    // that was planned.
    float passed = std::chrono::duration<float>(now - last).count();
    last = now;
    frame(std::min(passed, 0.25f));  // a long stop (a debugger, a sleeping device) is no long frame
  }
}

}  // namespace zaro
