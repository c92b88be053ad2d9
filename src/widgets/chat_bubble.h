// What a figure says, for a few seconds; and the tile that announces a period of double rewards.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "widgets/game_ui_tools.h"

namespace zaro {

struct BubbleStyle {
  float seconds = 0;               // 0: as long as the text takes to read
  int side = 1;                    // -1: the tail on the other side
  int style = 1;                   // 1 is light with dark text, others are dark
  int arrow = 2;                   // where the tail is: 1 lower left, 2 lower right, 3 upper left, 4 upper right
  Rect room{};                     // the bubble stays inside, apart from others with a room; its tail may turn for that
  bool leads = false;              // is always shown: its lines get narrower, and bubbles in its way end
  std::function<void()> onDone{};  // when it goes by itself
};

// Its position is where the tail points.
class MMChatBubble : public MMNode {
 public:
  // Returns the seconds it stays; 0: others leave it no room now. Showing it again changes the text and starts the time
  // anew.
  float show(Node* parent, const std::string& text, float x, float y, const BubbleStyle& style = {});
  float show2(Node* parent, const std::vector<ContentItem>& items, float x, float y, const BubbleStyle& style = {});
  void freshShowTime(float seconds);
  void hide() { removeFromParent(); }

 private:
  void layOut(const Ref<Node>& content, float x, float y, const BubbleStyle& style);
  bool standsApart(const Rect& room);
  std::vector<MMChatBubble*> inTheWay();
  float showContent(Node* parent, const Ref<Node>& content, float x, float y, const BubbleStyle& style, float seconds);
  std::function<void()> complete_;
  bool leads_ = false;
};

struct ActivityPeriod {
  std::string title, content;
  int64_t s_time = 0, e_time = 0;
};

class MMListView;

class MMActivityTips : public MMNode {
 public:
  void ctor(const ActivityPeriod& activity);
  void updateTxt(const ActivityPeriod& activity);

 private:
  Ref<MMLabel> title_;
  Ref<MMListView> lines_;
};

}  // namespace zaro
