#include "programs/open_examples.h"

#include "services/server_time.h"
#include "shell/open/guild_open.h"
#include "shell/open/level_line_open.h"
#include "shell/open/store_open.h"
#include "shell/screen_names.h"

namespace zaro {

const std::map<std::string, std::function<OpenArgs()>>& openExamples() {
  static const std::map<std::string, std::function<OpenArgs()>> examples{
      {UI_LEVEL_LINE, [] { return LevelLineOpen{.dstLevel = 10000}; }},
      {UI_SOCIATY_PARTYSTART, [] {
         PartyDetail party;
         party.detail.set_mode(1);
         party.detail.set_created(g_timeManager->getTime());
         return party;
       }},
      {UI_STORE, [] { return StoreOpen{.shopType = 1}; }},
  };
  return examples;
}

}  // namespace zaro
