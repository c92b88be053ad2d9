// Fights that the server has decided and kept, by the ids of their records: shown after an attack, and again from
// reports.
#pragma once
#include "model/fight_data.h"
#include "net/net_manager.h"

namespace zaro {

class MMSButton;

// Asks for a record and gives the fight it tells of.
void fetchFight(int64_t record, EventTarget* owner, std::function<void(const FightInput& fight)> done,
                std::function<void(const RequestFailure&)> failed = {});

struct ReplayOptions {
  int fightType = 0;  // where the player returns to; 0: as the record says
  std::shared_ptr<FightExtra> extra{};
};
// Shows a fight of the past. The button stays off until it has come. `extra` comes back with the fight's end.
void watchFight(MMSButton& button, int64_t record, EventTarget* owner, const ReplayOptions& options = {});

}  // namespace zaro
