// Line-ups for defence: several teams, of which one is shown. A fighter stands in one team only; tapping one who stands
// elsewhere leads there.
#pragma once
#include <array>
#include <map>

#include "features/guildwar/war_ways.h"
#include "features/lineup/line_frame.h"
#include "services/language_manager.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

class DefenceLine : public LineFrame {
 protected:
  using Team = std::array<int, 7>;  // the angel's entry, then those of hero slots 1 to 6; 0 is empty
  void ctor(const OpenArgs& data, std::map<int, Team> teams, int first);
  virtual void onSelectTeam(int team);
  static bool isEmpty(const Team& team) { return team == Team(); }
  static bool isComplete(const Team& team);  // heroes and an angel

  std::vector<Ref<LineUnit>> checkLeftHeroes() override;
  std::vector<Ref<LineUnit>> checkLeftAngels() override;
  void onInitHero(LineUnit& hero) override { hero.isOtherDefence = standsElsewhere(false, hero.entry); }
  void onInitAngel(LineUnit& angel) override { angel.isOtherDefence = standsElsewhere(true, angel.entry); }
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  bool compareAngel(const LineUnit& a, const LineUnit& b) const override;
  void initTitle() override { addPanels(); }
  void createOptionPanel() override;
  void checkLineupInfo() override {}
  bool canUpHero(const LineUnit& hero, bool byHand = false) override;
  bool canUpAngel(const LineUnit& angel, bool byHand = false) override;
  int lineUpHero(const Ref<LineUnit>& hero, const Placing& placing) override;
  void lineDownHero(const Ref<LineUnit>& hero) override;
  void lineUpAngel(const Ref<LineUnit>& angel, bool withVoice = false) override;
  void lineDownAngel() override;
  void onSwapHeroPos(int a, int b) override;
  std::string getNotFullTipText() const override { return getTxt("x05017"); }
  void onBackHandler() override { onCloseHandler(); }  // nothing is kept on the device

  const std::map<int, Team>& baseLineInfo() const { return baseLineInfo_; }
  std::map<int, Team> curLineInfo;
  int team = 0;  // the one that is shown

 private:
  int getRoleLineTeam(bool angel, int entry) const;  // 0: none
  bool standsElsewhere(bool angel, int entry) const;
  bool isFree(bool angel, const LineUnit& unit, bool byHand);

  std::map<int, Team> baseLineInfo_;
  bool switching_ = false;
};

// The first war: a team for each mine that the player holds, and for one that he has just won.
class SociatyBattleDefenceLine : public DefenceLine {
 public:
  void ctor(const OpenArgs& data);  // a WarDefenceOpen

 protected:
  void onSelectTeam(int mine) override;
  void startFight() override;
  void onEnterFight() override;
  void onBackHandler() override;

 private:
  void initMineList();
  static proto::WarSetDefencesReq requestOf(const std::map<int, Team>& teams);
  void send(const std::map<int, Team>& teams);
  void leave();

  WarDefenceOpen uiData_;
  struct Place {
    Row island;
    int number = 0;  // the mine's, on its island
  };
  std::map<int, Place> places_;  // by mine
  std::vector<int> mines_;       // as the server tells them, and last the one without a team
  std::map<int, Ref<Node>> mineIconList;
  Ref<MMScrollPanel> mineList_;
  int emptyMine = 0;  // has no team yet
};

// The second war: three teams that defend all of the player's mines.
struct GuildBattleDefenceOpen {
  int team_index = 1;
  std::vector<int> lineInfo;
};

class GuildBattleDefenceLine : public DefenceLine {
 public:
  void ctor(const OpenArgs& data);  // a GuildBattleDefenceOpen

 protected:
  void onSelectTeam(int team) override;
  void startFight() override;
  void onEnterFight() override;

 private:
  Ref<Node> badge_;
  Ref<MMSButton> last_, next_;
};

// Keeps the three teams; `saved` once the server has them, `refused` when it doesn't want them.
void saveDefences(const std::vector<int>& units, MMSButton& button, EventTarget* owner, std::function<void()> saved,
                  std::function<void()> refused = {});
inline constexpr Event<> GUILD_DEFENCE_SAVE_CHANGED{"GUILD_DEFENCE_SAVE_CHANGED"};  // g_war has the new teams

}  // namespace zaro
