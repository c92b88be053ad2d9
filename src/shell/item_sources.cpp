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
    auto click = path.chapterVo ? std::function<void()>([this] { open(); }) : nullptr;
    StageRow::ctor(stage_, width, "ENTER_CHARATER_EVENT" + toText(int64_t(index + 1)), click,
                   path.chapterVo.text("name"));
    if (!click) return;
    refresh();
    addEventListener(STAGES_TOLD, this, &SourceRow::refresh);
    addEventListener(SUVO_GET_COPY_LINE_LEFT_NUM_EVENT, this, &SourceRow::refresh);
  }

 private:
  void refresh() {
    if (auto bar = stageBar(stage_, true)) return say({bar->note, C3_RED1});
    Note attempts;
    if (int64_t most = stage_.integer("maxcount")) {
      int left = g_levelManager->getLeftTimes(int(stage_.integer("entry")));
      attempts = {toText(int64_t(left)) + "/" + toText(most), left > 0 ? C3_WHITE : C3_RED1};
    }
    say({getTxt("d00191"), C3_GREEN_2}, attempts);
  }

  void open() {
    if (auto bar = stageBar(stage_, from_ != DesType::EQUIP)) {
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

void ItemSourceList::showItem(int item) {
  int kind = int(g_dataManager->getItemData(item).integer("class"));
  auto paths = g_dataManager->getPathAry(item, kind);
  none_->setText(!paths.empty() ? "" : getTxt(kind == ItemClass::SoulStone ? "d00189" : "d00190"));
  rows_->reloadByData(paths, [width = width()](const DataManager::ItemPath& path, int index) {
    return make<SourceRow>(path, index, width);
  });
}

}  // namespace zaro
