#include "shell/basic_scene.h"

namespace zaro {

void BasicScene::initByData(const OpenArgs& data, std::function<void()> onComplete) {
  complete_ = std::move(onComplete);
  init(data);
}

void BasicScene::onInitComplete() {
  if (auto complete = std::exchange(complete_, {})) complete();
}

}  // namespace zaro
