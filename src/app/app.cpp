#include "app/app.h"

#include "base/log.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "model/drag_manager.h"
#include "model/level_manager.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "qx/event_manager.h"
#include "qx/mm_node.h"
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
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {
namespace {

// A service that is a global by its name while it lives.
template <class T>
class Service {
 public:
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

class FirstScene : public Scene, public EventTarget {
 public:
  void ctor(const std::string& name) {
    Scene::ctor();
    label_ = make<Label>("…", 40);
    label_->setPosition(width() / 2, height() / 2);
    addChild(label_);
    proto::LoginReq login;
    login.set_username(name);
    g_socketManager->request<proto::LoginRes>(
        login, this, [this](const proto::LoginRes&) { ask(); },
        [this, name](const RequestFailure&) {
          proto::RegisterReq request;
          request.set_username(name);
          g_socketManager->request<proto::RegisterRes>(request, this, [this](const proto::RegisterRes&) { ask(); });
        },
        {.ownErrors = true});
  }

 private:
  void ask() {
    g_socketManager->request<proto::PlayerRes>(proto::PlayerReq(), this, [this](const proto::PlayerRes& reply) {
      label_->setText(reply.player().nickname());
      g_roleData->updateData(reply);
      g_systemEventManager->startGame();
    });
  }
  Ref<Label> label_;
};

}  // namespace

struct App::Services {
  Service<EventManager> events{qx_eventManager};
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

App::App(AppSettings settings) : settings_(std::move(settings)), services_(std::make_unique<Services>()) {
  engine().director().topNode().addChild(make<EventPump>());
  g_socketManager->display = makeNetDisplay();
  registerShell(*g_features);
  registerFeatures(*g_features);
}

App::~App() {
  engine().director().clear();
}

void App::start() {
  g_lan->load("Language_cn");
  g_SqlManager->openDB(engine().files().find("data/split/variables.db").empty() ? "res/data/split" : "res/data/split");
  g_socketManager->tls.enabled = settings_.tls;
  g_socketManager->tls.trustedCertificate = settings_.certificate;
  g_socketListener->setConnectHandler([this](ConnectEvent event, int index) {
    if (event != ConnectEvent::Connected) return;
    if (index == MMNetManager::SERVER_GAME) {
      engine().director().replaceScene(make<FirstScene>(settings_.player.empty() ? "new" : settings_.player));
      return;
    }
    proto::ServerAddressReq request;
    request.set_server_id(1);
    g_socketManager->request<proto::ServerAddressRes>(request, nullptr, [](const proto::ServerAddressRes& reply) {
      size_t colon = reply.addr().rfind(':');
      g_socketManager->removeConnect(MMNetManager::SERVER_SER);
      g_socketManager->connectToServer(MMNetManager::SERVER_GAME, reply.addr().substr(0, colon),
                                       int(toInt(reply.addr().substr(colon + 1))));
    });
  });
  g_socketManager->connectToServer(MMNetManager::SERVER_SER, settings_.directoryHost, settings_.directoryPort);
}

}  // namespace zaro
