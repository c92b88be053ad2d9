// Plays dialogues at the bottom of the screen: who speaks slides in, the line is typed out, a tap hurries it on.
//
//   g_storyManager->show({{.url = "10014", .name = "雷恩", .talk = "..."}}, [this] { goOn(); });
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

struct TalkRow {
  std::string url = "not_known";  // the portrait's name in assets/img/half/
  std::string name{}, talk{};
  int bg = 1;                   // name plate, 1 to 4
  bool right = false;           // stands on the right
  std::optional<float> time{};  // seconds of typing; half a second a character
  float last = 2;               // seconds that the whole line stays
};

// A tap saved so many seconds of the dialogue: what runs beside it may come earlier as well.
inline constexpr Event<float> talk_jump{"talk_jump"};

class StoryManager {
 public:
  // Ends a dialogue that still runs.
  void show(std::vector<TalkRow> talks, std::function<void()> onDone = {});
  void storyPlayerOver();  // ends it now, wherever it stands

 private:
  Weak<Node> panel_;
  std::function<void()> onDone_;
  bool isBarAway_ = false;  // it has slid out below
};

extern StoryManager* g_storyManager;

}  // namespace zaro
