/*
 * Leads a player from the login screen into the game. showLogin asks for the server list and two
 * operator files in parallel, and the last of them to arrive sets off chooseFirst, which goes on
 * by way of the notice to the store's login. login then asks a directory for the game server's
 * address, and onAddress hands over to a LoginSocketData, whose end comes back in onLogin. isBusy_
 * is true from login until giveUp, where failed attempts end; after a success it stays true. The
 * ctor has to run before showLogin, as it makes the widgets and registers for the store's events.
 */
#include "app/login_scene.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/notice_panel.h"
#include "app/operator_file.h"
#include "app/splash.h"
#include "base/text.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "engine/particles.h"
#include "model/role_data.h"
#include "services/config.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"
#include "widgets/full_picture.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr float kDirectoryTimeout = 7;
constexpr char kLastAccount[] = "USER_LATEAST_LOGIN_NAME", kLastServer[] = "USER_LATEAST_LOGIN_DISTRICT";

void GameLoginScene::ctor(Options options) {
  BasicScene::ctor();
  options_ = std::move(options);
  g_mediaManager->playBgMusic(g_config.CONFIG_LANAGUE == "tw" ? "BGM_Town_TW" : "BGM_Town");
  addChild(fullPicture(g_load_ui + "gameLogin_Bigbg.png"), -1);
  addChild(make<ParticleSystem>("assets/particles/loginSparks.json"));
  add_img(g_load_ui + "gameLogin/gameLogin_logo.png", "", g_gameManager->hSceneWidth, g_gameManager->sceneHeight * 0.7f,
          this);

  waiting_ = add_txt(26, getTxt("c00159"), g_gameManager->hSceneWidth, 250, this);
  panel_ = add_panel("loginPanel", g_gameManager->hSceneWidth, 100, this);
  // Also tells chooseFirst that it runs for the first time: the panel stays hidden until
  // startLogin.
  panel_->setVisible(false);
  auto plate = add_img(g_load_ui + "gameLogin/gameLogin_img_4.png", "", 0, 70, panel_.get());
  float middle = plate->height() / 2;
  district_ = add_txt(26, getTxt("c00139"), plate->width() / 2 - 30, middle, plate.get());
  district_->setMaxWidth(plate->width() - 180);
  add_txt(22, getTxt("c00140"), plate->width() - 24, middle, plate.get(), {.anchor = {1, 0.5f}, .color = C3_YELLOW});
  btn_selectedServer_ = createTransparentButton(0, 70, plate->width(), plate->height());
  btn_selectedServer_->setName("btn_selectedServer");
  btn_selectedServer_->setAnchor(0.5f, 0.5f);
  btn_selectedServer_->setOnClickHandlerWithSound([this] { openServerPanel(); });
  panel_->addChild(btn_selectedServer_);
  GameLoginBtn_ = button("btn_big_green", "GameLoginBtn", "f00157", {0, -10}, &GameLoginScene::login);
  btn_denglu_ = button("btn/btn_red_big", "btn_denglu", "f00158", {0, -10}, &GameLoginScene::signIn);
  btn_zhuxiao_ =
      button("gameLogin_btn_logoutgame", "btn_zhuxiao", "", {plate->width() / 2 + 60, 70}, &GameLoginScene::signOut);
  // All four buttons have to exist by now, since refreshButtons uses them without a check.
  refreshButtons();

  Vec2 corner = g_gameManager->getRightBottomPos();
  std::string version = g_config.GAME_SAVE_VERSION + "(" + g_config.GAME_VERSION + ")";
  add_txt(20, version, corner.x - 16, corner.y + 22, this, {.anchor = {1, 0.5f}});

  if (g_config.SHOW_TEST_BTN) addTestButtons();

  qx_eventManager->addEventListener(selected_server_complete_event, this, &GameLoginScene::onServerChosen);
  qx_eventManager->addEventListener(comSdk_loginCallback_event, this, &GameLoginScene::onSdkLogin);
  qx_eventManager->addEventListener(comSdk_logoutCallback_event, this, &GameLoginScene::onSdkLogout);
  qx_eventManager->addEventListener(comSdk_getGameServerCallback_event, this, &GameLoginScene::showServerList);
}

Ref<MMSButton> GameLoginScene::button(const std::string& picture, const char* name, const char* title, Vec2 position,
                                      void (GameLoginScene::*action)()) {
  auto made = add_btn(g_load_ui + picture + ".png", name, position.x, position.y, panel_.get(),
                      *title ? getTxt(title) : "", 28);
  made->setOnClickHandlerWithSound([this, action] { (this->*action)(); });
  return made;
}

// A text, another store's splash, and the earlier list of servers.
void GameLoginScene::addTestButtons() {
  std::function<void()> tests[] = {
      [this] { add_txt(30, "测试", float(randomBetween(200, 1000)), float(randomBetween(250, 650)), this); },
      [this] {
        auto ended = [this] { childByName("test_splash")->removeFromParent(); };
        auto splash = make<StartEngineScene_velmo>(ended);
        splash->setName("test_splash");
        addChild(splash, 1);
      },
      [this] {
        if (!dataList_.empty()) make<LoginServerPanel>(selectedData_.server_id, dataList_)->show(*this);
      }};
  for (int i = 0; auto& test : tests) {
    // The number is raised before the height is computed, so the buttons are btn_test_1 to
    // btn_test_3 at 580, 500 and 420.
    std::string number = std::to_string(++i);
    add_btn(g_load_ui + "btn/btn_blue.png", "btn_test_" + number, 110, 660 - 80 * float(i), this)
        ->setOnClickHandlerWithSound(test);
  }
}

// Derives the buttons' state from account_.uid and isBusy_, so it has to run after either has
// changed.
void GameLoginScene::refreshButtons() {
  bool signedIn = !account_.uid.empty();
  GameLoginBtn_->setVisible(signedIn);
  btn_zhuxiao_->setVisible(signedIn);
  btn_denglu_->setVisible(!signedIn);
  for (auto& button : {GameLoginBtn_, btn_zhuxiao_, btn_selectedServer_}) button->setEnabled(!isBusy_);
}

// --- the servers and the notice

// All at once: a server that is slow to answer is waited for only once.
void GameLoginScene::showLogin() {
  // Set before asking: reviewServers are delivered within askServers, and with 0 here
  // showServerList would choose without waiting for the files.
  extras_ = 2;
  askServers();
  readOperatorFile("recommend/$.txt", "2101", this, [this](const std::string& text) {
    // Text that is no JSON, as from a missing file, gives a discarded value instead of an
    // exception. That is no array, so nothing is added and the file still counts as done.
    auto list = nlohmann::json::parse(text, nullptr, false);
    if (list.is_array())
      for (auto& id : list) recommendServerList_.push_back(id.is_string() ? id.get<std::string>() : id.dump());
    onExtra();
  });
  readOperatorFile("notice/$.txt", "2120", this, [this](const std::string& text) {
    notice_ = text;
    onExtra();
  });
}

void GameLoginScene::onExtra() {
  if (--extras_ == 0 && !dataList_.empty()) chooseFirst();
}

void GameLoginScene::askServers() {
  showWaiting(true);
  if (options_.reviewServers.empty()) g_sdkManager->getGameServers();
  else showServerList(options_.reviewServers);
}

// The text appears after a second of waiting, not at once. A delay left from an earlier call has
// to be stopped, or it would show the text when the wait is over.
void GameLoginScene::showWaiting(bool waiting) {
  waiting_->stopAllActions();
  waiting_->setVisible(false);
  if (waiting) waiting_->runAction(act::sequence({act::delay(1), act::show()}));
}

// The freest servers first, and of equal ones the newest.
static int64_t sortKey(const GameServerInfo& server) {
  // Indexed by status: 2 has the highest rank, then 3, 1, 6, 4 and 5. A status outside 1 to 6 gets
  // 0.
  constexpr int rank[] = {0, 4, 6, 5, 2, 1, 3};
  int digit = server.status >= 1 && server.status <= 6 ? rank[server.status] : 0;
  const std::string& id = server.server_id;
  // Rank and the id's last five characters are read as one number: id 1000123 gives 600123 with
  // status 2, and 500123 with status 3.
  return toInt(std::to_string(digit) + id.substr(id.size() > 5 ? id.size() - 5 : 0));
}

void GameLoginScene::showServerList(const std::vector<GameServerInfo>& servers) {
  // An empty list doesn't replace dataList_, so once filled it stays filled.
  if (servers.empty()) {
    showWaiting(false);
    MMAlert::show(getTxt("f00159"), {.ok = [this] { askServers(); }, .target = this});
    return;
  }
  dataList_ = servers;
  std::stable_sort(dataList_.begin(), dataList_.end(), [](auto& a, auto& b) { return sortKey(a) > sortKey(b); });
  if (extras_ == 0) chooseFirst();
}

static const GameServerInfo* find(const std::vector<GameServerInfo>& servers, const std::string& id) {
  auto found = std::find_if(servers.begin(), servers.end(), [&](auto& server) { return server.server_id == id; });
  return found == servers.end() ? nullptr : &*found;
}

// Takes the first id in the operator's order that is in the list, or else the best sorted server.
// dataList_ must not be empty, which the callers make sure of.
const GameServerInfo& GameLoginScene::recommended() const {
  for (auto& id : recommendServerList_)
    if (auto* server = find(dataList_, id)) return *server;
  return dataList_.front();
}

// The one of last time; for newcomers, the one that the operator recommends.
void GameLoginScene::chooseFirst() {
  showWaiting(false);
  std::string last = engine().store().getString(kLastServer);
  // With neither a stored id nor recommendations it tries server "1". With recommendations but no
  // stored id it searches for an empty id, which no ordinary server has, so recommended() decides,
  // as it does when the stored server has left the list.
  const GameServerInfo* known = find(dataList_, last.empty() && recommendServerList_.empty() ? "1" : last);
  choose(known ? *known : recommended());
  // The panel is visible already when the list was fetched again after a closed server; the notice
  // isn't repeated then.
  if (panel_->isVisible()) startLogin();
  else showNotice();
}

// Keeps a copy, so the choice outlives a new dataList_. It is stored for the next start only when
// the directory has answered, in onAddress.
void GameLoginScene::choose(const GameServerInfo& server) {
  selectedData_ = server;
  district_->setText(server.name);
  district_->setColor(serverState(server.status).color);
}

void GameLoginScene::showNotice() {
  if (notice_.empty() || options_.hurry) return startLogin();
  auto go = [this] { startLogin(); };
  NoticePanel::open({.title = getTxt("c00119"), .okTitle = getTxt("c00031"), .ok = go, .target = this}, notice_);
}

void GameLoginScene::openServerPanel() {
  // A running login still reads selectedData_, so the choice must not change under it;
  // recommended() needs a filled list.
  if (isBusy_ || dataList_.empty()) return;
  panel_->setVisible(false);
  make<NewLoginServerPanel>(engine().store().getString(kLastServer), recommended(), dataList_)->show(*this);
}

// Null leaves the server as it was, but the panel that openServerPanel hid has to come back either
// way.
void GameLoginScene::onServerChosen(const GameServerInfo* const& server) {
  if (server) choose(*server);
  panel_->setVisible(true);
}

// --- the account

void GameLoginScene::startLogin() {
  panel_->setVisible(true);
  refreshButtons();
  // Opens the store's login unasked, unless an account is there already or the player has just
  // logged out.
  if (account_.uid.empty() && !options_.isZhuxiao) signIn();
}

void GameLoginScene::signIn() { g_sdkManager->showLogin(); }
void GameLoginScene::signOut() { g_sdkManager->logout(); }

void GameLoginScene::onSdkLogin(const StoreLogin& login) {
  if (login.uid.empty()) return refreshButtons();
  account_ = login;
  engine().store().setString(kLastAccount, login.uid);
  engine().store().flush();
  refreshButtons();
  // Does nothing if no server is chosen yet. The parameter hides the method's name, hence this->.
  if (options_.hurry) this->login();
}

void GameLoginScene::onSdkLogout() {
  account_ = {};
  refreshButtons();
}

// --- into the game

void GameLoginScene::login() {
  // Ignores a press during an attempt or without server or account. A closed server is turned away
  // before isBusy_ is set, so the buttons stay usable.
  if (isBusy_ || selectedData_.server_id.empty() || account_.uid.empty()) return;
  if (isServerClosed(selectedData_.status)) return showClosedServer();
  isBusy_ = true;
  refreshButtons();
  askDirectory();
}

// Shows the operator's text on the closure, or a standard one if there is none. Both answers fetch
// the list again, since the states in it may have changed.
void GameLoginScene::showClosedServer() {
  readOperatorFile("notice/$_close.txt", "2137", this, [this](const std::string& text) {
    auto ok = [this] { askServers(); };
    if (text.empty()) MMAlert::show(getTxt("f00160"), {.ok = ok, .target = this});
    else NoticePanel::open({.title = getTxt("c00119"), .okTitle = getTxt("c00031"), .ok = ok, .target = this}, text);
  });
}

// Where the chosen server runs is known by its directory.
void GameLoginScene::askDirectory() {
  showWaiting(true);
  // One timer spans connecting and the reply. giveUp enables the login button through
  // refreshButtons, so it can be disabled only after that; a second later its state is derived
  // anew.
  timeout_ = engine().scheduler().after(kDirectoryTimeout, [this] {
    giveUp("f00161");
    GameLoginBtn_->setEnabled(false);  // nobody asks again in the same second
    performWithDelay([this] { refreshButtons(); }, 1);
  });
  g_socketManager->setCurDistrict(0);
  // Set before connecting, so that no event is missed. Events of other connections are passed
  // over. LoginSocketData later puts its own handler in this place.
  g_socketListener->setConnectHandler([this](ConnectEvent event, int index) {
    if (index != MMNetManager::SERVER_SER) return;
    if (event != ConnectEvent::Connected) return giveUp("f00161");
    proto::ServerAddressReq request;
    request.set_server_id(int(toInt(selectedData_.server_id)));
    g_socketManager->request<proto::ServerAddressRes>(
        request, this, [this](const proto::ServerAddressRes& reply) { onAddress(reply); },
        [this](const RequestFailure& failure) {
          // A lost request isn't ended here; at the latest the timer started above does it.
          if (!failure.lost) giveUp("");  // the refusal's text is shown already
        },
        {.noWait = true, .isLogin = true});
  });
  // A server with a domain but port 0 is reached at its own domain and directoryPort. Without a
  // domain its port is ignored as well.
  bool own = !selectedData_.socket_domain.empty();
  g_socketManager->removeConnect(MMNetManager::SERVER_SER);
  g_socketManager->connectToServer(
      MMNetManager::SERVER_SER, own ? selectedData_.socket_domain : options_.directoryHost,
      own && selectedData_.socket_port > 0 ? selectedData_.socket_port : options_.directoryPort);
}

void GameLoginScene::onAddress(const proto::ServerAddressRes& reply) {
  // The timer is meant for the directory alone; left running, it would break off the game login
  // started below.
  timeout_.cancel();
  showWaiting(false);
  constexpr int kUsualPort = 8088;
  // Splits at the last colon: "host:9001" gives "host" and 9001. Without a colon the whole text is
  // the host and the port becomes 0, so 8088 is used; with nothing before the colon directoryHost
  // is used.
  size_t colon = reply.addr().rfind(':');
  std::string host = reply.addr().substr(0, colon);
  int port = colon == std::string::npos ? 0 : int(toInt(std::string_view(reply.addr()).substr(colon + 1)));
  g_socketManager->IP_GAME = host.empty() ? options_.directoryHost : host;
  g_socketManager->PORT_GAME = port > 0 ? port : kUsualPort;
  g_socketManager->setCurDistrict(uint32_t(reply.district()));
  g_roleData->player.district = reply.district();
  engine().store().setString(kLastServer, selectedData_.server_id);
  engine().store().flush();
  g_socketManager->removeConnect(MMNetManager::SERVER_SER);
  // Has to exist before the LoginSocketData, whose constructor reports its first step at once.
  if (!options_.hurry) loading_ = make<LoadingManager>();
  // The object of an earlier attempt is destroyed only after the new one is built. It has finished
  // by then, so its destructor leaves the new connect handler in place.
  loginSocket_ = std::make_unique<LoginSocketData>(LoginSocketData::Options{.username = account_.uid,
                                                                            .token = account_.accessToken,
                                                                            .onStep =
                                                                                [this](const char* text) {
                                                                                  if (loading_)
                                                                                    loading_->setStr(getTxt(text));
                                                                                },
                                                                            .done = [this](bool ok) { onLogin(ok); }});
}

void GameLoginScene::onLogin(bool ok) {
  if (!ok) return giveUp("");
  auto& player = g_roleData->player;
  for (auto& [datum, value] : {std::pair{GameDatum::ServerId, selectedData_.server_id},
                               {GameDatum::ServerName, selectedData_.name},
                               {GameDatum::AccountId, account_.uid},
                               {GameDatum::Nickname, player.nickname},
                               {GameDatum::Level, toText(player.level)},
                               {GameDatum::PlayerId, toText(player.id)}})
    g_sdkManager->setGameData(datum, value);
  g_sdkManager->onGameEvent("DAU");
  if (loading_) loading_->start();  // it fills up and goes by itself
  // Without this reference, options_ and account_ could be destroyed while `entered` still uses
  // them.
  Ref<Node> alive(this);            // the game's first scene takes this one's place
  if (options_.entered) options_.entered(account_);
}

// Ends an attempt at whatever stage it is, hence the removal of both connections. Server and
// account are kept, so the player can press the button again. An empty text means that the reason
// has been shown elsewhere.
void GameLoginScene::giveUp(const char* text) {
  timeout_.cancel();
  showWaiting(false);
  if (loading_) std::exchange(loading_, nullptr)->clear();
  g_socketManager->removeConnect(MMNetManager::SERVER_SER);
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  isBusy_ = false;
  refreshButtons();
  if (*text) g_alertManager->floatMsg(getTxt(text), C3_YELLOW);
}

}  // namespace zaro
