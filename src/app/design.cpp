#include "app/design.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"

namespace zaro {

void chooseDesign() {
  constexpr float least = 1200, most = 1281, height = 720, photo = 1.5f;
  Size window = engine().windowSize();
  float shape = window.width / window.height;
  if (std::abs(shape - photo) < 0.01f) return engine().setDesignSize({least, least / photo});
  engine().setDesignSize({std::clamp(std::round(height * shape), least, most), height});
}

}  // namespace zaro
