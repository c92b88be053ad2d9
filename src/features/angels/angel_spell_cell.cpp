/*
 * Draws one skill or aura of the current angel and turns presses into requests to raise it. Each
 * refresh reads the angel from the angel manager again and rebuilds texts and cost line, while the
 * coin stays as long as its entry is the same. A press runs from onAdd to raiseOnce or shows the
 * one-key button, and both ways end in raise. The request gets no callback here, so a new level
 * appears when refresh is called again.
 */
#include "features/angels/angel_spell_cell.h"

#include "engine/clock.h"
#include "engine/engine.h"
#include "features/angels/spell_growth.h"
#include "model/role_data.h"
#include "proto/angels.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/open/angels_open.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr int64_t kDoubleTap = 1000;  // milliseconds
constexpr float kOneKeyStays = 4;     // seconds

// Positions inside the cell, for one kind of cell.
struct Places {
  Size size;
  Vec2 coin, name, level, cost, add, oneKey;
};
// Indexed by Kind, so the rows must keep the order of that enum: Spell, then Aura.
constexpr Places kPlaces[] = {
    {AngelSpellCell::kSpellSize, {58, 116}, {110, 136}, {110, 102}, {18, 38}, {264, 116}, {264, 48}},
    {AngelSpellCell::kAuraSize, {62, 58}, {120, 80}, {300, 80}, {120, 38}, {556, 58}, {480, 58}}};

// Dereferenced without a check: a current angel must be set, and she must be summoned, as the
// callers read her serverInfo.
ClientAngel& current() { return *g_roleData->angelManager.curAngelInfo(); }

}  // namespace

void AngelSpellCell::ctor(Kind kind, int index) {
  kind_ = kind;
  index_ = index;
  const Places& at = kPlaces[kind];
  setContentSize(at.size);
  addChild(createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {40, 40, 40, 40}, at.size, {0, 0}));
  std::string name = (kind == Spell ? "spell_" : "aura_") + toText(index);
  add_ = add_btn(g_load_ui + "gameBigerAddBtn.png", "btn_" + name, at.add.x, at.add.y, this);
  // No cool time, as onAdd must receive the quick second tap to tell it from a single one.
  add_->setCoolTime(0);
  add_->setOnClickHandlerWithSound([this] { onAdd(); });
  oneKey_ = add_btn(g_load_ui + "gameBigerAddBtn1.png", "btn_all_" + name, at.oneKey.x, at.oneKey.y, this);
  oneKey_->setVisible(false);
  oneKey_->setOnClickHandlerWithSound([this] { oneKey(); });
  refresh();
}

// An index past the end of the angel's list gives 0: with two auras open, the cell of index 2 gets
// 0 and is drawn as locked.
int AngelSpellCell::entry() const {
  auto& own = *current().serverInfo;
  auto& list = kind_ == Spell ? own.spells() : own.auras();
  return index_ < list.size() ? list.Get(index_) : 0;
}

void AngelSpellCell::refresh() {
  if (details_) details_->removeFromParent();
  details_ = make<MMNode>();
  addChild(details_);
  row_ = g_dataManager->getRow("spell_info", entry(), "entry");
  // Stays enabled when the skill has caught up with its angel or gold is short, so that raiseOnce
  // can answer the press; the highest level or a missing row turns it off.
  add_->setEnabled(row_ && row_.integer("level") < current().info.integer("max_level"));
  if (!row_) return showLocked();
  const Places& at = kPlaces[kind_];
  int star = current().serverInfo->star();
  // Compared before the coin is replaced below, as the old coin still holds the level shown so
  // far: 3 on the coin and 4 in the row is a rise. The first refresh has no coin, so nothing
  // shines.
  bool risen = coin_ && coin_->skillVo().integer("level") < row_.integer("level");
  if (!coin_ || coin_->skillVo().text("entry") != row_.text("entry")) {
    if (coin_) coin_->removeFromParent();
    coin_ = make<AngelSkillCoin>(int(row_.integer("entry")), kind_ == Spell ? star : 0);
    coin_->setPosition(at.coin);
    addChild(coin_, 1);
  }
  if (risen) showRise();
  add_txt(24, row_.text("name"), at.name.x, at.name.y, details_.get(),
          {.anchor = {0, 0.5f}, .color = kind_ == Spell ? getQualityColor(star) : C3_WHITE, .maxWidth = 170});
  add_txt(22, "Lv." + row_.text("level"), at.level.x, at.level.y, details_.get(),
          {.anchor = {0, 0.5f}, .color = C3_GRAY});
  addCostLine();
}

void AngelSpellCell::showLocked() {
  const Places& at = kPlaces[kind_];
  ClientAngel& angel = current();
  // The angel's row at her highest star names the auras that she doesn't have yet, in the columns
  // aura0, aura1 and so on.
  Row best = AngelManager::getAngelInfoByStar(angel.angel_entry, angel.max_star);
  auto coin = make<AngelSkillCoin>(int(best.integer("aura" + toText(index_))));
  coin->setGrey(true);
  coin->setPosition(at.coin);
  details_->addChild(coin);
  add_txt(24, coin->skillVo().text("name"), at.name.x, at.name.y, details_.get(),
          {.anchor = {0, 0.5f}, .color = C3_GRAY});
  // The number shown is one above the index: the cell of index 2 says 3.
  auto line = createContentNode({{.text = getTxt("z000018")},
                                 {.text = toText(index_ + 1), .color = C3_YELLOW_GOLD},
                                 {.text = getTxt("z000019")}});
  line->setAnchor(0, 0.5f);
  line->setPosition(at.cost);
  details_->addChild(line);
}

// The order of the cases matters. With skill, angel and maximum at 100, the first case wins; the
// second would ask for angel level 101. With the skill and the angel at 20 and the maximum at 100,
// the line names 21. Otherwise it shows the price.
void AngelSpellCell::addCostLine() {
  int64_t level = row_.integer("level");
  int64_t angelLevel = current().serverInfo->level();
  int64_t cost = row_.integer("upgrade_cost");
  std::vector<ContentItem> line;
  if (level >= current().info.integer("max_level")) {
    line = {{.text = getTxt(kind_ == Spell ? "b00015" : "z000033"), .fontSize = 22, .color = C3_RED_2}};
  } else if (level >= angelLevel) {
    line = {{.text = getTxt(kind_ == Spell ? "z000028" : "z000025"), .fontSize = 22, .color = C3_YELLOW_GOLD},
            {.text = toText(angelLevel + 1), .fontSize = 22, .color = C3_RED_2},
            {.text = getTxt("z000026"), .fontSize = 22, .color = C3_YELLOW_GOLD}};
  } else {
    if (kind_ == Aura) line.push_back({.text = getTxt("z000027"), .fontSize = 22, .color = C3_GRAY});
    line.push_back({.picture = g_load_ui + "img_icon_gold.png", .scale = 0.7f, .gap = 6});
    // Red when the gold doesn't suffice; a price equal to the gold can still be paid.
    line.push_back({.text = getShowNum(cost),
                    .color = cost > g_roleData->player.gold ? C3_RED_2
                             : kind_ == Aura                ? C3_YELLOW
                                                            : C3_WHITE});
  }
  auto node = createContentNode(line);
  node->setAnchor(0, 0.5f);
  node->setPosition(kPlaces[kind_].cost);
  details_->addChild(node);
}

// A second tap soon after the first offers to raise it as far as the gold goes.
void AngelSpellCell::onAdd() {
  // Taps at 5000 and 5400: the first raises by one level at once, the second comes after 400 and
  // just shows the one-key button.
  int64_t now = engine().clock().millis(), before = std::exchange(lastPress_, now);
  if (now - before >= kDoubleTap) return raiseOnce();
  // Makes the next tap count as a first one again, so a third quick tap raises by one level.
  lastPress_ = -kDoubleTap;
  oneKey_->setVisible(true);
  // A running timer isn't started again, so the button goes four seconds after the double tap that
  // started it.
  if (!hide_.isActive()) hide_ = engine().scheduler().after(kOneKeyStays, [this] { oneKey_->setVisible(false); });
}

void AngelSpellCell::raiseOnce() {
  // Expired means that no request is under way. Without this, quick taps would send a second
  // request for the same level.
  if (!raising_.expired()) return;
  int64_t unlock = g_dataManager->getRow("functions", int(ANGEL_GLORY_TYPE), "entry").integer("unlock_level");
  if (kind_ == Spell && g_roleData->player.level < unlock) {
    g_alertManager->popupMsg(getTxt("z000032", unlock), C3_YELLOW);
    return;
  }
  if (!canPay(COST_COIN_TYPE, row_.integer("upgrade_cost"))) return;
  // Checked after the gold, so a player who lacks both hears of the gold first. The way on is to
  // train the angel.
  if (current().serverInfo->level() <= row_.integer("level")) {
    auto train = [] { g_functionType->openUIById(FunctionType::TRAIN_TYPE); };
    MMAlert::show(getTxt("z000023"), {.ok = train, .isCancel = true, .target = this});
    return;
  }
  raise(0);
}

void AngelSpellCell::oneKey() {
  // Worked out anew at each press, from the gold and angel level of that moment.
  SpellGrowth growth = growSpell(row_, g_roleData->player.gold, current().serverInfo->level());
  if (growth.price == 0) return g_alertManager->floatMsg(getTxt("angel_spell_top"), C3_YELLOW);
  // The target entry is fixed when the question is shown, so the player's yes is sent for the
  // level he read there.
  MMAlert::show(getTxt("angel_spell_all", getShowNum(growth.price), growth.target.integer("level")),
                {.ok = [this, target = int(growth.target.integer("entry"))] { raise(target); },
                 .isCancel = true,
                 .target = this});
}

// The one-key button stays off until the answer: what it offers depends on the level reached here.
void AngelSpellCell::raise(int target) {
  // The angel and the entry are read at the moment of sending. A target of 0 stands for one level,
  // any other is the entry to reach.
  constexpr RequestOptions quietly{.noWait = true};
  int angel = current().angel_entry;
  if (kind_ == Spell) {
    proto::UpgradeAngelSpellReq request;
    request.set_angel_entry(angel);
    request.set_spell(entry());
    request.set_upgrade_spell(target);
    raising_ = spend<proto::UpgradeAngelSpellRes>(*oneKey_, request, this, {}, {}, quietly);
    return;
  }
  proto::UpgradeAngelAuraReq request;
  request.set_angel_entry(angel);
  request.set_aura(entry());
  request.set_upgrade_aura(target);
  raising_ = spend<proto::UpgradeAngelAuraRes>(*oneKey_, request, this, {}, {}, quietly);
}

// Runs after refresh has put the new coin in place, so the effect plays on the coin that stays. A
// text of "0" in the table counts as none.
void AngelSpellCell::showRise() {
  coin_->addExplorEffect();
  std::string text = row_.text("levelup_desc");
  if (!text.empty() && text != "0") {
    g_alertManager->floatMsg1(text,
                              {.color = C3_GREEN, .position = coin_->toWorld({coin_->width() / 2, coin_->height()})});
  }
}

}  // namespace zaro
