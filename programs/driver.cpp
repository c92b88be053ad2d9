/*
 * Turns one line of a script into touches, keys, server commands or pictures, and lets the game's
 * time pass in fixed frames meanwhile. step() reads the verb, then its arguments from the same
 * stream, and returns an empty text or the reason for a failure. Time passes through frame(),
 * which first takes in what is under way, then advances the engine, then lets the server follow;
 * measure() alone drives the engine directly. Places are given as coordinates or as names, which
 * find() turns into the middle of a node that is shown.
 */
#include "programs/driver.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "base/line_end.h"
#include "base/text.h"
#include "engine/director.h"
#include "engine/find.h"
#include "engine/platform.h"
#include "engine/renderer.h"
#include "engine/text_field.h"
#include "engine/texture.h"
#include "engine/touch.h"
#include "net/net_manager.h"
#include "programs/open_examples.h"
#include "server/game_server.h"
#include "services/server_time.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"

namespace zaro {

constexpr float kFrame = 1 / 30.f;
// Counted in frames of play and not on a real clock, so a slow machine doesn't make a step fail
// sooner.
constexpr float kPatience = 30;  // seconds of play that a step waits

// Waits for what other threads bring, such as answers of the server: at most five seconds.
static void await(const std::function<bool()>& there) {
  // Reaching the limit is no error: await just returns, and the caller goes on with what has come
  // so far.
  auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(5);
  while (!there() && std::chrono::steady_clock::now() < limit)
    std::this_thread::sleep_for(std::chrono::microseconds(200));
}

// The order matters: answers are taken in before time advances, and requests made in this frame
// reach the server before its clock moves on.
void Driver::frame(float seconds) {
  if (endsWithGame && engine_.isQuitting()) throw std::runtime_error("the game has ended");
  settle();
  engine_.frame(seconds, false);
  await(hasAllArrived);  // so that the server has this frame's requests before a test looks at it
  // The exchange stores the server's present time and yields that of the last frame, so passTime()
  // runs only when the two differ.
  if (server_ && std::exchange(serverTime_, server_->now()) != server_->now())
    server_->perform([this] { server_->passTime(); });
}

void Driver::settle() {
  // Pumping may itself start new requests, so the state is looked at again after each pump before
  // the wait ends.
  await([this] {
    if (!isUnderWay()) return true;
    engine_.pump();
    return !isUnderWay();
  });
}

// In this order, since what arrives over a connection becomes work of the engine.
bool Driver::isUnderWay() {
  if (!hasAllArrived() || engine_.isWorking()) return true;
  // Without a connection or an open request there is no answer to wait for.
  if (!g_socketManager || !g_socketManager->openRequests()) return false;
  // For a server elsewhere an open request is enough to count as under way, so settle() can use up
  // its five seconds when no answer comes.
  return !server_ || server_->sendLate();  // a server in this process has answered all but what it delays
}

// Rounds up to whole frames: 0.05 seconds play two, 1 second plays thirty, and 0 plays none.
void Driver::run(float seconds) {
  for (double passed = 0; passed < seconds; passed += kFrame) frame();
}

// The helpers below all read on from the same stream, so each verb must call them in the order in
// which its arguments stand on the line.
std::string Driver::step(const std::string& line) {
  std::istringstream words(line);
  std::string verb, name;
  words >> verb;
  auto rest = [&] {
    std::string text;
    std::getline(words >> std::ws, text);
    return text;
  };
  // A missing or unreadable number gives the default, but leaves the stream failed, so nothing can
  // be read after it. That is why seconds come last in a step.
  auto seconds = [&](float otherwise) {
    float value;
    return words >> value ? value : otherwise;
  };
  // A name may hold blanks when it stands in quotes.
  auto takeName = [&] {
    words >> std::ws;
    if (words.peek() != '"') {
      words >> name;
      return;
    }
    words.get();
    std::getline(words, name, '"');
  };
  // A name, or where a finger comes down.
  auto takePlace = [&](Vec2& point) {
    words >> std::ws;
    // A digit up front means coordinates, so a name that begins with a digit has to stand in
    // quotes.
    if (std::isdigit(words.peek())) return bool(words >> point.x >> point.y);
    takeName();
    return find(name, point);
  };
  if (verb.empty() || verb[0] == '#') return "";
  if (verb == "run") {
    run(seconds(1));
    return "";
  }
  if (verb == "wait" || verb == "gone") {
    takeName();
    float patience = seconds(kPatience);
    bool wanted = verb == "wait";
    // The look comes before the first frame, so a wait for something already shown costs no time.
    for (double passed = 0; isShown(name) != wanted; passed += kFrame) {
      if (passed > patience) return (wanted ? "no " : "still there: ") + name;
      frame();
    }
    engine_.touches().endHaste();
    return "";
  }
  if (verb == "tap") {
    Vec2 point;
    if (!takePlace(point)) return "nothing to tap: " + name;
    tap(point);
    return "";
  }
  if (verb == "press") {
    Vec2 point;
    if (!takePlace(point)) return "nothing to press: " + name;
    press(point, seconds(1));
    return "";
  }
  if (verb == "drag") {
    Vec2 from, by;
    if (!takePlace(from)) return "nothing to drag: " + name;
    words >> by.x >> by.y;
    drag(from, by);
    return "";
  }
  if (verb == "type") {
    takeName();
    Vec2 point;
    if (!find(name, point)) return "no field " + name;
    // typeText() isn't told which field is meant, so the tap has to come first.
    tap(point);
    TextField::typeText(rest());
    frame();
    return "";
  }
  if (verb == "open") {
    std::string what = rest();
    // A script may begin with it: then the player is still on his way into the game.
    for (double passed = 0; !g_RPGGame && passed < kPatience; passed += kFrame) frame();
    if (!g_RPGGame) return "the player isn't in the game";
    // A number other than zero is a function's id; text that toInt() turns into 0 is taken as the
    // name of a screen.
    if (int function = int(toInt(what))) {
      if (!g_functionType->openUIByIdNotCheck(function)) return "function " + what + " leads nowhere";
    } else {
      auto screens = g_features->screenNames();
      // An unknown name is noted but opened all the same, so the step doesn't fail for it.
      if (std::ranges::find(screens, what) == screens.end())
        std::fprintf(stderr, "note: no screen is called %s\n", what.c_str());
      g_systemEventManager->openUI(what, openExample(what));
    }
    frame();
    return "";
  }
  if (verb == "guide") {
    g_guide->start(int(seconds(0)));
    frame();
    return "";
  }
  if (verb == "back") {
    engine_.director().pressBackKey();
    frame();
    return "";
  }
  if (verb == "menu") {
    engine_.director().pressMenuKey();
    frame();
    return "";
  }
  if (verb == "background") {
    engine_.platform().tell(AppEvent::Background);
    run(seconds(1));
    engine_.platform().tell(AppEvent::Foreground);
    frame();
    return "";
  }
  if (verb == "server") {
    words >> name;
    if (!server_) return "the server runs elsewhere";
    if (name == "stop") server_->stop();
    else if (name == "start") server_->start();
    else if (name == "delay") server_->setDelay(double(seconds(0)));
    else return "server can stop, start and delay SECONDS";
    return "";
  }
  if (verb == "shot") {
    // Takes in late answers first, so that the picture shows them; the game's time stands still
    // meanwhile.
    settle();
    std::string file = rest(), png = encodePng(engine_.screenshot());
    // A bare name such as a.png has no parent folder, and there is nothing to create.
    if (std::filesystem::path folder = std::filesystem::path(file).parent_path(); !folder.empty())
      std::filesystem::create_directories(folder);
    std::ofstream picture(file, std::ios::binary);
    picture.write(png.data(), std::streamsize(png.size()));
    // Closing flushes the rest, so a write that fails only then still shows in the test of the
    // stream below.
    picture.close();
    return png.empty() ? "no picture" : picture ? "" : "can't write " + file;
  }
  if (verb == "measure") {
    takeName();
    measure(name, seconds(2));
    return "";
  }
  if (verb == "clock") {
    // The starting values lie outside what is accepted, so missing parts are refused: "clock 9"
    // leaves colon at 0.
    int hour = -1, minute = -1;
    char colon = 0;
    words >> hour >> colon >> minute;
    if (hour < 0 || hour > 23 || colon != ':' || minute < 0 || minute > 59) return "clock takes HH:MM";
    passTo(hour, minute);
    return "";
  }
  if (verb == "tree") {
    std::fputs(describeTree().c_str(), stdout);
    return "";
  }
  return "unknown step: " + line;
}

// Lets time pass until the game's clocks next show this hour, in long frames: nothing that is due meanwhile is skipped.
void Driver::passTo(int hour, int minute) {
  constexpr int kDay = 86400;
  constexpr int kLongFrame = 10, kLastMinutes = 120;
  auto date = g_timeManager->getDate();
  // Gives 1 to 86400 seconds, never 0. At 10:00:30 the step to 10:01 leaves 30; at 10:00:00 the
  // step to 10:00 leaves 86400, a whole day.
  int left = (hour * 3600 + minute * 60 - (date.hour * 3600 + date.min * 60 + date.sec) + kDay - 1) % kDay + 1;
  // Long frames stop with 111 to 120 seconds left if there were more than 120, and single seconds
  // then land exactly on the time, which steps of ten might overshoot.
  for (; left > kLastMinutes; left -= kLongFrame) frame(kLongFrame);
  for (; left > 0; --left) frame(1);
  run(1);
}

// Goes past frame(), so that waiting for answers isn't part of the measured time. The mean covers
// the whole loop; the worst is the longest single pass.
void Driver::measure(const std::string& name, float seconds) {
  auto now = [] {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
  };
  // Gets earlier drawing out of the way before the clock starts; the same call inside the loop
  // counts each frame's drawing towards that frame.
  engine_.renderer().finish();
  double begin = now(), worst = 0;
  int frames = 0;
  for (double passed = 0; passed < seconds; passed += kFrame, ++frames) {
    double start = now();
    engine_.frame(kFrame, true);
    engine_.renderer().finish();
    worst = std::max(worst, now() - start);
  }
  std::printf("%s_frame %.2f ms\n%s_worst_frame %.2f ms\n", name.c_str(), (now() - begin) / frames, name.c_str(),
              worst);
}

// Takes the first shown node of that name and gives its centre. A cover is only noted on stderr
// and the result stays true, so a tap then lands on whatever lies on top.
bool Driver::find(const std::string& name, Vec2& point) {
  auto nodes = findShown(name);
  if (nodes.empty()) return false;
  point = nodes.front()->worldRect().center();
  Node* hit = engine_.touches().nodeAt(point);
  // A hit on a child or on a parent of the node is no cover, since the two belong together.
  if (hit && !isWithin(hit, nodes.front()) && !isWithin(nodes.front(), hit)) {
    std::fprintf(stderr, "note: %s is covered by %s\n", name.c_str(),
                 (hit->name().empty() ? className(*hit) : hit->name()).c_str());
  }
  return true;
}

// Even with 0 seconds, as in a tap, one frame passes between finger down and finger up, and
// another lets the game react to the release.
void Driver::press(Vec2 point, float seconds) {
  engine_.touches().handle(0, TouchPhase::Began, point);
  run(seconds);
  frame();
  engine_.touches().handle(0, TouchPhase::Ended, point);
  frame();
}

void Driver::drag(Vec2 from, Vec2 by) {
  engine_.touches().handle(0, TouchPhase::Began, from);
  // Six moves, each measured from the start: for 60 across they lie at 10, 20 and so on to 60. The
  // last is at the goal already, a frame before the finger lifts there.
  for (int i = 1; i <= 6; ++i) {
    frame();
    engine_.touches().handle(0, TouchPhase::Moved, from + by * (float(i) / 6));
  }
  frame();
  engine_.touches().handle(0, TouchPhase::Ended, from + by);
  frame();
}

}  // namespace zaro
