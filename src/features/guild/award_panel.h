// What the guild's activity of the day gives every member, once each.
#pragma once
#include "tables/row.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"

namespace zaro {

class SociatyMainAwardBox : public MMWidget {
 public:
  static constexpr Size kSize{605, 110};
  void ctor(const Row& award, int index);
  void showState();

 private:
  void claim(MMSButton& button);

  Row award_;
  Ref<Node> state_;
  int index_ = 0;
};

class SociatyMainAwardPanel : public MMDialog {
 public:
  void ctor();

 private:
  void onTold();

  Ref<Node> total_;
  Ref<MMListView> list_;
};

bool hasActivityAward();  // one waits

}  // namespace zaro
