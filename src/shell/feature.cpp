#include "shell/feature_registry.h"
#include "shell/game_news.h"
#include "shell/merchants.h"

namespace zaro {

void registerShell(FeatureRegistry& it) {
  it.session(g_gameNews);
  it.session(g_merchants);
}

}  // namespace zaro
