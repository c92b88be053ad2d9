// Patches from an ordinary web server, with everything that breaks on the way.
#include <SDL2/SDL_rwops.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <zip.h>

#include <asio.hpp>
#include <filesystem>
#include <fstream>
#include <random>
#include <thread>

#include "base/digest.h"
#include "engine/button.h"
#include "engine/files.h"
#include "engine/find.h"
#include "services/config.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Downloads a patch from a real nginx and breaks the connection on the way, to see that the client
// goes on with the part it already has. publish() makes the archive, startServer() writes a
// configuration and waits for the port, and startFromPackage() points a new client at that port.
// The port stays the same over restarts, and the partial file in the cache folder links one
// attempt to the next. The server's log finally tells how the last request was answered.
constexpr int64_t kPatchSize = 6 << 20;

struct Line {
  const char* name;
  bool ranges, tls;
  bool isWhole;            // the archive is here already: the client was ended while it unpacked it
  const char* lastAnswer;  // to the patch's last request
};
// GoogleTest finds this by its name and prints it in messages; otherwise it would show the bytes
// of the struct.
void PrintTo(const Line& line, std::ostream* out) { *out << line.name; }

class UpdateTest : public GameTest, public testing::WithParamInterface<Line> {
 protected:
  ~UpdateTest() override { stopServer(); }

  std::string web() const { return home_ + "/server/http"; }

  void startServer(const std::string& rule = "") {
    // Port 0 lets the system choose a free one, which is released at the end of this block. It is
    // chosen once, because the client's settings name it and later servers must be found there.
    if (!port_) {
      asio::io_context context;
      asio::ip::tcp::acceptor free(context, {asio::ip::address_v4::loopback(), 0});
      port_ = free.local_endpoint().port();
    }
    const Line& line = GetParam();
    std::string folder = home_ + "/nginx";
    std::filesystem::create_directories(folder);
    std::ofstream conf(folder + "/conf");
    // Without daemon and master there is a single process, the one spawned here, so killing
    // process_ leaves no worker that goes on sending.
    conf << "daemon off; master_process off; pid pid; error_log error.log; events {}\n"
         << "http { log_format answers '$status $uri'; access_log answers.log answers;\n";
    // The built-in places for these folders may not be writable for an ordinary user, so they go
    // below the prefix.
    for (const char* kind : {"client_body", "proxy", "fastcgi", "uwsgi", "scgi"}) conf << kind << "_temp_path t;\n";
    conf << "server { listen 127.0.0.1:" << port_ << (line.tls ? " ssl" : "") << "; root " << web() << ";\n"
         << "ssl_certificate " << home_ << "/server/server-cert.pem; ssl_certificate_key " << home_
         << "/server/server-key.pem;\n"
         << (line.ranges ? "" : "max_ranges 0;\n") << rule << "} }\n";
    conf.close();
    std::string prefix = folder + "/", file = folder + "/conf";
    const char* arguments[] = {"nginx", "-p", prefix.c_str(), "-c", file.c_str(), "-e", "error.log", nullptr};
    const char* usual = "PATH=/usr/sbin:/usr/bin:/bin";
    const char* environment[] = {usual, nullptr};
    ASSERT_EQ(posix_spawn(&process_, "/usr/sbin/nginx", nullptr, nullptr, const_cast<char**>(arguments),
                          const_cast<char**>(environment)),
              0)
        << "no nginx: tools/install brings it";
    // Spawning returns before nginx listens. Up to 500 tries with 10 ms between them give it about
    // five seconds.
    for (int i = 0; i < 500; ++i) {
      asio::io_context context;
      asio::ip::tcp::socket socket(context);
      asio::error_code error;
      socket.connect({asio::ip::address_v4::loopback(), uint16_t(port_)}, error);
      if (!error) return;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    FAIL() << "nginx doesn't answer";
  }
  void stopServer() {
    // SIGKILL cuts open connections at once, where a gentle end might finish the download. waitpid
    // clears the process away, and the 0 makes a second call harmless.
    if (process_ > 0 && kill(process_, SIGKILL) == 0) waitpid(process_, nullptr, 0);
    process_ = 0;
  }

  std::string publish() {
    std::string file = web() + "/patch/1.8.15.4.zip", bytes(size_t(kPatchSize), '\0');
    // Random bytes hardly compress, so the archive stays near 6 MiB; the fixed seed gives the same
    // bytes in each run.
    std::mt19937 random(1);
    for (char& c : bytes) c = char(random());
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE, nullptr);
    zip_file_add(archive, "assets/more.bin", zip_source_buffer(archive, bytes.data(), bytes.size(), 0), 0);
    EXPECT_EQ(zip_close(archive), 0);
    server_->perform([&] { server_->web().publishPatches(); });
    return file;
  }

  // The settings come out of a package that is no folder, as a phone's.
  void startFromPackage() {
    std::string package = home_ + "/package/";
    std::filesystem::create_directories(package);
    std::filesystem::copy_file(server_->certificate(), package + "trusted.pem",
                               std::filesystem::copy_options::overwrite_existing);
    std::ofstream(package + "settings.json")
        << format(R"({"directory": "127.0.0.1:%d", "patches": "http%s://127.0.0.1:%d", "certificate": "trusted.pem"})",
                  server_->directoryPort(), GetParam().tls ? "s" : "", port_);
    // Turns res/settings.json into settings.json of the package folder by cutting the first four
    // characters. Other paths get a null pointer, as not packaged.
    engine_->files().openPackaged = [package](const std::string& path) {
      return path.starts_with("res/") ? SDL_RWFromFile((package + path.substr(4)).c_str(), "rb") : nullptr;
    };
    // The old app has to be gone before the new one is built; a single assignment would have both
    // alive for a moment.
    game_->app = nullptr;
    game_->app = std::make_unique<App>(packageSettings());
    game_->app->start();
  }

  int port_ = 0;
  pid_t process_ = 0;
};

TEST_P(UpdateTest, GoesOnWhereItBrokeOff) {
  std::string archive = publish();
  // The client names its partial file after the SHA-256 of the archive, so the name is known
  // before the download begins.
  std::string here = engine_->files().cacheFolder() + sha256OfFile(archive) + ".zip";
  // At 4 MiB a second the archive takes about one and a half seconds, enough to stop the server in
  // the middle.
  startServer("limit_rate 4m;");
  startFromPackage();
  step("wait 1.8.15.4");
  if (GetParam().isWhole) {
    // Moved, not copied: the server no longer has the archive, so the update can succeed only from
    // the cache. No request for it is logged, hence the empty lastAnswer.
    std::filesystem::rename(archive, here);
  } else {
    dynamic_cast<Button*>(findShown("btn_ok").front())->click();  // without a frame, which would wait for the end
    // At least 1 MiB of the 6 has to lie on the disk, so that there is something to go on from.
    auto isUnderWay = [&] { return std::filesystem::exists(here) && std::filesystem::file_size(here) >= 1 << 20; };
    for (int i = 0; i < 5000 && !isUnderWay(); ++i) {
      engine_->pump();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    stopServer();
    step("wait 文件下载失败");
    auto got = std::filesystem::file_size(here);
    EXPECT_LT(got, size_t(kPatchSize));
    for (std::string length : {"", "default_type text/html; ssi on; "}) {  // the answer tells it, or not
      startServer("location /patch/ { " + length + "return 200 '<html>a network that wants a login</html>'; }");
      step("tap btn_ok");
      step("wait 文件下载失败");
      // The page comes with status 200, like a good download. None of it may be added to the part
      // that is here, nor may it replace that part.
      EXPECT_EQ(std::filesystem::file_size(here), got);
      stopServer();
    }
    startServer();
  }
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_EQ(g_config.GAME_VERSION, "1.8.15.4");
  EXPECT_TRUE(engine_->files().exists("assets/more.bin"));
  EXPECT_FALSE(std::filesystem::exists(here));
  std::string last;
  std::ifstream answers(home_ + "/nginx/answers.log");
  // The log grows over the restarts, so the last match belongs to the final download. Its first
  // three characters are the status: 206 if the rest was sent, 200 if the server sent everything
  // again.
  for (std::string line; std::getline(answers, line);)
    if (line.ends_with(".zip")) last = line.substr(0, 3);
  EXPECT_EQ(last, GetParam().lastAnswer);
}

INSTANTIATE_TEST_SUITE_P(, UpdateTest,
                         testing::Values(Line{"WithRanges", true, false, false, "206"},
                                         Line{"WithoutRangesOverTls", false, true, false, "200"},
                                         Line{"WhileUnpacking", true, false, true, ""}),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace zaro
