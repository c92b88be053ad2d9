// The full-screen layers above every scene, from back to front. They survive scene changes; whatever covers the running
// scene has its place on one of them.
#pragma once
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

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
  Ref<MMNode> msgLayer;     // the guide, the waiting layer; hidden while an alert is open
  Ref<MMNode> loadingLayer;
  Ref<MMNode> happyLandingLayer;  // announcements

  void clearAll();  // at logout: whatever the player had before him
  void clear();     // all but the announcements, before the return to the updater

 private:
  std::vector<MMNode*> all_;
};

extern LayerManager* g_LayerManager;

}  // namespace zaro
