// The first picture: fades in on white and stands for a moment.
#pragma once
#include <functional>

#include "engine/director.h"

namespace zaro {

class StartEngineScene : public Scene {
 public:
  void ctor(std::function<void()> ended);
};

}  // namespace zaro
