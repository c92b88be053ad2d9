/*
 * Plays one cast on the battle scene by listening to four of its properties. ctor registers the
 * handlers and initByData binds the cast, so ctor has to come first. A change of state sets the
 * caster's action, begins the wind-up or launches the effects; a change of progress then drives
 * those effects and the caster's run. The effects belong to the host's effect container and are
 * held weakly here, so each use checks that they still exist.
 */
#include "battle/view/cast_show.h"

#include "battle/view/battle_role.h"
#include "battle/view/effect_nodes.h"
#include "battle/view/skill_effect.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "sim/battle.h"
#include "widgets/gui_creator.h"

namespace zaro {

using C = CastKey;
using Do = BattleRoleAction;

void BattleCastShow::ctor(BattleHost& host) {
  MMNode::ctor();
  host_ = &host;
  // Ignores the initial flag, unlike the other three, so that the state a cast already has when it
  // is bound is shown too.
  cast_.registPropertyChangeHandle({C::state}, [this](bool) { onStateChange(); });
  cast_.registPropertyChangeHandle({C::progress}, [this](bool initial) {
    if (!initial) onProgressChange();
  });
  cast_.registPropertyChangeHandle({C::cancelFx}, [this](bool initial) {
    if (initial || !cast_.data()->cancelFx) return;
    for (auto& effect : effects_)
      if (effect) effect->onCancelFx(*cast_.data()->cancelFx);
  });
  cast_.registPropertyChangeHandle({C::remove_flag}, [this](bool initial) {
    if (!initial) leave();
  });
}

void BattleCastShow::initByData(const BattleCasting& cast) {
  // Added before binding, because the first state call may already end in leave(); in the other
  // order the node would be put back after it had left.
  host_->effectContainer().addChild(this);
  cast_.initByData(&cast);
}

BattleRole* BattleCastShow::caster() const {
  const BattleUnit& unit = *cast_.data()->context;
  // A next cast that found no target was never begun, though cur_casting names it.
  const BattleCasting* next = unit.battle ? unit.battle->getCast(int(unit.getValue(UnitKey::cur_casting))) : nullptr;
  // Null if the unit is busy with another cast that exists, so an old show can't disturb the newer
  // action. If cur_casting leads to no cast, the figure still counts as this cast's.
  return next && next != cast_.data() ? nullptr : host_->getRoleByRid(int(unit.getValue(UnitKey::rid)));
}

void BattleCastShow::onStateChange() {
  const BattleCasting& cast = *cast_.data();
  BattleRole* role = caster();
  float delay = float(delayToTime(cast.curJurney));
  int state = cast.state();
  // Without a caster only its movements are skipped; the wind-up, the hits and the leaving below
  // still take place.
  if (role) {
    if (state == UnitStateSprint) {
      role->setAction(Do::TRANSFER, {.delay = delay,
                                     .dest = getTransferXY(),
                                     .face = cast.mark && cast.mark->side() == SideAttacker ? LEFT : RIGHT,
                                     .isLogic = true});
    }
    if (state == UnitStateBAR) role->setAction(Do::ATTACK, {.skillId = cast.si->entry});
    // The way home gets a delay of at least 150: a converted journey of 40 gives 150, one of 300
    // stays 300.
    if (state == UnitStateReset)
      role->setAction(Do::TRANSFERBACK, {.delay = std::max(delay, 150.f), .isLogic = cast.curJurney > 1});
    if (state == UnitStateIdle) role->forceTransferBack();
  }
  if (state == UnitStateBAR) showBar();
  if (state == UnitStateCast) showHits();
  if (state == UnitStateIdle) leave();
}

void BattleCastShow::leave() {
  // Effects that reached their end in onProgressChange can get this call again here, so
  // onCompleteHandle has to bear being repeated.
  for (auto& effect : effects_)
    if (effect) effect->onCompleteHandle();
  // Last, since it may release this object.
  removeFromParent();
}

void BattleCastShow::onProgressChange() {
  const BattleCasting& cast = *cast_.data();
  float progress = float(cast.getValue(C::progress)), journey = float(cast.curJurney);
  int state = cast.state();
  if (state == UnitStateCast) {
    for (auto& effect : effects_) {
      if (!effect) continue;
      // The update comes before the completion check, so an effect receives its final progress
      // before it is told to finish.
      effect->onUpdate(float(delayToTime(progress)), float(delayToTime(journey)));
      if (progress >= journey) effect->onCompleteHandle();
    }
  }
  BattleRole* role = caster();
  if (!role || (state != UnitStateSprint && state != UnitStateReset)) return;
  // Another action came between: the figure still has to get home.
  if (state == UnitStateReset && role->action().type() != Do::TRANSFERBACK)
    role->setAction(Do::TRANSFERBACK, {.delay = float(delayToTime(cast.delay))});
  // The run takes progress and journey as the simulation counts them, while the effects above get
  // them converted by delayToTime.
  role->action().updateLogic(progress, journey);
}

// The wind-up: the spell's name, and a light where it is cast.
void BattleCastShow::showBar() {
  const BattleCasting& cast = *cast_.data();
  // Looks the figure up directly and not through caster(), so the wind-up shows even if the unit's
  // cur_casting names another cast.
  BattleRole* role = host_->getRoleByRid(int(cast.context->getValue(UnitKey::rid)));
  if (!role) return;
  // A retaliation can show this text and the spell's name below it; findRoom keeps the two apart.
  if (cast.policy && cast.policy->flags == BattlePolicy::PolicyFlagRetaliate)
    make<BattleSkillNameEffect>(getTxt("x01015"))->show(*role);
  // Spells with other triggers are cast without their name.
  switch (cast.si->trigger) {
    case SPELL_TRIGGER_BY_INITIATIVE_ACTION:
    case SPELL_TRIGGER_ROUND:
    case SPELL_TRIGGER_BY_STRIKE_ACTION:
    case SPELL_TRIGGER_BY_STRIKE_REPLACE: make<BattleSkillNameEffect>(cast.si->name)->show(*role);
  }
  for (auto& effect : cast.si->effects) createBarEffect(*host_, cast, effect);
  if (cast.si->Type != SPELL_TYPE_INITIATIVE) return;
  make<BattleDataResEffect>("430000")->show2(*role, role->getCenterPos());
  showPainting(*cast.context);
}

void BattleCastShow::showHits() {
  for (auto& group : cast_.data()->getEffectsSplitBySie()) {
    // Effects that ride along from another spell show nothing of their own.
    if (group.hits.empty() || !cast_.data()->si->getSieByEntry(group.sie->entry)) continue;
    auto effect = make<BattleSkillEffect>(*host_, *cast_.data(), group);
    effects_.push_back(effect);
    // The container keeps the effect alive, and clearBattleEffects finds it there without knowing
    // this show.
    host_->effectContainer().addChild(effect);
  }
}

// A spell paid with energy shows its caster: his painting sweeps in from his side, over his name. Monsters have no name
// picture.
void BattleCastShow::showPainting(const BattleUnit& caster) {
  std::string id = toText(caster.getIntValue(UnitKey::head_icon_id));
  std::string name = g_load_assets + (caster.isAngel() ? "img/angel/name/" : "img/hero/name/") + id + ".png";
  if (!engine().files().exists(name)) return;
  bool left = caster.side() == SideAttacker;
  std::string place = left ? "caster_left" : "caster_right";
  // Each side has room for one painting, known by its node name; a new one replaces the one still
  // sweeping.
  if (Node* before = host_->uiContainer().childByName(place)) before->removeFromParent();
  auto painting = make<MMNode>();
  painting->setName(place);
  auto half = createSprite(g_load_assets + "img/half/" + id + ".png");
  // The negative width mirrors the picture for the right side.
  half->setScale(left ? 0.83f : -0.83f, 0.83f);
  painting->addChild(half);
  painting->addChild(createSprite(name, 0, -150));
  Vec2 edge = left ? g_gameManager->getLeftBottomPos() : g_gameManager->getRightBottomPos();
  float inwards = left ? 1 : -1;
  // Measured from the edge, the left painting starts at -220, rushes to 190, drifts to 214 and
  // fades, 0.64 seconds in all. The right one does the same with the signs turned.
  painting->setPosition(edge + Vec2{-220 * inwards, 370});
  painting->runAction(act::sequence({act::ease(Ease::SineOut, act::moveBy(0.12f, {410 * inwards, 0})),
                                     act::moveBy(0.4f, {24 * inwards, 0}), act::fadeOut(0.12f), act::removeSelf()}));
  host_->uiContainer().addChild(painting, -2);
}

// Where the caster runs to.
Vec2 BattleCastShow::getTransferXY() const {
  const BattleCasting& cast = *cast_.data();
  const BattleUnit& unit = *cast.context;
  int style = cast.si->cast_style;
  // Turns a distance towards the middle into x: 100 is +100 on the attackers' side and -100 on the
  // other.
  auto inwards = [](int side, float distance) { return side == SideAttacker ? distance : -distance; };
  // Styles 22 and 23 need no mark, so they are settled before it is tested.
  if (style == 22) return host_->getCenterPosition();
  if (style == 23) return host_->getSideCenterPosition(unit.side()) - Vec2{0, 1};
  if (cast.mark) {
    const BattleUnit& mark = *cast.mark;
    int side = mark.side(), other = mark.OtherSide();
    Vec2 home = host_->getStartPosition(side, mark.place()) - Vec2{0, 1};
    auto front = [&](int of, int place, float x) {
      return host_->getStartPosition(of, place) + Vec2{inwards(of, x), -1};
    };
    // Style 11, for a mark whose start is at 200, 300: the caster runs to 300, 299 if the mark is
    // an attacker, else to 100, 299. Style 31 goes by the mark's row, so Row() 1 gives place 4.
    switch (style) {
      case 11: return home + Vec2{inwards(side, 100), 0};
      case 12: return {host_->getCenterPosition().x, home.y};
      case 13: return front(other, mark.Col() + 1, BattleHost::xGridOff);
      case 21: return host_->getSideCenterPosition(side) - Vec2{0, 1};
      case 24: return front(side, 2, BattleHost::xGridOff - 40);
      case 25: return front(other, 2, BattleHost::xGridOff - 40);
      case 31: return front(side, mark.Row() * 3 + 1, 0);
    }
  }
  // Reached without a mark or with a style not listed: the caster stays where it is.
  BattleRole* role = caster();
  return role ? role->position() : host_->getStartPosition(unit.side(), unit.place());
}

}  // namespace zaro
