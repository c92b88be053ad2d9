#include "shell/player_upgrade_panel.h"

#include "engine/action.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "shell/guide/guide.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr float kRowHeight = 52, kHead = 92, kFoot = 96;
constexpr size_t kInOneColumn = 4;    // more features stand in two
constexpr size_t kMostFeatures = 10;  // a jump over many levels opens more than anybody reads

void MMPlayerUpgradePanel::show(const proto::LevelUpNtf& record) {
  g_LayerManager->msgLayer->addChild(make<MMPlayerUpgradePanel>(record), 100);
}

void MMPlayerUpgradePanel::ctor(const proto::LevelUpNtf& record) {
  setName("MMPlayerUpgradePanel");
  addChild(make<GameMaskPanel>(), -1);
  panel_ = make<MMNode>();
  addChild(panel_);
  RowList features;
  for (auto& row : g_dataManager->getWholeTable("functions")) {
    int64_t level = row.integer("unlock_level");
    if (level <= record.oldlevel() || level > record.newlevel()) continue;
    g_guide->setNewFunGuideId(int(row.integer("new_player_guide_id")));
    if (features.size() < kMostFeatures) features.push_back(row);
  }
  size_t columns = features.size() > kInOneColumn ? 2 : 1, rows = 3 + (features.size() + columns - 1) / columns;
  float height = kHead + kRowHeight * float(rows) + kFoot;
  top_ = height / 2;
  panel_->addChild(createScale9Sprite(g_load_ui + "group_info_alertBg_1.png", {60, 60, 60, 60}, {694, height}));
  add_img(g_load_ui + "player_upgrade_img2.png", "", 0, top_ - 5, panel_.get());
  addChange("d00273", record.oldlevel(), record.newlevel());
  addChange("c00155", record.oldenergy(), record.newenergy());
  addChange("c00156", record.oldmaxenergy(), record.newmaxenergy());
  float y = 0;
  for (size_t i = 0; i < features.size(); ++i) {
    if (i % columns == 0) y = nextRow().y;
    if (columns == 1) addFeature(features[i], {-220, y}, 32, 215);
    else addFeature(features[i], {i % 2 ? 18.f : -296.f, y}, 24, 152);
  }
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
  add_txt(32, toText(int64_t(before)), -5, y, panel_.get(), style);
  add_img(g_load_ui + "player_upgrade_img1.png", "", 110, y, panel_.get());
  style.color = C3_GREEN;
  add_txt(32, toText(int64_t(now)), 170, y, panel_.get(), style);
}

void MMPlayerUpgradePanel::addFeature(const Row& feature, Vec2 at, float size, float toName) {
  add_txt(size, getTxt(feature.integer("rent") == 1 ? "c00158" : "c00157"), at.x, at.y, panel_.get(),
          {.anchor = {0, 0.5f}});
  add_txt(size, feature.text("name"), at.x + toName, at.y, panel_.get(),
          {.anchor = {0, 0.5f}, .color = C3_YELLOW, .maxWidth = 6.5f * size});
}

void MMPlayerUpgradePanel::onEnter() { dispatchEvent(Alert_Box_Show); }

void MMPlayerUpgradePanel::onExit() {
  dispatchEvent(Alert_Box_Close);
  dispatchEvent(Player_Upgrade_Event);
  MMNode::onExit();
}

void MMPlayerUpgradePanel::close() {
  if (panel_->hasActions()) return;
  panel_->runAction(act::spawn({act::fadeOut(0.3f), act::ease(Ease::BackIn, act::moveBy(0.3f, {0, 200}))}));
  runAction(act::sequence({act::delay(0.3f), act::removeSelf()}));
}

}  // namespace zaro
