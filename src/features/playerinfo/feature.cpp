/*
 * Registers the session store, screens and settings route of the player pages, and leads the
 * player back after a friendly fight.
 */
#include "features/playerinfo/my_group_info_ui.h"
#include "features/playerinfo/player_card.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/player_card_open.h"

namespace zaro {

void registerPlayerinfo(FeatureRegistry& it) {
  it.session(g_knownPlayers);
  it.screen<MyGroupInfoUI>(UI_GROUP_INFO);
  it.screen<ChallengeRoleDetailInfo>(UI_CHALLENGE_ROLEDETAILINFO);
  it.screen<ChallengeBattleLine>(UI_CHALLENGE_BATTLELINE);
  it.route(GROUP_SETTING_TYPE, UI_GROUP_INFO);
  // The extra may be of another type and `back` may be empty, which would throw when called.
  it.afterFight(FightType::CHANGLLENGE, [](const FightEnd& end) {
    if (auto* challenge = end.fight->extraAs<ChallengeFight>(); challenge && challenge->back) challenge->back();
  });
}

}  // namespace zaro
