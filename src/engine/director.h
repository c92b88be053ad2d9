// Decides what is on the display: the running scene, and the top node that stays above every scene.
#pragma once
#include <functional>
#include <vector>

#include "engine/node.h"

namespace zaro {

class Scene : public Node {
 public:
  void ctor();
};

class Director {
 public:
  Director();
  ~Director();

  Scene* runningScene() const { return scenes_.empty() ? nullptr : scenes_.back().get(); }
  const std::vector<Ref<Scene>>& scenes() const { return scenes_; }
  void replaceScene(const Ref<Scene>& scene);
  void pushScene(const Ref<Scene>& scene);  // the one below waits, off the display
  void popScene();
  void popToLevel(size_t level);  // keeps so many scenes

  Node& topNode() { return *top_; }

  // Drawn over what a window of another shape shows beside the design, in design units from the window's lower left.
  void setSurroundings(const Ref<Node>& node) { surroundings_ = node; }

  // Back and menu keys, with one handler each.
  using KeyHandler = std::function<bool()>;
  void setBackKeyHandler(KeyHandler handler) { backKey_ = std::move(handler); }
  void setMenuKeyHandler(KeyHandler handler) { menuKey_ = std::move(handler); }
  void pressBackKey();
  void pressMenuKey();

  void draw(Renderer& renderer);
  void endFrame();  // lets go of what was kept until now
  void clear();

 private:
  friend void keepUntilFrameEnd(const Ref<Node>& node);
  void leave(const Ref<Scene>& scene, bool cleanup);
  void show(const Ref<Scene>& scene);

  std::vector<Ref<Scene>> scenes_;
  Ref<Node> top_, surroundings_;
  KeyHandler backKey_, menuKey_;
};

// A node taken off the display lives on until the frame ends.
void keepUntilFrameEnd(const Ref<Node>& node);

}  // namespace zaro
