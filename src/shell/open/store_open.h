#pragma once
#include <string>

namespace zaro {

struct StoreOpen {
  int shopType = 0;     // a store type of the table store_info
  std::string bigBg{};  // the screen's background, when the feature has its own
};

}  // namespace zaro
