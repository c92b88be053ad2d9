// The stores' bridges, the second updater and the replay of database scripts.
#include <sqlite3.h>
#include <zip.h>

#include <filesystem>

#include "app/sdk_config.h"
#include "app/update_db_manager.h"
#include "app/updater_new.h"
#include "base/digest.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/files.h"
#include "engine/find.h"
#include "services/config.h"
#include "services/layer_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Tries the stores' bridges, the second updater and the replay of database scripts, partly outside
// the usual flow of the game. The bridge tests make a store of their own beside the running
// client, and Heard collects the events it raises, so the game's own store isn't needed. The
// updater tests start the client with updater 2 and let it follow the patches that patch() lays
// into the server's folder. The replay is checked through a second connection to the same
// database.
class StoresTest : public GameTest {
 protected:
  // A store in place of the usual one, and what it tells.
  struct Heard : MMNode {
    std::vector<StoreLogin> logins;
    std::vector<size_t> servers;
    void onLogin(const StoreLogin& login) { logins.push_back(login); }
    void onServers(const std::vector<GameServerInfo>& list) { servers.push_back(list.size()); }
    // To be called before the store is asked for anything, or its answers pass unheard.
    void listen() {
      addEventListener(comSdk_loginCallback_event, this, &Heard::onLogin);
      addEventListener(comSdk_getGameServerCallback_event, this, &Heard::onServers);
    }
  };
  // The note holds its own version, so the installed file tells which patch was unpacked last.
  // version must live until zip_close, which reads its bytes. An archive of this name must not
  // exist yet, since the note couldn't be added twice.
  void patch(const std::string& version) {
    std::string file = home_ + "/server/http/patch/" + version + ".zip";
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE, nullptr);
    zip_file_add(archive, "note.txt", zip_source_buffer(archive, version.data(), version.size(), 0), 0);
    ASSERT_EQ(zip_close(archive), 0);
  }
};

TEST(SdkTargets, GoByLanguageAndPlatform) {
  EXPECT_EQ(sdkTarget("cn", Os::Android), SdkTarget::Default);
  EXPECT_EQ(sdkTarget("tw", Os::Android), SdkTarget::One);
  // The language alone doesn't decide: tw on Windows stays with the default.
  EXPECT_EQ(sdkTarget("tw", Os::Windows), SdkTarget::Default);
}

TEST_F(StoresTest, EachStoreLogsInAndBringsItsServers) {
  start();
  play(1);
  for (SdkTarget target : {SdkTarget::Default, SdkTarget::One, SdkTarget::Super}) {
    SCOPED_TRACE(int(target));
    auto store = makeSdkManager(target, "晨星");
    auto heard = make<Heard>();
    heard->listen();
    store->showLogin();
    store->getGameServers();
    play(0.3f);
    // Stops the test here if nothing came, because the next lines read the first login.
    ASSERT_EQ(heard->logins.size(), 1u);
    EXPECT_EQ(heard->logins[0].uid, "晨星");
    EXPECT_FALSE(heard->logins[0].accessToken.empty());
    EXPECT_EQ(heard->servers, (std::vector<size_t>{9}));
  }
}

TEST_F(StoresTest, ABridgeSurvivesWhateverTheSdkSays) {
  start();
  play(1);
  OneSDKBridge store("");
  auto heard = make<Heard>();
  heard->listen();
  // Nothing, no JSON, JSON that is no object, a name of the wrong type and a name nobody knows:
  // none may throw or count as a login.
  for (const char* text : {"", "no json", "[]", R"({"funcName": 5})", R"({"funcName": "onNothingCallBack"})"})
    store.onNativeCallBack(text);
  EXPECT_TRUE(heard->logins.empty());
  // Here the name is known and just the data is unreadable. The event must still come, with an
  // empty uid, or whoever waits for the login would wait on.
  store.onNativeCallBack(R"({"funcName": "onLoginPlatformCallBack", "data": "no json"})");
  ASSERT_EQ(heard->logins.size(), 1u);  // without a user: the login scene asks again
  EXPECT_EQ(heard->logins[0].uid, "");
}

TEST_F(StoresTest, NothingCanBeTouchedUntilAPurchaseIsAnswered) {
  start();
  play(1);
  OneSDKBridge store("");
  store.pay({.productId = "1"});
  // Asked without a frame in between: the screen is locked by pay() itself, not later by an event.
  EXPECT_TRUE(g_LayerManager->isWaiting());
  play(0.3f);
  EXPECT_FALSE(g_LayerManager->isWaiting());
}

TEST(SuperSDKBridge, SignsItsQuestionWithoutTheKey) {
  std::string one = SuperSDKBridge::serverListRequest("2120", 1.5), two = SuperSDKBridge::serverListRequest("2120", 2);
  size_t sign = one.find("&sign=");
  ASSERT_NE(sign, std::string::npos);
  // The signature stands last: six characters of "&sign=" and 32 after them.
  EXPECT_EQ(one.size(), sign + 6 + 32);
  // The two requests differ in their second argument alone, so it must be part of what is signed.
  EXPECT_NE(one.substr(sign), two.substr(two.find("&sign=")));
}

TEST_F(StoresTest, TheSecondUpdaterFollowsTheChainToTheNewestVersion) {
  game_->start({.updater = 2});
  play(1);
  for (const char* version : {"1.8.15.4", "1.8.16.4"}) patch(version);
  game_->start({.updater = 2});
  step("wait 1.8.16.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_EQ(g_config.GAME_VERSION, "1.8.16.4");
  // Both patches carry this file, so the content shows that the later one lies on top.
  EXPECT_EQ(engine_->files().read("note.txt"), "1.8.16.4");
  // A package of another number can't be brought up to date.
  patch("1.8.17.5");
  // The last number is 5 instead of 4. The updater has to ask for a new package rather than offer
  // the patch.
  game_->start({.updater = 2});
  step("wait 请下载最新安装包");
}

TEST_F(StoresTest, TheSecondUpdaterChangesItsLineAndBeginsAnewAfterAPatchThatIsGone) {
  game_->start({.updater = 2});
  play(1);
  patch("1.8.15.4");
  // The server must have written the chain before the file is read and changed below.
  server_->perform([&] { server_->web().publishPatches(); });
  std::string web = home_ + "/server/http/", file = web + "version/2120.zaroj";
  std::string chain = engine_->files().read(file).value();
  // Drops the first line, the old signature, and names an address where nobody answers, with the
  // real one as its substitute. The download succeeds only if the client changes over.
  chain = replaceAll(chain.substr(chain.find('\n') + 1), R"("url": "")",
                     R"("url": "http://127.0.0.1:1/", "bak_url": ")" + g_config.GAME_URL + '"');
  // The changed chain needs a new signature, made over exactly the text that follows the line
  // break.
  engine_->files().write(file, sign(chain, home_ + "/server/server-key.pem") + "\n" + chain);
  game_->start({.updater = 2});
  step("wait 1.8.15.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_EQ(g_config.GAME_VERSION, "1.8.15.4");

  // The client's own version is now missing from the chain, so there is no step from it to
  // 1.8.16.4.
  std::filesystem::remove(web + "patch/1.8.15.4.zip");
  patch("1.8.16.4");
  game_->start({.updater = 2});
  step("wait 1.8.16.4");
  step("tap btn_ok");
  step("wait btn_account");
  EXPECT_EQ(g_config.GAME_VERSION, "1.8.16.4");
}

TEST_F(StoresTest, DatabaseScriptsRunInStepsAndFailuresAreSkipped) {
  errorsExpected_ = true;
  start();
  play(1);
  std::string folder = engine_->files().writableFolder() + "replay/", statements;
  engine_->files().makeFolder(folder);
  sqlite3* table = nullptr;
  ASSERT_EQ(sqlite3_open((folder + "item_info.db").c_str(), &table), SQLITE_OK);
  sqlite3_exec(table, "create table item_info (entry)", nullptr, nullptr, nullptr);
  // Each statement ends with a comma, so the wrong one behind them closes the list properly and
  // makes 601.
  for (int i = 0; i < 600; ++i) statements += "\"insert into item_info values (" + std::to_string(i) + ")\",";
  engine_->files().write(folder + "updateDB/more.json",
                         "{\"table\": \"item_info\", \"statements\": [" + statements + "\"nonsense\"]}");
  engine_->files().addSearchPath(folder);
  int completed = 0;
  auto manager = make<UpdateDBManager>(std::vector<std::string>{"more"}, folder, [&] { ++completed; });
  g_LayerManager->loadingLayer->addChild(manager, nullptr);
  // Stops at the frame that shows the share in between: 500 / 601 is 83.2 percent. At most 30
  // frames, so that a replay in one go fails instead of hanging.
  for (int i = 0; i < 30 && !isShown("(83%)"); ++i) frame();  // 500 of 601
  EXPECT_EQ(findShown("(83%)").size(), 1u);
  play(1);
  EXPECT_EQ(completed, 1);
  // Once it is done, the manager has to take itself off the layer.
  EXPECT_FALSE(manager->parent());
  int rows = 0;
  // Another connection sees just what was committed, so 600 also shows that the failing statement
  // undid nothing. The callback is a plain C function without captures, hence the pointer, and has
  // to return 0 or SQLite breaks off.
  sqlite3_exec(
      table, "select count(*) from item_info",
      [](void* rows, int, char** values, char**) {
        *static_cast<int*>(rows) = atoi(values[0]);
        return 0;
      },
      &rows, nullptr);
  EXPECT_EQ(rows, 600);
  sqlite3_close(table);
}

}  // namespace
}  // namespace zaro
