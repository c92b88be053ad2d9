/*
 * Shows the player's fighters with their bars and turns taps into requests to cast. Each portrait
 * binds to its unit, and changes of the unit's properties run handlers that move the bars and
 * decide whether a spell lights up. A light needs enough energy, a running fight and the consent
 * of the kind of battle; a tap goes through checks of its own before manualSi() hands the spell to
 * the battle. Widgets and handlers must exist before initByData(), which binds the unit. The angel
 * differs from the heroes: its two spells come out or go back when its energy bar has arrived, not
 * when the energy changes.
 */
#include "battle/hud/casting_panels.h"

#include "base/text.h"
#include "battle/scene/battle_scene.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "engine/touch.h"
#include "services/game_data.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr float kHeroScale = 0.8f, kHeroStep = 128;
constexpr float kAngelBarSpeed = 3;  // it arrives after a third of a second
constexpr ActionTag kPulse, kMove;

// A computer-made hero is known by his entry alone; others also show quality and stars.
HeroFace faceOf(const BattleUnit& unit) {
  if (unit.isNpc) return HeroFace::npc(int(unit.getValue(UnitKey::entry)));
  return {int(unit.getValue(UnitKey::entry)), int(unit.getValue(UnitKey::quality)), int(unit.getValue(UnitKey::star))};
}

AngelFace angelFaceOf(const BattleUnit& unit) {
  // An angel's face goes by base_entry, where a hero's goes by entry.
  return {int(unit.getValue(UnitKey::base_entry)), int(unit.getValue(UnitKey::star))};
}

// A light that breathes while it is shown.
void setLight(Node& light, bool on) {
  // Visibility itself is the state. Callers repeat themselves at many changes, and without this
  // return each call would start the breathing over.
  if (light.isVisible() == on) return;
  light.setVisible(on);
  // The light may have stopped half faded; it must start again from full brightness.
  light.stopAllActions();
  light.setOpacity(255);
  if (on) light.runAction(act::repeatForever(act::sequence({act::fadeTo(0.7f, 76), act::fadeTo(0.7f, 255)})));
}

// Shrinks to nine tenths and springs back. The resting scale is passed in, because at a quick
// second tap the node's present scale may be somewhere in between.
void pop(Node& node, float scale) {
  node.stopActionByTag(kPulse);
  node.setScale(scale * 0.9f);
  node.runAction(act::ease(Ease::BackOut, act::scaleTo(0.25f, scale)))->setTag(kPulse);
}

}  // namespace

// --- a hero

void BattleHeroItem::ctor(const BattleUnit& unit, BattleScene& scene) {
  MMNode::ctor();
  scene_ = &scene;
  auto bar = [this](float y, const std::string& name) {
    std::string ui = g_load_ui;
    auto made = make<MMProcessBar2>(ui + "battle_bar_bg.png", ui + name + ".png", ui + name + "1.png");
    made->setPosition(0, y);
    addChild(made);
    return made;
  };
  spBar_ = bar(9, "battle_sp_bar_fore");
  hpBar_ = bar(26, "battle_hp_bar_fore");

  container_ = make<Node>();
  container_->setName("hero_" + toText(unit.place()));
  // The portrait's lower edge stands 40 above the item's position, which leaves room for the bars
  // at 9 and 26.
  container_->setPosition(0, 40 + MMPortrait::kSize * kHeroScale / 2);
  container_->setScale(kHeroScale);
  addChild(container_);
  item_ = make<MMHeroItem>(faceOf(unit));
  container_->addChild(item_);
  light_ = createSprite(g_load_ui + "battle_light_tip.png");
  light_->setVisible(false);
  container_->addChild(light_, 1);
  // The area reaches 36 below the portrait so that the bars can be tapped too. It is scaled with
  // the container: 36 * 0.8 = 28.8, which ends about 11 above the item's lower edge.
  container_->setTouchRect(
      {-MMPortrait::kSize / 2, -MMPortrait::kSize / 2 - 36, MMPortrait::kSize, MMPortrait::kSize + 36});
  container_->setTouchHandler([this](TouchPhase phase, Vec2 point) {
    if (phase == TouchPhase::Ended && container_->touchHits(point)) onUseSkillRequest();
    return true;
  });
  TouchDispatcher::setQuick(*container_);

  // The first report after binding passes 0 instead of 1, so only later changes are given a speed.
  unit_.registPropertyChangeHandle({UnitKey::hp, UnitKey::max_hp}, [this](bool initial) {
    hpBar_->setProgress(data()->getValue(UnitKey::hp), data()->getValue(UnitKey::max_hp), initial ? 0 : 1);
  });
  unit_.registPropertyChangeHandle({UnitKey::energy, UnitKey::max_energy}, [this](bool initial) {
    spBar_->setProgress(data()->getValue(UnitKey::energy), data()->getValue(UnitKey::max_energy), initial ? 0 : 1);
  });
  unit_.registPropertyChangeHandle({UnitKey::state}, [this](bool) { item_->dark(data()->died(true)); });
  // State and buffs are watched as well as energy, because a dead, controlled or confused hero
  // can't cast, however much energy he has.
  unit_.registPropertyChangeHandle({UnitKey::energy, UnitKey::max_energy, UnitKey::state, UnitKey::buffKey},
                                   [this](bool) { updateEffectShow(); });
  // Last, since the handlers above use the bars, the light and the portrait.
  initByData(unit);
}

void BattleHeroItem::onFightStateChange(bool isFight) {
  isFight_ = isFight;
  updateEffectShow();
}

void BattleHeroItem::updateEffectShow() {
  // onExchange() can bind a hero who has no spell in this slot.
  if (!spell()) return setLight(*light_, false);
  BattleFactoryBase& kind = scene_->typeFactory();
  bool paid = data()->getIntValue(UnitKey::energy) >= int64_t(spell()->energy);
  // This is told at each update while the energy suffices, even outside a fight, so onHeroSpFull()
  // must bear being called repeatedly.
  if (paid) kind.onHeroSpFull(*this);
  bool shown = paid && isFight_ && data()->isAlive() && !data()->IsControlled(spell()) && !data()->IsConfused() &&
               kind.showEnergyFullTip();
  // The sound belongs to the moment the light goes on. It must come before setLight(), which
  // changes the visibility tested here.
  if (shown && !light_->isVisible()) g_mediaManager->playEffect("Battle_sound/energy_full");
  setLight(*light_, shown);
}

// The light isn't consulted: where the kind of battle hides it, a tap can still cast. The portrait
// pops only when the request went through, which tells the player that it was taken.
void BattleHeroItem::onUseSkillRequest() {
  const BattleUnit& unit = *data();
  if (!scene_->isFighting() || !unit.isAlive() || unit.IsControlled(nullptr) || unit.IsConfused()) return;
  if (!scene_->typeFactory().canManual() || scene_->battle()->done || !spell()) return;
  if (unit.getIntValue(UnitKey::energy) < int64_t(spell()->energy)) return;
  scene_->battle()->manualSi(unit, *spell());
  pop(*container_, kHeroScale);
}

void BattleHeroItem::showTextEffect(const std::string& text, Color color, float size) {
  // 12 above the upper edge of the scaled portrait.
  make<BattleTxtEffect>(text, color, size)->show2(*this, {0, 40 + MMPortrait::kSize * kHeroScale + 12});
}

// --- all heroes

void BattleHeroPanel::addItem(const BattleUnit& unit) {
  auto item = make<BattleHeroItem>(unit, *scene_);
  addChild(item);
  itemList_.push_back(item);
  // Higher places go to the left, so the lowest place ends up at the right end. Heroes of equal
  // place keep the order in which they came.
  std::stable_sort(itemList_.begin(), itemList_.end(),
                   [](auto& a, auto& b) { return a->data()->place() > b->data()->place(); });
  // The row is centred on the panel. Three heroes start at -(3 - 1) * 128 / 2 = -128 and stand at
  // -128, 0 and 128; each newcomer moves the others along.
  float x = -float(itemList_.size() - 1) * kHeroStep / 2;
  for (auto& each : itemList_) each->setPosition(std::exchange(x, x + kHeroStep), 0);
}

// Returns null when nobody in the row has this rid; callers must check.
BattleHeroItem* BattleHeroPanel::getItemByRid(int rid) const {
  for (auto& item : itemList_)
    if (item->data() && item->data()->getIntValue(UnitKey::rid) == rid) return item.get();
  return nullptr;
}

// --- the angel

void BattleAngelPanel::ctor(const BattleUnit& unit, BattleScene& scene) {
  MMNode::ctor();
  scene_ = &scene;
  spBar_ = make<MMProcessBar>(g_load_ui + "battle_angel_sp_bg.png", g_load_ui + "battle_angel_sp.png");
  spBar_->setPosition(0, -82);
  spBar_->setProgress2(0);
  addChild(spBar_);
  for (int i = 0; i < 2; ++i) {
    Skill& skill = skills_[size_t(i)];
    // The two spells are in slots 1 and 2 of the unit, so array index 0 is spell 1. Requests and
    // canPay() count from 1 too.
    skill.info = unit.spells[size_t(i) + 1];
    skill.place = i ? Vec2{100, -30} : Vec2{-22, 92};
    skill.button = make<Node>();
    skill.button->setName("angel_skill_" + std::to_string(i + 1));
    skill.button->setScale(1.1f);
    // Behind the portrait, where the button stays until updateCanSkillShow() moves it to its
    // place.
    addChild(skill.button, -1);
    skill.tip = createSprite(g_load_ui + "battle_light_tip2.png");
    skill.tip->setScale(1.6f);
    skill.tip->setVisible(false);
    skill.button->addChild(skill.tip);
    // A missing spell still has its button and light, because the loops below go over both skills
    // without asking. It just gets no picture and no touch.
    if (!skill.info) continue;
    skill.button->addChild(createSprite(getSkillCoinPath(skill.info->icon)));
    skill.button->addChild(createSprite(g_load_ui + "battle_angel_skill_cover.png"));
    skill.button->setTouchRect({-45, -45, 90, 90});
    // The handler belongs to the button, so it captures a plain pointer; a Ref would make the
    // button keep itself alive.
    skill.button->setTouchHandler([this, i, button = skill.button.get()](TouchPhase phase, Vec2 point) {
      if (phase == TouchPhase::Ended && button->touchHits(point) && useAngelSkillRequest(i + 1)) pop(*button, 1.1f);
      return true;
    });
    TouchDispatcher::setQuick(*skill.button);
    skill.button->setTouchEnabled(false);
  }
  headIcon_ = make<MMAngelItem>(angelFaceOf(unit));
  addChild(headIcon_);
  unit_.registPropertyChangeHandle({UnitKey::energy, UnitKey::max_energy}, [this](bool initial) { onEnergy(initial); });
  // Binding comes last: it may run onEnergy(), which ends up moving the portrait and the buttons.
  unit_.initByData(&unit);
}

bool BattleAngelPanel::canPay(int index) const {
  const BattleSpellInfo* spell = skills_[size_t(index) - 1].info;
  int64_t energy = unit_.data()->getIntValue(UnitKey::energy);
  // Energy must be above zero even for a spell that costs nothing: with cost 0 and energy 0 the
  // answer is false.
  return spell && energy > 0 && energy >= int64_t(spell->energy);
}

void BattleAngelPanel::onEnergy(bool initial) {
  // This runs when the bar has arrived, so the spells don't come out ahead of what the bar shows.
  // It asks for the energy of that moment, which may have changed since the bar set off.
  auto arrived = [this] {
    updateEffectShow();
    updateCanSkillShow(canPay(1) || canPay(2));
  };
  spBar_->setProgress(unit_.data()->getValue(UnitKey::energy), unit_.data()->getValue(UnitKey::max_energy),
                      {.speed = initial ? 0 : kAngelBarSpeed, .finished = arrived});
}

void BattleAngelPanel::updateEffectShow() {
  for (int i = 0; i < 2; ++i) {
    Skill& skill = skills_[size_t(i)];
    bool shown = canPay(i + 1) && isFight_ && scene_->typeFactory().showEnergyFullTip();
    // ready still holds the state of the last update here, so a spell sounds once as it becomes
    // ready and not at each later update.
    if (shown && !skill.ready) g_mediaManager->playEffect("Battle_sound/energy_full");
    skill.ready = shown;
    // Touch goes with the light, so a button that isn't lit takes no taps.
    skill.button->setTouchEnabled(shown);
    setLight(*skill.tip, shown);
  }
}

void BattleAngelPanel::updateCanSkillShow(bool open) {
  auto move = [](Node& node, Vec2 to, float scale) {
    node.stopActionByTag(kMove);
    node.runAction(act::ease(Ease::BackOut, act::spawn({act::moveTo(0.2f, to), act::scaleTo(0.2f, scale)})))
        ->setTag(kMove);
  };
  // Energy changes often; the moves run only when the panel really opens or closes.
  if (open != open_) {
    open_ = open;
    spBar_->setVisible(!open);
    move(*headIcon_, {}, open ? 0.5f : 1);
    // Both buttons travel together, even if only one spell can be paid for; closing brings them
    // back to the middle, behind the portrait.
    for (auto& skill : skills_) move(*skill.button, open ? skill.place : Vec2{}, 1.1f);
  }
  // Told after each arrival of the bar while the panel is open, for both buttons.
  if (open)
    for (auto& skill : skills_) scene_->typeFactory().onAngelSpFull(*skill.button);
}

bool BattleAngelPanel::useAngelSkillRequest(int index) {
  // Being able to pay isn't enough: the fight must run, allow casting by hand and not be decided
  // yet. The tap handler pops the button only on true.
  if (!isFight_ || !scene_->typeFactory().canManual() || scene_->battle()->done || !canPay(index)) return false;
  scene_->battle()->manualSi(*unit_.data(), *skills_[size_t(index) - 1].info);
  return true;
}

void BattleAngelPanel::onFightStateChange(bool isFight) {
  isFight_ = isFight;
  // When the fight stops, this takes away lights and touch, but the spells stay out: only the
  // energy opens or closes the panel.
  updateEffectShow();
}

void BattleAngelPanel::showTextEffect(const std::string& text, Color color, float size) {
  make<BattleTxtEffect>(text, color, size)->show2(*this, {0, MMPortrait::kSize / 2 + 22});
}

}  // namespace zaro
