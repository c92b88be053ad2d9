// What the player reads and presses during a battle: his fighters at the lower edge, counters and the time at the
// upper, the buttons for automatic fighting and for leaving.
#pragma once
#include "battle/hud/casting_panels.h"
#include "widgets/gui_creator.h"

namespace zaro {

class BattleUI : public BattleHud {
 public:
  void ctor(BattleScene& scene);

  void showInScene(bool show, float seconds, bool withTopBar) override;
  void showTopBar(bool show, float seconds) override;
  void onFightStateChange(bool isFight) override;
  void autoShowStopBtn(bool show) override;
  void updateCountDown(int seconds) override;
  void updateCopyBattleProgress(int current, int total) override;
  void showDamage(int64_t total) override;

  void addUnit(const BattleUnit& unit) override;
  void onExchange(const BattleUnit& leaving, const BattleUnit& unit) override;
  void showHeadIconEffect(const BattleUnit& unit, const std::string& text, Color color, float size) override;
  Vec2 bagPosition(const DropRecord& drop) const override;
  void showAddBag(const DropRecord& drop) override;

  void onUseSkillRequest(Node& heroItem) override;
  bool useAngelSkillRequest(int spell) override;

 private:
  // A number on its plate, with the icon at its left end.
  struct Counter {
    Ref<Node> icon;
    Ref<MMLabel> text;
    float iconScale = 1;
    int64_t count = 0;
  };
  void addPlate(Size size, float x);
  Counter addCounter(float x, const std::string& picture, float iconScale, const std::string& name);
  void pulse(Counter& counter);
  void initAutoBtn();
  void initAutoLockBtn();
  void initStopBtn();
  void initDamagePanel();
  void cheat(bool toughness);
  void slide(Node* node, float to, bool shown, float seconds);

  BattleScene* scene_ = nullptr;
  Ref<MMNode> topContainer_;
  Ref<BattleHeroPanel> roleContainer_;
  Ref<BattleAngelPanel> angelPanel_;
  Ref<MMSButton> autoBtn_, stopBtn_;
  Ref<MMLabel> curFightLabel_, damageNumLabel_;
  Counter coins_, boxes_, time_;
  bool show_ = false;
};

// A window over a fight that holds still: leave it, or go on. Fights ask with the stop button instead.
class BattlePauseLayer : public MMNode {
 public:
  void ctor(std::function<void()> leave, std::function<void()> goOn);
  void show();  // over everything
  void hide();

 private:
  std::function<void()> goOn_;
};

// Points to the next wave; a tap anywhere near it lets the heroes walk on.
class BattleNextArrow : public MMNode {
 public:
  void ctor();
};

}  // namespace zaro
