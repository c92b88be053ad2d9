// The small windows of the player's page: a new name, a gift code, sounds, reminders.
#pragma once
#include "proto/change.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"

namespace zaro {

class MMTextField;

// A question, a field for the answer, and two buttons.
class InputPanel : public MMDialog {
 public:
  struct Texts {
    std::string title, question, placeholder;
  };
  void ctor(const Texts& texts, int maxLength);

 protected:
  virtual void onSure() = 0;

  Ref<MMTextField> inputTfd_;
  Ref<MMSButton> okBtn_;
};

class ChangeNamePanel : public InputPanel {
 public:
  void ctor();

 private:
  void onSure() override;
  void onPlayerChange(const FieldChanges&) { showPrice(); }
  void showPrice();

  Ref<Node> price_;
};

class ExchangePanel : public InputPanel {
 public:
  void ctor();

 private:
  void onSure() override;
};

class AudioSettingPanel : public MMDialog {
 public:
  void ctor();
};

class SystemSetPanel : public MMDialog {
 public:
  void ctor();
};

}  // namespace zaro
