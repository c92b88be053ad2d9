/*
 * Shows a skill's picture from its spell_info row, and for angels a frame and texts around it. The
 * row kept by updateShowImg feeds both the press tip and those texts. As updateShowImg clears the
 * children, whatever decorates the icon has to be added after it.
 */
#include "widgets/skill_item.h"

#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/media_player.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/tips.h"

namespace zaro {

void MMSkillItem::ctor(int spellEntry, bool tip) {
  setAnchor(0.5f, 0.5f);
  setContentSize({kSize, kSize});
  if (spellEntry) updateShowImg(g_dataManager->getRow("spell_info", spellEntry, "entry"));
  if (!tip) return;
  // The row is read when the tip is asked for, so it follows later changes of the skill; without a
  // row there is no tip.
  setPressTip(*this, [this]() -> Ref<Node> {
    return skillVo_ ? make<RoleUISkillTipsPanel>(int(skillVo_.integer("entry"))) : Ref<RoleUISkillTipsPanel>();
  });
}

void MMSkillItem::updateShowImg(const Row& spell) {
  skillVo_ = spell;
  removeAllChildren();
  if (!spell) return;
  auto picture = createSprite(getSkillCoinPath(spell.text("icon")), kSize / 2, kSize / 2);
  // The picture is fitted by its width: one 164 wide is scaled by 0.5. A width of 0 would divide
  // by zero.
  if (picture->width() > 0) picture->setScale(kSize / picture->width());
  addChild(picture);
}

void AngelSkillCoin::ctor(int spellEntry, int star, bool named) {
  // The base starts empty here; updateInfo draws the icon once star_ and named_ are set, since it
  // reads both.
  MMSkillItem::ctor();
  star_ = star;
  named_ = named;
  updateInfo(spellEntry);
}

void AngelSkillCoin::updateInfo(int spellEntry) {
  updateShowImg(spellEntry ? g_dataManager->getRow("spell_info", spellEntry, "entry") : Row());
  // Up to one star there is no frame; from 2 to 6 the number picks the picture, and more than 6
  // use that of 6.
  if (star_ > 1)
    addChild(createSprite(g_load_ui + format("angel_color_rect_%d.png", std::min(star_, 6)), kSize / 2, kSize / 2));
  if (!named_) return;
  add_txt(22, skillVo().text("name"), kSize + 12, kSize - 22, this, {.anchor = {0, 0.5f}});
  add_txt(22, "Lv." + skillVo().text("level"), kSize + 12, 22, this, {.anchor = {0, 0.5f}, .color = C3_GRAY});
}

void AngelSkillCoin::addExplorEffect() {
  playEffect(*this, "uplevel_explorer_effect", "effect", {kSize / 2, kSize / 2}, 10);
  g_mediaManager->playEffect("angel_ui_voice/angel_aura_upgrade");
}

}  // namespace zaro
