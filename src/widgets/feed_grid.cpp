/*
 * Gives feed to FoodGrid as the judge of each new count. feed compares what the present choice
 * brings with what it would bring with the added pieces; it either refuses with a message, or
 * tells the bar and lets an icon fly there. The grid stores the new count only after feed has
 * agreed, so chosenExp is still the old total inside it.
 */
#include "widgets/feed_grid.h"

#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"

namespace zaro {

void FeedGrid::ctor(Size size, Node& screen, GrowthBar& bar, Feeding feeding, std::function<void()> changed) {
  constexpr int columns = 5;
  screen_ = &screen;
  bar_ = &bar;
  feeding_ = std::move(feeding);
  FoodGrid::ctor(
      size, columns, [this](const Food& food, int count) { return feed(food, count); }, std::move(changed));
}

int64_t FeedGrid::worthOf(const Food& food) const {
  return g_dataManager->getItemData(food.entry).integer(feeding_.worth);
}

int64_t FeedGrid::chosenExp() const {
  int64_t exp = 0;
  for (auto& [food, count] : choices()) exp += worthOf(food) * count;
  return exp;
}

bool FeedGrid::feed(const Food& food, int count) {
  if (bar_->isRising()) return false;
  // Putting pieces back needs no check and makes no sound, but it too has to wait until the bar
  // stands still.
  int more = count - this->count(food);
  if (more <= 0) return true;
  int64_t now = chosenExp(), added = worthOf(food) * more;
  std::string refusal = feeding_.unfit ? feeding_.unfit(food) : "";
  LevelGain gain = feeding_.gain(now);
  // Refused only if the added pieces raise taken by nothing. If it goes from 80 to 100 for a piece
  // worth 50, the piece still passes; from 100 to 100 it doesn't.
  if (refusal.empty() && (feeding_.gain(now + added).taken <= gain.taken || (feeding_.stops && feeding_.stops(gain)))) {
    if (feeding_.fullSound) g_mediaManager->playEffect(feeding_.fullSound);
    refusal = getTxt(feeding_.fullKey);
  }
  if (!refusal.empty()) {
    g_alertManager->popupMsg(refusal);
    return false;
  }
  if (feeding_.chosenSound) g_mediaManager->playEffect(feeding_.chosenSound);
  bar_->tellGain(added);
  if (auto* cell = cellOf(food)) {
    flyItem(*screen_, food.entry, cell->toWorld({cell->width() / 2, cell->height() / 2}), bar_->target(), 0.8f, 0.2f,
            0.5f);
  }
  return true;
}

}  // namespace zaro
