/*
 * Builds the layers of a battle and keeps the figures that stand on them. The camera shifts root_,
 * so figures keep their stage coordinates, while zoom and shakes work on the layers around it and
 * leave camera() unchanged. A figure enters roleList_ in initUnit() and leaves it through
 * onRoleRemove(); the lookups search that list and pass over figures without data.
 */
#include "battle/scene/battle_stage.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/text.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/sprite.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void BattleStage::ctor() {
  BasicScene::ctor();
  auto layer = [](Node& parent) {
    auto node = make<Node>();
    parent.addChild(node);
    return node;
  };
  lens_ = layer(*this);
  stage_ = layer(*lens_);
  root_ = layer(*stage_);
  ground_ = layer(*root_);
  elements_ = layer(*root_);
  effects_ = layer(*root_);
  // Hangs on the scene and not on lens_, so camera, zoom and shakes don't move it.
  ui_ = layer(*this);
  mask_ =
      make<ColorRect>(Size{g_gameManager->winSize.width + 500, g_gameManager->winSize.height + 500}, C3_BLACK, 153.f);
  mask_->setVisible(false);
  elements_->addChild(mask_, kPriorityMask);
}

void BattleStage::onExit() {
  stopFocus();
  stopShake();
  clearRoles();
  clearBattleEffects(*this);
  BasicScene::onExit();
}

void BattleStage::update(float) {
  if (isRunning()) sortByDepth(*elements_, topIds_.empty() ? 0 : topIds_.back());
}

// --- the camera

float BattleStage::focusAt(Vec2 point, std::function<void()> done, float speed) {
  // A new target replaces a move under way, and the old move's done goes with it.
  stopFocus();
  Size screen = engine().designSize();
  // The outer max decides when the stage is narrower than the screen: the range is then upside
  // down, and the result is half the screen, which puts root_ at 0.
  auto within = [](float value, float from, float to) { return std::max(from, std::min(value, to)); };
  // On a screen 1000 wide and a stage of 3000, x stays within 500 and 2500: a point at 2800 gives
  // 2500 and moves root_ to -2000. focus_ holds the target from the start, so onRoleMove() adds to
  // where the camera is going, not to where it is.
  focus_ = {within(point.x, screen.width / 2, stageSize_.width - screen.width / 2),
            within(point.y, screen.height / 2, stageSize_.height - screen.height / 2)};
  Vec2 to{std::round(screen.width / 2 - focus_.x), std::round(screen.height / 2 - focus_.y)};
  // A way of 600 at speed 300 takes 2 seconds. Without a speed, or when the camera is there
  // already, it jumps and done is called before this returns.
  float seconds = speed > 0 ? (to - root_->position()).length() / speed : 0;
  if (seconds <= 0) {
    root_->setPosition(to);
    if (done) done();
    return 0;
  }
  cameraMove_ = root_->runAction(act::sequence({act::ease(Ease::ExpoOut, act::moveTo(seconds, to)), act::call([done] {
                                                  if (done) done();
                                                })}));
  return seconds;
}

void BattleStage::stopFocus() {
  if (cameraMove_) root_->stopAction(cameraMove_.get());
  cameraMove_ = nullptr;
}

void BattleStage::zoom(float nearer, float seconds, float back) {
  auto to = [](float scale, float seconds) {
    // Keeps the middle of the screen in place: with a centre at 500 and a scale of 1.5 the layer
    // moves by -250, and -250 + 750 is 500 again. A scale of 1 gives no shift, which undoes the
    // zoom.
    Vec2 aside = g_gameManager->screenCenter() * (1 - scale);
    return act::ease(Ease::SineInOut, act::spawn({act::scaleTo(seconds, scale), act::moveTo(seconds, aside)}));
  };
  lens_->runAction(act::sequence({to(nearer, seconds), to(1, back)}));
}

void BattleStage::showRedMask() {
  if (!redMask_) {
    Size window = g_gameManager->winSize;
    redMask_ = createSprite(g_load_ui + "red_flash.png");
    redMask_->setScale(window.width / redMask_->width(), window.height / redMask_->height());
    g_gameManager->toCenter(redMask_.get());
    addChild(redMask_, 100);
  }
  // The sprite is kept after its first use, so a fade still running from the last flash has to end
  // before the opacity is set again.
  redMask_->stopAllActions();
  redMask_->setVisible(true);
  redMask_->setOpacity(255);
  redMask_->runAction(act::sequence({act::fadeOut(0.5f), act::hide()}));
}

void BattleStage::onCastPriChange(const std::vector<int>& rids) {
  topIds_ = rids;
  mask_->setVisible(!rids.empty());
  // The mask lies in elements_ and moves with root_; subtracting camera() brings it back over the
  // window, and the 250s centre its 500 of extra size.
  mask_->setPosition(g_gameManager->getLeftBottomPos() - camera() - Vec2{250, 250});
}

// --- figures

BattleRole& BattleStage::initUnit(const BattleUnit& unit) {
  Ref<BattleRole> role = createRole(unit, *this);
  role->setPosition(placeOf(unit.side(), unit.place()));
  role->initByData(unit);
  elements_->addChild(role);
  roleList_.push_back(role);
  return *role;
}

void BattleStage::clearRoles(int side) {
  // Both branches yield a new vector, roleList_ being copied too, so figures may be erased from
  // the list by onRoleRemove() during the loop.
  for (auto& role : side ? rolesOf(side) : roleList_) role->dispose();
}

void BattleStage::showAllRoles(bool show, const std::set<int>& exceptGuids) {
  for (auto& role : roleList_)
    if (role->data() && !exceptGuids.contains(role->data()->guid())) role->setVisible(show);
}

void BattleStage::MMDumpRoles(const std::string& title) const {
  for (auto& role : roleList_) {
    if (auto* unit = role->data()) {
      trace("%s: %s, place %d, guid %d, rid %d, attack %.0f", title.c_str(),
            unit->name.empty() ? getTxt("c00237").c_str() : unit->name.c_str(), unit->place(), unit->guid(),
            role->getOwner(), unit->EA());
    }
  }
}

void BattleStage::clearCalled() {
  for (auto& role : std::vector<Ref<BattleRole>>(roleList_))
    if (role->data() && role->data()->GetCallType() == UNIT_CALL_TYPE_CALL) role->dispose();
}

// Checks data() before asking fits, so the conditions passed in may use it without a check of
// their own.
BattleRole* BattleStage::findRole(const std::function<bool(const BattleRole&)>& fits) const {
  for (auto& role : roleList_)
    if (role->data() && fits(*role)) return role.get();
  return nullptr;
}

BattleRole* BattleStage::getRoleByRid(int rid) {
  return findRole([&](auto& role) { return role.getOwner() == rid; });
}

BattleRole* BattleStage::getRoleBySideAndPos(int side, int place) const {
  return findRole([&](auto& role) { return role.data()->side() == side && role.data()->place() == place; });
}

std::vector<Ref<BattleRole>> BattleStage::rolesOf(int side) const {
  std::vector<Ref<BattleRole>> roles;
  for (auto& role : roleList_)
    if (role->data() && role->data()->side() == side) roles.push_back(role);
  return roles;
}

std::vector<Ref<BattleRole>> BattleStage::getSideAliveRoleList(int side, bool withAngel) const {
  auto roles = rolesOf(side);
  // For an angel withAngel alone decides, whether it is alive or not; everybody else has to be
  // alive.
  std::erase_if(roles, [&](auto& role) { return role->data()->isAngel() ? !withAngel : !role->data()->isAlive(); });
  return roles;
}

BattleRole* BattleStage::getRoleByStoryId(const std::string& id) const {
  if (id.starts_with("npc") && id.size() > 3 && id.size() < 6) {
    int number = int(toInt(id.substr(3))), side = number >= 10 ? SideDefender : SideAttacker;
    if (number % 10 == 0) return getAngelBySide(side);
    // Counts the heroes who are there, not the places: with places 1, 3 and 4 taken, "npc12" finds
    // the defender on place 3. If there are too few, the name is looked up as a storyId below.
    for (int place = 1, left = number % 10; place <= 6; ++place)
      if (BattleRole* role = getRoleBySideAndPos(side, place); role && --left == 0) return role;
  }
  return findRole([&](auto& role) { return role.storyId == id; });
}

}  // namespace zaro
