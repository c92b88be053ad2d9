// One open mail: its text, what is attached, and the button that takes it.
#pragma once
#include <functional>

#include "proto/mail.pb.h"
#include "widgets/mm_button.h"

namespace zaro {

class EmailInfoPanel : public MMNode {
 public:
  static constexpr Size kSize{1000, 590};
  // `back` is called when the player has seen what it brought.
  void ctor(const proto::Mail& mail, std::function<void()> back);

 private:
  void askToRead();
  void onTold();
  void showAttachments();
  void showTaken(bool animated);

  proto::Mail mail_;
  std::function<void()> back_;
  Ref<MMSButton> take_;
  Ref<Node> rewards_;
};

// Mails may bring a link; it opens outside the game. Null for a mail without one.
Ref<MMSButton> createLinkButton(const proto::Mail& mail, const char* titleKey);

}  // namespace zaro
