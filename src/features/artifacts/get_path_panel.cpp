/*
 * Builds a dialog with one row for each way to get an item: sweeping a tower chapter, the shop
 * and, for an artifact with a combine recipe, its pieces in the bag. findWays() gathers a Way
 * record for each, and showWays() lays them out from the top. A Way whose closed text isn't empty
 * shows that text in place of the go button. When items change, onItems() runs both steps again,
 * so a way can open while the dialog is up.
 */
#include "features/artifacts/get_path_panel.h"

#include <algorithm>

#include "features/artifacts/artifact_bag.h"
#include "features/artifacts/artifact_data_help.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kRow = 140, kWidth = 640;

void ArtifactGetPathPanel::ctor(int entry, std::function<void(int)> toBag) {
  entry_ = entry;
  toBag_ = std::move(toBag);
  auto ways = findWays();
  // The height is set once: 390 for two ways, 530 for three. Later redraws still fit, because the
  // number of ways depends only on entry_ and the tables, not on what the bag holds.
  MMDialog::ctor({kWidth, 110 + kRow * float(ways.size())}, getTxt("f00301"));
  showWays(ways);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &ArtifactGetPathPanel::onItems);
}

// Who comes back from one of the ways may have enough pieces now.
void ArtifactGetPathPanel::onItems(const ItemChange&) { showWays(findWays()); }

std::vector<ArtifactGetPathPanel::Way> ArtifactGetPathPanel::findWays() {
  std::vector<Way> ways{drop(), store()};
  if (ArtifactInfo(entry_).itemVo.integer("class") == ItemClass::Artifact && g_dataManager->getCombineItemData(entry_))
    ways.push_back(bag());
  return ways;
}

void ArtifactGetPathPanel::showWays(const std::vector<Way>& ways) {
  // All rows hang on this one node, so removing it clears the old ones before a redraw.
  if (ways_) ways_->removeFromParent();
  ways_ = make<MMNode>();
  addChild(ways_);
  // The middle of the first row. In a dialog 390 high with two ways the rows stand at 230 and 90,
  // which leaves 20 below the last.
  float y = height() - 90 - kRow / 2;
  for (auto& way : ways) {
    addWay(way, y);
    y -= kRow;
  }
}

void ArtifactGetPathPanel::addWay(const Way& way, float y) {
  auto ground = createScale9Sprite(g_load_ui + "roleUISkillBigBg1.png", {20, 20, 20, 20}, {kWidth - 60, kRow - 10});
  ground->setPosition(kWidth / 2, y);
  ways_->addChild(ground);
  auto icon = add_img(g_load_ui + way.icon, "", 92, y, ways_.get());
  icon->setScale(0.95f);
  add_txt(26, way.title, 160, y + 22, ways_.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW, .maxWidth = 256});
  add_txt(21, way.desc, 160, y - 20, ways_.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 256});
  if (!way.closed.empty()) {
    add_txt(20, way.closed, kWidth - 124, y, ways_.get(),
            {.dimensions = {170, 0}, .hAlign = HAlign::Center, .color = C3_RED1});
    return;
  }
  auto go = add_btn(g_load_ui + "btn/btn_blue.png", "btn_go", kWidth - 132, y, ways_.get(), getTxt("f00289"));
  go->setOnClickHandlerWithSound(way.go);  // this dialog stays open: who comes back can try another way
}

ArtifactGetPathPanel::Way ArtifactGetPathPanel::drop() const {
  ArtifactInfo item(entry_);
  Way way{"artifact/challengeIcon.png", "", "", "", {}};
  Row chapter;
  auto canSweep = [](const Row& row) { return g_roleData->player.isCanSweepNpcTower(row.integer("entry")).allowed; };
  if (item.artifactVo) {
    chapter = g_dataManager->getRow("chapter_info", item.artifactVo.integer("drop_chapter"), "entry");
    way.desc = getTxt("f00288");
    // Without a row for drop_chapter there is nothing to sweep. Filling closed also keeps addWay()
    // from making a button for way.go, which would have no chapter to open.
    if (!chapter) {
      way.desc = "";
      way.closed = getTxt("f00291");
    } else if (!canSweep(chapter)) {
      way.closed = getTxt("f00290");
    }
  } else {
    // The furthest that can be swept.
    auto chapters = g_dataManager->getTableData("chapter_info", kTowerChapters, "type");
    // The highest idx comes first, so the first chapter that passes canSweep is the furthest: of 1
    // to 5 with 1 to 3 open, it finds 3. If none passes, back() is the one with the lowest idx.
    std::sort(chapters.begin(), chapters.end(), [](auto& a, auto& b) { return a.integer("idx") > b.integer("idx"); });
    auto open = std::find_if(chapters.begin(), chapters.end(), canSweep);
    if (open != chapters.end()) chapter = *open;
    else if (!chapters.empty()) chapter = chapters.back();
    way.desc = getTxt("f00293");
    if (open == chapters.end()) way.closed = getTxt("f00292");
  }
  way.title = chapter.text("name");
  // When no chapter can be swept yet, the name of the first tower stage, if there is one, replaces
  // the chapter's name.
  if (auto* first = g_levelManager->getLevelData(0, kTowerChapters).stage;
      !item.artifactVo && !way.closed.empty() && first)
    way.title = first->info.text("name");
  way.go = [entry = int(chapter.integer("entry"))] {
    g_systemEventManager->openUI(UI_NPC_TOWER_SWEEP_DETAIL, TowerSweepOpen{.chapter = entry});
  };
  return way;
}

ArtifactGetPathPanel::Way ArtifactGetPathPanel::store() {
  return {"artifact/storeIcon.png", getTxt("f00294"), getTxt("f00295"), "", [] { openArtifactShop(); }};
}

ArtifactGetPathPanel::Way ArtifactGetPathPanel::bag() {
  Row recipe = g_dataManager->getCombineItemData(entry_);
  int piece = int(recipe.integer("item0"));
  // Only the first ingredient of the recipe counts. With amount0 at 30, 29 pieces leave the way
  // closed and 30 open it.
  bool enough = g_roleData->getItemNum(piece) >= recipe.integer("amount0");
  auto go = [this, piece] {
    if (!toBag_) return openArtifactBag({.piece = piece});
    close();
    toBag_(piece);
  };
  return {"artifact/artifactIcon.png", getTxt("f00297"), getTxt("f00298"), enough ? "" : getTxt("f00300"), go};
}

}  // namespace zaro
