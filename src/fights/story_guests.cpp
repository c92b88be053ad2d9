/*
 * Reads a story section's JSON commands and picks out those that bring a fighter, sorted by the
 * time at which they come. guestsOf asks canJoin before it calls guestOf, which would make a hero
 * of any role that isn't an angel.
 */
#include "fights/story_guests.h"

#include <map>
#include <nlohmann/json.hpp>

#include "base/text.h"

namespace zaro {

// Fields are written as numbers or as text.
static double numberOf(const nlohmann::json& command, const char* field, double otherwise) {
  auto value = command.find(field);
  if (value == command.end()) return otherwise;
  // A string is taken without its quotes, which dump() would keep; a number is dumped to text
  // first, so 3 and "3" give the same.
  return toNumber(value->is_string() ? value->get<std::string>() : value->dump());
}

constexpr int kHero = 1, kAngel = 2;
static int roleOf(const nlohmann::json& command) { return int(numberOf(command, "roletype", kHero)); }

FightGuest guestOf(const nlohmann::json& command) {
  return {{.type = roleOf(command) == kAngel ? FIGHTER_NPC_ANGEL : FIGHTER_NPC_HERO,
           .refer = int(numberOf(command, "url", 0)),
           .position = int(numberOf(command, "pos", 1))},
          numberOf(command, "side", SideAttacker) == SideDefender ? SideDefender : SideAttacker};
}

bool canJoin(const nlohmann::json& command) { return roleOf(command) == kHero || roleOf(command) == kAngel; }

std::vector<FightGuest> guestsOf(const nlohmann::json& commands) {
  // A multimap keeps guests with equal times in the order of their commands.
  std::multimap<double, FightGuest> guests;
  double offset = 0;
  for (auto& command : commands) {
    // Shifts all commands after it: a guest with delay 2, an allDelay of 5 and a guest with delay
    // 1 give the times 2 and 6.
    if (command.value("type", "") == "allDelay") offset += numberOf(command, "delay", 0);
    if (command.value("type", "") == "creatNpc" && canJoin(command))
      guests.insert({numberOf(command, "delay", 0) + offset, guestOf(command)});
  }
  std::vector<FightGuest> inOrder;
  for (auto& [time, guest] : guests) inOrder.push_back(guest);
  return inOrder;
}

}  // namespace zaro
