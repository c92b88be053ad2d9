// A scene of layers that are made of layout files and know each other by their names.
#pragma once
#include <any>
#include <map>
#include <string>

#include "develop/layout_layer.h"
#include "engine/director.h"

namespace zaro {

class CCSUISceneBase : public Scene, public KeypadEvents {
 public:
  // With a layer of this layout. With `loaded` its pictures are fetched in the background first.
  void ctor(const std::string& layoutName = "", std::function<void()> loaded = {});

  Ref<CCSNormalLayerBase> loadLayer(const std::string& layoutName, bool modal = false);  // null without a name
  void addLayer(const Ref<CCSNormalLayerBase>& layer);
  CCSNormalLayerBase* getLayerByName(const std::string& name) const;  // null when it has closed

  // False when there is no such layer.
  bool showLayerByName(const std::string& name, bool shown);
  bool removeLayerByName(const std::string& name);
  bool removeNode(Node* node);  // a layer is closed, anything else taken off
  bool sendLayerEvent(const std::string& name, const std::string& event, const std::any& data = {});
  virtual bool onSceneEvent(const std::string& /*event*/, const std::any& /*data*/) { return false; }

  // Told by the layers as they come and go.
  virtual void onUIComponentEnter(const std::string& /*name*/, CCSNormalLayerBase& /*layer*/) {}
  virtual void onUIComponentExit(const std::string& /*name*/, CCSNormalLayerBase& /*layer*/) {}

 protected:
  virtual void onSceneLoad(CCSNormalLayerBase& /*layer*/) {}
  virtual void onResourceLoadProgress(bool /*done*/, float /*share*/) {}
  virtual void onResourcesLoadComplete() {}
  virtual void onSceneEnter() {}
  virtual void onSceneExit() {}
  void onEnter() override;
  void onExit() override;

 private:
  std::map<std::string, Weak<CCSNormalLayerBase>> layoutFiles_;
  Ref<MMNode> keys_;  // stands for the scene in keysEnter, which takes an MMNode
};
using CCBBaseScene = CCSUISceneBase;

}  // namespace zaro
