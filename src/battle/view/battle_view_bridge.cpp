/*
 * Turns what happens in the fight into what is seen: cast shows, numbers, texts, movements and
 * falling drops. Where a figure is needed, roleOf asks the host for it by rid at that moment, and
 * without one that part is left out, since a unit may outlast its figure. Shakes, the red mask,
 * head icons and the choice of whose cast stands out are handed to the host.
 */
#include "battle/view/battle_view_bridge.h"

#include <cmath>

#include "battle/view/battle_role.h"
#include "battle/view/cast_show.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "sim/battle.h"

namespace zaro {

using K = UnitKey;

BattleRole* BattleViewBridge::roleOf(const BattleUnit& unit) const {
  return host_.getRoleByRid(int(unit.getValue(K::rid)));
}

void BattleViewBridge::onStartCast(const BattleCasting& cast) {
  int trigger = cast.si->trigger;
  bool silent = trigger == SPELL_TRIGGER_BEFORE_FIGHT || trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION;
  // Both must hold: an auxiliary spell with another trigger is still shown, and so is another type
  // of spell before the fight.
  if (cast.si->Type == SPELL_TYPE_AUX && silent) return;
  make<BattleCastShow>(host_)->initByData(cast);
}

// --- numbers and texts

void BattleViewBridge::showEffect(const BattleUnit& unit, int attribute, double change, const BattleEffect*,
                                  bool crit) {
  BattleRole* role = roleOf(unit);
  // Changes of other attributes get no number here.
  if (!role || attribute != UNIT_ATTR_HP || change == 0) return;
  if (change > 0) return make<BattleDataHealEffect>(int64_t(change))->show(*role);
  double most = unit.getValueByType(UNIT_ATTR_MAX_HP);
  // With 1000 hit points at most, an attacker's loss of 300 reddens the screen, and a plain blow
  // of 150 on either side shakes it. A critical blow shakes harder whatever its size and returns
  // before the smaller shake.
  if (unit.side() == SideAttacker && -change > most * 0.25) host_.showRedMask();
  if (crit) {
    host_.shake({.seconds = 0.25f, .frequency = 30, .range = 30});
    return make<BattleDataDamageDoubleEffect>(int64_t(change))->show(*role);
  }
  if (-change > most * 0.1) host_.shakeByLabel();
  make<BattleDataDamageEffect>(int64_t(change))->show(*role);
}

static std::string wording(const BattleText& text) {
  std::string words = getTxt(text.key);
  if (text.value.empty()) return words;
  // A phrase with a $ gets the value through getTxt; otherwise the value is put at its end.
  return words.find('$') == std::string::npos ? words + text.value : getTxt(text.key, text.value);
}

static Color colorOf(const BattleText& text) {
  return text.color == BattleText::Yellow ? C3_YELLOW : text.color == BattleText::Green ? C3_GREEN : C3_BLUE;
}

void BattleViewBridge::showTextEffect(const BattleUnit& unit, const BattleText& text) {
  BattleRole* role = roleOf(unit);
  if (!role) return;
  // A size of 0 means the usual 30.
  auto effect = make<BattleDataTextEffect>(wording(text), colorOf(text), text.size ? float(text.size) : 30);
  if (text.stacked) effect->showStacked(*role);
  else effect->show(*role);
}

void BattleViewBridge::showHeadIconEffect(const BattleUnit& unit, const BattleText& text) {
  host_.showHeadIconEffect(unit, wording(text), colorOf(text), text.size ? float(text.size) : 30);
}

void BattleViewBridge::showSpecialEff(const BattleUnit& unit, const char* effect) {
  if (BattleRole* role = roleOf(unit))
    make<BattleDataResEffect>(effect)->show2(host_.effectContainer(), role->overHead(105));
}

void BattleViewBridge::showSpecialEffNew(const BattleUnit& unit, const char* effect, bool atCentre, bool) {
  BattleRole* role = roleOf(unit);
  if (!role) return;
  if (!atCentre) return showSpecialEff(unit, effect);
  make<BattleDataResEffect>(effect)->show2(host_.effectContainer(),
                                           role->position() + role->getCenterPos() - Vec2{0, 100});
}

// --- what figures do

void BattleViewBridge::showRoleHitAction(const BattleUnit& unit, const BattleCasting* cast) {
  BattleRole* role = roleOf(unit);
  if (!role || (cast && cast->getValue(CastKey::pause))) return;
  if (role->action().type() == BattleRoleAction::TRANSFERBACK) return;  // it would never get home
  // The unit's own cast goes before the flinch. In the sprint and reset states it is never
  // interrupted, in the other two only while the figure really shows its attack.
  if (const BattleCasting* own = unit.battle->getCast(int(unit.getValue(K::cur_casting)))) {
    int state = own->state();
    if (state == UnitStateSprint || state == UnitStateReset) return;
    if ((state == UnitStateCast || state == UnitStateBAR) && role->action().type() == BattleRoleAction::ATTACK) return;
  }
  role->setAction(BattleRoleAction::HIT);
}

void BattleViewBridge::showRoleDieAction(const BattleUnit& unit) {
  BattleRole* role = roleOf(unit);
  // A summoned unit fades instead of falling, and makes room for the next.
  if (role && unit.GetCallType() == UNIT_CALL_TYPE_CALL) {
    // The pointer holds, because the action runs on the figure itself.
    role->runAction(act::sequence({act::fadeOut(0.4f), act::call([role] { role->dispose(); })}));
  } else if (role) {
    role->setAction(BattleRoleAction::DIE);
  }
  // Whoever falls in another form falls once more as himself, without a figure: only then is he counted.
  if (!unit.died(true) || unit.side() != SideDefender || unit.GetCallType() != UNIT_CALL_NONE) return;
  bool cleared = unit.battle->IsCleared(SideAttacker) || unit.battle->IsCleared(SideDefender);
  constexpr float kRise = 30;  // they stay below the number of the last blow
  // Drops are due even when the figure has gone, and then they fall from the unit's place.
  Vec2 from = role ? role->position() : host_.getStartPosition(unit.side(), unit.place());
  for (auto& drop : host_.getDropAwards(cleared, int(unit.getValue(K::roleType)))) {
    // The start lies on the stage, but drops fly in uiContainer, which doesn't follow the camera,
    // so the camera's x is added back.
    make<BattleDropItemEffect>()->show(host_, drop, from + Vec2{host_.camera().x, kRise},
                                       200 + float(randomBetween(0, 30)));
  }
}

void BattleViewBridge::onRelive(const BattleUnit& unit) {
  if (BattleRole* role = roleOf(unit)) role->setAction(BattleRoleAction::WAIT_FUHUO);
}

// A summoned unit comes out of a light.
void BattleViewBridge::onCall(const BattleUnit& unit) {
  // The host goes first, since it is asked to provide the figure that roleOf looks for next.
  host_.onCall(unit);
  BattleRole* role = roleOf(unit);
  if (!role) return;
  role->setOpacity(0);
  role->runAction(act::fadeTo(0.4f, 255));
  make<BattleDataResEffect>("be3022100")->show2(host_.effectContainer(), role->position() + role->getCenterPos());
}

void BattleViewBridge::onExchange(const BattleUnit& leaving, const BattleUnit& unit) {
  if (BattleRole* role = roleOf(leaving)) {
    // The figure of the leaving unit is reused. Once bound to the new one, forceTransferBack takes
    // side and place from it.
    role->initByData(unit);
    role->forceTransferBack();
  }
  if (!leaving.isAngel()) host_.onExchange(leaving, unit);
}

void BattleViewBridge::onPauseStateChange(std::span<const BattleCasting* const> running, int side) {
  std::vector<int> rids;
  // Side 0 passes on an empty list, so nobody's cast has the stage. Otherwise the order of
  // `running` is kept, as the host lets the last stand out.
  if (side)
    for (auto* cast : running) rids.push_back(int(cast->context->getValue(K::rid)));
  host_.onCastPriChange(rids);
}

}  // namespace zaro
