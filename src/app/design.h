// The space that all screens are designed in.
#pragma once

namespace zaro {

// 720 high, and as wide as the window's shape wants within the bounds of the design; squarer windows show more height.
void chooseDesign();

}  // namespace zaro
