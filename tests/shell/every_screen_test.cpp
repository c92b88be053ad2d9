// Opens every screen of the game, as two players, with real answers of the server, and closes it again. A new feature
// is tested here as soon as it registers; when its screen needs to be told what to show, add that to
// programs/open_examples.
#include <set>

#include "base/log.h"
#include "engine/director.h"
#include "engine/scheduler.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "programs/open_examples.h"
#include "services/layer_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/merchants.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

int countNodes(const Node& node) {
  int count = 1;
  for (auto& child : node.children()) count += countNodes(*child);
  return count;
}

// What must be the same after a screen has come and gone.
struct Standing {
  // Announcements pass whenever the server sends them.
  int nodes = countNodes(engine().director().topNode()) - countNodes(*g_LayerManager->happyLandingLayer);
  size_t listeners = qx_eventManager->listenerCount(), messageListeners = g_socketListener->listenerCount();
  size_t timers = engine().scheduler().timerCount();
  int requests = g_socketManager->openRequests();
  friend bool operator==(const Standing&, const Standing&) = default;
  friend std::ostream& operator<<(std::ostream& out, const Standing& s) {
    return out << s.nodes << " nodes, " << s.listeners << " listeners, " << s.messageListeners << " message listeners, "
               << s.timers << " timers, " << s.requests << " open requests";
  }
};

class EveryScreenTest : public GameTest, public testing::WithParamInterface<const char*> {
 protected:
  void backToTheCity() {
    if (MMAlert* alert = MMAlert::current()) alert->clear();
    for (int i = 0; i < 20 && (g_RPGGame->getFirstUI() || g_RPGGame->popui()); ++i) g_systemEventManager->closeUI();
    if (g_features->hasScene(SCENE_MAIN)) g_systemEventManager->openScene(SCENE_MAIN);
    play(3);                                                                  // texts that float have gone by then
    for (int i = 0; i < 60 && g_socketManager->openRequests(); ++i) frame();  // the city asks for news now and then
  }

  // Opens something, looks what came, and closes it.
  void visit(const std::string& what, const std::function<void()>& open) {
    SCOPED_TRACE(what);
    Standing before;
    std::string scene = g_RPGGame->sceneName();
    int errors = loggedErrors();
    open();
    play(2);
    for (auto& screen : g_RPGGame->uiAry()) seen_.insert(screen->modelName);
    if (auto* popup = g_RPGGame->popui()) seen_.insert(popup->modelName);
    backToTheCity();
    EXPECT_EQ(Standing(), before);
    EXPECT_EQ(loggedErrors(), errors) << "an error was logged";
  }

  std::set<std::string> seen_;
};

TEST_P(EveryScreenTest, OpensAndLeavesNothingBehind) {
  login(GetParam());
  for (Merchant* merchant : {&g_merchants->mystery, &g_merchants->legends}) {  // they speak now and then
    merchant->visit = Merchant::Visit::Away;
    qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
  }
  backToTheCity();
  for (int function : g_features->functions())
    visit("function " + std::to_string(function), [=] { g_functionType->openUIByIdNotCheck(function); });
  for (auto& name : g_features->screenNames()) {
    if (seen_.contains(name)) continue;
    visit(name, [&] { g_systemEventManager->openUI(name, openExample(name)); });
    EXPECT_TRUE(seen_.contains(name)) << name << " doesn't open";
  }
}

INSTANTIATE_TEST_SUITE_P(Players, EveryScreenTest, testing::Values("mid", "max"),
                         [](auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace zaro
