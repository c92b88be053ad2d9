/*
 * Works out how full experience bars stand, moves them, and lays out fighters, rewards and tips. A
 * hero or an angel chooses the portrait and the level table, then both go through the same build,
 * which hands its bar to runExpBar. Levels come back from there through a callback, so portrait
 * and text follow the bar instead of a clock of their own. Sizes matter for the order of calls:
 * children are placed by sizes set before them.
 */
#include "battle/hud/battle_end_items.h"

#include "engine/action.h"
#include "model/level_help.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {
namespace {

constexpr float kBarSpeed = 2;  // half a second
constexpr float kBarY = -84;    // below a portrait

int64_t needOf(int level, const std::string& column) {
  return g_dataManager->getRow("xp_for_level", level, "lvl").integer(column);
}

// A need of 0 counts as a full bar, which also avoids the division. 150 of 200 gives 0.75, and 250
// of 200 stays at 1.
float part(int64_t exp, int64_t need) { return need > 0 ? std::clamp(float(exp) / float(need), 0.f, 1.f) : 1; }

Ref<Sprite> levelUpPicture(Node& parent, Vec2 at) {
  auto picture = createSprite(g_load_ui + "battle_level_up_txt.png", at.x, at.y);
  parent.addChild(picture, 20);
  return picture;
}

}  // namespace

void runExpBar(MMProcessBar& bar, const ExpChange& change, const std::string& column,
               std::function<void(int level)> level) {
  bool rises = change.newLevel > change.level;
  float end = part(change.newExp, needOf(change.newLevel, column));
  level(change.level);
  bar.setProgress2(part(change.exp, needOf(change.level, column)));
  // One turn is added whether one level or several were gained: from level 3 at 0.5 to level 5 at
  // 0.2 the target is 1.2. If the new level starts with no experience the target is exactly 1,
  // which alone would look like a bar just filled, hence zeroAtLap.
  bar.setProgress2(end + (rises ? 1 : 0),
                   {.speed = kBarSpeed,
                    .finished =
                        [=, newLevel = change.newLevel] {
                          // Without a new level the caller has already heard its level before the
                          // bar moved.
                          if (!rises) return;
                          level(newLevel);
                          g_mediaManager->playEffect("train_level_up");
                        },
                    .lap =
                        [=, &bar, next = change.level + 1] {
                          level(next);
                          auto mark = levelUpPicture(bar, {bar.width() / 2, bar.height() / 2});
                          mark->runAction(act::sequence(
                              {act::spawn({act::moveBy(0.3f, {0, 25}), act::fadeOut(0.3f)}), act::removeSelf()}));
                        },
                    .zeroAtLap = rises && change.newExp == 0});
}

void BattleEndRoleItem::ctor(const HeroFace& hero, const ExpChange& change) {
  build(make<MMHeroItem>(hero), change, {UnitKind::Hero, hero.entry});
}

void BattleEndRoleItem::ctor(const AngelFace& angel, const ExpChange& change) {
  build(make<MMAngelItem>(angel), change, {UnitKind::Angel, angel.angelEntry});
}

void BattleEndRoleItem::build(const Ref<MMPortrait>& portrait, const ExpChange& change, const LevelHelp& levels) {
  MMNode::ctor();
  // Set before the early return below, because showLevelInfo needs it for fighters without a bar
  // too.
  column_ = levels.column();
  addChild(portrait);
  if (!change.learns) return portrait->showLevel(change.level);
  auto bar = addBar();
  // Only someone who would have gained is called full. A hired hero comes with 0 added and gets
  // the amount 0, whatever his level.
  bool full = change.added > 0 && levels.isFull({change.newLevel, change.newExp});
  std::string text = full ? getTxt("x01009") : getTxt("x01010") + toText(change.added);
  auto label = createMMLabel(text, 20, {0, kBarY}, {.color = full ? C3_YELLOW_GOLD : C3_WHITE, .maxWidth = 116});
  addChild(label, 10);
  // Plain pointers are enough here, as portrait and label are children of this item.
  runExpBar(*bar, change, column_, [this, portrait = portrait.get(), label = label.get(), change](int level) {
    portrait->showLevel(level);
    // Lets through only the new level after a real gain. From 3 to 4 the level 4 is told twice, at
    // the lap and at the end; the label hidden by the first call keeps the second from adding
    // another picture.
    if (level == change.level || level < change.newLevel || !label->isVisible()) return;
    label->setVisible(false);
    auto mark = levelUpPicture(*this, {0, kBarY});
    mark->setScale(1.5f);
    mark->runAction(act::ease(Ease::BackOut, act::scaleTo(0.25f, 0.9f)));
  });
}

Ref<MMProcessBar> BattleEndRoleItem::addBar() {
  auto bar =
      make<MMProcessBar>(g_load_ui + "fight_end_exp_bar_bg_small.png", g_load_ui + "fight_end_exp_bar_small.png");
  bar->setPosition(0, kBarY);
  addChild(bar);
  return bar;
}

void BattleEndRoleItem::showLevelInfo(const ExpChange& change) {
  addBar()->setProgress2(part(change.newExp, needOf(change.newLevel, column_)));
  Color color = change.newLevel > change.level ? C3_YELLOW_GOLD : C3_WHITE;
  addChild(createMMLabel("Lv." + toText(change.newLevel), 20, {0, kBarY}, {.color = color}), 10);
}

void BattleEndDropItem::ctor(const DropRecord& drop, const DropItemStyle& style) {
  MMNode::ctor();
  item_ = make<MMDropItem>(drop, style);
  addChild(item_);
  updateData(drop);
}

void BattleEndDropItem::updateData(const DropRecord& drop) {
  item_->updateData(drop);
  // Size, scale and position all go back to the standard cell here, so setItemSize has to come
  // after updateData, not before.
  setContentSize({kSize, kSize});
  int64_t kind =
      drop.drop_type == ITEM_TYPE ? g_dataManager->getRow("item_info", drop.item_id, "entry").integer("class") : 0;
  bool artifact = kind == ItemClass::Artifact || kind == ItemClass::ArtifactPiece;
  item_->setScale(artifact ? 0.9f : 1);
  item_->setPosition(artifact ? Vec2{5, 5} : Vec2{});
}

void BattleEndDropItem::setItemSize(float width, float height) {
  // Replaces the scale and shift that updateData gave an artifact. An item 125 wide gets a scale
  // of 0.8 for a width of 100.
  item_->setScale(width / item_->width(), height / item_->height());
  item_->setPosition(0, 0);
  setContentSize({width, height});
}

void BattleEndDropItem::showNum2(int64_t least, int64_t most) {
  item_->numTfd().setText(toText(least) + "~" + toText(most));
  // Hidden only for a plain single piece: 1 to 1 shows no number, while 1 to 3 and 5 to 5 do.
  item_->numTfd().setVisible(least != most || least > 1);
}

void BattleEndLoseTipItem::ctor(int pos, const std::string& title, const std::string& text) {
  MMNode::ctor();
  auto ground = createSprite(g_load_ui + "battle_end_lost_tip_bg.png");
  // The size has to be known before the children are placed, since width() and height() below read
  // it.
  setContentSize(ground->contentSize());
  setAnchor(0.5f, 0.5f);
  ground->setPosition(width() / 2, height() / 2);
  addChild(ground);
  addChild(
      createSprite(g_load_ui + "battle_end_lost_tip_" + std::to_string(pos) + ".png", width() / 2, height() / 2 - 5));
  add_txt(28, title, width() / 2, height() - 42, this, {.color = {255, 188, 81}});
  add_txt(20, text, width() / 2, 48, this, {.hAlign = HAlign::Center, .color = C3_WHITE2, .maxWidth = width() - 30});
}

}  // namespace zaro
