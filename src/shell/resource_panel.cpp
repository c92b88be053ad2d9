#include "shell/resource_panel.h"

#include "engine/action.h"
#include "model/role_data.h"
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
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

struct Look {
  const char *normal, *small;
  int function;  // 0: none
};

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
  setContentSize(plate_->contentSize());
  setTouchRect({-width() / 2, -height() / 2, width(), height()});
  value_ = createMMLabel("", 24, {8, 0});
  value_->setMaxWidth(width() - 100);
  addChild(value_);
  if (type >= GuildMoney)
    addChild(createSprite(g_load_ui + "img/costIcon" + std::to_string(type) + ".png", -width() / 2 + 8, 0));
  plus_ = createSprite(g_load_ui + "mainSceneImg/mainSceneAddImg.png", width() / 2 - 20, 0);
  addChild(plus_);
  setTouchHandler([this](TouchPhase phase, Vec2 point) {
    if (!mayAdd()) return false;
    plus_->setScale(phase == TouchPhase::Began || phase == TouchPhase::Moved ? 1.15f : 1);
    if (phase == TouchPhase::Ended && touchHits(point)) addClicked();
    return true;
  });
  showSmall(false);
}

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
  plus_->setVisible(mayAdd());
}

void GameResourceRender::updateData(const std::string& text) {
  if (text == value_->text()) return;
  bool first = value_->text().empty();
  value_->setText(text);
  if (first) return;
  value_->stopAllActions();
  value_->runAction(act::sequence({act::scaleTo(0.1f, 1.35f), act::scaleTo(0.1f, 1)}));
}

// --- energy

void GameEnergryTipPanel::ctor() {
  MMNode::ctor();
  lastRecovery_ = g_timeManager->getTime();
  cycle_ = g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER_CYCLE");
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
  askForRecovery();
}

void GameEnergryTipPanel::askForRecovery() {
  // Once after each point that should have come back, and seldom when nobody tells: a question brings a lost link back.
  constexpr int64_t kSeldom = 60;
  if (cycle_ <= 0) return;
  int64_t wait = std::max(kSeldom, lastRecovery_ + cycle_ - g_timeManager->getTime() + 1);
  performWithDelay(
      [this] {
        g_socketManager->request<proto::EnergyRecoveryRes>(
            proto::EnergyRecoveryReq(), this,
            [this](const proto::EnergyRecoveryRes& reply) {
              lastRecovery_ = reply.last_recover_time();
              refresh();
              askForRecovery();
            },
            [this](const RequestFailure&) { askForRecovery(); },
            {.noWait = true, .ownErrors = true, .safeToRepeat = true});
      },
      float(wait));
}

void GameEnergryTipPanel::refresh() {
  const ClientPlayer& player = g_roleData->player;
  const ClientDailyStats& stats = g_roleData->stats;
  int64_t missing = player.max_energy - player.energy;
  bool full = missing <= 0 || cycle_ <= 0;
  background_->setContentSize({398, full ? 130.f : 212.f});
  lines_[0]->setText(getTxt("d00125") + toText(int64_t(stats.hadBuySprintNum)) + "/" +
                     toText(int64_t(std::max(0, stats.maxBuySprintNum))));
  if (full) {
    lines_[1]->setText(getTxt("d00129"));
    lines_[2]->setText("");
    lines_[3]->setText("");
    return;
  }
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
  nobility_ = add(GameResourceRender::Nobility);
  if (!g_config.IS_APP_PACK) addEnergyTip();

  clock_ = make<Node>();
  float y = g_gameManager->getRightTopPos().y - 42;
  float right = g_gameManager->getRightTopPos().x;
  hour_ = createMMLabel("", 22, {right - 62, y});
  dots_ = createMMLabel(":", 22, {right - 42, y});
  minute_ = createMMLabel("", 22, {right - 22, y});
  for (auto& label : {hour_, dots_, minute_}) clock_->addChild(label);
  addChild(clock_);
  schedule([this] { updateClock(); }, 0.5f);

  showSmall(false);
  showItems({true, true, true, true, false});
  updateInfoData();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameResourcePanel::onPlayerChange);
}

void GameResourcePanel::addEnergyTip() {
  energyTip_ = make<GameEnergryTipPanel>();
  energyTip_->setVisible(false);
  auto hold = createTransparentButton(-40, 0, 110, 44);  // beside the plus sign
  hold->setCoolTime(0);
  hold->onTouch([this](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Began && g_roleData->stats.maxBuySprintNum <= 0)
      g_socketManager->sendMsg(proto::QueryBuyEnergyReq(), {.noWait = true});
    energyTip_->setPosition(energy_->toWorld({-300, -30}));
    energyTip_->setVisible(phase == TouchPhase::Began || phase == TouchPhase::Moved);
  });
  energy_->addChild(hold, 5);
}

// The tip lies in front of everything that surrounds the bar.
void GameResourcePanel::onEnter() {
  if (energyTip_) g_LayerManager->dragLayer->addChild(energyTip_);
}

void GameResourcePanel::onExit() {
  if (energyTip_) energyTip_->removeFromParent();
  ResourceBar::onExit();
}

void GameResourcePanel::updateClock() {
  if (dots_->isVisible()) {
    auto date = g_timeManager->getDate();
    hour_->setText(format("%02d", date.hour));
    minute_->setText(format("%02d", date.min));
  }
  dots_->setVisible(!dots_->isVisible());
}

void GameResourcePanel::showItems(const ResourceItems& items) {
  Node* nodes[] = {gold_.get(), diamonds_.get(), energy_.get(), clock_.get(), nobility_.get()};
  for (size_t i = 0; i < items.size(); ++i) nodes[i]->setVisible(items[i]);
  placeItems();
}

void GameResourcePanel::showSmall(bool small) {
  small_ = small;
  for (auto& render : {gold_, diamonds_, energy_, nobility_}) render->showSmall(small);
  placeItems();
}

// Small ones stand in the middle above a screen, the others beside the player's head.
void GameResourcePanel::placeItems() {
  bool third = energy_->isVisible() || nobility_->isVisible();  // never both
  int count = gold_->isVisible() + diamonds_->isVisible() + third;
  float step = small_ ? 190 : 212;
  Vec2 place{small_ ? g_gameManager->screenCenter().x - step * float(count - 1) / 2 : 480,
             g_gameManager->getLeftTopPos().y - (small_ ? 40 : 38)};
  for (auto& render : {gold_, diamonds_, energy_, nobility_}) {
    render->setPosition(place);
    if (render->isVisible()) place.x += step;
  }
}

void GameResourcePanel::updateInfoData() {
  const ClientPlayer& player = g_roleData->player;
  energy_->updateData(toText(player.energy) + "/" + toText(player.max_energy));
  gold_->updateData(getShowNum(player.gold));
  diamonds_->updateData(getShowNum(player.diamond));
  if (Row row = g_dataManager->getRow("nobility_level_info", player.nobility_level, "level"))
    nobility_->updateData(getShowNum(player.nobility_exp) + "/" + getShowNum(row.integer("exp")));
}

}  // namespace zaro
