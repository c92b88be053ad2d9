// How a fight ended that the server fought at once: both line-ups face each other, then who won. It can be watched
// again.
#pragma once
#include <array>

#include "features/guildwar/war_ways.h"
#include "widgets/portrait.h"

namespace zaro {

// The mine of this id has been robbed.
inline constexpr Event<int> GUILD_BATTLE_AUTO_FIGHT_SUCCESS{"GUILD_BATTLE_AUTO_FIGHT_SUCCESS"};
// The attack on a mine goes on: ask how it stands.
inline constexpr Event<int> GUILD_BATTLE_ATTACK_GOES_ON{"GUILD_BATTLE_ATTACK_GOES_ON"};

struct AutoFightOpen {
  proto::SpardaMineOutRes result;
  std::array<HeroFace, 6> heroes{};
  AngelFace angel{};
  proto::ServerTeamBase defender;
  WarMineRef mine;
};

class MMSButton;

class GuildBattleResResult : public MMNode {
 public:
  static void show(const AutoFightOpen& fight);
  void ctor(const AutoFightOpen& fight);

 private:
  void showResult();
  void showOptionBtns();
  void watch(int64_t record, MMSButton& button);
  void goOn();

  AutoFightOpen fight_;
};

}  // namespace zaro
