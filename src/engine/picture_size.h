// The size of a picture by the first bytes of its file, long before it is decoded.
#pragma once
#include <cstddef>
#include <string_view>
#include <utility>

namespace zaro {

inline constexpr size_t kPictureHeadBytes = 24;
std::pair<int, int> pictureSize(std::string_view head);  // 0 by 0 when they don't tell

}  // namespace zaro
