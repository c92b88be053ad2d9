/*
 * Makes the bag's screen known and lets PACK_TYPE lead to it.
 */
#include "features/bag/bag_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/bag_open.h"

namespace zaro {

void registerBag(FeatureRegistry& it) {
  it.screen<BagUI>(UI_BAG);
  it.route(FunctionType::PACK_TYPE, UI_BAG);
}

}  // namespace zaro
