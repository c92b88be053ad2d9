/*
 * Draws one campaign stage as a list row and works out what bars the player from it. The row is
 * built once with picture, name and an optional chapter, while `say` swaps the notes at its foot
 * as often as needed. `stageBar` is independent of the row, and its texts can be passed to `say`
 * by whoever fills the list.
 */
#include "shell/stage_row.h"

#include <algorithm>

#include "base/text.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr float kTexts = 126;  // where they begin, right of the picture

Ref<Sprite> createStageBuilding(const Row& stage, bool snow) {
  // The first entry of `fight_bg` names both folder and file. With "a|b" and idx 3 the picture is
  // map/a/a_s3.png, and for an elite stage map/a/a_m3.png.
  std::string set = split(stage.text("fight_bg"), "|")[0];
  bool elite = stage.integer("catalog") == StageBuilding::Elite;  // these share one
  std::string own = elite ? "_m3" : "_s" + stage.text("idx");
  auto building = createSprite(g_load_assets + "map/" + set + "/" + set + own + ".png");
  if (snow) {
    auto cap = createSprite(g_load_ui + "ChristmasImg/snow_formap/" + set + own + ".png", building->width() / 2,
                            building->height() / 2);
    cap->setName("snow");
    building->addChild(cap);
  }
  if (int lord = int(stage.integer("hero_icon"))) {
    auto head = make<MMHeroItem>(HeroFace::npc(lord));
    head->setStarVisible(false);
    head->setScale(0.5f);
    head->setPosition(building->width() / 2, 80);
    building->addChild(head);
  }
  return building;
}

// An empty result means nothing bars the stage. The level is tested before the progress, so with
// `byLevel` a player of level 18 hears about level 20 even if earlier stages are unfinished too.
std::optional<StageBar> stageBar(const Row& stage, bool byLevel) {
  int64_t level = stage.integer("unlock_level");
  if (byLevel && g_roleData->player.level < level) return StageBar{getTxt("x03044", level), getTxt("x03044", level)};
  switch (g_levelManager->getLevelStatus(int(stage.integer("entry")))) {
    case LevelStatus::Missing: return StageBar{getTxt("d00186"), getTxt("d00186")};
    case LevelStatus::Ahead:
      return byLevel ? StageBar{getTxt("x03057"), getTxt("x03057")} : StageBar{getTxt("d00193"), getTxt("d00187")};
    case LevelStatus::WaitsForCommon: return StageBar{getTxt("d00193"), getTxt("x03058")};
    default: return {};
  }
}

void StageRow::ctor(const Row& stage, float width, const std::string& name, std::function<void()> click,
                    const std::string& chapter) {
  setContentSize({width, kHeight});
  auto ground = createButton(g_load_ui + "sweep_cell_bg.png", "", {width / 2, kHeight / 2}, name);
  ground->setMargins({30, 30, 30, 30});
  ground->setContentSize({width, kHeight - 7});
  ground->setPressScale(1.02f);
  // This has to come before the move below, which leaves `click` unusable for the test.
  ground->setEnabled(bool(click), false);
  ground->setOnClickHandlerWithSound(std::move(click));
  addChild(ground);
  auto building = createStageBuilding(stage);
  building->setPosition(66, kHeight / 2);
  // Fits the picture into 104 by 92 and keeps its proportions: 208 by 115 gives min(0.5, 0.8), so
  // 0.5. A picture without a width is not scaled, as that would divide by zero.
  if (building->width() > 0) building->setScale(std::min(104 / building->width(), 92 / building->height()));
  addChild(building);
  float room = width - kTexts - 20;
  // The name moves up by 10 when a chapter needs the line below it.
  addChild(createMMLabel(stage.text("name"), 25, {kTexts, chapter.empty() ? 74.f : 84.f},
                         {.anchor = {0, 0.5f}, .maxWidth = room}));
  if (!chapter.empty())
    addChild(createMMLabel(chapter, 20, {kTexts, 56}, {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = room}));
}

// Both notes hang on one node, so removing that node clears them together. The count is aligned to
// the right edge and relies on the width set in `ctor`.
void StageRow::say(const Note& state, const Note& count) {
  if (notes_) notes_->removeFromParent();
  notes_ = make<MMNode>();
  addChild(notes_);
  notes_->addChild(createMMLabel(state.text, 22, {kTexts, 30}, {.anchor = {0, 0.5f}, .color = state.color}));
  notes_->addChild(createMMLabel(count.text, 24, {width() - 22, 30}, {.anchor = {1, 0.5f}, .color = count.color}));
}

}  // namespace zaro
