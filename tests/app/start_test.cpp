// From the first picture into the game, and what can go wrong on the way.
#include <zip.h>

#include <filesystem>
#include <fstream>

#include "app/updater.h"
#include "base/digest.h"
#include "base/log.h"
#include "base/version.h"
#include "engine/files.h"
#include "engine/find.h"
#include "engine/platform.h"
#include "engine/scheduler.h"
#include "model/role_data.h"
#include "proto/login.pb.h"
#include "services/app_events.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "tables/table_names.h"

namespace zaro {
namespace {

// Plays the way from the login screen into the game with text steps (wait, tap, type) against a
// local test server. Between the steps the tests disturb that way: they stop the server, damage
// table files or put patches into the server's folder. A repeated start() works on the files that
// the start before it left in the writable folder, so the order of start, publish and step is what
// is being tested. signIn() ends where enter() begins, with GameLoginBtn on the screen, and
// results are read from the globals and from the files.
class StartTest : public GameTest {
 protected:
  // Needs the account form on its way. A client that remembers its account goes straight to
  // GameLoginBtn, and then the first wait would fail.
  void signIn(const std::string& account) {
    step("wait btn_account");
    step("type account " + account);
    step("tap btn_account");
    step("wait GameLoginBtn");
  }
  // Six seconds of play leave time for the answer of the server and for building the game; after
  // them g_RPGGame has to exist.
  void enter() {
    step("tap GameLoginBtn");
    play(6);
    EXPECT_TRUE(g_RPGGame);
  }

  // The old archive is removed first because ZIP_CREATE opens an existing one, where adding a name
  // that is already there fails. libzip doesn't copy the buffers but reads them in zip_close, so
  // the bytes in files must live until then.
  void publish(const std::string& version, const std::map<std::string, std::string>& files) {
    std::string archive = home_ + "/server/http/patch/" + version + ".zip";
    std::filesystem::remove(archive);
    zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE, nullptr);
    for (auto& [name, bytes] : files)
      zip_file_add(zip, name.c_str(), zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0);
    ASSERT_EQ(zip_close(zip), 0);
  }
  // A patch that changes a text of the game.
  void publish(const std::string& version, const std::string& text) {
    std::string language = engine_->files().read("language/Language_cn.json").value();
    // Has to match the file to the letter, with the blank after the colon. It is built from the
    // text the client shows now, so the client must have started before this is called.
    std::string old = "\"f00157\": \"" + getTxt("f00157") + "\"";
    size_t at = language.find(old);
    // Must come before the replace, which throws for npos.
    ASSERT_NE(at, std::string::npos);
    language.replace(at, old.size(), "\"f00157\": \"" + text + "\"");
    publish(version, {{"language/Language_cn.json", language}});
  }
};

TEST_F(StartTest, DamagedTablesAreCopiedAgain) {
  start("mid");
  play(1);
  const std::string folder = engine_->files().writableFolder() + "tables/";
  // The whole file is read before the ofstream opens it, because opening cuts it to nothing.
  auto change = [&](const char* table, const std::function<void(std::string&)>& damage) {
    std::string file = folder + table + ".db", bytes = engine_->files().read(file).value();
    damage(bytes);
    std::ofstream(file, std::ios::binary) << bytes;
  };
  // Damage as a loss of power leaves it, also in tables that the login doesn't compare.
  change("npc_info", [](std::string& bytes) { bytes.replace(8192, 4096, 4096, '\0'); });
  // Overwrites the second 4096 bytes with zeros and keeps the length, so a comparison of sizes
  // wouldn't notice. The cases below are a file cut in half, an empty one and a missing one.
  change("item_info", [](std::string& bytes) { bytes.replace(4096, 4096, 4096, '\0'); });
  change("spell_info", [](std::string& bytes) { bytes.resize(bytes.size() / 2); });
  change("variables", [](std::string& bytes) { bytes.clear(); });
  std::filesystem::remove(folder + "buff_info.db");
  start("mid");
  play(1);
  EXPECT_TRUE(g_RPGGame);
  for (const char* table : kTableNames) {
    // Compared inside EXPECT_TRUE because EXPECT_EQ would print two whole databases on a failure;
    // the name of the table is enough.
    EXPECT_TRUE(engine_->files().read(folder + table + ".db") ==
                engine_->files().read("data/split/" + std::string(table) + ".db"))
        << table;
  }
}

// On a phone without room, say.
TEST_F(StartTest, TablesThatFindNoRoomAreAskedFor) {
  errorsExpected_ = true;
  start("mid");
  play(1);
  const std::string table = engine_->files().writableFolder() + "tables/npc_info.db";
  std::filesystem::remove(table);
  // Puts a folder with something in it where the table belongs. A file can't be written over it,
  // and a plain remove fails on it too, even for a user to whom permissions don't apply.
  std::filesystem::create_directories(table + "/in-the-way");
  start("mid");
  step("wait " + getTxt("no_room"));
  // The way is cleared while the question still stands, so that btn_ok repeats the copying without
  // another start.
  std::filesystem::remove_all(table);
  step("tap btn_ok");
  play(2);
  EXPECT_TRUE(g_RPGGame);
}

TEST_F(StartTest, ASecondStartRemembersAccountAndServer) {
  start();
  signIn("晨星");
  step("tap btn_selectedServer");
  play(0.5f);
  step("tap server_8");
  enter();
  EXPECT_EQ(g_roleData->player.username, "晨星");
  EXPECT_EQ(g_roleData->player.district, 8);
  start();
  // No signIn here: the account of the first start has to be known still.
  step("wait GameLoginBtn");
  EXPECT_TRUE(isShown("幽暗密林"));
  enter();
  EXPECT_EQ(g_roleData->player.username, "晨星");
  g_sdkManager->logout();
  play(1);
  EXPECT_EQ(g_RPGGame, nullptr);
  step("tap btn_denglu");
  // After a logout btn_denglu opens the account form again, and another name must replace the
  // remembered one.
  signIn("新人");
  enter();
  EXPECT_EQ(g_roleData->player.username, "新人");
}

// The device is in the server's time zone here, which the client learns only at the login.
TEST_F(StartTest, LunchIsCalledAtNoonBeforeAndAfterTheLogin) {
  // In TZ the sign is turned round: CST-8 lies eight hours east of UTC. The C library takes over a
  // changed variable reliably after tzset.
  auto setZone = [](const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  };
  // Gives the hour at which the notification is due, as 43200 / 3600 % 24 = 12, or -1 if none with
  // this key is planned, which fails the comparison with 12.
  auto hour = [&] {
    for (auto& one : engine_->platform().notifications)
      if (one.key == "test_1") return one.secondOfDay / 3600 % 24;
    return -1;
  };
  setZone("CST-8");
  start();
  signIn("晨星");
  EXPECT_EQ(hour(), 12);
  enter();
  EXPECT_EQ(hour(), 12);
  // The zone belongs to the whole process and would otherwise reach the tests that run after this
  // one.
  setZone("UTC");
}

TEST_F(StartTest, NoNetworkAtAnyStep) {
  step("server stop");
  start();
  step("wait 网络异常");
  step("server start");
  step("tap btn_ok");
  signIn("a");
  // The second failure comes between the account and the entry and has a text of its own. After it
  // the same button must work again, which enter() proves.
  step("server stop");
  step("tap GameLoginBtn");
  play(1);
  EXPECT_TRUE(isShown(getTxt("f00161")));
  step("server start");
  enter();
}

TEST_F(StartTest, AStoreThatSaysNothingIsAskedAgain) {
  start("mid");
  // Without its listener the app doesn't hear the store's answer about the version. This has to
  // follow start(), which brings up the app that listens.
  qx_eventManager->removeListenerWithEvent(game_->app.get(), comSdk_checkVersionCallback_event);
  // The second round shows that the repeated question runs out as well, instead of waiting for
  // good.
  for (int i = 0; i < 2; ++i) {
    step("wait 网络异常");
    step("tap btn_ok");
  }
}

TEST_F(StartTest, ARefusedLoginSaysWhy) {
  // The handler's return value is the result code of the login. The client has to show the number
  // itself.
  server_->on<proto::LoginReq, proto::LoginRes>([](auto&, auto&, auto&) { return 987654; });
  start();
  signIn("a");
  step("tap GameLoginBtn");
  play(2);
  EXPECT_TRUE(isShown("987654"));
  step("tap btn_ok");
  EXPECT_TRUE(isShown("GameLoginBtn"));
}

TEST_F(StartTest, AClosedServerTellsSo) {
  start();
  signIn("a");
  step("tap btn_selectedServer");
  play(0.5f);
  step("tap server_6");
  step("tap GameLoginBtn");
  step("wait " + getTxt("f00160"));
  step("tap btn_ok");
  EXPECT_FALSE(g_RPGGame);
}

TEST_F(StartTest, AFailingCallbackCostsOneFrame) {
  errorsExpected_ = true;
  start();
  int after = 0;
  // In both queues the callback that throws stands before the one that counts. If an exception
  // dropped the rest of its queue, after would stay below 2.
  engine_->post([] { throw std::runtime_error("broken"); });
  engine_->post([&] { ++after; });
  engine_->scheduler().later(0, [] { throw std::runtime_error("broken"); });
  engine_->scheduler().later(0, [&] { ++after; });
  play(0.1f);
  EXPECT_EQ(after, 2);
  EXPECT_EQ(loggedErrors(), 2);
}

TEST_F(StartTest, FestivalsChangeAngels) {
  server_->web().announceFestival("1");  // it is Christmas
  login("mid");
  // The icon becomes the row's number with a 1 behind it, while the row below keeps its plain
  // number.
  EXPECT_EQ(g_dataManager->getRow("angel_info", 702000, "angel_entry").text("icon"), "7020001");
  EXPECT_EQ(g_dataManager->getRow("angel_info", 901000, "angel_entry").text("icon"), "901000");
}

TEST_F(StartTest, APartialPackageIsCompleted) {
  for (int updater : {1, 2}) {
    // A different text for each updater, so that the second round can't pass with what the first
    // one installed.
    std::string text = updater == 1 ? "齐全" : "完整无缺";
    game_->start({.updater = updater});
    step("wait btn_account");
    publish("more", text);
    // Set before the event, because the event sends the running client back to its beginning,
    // where the flag must already hold.
    g_config.IS_UPDATE_RES = true;
    qx_eventManager->queueEvent(out_game_event, true);
    step("wait 完整");
    step("tap btn_ok");
    signIn("a");
    EXPECT_TRUE(isShown(text));
    g_sdkManager->logout();
  }
}

TEST_F(StartTest, APatchIsOfferedAppliedAndUsed) {
  start();
  play(5);
  publish("1.8.15.4", "出发");
  start();
  step("wait 1.8.15.4");
  step("server stop");
  step("tap btn_ok");
  step("wait 文件下载失败");
  step("server start");
  // The client isn't started again here, so it compares the archive with the list it fetched
  // earlier.
  publish("1.8.15.4", "启程，向着长明灯的方向");  // whole, but not what the list promised
  step("tap btn_ok");
  step("wait 文件下载已损坏");
  publish("1.8.15.4", "出发");
  start();
  step("wait 1.8.15.4");
  step("tap btn_ok");
  signIn("a");
  EXPECT_TRUE(isShown("出发"));
  EXPECT_EQ(g_config.GAME_VERSION, "1.8.15.4");
  enter();

  // A newer one while the player is in the game: noticed at the next login.
  publish("1.9.0.4", "再出发");
  g_sdkManager->logout();
  play(1);
  step("tap btn_denglu");
  signIn("a");
  step("tap GameLoginBtn");
  step("wait " + getTxt("c00143"));
  step("tap btn_ok");
  step("wait 1.9.0.4");
  step("tap btn_ok");
  // The account isn't typed again: it has to survive the update.
  step("wait GameLoginBtn");
  EXPECT_TRUE(isShown("再出发"));
}

// Some operators put the pack's list of digests into a patch, others only the table that changed.
TEST_F(StartTest, TheNewestPatchsTablesAreTakenAndDamagedOnesFetchedAnew) {
  start();
  play(5);
  const std::string name = "data/split/item_info.db", table = engine_->files().read(name).value();
  const std::string copy = engine_->files().writableFolder() + "tables/item_info.db";
  const std::string ours = engine_->files().writableFolder() + "upgrade/" + name;
  // The words have the same length in UTF-8, 12 bytes each, so nothing moves inside the database
  // and it stays readable.
  std::string first = replaceAll(table, "月饼礼盒", "银饼礼盒"), second = replaceAll(table, "月饼礼盒", "铜饼礼盒");
  // If the word weren't in the table, the patches would change nothing and the comparisons below
  // would prove nothing.
  ASSERT_TRUE(first != table);
  publish("1.8.15.4", {{name, first}, {"data/split/made", "item_info " + md5(first) + "\n"}});
  start();
  step("wait 1.8.15.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_TRUE(engine_->files().read(copy) == first);
  // This patch brings no digests, so the list from the patch before still names the MD5 of first.
  // The newer table must be taken nevertheless.
  publish("1.8.16.4", {{name, second}});
  start();
  step("wait 1.8.16.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_TRUE(engine_->files().read(copy) == second);

  // Now the patch's own file is damaged, with its size unchanged, while the copy made from it is
  // still good.
  std::ofstream(ours, std::ios::binary) << std::string(table.size(), '\0');
  start();
  step("wait btn_account");
  EXPECT_TRUE(engine_->files().read(copy) == second) << "the good copy stays";
  publish("1.8.17.4", "出发");
  start();
  step("wait 1.8.17.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_TRUE(engine_->files().read(copy) == second) << "a patch of something else leaves the copy as it is";
  std::filesystem::remove(copy);
  start();
  step("wait " + getTxt("c00314"));
  step("tap btn_ok");
  step("wait 1.8.17.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_TRUE(engine_->files().read(copy) == second);
}

TEST_F(StartTest, AQuestionMayStandThereWhenTheGameIsMadeAnew) {
  start();
  signIn("a");
  step("back");
  EXPECT_TRUE(isShown(getTxt("store_leave")));
  // The event is queued while the question is open. The question must go with the old scene, and
  // the login must come back.
  qx_eventManager->queueEvent(out_game_event, true);
  play(1);
  EXPECT_FALSE(isShown(getTxt("store_leave")));
  step("wait GameLoginBtn");
}

TEST_F(StartTest, APatchThatIsTakenBackLeavesNobodyOutside) {
  start();
  play(5);
  publish("1.8.15.4", "出发");
  publish("1.8.16.4", "错误");
  start();
  step("wait 1.8.16.4");
  step("tap btn_ok");
  signIn("mid");
  EXPECT_TRUE(isShown("错误"));
  // The client now has a version the server no longer offers. It still reaches the login screen
  // and is told when it tries to enter.
  std::filesystem::remove(home_ + "/server/http/patch/1.8.16.4.zip");
  start();
  step("wait GameLoginBtn");
  step("tap GameLoginBtn");
  step("wait " + getTxt("c00143"));
  step("tap btn_ok");
  step("wait 1.8.15.4");
  step("tap btn_ok");
  step("wait GameLoginBtn");
  EXPECT_TRUE(isShown("出发"));
  enter();

  // The last patch may be taken back as well.
  std::filesystem::remove(home_ + "/server/http/patch/1.8.15.4.zip");
  start();
  step("wait GameLoginBtn");
  step("tap GameLoginBtn");
  step("wait " + getTxt("c00143"));
  step("tap btn_ok");
  // The button just tapped may still be on the screen, and the wait below would be content with
  // it.
  play(1);
  step("wait GameLoginBtn");
  EXPECT_EQ(g_config.GAME_VERSION, g_config.GAME_SAVE_VERSION);
  enter();
}

TEST_F(StartTest, AListThatSomebodyChangedInstallsNothing) {
  errorsExpected_ = true;
  start();
  play(5);
  publish("1.8.15.4", "出发");
  start();
  step("wait 1.8.15.4");
  std::string file = home_ + "/server/http/version/2120.list";
  std::string list = engine_->files().read(file).value();
  // The signature is the first line of the list, so cutting up to the first line break leaves a
  // list without one.
  std::string forged = list, shortened = list.substr(0, list.size() / 2), unsignedList = list.substr(list.find('\n'));
  // The position found in list fits forged, which is still an equal copy, and eight characters
  // replace eight. Thus the signature is the one thing that no longer fits.
  forged.replace(list.rfind("1.8.15.4"), 8, "1.8.16.4");
  // An answer that is cut short, empty or a web page counts as trouble with the network; a whole
  // list with a wrong or absent signature counts as unreadable.
  const std::string network = "网络异常", unreadable = "服务器端版本文件下载失败";
  for (auto& [changed, told] : {std::pair{forged, unreadable},
                                {shortened, network},
                                {unsignedList, unreadable},
                                {std::string(), network},
                                {std::string("<html>Log in to this network</html>"), network}}) {
    engine_->files().write(file, changed);
    start();
    step("wait " + told);
    EXPECT_EQ(g_config.GAME_VERSION, g_config.GAME_SAVE_VERSION);
    EXPECT_TRUE(engine_->files().list(engine_->files().writableFolder() + "upgrade").empty());
  }
}

TEST(Versions, CompareByNumbers) {
  struct {
    const char *local, *other;
    bool newer;
  } cases[] = {{"1.8.14.4", "1.8.14.4", false},
               {"1.9.0.4", "1.8.20.4", true},
               {"1.8.13.5", "1.8.14.4", false},
               {"1.8.14.10", "1.8.14.9", true},
               {"1.8.14", "1.8.14.1", false}};
  for (auto& c : cases) EXPECT_EQ(check_version(c.local, c.other), c.newer) << c.local;
  EXPECT_TRUE(isVersion("1.8.14.10"));
  // Four numbers and nothing around them are wanted. The last entry has bytes above 127, which are
  // negative where char is signed.
  for (const char* page : {"", "1.8.14", "1.8.14.", "1.8.14.4 ", "<html>1.2.3.4</html>", "\xb5\xc7.\xc2\xbc.1.1"})
    EXPECT_FALSE(isVersion(page)) << page;
}

}  // namespace
}  // namespace zaro
