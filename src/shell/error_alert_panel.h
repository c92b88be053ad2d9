// Shows a long error text that scrolls, over everything else: what failed, for those who develop.
#pragma once
#include <string>

#include "qx/mm_node.h"

namespace zaro {

class ErrorAlertPanel : public MMNode {
 public:
  static void show(const std::string& text);
  void ctor(const std::string& text);
};

}  // namespace zaro
