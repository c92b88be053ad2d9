/*
 * Keeps the automatic-fight switches as a set of account and kind pairs, where being in the set
 * means on, and builds the names of voice files.
 */
#include "services/kinds.h"

#include <algorithm>
#include <set>

namespace zaro {

// Built at the first call, so it is ready even for code that runs during static initialisation.
static std::set<std::pair<std::string, int>>& autoFights() {
  static std::set<std::pair<std::string, int>> fights;
  return fights;
}

bool FightType::getAuto(int kind, const std::string& username) { return autoFights().contains({username, kind}); }

void FightType::setAuto(int kind, const std::string& username, bool on) {
  if (on) autoFights().insert({username, kind});
  else autoFights().erase({username, kind});
}

std::string ActionType::getActionSoundByEntryAndType(int entry, std::string_view action, bool isAngel) {
  constexpr std::string_view spoken[] = {"attack", "skill0", "skill1", "skill2", "move",
                                         "style",  "fidle",  "hit",    "win",    "die"};
  // "idle" and "skill3", for example, have no voice.
  if (std::find(std::begin(spoken), std::end(spoken), action) == std::end(spoken)) return {};
  // Hero 12 attacking gives "Hero_voice/12_attack".
  return (isAngel ? "Angel_voice/" : "Hero_voice/") + std::to_string(entry) + "_" + std::string(action);
}

}  // namespace zaro
