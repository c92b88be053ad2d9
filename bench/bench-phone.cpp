// What a player with an old phone would notice: stops when screens open, memory, draw calls, the start, the battery,
// the download.
//
// Times are the game thread's own: what it computes, without the GL driver (which draws in software here) and without
// its waits. So other programs on the machine hardly disturb them.
#include <GLES2/gl2.h>
#include <SDL2/SDL.h>
#include <dlfcn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>
#include <unordered_map>

#include "base/line_end.h"
#include "base/text.h"
#include "engine/renderer.h"
#include "engine/scheduler.h"
#include "net/net_manager.h"
#include "programs/arguments.h"
#include "programs/local_game.h"
#include "programs/open_examples.h"
#include "programs/scratch_folder.h"
#include "services/game_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/mm_alert.h"

using namespace zaro;
namespace fs = std::filesystem;
using Steady = std::chrono::steady_clock;

constexpr char kHelp[] = R"(bench-phone [--all] [start] [screens] [memory] [idle] [package]
Measures what a player with an old phone would notice, or only those parts, and prints one figure a line: name value
unit. With --all every screen has its own.
)";

// --- the driver's share: every call into GL goes through here

static double threadTime() {  // milliseconds
  // CPU time of the calling thread only: neither sleep nor the work of other threads adds to it.
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

// Milliseconds spent inside wrapped GL calls since the program began. It only grows and has no
// lock, so GL calls and measurements belong on one thread.
static double driverTime = 0;
static std::unordered_map<unsigned, double> textureSizes;  // bytes, by name
// The name bound last, to which glTexImage2D books its bytes.
static unsigned boundTexture = 0;

// Adds the time from its construction to the end of the scope, also when the scope ends by
// returning a value. Two of them must not nest, or the inner time would count twice.
struct InDriver {
  double start = threadTime();
  ~InDriver() { driverTime += threadTime() - start; }
};

// Only the difference of two readings means something: if the thread computed 12 ms between them
// and 5 ms of that were the driver's, the difference is 7.
static double ownTime() { return threadTime() - driverTime; }

// Defines a function with the name of a GL function. The dynamic linker finds the program's own
// definition before the library's, and RTLD_NEXT then gives the library's, looked up once. It
// needs extern "C", or the names would not match. The lookup stands before the guard, so it is not
// booked as driver time.
#define DRIVER_CALL(result, name, parameters, arguments)                                \
  extern "C" result name parameters {                                                   \
    static auto real = reinterpret_cast<result(*) parameters>(dlsym(RTLD_NEXT, #name)); \
    InDriver counted;                                                                   \
    return real arguments;                                                              \
  }

// A GL call that is neither wrapped nor replaced here counts as the game's own time.
DRIVER_CALL(void, glBufferData, (GLenum a, GLsizeiptr b, const void* c, GLenum d), (a, b, c, d))
DRIVER_CALL(void, glBufferSubData, (GLenum a, GLintptr b, GLsizeiptr c, const void* d), (a, b, c, d))
DRIVER_CALL(void, glCompileShader, (GLuint a), (a))
DRIVER_CALL(void, glFinish, (), ())
DRIVER_CALL(void, glLinkProgram, (GLuint a), (a))
DRIVER_CALL(void, glReadPixels, (GLint a, GLint b, GLsizei c, GLsizei d, GLenum e, GLenum f, void* g),
            (a, b, c, d, e, f, g))
DRIVER_CALL(void, glTexSubImage2D,
            (GLenum a, GLint b, GLint c, GLint d, GLsizei e, GLsizei f, GLenum g, GLenum h, const void* i),
            (a, b, c, d, e, f, g, h, i))

// Nobody looks at what is drawn, and it would take most of the time here.
extern "C" void glClear(GLbitfield) {}
// The draw call figures are unaffected by this stub: they are read from renderer().drawCalls().
extern "C" void glDrawElements(GLenum, GLsizei, GLenum, const void*) {}
// Without a swap nothing waits for a display, so frame() below has to keep the pace itself.
extern "C" void SDL_GL_SwapWindow(SDL_Window*) {}

// Passes the call on after noting the name; its time is not taken off the game's.
extern "C" void glBindTexture(GLenum target, GLuint name) {
  static auto real = reinterpret_cast<decltype(&glBindTexture)>(dlsym(RTLD_NEXT, "glBindTexture"));
  boundTexture = name;
  real(target, name);
}

// Books four bytes a pixel whatever the format, so 1024 x 1024 counts as 4.19 MB. A later call for
// the same texture replaces its figure instead of adding to it. The cast to double comes first, so
// the product cannot overflow an int.
extern "C" void glTexImage2D(GLenum target, GLint level, GLint form, GLsizei width, GLsizei height, GLint border,
                             GLenum format, GLenum type, const void* pixels) {
  static auto real = reinterpret_cast<decltype(&glTexImage2D)>(dlsym(RTLD_NEXT, "glTexImage2D"));
  InDriver counted;
  textureSizes[boundTexture] = double(width) * height * 4;
  real(target, level, form, width, height, border, format, type, pixels);
}

// Forgets the sizes, so that the sum holds only living textures. Names without an entry do no harm
// to erase().
extern "C" void glDeleteTextures(GLsizei count, const GLuint* names) {
  static auto real = reinterpret_cast<decltype(&glDeleteTextures)>(dlsym(RTLD_NEXT, "glDeleteTextures"));
  InDriver counted;
  for (int i = 0; i < count; ++i) textureSizes.erase(names[i]);
  real(count, names);
}

static double textureMegabytes() {
  double bytes = 0;
  for (auto& [name, size] : textureSizes) bytes += size;
  return bytes / 1e6;
}

// --- frames

static bool tellAll = false;

// Fractions below 100 get two decimals, other values none: 3.14159 prints as 3.14, 7 as 7 and
// 250.6 as 251. The flush matters because measureStart prints from a forked process that leaves by
// _exit, which would drop buffered text.
static void print(const std::string& name, double value, const char* unit) {
  std::printf("%s %.*f %s\n", name.c_str(), value < 100 && value != std::floor(value) ? 2 : 0, value, unit);
  std::fflush(stdout);
}

// One frame with its picture, at the pace of a display: other threads have their 33 ms, but no more.
static double frame(Engine& engine, const std::function<void()>& first = {}) {
  // The deadline is set before the work, so a frame that took 20 ms leaves about 13 for the
  // others.
  auto next = Steady::now() + std::chrono::milliseconds(33);
  double start = ownTime();
  // Runs inside the measured span, so what opens a screen is charged to the frame that opens it.
  if (first) first();
  engine.frame(1 / 30.f);
  // Taken before the wait below, whose polling therefore does not count.
  double own = ownTime() - start;
  // True while background work, files or answers of the server are outstanding. The socket manager
  // may not exist yet during the start.
  auto waits = [&] {
    return engine.isWorking() || !hasAllArrived() || (g_socketManager && g_socketManager->openRequests());
  };
  while (waits() && Steady::now() < next) std::this_thread::sleep_for(std::chrono::microseconds(200));
  return own;
}

static void frames(Engine& engine, int count) {
  while (count-- > 0) frame(engine);
}

// Brings the game to a known state between two measurements: first the alert goes, then the
// screens and popups, then the main scene opens and gets 20 frames to settle. The limit of 20
// closings keeps a screen that refuses to close from hanging the run.
static void backToTheCity(LocalGame& game) {
  if (MMAlert* alert = MMAlert::current()) alert->clear();
  for (int i = 0; i < 20 && (g_RPGGame->getFirstUI() || g_RPGGame->popui()); ++i) g_systemEventManager->closeUI();
  g_systemEventManager->openScene(SCENE_MAIN);
  frames(*game.engine, 20);
}

// Pairs a name with what opens it, once for each function number and once for each screen name, so
// a screen that has both can appear twice. The closures copy number and name, because they run
// long after these loops.
static std::vector<std::pair<std::string, std::function<void()>>> everyScreen() {
  std::vector<std::pair<std::string, std::function<void()>>> all;
  for (int function : g_features->functions())
    all.emplace_back(toText(function), [=] { g_functionType->openUIByIdNotCheck(function); });
  for (auto& name : g_features->screenNames())
    all.emplace_back(name, [name] { g_systemEventManager->openUI(name, openExample(name)); });
  return all;
}

// --- parts

// From nothing into the city, on a device that has been there before; the server runs in a process of its own.
static void measureStart(const std::string& home) {
  // Through this pipe the server process tells its two ports. The read below blocks until they are
  // there, so no client starts before the server has them.
  int ready[2];
  if (pipe(ready) != 0) return;
  pid_t there = fork();
  // The child never leaves this block: it serves until the SIGKILL at the end, and so cannot run
  // on into the rest of the program.
  if (there == 0) {
    server::GameServer server({.folder = home + "/start-server"});
    int ports[] = {server.directoryPort(), server.httpPort()};
    if (write(ready[1], ports, sizeof ports) != sizeof ports) _exit(1);
    for (;;) pause();
  }
  int ports[2] = {};
  bool good = read(ready[0], ports, sizeof ports) == sizeof ports;
  // The first turn only fills the client's folder, and the second one is measured. Each has a
  // process of its own, so nothing but the files carries over. If the first fails, there is no
  // second.
  for (int turn = 0; good && turn < 2; ++turn) {
    pid_t client = fork();
    if (client != 0) {
      int status = 0;
      waitpid(client, &status, 0);
      good = status == 0;
      continue;
    }
    AppSettings settings;
    settings.directoryPort = ports[0];
    settings.patchUrl = format("http://127.0.0.1:%d/", ports[1]);
    settings.certificate = home + "/start-server/server-cert.pem";
    settings.player = "mid";
    LocalGame game(home + "/start", {.now = double(std::time(nullptr))}, false);
    // Bytes this process has caused to be written to storage, or 0 if the kernel does not tell.
    // The server's writes are not among them, as it is another process.
    auto written = [] {
      std::ifstream io("/proc/self/io");
      std::string word;
      double bytes = 0;
      while (io >> word)
        if (word == "write_bytes:") io >> bytes;
      return bytes;
    };
    double before = written(), toCity = 0, worst = 0;
    int city = 0;  // frames that it has been there
    // Gives up after 3000 frames, about 100 seconds at full pace. Once the city is there, the loop
    // goes on until it has been seen in 30 frames, so that a late stutter still counts as the
    // worst.
    for (int i = 0; i < 3000 && city < 30; ++i) {
      double own = frame(
          *game.engine, i ? std::function<void()>() : [&] { game.start(settings); });
      if (tellAll && turn && own > 5) print(format("start_frame_%d", i), own, "ms");
      worst = std::max(worst, own);
      // Comes before city is raised, so the frame in which the city appears still belongs to the
      // way there.
      if (!city) toCity += own;
      city += g_RPGGame != nullptr;
    }
    if (turn && city) {
      print("start_to_city", toCity, "ms");
      print("start_worst_frame", worst, "ms");
      print("start_written", (written() - before) / 1e6, "MB");
    }
    // Not a return: this process is a copy of its parent, and must neither go on with the other
    // parts nor destroy the parent's scratch folder object. The exit status decides about the next
    // turn.
    _exit(city ? 0 : 1);
  }
  kill(there, SIGKILL);
  waitpid(there, nullptr, 0);
  if (!good) std::fprintf(stderr, "bench-phone: no way into the city\n");
}

// Opens each screen from the city and keeps the longest of its first 30 frames. Returns the most
// megabytes of textures seen with a screen open, read before the way back can free any.
static double openings(LocalGame& game) {
  std::vector<std::pair<double, std::string>> longest;
  double textures = 0;
  for (auto& [name, open] : everyScreen()) {
    double worst = 0;
    for (int i = 0; i < 30; ++i) worst = std::max(worst, frame(*game.engine, i ? std::function<void()>() : open));
    BaseUI* screen = g_RPGGame->getFirstUI();
    // The time stands first in the pair, so that sorting goes by it. Some functions may leave no
    // screen on top, and then the name stands alone.
    longest.emplace_back(worst, name + (screen ? " " + screen->modelName : ""));
    textures = std::max(textures, textureMegabytes());
    backToTheCity(game);
  }
  std::sort(longest.begin(), longest.end());
  if (tellAll)
    for (auto& [worst, name] : longest) print("open_" + replaceAll(name, " ", "_"), worst, "ms");
  // Sorted upwards, so of 200 openings these are numbers 100 and 180, counted from 0, and the
  // last. There must be at least one.
  print("first_open_median", longest[longest.size() / 2].first, "ms");
  print("first_open_p90", longest[longest.size() * 9 / 10].first, "ms");
  print("first_open_worst", longest.back().first, "ms");
  return textures;
}

// Draw calls of lists, which must not grow with what was shown before.
static void countCalls(LocalGame& game, double& city, double& list) {
  city = std::max(city, double(game.engine->renderer().drawCalls()));
  for (const char* name :
       {"RoleListUI", "BagUI", "sociaty.SociatyList", "StoreUI", "LevelLine", "ArenaLine", "TaskUI", "RoleUI"}) {
    g_systemEventManager->openUI(name, openExample(name));
    frames(*game.engine, 40);
    int calls = game.engine->renderer().drawCalls();
    if (tellAll) print(format("draw_calls_%s", name), calls, "calls");
    list = std::max(list, double(calls));
    backToTheCity(game);
  }
}

// Fights of the campaign, one stage after another. Gives the most draw calls of a frame.
static double fight(LocalGame& game, const std::vector<int>& stages, size_t& next, int count) {
  // Fights until count battles were entered, but tries no more than three times as often, for
  // stages that do not open. The caller keeps next, so a second call goes on with the following
  // stages, and the list starts over at its end. It must not be empty.
  double most = 0;
  for (int fought = 0, tries = 0; fought < count && tries < 3 * count; ++tries) {
    g_systemEventManager->openUI(UI_LEVEL_DES, LevelDesOpen{.dstLevel = stages[next++ % stages.size()]});
    for (const char* step : {"run 1", "tap btn_enter", "run 1", "tap btn_one", "run 0.5", "tap btn_fight"})
      if (std::string why = game.driver->step(step); !why.empty() && tellAll) std::fprintf(stderr, "%s\n", why.c_str());
    // Allows 90 frames for the battle to appear; if it does not, the try is not counted as a
    // fight.
    for (int i = 0; i < 90 && g_RPGGame->sceneName() != SCENE_BATTLE; ++i) game.driver->frame();
    if (g_RPGGame->sceneName() == SCENE_BATTLE) ++fought;
    for (int i = 0; i < 30 * 90 && g_RPGGame->sceneName() == SCENE_BATTLE; ++i) {
      // The first two fights are watched in full. From the third on only every 15th frame is paced
      // and counted, so a fight of 2700 frames, the limit, gives 180 samples.
      if (fought > 2 && i % 15) {  // most of it unseen, for speed
        game.driver->frame();
        continue;
      }
      frame(*game.engine);
      most = std::max(most, double(game.engine->renderer().drawCalls()));
    }
    backToTheCity(game);
  }
  return most;
}

// Plays both parts in one login, in an order that matters: the lists are counted before and after
// the screens were opened, so that leftovers of those screens show. Without fights it ends after
// the screens.
static void measurePlay(const std::string& home, bool screens, bool fights) {
  LocalGame game(home + "/play", {});
  if (!game.login("max")) {
    std::fprintf(stderr, "bench-phone: no login\n");
    return;
  }
  frames(*game.engine, 30);
  print("textures_city", textureMegabytes(), "MB");
  double city = 0, list = 0;
  if (fights) countCalls(game, city, list);
  if (screens) print("textures_open_most", openings(game), "MB");
  if (!fights) return;
  countCalls(game, city, list);
  print("draw_calls_city", city, "calls");
  print("draw_calls_list", list, "calls");
  RowList rows;
  // BETWEEN includes both ends, so these are chapters 1 to 6.
  g_SqlManager->getSqlRecords("stage_info", "select entry from stage_info where chapter between 1 and 6 and group0 > 0",
                              rows);
  std::vector<int> stages;
  for (auto& row : rows) stages.push_back(int(row.integer("entry")));
  size_t next = 0;
  print("draw_calls_fight", fight(game, stages, next, 30), "calls");
  frames(*game.engine, 60);
  print("textures_30_fights", textureMegabytes(), "MB");
  // Goes on with the next stages. Textures that stay behind after fights make the figure for 60
  // larger than the one for 30.
  fight(game, stages, next, 30);
  frames(*game.engine, 60);
  print("textures_60_fights", textureMegabytes(), "MB");
}

// The real loop in real time, for ten seconds after half a minute in which nobody touched anything.
static void measureIdle(const std::string& home) {
  LocalGame game(home + "/idle", {});
  if (!game.login("mid")) {
    std::fprintf(stderr, "bench-phone: no login\n");
    return;
  }
  game.driver->run(30);
  int drawn = 0;
  // Runs on the game's thread, like the reading of drawn below, so the counter needs no lock.
  Timer count = game.engine->scheduler().every(0, [&] { ++drawn; });
  // This thread only sleeps and posts; quit() itself is called from the engine's own queue. The
  // join comes after run() has returned, so the captured locals outlive the thread.
  std::thread end([&] {
    std::this_thread::sleep_for(std::chrono::seconds(10));
    game.engine->post([&] { game.engine->quit(); });
  });
  game.engine->run();
  end.join();
  // Ten seconds times six gives frames a minute: 50 drawn frames print as 300.
  print("idle_frames", drawn * 6, "frames");
}

// The resources and the stripped program, packed as a download would be.
static void measurePackage(const std::string& home) {
  std::string file = home + "/package.zip", program = home + "/zaro";
  // Expects the game beside this program, wherever it was started from. The resources below,
  // however, are looked for in the current folder.
  fs::path own = fs::read_symlink("/proc/self/exe").parent_path() / "zaro";
  // With -o, strip writes a copy and leaves the built program as it is.
  if (std::system(format("strip -o '%s' '%s'", program.c_str(), own.c_str()).c_str()) != 0) return;
  zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  auto add = [&](const std::string& name, const std::string& path) {
    // Only notes the path: libzip reads the files in zip_close, so the stripped copy must exist
    // until then. The two zeros mean from the start to the end of the file.
    zip_file_add(archive, name.c_str(), zip_source_file(archive, path.c_str(), 0, 0), ZIP_FL_ENC_UTF_8);
  };
  add("zaro", program);
  for (auto& entry : fs::recursive_directory_iterator("res")) {
    // Looks only at the file's own name, so a plain file inside a hidden folder is still packed.
    if (entry.is_regular_file() && !entry.path().filename().string().starts_with('.'))
      add(entry.path(), fs::absolute(entry.path()));
  }
  // The archive is written here, so its size can be asked only afterwards.
  if (zip_close(archive) != 0) return;
  print("package", double(fs::file_size(file)) / 1e6, "MB");
}

int main(int argc, char** argv) {
  const std::set<std::string> all = {"start", "screens", "memory", "idle", "package"};
  std::set<std::string> parts;
  // Collects the parts in a set, so their order and repetition do not matter; the calls below fix
  // the order.
  for (Arguments arguments(argc, argv, kHelp); !arguments.isOver();) {
    if (arguments.takes("--all")) tellAll = true;
    else if (std::string part = arguments.take(); all.contains(part)) parts.insert(part);
    else arguments.refuse("there is no part " + part);
  }
  // Naming no part means all of them, also when only --all was given.
  auto wanted = [&](const char* part) { return parts.empty() || parts.contains(part); };
  ScratchFolder home("bench-phone");
  if (wanted("start")) measureStart(home.path);  // first: it forks, and no thread runs yet
  // Two parts, one call: they share a login and a running game.
  if (wanted("screens") || wanted("memory")) measurePlay(home.path, wanted("screens"), wanted("memory"));
  if (wanted("idle")) measureIdle(home.path);
  if (wanted("package")) measurePackage(home.path);
}
