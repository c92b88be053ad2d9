#include "programs/wanderer.h"

#include <algorithm>
#include <iterator>
#include <regex>
#include <set>

#include "base/log.h"
#include "base/text.h"
#include "engine/button.h"
#include "engine/clock.h"
#include "engine/director.h"
#include "engine/find.h"
#include "engine/text_field.h"
#include "engine/touch.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "programs/comparison.h"
#include "programs/damage.h"
#include "programs/local_game.h"
#include "server/guilds.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "services/sdk_manager.h"
#include "services/server_time.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr int kTapsBetweenComparisons = 12;
constexpr int kFunctions = 8;  // that a game keeps to, so that it comes to their ends
constexpr int kMostIdle = 40;  // looks around; animations and stories are over by then
// Ways out of the game.
constexpr const char* kLeftAlone[] = {"btn_denglu", "btn_zhuxiao", "setting_10100", "btn_exit"};
// Screens that open with another page a day later: with the hero or angel who is the best by then, or with the boss who
// has come.
constexpr const char* kOpenElsewhere[] = {"RoleUI", "AngelMainUI", "sociatyBattle.DemonBoss",
                                          "guildBattle.GuildDemonBoss"};
constexpr char kRanking[] = "TopView";   // its numbers are those of when it was opened, whoever has trained since
constexpr char kTower[] = "AngelTryUI";  // whoever has passed floors there climbs them for up to seven seconds
constexpr const char* kAccounts[] = {"mid", "max", "new"};
constexpr const char* kWords[] = {"守夜人", "7", "mid", "<font>'%s",
                                  "一二三四五六七八九十一二三四五六七八九十一二三四五六"};

static std::string nameOf(const Node& node) {
  if (!node.name().empty()) return node.name();
  std::string text = node.shownText();
  return text.empty() ? className(node) : "'" + text + "'";
}

Wanderer::Wanderer(LocalGame& game, uint32_t seed, std::vector<int> functions)
    : game_(game), random_(seed), functions_(std::move(functions)) {
  auto all = g_features->functions();
  if (functions_.empty()) std::sample(all.begin(), all.end(), std::back_inserter(functions_), kFunctions, random_);
  lookOut();
}

// Notes what is met from now on, in the client that runs now.
void Wanderer::lookOut() {
  for (auto& screen : g_features->screenNames()) sights_.try_emplace("screen " + screen, 0);
  for (auto* file : protoFiles()) {
    for (int i = 0; file && i < file->message_type_count(); ++i) {
      auto* question = file->message_type(i);
      ServiceCommand to = splitMessageId(messageId(question));
      auto answer = to.command ? newMessage(joinMessageId(to.service, to.command + 1)) : nullptr;
      if (!question->name().ends_with("Req") || !answer) continue;
      int& met = sights_.try_emplace("question " + question->name(), 0).first->second;
      g_socketListener->addEventListener(answer->GetDescriptor(), this,
                                         [&met](const Message&, int status) { met += status == 0; });
    }
  }
  for (int kind = FightType::NONE; kind <= FightType::BOSS_COMING; ++kind)
    if (g_features->returnOf(kind)) sights_.try_emplace(format("fight %d", kind), 0);
  qx_eventManager->addEventListener(FIGHT_END, this, &Wanderer::onFightEnd);
}

void Wanderer::onFightEnd(const FightEnd& end) { sights_[format("fight %d", end.fight->fightType)] += !end.isCancel; }

// What a finger can touch.
std::vector<Node*> Wanderer::reachable() const {
  std::vector<Node*> found;
  TouchDispatcher& touches = game_.engine->touches();
  Size design = game_.engine->designSize();
  auto walk = [&](auto& self, Node* node) -> void {
    if (!node || !node->isVisible() || node->opacity() <= 0) return;
    auto* button = dynamic_cast<Button*>(node);
    if (node->isTouchEnabled() && (!button || button->isEnabled())) {
      Vec2 middle = node->worldRect().center();
      bool named = std::find(std::begin(kLeftAlone), std::end(kLeftAlone), node->name()) != std::end(kLeftAlone);
      if (!named && Rect{0, 0, design.width, design.height}.contains(middle) && isWithin(touches.nodeAt(middle), node))
        found.push_back(node);
    }
    for (auto& child : node->children()) self(self, child.get());
  };
  walk(walk, game_.engine->director().runningScene());
  walk(walk, &game_.engine->director().topNode());
  return found;
}

// Where to touch it: maps and lists have something everywhere.
Vec2 Wanderer::pointOn(const Node& node) {
  Rect area = node.worldRect();
  if (dynamic_cast<const Button*>(&node)) return area.center();
  Size design = game_.engine->designSize();
  float left = std::max(area.x, 0.f), bottom = std::max(area.y, 0.f);
  float right = std::min(area.x + area.width, design.width), top = std::min(area.y + area.height, design.height);
  auto between = [this](float from, float to) { return from + (to - from) * float(draw(100)) / 100; };
  return {between(left, right), between(bottom, top)};
}

// Mostly what was chosen least, so that a game gets around.
template <class T, class Name>
static T leastChosen(const std::vector<T>& all, std::map<std::string, int>& chosen, Name name, auto draw) {
  size_t from = size_t(draw(int(all.size())));
  T best = all[from];
  if (draw(4)) {
    for (size_t i = 1; i < all.size(); ++i)
      if (T other = all[(from + i) % all.size()]; chosen[name(other)] < chosen[name(best)]) best = other;
  }
  ++chosen[name(best)];
  return best;
}

// One time in three something that leads on, into fights and to rewards.
Node* Wanderer::choose() {
  auto all = reachable();
  bool canTap = std::any_of(all.begin(), all.end(), [](Node* node) { return dynamic_cast<Button*>(node); });
  idle_ = canTap || g_RPGGame->isInFight() ? 0 : idle_ + 1;
  if (idle_ >= kMostIdle) report("there is nothing to tap");
  if (all.empty()) return nullptr;
  auto name = [](Node* node) {
    return format("%s at %.0f", nameOf(*node).c_str(), double(node->worldRect().center().y));
  };
  std::vector<Node*> onward;
  static const std::regex kOnward("_one$|_ok$|_use$|fight|challenge|enter|start|award", std::regex::icase);
  if (draw(3) == 0) {
    std::copy_if(all.begin(), all.end(), std::back_inserter(onward),
                 [](Node* node) { return std::regex_search(node->name(), kOnward); });
  }
  return leastChosen(onward.empty() ? all : onward, chosen_, name, [this](int below) { return draw(below); });
}

void Wanderer::report(const std::string& what) {
  std::string led = g_RPGGame ? "\n    in " + g_RPGGame->sceneName() : "";
  for (auto& step : lately_) led += "\n    after " + step;
  findings_.push_back(what + led);
}

// A new start of the client, by whoever played last.
void Wanderer::begin() {
  game_.login(g_roleData->player.username);
  lookOut();
}

void Wanderer::wander(int taps) {
  for (int i = 1; i <= taps && findings_.empty(); ++i) {
    if (!g_RPGGame) begin();
    errors_ = loggedErrors();
    act();
    if (loggedErrors() != errors_) report("an error was logged");
    if (!g_RPGGame) continue;
    for (auto& screen : g_RPGGame->uiAry()) ++sights_["screen " + screen->modelName];
    if (BaseUI* popup = g_RPGGame->popui()) ++sights_["screen " + popup->modelName];
    if (i % kTapsBetweenComparisons == 0) compare();
  }
}

void Wanderer::act() {
  if (lately_.size() > 16) lately_.erase(lately_.begin());
  if (g_RPGGame->isInFight()) return fight();
  int chance = draw(200);
  if (chance < 12) return openSomething();
  if (chance < 20) {
    lately_.push_back("back");
    game_.driver->step("back");
    return game_.driver->run(0.7f);
  }
  if (chance < 32) return loseAnswer();
  if (chance < 34) return beginDay();
  if (chance < 36) return loseServer();
  if (chance < 37) return loseAccount();
  if (chance < 39) {
    lately_.push_back("a while in the background");
    game_.driver->step(format("background %d", draw(2) ? 10 : 400));
    return game_.driver->run(3);
  }
  if (chance < 40) return changeAccount();
  if (chance < 46)
    if (Node* node = choose()) return drag(*node, {float(draw(600) - 300), float(draw(600) - 300)});
  if (chance == 46) return damageAnswers();
  if (chance == 47) return loseGuild();
  tapSomething();
}

// Most go on to their end.
void Wanderer::fight() {
  if (lately_.empty() || lately_.back() != "a fight") {
    lately_.push_back("a fight");
    tap("autoBtn");
  }
  game_.driver->run(20);
  tap("returnBtn");
  if (int chance = draw(30); chance < 1) loseServer();
  else if (chance < 3) loseAnswer();
  else if (chance < 6) tapSomething();
  else if (chance < 7) loseAccount();
}

void Wanderer::openSomething() {
  auto draws = [this](int below) { return draw(below); };
  function_ = leastChosen(
      functions_, chosen_, [](int function) { return format("%d", function); }, draws);
  lately_.push_back(format("open %d", function_));
  if (MMAlert* alert = MMAlert::current()) alert->clear();
  g_systemEventManager->closeAllUI();
  g_functionType->openUIById(function_);
  game_.driver->run(1);
  screen_ = g_RPGGame && g_RPGGame->getFirstUI() ? g_RPGGame->getFirstUI()->modelName : "";
}

// Whether something of that name was there to tap.
bool Wanderer::tap(const char* name) {
  auto shown = findShown(name);
  if (shown.empty()) return false;
  game_.driver->tap(shown.front()->worldRect().center());
  return true;
}

// What a question says that it costs, "花费50钻石", is what its answer may take.
void Wanderer::tapSomething() {
  if (draw(4) && tap("GuideHand")) {
    lately_.push_back("tap what the guide shows");
    return game_.driver->run(1);
  }
  Node* button = choose();
  if (!button) return game_.driver->run(1);
  if (idle_ > 2 && draw(2)) return drag(*button, {-400, 0});  // there may be pages to turn
  int64_t price = -1, diamonds = g_roleData->player.diamond;
  if (MMAlert* alert = MMAlert::current(); alert && isWithin(button, alert) && button->name() == "btn_ok") {
    for (Node* line : findShown("花费")) {
      static const std::regex pattern("花费([0-9]+)钻石");
      std::string text = line->shownText();
      if (std::smatch said; isWithin(line, alert) && std::regex_search(text, said, pattern)) price = toInt(said.str(1));
    }
  }
  lately_.push_back("tap " + nameOf(*button));
  Vec2 point = pointOn(*button);
  switch (draw(12)) {
    case 0:
      lately_.back() += ", twice";
      game_.driver->tap(point);
      game_.driver->tap(point);
      break;
    case 1:
      lately_.back() += " and back";
      game_.driver->tap(point);
      game_.driver->step("back");
      break;
    case 2:
      if (Node* other = choose()) {
        lately_.back() += " with one finger, " + nameOf(*other) + " with another";
        TouchDispatcher& touches = game_.engine->touches();
        Vec2 second = pointOn(*other);
        touches.handle(0, TouchPhase::Began, point);
        touches.handle(1, TouchPhase::Began, second);
        game_.driver->frame();
        touches.handle(0, TouchPhase::Ended, point);
        touches.handle(1, TouchPhase::Ended, second);
      }
      break;
    default: game_.driver->tap(point);
  }
  TextField::typeText(kWords[draw(int(std::size(kWords)))]);
  game_.driver->run(0.5f + float(draw(10)) / 10);
  int64_t paid = diamonds - g_roleData->player.diamond;
  if (price >= 0 && paid > price) report(format("%d diamonds were asked for, %d taken", int(price), int(paid)));
}

void Wanderer::drag(const Node& node, Vec2 by) {
  lately_.push_back("drag " + nameOf(node));
  game_.driver->drag(node.worldRect().center(), by);
  game_.driver->run(1);
}

// The server does what it is asked, but its answer comes only after the player has closed the box that reports a
// missing answer, or never, since the line breaks.
void Wanderer::loseAnswer() {
  bool breaks = draw(2);
  lately_.push_back(breaks ? "losing the answer to:" : "hearing late the answer to:");
  game_.server->setDelay(1e6);
  if (Node* button = choose()) {
    lately_.push_back("tap " + nameOf(*button));
    game_.driver->tap(pointOn(*button));
    game_.driver->run(0.2f);
  }
  if (breaks) {
    game_.driver->step("server stop");
    game_.driver->frame();
    game_.server->setDelay(0);
    game_.server->start();
  } else {
    game_.driver->run(8);
    if (MMAlert::current())
      if (auto ok = findShown("btn_ok"); !ok.empty()) dynamic_cast<Button&>(*ok.front()).click();
    game_.driver->run(1);
    game_.server->setDelay(0);
  }
  game_.driver->run(6);
}

// Who looks at a screen meanwhile sees what the new day brings.
void Wanderer::beginDay() {
  constexpr int kAlmostFive = 4 * 3600 + 57 * 60, kDay = 86400;
  auto date = g_timeManager->getDate();
  int left = (kAlmostFive - date.hour * 3600 - date.min * 60 + kDay) % kDay;
  game_.engine->clock().advance(left);  // the device slept until then
  game_.driver->run(35);
  openSomething();
  if (g_RPGGame && !screen_.empty()) readAnew(1);  // what only greets the first time has been seen
  lately_.push_back("a new day");
  game_.driver->step("clock 05:01");
  if (std::ranges::find(kOpenElsewhere, screen_) == std::end(kOpenElsewhere)) compareScreen(true);
}

// The server is away for a while, and whatever the player does meanwhile, he gets on when it is back.
void Wanderer::loseServer() {
  lately_.push_back("no server during:");
  game_.driver->step("server stop");
  game_.driver->frame();  // the client notices
  for (int i = draw(8); i > 0 && g_RPGGame; --i) tapSomething();
  game_.server->start();
  constexpr int kPatience = 45;  // longer than between two heartbeats
  for (int i = 0; i < kPatience && g_RPGGame && !g_RPGGame->isInFight() && !g_socketManager->isConnected(); ++i)
    game_.driver->run(1);
  if (g_RPGGame && !g_RPGGame->isInFight() && !g_socketManager->isConnected()) report("the link doesn't come back");
}

// The player goes on with another device, comes back to this one, reads what happened and logs in again.
void Wanderer::loseAccount() {
  if (!g_socketManager->isConnected()) return;  // then nothing tells this client of the other device
  lately_.push_back("another device");
  game_.server->perform([&] {
    server::Session device(*game_.server);
    if (server::Player* player = game_.server->players().find(g_roleData->player.id))
      game_.server->login(device, *player);
  });
  game_.driver->run(1);
  if (g_RPGGame) return report("two devices play with one account");
  if (!MMAlert::current()) report("the player is sent away without a word");
  for (int i = 0; i < 10 && !g_RPGGame; ++i) {
    for (const char* button : {"btn_ok", "btn_denglu", "GameLoginBtn"}) tap(button);
    game_.driver->run(2);
  }
  if (!g_RPGGame) report("there is no way back into the game");
}

// Somebody else plays on this device. He finds nothing that a fresh start wouldn't show him.
void Wanderer::changeAccount() {
  std::string account;
  do account = kAccounts[draw(int(std::size(kAccounts)))];
  while (account == g_roleData->player.username);
  lately_.push_back("logout, and a login as " + account);
  g_sdkManager->logout();
  for (auto& step : std::vector<std::string>{"run 2", "tap btn_denglu", "wait btn_account", "type account " + account,
                                             "tap btn_account", "wait GameLoginBtn", "tap GameLoginBtn"})
    if (std::string why = game_.driver->step(step); !why.empty()) return report("another account can't log in: " + why);
  for (int i = 0; i < 10 && !g_RPGGame; ++i) game_.driver->run(2);
  if (!g_RPGGame) return report("another account doesn't get into the game");
  game_.driver->run(2);
  if (g_RPGGame->isInFight()) return;  // a newcomer's first one
  openSomething();
  compareScreen(true, true);
}

// Whatever the client makes of damaged messages, it goes on, and a new start sets it right.
void Wanderer::damageAnswers() {
  lately_.push_back("damaged messages during:");
  std::string account = g_roleData->player.username;
  auto findings = findings_;
  game_.server->spoil(
      [random = std::minstd_rand(random_())](std::string& bytes) mutable { bytes = damaged(bytes, random); });
  for (int i = draw(8); i >= 0 && g_RPGGame && !g_RPGGame->isInFight(); --i) {
    if (draw(3)) tapSomething();
    else openSomething();
  }
  game_.server->spoil({});
  game_.login(account);
  lookOut();
  findings_ = findings;
  errors_ = loggedErrors();
}

// An officer dismisses the player, wherever he stands.
void Wanderer::loseGuild() {
  lately_.push_back("dismissed from the guild during:");
  game_.server->perform([&] {
    if (server::Player* player = game_.server->players().find(g_roleData->player.id))
      server::quitGuild(*game_.server, *player);
  });
  tapSomething();
}

void Wanderer::compare() {
  if (!g_RPGGame || g_RPGGame->isInFight()) return;
  game_.driver->run(1);
  for (auto& difference : differencesFromServer(game_)) report(difference);
  if (findings_.empty()) compareScreen(false);
}

using Lines = std::vector<std::string>;

// What a screen says, in alphabetical order: cards may lie in another one. What time changes is left out: clocks, who
// is online and how long ago somebody was there, and the dots behind a text while something goes on.
static Lines linesOf(const Node& node) {
  Lines lines;
  auto walk = [&](auto& self, const Node& node) -> void {
    if (!node.isVisible() || node.opacity() <= 0) return;
    std::string text = node.shownText();
    text.erase(text.find_last_not_of('.') + 1);
    auto holds = [&](const char* word) { return text.find(word) != std::string::npos; };
    if (!text.empty() && !holds(":") && !holds("分钟") && !holds("小时") && !holds("天") && !holds("在线"))
      lines.push_back(text);
    for (auto& child : node.children()) self(self, *child);
  };
  walk(walk, node);
  std::sort(lines.begin(), lines.end());
  return lines;
}

static std::string wordsOf(std::string text) {
  std::erase_if(text, [](char letter) { return (letter >= '0' && letter <= '9') || letter == '.' || letter == ','; });
  return text;
}

static Lines onlyIn(const Lines& these, const Lines& others) {
  Lines lines;
  std::set_difference(these.begin(), these.end(), others.begin(), others.end(), std::back_inserter(lines));
  return lines;
}

static Lines inBoth(const Lines& these, const Lines& others) {
  Lines lines;
  std::set_intersection(these.begin(), these.end(), others.begin(), others.end(), std::back_inserter(lines));
  return lines;
}

static Lines inEither(const Lines& these, const Lines& others) {
  Lines lines;
  std::set_union(these.begin(), these.end(), others.begin(), others.end(), std::back_inserter(lines));
  return lines;
}

// What the screen on top says at each (or any) of some looks; nothing when it isn't the one that was opened.
Lines Wanderer::read(int looks, bool any) {
  for (size_t before = 0, now = 1; now != before && g_RPGGame && g_RPGGame->getFirstUI();) {
    before = std::exchange(now, linesOf(*g_RPGGame->getFirstUI()).size());
    game_.driver->run(1);  // long lists fill up
  }
  constexpr float kBetween = 7;  // hints change by then
  Lines lines;
  for (int i = 0; i < looks; ++i) {
    if (i) game_.driver->run(kBetween);
    BaseUI* screen = g_RPGGame ? g_RPGGame->getFirstUI() : nullptr;
    auto& front = g_LayerManager->dragLayer->children();  // while rewards are told, a screen may still say what was
    if (!screen || screen->modelName != screen_ || MMAlert::current() || g_RPGGame->popui() ||
        g_RPGGame->uiAry().size() != 1 || std::ranges::any_of(front, [](auto& node) { return node->isShown(); }))
      return {};
    Lines seen = linesOf(*screen);
    if (screen_ == kRanking) {
      std::ranges::transform(seen, seen.begin(), wordsOf);
      std::ranges::sort(seen);
    }
    lines = !i ? seen : any ? inEither(lines, seen) : inBoth(lines, seen);
  }
  return lines;
}

Lines Wanderer::readAnew(int looks) {
  g_systemEventManager->closeAllUI();
  g_functionType->openUIById(function_);
  game_.driver->run(1);
  return read(looks, true);
}

// What stands on a screen that was open all the while is what it says when it is opened now. Once the player has tapped
// on it, only one that still has the same words can be compared: he may have gone to another page.
void Wanderer::compareScreen(bool isUntouched, bool isRestarted) {
  int looks = isUntouched ? 4 : 1;
  if (screen_ == kTower) game_.driver->run(8);
  Lines before = read(looks, false);
  if (before.empty()) return;
  if (isRestarted) begin();
  Lines now = readAnew(looks);
  Lines old = onlyIn(before, now);
  if (now.empty() || old.empty()) return;
  auto words = [](Lines lines) {
    for (auto& line : lines) line = wordsOf(line);
    return std::multiset<std::string>(lines.begin(), lines.end());
  };
  if (!isUntouched && words(before) != words(now)) return;
  // What has changed again a minute later moves by itself.
  game_.driver->run(60);
  auto moving = words(onlyIn(now, readAnew(looks)));
  std::erase_if(old, [&](auto& line) { return moving.contains(wordsOf(line)); });
  if (old.empty()) return;
  std::string differ;
  for (auto& line : old) differ += "\n    says " + line;
  for (auto& line : onlyIn(now, before)) differ += "\n    opened anew " + line;
  report(screen_ + " is old:" + differ);
}

}  // namespace zaro
