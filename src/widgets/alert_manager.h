// Short texts that need no answer: they float up, or stand in a box in the middle, and go by themselves.
//
//   g_alertManager->floatMsg(getTxt("x04004"));
#pragma once
#include <deque>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/node.h"
#include "engine/scheduler.h"
#include "services/colors.h"

namespace zaro {

class Label;

class AlertManager {
 public:
  // Rises after two seconds. Several stand below each other.
  void floatMsg(const std::string& text, Color color = C3_WHITE, std::optional<Vec2> position = {});

  struct Rise {
    Color color = C3_WHITE;
    std::optional<Vec2> position{};  // the middle of the window
    bool sound = false;
    float interval = 0.2f;  // between two texts
    float speed = 0.6f;     // seconds of the rise
  };
  // One after the other in quick succession, for values that went up.
  void floatMsg1(const std::string& text, const Rise& style);
  void floatMsg1(const std::string& text) { floatMsg1(text, Rise()); }
  void floatMsgs1(const std::vector<std::string>& texts, const Rise& style);
  // Slowly, one at a time.
  void floatMsg2(const std::string& text, Color color = C3_WHITE, std::optional<Vec2> position = {}, float size = 36);

  // A framed text, or several lines, for two seconds. A new one takes the place of the last.
  Ref<Node> popupMsg(const std::string& text, Color color = C3_WHITE, float size = 32);
  Ref<Node> popupMsg(const std::vector<std::string>& lines, Color color = C3_WHITE1, float size = 32);

 private:
  // Texts that wait for their turn; one of several lines holds the others up for as many turns.
  struct Queue {
    std::deque<std::function<Ref<Label>()>> waiting;
    int turns = 1;
    Timer timer;
  };
  void add(Queue& queue, float interval, std::function<Ref<Label>()> show);
  void next(Queue& queue);

  std::set<int> rows_;  // taken by plain float texts, counted from the middle down
  Queue quick_, slow_;
};

extern AlertManager* g_alertManager;

}  // namespace zaro
