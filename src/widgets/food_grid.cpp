/*
 * Holds the foods on offer and, at the same indexes, how many of each are chosen; the cells only
 * show these numbers. A tap or a long press sends a wished count from FoodCell to
 * FoodGrid::choose, which limits it, asks allow_, stores it, updates the cell and then calls
 * changed_. onBagChange corrects the same lists when the bag changes. foods_, counts_ and the
 * list's cells must stay in step, so entries are taken out through remove.
 */
#include "widgets/food_grid.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/list_refresh.h"
#include "widgets/long_press.h"

namespace zaro {

constexpr ActionTag kRepeat;

// --- one piece

void MMPieceItem::ctor(const Food& food, const DropItemStyle& style) {
  MMDropItem::ctor({ITEM_TYPE, food.entry, food.amount}, style);
  if (food.level > 0) {
    auto badge = add_img(g_load_ui + "zaro_rolePanelUI/roleListLvBg.png", "", 20, kSize - 20, this);
    badge->setScale(0.9f);
    add_txt(20, toText(food.level), 20, kSize - 20, this);
  }
  if (food.advance > 0) add_txt(22, "+" + toText(food.advance), 10, 20, this, {.anchor = {0, 0.5f}, .color = C3_GREEN});
  if (food.worn) add_txt(17, getTxt("x08006"), kSize - 8, kSize - 18, this, {.anchor = {1, 0.5f}, .color = C3_WHITE2});
}

void FoodCell::ctor(const Food& food, std::function<void(int)> wish) {
  food_ = food;
  wish_ = std::move(wish);
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  float edge = (kSize.width - MMDropItem::kSize) / 2;
  icon_ = make<MMPieceItem>(food);
  icon_->setPosition(edge, edge);
  addChild(icon_);
  auto touch = createTransparentButton(kSize.width / 2, kSize.height / 2, MMDropItem::kSize, MMDropItem::kSize);
  touch->setName("food_" + toText(food.entry));
  touch->setCoolTime(0);
  touch->onClick([this] { add(); });
  // The long press listens on the cell itself, so the button must let the touch through.
  touch->setTouchSwallow(false);
  setLongPress(*this, {.rests = [this] { repeat(); }, .ends = [this](bool) { stopActionByTag(kRepeat); }});
  addChild(touch, 2);
  minus_ = createButton(g_load_ui + "rune_reduce.png", "", {kSize.width - 20, kSize.height - 20}, "food_minus");
  minus_->setCoolTime(0);
  minus_->setOnClickHandlerWithSound([this] { wish_(count_ - 1); });
  addChild(minus_, 3);
  // Needs icon_ and minus_ to exist already, as it writes the label and hides the minus button.
  setCount(0);
}

// Takes another piece every 0.15 seconds while the finger rests. When the grid refuses or the
// stock is used up, count_ stays the same and the chain ends by itself; lifting the finger stops
// it through the tag.
void FoodCell::repeat() {
  auto next = [this] {
    int before = count_;
    add();
    if (count_ != before) repeat();  // as long as more is taken
  };
  performWithDelay(next, 0.15f)->setTag(kRepeat);
}

void FoodCell::setCount(int count) {
  count_ = count;
  minus_->setVisible(count > 0);
  std::string amount = food_.amount > 1 ? toText(food_.amount) : "";
  // With 2 of 5 chosen the label says "2/5" in gold; with none chosen it shows the stock, or
  // nothing for a single piece.
  icon_->numTfd().setText(count > 0 ? toText(count) + "/" + toText(food_.amount) : amount);
  icon_->numTfd().setColor(count > 0 ? C3_YELLOW_GOLD : C3_WHITE);
}

void FoodCell::setAmount(int64_t amount) {
  food_.amount = amount;
  setCount(count_);
}

// --- all of them

void FoodGrid::ctor(Size size, int columns, Allow allow, std::function<void()> changed) {
  MMListView::ctor(size);
  allow_ = std::move(allow);
  changed_ = std::move(changed);
  setRowNum(columns);
  setCellSize(FoodCell::kSize);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_ITEM, this, &FoodGrid::onBagChange);
}

void FoodGrid::showFood(std::vector<Food> foods) {
  // Compares also what a cell displays, since otherwise an old level badge or amount could stay on
  // screen.
  auto same = [](const Food& a, const Food& b) {
    return a == b && a.amount == b.amount && a.level == b.level && a.advance == b.advance && a.worn == b.worn;
  };
  // Must come before foods_ is replaced, while the indexes still fit the old cells. It doesn't
  // call changed_.
  clearChoice();
  if (!foods_.empty() && std::ranges::equal(foods, foods_, same)) return;
  foods_ = std::move(foods);
  counts_.assign(foods_.size(), 0);
  refreshList(*this, foods_, [this](const Food& food, int) -> Ref<Node> {
    // Looks the food up anew when its cell is made, so the cell gets the present amount and count,
    // and none is made for a food that has gone.
    int index = indexOf(food);
    if (index < 0) return nullptr;
    auto cell = make<FoodCell>(foods_[size_t(index)], [this, food](int count) { choose(food, count); });
    cell->setCount(counts_[size_t(index)]);
    return cell;
  });
}

int FoodGrid::indexOf(const Food& food) const {
  auto at = std::find(foods_.begin(), foods_.end(), food);
  return at == foods_.end() ? -1 : int(at - foods_.begin());
}

int FoodGrid::count(const Food& food) const {
  int index = indexOf(food);
  return index < 0 ? 0 : counts_[size_t(index)];
}

FoodCell* FoodGrid::cellOf(const Food& food) const { return cell<FoodCell>(indexOf(food)); }

void FoodGrid::setCount(int index, int count) {
  counts_[size_t(index)] = count;
  // There may be no cell for this index; the count is kept all the same and given to the cell when
  // it is made.
  if (auto* shown = cell<FoodCell>(index)) shown->setCount(count);
}

void FoodGrid::choose(const Food& food, int count) {
  int index = indexOf(food);
  if (index < 0) return;
  // With 5 in stock a wish for 6 becomes 5; if 5 are chosen already, the next line returns without
  // asking allow_.
  count = int(std::clamp<int64_t>(count, 0, foods_[size_t(index)].amount));
  // allow_ is asked while the old count is still stored, so it can work out the difference.
  if (count == counts_[size_t(index)] || (allow_ && !allow_(foods_[size_t(index)], count))) return;
  setCount(index, count);
  if (changed_) changed_();
}

void FoodGrid::clearChoice() {
  for (size_t i = 0; i < foods_.size(); ++i)
    if (counts_[i]) setCount(int(i), 0);
}

std::vector<FoodGrid::Choice> FoodGrid::choices() const {
  std::vector<Choice> result;
  for (size_t i = 0; i < foods_.size(); ++i)
    if (counts_[i] > 0) result.push_back({foods_[i], counts_[i]});
  return result;
}

void FoodGrid::remove(const std::vector<int>& indexes) {
  // From the back, because each removal shifts what follows: taking 1 first would turn index 3
  // into 2. The indexes must therefore be in ascending order.
  for (size_t i = indexes.size(); i-- > 0;) {
    foods_.erase(foods_.begin() + indexes[i]);
    counts_.erase(counts_.begin() + indexes[i]);
  }
  removeCell(indexes);
}

void FoodGrid::removeChosen() {
  std::vector<int> gone;
  // Only foods with an id go at once. Those without one are stacks whose amount onBagChange reads
  // from the bag, so they stay until that reaches 0.
  for (size_t i = 0; i < foods_.size(); ++i)
    if (foods_[i].id && counts_[i] > 0) gone.push_back(int(i));
  clearChoice();
  remove(gone);
}

void FoodGrid::onBagChange(const ItemChange&) {
  std::vector<int> gone;
  bool fewer = false;
  for (size_t i = 0; i < foods_.size(); ++i) {
    Food& food = foods_[i];
    // getItemNum counts by entry, which says nothing about a single piece with its own id.
    if (food.id) continue;
    int64_t amount = g_roleData->getItemNum(food.entry);
    if (amount == food.amount) continue;
    food.amount = amount;
    if (auto* shown = cell<FoodCell>(int(i))) shown->setAmount(amount);
    // If 4 were chosen and 2 are left, the choice drops to 2. The cell knows the new amount by now
    // and shows "2/2".
    if (counts_[i] > amount) {
      setCount(int(i), int(amount));
      fewer = true;
    }
    if (amount <= 0) gone.push_back(int(i));
  }
  remove(gone);
  // Called once, after all rows are corrected and removed, so the listener sees lists that fit
  // together.
  if (fewer && changed_) changed_();
}

// from and to are world positions. Both are converted when the flight starts, so the icon doesn't
// follow a target that moves later. arrived runs before the icon removes itself, and may be empty.
void flyItem(Node& screen, int entry, Vec2 from, Vec2 to, float fromScale, float toScale, float seconds,
             std::function<void()> arrived) {
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, entry}, DropItemStyle{.tips = false});
  icon->setAnchor(0.5f, 0.5f);
  icon->setPosition(screen.toLocal(from));
  icon->setScale(fromScale);
  screen.addChild(icon, 1000);
  auto fly =
      act::spawn({act::ease(Ease::SineIn, act::moveTo(seconds, screen.toLocal(to))), act::scaleTo(seconds, toScale)});
  icon->runAction(act::sequence({fly, act::call([arrived = std::move(arrived)] {
                                   if (arrived) arrived();
                                 }),
                                 act::removeSelf()}));
}

}  // namespace zaro
