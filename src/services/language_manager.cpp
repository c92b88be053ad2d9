/*
 * Loads one language's texts into a map and answers from it by key, filling in arguments where
 * there are some. A load replaces the whole map or, when it fails, leaves it alone.
 */
#include "services/language_manager.h"

#include <nlohmann/json.hpp>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

bool LanguageManager::load(const std::string& table) {
  auto& files = engine().files();
  std::string file = "language/" + table + ".json";
  // "texts_en" falls back to "texts_cn": only what follows the last underscore is replaced.
  if (!files.exists(file)) file = "language/" + table.substr(0, table.rfind('_')) + "_cn.json";  // not translated yet
  auto bytes = files.read(file);
  // With exceptions off, bad JSON yields a value that is no object; a file that can't be read is
  // parsed as "" and ends the same way.
  auto json = nlohmann::json::parse(bytes.value_or(""), nullptr, false);
  if (!json.is_object()) {
    logError("no texts: %s", file.c_str());
    return false;
  }
  texts_.clear();
  for (auto& [key, text] : json.items())
    if (text.is_string()) texts_[key] = text.get<std::string>();
  return true;
}

std::string LanguageManager::getTxt(std::string_view key) const {
  auto found = texts_.find(std::string(key));
  if (found != texts_.end()) return found->second;
  // Before the first load every key is unknown, so that is not logged.
  if (!key.empty() && !texts_.empty()) logError("no text has the key \"%.*s\"", int(key.size()), key.data());
  return "";
}

std::string LanguageManager::getTxt(std::string_view key, const std::vector<std::string>& args) const {
  std::string text = getTxt(key), result;
  size_t next = 0;
  // Only the text itself is scanned, so a "$" inside an argument stays. A "$" beyond the last
  // argument vanishes.
  for (char c : text) {
    if (c != '$') result += c;
    else if (next < args.size()) result += args[next++];
  }
  return result;
}

}  // namespace zaro
