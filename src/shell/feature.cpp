/*
 * Registers the shell's two session objects and tells the merchants when the app returns to the
 * foreground.
 */
#include "engine/engine.h"
#include "engine/platform.h"
#include "shell/feature_registry.h"
#include "shell/game_news.h"
#include "shell/merchants.h"

namespace zaro {

void registerShell(FeatureRegistry& it) {
  it.session(g_gameNews);
  it.session(g_merchants);
  engine().platform().listen([](AppEvent event) {
    // The listener isn't bound to a session, and g_merchants is null after a logout.
    if (g_merchants && event == AppEvent::Foreground) g_merchants->playerIsBack();
  });
}

}  // namespace zaro
