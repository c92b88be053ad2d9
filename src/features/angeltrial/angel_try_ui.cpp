/*
 * Leads the climber from floor to floor and opens what waits there. The tower calls setOut when he
 * starts and arrive when he gets there; the event is usually asked for on the way, and meet opens
 * its panel once both have happened. One panel is open at a time, with its own way back and its
 * own handler for later answers. News of the trial runs through onTold, which compares the real
 * level with the shown one and closes what belongs to a finished floor.
 */
#include "features/angeltrial/angel_try_ui.h"

#include "engine/action.h"
#include "features/angeltrial/buff_shop.h"
#include "features/angeltrial/fast_battle.h"
#include "features/angeltrial/treasure_panel.h"
#include "features/angeltrial/trial_rank.h"
#include "net/net_manager.h"
#include "proto/battle.pb.h"
#include "proto/change.pb.h"
#include "proto/record.pb.h"
#include "proto/refusals.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "shell/function_type.h"
#include "shell/open/angeltrial_open.h"
#include "shell/open/store_open.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/chat_bubble.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"

namespace zaro {

// assets_ is filled in this order, and refreshBar pairs the two by index.
constexpr int kAssets[] = {COST_COIN_TYPE, COST_CASH_TYPE, COST_ANGEL_TRY_COIN_TYPE};

void AngelTryUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .announcementsOnTop = true});
  auto open = data.getOr<AngelTryOpen>();
  // Null unless the screen opens after a fight.
  auto* result = open.fight ? open.fight->resultAs<proto::AngelTrialsOutRes>() : nullptr;
  if (result) g_alertManager->floatMsg(getTxt(result->success() ? "d00286" : "d00287"), C3_YELLOW);
  // After a fight the tower still shows its floor, and the climber goes on from there.
  if (!result || !g_angelTrain->shownLevel) g_angelTrain->showAll();
  tower_ = make<AngelTrainTowerPanel>(
      AngelTrainTowerPanel::Handlers{[this](const Row& floor) { setOut(floor); }, [this] { arrive(); },
                                     [this] {
                                       g_angelTrain->showAll();
                                       buffs_->setStarNum(g_angelTrain->shownStars, true);
                                     }});
  addChild(tower_);
  buildBar();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &AngelTryUI::onPlayer);
  addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &AngelTryUI::onDoubleChange);
  addEventListener(TRIAL_TOLD, this, &AngelTryUI::onTold);
  if (!g_angelTrain->buffs) g_angelTrain->buffs.ask({}, true);
  // Called once by hand, to fill the bar and to notice a trial that is already over.
  onTold();
  if (open.showRank) openTrialRank(*this);
}

// --- what the server tells

// Whatever has led the trial on, and whether or not its answer arrived: no panel stays open on a floor that is done.
void AngelTryUI::onTold() {
  // While somebody holds a pause, news is passed over here; the end of the pause calls this again
  // to catch up.
  if (!pause_.expired()) return;
  refreshBar();
  if (!g_angelTrain->state->opened()) return endTrial();
  if (g_angelTrain->level() != g_angelTrain->shownLevel) {
    closePanel();
    if (dialog_) dialog_->close();
    return tower_->closeEventPanelHdr();
  }
  // The same floor is still on. The answer reaches the open panel through meet and panelNews_.
  if (panel_) askForEvent();  // something may have been sold there
}

std::shared_ptr<void> AngelTryUI::pause() {
  // The pointer owns nothing: its deleter just calls onTold when the last copy is dropped. The
  // weak reference covers a screen that has gone by then.
  std::shared_ptr<void> pause(this, [screen = Weak<AngelTryUI>(this)](void*) {
    if (screen && screen->isRunning()) screen->onTold();
  });
  pause_ = pause;
  return pause;
}

void AngelTryUI::endTrial() {
  // onTold can come here again and again; isOver_ lets the message appear once.
  if (!std::exchange(isOver_, true))
    MMAlert::show(getTxt("d00058"), {.ok = [this] { onCloseHandler(); }, .target = this});
}

// --- what the player holds

void AngelTryUI::buildBar() {
  addChild(make<ColorRect>(Size{width(), 54}, C3_BLACK, 165.f), 10);
  auto place = [this](const Ref<Node>& node, float x, float y) {
    node->setPosition(x, y);
    addChild(node, 11);
  };
  auto caption = createMMLabel(getTxt("d00071"), 26, {}, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  place(caption, 30, 27);
  points_ = createMMLabel("", 32, {}, {.anchor = {0, 0.5f}, .color = C3_GOLD});
  place(points_, 40 + caption->width(), 27);
  for (int type : kAssets) {
    assets_.push_back(make<ResIconNum>(type, 0));
    assets_.back()->setAnchor(0, 0.5f);
    place(assets_.back(), 0, 27);
    assets_.back()->setZOrder(60);  // in sight while an event's panel offers something
  }
  auto button = [&](const char* picture, const char* name, float x, std::function<void()> click) {
    auto made = createButton(g_load_ui + picture, "", {}, name);
    made->setScale(0.86f);
    made->setOnClickHandlerWithSound([this, click = std::move(click)] {
      // The buttons do nothing while the climber is on his way.
      if (!tower_->getIsMoving()) click();
    });
    place(made, x, 62);
  };
  button("angelTrainSceneRankBtn.png", "ANGEL_TRAIN_SCENE_RANK_BTN", width() - 170, [this] { openTrialRank(*this); });
  button("angelTrainSceneShopBtn.png", "ANGEL_TRAIN_SCENE_SHOP_BTN", width() - 64, [] {
    g_functionType->openPlayerShop(FunctionType::ANGEL_TRAIN_TYPE_1,
                                   {.shopType = STORE_TYPE_TRIALS, .bigBg = "angelTrainShopBg"});
  });
  buffs_ = make<AngelTrainWishShowPanel>();
  place(buffs_, width(), height());
  showDouble(true);
  // Passes on whether the tip is there now, so the clock can take it down but can't bring it up.
  schedule([this] { showDouble(doubleTip_ != nullptr); }, 1);
}

void AngelTryUI::refreshBar() {
  points_->setText(toText(g_angelTrain->state->points()));
  // Stars that still fly to the counter aren't there yet.
  int& stars = g_angelTrain->shownStars;
  // Lowers the shown number but doesn't raise it: 12 shown and 15 owned stays 12, while 9 owned
  // after a purchase gives 9.
  stars = std::min(stars, g_angelTrain->state->stars());
  buffs_->setStarNum(stars);
  float x = 330;
  for (size_t i = 0; i < assets_.size(); ++i) {
    assets_[i]->updateNum(g_roleData->player.getAssetNum(kAssets[i]));
    assets_[i]->setX(x);
    // Columns are at least 200 apart: an entry 150 wide takes 200, one of 220 takes 244.
    x += std::max(200.f, assets_[i]->width() + 24);
  }
}

// A time of double rewards ends by the clock, or when the server says so.
void AngelTryUI::showDouble(bool on) {
  auto& period = g_roleData->record().angel_double_switch();
  // The wish alone isn't enough, the period must be running as well. Nothing happens when the tip
  // already matches.
  on = on && inPeriod(period);
  if (on == (doubleTip_ != nullptr)) return;
  if (!on) return std::exchange(doubleTip_, nullptr)->removeFromParent();
  doubleTip_ = make<MMActivityTips>(ActivityPeriod{period.title(), period.content(), period.s_time(), period.e_time()});
  doubleTip_->setPosition(width() / 2 + 60, 84);
  addChild(doubleTip_, 11);
}

void AngelTryUI::onDoubleChange(const proto::ChangeNotification& change) {
  // A notice too short to hold the value counts as off.
  showDouble(change.data_size() > 3 && change.data(3) == 1);
}

// --- a floor's event

static bool mayPass(const Row& floor) {
  return floor.integer("event") == FloorEvent::Battle && g_angelTrain->canCrash();
}

void AngelTryUI::setOut(const Row& floor) {
  floor_ = floor;
  arrived_ = false;
  // An answer left from an earlier floor must not open a panel on this one.
  event_.reset();
  if (!mayPass(floor)) askForEvent();
}

void AngelTryUI::askForEvent() {
  proto::TriggerAngeltrialsEventReq request;
  request.set_level(int(floor_.integer("level")));
  request.set_event(int(floor_.integer("event")));
  g_socketManager->request<proto::TriggerAngeltrialsEventRes>(
      request, this,
      [this](const proto::TriggerAngeltrialsEventRes& reply) {
        event_ = reply;
        meet();
      },
      [this](const RequestFailure& failure) {
        // The climber can't stay at an event that the server refuses, so he goes back to his
        // floor.
        closePanel();
        tower_->repositionAvtHdr();
        // A failure without a status ends here, with no message of its own from this screen.
        if (!failure.status) return;
        if (failure.status != refusal::kTrialReset)
          g_alertManager->floatMsg(g_dataManager->getErrorMessage(failure.status).content, C3_YELLOW);
        g_angelTrain->state.ask();  // the player is on another floor by now
      },
      {.ownErrors = true, .safeToRepeat = true});
}

void AngelTryUI::arrive() {
  arrived_ = true;
  if (!mayPass(floor_)) return meet();
  // The three ways out of the dialog: fight after all, go back, or pass floors while a pause keeps
  // onTold quiet.
  auto dialog = make<AngelTrainFastBattleDialog>(AngelTrainFastBattleDialog::Handlers{
      [this] { askForEvent(); }, [this] { tower_->repositionAvtHdr(); }, [this] { return pause(); }});
  dialog_ = dialog.get();
  dialog->show(*this);
}

// Opens the event when the climber has arrived and the server has told, whichever comes last.
void AngelTryUI::meet() {
  if (!arrived_ || !event_) return;
  // Taken out of event_, so one answer is handled once.
  auto event = *std::exchange(event_, std::nullopt);
  // A panel that is already open gets the answer as news instead of being opened a second time.
  if (panel_) return panelNews_(event);
  switch (event.event()) {
    case FloorEvent::Treasure: return openTreasure(event);
    case FloorEvent::Battle: return openBattle(event);
    case FloorEvent::Shop: return openShop(event);
    default: tower_->repositionAvtHdr();
  }
}

// back runs when the player presses back while the panel is open; news gets each later answer for
// this floor.
void AngelTryUI::showPanel(const Ref<MMNode>& panel, std::function<void()> back, EventNews news) {
  panel_ = panel;
  panelBack_ = std::move(back);
  panelNews_ = std::move(news);
  panel->setPosition(width() / 2, height() / 2);
  addChild(panel, 50);
  onBackKey(panel.get(), [this] {  // its mask would keep the key, but lies below the back button
    // Under a covering layer the key does nothing, but it is still used up.
    if (!g_LayerManager->isCovered(g_LayerManager->uiLayer)) onBackHandler();
    return true;
  });
  if (doubleTip_) doubleTip_->setVisible(false);  // the panel needs its place
}

// Does no harm without a panel. With panelBack_ empty, back leaves the screen again.
void AngelTryUI::closePanel() {
  if (panel_) std::exchange(panel_, nullptr)->removeFromParent();
  panelBack_ = {};
  if (doubleTip_) doubleTip_->setVisible(true);
}

void AngelTryUI::openTreasure(const proto::TriggerAngeltrialsEventRes& event) {
  // The event is copied, because with prizes to show this runs after meet has returned and its own
  // event is gone.
  auto open = [this, event] {
    if (event.level() != g_angelTrain->shownLevel) return;  // left behind meanwhile
    auto panel = make<AngelTrainSecretGemPanel>(event.treasureevent().buycount(), floor_);
    showPanel(
        panel,
        [this, panel = panel.get()] {
          // Back is ignored while a draw is running.
          if (!panel->isDrawing()) onCloseHandler();  // the chest is still there when he comes back
        },
        [panel = panel.get()](auto& now) { panel->update(now.treasureevent().buycount()); });
  };
  if (event.treasureevent().prizes().empty()) open();
  else showRewards(event.treasureevent().prizes(), this, open);
}

void AngelTryUI::openBattle(const proto::TriggerAngeltrialsEventRes& event) {
  // Later answers are dropped: the choices stay as they were when the panel opened.
  showPanel(
      make<AngelTrainBattleSelectPanel>(event, [](const TrialChoice& choice) { openLine(choice); }),
      [this] {
        closePanel();
        tower_->repositionAvtHdr();
      },
      [](auto&) {});
}

void AngelTryUI::openShop(const proto::TriggerAngeltrialsEventRes& event) {
  auto panel = make<AngelTrainSceneBuyBuffPanel>(
      event.buffshopevent(), [this](int buff, const Ref<Node>& card) { buffs_->addNewBuffHdr(buff, card); });
  showPanel(
      panel, [panel = panel.get()] { panel->leave(); },
      [panel = panel.get()](auto& now) { panel->update(now.buffshopevent()); });
}

// --- the ways on

void AngelTryUI::openLine(const TrialChoice& choice) {
  auto open = [choice] { g_systemEventManager->openUI(UI_ANGEL_TRY_LINE, choice); };
  // The left units must be there before the line-up opens, as it shows their wounds; if they
  // aren't held yet, opening waits for the answer.
  auto& units = g_angelTrain->myHeroLeftUnits;
  if (units) open();
  else units.ask(open);
}

void AngelTryUI::onBackHandler() {
  // Calls a copy, because closePanel empties panelBack_ while the handler is still running.
  if (auto back = panelBack_) back();
  else onCloseHandler();
}

}  // namespace zaro
