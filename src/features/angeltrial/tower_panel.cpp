/*
 * Shows five floors around the climber's and moves him through them by chained actions. A tap on
 * his floor makes him walk to its event, and the handlers tell that he sets out and arrives. Then
 * repositionAvtHdr() puts him back, or closeEventPanelHdr() takes over the trial's new level and
 * starts climb(), which ends in arriveAbove() and freshly built floors. isMoving_ keeps taps out
 * from the first step on, and climbs_ marks the way up. As each step is called by the action
 * before it, stopAllActions() also cancels what would have followed.
 */
#include "features/angeltrial/tower_panel.h"

#include "engine/action.h"
#include "features/angeltrial/trial_data.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr int kShown = 5;         // floors, the player's second from below
constexpr float kSpeed = 250;     // pixels a second
constexpr float kClimb = 1.113f;  // seconds
constexpr float kGround = 39;     // from a floor's lower edge to where one stands

// Odd floors are entered on the left and left on the right.
float startX(bool odd) { return odd ? 260 : 898; }
float eventX(bool odd) { return odd ? 672 : 448; }
float ladderX(bool odd) { return odd ? 773 : 356; }  // its foot
// From the foot of the ladder to its top, sideways: 773 + 162 = 935 on an odd floor, near 898,
// where the even floor above begins.
constexpr float kLadderLean = 162;

Vec2 eventPlace(int64_t event, bool odd) {
  return {eventX(odd), event == FloorEvent::Treasure ? 110.f : event == FloorEvent::Shop ? 90.f : kGround};
}

}  // namespace

// --- a floor

void AngelTrainTowerRender::ctor(int number, const Row& floor, bool passed, std::function<void()> tapped) {
  setContentSize({1280, kHeight});
  bool odd = number % 2 != 0;
  add_img(g_load_ui + (odd ? "angelTrainTower2.png" : "angelTrainTower1.png"), "", width() / 2, kHeight / 2, this);
  int last = int(AngelTrainViewData::floors().size());
  auto plate = add_img(g_load_ui + "angel_train_floor_plate.png", "", odd ? 1090 : 190, 150, this);
  plate->addChild(createMMLabel(number <= 0     ? getTxt("d00075")
                                : number > last ? getTxt("d00074")
                                                : toText(number),
                                30, {plate->width() / 2, plate->height() / 2 + 2}, {.color = C3_YELLOW_GOLD}));
  // The start and the end have no row: they stay a picture with a plate, without tap or event.
  if (!floor) return;
  setName("trial_floor_" + toText(number));
  // A touch that ends 40 or more from where it began is no tap. The start point is shared, as the
  // lambda can't change its own captures and its copies must see the same point.
  setTouchHandler([tapped = std::move(tapped), start = std::make_shared<Vec2>()](TouchPhase phase, Vec2 world) {
    constexpr float kDrift = 40;
    if (phase == TouchPhase::Began) *start = world;
    if (phase == TouchPhase::Ended && (world - *start).length() < kDrift) tapped();
    return true;
  });
  // Without a figure isEnemy() is false, meet() goes straight on and removeGemHdr() does nothing.
  if (passed) return;
  int64_t event = floor.integer("event");
  place_ = eventPlace(event, odd);
  facing_ = odd ? -1 : 1;
  if (event == FloorEvent::Battle) {
    Row guard = g_dataManager->getRow("npc_info", AngelTrainViewData::kGuard, "entry");
    enemy_ = make<MainSceneRoleBox>(FigureKind::Hero, guard.text("image_id"));
    enemy_->setFlip(odd, float(guard.number("image_zoom_rate")) * 0.95f);
    enemy_->setTouchEnableHdr(false);
    // The same node under two names. removeGemHdr() empties only figure_, so steps of meet() that
    // are still to come can use enemy_.
    figure_ = enemy_;
  } else {
    auto effect = createEffect(event == FloorEvent::Shop ? "angelTrainEventBuffEffect" : "angelTrainEventRewardEffect");
    effect->setScale(2.2f);
    effect->playAnimation("effect", true);
    figure_ = effect;
  }
  figure_->setPosition(place_);
  addChild(figure_, 2);
}

// figure_ is emptied before the node goes, so a second call does nothing and reposition() leaves a
// fading enemy alone.
void AngelTrainTowerRender::removeGemHdr(bool fade) {
  if (!figure_) return;
  if (fade) std::exchange(figure_, nullptr)->runAction(act::sequence({act::fadeOut(1), act::removeSelf()}));
  else std::exchange(figure_, nullptr)->removeFromParent();
}

// Both walk 250 a second after the pause. On an odd floor the enemy goes from 672 to 572 and the
// climber from 340 to 490, so they halt 82 apart.
void AngelTrainTowerRender::meet(std::function<void()> done) {
  if (!enemy_) return done();
  // The bubble hangs on the tower, as the next floor would cover it here.
  auto bubble =
      add_img(g_load_ui + "chat_bubble_bg_1_1.png", "", x() + enemy_->x() - 10, y() + enemy_->y() + 190, parent());
  bubble->addChild(createMMLabel("!", 36, {bubble->width() / 2, bubble->height() / 2 + 6}, {.color = C3_YELLOW_GOLD}));
  bubble->setZOrder(11);
  bubble->runAction(act::sequence({act::jumpBy(1, {0, 0}, 20, 2), act::fadeOut(0.5f), act::removeSelf()}));
  auto step = [this, done = std::move(done)] {
    done();
    enemy_->playMove(true);
    enemy_->runAction(
        act::sequence({act::moveBy(0.4f, {100 * facing_, 0}), act::call([this] { enemy_->playIdle(); })}));
  };
  performWithDelay(step, 0.5f);
}

void AngelTrainTowerRender::reposition() {
  if (!enemy_ || !figure_) return;
  enemy_->stopAllActions();
  enemy_->setPosition(place_);
  enemy_->playIdle();
}

// --- the tower

void AngelTrainTowerPanel::ctor(Handlers handlers) {
  handlers_ = std::move(handlers);
  setContentSize(g_gameManager->winSize);
  rows_ = AngelTrainViewData::floors();
  tower_ = make<MMNode>();
  tower_->setPosition((width() - 1280) / 2, 0);
  addChild(make<ColorRect>(contentSize(), Color{16, 20, 40}), -1);  // the night above the last floor
  addChild(tower_);
  climber_ = make<MainSceneRoleBox>(FigureKind::Princess, g_roleData->getPrincessAvt());
  climber_->setTouchEnableHdr(false);
  // The floors are built anew at the default depth, so the climber needs a higher one to stay in
  // front of them.
  tower_->addChild(climber_, 10);
  tip_ = add_img(g_load_ui + "level_tip_arrow.png", "", 0, 0, tower_.get());
  tip_->setZOrder(9);
  showFloors();
}

void AngelTrainTowerPanel::showFloors() {
  curStage_ = std::min(g_angelTrain->shownLevel, int(rows_.size()));
  buildFloors();
  // Taken from shownLevel, as curStage_ stops at the last floor. With 30 floors and level 31 he
  // stands on floor 30 at 260, the side where an even floor is left.
  bool odd = g_angelTrain->shownLevel % 2 != 0;
  climber_->stopAllActions();
  climber_->setPosition(startX(odd), current().y() + kGround);
  climber_->setFlip(!odd);
  await();
}

// Builds the numbers from curStage_ - 1 to curStage_ + 3, which makes floors_[1] the climber's
// floor, as current() expects.
void AngelTrainTowerPanel::buildFloors() {
  int last = int(rows_.size());
  isOver_ = curStage_ == last && g_angelTrain->shownLevel > last;
  for (auto& floor : floors_) floor->removeFromParent();
  floors_.clear();
  for (int slot = 0; slot < kShown; ++slot) {
    int number = curStage_ - 1 + slot;
    Row row = number >= 1 && number <= last ? rows_[size_t(number - 1)] : Row();
    // The other floors get an empty function instead of none, because a floor calls it without a
    // check.
    auto floor = make<AngelTrainTowerRender>(number, row, slot == 0 || (slot == 1 && isOver_),
                                             slot == 1 ? [this] { onFloor(); } : std::function<void()>([] {}));
    floor->setPosition(0, -40 + AngelTrainTowerRender::kHeight * float(slot));
    floor->setVisible(number <= last + 1);
    tower_->addChild(floor);
    floors_.push_back(floor);
  }
  // After a climb the tower is 241 lower, and the next floor, built at 442, shows at 201. That is
  // where slot 1 is built now, so the reset makes no jump.
  tower_->setY(0);
}

void AngelTrainTowerPanel::await() {
  climber_->playFIdle(true);
  isMoving_ = climbs_ = false;
  placeTip();
}

void AngelTrainTowerPanel::placeTip() {
  float facing = isOdd() ? 1 : -1;
  // The arrow may still be fading out or swinging, and old loops would mix with the new ones.
  tip_->stopAllActions();
  tip_->setVisible(!isOver_);
  tip_->setOpacity(255);
  tip_->setRotation(-90 * facing);
  tip_->setPosition(climber_->x() + 150 * facing, climber_->y() + 75);
  tip_->runAction(
      act::repeatForever(act::sequence({act::moveBy(0.5f, {-10 * facing, 0}), act::moveBy(0.5f, {10 * facing, 0})})));
  tip_->runAction(act::repeatForever(act::sequence({act::fadeTo(0.5f, 140), act::fadeTo(0.5f, 255)})));
}

void AngelTrainTowerPanel::onFloor() {
  if (isMoving_) return;
  if (isOver_) return g_alertManager->floatMsg(getTxt("c00011"), C3_YELLOW);
  isMoving_ = true;
  tip_->stopAllActions();
  tip_->runAction(act::fadeOut(0.3f));
  climber_->playMove(true);
  if (current().isEnemy()) return walkToEnemy();
  // He stops 90 short of the event: on an odd floor he walks from 260 to 582, which takes 322 /
  // 250, about 1.3 seconds.
  float target = eventX(isOdd()) + (isOdd() ? -90 : 90);
  climber_->runAction(act::sequence({act::moveTo(std::abs(target - climber_->x()) / kSpeed, {target, climber_->y()}),
                                     act::call([this] { arrive(); })}));
  handlers_.setsOut(rows_[size_t(curStage_ - 1)]);  // comes last, as it may send the climber back at once
}

// The climber stops until the enemy has noticed him; then both step up to each other.
void AngelTrainTowerPanel::walkToEnemy() {
  float facing = isOdd() ? 1 : -1;
  auto approach = [this, facing] {
    // The trial may have moved on while he waited for the enemy. The climb then owns his actions,
    // and this walk must not start.
    if (climbs_) return;
    climber_->playMove(true);
    climber_->runAction(act::sequence({act::moveBy(0.6f, {150 * facing, 0}), act::call([this] { arrive(); })}));
    handlers_.setsOut(rows_[size_t(curStage_ - 1)]);
  };
  auto halt = [this, approach] {
    climber_->playFIdle();
    current().meet(approach);
  };
  climber_->runAction(act::sequence({act::moveBy(0.32f, {80 * facing, 0}), act::call(halt)}));
}

// isMoving_ stays set, so the floor takes no tap during the event.
void AngelTrainTowerPanel::arrive() {
  climber_->playFIdle(true);
  handlers_.arrived();
}

void AngelTrainTowerPanel::repositionAvtHdr() {
  isMoving_ = false;
  climber_->stopAllActions();
  climber_->setPosition(startX(isOdd()), current().y() + kGround);
  climber_->playFIdle(true);
  current().reposition();
  placeTip();
}

// To be called only when the level has changed: with an equal one he would still climb a floor. A
// lower level shows its floor at once, without a climb.
void AngelTrainTowerPanel::closeEventPanelHdr() {
  int before = std::exchange(g_angelTrain->shownLevel, g_angelTrain->level());
  // No stars fly for what is won during a climb, so the counter is told right away.
  if (climbs_) return handlers_.starLanded();  // already on the way up: arriveAbove() leads on to the new floor
  if (g_angelTrain->shownLevel < before) return showFloors();
  isMoving_ = true;
  climber_->stopAllActions();
  int gain = g_angelTrain->state->stars() - g_angelTrain->shownStars;
  current().removeGemHdr(gain > 0);
  if (gain > 0) playStarFlyAnim(gain);
  // There is no floor to climb to. isMoving_ is cleared so that a tap reaches the message in
  // onFloor().
  if (curStage_ >= int(rows_.size())) {
    g_alertManager->floatMsg(getTxt("d00073"), C3_YELLOW);
    isOver_ = true;
    isMoving_ = false;
    tip_->setVisible(false);
    return climber_->playFIdle(true);
  }
  tip_->setVisible(false);
  climbs_ = true;
  climb();
}

// He rises by 241 within the tower while it sinks by 241, so on the screen he only moves sideways.
// isOdd() still means the floor he leaves, as curStage_ changes in arriveAbove().
void AngelTrainTowerPanel::climb() {
  float foot = ladderX(isOdd()), lean = isOdd() ? kLadderLean : -kLadderLean, height = AngelTrainTowerRender::kHeight;
  auto up = [=, this] {
    climber_->setFlip(lean < 0);
    climber_->runAction(act::moveBy(kClimb, {lean, height}));
    tower_->runAction(act::sequence({act::moveBy(kClimb, {0, -height}), act::call([this] { arriveAbove(); })}));
  };
  climber_->setFlip(foot < climber_->x());
  climber_->playMove(true);
  climber_->runAction(
      act::sequence({act::moveTo(std::abs(foot - climber_->x()) / kSpeed, {foot, climber_->y()}), act::call(up)}));
}

// From the ladder he steps to where the floor begins, or to one more ladder. Whoever has passed many floors at once
// doesn't climb them all: every second one looks the same.
void AngelTrainTowerPanel::arriveAbove() {
  ++curStage_;
  int goal = std::min(g_angelTrain->shownLevel, int(rows_.size()));
  // Skips an even number of floors, so that his side of the tower stays right. From floor 3 to 9
  // he comes to 4, skips 5 / 2 * 2 = 4 floors to 8 and climbs once more.
  curStage_ += std::max(goal - curStage_, 0) / 2 * 2;
  buildFloors();
  climber_->stopAllActions();
  // The tower is back at 0, so his height within it must drop from 481 to 201 + 39 = 240.
  climber_->setPosition(climber_->x(), current().y() + kGround);
  if (curStage_ < goal) {
    current().removeGemHdr(false);
    return climb();
  }
  // isMoving_ stays set until await(), but a new climb may already interrupt this walk.
  climbs_ = false;
  float start = startX(isOdd());
  climber_->setFlip(!isOdd());
  climber_->runAction(act::sequence(
      {act::moveTo(std::abs(start - climber_->x()) / kSpeed, {start, climber_->y()}), act::call([this] { await(); })}));
}

// The stars hang on the panel, as the tower is about to sink. The first lands after a second and
// reports for all; the last of 16 lands after 0.06 * 15 + 1 = 1.9 seconds.
void AngelTrainTowerPanel::playStarFlyAnim(int gain) {
  Vec2 from{eventX(isOdd()), 305}, to{width() - 250, height() - 50};
  for (int i = 0; i < std::min(gain, 16); ++i) {
    auto star = add_img(g_load_ui + "hero_train_progress_star.png", "", from.x, from.y, this);
    star->setZOrder(20);
    Vec2 bend = from + Vec2{float(randomBetween(40, 140)), float(randomBetween(-190, 190))};
    auto land = [this, first = i == 0] {
      if (first) handlers_.starLanded();
    };
    star->runAction(act::sequence(
        {act::delay(0.06f * float(i)), act::bezierTo(1, from, bend, to), act::call(land), act::removeSelf()}));
  }
}

}  // namespace zaro
