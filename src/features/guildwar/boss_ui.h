// The bosses of both wars. The gate shows whom a guild of which rank meets; the boss's own screen leads to the fight,
// to the rewards for damage, and to the ranking of the guild's members.
#pragma once
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"
#include "shell/base_ui.h"

namespace zaro {

struct BossOpen {
  War war = War::First;
  const proto::WarBossRes& told() const { return *g_warEntry->boss(war); }
};

class DemonBoss : public WarWindow {
 public:
  void ctor(const OpenArgs& data);  // a BossGateOpen

 protected:
  void onBackHandler() override;  // from the bosses to the guilds first
  void onExit() override;

 private:
  void updateView(bool showList);
  void addGuilds();
  void addBosses();
  void challenge(MMSButton& button, const Row& boss);

  BossGateOpen open_;
  Ref<Node> guilds_, bosses_;
};

class BossInfoUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);  // a BossOpen

 private:
  void addTeam();
  void addButtons();
  void updateFightTime();
  void onTold();
  void showRanking(MMSButton& button);
  void challenge();

  BossOpen open_;
  Row boss_;
  Ref<MMLabel> time_, times_;
  Ref<MMSButton> award_, fight_;
  Ref<Node> glow_;
};

class BossAwardUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);  // a BossOpen

 private:
  void claim(int index, MMSButton& button);
  void onTold();

  BossOpen open_;
  Ref<MMListView> list_;
  Ref<MMLabel> damage_;
};

}  // namespace zaro
