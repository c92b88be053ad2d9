#pragma once

namespace zaro {

struct ChatOpen {
  int channel = 0;  // 0 the world, 1 the guild
};

}  // namespace zaro
