/*
 * Draws a slot and plays its unit's progress. type() derives the state from the server's slot, the
 * player and the level help, and build() throws the old face away and draws the one that fits. The
 * bar runs towards goal_, which may be ahead of slot_: preview() and setSlot() push it through
 * learn(), and settle() brings level, bar and text to the goal when the run ends. Touches on a lit
 * slot go out through the handlers; the cell sends nothing itself.
 */
#include "features/training/train_cell.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "tables/training.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/long_press.h"
#include "widgets/portrait.h"

namespace zaro {

// A label takes 1.4 seconds to rise and fade, so about four can be in the air together.
constexpr float kLabelsApart = 0.35f;  // seconds
constexpr Vec2 kUnit{86, 92};

void TrainCell::ctor(const Row& info, const proto::TrainSlot* slot, bool offered, const Handlers& handlers) {
  setContentSize(kSize);
  setName("train_box_" + info.text("entry"));
  info_ = info;
  if (slot) slot_ = *slot;
  offered_ = offered;
  handlers_ = handlers;
  auto begins = [this] {
    if (lit_) handlers_.begins(*this);
    return lit_;
  };
  setLongPress(*this, {.seconds = 1.5f,
                       .begins = begins,
                       .rests = [this] { handlers_.rests(*this); },
                       .ends = [this](bool tapped) { handlers_.ends(*this, tapped); },
                       .lost = [this] { handlers_.lost(); }});
  build();
}

// Worked out anew on each call. A slot the server hasn't given is Openable when it is offered or,
// unless it is a noble one, when the player lacks nothing for it. Full depends on help_, so
// findHelp() has to run after slot_ changes.
TrainCell::Type TrainCell::type() const {
  if (!slot_) {
    const ClientPlayer& player = g_roleData->player;
    auto lacks = slotLacks(info_, player.level, player.vip, player.nobility_level);
    return offered_ || (!isNobleSlot(info_) && lacks == SlotLacks::Nothing) ? Openable : Locked;
  }
  if (!slot_->refer_id()) return Empty;
  return help_ && help_->isFull({slot_->level(), slot_->exp()}) ? Full : Training;
}

// Without a slot the quality counts as 1, so an offer shows what the first quality costs. Beyond
// the highest quality the row is empty, which buildEmpty() tests.
Row TrainCell::quality(int above) const {
  return g_dataManager->getTableByConTwo("train_quality", "train", entry(), "quality",
                                         int64_t(slot_ ? slot_->quality() : 1) + above);
}

// Compares the new slot with the old one to choose between rebuilding the face, replaying what was
// learned and just moving the goal. News is replayed only when the bar stands still and nothing is
// on its way.
void TrainCell::setSlot(const proto::TrainSlot& slot, int64_t onWay, bool news) {
  bool sameUnit = slot_ && slot_->refer_id() == slot.refer_id() && slot_->refer_type() == slot.refer_type();
  bool same = sameUnit && slot_->quality() == slot.quality();
  slot_ = slot;
  findHelp();
  Type now = type();
  // The unit is full now, but the bar still runs there. Rebuilding would cut the run short, so
  // just the goal moves, and settle() draws the full face at the end.
  if (same && now == Full && shown_ == Training && bar_->isAnim()) {
    goal_ = {slot.level(), slot.exp()};
    return;
  }
  if (!same || now != shown_ || (now == Full && slot.level() != level_)) build();
  if (unit_ && !sameUnit) unit_->runAction(act::sequence({act::scaleTo(0.1f, 1.2f), act::scaleTo(0.1f, 1)}));
  if (!bar_) return;
  UnitLevel then = help_->getFutureExp({slot.level(), slot.exp()}, onWay);
  bool gained = news && slot.addxp() > 0, runs = bar_->isAnim();
  if (gained && !runs && !onWay) {
    // Puts the bar back to where it stood before the gain and lets it run up again: at 500 exp
    // with 200 gained, within one level, it starts at 300.
    UnitLevel before = goal_ = help_->getOrgExp(then, slot.addxp());
    level_ = before.level;
    bar_->setPercent(before.exp, help_->getNeeded(before.level));
    learn(slot.addxp());
    goal_ = then;
    return;
  }
  if (gained) floatExp(slot.addxp());
  goal_ = then;
  // A running bar is left alone: its end calls settle(), which reads the goal set here.
  if (!runs) settle();
}

// --- its faces

// How far the unit may rise depends on the player, who rises as well.
void TrainCell::findHelp() {
  help_.reset();
  if (slot_ && slot_->refer_id()) help_.emplace(UnitKind(slot_->refer_type()), slot_->refer_id());
}

void TrainCell::build() {
  if (face_) face_->removeFromParent();
  face_ = make<MMNode>();
  addChild(face_);
  // These belong to the old face. Null tells the other methods that the new one has no such part,
  // so each builder sets just what it draws.
  bar_ = nullptr;
  levelLabel_ = nullptr;
  used_ = nullptr;
  unit_ = nullptr;
  unitButton_ = nullptr;
  border_ = nullptr;
  price_ = nullptr;
  findHelp();
  Type now = shown_ = type();
  std::string ground =
      slot_ ? format("train_btn_panel_%d.png", std::clamp(slot_->quality(), 1, 5)) : "train_bg_box_lock_bg.png";
  add_img(g_load_ui + ground, "", kSize.width / 2, kSize.height / 2, face_.get());
  switch (now) {
    case Locked: return buildLocked();
    case Openable: return buildOffer();
    case Empty: return buildEmpty();
    default: return buildUnit();
  }
}

// A price of 0 or less shows a green text instead of diamonds, and price_ stays null.
void TrainCell::addPrice(const Row& quality, float x, float y) {
  int64_t price = quality.integer("diamond");
  auto caption = add_txt(24, getTxt(price > 0 ? "m00322" : "all11005"), x, y, face_.get(),
                         {.anchor = {0, 0.5f}, .color = price > 0 ? C3_WHITE : C3_GREEN});
  if (price <= 0) return;
  showDiamonds(price, x + caption->width() + 8, y, 0);
}

void TrainCell::showDiamonds(int64_t price, float x, float y, float anchor) {
  price_ = make<ResIconNum>(COST_CASH_TYPE, price);
  price_->setAnchor(anchor, 0.5f);
  price_->setPosition(x, y);
  face_->addChild(price_);
  markPrice();
}

void TrainCell::markPrice() {
  if (price_) price_->markIfMissing();
}

void TrainCell::buildLocked() {
  add_img(g_load_ui + "train_box_lock_2.png", "", 70, 90, face_.get());
  if (!isNobleSlot(info_)) {
    add_img(g_load_ui + "train_box_unlock_txt.png", "", 220, 90, face_.get());
    return;
  }
  int64_t needed = info_.integer("unlock_nobility_level");
  Row rank = g_dataManager->getRow("nobility_level_info", needed, "level");
  add_txt(24, getTxt("m00343", rank.text("name") + rank.text("star")), 222, 90, face_.get(),
          {.dimensions = {210, 0},
           .hAlign = HAlign::Center,
           .color = needed > g_roleData->player.nobility_level ? C3_RED_2 : C3_WHITE});
}

void TrainCell::buildOffer() {
  add_img(g_load_ui + "train_box_lock_1.png", "", 70, 90, face_.get());
  const ClientPlayer& player = g_roleData->player;
  int64_t vip = info_.integer("vip_need"), level = info_.integer("level_need");
  std::vector<ContentItem> needs;
  // The level is listed just while it is lacking, the VIP need whenever there is one. At level 30
  // with VIP 3, a slot for level 40 and VIP 2 shows the first in red and the second in white.
  if (player.level < level) needs.push_back({.text = "Lv." + toText(level), .color = C3_RED_2, .gap = 12});
  if (vip) needs.push_back({.text = getTxt("m00321") + toText(vip), .color = player.vip < vip ? C3_RED_2 : C3_WHITE});
  if (!needs.empty()) {
    auto line = createContentNode(needs);
    line->setAnchor(0, 0.5f);
    line->setPosition(136, 140);
    face_->addChild(line);
  }
  addPrice(quality(), 136, 104);
  auto open =
      add_btn(g_load_ui + "train_btn_open.png", "open_TrainCell_event_" + info_.text("entry"), 222, 52, face_.get());
  open->setOnClickHandlerWithSound([this, open = open.get()] { handlers_.open(*this, *open); });
}

void TrainCell::buildEmpty() {
  auto add = add_btn(g_load_ui + "train_btn_add_hero.png", "selected_hero_click_" + info_.text("entry"), kUnit.x,
                     kUnit.y + 6, face_.get());
  add->setOnClickHandlerWithSound([this] { handlers_.pick(*this); });
  auto label = add_img(g_load_ui + "train_btn_add_label.png", "", kUnit.x, 26, face_.get());
  breath(label.get(), {.forever = true, .scale = 1.1f});
  int quality = std::clamp(slot_->quality(), 1, 5);
  // Quality 1 gives m00323, quality 5 gives m00327.
  add_txt(28, getTxt(format("m0032%d", 2 + quality)), 172, 128, face_.get(),
          {.anchor = {0, 0.5f}, .color = getQualityColor(quality)});
  Row next = this->quality(1);
  if (!next) {
    add_txt(22, getTxt("m00328"), 172, 70, face_.get(), {.anchor = {0, 0.5f}, .color = C3_GRAY, .maxWidth = 165});
    return;
  }
  addPrice(next, 172, 68);
  auto raise =
      add_btn(g_load_ui + "train_btn_upgrade.png", "train_btn_upgrade_" + info_.text("entry"), 300, 118, face_.get());
  raise->setOnClickHandlerWithSound([this, raise = raise.get()] { handlers_.raise(*this, *raise); });
}

// The unit may be missing from the player's data: the icon is then an angel's with an empty
// AngelFace, and the name stays blank.
void TrainCell::buildUnit() {
  bool isHero = slot_->refer_type() == UnitKind::Hero;
  ClientHero* hero = isHero ? g_roleData->getHeroByEntry(slot_->refer_id()) : nullptr;
  ClientAngel* angel = isHero ? nullptr : g_roleData->getAngelByEntry(slot_->refer_id());
  Ref<MMNode> icon;
  if (hero) icon = make<MMHeroItem>(HeroFace(*hero));
  else icon = make<MMAngelItem>(angel ? AngelFace(*angel) : AngelFace());
  icon->setPosition(kUnit);
  face_->addChild(icon);
  unit_ = icon;
  unitButton_ = createTransparentButton(kUnit.x, kUnit.y, 131, 131);
  unitButton_->setName("train_unit_" + info_.text("entry"));
  unitButton_->setOnClickHandlerWithSound([this] { handlers_.pick(*this); });
  unitButton_->setTouchEnabled(!lit_);
  face_->addChild(unitButton_, 1);
  add_txt(26,
          hero    ? getHeroName(hero->entry, hero->quality)
          : angel ? angel->info.text("name")
                  : "",
          168, 134, face_.get(),
          {.anchor = {0, 0.5f},
           .color = hero    ? getHeroColor(hero->quality)
                    : angel ? angel->getQualityColor()
                            : C3_WHITE,
           .maxWidth = 170});
  levelLabel_ = add_txt(22, "", 168, 100, face_.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 175});
  level_ = slot_->level();
  goal_ = {slot_->level(), slot_->exp()};
  // A full unit gets no bar, which is also why mayLearn() says no and setSlot() stops early.
  if (type() == Full) {
    levelLabel_->setText("Lv" + toText(level_));
    auto full = add_txt(26, getTxt("m00314"), 240, 54, face_.get(), {.color = C3_GREEN});
    breath(full.get(), {.forever = true});
    return;
  }
  bar_ = make<MMProgressBar>(g_load_ui + "train_progress_bg.png", g_load_ui + "train_progress.png", 248.f, 58.f);
  bar_->setScale(0.84f);
  face_->addChild(bar_);
  used_ = add_txt(36, "", kUnit.x, kUnit.y - 10, face_.get(), {.color = C3_YELLOW_GOLD});
  used_->setZOrder(3);
  border_ = add_img(g_load_ui + "train_hero_border.png", "", kSize.width / 2, kSize.height / 2, face_.get());
  shimmer(border_.get());
  border_->setVisible(lit_);
  // build() has just set shown_ from type(), so this fills in bar and text and doesn't build
  // again.
  settle();
  face_->schedule([this] { showLevel(); }, 1);
}

// Stays dark for a slot that isn't in training, even if asked for. buildUnit() reads lit_ again,
// so the light outlasts a rebuild.
void TrainCell::light(bool on) {
  lit_ = on && type() == Training;
  if (border_) border_->setVisible(lit_);
  if (unitButton_) unitButton_->setTouchEnabled(!lit_);  // the finger gives him scrolls
}

// --- what the unit learns

void TrainCell::showLevel() {
  // dots_ 0, 1, 2 give one, two, three dots, and 3 begins again with one.
  if (levelLabel_)
    levelLabel_->setText("Lv" + toText(level_) + " " + getTxt("m00330") + std::string(size_t(1 + dots_++ % 3), '.'));
}

void TrainCell::settle() {
  if (type() != shown_) return build();  // full by now
  level_ = goal_.level;
  bar_->setPercent(goal_.exp, help_->getNeeded(goal_.level));
  showLevel();
}

void TrainCell::preview(int64_t exp, int64_t used) {
  if (!bar_) return;
  // Above the neighbouring slots until endPreview() lowers it again.
  setZOrder(10);
  used_->setText("x " + toText(used));
  used_->stopAllActions();
  used_->runAction(act::sequence({act::scaleTo(0.03f, 1.2f), act::scaleTo(0.03f, 1)}));
  learn(exp);
}

void TrainCell::endPreview() {
  setZOrder(0);
  if (used_) used_->setText("");
}

// Moves the goal first, since lap reads it. A bar already running is just given more; otherwise it
// starts, with the sum going past the maximum when a level is gained: 50 more at 80 of 100 asks
// for 130, and lap supplies the next level's need.
void TrainCell::learn(int64_t exp) {
  floatExp(exp);
  goal_ = help_->getFutureExp(goal_, exp);
  if (bar_->isAnim()) return bar_->addProgress(exp);
  auto lap = [this](int64_t) -> int64_t {
    if (level_ >= goal_.level) return 0;  // it may not rise
    levelUp();
    return help_->getNeeded(level_);
  };
  bar_->setProgress(bar_->curNum() + exp, bar_->maxNum(), lap, [this] { settle(); });
}

void TrainCell::floatExp(int64_t exp) {
  g_mediaManager->playEffect("train_exp_up");
  auto light = add_img(g_load_ui + "train_exp_eff_1.png", "", kUnit.x, kUnit.y, this);
  light->setZOrder(4);
  light->runAction(act::sequence({act::follow(0.8f,
                                              [light = light.get()](float part) {
                                                // part runs from 0 to 1 and picks picture 1 to 12;
                                                // halfway it is 6.
                                                light->setPicture(g_load_ui +
                                                                  format("train_exp_eff_%d.png", 1 + int(part * 11)));
                                              }),
                                  act::removeSelf()}));
  unsaid_ += exp;
  if (!says_) say();
}

// One label after the other: what comes in between is told in one sum.
void TrainCell::say() {
  // Takes the whole waiting sum at once. When nothing waits, says_ turns false and the next
  // floatExp() starts the chain anew: gains of 10 and 20 during the pause show as 30.
  says_ = unsaid_ > 0;
  if (!says_) return;
  Vec2 above = toWorld(kUnit + Vec2{0, 30});  // the list would cut it off
  auto label = createMMLabel(getTxt("m00331") + toText(std::exchange(unsaid_, 0)), 24, above, {.color = C3_GREEN});
  g_LayerManager->alertLayer->addChild(label, nullptr, LayerDepth::Words);
  label->runAction(
      act::sequence({act::spawn({act::moveBy(1.4f, {0, 130}), act::sequence({act::delay(0.7f), act::fadeOut(0.7f)})}),
                     act::removeSelf()}));
  performWithDelay([this] { say(); }, kLabelsApart);
}

void TrainCell::levelUp() {
  ++level_;
  showLevel();
  playEffect(*this, "train_icon_effect", "effect", kUnit, 6);
  g_mediaManager->playEffect("train_level_up");
}

}  // namespace zaro
