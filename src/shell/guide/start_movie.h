// The opening that a new player sees first: paintings that move slowly, and the tale that leads to the first battle.
// A tap goes on, and so does the back key.
#pragma once
#include <functional>

#include "qx/mm_node.h"

namespace zaro {

class StartMoviePanel : public MMNode {
 public:
  void ctor(std::function<void()> over);

 private:
  void next();

  std::function<void()> over_;
  Ref<Node> scene_;
  int index_ = 0;
};

}  // namespace zaro
