/*
 * Fills the main screen with the player's heroes, an angel and a princess, and lets them speak.
 * CityFigures decides who stands where and which heroes may talk; each CityFigure shows one figure
 * and its bubble and answers the merchant's events by itself. The figures share one set of lines,
 * so they don't repeat each other until a pool runs out. Every bubble goes through showBubble()
 * and say(), which wait for room and then run what was put in afterwards_.
 */
#include "features/city/city_figures.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "model/line_up.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

// Indexed by slot - 1: five heroes, then the angel and the princess, in the order in which
// refresh() builds its list.
constexpr Vec2 kPlaces[] = {{720, 130}, {640, 232}, {518, 190}, {404, 250}, {300, 105}, {175, 212}, {815, 280}};
constexpr float kBubbleSeconds = 4;
constexpr int kTalkers = 2;  // heroes who speak to the merchant
constexpr ActionTag kSpeaks;
constexpr float kPatience = 6;  // seconds that somebody waits for room

}  // namespace

Rect bubbleRoom() {
  // Keeps 94 free on both sides and 184 at the top. On a screen of 960 by 640 with its corner at
  // 0, the room starts at x = 94 and is 772 wide and 456 high.
  constexpr float buttons = 94, activities = 184;
  Vec2 left = g_gameManager->getLeftBottomPos(), top = g_gameManager->getLeftTopPos();
  return {left.x + buttons, left.y, g_gameManager->getRightBottomPos().x - left.x - 2 * buttons,
          top.y - left.y - activities};
}

LinePool::LinePool(int firstKey, int lastKey) {
  for (int key = firstKey; key <= lastKey; ++key) all_.push_back(getTxt(format("f%05d", key)));
}

std::string LinePool::draw() {
  // Lines are taken out as they are drawn, so none comes twice until all have been used. The pool
  // must hold at least one line.
  if (left_.empty()) left_ = all_;
  auto at = left_.begin() + randomBetween(0, int(left_.size()) - 1);
  std::string line = *at;
  left_.erase(at);
  return line;
}

// --- one place

void CityFigure::ctor(int slot, CityLines* lines) {
  MMNode::ctor();
  slot_ = slot;
  lines_ = lines;
  bubble_ = make<MMChatBubble>();
  setPosition(kPlaces[slot - 1]);
  addEventListener(MYSTERY_COMEACTION_EVENT, this, &CityFigure::greet);
  addEventListener(ENSURE_MYSTERY_GO_EVENT, this, &CityFigure::sayFarewell);
}

void CityFigure::updateAvtShow(const std::string& avtId, float zoom) {
  // The same figure is kept, so a refresh doesn't restart it. An empty id takes the figure away
  // and leaves the place free.
  if (avtId == avtId_) return;
  avtId_ = avtId;
  zoom_ = zoom;
  if (figure_) figure_->removeFromParent();
  figure_ = nullptr;
  if (avtId.empty()) return;
  FigureKind kind = slot_ == Angel ? FigureKind::Angel : slot_ == Princess ? FigureKind::Princess : FigureKind::Hero;
  figure_ = make<MainSceneRoleBox>(kind, avtId, true);
  figure_->setFlip(slot_ == Princess, zoom);
  addChild(figure_);
}

void CityFigure::clear() {
  stopAllActions();
  bubble_->hide();
  // Dropped so that a walk planned for after the bubble doesn't begin on an empty place.
  afterwards_ = {};
  updateAvtShow("", 1);
}

void CityFigure::showBubble(const std::string& line, float after, float seconds) {
  // The tag covers both a delayed line and one waiting for room, so the newest line replaces
  // whatever was to come.
  stopActionByTag(kSpeaks);
  bubble_->hide();
  answers_ = false;
  if (after > 0) performWithDelay([=, this] { say(line, seconds, kPatience); }, after)->setTag(kSpeaks);
  else say(line, seconds, kPatience);
}

// The bubble lies in front of all figures. Who finds no room over his own head waits until another has finished.
void CityFigure::say(const std::string& line, float seconds, float patience) {
  constexpr float retry = 0.3f;
  int arrow = x() < 600 ? 1 : 2;  // towards the middle, and away from the mystery merchant
  auto done = [this] {
    if (auto next = std::exchange(afterwards_, {})) next();
  };
  float shown = bubble_->show(parent()->parent(), line, x(), y() + 150,
                              {.seconds = seconds, .arrow = arrow, .room = bubbleRoom(), .onDone = done});
  if (shown > 0) return;
  // After about twenty tries, 0.3 seconds apart, the line is given up. done() still runs, or the
  // princess would never walk home.
  if (patience <= 0) return done();
  performWithDelay([=, this] { say(line, seconds, patience - retry); }, retry)->setTag(kSpeaks);
}

void CityFigure::talk(const std::string& text) {
  // Further taps don't restart an answer that is still showing, but an answer may cut off a
  // greeting. The flag is set after showBubble(), which clears it.
  if (answers_ && bubble_->isRunning()) return;
  showBubble(text, 0, kBubbleSeconds);
  answers_ = true;
}

bool CityFigure::speaks() const { return figure_ && slot_ != Angel && (slot_ == Princess || talks_); }

void CityFigure::greet() {
  if (!speaks()) return;
  if (slot_ != Princess) {
    // Heroes begin one after another and end together: slot 1 starts at 0.3 seconds and speaks for
    // 3.7, slot 5 starts at 1.5 and speaks for 2.5.
    float after = 0.3f * float(slot_);
    return showBubble(lines_->greetings.draw(), after, kBubbleSeconds - after);
  }
  // The princess goes to meet the merchant, and back.
  constexpr float walk = 2;
  Vec2 home = kPlaces[slot_ - 1];
  stopAllActions();
  // A second greeting may catch her on the way, so she is put back before the new walk.
  setPosition(home);
  figure_->setFlip(false, zoom_);
  figure_->playMove();
  showBubble(getTxt(format("f%05d", randomBetween(66, 75))), walk, kBubbleSeconds);
  runAction(act::sequence({act::moveTo(walk, home + Vec2{20, -70}), act::call([this] { figure_->playIdle(); })}));
  afterwards_ = [this, home] {
    stopAllActions();
    figure_->setFlip(true, zoom_);
    figure_->playMove();
    runAction(act::sequence({act::moveTo(1, home), act::call([this] { figure_->playIdle(); })}));
  };
}

void CityFigure::sayFarewell() {
  if (speaks()) showBubble(lines_->farewells.draw(), 0, kBubbleSeconds);
}

// --- all of them

void CityFigures::ctor() {
  MMNode::ctor();
  for (int slot = 1; slot <= CityFigure::Count; ++slot) {
    places_[size_t(slot - 1)] = make<CityFigure>(slot, &lines_);
    addChild(places_[size_t(slot - 1)], -int(kPlaces[slot - 1].y));  // the lower stand in front
  }
}

void CityFigures::refresh(const std::vector<std::string>& overrides) {
  struct Figure {
    std::string avt;
    float zoom = 1;
  };
  auto figureOf = [](const Row& row) { return Figure{row.text("image_id"), float(row.number("image_zoom_rate"))}; };
  std::vector<Figure> heroes;
  LineUp lineup = readLayInfoFromFront(LineType::STORE_TYPE_LEVEL);
  for (int entry : lineup.heroes) {
    // Empty entries and heroes that aren't found are skipped, and those after them move up.
    if (ClientHero* hero = entry > 0 ? g_roleData->getHeroByEntry(entry) : nullptr)
      if (Row npc = hero->getNpcVo()) heroes.push_back(figureOf(npc));
  }
  if (heroes.empty()) {
    constexpr const char* known[] = {"100000", "104000", "210000"};
    // Without a line-up, known figures stand in: one for a player with no hero or one, two for two
    // heroes, three for more.
    for (size_t i = 0; i < 3 && (i == 0 || i < g_roleData->heroes.size()); ++i)
      if (Row npc = g_dataManager->getRow("npc_info", known[i], "entry")) heroes.push_back(figureOf(npc));
  }
  for (size_t i = 0; i < overrides.size(); ++i) {
    // Overrides replace the picture by position and keep the hero's zoom; those beyond the list
    // are added at zoom 1.
    if (i == heroes.size()) heroes.emplace_back();
    heroes[i].avt = overrides[i];
  }
  // This also fills up a short list with empty figures, so that the angel and the princess land on
  // their own slots.
  heroes.resize(CityFigure::Angel - 1);  // the sixth hero has no place: an angel stands there
  Figure angel;
  if (lineup.angel > 0)
    if (Row row = g_dataManager->getRow("angel_info", lineup.angel, "angel_entry")) angel = figureOf(row);
  int festival = g_roleData->getFestivalId();
  heroes.push_back(angel);
  heroes.push_back({byFestival(festival, "101101", "101102", "10110"), 1});

  std::vector<CityFigure*> talkers;
  for (size_t i = 0; i < places_.size(); ++i) {
    places_[i]->updateAvtShow(heroes[i].avt, heroes[i].zoom > 0 ? heroes[i].zoom : 1);
    if (places_[i]->isOccupied() && i + 1 < CityFigure::Angel) talkers.push_back(places_[i].get());
  }
  // Not everybody talks at once.
  for (CityFigure* figure : talkers) figure->setTalker(talkers.size() <= kTalkers);
  // Of more than two heroes, two are drawn. The same one may be drawn twice, so one or two of them
  // talk.
  for (int i = 0; talkers.size() > kTalkers && i < kTalkers; ++i)
    talkers[size_t(randomBetween(0, int(talkers.size()) - 1))]->setTalker(true);
}

void CityFigures::clear() {
  for (auto& place : places_) place->clear();
}

}  // namespace zaro
