/*
 * Builds a scene out of layers and keeps a weak entry for each under its layout name. Layers come
 * in through addLayer, whether loadLayer made them or a caller did, and events and removal by name
 * find them through getLayerByName. The entries own nothing: the node tree holds the layers, so
 * one that closes itself simply stops being found.
 */
#include "develop/layout_scene.h"

#include "develop/ui_hooker.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/texture.h"

namespace zaro {

void CCSUISceneBase::ctor(const std::string& layoutName, std::function<void()> loaded) {
  Scene::ctor();
  keys_ = make<MMNode>();
  addChild(keys_);
  if (!loaded) {
    loadLayer(layoutName);
    return;
  }
  auto pictures = layoutPictures(layoutName);
  // With three pictures this is 4, so the progress goes 0.25, 0.5, 0.75 and, once the layer is
  // loaded, 1.
  auto left = std::make_shared<size_t>(pictures.size() + 1);  // and the layer itself
  auto step = [scene = Weak<CCSUISceneBase>(this), left, all = *left, layoutName, loaded = std::move(loaded)] {
    // The scene may be gone before a picture arrives; the remaining steps then do nothing.
    if (!scene) return;
    bool done = --*left == 0;
    if (done) scene->loadLayer(layoutName);
    scene->onResourceLoadProgress(done, 1 - float(*left) / float(all));
    if (!done) return;
    scene->onResourcesLoadComplete();
    loaded();
  };
  for (auto& picture : pictures) engine().textures().preload({picture}, step);
  engine().textures().preload({}, step);
}

void CCSUISceneBase::onEnter() {
  Scene::onEnter();
  keysEnter(keys_.get());
  if (QXCCSUIHooker) QXCCSUIHooker->hitSceneHooker(className(*this), true, *this);
  onSceneEnter();
}

void CCSUISceneBase::onExit() {
  if (QXCCSUIHooker) QXCCSUIHooker->hitSceneHooker(className(*this), false, *this);
  keysEnter(nullptr);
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
  // A second layer of the same name takes over the entry; the first stays on the display but is no
  // longer found by name.
  layoutFiles_[layer->getLayerName()] = layer;
  addChild(layer);
  onSceneLoad(*layer);
}

CCSNormalLayerBase* CCSUISceneBase::getLayerByName(const std::string& name) const {
  auto found = layoutFiles_.find(name);
  CCSNormalLayerBase* layer = found == layoutFiles_.end() ? nullptr : found->second.get();
  // A layer that has left the tree may still be held by someone, so a live entry alone doesn't
  // mean that it is open.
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
  // Compares the layer itself and not just its name, so that removing one whose entry was taken
  // over doesn't close its successor.
  if (layer && getLayerByName(layer->getLayerName()) == layer) return removeLayerByName(layer->getLayerName());
  node->removeFromParent();
  return true;
}

bool CCSUISceneBase::sendLayerEvent(const std::string& name, const std::string& event, const std::any& data) {
  auto* layer = getLayerByName(name);
  return layer && layer->onLayerEvent(event, data);
}

}  // namespace zaro
