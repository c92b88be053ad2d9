// Layers made of a layout file (layout_file.h), or empty ones to put widgets on. Named nodes get their handlers here;
// what else happens to the layer comes to hooks that subclasses redefine.
//
//   class ShopLayer : public CCSModelLayerBase {
//     void onLayerLoad() override { registerMenuHandler("btn_buy", [this] { buy(); }); }
//   };
//   scene->addLayer(make<ShopLayer>("shop"));
#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "develop/layout_file.h"
#include "qx/mm_node.h"

namespace zaro {

class CCSUISceneBase;

// Layers and scenes get the device's keys while they are shown, once they ask for them.
class KeypadEvents {
 public:
  void registerKeypadEvent(bool back, bool menu);

 protected:
  virtual bool onBackKeyEvent() { return false; }  // true: the key was used
  virtual bool pressBackKey() { return onBackKeyEvent(); }
  virtual bool onMenuKeyEvent() { return false; }
  void keysEnter(MMNode* shown);  // null: it leaves the display
  bool hearsMenuKey() const { return menuKeypadFlag_; }

 private:
  void registerKeys(bool back, bool menu);
  MMNode* shown_ = nullptr;
  bool backKeypadFlag_ = false, menuKeypadFlag_ = false;
};

class CCSNormalLayerBase : public MMNode, public KeypadEvents {
 public:
  void ctor(const std::string& layoutName = "");

  const std::string& getLayerName() const { return layerName_; }
  void setParentScene(CCSUISceneBase* scene) { parentScene_ = scene; }
  CCSUISceneBase* getParentScene() const { return parentScene_; }

  // Touches within the layer come to the four touch hooks; those of several fingers together to onTouchesBegin and so
  // on.
  void registerTouchEvent(bool swallow = false, int priority = 0, bool several = false);
  void unregisterTouchEvent() { setTouchHandler({}); }
  virtual bool isSwallowing() const { return swallows_; }  // the touches that it takes
  virtual bool isModal() const { return false; }           // takes every touch
  // Who takes touches in the layer is asked before the layer itself, or before another of its children. False when one
  // of the two isn't there.
  bool assignChildPriority(Node* child) { return assignChildPriorityForParent(this, child); }
  static bool assignChildPriorityForParent(const Node* parent, Node* child);

  // What a tap on a button of the layout does. False when it has no such button.
  bool registerMenuHandler(const std::string& nodeName, std::function<void()> handler);

  // An animation of the layout; false when it has no such one.
  bool startAnimation(const std::string& name, std::function<void()> ended = {});
  bool startAndCallAtFrame(const std::string& name, const std::vector<int>& frames, const std::function<void()>& call);
  void registerAnimationCallback(const std::string& name, std::function<void()> handler);

  // Events between the layers of a scene, by their names. False when nobody is there to hear them.
  bool sendSceneEvent(const std::string& event, const std::any& data = {});
  bool sendLayerEvent(const std::string& layer, const std::string& event, const std::any& data = {});
  virtual bool onLayerEvent(const std::string& /*event*/, const std::any& /*data*/) { return false; }

  void close() { removeFromParent(); }
  bool delayToClose(float seconds);  // false for no time at all

 protected:
  virtual void onLayerLoad() {}
  virtual void onLayerEnter() {}
  virtual void onLayerExit() {}
  virtual void onLayerUnload() {}
  virtual void onAnimationCallback(const std::string& /*name*/) {}
  virtual bool onTouchBegin(Vec2 /*world*/) { return false; }  // true: the touch is this layer's
  virtual void onTouchMove(Vec2 /*world*/) {}
  virtual void onTouchEnd(Vec2 /*world*/) {}
  virtual void onTouchCancel(Vec2 /*world*/) {}
  // Where all fingers are that the layer follows; at the end only those that go.
  virtual bool onTouchesBegin(const std::vector<Vec2>& /*world*/) { return true; }
  virtual void onTouchesMove(const std::vector<Vec2>& /*world*/) {}
  virtual void onTouchesEnd(const std::vector<Vec2>& /*world*/) {}
  virtual void onTouchesCancel(const std::vector<Vec2>& /*world*/) {}

  void onEnter() override;
  void onExit() override;
  void onCleanup() override { onLayerUnload(); }
  bool handleTouch(TouchPhase phase, Vec2 world);

 private:
  bool handleTouches(TouchPhase phase, Vec2 world);

  std::string layerName_;
  CCSUISceneBase* parentScene_ = nullptr;
  LayoutAnimations animations_;
  std::map<std::string, std::function<void()>> animationCB_;
  bool swallows_ = false;
};

// Keeps every touch from what lies below it.
class CCSModelLayerBase : public CCSNormalLayerBase {
 public:
  void ctor(const std::string& layoutName = "", Color background = {50, 50, 50}, float opacity = 150);

  void closeAtReturn(bool closes);  // the back key closes it
  void setBackgroundColor(Color color, float opacity);
  bool isSwallowing() const override { return true; }
  bool isModal() const override { return true; }
  bool touchHits(Vec2) const override { return true; }

 protected:
  void onEnter() override;
  bool pressBackKey() override;

 private:
  Ref<Node> background_;
  bool returnKeyClose_ = false;
};

// The other family of layout screens has the same layers by its own names.
using CCBNormalLayerBase = CCSNormalLayerBase;
using CCBModelLayerBase = CCSModelLayerBase;

}  // namespace zaro
