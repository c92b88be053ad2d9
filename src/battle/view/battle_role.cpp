/*
 * Keeps one figure in step with its unit's record. ctor sets the host and the property handlers
 * and has to come first; initByData then binds a unit and builds body, bars and buff effects, and
 * can do so again for another unit. From there the handlers react to changes in the record, while
 * update() drives action_ every frame and holds everything still during a pause. Movements go
 * through playAction, walks and timers run as tagged actions so that a new one can replace the
 * old. However the figure goes, clear() cuts its ties once.
 */
#include "battle/view/battle_role.h"

#include <algorithm>

#include "battle/view/battle_host.h"
#include "battle/view/buff_effects.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/chat_bubble.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

using K = UnitKey;

// What a figure does beside its action.
static constexpr ActionTag kMove, kBar, kIndex, kTexts, kScale, kStagger;

void BattleRole::ctor(BattleHost& host) {
  MMNode::ctor();
  host_ = &host;
  unit_.registPropertyChangeHandle({K::hp, K::max_hp}, [this](bool initial) { onHpChange(initial); });
  unit_.registPropertyChangeHandle({K::energy, K::max_energy}, [this](bool) { onEnergyChange(); });
  // The initial call is passed over here and for the scale, because initByData calls onBuffChange
  // itself and setBody applies the scale, both once the new body exists.
  unit_.registPropertyChangeHandle({K::buffKey}, [this](bool initial) {
    if (!initial) onBuffChange();
  });
  // An angel has no bar, so hpBar_ may be null.
  unit_.registPropertyChangeHandle({K::state}, [this](bool) {
    if (!data()->isAlive() && hpBar_) hpBar_->setVisible(false);
  });
  unit_.registPropertyChangeHandle({K::scale}, [this](bool initial) {
    if (!initial) applyScale();
  });
}

int BattleRole::getOwner() const { return data() ? int(data()->getValue(K::rid)) : 0; }

std::string BattleRole::figurePath() const {
  return g_load_assets + (data()->isAngel() ? "avt/angel1/" : "avt/hero1/") + data()->display;
}

void BattleRole::initByData(const BattleUnit& unit, std::function<void(BattleRole&)> ready) {
  clearBuff();  // they are tied to the figure that goes
  if (ownBody_) ownBody_->removeFromParent();
  // The members are emptied before the new unit is bound, so that the handlers don't touch the old
  // unit's bars.
  for (auto* bar : {&hpBar_, &spBar_})
    if (auto old = std::exchange(*bar, {})) old->removeFromParent();
  unit_.initByData(&unit);
  face_ = towardsEnemy(unit.side());
  ownBody_ = make<Armature>(figurePath());
  addChild(ownBody_, 0);
  setBody(ownBody_);
  initHpBar();
  // Forced, so that what the previous unit was doing can't hold up the new one.
  action_.set(BattleRoleAction::FIDLE, {}, true);
  onBuffChange();
  onResInitComplete();
  preload();
  if (ready) ready(*this);
}

// What its spells will show is loaded while it walks in, so that the fight doesn't falter at the first blow.
void BattleRole::preload() {
  preloaded_.clear();
  for (auto* spell : data()->spells) {
    if (!spell) continue;
    for (auto& effect : spell->effects) {
      for (const std::string& name :
           {"se" + std::to_string(effect.fly_effect_id), "sh" + std::to_string(effect.hit_effect_id)}) {
        std::string path = g_load_assets + "effect/" + name;
        // An effect without a file is passed over. Id 12 looks for effect/se12.json or
        // effect/sh12.json.
        if (!engine().files().exists(path + ".json")) continue;
        preloaded_.push_back(make<Armature>());
        preloaded_.back()->load(path);
      }
    }
  }
}

// --- every frame

void BattleRole::update(float seconds) {
  if (!data()) return;
  bool still = host_->actionPause() || data()->getValue(K::pauseState) != 0;
  // Set anew each frame from speed_, so a movement with a speed of its own goes on at that speed
  // after a pause.
  body_->setTimeScale(still ? 0 : speed_);
  if (still) return pauseActions();
  resumeActions();
  action_.update(seconds);
  // Only the way gone since the last report is passed on, as lastX_ takes the new x in the same
  // step.
  if (leadsCamera_ && x() != lastX_) host_->onRoleMove(x() - std::exchange(lastX_, x()));
}

// --- what it does

bool BattleRole::setAction(BattleRoleAction::Type type, BattleRoleAction::Data data, bool force) {
  // The parameter hides the method of the same name, hence this->.
  return this->data() && action_.set(type, std::move(data), force);
}

void BattleRole::forceTransferBack() {
  if (!data() || !isRunning()) return;
  Vec2 home = host_->getStartPosition(data()->side(), data()->place());
  // Within 5 pixels of its place the figure counts as being home and needs no delay.
  setAction(BattleRoleAction::TRANSFERBACK, {.delay = (home - position()).length() > 5 ? 120.f : 0});
}

void BattleRole::playAction(const std::string& movement, bool loop, std::function<void()> ended, float speed) {
  std::string shown = movement == ActionType::FIDLE && !body_->hasMovement(movement) ? ActionType::IDLE : movement;
  if (!body_->hasMovement(shown)) {
    // The movement before it plays on with its own callback. A loop has no end to report, so its
    // callback isn't run here either.
    if (!loop && ended) ended();
    return;
  }
  // Keeps the name asked for, not the IDLE shown in its stead, so that backAvatar can choose again
  // for the other body.
  movement_ = movement;
  loop_ = loop;
  // The callback of a movement cut short is dropped here without being run; changeAvatar saves it
  // first for that reason.
  ended_ = std::move(ended);
  speed_ = speed;
  body_->play(shown, loop ? Armature::Loop::Forever : Armature::Loop::Once);
  if (movement == ActionType::MOVE || movement == ActionType::STYLE || movement == ActionType::FIDLE) return;
  if (g_mediaManager) {
    g_mediaManager->playEffect(
        ActionType::getActionSoundByEntryAndType(int(toInt(data()->display)), movement, data()->isAngel()));
  }
}

void BattleRole::stagger() {
  // Only the body is pushed, so the figure's position and its walk stay as they are. Both moves
  // have fixed targets, so a blow that interrupts another still ends at {0, 0}.
  body_->stopActionByTag(kStagger);
  auto back = act::ease(Ease::QuadOut, act::moveTo(0.06f, {-14.f * float(face_), 0}));
  body_->setColor({255, 130, 110});
  auto recover = act::spawn({act::moveTo(0.2f, {0, 0}), act::tintTo(0.2f, {255, 255, 255})});
  body_->runAction(act::sequence({back, recover}))->setTag(kStagger);
}

// --- walking

float BattleRole::moveTo(Vec2 to, Walk walk) {
  // An earlier walk is broken off, and its arrived callback never runs.
  stopMove();
  // Measured now, not after the delay: 500 pixels at 250 a second take 2 seconds, and with a delay
  // of 0.5 the method returns 2.5.
  float way = (to - position()).length(), seconds = way / walk.speed;
  auto begin = [this, to, speed = walk.speed, leadsCamera = walk.leadsCamera] {
    faceAt(to.x);
    setAction(BattleRoleAction::MOVE);
    // Has to follow setAction, since playAction overwrites speed_. A walk at 250 plays the
    // movement at double speed.
    speed_ = speed / 125;
    leadsCamera_ = leadsCamera;
    lastX_ = x();
  };
  auto arrive = [this, arrived = std::move(walk.arrived)] {
    // Reports the last stretch, which update() may not have seen yet.
    if (leadsCamera_ && x() != lastX_) host_->onRoleMove(x() - lastX_);
    leadsCamera_ = false;
    playDefaultAction();
    // Comes last, so that a walk or action started by the callback isn't replaced by the default
    // one.
    if (arrived) arrived(getOwner());
  };
  runAction(act::sequence({act::delay(walk.delay), act::call(begin), act::moveTo(seconds, to), act::call(arrive)}))
      ->setTag(kMove);
  return walk.delay + seconds;
}

void BattleRole::stopMove() {
  if (!actionByTag(kMove)) return;
  stopActionByTag(kMove);
  leadsCamera_ = false;
  // While the walk still waits out its delay, or once another action has taken over, there is no
  // walking movement to end.
  if (action_.type() == BattleRoleAction::MOVE) playDefaultAction();
}

void BattleRole::faceTo(int face) {
  if (face == face_) return;
  face_ = face;
  applyScale();
}

void BattleRole::faceAt(float x) {
  // At the same x there is no direction to take, so the figure keeps the one it has.
  if (x != this->x()) faceTo(this->x() < x ? RIGHT : LEFT);
}

// --- size and form

float BattleRole::getBodyScale() const {
  float scale = float(data()->getValue(K::scale));
  if (scale <= 0) scale = 1;
  // A unit's scale of 1.2 with factors 1.5 and 2 under two keys gives 3.6.
  for (auto& [key, factor] : bigScale_) scale *= factor;
  return scale;
}

void BattleRole::applyScale(float seconds) {
  if (!body_) return;
  float scale = getBodyScale();
  // A change of size still under way would overwrite the new scale. Turning round calls this
  // without seconds, so it jumps to the final size.
  body_->stopActionByTag(kScale);
  if (seconds > 0) body_->runAction(act::scaleTo(seconds, scale * float(face_), scale))->setTag(kScale);
  else body_->setScale(scale * float(face_), scale);
}

void BattleRole::setBigScale(float factor, float seconds, int key) {
  if (!data()) return;
  bigScale_[key] = factor;
  applyScale(seconds);
}

void BattleRole::setBody(const Ref<Armature>& body) {
  body_ = body;
  body_->onComplete([this](const std::string&) {
    if (loop_) return;
    // Emptied before the call, so that the callback may start a movement with a callback of its
    // own.
    if (auto ended = std::exchange(ended_, {})) ended();
  });
  applyScale();
}

void BattleRole::changeAvatar(const Ref<Armature>& avatar) {
  ownBody_->setVisible(false);
  addChild(avatar, 0);
  setBody(avatar);
  // Taken out before playAction replaces it. The own body is only hidden, for backAvatar to bring
  // back.
  auto ended = std::exchange(ended_, {});
  playAction(ActionType::FIDLE, true);
  if (ended) ended();  // for the movement that this breaks off
}

void BattleRole::backAvatar() {
  if (body_ == ownBody_) return;
  body_->removeFromParent();
  body_ = ownBody_;
  body_->setVisible(true);
  applyScale();
  // The own body starts the current movement from its beginning and takes over its callback. If it
  // lacks that movement and it doesn't loop, playAction runs the callback at once.
  playAction(std::string(movement_), loop_, std::move(ended_), speed_);
}

Vec2 BattleRole::anchorOf(const std::string& bone, Vec2 otherwise) const {
  float scale = data() ? float(data()->getValue(K::scale)) : 1;
  Vec2 at = body_ ? body_->bonePosition(bone, otherwise) : otherwise;
  // Only x is mirrored: {50, 100} at scale 1 becomes {-50, 100} for a figure that looks left.
  return {at.x * scale * float(face_), at.y * scale};
}

Vec2 BattleRole::overHead(float higher) const {
  Vec2 head = position() + getHeadPos();
  // On a stage 720 high the head counts as 550 at most; `higher` is added after that limit.
  return {head.x, std::min(head.y, engine().designSize().height - 170) + higher};
}

Vec2 BattleRole::getTriggerPos(int point) const {
  std::string bone = "trigger" + std::to_string(point);
  // Only point 1 may fall back on a bone without a number; the others go straight to the fixed
  // offset.
  return anchorOf(point == 1 && body_ && !body_->hasBone(bone) ? "trigger" : bone, {50, 100});
}

// --- numbers and texts

int BattleRole::getDamEffIndex(float seconds) {
  // Each number starts the wait again. Numbers in quick succession get 1, 2, 3, and after a quiet
  // spell counting starts again at 1.
  stopActionByTag(kIndex);
  performWithDelay([this] { damEffIndex_ = 0; }, seconds)->setTag(kIndex);
  return ++damEffIndex_;
}

float BattleRole::getEffectDelay() {
  float delay = effectDelay_;
  // Three texts at once get 0, 0.4 and 0.8 seconds. The reset then comes 1.2 seconds after the
  // third, when its turn is over too.
  effectDelay_ += 0.4f;
  stopActionByTag(kTexts);
  auto done = [this] {
    effectDelay_ = 0;
    announced_.clear();
  };
  performWithDelay(done, effectDelay_)->setTag(kTexts);
  return delay;
}

// --- hit points

static Ref<MMProcessBar2> createBar(const std::string& kind) {
  std::string front = g_load_ui + "battle_" + kind + "_bar_fore";
  return make<MMProcessBar2>(g_load_ui + "battle_bar_bg.png", front + ".png", front + "1.png");
}

void BattleRole::initHpBar() {
  hpBar_ = createBar("hp");
  hpBar_->setPosition(0, getHeadPos().y);
  hpBar_->setVisible(HP_SHOW);
  // lastRate_ is -1 until hit points have been read, and the bar shows that as empty.
  hpBar_->setProgress2(std::max(lastRate_, 0.f));
  addChild(hpBar_, 100000);
  if (!ENERGY_SHOW) return;
  spBar_ = createBar("sp");
  addChild(spBar_, 100000);
  // The new bar has missed earlier changes, so it is filled from the record now.
  onEnergyChange();
}

void BattleRole::onEnergyChange() {
  if (spBar_) spBar_->setProgress(data()->getValue(K::energy), data()->getValue(K::max_energy));
}

void BattleRole::onHpChange(bool initial) {
  double most = data()->getValueByType(UNIT_ATTR_MAX_HP);
  float rate = most > 0 ? float(data()->getValueByType(UNIT_ATTR_HP) / most) : 0;
  // The rate is stored on the initial call too, since initHpBar reads it. 300 of 1200 gives 0.25,
  // and a maximum of 0 gives 0.
  bool changed = rate != std::exchange(lastRate_, rate);
  if (!initial && changed) updateHpShow(true);
}

void BattleRole::updateHpShow(bool show) {
  if (!hpBar_) return;
  // A hidden bar is kept up to date as well, so it is right when it next appears.
  hpBar_->setProgress2(lastRate_, 1);
  if (!show || HP_SHOW || !data()->isAlive()) return;
  // A blow during the fade starts the 1.5 seconds again, and the opacity already lost has to be
  // restored.
  hpBar_->stopActionByTag(kBar);
  hpBar_->setOpacity(255);
  hpBar_->setVisible(true);
  hpBar_->runAction(act::sequence({act::delay(1.5f), act::fadeOut(0.2f), act::hide()}))->setTag(kBar);
}

// --- buffs

// Attribute changes are shown one by one, other buffs once for each type.
static std::pair<int, int> effectKey(const BattleBuff& buff) {
  int type = buff.bi->Type;
  return {type, type == BattleBuffInfo::EFF_SHUXING ? int(buff.bi->args[0]) : 0};
}

void BattleRole::onBuffChange() {
  const auto& buffs = data()->buffs;
  // An effect stays while any valid buff has its key, even if the buff it was made for has gone.
  std::erase_if(buffEffects_, [&](auto& shown) {
    bool there = std::any_of(buffs.begin(), buffs.end(),
                             [&](auto* buff) { return buff->Valid() && effectKey(*buff) == shown.first; });
    if (!there) shown.second->dispose();
    return !there;
  });
  showAttributeText();
  for (auto* buff : buffs) {
    if (buff->Valid() && !buffEffects_.count(effectKey(*buff))) {
      // A buff that shows nothing now may do so later: a side's totem stands with one of its carriers at a time.
      if (auto effect = createBattleBuffEffect(*buff, *this)) buffEffects_[effectKey(*buff)] = effect;
    }
  }
  action_.refresh();
}

// Names the attribute that a buff just added has changed.
void BattleRole::showAttributeText() {
  // Compared with each buff's node to find the one just added; zero or less names none.
  int64_t added = data()->getIntValue(K::buffKey);
  for (auto* buff : data()->buffs) {
    if (added <= 0 || buff->bi->node != added) continue;
    if (buff->bi->Type != BattleBuffInfo::EFF_SHUXING) return;
    // What lasts through every fight needs no word at each beginning.
    int trigger = buff->sie && buff->sie->si ? buff->sie->si->trigger : 0;
    if (trigger == SPELL_TRIGGER_BEFORE_FIGHT || trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION) return;
    const char* name = getAttrName(int(buff->bi->args[0]));
    if (!*name) return;
    double scale = buff->bi->args[1], value = buff->bi->args[2];
    // One positive number is enough for up: 0.1 and 0 give an up arrow, and two zeros give none.
    bool up = scale > 0 || value > 0, down = !up && (scale < 0 || value < 0);
    std::string text = getTxt(name) + (up ? "↑" : down ? "↓" : "");
    if (!announced_.insert(text).second) return;       // it is on its way already
    std::string once = text + toText(data()->side());  // one word does for a whole team
    // The text on the stage carries this name, so teammates with the same change stay silent until
    // it has gone.
    if (host().effectContainer().childByName(once)) return;
    auto effect = make<BattleDataTextEffect>(text, down ? C3_ORANGE : C3_BLUE, 30.f);
    effect->setName(once);
    effect->show(*this);
    return;
  }
}

// --- speech

float BattleRole::talk(const std::string& text, float higher, float seconds, int frame) {
  if (!chatBubble_) chatBubble_ = make<MMChatBubble>();
  bool attacker = data()->side() == SideAttacker;
  return chatBubble_->show(
      this, text, 30 * float(face_), getHeadPos().y + higher,
      {.seconds = seconds, .side = -face_, .style = attacker ? 1 : 2, .arrow = frame, .onDone = [this] {
         chatBubble_ = nullptr;
       }});
}

void BattleRole::stopTalk() {
  // The member is emptied first, while the local reference keeps the bubble alive through hide().
  if (auto bubble = std::exchange(chatBubble_, {})) bubble->hide();
}

void BattleRole::showTestInfo(bool show) {
  if (testInfo_) testInfo_->removeFromParent();
  testInfo_ = nullptr;
  if (!show) return;
  testInfo_ = createMMLabel(toText(data()->place()) + " " + data()->name, 28, getHeadPos() + Vec2{0, 30});
  addChild(testInfo_, 100000);
}

// --- the end

void BattleRole::clear() {
  // dispose() clears and then leaves the stage, where onExit() clears again; the host must hear of
  // it only once.
  if (std::exchange(cleared_, true)) return;
  // Told while the unit is still bound, so the host can still ask the figure who it is.
  host_->onRoleRemove(*this);
  ended_ = {};
  clearBuff();
  stopAllActions();
  unit_.dispose();
}

void BattleRole::clearBuff() {
  for (auto& [key, effect] : std::exchange(buffEffects_, {})) effect->dispose();
}

void BattleRole::dispose() {
  clear();
  removeFromParent();
}

void BattleRole::fadeAway() {
  clear();
  // Must come after clear(), which stops all actions and would end the fade as well.
  runAction(act::sequence({act::fadeOut(0.4f), act::removeSelf()}));
}

void BattleRole::onExit() {
  clear();
  BattleElement::onExit();
}

// --- the kinds of figures

void FightAngel::initByData(const BattleUnit& unit, std::function<void(BattleRole&)> ready) {
  BattleRole::initByData(unit, std::move(ready));
  int quality = int(unit.getValue(K::quality));
  if (aura_) aura_->removeFromParent();
  aura_ = nullptr;
  if (quality < 2) return;
  // Quality 2 takes 440010, 3 takes 440020, 4 takes 440030.
  aura_ = createBattleArmature(std::to_string(440010 + (quality - 2) * 10), Armature::Loop::Forever);
  aura_->setVisible(false);
  addChild(aura_, -9999);
}

void FightAngel::initAuraEff() {
  if (aura_) aura_->setVisible(true);
}

void FightAngel::lose() {
  // If the action is refused the angel still stands, and its aura stays lit.
  if (!setAction(BattleRoleAction::LOSE) || !aura_) return;
  aura_->runAction(act::fadeOut(0.5f));
}

void FightAngel::hide() { playAction(ActionType::DIE); }

void BattleBoss::onResInitComplete() {
  // The aura hangs on the node, not on the body, so it outlasts a change of unit and is made only
  // once.
  if (aura_) return;
  aura_ = createBattleArmature("420000", Armature::Loop::Forever);
  addChild(aura_, -9999);
}

Ref<BattleRole> createRole(const BattleUnit& unit, BattleHost& host) {
  if (unit.isAngel()) return make<FightAngel>(host);
  // A boss on the attacker's side gets the ordinary figure, without aura or extra size.
  if (unit.side() == SideDefender && unit.getValue(K::roleType) == ROLE_TYPE_BOSS) return make<BattleBoss>(host);
  return make<BattleRole>(host);
}

}  // namespace zaro
