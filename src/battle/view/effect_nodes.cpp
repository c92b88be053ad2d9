/*
 * Shows the short-lived things of a battle and lets them end by themselves. Numbers, texts and
 * lights go through show or show2: the node gets a position and a parent, waits out its delay, is
 * moved by findRoom clear of its neighbours and then runs startShowAction. Subclasses reserve the
 * size of their words in ctor, which findRoom relies on. Drops live in the host's UI container
 * instead and report to showAddBag when they arrive. gatherDrops and clearBattleEffects work from
 * outside, by going through the children of those containers.
 */
#include "battle/view/effect_nodes.h"

#include <algorithm>

#include "battle/view/battle_host.h"
#include "battle/view/battle_role.h"
#include "battle/view/skill_effect.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "services/data_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {

Ref<Armature> createBattleArmature(const std::string& name, Armature::Loop loop) {
  auto armature = make<Armature>(g_load_assets + "effect/" + name);
  armature->setScale(float(g_dataManager->getEffectScale(name)));
  armature->play("body", loop);
  return armature;
}

void BattleDataEffect::show(BattleRole& role) {
  // place() leaves only an offset in position(), which is added to the point over the head here,
  // before show2 overwrites it.
  place(role);
  show2(role.host().effectContainer(), position() + role.overHead(), getDelay(role));
}

void BattleDataEffect::show2(Node& parent, Vec2 at, float delay) {
  setPosition(at);
  parent.addChild(this, 1);
  // Room is sought when the delay is over, among what is shown by then. Until that moment shown_
  // is false and the others don't make way for this one.
  auto begin = [this] {
    setVisible(true);
    findRoom();
    startShowAction();
  };
  if (delay <= 0) return begin();
  setVisible(false);
  performWithDelay(begin, delay);
}

void BattleDataEffect::addWords(const Ref<Node>& words, float scale, Vec2 at) {
  words->setPosition(at);
  addChild(words);
  // The box includes the words' own scale; `scale` is what the whole node will have once it has
  // grown. A box of 100 by 40 at 1.2 reserves 120 by 48.
  Rect box = words->boundingBox();
  reserve({box.width * scale, box.height * scale}, at);
}

void BattleDataEffect::reserve(Size words, Vec2 at) {
  words_ = words;
  wordsAt_ = at;
}

void BattleDataEffect::findRoom() {
  constexpr float kAside = 180, kDown = 160, kUp = 130, kStep = 10;
  constexpr float kHud = 72;  // at the upper edge
  // Set even if there is nothing to read; such effects are left out by their empty words_.
  shown_ = true;
  if (words_.width <= 0) return;
  std::vector<const BattleDataEffect*> others;
  for (auto& child : parent()->children()) {
    if (auto* other = dynamic_cast<BattleDataEffect*>(child.get()); other && other != this && other->shown_)
      if (other->words_.width > 0) others.push_back(other);
  }
  Vec2 wanted = position() + wordsAt_, best;
  // The limit is for the middle of the words: with a design height of 640 and words 48 high it is
  // 640 - 72 - 24 = 544.
  float highest = engine().designSize().height - kHud - words_.height / 2, nearest = 1e9f;
  auto isFree = [&](Vec2 at) {
    return std::none_of(others.begin(), others.end(), [&](auto* other) {
      // Compares with place_ and not the current position, because the other may still be rising
      // or trembling.
      Vec2 away = at - other->place_ - other->wordsAt_;
      // Boxes overlap if they are too close in both directions: widths of 120 and 80 need 100
      // between their middles, unless the heights already clear each other.
      return std::abs(away.x) < (words_.width + other->words_.width) / 2 &&
             std::abs(away.y) < (words_.height + other->words_.height) / 2;
    });
  };
  for (float y = -kDown; y <= kUp; y += kStep) {
    for (float x = -kAside; x <= kAside; x += kStep) {
      Vec2 at = wanted + Vec2{x, y};
      float far = x * x + y * y;
      // Tries the grid from the lower left. Of equally near places the first one found stays, so
      // 10 below wins over 10 to the side.
      if (far >= nearest || at.y > highest || !isFree(at)) continue;
      nearest = far;
      best = at;
    }
  }
  // If nothing is free, it stays at its wanted place and overlaps.
  if (nearest < 1e9f) setPosition(best - wordsAt_);
  // Noted before startShowAction, which may shift the node to let it rise back to this place.
  place_ = position();
}

// --- numbers

// Where numbers stand that come close together.
static Vec2 getShowOffsetByIndex(int index) {
  constexpr Vec2 kOffsets[] = {{0, 0}, {-50, 30}, {50, 30}};
  // Index 1 stands in the middle, 2 to the left, 3 to the right, and 4 is in the middle again; 0
  // and less count as 1.
  return kOffsets[std::max(0, index - 1) % 3];
}

static Ref<Node> digits(const std::string& number, const std::string& color) {
  auto label = createBMFontLabel(number, g_load_assets + "fight/" + color + "_number.fnt");
  label->setScale(0.7f);
  return label;
}

constexpr float kBlow = 1.2f, kCrit = 1.7f;  // how large their numbers are

void BattleDataDamageEffect::ctor(int64_t change) {
  BattleDataEffect::ctor();
  addWords(digits(std::to_string(change), "red"), kBlow);
}

void BattleDataDamageDoubleEffect::ctor(int64_t change) {
  // Calls the base's ctor and not that of BattleDataDamageEffect, which would add the number a
  // second time in the smaller size.
  BattleDataEffect::ctor();
  addWords(digits(std::to_string(change), "red"), kCrit);
}

void BattleDataDamageEffect::place(BattleRole& role) {
  setPosition(getShowOffsetByIndex(role.getDamEffIndex()) + Vec2{0, 25});
}

void BattleDataDamageEffect::startShowAction() {
  setScale(0.1f);
  runAction(act::sequence(
      {act::ease(Ease::BackOut, act::scaleTo(0.2f, kBlow)), act::delay(0.4f), act::fadeOut(0.3f), act::removeSelf()}));
}

void BattleDataDamageDoubleEffect::place(BattleRole& role) {
  BattleDataDamageEffect::place(role);
  // Adds the offset once more, so critical numbers spread wider: if the index is 2 both times,
  // {-50, 55} becomes {-100, 85}.
  setPosition(position() + getShowOffsetByIndex(role.getDamEffIndex()));
}

void BattleDataDamageDoubleEffect::startShowAction() {
  setScale(0.2f);
  // Each jolt starts from the position kept at the beginning, so the number doesn't wander off.
  // The 15 jolts take half a second.
  auto jolt = act::call([this, at = position()] {
    setPosition(at + Vec2{float(randomBetween(-4, 4)), float(randomBetween(-4, 4))});
  });
  runAction(act::sequence({act::ease(Ease::BackInOut, act::scaleTo(0.2f, kCrit)),
                           act::repeat(15, act::sequence({jolt, act::delay(1 / 30.f)})), act::fadeOut(0.3f),
                           act::removeSelf()}));
}

void BattleDataHealEffect::ctor(int64_t change) {
  BattleDataEffect::ctor();
  addWords(digits("+" + std::to_string(change), "green"), kBlow);
}

void BattleDataHealEffect::place(BattleRole& role) { setPosition(getShowOffsetByIndex(role.getDamEffIndex())); }

void BattleDataHealEffect::startShowAction() {
  setScale(kBlow);
  setPosition(position() - Vec2{0, 20});
  runAction(act::sequence(
      {act::ease(Ease::SineOut, act::moveBy(0.2f, {0, 20})), act::delay(0.3f), act::fadeOut(0.3f), act::removeSelf()}));
}

// --- texts

void BattleDataTextEffect::ctor(const std::string& text, Color color, float size) {
  BattleDataEffect::ctor();
  addWords(createMMLabel(text, size, {}, {.color = color}), 1);
}

void BattleDataTextEffect::showStacked(BattleRole& role) {
  // Uses the offset of the numbers and show2 directly, passing over place() and getDelay() of this
  // class.
  Vec2 beside = getShowOffsetByIndex(role.getDamEffIndex()) + Vec2{0, 25};
  show2(role.host().effectContainer(), role.overHead() + beside);
}

float BattleDataTextEffect::getDelay(BattleRole& role) const { return role.getEffectDelay(); }

void BattleDataTextEffect::startShowAction() {
  setPosition(position() - Vec2{0, 20});
  runAction(act::sequence({act::ease(Ease::SineOut, act::moveBy(0.2f, {0, 20})), act::delay(0.4f),
                           act::ease(Ease::SineIn, act::fadeOut(0.2f)), act::removeSelf()}));
}

void BattleSkillNameEffect::ctor(const std::string& text) {
  BattleDataEffect::ctor();
  label_ = createMMLabel(text, 28, {}, {.color = C3_YELLOW_GOLD});
  addWords(label_, 1, {0, 30});
  // Only after addWords, which reserves the middle where the text comes to rest; the label itself
  // starts 60 to the left of it.
  label_->setPosition(-60, 30);
}

void BattleSkillNameEffect::startShowAction() {
  auto leave = act::spawn({act::fadeOut(0.3f), act::ease(Ease::BackIn, act::moveTo(0.3f, {60, 30}))});
  // The label moves inside this node, so its last step has to dispose of the node too.
  label_->runAction(act::sequence({act::ease(Ease::BackOut, act::moveTo(0.3f, {0, 30})), act::delay(0.5f), leave,
                                   act::call([this] { dispose(); })}));
}

// --- animated effects

void BattleDataResEffect::ctor(const std::string& name, std::function<void()> onDone) {
  BattleDataEffect::ctor();
  done_ = std::move(onDone);
  armature_ = createBattleArmature(name);
  float scale = armature_->scaleX();
  // These pictures contain words, so they claim room like a text. The others reserve nothing and
  // stay where they are put.
  if (name.starts_with("FF_")) reserve({92 * scale, 48 * scale}, {0, 16 * scale});
}

void BattleDataResEffect::startShowAction() {
  armature_->onComplete([this](const std::string&) {
    // Taken out before the call, so it runs once at most, and before dispose(), which may release
    // this object.
    if (auto done = std::exchange(done_, {})) done();
    dispose();
  });
  addChild(armature_);
}

void BattleResEffect2::show(Node& parent, const std::string& path, Style style) {
  auto armature = make<Armature>(path);
  // Read before `style` is moved into the closure.
  float delay = style.delay;
  auto begin = [this, armature, style = std::move(style)] {
    addChild(armature);
    armature->play(style.movement, style.loop ? Armature::Loop::Forever : Armature::Loop::Once);
    // A looping effect doesn't call onDone; it stays until it is disposed of or moveTo removes it.
    if (style.loop) return;
    armature->onComplete([this, done = style.onDone](const std::string&) {
      if (done) done();
      dispose();
    });
  };
  parent.addChild(this);
  performWithDelay(begin, delay);
}

void BattleResEffect2::moveTo(float delay, Vec2 to, float seconds) {
  // Ends with removeSelf, so arriving doesn't call onDone.
  runAction(act::sequence({act::delay(delay), act::moveTo(seconds, to), act::removeSelf()}));
}

void BattleShadowEffect::show(BattleRole& role, Vec2 at, float alpha) {
  auto image = make<Armature>(role.figurePath());
  image->showFrame("idle", 0);
  image->setScale(role.body()->scaleX(), role.body()->scaleY());
  addChild(image);
  setPosition(at);
  setOpacity(alpha * 255);
  role.host().elementContainer().addChild(this);
  // Fainter images fade sooner, at the same speed: alpha 0.6 starts at opacity 153 and takes 0.4
  // seconds.
  runAction(act::sequence({act::delay(0.3f), act::fadeOut(alpha * 20 / 30), act::removeSelf()}));
}

// --- drops

constexpr float kToBag = 0.7f;  // seconds of the flight

void BattleDropItemEffect::show(BattleHost& host, const DropRecord& drop, Vec2 from, float floorY) {
  host_ = &host;
  drop_ = drop;
  floor_ = floorY;
  bool coin = drop.drop_type == COST_COIN_TYPE;
  auto icon = createSprite(coin ? g_load_assets + "img/icon/res/icon_gold.png" : dropPicture(drop));
  icon->setScale(coin ? 2 : 0.6f);
  if (!coin) addChild(createSprite(g_load_ui + "drop_glow_" + std::to_string(dropQuality(drop)) + ".png"));
  addChild(icon);
  setScale(0.8f);
  setPosition(from);
  if (!coin) {
    Size size = icon->contentSize();
    setTouchRect({-size.width / 2, -size.height / 2, size.width, size.height});
    setTouchHandler([this](TouchPhase phase, Vec2) {
      if (phase == TouchPhase::Began) moveToBag();
      return true;
    });
  }
  speed_ = Vec2{0.1f * float(randomBetween(-90, 150)), float(randomBetween(10, 20))} * 30;
  // An upward speed of 450 gives a fall of 1800, so the top is reached after a quarter of a
  // second.
  fall_ = speed_.y * 4;  // it is back at its height after half a second
  // Things with a lower floor get a higher order and so lie in front.
  host.uiContainer().addChild(this, 1000 - int(floorY));
  scheduleUpdate();
}

void BattleDropItemEffect::update(float seconds) {
  float wall = engine().designSize().width - 60;
  setPosition(position() + speed_ * seconds);
  if (x() >= wall) {
    setX(wall);
    speed_.x = -speed_.x;
  }
  speed_.y -= fall_ * seconds;
  // Looks one step ahead, so the thing is set on the floor before it would sink through it.
  if (y() + speed_.y * seconds > floor_) return;
  setY(floor_);
  unscheduleUpdate();
  if (drop_.drop_type == COST_COIN_TYPE) moveToBag();
}

void BattleDropItemEffect::moveToBag(float delay) {
  // A touch, the landing of a coin and gatherDrops can all ask for the flight; only the first
  // counts, or the drop would be added to the bag twice.
  if (std::exchange(flying_, true)) return;
  unscheduleUpdate();
  // For a BattleDropCoinEffect this also cancels its own ending, which would call showAddBag
  // again.
  stopAllActions();
  setTouchEnabled(false);
  // A BattleDropCoinEffect may still be hidden, and the action that would have shown it has just
  // been stopped.
  setVisible(true);
  runAction(act::sequence(
      {act::delay(delay), act::ease(Ease::BackIn, act::moveTo(kToBag, host_->bagPosition(drop_))), act::call([this] {
         host_->showAddBag(drop_);
         dispose();
       })}));
}

void BattleDropCoinEffect::show(BattleHost& host, const DropRecord& drop, Vec2 from, float delay) {
  host_ = &host;
  drop_ = drop;
  addChild(createBattleArmature("fight_eff_get_coin", Armature::Loop::Forever));
  setPosition(from);
  setVisible(false);
  int rise = randomBetween(14, 25);
  speed_ = Vec2{float(randomBetween(-8, 8)), float(rise)} * 30;
  host.uiContainer().addChild(this);
  auto spring = [this] {
    setVisible(true);
    scheduleUpdate();
    if (g_mediaManager) g_mediaManager->playEffect("star_blink");
  };
  // The pause after the spring is the time to the top: a rise of 18 gives a speed of 540, which a
  // fall of 1800 uses up in 0.3 seconds, or 18 / 60. It fades while coming down.
  runAction(act::sequence({act::delay(0.3f + delay), act::call(spring), act::delay(float(rise) / 60),
                           act::ease(Ease::SineOut, act::fadeOut(0.5f)), act::call([this] {
                             host_->showAddBag(drop_);
                             dispose();
                           })}));
}

void BattleDropCoinEffect::update(float seconds) {
  setPosition(position() + speed_ * seconds);
  speed_.y -= 1800 * seconds;
  setRotation(float(-std::atan2(speed_.y, speed_.x) * 180 / M_PI));
}

float gatherDrops(BattleHost& host) {
  float delay = 0, there = 0;
  auto children = host.uiContainer().children();
  for (auto& child : children) {
    // Matches BattleDropCoinEffect too, since it derives from this class.
    if (auto* drop = dynamic_cast<BattleDropItemEffect*>(child.get())) {
      drop->moveToBag(delay);
      // Three drops leave at 0, 0.15 and 0.3 seconds, so the result is 1.0; without drops it is 0.
      there = delay + kToBag;
      delay += 0.15f;
    }
  }
  return there;
}

void clearBattleEffects(BattleHost& host) {
  // A copy, because dispose() takes children out of the container during the loop.
  auto children = host.effectContainer().children();
  for (auto& child : children) {
    if (auto* effect = dynamic_cast<BattleSkillEffect*>(child.get())) effect->dispose();
    else if (auto* told = dynamic_cast<BattleResEffect2*>(child.get())) told->dispose();  // a story's
  }
}

}  // namespace zaro
