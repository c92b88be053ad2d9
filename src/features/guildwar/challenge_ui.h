// A mine of the second war: who gathers there and how much can be taken. Whoever robs it has to beat the holder's
// defence teams one after the other, in limited time and with limited fights.
#pragma once
#include <array>

#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"

namespace zaro {

// One defence team.
class IslandsChallengeSelectedBox : public MMNode {
 public:
  static constexpr Size kSize{336, 350};
  void ctor(int number, std::function<void()> attack);

  struct Attack {
    int current;  // the number of the team that is to be beaten now
    const google::protobuf::RepeatedPtrField<proto::TrialUnit>& lives;
  };
  // null: nobody stands there.
  void show(const proto::WarDefenceTeam* team, const std::optional<Attack>& attack = {});

 private:
  int number_ = 0;
  std::function<void()> attack_;
  Ref<Node> content_;
  Ref<MMSButton> button_;
};

class IslandsChallengeUI : public WarWindow {
 public:
  void ctor(const OpenArgs& data);  // an IslandsChallengeOpen
  void show() override;

 protected:
  void onBackHandler() override;

 private:
  void showMine();
  void clickAttack();
  void beginAttack();
  void askAttack(bool goOn);  // or begins one
  void goOn(const int& mine);
  void showBuyAlertPanel();
  void startAttack(const proto::WarRobRes& reply);
  void slideTime(bool in);
  void stopAttack(const char* why = nullptr);  // given up, or over
  void showTeams(const google::protobuf::RepeatedPtrField<proto::WarDefenceTeam>& teams,
                 const std::optional<IslandsChallengeSelectedBox::Attack>& attack = {});
  void showRobTimes();
  void onTold();

  IslandsChallengeOpen mine_;
  bool isSelfGuildisland = false, isAttack = false;
  std::array<Ref<IslandsChallengeSelectedBox>, 3> boxList;
  Ref<Node> peace_, war_;  // what shows while no attack runs, and during one
  Ref<Node> timePanel;
  Ref<MMLabel> robTimes_, attackTime_, fights_;
  Ref<MMSButton> btn_attack;
};

}  // namespace zaro
