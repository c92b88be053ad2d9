// The three teams that defend all mines of the player in the second war: side by side, to arrange or to exchange.
#pragma once
#include <array>

#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"

namespace zaro {

class GuildBattleMineDefenceTeamPanel : public MMNode {
 public:
  static constexpr Size kSize{280, 400};
  struct Clicks {
    std::function<void()> edit, choose, exchange, cancel;
  };
  void ctor(int team, Clicks clicks);

  using Units = std::array<int, 7>;  // the angel, then hero slots 1 to 6
  void updateData(const Units& units);
  const Units& units() const { return units_; }
  bool isEmpty() const { return empty_; }
  int getTotalAbility() const { return totalAbility_; }

  enum Exchange { None, Choosing, Chosen, Other };
  void setExchange(Exchange exchange);

 private:
  Units units_{};
  int totalAbility_ = 0;
  bool empty_ = true;
  Ref<Node> team_, power_;
  std::array<Ref<MMSButton>, 3> buttons_;  // choose, cancel, exchange
};

class GuildBattleMineDefence : public WarWindow {
 public:
  void ctor(const OpenArgs& data);  // a std::vector<int>: the units of the three teams, one after the other

 private:
  void updateLayInfo();
  std::vector<int> getCurrentLineInfo() const;
  void edit(int team);
  void setExchange(int chosen);  // 0: none
  void exchange(int other);
  void showTip();

  std::array<Ref<GuildBattleMineDefenceTeamPanel>, 3> teamList;
  Ref<MMLabel> powerLabel, tip_;
  Ref<MMSButton> exchange_;
  bool isShowExchange = false;
  int startExchangeTarget = 0, descIndex = 1;
};

}  // namespace zaro
