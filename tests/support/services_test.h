// The services that models and widgets stand on, over tables of a test's choice, with an empty player and no server.
#pragma once
#include "../engine/fixture.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "tables/sql_manager.h"

namespace zaro {

// Points the global service pointers at its own members for the length of one test. Services held
// by value exist before the constructor's body runs; the optional ones are made in the body, in an
// order it controls.
class ServicesTest : public EngineTest {
 protected:
  explicit ServicesTest(const std::string& tableFolder, bool video = false) : EngineTest(video) {
    g_SqlManager = &sql_;
    g_dataManager = &data_;
    g_lan = &language_;
    qx_eventManager = &events_;
    g_socketListener = &dispatcher_;
    EXPECT_TRUE(sql_.openDB(tableFolder));
    // The tables are open by now, and each global is set before the next service is made, so a
    // later constructor can reach the earlier ones.
    g_timeManager = &time_.emplace();
    g_gameManager = &game_.emplace();
    g_LayerManager = &layers_.emplace();
    g_levelManager = &levels_.emplace();
    g_roleData = &role_.emplace();
  }
  // Nodes are cleared while the services still exist, then the optional services go in the reverse
  // order of their making. The globals become null last, so that destructors can still use them.
  ~ServicesTest() override {
    EXPECT_EQ(loggedErrors(), expectedErrors);
    engine_.director().clear();
    role_.reset();
    levels_.reset();
    layers_.reset();
    game_.reset();
    time_.reset();
    g_roleData = nullptr;
    g_levelManager = nullptr;
    g_LayerManager = nullptr;
    g_gameManager = nullptr;
    g_timeManager = nullptr;
    g_socketListener = nullptr;
    qx_eventManager = nullptr;
    g_lan = nullptr;
    g_dataManager = nullptr;
    g_SqlManager = nullptr;
  }

  // A test that provokes logged errors sets this to their exact number; the destructor compares
  // for equality, so too few fail as well.
  int expectedErrors = 0;
  SqlManager sql_;
  DataManager data_;
  LanguageManager language_;
  EventManager events_;
  MMMsgDispatcher dispatcher_;
  std::optional<ServerTimeManager> time_;
  std::optional<GameManager> game_;
  std::optional<LayerManager> layers_;
  std::optional<LevelManager> levels_;
  std::optional<RoleData> role_;
};

}  // namespace zaro
