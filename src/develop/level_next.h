// Wins the next stage of the campaign without showing the fight: the saved line-up fights it on the server.
#pragma once
#include "model/line_up.h"
#include "widgets/mm_button.h"

namespace zaro {

class LevelNext : public MMNode {
 public:
  void ctor();

 private:
  void enter();
  void fight(int level, const LineUp& team);
  void leave(int level, const LineUp& team);

  Ref<MMSButton> button_;
};

}  // namespace zaro
