/*
 * Ties the trial's three records to the replies that change them, and looks up units and floors
 * for the screens.
 */
#include "features/angeltrial/trial_data.h"

#include <algorithm>

#include "services/data_manager.h"

namespace zaro {

AngelTrainViewData* g_angelTrain = nullptr;

AngelTrainViewData::AngelTrainViewData() {
  using namespace proto;
  state.changedBy<StartAngeltrialsRes, AngeltrialsBuyBuffRes, AngeltrialsEndBuyBuffRes, AngeltrialsBuyTreasureRes,
                  AngeltrialsEndBuyTreasureRes, AngelTrialsOutRes, AngeltrialsCrashLevelRes>();
  // Replies that only end a purchase or open a treasure leave the units as they are.
  myHeroLeftUnits.changedBy<StartAngeltrialsRes, AngeltrialsBuyBuffRes, AngelTrialsOutRes, AngeltrialsCrashLevelRes>();
  buffs.changedBy<StartAngeltrialsRes, AngeltrialsEndBuyBuffRes>();
}

// Heroes are told apart by kind and refer together. The pointer leads into myHeroLeftUnits and is
// no copy, so don't keep it.
const proto::TrialUnit* AngelTrainViewData::unit(UnitKind kind, int refer) const {
  auto& units = myHeroLeftUnits->units();
  auto known =
      std::ranges::find_if(units, [&](auto& unit) { return unit.type() == int(kind) && unit.refer() == refer; });
  return known == units.end() ? nullptr : &*known;
}

RowList AngelTrainViewData::floors() { return g_dataManager->getWholeTable("angeltrials_level_info"); }

}  // namespace zaro
