// A member of a JSON object that came from outside.
#pragma once
#include <nlohmann/json.hpp>
#include <string>

namespace zaro {

// A text as it is, anything else as JSON; "" where there is none.
inline std::string textOf(const nlohmann::json& object, const char* key) {
  auto found = object.is_object() ? object.find(key) : object.end();
  if (found == object.end()) return {};
  return found->is_string() ? found->get<std::string>() : found->dump();
}

}  // namespace zaro
