// The line-up against an enemy of another server, with a hired hero. Opens with a KFLineOpen.
#pragma once
#include "features/crossarena/hero_market.h"
#include "features/lineup/line_frame.h"

namespace zaro {

struct KFLineOpen {
  bool autoSave = false;  // goes on with a line-up that was begun for this enemy
  KFArenaHireHeroPanel::Offer offer{};
  int medalLevel = 1, medalStar = 0;  // before the fight
};

// The medal as it was before the fight, for the show afterwards.
struct CrossFight : FightExtra {
  int medalLevel = 1, medalStar = 0;
};

class KFLine : public LineFrameHireGuild {
 public:
  void ctor(const OpenArgs& data);

 protected:
  bool mayHire() const override { return true; }
  void checkLineupInfo() override;
  void showHireList() override;
  void onEnterFight() override;
  void onBackHandler() override;

 private:
  static Ref<LineUnit> unitOf(const proto::BattlefieldMercenary& hero);
  void begin();
  void enter(const proto::BattlefieldFightBeginRes& reply);

  KFLineOpen open_;
  proto::BattlefieldMercenary hired_;  // whom the player chose last
};

}  // namespace zaro
