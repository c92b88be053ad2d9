/*
 * Shows the stages that drop an item as rows that lead to the stage's detail. showItem() gets the
 * paths from the data manager and the list makes its rows from them; createSourceRow() gives the
 * same row to other lists. A row asks bar() what keeps the stage closed, once to word its note and
 * again when it is tapped. The DesType handed down chooses the words and goes along to the detail.
 */
#include "shell/item_sources.h"

#include "model/level_manager.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/open/level_open.h"
#include "shell/stage_row.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

class SourceRow : public StageRow {
 public:
  void ctor(const DataManager::ItemPath& path, int index, float width, DesType from = DesType::EQUIP) {
    stage_ = path.stageVo;
    from_ = from;
    // A path without a chapter gives a plain row: no tap, no note, and no listening for changes.
    auto click = path.chapterVo ? std::function<void()>([this] { open(); }) : nullptr;
    StageRow::ctor(stage_, width, "ENTER_CHARATER_EVENT" + toText(index + 1), click, path.chapterVo.text("name"));
    if (!click) return;
    refresh();
    addEventListener(STAGES_TOLD, this, &SourceRow::refresh);
    addEventListener(SUVO_GET_COPY_LINE_LEFT_NUM_EVENT, this, &SourceRow::refresh);
  }

 private:
  // The bag has words of its own for what isn't open.
  std::optional<StageBar> bar(bool byLevel) const {
    auto bar = stageBar(stage_, byLevel);
    // The bag's words replace the common ones only when the stage is closed and the player's level
    // is high enough; below that level the common bar stands.
    if (!bar || from_ != DesType::BAG || g_roleData->player.level < stage_.integer("unlock_level")) return bar;
    // Missing and Ahead bring a reason of their own, while the other states keep the one that
    // stageBar() gave.
    switch (g_levelManager->getLevelStatus(int(stage_.integer("entry")))) {
      case LevelStatus::Missing: return StageBar{getTxt("d00294"), getTxt("c00028")};
      case LevelStatus::Ahead: return StageBar{getTxt("d00295"), getTxt("c00029")};
      default: return StageBar{getTxt("d00295"), bar->reason};
    }
  }

  void refresh() {
    if (auto bar = this->bar(true)) return say({bar->note, C3_RED1});
    Note attempts;
    // A stage with a maxcount of zero shows no count. With 3 of 5 left the row says "3/5" in
    // white, and "0/5" turns red.
    if (int64_t most = stage_.integer("maxcount")) {
      int left = g_levelManager->getLeftTimes(int(stage_.integer("entry")));
      attempts = {toText(left) + "/" + toText(most), left > 0 ? C3_WHITE : C3_RED1};
    }
    say({getTxt(from_ == DesType::BAG ? "d00296" : "d00191"), C3_GREEN_2}, attempts);
  }

  void open() {
    // Asked again at the tap, and not quite as in refresh(): for EQUIP byLevel is false here but
    // true there, so such a row's note and its tap can differ.
    if (auto bar = this->bar(from_ != DesType::EQUIP)) {
      g_alertManager->popupMsg(bar->reason, C3_YELLOW);
      return;
    }
    g_systemEventManager->openUI(UI_LEVEL_DES,
                                 LevelDesOpen{.dstLevel = int(stage_.integer("entry")), .desType = from_});
  }

  Row stage_;
  DesType from_ = DesType::EQUIP;
};

}  // namespace

Ref<Node> createSourceRow(const DataManager::ItemPath& path, int index, float width, DesType from) {
  return make<SourceRow>(path, index, width, from);
}

void ItemSourceList::ctor(Size size) {
  setContentSize(size);
  rows_ = createListView(0, 0, size.width, size.height);
  rows_->setCellSize({size.width, StageRow::kHeight});
  addChild(rows_);
  none_ = createMMLabel("", 24, {size.width / 2, size.height / 2}, {.color = C3_WHITE2, .maxWidth = size.width - 20});
  addChild(none_);
}

void ItemSourceList::showItem(int item, DesType from) {
  int kind = int(g_dataManager->getItemData(item).integer("class"));
  auto paths = g_dataManager->getPathAry(item, kind);
  // Empty as soon as there is a path. Otherwise soul stones have two texts, one for the bag and
  // one for elsewhere, and the other kinds share one.
  none_->setText(!paths.empty() ? ""
                                : getTxt(kind != ItemClass::SoulStone ? "d00190"
                                         : from == DesType::BAG       ? "c00026"
                                                                      : "d00189"));
  // Width and from are captured by value, so the maker depends on nothing in this call if the list
  // makes rows later.
  rows_->reloadByData(paths, [width = width(), from](const DataManager::ItemPath& path, int index) {
    return make<SourceRow>(path, index, width, from);
  });
}

}  // namespace zaro
