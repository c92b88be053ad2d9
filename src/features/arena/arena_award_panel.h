// What the day's arena score brings: a chest at each step of a bar that grows with the score.
#pragma once
#include "widgets/dialog.h"

namespace zaro {

class ArenaAwardPanel : public MMDialog {
 public:
  void ctor();
};

}  // namespace zaro
