/*
 * Plays back sweep results as a chain: the loaded list starts reveal(0), each cell animates its
 * panels and icons, and its callback starts the next index. When no cell is found for an index,
 * the chain ends and the dialog unlocks. Until then scrolling is off and close() does nothing, so
 * the player can't disturb the playback. Cells share one height, worked out from the fullest of
 * them before the list is filled.
 */
#include "widgets/sweep_alert.h"

#include <algorithm>

#include "engine/action.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr Size kBox{570, 588};  // its close button stays below the resource bar
constexpr float kWidth = 510, kHeight = 548, kCell = 193, kAmounts = 32, kMoreRewards = 130;
constexpr float kPop = 0.18f, kNextIcon = 0.084f, kScroll = 0.15f, kIcon = 0.7f;

// In one beat a node jumps in, a little too small, and settles.
Ref<Action> popIn(float from, float low, float scale) {
  // The node was hidden until now, so it is shown and set to its first size without delay before
  // the two short scalings.
  return act::sequence({act::show(), act::scaleTo(0, from), act::scaleTo(0.08f, low), act::scaleTo(0.08f, scale)});
}

bool hasAmounts(const SweepCell& cell) { return cell.exp || cell.gold; }

class Cell : public MMNode {
 public:
  // Contents are placed downwards from the top edge, so a cell with less to show than the fullest
  // one has its empty space at the bottom.
  void ctor(const SweepCell& cell, float height) {
    setContentSize({kWidth, height});
    setVisible(false);
    if (!cell.title.empty()) {
      addChild(
          createMMLabel(cell.title, 26, {kWidth / 2, height - 24}, {.color = C3_YELLOW_GOLD, .maxWidth = kWidth - 30}));
      add_img(g_load_ui + "sweep_line.png", "", kWidth / 2, height - 46, this);
    }
    // The middle of the first reward panel. The panel is 108 high, so its top edge is 70 below the
    // cell's; a row of amounts pushes it down by kAmounts.
    float y = height - 124;
    if (hasAmounts(cell)) {
      addAmount("img/costIcon11.png", cell.exp, 110, height - 70);
      addAmount("img/costIcon1.png", cell.gold, 310, height - 70);
      y -= kAmounts;
    }
    for (auto& rewards : cell.rewards) {
      addRewards(rewards, y);
      y -= kMoreRewards;
    }
    if (!cell.finished) return;
    auto stamp = createSprite(g_load_ui + "img_sweep_finish.png", kWidth / 2, height / 2);
    if (!cell.title.empty()) stamp->setPosition(kWidth - 84, height - 52);
    // As a panel the stamp pops in along with the reward panels, after them because it is added
    // last.
    addPanel(stamp);
  }

  // Calls `done` when the next cell may follow.
  void reveal(std::function<void()> done) {
    setVisible(true);
    for (size_t i = 0; i < panels_.size(); ++i)
      panels_[i]->runAction(act::sequence({act::delay(0.1f * float(i)), popIn(1.1f, 0.9f, 1)}));
    // Icons wait for the first panel's pop, then follow one another across all panels. One panel
    // with three icons calls `done` after 0.18 + 3 * 0.084 = 0.432 seconds.
    float wait = panels_.empty() ? 0 : kPop;
    for (auto& icon : icons_) {
      icon->runAction(act::sequence({act::delay(wait), popIn(0.4f, kIcon * 0.83f, kIcon)}));
      wait += kNextIcon;
    }
    performWithDelay(std::move(done), wait);
  }

 private:
  void addAmount(const char* icon, int64_t amount, float x, float y) {
    add_img(g_load_ui + icon, "", x, y, this)->setScale(0.75f);
    addChild(createMMLabel("+" + toText(amount), 24, {x + 24, y}, {.anchor = {0, 0.5f}}));
  }
  void addPanel(const Ref<Node>& panel) {
    panel->setVisible(false);
    panels_.push_back(panel);
    addChild(panel);
  }
  void addRewards(const SweepCell::Rewards& rewards, float y) {
    constexpr float width = kWidth - 20, height = 108;
    auto panel = createScale9Sprite(g_load_ui + "sweep_cell_bg.png", {30, 30, 30, 30}, {width, height});
    panel->setPosition(kWidth / 2, y);
    addPanel(panel);
    if (!rewards.title.empty())
      panel->addChild(createMMLabel(rewards.title, 22, {width / 2, height + 10}, {.color = C3_YELLOW_GOLD}));
    // The text goes in as an icon, so it pops in and takes its turn like a reward.
    if (rewards.drops.empty()) return addIcon(*panel, createMMLabel(getTxt("c00041"), 40), {width / 2, height / 2});
    // Up to five drops stand 84 apart; six are squeezed to 400 / 5 = 80, the first at 245 - 200 =
    // 45. The inner max avoids dividing by zero for a single drop.
    float step = std::min(84.f, (width - 90) / float(std::max<size_t>(rewards.drops.size() - 1, 1)));
    float x = width / 2 - step * float(rewards.drops.size() - 1) / 2;
    for (auto& drop : rewards.drops) {
      auto icon = make<MMDropItem>(shownDrop(drop));
      icon->setAnchor(0.5f, 0.5f);
      addIcon(*panel, icon, {x, height / 2});
      x += step;
    }
  }
  void addIcon(Node& panel, const Ref<Node>& icon, Vec2 place) {
    icon->setPosition(place);
    icon->setVisible(false);
    icons_.push_back(icon);
    panel.addChild(icon);
  }

  std::vector<Ref<Node>> panels_, icons_;
};

}  // namespace

void SweepAlert::ctor(std::vector<SweepCell> cells) {
  MMDialog::ctor(kBox);
  setName("SweepAlert");
  childByName("btn_dialog_close")->setVisible(false);
  // Without results a single cell without title carries the stamp alone.
  if (cells.empty()) cells.push_back({.finished = true});
  size_t rewards = 1;
  for (auto& cell : cells) rewards = std::max(rewards, cell.rewards.size());
  // Three rewards in the fullest cell give 193 + 2 * 130 = 453, and 485 if any cell has amounts.
  float height = kCell + kMoreRewards * float(rewards - 1) + (std::ranges::any_of(cells, hasAmounts) ? kAmounts : 0);
  list_ = createListView((kBox.width - kWidth) / 2, (kBox.height - kHeight) / 2, kWidth, kHeight);
  list_->setCellSize({kWidth, height});
  // Set before reloadByData, so that the end of loading finds its handler.
  list_->onLoadComplete([this] {
    list_->setScrollEnabled(false);
    reveal(0);
  });
  addChild(list_);
  list_->reloadByData(std::move(cells), [height](const SweepCell& cell, int) { return make<Cell>(cell, height); });
}

void SweepAlert::reveal(int index) {
  Cell* cell = list_->cell<Cell>(index);
  if (!cell) return onListPlayEnd();
  // Cells below the window come up into it.
  float room = list_->inner().height() - kHeight, below = float(index + 1) * list_->getCellSize().height + 10 - kHeight;
  if (below > 0 && room > 0) list_->scrollToPercent(std::min(below / room, 1.f) * 100, kScroll, false);
  // The Ref keeps the cell alive through the delay, which lasts as long as the scroll when there
  // is one.
  performWithDelay([this, cell = Ref<Cell>(cell), index] { cell->reveal([this, index] { reveal(index + 1); }); },
                   below > 0 ? kScroll : 0.1f);
}

void SweepAlert::onListPlayEnd() {
  canClose_ = true;
  list_->setScrollEnabled(true);
  childByName("btn_dialog_close")->setVisible(true);
}

void SweepAlert::close() {
  if (canClose_) MMDialog::close();
}

}  // namespace zaro
