// What clips content to a shape, and the mask that dialogs put under themselves.
#pragma once
#include <functional>
#include <string>

#include "engine/clip.h"
#include "qx/mm_node.h"

namespace zaro {

// Shows the content inside the shape of a picture, or inside a rectangle.
class MMImgMask : public ClipMask {
 public:
  void ctor(const Ref<Node>& mask, Vec2 maskPosition, const Ref<Node>& content, Vec2 contentPosition = {});
};

class MMRectMask : public ClipRect {
 public:
  void ctor(Size size, Vec2 position, const Ref<Node>& content, Vec2 contentPosition = {});
};

struct MaskStyle {
  float opacity = 150;    // 0 to 255
  bool touchable = true;  // takes every touch that reaches it
  std::string picture{};  // in place of plain darkness
};

// Darkens the whole window and takes its touches, wherever and however its dialog stands. A tap outside the dialog
// calls `tapped`, which usually closes it, and so does the back key. Add it to the dialog with a negative z.
class GameMaskPanel : public MMNode {
 public:
  void ctor(std::function<void()> tapped = {}, const MaskStyle& style = {});
  void ctor(const MaskStyle& style) { ctor({}, style); }
  bool touchHits(Vec2) const override { return true; }

 protected:
  void onEnter() override;
  void visit(Renderer& renderer, const DrawState& parent) override;

 private:
  Ref<Node> shade_;
  std::function<void()> tapped_;
  bool isMeant_ = false;
};

}  // namespace zaro
