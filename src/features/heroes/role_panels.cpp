/*
 * Builds the panels beside and below a hero's figure: name, level, experience and ability, then
 * the stars with their stones, then descriptions and attributes. A panel's ctor passes the
 * controller to the base first, because hero() reads through it, and then lays out the fixed
 * parts. The changing numbers are left to updatePanelData, which reads the hero and the bag anew,
 * so it has to run once before they show and again after a change. The panels alter no hero data:
 * a press on the star button goes on to the controller.
 */
#include "features/heroes/role_panels.h"

#include "engine/action.h"
#include "model/attr_manager.h"
#include "model/level_help.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/button_glow.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/";

Ref<MMLabel> createHeroName(int entry, int quality, float size, float maxWidth) {
  return createMMLabel(getHeroName(entry, quality), size, {}, {.color = getHeroColor(quality), .maxWidth = maxWidth});
}

// --- beside the figure

void RoleUIInfoPanel::ctor(RoleUICtr& ctr) {
  RoleLeftBasePanel::ctor(ctr);
  setContentSize(kSize);
  float middle = kSize.width / 2;
  add_img(kFolder + "RoleListCarrerBg" + hero().getNpcVo().text("vocation_id") + ".png", "", middle, 236, this)
      ->setScale(1.25f);
  name_ = createHeroName(hero().entry, hero().quality, 30, 180);
  name_->setPosition(middle + 20, 236);
  addChild(name_);
  add_img(g_load_ui + "arena_ability_word.png", "", 62, 172, this);
  ability_ = add_label_atlas("0", g_load_ui + "arena_ability_Num.png", 106, 172, 16, 30, '0', this);
  ability_->setAnchor(0, 0.5f);
  add_txt(24, getTxt("d00031"), 26, 118, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  level_ = add_txt(26, "", 102, 118, this, {.anchor = {0, 0.5f}});
  add_txt(24, getTxt("d00032"), 26, 74, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  xpText_ = add_txt(24, "", 102, 74, this, {.anchor = {0, 0.5f}});
  xp_ = make<MMProcessBar>(kFolder + "rolePanelExpBg.png", kFolder + "rolePanelExpFg.png");
  xp_->setPosition(middle, 38);
  addChild(xp_);
}

void RoleUIInfoPanel::updatePanelData() {
  name_->setText(getHeroName(hero().entry, hero().quality));
  name_->setColor(getHeroColor(hero().quality));
  level_->setText(toText(hero().level));
  int64_t needed = LevelHelp(UnitKind::Hero, hero().entry).getNeeded(hero().level);
  // A need of 0 means there is nothing left to gain, so the bar is shown full; the test also keeps
  // the division away from zero.
  xp_->setProgress2(needed ? float(hero().xp) / float(needed) : 1);
  xpText_->setText(levelProgress(hero().xp, needed));
  // The exchange stores the new ability and hands back the one shown last, so a refresh for
  // another reason ends here and doesn't restart the pulse. As shownAbility_ starts at 0, the
  // first call already pulses for a hero with any ability.
  if (std::exchange(shownAbility_, hero().ability) == hero().ability) return;
  ability_->setText(toText(hero().ability));
  // A change during a running pulse starts over from normal size instead of growing from wherever
  // the old one stood.
  ability_->stopAllActions();
  ability_->setScale(1);
  ability_->runAction(act::sequence({act::scaleTo(0.2f, 1.5f), act::scaleTo(0.05f, 1)}));
}

// --- stars

void RoleUpStarPanel::ctor(RoleUICtr& ctr, std::function<void()> showSources) {
  RoleLeftBasePanel::ctor(ctr);
  setContentSize(kSize);
  float y = kSize.height / 2;
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 25, 40, 25}, kSize, {0, 0});
  addChild(ground, -1);
  for (size_t i = 0; i < stars_.size(); ++i) {
    // The centres lie at 32, 67, 102, 137 and 172. The pictures stay empty until updatePanelData
    // picks lit or unlit ones.
    stars_[i] = createSprite("", 32 + 35 * float(i), y);
    addChild(stars_[i]);
  }
  if (hero().cannot) return;  // another player's hero: his stones aren't shown
  add_img(kFolder + "rolePanelGem1.png", "", 228, y, this);
  stones_ = make<MMProcessBar>(kFolder + "rolePanelExpBg.png", kFolder + "rolePanelExpFg.png");
  stones_->setPosition(346, y);
  stones_->setScaleX(0.7f);
  addChild(stones_);
  count_ = add_txt(22, "", 346, y, this);
  add_ = add_btn(g_load_ui + "btn/addBtn_red.png", "ROLE_UPSTAR_ADD_BTN", 472, y, this);
  add_->setScale(0.86f);
  add_->setOnClickHandlerWithSound(showSources);
  auto area = createTransparentButton(230, y, 430, kSize.height);
  area->setOnClickHandlerWithSound(showSources);
  // Depth -1 keeps this wide touch area beneath the add button and the other parts, which sit at
  // the default depth.
  addChild(area, -1);
  up_ = add_btn(g_load_ui + "btn/btn_green.png", "ROLE_UPSTAR_UP_BTN", 562, y, this, getTxt("z000010"), 30);
  up_->setScale(0.74f);
  up_->setOnClickHandlerWithSound([this] { press(); });
  glow_ = addGlow(*up_);
}

void RoleUpStarPanel::updatePanelData() {
  for (size_t i = 0; i < stars_.size(); ++i)
    stars_[i]->setPicture(kFolder + (int(i) < hero().star ? "rolePanelStarLight.png" : "rolePanelStarEmp.png"));
  // For a hero with `cannot` set the ctor stopped after the stars, so the widgets used below are
  // null.
  if (!up_) return;
  // The row of the star after the current one; it is empty when the hero has the highest star, and
  // then the cost becomes 0, the bar full and the button hidden.
  Row next = g_dataManager->getTableByConTwo("hero_growth", "hero", hero().entry, "star", hero().star + 1);
  owned_ = g_roleData->getItemNum(int(g_dataManager->getRow("hero_info", hero().entry, "entry").integer("item")));
  needed_ = next ? next.integer("star_up_cost") : 0;
  // With 5 of 20 stones the bar stands at 0.25; 30 of 20 would give 1.5 and is cut to 1. The lower
  // bound of 1 keeps a cost of 0 from dividing by zero.
  stones_->setProgress2(next ? std::min(1.f, float(owned_) / float(std::max<int64_t>(needed_, 1))) : 1);
  count_->setText(next ? toText(owned_) + "/" + toText(needed_) : getTxt("d00030"));
  add_->setVisible(hasButtons_);
  up_->setVisible(hasButtons_ && next);
  glow_->setVisible(owned_ >= needed_);
}

// The choice is kept in a field because updatePanelData sets the buttons' visibility on each run
// and would undo a direct change.
void RoleUpStarPanel::showBtn(bool shown) {
  hasButtons_ = shown;
  updatePanelData();
}

void RoleUpStarPanel::press() {
  // Compares the counts from the last update. Missing stones end in a message and no request is
  // sent; the price in gold is checked later by upStar.
  if (owned_ < needed_) g_alertManager->popupMsg(getTxt("d00029"), C3_YELLOW);
  else ctr_->upStar(*up_);
}

// --- attributes

void RoleAttrPanel::ctor(RoleUICtr& ctr) {
  RoleLeftBasePanel::ctor(ctr);
  auto words = make<MMScrollPanel>(334.f, 366.f, 300.f, 250.f);
  auto name = make<MMNode>();  // with the room around it
  name->setContentSize({300, 56});
  auto title = createHeroName(hero().entry, hero().quality, 30, 280);
  title->setPosition(150, 28);
  name->addChild(title);
  words->addScrollNode(name);
  Row npc = hero().getNpcVo();
  for (auto [column, color] :
       {std::pair{"description1", C3_WHITE}, {"description2", C3_SKY_BLUE_3}, {"description3", C3_ORANGE1}}) {
    // The table writes "0" for a description that doesn't exist.
    if (npc.text(column) != "0") {
      words->addScrollNode(
          createMMLabel(npc.text(column), 22, {0, 0}, {.dimensions = {290, 0}, .anchor = {0, 0}, .color = color}), 10);
    }
  }
  addChild(words);
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {636, 276}, {0, 0});
  addChild(ground);
}

void RoleAttrPanel::updatePanelData() {
  // The lines are built from scratch, as the number of attributes worth showing can differ from
  // one update to the next. One parent node holds them, so a single removal clears them all.
  if (lines_) lines_->removeFromParent();
  lines_ = make<MMNode>();
  addChild(lines_);
  struct Line {
    std::string name, value, more;
  };
  std::vector<Line> lines;
  for (std::string_view key : hero().unit.showAttrAry()) {
    double whole = hero().unit.get(key), base = hero().base_unit.get(key);
    // The second number is what comes on top of the base: a whole of 120 over a base of 100 gives
    // 100 and 20. An attribute is left out when both texts are empty; one that has just a bonus
    // shows "0" as its base.
    std::string value = g_attrManager->getAttrValue(key, base), more = g_attrManager->getAttrValue(key, whole - base);
    if (value.empty() && more.empty()) continue;
    lines.push_back({g_attrManager->getAttrName(key), value.empty() ? "0" : value, more.empty() ? "" : "+" + more});
  }
  // Two columns share 264 units of height, with an odd last line taking a row of its own. Fewer
  // than 6 rows are spaced like 6, so 9 lines give a step of 44, while 16 lines make 8 rows with a
  // step of 33.
  float step = 264 / float(std::max<size_t>((lines.size() + 1) / 2, 6));
  for (size_t i = 0; i < lines.size(); ++i) {
    // Even indices go left, odd ones right. With a step of 44, index 3 is in the right column,
    // second row, at 270 - 44 * 1.5 = 204.
    float x = i % 2 ? 334.f : 24.f, y = 270 - step * (float(i / 2) + 0.5f);
    add_txt(22, lines[i].name, x, y, lines_.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 102});
    add_txt(24, lines[i].value, x + 108, y, lines_.get(), {.anchor = {0, 0.5f}, .maxWidth = 80});
    add_txt(22, lines[i].more, x + 280, y, lines_.get(), {.anchor = {1, 0.5f}, .color = C3_GREEN_2, .maxWidth = 88});
  }
}

}  // namespace zaro
