/*
 * Draws the bar of resource values, its clock and the tip about energy. A change of the player's
 * data runs updateInfoData, which hands each value its finished text; the value itself decides
 * whether to pulse. showItems and showSmall store what was asked for and end in placeItems, which
 * sets the visible values in a row. Touches go to the single values, which tell a tap from a hold.
 * The tip keeps its own loop of requests to the server, independent of the bar.
 */
#include "shell/resource_panel.h"

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/city.pb.h"
#include "proto/purchases.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

struct Look {
  const char *normal, *small;
  int function;  // 0: none
};

// Types without a case of their own get function 0. They show a plus sign only if onAdd has given
// them a handler.
Look lookOf(GameResourceRender::Type type) {
  switch (type) {
    case GameResourceRender::Gold:
      return {"mainSceneImg/mainSceneCoinBg", "mainSceneImg/mainSceneCoinBg1", FunctionType::DIG_TYPE};
    case GameResourceRender::Diamonds:
      return {"mainSceneImg/mainSceneCashBg", "mainSceneImg/mainSceneCashBg1", FunctionType::CHARGE_TYPE};
    case GameResourceRender::Energy:
      return {"mainSceneImg/mainSceneSpriteBg", "mainSceneImg/mainSceneSpriteBg1", FunctionType::STRENGTHUI_TYPE};
    default: return {"battle_info_bg", "battle_info_bg", 0};
  }
}

constexpr float kSmall = 0.9f;

}  // namespace

// --- one value

void GameResourceRender::ctor(Type type) {
  MMNode::ctor();
  type_ = type;
  setName("ADD_BTN_CLICK");
  std::string plate = g_load_ui + lookOf(type).normal + ".png";
  if (type >= GuildMoney) plate_ = createScale9Sprite(plate, {20, 20, 20, 20}, {180, 44});
  else plate_ = make<Sprite>(plate);
  addChild(plate_);
  setAnchor(0.5f, 0.5f);
  setContentSize(plate_->contentSize());
  Vec2 middle{width() / 2, height() / 2};
  plate_->setPosition(middle);
  value_ = createMMLabel("", 24, middle + Vec2{8, 0});
  // The 100 left out make room for the icon and the plus sign: a plate of 180 leaves 80 for the
  // text, and longer text is squeezed.
  value_->setMaxWidth(width() - 100);
  addChild(value_);
  // As a child of value_, the blue number moves and grows with it when it pulses.
  now_ = createMMLabel("", 24, {}, {.anchor = {0, 0.5f}, .color = C3_BLUE});
  value_->addChild(now_);
  // The type's number is part of the file name: Nobility loads img/costIcon60.png. Another number
  // in the enum means another picture.
  if (type >= GuildMoney)
    addChild(createSprite(g_load_ui + "img/costIcon" + std::to_string(type) + ".png", 8, middle.y));
  plus_ = createSprite(g_load_ui + "mainSceneImg/mainSceneAddImg.png", width() - 20, middle.y);
  addChild(plus_);
  setTouchHandler([this](TouchPhase phase, Vec2 point) { return touched(phase, point); });
  // Comes last because it sets the visibility of plus_, which must exist by then.
  showSmall(false);
}

// Without a tap or a hold to serve, the value only claims touches on its plate. Otherwise it
// claims the touch, swells the plus sign while the finger is down, and tells hold_ about each
// phase, so that any phase other than Began and Moved ends the hold.
bool GameResourceRender::touched(TouchPhase phase, Vec2 point) {
  constexpr int64_t kTap = 500;                      // milliseconds
  if (!mayAdd() && !hold_) return isOnPlate(point);  // the tap isn't meant for what lies below
  bool held = phase == TouchPhase::Began || phase == TouchPhase::Moved;
  int64_t now = engine().clock().millis();
  if (phase == TouchPhase::Began) since_ = now;
  plus_->setScale(held ? 1.15f : 1);
  if (hold_) hold_(held);
  // Time counts only where a hold handler is set: there a release after 300 ms is a tap, one after
  // 500 ms isn't. Without a handler a touch of any length may be a tap.
  if (phase == TouchPhase::Ended && mayAdd() && touchHits(point) && (!hold_ || now - since_ < kTap)) addClicked();
  return true;
}

// The plate's ends are round: beside them one sees, and taps, what lies below.
bool GameResourceRender::isOnPlate(Vec2 point) const {
  // Measures the distance to the nearest point of the line between the centres of the two round
  // ends. On a plate of 180 by 44, half is 22: the point (5, 22) is 17 away and lies on the plate,
  // (5, 5) is about 24 away and doesn't. The plate must be at least as wide as high, or clamp gets
  // its bounds in the wrong order.
  float half = height() / 2;
  Vec2 at = toLocal(point);
  return Vec2{at.x - std::clamp(at.x, half, width() - half), at.y - half}.length() <= half;
}

// A handler from onAdd counts even where the type's own function is closed to the player. In an
// app pack only diamonds keep their own way. The small form rules out both.
bool GameResourceRender::mayAdd() const {
  int function = lookOf(type_).function;
  bool isSold = function && !g_roleData->isFunctionBlack(function) && (!g_config.IS_APP_PACK || type_ == Diamonds);
  return !small_ && (add_ || isSold);
}

void GameResourceRender::addClicked() {
  g_mediaManager->playEffect("GameCommonBtnClick");
  if (add_) add_();
  else g_functionType->openUIById(lookOf(type_).function);
}

void GameResourceRender::showSmall(bool small) {
  small_ = small;
  setScale(small ? kSmall : 1);
  // mayAdd reads small_, so it has to be set first.
  plus_->setVisible(mayAdd());
}

// Equal text ends the call at once, which is enough for now_ too: its number is part of the text.
// The first text ever set doesn't pulse.
void GameResourceRender::updateData(const std::string& text) {
  if (text == value_->text()) return;
  bool first = value_->text().empty();
  value_->setText(text);
  if (type_ == Energy) {
    const ClientPlayer& player = g_roleData->player;
    std::string now = player.energy >= player.max_energy ? toText(player.energy) : "";
    // Gives the number its share of the width that value_ takes. If "120/100" measures 90 but is
    // squeezed to 80, and "120" measures 45, now_ gets 40 and covers the same digits.
    now_->setMaxWidth(value_->width() * Label::measure(now, 24) / Label::measure(text, 24));  // squeezed like value_
    now_->setText(now);
    now_->setPosition(0, value_->height() / 2);
  }
  if (!first) pulse();
}

void GameResourceRender::pulse() {
  // A pulse may come while another one runs. Both steps scale to fixed sizes, so the label ends at
  // 1 wherever the old one was stopped.
  value_->stopAllActions();
  value_->runAction(act::sequence({act::scaleTo(0.1f, 1.35f), act::scaleTo(0.1f, 1)}));
}

// --- energy

void GameEnergryTipPanel::ctor() {
  MMNode::ctor();
  // Only a first guess, until the server's reply brings the real time.
  lastRecovery_ = g_timeManager->getTime();
  cycle_ = g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER_CYCLE");
  // At least 1, because refresh divides by it.
  perCycle_ = std::max<int64_t>(1, g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER"));
  background_ = createScale9Sprite(g_load_ui + "bg/tip_bg.png", {25, 25, 25, 25}, {398, 212}, {0, 1});
  addChild(background_);
  for (int i = 0; i < 4; ++i) {
    lines_[i] = createMMLabel("", 22, {40, -50 - 40.f * float(i)}, {.anchor = {0, 0.5f}});
    addChild(lines_[i]);
  }
  refresh();
}

void GameEnergryTipPanel::onEnter() {
  schedule(
      [this] {
        if (isVisible()) refresh();
      },
      1);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameEnergryTipPanel::onPlayerChange);
  g_socketListener->addEventListener(this, &GameEnergryTipPanel::onPurchases);
  // Asked only while the day's limit isn't known. The answer comes through the listener set just
  // above.
  if (g_roleData->stats.maxBuySprintNum <= 0) g_socketManager->sendMsg(proto::QueryBuyEnergyReq(), {.noWait = true});
  askForRecovery(0);
}

// Asks the server after each point that should have come back, and once a minute while it tells of none.
void GameEnergryTipPanel::askForRecovery(int64_t atLeast) {
  constexpr int64_t kSeldom = 60;
  if (cycle_ <= 0) return;
  // In seconds. With a cycle of 360 and the last recovery 100 seconds ago it waits 261. If the
  // point is overdue, `atLeast` decides: 0 gives 1 second, 60 gives 61.
  int64_t wait = std::max(atLeast, lastRecovery_ + cycle_ - g_timeManager->getTime()) + 1;
  performWithDelay(
      [this] {
        g_socketManager->request<proto::EnergyRecoveryRes>(
            proto::EnergyRecoveryReq(), this,
            [this](const proto::EnergyRecoveryRes& reply) {
              // exchange stores the new time and returns the old one, so `later` is true only if
              // the server's time has moved on.
              bool later = std::exchange(lastRecovery_, reply.last_recover_time()) < reply.last_recover_time();
              refresh();
              askForRecovery(later ? 0 : kSeldom);
            },
            [this](const RequestFailure&) { askForRecovery(kSeldom); },
            {.noWait = true, .ownErrors = true, .safeToRepeat = true});
      },
      float(wait));
}

void GameEnergryTipPanel::refresh() {
  const ClientPlayer& player = g_roleData->player;
  const ClientDailyStats& stats = g_roleData->stats;
  int64_t missing = player.max_energy - player.energy;
  // Without a cycle no times can be worked out, so the short form for full energy is shown.
  bool full = missing <= 0 || cycle_ <= 0;
  background_->setContentSize({398, full ? 130.f : 212.f});
  lines_[0]->setText(getTxt("d00125") + toText(stats.hadBuySprintNum) + "/" +
                     toText(std::max(0, stats.maxBuySprintNum)));
  if (full) {
    lines_[1]->setText(getTxt("d00129"));
    lines_[2]->setText("");
    lines_[3]->setText("");
    return;
  }
  // Rounded up: 7 missing points at 3 a cycle take (7 + 2) / 3 = 3 cycles, counted from the last
  // recovery.
  int64_t cycles = (missing + perCycle_ - 1) / perCycle_;
  lines_[1]->setText(getTxt("d00126") + getTimeStr1(lastRecovery_ + cycle_, true));
  lines_[2]->setText(getTxt("d00127") + getTimeStr1(lastRecovery_ + cycles * cycle_, true));
  lines_[3]->setText(getTxt("d00128", (cycle_ + 59) / 60));
}

// --- the bar

void GameResourcePanel::ctor() {
  MMNode::ctor();
  auto add = [this](GameResourceRender::Type type) {
    auto render = make<GameResourceRender>(type);
    addChild(render);
    return render;
  };
  gold_ = add(GameResourceRender::Gold);
  diamonds_ = add(GameResourceRender::Diamonds);
  energy_ = add(GameResourceRender::Energy);
  guildMoney_ = add(GameResourceRender::GuildMoney);
  nobility_ = add(GameResourceRender::Nobility);
  // Elsewhere energyTip_ stays null, which is why onEnter and onExit ask for it.
  if (!g_config.IS_APP_PACK) addEnergyTip();

  clock_ = make<Node>();
  float y = g_gameManager->getRightTopPos().y - 42;
  float right = g_gameManager->getRightTopPos().x;
  auto plate = createScale9Sprite(g_load_ui + "battle_info_bg.png", {20, 20, 20, 20}, {78, 38});
  plate->setPosition(right - 42, y);
  clock_->addChild(plate);
  hour_ = createMMLabel("", 22, {right - 62, y});
  dots_ = createMMLabel(":", 22, {right - 42, y});
  minute_ = createMMLabel("", 22, {right - 22, y});
  for (auto& label : {hour_, dots_, minute_}) clock_->addChild(label);
  addChild(clock_);
  schedule([this] { updateClock(); }, 0.5f);

  showSmall(false);
  // Needs the clock and every value to be there, as showItems takes a pointer from each.
  showItems(kUsualResources, 0);
  updateInfoData();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameResourcePanel::onPlayerChange);
  qx_eventManager->addEventListener<NoData>(GOLD_NOTICED, this, [this](const NoData&) { gold_->pulse(); });
}

void GameResourcePanel::addEnergyTip() {
  energyTip_ = make<GameEnergryTipPanel>();
  energyTip_->setVisible(false);
  energy_->onHold([this](bool held) {
    // The tip's timer passes over it while it is hidden, so its lines may be old when it appears.
    if (held && !energyTip_->isVisible()) energyTip_->refresh();
    // The tip isn't a child of the bar, so its place is worked out in world coordinates.
    energyTip_->setPosition(energy_->toWorld({-220, -8}));
    energyTip_->setVisible(held);
  });
}

// The tip lies in front of everything that surrounds the bar.
void GameResourcePanel::onEnter() {
  if (energyTip_) g_LayerManager->dragLayer->addChild(energyTip_, this);
}

void GameResourcePanel::onExit() {
  if (energyTip_) energyTip_->removeFromParent();
  ResourceBar::onExit();
}

// Runs twice a second and turns the dots on and off. The digits are set only in the calls that
// hide the dots, once a second.
void GameResourcePanel::updateClock() {
  if (dots_->isVisible()) {
    auto date = g_timeManager->getDate();
    hour_->setText(format("%02d", date.hour));
    minute_->setText(format("%02d", date.min));
  }
  dots_->setVisible(!dots_->isVisible());
}

void GameResourcePanel::showItems(const ResourceItems& items, float from) {
  from_ = from;
  // The order is that of ResourceItems and differs from the order on the screen in placeItems.
  // More than six entries would run past the array.
  Node* nodes[] = {gold_.get(), diamonds_.get(), energy_.get(), clock_.get(), nobility_.get(), guildMoney_.get()};
  for (size_t i = 0; i < items.size(); ++i) nodes[i]->setVisible(items[i]);
  placeItems();
}

void GameResourcePanel::showSmall(bool small) {
  small_ = small;
  // Hidden values are told as well, so that they have the right size when showItems brings them
  // back.
  for (auto& render : {gold_, diamonds_, energy_, guildMoney_, nobility_}) render->showSmall(small);
  placeItems();
}

// Small ones stand in the middle above a screen, or where title and clock leave room; the others beside the player's
// head.
void GameResourcePanel::placeItems() {
  constexpr float kBackButton = 96, kClock = 92, kGap = 12, kPlate = 170, kWide = 190;
  std::vector<GameResourceRender*> shown;
  for (auto& render : {gold_, diamonds_, energy_, guildMoney_, nobility_})
    if (render->isVisible()) shown.push_back(render.get());
  float top = g_gameManager->getLeftTopPos().y, left = g_gameManager->getLeftTopPos().x;
  float step = 212, x = 480, y = top - 38;
  if (small_ && !shown.empty()) {
    // With the left edge at 0, the right at 960 and `from_` at 0, the centres may lie from 181 to
    // 783. Three values keep the step of 190 and start at 480 - 190 = 290. Five need a step of 602
    // / 4 = 150.5 and start at 181.
    float first = left + std::max(kBackButton, from_ + kGap) + kPlate / 2;
    float last = g_gameManager->getRightTopPos().x - kClock - kPlate / 2, steps = float(shown.size() - 1);
    // A single value has no steps; the 1 keeps the division from being one by zero.
    step = std::min(kWide, (last - first) / std::max(1.f, steps));
    x = std::clamp(g_gameManager->screenCenter().x - step * steps / 2, first, std::max(first, last - step * steps));
    y = top - 40;
  }
  for (auto* render : shown) {
    render->setPosition(x, y);
    x += step;
  }
}

// Runs after any change of the player, whichever field it was. Only values whose text differs
// pulse, because updateData drops equal ones.
void GameResourcePanel::updateInfoData() {
  const ClientPlayer& player = g_roleData->player;
  energy_->updateData(toText(player.energy) + "/" + toText(player.max_energy));
  gold_->updateData(getShowNum(player.gold));
  diamonds_->updateData(getShowNum(player.diamond));
  guildMoney_->updateData(getShowNum(player.guild_money));
  Row title = g_dataManager->getRow("nobility_level_info", player.nobility_level, "level");
  nobility_->updateData(getShowNum(player.nobility_exp) + "/" + getShowNum(title.integer("exp")));
}

}  // namespace zaro
