#include "programs/open_examples.h"

#include <functional>
#include <map>

#include "features/guildwar/war_ways.h"
#include "shell/open/guildwar_open.h"
#include "shell/open/level_line_open.h"
#include "shell/open/player_card_open.h"
#include "shell/open/store_open.h"
#include "shell/open/tower_open.h"
#include "shell/open/trial_open.h"

namespace zaro {

OpenArgs openExample(const std::string& screen) {
  static const std::map<std::string, std::function<OpenArgs()>> examples{
      {UI_SOCIATY_BATTLE_BOSS_ENTRY, [] { return BossGateOpen{.rank = 1}; }},
      {UI_LEVEL_LINE, [] { return LevelLineOpen{.dstLevel = 10000}; }},
      {UI_NPC_TOWER_LINE, [] { return TowerLineOpen{.levelEntry = 801010}; }},
      {UI_NPC_TOWER_SWEEP_DETAIL, [] { return TowerSweepOpen{.chapter = 801}; }},
      {UI_COIN_LINE, [] { return LevelLineOpen{.dstLevel = 1000000}; }},
      {UI_HERO_TRAIN_DETAIL, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_HERO_TRAIN_AWARD, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_HERO_TRY_LINE, [] { return HeroTryOpen{.trial = 1101}; }},
      {UI_CHALLENGE_ROLEDETAILINFO,
       [] { return PlayerCardOpen{.player_id = 20, .nickname = "对手", .avatar = 1, .avatar_type = 1}; }},
      {UI_STORE, [] { return StoreOpen{.shopType = STORE_TYPE_NORMAL}; }},
  };
  auto example = examples.find(screen);
  return example == examples.end() ? OpenArgs() : example->second();
}

}  // namespace zaro
