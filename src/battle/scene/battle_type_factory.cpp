/*
 * Chooses the kind of battle for a fight and returns it as an object that the caller owns, built
 * from the same input. Whether the fight is a log is asked first, and then its type no longer
 * counts; otherwise the type alone decides.
 */
#include "battle/scene/battle_type_factory.h"

#include "battle/scene/guide_kind.h"
#include "battle/scene/team_kinds.h"
#include "battle/test_tool/log_kind.h"

namespace zaro {

template <class Kind>
static std::unique_ptr<BattleFactoryBase> create(const FightInput& fight) {
  return std::make_unique<Kind>(fight);
}

std::unique_ptr<BattleFactoryBase> createFactoryByType(const FightInput& fight) {
  if (fight->isLog()) return create<BattleFactoryLog>(fight);
  // Types listed together share a kind: ARENA and TOP_ARENA_TYPE both give BattleFactoryArena. A
  // type without a case falls out of the switch to the null below, so callers have to check the
  // result.
  switch (fight->fightType) {
    case FightType::FIGHT_TYPE_TEST:
    case FightType::MAIN_LINE_COPY: return create<BattleFactoryLevel>(fight);
    case FightType::GUIDE: return create<BattleFactoryGuide>(fight);
    case FightType::GOLD_TRY: return create<BattleFactoryCoinTry>(fight);
    case FightType::HERO_TRY: return create<BattleFactoryHeroTry>(fight);
    case FightType::GOD_PVE: return create<BattleFactoryGodPve>(fight);
    case FightType::ANGEL_TRY: return create<BattleFactoryAngelTry>(fight);
    case FightType::KF_ARENA: return create<BattleFactoryKFArena>(fight);
    case FightType::ARENA:
    case FightType::CHANGLLENGE:
    case FightType::TOP_ARENA_TYPE:
    case FightType::GUILD_SPARDA_MINE_AUTO: return create<BattleFactoryArena>(fight);
    case FightType::GUILD_BATTLE_RES:
    case FightType::GUILD_BATTLE_EVENT:
    case FightType::GUILD_SPARDA_MINE: return create<BattleFactoryGuild>(fight);
    case FightType::GUILD_BATTLE_BOSS:
    case FightType::GUILD_SPARDA_BOSS: return create<BattleFactoryGuildBoss>(fight);
  }
  return nullptr;
}

}  // namespace zaro
