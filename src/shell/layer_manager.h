// The full-screen layers above every scene. They survive scene changes; every node has its place on one of them.
#pragma once
#include <optional>
#include <string>

#include "engine/scheduler.h"
#include "qx/mm_node.h"
#include "shell/base_ui.h"

namespace zaro {

// The bar with gold, diamonds and energy. The city's room builds it; the screen layer only places it.
class ResourceBar : public MMNode {
 public:
  virtual void showItems(const ResourceItems& items) = 0;
  virtual void showSmall(bool small) = 0;
};

// The stacked screens, the shade behind them and the resource bar.
class M_UILayer : public MMNode {
 public:
  void ctor();
  void addUI(const Ref<BaseUI>& screen);
  // Without a picture: the city's of the hour.
  void showMask(bool show, std::optional<std::string> picture = {});

  void setResourceBar(const Ref<ResourceBar>& bar);
  void setPlayerInfoVisible(bool visible, Vec2 position = {});
  void setPlayerInfoTopHdr();
  void setPlayerInfoBackHdr();
  void showRsHdr(const ResourceItems& items);
  void showSmallResHdr(bool small);
  MMNode* getTopLayer() const { return topLayer_.get(); }
  void clear();

 private:
  Ref<MMNode> topLayer_;
  Ref<ResourceBar> resourceBar_;
  Ref<Node> shade_;
  std::string shadePicture_;
};

// One pop-up screen over a shade of its own, alerts, float texts.
class AlertLayer : public MMNode {
 public:
  void addPopUI(const Ref<BaseUI>& screen);
  void remPopUI();
  BaseUI* popui() const { return popui_.get(); }

 private:
  Ref<BaseUI> popui_;
  Ref<Node> shade_;
};

class LayerManager {
 public:
  LayerManager();
  ~LayerManager();

  // From back to front.
  Ref<M_UILayer> uiLayer;
  Ref<MMNode> mainUILayer, chatLayer, maskLayer, dragLayer, storyLayer;
  Ref<AlertLayer> alertLayer;
  Ref<MMNode> msgLayer, loadingLayer, happyLandingLayer;

  void clearAll();  // at logout
  void clear();     // before the return to the updater

 private:
  void clearChat();
};

extern LayerManager* g_LayerManager;

}  // namespace zaro
