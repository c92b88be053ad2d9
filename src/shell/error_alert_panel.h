// Shows a long error text that scrolls, over everything else.
#pragma once
#include <string>

#include "qx/mm_node.h"

namespace zaro {

// A script or a callback of the game failed; with the text for the player.
inline constexpr Event<std::string> SCRIPT_ERROR_EVENT{"SCRIPT_ERROR_EVENT"};

class ErrorAlertPanel : public MMNode {
 public:
  static void show(const std::string& text);
  void ctor(const std::string& text);
};

}  // namespace zaro
