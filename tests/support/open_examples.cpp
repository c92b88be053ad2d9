/*
 * Maps a screen's name to a function that makes sample open arguments for it; the map is built
 * once.
 */
#include "support/open_examples.h"

#include "shell/open/store_open.h"
#include "shell/screen_names.h"

namespace zaro {

const std::map<std::string, std::function<OpenArgs()>>& openExamples() {
  static const std::map<std::string, std::function<OpenArgs()>> examples{
      {UI_STORE, [] { return StoreOpen{.shopType = 1}; }},
  };
  return examples;
}

}  // namespace zaro
