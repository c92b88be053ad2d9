/*
 * Lets announcements run one at a time through a clipped strip. Messages from the server keep
 * myList_ up to date, and a tick four times a second decides whether the strip may be seen, places
 * it and starts the next text that is due. run() sends the text across; onRunEnd() frees the strip
 * and sets when that text may come again. While list_ is set, no other text starts.
 */
#include "shell/happy_landing_layer.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/action.h"
#include "engine/clip.h"
#include "net/msg_dispatcher.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kWidth = 800, kSpeed = 66;  // points, points a second
constexpr int64_t kLeastPeriod = 10;        // seconds between two showings of the same text

void HappyLandingLayer::ctor() {
  setName("HappyLandingLayer");
  bg_ = createScale9Sprite(g_load_ui + "angelTrainShowStarBg.png", {25, 25, 25, 25}, {kWidth, 50});
  bg_->setVisible(false);
  addChild(bg_);
  auto window = make<ClipRect>(Rect{0, 0, kWidth - 30, 50});
  window->setPosition(-(kWidth - 30) / 2, -25);
  addChild(window);
  landingNode_ = make<MMNode>();
  // The right edge of the clipped window, so a text begins just out of sight.
  landingNode_->setPosition(kWidth - 30, 25);
  window->addChild(landingNode_);
}

// An announcement that can't wait for a fight's end, as its time is over soon: that the server closes, say.
bool HappyLandingLayer::isUrgent(const Entry& entry) {
  constexpr int64_t kSoon = 180;
  int64_t now = g_timeManager->getTime();
  // It must be due as well as near its end: at 1000, an end at 1100 is urgent and one at 1200
  // isn't.
  return entry.nextTime <= now && now <= entry.data.endtime() && entry.data.endtime() < now + kSoon;
}

// Takes a text that isn't urgent off the strip; it comes again later.
void HappyLandingLayer::stopOthers() {
  // A text whose entry has left myList_ counts as not urgent. Since the label goes before
  // onRunEnd() is called, nextTime stays as it was and the text is due again as soon as the strip
  // is free.
  if (list_ && std::ranges::none_of(myList_, [this](auto& it) { return it.data.id() == running_ && isUrgent(it); }))
    std::exchange(list_, nullptr)->removeFromParent();
}

void HappyLandingLayer::onEnter() {
  g_socketListener->addEventListener<proto::AnnouncementsNtf>(this, &HappyLandingLayer::onAdded);
  g_socketListener->addEventListener<proto::AnnouncementsEndNtf>(this, &HappyLandingLayer::onEnded);
  // While the layer manager is waiting, free_ keeps its last value. Urgent texts show even when
  // free_ is false; the others are then taken off first, so that checkList() can start the urgent
  // one in the same tick.
  schedule(
      [this] {
        // What speaks to the player himself is read first.
        if (!g_LayerManager->isWaiting())
          free_ = !g_gameManager->isBattleScene && !g_LayerManager->isCovered(g_LayerManager->uiLayer);
        bool urgent = std::ranges::any_of(myList_, isUrgent);
        setVisible(free_ || urgent);
        if (!free_ && urgent) stopOthers();
        // A hidden text stands still and later goes on from where it was, so the player misses
        // none of it.
        if (list_) {
          if (isVisible()) list_->resumeActions();
          else list_->pauseActions();
        }
        place();
        checkList();
      },
      0.25f);
  place();
}

// Where it covers nothing that the player needs: at an edge of the open screen, or where the scene has room.
void HappyLandingLayer::place() {
  constexpr float fromEdge = 18, small = 0.7f;
  // The pop-up goes before the other screens, and the scene's own place counts only when neither
  // is open. As each tick comes through here, the strip follows a change within a quarter of a
  // second.
  const BaseUI* screen = g_RPGGame->popui() ? g_RPGGame->popui() : g_systemEventManager->getFirstUI();
  BasicScene::AnnouncementPlace place;
  if (screen) {
    float y = screen->wantsAnnouncementsOnTop() ? g_gameManager->getLeftTopPos().y - fromEdge
                                                : g_gameManager->getLeftBottomPos().y + fromEdge;
    place = {{g_gameManager->hSceneWidth, y}, small};
  } else if (g_RPGGame->scene()) {
    place = g_RPGGame->scene()->announcementPlace();
  }
  setScale(place.scale);
  setPosition(place.middle);
}

void HappyLandingLayer::onAdded(const proto::AnnouncementsNtf& message) {
  for (auto& announcement : message.announcement()) {
    // A known id is replaced, not doubled, and takes the new times. A start that has passed
    // already counts as now.
    std::erase_if(myList_, [&](auto& entry) { return entry.data.id() == announcement.id(); });
    myList_.push_back({announcement, std::max(g_timeManager->getTime(), announcement.starttime())});
  }
  checkList();
}

void HappyLandingLayer::onEnded(const proto::AnnouncementsEndNtf& message) {
  // Only the list changes: a text under way may finish its run, and onRunEnd() then finds no entry
  // to put off.
  for (int id : message.announcementids()) std::erase_if(myList_, [&](auto& entry) { return entry.data.id() == id; });
}

void HappyLandingLayer::checkList() {
  if (list_ || !isVisible()) return;
  int64_t now = g_timeManager->getTime();
  std::erase_if(myList_, [&](auto& entry) { return entry.data.endtime() < now; });
  // The first due entry in the list's order wins. Its nextTime moves on after the run, which gives
  // those behind it their turn.
  auto due = std::find_if(myList_.begin(), myList_.end(),
                          [&](auto& entry) { return free_ ? entry.nextTime <= now : isUrgent(entry); });
  if (due != myList_.end()) run(*due);
}

void HappyLandingLayer::run(const Entry& entry) {
  std::string text = replaceAll(replaceAll(entry.data.content(), "\r\n", ""), "\n", "");
  list_ = createMMLabel(text, 30, {}, {.anchor = {0, 0.5f}});
  landingNode_->addChild(list_);
  running_ = entry.data.id();
  bg_->setVisible(true);
  // The text's own width plus the strip's takes it wholly out on the left. 400 points make a way
  // of 1200, and 1200 / 66 rounds up to 19 seconds.
  float way = list_->width() + kWidth;
  // The id is copied because the entry may be replaced or erased while the text runs.
  list_->runAction(act::sequence({act::moveBy(std::ceil(way / kSpeed), {-way, 0}),
                                  act::call([this, id = entry.data.id()] { onRunEnd(id); }), act::removeSelf()}));
}

void HappyLandingLayer::onRunEnd(int id) {
  list_ = nullptr;
  bg_->setVisible(false);
  for (auto& entry : myList_) {
    if (entry.data.id() == id)
      entry.nextTime = g_timeManager->getTime() + std::max<int64_t>(entry.data.frequency(), kLeastPeriod);
  }
}

}  // namespace zaro
