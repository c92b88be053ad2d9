// The display tree. A node has a place, a look and children; what it shows, subclasses draw.
//
// A parent holds its children. A node taken off the display lives to the end of the frame at least, since callbacks
// often remove their caller. Actions, timers and touches end with their node.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/ref.h"
#include "engine/geometry.h"

namespace zaro {

class Action;
struct ActionTag;
class Renderer;

// Cancelled: a list has taken the finger for a drag; to a button also that it was lifted outside. Lost: the touch means
// nothing any more (its node has gone, something covers it, the system took it back): whatever it began ends without
// effect.
enum class TouchPhase { Began, Moved, Ended, Cancelled, Lost };

// Gets a phase and the point in world coordinates. The answer to Began decides whether the touch is claimed; only
// then do the further phases come, and one of the last three is the end. The answer to Ended tells whether a tap did
// anything, that to Lost whether it was meant to.
using TouchHandler = std::function<bool(TouchPhase phase, Vec2 world)>;
// For a ground: what lies below gets no touch, and a tap does nothing.
inline bool keepTouch(TouchPhase phase, Vec2) { return phase == TouchPhase::Began; }

// What a node hands on to its children when it is drawn.
struct DrawState {
  Affine world;
  float red = 1, green = 1, blue = 1, alpha = 1;
  bool grey = false;
  bool additive = false;
};

class Node : public RefCounted {
 public:
  Node();
  void ctor() {}

  // Place. The position is that of the anchor point, which is a fraction of the content size.
  Vec2 position() const { return position_; }
  float x() const { return position_.x; }
  float y() const { return position_.y; }
  virtual void setPosition(Vec2 position);
  void setPosition(float x, float y) { setPosition(Vec2{x, y}); }
  void setX(float x) { setPosition({x, position_.y}); }
  void setY(float y) { setPosition({position_.x, y}); }
  Vec2 anchor() const { return anchor_; }
  void setAnchor(Vec2 anchor);
  void setAnchor(float x, float y) { setAnchor({x, y}); }
  Size contentSize() const { return size_; }
  float width() const { return size_.width; }
  float height() const { return size_.height; }
  virtual void setContentSize(Size size);
  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }
  void setScale(float scale) { setScale(scale, scale); }
  void setScale(float x, float y);  // negative mirrors
  void setScaleX(float x) { setScale(x, scaleY_); }
  void setScaleY(float y) { setScale(scaleX_, y); }
  float rotation() const { return rotation_; }
  void setRotation(float degrees);

  // Look. Opacity is 0 to 255; opacity, tint and grey reach the children.
  bool isVisible() const { return visible_; }
  void setVisible(bool visible) { visible_ = visible; }
  bool isShown() const;  // visible with all its ancestors, and on the display
  float opacity() const { return opacity_; }
  void setOpacity(float opacity) { opacity_ = opacity; }
  Color color() const { return color_; }
  virtual void setColor(Color color) { color_ = color; }
  void setGrey(bool grey) { grey_ = grey; }
  void setAdditive(bool additive) { additive_ = additive; }  // adds its light to what lies below

  // Tree. Children are drawn by z, then in the order added; those with negative z behind their parent.
  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  int zOrder() const { return zOrder_; }
  void setZOrder(int z);
  Node* parent() const { return parent_; }
  const std::vector<Ref<Node>>& children() const { return children_; }
  void addChild(const Ref<Node>& child, int z);
  void addChild(const Ref<Node>& child) { addChild(child, child->zOrder_); }
  // Without clean-up the actions and timers of the removed nodes wait and go on when the node is shown again.
  void removeFromParent(bool cleanup = true);
  void removeChild(Node* child, bool cleanup = true);
  void removeAllChildren(bool cleanup = true);
  Node* childByTag(int tag) const;
  Node* childByName(std::string_view name) const;  // anywhere below this node
  template <class T>
  T* childByName(std::string_view name) const {
    return dynamic_cast<T*>(childByName(name));
  }
  bool isRunning() const { return running_; }  // on the display

  // Coordinates.
  const Affine& localTransform() const;
  Affine worldTransform() const;
  Vec2 toWorld(Vec2 local) const { return worldTransform().apply(local); }
  Vec2 toLocal(Vec2 world) const { return worldTransform().inverse().apply(world); }
  Rect boundingBox() const;  // in the parent's coordinates
  Rect worldRect() const;

  // Actions (action.h). They run while the node is on the display.
  Ref<Action> runAction(const Ref<Action>& action);
  void stopAction(Action* action);
  void stopActionByTag(const ActionTag& tag);
  Action* actionByTag(const ActionTag& tag) const;
  void stopAllActions();
  bool hasActions() const;
  void pauseActions() { paused_ = true; }
  void resumeActions() { paused_ = false; }

  // Timers that end with the node; they are actions and stop with them.
  Ref<Action> schedule(std::function<void()> call, float seconds);
  Ref<Action> performWithDelay(std::function<void()> call, float seconds);
  // update() runs every frame while the node is on the display.
  void scheduleUpdate(int priority = 0);
  void unscheduleUpdate();
  virtual void update(float /*seconds*/) {}

  // Touch. The area is the content size unless a rectangle (in this node's coordinates) is given. Lower priorities are
  // asked first, equal ones from front to back.
  void setTouchHandler(TouchHandler handler, int priority = 0);
  void setTouchEnabled(bool enabled);
  bool isTouchEnabled() const;
  void setTouchRect(const Rect& rect);
  void setTouchSwallow(bool swallow);  // off: what lies below gets the touch as well
  virtual bool touchHits(Vec2 world) const;
  // Whether this node takes a touch over from a descendant once the finger has moved so far (scroll areas do).
  virtual bool takesDrag(Vec2 /*moved*/) const { return false; }
  // A finger comes down on this node or in it. True when it stops content that glides, and therefore taps nothing.
  virtual bool catchGlide() { return false; }
  // Whether a point may reach the children at all (clipping areas say no outside).
  virtual bool passesTouch(Vec2 /*world*/) const { return true; }

  // What a player reads on this node: scripted play finds nodes by it.
  virtual std::string shownText() const { return {}; }

 protected:
  ~Node() override;

  // Called when the node comes onto the display and leaves it, children first.
  virtual void onEnter() {}
  virtual void onEnterTransitionFinish() {}
  virtual void onExitTransitionStart() {}
  virtual void onExit() {}
  virtual void onCleanup() {}

  virtual void visit(Renderer& renderer, const DrawState& parent);
  virtual void draw(Renderer& /*renderer*/, const DrawState& /*state*/) {}
  DrawState stateIn(const DrawState& parent) const;

 private:
  friend class Director;
  friend class ActionManager;
  friend class TouchDispatcher;
  friend class RenderTexture;
  friend class ClipMask;
  struct TouchSetup;

  void enter();
  void exit();
  void cleanup();
  void sortChildren();
  void detach(size_t index, bool cleanup);
  void stepActions(float seconds);

  Node* parent_ = nullptr;
  std::vector<Ref<Node>> children_;
  std::vector<Ref<Action>> actions_;
  std::unique_ptr<TouchSetup> touch_;
  std::string name_;
  Vec2 position_;
  Vec2 anchor_;
  Size size_;
  float scaleX_ = 1, scaleY_ = 1, rotation_ = 0;
  float opacity_ = 255;
  mutable Affine transform_;
  int tag_ = -1;
  int zOrder_ = 0;
  Color color_;
  mutable bool transformDirty_ = true;
  bool visible_ = true;
  bool grey_ = false, additive_ = false;
  bool running_ = false, paused_ = false;
  bool sortNeeded_ = false, stepping_ = false, updateScheduled_ = false;
  int actionSlot_ = -1;  // place in the ActionManager's list
};

}  // namespace zaro
