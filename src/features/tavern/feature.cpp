#include "features/tavern/tavern_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"

namespace zaro {

void registerTavern(FeatureRegistry& it) {
  it.screen<TavernUI>(UI_TAVERN_UI);
  it.route<proto::GachaInfoReq, proto::GachaInfoRes>(FunctionType::GET_HERO_CARD_TYPE, UI_TAVERN_UI);
}

}  // namespace zaro
