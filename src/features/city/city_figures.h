// The figures that stand in the main city: heroes and angel of the campaign line-up, and the princess. They greet and
// see off the travelling merchant, each in a speech bubble.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "qx/mm_node.h"
#include "tables/row.h"
#include "widgets/chat_bubble.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

// The mystery merchant starts walking in, and leaves.
inline constexpr Event<> MYSTERY_COMEACTION_EVENT{"MYSTERY_COMEACTION_EVENT"};
inline constexpr Event<> ENSURE_MYSTERY_GO_EVENT{"ENSURE_MYSTERY_GO_EVENT"};

Rect bubbleRoom();  // what is said in the city stays between the buttons

// Lines spoken one after the other in no order; none comes again before all have been spoken.
class LinePool {
 public:
  LinePool(int firstKey, int lastKey);  // texts "f00049" and so on
  std::string draw();

 private:
  std::vector<std::string> all_, left_;
};

struct CityLines {
  LinePool greetings{49, 61}, farewells{85, 93};
};

class CityFigure : public MMNode {
 public:
  enum Slot { FirstHero = 1, Angel = 6, Princess = 7, Count = 7 };
  void ctor(int slot, CityLines* lines);

  void updateAvtShow(const std::string& avtId, float zoom);
  bool isOccupied() const { return figure_ != nullptr; }
  void setTalker(bool talks) { talks_ = talks; }
  void talk(const std::string& text);  // an answer, for 4 s; dropped while another one shows
  void clear();

 private:
  bool speaks() const;
  void greet();
  void sayFarewell();
  void showBubble(const std::string& line, float after, float seconds);
  void say(const std::string& line, float seconds, float patience);

  int slot_ = 0;
  CityLines* lines_ = nullptr;
  std::string avtId_;
  float zoom_ = 1;
  bool talks_ = true;
  Ref<MainSceneRoleBox> figure_;
  Ref<MMChatBubble> bubble_;
  std::function<void()> afterwards_;  // runs when the bubble has gone
  bool answers_ = false;
};

// All seven places.
class CityFigures : public MMNode {
 public:
  void ctor();
  // Shows the saved campaign line-up; given figures take the first places.
  void refresh(const std::vector<std::string>& overrides = {});
  CityFigure& princess() { return *places_[CityFigure::Princess - 1]; }
  void clear();

 private:
  CityLines lines_;
  std::array<Ref<CityFigure>, CityFigure::Count> places_;
};

}  // namespace zaro
