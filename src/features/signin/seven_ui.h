// An award for each of the first seven days of play. Missed claims wait.
#pragma once
#include "proto/change.h"
#include "shell/base_ui.h"

namespace zaro {

class SevenUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;

 private:
  void showDays(float scrollSeconds);
  Ref<Node> makeDay(int day, const std::string& drops);
  void claim(MMSButton& button, int day);
  void onPlayerChange(const FieldChanges& changes);

  Ref<MMNode> frame_;
  Ref<MMListView> list_;
};

}  // namespace zaro
