/*
 * Draws three kinds of bars, each a background with one or two fills centred on it. The first two
 * keep a fraction in rate_ and move it with a tagged action, so a new target starts from where the
 * last move stood. The third counts whole points frame by frame in update, carrying what is left
 * over a full bar into the next level. In all three, a move's `finished` comes after its last
 * value is shown.
 */
#include "widgets/mm_progress_bar.h"

#include "base/text.h"
#include "engine/action.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr ActionTag kMove;
constexpr int kFrames = 15;  // of a move of the counting bar

// Not capped at 1: 150 of 100 gives 1.5, which MMProcessBar takes as one lap and a half. A maximum
// of 0 gives 0 instead of a division by zero.
float fraction(double current, double maximum) { return maximum > 0 && current > 0 ? float(current / maximum) : 0; }

// The parent needs its size first, so addGround has to run before this; it also puts the
// background behind the fill.
Ref<ProgressBar> addFill(Node* parent, const std::string& picture) {
  auto fill = make<ProgressBar>(picture);
  fill->setMargins({fill->height() / 2, 0, fill->height() / 2, 0});
  fill->setPosition(parent->width() / 2, parent->height() / 2);
  parent->addChild(fill);
  return fill;
}

// The bar is as large as its background and stands on its middle.
void addGround(Node* bar, const std::string& picture) {
  auto ground = createSprite(picture);
  bar->setAnchor(0.5f, 0.5f);
  bar->setContentSize(ground->contentSize());
  ground->setPosition(bar->width() / 2, bar->height() / 2);
  bar->addChild(ground);
}

}  // namespace

void MMProcessBar::ctor(const std::string& background, const std::string& fill) {
  addGround(this, background);
  fore_ = addFill(this, fill);
}

// The label is made with the first text, and the size counts only then.
void MMProcessBar::setText(const std::string& text, float size, Color color) {
  if (!label_) {
    label_ = createMMLabel("", size, {width() / 2, height() / 2});
    addChild(label_, 10);
  }
  label_->setText(text);
  label_->setColor(color);
}

void MMProcessBar::setProgress(double current, double maximum, BarMove move) {
  setProgress2(fraction(current, maximum), std::move(move));
}

// Keeps only the part within the lap: 2.5 shows half. A whole number such as 2 would show empty,
// so it becomes full unless zeroAtLap is set; 0 itself stays empty.
void MMProcessBar::show(float rate, bool zeroAtLap) {
  float part = rate - std::floor(rate);
  if (part < 0.005f && rate >= 0.995f && !zeroAtLap) part = 1;
  rate_ = part;
  fore_->setPercent(part * 100);
}

void MMProcessBar::setProgress2(float target, BarMove move) {
  clearAction();
  // At once means without laps: `lap` is not called, however far the target is.
  if (move.speed <= 0) {
    show(target, move.zeroAtLap);
    if (move.finished) move.finished();
    return;
  }
  float from = rate_;
  // Shared, so that copies of the step go on with the same count.
  auto laps = std::make_shared<int>(0);
  auto step = [this, from, target, laps, lap = std::move(move.lap), zeroAtLap = move.zeroAtLap](float part) {
    float now = from + (target - from) * part;
    bool last = part >= 1;
    // While rising, a lap just completed shows empty; while falling, the same point shows full.
    // Only the last step obeys the caller's choice.
    show(now, last ? zeroAtLap : now > from);
    // A lap is complete when the bar starts anew, so one that ends full is none.
    int done = int(std::ceil(now - 0.0005f)) - 1 + (last && zeroAtLap && now - std::floor(now) < 0.0005f);
    // From 0.3 to 2.5, half way is 1.4 and one lap is done; at the end it is two. A slow frame may
    // cross several laps, and each still gets its call.
    for (; *laps < done; ++*laps)
      if (lap) lap();
  };
  auto end = [finished = std::move(move.finished)] {
    if (finished) finished();
  };
  runAction(act::sequence({act::follow(1 / move.speed, std::move(step)), act::call(std::move(end))}))->setTag(kMove);
}

void MMProcessBar::clearAction() { stopActionByTag(kMove); }

void MMProcessBar2::ctor(const std::string& background, const std::string& front, const std::string& trail) {
  addGround(this, background);
  // The trail is added first, so that the front covers it.
  trail_ = addFill(this, trail.empty() ? front : trail);
  if (trail.empty()) trail_->setOpacity(128);
  front_ = addFill(this, front);
}

void MMProcessBar2::setProgress(double current, double maximum, float speed, std::function<void()> finished) {
  setProgress2(fraction(current, maximum), speed, std::move(finished));
}

// One fill jumps to the target and the other follows. On a loss the front drops and the trail
// shrinks after it; on a gain the trail runs ahead and the front fills up to it. rate_ goes with
// the follower.
void MMProcessBar2::setProgress2(float target, float speed, std::function<void()> finished) {
  clearAction();
  bool rising = target > rate_;
  ProgressBar* follower = rising ? front_.get() : trail_.get();
  (rising ? trail_ : front_)->setPercent(target * 100);
  auto end = [this, follower, target, finished = std::move(finished)] {
    rate_ = target;
    follower->setPercent(target * 100);
    if (finished) finished();
  };
  if (speed <= 0 || target == rate_) return end();
  constexpr float kWhole = 0.47f;  // seconds from full to empty
  // From 1 to 0.5 at speed 1 takes 0.235 seconds after the short wait. The root makes speed 4 only
  // twice as fast.
  float from = rate_, seconds = kWhole * std::abs(target - from) / std::sqrt(speed);
  auto step = [this, follower, from, target](float part) {
    rate_ = from + (target - from) * part * part;
    follower->setPercent(rate_ * 100);
  };
  runAction(act::sequence({act::delay(0.25f), act::follow(seconds, step), act::call(end)}))->setTag(kMove);
}

void MMProcessBar2::clearAction() { stopActionByTag(kMove); }

void MMProgressBar::ctor(const std::string& background, const std::string& fill, float x, float y) {
  addGround(this, background);
  setPosition(x, y);
  fill_ = addFill(this, fill);
  barTxt_ = createMMLabel("0/0", 20, {width() / 2, height() / 2});
  addChild(barTxt_);
  fill_->setPercent(0);
}

void MMProgressBar::show(int64_t current, int64_t maximum) {
  barTxt_->setText(toText(current) + "/" + toText(maximum));
  // A current value at or above the maximum is full, which includes 0 of 0, where fraction would
  // give 0.
  fill_->setPercent(current >= maximum ? 100 : fraction(double(current), double(maximum)) * 100);
}

void MMProgressBar::setPercent(int64_t current, int64_t maximum) {
  curNum_ = current;
  maxNum_ = maximum;
  show(current, maximum);
}

void MMProgressBar::setBarText(const std::string& text, bool full) {
  // This writes numbers into the label, so the text has to follow it. The next change of value
  // shows numbers again.
  setPercent(full ? 100 : 0, 100);
  barTxt_->setText(text);
}

void MMProgressBar::setProgress(int64_t target, int64_t maximum, Lap lap, std::function<void()> finished) {
  // shown_ + ahead_ is where the running move will end: at 50 with 30 ahead, a target of 100 adds
  // 20. That move keeps its own maximum, lap and `finished`.
  if (isAnim()) return addProgress(target - int64_t(shown_ + ahead_));
  lap_ = std::move(lap);
  finished_ = std::move(finished);
  shown_ = double(curNum_);
  maxNum_ = maximum;
  ahead_ = double(target - curNum_);
  frames_ = kFrames;
  scheduleUpdate();
}

void MMProgressBar::addProgress(int64_t amount) {
  if (!isAnim()) return;
  ahead_ += double(amount);
  // The whole rest is spread over a full set of frames again.
  frames_ = kFrames;
}

void MMProgressBar::update(float) {
  // The steps are equal, as both numbers shrink together: 30 over 15 frames is 2 each. The last
  // frame takes all that is left, so no rounding rest remains.
  double step = ahead_ / frames_;
  ahead_ -= step;
  shown_ += step;
  --frames_;
  // The small addend catches sums that end just below a whole number. At 90 of 100 with 30 to
  // come, the bar fills, takes the next maximum and ends at 20. A maximum of 0 is kept out, since
  // subtracting it would loop forever.
  while (maxNum_ > 0 && shown_ + 1e-6 >= double(maxNum_)) {
    int64_t next = lap_ ? lap_(maxNum_) : maxNum_;
    // Ends one point short, such as 99 of 100, and drops the rest of the move.
    if (next <= 0) {  // the last level never fills up
      shown_ = double(maxNum_ - 1);
      ahead_ = 0;
      frames_ = 0;
      break;
    }
    shown_ -= double(maxNum_);
    maxNum_ = next;
  }
  curNum_ = int64_t(shown_ + 1e-6);
  show(curNum_, maxNum_);
  if (frames_ > 0) return;
  // Unscheduled and emptied before the call, so that `finished` may start the next move at once
  // without having it undone.
  unscheduleUpdate();
  if (auto finished = std::exchange(finished_, {})) finished();
}

}  // namespace zaro
