// The line-up before a fight of the trial: everybody stands there with the wounds of the floors below.
#pragma once
#include "features/angeltrial/battle_select_panel.h"
#include "features/lineup/line_frame.h"

namespace zaro {

class AngelTryLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);  // a TrialChoice

 protected:
  void onInitHero(LineUnit& hero) override;
  void onInitAngel(LineUnit& angel) override;
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  void onInitFightHero(FightUnitEntry& unit) const override;
  void onInitFightAngel(FightUnitEntry& unit) const override;
  void onEnterFight() override;

 private:
  void enter(const proto::AngeltrialsFightingRes& reply);
  void onTold();
  TrialChoice choice_;
};

}  // namespace zaro
