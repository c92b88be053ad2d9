/*
 * Shows a level with its experience and draws a promise or a run over it. show() brings the need
 * function that preview() and rise() call, so it has to come first. now_ and exp_ are what the bar
 * stands at: a preview leaves them alone, a run moves them with each step. A run clears the
 * preview when it starts and when it ends.
 */
#include "widgets/growth_bar.h"

#include "base/text.h"
#include "engine/action.h"
#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr ActionTag kRise;

// A node that is already fading is left to go on, so a new preview doesn't restart it. Otherwise
// the opacity returns to 255, because a stopped fade would leave the node half seen.
void promise(Node& node, bool shown) {
  bool was = node.isVisible() && node.hasActions();
  node.setVisible(shown);
  if (shown == was) return;
  node.stopAllActions();
  node.setOpacity(255);
  if (shown) shimmer(&node);
}

void GrowthBar::ctor(float width, std::string topMark) {
  topMark_ = std::move(topMark);
  constexpr float kLevelY = 64, kBarY = 20;
  setContentSize({width, 84});
  float left = add_txt(24, getTxt("f00311"), 0, kLevelY, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2})->width() + 6;
  level_ = add_txt(26, "", left, kLevelY, this, {.anchor = {0, 0.5f}});
  arrow_ = add_img(g_load_ui + "rune_level_up_arrow.png", "", 0, kLevelY, this);
  arrow_->setRotation(90);
  nextLevel_ = add_txt(26, "", 0, kLevelY, this, {.anchor = {0, 0.5f}, .color = C3_GREEN});
  left = add_txt(24, getTxt("f00312"), 0, kBarY, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2})->width() + 12;

  bar_ = make<MMProcessBar>(g_load_ui + "rune_exp_progress_bg.png", g_load_ui + "rune_exp_progress_fg.png");
  bar_->setPosition(left + bar_->width() / 2, kBarY);
  addChild(bar_);
  // The fill once more, of which only the promised part is to be seen.
  auto& fill = bar_->fore();
  ahead_ = createSprite(g_load_ui + "rune_exp_progress_fg.png", fill.width() / 2, fill.height() / 2);
  aheadWindow_ = make<ClipRect>(Rect{});
  // The window starts at the fill's lower left corner and the copy is centred in it, so both
  // pictures coincide and the clip area alone decides which stretch is seen.
  aheadWindow_->setPosition(fill.position() - Vec2{fill.width() / 2, fill.height() / 2});
  aheadWindow_->addChild(ahead_);
  bar_->addChild(aheadWindow_, 5);
}

// The last level of all is marked, and the present one also when it can't rise further yet.
std::string GrowthBar::levelText(int level) const {
  bool full = level >= top_ || (level == now_ && need_(level) <= 0);
  return toText(level) + (full ? topMark_ : "");
}

void GrowthBar::showExp(int level, int64_t exp) {
  int64_t need = need_(level);
  // Without a need the bar gets 1 of 1, which is full and never divides by 0.
  bar_->setProgress(need > 0 ? double(exp) : 1, need > 0 ? double(need) : 1);
  bar_->setText(need > 0 ? toText(exp) + "/" + toText(need) : "Max");
}

void GrowthBar::show(int level, int64_t exp, int top, Need need) {
  stopActionByTag(kRise);
  now_ = level;
  exp_ = exp;
  top_ = top;
  need_ = std::move(need);
  preview({});
}

void GrowthBar::preview(const LevelGain& gain) {
  bool rises = gain.taken > 0 && gain.level > now_;
  level_->setText(levelText(now_));
  arrow_->setX(level_->x() + level_->width() + 26);
  nextLevel_->setX(arrow_->x() + 26);
  nextLevel_->setText(levelText(gain.level));
  promise(*arrow_, rises);
  promise(*nextLevel_, rises);

  // After a rise nothing of the old experience counts towards the new level, so all of the fill
  // there is promise.
  int64_t need = gain.taken > 0 ? need_(gain.level) : 0, solid = rises ? 0 : exp_;
  promise(*ahead_, need > 0);
  if (gain.taken <= 0) return showExp(now_, exp_);
  showExp(gain.level, gain.exp);
  if (need <= 0) return;
  // showExp has filled the bar up to the promise; the solid part goes back to what is there
  // already. With 50 now, 120 promised, a need of 200 and a bar 400 wide, scale is 2 and the
  // window spans 100 to 240.
  bar_->setProgress(double(solid), double(need));
  float scale = bar_->totalWidth() / float(need);
  aheadWindow_->setArea({float(solid) * scale, 0, float(gain.exp - solid) * scale, bar_->height()});
}

// What comes in quickly is told in one sum.
void GrowthBar::tellGain(int64_t exp) {
  if (gain_) gain_->removeFromParent();
  else gained_ = 0;
  gained_ += exp;
  gain_ = add_txt(24, getTxt("m00331") + toText(gained_), bar_->x() + bar_->width() / 2, bar_->y(), this,
                  {.anchor = {1, 0.5f}, .color = C3_GREEN});
  // Emptying gain_ makes the next gain begin a new sum at 0.
  auto end = [this] { std::exchange(gain_, nullptr)->removeFromParent(); };
  gain_->runAction(act::sequence(
      {act::spawn({act::moveBy(1, {0, 60}), act::sequence({act::delay(0.6f), act::fadeOut(0.4f)})}), act::call(end)}));
}

bool GrowthBar::isRising() const { return actionByTag(kRise); }

void GrowthBar::rise(int level, int64_t exp, std::function<void()> done) {
  stopActionByTag(kRise);
  preview({});
  // The whole way in experience: from 40 at level 3 to 10 at level 5, with needs of 100 and 120,
  // it is 10 - 40 + 100 + 120 = 190.
  int64_t way = exp - exp_;
  for (int passed = now_; passed < level; ++passed) way += need_(passed);
  auto step = [this, from = now_, start = exp_, way, level](float part) {
    // Counted from the captured start, not from now_, which this step itself changes.
    LevelGain gain = gainLevels(from, start, int64_t(double(way) * part), level, need_);
    now_ = gain.level;
    exp_ = gain.exp;
    level_->setText(levelText(now_));
    showExp(now_, exp_);
  };
  // Sets the goal outright, so that rounding in the steps leaves no remainder.
  auto end = [this, level, exp, done = std::move(done)] {
    now_ = level;
    exp_ = exp;
    preview({});
    if (done) done();
  };
  runAction(act::sequence({act::follow(0.5f, std::move(step)), act::call(std::move(end))}))->setTag(kRise);
}

}  // namespace zaro
