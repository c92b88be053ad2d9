// Versions of the game: "1.8.14.4". Patches change the first three numbers; the last one is the installation package's.
#pragma once
#include <algorithm>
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

// Whether a text is a version. A network that wants a login answers any question with a page of its own.
inline bool isVersion(std::string_view text) {
  auto pieces = split(text, ".");
  auto isNumber = [](std::string_view piece) {
    return !piece.empty() && piece.size() < 10 && piece.find_first_not_of("0123456789") == piece.npos;
  };
  return pieces.size() == VersionNumbers().size() && std::ranges::all_of(pieces, isNumber);
}

}  // namespace zaro
