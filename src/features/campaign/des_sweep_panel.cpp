/*
 * Sorts the stage into one DesState by the player's level, VIP level and the stage's own record,
 * and builds the notes and buttons that go with it. Changes of stages or of the player lead back
 * to switchType(), which throws the content away and builds it again. Sweeps and resets go out
 * through spendInCampaign(): `keep` writes the reply into the campaign's model, and the news of
 * that brings the panel up to date. The panel holds the stage by a plain pointer, so the stage
 * must outlive it.
 */
#include "features/campaign/des_sweep_panel.h"

#include <algorithm>

#include "features/campaign/campaign_requests.h"
#include "features/campaign/des_sweep_alert.h"
#include "model/role_data.h"
#include "proto/campaign.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/level_line_open.h"
#include "shell/open/level_open.h"
#include "shell/open/trial_open.h"
#include "shell/ready_tasks.h"
#include "shell/shortage.h"
#include "shell/system_event_manager.h"
#include "tables/price_list.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

constexpr float kNoteY = 196, kButtonY = 66;
constexpr int kFightSteps[] = {10130, 10260, 10350}, kSweepStep = 12120;  // of the guide

Ref<Node> centred(const Ref<Node>& node, Vec2 place) {
  node->setAnchor(0.5f, 0.5f);
  node->setPosition(place);
  return node;
}

// Energy can be bought, unless the server or the package forbids it.
void offerEnergy() {
  if (g_config.IS_APP_PACK || g_roleData->isFunctionBlack(FunctionType::STRENGTHUI_TYPE)) {
    g_alertManager->floatMsg2(getTxt("all10001"));
  } else {
    g_functionType->openUIById(FunctionType::STRENGTHUI_TYPE);
  }
}

}  // namespace

// The first test that fits wins, so the order decides what the player is told. An elite stage with
// two stars and no attempts left is UsedUp, not NeedsStars, and so offers new attempts.
DesState DesSweepPanel::getCurType(const Stage& stage, DesType desType) {
  auto& player = g_roleData->player;
  if (desType == DesType::GOLD_TRY) return DesState::GoldTrial;
  // Either level is enough to unlock sweeping; both must fall short to end here.
  if (player.level < LevelManager::getSweepUnlockLevel() && player.vip < LevelManager::getSweepUnlockVip())
    return DesState::NoSweepYet;
  if (g_levelManager->levelLocked(stage)) return DesState::Locked;
  bool elite = g_levelManager->getLevelMode(stage.entry) == LevelManager::Mode_Elite;
  // Attempts are counted for elite stages alone, so a common stage cannot be used up.
  if (elite && g_levelManager->getLeftTimes(stage.entry) <= 0) return DesState::UsedUp;
  if (stage.star < 3) return DesState::NeedsStars;
  return player.vip < LevelManager::getSweep_10_Vip() ? DesState::SweepOnce : DesState::SweepMany;
}

void DesSweepPanel::ctor(Stage* stage, DesType desType) {
  setContentSize(kSize);
  stage_ = stage;
  desType_ = desType;
  addEventListener(STAGES_TOLD, this, &DesSweepPanel::switchType);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &DesSweepPanel::onPlayerChange);
  addEventListener(TASK_REFRESH_NOTIFY, this, &DesSweepPanel::onTasksChange);
  switchType();
}

// A new level or VIP level may allow more.
void DesSweepPanel::onPlayerChange(const FieldChanges&) {
  // Changes that leave the state as it is, such as spent energy, do not rebuild the buttons.
  if (getCurType(*stage_, desType_) != state_) switchType();
}

void DesSweepPanel::switchType() {
  state_ = getCurType(*stage_, desType_);
  if (content_) content_->removeFromParent();
  // These buttons went with the old content. Null tells onTasksChange() and requestReset() that
  // the present state has no such button.
  sweep_ = sweepMany_ = buy_ = tasks_ = nullptr;
  content_ = make<MMNode>();
  addChild(content_);
  auto text = [this](const std::string& text) { addNote(createMMLabel(text, 24, {}, {.color = C3_WHITE2})); };
  auto red = [](int64_t number) { return ContentItem{.text = " " + toText(number) + " ", .color = C3_RED1}; };
  switch (state_) {
    case DesState::GoldTrial: text(getTxt("z00202")); break;
    case DesState::NeedsStars: text(getTxt("z00204")); break;
    case DesState::Locked:
      addNote(createContentNode({red(stage_->info.integer("unlock_level")), {.text = getTxt("z00208")}}));
      break;
    case DesState::NoSweepYet:
      addNote(createContentNode({{.text = getTxt("z00222")},
                                 red(LevelManager::getSweepUnlockLevel()),
                                 {.text = getTxt("z00223")},
                                 red(LevelManager::getSweepUnlockVip()),
                                 {.text = getTxt("z00226")}}));
      break;
    case DesState::UsedUp: addAttempts(); break;
    case DesState::SweepOnce:
      addSweepButtons();
      text(getTxt("z00207", LevelManager::getSweep_10_Vip()));
      if (isElite()) addAttempts();
      break;
    case DesState::SweepMany:
      addSweepButtons();
      if (isElite()) addAttempts();
      break;
  }
  // Asks for the lock itself and not for the state, since NoSweepYet is tested earlier and can
  // hide that the stage is locked too. A locked stage never gets sweep buttons, so the place at 98
  // is free.
  if (g_levelManager->levelLocked(*stage_)) offerTasks();
  addFightButton();
}

// Tasks bring the levels that the player still lacks for this stage.
void DesSweepPanel::offerTasks() {
  tasks_ = add_btn(g_load_ui + "btn/btn_blue.png", "btn_tasks", 98, kButtonY, content_.get(), getTxt("level_tasks"));
  // The tab is looked up on the press, as other tasks may be ready by then.
  tasks_->setOnClickHandlerWithSound([] { g_functionType->openUIById(FunctionType::TASK_TYPE, int(readyTaskTab())); });
  onTasksChange();
}

void DesSweepPanel::onTasksChange() {
  // The news comes in every state, also in those without this button.
  if (tasks_) tasks_->setVisible(readyTaskTab() != TaskTab::None);
}

void DesSweepPanel::addNote(const Ref<Node>& note) {
  note->setAnchor(0, 0.5f);
  note->setPosition(14, kNoteY);
  content_->addChild(note);
}

// For an elite stage "many" means whatever is left, say 3; otherwise it is 10. The button's text
// and the request both ask here and so agree.
int DesSweepPanel::timesOfMany() const { return isElite() ? g_levelManager->getLeftTimes(stage_->entry) : 10; }

void DesSweepPanel::addSweepButtons() {
  sweep_ = add_btn(g_load_ui + "btn/btn_blue.png", "btn_sweep", 98, kButtonY, content_.get(), getTxt("z00211"));
  sweep_->setOnClickHandlerWithSound([this] { requestSweepData(false); });
  // The guide gets the same action as the button.
  g_newGuideManager->setCheckPoint(kSweepStep, sweep_.get(), UI_LEVEL_DES, [this] { requestSweepData(false); });
  sweepMany_ = add_btn(g_load_ui + "btn/btn_blue.png", "btn_sweep_10", 290, kButtonY, content_.get(),
                       getTxt("z00213") + toText(timesOfMany()) + getTxt("z00214"));
  sweepMany_->setOnClickHandlerWithSound([this] { requestSweepData(true); });
}

// Usually the line stands at the right edge, because a note may fill the left. When the attempts
// are used up there is no note, so it moves to the left and the button to buy more follows it.
void DesSweepPanel::addAttempts() {
  int left = g_levelManager->getLeftTimes(stage_->entry);
  bool usedUp = state_ == DesState::UsedUp;
  auto line = createContentNode({{.text = getTxt("z00215"), .color = C3_WHITE2},
                                 {.text = toText(left), .color = usedUp ? C3_RED1 : C3_GREEN},
                                 {.text = "/" + toText(stage_->maxcount)}});
  line->setAnchor(1, 0.5f);
  line->setPosition(kSize.width - 20, kNoteY);
  if (usedUp) {
    line->setAnchor(0, 0.5f);
    line->setX(14);
    // Placed by the width of the line: one of 150 ends at 164 and puts the button at 200.
    buy_ = add_btn(g_load_ui + "btn/addBtn_green.png", "btn_buy_times", line->width() + 50, kNoteY, content_.get());
    buy_->setOnClickHandlerWithSound([this] { buyAttempts(); });
  }
  content_->addChild(line);
}

void DesSweepPanel::addFightButton() {
  // What a fight costs stands over its button.
  auto energy = createContentNode({{.text = getTxt("z00221"), .color = C3_WHITE2},
                                   {.picture = g_load_ui + "img/costIcon2.png", .scale = 0.7f},
                                   {.text = "x" + stage_->info.text("energy"), .fontSize = 26}});
  content_->addChild(centred(energy, {kSize.width - 130, kButtonY + 68}));
  enter_ = add_btn(g_load_ui + "btn_fight.png", "btn_enter", kSize.width - 130, kButtonY, content_.get(),
                   getTxt("c00001"), 34);
  enter_->setOnClickHandlerWithSound([this] {
    // Tests the lock and not state_, which may be NoSweepYet or GoldTrial for a locked stage.
    if (!g_levelManager->levelLocked(*stage_)) return goLine();
    g_alertManager->popupMsg(stage_->info.text("unlock_level") + getTxt("z00208"), C3_YELLOW);
  });
  for (int step : kFightSteps) g_newGuideManager->setCheckPoint(step, enter_.get(), UI_LEVEL_DES, [this] { goLine(); });
}

// --- sweeping

void DesSweepPanel::requestSweepData(bool many) {
  // With single sweeps only, the larger button leads to the question about charging, or to a
  // message where charging is forbidden, and nothing is sent.
  if (many && state_ == DesState::SweepOnce && !g_config.IS_APP_PACK) {
    if (g_roleData->isFunctionBlack(FunctionType::CHARGE_TYPE)) {
      g_alertManager->popupMsg(getTxt("all10002"));
    } else {
      MMAlert::show(
          getTxt("z00210"),
          {.ok = [] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); }, .isCancel = true, .target = this});
    }
    return;
  }
  int times = many ? timesOfMany() : 1;
  // The energy must cover the whole number. At 6 a sweep, ten need 60; with 59 none is sent, and
  // energy is offered instead.
  if (g_roleData->player.energy < times * stage_->info.integer("energy")) return offerEnergy();
  proto::LevelCleanReq request;
  request.set_level(stage_->entry);
  request.set_times(times);
  // Holds the entry and not the panel, because the reply may come after the panel has gone; the
  // stage is then looked up anew.
  auto keep = [entry = stage_->entry](const proto::LevelCleanRes& reply) {
    Stage* stage = g_levelManager->getLevelByID(entry);
    if (!stage || g_levelManager->getLevelMode(entry) != LevelManager::Mode_Elite) return;
    // When no attempts were left, the server's count replaces ours. Otherwise each drop stands for
    // one sweep: a count of 1 and two drops make 3.
    stage->count =
        reply.flag() == proto::LevelCleanRes::NO_ATTEMPTS_LEFT ? reply.times() : stage->count + reply.drops_size();
  };
  // May use the panel, since spendInCampaign() calls it only while the panel is running. The
  // buttons may have been rebuilt by then, so it does not touch them.
  auto show = [this](const proto::LevelCleanRes& reply) {
    if (reply.flag() == proto::LevelCleanRes::NO_ATTEMPTS_LEFT) g_alertManager->popupMsg(getTxt("z00225"), C3_YELLOW);
    else make<DesSweepAlert>(reply, stage_->entry)->show(*parent());
  };
  // The pressed button must be first in the list, which is how spendInCampaign() knows it. The
  // other two are held off as well, so that no second sweep or fight starts meanwhile.
  MMSButton *pressed = many ? sweepMany_.get() : sweep_.get(), *other = many ? sweep_.get() : sweepMany_.get();
  spendInCampaign<proto::LevelCleanRes>({pressed, other, enter_.get()}, request, this, keep, show);
}

// --- new attempts

void DesSweepPanel::buyAttempts() {
  // The price depends on how often this stage was reset already; zero or less means that no
  // further reset is for sale.
  int64_t price = getCostNum(g_dataManager->getVariables("LEVEL_RESET_COST"), stage_->reset_count);
  if (price <= 0) {
    g_alertManager->popupMsg(getTxt("z00227"), C3_YELLOW);
    return;
  }
  if (!canPay(COST_CASH_TYPE, price)) return;
  auto question = make<MMNode>();
  question->addChild(centred(createContentNode({{.text = getTxt("z00217")},
                                                {.picture = g_load_ui + "img/costIcon9.png", .scale = 0.8f},
                                                {.text = "x" + toText(price) + " ", .color = C3_YELLOW_GOLD},
                                                {.text = getTxt("z00218")}}),
                             {0, 24}));
  question->addChild(createMMLabel(getTxt("z00219") + toText(stage_->reset_count) + getTxt("z00220"), 24, {0, -24},
                                   {.color = C3_WHITE2}));
  MMAlert::show(question, {.ok = [this] { requestReset(); }, .isCancel = true, .target = this});
}

// spendInCampaign() dereferences the first button it is given, so a null buy_ must stop here.
void DesSweepPanel::requestReset() {
  if (!buy_) return;  // a new day has brought attempts while the player was asked
  proto::LevelResetReq request;
  request.set_level(stage_->entry);
  auto keep = [entry = stage_->entry](const proto::LevelResetRes& reply) {
    if (Stage* stage = g_levelManager->getLevelByID(entry)) {
      // All attempts are free again, while the server's number of resets sets the next price.
      // There is nothing to show afterwards, as the rebuilt panel has the new attempts.
      stage->count = 0;
      stage->reset_count = reply.reset_count();
    }
  };
  spendInCampaign<proto::LevelResetRes>({buy_.get()}, request, this, keep, {});
}

// --- fighting

void DesSweepPanel::goLine() {
  if (state_ == DesState::UsedUp) {
    g_alertManager->popupMsg(getTxt("z00216"), C3_YELLOW);
    return;
  }
  // One fight is paid for here, whatever number of sweeps the panel offers.
  if (g_roleData->player.energy < stage_->info.integer("energy")) return offerEnergy();
  // A gold trial has a line-up screen of its own, but is told the stage in the same way.
  g_systemEventManager->openUI(desType_ == DesType::GOLD_TRY ? UI_COIN_LINE : UI_LEVEL_LINE,
                               LevelLineOpen{.dstLevel = stage_->entry});
}

}  // namespace zaro
