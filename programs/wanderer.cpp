#include "programs/wanderer.h"

#include <algorithm>
#include <chrono>
#include <regex>
#include <thread>

#include "base/log.h"
#include "base/text.h"
#include "engine/button.h"
#include "engine/clock.h"
#include "engine/director.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "programs/comparison.h"
#include "programs/local_game.h"
#include "services/server_time.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr int kTapsBetweenComparisons = 12;
// Ways out of the game.
constexpr const char* kLeftAlone[] = {"btn_denglu", "btn_zhuxiao", "setting_10100", "btn_exit"};

static bool isWithin(const Node* node, const Node* outer) {
  for (; node; node = node->parent())
    if (node == outer) return true;
  return false;
}

std::vector<Node*> Wanderer::reachable() const {
  std::vector<Node*> found;
  Size design = game_.engine->designSize();
  auto walk = [&](auto& self, Node* node) -> void {
    if (!node || !node->isVisible() || node->opacity() <= 0) return;
    if (auto* button = dynamic_cast<Button*>(node); button && button->isEnabled()) {
      Vec2 middle = button->worldRect().center();
      bool named = std::find(std::begin(kLeftAlone), std::end(kLeftAlone), button->name()) != std::end(kLeftAlone);
      if (!named && Rect{0, 0, design.width, design.height}.contains(middle) &&
          isWithin(game_.engine->touches().nodeAt(middle), button))
        found.push_back(button);
    }
    for (auto& child : node->children()) self(self, child.get());
  };
  walk(walk, game_.engine->director().runningScene());
  walk(walk, &game_.engine->director().topNode());
  return found;
}

void Wanderer::find(const std::string& what) {
  std::string led;
  for (auto& step : lately_) led += "\n    after " + step;
  findings_.push_back(what + led);
}

void Wanderer::wander(int taps) {
  for (int i = 1; i <= taps && findings_.empty(); ++i) {
    if (!g_RPGGame) game_.login(g_roleData->player.username);
    int errors = loggedErrors();
    act();
    if (loggedErrors() != errors) find("an error was logged");
    if (i % kTapsBetweenComparisons == 0) compare();
  }
}

void Wanderer::act() {
  int chance = draw(100);
  if (lately_.size() > 12) lately_.erase(lately_.begin());
  if (g_RPGGame->isInFight()) {
    lately_.push_back("a fight");
    if (!findShown("autoBtn").empty()) game_.driver->step("tap autoBtn");
    game_.driver->run(20);
    return tapSomething();
  }
  if (chance < 14) {
    auto functions = g_features->functions();
    int function = functions[size_t(draw(int(functions.size())))];
    lately_.push_back(format("open %d", function));
    if (MMAlert* alert = MMAlert::current()) alert->clear();
    g_systemEventManager->closeAllUI();
    g_functionType->openUIById(function);
    game_.driver->run(1);
    function_ = function;
    screen_ = g_RPGGame && g_RPGGame->getFirstUI() ? g_RPGGame->getFirstUI()->modelName : "";
    return;
  }
  if (chance < 24) {
    lately_.push_back("back");
    game_.driver->step("back");
    return game_.driver->run(0.7f);
  }
  if (chance < 32) return loseAnswer();
  if (chance < 33) return beginDay();
  tapSomething();
}

// What a question says that it costs, "花费50钻石", is what its answer may take.
void Wanderer::tapSomething() {
  auto buttons = reachable();
  if (buttons.empty()) return game_.driver->run(1);
  Node* button = buttons[size_t(draw(int(buttons.size())))];
  int64_t price = -1, diamonds = g_roleData->player.diamond;
  if (MMAlert* alert = MMAlert::current(); alert && isWithin(button, alert) && button->name() == "btn_ok")
    for (Node* line : findShown("花费")) {
      static const std::regex pattern("花费([0-9]+)钻石");
      std::string text = line->shownText();
      if (std::smatch said; isWithin(line, alert) && std::regex_search(text, said, pattern)) price = toInt(said.str(1));
    }
  lately_.push_back("tap " + (button->name().empty() ? "'" + button->shownText() + "'" : button->name()));
  Vec2 point = button->worldRect().center();
  game_.driver->step(format("tap %f %f", double(point.x), double(point.y)));
  game_.driver->run(0.5f + float(draw(10)) / 10);
  int64_t paid = diamonds - g_roleData->player.diamond;
  if (price >= 0 && paid > price) find(format("%d diamonds were asked for, %d taken", int(price), int(paid)));
}

// The server does what it is asked, but its answer comes when the player has put away the box that there is none, or
// never, since the line breaks.
void Wanderer::loseAnswer() {
  bool breaks = draw(2);
  lately_.push_back(breaks ? "losing the answer to:" : "hearing late the answer to:");
  game_.server->setDelay(1e6);
  auto playOn = [&](float seconds) {
    for (float passed = 0; passed < seconds; passed += 1 / 30.f) game_.engine->frame(1 / 30.f, false);
  };
  auto buttons = reachable();
  if (!buttons.empty()) {
    Node* button = buttons[size_t(draw(int(buttons.size())))];
    lately_.push_back("tap " + (button->name().empty() ? "'" + button->shownText() + "'" : button->name()));
    Vec2 point = button->worldRect().center();
    game_.engine->touches().handle(0, TouchPhase::Began, point);
    playOn(0.1f);
    game_.engine->touches().handle(0, TouchPhase::Ended, point);
    playOn(0.2f);
  }
  // Until the server has the question: it travels in real time.
  for (int i = 0; i < 100 && g_socketManager->openRequests() > game_.server->lateAnswers(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    game_.server->perform([] {});
  }
  if (breaks) {
    game_.server->stop();
    game_.server->setDelay(0);
    game_.server->start();
  } else {
    playOn(8);
    if (MMAlert::current())
      if (auto ok = findShown("btn_ok"); !ok.empty()) dynamic_cast<Button&>(*ok.front()).click();
    playOn(1);
    game_.server->setDelay(0);
  }
  game_.driver->run(6);
}

void Wanderer::beginDay() {
  lately_.push_back("a new day");
  constexpr int kAlmostFive = 4 * 3600 + 58 * 60, kDay = 86400;
  auto date = g_timeManager->getDate();
  int left = (kAlmostFive - date.hour * 3600 - date.min * 60 + kDay) % kDay;
  game_.engine->clock().advance(left);  // the device slept until then
  game_.driver->run(35);
  game_.driver->step("clock 05:01");
}

void Wanderer::compare() {
  if (!g_RPGGame || g_RPGGame->isInFight()) return;
  game_.driver->run(1);
  for (auto& difference : differencesFromServer(game_)) find(difference);
  if (findings_.empty()) openAnew();
}

// The numbers that a screen shows. Clocks run, and are left out.
static std::vector<std::string> numbersOf(const Node& node) {
  std::vector<std::string> numbers;
  auto walk = [&](auto& self, const Node& node) -> void {
    if (!node.isVisible() || node.opacity() <= 0) return;
    std::string text = node.shownText();
    auto holds = [&](const char* word) { return text.find(word) != std::string::npos; };
    if (text.find_first_of("0123456789") != std::string::npos && !holds(":") && !holds("分钟") && !holds("小时") &&
        !holds("天"))
      numbers.push_back(text);
    for (auto& child : node.children()) self(self, *child);
  };
  walk(walk, node);
  std::sort(numbers.begin(), numbers.end());  // cards may lie in another order
  return numbers;
}

// What stands on a screen that was open all the while is what it says when it is opened now. Only one that still looks
// the same can be compared: the player may have gone to another page.
void Wanderer::openAnew() {
  BaseUI* screen = g_RPGGame->getFirstUI();
  if (!screen || MMAlert::current() || g_RPGGame->popui() || g_RPGGame->uiAry().size() != 1 ||
      screen->modelName != screen_)
    return;
  auto before = numbersOf(*screen);
  g_systemEventManager->closeAllUI();
  g_functionType->openUIById(function_);
  game_.driver->run(2);
  screen = g_RPGGame->getFirstUI();
  if (!screen || screen->modelName != screen_) return;
  auto now = numbersOf(*screen);
  if (before.size() != now.size()) return;
  auto words = [](std::string text) {
    std::erase_if(text, [](char letter) { return (letter >= '0' && letter <= '9') || letter == '.' || letter == ','; });
    return text;
  };
  std::string differ;
  for (size_t i = 0; i < now.size(); ++i) {
    if (words(before[i]) != words(now[i])) return;
    if (before[i] != now[i] && !before[i].ends_with('.')) differ += "\n    " + before[i] + " is now " + now[i];
  }
  if (!differ.empty()) find(screen_ + " shows old numbers:" + differ);
}

}  // namespace zaro
