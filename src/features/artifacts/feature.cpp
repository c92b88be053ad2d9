/*
 * Registers the artifact screens, the two session objects and the routes that lead to the screens.
 * Both global pointers start out null and are handed to the registry here.
 */
#include "features/artifacts/artifact_bag.h"
#include "features/artifacts/artifact_compose_ui.h"
#include "features/artifacts/artifact_ui.h"
#include "features/artifacts/artifacts_told.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/artifacts_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

WornArtifacts* g_wornArtifacts = nullptr;
OwnedArtifacts* g_ownedArtifacts = nullptr;

void registerArtifacts(FeatureRegistry& it) {
  it.session(g_wornArtifacts);
  it.session(g_ownedArtifacts);
  it.screen<ArtifactUI>(UI_ARTIFACT);
  it.screen<ArtifactBag>(UI_ARTIFACT_BAG);
  it.screen<ArtifactComposeUI>(UI_ARTIFACT_COMPOSE);
  // The screen opens from the callback of ask(), not at once as the compose route does.
  it.route(FunctionType::ARTIFACT_TYPE,
           [](const OpenArgs&) { g_wornArtifacts->ask([] { g_systemEventManager->openUI(UI_ARTIFACT); }); });
  it.route(ARTIFACT_COMPOSE, UI_ARTIFACT_COMPOSE);
}

}  // namespace zaro
