/*
 * Builds a ring of cards, places them on a circle seen from the side and shows when the mode in
 * front is open. A touch, an arrow or the constructor ends in moveEndHdr(), which sets curIndex_
 * at once and moves the cards; autoMoveComplete() then enables the front card and calls moved_. A
 * card keeps its own state of buttons, rewards and badge, and showAlert() rebuilds the badge when
 * one of these changes. curIndex_ counts from 1, while renderAry_ and modes_ run in parallel from
 * 0.
 */
#include "widgets/mode_carousel.h"

#include <algorithm>
#include <numbers>

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "model/role_data.h"
#include "proto/change.pb.h"
#include "proto/record.pb.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr Size kCard{280, 380};
// The front lies at three quarters of a turn, where the sine is -1 and getPosByAngle() gives the
// full size.
constexpr float kTurn = 2 * std::numbers::pi_v<float>, kFront = kTurn * 3 / 4;
constexpr float itemRadius = 400, minScale = 0.5f;
constexpr float vTime = 1000;  // a drag this fast (points a second) is a flick
constexpr Vec2 kRewardBtn{155, 0};
constexpr ActionTag kArrival;

const char* captionOf(const std::string& rewardType) {
  constexpr std::pair<std::string_view, const char*> captions[] = {
      {"1", "d00218"},  {"2", "d00219"},  {"9", "d00220"},  {"11", "d00221"},    {"12", "d00222"}, {"13", "d00223"},
      {"51", "d00224"}, {"52", "d00225"}, {"53", "d00226"}, {"54", "d00227"},    {"55", "f00255"}, {"#", "d00229"},
      {"44", "x03050"}, {"45", "x03051"}, {"61", "x08008"}, {"equip", "d00228"}, {"88", "x08009"}, {"998", "x03059"}};
  for (auto& [type, key] : captions)
    if (type == rewardType) return key;
  return nullptr;
}

// A mode whose entry lies outside a table's list gets an empty string instead of a read past the
// end.
std::string entryOf(const std::vector<std::string>& list, int entry) {
  return entry >= 0 && size_t(entry) < list.size() ? list[size_t(entry)] : std::string();
}

}  // namespace

// --- a card

void TryTypeBaseRender::ctor(const GameMode& mode, const std::string& rewards, std::function<void()> help) {
  mode_ = mode;
  setAnchor(0.5f, 0.5f);
  setContentSize(kCard);
  float middle = kCard.width / 2;
  picture_ = add_img(g_load_ui + "angelTrainTypeSelectRenderNormal" + toText(mode.picture) + ".png", "", middle,
                     kCard.height / 2, this);
  plate_ = createSprite(g_load_ui + "train_select_titleBg.png", middle, 54);
  plate_->addChild(createMMLabel(mode.name, 32, {plate_->width() / 2, plate_->height() / 2}));
  addChild(plate_, 1);
  addRewards(rewards);
  // One parent for both buttons lets a closed mode hide them together, whatever showBtnHdr() does
  // to each.
  buttons_ = make<Node>();
  buttons_->setPosition(middle, kCard.height / 2);
  addChild(buttons_, 5);
  addButton(helpBtn_, "train_type_select_helpBtn", "HELP_BTN_CLICK", std::move(help));
  addButton(rewardBtn_, "train_type_select_rewardBtn", "REWARD_BTN_CLICK", [this] { showRewardHdr(!isRewardShow_); });
  auto& role = *g_roleData;
  isShowDoubleActivityIcon((mode.doubled == GameMode::HeroTrial && inPeriod(role.record().hero_double_switch())) ||
                           (mode.doubled == GameMode::AngelTrial && inPeriod(role.record().angel_double_switch())));
  // onDoubleChange() takes a mode that isn't HeroTrial for AngelTrial, so a mode without double
  // rewards mustn't listen.
  if (mode.doubled != GameMode::Never)
    addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &TryTypeBaseRender::onDoubleChange);
}

void TryTypeBaseRender::addButton(Ref<MMSButton>& button, const char* picture, const char* name,
                                  std::function<void()> click) {
  button = createButton(g_load_ui + picture + ".png", "", {}, name);
  button->setOnClickHandlerWithSound(std::move(click));
  buttons_->addChild(button);
}

// What the mode gives, fanned out above the reward button.
void TryTypeBaseRender::addRewards(const std::string& types) {
  fan_ = make<Node>();
  fan_->setPosition(kCard.width / 2 + kRewardBtn.x, kCard.height / 2 + kRewardBtn.y);
  fan_->setVisible(false);
  addChild(fan_, 4);
  fan_->addChild(createSprite(g_load_ui + "train_select_RewardStc1.png", 0, 0, {0.5f, 0}));
  if (types.empty()) return;
  for (auto& type : split(types, "|")) {
    // showRewardHdr() has places for at most three rewards.
    if (rewards_.size() == 3) break;
    auto icon = createSprite(g_load_ui + "img/costIcon" + type + ".png");
    icon->setScale(1.25f);
    auto reward = make<Node>();
    reward->addChild(icon);
    if (auto* caption = captionOf(type)) reward->addChild(createMMLabel(getTxt(caption), 22, {0, -44}));
    fan_->addChild(reward);
    rewards_.push_back(reward);
  }
}

void TryTypeBaseRender::showRewardHdr(bool show) {
  constexpr Vec2 places[3][3] = {{{1, 150}}, {{-89, 105}, {87, 105}}, {{-93, 98}, {1, 150}, {93, 98}}};
  // A card without rewards doesn't open its fan, which also keeps the index rewards_.size() - 1
  // below from wrapping round.
  if (isRewardShow_ == show || rewards_.empty()) return;
  isRewardShow_ = show;
  fan_->stopAllActions();
  fan_->setVisible(true);
  if (show) fan_->setScale(0.01f);
  fan_->runAction(show ? act::scaleTo(0.1f, 1) : act::sequence({act::scaleTo(0.1f, 0.01f), act::hide()}));
  for (size_t i = 0; i < rewards_.size(); ++i) {
    rewards_[i]->stopAllActions();
    // The count chooses the row of places: two rewards fly to {-89, 105} and {87, 105}. Closing
    // brings them back to the middle.
    rewards_[i]->runAction(act::moveTo(0.1f, show ? places[rewards_.size() - 1][i] : Vec2{}));
  }
  showAlert();
}

void TryTypeBaseRender::setRenderEnable(bool selected, bool open) {
  // Set before the calls below, because showAlert() reads it.
  isOpen_ = open;
  buttons_->setVisible(open);
  picture_->setGrey(!open);
  plate_->setGrey(!open);
  helpBtn_->setEnabled(selected, false);
  rewardBtn_->setEnabled(selected, false);
  showRewardHdr(false);
  showBtnHdr(selected);
  // Needed although the two calls above also end in showAlert(): they return early when their own
  // state is unchanged, while isOpen_ may have changed.
  showAlert();
}

void TryTypeBaseRender::showBtnHdr(bool show) {
  // isBtnShow_ is empty at first, so the first call gets through even with false and puts the
  // buttons away.
  if (isBtnShow_ == show) return;
  isBtnShow_ = show;
  if (!show) showRewardHdr(false);
  float seconds = show ? 0.3f : 0.1f;
  for (auto& [button, place] : {std::pair{helpBtn_, kRewardBtn * -1}, {rewardBtn_, kRewardBtn}}) {
    // A hide still waiting at the end of an earlier fade would otherwise make a returning button
    // vanish.
    button->stopAllActions();
    button->setVisible(true);
    auto move = act::spawn({act::moveTo(seconds, show ? place : Vec2{}), act::fadeTo(seconds, show ? 255 : 0)});
    button->runAction(show ? move : act::sequence({move, act::hide()}));  // what has faded away takes no touch
  }
  plate_->stopAllActions();
  if (show) plate_->setScale(1.6f);
  plate_->runAction(act::scaleTo(seconds, show ? 1.15f : 0.9f));
  showAlert();
}

void TryTypeBaseRender::setAlertMsg(const std::string& text, const std::string& flagPicture) {
  alertStr_ = text;
  alertFlagUrl_ = flagPicture;
  showAlert();
}

void TryTypeBaseRender::showAlert() {
  if (alert_) alert_->removeFromParent();
  alert_ = nullptr;
  // The badge gives way while the rewards are fanned out; showRewardHdr(false) brings it back.
  if (alertStr_.empty() || !isOpen_ || isRewardShow_) return;
  constexpr Scale9Sprite::Margins margins{14, 14, 14, 14};
  // Away from the front, or before the first showBtnHdr(), the badge is just a white exclamation
  // mark without the flag.
  bool full = isBtnShow_.value_or(false);
  auto label = createMMLabel(full ? alertStr_ : "!", 25, {},
                             {.color = !full                           ? C3_WHITE
                                       : alertStr_ == getTxt("c00081") ? C3_YELLOW
                                                                       : C3_GREEN});
  auto flag = full && !alertFlagUrl_.empty() ? createSprite(alertFlagUrl_) : nullptr;
  // Leaves 16 at either end and 8 before the flag: a label of 100 and a flag of 30 make 170, with
  // the label from 16 to 116 and the flag from 124 to 154.
  Size size{label->width() + (flag ? flag->width() + 8 : 0) + 32, 44};
  alert_ = createScale9Sprite(g_load_ui + "arena_type_select_alertBg.png", margins, size);
  alert_->setPosition(kCard.width / 2, kCard.height - 34);
  label->setPosition(16 + label->width() / 2, size.height / 2);
  alert_->addChild(label);
  if (flag) {
    flag->setPosition(size.width - 16 - flag->width() / 2, size.height / 2);
    alert_->addChild(flag);
  }
  addChild(alert_, 6);
}

void TryTypeBaseRender::setNewShow(bool shown) {
  // A repeated call with the same state leaves the picture alone, so its breathing doesn't start
  // anew.
  if (shown == bool(new_)) return;
  if (new_) new_->removeFromParent();
  new_ = shown ? add_img(g_load_ui + "gameNewPlayImg.png", "", kCard.width - 40, kCard.height - 30, this) : nullptr;
  if (!new_) return;
  new_->setZOrder(6);
  breath(new_.get(), {.forever = true, .scale = 0.8f, .duration = 1.2f});
}

void TryTypeBaseRender::onDoubleChange(const proto::ChangeNotification& change) {
  int flag = mode_.doubled == GameMode::HeroTrial ? 2 : 3;
  // A change with too few entries to hold the flag counts as off.
  isShowDoubleActivityIcon(change.data_size() > flag && change.data(flag) == 1);
}

void TryTypeBaseRender::isShowDoubleActivityIcon(bool show) {
  if (double_) double_->removeFromParent();
  double_ = show ? add_img(g_load_ui + "wonderfulActivity/doubleIcon.png", "", 52, kCard.height - 28, this) : nullptr;
  if (double_) double_->setZOrder(6);
}

// --- the ring

void TryTypeSelectBasePanel::ctor(std::vector<GameMode> modes, const CarouselStyle& style) {
  modes_ = std::move(modes);
  setContentSize(g_gameManager->winSize);
  openTimeAry_ = split(g_dataManager->getVariables("TRIALOPENTIME"), "&");
  ring_ = make<Node>();
  ring_->setPosition(width() / 2, height() / 2 + 20);
  addChild(ring_);
  // This touch area is as wide as the panel and lies behind the cards, so a drag may also begin
  // beside or between them.
  auto ground = make<Node>();
  ground->setAnchor(0.5f, 0.5f);
  ground->setContentSize({width(), kCard.height + 40});
  ground->setTouchHandler([this](TouchPhase phase, Vec2 world) { return touchHdr(phase, world.x); });
  ring_->addChild(ground, -1);
  auto rewards = split(g_dataManager->getVariables(style.rewards), ",");
  for (auto& mode : modes_) {
    // help_ is read at the click and not here, so onHelp() can be called after construction.
    auto help = [this, type = mode.help] {
      auto panel = make<TryTypeHelpPanel>(type);
      panel->onClosed([this] {
        if (help_) help_(false);
      });
      panel->show(*this);
      if (help_) help_(true);
    };
    renderAry_.push_back(make<TryTypeBaseRender>(mode, entryOf(rewards, mode.entry), help));
    ring_->addChild(renderAry_.back());
  }
  addControls(style.title);
  // The clamp needs at least one mode, or its upper bound would be below its lower one. No handler
  // can be in moved_ yet, so this first placement isn't told.
  if (!modes_.empty()) moveEndHdr(std::clamp(style.moveIndex, 1, int(modes_.size())), true);
  else getInBtn_->setVisible(false);
}

void TryTypeSelectBasePanel::addControls(const std::string& title) {
  auto plate = add_img(g_load_ui + "train_type_select_titleBg.png", "", width() / 2, height() - 48, this);
  plate->addChild(createMMLabel(title, 30, {plate->width() / 2, plate->height() / 2}));
  auto arrow = [this](const char* picture, const char* name, float x, int step) {
    auto button = add_btn(g_load_ui + picture + ".png", name, x, height() / 2 + 20, this);
    button->setCoolTime(0);
    button->setOnClickHandlerWithSound([this, step] { moveOneHdr(step); });
    shimmer(button.get(), 70, 1.6f);
    return button;
  };
  // The left one brings the card at the right, as a finger does that pushes the ring to the left.
  leftBtn_ = arrow("img_arrow_left", "LEFT_BTN_CLICK", 56, 1);
  rightBtn_ = arrow("img_arrow_right", "RIGHT_BTN_CLICK", width() - 56, -1);
  infoTfd_ = createMMLabel("", 26, {width() / 2, 138});
  addChild(infoTfd_);
  getInBtn_ = add_btn(g_load_ui + "bigBtn_green.png", "GET_IN_BTN_CLICK", width() / 2, 72, this, getTxt("c00229"), 30);
  getInBtn_->setOnClickHandlerWithSound([this] { enter(); });
}

void TryTypeSelectBasePanel::enter() {
  if (current() && getIn_) getIn_(*current());
}

TryTypeBaseRender* TryTypeSelectBasePanel::card(int function) const {
  for (size_t i = 0; i < modes_.size(); ++i)
    if (modes_[i].function == function) return renderAry_[i].get();
  return nullptr;
}

// Turns an angle into a place and a size. At the front (270 degrees) x is 0 and the scale 1; at 0
// degrees x is 400 and the scale 0.75; at 90 degrees the card is behind, with x 0 and scale 0.5.
TryTypeSelectBasePanel::Place TryTypeSelectBasePanel::getPosByAngle(float angle) {
  float nearness = (1 - std::sin(angle)) / 2;  // 1 in front, 0 behind
  return {{itemRadius * std::cos(angle), 0}, std::min(1.f, minScale + (1 - minScale) * nearness)};
}

// Spreads the cards evenly with the current one at the front. Of four cards with the first
// current, the second rests a quarter turn on, at 360 degrees, which is the right end of the ring.
float TryTypeSelectBasePanel::restingAngle(size_t card, int current) const {
  return kFront + float(int(card) + 1 - current) * kTurn / float(modes_.size());
}

// Makes cards further back darker and draws them below nearer ones: scale 1 gives grey 255 and
// order 10, scale 0.5 gives 127 and 5.
static void shade(Node& card, float scale) {
  auto grey = uint8_t(255 * scale);
  card.setColor({grey, grey, grey});
  card.setZOrder(int(std::round(scale * 10)));
}

bool TryTypeSelectBasePanel::touchHdr(TouchPhase phase, float x) {
  if (phase == TouchPhase::Began) {
    // No drag begins while the ring glides by itself. Refusing an empty ring here also keeps the
    // index and the division by the number of modes below valid.
    if (isMoving_ || modes_.empty()) return false;
    isHeld_ = true;
    beganTouchX_ = x;
    firstMove_.reset();
    return true;
  }
  float distance = x - beganTouchX_;
  int64_t now = engine().clock().millis();
  if (phase == TouchPhase::Moved) {
    if (!firstMove_) firstMove_ = now;
    // Up to 10 points count as a trembling finger and leave the front card's buttons in place.
    if (std::abs(distance) > 10) renderAry_[size_t(curIndex_) - 1]->showBtnHdr(false);
    moveItemHdr(distance);
    return true;
  }
  isHeld_ = false;
  // Timed from the first move, so resting the finger beforehand doesn't slow a flick. Without a
  // move one second is assumed.
  float seconds = firstMove_ ? float(now - *firstMove_) / 1000 : 1;
  // 150 points in 0.1 seconds pass the limit of 100 and turn the ring by one card, however short
  // the way. The test for 0 matters when no time has passed, as the limit is then 0 too.
  if (std::abs(distance) >= vTime * seconds && distance != 0) turn(distance > 0 ? -1 : 1);
  else moveEndHdr(nearestCard(distance));
  return false;
}

void TryTypeSelectBasePanel::moveItemHdr(float distance) {
  for (size_t i = 0; i < renderAry_.size(); ++i) {
    // An arc is angle times radius, so 400 points turn the ring by one radian and the front card
    // keeps up with the finger.
    Place place = getPosByAngle(restingAngle(i, curIndex_) + distance / itemRadius);
    renderAry_[i]->setPosition(place.position);
    renderAry_[i]->setScale(place.scale);
    shade(*renderAry_[i], place.scale);
  }
}

// Finds the card closest to the front after a drag. With four cards and the first current, -400
// points leave the first about 57 degrees from the front and the second about 33, so the answer is
// 2.
int TryTypeSelectBasePanel::nearestCard(float distance) const {
  float best = kTurn / float(modes_.size());
  int choice = 1;
  for (size_t i = 0; i < modes_.size(); ++i) {
    // fmod keeps the sign of its first operand; the four added turns keep the sum positive for
    // drags to the left.
    float angle = std::fmod(restingAngle(i, curIndex_) + distance / itemRadius + 4 * kTurn, kTurn);
    float away = std::abs(kFront - angle);
    if (away <= best) {
      best = away;
      choice = int(i) + 1;
    }
  }
  return choice;
}

void TryTypeSelectBasePanel::turn(int step) {
  if (modes_.empty()) return;
  renderAry_[size_t(curIndex_) - 1]->showBtnHdr(false);
  int target = curIndex_ + step, last = int(modes_.size());
  // The ring has no end: past the last card comes the first, and before the first the last.
  moveEndHdr(target > last ? 1 : target < 1 ? last : target);
}

void TryTypeSelectBasePanel::moveEndHdr(int target, bool instant) {
  constexpr float seconds = 0.3f;
  // From here on current() names the target, though the cards are still on their way.
  curIndex_ = target;
  if (instant) {
    moveItemHdr(0);
    return autoMoveComplete();
  }
  isMoving_ = true;
  // An arrow may start a new turn during the last one; its old arrival would otherwise enable the
  // card too early.
  stopActionByTag(kArrival);
  for (size_t i = 0; i < renderAry_.size(); ++i) {
    renderAry_[i]->stopAllActions();
    Place place = getPosByAngle(restingAngle(i, target));
    // Shade and drawing order jump to their final values at once, while place and size glide.
    shade(*renderAry_[i], place.scale);
    renderAry_[i]->runAction(act::spawn({act::moveTo(seconds, place.position), act::scaleTo(seconds, place.scale)}));
  }
  performWithDelay([this] { autoMoveComplete(); }, seconds)->setTag(kArrival);
}

// Ends a turn and lets touches in again. Needs at least one mode, because current() is
// dereferenced; the callers see to that.
void TryTypeSelectBasePanel::autoMoveComplete() {
  isMoving_ = false;
  setOpenTimeHdr();
  for (size_t i = 0; i < renderAry_.size(); ++i)
    renderAry_[i]->setRenderEnable(int(i) + 1 == curIndex_, isOpen(modes_[i]));
  if (moved_) moved_(*current());
}

// --- when modes are open: "1#6|7,10|22" is open at weekends from 10 to 22 o'clock

std::vector<std::string> TryTypeSelectBasePanel::openTime(const GameMode& mode) const {
  auto parts = split(entryOf(openTimeAry_, mode.entry), "#");
  // Guarantees that both parts can be indexed, also for a missing or short entry.
  parts.resize(2);
  return parts;
}

bool TryTypeSelectBasePanel::isOpen(const GameMode& mode) const { return toInt(openTime(mode)[0]) != 0; }

void TryTypeSelectBasePanel::setOpenTimeHdr() {
  bool open = isOpen(*current());
  getInBtn_->setVisible(open);
  if (!open) return infoTfd_->setText(getTxt("d00240"));
  if (current()->closed) return infoTfd_->setText(getTxt(current()->closed));
  // In the example above this splits "6|7,10|22" into the days 6 and 7 and the hours 10 and 22.
  auto when = split(openTime(*current())[1], ",");
  when.resize(2);
  auto days = split(when[0], "|"), hours = split(when[1], "|");
  std::string text = getTxt("d00230");
  // Seven entries stand for the whole week and keep the text d00230; a shorter list is spelled out
  // day by day.
  if (days.size() != 7) {
    for (auto& day : days) {
      int64_t number = toInt(day);
      // Day 1 has the key d00233 and day 7 d00239. A number outside the week becomes an empty
      // word, so no wrong key is looked up.
      day = number >= 1 && number <= 7 ? getTxt("d0023" + toText(number + 2)) : "";
    }
    text = getTxt("d00231") + join(days, "、");
  }
  // The hours are told only when there is both a start and an end.
  if (hours.size() == 2) text += join(hours, "-");
  infoTfd_->setText(text + getTxt("d00232"));
}

}  // namespace zaro
