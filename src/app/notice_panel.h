// A longer text of the operator, with one or two buttons: the login notice, and the offer of an update.
#pragma once
#include <functional>
#include <string>

#include "widgets/dialog.h"

namespace zaro {

struct NoticeOptions {
  std::string title;
  std::string message{};  // stands out above the buttons
  std::string okTitle;
  std::function<void()> ok;
  std::string cancelTitle{};  // none: a single button
  std::function<void()> cancel{};
  Owner target;  // who waits for the answer
};

class NoticePanel : public MMDialog {
 public:
  // Paragraphs of the notice stand between "|".
  static void open(NoticeOptions options, const std::string& notice);
  void ctor(NoticeOptions options, const std::string& notice);
};

}  // namespace zaro
