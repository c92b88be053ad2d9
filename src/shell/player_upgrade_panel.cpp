/*
 * Builds a panel from a level-up record and takes it away again. The names of the newly opened
 * functions are collected and measured as labels first, because they decide the panel's height.
 * Only then are the rows filled from the top down, each one moving a shared row counter on.
 * Closing animates the panel out, and the event goes out when the node leaves the scene.
 */
#include "shell/player_upgrade_panel.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/action.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "shell/guide/guide.h"
#include "tables/new_levels.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"

namespace zaro {

constexpr float kRowHeight = 52, kHead = 92, kFoot = 96;
constexpr size_t kLines = 4;          // more features stand together below their heading
constexpr size_t kMostFeatures = 10;  // a jump over many levels opens more than anybody reads

// A started row counts as a whole one: a label 60 high takes ceil(60 / 52) = 2 rows.
static size_t rowsOf(const Label& names) { return size_t(std::ceil(names.height() / kRowHeight)); }

Ref<MMPlayerUpgradePanel> MMPlayerUpgradePanel::show(const proto::LevelUpNtf& record) {
  auto panel = make<MMPlayerUpgradePanel>(record);
  g_LayerManager->msgLayer->addChild(panel, nullptr, LayerDepth::Panel);
  return panel;
}

void MMPlayerUpgradePanel::ctor(const proto::LevelUpNtf& record) {
  setName("MMPlayerUpgradePanel");
  onBackKey(this, [this] {
    close();
    return true;
  });
  addChild(make<OpenBoxNode>());
  addChild(make<GameMaskPanel>(), -1);
  panel_ = make<MMNode>();
  addChild(panel_);
  std::vector<std::string> features, forRent;
  for (auto& row : g_dataManager->getWholeTable("functions")) {
    if (!opensBetween(row, record.oldlevel(), record.newlevel())) continue;
    // Set for each function that opens, even if its name is left out below as a duplicate or past
    // the limit.
    g_guide->setNewFunGuideId(int(row.integer("new_player_guide_id")));
    auto& names = row.integer("rent") == 1 ? forRent : features;
    if (names.size() < kMostFeatures && std::ranges::find(names, row.text("name")) == names.end())
      names.push_back(row.text("name"));
  }
  // Five names or more become a single wrapping label, and features then counts 1, as the choice
  // of heading below needs.
  if (features.size() > kLines) features = {join(features, "、")};
  std::vector<Ref<MMLabel>> lines;
  // The three addChange rows. Together with the label rows this must equal the number of nextRow
  // calls, or the rows won't fit the background. Without features the height is 92 + 3 * 52 + 96 =
  // 344.
  size_t rows = 3;
  for (auto* names : {&features, &forRent}) {
    for (auto& name : *names) {
      lines.push_back(createMMLabel(name, 30, {}, {.dimensions = {310, 0}, .anchor = {0, 0.5f}, .color = C3_YELLOW}));
      rows += rowsOf(*lines.back());
    }
  }
  float height = kHead + kRowHeight * float(rows) + kFoot;
  top_ = height / 2;
  panel_->addChild(createScale9Sprite(g_load_ui + "group_info_alertBg_1.png", {60, 60, 60, 60}, {694, height}));
  add_img(g_load_ui + "player_upgrade_img2.png", "", 0, top_ - 5, panel_.get());
  addChange("d00273", record.oldlevel(), record.newlevel());
  addChange("c00155", record.oldenergy(), record.newenergy());
  addChange("c00156", record.oldmaxenergy(), record.newmaxenergy());
  for (size_t i = 0; i < lines.size(); ++i) addFeature(i < features.size() ? "c00157" : "c00158", *lines[i]);
  add_btn(g_load_ui + "btn_green.png", "btn_ok", 0, 54 - top_, panel_.get(), getTxt("c00031"), 30)
      ->setOnClickHandlerWithSound([this] { close(); });
  add_btn(g_load_ui + "btn/closeBtn.png", "btn_close", 330, top_ - 20, panel_.get())
      ->setOnClickHandlerWithSound([this] { close(); }, "GameWinCloseClick");

  g_mediaManager->playEffect("kf_medal_level_up");
  Vec2 center = g_gameManager->screenCenter();
  panel_->setPosition(center + Vec2{0, 200});
  panel_->setOpacity(0);
  panel_->runAction(act::spawn({act::fadeIn(0.3f), act::ease(Ease::BackOut, act::moveTo(0.5f, center))}));
}

// Gives the middle of the next free row: at a height of 344 top_ is 172, so the first lies at 172
// - 92 - 26 = 54 and the second at 2. Every second row gets an image of its own.
Vec2 MMPlayerUpgradePanel::nextRow() {
  Vec2 row{0, top_ - kHead - kRowHeight * (float(rows_) + 0.5f)};
  if (rows_++ % 2) add_img(g_load_ui + "player_upgrade_img3.png", "", row.x, row.y, panel_.get());
  return row;
}

void MMPlayerUpgradePanel::addChange(const char* titleKey, int before, int now) {
  float y = nextRow().y;
  LabelStyle style{.anchor = {0, 0.5f}};
  add_txt(32, getTxt(titleKey), -220, y, panel_.get(), style);
  style.color = C3_ORANGE;
  add_txt(32, toText(before), -5, y, panel_.get(), style);
  add_img(g_load_ui + "player_upgrade_img1.png", "", 110, y, panel_.get());
  style.color = C3_GREEN;
  add_txt(32, toText(now), 170, y, panel_.get(), style);
}

// Takes as many rows as the label is high, with the heading beside the first and the label centred
// over them all: rows at -50 and -102 put it at -76.
void MMPlayerUpgradePanel::addFeature(const char* titleKey, Label& names) {
  float first = nextRow().y, last = first;
  for (size_t row = 1; row < rowsOf(names); ++row) last = nextRow().y;
  add_txt(32, getTxt(titleKey), -220, first, panel_.get(), {.anchor = {0, 0.5f}});
  names.setPosition(-5, (first + last) / 2);
  panel_->addChild(&names);
}

void MMPlayerUpgradePanel::onExit() {
  dispatchEvent(Player_Upgrade_Event);
  MMNode::onExit();
}

void MMPlayerUpgradePanel::close() {
  // A second call during the fade would otherwise start the way out again.
  if (std::exchange(closing_, true)) return;
  panel_->stopAllActions();
  panel_->runAction(act::spawn({act::fadeOut(0.3f), act::ease(Ease::BackIn, act::moveBy(0.3f, {0, 200}))}));
  // Runs on the whole node and waits as long as panel_ fades, so that the mask stays until then.
  runAction(act::sequence({act::delay(0.3f), act::removeSelf()}));
}

}  // namespace zaro
