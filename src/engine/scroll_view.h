// Content larger than its window: dragged, flung, bouncing at its ends. And pages, turned one at a time.
#pragma once
#include <functional>
#include <optional>

#include "engine/node.h"

namespace zaro {

enum class Ease;

class ScrollView : public Node {
 public:
  enum class Direction { Vertical, Horizontal, Both };

  void ctor(Size size, Direction direction = Direction::Vertical);

  // The content's own node; its size is never smaller than the window. Nodes added there scroll.
  Node& inner() { return *inner_; }
  const Node& inner() const { return *inner_; }
  void setInnerSize(Size size);  // keeps the top (or left end) where it is
  void setContentSize(Size size) override;
  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }

  void setBounceEnabled(bool bounce) { bounce_ = bounce; }
  void setScrollEnabled(bool enabled) { enabled_ = enabled; }

  // 0 is the top or left end, 100 the bottom or right end.
  void scrollToPercent(float percent, float seconds = 0, bool slowing = true);
  void jumpToTop() { scrollToPercent(0); }
  float percent() const;
  void setOffset(Vec2 position);  // of the inner node, kept within the ends
  void stop();
  bool turnWheel(float notches);  // false: there is nothing to scroll

  bool takesDrag(Vec2 moved) const override;
  bool catchGlide() override;
  bool passesTouch(Vec2 world) const override { return touchHits(world); }

 protected:
  void update(float seconds) override;
  void visit(Renderer& renderer, const DrawState& parent) override;
  Vec2 within(Vec2 position) const;
  // At once when it takes no time; a finger that comes down ends it.
  void glide(Vec2 to, float seconds, std::optional<Ease> ease);

 private:
  bool handleTouch(TouchPhase phase, Vec2 world);
  void moveInner(Vec2 position);

  Ref<Node> inner_;
  Direction direction_ = Direction::Vertical;
  Vec2 last_, way_, speed_;    // of the finger: where it was on the screen, how far it went since `idle_` seconds
  float idle_ = 0, gone_ = 0;  // `gone_`: its whole way
  bool bounce_ = true, enabled_ = true, dragging_ = false;
};

class PageView : public Node {
 public:
  void ctor(Size size);
  // Pages are made when they first come near the window.
  void setPages(int count, std::function<Ref<Node>(int index)> make);
  int pageCount() const { return int(pages_.size()); }
  int currentPage() const { return current_; }
  Node* page(int index) const { return pages_[size_t(index)].get(); }
  void turnTo(int index, bool animated = true);
  void onTurn(std::function<void(int index)> handler) { turned_ = std::move(handler); }
  void setScrollSpeed(float speed) { speed_ = speed; }  // 1: a page in 0.3 seconds

  bool takesDrag(Vec2 moved) const override;
  bool catchGlide() override;
  bool passesTouch(Vec2 world) const override { return touchHits(world); }

 protected:
  void visit(Renderer& renderer, const DrawState& parent) override;

 private:
  bool handleTouch(TouchPhase phase, Vec2 world);
  void need(int index);

  Ref<Node> strip_;
  std::vector<Ref<Node>> pages_;
  std::function<Ref<Node>(int)> make_;
  std::function<void(int)> turned_;
  int current_ = 0;
  bool isFlung_ = false;  // it turns because a finger has let it go
  float speed_ = 1, grabbed_ = 0;
  Vec2 start_;
};

}  // namespace zaro
