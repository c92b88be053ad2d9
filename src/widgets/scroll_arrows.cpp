/*
 * Places pairs of arrow buttons. Those beside a list compare in each update how far its content
 * has moved with how far it can, and show or hide by that; the list is held weakly, so once it is
 * gone they stay hidden. The turning pair keeps no such watch and only hands a direction to the
 * caller's function.
 */
#include "widgets/scroll_arrows.h"

#include "qx/node_effects.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

class ScrollArrows : public Node {
 public:
  void ctor(ScrollView& list, float apart) {
    list_ = &list;
    float y = list.y() + list.height() / 2;
    left_ = add("left", {list.x() - apart, y}, -1);
    right_ = add("right", {list.x() + list.width() + apart, y}, 1);
    scheduleUpdate();
    update(0);
  }
  void update(float) override {
    bool shown = list_ && list_->isVisible();
    // The content's x is 0 at the left end and -room() at the right one; a pixel of slack keeps
    // rounding from showing an arrow there.
    left_->setVisible(shown && list_->inner().x() < -1);
    right_->setVisible(shown && room() + list_->inner().x() > 1);
  }

 private:
  float room() const { return list_ ? list_->inner().width() - list_->width() : 0; }
  Ref<MMSButton> add(const std::string& side, Vec2 place, float step) {
    auto arrow = createButton(g_load_ui + "hero_train_arrow_" + side + ".png", "", place, "scroll_" + side);
    arrow->setScale(0.7f);
    arrow->setOnClickHandlerWithSound([this, step] {
      // One page as a percentage: a list 400 wide over content of 1200 has 800 of room, so a tap
      // adds 50. The check prevents a division by zero and covers a list that is gone, whose
      // room() is 0.
      if (room() > 0) list_->scrollToPercent(list_->percent() + step * 100 * list_->width() / room(), 0.3f);
    });
    addChild(arrow);
    return arrow;
  }

  Weak<ScrollView> list_;
  Ref<MMSButton> left_, right_;
};

}  // namespace

void addScrollArrows(ScrollView& list, float apart) { list.parent()->addChild(make<ScrollArrows>(list, apart), 1); }

std::array<Ref<MMSButton>, 2> addTurnArrows(Node& screen, const TurnArrows& arrows,
                                            const std::function<void(int step)>& turn) {
  auto add = [&](const char* side, const std::string& name, float x, int step) {
    auto arrow = add_btn(g_load_ui + "level_btn_arrow_" + side + ".png", name, x, arrows.y, &screen);
    arrow->setCoolTime(0);  // quick taps lead on and on
    arrow->setOnClickHandlerWithSound([turn, step] { turn(step); });
    shimmer(arrow.get());
    return arrow;
  };
  return {add("left", arrows.former, arrows.left, -1), add("right", arrows.later, arrows.right, 1)};
}

}  // namespace zaro
