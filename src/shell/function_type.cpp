/*
 * Decides whether a function id may be opened, runs the route registered for it, and takes the
 * player into a fight and back out. The checks come first and the route last, so a refused id has
 * no effect beyond its message. A fight may first need the server's view of the team; a counter
 * and a timer then make sure that only the latest request starts anything. When a fight ends, the
 * city opens first and the feature's own return runs on top of it.
 */
#include "shell/function_type.h"

#include "base/log.h"
#include "engine/engine.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/fight.pb.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/feature_registry.h"
#include "shell/open/main_scene_open.h"
#include "shell/open/store_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

FunctionType* g_functionType = nullptr;

constexpr float kUnitsPatience = 10;  // seconds that the server has to confirm a team

FunctionType::FunctionType() { qx_eventManager->addEventListener(FIGHT_END, this, &FunctionType::comeBack); }

// --- features

bool FunctionType::openUIById(int function, const OpenArgs& data) {
  // The order decides which message appears: a switched-off function is reported as such before
  // its level is looked at, and the route runs only when both checks pass.
  return !isSwitchedOff(function) && checkIsOpend(function) && openUIByIdNotCheck(function, data);
}

bool FunctionType::openUIByIdNotCheck(int function, const OpenArgs& data) {
  // Dispatched before the route is looked up, so listeners hear of the id even when it leads
  // nowhere.
  qx_eventManager->dispatchEvent(SUVO_OPEN_NEW_PLAY_EVENT, function);
  const FeatureRegistry::Route* route = g_features->routeOf(function);
  if (!route) {
    trace("function %d leads nowhere", function);
    g_alertManager->popupMsg(getTxt("all10101"));
    return false;
  }
  (*route)(data);
  return true;
}

bool FunctionType::openPlayerShop(int function, const StoreOpen& shop) {
  // The same two checks as in openUIById, but what follows is UI_STORE with the shop's data
  // instead of a registered route.
  if (isSwitchedOff(function) || !checkIsOpend(function)) return false;
  // This shop also needs a guild; an id of 0 or less counts as having none.
  if (function == FRACTION_TYPE && g_roleData->player.guild_id <= 0) {
    g_alertManager->popupMsg(getTxt("join_guild"), C3_YELLOW);
    return false;
  }
  if (!shop.shopType || function == MYSTERYSTORE_TYPE || function == LEGENDS_TYPE) return false;
  g_systemEventManager->openUI(UI_STORE, shop);
  return true;
}

bool FunctionType::isSwitchedOff(int function) const {
  bool off = g_roleData->isFunctionBlack(function);
  if (off) g_alertManager->popupMsg(getTxt("all10101"));
  return off;
}

bool FunctionType::checkIsOpend(int function, bool showMessage, std::optional<int64_t> level) const {
  // An id without a row in the table counts as closed.
  Row row = g_dataManager->getRow("functions", function, "entry");
  if (!row) {
    logError("the table functions has no row %d", function);
    if (showMessage) g_alertManager->popupMsg(getTxt("all10101"));
    return false;
  }
  // A given level replaces the player's own. With an unlock_level of 20, level 20 passes and 19
  // doesn't, unless the function is exempt.
  if (level.value_or(g_roleData->player.level) >= row.integer("unlock_level") || isExemptFromLevel(function))
    return true;
  if (showMessage)
    g_alertManager->popupMsg(row.text("name") + toText(row.integer("unlock_level")) + getTxt("c00027"), C3_YELLOW);
  return false;
}

// The mystery merchant comes to every player whose VIP level is high enough.
bool FunctionType::isExemptFromLevel(int function) {
  if (function != MYSTERYSTORE_TYPE) return false;
  Row store = g_dataManager->getRow("store_info", int(STORE_TYPE_RANDOM), "entry");
  return store && g_roleData->player.vip >= store.integer("vip_buy_level");
}

// --- fights

static proto::FightUnitsReq askForUnits(const FightData& fight) {
  proto::FightUnitsReq request;
  request.set_fight_type(FightType::serverKind(fight.fightType));
  // The fields are filled with zeros first because set_units and set_renter_units can only
  // overwrite existing elements. Index 0 is for the angel and 1 to 6 are the positions of heroes,
  // which makes seven.
  for (int i = 0; i < 7; ++i) {
    request.add_units(0);
    request.add_renter_units(0);
  }
  for (auto& unit : fight.attacker) {
    if (auto* angel = std::get_if<OwnAngel>(&unit.info)) request.set_units(0, angel->angel_entry);
    // The angel is handled before this test, so its pos doesn't matter. For the others pos is used
    // as an index and must lie within 1 to 6.
    if (unit.pos < 1 || unit.pos > 6) continue;
    if (auto* hero = std::get_if<Ref<ClientHero>>(&unit.info)) request.set_units(unit.pos, (*hero)->entry);
    if (auto* hired = std::get_if<HiredHero>(&unit.info)) {
      request.set_renter_units(unit.pos, hired->entry);
      // The request has room for one renter: with several hired heroes the last one's renter_id
      // stays.
      request.set_renter(unit.renter_id);
    }
  }
  return request;
}

void FunctionType::openFight(const FightInput& fight, std::function<void(int)> refused) {
  unitsWait_.cancel();
  // Counted even when no request follows, so a fight that starts directly also outdates an answer
  // still on its way. If fight 5 is waiting and another is asked for, fights_ becomes 6 and the
  // answer to 5 is dropped.
  int number = ++fights_;
  if (!FightType::needGetServerUnitInfo(fight->fightType, fight->isReporter))
    return g_systemEventManager->openFight(fight);
  // Shared by the timer and a lost request. Whichever comes first raises the counter, so the other
  // no longer matches its number and the player is told once.
  auto giveUp = [this] {
    ++fights_;  // a later answer starts nothing
    unitsWait_.cancel();
    g_alertManager->floatMsg(getTxt("x01025"));
  };
  unitsWait_ = engine().scheduler().after(kUnitsPatience, giveUp);
  g_socketManager->request<proto::FightUnitsRes>(
      askForUnits(*fight), g_RPGGame,
      [this, fight, number](const proto::FightUnitsRes& reply) {
        if (number != fights_) return;
        unitsWait_.cancel();
        fight->initSelfTeam(reply);
        g_systemEventManager->openFight(fight);
      },
      [this, number, giveUp, refused = std::move(refused)](const RequestFailure& failure) {
        if (number != fights_) return;
        if (failure.lost) return giveUp();
        // A refusal is an answer too; without this the timer would later report a timeout as well.
        unitsWait_.cancel();  // the refusal's text has been shown
        if (refused) refused(failure.status);
      });
}

void FunctionType::comeBack(const FightEnd& end) {
  // Null for a fight that goes to the city or whose type has no registered return; the city is
  // then the final stop.
  auto* comeBack = end.toCity ? nullptr : g_features->returnOf(end.fight->fightType);
  // The city is opened before the return runs, so whatever the return opens comes after it. noRole
  // is set only when such a return follows.
  g_systemEventManager->openScene(SCENE_MAIN, MainSceneOpen{.noRole = comeBack != nullptr});
  if (comeBack) (*comeBack)(end);
}

}  // namespace zaro
