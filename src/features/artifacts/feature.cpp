#include "features/artifacts/artifact_bag.h"
#include "features/artifacts/artifact_compose_ui.h"
#include "features/artifacts/artifact_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"

namespace zaro {

void registerArtifacts(FeatureRegistry& it) {
  it.screen<ArtifactUI>(UI_ARTIFACT);
  it.screen<ArtifactBag>(UI_ARTIFACT_BAG);
  it.screen<ArtifactComposeUI>(UI_ARTIFACT_COMPOSE);
  it.route<proto::ArtifactsReq, proto::ArtifactsRes>(FunctionType::ARTIFACT_TYPE, UI_ARTIFACT);
  it.route(FunctionType::ARTIFACT_COMPOSE, UI_ARTIFACT_COMPOSE);
}

}  // namespace zaro
