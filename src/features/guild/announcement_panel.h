// Where the guild's officers write its announcement.
#pragma once
#include "widgets/dialog.h"

namespace zaro {

class SociatyMainAnnouncementPanel : public MMDialog {
 public:
  void ctor(const std::string& announcement, std::function<void(const std::string& text)> onOk);

  // The text without pictures such as emoji, which the game's font lacks.
  static std::string toTextString(const std::string& text);
};

}  // namespace zaro
