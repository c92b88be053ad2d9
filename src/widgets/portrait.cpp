/*
 * Draws the square portraits of heroes and angels and arranges seven of them as a small line-up. A
 * face gathers what is to be shown from server, client or table data; init() of the hero or angel
 * item turns it into a Look, and build() throws the old parts away and makes new ones from it. The
 * flap and the visibility of the stars outlast such a rebuild, while the level and the cover of
 * hideInfo() have to be set again after it.
 */
#include "widgets/portrait.h"

#include "base/text.h"
#include "engine/action.h"
#include "model/role_data.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "services/data_manager.h"
#include "tables/hero_quality.h"
#include "tables/npc_group.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

HeroFace::HeroFace(const proto::ServerHero& hero) : HeroFace(hero.entry(), hero.quality(), hero.star(), hero.level()) {}

HeroFace::HeroFace(const proto::ServerFightUnit& unit)
    : HeroFace(unit.refer(), unit.quality(), unit.star(), unit.level()) {}

HeroFace HeroFace::npc(int npcEntry) {
  Row row = g_dataManager->getRow("npc_info", npcEntry, "entry");
  if (!row) return {};
  HeroFace face(npcEntry, int(row.integer("quality")), int(row.integer("star")), int(row.integer("level")));
  // The constructor took the entry as the name of the picture; an npc has a column of its own for
  // it.
  face.head = int(row.integer("head_icon_id"));
  return face;
}

AngelFace::AngelFace(const proto::ServerAngel& angel) : AngelFace(angel.angel_entry(), angel.star(), angel.level()) {}

AngelFace::AngelFace(const ClientAngel& angel) : AngelFace(angel.angel_entry) {
  // Without serverInfo star and level keep the 0 from the delegated constructor.
  if (angel.serverInfo) {
    star = angel.serverInfo->star();
    level = angel.serverInfo->level();
  }
}

void MMPortrait::build(const Look& look) {
  removeAllChildren();
  // The setters test these for null, so a part that the new look lacks must not linger here.
  icon_ = nullptr;
  marks_ = nullptr;
  stars_ = nullptr;
  hidden_ = nullptr;
  level_ = nullptr;
  setAnchor(0.5f, 0.5f);
  setContentSize({kSize, kSize});
  Vec2 middle{kSize / 2, kSize / 2};
  bool empty = look.head.empty();
  addChild(createSprite(g_load_ui + (empty ? "itemBoxEmpty.png" : "border/itemBg1.png"), middle.x, middle.y));
  int tier = std::clamp(look.tier, 1, 6);
  if (!empty) {
    icon_ = createSprite(look.head, middle.x, middle.y);
    // A head 170 wide gets 119 / 170 = 0.7. The factor is kept without the flap, so that
    // setHeadFlap() can mirror the head later and keep its size.
    headScale_ = icon_->width() > 0 ? (kSize - 12) / icon_->width() : 1;  // inside the border's round corners
    icon_->setScale(headScale_ * headFlap_, headScale_);
    addChild(icon_);
  }
  border_ = createSprite(g_load_ui + "border/heroBd" + toText(tier) + ".png", middle.x, middle.y);
  border_->setVisible(!empty);
  addChild(border_);
  // An empty slot has only its ground and an invisible border, which flashRect() can still show.
  if (empty) return;
  if (look.marks > 0) {
    // Tiers 5 and 6 share the mark picture of tier 4.
    marks_ = make<MMStarPanel>(
        look.marks, StarStyle{.light = g_load_ui + format("border/quanlity_%d_add_icon.png", std::min(tier, 4))});
    marks_->setPosition(middle.x, kSize - 6);
    addChild(marks_, 2);
  }
  stars_ = make<MMStarPanel>(look.star);
  stars_->setPosition(middle.x, 13);
  stars_->setVisible(starVisible_);
  addChild(stars_, 2);
}

void MMPortrait::setHeadFlap(float scaleX) {
  headFlap_ = scaleX;
  if (icon_) icon_->setScaleX(headScale_ * scaleX);
}

void MMPortrait::setStarVisible(bool visible) {
  starVisible_ = visible;
  if (stars_) stars_->setVisible(visible);
}

void MMPortrait::setHeadGray(bool grey) {
  if (icon_) icon_->setGrey(grey);
}

void MMPortrait::setAllGray(bool grey) { setGrey(grey); }

void MMPortrait::dark(bool dark) {
  constexpr Color half{150, 150, 150};  // one still sees who it is
  if (icon_) icon_->setColor(dark ? half : C3_BRIGHT);
}

void MMPortrait::alldark(bool dark, Color color) { setColor(dark ? color : C3_BRIGHT); }

void MMPortrait::flashRect() {
  // A blink still running is dropped first, so that two of them don't switch the border against
  // each other.
  border_->stopAllActions();
  border_->setVisible(true);
  border_->runAction(act::blink(0.4f, 4));
}

// Uncovering brings the stars back only if setStarVisible() has not switched them off. The cover
// is made on first use and then merely shown or hidden; its order 1 puts it above the border.
void MMPortrait::hideInfo(bool hidden) {
  for (Node* part : std::initializer_list<Node*>{icon_.get(), marks_.get(), stars_.get()})
    if (part) part->setVisible(!hidden && (part != stars_.get() || starVisible_));
  border_->setGrey(hidden);
  if (hidden && !hidden_) {
    hidden_ = createSprite(g_load_ui + "topArena/hindIcon.png", kSize / 2, kSize / 2);
    addChild(hidden_, 1);
  }
  if (hidden_) hidden_->setVisible(hidden);
}

// The size counts only when the label is made, that is on the first call after a build(). Without
// a color the label keeps the one it has.
void MMPortrait::showLevel(int level, std::optional<Color> color, float size) {
  if (!level_) {
    level_ = createMMLabel("", size, {12, 36}, {.anchor = {0, 0.5f}});
    addChild(level_, 3);
  }
  level_->setText(toText(level));
  level_->setVisible(true);
  if (color) level_->setColor(*color);
}

void MMPortrait::hideLevel() {
  if (level_) level_->setVisible(false);
}

void MMHeroItem::init(const HeroFace& hero) {
  // The face is kept even if it is drawn as an empty slot. A hero with an entry but quality 0 thus
  // shows the empty box, yet hideEmpty() doesn't hide it.
  hero_ = hero;
  if (hero.entry <= 0 || hero.quality <= 0) return build({});
  build({g_load_assets + "img/hero/head/" + toText(hero.head) + ".png", gradeOf(hero.quality), marksOf(hero.quality),
         hero.star});
}

void MMAngelItem::init(const AngelFace& angel) {
  angel_ = angel;
  Row row = angel.angelEntry > 0 ? g_dataManager->getRow("angel_info", angel.angelEntry, "angel_entry") : Row();
  if (!row) return build({});
  build({g_load_assets + "img/angel/head/" + row.text("icon") + ".png", int(row.integer("quality")), 0, angel.star});
}

void MMPlayerHeadBox::ctor() {
  const ClientPlayer& player = g_roleData->player;
  ctor(player.avatar, player.avatar_type);
}

void MMPlayerHeadBox::ctor(int64_t avatar, int64_t avatarType, int level) {
  setAnchor(0.5f, 0.5f);
  setContentSize({120, 120});
  auto head = createHeadImg(ClientPlayer::getGroupHeadUrl(avatar, avatarType), level);
  head->setPosition(60, 60);
  addChild(head);
}

void MMLineUpCell::ctor(bool angelOnRight) {
  // With a step of 63 the cell is 195 wide and 182 high. Angel on the right: slots 1 to 3 stand at
  // x = 28, slots 4 to 6 at 91, the angel at 167. Angel on the left: the angel at 28, slots 4 to 6
  // at 104, slots 1 to 3 at 167. In each column the lowest slot number is at the top.
  constexpr float side = 56, step = side + 7, gap = 20;
  setAnchor(0.5f, 0.5f);
  setContentSize({2 * step + gap - 7 + side, 3 * step - 7});
  float left = side / 2 + (angelOnRight ? 0 : side + gap);
  for (int i = 0; i < 6; ++i) {
    auto hero = make<MMHeroItem>();
    int column = angelOnRight ? i / 3 : 1 - i / 3;
    hero->setPosition(left + step * float(column), side / 2 + step * float(2 - i % 3));
    heroes_[size_t(i)] = hero;
  }
  angel_ = make<MMAngelItem>();
  angel_->setPosition(angelOnRight ? width() - side / 2 : side / 2, height() / 2);
  for (auto& hero : heroes_) addChild(hero);
  addChild(angel_);
  // Portraits are built 131 wide, so each shrinks to 56 / 131, about 0.43. enlargeAngel()
  // multiplies this scale.
  for (auto& child : children()) child->setScale(side / MMPortrait::kSize);
}

void MMLineUpCell::updatePanelData(const std::array<HeroFace, 6>& heroes, const AngelFace& angel) {
  for (size_t i = 0; i < 6; ++i) heroes_[i]->init(heroes[i]);
  angel_->init(angel);
}

void MMLineUpCell::updatePanelData(const proto::ServerTeamBase& team) {
  // Slots that the team doesn't mention stay empty faces, so they clear whatever the cell showed
  // before. Position 0 is the angel, and position 4 goes to heroes[3].
  std::array<HeroFace, 6> heroes;
  AngelFace angel;
  for (auto& unit : team.units()) {
    if (unit.position() == 0) angel = {unit.refer(), unit.star(), unit.level()};
    else if (unit.position() <= 6) heroes[size_t(unit.position()) - 1] = unit;
  }
  updatePanelData(heroes, angel);
}

void MMLineUpCell::setDirection(int side) {
  for (auto& hero : heroes_) hero->setHeadFlap(float(side));
  angel_->setHeadFlap(float(side));
}

void MMLineUpCell::setGrayAll(bool grey) { setGrey(grey); }

// Call it after updatePanelData(), which rebuilds the portraits and drops their level labels.
void MMLineUpCell::showLevels() {
  for (auto& hero : heroes_)
    if (hero->hero().entry) hero->showLevel(hero->hero().level);
  if (angel_->angel().angelEntry) angel_->showLevel(angel_->angel().level);
}

void MMLineUpCell::hideEmpty() {
  for (auto& hero : heroes_) hero->setVisible(hero->hero().entry);
  angel_->setVisible(angel_->angel().angelEntry);
}

Ref<MMLineUpCell> MMLineUpCell::newMonstFormat(const Row& group) {
  std::array<HeroFace, 6> monsters;
  // The npcs fill the slots from 1 on in the order in which they come; one without a table row
  // still takes up its slot, as an empty one.
  for (size_t i = 0; int npc : unitsOf(group)) monsters[i++] = HeroFace::npc(npc);
  // A group names its angel by the column entry, whereas MMAngelItem::init() searches by
  // angel_entry, so the one is translated into the other here.
  Row angel = g_dataManager->getRow("angel_info", group.integer("angel"), "entry");
  auto cell = make<MMLineUpCell>(true);
  cell->updatePanelData(monsters, {int(angel.integer("angel_entry")), int(angel.integer("star"))});
  cell->setDirection(-1);
  return cell;
}

void MMLineUpCell::setHindInfo(bool hidden) {
  // Empty hero slots are passed over, so among the heroes the cover appears only where one stands.
  for (auto& hero : heroes_)
    if (hero->hero().entry) hero->hideInfo(hidden);
  angel_->hideInfo(hidden);
}

}  // namespace zaro
