#include "services/layer_manager.h"

#include "engine/director.h"
#include "engine/engine.h"
#include "engine/scheduler.h"

namespace zaro {

LayerManager* g_LayerManager = nullptr;

LayerManager::LayerManager() {
  auto add = [this](Ref<MMNode>& layer, const char* name) {
    layer = make<MMNode>();
    layer->setName(name);
    engine().director().topNode().addChild(layer);
    all_.push_back(layer.get());
  };
  add(uiLayer, "uiLayer");
  add(mainUILayer, "mainUILayer");
  add(chatLayer, "chatLayer");
  add(maskLayer, "maskLayer");
  add(dragLayer, "dragLayer");
  add(storyLayer, "storyLayer");
  add(loadingLayer, "loadingLayer");
  add(alertLayer, "alertLayer");
  add(msgLayer, "msgLayer");
  add(happyLandingLayer, "happyLandingLayer");
}

LayerManager::~LayerManager() {
  for (MMNode* layer : all_) layer->removeFromParent();
}

void LayerManager::clearAll() {
  for (auto& layer : {uiLayer, mainUILayer, maskLayer, dragLayer, storyLayer, alertLayer, msgLayer})
    layer->removeAllChildren();
  // A text field must not go in the middle of its own input.
  engine().scheduler().later(0.2f, [chat = chatLayer] { chat->removeAllChildren(); });
}

void LayerManager::clear() {
  clearAll();
  loadingLayer->removeAllChildren();
}

}  // namespace zaro
