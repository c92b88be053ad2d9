// How a battle ended, told once when the player leaves it.
#pragma once
#include <memory>

#include "proto/messages.h"
#include "qx/event_manager.h"

namespace zaro {

struct FightData;  // model/fight_data.h

struct FightEnd {
  std::shared_ptr<FightData> fight;  // what was fought, with what its feature put into `extra`
  bool win = false;
  int star = 0;
  bool isCancel = false;                    // the player gave up: not won, no stars, no result
  bool toCity = false;                      // where he wants to be, instead of where the fight came from
  std::shared_ptr<const Message> result{};  // the server's answer to the result, if it was asked

  template <class Reply>
  const Reply* resultAs() const {
    return dynamic_cast<const Reply*>(result.get());
  }
};

// The battle scene raises them. On FIGHT_END the router brings the player back to where the fight came from
// (FeatureRegistry::afterFight).
inline constexpr Event<> FIGHT_ENTER{"FIGHT_ENTER"};
inline constexpr Event<FightEnd> FIGHT_END{"FIGHT_END"};

}  // namespace zaro
