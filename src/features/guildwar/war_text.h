#pragma once
#include <cstdint>
#include <string>

namespace zaro {

// "2天3小时", "5小时10分", "4分59秒": two units at most; "--" when nothing is left.
std::string getDurationText(int64_t seconds);

}  // namespace zaro
