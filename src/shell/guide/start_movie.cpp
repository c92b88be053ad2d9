/*
 * Shows the paintings of the opening one after another, each with its text, and calls the caller's
 * function once the last has faded. Taps, the back key and a timer all lead to next(), which sends
 * the scene on display away and builds the following one. index_ counts the scenes and alone
 * decides whether there is another.
 */
#include "shell/guide/start_movie.h"

#include "base/text.h"
#include "engine/action.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kScenes = 4;
constexpr float kStay = 5.5f, kFade = 0.8f;

void StartMoviePanel::ctor(std::function<void()> over) {
  over_ = std::move(over);
  setName("StartMoviePanel");
  Size window = g_gameManager->winSize;
  setPosition(g_gameManager->getLeftBottomPos());
  setContentSize(window);
  setTouchHandler([this](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Ended) next();
    return true;
  });
  onBackKey(this, [this] {
    next();
    return true;
  });
  addChild(make<ColorRect>(window, C3_BLACK));
  g_mediaManager->playBgMusic("BGM_Town_TW");
  next();
}

void StartMoviePanel::next() {
  // Once index_ has passed kScenes the panel is only fading out; further taps stop here, so over_
  // isn't queued twice.
  if (index_ > kScenes) return;
  if (scene_) scene_->runAction(act::sequence({act::fadeOut(kFade), act::removeSelf()}));
  stopAllActions();
  if (++index_ > kScenes) {
    runAction(act::sequence({act::delay(kFade), act::call(over_), act::removeSelf()}));
    return;
  }
  std::string number = toText(index_);
  scene_ = make<MMNode>();
  scene_->setOpacity(0);
  scene_->runAction(act::fadeIn(kFade));
  addChild(scene_);
  // Now nearer, now farther.
  Vec2 middle{width() / 2, height() / 2};
  auto painting = createSprite(g_load_assets + "img/opening/" + number + ".jpg", middle.x, middle.y);
  // The larger ratio makes the painting cover the window: 1000 x 500 in 1200 x 800 gives max(1.2,
  // 1.6) = 1.6.
  float fits = std::max(width() / std::max(1.f, painting->width()), height() / std::max(1.f, painting->height()));
  bool nearer = index_ % 2;
  painting->setScale(fits * (nearer ? 1.02f : 1.16f));
  // Lasts through the fade-out as well, so the painting doesn't stand still while it goes.
  painting->runAction(act::scaleTo(kStay + kFade, fits * (nearer ? 1.16f : 1.02f)));
  scene_->addChild(painting);
  auto text = createMMLabel(getTxt("opening_" + number), 34, {middle.x, 88},
                            {.dimensions = {1000, 0}, .hAlign = HAlign::Center, .strokeColor = C3_BLACK});
  text->setOpacity(0);
  text->runAction(act::sequence({act::delay(kFade), act::fadeIn(1)}));
  scene_->addChild(text);
  performWithDelay([this] { next(); }, kStay);
}

}  // namespace zaro
