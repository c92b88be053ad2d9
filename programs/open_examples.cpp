#include "programs/open_examples.h"

#include "shell/open/level_line_open.h"
#include "shell/open/player_card_open.h"
#include "shell/open/store_open.h"
#include "shell/screen_names.h"

namespace zaro {

const std::map<std::string, std::function<OpenArgs()>>& openExamples() {
  static const std::map<std::string, std::function<OpenArgs()>> examples{
      {UI_LEVEL_LINE, [] { return LevelLineOpen{.dstLevel = 10000}; }},
      {UI_CHALLENGE_ROLEDETAILINFO, [] { return PlayerCardOpen{.player_id = 20, .nickname = "对手", .avatar = 1, .avatar_type = 1}; }},
      {UI_STORE, [] { return StoreOpen{.shopType = 1}; }},
  };
  return examples;
}

}  // namespace zaro
