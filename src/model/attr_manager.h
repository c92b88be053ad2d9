// Names and values of attributes as players read them.
#pragma once
#include <string>
#include <vector>
#include <string_view>

namespace zaro {

class Row;

class GameAttrManager {
 public:
  std::string getAttrName(std::string_view attribute) const;  // "none:" for what is no attribute
  // Whole, with one decimal or in percent, as the attribute asks; "" for what isn't shown: 0, less, or hidden kinds.
  std::string getAttrValue(std::string_view attribute, double value) const;
  std::vector<std::string> getItemAttributes(const Row& item) const;  // what equipment adds: "力量 +120"
};

inline constexpr GameAttrManager kAttrManager;
inline constexpr const GameAttrManager* g_attrManager = &kAttrManager;

}  // namespace zaro
