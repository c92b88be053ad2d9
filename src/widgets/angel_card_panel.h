// An angel on a card of 440 x 584: her head, level and stars, and what her two skills do. With enough soul stones a tap
// on her head summons her or raises her star. Its position is its middle.
#pragma once
#include "model/role_data.h"
#include "widgets/mm_button.h"

namespace zaro {

class AngelTrainSkillPanel : public MMNode {
 public:
  static constexpr Size kSize{440, 584};
  void ctor(int angelEntry, bool locked = false);  // locked: shows her only

 private:
  void refresh();
  void onHead();
  void onAngel(const AngelChange& change);
  void onItems(const ItemChange& change);

  int angel_ = 0;
  bool locked_ = false;
  Ref<MMSButton> head_;
  Ref<Node> details_;
};

}  // namespace zaro
