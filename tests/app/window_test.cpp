// The game as a player at a desk has it: a window on a screen, a mouse and a keyboard.
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "app/app.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "model/role_data.h"
#include "programs/scratch_folder.h"
#include "server/game_server.h"
#include "shell/rpg_game.h"

namespace zaro {
namespace {

// A screen of its own (Xvfb), whose picture lies in a file.
class Screen {
 public:
  // With -displayfd Xvfb picks a free display itself and writes its number into the pipe, whose
  // end it inherits. Reading that number also waits until the screen is ready.
  explicit Screen(const std::string& folder) : folder_(folder) {
    int number[2];
    EXPECT_EQ(pipe(number), 0);
    std::string tell = std::to_string(number[1]);
    const char* arguments[] = {"Xvfb",   "-displayfd",   tell.c_str(), "-screen", "0",        "1280x720x24",
                               "-fbdir", folder.c_str(), "-nolisten",  "tcp",     "-noreset", nullptr};
    posix_spawn_file_actions_t quiet;
    posix_spawn_file_actions_init(&quiet);
    posix_spawn_file_actions_addopen(&quiet, 2, "/dev/null", O_WRONLY, 0);
    int failed = posix_spawnp(&process_, "Xvfb", &quiet, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&quiet);
    // Our copy of the writing end must be closed before the read. Otherwise a dead Xvfb would
    // leave the read hanging instead of ending it with 0.
    close(number[1]);
    char text[16] = "";
    EXPECT_TRUE(!failed && read(number[0], text, sizeof text - 1) > 0) << "no Xvfb: tools/install brings it";
    close(number[0]);
    // The number comes with a line break, so "5\n" becomes ":5". From here on programs started by
    // this process, like xdotool, find the screen too.
    setenv("DISPLAY", (":" + trim(text)).c_str(), 1);
  }
  ~Screen() {
    if (process_ > 0 && kill(process_, SIGTERM) == 0) waitpid(process_, nullptr, 0);
    unsetenv("DISPLAY");
  }
  size_t colors() const {
    std::ifstream file(folder_ + "/Xvfb_screen0", std::ios::binary);
    std::set<uint32_t> seen;
    // Reads the file in steps of four bytes, one pixel each. Its header is counted along and adds
    // a few values, which doesn't matter against a limit of 1000.
    for (uint32_t pixel; file.read(reinterpret_cast<char*>(&pixel), sizeof pixel);) seen.insert(pixel);
    return seen.size();
  }

 private:
  std::string folder_;
  pid_t process_ = 0;
};

class WindowTest : public testing::Test {
 protected:
  WindowTest() {
    std::filesystem::create_directories(home_.path + "/screen");
    // Either of them could lead SDL away from the X screen that DISPLAY names.
    for (const char* desktop : {"WAYLAND_DISPLAY", "SDL_VIDEODRIVER"}) unsetenv(desktop);
  }

  // Time passes quickly here, and not every frame is drawn.
  static void frame() {
    static int count = 0;
    // A frame moves the game on by 0.1 seconds but pauses for just 5 ms, and one in three is
    // drawn.
    engine().frame(0.1f, ++count % 3 == 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  static Node* await(const std::string& name) {
    // Measured on the real clock, not in game time, since the server and the X programs run at
    // their own pace.
    auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (std::chrono::steady_clock::now() < limit) {
      frame();
      if (auto nodes = findShown(name); !nodes.empty()) return nodes.front();
    }
    ADD_FAILURE() << "no " << name;
    return nullptr;
  }
  static void act(const std::string& input) { EXPECT_EQ(std::system(("xdotool " + input).c_str()), 0) << input; }
  static void click(const std::string& name) {
    Node* node = await(name);
    if (!node) return;
    Vec2 at = node->worldRect().center();
    Rect view = engine().viewport();
    float scale = engine().pixelScale();
    // The game counts y upwards and the screen downwards. With a viewport at 0, 0 of height 720
    // and a scale of 2, the centre (100, 50) is clicked at 200, 620.
    act(format("mousemove %d %d click 1", int(view.x + at.x * scale), int(view.y + view.height - at.y * scale)));
    // The click arrives through the X server, so a few frames must pass before the next input
    // relies on it.
    for (int i = 0; i < 5; ++i) frame();
  }

  ScratchFolder home_{"window"};
};

TEST_F(WindowTest, WhereNobodyWouldSeeItThereIsNoWindow) {
  setenv("DISPLAY", ":65000", 1);
  setenv("XDG_RUNTIME_DIR", home_.path.c_str(), 1);  // where a Wayland desktop would be found
  EXPECT_THROW(Engine({.sound = false, .writableFolder = home_.path + "/client"}), NoDisplay);
  // The environment is shared by the tests of this process, so the dead display must not stay in
  // it.
  unsetenv("DISPLAY");
  unsetenv("XDG_RUNTIME_DIR");
}

TEST_F(WindowTest, APlayerSignsInWithMouseAndKeyboard) {
  // The count belongs to the process and may hold errors of earlier tests.
  resetLoggedErrors();
  // Made before the engine, which needs DISPLAY to open its window, and destroyed after it.
  Screen screen(home_.path + "/screen");
  server::ServerOptions options;
  options.folder = home_.path + "/server";
  server::GameServer server(options);
  {
    // Engine and app live in an inner block, so errors while they shut down are still counted
    // below, and the server and the screen outlast them.
    Engine engine({.sound = false, .writableFolder = home_.path + "/client"});
    App app({.directoryPort = server.directoryPort(),
             .patchUrl = format("http://127.0.0.1:%d/", server.httpPort()),
             .certificate = server.certificate()});
    app.start();
    await("btn_account");
    for (int i = 0; i < 100 && screen.colors() <= 1000; ++i) frame();  // until its pictures are loaded and drawn
    EXPECT_GT(screen.colors(), 1000u) << "the login scene stands on the screen";
    // The field needs the keyboard's attention before anything is typed.
    click("account");
    act("type mid");
    click("btn_account");
    click("GameLoginBtn");
    await("mainBtnFuBen");
    EXPECT_TRUE(g_RPGGame);
    EXPECT_EQ(g_roleData->player.username, "mid");
  }
  EXPECT_EQ(loggedErrors(), 0);
}

}  // namespace
}  // namespace zaro
