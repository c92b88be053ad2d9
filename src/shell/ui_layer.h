// The open screens, the shade behind them, and the resource bar behind or in front of them.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "qx/mm_node.h"

namespace zaro {

class BaseUI;

// Gold, diamonds, energy, clock, nobility experience, guild money.
using ResourceItems = std::array<bool, 6>;
inline constexpr ResourceItems kUsualResources{true, true, true, true, false};

// The bar with what the player owns. The city's room builds it; this layer only places it.
class ResourceBar : public MMNode {
 public:
  // The items stand right of `from`, counted from the left edge, where a title in the corner ends.
  virtual void showItems(const ResourceItems& items, float from) = 0;
  virtual void showSmall(bool small) = 0;
};

// One pop-up screen at a time, over a shade that takes every touch beside it.
class AlertLayer : public MMNode {
 public:
  virtual void addPopUI(const Ref<BaseUI>& screen);
  void remPopUI();
  BaseUI* popui() const { return popui_.get(); }

 private:
  Ref<BaseUI> popui_;
  Ref<Node> shade_;
};

// Over all screens of the stack. Its pop-ups always grow in.
class M_UI_TopLayer : public AlertLayer {
 public:
  void addPopUI(const Ref<BaseUI>& screen) override;
};

class M_UILayer : public MMNode {
 public:
  void ctor();
  void addUI(const Ref<BaseUI>& screen);
  M_UI_TopLayer& getTopLayer() const { return *topLayer_; }
  // Without a picture the city's of the hour; "" is black, "hideBg" none.
  void showMask(bool show, std::optional<std::string> picture = {});

  void setResourceBar(const Ref<ResourceBar>& bar);
  void setPlayerInfoVisible(bool visible, Vec2 position = {});
  bool isPlayerInfoVisible() const { return resourceBar_ && resourceBar_->isVisible(); }
  void setPlayerInfoTopHdr();
  void setPlayerInfoBackHdr();
  void showRsHdr(const ResourceItems& items, float from = 0);
  void showSmallResHdr(bool small);

 private:
  Ref<M_UI_TopLayer> topLayer_;
  Ref<ResourceBar> resourceBar_;
  Ref<Node> shade_;
  std::string shadePicture_;
};

extern M_UILayer* g_uiLayer;  // from login to logout

// A screen grows out of its middle.
void growIn(Node& screen);

}  // namespace zaro
