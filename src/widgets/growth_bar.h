// How far something has grown that is fed: its level, and on a bar the experience towards the next one. It shows
// beforehand what chosen food would bring, and runs there once it has been eaten.
#pragma once
#include <functional>

#include "tables/growth.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

// 84 pixels high; its position is its lower left corner.
class GrowthBar : public MMNode {
 public:
  using Need = std::function<int64_t(int level)>;          // what fills a level; 0: there is no next one
  void ctor(float width, std::string topMark = " (Max)");  // behind the last level

  void show(int level, int64_t exp, int top, Need need);
  void preview(const LevelGain& gain);  // one that took nothing ends the preview
  void tellGain(int64_t exp);           // food is on its way: what it brings rises from the bar
  // Runs to the new level and experience; called again meanwhile, it goes on from where the bar stands.
  void rise(int level, int64_t exp, std::function<void()> done = {});
  bool isRising() const;
  Vec2 target() const { return bar_->toWorld({bar_->width() / 2, bar_->height() / 2}); }  // where food flies to

 private:
  void showExp(int level, int64_t exp);
  std::string levelText(int level) const;

  Ref<MMLabel> level_, nextLevel_, gain_;
  Ref<Node> arrow_, ahead_;  // the part of the bar that food would add
  Ref<ClipRect> aheadWindow_;
  Ref<MMProcessBar> bar_;
  std::string topMark_;
  Need need_;
  int now_ = 0, top_ = 0;
  int64_t exp_ = 0, gained_ = 0;  // gained_: what gain_ says
};

// Fades to half and back until its actions are stopped: what is only a promise.
void promise(Node& node, bool shown);

}  // namespace zaro
