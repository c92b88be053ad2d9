#include "features/angeltrial/trial_data.h"

#include <algorithm>

#include "services/data_manager.h"

namespace zaro {

AngelTrainViewData* g_angelTrain = nullptr;

void AngelTrainViewData::begin(const proto::QueryAngeltrialsDataRes& reply) {
  *this = {};
  known = true;
  level = std::max(1, reply.level());
  points = reply.points(), stars = reply.stars(), crashLevel = reply.crashlevel();
}

void AngelTrainViewData::setUnit(const proto::TrialUnit& unit) {
  if (!myHeroLeftUnits) return;
  auto known = std::ranges::find_if(
      *myHeroLeftUnits, [&](auto& other) { return other.type() == unit.type() && other.refer() == unit.refer(); });
  if (known == myHeroLeftUnits->end()) myHeroLeftUnits->push_back(unit);
  else *known = unit;
}

const proto::TrialUnit* AngelTrainViewData::unit(int type, int refer) const {
  if (!myHeroLeftUnits) return nullptr;
  auto known =
      std::ranges::find_if(*myHeroLeftUnits, [&](auto& unit) { return unit.type() == type && unit.refer() == refer; });
  return known == myHeroLeftUnits->end() ? nullptr : &*known;
}

RowList AngelTrainViewData::floors() { return g_dataManager->getWholeTable("angeltrials_level_info"); }

}  // namespace zaro
