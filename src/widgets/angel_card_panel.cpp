/*
 * Builds the card from the player's record and builds it anew when that record changes. The frame
 * and the head button are made once; everything else goes into details_, which refresh throws away
 * and refills after a login, a change of this angel or a change of the item that activates her.
 * The same refresh decides whether the head can be tapped, and a tap hands over to summonAngel or
 * upstarAngel. Nothing here alters the angel itself: the card just follows the events.
 */
#include "widgets/angel_card_panel.h"

#include <algorithm>

#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "widgets/angel_call.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/portrait.h"
#include "widgets/skill_item.h"
#include "widgets/star_panel.h"

namespace zaro {

constexpr float kSpellWidth = 386, kHead = 106;  // of a skill: its icon, name and level

// A skill with its texts; the node is as high as they need.
static Ref<MMNode> createSpell(const ClientAngel& angel, int index) {
  // Once she is called, the server's list names the skill; before that, or where the list is too
  // short, the table's spell0 or spell1 is taken.
  int entry = angel.called() && index < angel.serverInfo->spells_size()
                  ? angel.serverInfo->spells(index)
                  : int(angel.info.integer(index ? "spell1" : "spell0"));
  auto coin = make<AngelSkillCoin>(entry);
  Row spell = coin->skillVo();
  auto cell = make<MMNode>();
  // A skill without a row gives a bare node, so the list in refresh still gets both its entries.
  if (!spell) return cell;
  LabelStyle wrapped{.dimensions = {kSpellWidth - 36, 0}, .anchor = {0, 0}};
  auto what = createMMLabel(spell.text("description1"), 20, {}, wrapped);
  wrapped.color = C3_GREEN_2;
  auto how = createMMLabel(spell.text("description2"), 20, {}, wrapped);
  // The texts stand on the bottom edge and the head takes what is left. With 48 for the first text
  // and 24 for the second the height is 106 + 48 + 24 + 26 = 204: the second fills 20 to 44, the
  // first 48 to 96, and 108 remain above.
  float height = kHead + what->height() + how->height() + 26;
  cell->setContentSize({kSpellWidth, height});
  cell->addChild(createScale9Sprite(g_load_ui + "tip_up.png", {40, 40, 40, 40}, cell->contentSize(), {0, 0}));
  coin->setPosition(58, height - 58);
  cell->addChild(coin);
  add_txt(22, getTxt(index ? "c00010" : "c00009"), 114, height - 36, cell.get(), {.anchor = {0, 0.5f}});
  add_txt(22, spell.text("name") + "  Lv." + spell.text("level"), 114, height - 72, cell.get(),
          {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 256});
  how->setPosition(18, 20);
  what->setPosition(18, 24 + how->height());
  cell->addChild(what);
  cell->addChild(how);
  return cell;
}

void AngelTrainSkillPanel::ctor(int angelEntry, bool locked) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  angel_ = angelEntry;
  locked_ = locked;
  // For an unknown angel the card stays empty and listens to no event, so the handlers and refresh
  // can use getAngelByID without a check.
  if (!g_roleData->angelManager.getAngelByID(angelEntry)) return;
  auto frame = createScale9Sprite(g_load_ui + "sweep_bg.png", {40, 40, 40, 40}, kSize, {0, 0});
  frame->setTouchHandler(keepTouch);
  addChild(frame);
  // It must exist before the first refresh, which switches it. As a child of the card and not of
  // details_, it outlives each rebuild and lies above the new content.
  head_ = createTransparentButton(90, kSize.height - 108, 140, 152);  // with the words below
  head_->setName("angel_card_head");
  head_->setOnClickHandlerWithSound([this] { onHead(); });
  addChild(head_, 2);
  refresh();
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &AngelTrainSkillPanel::refresh);
  addEventListener(INFO_CHANGE_NTF_ANGEL, this, &AngelTrainSkillPanel::onAngel);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &AngelTrainSkillPanel::onItems);
}

void AngelTrainSkillPanel::onAngel(const AngelChange& change) {
  if (change.entry == angel_) refresh();
}

void AngelTrainSkillPanel::onItems(const ItemChange& change) {
  // Stones decide whether she can be called or raised, so a change of other items needs no
  // rebuild.
  int stone = g_roleData->angelManager.getAngelByID(angel_)->activation_item;
  if (std::ranges::find(change.entries, stone) != change.entries.end()) refresh();
}

void AngelTrainSkillPanel::refresh() {
  ClientAngel& angel = *g_roleData->angelManager.getAngelByID(angel_);
  if (details_) details_->removeFromParent();
  details_ = make<MMNode>();
  addChild(details_, 1);
  float top = kSize.height;
  auto head = make<MMAngelItem>(AngelFace(angel));
  head->setStarVisible(false);
  head->setScale(0.9f);
  head->setPosition(90, top - 92);
  details_->addChild(head);
  bool called = angel.called();
  add_txt(28, angel.info.text("name"), 168, top - 48, details_.get(),
          {.anchor = {0, 0.5f}, .color = angel.getQualityColor()});
  if (!called) add_txt(24, getTxt("z00006"), 310, top - 48, details_.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW});
  std::string most = angel.info.text("max_level");
  add_txt(24, called ? "Lv." + toText(angel.serverInfo->level()) + "/" + most : getTxt("z000024") + "  " + most, 168,
          top - 86, details_.get(), {.anchor = {0, 0.5f}});
  auto stars = make<StarGroup>(168.f, top - 124, angel.star, angel.max_star);
  details_->addChild(stars);
  // A locked card is never ready, whatever the player owns; otherwise the test depends on whether
  // she is still to be summoned or already there.
  bool ready = !locked_ && (called ? angel.starable() : angel.callable());
  head_->setEnabled(ready, false);
  if (ready) {
    auto hint = add_txt(22, getTxt(called ? "f00129" : "f00130"), 90, top - 168, details_.get(), {.color = C3_GREEN});
    breath(hint.get(), {.forever = true, .duration = 1.2f});
  }
  add_img(g_load_ui + "store_line_angel_skill.png", "", kSize.width / 2, top - 190, details_.get());
  auto list = make<MMScrollPanel>(17.f, 20.f, 406.f, top - 216);
  for (int i = 0; i < 2; ++i) list->addScrollNode(createSpell(angel, i), i ? 12.f : 0.f);
  details_->addChild(list);
}

void AngelTrainSkillPanel::onHead() {
  // Asked at the tap and not remembered from refresh, so the choice fits the record as it is now.
  if (g_roleData->angelManager.getAngelByID(angel_)->called()) upstarAngel(angel_, this);
  else summonAngel(*head_, angel_, this);
}

}  // namespace zaro
