#include "features/bag/bag_info_panel.h"

#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/item_sources.h"
#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/portrait.h"

namespace zaro {
namespace {

constexpr float kWidth = 606;
constexpr int kStone = 30;  // tag

// What can be made of it, the stages that drop it, and the heroes who wear it.
class BagInfoPanel : public MMDialog {
 public:
  void ctor(const ClientStock& stock) {
    constexpr float height = 520;
    MMDialog::ctor({kWidth, height}, stock.itemVo.text("name"));
    list_ = make<MMScrollPanel>(18.f, 24.f, kWidth - 36, height - 110);
    addChild(list_);

    std::vector<Ref<Node>> products, heroes;
    for (int item : g_dataManager->getBeComBineItemAry(stock.entry)) products.push_back(productCell(item));
    addGrid("bagInfoTitle1", products);

    auto paths = g_dataManager->getPathAry(stock.entry, stock.itemVo.integer("tag") == kStone ? stock.itemClass : 0);
    bool isSoul = stock.itemClass == kSoulStoneClass;
    if (!paths.empty() || isSoul) addTitle("bagInfoTitle2");
    if (paths.empty() && isSoul) list_->addScrollNode(createMMLabel(getTxt("c00026"), 26, {}, {.anchor = {0, 0}}), 10);
    for (size_t i = 0; i < paths.size(); ++i)
      list_->addScrollNode(createSourceRow(paths[i], int(i), list_->width(), DesType::BAG));

    for (auto& row : wearers(stock.entry)) heroes.push_back(heroCell(row));
    addGrid("bagInfoTitle3", heroes);
    if (products.empty() && paths.empty() && heroes.empty() && !isSoul)
      add_txt(26, getTxt("bagNoSource"), kWidth / 2, height / 2, this, {.color = C3_WHITE2});
  }

 private:
  static Ref<Node> productCell(int item) {
    auto cell = make<MMNode>();
    cell->setContentSize({130, 150});
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item});
    icon->setPosition((130 - MMDropItem::kSize) / 2, 36);
    cell->addChild(icon);
    Row row = g_dataManager->getItemData(item);
    add_txt(20, row.text("name"), 65, 18, cell.get(), {.color = getQualityColor(row.integer("quality")), .maxWidth = 124});
    return cell;
  }

  static std::vector<Row> wearers(int item) {
    std::vector<Row> rows;
    for (std::string slot : {"item0", "item1", "item2", "item3", "item4", "item5"})
      for (auto& row : g_dataManager->getTableData("hero_quality", item, slot)) {
        bool known = std::any_of(rows.begin(), rows.end(), [&](auto& one) { return one.text("prototype") == row.text("prototype"); });
        if (!known) rows.push_back(row);
      }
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
    add_txt(20, getHeroName(int(row.integer("hero")), quality), 70, 24, cell.get(), {.color = getQualityColor(quality / 10), .maxWidth = 134});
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
    constexpr size_t columns = 4;
    if (cells.empty()) return;
    addTitle(title);
    for (size_t from = 0; from < cells.size(); from += columns) {
      size_t count = std::min(columns, cells.size() - from);
      auto row = make<MMNode>();
      row->setContentSize({list_->width(), cells[from]->height()});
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

// A stone that a feature gives, in its shop or in itself.
class BagStonesInfoPanel : public MMDialog {
 public:
  void ctor(const ClientStock& stock, int function, std::optional<int> shop) {
    constexpr float height = 380;
    MMDialog::ctor({kWidth, height}, stock.itemVo.text("name"));
    Row feature = g_dataManager->getRow("functions", function, "entry");
    if (!feature) {
      add_txt(28, getTxt(stock.itemClass == kSoulStoneClass ? "d00120" : "d00121"), kWidth / 2, height / 2 - 20, this, {.color = C3_WHITE2});
      return;
    }
    add_txt(26, getTxt("d00122", feature.text("name")), kWidth / 2, height - 116, this, {.maxWidth = kWidth - 60});
    auto button = add_btn(g_load_assets + "img/icon/function/" + toText(int64_t(function)) + ".png", "btn_source", kWidth / 2, 170, this);
    button->setOnClickHandlerWithSound([function, shop] {
      if (shop) g_functionType->openPlayerShop(function, {.shopType = *shop});
      else g_functionType->openUIById(function);
    });
    add_txt(24, feature.text("name"), kWidth / 2, 92, this);
    if (g_roleData->player.level < feature.integer("unlock_level"))
      add_txt(24, getTxt("d00123", feature.text("unlock_level")), kWidth / 2, 52, this, {.color = C3_RED1});
  }
};

}  // namespace

// `arg1` of a stone says where it comes from: "0,-1" the campaign; a feature, and the store type of its shop.
void openItemInfo(const ClientStock& stock, Node& screen) {
  auto fields = split(stock.itemVo.text("arg1"), ",");
  int64_t function = toInt(fields[0]), shop = fields.size() > 1 ? toInt(fields[1]) : 0;
  if (stock.itemVo.integer("tag") != kStone || (function == 0 && shop == -1)) return make<BagInfoPanel>(stock)->show(screen);
  std::optional<int> store;
  if (fields.size() > 1) store = int(shop);
  make<BagStonesInfoPanel>(stock, function > 0 && shop >= 0 ? int(function) : 0, store)->show(screen);
}

}  // namespace zaro
