// The square tokens of a line-up: a hero or an angel with its level, and whatever the screen marks it with. A token
// shows one LineUnit; give it another, and nothing of the former is left. Its position is its middle.
#pragma once
#include "model/line_up.h"
#include "qx/mm_node.h"
#include "widgets/portrait.h"

namespace zaro {

class MMSButton;

class LineCoin : public MMNode {
 public:
  static constexpr Size kSize{97, 96};
  enum class Place { List, LineUp, Enemy, Dragged };

  void ctor(Place place, const Ref<LineUnit>& unit = {});
  void updateData(const Ref<LineUnit>& unit);
  const Ref<LineUnit>& unit() const { return unit_; }
  MMSButton& touch() { return *touch_; }
  void showFace(bool shown) { face_->setVisible(shown); }  // hidden while its double is dragged

  void dark(bool on);       // stands on the line-up already: dark, with a check mark
  void darkCoin(bool on);   // can't be placed
  void skullDark(bool on);  // has fallen
  void showCover(bool on);
  void flashRect();
  void showHireButton(bool breathes);  // in place of a unit

 protected:
  virtual Ref<MMPortrait> portraitOf(const LineUnit* unit) const = 0;
  virtual bool isFallen(const LineUnit& unit) const = 0;

 private:
  void addPart(const Ref<Node>& part, float x, float y, int z);
  void showUnit();
  void showBars();
  void showMarks();
  void showTextMark(const char* key);
  void showActivityInfo();
  void showRecovery(LineActivity::Recovery recovery);

  Place place_ = Place::List;
  Ref<LineUnit> unit_;
  Ref<MMSButton> touch_;
  Ref<Node> face_, activity_;
  Ref<MMPortrait> portrait_;
  Ref<Node> check_, cover_;
  bool isDark_ = false;
};

class LineHeroCoin : public LineCoin {
 protected:
  Ref<MMPortrait> portraitOf(const LineUnit* unit) const override;
  bool isFallen(const LineUnit& unit) const override { return unit.hp && unit.hp->value <= 0; }
};

class LineAngelCoin : public LineCoin {
 protected:
  Ref<MMPortrait> portraitOf(const LineUnit* unit) const override;
  bool isFallen(const LineUnit& unit) const override { return unit.isDead; }
};

}  // namespace zaro
