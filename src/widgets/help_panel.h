// A titled box with a text to scroll: HelpPanel::open(getTxt("x01001"), getTxt("x01002"), this).
#pragma once
#include <string>

#include "widgets/dialog.h"

namespace zaro {

// A picture story that explains a screen opens and has shown its last page: help panels step aside meanwhile.
inline constexpr Event<> open_the_leadpageview_event{"open_the_leadpageview_event"};
inline constexpr Event<> lead_page_last_cell_btn_click_event{"lead_page_last_cell_btn_click_event"};

class HelpPanel : public MMDialog {
 public:
  static void open(const std::string& title, const std::string& text, const Owner& owner);  // over all screens

  // `footer` leaves so much room below the text for what the caller adds.
  void ctor(const std::string& title, const std::string& text, float footer = 0);

 private:
  void stepAside() { setVisible(false); }
  void comeBack() { setVisible(true); }
};

}  // namespace zaro
