/*
 * Registers the ranking screen under its UI id and routes the function Top_Panel to it.
 */
#include "features/ranking/top_view.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/ranking_open.h"

namespace zaro {

void registerRanking(FeatureRegistry& it) {
  it.screen<TopView>(UI_TOP_VIEW);
  it.route(FunctionType::Top_Panel, UI_TOP_VIEW);
}

}  // namespace zaro
