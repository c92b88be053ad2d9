// The first picture: fades in on white and stands for a moment.
#pragma once
#include <functional>

#include "engine/director.h"

namespace zaro {

class StartEngineScene : public Scene {
 public:
  void ctor(std::function<void()> ended, float white = 0);  // seconds before the picture comes
};

// The splash of one store.
class StartEngineScene_velmo : public StartEngineScene {
 public:
  void ctor(std::function<void()> ended) { StartEngineScene::ctor(std::move(ended), 1); }
};

}  // namespace zaro
