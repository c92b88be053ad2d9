// Names and values of attributes as players read them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

class Row;

// "力量 +120"
struct AttrLine {
  std::string name, value;
  operator std::string() const { return name + " +" + value; }
};

class GameAttrManager {
 public:
  std::string getAttrName(std::string_view attribute) const;  // "none:" for what is no attribute
  // Whole, with one decimal or in percent, as the attribute asks; "" for what isn't shown: 0, less, or hidden kinds.
  std::string getAttrValue(std::string_view attribute, double value) const;
  std::vector<AttrLine> getItemAttributes(const Row& item) const;  // what equipment adds
};

inline constexpr GameAttrManager kAttrManager;
inline constexpr const GameAttrManager* g_attrManager = &kAttrManager;

}  // namespace zaro
