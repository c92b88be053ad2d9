/*
 * Shows one guide step over the screens and turns a tap on its target into a single callback. A
 * window-sized layer takes the touches, pointAt lays the hand on the target, and say puts up the
 * talk panel. The callback in tapped_ doubles as the state: while it is empty, taps are swallowed
 * without effect and update leaves the hand alone. A tap that lands in the box around place_ fires
 * it, and one beside it brings up the hint. After leave the overlay answers no more taps and
 * removes itself when the panel has slid out.
 */
#include "shell/guide/guide_overlay.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr int kBeforeAll = -10000;  // touch priority

// --- who explains

void NewGuideTalkPanel::ctor() {
  // The plates have a node of their own, so that show can throw them away and rebuild them without
  // touching the two labels.
  plates_ = make<MMNode>();
  addChild(plates_);
  text_ = createMMLabel("", 28, {}, {.dimensions = {300, 120}, .vAlign = VAlign::Center});
  speaker_ = createMMLabel("", 32, {}, {.color = C3_GOLD});
  addChild(text_);
  addChild(speaker_);
}

static float outwards(Vec2 position) { return position.x > g_gameManager->hSceneWidth ? 200.f : -200.f; }

void NewGuideTalkPanel::show(const GuideTalk& talk) {
  text_->setText(talk.talk);
  speaker_->setText(talk.name);
  // A panel that is already up on the same side takes its new words and place at once. Only the
  // first show or a change of side slides it in.
  if (isShow_ && mirrored_ == talk.mirrored) return setPosition(talk.position);
  isShow_ = true;
  mirrored_ = talk.mirrored;
  // The figure stands at side * 270, and the words shift 15 the other way, to leave it room.
  float side = talk.mirrored ? 1.f : -1.f;
  plates_->removeAllChildren();
  plates_->addChild(createSprite(g_load_ui + "newGuide_talk_bg_2.png"));
  if (!talk.face.empty()) {
    auto face = createSprite(g_load_ui + talk.face + ".png", side * 270, -100, {0.5f, 0});
    face->setFlipped(talk.mirrored, false);
    plates_->addChild(face);
  }
  text_->setPosition(-side * 15, -15);
  speaker_->setPosition(-side * 15, 68);
  setPosition(talk.position + Vec2{outwards(talk.position), 0});
  setOpacity(0);
  runAction(act::spawn({act::fadeIn(0.3f), act::ease(Ease::BackOut, act::moveTo(0.3f, talk.position))}));
}

void NewGuideTalkPanel::close() {
  runAction(act::sequence(
      {act::spawn({act::fadeOut(0.3f), act::ease(Ease::BackIn, act::moveBy(0.3f, {outwards(position()), 0}))}),
       act::removeSelf()}));
}

// --- the hand

void GuideOverlay::ctor() {
  setName("GuideOverlay");
  touch_ = make<MMNode>();
  touch_->setPosition(g_gameManager->getLeftBottomPos());
  touch_->setContentSize(g_gameManager->winSize);
  // The handler returns true in every phase, but only the beginning of a touch is judged, so
  // dragging onto the target doesn't count.
  touch_->setTouchHandler(
      [this](TouchPhase phase, Vec2 point) {
        if (phase == TouchPhase::Began) onTouch(point);
        return true;
      },
      kBeforeAll);
  TouchDispatcher::setClear(*touch_);
  addChild(touch_);
  onBackKey(this, [] { return true; });  // as it takes every touch
}

// The finger touches the target's edge: what is written on it can be read.
static float tipFrom(Size target, float angle) {
  constexpr float kInside = 6, kFarthest = 50;
  // Upright hands measure the height, sideways ones the width. A height of 80 gives 40 - 6 = 34,
  // one of 10 gives 0 instead of -1, and one of 200 stops at 50.
  float half = (int(angle) % 180 == 0 ? target.height : target.width) / 2;
  return std::clamp(half - kInside, 0.f, kFarthest);
}

// Where the window ends, the hand comes from another side.
static float approach(Vec2 point, Size target, float angle) {
  constexpr Vec2 kWrist{90, -60};  // the hand lies aslant, from the finger's tip down to the right
  Size window = g_gameManager->winSize;
  Rect shown{0, 0, window.width, window.height};
  for (float turn : {0.f, 180.f, 90.f, 270.f}) {
    float radians = (angle + turn) * float(M_PI) / 180, sine = std::sin(radians), cosine = std::cos(radians);
    // With a tip of 34 the wrist lies at (90, -94) for angle 0, so a target 50 above the window's
    // lower edge fails. The half turn puts it at (-90, 94). If no side fits, the angle asked for
    // stays.
    Vec2 wrist = kWrist - Vec2{0, tipFrom(target, angle + turn)};
    wrist = {wrist.x * cosine + wrist.y * sine, wrist.y * cosine - wrist.x * sine};
    if (shown.contains(point - g_gameManager->getLeftBottomPos() + wrist)) return angle + turn;
  }
  return angle;
}

Vec2 GuideOverlay::placeOf(const Node& target, Vec2 offset) {
  return target.parent()->toWorld(target.position()) + offset;
}

// What slides or scrolls takes the hand along.
void GuideOverlay::update(float) {
  // While the hand glides to a new target tapped_ is empty, and following the target here would
  // fight with that movement. The target is held weakly and can also lose its parent, which
  // placeOf needs.
  if (!tapped_ || !target_ || !target_->parent()) return;
  place_ = placeOf(*target_.get(), offset_);
  pointer_->setPosition(place_);
}

void GuideOverlay::pointAt(Node* target, Vec2 offset, Size size, float angle, std::function<void()> tapped) {
  Vec2 point = placeOf(*target, offset);
  angle = approach(point, size, angle);
  if (target_.get() != target) engine().touches().forget(*touch_);
  target_ = target;
  offset_ = offset;
  place_ = point;
  hitBox_ = size;
  scheduleUpdate();
  tapped_ = nullptr;
  if (!pointer_) {
    pointer_ = make<MMNode>();
    pointer_->setName("GuideHand");
    pointer_->setContentSize({2, 2});
    pointer_->setPosition(point);
    pointer_->setRotation(angle);
    addChild(pointer_, 100);
    hand_ = createSprite(g_load_ui + "newGuideMC/hand.png", 0, 0, {0.9f, 0.42f});  // the finger's tip
    hand_->setRotation(180);                                                       // comes from below
    pointer_->addChild(hand_);
    layHand(size, angle);
    tapped_ = std::move(tapped);
    return;
  }
  layHand(size, angle);
  // The callback is set only when the hand has arrived after 0.3 seconds. Until then a tap neither
  // counts nor brings up the hint.
  pointer_->runAction(act::sequence({act::spawn({act::moveTo(0.3f, point), act::rotateTo(0.3f, angle)}),
                                     act::call([this, tapped = std::move(tapped)] { tapped_ = tapped; })}));
}

void GuideOverlay::layHand(Size size, float angle) {
  Vec2 tip{0, -tipFrom(size, angle)};
  // The old swing repeats forever and would keep pulling the hand to the former tip.
  hand_->stopAllActions();
  hand_->setPosition(tip);
  hand_->runAction(act::repeatForever(act::sequence({act::moveTo(0.4f, tip + Vec2{14, -14}), act::moveTo(0.3f, tip)})));
}

// Above the speaker and everything else, and only once.
void GuideOverlay::hint() {
  if (hint_) hint_->removeFromParent();
  auto text = createMMLabel(getTxt("c00247"), 36, g_gameManager->screenCenter() + Vec2{0, 190}, {.color = C3_YELLOW});
  addChild(text, 600);
  text->runAction(act::sequence({act::delay(1.5f), act::fadeOut(0.4f), act::removeSelf()}));
  hint_ = text.get();
}

void GuideOverlay::onTouch(Vec2 point) {
  if (!tapped_) return;
  Vec2 away = point - place_;
  if (std::abs(away.x) >= hitBox_.width / 2 || std::abs(away.y) >= hitBox_.height / 2) return hint();
  if (!engine().touches().isRead(*touch_)) return;  // the tap was meant for what was there before
  g_mediaManager->playEffect("GameCommonBtnClick");
  // Emptied before the call, since the callback may lead to pointAt or leave, which clear tapped_
  // while it still runs. It also keeps a second tap from counting.
  std::exchange(tapped_, nullptr)();
}

constexpr Size kPlate{380, 200};

static bool isFree(const GuideTalk& talk, Vec2 target) {
  constexpr float kTarget = 110, kSlack = 25;  // the figure's cloak may leave the screen
  Rect plate{talk.position.x - kPlate.width / 2, talk.position.y - kPlate.height / 2, kPlate.width, kPlate.height};
  // The figure reaches from 420 to 120 beside the middle of the plate. At x = 400 it begins at
  // -20, which the slack of 25 still allows.
  Rect figure{talk.position.x + (talk.mirrored ? 120.f : -420.f), talk.position.y - 100, 300, 360};
  Rect button{target.x - kTarget / 2, target.y - kTarget / 2, kTarget, kTarget};
  bool stands =
      figure.x >= -kSlack && figure.x + figure.width <= g_gameManager->sceneWidth + kSlack && !figure.overlaps(button);
  return !plate.overlaps(button) && (talk.face.empty() || stands);
}

void GuideOverlay::say(GuideTalk talk, Vec2 target) {
  if (!isFree(talk, target)) {
    for (float y : {300.f, 120.f, 440.f}) {
      for (bool right : {false, true}) {
        GuideTalk aside = talk;
        aside.position = {right ? g_gameManager->sceneWidth - 400 : 400, y};
        aside.mirrored = right;
        // The first free place wins, left before right at each height, because talk itself is free
        // from then on. If none is free, the speaker stays where the step put him.
        if (!isFree(talk, target) && isFree(aside, target)) talk = aside;
      }
    }
  }
  talk.position.x = std::clamp(talk.position.x, kPlate.width / 2, g_gameManager->sceneWidth - kPlate.width / 2);
  if (!talkPanel_) {
    talkPanel_ = make<NewGuideTalkPanel>();
    addChild(talkPanel_, 500);
  }
  talkPanel_->show(talk);
  engine().touches().forget(*touch_);
}

void GuideOverlay::hush() {
  if (auto panel = std::exchange(talkPanel_, nullptr)) panel->removeFromParent();
}

void GuideOverlay::leave() {
  if (std::exchange(isLeaving_, true)) return;
  tapped_ = nullptr;
  if (talkPanel_) talkPanel_->close();
  if (pointer_) pointer_->removeFromParent();
  // The delay matches the 0.3 seconds in which the panel slides out. Until then the touch layer
  // still keeps taps from the screens below.
  performWithDelay([this] { removeFromParent(); }, 0.3f);
}

}  // namespace zaro
