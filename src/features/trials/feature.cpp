/*
 * Tells the shell what the trials consist of: the data kept for a session, the screens by their
 * names, the ways in by function type, and where a finished fight leads. A gold fight returns to
 * its main screen, a hero fight to the details of the trial just fought.
 */
#include "battle/scene/fight_extras.h"
#include "features/trials/gold_try.h"
#include "features/trials/gold_try_award.h"
#include "features/trials/hero_try.h"
#include "features/trials/hero_try_detail.h"
#include "features/trials/trial_grades.h"
#include "features/trials/trial_lines.h"
#include "features/trials/trial_select.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerTrials(FeatureRegistry& it) {
  it.session(g_goldTrial);
  it.session(g_heroTrials);
  it.screen<TryTypeSelectUI>(UI_TRAIN_SELECT);
  it.screen<GoldTryUI>(UI_COIN_TRAIN);
  it.screen<GoldTryRecommandUI>(UI_COIN_TRAIN_RECOMMAND);
  it.screen<GoldTryAwardUI>(UI_COIN_TRAIN_AWARD);
  it.screen<CoinLine>(UI_COIN_LINE);
  it.screen<HeroTryTypeUI>(UI_HERO_TRAIN);
  it.screen<HeroTryDetailUI>(UI_HERO_TRAIN_DETAIL);
  it.screen<HeroTryAwardUI2>(UI_HERO_TRAIN_AWARD);
  it.screen<HeroTryLine>(UI_HERO_TRY_LINE);
  it.screen<CoinTryUI>("CoinTryUI");
  it.screen<HeroTryUI>("HeroTryUI");
  it.screen<HeroTryAwardUI>("HeroTryAwardUI");
  it.route(FunctionType::TRY_PROTISE_TYPE, UI_TRAIN_SELECT);
  it.route(FunctionType::COIN_TRAIN_TYPE_1, UI_COIN_TRAIN);
  // Unlike the routes above, this one opens its screen from the callback of ask.
  it.route(FunctionType::HERO_TRY,
           [](const OpenArgs&) { g_heroTrials->ask([] { g_systemEventManager->openUI(UI_HERO_TRAIN); }); });
  // A fight without a result counts as no gold won. The addition counts too: 0 and 50 together are
  // above 0.
  it.afterFight(FightType::GOLD_TRY, [](const FightEnd& end) {
    auto* result = end.resultAs<proto::GoldTrailsOutRes>();
    g_systemEventManager->openUI(UI_COIN_TRAIN,
                                 GoldTryOpen{.hasWonGold = result && result->gold() + result->addition_gold() > 0});
  });
  // A fight without the trial's own data opens the details with trial 0.
  it.afterFight(FightType::HERO_TRY, [](const FightEnd& end) {
    auto* trial = end.fight->extraAs<HeroTryFight>();
    g_systemEventManager->openUI(UI_HERO_TRAIN_DETAIL,
                                 HeroTryOpen{.trial = trial ? int(trial->heroTryInfo.integer("entry")) : 0});
  });
}

}  // namespace zaro
