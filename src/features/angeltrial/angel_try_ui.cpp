#include "features/angeltrial/angel_try_ui.h"

#include "engine/action.h"
#include "engine/sprite.h"
#include "features/angeltrial/buff_shop.h"
#include "features/angeltrial/fast_battle.h"
#include "features/angeltrial/treasure_panel.h"
#include "proto/battle.pb.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/player_card_open.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"
#include "widgets/mode_help.h"
#include "widgets/rank_row.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kReset = 329729;  // the server has begun a new trial
constexpr int kAssets[] = {COST_COIN_TYPE, COST_CASH_TYPE, COST_ANGEL_TRY_COIN_TYPE};

void AngelTryUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  tower_ = make<AngelTrainTowerPanel>(
      AngelTrainTowerPanel::Handlers{[this](const Row& floor) { setOut(floor); }, [this] { arrive(); },
                                     [this] { buffs_->setStarNum(g_angelTrain->stars, true); }});
  addChild(tower_);
  buildBar();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &AngelTryUI::onPlayer);
  g_socketManager->request<proto::QueryAngeltrialsBuffRes>(
      proto::QueryAngeltrialsBuffReq(), this,
      [this](const proto::QueryAngeltrialsBuffRes& reply) {
        g_angelTrain->buffs.emplace(reply.angeltrialsbuffs().begin(), reply.angeltrialsbuffs().end());
        buffs_->setBuff();
      },
      {}, {.noWait = true, .safeToRepeat = true});
  auto open = data.getOr<AngelTryOpen>();
  if (open.fight) comeBack(*open.fight);
  if (open.showRank) openRank();
}

// The tower still shows the floor of the fight; after a victory the climber goes on from there.
void AngelTryUI::comeBack(const FightEnd& end) {
  auto* reply = end.resultAs<proto::AngelTrialsOutRes>();
  if (!reply) return;
  g_angelTrain->take(*reply);
  bool won = reply->success();
  g_alertManager->floatMsg(getTxt(won ? "d00286" : "d00287"), C3_YELLOW);
  if (!won) g_angelTrain->oldStars = -1;
  refreshBar();
  if (won) tower_->closeEventPanelHdr(true);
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
  float x = 330;
  for (int type : kAssets) {
    assets_.push_back(make<ResIconNum>(type, 0));
    place(assets_.back(), x, 27);
    x += 200;
  }
  auto button = [&](const char* picture, const char* name, float x, std::function<void()> click) {
    auto made = createButton(g_load_ui + picture, "", {}, name);
    made->setScale(0.86f);
    made->setOnClickHandlerWithSound([this, click = std::move(click)] {
      if (!tower_->getIsMoving()) click();
    });
    place(made, x, 62);
  };
  button("angelTrainSceneRankBtn.png", "ANGEL_TRAIN_SCENE_RANK_BTN", width() - 170, [this] { openRank(); });
  button("angelTrainSceneShopBtn.png", "ANGEL_TRAIN_SCENE_SHOP_BTN", width() - 64, [] {
    g_functionType->openPlayerShop(FunctionType::ANGEL_TRAIN_TYPE_1, {.shopType = 4, .bigBg = "angelTrainShopBg"});
  });
  buffs_ = make<AngelTrainWishShowPanel>();
  place(buffs_, width(), height());
  doubleTip_ = createSprite(g_load_ui + "wonderfulActivity/doubleIcon.png");
  place(doubleTip_, 120, 84);
  refreshBar();
  schedule([this] { doubleTip_->setVisible(inPeriod(g_roleData->angel_double_switch)); }, 1);
}

void AngelTryUI::refreshBar() {
  points_->setText(toText(g_angelTrain->points));
  // Stars that still fly to the counter aren't there yet.
  buffs_->setStarNum(g_angelTrain->oldStars >= 0 ? g_angelTrain->oldStars : g_angelTrain->stars);
  for (size_t i = 0; i < assets_.size(); ++i) assets_[i]->updateNum(g_roleData->player.getAssetNum(kAssets[i]));
  doubleTip_->setVisible(inPeriod(g_roleData->angel_double_switch));
}

// --- a floor's event

void AngelTryUI::setOut(const Row& floor) {
  floor_ = floor;
  arrived_ = false;
  event_.reset();
  bool mayPass = floor.integer("event") == AngelTrainViewData::Battle && g_angelTrain->canCrash();
  if (!mayPass) askForEvent();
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
        failure.status ? onRefused(failure.status) : tower_->repositionAvtHdr();
      },
      {.ownErrors = true});
}

void AngelTryUI::arrive() {
  arrived_ = true;
  bool mayPass = floor_.integer("event") == AngelTrainViewData::Battle && g_angelTrain->canCrash();
  if (!mayPass) return meet();
  make<AngelTrainFastBattleDialog>([this] { askForEvent(); },
                                   [this] {
                                     refreshBar();
                                     tower_->closeEventPanelHdr(true);
                                   })
      ->show(*this);
}

void AngelTryUI::meet() {
  if (!arrived_ || !event_) return;
  auto event = *std::exchange(event_, std::nullopt);
  switch (event.event()) {
    case AngelTrainViewData::Treasure: return openTreasure(event);
    case AngelTrainViewData::Battle: return openBattle(event);
    case AngelTrainViewData::Shop: return openShop(event);
    default: tower_->repositionAvtHdr();
  }
}

// What was kept here is no longer so: the next visit asks anew.
void AngelTryUI::onRefused(int status) {
  g_angelTrain->known = false;
  if (status == kReset) {
    MMAlert::show(getTxt("d00058"), {.ok = [this] { onCloseHandler(); }, .target = this});
    return;
  }
  g_alertManager->floatMsg(g_dataManager->getErrorMessage(status).content, C3_YELLOW);
  onCloseHandler();
}

void AngelTryUI::showPanel(const Ref<MMNode>& panel, std::function<void()> back) {
  closePanel();
  panel_ = panel;
  panelBack_ = std::move(back);
  panel->setPosition(width() / 2, height() / 2);
  addChild(panel, 50);
}

void AngelTryUI::closePanel() {
  if (panel_) std::exchange(panel_, nullptr)->removeFromParent();
  panelBack_ = {};
}

void AngelTryUI::openTreasure(const proto::TriggerAngeltrialsEventRes& event) {
  auto open = [this, count = event.treasureevent().buycount()] {
    auto panel = make<AngelTrainSecretGemPanel>(count, floor_, [this](int newLevel) { finishFloor(newLevel); });
    showPanel(panel, [panel = panel.get()] { panel->leave(); });
  };
  if (event.treasureevent().prizes().empty()) open();
  else showRewards(event.treasureevent().prizes(), this, open);
}

void AngelTryUI::openBattle(const proto::TriggerAngeltrialsEventRes& event) {
  showPanel(make<AngelTrainBattleSelectPanel>(
                event, [this](const TrialChoice& choice, MMSButton& button) { openLine(choice, button); }),
            [this] {
              closePanel();
              tower_->repositionAvtHdr();
            });
}

void AngelTryUI::openShop(const proto::TriggerAngeltrialsEventRes& event) {
  auto panel = make<AngelTrainSceneBuyBuffPanel>(
      event.buffshopevent(),
      AngelTrainSceneBuyBuffPanel::Handlers{[this] { refreshBar(); },
                                            [this](int buff, Vec2 from) { buffs_->addNewBuffHdr(buff, from); },
                                            [this](int newLevel) { finishFloor(newLevel); }});
  showPanel(panel, [panel = panel.get()] { panel->leave(); });
}

void AngelTryUI::finishFloor(int newLevel) {
  closePanel();
  g_angelTrain->level = newLevel;
  tower_->closeEventPanelHdr(false);
}

// --- the ways on

void AngelTryUI::openLine(const TrialChoice& choice, MMSButton& button) {
  spend<proto::AngeltrialsFightLiveRes>(
      button, proto::AngeltrialsFightLiveReq(), this, [choice](const proto::AngeltrialsFightLiveRes& reply) {
        g_angelTrain->myHeroLeftUnits.emplace(reply.units().begin(), reply.units().end());
        g_systemEventManager->openUI(UI_ANGEL_TRY_LINE, choice);
      });
}

void AngelTryUI::openRank() {
  g_socketManager->request<proto::AngeltrialsRankRes>(
      proto::AngeltrialsRankReq(), this, [this](const proto::AngeltrialsRankRes& reply) { showRank(reply); });
}

void AngelTryUI::showRank(const proto::AngeltrialsRankRes& reply) {
  std::vector<RankEntry> entries;
  int floors = int(AngelTrainViewData::floors().size());
  for (auto& row : reply.leadings()) {
    RankEntry& entry = entries.emplace_back();
    entry.rank = row.atrank(), entry.level = row.level(), entry.name = row.name();
    entry.picture = ClientPlayer::getGroupHeadUrl(row.avatar(), row.avatartype());
    entry.note = toText(int64_t(std::min(row.atlevel(), floors))) + getTxt("d00067");
    entry.value = toText(row.atpoints());
  }
  auto tapped = [rows = reply.leadings()](int index, Node&) {
    auto& row = rows[index];
    if (row.id() == g_roleData->player.id) return;
    PlayerCardOpen card{.player_id = row.id(), .nickname = row.name(), .avatar = row.avatar()};
    card.avatar_type = row.avatartype(), card.level = row.level(), card.rank = row.atrank();
    card.back = [] { g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1, AngelTryOpen{.showRank = true}); };
    g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO, card);
  };
  RankPanelStyle style{.title = getTxt("d00062"), .ownRank = reply.selfrank(), .hint = getTxt("d00063")};
  style.tapped = tapped;
  auto panel = make<RankPanel>(entries, style);
  auto rules = add_btn(g_load_ui + "btn/btn_green.png", "btn_trial_rules", panel->width() - 120, panel->height() - 108,
                       panel.get(), getTxt("c00231"), 22);
  rules->setOnClickHandlerWithSound(
      [this] { make<TryTypeHelpPanel>(TryTypeHelpPanel::HELP_TYPE_ANGEL_TRAIN)->show(*this); });
  std::string own =
      getTxt("d00065") + toText(g_angelTrain->points) + "  " + getTxt("d00066") + toText(int64_t(g_angelTrain->stars));
  add_txt(22, own, 230, 66, panel.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  panel->show(*this);
}

void AngelTryUI::onBackHandler() {
  if (auto back = panelBack_) back();
  else onCloseHandler();
}

}  // namespace zaro
