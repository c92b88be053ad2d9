#include "widgets/scroll_arrows.h"

#include "engine/action.h"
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
    float offset = list_ ? list_->inner().x() : 0;
    left_->setVisible(offset < -1);
    right_->setVisible(room() + offset > 1);
  }

 private:
  float room() const { return list_ ? list_->inner().width() - list_->width() : 0; }
  Ref<MMSButton> add(const std::string& side, Vec2 place, float step) {
    auto arrow = createButton(g_load_ui + "hero_train_arrow_" + side + ".png", "", place, "scroll_" + side);
    arrow->setScale(0.7f);
    arrow->setOnClickHandlerWithSound([this, step] {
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

void addTurnArrows(Node& screen, const TurnArrows& arrows, const std::function<void(int step)>& turn) {
  for (int step : {-1, 1}) {
    bool left = step < 0;
    auto arrow = add_btn(g_load_ui + (left ? "level_btn_arrow_left.png" : "level_btn_arrow_right.png"),
                         left ? arrows.former : arrows.later, left ? arrows.left : arrows.right, arrows.y, &screen);
    arrow->runAction(act::repeatForever(act::sequence({act::fadeTo(1, 127), act::fadeTo(1, 255)})));
    arrow->setOnClickHandlerWithSound([turn, step] { turn(step); });
  }
}

}  // namespace zaro
