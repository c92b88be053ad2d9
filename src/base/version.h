// Versions of the game: "1.8.14.4". Patches change the first three numbers; the last one is the installation package's.
#pragma once
#include <array>
#include <string_view>

#include "base/text.h"

namespace zaro {

inline constexpr char kPackageVersion[] = "1.8.14.4";  // of the package that this build makes

using VersionNumbers = std::array<int64_t, 4>;
inline constexpr size_t kPackageNumber = 3;

inline VersionNumbers versionNumbers(std::string_view version) {
  VersionNumbers result{};
  auto pieces = split(version, ".");
  for (size_t i = 0; i < result.size() && i < pieces.size(); ++i) result[i] = toInt(pieces[i]);
  return result;
}

}  // namespace zaro
