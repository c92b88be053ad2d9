/*
 * Shows a long sideways map through the window and moves it under the finger. LevelScene::focusAt
 * is the one way by which the map moves: it clamps the focus, stores it for the current mode, lets
 * ground and buildings make or drop their nodes, then shifts both layers. Touches, flings and
 * bounces all end there, the latter two frame by frame through update while a motion is set. The
 * mode lives in g_levelManager, so it must be set before switchMode reads it.
 */
#include "features/campaign/level_scene.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/texture.h"
#include "features/campaign/campaign_events.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr float kReach = 200;  // buildings stand so far beyond the window's edges
// A fling needs a release faster than 600 pixels a second within 0.3 seconds of the touch; it runs
// at 1800 at most, as far as 0.4 seconds at the unclamped speed would carry it.
constexpr float kFlingSpeed = 600, kTopSpeed = 1800, kFlingWay = 0.4f, kFlingTouch = 0.3f, kBounceTime = 0.2f;
constexpr float kDragStart = 5;

template <class Map, class Wanted>
void dropOthers(Map& nodes, Wanted wanted) {
  std::erase_if(nodes, [&](auto& entry) {
    if (wanted(entry.first)) return false;
    entry.second->removeFromParent();
    return true;
  });
}

}  // namespace

// --- the ground

void LevelFloor::focusAt(float x) {
  const float half = g_gameManager->winSize.width / 2;
  const Size tile{512 * g_gameManager->iphoneSceneScaleX, 256 * g_gameManager->iphoneSceneScaleY};
  // The columns that the window touches, and one more to the right. With tiles 512 wide, half a
  // window of 480 and x = 1000, first is 1 and last is 3.
  int first = int(std::floor((x - half) / tile.width)), last = int(std::floor((x + half) / tile.width)) + 1;
  dropOthers(columns_, [&](int column) { return column >= first && column <= last; });
  for (int column = std::max(first, 0); column <= last; ++column) {
    if (columns_.contains(column)) continue;
    auto strip = make<Node>();
    for (int row = 1; row <= 3; ++row) {
      std::string picture = g_load_assets + "level/map/level_map_" + toText(column + 1) + "_" + toText(row) + ".jpg";
      if (!engine().files().exists(picture)) continue;
      auto sprite = createSprite(picture, 0, float(row - 1) * tile.height, {0, 0});
      sprite->setScale(tile.width / sprite->width(), tile.height / sprite->height());
      strip->addChild(sprite);
    }
    strip->setX(float(column) * tile.width);
    addChild(strip);
    // Stored even when no picture was found, so the files are not asked for again until the column
    // is dropped.
    columns_[column] = strip;
  }
}

Ref<Node> createEliteLight(Size size) {
  auto light = createScale9Sprite(g_load_ui + "level_ele_cover.png", {}, size, {0, 0});
  light->setName("level_ele_cover");
  light->setOpacity(100);
  return light;
}

// --- the buildings

void LevelElements::focusAt(float x) {
  const float reach = g_gameManager->winSize.width / 2 + kReach;
  const int mode = g_levelManager->mode;
  Stage* next = g_levelManager->getLevelByID(g_levelManager->getMaxLevel(mode));
  std::map<int, Stage*> wanted;
  for (Stage* stage : g_levelManager->stagesOf(mode)) {
    if (std::abs(stage->position.x - x) > reach) continue;
    bool ahead = g_levelManager->getLevelStatus(stage->entry) == LevelStatus::Ahead;
    // Stages still ahead stay hidden, except the one right after the next stage to play.
    if (!ahead || (next && stage == next->nextLevel)) wanted[stage->entry] = stage;
  }
  dropOthers(buildings_, [&](int entry) { return wanted.contains(entry); });
  for (auto& [entry, stage] : wanted) {
    if (buildings_.contains(entry)) continue;
    auto building = make<LevelBuild>(stage);
    addChild(building);
    buildings_[entry] = building;
  }
}

void LevelElements::clear() {
  // Both must be emptied together: an entry left in buildings_ would keep focusAt from making that
  // building again.
  removeAllChildren();
  buildings_.clear();
}

void LevelElements::dropOutdated() {
  dropOthers(buildings_, [this](int entry) { return buildings_.at(entry)->isUpToDate(); });
}

void LevelElements::setCalm(bool calm) {
  for (auto& [entry, building] : buildings_) {
    if (calm) building->stopArrowEffect();
    else building->playArrowEffect();
  }
}

// --- the map

void LevelScene::ctor() {
  Size window = g_gameManager->winSize;
  setContentSize(window);
  setAnchor(0.5f, 0.5f);
  setPosition(window.width / 2, window.height / 2);
  setName("level_map");
  beginX_ = window.width / 2;
  margin_ = 0.2f * window.width;
  floor_ = make<LevelFloor>();
  cover_ = createEliteLight(window);
  elements_ = make<LevelElements>();
  addChild(floor_);
  // Added between ground and buildings, so that it shades only the ground.
  addChild(cover_);
  addChild(elements_);
  setTouchHandler([this](TouchPhase phase, Vec2 point) { return handleTouch(phase, point); });
  addEventListener(STAGES_TOLD, this, &LevelScene::refresh);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &LevelScene::onPlayerChange);
  addEventListener(level_select_refresh_scene, this, &LevelScene::rebuild);
  addEventListener(Level_Build_Touch, this, &LevelScene::onBuildingTouched);
}

// Never less than beginX_, also when no next stage is found, so the range that focusAt clamps to
// is never reversed.
float LevelScene::rightBound() const {
  Stage* next = g_levelManager->getLevelByID(g_levelManager->getMaxLevel(g_levelManager->mode));
  return std::max(beginX_, next ? next->position.x : 0);
}

// A mode seen for the first time starts at its next stage; later calls find the stored focus and
// leave it.
float& LevelScene::focusOfMode() { return focuses_.try_emplace(g_levelManager->mode, rightBound()).first->second; }

void LevelScene::refresh() {
  elements_->dropOutdated();
  elements_->focusAt(curX_);
}

void LevelScene::rebuild() {
  elements_->clear();
  focusAt(curX_);
}

void LevelScene::onPlayerChange(const FieldChanges& changes) {
  if (changes.has("level")) refresh();  // which may open the next stage
}

bool LevelScene::focusAt(float x) {
  float right = rightBound() + margin_;
  // With a window 960 wide, beginX_ is 480 and margin_ 192; if the next stage lies at 2000, x =
  // 2300 becomes 2192, the layers shift by -1712, and the result is false.
  curX_ = focusOfMode() = std::clamp(x, beginX_, right);
  floor_->focusAt(curX_);
  elements_->focusAt(curX_);
  floor_->setX(beginX_ - curX_);
  elements_->setX(beginX_ - curX_);
  return x > beginX_ && x < right;
}

void LevelScene::switchMode() {
  setMotion(Motion::None);
  elements_->clear();
  cover_->setVisible(g_levelManager->mode == LevelManager::Mode_Elite);
  focusAt(focusOfMode());
  // The stored focus may lie in the margin, where the map must not rest.
  checkBounce();
}

void LevelScene::goToDstLevel(int entry) {
  Stage* stage = g_levelManager->getLevelByID(entry);
  if (stage && stage->chapter) {
    g_levelManager->mode = stage->chapter->type;
    focusOfMode() = stage->position.x;
  } else {
    trace("the map has no stage %d to open at", entry);
  }
  switchMode();
}

void LevelScene::comeCloser() {
  setScale(1.3f);
  runAction(act::scaleTo(0.4f, 1));
}

// --- dragging and flinging

bool LevelScene::takesDrag(Vec2 moved) const { return std::abs(moved.x) > kDragStart; }

bool LevelScene::handleTouch(TouchPhase phase, Vec2 point) {
  switch (phase) {
    case TouchPhase::Began:
      if (motion_ == Motion::Fling) setMotion(Motion::None);
      // A drag that began on a building keeps the time of that touch.
      if (point.x != std::exchange(buildingX_, -1)) touchTime_ = engine().clock().millis();
      touchX_ = point.x;
      touchFocus_ = curX_;
      break;
    // Reckoned from the touch's start rather than from the last move, so what the clamp cuts off
    // does not add up. A finger going from 500 to 400 takes a focus of 1200 to 1300.
    case TouchPhase::Moved: focusAt(touchFocus_ - (point.x - touchX_)); break;
    default: touchEnd(point.x);
  }
  return phase == TouchPhase::Began;
}

void LevelScene::onBuildingTouched(const Vec2& point) {
  if (motion_ == Motion::Fling) setMotion(Motion::None);
  // handleTouch knows the same touch by this x when its drag begins, keeps the time taken here,
  // and sets the mark back to -1.
  buildingX_ = point.x;
  touchTime_ = engine().clock().millis();
}

void LevelScene::touchEnd(float x) {
  float way = touchX_ - x, seconds = float(engine().clock().millis() - touchTime_) / 1000;
  focusAt(touchFocus_ + way);
  // Too short a touch tells no speed.
  if (checkBounce() || seconds < 0.01f || seconds >= kFlingTouch) return;
  float speed = way / seconds;
  // A way of 540 in 0.2 seconds gives 2700: the map flings at 1800 over 1080 pixels, thus for 0.6
  // seconds.
  if (std::abs(speed) > kFlingSpeed)
    setMotion(Motion::Fling, std::clamp(speed, -kTopSpeed, kTopSpeed), std::abs(speed) * kFlingWay);
}

// Only the right end springs back; at the left the clamp stops the map at beginX_. 100 pixels
// beyond give a speed of 500, so the way back takes 0.2 seconds.
bool LevelScene::checkBounce() {
  float beyond = curX_ - rightBound();
  if (beyond <= 0) return false;
  setMotion(Motion::Bounce, beyond / kBounceTime);
  return true;
}

void LevelScene::setMotion(Motion motion, float speed, float distance) {
  motion_ = motion;
  speed_ = speed;
  left_ = distance;
  if (motion == Motion::None) unscheduleUpdate();
  else scheduleUpdate();
}

void LevelScene::update(float seconds) {
  if (motion_ == Motion::Bounce) {
    float end = rightBound();
    focusAt(std::max(end, curX_ - speed_ * seconds));
    if (curX_ <= end) setMotion(Motion::None);
    return;
  }
  float step = std::min(std::abs(speed_) * seconds, left_);
  left_ -= step;
  bool inside = focusAt(curX_ + std::copysign(step, speed_));
  if (left_ > 0 && inside) return;
  // Stop first: checkBounce may start a new motion, which a later None would end.
  setMotion(Motion::None);
  checkBounce();
}

}  // namespace zaro
