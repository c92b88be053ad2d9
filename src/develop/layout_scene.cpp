#include "develop/layout_scene.h"

#include "develop/ui_hooker.h"
#include "engine/find.h"

namespace zaro {

void CCSUISceneBase::onEnter() {
  Scene::onEnter();
  if (QXCCSUIHooker) QXCCSUIHooker->hitSceneHooker(className(*this), true, *this);
  onSceneEnter();
}

void CCSUISceneBase::onExit() {
  if (QXCCSUIHooker) QXCCSUIHooker->hitSceneHooker(className(*this), false, *this);
  onSceneExit();
  Scene::onExit();
}

Ref<CCSNormalLayerBase> CCSUISceneBase::loadLayer(const std::string& layoutName, bool modal) {
  if (layoutName.empty()) return nullptr;
  Ref<CCSNormalLayerBase> layer =
      modal ? Ref<CCSNormalLayerBase>(make<CCSModelLayerBase>(layoutName)) : make<CCSNormalLayerBase>(layoutName);
  addLayer(layer);
  return layer;
}

void CCSUISceneBase::addLayer(const Ref<CCSNormalLayerBase>& layer) {
  if (!layer) return;
  layer->setParentScene(this);
  layoutFiles_[layer->getLayerName()] = layer;
  addChild(layer);
  onSceneLoad(*layer);
}

CCSNormalLayerBase* CCSUISceneBase::getLayerByName(const std::string& name) const {
  auto found = layoutFiles_.find(name);
  CCSNormalLayerBase* layer = found == layoutFiles_.end() ? nullptr : found->second.get();
  return layer && layer->parent() ? layer : nullptr;
}

bool CCSUISceneBase::showLayerByName(const std::string& name, bool shown) {
  auto* layer = getLayerByName(name);
  if (layer) layer->setVisible(shown);
  return layer != nullptr;
}

bool CCSUISceneBase::removeLayerByName(const std::string& name) {
  auto* layer = getLayerByName(name);
  if (layer) layer->close();
  layoutFiles_.erase(name);
  return layer != nullptr;
}

bool CCSUISceneBase::removeNode(Node* node) {
  if (!node) return false;
  auto* layer = dynamic_cast<CCSNormalLayerBase*>(node);
  if (layer && getLayerByName(layer->getLayerName()) == layer) return removeLayerByName(layer->getLayerName());
  node->removeFromParent();
  return true;
}

bool CCSUISceneBase::sendLayerEvent(const std::string& name, const std::string& event, const std::any& data) {
  auto* layer = getLayerByName(name);
  return layer && layer->onLayerEvent(event, data);
}

}  // namespace zaro
