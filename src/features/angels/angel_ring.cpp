/*
 * Lays the angel cards on a ring that turns by dragging or tapping and raises the card that comes
 * to rest on top. turn_ is the state behind it, counted in cards, and place derives each card's
 * position, rotation and order from it. Touches and taps end in turnTo, update carries the turn
 * out, and onTurned calls the card's show and the handlers. top_ is the index of the raised card
 * or -1; whatever starts a new movement lowers that card with back first.
 */
#include "features/angels/angel_ring.h"

#include "engine/action.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/star_panel.h"

namespace zaro {

constexpr float kAngle = 11.25f;  // from card to card, in degrees
constexpr float kRadius = 700;
constexpr Size kCard{140, 188};

// --- a card

static Ref<Action> breathe(float large, float small, float grow, float shrink) {
  return act::repeatForever(act::sequence({act::scaleTo(grow, large), act::scaleTo(shrink, small)}));
}

void AngelCard::ctor(const ClientAngel& angel, std::function<void()> tapped, std::function<void(MMSButton&)> act) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kCard);
  setName("angel_card_" + toText(angel.angel_entry));
  float x = kCard.width / 2, y = kCard.height / 2;
  if (angel.callable()) {
    auto fire = createEffect("angel_ring_fire");
    fire->setPosition(x, y);
    fire->setScale(0.75f);
    fire->playAnimation("effect", true);
    addChild(fire, -1);
  }
  picture_ = add_img(g_load_assets + "img/angel/smallcard/" + angel.info.text("icon") + ".png", "", x, y, this);
  // A called angel's quality is kept within 1 to 6, so 0 uses front 1 and 8 uses front 6; front 0
  // is for those not called.
  add_img(g_load_ui + format("angel_card_front_%d.png", angel.called() ? std::clamp(angel.quality, 1, 6) : 0), "", x, y,
          this);
  setTouchHandler([tapped = std::move(tapped)](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Began) g_mediaManager->playEffect("GameCommonBtnClick");
    if (phase == TouchPhase::Ended) tapped();
    return true;
  });
  TouchDispatcher::setQuick(*this);  // who taps on beside the middle turns the ring on and on
  button_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_angel_card", x, -22, this,
                    getTxt(angel.called() ? "z000029" : "z000030"));
  button_->setScale(0.7f);
  button_->setVisible(false);
  button_->setEnabled(angel.called() || angel.callable());
  button_->setOnClickHandlerWithSound([this, act = std::move(act)] { act(*button_); });
  if (angel.called()) addOwned(angel);
  else addMissing(angel);
}

void AngelCard::addOwned(const ClientAngel& angel) {
  auto stars = make<MMStarPanel>(angel.star, StarStyle{.step = 22, .column = true});
  stars->setScale(0.8f);
  stars->setPosition(20, kCard.height / 2);
  addChild(stars);
  setRedPoint(*this, angel.starable());
  if (!g_roleData->angelManager.getAngelNew(angel.angel_entry)) return;
  auto mark = add_img(g_load_ui + "angel_new.png", "", 30, kCard.height - 24, this);
  mark->runAction(breathe(1.3f, 1, 0.3f, 0.8f));
}

void AngelCard::addMissing(const ClientAngel& angel) {
  picture_->setGrey(true);
  auto souls = make<MMNumPerNumLabel>(22.f);
  souls->showOwned(g_roleData->getItemNum(angel.activation_item), angel.activation_item_num);
  souls->setAnchor(0.5f, 0.5f);
  souls->setPosition(kCard.width / 2, 20);
  addChild(souls);
}

void AngelCard::show(std::function<void()> grown) {
  g_mediaManager->playEffect("angel_ui_voice/angel_move_end");
  setZOrder(300);
  button_->setVisible(true);
  stopAllActions();
  // grown_ is set only when the 0.3 seconds are over. If back stops the actions earlier, end
  // doesn't run and neither does the caller's grown.
  auto end = [this, grown = std::move(grown)] {
    grown_ = true;
    picture_->runAction(breathe(1, 0.95f, 0.3f, 0.8f));
    grown();
  };
  runAction(act::sequence({act::spawn({act::scaleTo(0.3f, 1.2f), act::moveBy(0.3f, {0, 20})}), act::call(end)}));
}

// The scale is undone here, but not the 20 pixels that show moved the card up; the next place sets
// the position anew.
void AngelCard::back() {
  grown_ = false;
  stopAllActions();
  setScale(1);
  picture_->stopAllActions();
  picture_->setScale(1);
  button_->setVisible(false);
}

// --- the ring

void AngelPreviewCircle::ctor(int centerAngel, Handlers handlers) {
  handlers_ = std::move(handlers);
  setContentSize(g_gameManager->winSize);
  setTouchHandler([this](TouchPhase phase, Vec2 world) { return onTouch(phase, world); });
  AngelManager& manager = g_roleData->angelManager;
  angels_ = manager.godMap;
  for (size_t i = 0; i < angels_.size(); ++i) {
    auto act = [this, i](MMSButton& button) { handlers_.chosen(angels_[i], button); };
    cards_.push_back(make<AngelCard>(
        *manager.getAngelByID(angels_[i]), [this, i] { onCard(i); }, act));
    addChild(cards_.back());
  }
  turn_ = float(std::max(1, manager.getAngelIdx(centerAngel)) - 1);
  place();
  scheduleUpdate();
  // A turn of no length lets the next update reach onTurned, which raises the starting card.
  turnTo(turn_, 0);
}

// Cards that sink on one side come up again on the other.
void AngelPreviewCircle::place() {
  auto count = float(cards_.size());
  for (size_t i = 0; i < cards_.size(); ++i) {
    // remainder gives the signed distance by the shorter way. With 20 cards and turn_ 0, card 19
    // gets slot -1 and -11.25 degrees, just left of the top, instead of slot 19.
    float slot = std::remainder(float(i) - turn_, count), angle = slot * kAngle, radians = angle * float(M_PI) / 180;
    AngelCard& card = *cards_[i];
    card.setPosition(width() / 2 + kRadius * std::sin(radians), -550 + kRadius * std::cos(radians));
    card.setRotation(angle);
    card.setZOrder(100 - int(std::abs(slot) * 2));
  }
}

bool AngelPreviewCircle::onTouch(TouchPhase phase, Vec2 world) {
  if (cards_.empty()) return false;
  if (phase == TouchPhase::Began) {
    moved_ = 1;
    touchX_ = world.x;
    touchTurn_ = turn_;
    return true;
  }
  // One card is 112.5 pixels: dragging 225 to the left gives touchTurn_ + 2.
  float target = touchTurn_ - (world.x - touchX_) / 10 / kAngle;  // ten pixels are a degree
  if (phase == TouchPhase::Moved) {
    if (top_ >= 0) cards_[size_t(std::exchange(top_, -1))]->back();
    turn_ = target;
    place();
  } else if (top_ < 0) {
    // Released between two cards, the ring settles on the nearer one: 2.4 goes back to 2. A touch
    // without movement leaves a raised card alone.
    turnTo(std::round(turn_), 0.25f);
  }
  return false;
}

void AngelPreviewCircle::turnTo(float target, float seconds) {
  from_ = turn_;
  to_ = target;
  moved_ = 0;
  seconds_ = seconds;
}

void AngelPreviewCircle::update(float seconds) {
  if (moved_ >= 1 || !isVisible()) return;  // behind an angel's own screen it must not bring up another one
  // A turn of zero seconds is finished at once. Otherwise a 0.05 second frame in a 0.25 second
  // turn adds 0.2, and the cap at 1 ends it exactly on to_.
  moved_ = seconds_ > 0 ? std::min(1.f, moved_ + seconds / seconds_) : 1;
  turn_ = from_ + (to_ - from_) * moved_;
  place();
  if (moved_ >= 1) onTurned();
}

void AngelPreviewCircle::onTurned() {
  if (cards_.empty()) return;
  int count = int(cards_.size());
  // turn_ may have gone below zero or past the count, and % keeps the sign: with 20 cards, -1
  // becomes 19 and 21 becomes 1.
  top_ = ((int(std::lround(turn_)) % count) + count) % count;
  int angel = angels_[size_t(top_)];
  cards_[size_t(top_)]->show([angel] {
    AngelManager& manager = g_roleData->angelManager;
    if (manager.inCall || !manager.getAngelByID(angel)->called()) return;
    g_mediaManager->stopAllEffect();
    g_mediaManager->playEffect(ActionType::getActionSoundByEntryAndType(angel, ActionType::MOVE, true));
  });
  handlers_.centred(angel);
}

void AngelPreviewCircle::onCard(size_t index) {
  AngelCard& card = *cards_[index];
  if (int(index) == top_) {
    if (!card.button().isEnabled()) g_alertManager->floatMsg(getTxt("z000011"), C3_YELLOW);
    else if (card.isMax()) card.button().click();
    return;
  }
  if (top_ >= 0) cards_[size_t(std::exchange(top_, -1))]->back();
  // The shorter way round: from turn 1 to card 18 of 20 the remainder is -3, so the ring goes to
  // -2, which onTurned reads as 18.
  turnTo(turn_ + std::remainder(float(index) - turn_, float(cards_.size())), 0.4f);
}

}  // namespace zaro
