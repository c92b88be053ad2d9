// What the guild's activity of the day gives every member, once each.
#pragma once
#include "proto/guild.pb.h"
#include "tables/row.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"

namespace zaro {

class SociatyMainAwardBox : public MMWidget {
 public:
  static constexpr Size kSize{605, 110};
  void ctor(const Row& award, int index, std::function<void(MMSButton& button)> claim);
  void setState(bool reached, bool claimed);

 private:
  std::function<void(MMSButton&)> claim_;
  Ref<Node> state_;
  int index_ = 0;
};

class SociatyMainAwardPanel : public MMDialog {
 public:
  // `claimed` hears which award the player has taken.
  void ctor(const proto::Guild& guild, std::function<void(int index)> claimed);

 private:
  void claim(MMSButton& button, int index);
  Ref<MMListView> list_;
  std::function<void(int)> claimed_;
};

}  // namespace zaro
