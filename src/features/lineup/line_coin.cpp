/*
 * Draws a token as a stack of parts on one node, face_, which is thrown away and rebuilt whenever
 * the unit changes. updateData asks the subclass for the portrait, then adds level, bars, activity
 * and marks as the unit's record calls for them. The touch button lies outside face_ and so
 * outlives each rebuild. The darkening methods work on the parts of the present face and do
 * nothing to parts that it lacks.
 */
#include "features/lineup/line_coin.h"

#include "base/text.h"
#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr Vec2 kMiddle{LineCoin::kSize.width / 2, LineCoin::kSize.height / 2};

void LineCoin::ctor(Place place, const Ref<LineUnit>& unit) {
  place_ = place;
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  touch_ = createTransparentButton(kMiddle.x, kMiddle.y, kSize.width, kSize.height);
  addChild(touch_, 10);
  updateData(unit);
}

void LineCoin::addPart(const Ref<Node>& part, float x, float y, int z) {
  part->setPosition(x, y);
  face_->addChild(part, z);
}

void LineCoin::updateData(const Ref<LineUnit>& unit) {
  stopAllActions();
  if (face_) face_->removeFromParent();
  face_ = make<Node>();
  addChild(face_);
  // These pointed into the face just removed. What isn't made again below has to stay null, since
  // dark, showCover and flashRect test for it.
  portrait_ = nullptr;
  check_ = nullptr;
  cover_ = nullptr;
  activity_ = nullptr;
  isDark_ = false;
  unit_ = unit;
  portrait_ = portraitOf(unit.get());
  // A hero token without a unit has no portrait and takes no touches. An angel token has a
  // portrait even when empty, so it can still be touched.
  touch_->setTouchEnabled(bool(portrait_));
  if (!portrait_) return;
  portrait_->setScale(kSize.width / MMPortrait::kSize);
  addPart(portrait_, kMiddle.x, kMiddle.y, 0);
  if (unit) showUnit();
}

void LineCoin::showHireButton(bool breathes) {
  updateData(nullptr);
  // updateData has just switched touch off for a hero token without a unit, but the hire button
  // needs it.
  touch_->setTouchEnabled(true);
  auto button = createSprite(g_load_ui + "line_add_soldier.png");
  button->setName("Line_Add_Soldier");
  addPart(button, kMiddle.x, kMiddle.y, 0);
  if (breathes) breath(button.get(), {.forever = true, .scale = 0.85f});
}

void LineCoin::showUnit() {
  portrait_->showLevel(unit_->level);
  check_ = createSprite(g_load_ui + "line_check.png");
  check_->setScale(0.7f);
  check_->setVisible(false);
  addPart(check_, kMiddle.x, kMiddle.y, 6);
  cover_ = createSprite(g_load_ui + "line_cover.png");
  cover_->setScale(0.9f);
  cover_->setVisible(false);
  addPart(cover_, kMiddle.x, kMiddle.y, 5);
  if (unit_->hire) addPart(createSprite(g_load_ui + "line_hire.png"), 16, kSize.height - 14, 3);
  if (isFallen(*unit_)) {
    auto mark = createSprite(g_load_ui + "line_coin_death.png");
    mark->setScale(0.8f);
    addPart(mark, kMiddle.x, kMiddle.y, 4);
    // This also sets isDark_, which keeps showMarks from putting the lighter darkening over it.
    skullDark(true);
  }
  if (!isFallen(*unit_) || !unit_->hp) {  // a fallen angel keeps her bar
    showBars();
    if (unit_->activityInfo && !unit_->hire) showActivityInfo();
  }
  showMarks();
}

void LineCoin::showBars() {
  // The first bar that exists lies on the lower edge and the next one 13 below it. With health and
  // anger they are at 0 and -13; with anger alone it takes 0.
  float y = 0;
  auto bar = [&](const std::optional<LineState>& state, const char* fill) {
    if (!state) return;
    addPart(createSprite(g_load_ui + "line_bar_bg.png"), kMiddle.x, y, 3);
    // 150 of 200 gives 0.75 and a bar at 75. More than the maximum counts as full, and so does a
    // maximum of 0, which can't be divided by.
    float part = state->max > 0 ? float(std::min(state->value / state->max, 1.0)) : 1;
    add_bar(g_load_ui + fill + ".png", kMiddle.x, y, part * 100, face_.get())->setZOrder(4);
    y -= 13;
  };
  bar(unit_->hp, "line_bar_hp");
  bar(unit_->angry, "line_bar_angry");
}

// One mark is told at a time: what says most about why the unit isn't to be had.
void LineCoin::showMarks() {
  if ((unit_->isLevelLimit || unit_->isRest) && !isDark_) darkCoin(true);
  bool elsewhere = place_ != Place::LineUp;
  // A resting unit on the line-up itself is darkened above but gets no resting mark here; it can
  // still show the recommendation.
  if (elsewhere && unit_->isRest) showTextMark("x07031");
  else if (elsewhere && unit_->isOtherDefence) showTextMark("x05023");
  else if (unit_->recommand) showTextMark("x03036");
}

void LineCoin::showTextMark(const char* key) {
  constexpr float top = LineCoin::kSize.height - 12;  // the face stays in sight
  addPart(createSprite(g_load_ui + "line_mark.png"), kMiddle.x, top, 7);
  addPart(createMMLabel(getTxt(key), 20, {}, {.stroke = false, .color = C3_BLACK}), kMiddle.x, top, 8);
}

void LineCoin::showActivityInfo() {
  if (activity_) activity_->removeFromParent();
  activity_ = make<Node>();
  addPart(activity_, 0, 0, 4);
  LineActivity& info = *unit_->activityInfo;
  // While the unit recovers, the number is left out unless isToldAtRest asks for both.
  if (auto recovery = info.getActivityCD(); recovery.left > 0) {
    showRecovery(recovery);
    if (!info.isToldAtRest) return;
  }
  // With red at 30 and yellow at 60, an activity of 29 gives grade 3, 30 to 60 give 2, and 61
  // gives 1. The same grade picks the plate and, less one, the colour.
  int grade = info.activity < info.red ? 3 : info.activity <= info.yellow ? 2 : 1;
  const Color colors[] = {C3_GREEN, C3_YELLOW, C3_RED};
  auto plate =
      createScale9Sprite(g_load_ui + "guild_activity_bg_" + toText(grade) + ".png", {20, 20, 20, 20}, {52, 42});
  plate->setPosition(kSize.width - 24, 36);  // opposite the level
  plate->setScale(0.6f);
  activity_->addChild(plate);
  activity_->addChild(createMMLabel(toText(info.activity), 20, plate->position(), {.color = colors[grade - 1]}));
}

void LineCoin::showRecovery(LineActivity::Recovery recovery) {
  auto shade = make<RadialProgress>(g_load_ui + "line_lock.png");
  shade->setPosition(kMiddle);
  shade->setReversed(true);
  // With 30 of 120 seconds left the shade starts at 25 and shrinks to 0 in 30 seconds. An unknown
  // whole starts it at 100.
  shade->run(recovery.whole > 0 ? float(recovery.left) / float(recovery.whole) * 100 : 100, 0, float(recovery.left));
  activity_->addChild(shade);
  // Where the activity's number is shown as well, the time makes room for it.
  bool told = unit_->activityInfo->isToldAtRest;
  auto text = [told](int64_t left) { return told ? getTimeSecondToHourTime(double(left)) : getTimeStr5(left); };
  auto time = createMMLabel(text(recovery.left), 22, kMiddle + Vec2{0, told ? 22.f : 0.f}, {.color = C3_RED});
  activity_->addChild(time);
  // The timer and its label both belong to activity_, so a new face or a new activity node
  // replaces them together.
  activity_->schedule(
      [this, text, time = time.get()] {
        LineActivity& info = *unit_->activityInfo;
        if (auto now = info.getActivityCD(); now.left > 0) return time->setText(text(now.left));
        // The recovery is over: the unit's shared record is filled up here, and the rebuild then
        // shows the number without the shade.
        info.activity = info.full;
        showActivityInfo();
      },
      1);
}

void LineCoin::dark(bool on) {
  darkCoin(on);
  if (check_) check_->setVisible(on);
}

void LineCoin::darkCoin(bool on) {
  if (portrait_) portrait_->dark(on);
  isDark_ = on;
}

// The check mark goes, because a fallen unit isn't shown as standing on the line-up.
void LineCoin::skullDark(bool on) {
  if (check_) check_->setVisible(false);
  if (portrait_) portrait_->alldark(on);
  isDark_ = on;
}

void LineCoin::showCover(bool on) {
  if (cover_) cover_->setVisible(on);
}

void LineCoin::flashRect() {
  if (portrait_) portrait_->flashRect();
}

Ref<MMPortrait> LineHeroCoin::portraitOf(const LineUnit* unit) const {
  if (!unit) return nullptr;  // the place below shows that it is free
  return make<MMHeroItem>(HeroFace(unit->entry, unit->quality, unit->star));
}

Ref<MMPortrait> LineAngelCoin::portraitOf(const LineUnit* unit) const {
  // A default face stands in for a missing angel, with the picture of the free place laid over its
  // middle. Unlike the hero's version this never gives null.
  auto item = make<MMAngelItem>(unit ? AngelFace(unit->entry, unit->star) : AngelFace());
  if (!unit) item->addChild(createSprite(g_load_ui + "line_angel_place.png", item->width() / 2, item->height() / 2));
  return item;
}

}  // namespace zaro
