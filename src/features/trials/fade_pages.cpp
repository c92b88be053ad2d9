/*
 * Lays pages on top of each other and shows one at a time. Each turn goes through showByIndex,
 * whether it comes from the timer or from a finger. turning_ holds the timer at work, either the
 * regular one or the rest after a touch, and the old one is stopped before another takes its
 * place. Pages are added hidden, so showByIndex has to be called once to bring up the first.
 */
#include "features/trials/fade_pages.h"

#include <cmath>

#include "engine/clock.h"
#include "engine/engine.h"
#include "services/lists.h"
#include "widgets/gui_creator.h"
#include "widgets/skill_item.h"
#include "widgets/team_slot.h"

namespace zaro {

constexpr float kDots = 35, kFade = 0.3f, kStay = 5, kRest = 20;

void FadePages::ctor(Size size) {
  setContentSize(size);
  // Portraits and buttons get the touch as well.
  auto ear = make<Node>();
  ear->setContentSize(size);
  ear->setTouchHandler([this](TouchPhase phase, Vec2 world) {
    onTouch(phase, world.x);
    return true;
  });
  ear->setTouchSwallow(false);
  addChild(ear, 20);
}

void FadePages::addPage(const Ref<Node>& page, std::function<void()> shown) {
  page->setVisible(false);
  addChild(page);
  auto dot = createSprite(g_load_ui + "coin_try_ui_radio_select.png");
  pages_.push_back({page, dot, std::move(shown)});
  auto ground = createSprite(g_load_ui + "coin_try_ui_radio_select_bg.png");
  ground->addChild(dot);
  dot->setPosition(ground->width() / 2, ground->height() / 2);
  addChild(ground, 10);
  // A new dot shifts the others, as the row stays centred: two stand at -17.5 and 17.5 from the
  // middle, three at -35, 0 and 35.
  for (size_t i = 0; i < pages_.size(); ++i)
    pages_[i].dot->parent()->setPosition(width() / 2 + (float(i) - float(pages_.size() - 1) / 2) * kDots, 20);
}

void FadePages::showByIndex(int index, bool animated) {
  if (pages_.empty()) return;
  // showIndex_ starts at -1, so at the very first turn no page fades out. With three pages, index
  // 3 becomes 0 and -1 becomes 2.
  int before = std::exchange(showIndex_, wrapIndex(index, 0, int(pages_.size())));
  for (int i = 0; i < int(pages_.size()); ++i) {
    Node& page = *pages_[size_t(i)].node;
    bool now = i == showIndex_, fades = animated && before != showIndex_ && (now || i == before);
    pages_[size_t(i)].dot->setVisible(now);
    // A page that comes back while it still fades out would otherwise be hidden by the end of that
    // sequence.
    page.stopAllActions();
    page.setVisible(now || fades);
    page.setOpacity(fades && now ? 0 : 255);
    // Whoever stands there goes at once, so that nobody shines through the next page.
    for (auto& part : page.children())
      if (dynamic_cast<CoinTryItem*>(part.get()) || dynamic_cast<MMSkillItem*>(part.get())) part->setVisible(now);
    if (fades) page.runAction(now ? act::fadeIn(kFade) : act::sequence({act::fadeOut(kFade), act::hide()}));
  }
  if (auto& shown = pages_[size_t(showIndex_)].shown) shown();
}

void FadePages::autoChangeIndex() {
  if (turning_) stopAction(turning_.get());
  turning_ = schedule([this] { showByIndex(showIndex_ + 1); }, kStay);
}

// A finger that rests reads something there, and turns nothing when it leaves.
void FadePages::onTouch(TouchPhase phase, float x) {
  constexpr int64_t rest = 500;  // milliseconds
  constexpr float drift = 20;
  int64_t now = engine().clock().millis();
  if (phase == TouchPhase::Began) {
    beganX_ = x;
    began_ = now;
    if (turning_) stopAction(turning_.get());
    // After the rest autoChangeIndex starts its own timer afresh.
    turning_ = performWithDelay([this] { autoChangeIndex(); }, kRest);
  } else if (phase == TouchPhase::Ended && (now - began_ < rest || std::abs(x - beganX_) > drift)) {
    // More than 5 to the right goes back; a swipe to the left or a plain tap goes on.
    showByIndex(showIndex_ + (x - beganX_ > 5 ? -1 : 1));
  }
}

}  // namespace zaro
