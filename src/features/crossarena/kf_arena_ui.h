// The cross-server arena: one enemy at a time, stars and medals instead of ranks. Opens with a KFArenaOpen.
#pragma once
#include "features/crossarena/kf_line.h"
#include "features/crossarena/medal_panel.h"
#include "features/crossarena/search_panel.h"

namespace zaro {

struct KFArenaOpen {
  std::shared_ptr<FightExtra> before{};  // the CrossFight that has just been won
};

class KFArenaUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onEnter() override;
  void onHelpHandler() override;  // the rules, and what the season will bring

 private:
  enum Status { Ready, Cooling, NoFights };
  void buildTop();
  void buildBottom();
  void onTold();
  void onSeason(const proto::BattlefieldSeasonPrizeQueryRes& season);
  void refreshFights();  // how many are left, and what the start button does
  Status status() const;
  void onStart();
  void search();
  void openLine(bool resume);
  void resume();  // an enemy waits
  void onLineBack(const std::string& lineType);
  void buyFights();
  void showReports();
  void showMarket();

  KFArenaOpen open_;
  std::vector<std::shared_ptr<void>> off_;  // nothing else opens while an enemy is looked for
  Ref<KFArenaTopPanel> topPanel_;
  Ref<KFArenaXZPage> prizes_;
  Ref<KFArenaHeroInfoBox> enemyBox_;
  Ref<Node> vsImg_;
  Ref<MMLabel> cooldown_, fights_, wait_;
  Ref<MMSButton> addBtn_, startBtn_, shopBtn_, recordsBtn_, marketBtn_;
};

}  // namespace zaro
