/*
 * Keeps live counts of scenes and layers by subscribing to the hooker's enter and exit calls, and
 * takes a fresh copy of the scene stack at each change. Both services must exist before the
 * constructor runs, as it uses them at once.
 */
#include "develop/scene_monitor.h"

#include "develop/layout_layer.h"
#include "develop/ui_hooker.h"
#include "qx/scene_manager.h"

namespace zaro {

SceneMonitor* QXCCSSceneMonitor = nullptr;

static void count(std::map<std::string, int>& counts, const std::string& name, bool enters) {
  if (enters) {
    ++counts[name];
  } else if (auto found = counts.find(name); found != counts.end() && --found->second <= 0) {
    counts.erase(found);
  }
}

// The game's screens take every touch; layers over layout files say whether they do.
static bool swallows(const Node& node) {
  auto* layer = dynamic_cast<const CCSNormalLayerBase*>(&node);
  return layer ? layer->isSwallowing() : node.isTouchEnabled();
}

SceneMonitor::SceneMonitor() {
  QXCCSUIHooker->hookerScene(this,
                             [this](const std::string& name, bool enters, Node&) { count(sceneStack_, name, enters); });
  QXCCSUIHooker->hookerLayer(this, [this](const std::string& name, bool enters, Node& layer) {
    count(layerStack_, name, enters);
    // Asked again at the exit, so a layer has to answer as it did at the enter for its count to
    // come out even.
    if (swallows(layer)) count(layerSwallow_, name, enters);
  });
  qx_sceneManager->hookerSceneChange(this, [this](const std::vector<std::string>& scenes) { stack_ = scenes; });
}

int SceneMonitor::swallowing(const std::string& layer) const {
  auto found = layerSwallow_.find(layer);
  return found == layerSwallow_.end() ? 0 : found->second;
}

}  // namespace zaro
