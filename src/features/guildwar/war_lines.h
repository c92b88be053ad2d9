// The line-ups before the attacks of a guild war. Fighters bring what earlier fights of the attack have left of them;
// in the first war each fight tires them as well.
#pragma once
#include "battle/scene/fight_extras.h"
#include "battle/scene/result_request.h"
#include "features/guildwar/war_ways.h"
#include "features/lineup/line_frame.h"

namespace zaro {

// What comes back with the end of such a fight.
struct WarFight : GuildFight {
  War war = War::First;  // whose sea it began on
  WarMineRef mine;
  int event_id = 0;
  std::optional<proto::SpardaMineOutRes> outcome{};  // of a fight that is only watched
};

class SociatyBattleLine : public LineFrameHireGuild {
 protected:
  void ctor(const char* lineType, const OpenArgs& data);

  virtual bool tires() const { return true; }  // fighters have activity, and lose some
  virtual void askLine() = 0;                  // as it stands now
  void askLineBy(const Message& request);
  bool showHire() const override { return g_war && g_war->hireTime < g_war->hireTotalTime; }
  MercenaryPickerOpen getHireGuildUIData() override;
  void onInitHero(LineUnit& hero) override;
  void onInitAngel(LineUnit& angel) override;
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  bool compareAngel(const LineUnit& a, const LineUnit& b) const override;
  bool canUpHero(const LineUnit& hero, bool byHand = false) override;
  bool canUpAngel(const LineUnit& angel, bool byHand = false) override;
  void onClickLeftHero(const Ref<LineUnit>& hero) override;
  void onClickLeftAngel(const Ref<LineUnit>& angel) override;

  proto::WarAttackers getLineInfo() const;
  FightInput fightOf(int fightType, const proto::WarFightRes& reply) const;
  void leave() { LineFrameHireGuild::onBackHandler(); }

  WarLineOpen uiData;

 private:
  void showLine(const proto::WarLineRes& reply);
  int cost() const { return uiData.serverData.terms().tires(); }  // in activity, of each fighter
  bool isRested(const LineUnit& unit, bool byHand) const;
  int restRank(const LineUnit& unit) const;
  bool offerRest(const LineUnit& unit, UnitKind kind, const std::string& name);
  void showRest(const google::protobuf::RepeatedPtrField<proto::WarActivity>& activities);
  const proto::TrialUnit* getLiveInfo(UnitKind kind, int entry) const;
  std::shared_ptr<LineActivity> getActivityInfo(UnitKind kind, int entry) const;
};

// Against a mine of the first war.
class SociatyBattleResLine : public SociatyBattleLine {
 public:
  void ctor(const OpenArgs& data);  // a WarLineOpen

 protected:
  void askLine() override;
  void onEnterFight() override;
  void onBackHandler() override;

 private:
  bool isOver() const;
};

// Against a monster on its map.
class SociatyBattleEventLine : public SociatyBattleLine {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void askLine() override;
  void onEnterFight() override;
  void onBackHandler() override;
};

// Against a defence team of the second war: fought by the player, or by the server at once.
class GuildBattleResLine : public SociatyBattleLine {
 public:
  void ctor(const OpenArgs& data);

 protected:
  bool tires() const override { return false; }
  void askLine() override;
  void createOptionPanel() override;
  void startFight() override;
  void onEnterFight() override;

 private:
  void onAutoFight(const proto::WarFightRes& begun);
  void showAutoFight(const proto::WarFightRes& begun, const proto::SpardaMineOutRes& result);

  ResultRequest result_;  // of a fight that the server fights
  Ref<MMSButton> btn_quick;
  bool isFightAuto = false;
};

}  // namespace zaro
