/*
 * Shows the player's standing in the cross-server arena and leads to the next fight. What it draws
 * is read afresh from the state behind g_crossArena: on entering, on CROSS_ARENA_TOLD and when the
 * countdown ends. status() reduces that state to three cases, and the start button's picture and
 * click both follow from it. A search runs from that button through the enemy box's animation to
 * the line-up window, while an enemy who already waits goes there through resume().
 */
#include "features/crossarena/kf_arena_ui.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "proto/asset_type.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/crossarena_open.h"
#include "shell/open/store_open.h"
#include "shell/replay.h"
#include "shell/shortage.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/arena/arena_rows.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/mode_help.h"

namespace zaro {

constexpr Size kWindow{1120, 590};
constexpr float kStartScale = 0.84f;

void KFArenaUI::ctor(const OpenArgs& data) {
  open_ = data.getOr<KFArenaOpen>();
  uiLayerBg = "arenaBigBg";
  BaseUI::ctor(data, {.background = "commonBigBg1",
                      .backgroundSize = kWindow,
                      .title = getTxt("m00025"),
                      .backButton = true,
                      .closeButton = false,
                      .helpButton = true,
                      .showResources = true,
                      .resources = {true, true, false, true}});
  buildTop();
  buildBottom();
  refreshFights();
  addEventListener(CROSS_ARENA_TOLD, this, &KFArenaUI::onTold);
  addEventListener(WYL_LINE_BACK, this, &KFArenaUI::onLineBack);
  g_socketListener->addEventListener<proto::BattlefieldSeasonPrizeQueryRes>(this, &KFArenaUI::onSeason);
}

void KFArenaUI::buildTop() {
  topPanel_ = make<KFArenaTopPanel>();
  topPanel_->setPosition(20, 280);
  addChild(topPanel_);
  prizes_ = make<KFArenaXZPage>();
  prizes_->setPosition(312, 300);
  addChild(prizes_);
  auto coins = make<CostNode>(COST_KUA_ARENA_TYPE);
  coins->setPosition(830, 504);
  addChild(coins);
  auto button = [this](const char* title, const char* name, float y, std::function<void()> click) {
    auto button = add_btn(g_load_ui + "btn/btn_blue.png", name, 984, y, this, getTxt(title));
    button->setOnClickHandlerWithSound(std::move(click));
    return button;
  };
  shopBtn_ = button("m00001", "kfArena_btn_shop_click", 470, [] {
    g_functionType->openPlayerShop(FunctionType::KUA_SERVER_ARENA,
                                   {.shopType = STORE_TYPE_KARENA, .bigBg = "arenaBigBg"});
  });
  recordsBtn_ = button("m00002", "kfArena_btn_battle_record_click", 398, [this] { showReports(); });
  marketBtn_ = button("m00003", "kfArena_btn_reward_click", 326, [this] { showMarket(); });
}

void KFArenaUI::buildBottom() {
  constexpr Size area{1060, 250};
  constexpr float middle = area.width / 2, row = 216, boxes = 24;
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, area, {0, 0});
  ground->setPosition((kWindow.width - area.width) / 2, 30);
  addChild(ground);
  cooldown_ = add_txt(24, "", 110, row, ground.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_2});
  auto caption = add_txt(24, getTxt("m00005"), 650, row, ground.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_2});
  fights_ = add_txt(24, "", 656 + caption->width(), row, ground.get(), {.anchor = {0, 0.5f}});
  addBtn_ = add_btn(g_load_ui + "btn/addBtn_green.png", "btn_add_fights", 900, row, ground.get());
  addBtn_->setOnClickHandlerWithSound([this] { buyFights(); });
  auto own = make<KFArenaHeroBox>();
  own->setPosition(middle - 80 - own->width(), boxes);
  ground->addChild(own);
  vsImg_ = add_img(g_load_ui + "kfArena_vs.png", "", middle, boxes + own->height() / 2, ground.get());
  vsImg_->setScale(0.7f);
  enemyBox_ = make<KFArenaHeroInfoBox>();
  enemyBox_->setPosition(middle + 80, boxes);
  ground->addChild(enemyBox_);
  startBtn_ = add_btn(g_load_ui + "kfArena_btn_start.png", "btn_start_search", middle + 80 + own->width() / 2,
                      boxes + own->height() / 2, ground.get());
  startBtn_->setOnClickHandlerWithSound([this] { onStart(); });
  wait_ =
      add_txt(34, "", startBtn_->width() / 2, startBtn_->height() / 2 + 16, startBtn_.get(), {.color = C3_YELLOW_2});
}

void KFArenaUI::onEnter() {
  BaseUI::onEnter();
  const proto::BattlefieldQueryRes& arena = **g_crossArena;
  // Null both when no fight came before and when the extra is of another kind; the medal is then
  // drawn without the animation.
  auto* before = dynamic_cast<CrossFight*>(open_.before.get());
  if (before) topPanel_->playStar(before->medal, medalOf(arena));
  else topPanel_->refreshStart(medalOf(arena));
  prizes_->refreshPage(arena.medal_level(), arena.medal_prize_level());
  if (!arena.enemy().empty()) resume();
}

// A visible start button means that no search is running and no line-up is being opened, so a
// message that arrives during either does not begin a second one.
void KFArenaUI::onTold() {
  const proto::BattlefieldQueryRes& arena = **g_crossArena;
  // playStar stores the new medal before its animation begins, so a message that repeats this
  // medal does not cut the animation short.
  if (topPanel_->medal() != medalOf(arena)) topPanel_->refreshStart(medalOf(arena));
  prizes_->update(arena.medal_level(), arena.medal_prize_level());
  refreshFights();
  // An enemy was found although the search's answer got lost.
  if (!arena.enemy().empty() && startBtn_->isVisible()) resume();
}

void KFArenaUI::onSeason(const proto::BattlefieldSeasonPrizeQueryRes& season) {
  auto text = make<MMNode>();
  text->addChild(createMMLabel(getTxt("cross_season_over", season.medal_level()), 26, {0, 30}));
  auto prizes = make<MMRewardPanelRender>(season.prizes());
  prizes->setPosition(-prizes->width() / 2, -20);
  text->addChild(prizes);
  MMAlert::show(text, {.target = nullptr});
}

void KFArenaUI::onHelpHandler() {
  auto help = make<TryTypeHelpPanel>(TryTypeHelpPanel::HELP_TYPE_KF_ARENA);
  help->show(*this);
  help->setY(help->y() - 30);  // below the resource bar
}

void KFArenaUI::close() {
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::CrossArena, prizes_->getRewardNum() > 0);
  BaseUI::close();
}

// --- fights left

KFArenaUI::Status KFArenaUI::status() const {
  if ((*g_crossArena)->fight_count() <= 0) return NoFights;
  return (*g_crossArena)->cd_time() > g_timeManager->getTime() ? Cooling : Ready;
}

void KFArenaUI::refreshFights() {
  const proto::BattlefieldQueryRes& arena = **g_crossArena;
  Status now = status();
  // Asked apart from status(), where having no fights left wins over a running cooldown. With 0
  // fights and time still to wait, status() gives NoFights, yet the cooldown text is shown and the
  // countdown goes on unseen.
  bool cooling = arena.cd_time() > g_timeManager->getTime();
  // Indexed by Status, so the order must be that of the enum: Ready, Cooling, NoFights.
  constexpr const char* pictures[] = {"kfArena_btn_start", "kfArena_btn_waiting", "kfArena_btn_fight"};
  startBtn_->setNormalPicture(g_load_ui + pictures[now] + ".png");
  startBtn_->setEnabled(now != NoFights);
  // This method runs again and again, so the old breathing is stopped and the scale set back
  // before a new one starts; else they would pile up.
  startBtn_->stopAllActions();
  startBtn_->setScale(kStartScale);
  if (now != NoFights)
    breath(startBtn_.get(), {.forever = true, .scale = 1.03f * kStartScale, .baseScale = kStartScale});
  cooldown_->setText(cooling ? getTxt("m00006") : now == Ready ? getTxt("m00007") : "");
  wait_->setVisible(now == Cooling);
  // At its end the countdown draws this part again, which turns Cooling into Ready without a
  // message from the server. A cd_time equal to the present time already counts as over.
  if (cooling) wait_->countDown(arena.cd_time(), {.format = getTimeStr5, .finished = [this] { refreshFights(); }});
  else wait_->stopCountDown();
  fights_->setText(toText(arena.fight_count()) + "/" + g_dataManager->getVariables("BATTLEFIELD_FIGHT_DEFAULT_COUNT"));
  addBtn_->setVisible(arena.cost() >= 0);
  addBtn_->stopAllActions();
  addBtn_->setScale(1);
  if (now == NoFights && arena.cost() > 0) breath(addBtn_.get(), {.forever = true, .scale = 1.05f});
}

void KFArenaUI::buyFights() {
  // Read once, so the question and the canPay check use the same number even if the arena's state
  // changes while the question is open.
  int64_t price = (*g_crossArena)->cost();
  auto buy = [this, price] {
    if (canPay(COST_CASH_TYPE, price))
      spend<proto::BattlefieldBuyFightRes>(*addBtn_, proto::BattlefieldBuyFightReq(), this, {});
  };
  auto question =
      createContentNode({{.text = getTxt("c00022")},
                         {.picture = ClientPlayer::getCostIcon(COST_CASH_TYPE), .scale = 0.8f},
                         {.text = toText(price) + getTxt("c00023") +
                                  g_dataManager->getVariables("BATTLEFIELD_FIGHT_BUY_COUNT") + getTxt("c00024")}});
  MMAlert::show(question, {.ok = buy, .isCancel = true, .target = this});
}

// --- the enemy

void KFArenaUI::onStart() {
  // A tap cannot get here with NoFights, because refreshFights disables the button, so what is
  // left is Cooling. Paying ends the wait but begins no search: the player taps again once the
  // state is Ready.
  if (status() == Ready) return search();
  int64_t price = g_dataManager->getVariableInt("BATTLEFIELD_FIGHT_CD_COST");
  auto clear = [this, price] {
    if (canPay(COST_CASH_TYPE, price))
      spend<proto::BattlefieldResetCdRes>(*startBtn_, proto::BattlefieldResetCdReq(), this, {});
  };
  MMAlert::show(priceQuestion(price, "m00010"), {.ok = clear, .isCancel = true, .target = this});
}

void KFArenaUI::search() {
  startBtn_->setVisible(false);
  enemyBox_->start();
  // off_ keeps these buttons held until it is cleared, by nobody() or by openLine().
  for (auto& button : {shopBtn_, recordsBtn_, marketBtn_}) off_.push_back(button->hold());
  // The way back for an empty reply and a failed request alike. It undoes the three steps above,
  // so the player can try again.
  auto nobody = [this] {
    off_.clear();
    enemyBox_->cancel();
    startBtn_->setVisible(true);
  };
  auto found = [this, nobody](const proto::BattlefieldGetEnemyRes& reply) {
    if (reply.enemy().empty()) {
      g_alertManager->floatMsg(getTxt("cross_no_enemy"), C3_YELLOW);
      return nobody();
    }
    enemyBox_->willStop(reply.enemy(0), [this] {
      // The pulse takes 0.5 + 0.5 seconds and ends on the picture's usual scale of 0.7. The
      // line-up opens after 1.2, which leaves a rest of 0.2.
      vsImg_->runAction(act::sequence({act::scaleTo(0.5f, 0.84f), act::scaleTo(0.5f, 0.7f)}));
      performWithDelay([this] { openLine(false); }, 1.2f);
    });
  };
  g_socketManager->request<proto::BattlefieldGetEnemyRes>(proto::BattlefieldGetEnemyReq(), this, found,
                                                          [nobody](const RequestFailure&) { nobody(); },
                                                          {.safeToRepeat = true});
}

// Needs an enemy in the state, which both callers check. It passes true to openLine to go on with
// the line-up begun for this enemy; a fresh search passes false.
void KFArenaUI::resume() {
  startBtn_->setVisible(false);
  enemyBox_->refresh((*g_crossArena)->enemy(0));
  performWithDelay([this] { openLine(true); }, 0.1f);
}

void KFArenaUI::openLine(bool resume) {
  off_.clear();
  g_systemEventManager->openUI(UI_KF_LINE, KFLineOpen{.autoSave = resume});
}

void KFArenaUI::onLineBack(const std::string& lineType) {
  // Leaving the line-up closes the arena too, since the waiting enemy would lead straight back
  // there. KFLine sends the event before it runs its base class's back handler, so the short delay
  // lets that go first.
  if (lineType == LineType::STORE_TYPE_KFARENA) performWithDelay([this] { onCloseHandler(); }, 0.016f);
}

// --- the other buttons

void KFArenaUI::showReports() {
  spend<proto::BattlefieldQryFightRes>(
      *recordsBtn_, proto::BattlefieldQryFightReq(), this, [this](const proto::BattlefieldQryFightRes& reply) {
        std::vector<ReportEntry> entries;
        // Runs parallel to entries, so the index from the report panel finds its record. The
        // callback holds a copy, as the reply may be gone when a row is tapped.
        std::vector<int64_t> records;
        for (auto& fight : reply.fight_record()) {
          entries.push_back(reportEntryOf(fight, fight.result() == proto::FIGHT_WON));
          entries.back().district = fight.enemy_district();
          entries.back().kept = fight.reporter_id() != 0;
          records.push_back(fight.reporter_id());
        }
        make<BattleReport>(entries, [this, records](int index, MMSButton& button) {
          watchFight(button, records[size_t(index)], this, {.fightType = FightType::KF_ARENA});
        })->show(*this);
      });
}

void KFArenaUI::showMarket() {
  // The answer may come after the window is gone, so the callback holds a weak reference and then
  // opens nothing.
  g_heroMarket->ask([self = Weak<KFArenaUI>(this)] {
    if (self) make<KFArenaRentHeroPanel>()->show(*self.get());
  });
}

}  // namespace zaro
