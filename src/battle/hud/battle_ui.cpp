/*
 * Builds the battle's overlay and passes news from the fight to the widgets it holds. The
 * constructor takes the fighters of the player's own side and asks the kind of battle which
 * counters and buttons it wants; a widget not wanted stays null, and later updates check for that
 * and do nothing. Counters and the stop button hang in one container that slides as a whole, while
 * the hero panel, the angel panel and the automatic button slide by themselves. Taps go back to
 * the scene, the kind of battle or the panels. The pause window and the arrow to the next wave
 * stand apart and answer through callbacks and an event.
 */
#include "battle/hud/battle_ui.h"

#include "battle/scene/battle_scene.h"
#include "battle/scene/developer_switches.h"
#include "engine/action.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

Ref<BattleHud> makeBattleHud(BattleScene& scene) { return make<BattleUI>(scene); }
Ref<Node> makeNextArrow() { return make<BattleNextArrow>(); }

namespace {

// Added to height(), so plates, icons and numbers of the upper edge share one line; the stop
// button hangs 8 lower.
constexpr float kTopY = -40;  // from the upper edge
// A new slide or beat finds the one before by its tag and stops it, without touching other actions
// of the node.
constexpr ActionTag kSlide, kBeat;

}  // namespace

// The node starts at the window's left bottom corner and is as large as the window, so the
// children below are placed in window coordinates.
void BattleUI::ctor(BattleScene& scene) {
  BattleHud::ctor();
  scene_ = &scene;
  setPosition(g_gameManager->getLeftBottomPos());  // it keeps to the edges of the window
  setContentSize(g_gameManager->winSize);
  topContainer_ = make<MMNode>();
  addChild(topContainer_);
  roleContainer_ = make<BattleHeroPanel>(scene);
  roleContainer_->setX(width() / 2 + 40);
  addChild(roleContainer_);
  BattleFactoryBase& kind = scene.typeFactory();
  // A watched fight may show the player as the defender; then his fighters are on the other side.
  // Empty places in the team are null and skipped.
  for (auto& unit : (kind.isDefended() ? scene.fight().defenders() : scene.fight().attackers()).units)
    if (unit) addUnit(*unit);

  // Where the player can't cast by hand, the button in this place only explains that and switches
  // nothing.
  if (kind.canManual()) initAutoBtn();
  else initAutoLockBtn();
  BattleUIStyle style = kind.uiStyle();
  float top = height() + kTopY;
  if (style.wave) {
    // The wave plate and the damage panel both stand at the middle of the upper edge, so a style
    // that asked for both would lay one over the other.
    addPlate({110, 42}, width() / 2);
    curFightLabel_ = add_txt(28, "", width() / 2, top, topContainer_.get(), {.color = C3_YELLOW_GOLD});
  }
  if (style.coins) coins_ = addCounter(140, "img/costIcon1.png", 1.1f, "coin");
  if (style.boxes) boxes_ = addCounter(370, "battle_box_icon.png", 1, "box");
  if (BATTLE_CHEAT) {
    // The handlers keep pointers to the members coins_ and boxes_, not to copies, so comparing
    // addresses tells which icon was tapped: coins for toughness, boxes for strength. A counter
    // the style left out has no icon and is passed over.
    for (Counter* counter : {&coins_, &boxes_}) {
      if (counter->icon) {
        counter->icon->setTouchHandler([this, counter](TouchPhase phase, Vec2) {
          if (phase == TouchPhase::Ended) cheat(counter == &coins_);
          return true;
        });
      }
    }
  }
  if (style.time) {
    time_ = addCounter(width() - 220, "battle_time_icon.png", 1, "time");
    // addCounter() writes "0", which would read as a time that has run out.
    time_.text->setText("");  // until the fight begins
  }
  if (style.stop) initStopBtn();
  if (style.damage) initDamagePanel();
  // Never the question whether to leave the game: the fight would go on behind it.
  onBackKey(this, [this] {
    // click() runs the button's own handler, so the key obeys the same conditions as a tap. The
    // key is answered with true even when the button is hidden.
    if (stopBtn_ && stopBtn_->isVisible()) stopBtn_->click();
    return true;
  });
}

// For developers: the own side becomes ten times as tough, or as strong.
void BattleUI::cheat(bool toughness) {
  for (auto& unit : scene_->fight().attackers().units) {
    if (!unit) continue;
    auto grow = [&](UnitKey key) { unit->setValue(key, double(unit->getIntValue(key) * 10)); };
    if (toughness) {
      grow(UnitKey::max_hp);
      grow(UnitKey::defence);
      grow(UnitKey::magic_defence);
      unit->setValue(UnitKey::hp, unit->getValue(UnitKey::max_hp) * 10);
    } else {
      grow(UnitKey::power);
      grow(UnitKey::magic);
    }
  }
}

// --- the upper edge

void BattleUI::addPlate(Size size, float x) {
  auto plate = createScale9Sprite(g_load_ui + "battle_info_bg.png", {18, 18, 18, 18}, size);
  plate->setPosition(x, height() + kTopY);
  topContainer_->addChild(plate);
}

// x is the middle of the plate. With x = 140 and a plate 170 wide, the icon goes to 140 - 85 + 6 =
// 61 and the text to 152. The plate is added first, so that icon and number lie on top of it.
BattleUI::Counter BattleUI::addCounter(float x, const std::string& picture, float iconScale, const std::string& name) {
  constexpr Size kPlate{170, 42};
  Counter counter{.iconScale = iconScale};
  float y = height() + kTopY;
  addPlate(kPlate, x);
  counter.icon = add_img(g_load_ui + picture, name, x - kPlate.width / 2 + 6, y, topContainer_.get());
  counter.icon->setScale(iconScale);
  counter.text = add_txt(28, "0", x + 12, y, topContainer_.get(), {.strokeColor = C3_BLACK, .maxWidth = 110});
  counter.text->setName(name + "Num");
  return counter;
}

void BattleUI::initStopBtn() {
  stopBtn_ =
      add_btn(g_load_ui + "battle_stop_btn.png", "stopBtn", width() - 70, height() + kTopY - 8, topContainer_.get());
  stopBtn_->setScale(0.85f);
  // onFightStateChange() brings it out by way of autoShowStopBtn().
  stopBtn_->setVisible(false);
  stopBtn_->setOnClickHandlerWithSound([this] {
    if (!scene_->battle() || scene_->isPaused()) return;  // the guide is teaching: the fight waits for it
    // Once a battle is done, it can be paused only while the scene waits; otherwise it is about to
    // end by itself and the tap is ignored.
    if (!scene_->battle()->done || scene_->isWaiting()) scene_->typeFactory().pauseShow();
  });
}

void BattleUI::initDamagePanel() {
  constexpr Size kPlate{350, 45};
  // The caption ends 25 left of the middle and the number 25 before the plate's right end, at x +
  // 150. Both are anchored on the right, so a growing number spreads to the left.
  float x = width() / 2, y = height() + kTopY;
  addPlate(kPlate, x);
  add_txt(28, getTxt("x01019"), x - 25, y, topContainer_.get(), {.anchor = {1, 0.5f}});
  damageNumLabel_ = add_txt(30, "0", x + kPlate.width / 2 - 25, y, topContainer_.get(),
                            {.anchor = {1, 0.5f}, .color = C3_YELLOW_GOLD});
}

// Asking for the button isn't enough: the kind of battle must allow a stop and the function must
// not be blocked for this player. Any of the three hides it.
void BattleUI::autoShowStopBtn(bool show) {
  if (stopBtn_) {
    stopBtn_->setVisible(show && scene_->typeFactory().showStop() &&
                         !g_roleData->isFunctionBlack(FunctionIds::FIGHT_PAUSE));
  }
}

void BattleUI::updateCountDown(int seconds) {
  if (time_.text) time_.text->setText(formatSecondsText(seconds));
}

void BattleUI::updateCopyBattleProgress(int current, int total) {
  if (curFightLabel_) curFightLabel_->setText(toText(current) + "/" + toText(total));
}

void BattleUI::showDamage(int64_t total) {
  if (damageNumLabel_) damageNumLabel_->rollText(total, 0.5f);
}

// --- what enemies leave

static bool isCoin(const DropRecord& drop) { return drop.drop_type == COST_COIN_TYPE; }

// The icon's position counts from the container, so the HUD's own position is added. The
// container's slide is left out: the result is where the icon rests while the upper bar is shown.
// Without that counter, drops head for the middle of the upper edge.
Vec2 BattleUI::bagPosition(const DropRecord& drop) const {
  const Counter& counter = isCoin(drop) ? coins_ : boxes_;
  return position() + (counter.icon ? counter.icon->position() : Vec2{width() / 2, height()});
}

void BattleUI::showAddBag(const DropRecord& drop) {
  Counter& counter = isCoin(drop) ? coins_ : boxes_;
  // Without a counter nothing is shown or counted.
  if (!counter.icon) return;
  // A drop of 250 coins adds 250, while any other drop adds one box, whatever its amount.
  counter.count += isCoin(drop) ? drop.amount : 1;
  if (isCoin(drop)) counter.text->rollText(counter.count, 0.5f);
  else counter.text->setText(toText(counter.count));
  pulse(counter);
}

void BattleUI::pulse(Counter& counter) {
  counter.icon->stopActionByTag(kBeat);
  counter.icon->setScale(counter.iconScale);
  counter.icon
      ->runAction(act::sequence({act::scaleTo(0.3f, counter.iconScale * 1.2f), act::scaleTo(0, counter.iconScale)}))
      ->setTag(kBeat);
}

// --- the lower edge

void BattleUI::addUnit(const BattleUnit& unit) {
  // There is one angel at a time, so a new one replaces the panel of the last. Its height follows
  // show_, because it may come while the HUD is already in view. A new panel takes the fight as
  // not running until the next onFightStateChange().
  if (unit.isAngel()) {
    if (angelPanel_) angelPanel_->removeFromParent();
    angelPanel_ = make<BattleAngelPanel>(unit, *scene_);
    angelPanel_->setPosition(96, show_ ? 112 : -160);
    addChild(angelPanel_);
  } else if (unit.spells[1]) {
    // A hero without a spell in slot 1 has nothing to cast and gets no portrait, so lookups by rid
    // may find nobody.
    roleContainer_->addItem(unit);
  }
}

// The portrait stays where it is and is bound to the new unit; the row isn't sorted again. If the
// leaving hero had no portrait, nothing happens.
void BattleUI::onExchange(const BattleUnit& leaving, const BattleUnit& unit) {
  if (auto* item = roleContainer_->getItemByRid(int(leaving.getIntValue(UnitKey::rid)))) item->initByData(unit);
}

void BattleUI::showHeadIconEffect(const BattleUnit& unit, const std::string& text, Color color, float size) {
  if (unit.isAngel()) {
    if (angelPanel_) angelPanel_->showTextEffect(text, color, size);
  } else if (auto* item = roleContainer_->getItemByRid(int(unit.getIntValue(UnitKey::rid)))) {
    item->showTextEffect(text, color, size);
  }
}

// The caller holds just a Node, as the kind of battle gets one in onHeroSpFull(). It is matched by
// address, and a node that isn't one of the portraits is ignored.
void BattleUI::onUseSkillRequest(Node& heroItem) {
  for (auto& item : roleContainer_->itemList())
    if (item.get() == &heroItem) return item->onUseSkillRequest();
}

bool BattleUI::useAngelSkillRequest(int spell) { return angelPanel_ && angelPanel_->useAngelSkillRequest(spell); }

// The panels keep this flag for their lights, and the stop button is visible only while the fight
// runs.
void BattleUI::onFightStateChange(bool isFight) {
  for (auto& item : roleContainer_->itemList()) item->onFightStateChange(isFight);
  if (angelPanel_) angelPanel_->onFightStateChange(isFight);
  autoShowStopBtn(isFight);
}

// --- fighting by themselves

void BattleUI::initAutoBtn() {
  int kind = scene_->typeFactory().fightType;
  autoBtn_ = add_btn(g_load_ui + "battle_auto_btn.png", "autoBtn", width() - 65, 90, this);
  // Grey means that automatic fighting is off.
  autoBtn_->setGrey(!scene_->typeFactory().isAuto());
  autoBtn_->setVisible(g_functionType->checkIsOpend(FunctionIds::AUTO_FIGHT, false) &&
                       !g_roleData->isFunctionBlack(FunctionIds::AUTO_FIGHT));
  autoBtn_->setOnClickHandlerWithSound([this, kind] {
    // The setting is read anew at each click, so the button needs no state of its own.
    bool on = !scene_->typeFactory().isAuto();
    // Store the setting before telling others: whoever asks isAuto() in answer to the calls below
    // must get the new value.
    FightType::setAuto(kind, g_roleData->player.username, on);
    if (on) dispatchEvent(START_AUTO);
    autoBtn_->setGrey(!on);
    scene_->onAutoChange();
    // Whether a ready spell lights up is asked of the kind of battle again, as its answer may
    // depend on this setting.
    for (auto& item : roleContainer_->itemList()) item->updateEffectShow();
    if (angelPanel_) angelPanel_->updateEffectShow();
  });
}

void BattleUI::initAutoLockBtn() {
  // It is kept in autoBtn_ as well, so showTopBar() moves either button alike.
  autoBtn_ = add_btn(g_load_ui + "battle_auto_lock.png", "autoBtn", width() - 65, 90, this);
  autoBtn_->setOnClickHandlerWithSound([] { g_alertManager->floatMsg(getTxt("x01012")); });
}

// --- in and out

void BattleUI::slide(Node* node, float to, bool shown, float seconds) {
  // There may be no angel, and then no panel to move.
  if (!node) return;
  Vec2 place{node->x(), to};
  // Two slides at once would pull the node to different places. The new one starts from wherever
  // the old one had brought it.
  node->stopActionByTag(kSlide);
  if (seconds <= 0) node->setPosition(place);
  else node->runAction(act::ease(shown ? Ease::SineIn : Ease::SineOut, act::moveTo(seconds, place)))->setTag(kSlide);
}

void BattleUI::showInScene(bool show, float seconds, bool withTopBar) {
  // Remembered for addUnit(), which must place an angel that joins later.
  show_ = show;
  if (withTopBar) showTopBar(show, seconds);
  slide(roleContainer_.get(), show ? 5 : -190, show, seconds);
  slide(angelPanel_.get(), show ? 112 : -240, show, seconds);
}

// The container goes up by 90 as a whole, but the automatic button stands at the lower edge and
// leaves downwards, from 90 to -55.
void BattleUI::showTopBar(bool show, float seconds) {
  slide(topContainer_.get(), show ? 0 : 90, show, seconds);
  slide(autoBtn_.get(), show ? 90 : -55, show, seconds);
}

// --- a pause

void BattlePauseLayer::ctor(std::function<void()> leave, std::function<void()> goOn) {
  MMNode::ctor();
  goOn_ = std::move(goOn);
  auto button = [this](const char* picture, const char* name, float x, std::function<void()> click) {
    add_btn(g_load_ui + picture, name, x, 0, this)->setOnClickHandlerWithSound(std::move(click));
  };
  // This button doesn't go through hide(), since that would run goOn_ as well: an answer leads
  // either to leaving or to going on.
  button("btn_cancel.png", "btn_exit", -110, [this, leave = std::move(leave)] {
    removeFromParent();
    leave();
  });
  button("btn_ok.png", "btn_go_on", 110, [this] { hide(); });
}

void BattlePauseLayer::show() {
  // The layer's origin is the middle of the screen, so the buttons stand 110 to the left and right
  // of it.
  setPosition(g_gameManager->screenCenter());
  g_LayerManager->alertLayer->addChild(this, engine().director().runningScene());
}

// Closing the window this way counts as going on, whoever calls it.
void BattlePauseLayer::hide() {
  removeFromParent();
  goOn_();
}

// --- the way on

void BattleNextArrow::ctor() {
  MMNode::ctor();
  constexpr float kArea = 500;
  Vec2 edge{g_gameManager->getRightTopPos().x, g_gameManager->hSceneHeight};
  setName("nextArrow");
  setContentSize({kArea, kArea});
  // The touch area is a square of 500 that ends at the window's right edge, with hSceneHeight as
  // its middle line. The arrow stands at 350 of 500 in it, 150 from that edge.
  setPosition(edge - Vec2{kArea, kArea / 2});
  auto arrow = createSprite(g_load_ui + "battle_go_tip.png", kArea - 150, kArea / 2);
  // Both moves are relative and cancel out, 30 to the right and 30 back, so the arrow doesn't
  // drift however long it waits.
  arrow->runAction(act::repeatForever(act::sequence({act::moveBy(0.7f, {30, 0}), act::moveBy(0.7f, {-30, 0})})));
  addChild(arrow);
  if (g_roleData->player.guide_id == 0)  // his first battle: nobody has told him yet
    add_txt(30, getTxt("battle_go_on"), kArea - 150, kArea / 2 + 84, this, {.color = C3_YELLOW});
  setTouchHandler([this](TouchPhase phase, Vec2 point) {
    // A finger that slides off the area before it is lifted does nothing.
    if (phase != TouchPhase::Ended || !touchHits(point)) return true;
    g_mediaManager->playEffect("GameCommonBtnClick");
    // The arrow only sends the event; it neither moves the heroes nor takes itself away.
    dispatchEvent(START_MOVE);
    return true;
  });
  TouchDispatcher::setQuick(*this);
}

}  // namespace zaro
