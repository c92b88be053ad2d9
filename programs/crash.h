// A program that crashes says what it was doing, and where: the stack with names and lines.
#pragma once
#include <string_view>

namespace zaro {

void tellCrashes();                      // once, at the start
void nowDoing(std::string_view action);  // such as the step of a script

}  // namespace zaro
