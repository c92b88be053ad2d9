// The full-screen layers above every scene, from back to front. They survive scene changes; whatever covers the running
// scene has its place on one of them.
#pragma once
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

// How what shares a layer lies there, from back to front; most things do without, in the order in which they came.
struct LayerDepth {
  enum : int {
    Shade = -999,  // darkens all that lies behind the layer
    News = -10,
    Panel = 100,
    Dialog = 1000,
    Arrival = 10000,  // a hero or an angel enters
    Question,
    Words,  // that float by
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
inline constexpr Event<> Alert_Box_Show{"Alert_Box_Show"};
inline constexpr Event<> Alert_Box_Close{"Alert_Box_Close"};

class LayerManager {
 public:
  LayerManager();
  ~LayerManager();

  Ref<MMNode> uiLayer;      // the open screens, their shade and the resource bar (shell/ui_layer.h)
  Ref<MMNode> mainUILayer;  // the main screen's bars
  Ref<MMNode> chatLayer;    // the chat room
  Ref<MMNode> maskLayer;    // panels over a map
  Ref<MMNode> dragLayer;    // what a finger carries, tips, rewards
  Ref<MMNode> storyLayer;   // dialogues
  Ref<MMNode> alertLayer;   // pop-up screens, alerts, float texts
  Ref<MMNode> waitLayer;    // what takes every touch while the server is asked or something plays
  Ref<MMNode> msgLayer;     // the guide, a new level
  Ref<MMNode> loadingLayer;
  Ref<MMNode> happyLandingLayer;  // announcements

  // Whether something stands before what is on this layer and comes first: a box, rewards, a dialogue, the guide, the
  // waiting layer. `but` doesn't count.
  bool isCovered(const Ref<MMNode>& layer, const Node* but = nullptr) const;
  bool isWaiting() const;  // the waiting layer does, for a moment
  // Guide and waiting layer stand back while a question is open.
  void setAsking(bool asking);

  void clearAll();  // at logout: whatever the player had before him
  void clear();     // all but the announcements, before the return to the updater

 private:
  std::vector<MMNode*> all_;
};

extern LayerManager* g_LayerManager;

}  // namespace zaro
