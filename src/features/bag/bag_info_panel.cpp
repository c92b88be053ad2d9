/*
 * Shows for one item what it can be combined into, where it comes from and which heroes wear it,
 * in a scrolling dialog. ctor() fills the list from top to bottom in that order; a section without
 * content leaves out its title too, and if all three are empty one line of text stands in the
 * middle. openItemInfo() is the way in from outside: it sends stones to another panel and makes
 * this dialog for the rest.
 */
#include "features/bag/bag_info_panel.h"

#include <algorithm>

#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/item_sources.h"
#include "shell/soul_sources.h"
#include "tables/row_kinds.h"
#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/portrait.h"

namespace zaro {
namespace {

constexpr float kWidth = 606;

// What can be made of it, the stages that drop it, and the heroes who wear it.
class BagInfoPanel : public MMDialog {
 public:
  void ctor(const ClientStock& stock) {
    constexpr float height = 520;
    MMDialog::ctor({kWidth, height}, stock.itemVo.text("name"));
    // The list is 570 wide and 410 high; what remains of the height is for the title and the
    // edges.
    list_ = make<MMScrollPanel>(18.f, 24.f, kWidth - 36, height - 110);
    addChild(list_);

    std::vector<Ref<Node>> products, heroes;
    for (int item : g_dataManager->getBeComBineItemAry(stock.entry)) products.push_back(productCell(item));
    addGrid("bagInfoTitle1", products);

    auto paths = g_dataManager->getPathAry(stock.entry);
    // The sources are full rows and not cells, so they don't go through addGrid() and need their
    // own check before the title.
    if (!paths.empty()) addTitle("bagInfoTitle2");
    for (size_t i = 0; i < paths.size(); ++i)
      list_->addScrollNode(createSourceRow(paths[i], int(i), list_->width(), DesType::BAG));

    for (auto& row : wearers(stock.entry)) heroes.push_back(heroCell(row));
    addGrid("bagInfoTitle3", heroes);
    if (products.empty() && paths.empty() && heroes.empty())
      add_txt(26, getTxt("bagNoSource"), kWidth / 2, height / 2, this, {.color = C3_WHITE2});
  }

 private:
  static Ref<Node> productCell(int item) {
    auto cell = make<MMNode>();
    cell->setContentSize({130, 150});
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item});
    // Centred across the cell and raised by 36, which leaves room for the name below.
    icon->setPosition((130 - MMDropItem::kSize) / 2, 36);
    cell->addChild(icon);
    Row row = g_dataManager->getItemData(item);
    add_txt(20, row.text("name"), 65, 18, cell.get(),
            {.color = getQualityColor(row.integer("quality")), .maxWidth = 124});
    return cell;
  }

  static std::vector<Row> wearers(int item) {
    std::vector<Row> rows;
    // The table is searched by one slot column at a time, so a hero who wears the item in two
    // slots, or has several matching rows with the same prototype, would turn up more than once.
    // The check by prototype keeps the first row found.
    for (std::string slot : {"item0", "item1", "item2", "item3", "item4", "item5"}) {
      for (auto& row : g_dataManager->getTableData("hero_quality", item, slot)) {
        bool known = std::any_of(rows.begin(), rows.end(),
                                 [&](auto& one) { return one.text("prototype") == row.text("prototype"); });
        if (!known) rows.push_back(row);
      }
    }
    // Lower quality first, then by hero: quality 2 with hero 7 comes before quality 3 with hero 1,
    // and that before quality 3 with hero 4.
    std::sort(rows.begin(), rows.end(), [](auto& a, auto& b) {
      return std::pair(a.integer("quality"), a.integer("hero")) < std::pair(b.integer("quality"), b.integer("hero"));
    });
    return rows;
  }

  static Ref<Node> heroCell(const Row& row) {
    auto cell = make<MMNode>();
    cell->setContentSize({140, 156});
    auto head = make<MMHeroItem>(HeroFace::npc(int(row.integer("prototype"))));
    head->setStarVisible(false);
    head->setScale(0.78f);
    head->setPosition(70, 96);
    cell->addChild(head);
    int quality = int(row.integer("quality"));
    // A row stands for a hero at one quality, so both the name and its colour are taken for that
    // quality.
    add_txt(20, getHeroName(int(row.integer("hero")), quality), 70, 24, cell.get(),
            {.color = getHeroColor(quality), .maxWidth = 134});
    return cell;
  }

  void addTitle(const char* picture) {
    auto line = make<MMNode>();
    line->setContentSize({list_->width(), 56});
    add_img(g_load_ui + picture + std::string(".png"), "", list_->width() / 2, 28, line.get());
    list_->addScrollNode(line);
  }

  // Four to a row, each row in the middle.
  void addGrid(const char* title, const std::vector<Ref<Node>>& cells) {
    // Four hero cells of 140 take 560 of the list's 570, so a wider cell or a fifth column
    // wouldn't fit.
    constexpr size_t columns = 4;
    if (cells.empty()) return;
    addTitle(title);
    for (size_t from = 0; from < cells.size(); from += columns) {
      // The last row takes what is left: six cells make one row of four and one of two.
      size_t count = std::min(columns, cells.size() - from);
      auto row = make<MMNode>();
      row->setContentSize({list_->width(), cells[from]->height()});
      // Height and width are read from the first cell of the row, so the cells of one grid must be
      // of equal size. Two hero cells in 570 start at 145 and 285.
      float x = (list_->width() - cells[from]->width() * float(count)) / 2;
      for (size_t i = 0; i < count; ++i) {
        cells[from + i]->setX(x + cells[from]->width() * float(i));
        row->addChild(cells[from + i]);
      }
      list_->addScrollNode(row);
    }
  }

  Ref<MMScrollPanel> list_;
};

}  // namespace

void openItemInfo(const ClientStock& stock, Node& screen) {
  if (stock.itemVo.integer("tag") == ItemTag::Stone) RoleEquipGetSoulPanel::open(screen, stock.entry, DesType::BAG);
  else make<BagInfoPanel>(stock)->show(screen);
}

}  // namespace zaro
