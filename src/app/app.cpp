/*
 * Drives the client by events: start() leads to showUpdater(), the store's version event to
 * update(), its end to enterGame(), and opened tables to the login scene. A login makes the
 * GameLink, a finished logout drops it and shows the login again. The services live in one struct
 * behind global pointers, so makeServices() replaces them together and then has to set their hooks
 * and listeners anew.
 */
#include "app/app.h"

#include "app/design.h"
#include "app/game_link.h"
#include "app/login_scene.h"
#include "app/operator_file.h"
#include "app/sdk_config.h"
#include "app/splash.h"
#include "app/updater_new.h"
#include "app/upgrade_scene.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "engine/platform.h"
#include "engine/texture.h"
#include "model/drag_manager.h"
#include "model/level_manager.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/guide/story_manager.h"
#include "shell/net_display.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {
namespace {

// A service that is a global by its name while it lives.
template <class T>
class Service {
 public:
  // The global is set only after object_ is constructed and is null again before object_ is
  // destroyed, so a service can't reach itself by its global in its own constructor or destructor.
  explicit Service(T*& global) : global_(global) { global_ = &object_; }
  ~Service() { global_ = nullptr; }
  T* operator->() { return &object_; }

 private:
  T object_;
  T*& global_;
};

// Pulls the queued events once a frame, whatever scene runs.
class EventPump : public Node {
 public:
  void ctor() { scheduleUpdate(-1); }

 protected:
  void update(float) override { qx_eventManager->update(); }
};

// Two angels have festival dresses.
void dressAngels(std::string_view table, RowList& rows) {
  if (table != "angel_info") return;
  int festival = g_roleData->getFestivalId();
  // An angel of 0 leaves the rows as they are. Otherwise the row with that angel_entry takes the
  // picture for both fields, as 7020001 for entry 702000.
  int angel = byFestival(festival, 702000, 901000, 0);
  std::string picture = byFestival(festival, "7020001", "9010002", "");
  for (auto& row : rows)
    if (angel && row.integer("angel_entry") == angel) row = row.with("image_id", picture).with("icon", picture);
}

}  // namespace

// Made from top to bottom and destroyed from bottom to top, so a service can use the globals of
// those above it in its constructor and its destructor. The event manager is the first to come and
// the last to go. A new service belongs below those it uses.
struct App::Services {
  Service<EventManager> events{qx_eventManager};
  Service<KeypadHandler> keys{qx_keypadHandler};
  Service<LanguageManager> language{g_lan};
  Service<ServerTimeManager> time{g_timeManager};
  Service<SqlManager> tables{g_SqlManager};
  Service<DataManager> data{g_dataManager};
  Service<GameManager> game{g_gameManager};
  Service<MMNetManager> socket{g_socketManager};
  Service<MMMsgDispatcher> dispatcher{g_socketListener};
  Service<MediaPlayer> media{g_mediaManager};
  Service<LevelManager> levels{g_levelManager};
  Service<RoleData> role{g_roleData};
  Service<LayerManager> layers{g_LayerManager};
  Service<DragManager> drag{g_dragManager};
  Service<MyGroupInfoData> settings{g_groupInfo};
  Service<AlertManager> alerts{g_alertManager};
  Service<Guide> guide{g_guide};
  Service<StoryManager> story{g_storyManager};
  Service<FeatureRegistry> features{g_features};
  Service<SystemEventManager> screens{g_systemEventManager};
  Service<FunctionType> functions{g_functionType};
};

App::App(AppSettings settings) : settings_(std::move(settings)) {
  g_config = {};
  g_config.GAME_URL_LIST = split(settings_.patchUrl, " ");
  g_config.GAME_URL = g_config.GAME_URL_LIST.front();
  g_config.ERROR_URL = g_config.GAME_URL + "error";
  g_config.CONFIG_UPGRADE_PROCESS = !settings_.certificate.empty();
  g_config.CONFIG_DEVELOP = settings_.develop;
  g_config.SHOW_TEST_BTN = settings_.testButtons;
  store_ = makeSdkManager(sdkTarget(g_config.CONFIG_LANAGUE, engine().platform().os), settings_.player);
  g_sdkManager = store_.get();
  chooseDesign();
  engine().http().trust(settings_.certificate);
  // An error raised while another is being told is only logged, so that telling can't go round in
  // circles. The null test stands first: without an event manager the flag isn't touched, and
  // later errors are still told.
  engine().onError = [isTelling = false](const std::exception& error) mutable {
    const char* event = qx_eventManager ? qx_eventManager->currentEvent() : nullptr;
    std::string what = event ? event + std::string(": ") + error.what() : error.what();
    logError("a callback failed: %s", what.c_str());
    if (!qx_eventManager || std::exchange(isTelling, true)) return;
    qx_eventManager->dispatchEvent(SCRIPT_ERROR_EVENT_ON_FIGHT, what);
    isTelling = false;
  };
  updater_ = settings_.updater == 2 ? std::make_unique<UpdaterNew>(settings_.certificate)
                                    : std::make_unique<Updater>(settings_.certificate);
  makeServices();
  // The pump hangs on the top node, outside the scenes, and outlives each set of services. Its
  // update() uses the event manager unchecked, so a set must be replaced within one call, with no
  // frame between.
  engine().director().topNode().addChild(make<EventPump>());
}

// The order counts. The hooks that hold this go first, then the link, which still needs the socket
// manager to close its connection. The scenes go before the updater, because the upgrade scene has
// a plain pointer to it, and the services follow when no listener is left.
App::~App() {
  engine().onError = {};
  engine().platform().clearListeners();
  link_ = nullptr;
  engine().director().clear();
  updater_ = nullptr;
  releaseListeners();
  services_ = nullptr;
  g_sdkManager = nullptr;
}

void App::makeServices() {
  releaseListeners();
  if (g_LayerManager) g_LayerManager->clear();  // what goes with a layer still uses the services
  // The old set must be gone before the new one is made. In a single assignment the old
  // destructors would run last and set the globals to null that the new services had just filled.
  services_ = nullptr;
  services_ = std::make_unique<Services>();
  g_lan->load("Language_" + g_config.CONFIG_LANAGUE);
  g_socketManager->tls = {.enabled = settings_.tls, .trustedCertificate = settings_.certificate};
  g_SqlManager->setPatch(dressAngels);
  g_socketManager->display = makeNetDisplay();
  qx_keypadHandler->setDefaultBackKeyHandler([] { g_sdkManager->exitSDK(); });
  engine().platform().clearListeners();  // of the game before
  engine().platform().listen([this](AppEvent event) {
    if (isInGame_) g_sdkManager->onGameEvent(event == AppEvent::Background ? "pauseGame" : "resumeGame");
    if (link_) {
      if (event == AppEvent::Background) link_->onBackground();
      else link_->onForeground();
    }
  });
  registerShell(*g_features);
  registerFeatures(*g_features);
  qx_eventManager->addEventListener(comSdk_checkVersionCallback_event, this, &App::onSdkReady);
  qx_eventManager->addEventListener(comSdk_logoutCallback_event, this, &App::onLogout);
  qx_eventManager->addEventListener(logout_game_event, this, &App::onLogoutDone);
  qx_eventManager->addEventListener(out_game_event, this, &App::outGameToUpgrage);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &App::onRecord);
}

// --- up to date

void App::start() {
  if (!settings_.player.empty()) return showUpdater();
  engine().director().replaceScene(make<StartEngineScene>([this] { showUpdater(); }));
}

void App::showUpdater() {
  isUpdating_ = true;
  store_->onInitLogin();
  constexpr float kPatience = 20;
  // After 20 seconds without an answer the player can ask again. isUpdating_ stays up meanwhile,
  // so a late answer still leads on to update(), while a second answer after that starts nothing.
  patience_ = engine().scheduler().after(kPatience, [this] {
    MMAlert::show(getTxt("c00160"), {.ok = [this] { showUpdater(); }, .target = engine().director().runningScene()});
  });
}

void App::onSdkReady() {
  if (std::exchange(isUpdating_, false)) update();
}

void App::update() {
  patience_.cancel();
  auto ended = [this](const std::vector<GameServerInfo>& reviewServers) {
    reviewServers_ = reviewServers;
    // A frame later, because the upgrade scene may still be running the code that called this, and
    // enterGame() can replace the services under it.
    engine().scheduler().nextFrame([this] { enterGame(); });
  };
  if (!g_config.CONFIG_UPGRADE_PROCESS) return ended({});
  engine().director().replaceScene(make<UpgradeScene>(updater_.get(), ended));
}

void App::outGameToUpgrage(const bool& reset) {
  link_ = nullptr;
  isInGame_ = false;
  g_systemEventManager->endGame();
  // A frame later nothing of the game is left that could miss its services.
  engine().scheduler().later(0.1f, [this, reset] {
    // onTables() sends true when the tables are damaged, so that update() below begins with an
    // updater that has been reset.
    if (reset) {
      updater_->reset();
      engine().textures().clear();
    }
    makeServices();
    update();
  });
}

// --- the game proper

void App::enterGame() {
  engine().platform().autoLockScreen(false);
  // The running services may have loaded texts from before the update, so they are made again
  // before the tables open.
  if (updater_->hasInstalled()) {
    engine().textures().clear();
    makeServices();
  }
  // The answer may come after the App is gone. lives_ goes with it, and the expired pointer is
  // noticed before this is touched.
  openTables([this, lives = std::weak_ptr(lives_)](Tables tables) {
    if (!lives.expired()) onTables(tables);
  });
}

void App::onTables(Tables tables) {
  // Only opened tables lead on to the login. The two failures return, and their OK goes back to
  // enterGame() or through outGameToUpgrage() to the updater.
  switch (tables) {
    case Tables::Open:
      g_sdkManager->setGameData(GameDatum::TablesInCache, g_config.IS_APP_PACK ? "true" : "false");
      break;
    case Tables::NoRoom:
      MMAlert::show(getTxt("no_room"),
                    {.ok = [this] { engine().scheduler().nextFrame([this] { enterGame(); }); }, .target = nullptr});
      return;
    case Tables::Damaged:
      MMAlert::show(getTxt("c00314"),
                    {.ok = [] { qx_eventManager->queueEvent(out_game_event, true); }, .target = nullptr});
      return;
  }
  g_roleData->festivalId = 0;
  g_groupInfo->resetNotification();
  isInGame_ = true;
  showLogin(false);
}

// Some pictures and pieces of music change for a festival. The operator says which one it is; it may begin or end while
// the game runs, and the city follows when it opens next.
void App::askFestival() {
  readOperatorFile("activity/$.txt", "1", nullptr, [](const std::string& text) {
    // The answer may arrive when the services are down. A negative number counts as 0, and the
    // music starts afresh only while no game is open.
    if (!g_roleData) return;
    g_roleData->festivalId = g_mediaManager->festivalId = std::max(0, int(toInt(text)));
    if (!g_RPGGame) g_mediaManager->playAgain();
  });
}

void App::onRecord() {
  // day_ is empty after showLogin(), which has just asked for the festival, so the first record
  // only notes its day: value_or() makes both numbers equal. If a later record comes on day 101
  // after one on day 100, the festival is asked for again.
  int64_t today = g_timeManager->today().number(), before = day_.value_or(today);
  day_ = today;
  if (today != before) askFestival();
}

void App::showLogin(bool isZhuxiao) {
  trace("the login scene opens");
  day_.reset();
  askFestival();
  auto scene = make<GameLoginScene>(
      GameLoginScene::Options{.directoryHost = settings_.directoryHost,
                              .directoryPort = settings_.directoryPort,
                              .reviewServers = reviewServers_,
                              .isZhuxiao = isZhuxiao,
                              .hurry = !isZhuxiao && !settings_.player.empty(),
                              .entered = [this](const StoreLogin& account) { onEntered(account); }});
  engine().director().replaceScene(scene);
  scene->showLogin();
}

void App::onEntered(const StoreLogin& account) {
  // The link comes first, so that its heartbeat and reconnect hooks are in place when the game
  // opens.
  link_ = std::make_unique<GameLink>(account.uid, account.accessToken);
  g_systemEventManager->startGame();
}

void App::onLogout() { g_systemEventManager->endGame(); }

void App::onLogoutDone() {
  // The link owns this text, so it is copied before the link goes, and shown once the login scene
  // stands.
  std::string why = link_ ? link_->whySentAway : "";
  link_ = nullptr;
  showLogin(true);
  if (!why.empty()) MMAlert::show(why);
}

}  // namespace zaro
