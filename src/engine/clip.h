// Nodes that show their children only inside (or, inverted, only outside) a rectangle or a drawn shape.
#pragma once
#include "engine/node.h"

namespace zaro {

class ClipRect : public Node {
 public:
  void ctor(const Rect& area);
  void setArea(const Rect& area) { area_ = area; }
  const Rect& area() const { return area_; }
  void setInverted(bool inverted) { inverted_ = inverted; }
  bool passesTouch(Vec2 world) const override { return area_.contains(toLocal(world)) != inverted_; }

 protected:
  void visit(Renderer& renderer, const DrawState& parent) override;

 private:
  Rect area_;
  bool inverted_ = false;
};

class ClipMask : public Node {
 public:
  void ctor(const Ref<Node>& shape, float threshold = 0);  // alpha, 0 to 1
  Node* shape() const { return shape_.get(); }
  void setInverted(bool inverted) { inverted_ = inverted; }

 protected:
  void visit(Renderer& renderer, const DrawState& parent) override;

 private:
  Ref<Node> shape_;  // no child: it is never seen itself
  float threshold_ = 0;
  bool inverted_ = false;
};

// A still picture of a node as it looks now. Taken between frames, not while one is drawn.
class RenderTexture {
 public:
  static Ref<class Texture> capture(Node& node, Size size);
};

}  // namespace zaro
