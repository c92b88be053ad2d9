// Another player's card: profile, defence line-up, and the way to a friendly fight. Opens with a PlayerCardOpen.
#pragma once
#include <map>

#include "features/lineup/line_frame.h"
#include "proto/profile.pb.h"
#include "shell/open/player_card_open.h"
#include "widgets/arena/line_up_tip.h"

namespace zaro {

// What cards have shown since the login: opened again, they show it at once.
struct KnownPlayers {
  struct Player {
    proto::PlayerProfile profile;
    bool hasProfile = false;
    google::protobuf::RepeatedPtrField<proto::ArenaHero> heroes;
    proto::ArenaAngel angel;
  };
  std::map<std::pair<int64_t, int64_t>, Player> players;  // by district and id
};
extern KnownPlayers* g_knownPlayers;

class ChallengeRoleDetailInfo : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;  // after a friendly fight that never began

 private:
  void setShown(bool shown);
  void buildProfile();
  void buildLineUp();
  void ask();
  void showProfile(const proto::PlayerProfile& profile);
  void showDefence(const ArenaHeroes& heroes, const proto::ArenaAngel& angel);
  void onLineUp(const proto::LineUpNtf& now) { showDefence(now.heroes(), now.angel()); }
  void refreshChallenge();
  void challenge();

  KnownPlayers::Player& known() { return g_knownPlayers->players[{player_.district, player_.player_id}]; }

  PlayerCardOpen player_;
  bool lineUpKnown_ = false;
  Ref<MMLabel> server_, guild_, nobility_, power_, hint_;
  Ref<Node> nobilityIcon_;
  Ref<MMLineUpCell> lineUp_;
  Ref<MMSButton> challengeBtn_;
};

// The player's own line-up for it. Opens with the same.
class ChallengeBattleLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnterFight() override;

 private:
  void watch(int64_t record);

  PlayerCardOpen player_;
};

// What a friendly fight carries: the way back.
struct ChallengeFight : FightExtra {
  explicit ChallengeFight(std::function<void()> back) : back(std::move(back)) {}
  std::function<void()> back;
};

}  // namespace zaro
