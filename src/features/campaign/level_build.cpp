/*
 * Draws one stage of the map from a snapshot of its state, the Look, which the constructor takes
 * and isUpToDate later compares with the present. The status decides what is added: base and ball
 * in any case but a cleared waypoint, which has no ball, then building, labels, arrow, mist and
 * touch. A next stage that is no waypoint first falls into place, and only then gets its touch and
 * arrow. Playing and stopping the arrow effect may come at any moment, also during the fall;
 * isFalling_ and isCalm_ sort that out.
 */
#include "features/campaign/level_build.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "features/campaign/campaign_events.h"
#include "model/role_data.h"
#include "services/function_ids.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/open/level_open.h"
#include "shell/stage_row.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/star_panel.h"

namespace zaro {
namespace {

constexpr float kBeat = 0.9f;  // seconds in which ball, glow and arrow go one way
constexpr float kFall = 800;
constexpr int kMistDepth = 10000;

// The guide's steps to these stages.
constexpr std::pair<int, int> kGuideSteps[] = {{10000, 10120}, {10010, 10250}, {10011, 10300}, {11000, 10470}};
constexpr int kEliteStep = 12410;  // ... to an elite one

// Both moves are relative and cancel out, so each round ends where it began.
Ref<Action> toAndFro(Vec2 way) {
  return act::repeatForever(act::sequence({act::moveBy(kBeat, way), act::moveBy(kBeat, way * -1)}));
}

}  // namespace

// --- the base

void LevelBuildDot::ctor(LevelStatus status, int catalog) {
  struct Place {
    Vec2 ball, glow;
  };
  static constexpr Place places[] = {{{-3, 26}, {-2, 23}}, {{0, 30}, {0, 25}}, {{0, 28}, {0, 23}}, {{0, 35}, {1, 28}}};
  // Catalogs outside 1 to 4 borrow the nearest place: 0 uses the first, 6 the fourth. The picture
  // names below still use the number as given.
  const Place& place = places[std::clamp(catalog, 1, 4) - 1];
  const std::string kind = toText(catalog), picture = g_load_ui + "level_build_";
  bool reached = status == LevelStatus::Next || status == LevelStatus::WaitsForCommon;
  bool ahead = status == LevelStatus::Ahead;
  // A stronghold not yet cleared stands on a base picture of its own.
  bool held = catalog == StageBuilding::Stronghold && status != LevelStatus::Cleared;
  auto base = createSprite(picture + "dot_" + (held ? "3_2" : kind) + ".png");
  base->setGrey(ahead);
  addChild(base);
  if (reached) {
    glow_ = createSprite(picture + "light_" + kind + ".png", place.glow.x, place.glow.y);
    addChild(glow_);
  }
  // From here on ball_ may be null, which is why the methods below test it.
  if (catalog == StageBuilding::Waypoint && status == LevelStatus::Cleared) return;
  ballPlace_ = place.ball;
  ball_ = createSprite(picture + "ball_" + kind + ".png", ballPlace_.x, ballPlace_.y);
  ball_->setGrey(ahead);
  addChild(ball_);
}

void LevelBuildDot::playBallAction() {
  // The test for running actions lets this be called repeatedly without stacking a second loop on
  // the first.
  if (glow_ && !glow_->hasActions())
    glow_->runAction(act::repeatForever(act::sequence({act::fadeTo(kBeat, 255), act::fadeTo(kBeat, 140)})));
  if (ball_ && !ball_->hasActions()) {
    // Absolute targets around ballPlace_: a ball that was stopped halfway goes on from there
    // without drifting off its place.
    ball_->runAction(act::repeatForever(
        act::sequence({act::moveTo(kBeat, ballPlace_ + Vec2{0, -3}), act::moveTo(kBeat, ballPlace_ + Vec2{0, 7})})));
  }
}

void LevelBuildDot::stopBallAction() {
  // Only the ball stops; the glow goes on pulsing, and playBallAction leaves its running loop
  // alone.
  if (ball_) ball_->stopAllActions();
}

void LevelBuildDot::hideBall() {
  if (ball_) ball_->setVisible(false);
}

// --- the building

LevelBuild::Look LevelBuild::lookOf(const Stage& stage) {
  // "Last" is judged within the mode of the stage's own chapter, whichever mode the map shows. A
  // field added to Look also makes isUpToDate false when it changes.
  return {g_levelManager->getLevelStatus(stage.entry), stage.star, g_levelManager->levelLocked(stage),
          stage.entry == g_levelManager->getMaxLevel(stage.chapter->type)};
}

void LevelBuild::ctor(Stage* stage) {
  stage_ = stage;
  look_ = lookOf(*stage);
  setName("stage_" + toText(stage->entry));
  setPosition(stage->position);
  // Later stages lie over earlier ones: stage 5 of chapter 2 gets 205, stage 1 of chapter 3 gets
  // 301. This holds while a chapter has fewer than 100 stages.
  setZOrder(stage->chapter->idx * 100 + stage->idx);
  // What should grow under a finger goes into body_. Mist and touch area are added to the stage
  // itself and keep their size.
  body_ = make<MMNode>();
  addChild(body_);
  levelBuildDot_ = make<LevelBuildDot>(look_.status, stage->catalog);
  body_->addChild(levelBuildDot_);
  for (auto [level, step] : kGuideSteps)
    if (level == stage->entry) g_newGuideManager->setCheckPoint(step, this, UI_LEVEL_SELECT, [this] { open(); });
  bool isNext = look_.status == LevelStatus::Next;
  bool isReached = isNext || look_.status == LevelStatus::Cleared;
  bool done = g_levelManager->isThumb(*stage);
  // Each open elite stage takes the guide's point over, so that the last one has it.
  if (isElite() ? isReached && !look_.locked : stage == stageToSweep())
    g_newGuideManager->setCheckPoint(isElite() ? kEliteStep : kSweepStep, this, UI_LEVEL_SELECT, [this] { open(); });
  if (isReached && !done) addPicture();
  // The ball would shine through the building's gates.
  if (picture_ && stage->catalog != StageBuilding::Waypoint) levelBuildDot_->hideBall();
  if (look_.last) addMist();
  // dropIn adds the touch and starts the arrow when the building has landed, so the lines below
  // must not run for it.
  if (isNext && stage->catalog != StageBuilding::Waypoint) return dropIn();
  if (isNext) playArrowEffect();
  // A stage that waits for a common one has no building but can be tapped all the same, so that
  // open can name the stage to be played first.
  if (look_.status != LevelStatus::Ahead && !done) addTouch();
}

void LevelBuild::addPicture() {
  picture_ = createStageBuilding(stage_->info, g_roleData->getFestivalId() == FunctionIds::Temp_Chiris);
  // Anchored at the middle of its foot, so buildings of any height stand on the base.
  picture_->setAnchor(0.5f, 0);
  picture_->setPosition(0, -22);
  body_->addChild(picture_);
  // Even stages are mirrored, odd ones not: 4 is, 5 isn't. The snow is a sprite of its own and
  // must turn along with its building.
  if (!isElite() && stage_->catalog != StageBuilding::Stronghold) {  // no two neighbours alike
    for (Sprite* part : {picture_.get(), picture_->childByName<Sprite>("snow")})
      if (part) part->setFlipped(stage_->idx % 2 == 0, false);
  }
  // The labels hang on the picture and fall with it. The arrow goes into body_ and needs the
  // picture's size, so picture_ must be set first.
  addLabels();
  if (look_.status == LevelStatus::Next) addArrow();
  // A waypoint shows only its base; what it is called stands there all the same.
  if (stage_->catalog == StageBuilding::Waypoint) picture_->setVisible(false);
}

void LevelBuild::addLabels() {
  Vec2 middle{picture_->width() / 2, 0};
  auto ribbon = createSprite(g_load_ui + "level_name_bg.png", middle.x, -18);
  picture_->addChild(ribbon);
  picture_->addChild(createMMLabel(stage_->info.text("name"), 22, {middle.x, -18}, {.maxWidth = ribbon->width() - 24}));
  if (look_.status == LevelStatus::Cleared) {
    auto stars = make<MMStarPanel>(stage_->star);
    stars->setPosition(middle.x, 12);
    picture_->addChild(stars);
  }
  if (look_.locked) {
    picture_->addChild(createSprite(g_load_ui + "level_name_bg.png", middle.x, -54));
    auto note = createContentNode(
        {{.text = stage_->info.text("unlock_level"), .color = C3_RED, .gap = 6}, {.text = getTxt("c00056")}});
    note->setAnchor(0.5f, 0.5f);
    note->setPosition(middle.x, -54);
    picture_->addChild(note);
  }
}

void LevelBuild::addArrow() {
  // Stages below 440, and waypoints at any height, have the arrow over them, moving up and down.
  // For a building at 500 it stands to the left, turned by 90 degrees, and moves sideways.
  bool isPoint = stage_->catalog == StageBuilding::Waypoint, above = isPoint || stage_->position.y < 440;
  arrow_ = createSprite(g_load_ui + "level_tip_arrow.png");
  arrow_->setPosition(isPoint ? Vec2{-3, 84}
                      : above ? Vec2{0, picture_->height() + 10}
                              : Vec2{-picture_->width() / 2 - 50, 60});
  arrow_->setRotation(above ? 0 : -90);
  arrow_->setVisible(false);
  arrowWay_ = above ? Vec2{0, 22} : Vec2{22, 0};
  body_->addChild(arrow_);
}

void LevelBuild::addMist() {
  // Lifts the whole stage over its neighbours, whose depths stay below this as long as there are
  // fewer than 100 chapters, so that its mist covers the stages further on.
  setZOrder(kMistDepth);
  Size window = g_gameManager->winSize;
  auto mist = createSprite(g_load_ui + "level_mist.png", 0, 0, {0, 0.5f});
  mist->setScale(1.25f * g_gameManager->iphoneSceneScaleY);
  mist->runAction(act::repeatForever(act::sequence(
      {act::ease(Ease::SineInOut, act::moveBy(7, {34, 0})), act::ease(Ease::SineInOut, act::moveBy(7, {-34, 0}))})));
  // Worked out in the map's coordinates, then made relative to this stage. With a window 1200 wide
  // and the stage at 900, the mist begins at max(900, 600) + 150 = 1050, which is 150 here. Depth
  // -1 keeps it behind the stage's own building.
  mist->setPosition(Vec2{std::max(x(), window.width / 2) + 150, window.height / 2} - position());
  addChild(mist, -1);
}

void LevelBuild::addTouch() {
  auto touch = createTransparentButton(0, 80, look_.status == LevelStatus::Cleared ? 200 : 220, 220);
  touch->setName("touch_" + toText(stage_->entry));
  touch->onTouch([this](TouchPhase phase, Vec2 point) {
    if (phase == TouchPhase::Began) dispatchEvent(Level_Build_Touch, point);
    // Any phase but a move or a new touch restores the size, so a cancelled touch doesn't leave
    // the stage enlarged.
    if (phase != TouchPhase::Moved) body_->setScale(phase == TouchPhase::Began ? 1.2f : 1);
  });
  touch->setOnClickHandlerWithSound([this] { open(); });
  addChild(touch);
}

void LevelBuild::dropIn() {
  isFalling_ = true;
  // The resting place must be read before the picture is lifted, as the fall ends there. The three
  // jumps have no way of their own and only bounce, 80, 40 and 20 high.
  Vec2 place = picture_->position();
  picture_->setPosition(place + Vec2{0, kFall});
  picture_->runAction(
      act::sequence({act::easeIn(4, act::moveTo(0.6f, place)), act::jumpBy(0.2f, {}, 80, 1),
                     act::jumpBy(0.2f, {}, 40, 1), act::jumpBy(0.2f, {}, 20, 1), act::delay(0.3f), act::call([this] {
                       // Must be cleared before playArrowEffect, which returns while the stage is
                       // falling. If stopArrowEffect came during the fall, isCalm_ keeps the arrow
                       // hidden after landing.
                       isFalling_ = false;
                       addTouch();
                       if (!isCalm_) playArrowEffect();
                     })}));
}

void LevelBuild::playArrowEffect() {
  // Set before the return, so that a call during the fall isn't lost: the landing reads it and
  // starts the effect.
  isCalm_ = false;
  if (look_.status != LevelStatus::Next || isFalling_) return;
  levelBuildDot_->playBallAction();
  if (!arrow_) return;
  // Wakes an arrow that stopArrowEffect has paused. Its loop is then still there, and the next
  // line keeps a second one from being added.
  arrow_->resumeActions();
  if (arrow_->hasActions()) return;
  arrow_->setVisible(true);
  arrow_->runAction(toAndFro(arrowWay_));
}

void LevelBuild::stopArrowEffect() {
  isCalm_ = true;
  levelBuildDot_->stopBallAction();
  // Paused, not stopped like the ball: the arrow moves by relative steps, and a new loop begun
  // halfway would shift it for good.
  if (arrow_) arrow_->pauseActions();
}

Stage* LevelBuild::stageToSweep() {
  auto& stages = g_levelManager->stagesOf(LevelManager::Mode_Common);
  // Searches from the back, so the furthest stage with three stars that isn't a thumb wins.
  auto last = std::find_if(stages.rbegin(), stages.rend(),
                           [](auto* stage) { return stage->star == 3 && !g_levelManager->isThumb(*stage); });
  return last == stages.rend() ? nullptr : *last;
}

void LevelBuild::checkGuide() {
  for (auto [level, step] : kGuideSteps) g_newGuideManager->check(step);
}

void LevelBuild::open() {
  if (isElite()) {
    // No message here, since addLabels already writes the unlock level under a locked building.
    if (g_levelManager->levelLocked(*stage_)) return;
    int needed = int(stage_->info.integer("relation_level"));
    // An elite stage needs its common counterpart played first. The message appears only if that
    // stage is known, but the tap ends here either way.
    if (!g_levelManager->levelPlayed(needed)) {
      if (Stage* common = g_levelManager->getLevelByID(needed))
        g_alertManager->floatMsg(getTxt("z00104") + common->info.text("name"), C3_YELLOW);
      return;
    }
  }
  dispatchEvent(level_build_click_event);
  g_systemEventManager->openUI(UI_LEVEL_DES, LevelDesOpen{.dstLevel = stage_->entry});
}

}  // namespace zaro
