/*
 * Builds the sea, sets elements on it and turns fingers into camera moves, choices and clicks.
 * Ground, elements and bubbles are children of sceneLayer in map pixels, and the camera shifts and
 * scales that layer. elements_ lists what can be tapped or found; events_ holds the server's
 * events by id as well, so an event must enter and leave both. A touch runs through handleTouch
 * and getBuildsAt to choose, and at its end touchEnd makes it a double tap, a tap or a fling.
 * Touches are refused until the first focusAt has arrived.
 */
#include "features/guildwar/war_map.h"

#include <algorithm>
#include <random>
#include <set>

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/lists.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"
#include "widgets/float_cloud.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr float kTapWay = 20;                           // a finger that moves less than this has tapped
constexpr int64_t kDoubleTap = 250, kFlingPause = 100;  // milliseconds
constexpr float kFirstZoom = 0.6f;
constexpr Size kTile{1200, 720};
// Elements and rocks take 5120 minus their y as depth, which keeps them above kSigns and below
// kBubbles while y is between 0 and 5120.
enum Depth { kFloor = -10000, kWave = -9999, kSigns = -1, kBubbles = 8888, kMist = 11000, kClouds = 99999 };

}  // namespace

// The wave must exist before the camera first moves, because onMoved places it. The first view
// goes straight to camera_ and not through focusAt, so flying_ stays true and fingers wait for the
// scene's own flight.
void WarMap::ctor(Zooms zooms) {
  zooms_ = zooms;
  setContentSize(g_gameManager->winSize);
  setName("war_map");
  sceneLayer = make<Node>();
  addChild(sceneLayer);
  // With a map of 5620 this makes 5 columns and 8 rows: column 4 starts at 4800, row 7 at 5040,
  // and both reach past the edge.
  for (int column = 0; float(column) * kTile.width < kSize; ++column) {
    for (int row = 0; float(row) * kTile.height < kSize; ++row) {
      auto tile = createSprite(g_load_ui + "consortiaBattle/map/bastion1-1.jpg", float(column) * kTile.width,
                               float(row) * kTile.height, {0, 0});
      tile->setFlipped(column % 2, row % 2);  // so that no seam shows
      sceneLayer->addChild(tile, kFloor);
    }
  }
  for (auto& [entry, row] : g_war->islandModelList()) {  // rocks and wrecks
    if (row.integer("type") == IslandKind::Ornament) {
      // These go to the layer but not into elements_, so a tap doesn't meet them.
      auto rock = make<GuildBattleDecorate>(row);
      rock->setPosition(float(row.integer("px")), float(row.integer("py")));
      sceneLayer->addChild(rock, int(5120 - rock->y()));
    }
  }
  auto mist = createSprite(g_load_ui + "sociatyBattle/backgroungcloud.png", 0, 0, {0, 0});
  mist->setScale(kSize / mist->width(), kSize / mist->height());
  sceneLayer->addChild(mist, kMist);
  auto wave = createEffect("waves");
  wave->setScale(float(g_dataManager->getEffectScale("waves")));
  wave->playAnimation("body", true);
  waterWave = wave;
  sceneLayer->addChild(waterWave, kWave);
  setTouchHandler([this](TouchPhase phase, Vec2 point) { return handleTouch(phase, toLocal(point)); });
  TouchDispatcher::setMovable(*this);
  camera_.setTarget(sceneLayer.get(), contentSize());
  camera_.setBound({0, 0, kSize, kSize});
  camera_.onMoved([this] { onMoved(); });
  camera_.focusAt({}, kFirstZoom);
}

void WarMap::onEnter() {
  auto cloud = [this] {
    auto one = make<LevelFloatCloud>(randomBetween(1, 2));
    one->setPosition(float(randomBetween(-200, 5820)), float(randomBetween(-200, 5820)));
    sceneLayer->addChild(one, kClouds);
  };
  for (int i = 0; i < 8; ++i) cloud();
  schedule(cloud, 60);
}

// --- what stands there

void WarMap::add(const Ref<ConsortiaBattleElement>& element, std::optional<Vec2> place) {
  const Row& row = element->modelData();
  element->setPosition(place ? *place : Vec2{float(row.integer("px")), float(row.integer("py"))});
  element->setZoom(camera_.zoom());
  sceneLayer->addChild(element, int(5120 - element->y()));  // what lies lower stands in front
  // The bubble is a sibling of its element, not a child, so it is placed and hidden by itself
  // here, and take has to remove it too.
  if (auto& bubble = element->bubble()) {
    bubble->setPosition(element->bubblePlace());
    bubble->setVisible(bubble->isVisible() && element->isVisible());
    // What an island yields stands behind the names of those above it.
    bool sign = dynamic_cast<WarIsland*>(element.get());
    sceneLayer->addChild(bubble, sign ? kSigns : kBubbles);
  }
  elements_.push_back(element);
}

void WarMap::take(ConsortiaBattleElement* element) {
  if (lastFocus.get() == element) choose(nullptr);
  if (auto& bubble = element->bubble()) bubble->removeFromParent();
  element->removeFromParent();
  std::erase_if(elements_, [&](auto& one) { return one.get() == element; });
}

// Events are passed over because their entries come from a table of their own and may equal an
// island's.
ConsortiaBattleElement* WarMap::find(int entry) const {
  for (auto& element : elements_) {
    if (!dynamic_cast<ConsortiaBattleEventEle*>(element.get()) && element->modelData().integer("entry") == entry)
      return element.get();
  }
  return nullptr;
}

// One of the places that the kind has, where no other of it stands; any when all are taken. It is the same at every
// visit.
Vec2 WarMap::freePlace(const Row& kind, int event, int& slot) const {
  // coords reads like x,y|x,y and a slot is an index into it. With four places and slots 0 and 2
  // taken, free is {1, 3} and the number drawn modulo 2 chooses. The modulo needs at least one
  // place; setEvents keeps out kinds with empty coords.
  auto places = split(kind.text("coords"), "|");
  std::set<int> taken;
  for (auto& [id, event] : events_)
    if (event->modelData().integer("entry") == kind.integer("entry")) taken.insert(event->posIndex());
  std::vector<int> free;
  for (int i = 0; i < int(places.size()); ++i)
    if (!taken.contains(i)) free.push_back(i);
  if (free.empty())
    for (int i = 0; i < int(places.size()); ++i) free.push_back(i);
  // The event's id is the seed, so the same id with the same free slots lands on the same place.
  std::minstd_rand luck{uint32_t(event)};
  luck.discard(2);
  slot = free[luck() % free.size()];
  auto numbers = split(places[size_t(slot)], ",");
  return numbers.size() == 2 ? Vec2{float(toNumber(numbers[0])), float(toNumber(numbers[1]))} : Vec2{};
}

void WarMap::setEvents(const google::protobuf::RepeatedPtrField<proto::WarEvent>& events) {
  auto change = g_war->saveEventList(events);
  // Removal comes first, so that new events can take the places set free.
  for (int id : change.removed) removeEventEle(id);
  for (auto& event : events)
    if (auto known = events_.find(event.id()); known != events_.end()) known->second->update(event);
  for (auto& event : change.added) {
    Row kind = g_dataManager->getRow(kindOf(g_war->war).events, event.entry(), "entry");
    if (!kind || kind.text("coords").empty()) continue;
    int slot = 0;
    Vec2 place = freePlace(kind, event.id(), slot);
    auto element = make<ConsortiaBattleEventEle>(kind, event, slot);
    add(element, place);
    // Entered within the loop, because freePlace reads events_ to see which slots the earlier ones
    // have taken.
    events_[event.id()] = element;
  }
}

void WarMap::removeEventEle(const int& id) {
  g_war->removeEventEle(id);
  // The extracted entry holds its reference until take is done. An id that isn't on the map
  // changes nothing here.
  if (auto event = events_.extract(id)) take(event.mapped().get());
}

// --- the camera

void WarMap::onMoved() {
  waterWave->setPosition(camera_.focus());
  // A plain drag leaves the zoom as it was and ends here. shownZoom_ starts at 0, so the first
  // report gets through.
  if (std::exchange(shownZoom_, camera_.zoom()) == camera_.zoom()) return;
  for (auto& element : elements_) element->setZoom(camera_.zoom());
}

// A flight sets flying_, which locks out fingers until arrive. A jump arrives within the call, so
// settled_ has run when it returns.
void WarMap::focusAt(Vec2 point, float seconds, float zoom) {
  float to = zoom > 0 ? zoom : camera_.zoom();
  flying_ = seconds > 0;
  follows_ = false;
  auto arrive = [this] {
    flying_ = false;
    if (settled_) settled_();
  };
  if (flying_) return camera_.moveTo(point, to, seconds, arrive);
  camera_.stop();
  camera_.focusAt(point, to);
  arrive();
}

void WarMap::focusAtBuild(const ConsortiaBattleElement& element, float seconds, float zoom, float xOffset) {
  focusAt(element.position() + Vec2{xOffset, element.getElementRect().height / 2}, seconds, zoom);
}

bool WarMap::isBuildInScreen(const ConsortiaBattleElement& element) const {
  Rect box = element.getElementRect();
  box.x += element.x();
  box.y += element.y();
  return camera_.seen().overlaps(box);
}

// --- fingers

ConsortiaBattleElement* WarMap::getBuildsAt(Vec2 window) const {
  // Undoes the layer's shift and scale: with the layer at (-300, -120) and zoom 0.6, the point
  // (600, 300) becomes (1500, 700).
  Vec2 point = (window - sceneLayer->position()) * (1 / camera_.zoom());
  // What turned up lies over the islands; of the others the one in front.
  ConsortiaBattleElement* hit = nullptr;
  auto isEvent = [](ConsortiaBattleElement* element) {
    return dynamic_cast<ConsortiaBattleEventEle*>(element) != nullptr;
  };
  enum Part { Names, Areas, Bubbles };  // what floats hides nothing that stands below it
  auto isAt = [&](ConsortiaBattleElement& element, Part part) {
    if (part == Names && !isEvent(&element)) return element.isNameAt(point);
    return part == Bubbles ? element.isBubbleAt(point) : element.collicDisplay(point);
  };
  // The first pass that hits anything decides. Events are tested by their area already in the
  // Names pass, so they beat an island's area; within a pass an event wins over the rest, then the
  // lowest y.
  for (Part part : {Names, Areas, Bubbles}) {
    for (auto& element : elements_) {
      if (!isAt(*element, part)) continue;
      bool event = isEvent(element.get()), former = isEvent(hit);
      if (!hit || (event && !former) || (event == former && element->y() < hit->y())) hit = element.get();
    }
    if (hit) break;
  }
  return hit;
}

void WarMap::choose(ConsortiaBattleElement* element) {
  if (lastFocus) lastFocus->setFocus(false);
  lastFocus = element;
  if (element) element->setFocus(true);
}

bool WarMap::handleTouch(TouchPhase phase, Vec2 point) {
  switch (phase) {
    case TouchPhase::Began:
      if (flying_) return false;
      follows_ = true;
      // A finger laid on a gliding map ends the glide, and that counts as coming to rest.
      if (camera_.stop() && settled_) settled_();
      startFocus_ = camera_.focus();
      startTouch_ = point;
      choose(getBuildsAt(point));
      break;
    case TouchPhase::Moved:
      if (!follows_) break;
      lastMoveTime = engine().clock().millis();
      // Reckoned from where the drag began, so errors don't add up. At zoom 0.6 a finger 60 to the
      // left moves the focus 100 to the right.
      camera_.focusAt(startFocus_ + (startTouch_ - point) * (1 / camera_.zoom()), camera_.zoom());
      break;
    case TouchPhase::Ended: return std::exchange(follows_, false) && touchEnd(point);
    default: follows_ = false;
  }
  return true;
}

// Returns whether a tap has hit an element.
bool WarMap::touchEnd(Vec2 point) {
  int64_t now = engine().clock().millis();
  Vec2 moved = startTouch_ - point;
  if (std::abs(moved.x) < kTapWay && std::abs(moved.y) < kTapWay) {
    // Taps at 1000 and 1200 make a double tap. The reset to 0 then lets a third at 1300 count as a
    // first one again. The first tap has already clicked its element by then.
    bool twice = now - std::exchange(lastClickTime, now) < kDoubleTap;
    if (twice) {
      lastClickTime = 0;
      // From a zoom between the two this goes to the far one first.
      focusAt(camera_.focus(), 0.3f, camera_.zoom() <= zooms_.far ? zooms_.near : zooms_.far);
      return false;
    }
    auto* element = getBuildsAt(point);
    if (element) element->onClick();
    return element;
  }
  // A finger that rested before it was lifted leaves the map where it is; otherwise the whole way
  // of the drag, in map pixels, drives the fling.
  if (now - lastMoveTime >= kFlingPause) {
    if (settled_) settled_();
  } else {
    camera_.fling((startTouch_ - point) * (1 / camera_.zoom()), settled_);
  }
  return false;
}

}  // namespace zaro
