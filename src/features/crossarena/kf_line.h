// The line-up against an enemy of another server, with a hired hero. Opens with a KFLineOpen.
#pragma once
#include "features/crossarena/hero_market.h"
#include "features/lineup/line_frame.h"

namespace zaro {

struct KFLineOpen {
  bool autoSave = false;  // goes on with a line-up that was begun for this enemy
};

class KFLine : public LineFrameHireGuild {
 public:
  void ctor(const OpenArgs& data);

 protected:
  bool mayHire() const override { return true; }
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;  // in the order of the player's heroes
  void checkLineupInfo() override;
  void showHireList() override;
  void onEnterFight() override;
  void onBackHandler() override;

 private:
  static Ref<LineUnit> unitOf(const proto::BattlefieldMercenary& hero);
  void begin();
  void enter(const proto::BattlefieldFightBeginRes& reply);

  KFLineOpen open_;
  proto::BattlefieldMercenary chosen_;  // whom the player would hire
};

}  // namespace zaro
