// The way to every feature: by its function id, if the player may. Also the way into a fight and back.
//
//   g_functionType->openUIById(FunctionType::ARENA_TYPE);
//
// Features register where their ids lead and what follows their fights (feature_registry.h).
#pragma once
#include <functional>
#include <optional>

#include "engine/scheduler.h"
#include "model/fight_end.h"
#include "services/function_ids.h"
#include "shell/open_args.h"

namespace zaro {

struct StoreOpen;  // shell/open/store_open.h

// Raised whenever a feature is opened, with its id: its button isn't new any more.
inline constexpr Event<int> SUVO_OPEN_NEW_PLAY_EVENT{"SUVO_OPEN_NEW_PLAY_EVENT"};

class FunctionType : public FunctionIds, public EventTarget {
 public:
  FunctionType();

  // Each says whether the feature opens; the player is told why not.
  bool openUIById(int function, const OpenArgs& data = {});
  bool openUIByIdNotCheck(int function, const OpenArgs& data = {});
  bool openPlayerShop(int function, const StoreOpen& shop);

  // Whether the player's level (or another) is enough. Speaks only when it isn't.
  bool checkIsOpend(int function, bool showMessage = true, std::optional<int64_t> level = {}) const;

  // Starts a fight. For most kinds the server first tells the team as it knows it, or refuses.
  void openFight(const std::shared_ptr<FightData>& fight, std::function<void(int status)> refused = {});

 private:
  static bool isExemptFromLevel(int function);
  bool isSwitchedOff(int function) const;
  void comeBack(const FightEnd& end);

  Timer unitsWait_;
  int fights_ = 0;  // only the last one asked for may start
};

extern FunctionType* g_functionType;

}  // namespace zaro
