// How the first war stands: which guild holds how much, who did most lately, and when the rankings are settled. Needs
// no map.
#pragma once
#include "features/guildwar/war_window.h"
#include "proto/guildwar.pb.h"

namespace zaro {

class SociatyBattleSituation : public WarWindow {
 public:
  void ctor(const OpenArgs& data);

 private:
  void ask();
  void update(const proto::WarRankRes& reply);
  void showMvp(const proto::WarMvp& mvp);

  Ref<Node> content_;
};

}  // namespace zaro
