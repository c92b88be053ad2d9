// A titled box with a text to scroll, over a mask; a tap beside it closes it.
//
//   HelpPanel::open(getTxt("x01001"), getTxt("x01002"));
#pragma once
#include <string>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

// A picture story that explains a screen opens and has shown its last page: help panels step aside meanwhile.
inline constexpr Event<> open_the_leadpageview_event{"open_the_leadpageview_event"};
inline constexpr Event<> lead_page_last_cell_btn_click_event{"lead_page_last_cell_btn_click_event"};

class HelpPanel : public MMNode {
 public:
  static constexpr Size kSize{626, 650};

  static Ref<HelpPanel> open(const std::string& title, const std::string& text);

  // `footer` leaves so much room below the text for nodes that the caller adds.
  void ctor(const std::string& title, const std::string& text, float footer = 0);
  void show(Node* parent = nullptr);  // in the parent's middle; over all screens without one
  void close() { removeFromParent(); }

 private:
  void stepAside() { setVisible(false); }
  void comeBack() { setVisible(true); }
};

}  // namespace zaro
