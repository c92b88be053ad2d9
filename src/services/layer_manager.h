// The full-screen layers above every scene, from back to front. They survive scene changes; whatever covers the running
// scene has its place on one of them, and goes with whoever put it there.
#pragma once
#include <optional>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

// Depths of what shares a layer, from back to front; most things need none and lie in the order in which they came.
struct LayerDepth {
  enum : int {
    Shade = -999,  // darkens all that lies behind the layer
    News = -10,
    Panel = 100,
    Dialog = 1000,
    Arrival = 10000,  // a hero or an angel enters
    Question,
    Words = Question,  // that float by: before the question that is there, behind the next one
    Tip,
  };
};

// Lives as long as something is open that the player reads first: the guide, dialogues and hints wait meanwhile.
class OpenBox {
 public:
  OpenBox();
  ~OpenBox();
  OpenBox(const OpenBox&) = delete;
  OpenBox& operator=(const OpenBox&) = delete;
  static int count() { return count_; }

 private:
  static inline int count_ = 0;
};
// An OpenBox as a node: open while its parent is on the display.
class OpenBoxNode : public Node {
 protected:
  void onEnter() override { box_.emplace(); }
  void onExit() override { box_.reset(); }

 private:
  std::optional<OpenBox> box_;
};
inline constexpr Event<> Alert_Box_Show{"Alert_Box_Show"};
inline constexpr Event<> Alert_Box_Close{"Alert_Box_Close"};

// Who put something on a layer: a node on the display, or null where it stays until somebody takes it away.
class Owner {
 public:
  Owner(const Node* node) : node_(node), isSomebody_(node) {}
  bool hasLeft() const { return isSomebody_ && !(node_ && node_->isRunning()); }
  bool isSame(const Owner& other) const { return node_ && node_.get() == other.node_.get(); }

 private:
  Weak<Node> node_;
  bool isSomebody_;
};

class Layer : public MMNode {
 public:
  void ctor();
  // When its owner leaves the display, so does the node, in the same frame.
  void addChild(const Ref<Node>& node, const Owner& owner, int depth = 0);

 protected:
  void update(float seconds) override;

 private:
  struct Owned {
    Weak<Node> node;
    Owner owner;
  };
  std::vector<Owned> owned_;
};

class LayerManager {
 public:
  LayerManager();
  ~LayerManager();

  Ref<Layer> uiLayer;      // the open screens, their shade and the resource bar (shell/ui_layer.h)
  Ref<Layer> mainUILayer;  // the main screen's bars
  Ref<Layer> chatLayer;    // the chat room
  Ref<Layer> maskLayer;    // panels over a map
  Ref<Layer> dragLayer;    // what a finger carries, tips, rewards
  Ref<Layer> storyLayer;   // dialogues
  Ref<Layer> alertLayer;   // pop-up screens, alerts, float texts
  Ref<Layer> waitLayer;    // what takes every touch while the server is asked or something plays
  Ref<Layer> msgLayer;     // the guide, a new level
  Ref<Layer> loadingLayer;
  Ref<Layer> happyLandingLayer;  // announcements

  // Whether something stands before what is on this layer and comes first: a box, rewards, a dialogue, the guide, the
  // waiting layer. `but` doesn't count.
  bool isCovered(const Ref<Layer>& layer, const Node* but = nullptr) const;
  bool isWaiting() const;  // whether the waiting layer shows anything
  // Guide and waiting layer stand back while a question is open.
  void setAsking(bool asking);

  void clearAll();  // at logout: whatever the player had before him
  void clear();     // all but the announcements, before the return to the updater

 private:
  std::vector<Layer*> all_;
};

extern LayerManager* g_LayerManager;

}  // namespace zaro
