// Widgets with the game's own pictures, texts and tables, a made-up player, and no server. Pictures of what a test
// shows go to build/gallery/.
#pragma once
#include "../engine/fixture.h"
#include "engine/label.h"
#include "engine/touch.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "tables/sql_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

class WidgetTest : public EngineTest {
 protected:
  explicit WidgetTest(bool video = false) : EngineTest(video) {
    g_SqlManager = &sql_, g_dataManager = &data_, g_lan = &language_, qx_eventManager = &events_,
    g_socketListener = &dispatcher_;
    EXPECT_TRUE(sql_.openDB("res/data/split"));
    language_.load("Language_cn");
    g_timeManager = &time_.emplace();
    g_gameManager = &game_.emplace();
    g_LayerManager = &layers_.emplace();
    g_mediaManager = &media_.emplace();
    g_levelManager = &levels_.emplace();
    g_roleData = &role_.emplace();
    proto::PlayerRes record;
    record.mutable_player()->set_level(20);
    record.mutable_player()->set_gold(5000);
    record.mutable_player()->set_diamond(300);
    auto* angel = record.add_angels();
    angel->set_angel_entry(500000), angel->set_star(3), angel->set_level(12);
    role_->updateData(record);
  }
  ~WidgetTest() override {
    EXPECT_EQ(loggedErrors(), 0);
    engine_.director().clear();
    role_.reset(), levels_.reset(), media_.reset(), layers_.reset(), game_.reset(), time_.reset();
    g_roleData = nullptr, g_levelManager = nullptr, g_mediaManager = nullptr, g_LayerManager = nullptr,
    g_gameManager = nullptr, g_timeManager = nullptr;
    g_socketListener = nullptr, qx_eventManager = nullptr, g_lan = nullptr, g_dataManager = nullptr,
    g_SqlManager = nullptr;
  }

  Node& screen() { return *g_LayerManager->uiLayer; }
  template <class T>
  Ref<T> add(const Ref<T>& node, float x, float y) {
    node->setPosition(x, y);
    screen().addChild(node);
    return node;
  }

  void touch(TouchPhase phase, Vec2 at) { engine_.touches().handle(1, phase, at); }
  void tap(Node& node) {
    Vec2 at = node.worldRect().center();
    touch(TouchPhase::Began, at);
    touch(TouchPhase::Ended, at);
  }

  SqlManager sql_;
  DataManager data_;
  LanguageManager language_;
  EventManager events_;
  MMMsgDispatcher dispatcher_;
  std::optional<ServerTimeManager> time_;
  std::optional<GameManager> game_;
  std::optional<LayerManager> layers_;
  std::optional<MediaPlayer> media_;
  std::optional<LevelManager> levels_;
  std::optional<RoleData> role_;
};

}  // namespace zaro
