// What a feature offers to the rest of the game. src/features/<room>/feature.cpp fills it in, found by the build:
//
//   void registerArena(FeatureRegistry& it) {
//     it.session(g_arenaData);                                   // lives from login to logout
//     it.screen<ArenaUI>(UI_ARENA_UI);
//     it.route(FunctionType::ARENA_SELECT_TYPE, UI_ARENA_SELECT);
//     it.route<proto::ArenaJoinReq, proto::ArenaJoinRes>(FunctionType::ARENA_TYPE, UI_ARENA_UI);
//     it.afterFight(FightType::ARENA, [](const FightEnd& end) { ... });
//   }
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/text.h"
#include "model/fight_end.h"
#include "net/net_manager.h"
#include "shell/base_ui.h"
#include "shell/basic_scene.h"

namespace zaro {

class FeatureRegistry {
 public:
  // A name or an id belongs to one room. Who means to stand in for another room says so.
  enum Owner { Only, StandIn };

  // Screens and scenes by their names (shell/open/, scene_names.h). Each is made with what openUI or openScene was
  // given.
  template <class Screen>
  void screen(const std::string& name, Owner owner = Only) {
    check(owner, screens_.contains(name), name);
    screens_[name] = {[](const OpenArgs& data) -> Ref<BaseUI> { return make<Screen>(data); }, false};
  }
  // A screen that opens over the top one, beside the stack; one at a time.
  template <class Screen>
  void popup(const std::string& name) {
    screen<Screen>(name);
    screens_[name].popup = true;
  }
  template <class SceneClass>
  void scene(const std::string& name, Owner owner = Only) {
    check(owner, scenes_.contains(name), name);
    scenes_[name] = []() -> Ref<BasicScene> { return make<SceneClass>(); };
  }
  // The bars over the city and the maps, made at login.
  template <class MainScreen>
  void mainScreen() {
    mainScreen_ = []() -> Ref<MMNode> { return make<MainScreen>(); };
  }

  // What a function id leads to (FunctionType::openUIById): whatever the feature does there, ...
  using Route = std::function<void(const OpenArgs& data)>;
  void route(int function, Route route, Owner owner = Only) {
    check(owner, routes_.contains(function), format("function %d", function));
    routes_[function] = std::move(route);
  }
  // ... a screen that gets the caller's data, ...
  void route(int function, const std::string& screen);
  // ... or a question to the server, whose answer the screen opens with.
  template <class Request, class Reply>
  void route(int function, const std::string& screen) {
    route(function, [screen](const OpenArgs&) {
      ask<Reply>(Request(), [screen](const Reply& reply) { openScreen(screen, reply); });
    });
  }
  // A request that ends with the login it was made in.
  template <class Reply>
  static void ask(const Message& request, std::function<void(const Reply&)> done) {
    g_socketManager->request<Reply>(request, asker(), std::move(done), {}, {.safeToRepeat = true});
  }

  // Back to where a fight of this type came from. The main city is there already.
  using Return = std::function<void(const FightEnd& end)>;
  void afterFight(int fightType, Return comeBack, Owner owner = Only) {
    check(owner, returns_.contains(fightType), format("fight %d", fightType));
    returns_[fightType] = std::move(comeBack);
  }

  // An object that is made at login, in the order of registration, and destroyed at logout. It is a global meanwhile.
  template <class T>
  void session(T*& global) {
    sessions_.push_back([&global]() -> std::shared_ptr<void> {
      global = new T;
      return {global, [&global](T* object) {
                delete object;
                global = nullptr;
              }};
    });
  }

  // For the shell, the router and tests.
  Ref<BaseUI> makeScreen(const std::string& name, const OpenArgs& data) const;  // null for an unknown name
  bool isPopup(const std::string& name) const;
  Ref<BasicScene> makeScene(const std::string& name) const;
  bool hasScene(const std::string& name) const { return scenes_.contains(name); }
  Ref<MMNode> makeMainScreen() const { return mainScreen_ ? mainScreen_() : nullptr; }
  const Route* routeOf(int function) const;
  const Return* returnOf(int fightType) const;
  std::vector<std::shared_ptr<void>> makeSession() const;
  std::vector<std::string> screenNames() const;
  std::vector<int> functions() const;

 private:
  struct Screen {
    std::function<Ref<BaseUI>(const OpenArgs&)> make;
    bool popup = false;
  };
  static void check(Owner owner, bool isTaken, const std::string& what);
  static void openScreen(const std::string& name, const OpenArgs& data);
  static EventTarget* asker();

  std::map<std::string, Screen> screens_;
  std::map<std::string, std::function<Ref<BasicScene>()>> scenes_;
  std::function<Ref<MMNode>()> mainScreen_;
  std::map<int, Route> routes_;
  std::map<int, Return> returns_;
  std::vector<std::function<std::shared_ptr<void>()>> sessions_;
};

extern FeatureRegistry* g_features;

void registerShell(FeatureRegistry& it);
// Calls the registering function of every room in src/features/ (written by the build).
void registerFeatures(FeatureRegistry& it);

}  // namespace zaro
