// How often the player may still attack in an arena, and when: attacks left with a button that buys more, and either
// the cool-down with a button that ends it, or one that asks for other opponents. Whoever owns the panels asks the
// server; the button that was pressed stays off until then. They show what they were given last.
#pragma once
#include "model/attack_limits.h"
#include "widgets/mm_button.h"

namespace zaro {

class MMLabel;
class ResIconNum;
using ButtonAction = std::function<void(MMSButton& button)>;

class CdPanel : public MMNode {
 public:
  static constexpr Size kSize{250, 112};
  void ctor(const std::string& caption, ButtonAction clear, ButtonAction refresh);
  void updateCdHdr(const AttackLimits& limits);
  void askToClear(const char* question = "d00098");

 private:
  void askToRefresh();

  AttackLimits limits_;
  ButtonAction clear_, refresh_;
  Ref<MMLabel> caption_, time_, others_, free_;
  Ref<ResIconNum> price_;
  Ref<MMSButton> clearBtn_, refreshBtn_;
};

class ChallengeTimesPanel : public MMNode {
 public:
  static constexpr Size kSize{250, 44};
  void ctor(const std::string& caption, ButtonAction buy);
  void updateNumHdr(const AttackLimits& limits);
  void askToBuy(bool usedUp = false);  // usedUp: since no attacks are left

 private:
  AttackLimits limits_;
  ButtonAction buy_;
  Ref<MMLabel> number_;
  Ref<MMSButton> addBtn_;
};

}  // namespace zaro
