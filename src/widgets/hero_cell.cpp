/*
 * Fills a list cell from a hero's data: the shared left half first, then level, power and a row of
 * six equipment slots. Each slot's state chooses the mark that addMark() lays on its ground.
 */
#include "widgets/hero_cell.h"

#include "services/data_manager.h"
#include "services/game_data.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/";

void addHeroFace(Node& cell, const HeroFace& face, const Row& npc, bool own, bool grey) {
  auto icon = make<MMHeroItem>(face);
  icon->setPosition(82, HeroCell::kSize.height / 2);
  // Stars and the "+" of the name appear only for an owned hero; the name's colour follows the
  // quality either way.
  icon->setStarVisible(own);
  icon->setHeadGray(grey);
  cell.addChild(icon);
  add_img(kFolder + "RoleListCarrerBg" + npc.text("vocation_id") + ".png", "", 268, 142, &cell);
  add_txt(26, getHeroName(face.entry, own ? face.quality : 0), 284, 142, &cell,
          {.color = getHeroColor(face.quality), .maxWidth = 140});
}

void HeroCell::ctor(const ClientHero& hero) {
  setContentSize(kSize);
  addHeroFace(*this, hero, hero.getNpcVo(), true);
  add_txt(24, "Lv." + toText(hero.level), kSize.width - 18, 142, this, {.anchor = {1, 0.5f}});
  add_img(g_load_ui + "arena_ability_word.png", "", 194, 94, this)->setScale(0.8f);
  add_txt(26, toText(hero.ability), 230, 94, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  Row quality = hero.getQualityRow();
  for (int slot = 1; slot <= 6; ++slot) {
    // Slots count from 1, the table's columns from 0: slot 3 reads "item2" and stands at x 182 +
    // 88 = 270.
    int item = int(quality.integer("item" + toText(slot - 1)));
    addMark(hero.checkEquipItemState(slot, quality), item, {182 + 44 * float(slot - 1), 42});
  }
}

// What is worn, and whether something for the slot lies in the bag.
void HeroCell::addMark(EquipState state, int item, Vec2 at) {
  auto ground = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {12, 12, 12, 12}, {42, 42});
  ground->setPosition(at);
  addChild(ground);
  // The ground is in place already, so an empty slot still shows its box.
  if (state == EquipState::None) return;
  // This picture stands for the states not named below; both Early states share the other one.
  std::string picture = kFolder + "RoleListRenderEquipImg1.png";
  if (state == EquipState::Worn) picture = getItemCoinPath(g_dataManager->getItemData(item).text("icon"));
  else if (state == EquipState::InBagEarly || state == EquipState::CombinableEarly)
    picture = kFolder + "RoleListRenderEquipImg2.png";
  auto mark = add_img(picture, "", at.x, at.y, this);
  // Icons come in different sizes and are brought to a width of 40 if worn, 34 otherwise, within
  // the box of 42.
  if (mark->width() > 0) mark->setScale((state == EquipState::Worn ? 40 : 34) / mark->width());
}

}  // namespace zaro
