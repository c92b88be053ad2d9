#include "features/city/city_figures.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "model/line_up.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr Vec2 kPlaces[] = {{720, 130}, {640, 232}, {518, 190}, {404, 250}, {300, 105}, {175, 212}, {815, 280}};
constexpr float kBubbleSeconds = 4;
constexpr int kTalkers = 2;  // heroes who speak to the merchant

}  // namespace

LinePool::LinePool(int firstKey, int lastKey) {
  for (int key = firstKey; key <= lastKey; ++key) all_.push_back(getTxt(format("f%05d", key)));
}

std::string LinePool::draw() {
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
  setPosition(kPlaces[slot - 1]);
  addEventListener(MYSTERY_COMEACTION_EVENT, this, &CityFigure::greet);
  addEventListener(ENSURE_MYSTERY_GO_EVENT, this, &CityFigure::sayFarewell);
}

void CityFigure::updateAvtShow(const std::string& avtId, float zoom) {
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
  updateAvtShow("", 1);
}

void CityFigure::showBubble(const std::string& line, float after, float seconds) {
  if (bubble_) bubble_->hide();
  auto bubble = make<MMChatBubble>();
  bubble_ = bubble;
  auto say = [this, bubble, line, seconds] {
    if (bubble_ != bubble) return;
    int arrow = position().x < kPlaces[0].x ? 1 : 2;  // the outer figures speak towards the middle
    bubble->show(this, line, 0, 150, {.seconds = seconds, .arrow = arrow, .ceiling = kBubbleCeiling, .onDone = [this] {
                                        bubble_ = nullptr;
                                      }});
  };
  after > 0 ? void(performWithDelay(say, after)) : say();
}

void CityFigure::talk(const std::string& text) {
  if (!bubble_) showBubble(text, 0, kBubbleSeconds);
}

bool CityFigure::speaks() const { return figure_ && slot_ != Angel && (slot_ == Princess || talks_); }

void CityFigure::greet() {
  if (!speaks()) return;
  if (slot_ != Princess) {
    float after = 0.3f * float(slot_);
    return showBubble(lines_->greetings.draw(), after, kBubbleSeconds - after);
  }
  // The princess goes to meet him, and back.
  constexpr float walk = 2;
  Vec2 home = kPlaces[slot_ - 1];
  stopAllActions();
  setPosition(home);
  figure_->setFlip(false, zoom_);
  figure_->playMove();
  showBubble(lines_->princess.draw(), walk, kBubbleSeconds);
  runAction(act::sequence({act::moveTo(walk, home + Vec2{20, -70}), act::call([this] { figure_->playIdle(); }),
                           act::delay(kBubbleSeconds), act::call([this] {
                             figure_->setFlip(true, zoom_);
                             figure_->playMove();
                           }),
                           act::moveTo(1, home), act::call([this] { figure_->playIdle(); })}));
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
  for (int entry : lineup.heroes)
    if (ClientHero* hero = entry > 0 ? g_roleData->getHeroByEntry(entry) : nullptr)
      if (Row npc = hero->getNpcVo()) heroes.push_back(figureOf(npc));
  if (heroes.empty()) {
    constexpr const char* known[] = {"100000", "104000", "210000"};
    for (size_t i = 0; i < 3 && (i == 0 || i < g_roleData->heroes.size()); ++i)
      if (Row npc = g_dataManager->getRow("npc_info", known[i], "entry")) heroes.push_back(figureOf(npc));
  }
  for (size_t i = 0; i < overrides.size(); ++i) {
    if (i == heroes.size()) heroes.emplace_back();
    heroes[i].avt = overrides[i];
  }
  heroes.resize(CityFigure::Angel - 1);  // the sixth hero has no place: an angel stands there
  Figure angel;
  if (lineup.angel > 0)
    if (Row row = g_dataManager->getRow("angel_info", lineup.angel, "angel_entry")) angel = figureOf(row);
  int festival = g_roleData->getFestivalId();
  heroes.push_back(angel);
  heroes.push_back({festival == 1 ? "101101" : festival == 3 ? "101102" : "10110", 1});

  std::vector<CityFigure*> talkers;
  for (size_t i = 0; i < places_.size(); ++i) {
    places_[i]->updateAvtShow(heroes[i].avt, heroes[i].zoom > 0 ? heroes[i].zoom : 1);
    if (places_[i]->isOccupied() && i + 1 < CityFigure::Angel) talkers.push_back(places_[i].get());
  }
  // Not everybody talks at once.
  for (CityFigure* figure : talkers) figure->setTalker(talkers.size() <= kTalkers);
  for (int i = 0; talkers.size() > kTalkers && i < kTalkers; ++i)
    talkers[size_t(randomBetween(0, int(talkers.size()) - 1))]->setTalker(true);
}

void CityFigures::clear() {
  for (auto& place : places_) place->clear();
}

}  // namespace zaro
