#include "features/guildwar/war_entry.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"

namespace zaro {

void registerGuildwar(FeatureRegistry& it) {
  it.session(g_warEntry);
  it.route(FunctionType::Sociaty_Wharf, [](const OpenArgs&) { g_warEntry->enter(War::First); });
  it.route(FunctionType::Sociaty_Wharf2, [](const OpenArgs&) { g_warEntry->enter(War::Second); });
  for (int fight : {FightType::GUILD_BATTLE_RES, FightType::GUILD_BATTLE_EVENT, FightType::GUILD_BATTLE_BOSS})
    it.afterFight(fight, [](const FightEnd& end) { g_warEntry->enter(War::First, end); });
  for (int fight : {FightType::GUILD_SPARDA_MINE, FightType::GUILD_SPARDA_BOSS, FightType::GUILD_SPARDA_MINE_AUTO})
    it.afterFight(fight, [](const FightEnd& end) { g_warEntry->enter(War::Second, end); });
}

}  // namespace zaro
