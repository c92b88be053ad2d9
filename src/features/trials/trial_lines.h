// The line-ups before a gold trial (opens with LevelLineOpen) and before a stage of the hero trial (HeroTryOpen).
#pragma once
#include "features/lineup/line_frame.h"

namespace zaro {

namespace proto {
class GoldTrailsInfoRes;
class HeroTrialIntoRes;
}  // namespace proto

// A new day has other trials: then the player is back at their choice.
class TrialLine : public LineFrameHireGuild {
 public:
  void ctor(const std::string& lineType, const OpenArgs& data, const char* choice);

 protected:
  virtual bool isToday() const = 0;

 private:
  void onRecord();

  const char* choice_ = nullptr;
};

// The gold trial's line-up: it shows how much more gold the team's stars bring.
class CoinLine : public TrialLine {
 public:
  void ctor(const OpenArgs& data);

 protected:
  bool isToday() const override;
  void freshUIInfo() override;
  void onEnterFight() override;

 private:
  void fight(const proto::GoldTrailsInfoRes& reply);

  int stage_ = 0;
  Ref<MMLabel> txt_star_, txt_gold_;
};

// Heroes of the trial's vocation come first.
class HeroTryLine : public TrialLine {
 public:
  void ctor(const OpenArgs& data);

 protected:
  bool isToday() const override;
  void onInitHero(LineUnit& hero) override;
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  void onEnterFight() override;

 private:
  void fight(const proto::HeroTrialIntoRes& reply);

  Row tryInfo_;  // of herotrials_stage_info
};

}  // namespace zaro
