// The texts that the player sees, by key. Each "$" in a text takes the next argument.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/text.h"
#include "services/services.h"

namespace zaro {

class LanguageManager {
 public:
  // Reads language/<table>.json from the resources: one object of key and text.
  bool load(const std::string& table);

  // "" for an unknown key. Without arguments the text comes as it is, "$" included.
  std::string getTxt(std::string_view key) const;
  std::string getTxt(std::string_view key, const std::vector<std::string>& args) const;

 private:
  std::unordered_map<std::string, std::string> texts_;
};

inline std::string textArgument(std::string_view value) { return std::string(value); }
inline std::string textArgument(double value) { return toText(value); }
template <class Integer>
requires std::is_integral_v<Integer> std::string textArgument(Integer value) { return toText(value); }

// getTxt("c00143"), getTxt("all10104", attempt)
template <class... Args>
std::string getTxt(std::string_view key, const Args&... args) {
  if constexpr (sizeof...(Args) == 0) return g_lan->getTxt(key);
  else return g_lan->getTxt(key, std::vector<std::string>{textArgument(args)...});
}

}  // namespace zaro
