// Three teams against three, over the whole window: before a fight, where the player may still change them, and after
// it, where each of the three can be watched.
#pragma once
#include "battle/scene/fight_extras.h"
#include "features/toparena/team_views.h"
#include "model/missed_gains.h"

namespace zaro {

struct ClashResult {
  bool defended = false;
  std::array<bool, kTopTeams> won{};  // by the player
  std::array<FoughtTeam, kTopTeams> own, enemy;
  std::array<int64_t, kTopTeams> records{};
};
ClashResult resultOf(const proto::TopArenaFightRes& reply);
ClashResult resultOf(const proto::TopArenaReport& report);

// Brings the player back to the result after one of its fights was watched.
struct ClashReplay : WatchedFight {
  explicit ClashReplay(const ClashResult& result) : WatchedFight(result.defended), result(result) {}
  ClashResult result;
};

struct ClashActions {
  std::function<void(const proto::TopArenaFightRes&)> shown{};  // all of a result was seen
  std::function<void()> closed{};
};

class ClashPanel : public MMNode {
 public:
  void ctor(const TopTeams& own, const proto::TopArenaEnemy& enemy, const ClashActions& actions);
  void ctor(const ClashResult& result, const ClashActions& actions);
  void onBack();

 private:
  struct Row {
    Ref<TeamLine> own, enemy;
    Ref<AbilityNum> ownAbility, enemyAbility;
    Ref<Node> versus;
    Ref<Sprite> badge;
    Ref<MMSButton> replay;
  };
  void build(const ClashActions& actions);
  Row makeRow(int team);
  void updateOwnLine(const TopTeams& teams);
  void openLine();
  void fight();
  void onFought(const proto::TopArenaFightRes& reply);
  void changeHideCall();  // what only matters before a fight goes
  void lineAction(int team);
  void VictoryShowAction(int team, bool animated);
  void setDiedPlayerGray(int team);
  void setLeavable(bool leavable);  // by the back button, or into one of the fights
  void close();

  ClashActions actions_;
  TopTeams own_;
  proto::TopArenaEnemy enemy_;
  ClashResult result_;
  proto::TopArenaFightRes reply_;
  std::vector<Row> rows_;
  SwapButtons swap_;
  Ref<MMSButton> back_, fight_, adjust_;
  UnheardAnswer unheard_;
};

}  // namespace zaro
