// The line-up against the bosses of both wars.
#pragma once
#include "features/guildwar/boss_ui.h"
#include "features/lineup/line_frame.h"

namespace zaro {

// Heroes and angels who have fought the boss already can't be placed again.
class BossLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);  // a BossOpen

 protected:
  void checkLineupInfo() override {}
  void onInitHero(LineUnit& hero) override;
  void onInitAngel(LineUnit& angel) override;
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  bool compareAngel(const LineUnit& a, const LineUnit& b) const override;
  bool canUpHero(const LineUnit& hero, bool byHand = false) override;
  bool canUpAngel(const LineUnit& angel, bool byHand = false) override;
  void onEnterFight() override;

 private:
  BossOpen open_;
};

}  // namespace zaro
