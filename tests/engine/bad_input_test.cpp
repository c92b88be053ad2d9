// What comes from outside damaged gets a clear line in the log and nothing worse.
#include <sys/resource.h>
#include <zip.h>

#include <csignal>
#include <filesystem>

#include "base/wire.h"
#include "engine/armature.h"
#include "engine/key_value_store.h"
#include "engine/label.h"
#include "engine/particles.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

// Hands damaged pictures, figures, particle files, archives and settings to the engine and looks
// at the return values, the errors logged and what is left on disk. errorsOf() runs one step and
// counts the errors logged during it, while archive() builds a zip whose entry names the test
// chooses. Settings are read back through a newly opened store, so that the values come from the
// file. The frame test at the end needs no engine and feeds its reader byte by byte.
class BadInputTest : public EngineTest {
 protected:
  // Each file holds its own name.
  std::string archive(const std::vector<std::string>& names) {
    int error = 0;
    zip_t* zip = zip_open(path("a.zip").c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    // libzip keeps a pointer to the bytes and reads them in zip_close(), so the loop must go by
    // reference: a copied name would be gone by then.
    for (auto& name : names)
      zip_file_add(zip, name.c_str(), zip_source_buffer(zip, name.data(), name.size(), 0), ZIP_FL_OVERWRITE);
    zip_close(zip);
    return path("a.zip");
  }
  int errorsOf(const std::function<void()>& act) {
    // The count starts at zero here, so errors from earlier steps don't mix in. Expectations
    // inside act still report, as they don't go through the log.
    resetLoggedErrors();
    setLogSink([](LogLevel, std::string_view) {});
    act();
    setLogSink({});
    return loggedErrors();
  }
};

TEST_F(BadInputTest, DamagedFilesShowNothing) {
  put("broken.png", "\x89PNG but no picture");
  put("figure.png", encodePng({2, 2, std::vector<uint8_t>(16, 255)}));
  // The picture beside it is valid, so the refusal has to come from this description: its one key
  // has f 7 in a movement of length 3.
  put("figure.json",
      R"({"frames": [], "bones": ["a"], "movements": {"idle": {"length": 3, "bones": {"a": [{"f": 7}]}}}})");
  put("dust.json", R"({"life": [1]})");
  EXPECT_EQ(errorsOf([&] { EXPECT_EQ(make<Sprite>(path("broken.png"))->texture(), nullptr); }), 1);
  EXPECT_EQ(errorsOf([&] { EXPECT_FALSE(make<Armature>(path("figure"))->isLoaded()); }), 1);
  EXPECT_EQ(errorsOf([&] { EXPECT_FALSE(make<ParticleSystem>(path("dust.json"))->isGood()); }), 1);
}

TEST_F(BadInputTest, AnArchiveStaysInsideItsFolder) {
  std::filesystem::create_directories(path("out/.unpacked"));
  // The listing below holds just the two names of the archive, so this leftover must not turn up
  // among them.
  put("out/.unpacked/another.txt", "of an archive that was broken off");
  EXPECT_TRUE(engine_.files().unzip(archive({"a.txt", "sub/b.txt"}), path("out")));
  EXPECT_EQ(engine_.files().list(path("out")), (std::vector<std::string>{"a.txt", "sub/b.txt"}));
  // One name climbs out directly, one is absolute, and one goes down a folder before it climbs two
  // up.
  for (const char* name : {"../evil.txt", "/tmp/evil.txt", "x/../../evil.txt"}) {
    EXPECT_EQ(errorsOf([&] {
                EXPECT_FALSE(engine_.files().unzip(archive({"good.txt", name}), path("bad")));
              }),
              2)
        << name;
  }
  EXPECT_TRUE(engine_.files().list(path("bad")).empty());
  put("out/a.txt", "old");
  std::string bytes = *engine_.files().read(archive({"a.txt", "second"}));
  // The name stands first in the entry's header and then as its content. The second find hits the
  // content, and six letters replace six, so the offsets still fit but the checksum doesn't.
  bytes.replace(bytes.find("second", bytes.find("second") + 1), 6, "broken");
  put("damaged.zip", bytes);
  EXPECT_GE(errorsOf([&] { EXPECT_FALSE(engine_.files().unzip(path("damaged.zip"), path("out"))); }), 1);
  // The entry a.txt is undamaged and comes first, yet the old file must stay: nothing may be
  // replaced before the whole archive has proved readable.
  EXPECT_EQ(engine_.files().read(path("out/a.txt")), "old");
  put("half.zip", "PK\x03\x04 cut off");
  EXPECT_EQ(errorsOf([&] { EXPECT_FALSE(engine_.files().unzip(path("half.zip"), path("bad"))); }), 1);
  EXPECT_EQ(errorsOf([&] { EXPECT_FALSE(engine_.files().removeFolder("/tmp")); }), 1);
  // This path begins with the writable folder but ends in its parent, so comparing the beginning
  // alone would not be enough.
  EXPECT_EQ(errorsOf([&] { EXPECT_FALSE(engine_.files().removeFolder(path("out") + "/../..")); }), 1);
}

TEST_F(BadInputTest, DamagedSettingsAreKeptAside) {
  put("settings-2.db", std::string(5000, 'x'));
  errorsOf([&] {
    KeyValueStore store(path("settings-2.db"));
    store.setString("name", "晨星");
    EXPECT_TRUE(store.flush());
  });
  EXPECT_EQ(KeyValueStore(path("settings-2.db")).getString("name"), "晨星");
  EXPECT_TRUE(engine_.files().exists(path("settings-2.db.damaged")));
}

// Nothing can be written while it lives: the process may not make any file longer.
class FullDisk {
 public:
  FullDisk() {
    // By default this signal ends the process. Ignored, it lets the write fail with an error that
    // the store can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &room_);
    // The hard limit stays as it was, because a process without privileges could not raise it
    // again in the destructor.
    rlimit none{0, room_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &room_); }

 private:
  rlimit room_;
};

TEST_F(BadInputTest, AFullDiskCostsNoSettings) {
  // The store is a temporary without a flush() call, so the name must reach the file by the time
  // it is destroyed.
  KeyValueStore(path("full.db")).setString("name", "晨星");
  errorsOf([&] {
    // Held by pointer so that the limit can be lifted while both stores are still open.
    auto disk = std::make_unique<FullDisk>();
    KeyValueStore store(path("full.db")), first(path("first.db"));
    EXPECT_EQ(store.getString("name"), "晨星");
    for (auto* each : {&store, &first}) {
      each->setString("sound", "off");
      EXPECT_FALSE(each->flush());
    }
    disk.reset();
    // Nothing sets the values again, so a failed flush() must have kept them for this one.
    EXPECT_TRUE(store.flush());
    EXPECT_TRUE(first.flush());
  });
  EXPECT_EQ(KeyValueStore(path("full.db")).getString("name"), "晨星");
  for (const char* file : {"full.db", "first.db"}) EXPECT_EQ(KeyValueStore(path(file)).getString("sound"), "off");
}

TEST(Wire, FramesComeWholeOrNotAtAll) {
  std::string bytes = encodeFrame({7, 3001, 0, 1, 9, "body"}) + encodeFrame({7, 3002, -5, 0, 9, ""});
  FrameReader reader;
  std::vector<WireFrame> frames;
  // With next() asked after each byte, a frame may come out no earlier than its last byte.
  for (char byte : bytes) {
    reader.add({&byte, 1});
    while (auto frame = reader.next()) frames.push_back(*frame);
  }
  ASSERT_EQ(frames.size(), 2u);
  EXPECT_EQ(frames[0].body, "body");
  EXPECT_EQ(frames[1].status, -5);
  reader.add(std::string(kWireHeaderSize, '\xFF'));
  EXPECT_FALSE(reader.next());
  // next() also gives nothing while a frame is incomplete; broken() tells the two cases apart.
  EXPECT_TRUE(reader.broken());
}

}  // namespace zaro
