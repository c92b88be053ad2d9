// A window in which the player chooses one of his heroes or angels, in two columns.
#pragma once
#include <string>

#include "services/colors.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class UnitChoice : public MMDialog {
 public:
  void ctor(const std::string& title);

 protected:
  Ref<MMListView> addList();  // for UnitCells
};

// One of them: portrait, vocation or type, name and level on a ground that can be pressed.
class UnitCell : public MMNode {
 public:
  static constexpr Size kSize{440, 164};
  static constexpr Vec2 kMore{170, 46};  // the left end of a line below the level, which is free

  void ctor(const Ref<Node>& portrait, const std::string& badge, const std::string& name, Color color, int level,
            const std::string& buttonName);
  MMSButton& button() { return *button_; }

 private:
  Ref<MMSButton> button_;
};

}  // namespace zaro
