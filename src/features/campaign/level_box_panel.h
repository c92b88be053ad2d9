// In the corner of the campaign's map: the chapters' star boxes, and the way to sweep with tickets. Its position is the
// window's lower left corner.
#pragma once
#include "model/role_data.h"
#include "widgets/gui_creator.h"

namespace zaro {

class LevelBoxPanel : public MMNode {
 public:
  void ctor();

 private:
  void openBoxes();
  void updateBox();
  void updateRedDot(const bool& anywhere);
  void updateTickets();
  void onItemChange(const ItemChange&) { updateTickets(); }
  void onPlayerChange(const FieldChanges&) { updateTickets(); }
  void fadeOut();
  void fadeIn();

  Ref<MMSButton> box_, tickets_;
  Ref<Node> ring_;
  Ref<MMLabel> ticketNum_;
};

}  // namespace zaro
