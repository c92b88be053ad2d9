/*
 * Shows one effect of a spell, from its release to the blows on its targets. The looks for its
 * animation type become pieces, each tied to one hit; onUpdate passes in the flight time, starts
 * pieces as hits become visible, moves them all and lands the hits that are due. A piece gets its
 * movie only when its share of the time begins. After onCompleteHandle the effect either goes,
 * waits a moment, or runs its own clock until the last pieces are gone. Movies hang in the host's
 * containers, not under the effect, so it has to end them itself.
 */
#include "battle/view/skill_effect.h"

#include <algorithm>

#include "base/text.h"
#include "battle/view/battle_role.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/particles.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {

using L = SkillLook;

static constexpr int kDashes = 3140000;    // the caster itself goes from target to target
static constexpr int kOutcomes = 9410000;  // shows what was drawn, whatever else its effect names
static constexpr float kBeam = 264;        // pixels that a beam is drawn long
static constexpr float kThrow = 900;       // a quarter of it is how high things are thrown

static void playSound(const std::string& name) {
  if (g_mediaManager) g_mediaManager->playEffect(name);
}

// Held by a pause of the whole stage, or by the cast's own pause as long as its remove_flag is 0.
static bool isHeld(const BattleHost& host, const BattleCasting& cast) {
  return host.actionPause() || (cast.getValue(CastKey::pause) != 0 && cast.getValue(CastKey::remove_flag) == 0);
}

// --- one piece

void BattleSieMovie::ctor(BattleHost& host, const BattleCasting& cast) {
  BattleElement::ctor();
  host_ = &host;
  cast_ = &cast;
  owner_ = int(cast.context->getValue(UnitKey::rid));
}

void BattleSieMovie::show(const std::string& effect, bool loop, std::function<void()> onDone) {
  armature_ = createBattleArmature(effect, loop ? Armature::Loop::Forever : Armature::Loop::Once);
  if (!loop) {
    // onDone runs before dispose, while the movie is still there. A looping movie gets no callback
    // and stays until its owner disposes of it.
    armature_->onComplete([this, onDone = std::move(onDone)](const std::string&) {
      if (onDone) onDone();
      dispose();
    });
  }
  body_ = armature_;
  addChild(body_);
}

void BattleSieMovie::showPicture(const std::string& picture) {
  body_ = createSprite(picture);
  addChild(body_);
}

void BattleSieMovie::update(float) {
  bool still = !goesOn && isHeld(*host_, *cast_);
  // A picture has no armature, so only its actions can be held.
  if (armature_) armature_->setTimeScale(still ? 0 : 1);
  if (still) pauseActions();
  else resumeActions();
}

// --- the effect

void BattleSkillEffect::ctor(BattleHost& host, const BattleCasting& cast, const BattleCasting::SieHits& hits) {
  BattleElement::ctor();
  host_ = &host;
  cast_ = &cast;
  context_ = cast.context;
  sie_ = hits.sie;
  total_ = float(delayToTime(cast.curJurney));
  // hits.hits must not be empty: the first hit is read below and in getFixPosition.
  for (auto* fx : hits.hits) hits_.push_back({fx, fx->target});
  // Otherwise looks_ stays empty and no piece is made, but the hits still land and show their
  // blow.
  if ((sie_->fly_effect_id > 0 && cast.curJurney >= 1) || sie_->animation_type == kOutcomes)
    looks_ = skillLooks(sie_->animation_type);
  // A piece made for the whole cast still needs a target for its places and direction, so it
  // borrows the first hit's.
  start(L::WithCast, *hits_[0].fx);
  if (has(L::Shower)) shower();
}

bool BattleSkillEffect::has(L::Flag flag) const {
  return std::any_of(looks_.begin(), looks_.end(), [&](auto& look) { return look.flags & flag; });
}

void BattleSkillEffect::onUpdate(float time, float total) {
  time_ = time;
  total_ = total;
  for (auto& hit : hits_) {
    if (hit.landed) continue;
    // Tested before visibility: a hit that is already due when first seen lands without any piece
    // of its own.
    if (hit.fx->getRate() >= 1) {
      land(hit, true);
    } else if (!hit.shown && hit.fx->isVisible()) {
      // Has to be asked before this hit is marked as shown, or the FirstHit pieces would not
      // start.
      if (std::none_of(hits_.begin(), hits_.end(), [](auto& it) { return it.shown; })) start(L::FirstHit, *hit.fx);
      hit.shown = true;
      start(L::EachHit, *hit.fx);
      int lane = hit.fx->target->Col();
      // Two targets one behind the other share a lane and get one EachLane piece, tied to
      // whichever was seen first.
      if (std::find(lanes_.begin(), lanes_.end(), lane) == lanes_.end()) {
        lanes_.push_back(lane);
        start(L::EachLane, *hit.fx);
      }
      if (sie_->animation_type == kDashes) dash(*hit.fx);
    }
  }
  // Comes after the loop, so that pieces started just now can begin in this same call.
  moveAll();
}

void BattleSkillEffect::land(Hit& hit, bool strikes) {
  hit.landed = true;
  // Pieces made WithCast or for the FirstHit carry a hit too, but stand for all targets, so they
  // outlive its landing.
  for (auto& piece : pieces_)
    if (piece.fx == hit.fx && piece.look->when != L::WithCast && piece.look->when != L::FirstHit) end(piece);
  // In a shower the blows come from showOnce, after each burst.
  if (strikes && !has(L::Shower)) playHitEff(*hit.fx);
}

void BattleSkillEffect::onCancelFx(const BattleEffect& fx) {
  // A cancelled hit loses its pieces but shows no blow and makes no sound.
  for (auto& hit : hits_)
    if (hit.fx == &fx && !hit.landed) land(hit, false);
}

void BattleSkillEffect::onCompleteHandle() {
  if (std::exchange(completed_, true)) return;
  auto lasts = [](const Piece& piece) {
    return !piece.gone &&
           (piece.look->path == L::Return || piece.look->path == L::Bounce || piece.look->path == L::Beyond);
  };
  // These paths go on past the target. From here update drives the clock in place of onUpdate,
  // starting from the time_ it left.
  if (std::any_of(pieces_.begin(), pieces_.end(), lasts)) return scheduleUpdate();
  // The last burst of a shower is due 8 * 0.15 = 1.2 s after the start and is called through this
  // effect, so 1.3 s keeps it long enough.
  float rest = has(L::Lingers) ? 0.2f : has(L::Shower) ? 1.3f : 0;
  if (rest == 0) return dispose();
  performWithDelay([this] { dispose(); }, rest);
}

void BattleSkillEffect::update(float seconds) {
  if (isHeld(*host_, *cast_)) return;
  time_ += seconds * 1000;
  moveAll();
  if (std::all_of(pieces_.begin(), pieces_.end(), [](auto& piece) { return piece.gone; })) dispose();
}

void BattleSkillEffect::onExit() {
  // Movies that play once are already marked as gone, so they are left to finish by themselves.
  for (auto& piece : pieces_) end(piece);
  hideCaster(false);
  BattleElement::onExit();
}

void BattleSkillEffect::hideCaster(bool hidden) {
  // Without a change nothing is touched, so a caster that this effect never hid isn't made visible
  // by it.
  if (std::exchange(hidden_, hidden) == hidden) return;
  if (BattleRole* role = caster()) role->setVisible(!hidden);
}

// --- pieces

void BattleSkillEffect::start(L::When when, const BattleEffect& fx) {
  // Adds to pieces_, which can move its elements, so it must not be called while a Piece reference
  // is in use.
  for (auto& look : looks_)
    if (look.when == when) pieces_.push_back({&look, &fx});
}

std::string BattleSkillEffect::effectName(const Piece& piece) const {
  int id = piece.look->detail.effect;
  if (id == kStrike) {
    auto* strike = context_->getNormalAttackSkill();
    // Without a plain strike the id is 0, the name comes out empty and begin drops the piece.
    id = strike && !strike->effects.empty() ? strike->effects[0].fly_effect_id : 0;
  }
  // An outcome of 2 gives se9041002; outcomes outside 1 to 3 take the nearest.
  if (piece.look->flags & L::Chosen) id = 9041000 + std::clamp(piece.fx->outcome, 1, 3);
  return id == 0 && piece.look->detail.effect ? "" : "se" + std::to_string(id ? id : sie_->fly_effect_id);
}

void BattleSkillEffect::begin(Piece& piece) {
  const SkillLook& look = *piece.look;
  std::string name = effectName(piece);
  if (name.empty()) return end(piece);
  // A beam starts where the one before it leads, so that they form a chain; a zero chain_ means
  // that there is none yet.
  piece.from = look.path == L::Beam && chain_ != Vec2{} ? chain_ : spot(look.from, look.offset, *piece.fx);
  if (look.flags & L::Strewn) piece.from.y += float(randomBetween(-100, 100));
  if (look.flags & L::Hides) hideCaster(true);
  // time_ stays the same during one moveAll, so a second piece that begins in it finds its own
  // time here and keeps quiet.
  if (std::exchange(soundedAt_, time_) != time_) playFlySound();
  if (look.flags & L::Shower) {
    showOnce(name, piece.from, *piece.fx);
    // showOnce has taken over and its movie is not tracked, so there is nothing left to move or
    // end.
    piece.gone = true;
    return;
  }
  piece.movie = make<BattleSieMovie>(*host_, *cast_);
  BattleSieMovie& movie = *piece.movie;
  if (look.flags & L::Still) {
    movie.showPicture(g_load_assets + "fight/effect/" + std::to_string(sie_->fly_effect_id) + ".png");
  } else {
    movie.show(name, look.flags & L::Loops);
  }
  movie.ingoreZ = look.flags & L::Front;
  movie.setPosition(piece.from);
  // A negative x mirrors the movie when the targets are on the attackers' side.
  movie.setScale(look.detail.scale * towards(*piece.fx), look.detail.scale);
  if (look.flags & L::Embers) movie.addChild(make<ParticleSystem>(g_load_assets + "particles/fenghuang.json"), -1);
  if (look.flags & L::Trail) {
    piece.trail = make<MotionStreak>(0.2f, 8.f, 8.f, Color{249, 251, 130}, g_load_ui + "streak_1070000.png");
    host_->effectContainer().addChild(piece.trail, -1);
  }
  host_->elementContainer().addChild(piece.movie);
  // A movie that plays once needs no moving, and removes itself.
  if (!(look.flags & (L::Loops | L::Still))) piece.gone = true;
}

void BattleSkillEffect::end(Piece& piece) {
  // Can be called again without effect, and also for a piece that hasn't begun and so has neither
  // movie nor trail.
  if (std::exchange(piece.gone, true)) return;
  if (piece.movie) piece.movie->dispose();
  if (piece.trail) piece.trail->removeFromParent();
}

void BattleSkillEffect::moveAll() {
  for (auto& piece : pieces_)
    if (!piece.gone) move(piece);
}

void BattleSkillEffect::move(Piece& piece) {
  const SkillLook& look = *piece.look;
  bool withHit = look.when == L::EachHit || look.when == L::EachLane;
  // Pieces of a hit or a lane follow that hit's own rate, the others the whole flight. With no
  // flight time the flight counts as over.
  float part = withHit ? float(piece.fx->getRate()) : total_ > 0 ? time_ / total_ : 1;
  if (part < look.detail.begin) return;
  if (!piece.movie) begin(piece);
  // begin may have finished the piece at once: no name, a shower, or a movie that plays once.
  if (piece.gone || look.path == L::Stay) return;
  // Only looks that end early stop here. With an end of 1 the share may pass 1, which Return,
  // Bounce and Beyond rely on.
  if (part >= look.detail.end && look.detail.end < 1) return end(piece);
  // The share within the piece's own span: from 0.2 to 0.57, a part of 0.385 gives 0.5.
  float t = (part - look.detail.begin) / (look.detail.end - look.detail.begin);

  BattleSieMovie& movie = *piece.movie;
  // The start is fixed but the goal is worked out each time, so a piece follows a target that
  // moves.
  Vec2 from = piece.from, to = spot(look.to, look.detail.toOffset, *piece.fx), way = to - from, at = from + way * t;
  switch (look.path) {
    case L::Stay:
    case L::Line: break;
    case L::Arc: at.y += kThrow * t * (1 - t); break;
    // At t = 0.5 the bend is widest: 200 up for column 0, none for column 1, 200 down for column
    // 2.
    case L::Bend: at.y += 400 * std::min(t, 1 - t) * float(1 - piece.fx->target->Col()); break;
    case L::Sweep: {  // as far for those in front, and level from the start in the middle lane
      const BattleUnit& target = *piece.fx->target;
      at.x += (target.Row() == 0 ? 300 + BattleHost::xGridOff : 300) * towards(*piece.fx) * t;
      // Outside the middle lane it reaches the target's height at t = 0.3, being halfway there at
      // 0.15, and then stays level.
      at.y = target.Col() == 1 ? to.y : from.y + way.y * std::min(t / 0.3f, 1.f);
      break;
    }
    case L::Return:
      if (t >= 2) return end(piece);
      // Past 1 the way runs backwards: t = 1.5 is halfway home again.
      at = from + way * std::min(t, 2 - t);
      break;
    case L::Bounce: {
      // At t = 1 the lob's upward speed is way.y - kThrow; turned round and halved, that is this
      // value. With way.y = 100 it comes in at -800 and leaves at 400.
      float after = t - 1, half = (kThrow - way.y) / 2;  // it leaves the target at half the speed it came with
      at.y = after < 0 ? at.y + kThrow * t * (1 - t) : to.y + half * after - kThrow * after * after;
      if (after >= 0 && at.y <= spot(L::Home, {}, *piece.fx).y) return end(piece);
      break;
    }
    case L::Beyond: {
      // Adding the camera turns a place on the stage into one on the screen; the margin of 100
      // lets the piece get out of sight first.
      Vec2 seen = at + host_->camera();
      Size screen = engine().designSize();
      if (seen.x < -100 || seen.y < -100 || seen.x > screen.width + 100 || seen.y > screen.height + 100)
        return end(piece);
      break;
    }
    // BackIn first draws back a little behind the start, then shoots forward. The height is the
    // goal's from the beginning.
    case L::Charge: at = {from.x + way.x * eased(Ease::BackIn, std::min(t, 1.f)), to.y}; break;
    case L::Beam:
      movie.setRotation(float(-std::atan2(way.y, way.x) * 180 / M_PI));
      // Stretched to the distance: 528 pixels need a scale of 2 at t = 1. The floor of 0.05 keeps
      // the beam from having no length.
      movie.setScale(std::max(0.05f, t) * way.length() / kBeam, 1);
      chain_ = to;
      // A beam stays at its start, so the moving and turning below are not for it.
      return;
  }
  Vec2 step = at - movie.position();
  // The direction comes from the last step; one of a pixel or less says too little and leaves the
  // old one.
  if (look.flags & L::Turns && step.length() > 1) {
    // Mirrored when it flies to the left, so that it is never upside down.
    bool left = step.x < 0;
    movie.setScaleX(left ? -std::abs(movie.scaleX()) : std::abs(movie.scaleX()));
    // A step of (3, 3) gives -45; one of (-3, 3) gives 45 on the mirrored movie.
    movie.setRotation(float(-std::atan2(left ? -step.y : step.y, std::abs(step.x)) * 180 / M_PI));
  }
  movie.setPosition(at);
  if (piece.trail) piece.trail->addPoint(at);
}

// --- places

Vec2 BattleSkillEffect::spot(L::Spot where, Vec2 offset, const BattleEffect& fx) const {
  // Relies on the order of Spot: the caster's places come first, up to CasterBody.
  const BattleUnit& unit = where <= L::CasterBody ? *context_ : *fx.target;
  BattleRole* role = roleOf(unit);
  // Without a figure the unit's own place stands in, and the cases below use fixed heights instead
  // of the figure's points.
  Vec2 at = role && where != L::Home ? role->position() : host_->getStartPosition(unit.side(), unit.place());
  switch (where) {
    case L::Caster:
    case L::Feet:
    case L::Home: break;
    case L::Trigger: at = at + (role ? role->getTriggerPos() : Vec2{0, 100}); break;
    case L::CasterBody:
    case L::Body: at = at + (role ? role->getCenterPos() : Vec2{0, 80}); break;
    case L::Head: at = at + (role ? role->getHeadPos() : Vec2{0, 150}); break;
    case L::Aim: at = getFixPosition(); break;
    case L::Side: at = host_->getSideCenterPosition(fx.target->side()); break;
  }
  return at + Vec2{offset.x * towards(fx), offset.y};
}

// The middle of what the effect's target code means.
Vec2 BattleSkillEffect::getFixPosition() const {
  const BattleUnit& first = *hits_[0].fx->target;
  int side = first.side();
  auto home = [&](const BattleUnit& unit) { return host_->getStartPosition(unit.side(), unit.place()); };
  // Only the last three digits count, so 2321 is treated as 321.
  switch (sie_->target % 1000) {
    case 104:
    case 106:
    case 111:
    case 112:
    case 113:
    case 121:
    case 122:
    case 123: return home(first);
    case 220:
    case 224:
    case 321:
    case 322:
    case 323:
    case 324: {
      // The two places of the target's lane: for column 1 these are 2 and 5.
      Vec2 front = host_->getStartPosition(side, first.Col() + 1);
      Vec2 back = host_->getStartPosition(side, first.Col() + 4);
      return {(front.x + back.x) / 2, back.y};
    }
    case 310:
    case 311:
    case 313:
    // The middle place of the target's row: 2 for row 0, 5 for row 1.
    case 314: return host_->getStartPosition(side, first.Row() * 3 + 2);
    case 999: return host_->getSideCenterPosition(side);
  }
  Vec2 sum;
  // The average of the targets' places, not of where their figures stand at the moment.
  for (auto& hit : hits_) sum = sum + home(*hit.fx->target);
  return sum * (1 / float(hits_.size()));
}

// --- what else happens

void BattleSkillEffect::playFlySound() const {
  if (sie_->fly_effect_id > 0) playSound("SDE_skill_" + std::to_string(sie_->fly_effect_id));
}

// Plays an effect once; then its blow follows at the same place.
void BattleSkillEffect::showOnce(const std::string& effect, Vec2 at, const BattleEffect& fx) {
  auto movie = make<BattleSieMovie>(*host_, *cast_);
  // Stays empty when there is no hit effect; show checks for that before calling it.
  std::function<void()> strike;
  if (sie_->hit_effect_id > 0) {
    // The caster is kept too: the battle may be over before the movie is.
    strike = [host = host_, cast = cast_, caster = context_, at, sie = sie_] {
      auto blow = make<BattleSieMovie>(*host, *cast);
      if (sie->hit_voice_id > 0) playSound("Battle_sound/Hit_" + std::to_string(sie->hit_voice_id));
      blow->goesOn = true;
      blow->show("sh" + std::to_string(sie->hit_effect_id), false);
      blow->setPosition(at);
      host->elementContainer().addChild(blow);
    };
  }
  movie->show(effect, false, strike);
  movie->setPosition(at);
  movie->setScaleX(towards(fx));
  host_->elementContainer().addChild(movie);
}

void BattleSkillEffect::shower() {
  Vec2 middle = getFixPosition();
  std::string name = "se" + std::to_string(sie_->fly_effect_id);
  for (int i = 1; i <= 8; ++i) {
    // The hit only decides which way the burst faces; its place is random around the middle.
    const BattleEffect* fx = hits_[size_t(randomBetween(0, int(hits_.size()) - 1))].fx;
    Vec2 at = middle + Vec2{float(randomBetween(-250, 250)), float(randomBetween(-200, 200))};
    auto burst = [this, name, at, fx] {
      playFlySound();
      showOnce(name, at, *fx);
    };
    performWithDelay(burst, 0.15f * float(i));
  }
}

// The first target gets the blow that the caster strikes anyway.
void BattleSkillEffect::dash(const BattleEffect& fx) {
  BattleRole *role = caster(), *target = roleOf(*fx.target);
  // dashed_ is null for the first target, so that call only notes it and returns; the caster runs
  // from the second target on.
  if (!std::exchange(dashed_, &fx) || !role || !target || !context_->isAlive()) return;
  float side = towards(fx);
  role->setAction(BattleRoleAction::TRANSFER,
                  {.delay = 200, .dest = target->position() - Vec2{150 * side, 1}, .face = int(side), .shadow = true},
                  true);
  // The delay matches the 200 ms of the run. Figure and strike are looked up again then, since the
  // caster may have fallen or gone meanwhile.
  performWithDelay(
      [this] {
        auto* strike = context_->getNormalAttackSkill();
        if (BattleRole* role = caster(); role && strike && context_->isAlive())
          role->setAction(BattleRoleAction::ATTACK, {.skillId = strike->entry}, true);
      },
      0.2f);
}

// The blow on who is hit: on its body, or for some around its feet.
void BattleSkillEffect::playHitEff(const BattleEffect& fx) {
  BattleRole* role = roleOf(*fx.target);
  if (!role) return;
  if (sie_->hit_voice_id > 0) playSound("Battle_sound/Hit_" + std::to_string(sie_->hit_voice_id));
  int id = sie_->hit_effect_id;
  // The sound has been played by now, so a hit can be heard without having a picture.
  if (id <= 0) return;
  constexpr int kAtFeet[] = {1060000, 1061000, 2080000, 2121000, 2911000, 3031000,
                             3040000, 3400000, 3410000, 6002000, 9012000};
  bool atFeet = std::find(std::begin(kAtFeet), std::end(kAtFeet), id) != std::end(kAtFeet);
  auto blow = make<BattleSieMovie>(*host_, *cast_);
  blow->goesOn = true;
  blow->show("sh" + std::to_string(id), false);
  // The x is turned here and mirrored back by the scale below, so the blow ends up on the body's
  // middle whichever way it faces.
  if (!atFeet) blow->body().setPosition(role->getCenterPos().x * towards(fx), role->getCenterPos().y);
  blow->setScaleX(towards(fx));
  blow->setPosition(role->position() - Vec2{0, 2});
  host_->elementContainer().addChild(blow);
}

void createBarEffect(BattleHost& host, const BattleCasting& cast, const BattleSpellInitiativeEffect& effect) {
  BattleRole* role = host.getRoleByRid(int(cast.context->getValue(UnitKey::rid)));
  auto light = [&](const std::string& name) {
    auto movie = make<BattleSieMovie>(host, cast);
    movie->show(name, false);
    playSound("SDE_skill_" + std::to_string(effect.fly_effect_id));
    return movie;
  };
  constexpr int kBehind = 6;  // the effect's own animation, behind who winds up
  if ((effect.animation_type == 3030001 || effect.animation_type == kBehind) && role) {
    auto movie = light("se" + toText(effect.fly_effect_id));
    movie->setScaleX(float(role->faceType()));
    // Hung on the figure itself, so it moves along with it.
    role->addChild(movie, -9999);
  }
  if (effect.animation_type == 1400000) {
    auto movie = light("se1400001");
    movie->setPosition(host.getSideCenterPosition(cast.context->OtherSide()));
    host.elementContainer().addChild(movie, -9999);
  }
}

}  // namespace zaro
