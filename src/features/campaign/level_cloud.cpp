/*
 * Lets clouds drift over the map and closes them while it changes. Each effect starts with begin,
 * which locks touches and sets a time limit, and finishes in end, which takes everything down
 * again. A switch plays "effect1" to close, calls back, then plays "effect2" to open;
 * playOpenEffect plays only the second.
 */
#include "features/campaign/level_cloud.h"

#include <utility>

#include "engine/action.h"
#include "engine/engine.h"
#include "features/campaign/campaign_events.h"
#include "services/game_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "widgets/float_cloud.h"

namespace zaro {

constexpr float kLongest = 3;

void LevelCloud::ctor() {
  const int width = int(g_gameManager->sceneWidth);
  for (int i = 0; i < 4; ++i) LevelFloatCloud::addTo(*this, float(randomBetween(0, width)));
  schedule([this, width] { LevelFloatCloud::addTo(*this, float(randomBetween(width + 220, width + 500))); }, 60);
}

void LevelCloud::playSwitchEffect(std::function<void()> closed) {
  begin();
  closed_ = std::move(closed);
  g_mediaManager->playEffect("level_ui_voice/level_cloud_open_close");
  clouds_->setFrameInterval(1 / 24.f);
  clouds_->registerMovementEvent("effect1", [this] {
    // Emptied before the call, so that end can't call it a second time.
    std::exchange(closed_, nullptr)();
    open(1 / 40.f);
  });
  clouds_->playAnimation("effect1");
}

void LevelCloud::playOpenEffect() {
  begin();
  open(1 / 90.f);
}

void LevelCloud::begin() {
  // Finishes an effect still running, its callback included. The new callback must therefore be
  // stored after begin.
  end();
  lock_ = MMAloneLayer::create();
  lock_->show();
  latest_ = engine().scheduler().after(kLongest, [this] { end(); });
  clouds_ = createEffect("level_cloud_effect");
  clouds_->setName("level_cloud_effect");
  clouds_->setScale(2);
  clouds_->setPosition(g_gameManager->screenCenter());
  addChild(clouds_, 1);
  dispatchEvent(LEVEL_SWITCH_MODE_BEGIN);
}

void LevelCloud::open(float frameSeconds) {
  clouds_->setFrameInterval(frameSeconds);
  clouds_->registerMovementEvent("effect2", [this] { end(); });
  clouds_->playAnimation("effect2");
}

void LevelCloud::end() {
  // lock_ tells whether an effect is running, so a second end does nothing.
  if (!lock_) return;
  latest_.cancel();
  std::exchange(lock_, nullptr)->dispose();
  std::exchange(clouds_, nullptr)->removeFromParent();
  // Still set only if the time ran out before the clouds had closed; the change of the map then
  // happens here.
  if (auto closed = std::exchange(closed_, nullptr)) closed();
  dispatchEvent(LEVEL_SWITCH_MODE_END);
}

void LevelCloud::onExit() {
  // Dropped first, so that leaving the scene releases lock and timer without changing the map.
  closed_ = nullptr;
  end();
  MMNode::onExit();
}

}  // namespace zaro
