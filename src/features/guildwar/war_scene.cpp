#include "features/guildwar/war_scene.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "features/guildwar/defence_lines.h"
#include "features/guildwar/lead_panel.h"
#include "features/guildwar/war_lines.h"
#include "features/guildwar/war_tips.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/battle.pb.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

constexpr float kPoll = 30;
constexpr RequestOptions kQuietly{.noWait = true, .safeToRepeat = true};

// Who has no more attacks on the boss comes back to hear so.
void tellLastBossFight(const FightEnd& end) {
  auto* boss = end.fight->extraAs<GuildBossFight>();
  if (boss && !end.isCancel && boss->completedTimes + 1 >= boss->totalTimes) g_alertManager->floatMsg(getTxt("x05028"));
}

}  // namespace

// --- both wars

void WarScene::build(WarMap::Zooms zooms) {
  war_ = g_war->war;
  g_systemEventManager->closeAllUI();
  map = make<WarMap>(zooms);
  map->setPosition(g_gameManager->getLeftBottomPos());
  addChild(map);
  uiLayer = make<Node>();
  addChild(uiLayer, 10);

  Vec2 corner = g_gameManager->getLeftTopPos();
  auto back = createButton(g_load_ui + "btn/backBtn2.png", "", {}, "return_test");
  back->setPosition(corner + Vec2{back->width() / 2, -back->height() / 2});
  auto leave = [] { g_functionType->openUIById(FunctionType::FRACTION_TYPE); };
  back->setOnClickHandlerWithSound(leave, "GameWinCloseClick");
  onBackKey(map.get(), [leave] { return leave(), true; });
  uiLayer->addChild(back);
  auto resource = [&](GameResourceRender::Type type, float x) {
    auto one = make<GameResourceRender>(type);
    one->showSmall(true);
    one->setPosition(corner + Vec2{x, -40});
    uiLayer->addChild(one);
    return one;
  };
  guildCoin = resource(GameResourceRender::GuildMoney, 850);
  guildAtri = resource(GameResourceRender::Nobility, 1040);

  myIslandPanel = make<SociatyBattleMyIslandPanel>(g_war->war);
  myIslandPanel->show(*g_LayerManager->maskLayer);  // over the chat
  qx_eventManager->addEventListener(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, &WarScene::onScreens);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, this, &WarScene::onPlayerChange);
  qx_eventManager->addEventListener(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, this, &WarScene::onShowIsland);
  qx_eventManager->addEventListener(show_open_mine, this, &WarScene::onOpenIsland);
  qx_eventManager->addEventListener(WAR_EVENT_GONE, map.get(), &WarMap::removeEventEle);
  updateResShow();
  showBars();
  openCloud();
  g_mediaManager->playBgMusic("BGM_Town1");
  onInitComplete();
  map->performWithDelay([this] { onShow(); }, 0.1f);
}

void WarScene::onExit() {
  if (g_warEntry) g_warEntry->forget(war_);  // nobody tells what happens there now
  myIslandPanel->removeFromParent();
  SocaityBattleLeadPanel::hide();
  BasicScene::onExit();
}

void WarScene::openCloud() {
  g_mediaManager->playEffect("level_ui_voice/level_cloud_open_close");
  auto clouds = playEffect(*uiLayer, "level_cloud_effect", "effect2", g_gameManager->screenCenter(), 100);
  clouds->setScale(2);
}

void WarScene::onShow() {
  ConsortiaBattleElement* place = checkContinueFight();
  if (!place)
    map->each<ConsortiaBattleCampsite>([&](auto& camp) {
      if (isSame(camp.guildData().member, ownGuild())) place = &camp;
    });
  if (place) map->focusAtBuild(*place, 0.4f, 0.5f);
  else map->focusAt({WarMap::kSize / 2, WarMap::kSize / 2}, 0.4f, 0.5f);
  poll();
  g_warEntry->boss(war_).ask({}, true);  // the map shows his face
  map->schedule([this] { poll(); }, kPoll);
  checkIntroduction();
  if (then_) then_();
}

// Once for each player on this device; the help shows it again.
void WarScene::checkIntroduction() {
  auto& player = g_roleData->player;
  std::string key = "guild_war_guide_" + toText(player.district) + "_" + toText(player.id);
  if (engine().store().getString(key) == "1") return;
  SocaityBattleLeadPanel::show(false);
  engine().store().setString(key, "1");
  engine().store().flush();
}

void WarScene::poll() { askEvents(); }

void WarScene::onTold() {
  updateResShow();
  poll();
  qx_eventManager->dispatchEvent(WAR_TOLD);
}

void WarScene::onBossTime() {
  map->each<ConsortiaBattleBoss>([](auto& boss) { boss.updateTimeShow(); });
}

void WarScene::askEvents() {
  RequestOptions options = kQuietly;
  options.service = kindOf(g_war->war).service;
  g_socketManager->request<proto::WarEventsRes>(
      proto::WarEventsReq(), this, [this](const proto::WarEventsRes& reply) { map->setEvents(reply.revents()); }, {},
      options);
}

void WarScene::showBars() {
  g_uiLayer->showRsHdr({true, true, false, true, false});
  g_uiLayer->showSmallResHdr(true);
  g_uiLayer->setPlayerInfoVisible(true);
}

void WarScene::onScreens(const bool& allClosed) {
  myIslandPanel->setVisible(allClosed);
  if (allClosed) showBars();
}

void WarScene::onShowIsland(const int& island) {
  if (auto* element = map->find(island)) map->focusAtBuild(*element, 0.5f, 1, -200);  // right of the panel
}

void WarScene::onOpenIsland(const int& island) {
  auto* element = dynamic_cast<ConsortiaBattleIsland*>(map->find(island));
  if (!element) return;
  map->focusAtBuild(*element, 0);
  element->open();
}

void WarScene::updateResShow() {
  auto& player = g_roleData->player;
  guildCoin->updateData(getShowNum(player.guild_money));
  auto nobility = [](int64_t level) { return g_dataManager->getRow("nobility_level_info", level, "level"); };
  guildAtri->updateData(
      toText(player.nobility_exp) + "/" +
      (nobility(player.nobility_level + 1) ? nobility(player.nobility_level).text("exp") : getTxt("all11003")));
}

// Below the upper left corner. A tap on it doesn't reach the sea.
void WarScene::addPlate(Vec2 at, Size size) {
  auto plate = createScale9Sprite(g_load_ui + "battle_info_bg.png", {20, 20, 20, 20}, size);
  plate->setPosition(g_gameManager->getLeftTopPos() + at);
  plate->setTouchHandler([](TouchPhase, Vec2) { return true; });
  uiLayer->addChild(plate);
}

Ref<MMSButton> WarScene::addTool(const std::string& picture, const char* name, std::function<void()> click) {
  auto button = createButton(g_load_ui + picture, "",
                             g_gameManager->getRightBottomPos() + Vec2{-70 - 120.f * float(tools_++), 70}, name);
  if (click) button->setOnClickHandlerWithSound(std::move(click));
  uiLayer->addChild(button);
  return button;
}

// The way to the other war's sea.
void WarScene::addOtherWar() {
  int other = g_war->war == War::First ? FunctionType::Sociaty_Wharf2 : FunctionType::Sociaty_Wharf;
  addTool("mainSceneImg/guildWarSail.png", "btn_other_war", [other] { g_functionType->openUIById(other); });
}

// --- the first war

void ConsortiaBattleScene::init(const OpenArgs& data) {
  open_ = data.getOr<WarMapOpen<proto::WarMapRes>>();
  then_ = open_.then;
  consortiaData = std::make_unique<ConsortiaBattleData>(open_.map);
  build({.far = 0.5f, .near = 1});
  for (auto& [entry, island] : consortiaData->islandList) {
    Row row = consortiaData->getIslandModelByEntry(entry);
    if (!row) continue;
    if (island.type == 1) {
      const WarGuildInfo* guild = consortiaData->getGuildInfoByMember(island.member);
      map->add(make<ConsortiaBattleCampsite>(row, guild ? *guild : WarGuildInfo()));
    } else if (island.type == 2) {
      map->add(make<ConsortiaBattleIsland>(row));
    } else if (island.type == 3) {
      map->add(make<ConsortiaBattleBoss>(row));
    }
  }
  map->onSettled([this] { requestIslandInfo(); });

  addTool("mainSceneImg/guildWarInfo.png", "btn_situation",
          [] { g_functionType->openUIByIdNotCheck(FunctionType::Sociaty_Battle_All_Info); });
  addBuffButton();
  addTool("mainSceneImg/mainBtnXingChen.png", "btn_war_help", [this] { myIslandPanel->showHelp(); });
  addOtherWar();

  Vec2 corner = g_gameManager->getLeftTopPos();
  addPlate({340, -84}, {490, 46});
  add_txt(24, getTxt("x05004"), corner.x + 140, corner.y - 84, uiLayer.get());
  battleInfoProgress =
      make<MMProcessBar>(g_load_ui + "guild_battle_progress_bg.png", g_load_ui + "guild_battle_progress.png");
  battleInfoProgress->setPosition(corner + Vec2{330, -84});
  uiLayer->addChild(battleInfoProgress);
  battleInfoProgressLabel = add_txt(24, "0%", corner.x + 520, corner.y - 84, uiLayer.get(), {.color = C3_GREEN});
  updateBattleProgress(false);

  qx_eventManager->addEventListener(FIRST_WAR_TOLD, this, &ConsortiaBattleScene::onTold);
  g_socketListener->addEventListener<proto::WarGiveUpRes>(this, &ConsortiaBattleScene::onGivenUp);
  g_socketListener->addEventListener<proto::WarEventGoneNtf>(this, &ConsortiaBattleScene::onEventGone);
  qx_eventManager->addEventListener(GUILD_WAR_BOSS_TIME_CHANGE, this, &ConsortiaBattleScene::onBossTime);
}

// What raises the guild's fighters, told while the button is held.
void ConsortiaBattleScene::addBuffButton() {
  auto button = addTool("mainSceneImg/guildWarBuff.png", "btn_war_buffs", {});
  buffs_ = createBMFontLabel(toText(int64_t(consortiaData->buffList.size())), g_load_assets + "fight/green_number.fnt",
                             {button->width() - 14, button->height() - 14});
  button->addChild(buffs_);
  setPressTip(*button, [this] { return make<ConsortiaBattleBuffTip>(consortiaData->buffList, true); });
}

void ConsortiaBattleScene::updateBattleProgress(bool animated) {
  double share = consortiaData->ownShare();
  battleInfoProgress->setProgress2(float(share), {.speed = animated ? 2.f : 0.f});
  battleInfoProgressLabel->rollText(int64_t(share * 1000 + 0.5), animated ? 0.5f : 0,
                                    {.format = [](int64_t value) { return rateToPercent(double(value) / 1000, 1); }});
}

void ConsortiaBattleScene::poll() {
  WarScene::poll();
  g_socketManager->request<proto::WarGuildsRes>(
      proto::WarGuildsReq(), this,
      [this](const proto::WarGuildsRes& reply) {
        for (auto& guild : reply.guilds()) consortiaData->saveGuildInfo(guild.member(), guild.mines());
        updateBattleProgress(true);
      },
      {}, kQuietly);
  requestIslandInfo();
}

void ConsortiaBattleScene::requestIslandInfo() {
  proto::WarIslandsReq request;
  map->each<ConsortiaBattleIsland>([&](auto& island) {
    if (map->isBuildInScreen(island)) request.add_ids(int(island.modelData().integer("entry")));
  });
  if (!request.ids_size()) return;
  g_socketManager->request<proto::WarIslandsRes>(
      request, this,
      [this](const proto::WarIslandsRes& reply) {
        for (auto& island : reply.islands()) {
          auto known = consortiaData->islandList.find(island.id());
          if (known == consortiaData->islandList.end()) continue;
          known->second.mines = island.mines();
          known->second.guild_occupancys.assign(island.guild_occupancys().begin(), island.guild_occupancys().end());
        }
        map->each<ConsortiaBattleIsland>([](auto& island) { island.updateIslandInfo(); });
      },
      {}, kQuietly);
}

void ConsortiaBattleScene::onTold() {
  consortiaData->update(*g_warEntry->first);
  updateBattleProgress(true);
  buffs_->setText(toText(int64_t(consortiaData->buffList.size())));
  WarScene::onTold();
}

void ConsortiaBattleScene::onGivenUp(const proto::WarGiveUpRes&) { g_alertManager->floatMsg(getTxt("x05040")); }

// Somebody else was first.
void ConsortiaBattleScene::onEventGone(const proto::WarEventGoneNtf& event) { map->removeEventEle(event.id()); }

// After a fight it goes on by itself; what was left earlier, the player is asked about.
ConsortiaBattleElement* ConsortiaBattleScene::checkContinueFight() {
  enum { AttackGoesOn = 1, MineWaits = 2 };
  const proto::WarMapRes& left = open_.map;
  WarMineRef mine{left.island_id(), left.mine_id(), left.mine_index()};
  ConsortiaBattleElement* place = map->find(mine.island_id);
  if (open_.fight) {
    const FightEnd& end = *open_.fight;
    auto* war = end.fight->extraAs<WarFight>();
    if (end.fight->fightType == FightType::GUILD_BATTLE_BOSS) {
      tellLastBossFight(end);
      map->each<ConsortiaBattleBoss>([&](auto& element) { place = &element; });
    } else if (end.fight->fightType == FightType::GUILD_BATTLE_EVENT) {
      if (war && !end.win) openEventAttack(war->event_id, true);
    } else if (left.state() == MineWaits) {
      openDefence(mine, left.cd());
    } else if (left.state() == AttackGoesOn) {
      openMineAttack(mine, true);
    }
    return place;
  }
  if (left.state() == AttackGoesOn)
    MMAlert::show(getTxt("x05021"),
                  {.ok = [mine] { openMineAttack(mine, true); },
                   .isCancel = true,
                   .cancel = [] { g_socketManager->sendMsg(proto::WarRetreatReq(), {.noWait = true}); },
                   .target = this});
  if (left.state() == MineWaits)
    MMAlert::show(getTxt("x05022"), {.ok = [mine, cd = left.cd()] { openDefence(mine, cd); },
                                     .isCancel = true,
                                     .cancel = [] { g_socketManager->sendMsg(proto::WarForgoReq(), {.noWait = true}); },
                                     .target = this});
  return place;
}

// --- the second war

void GuildBattleScene::init(const OpenArgs& data) {
  open_ = data.getOr<WarMapOpen<proto::WarMapRes2>>();
  then_ = open_.then;
  consortiaData = std::make_unique<GuildBattleData>(open_.map);
  Vec2 corner = g_gameManager->getLeftTopPos();
  robTimes_ = make<GameResourceRender>(GameResourceRender::RobTimes);
  robTimes_->onAdd([this] { showBuyRobAlertPanel(); });
  robTimes_->showSmall(false);
  robTimes_->setPosition(corner + Vec2{270, -88});
  build({.far = 0.25f, .near = 0.5f});
  addPlate({228, -88}, {300, 50});
  add_txt(24, getTxt("war_robs"), corner.x + 124, corner.y - 88, uiLayer.get());
  uiLayer->addChild(robTimes_);
  for (auto& guild : consortiaData->guildList) {
    Row camp = consortiaData->getIslandModelByEntry(guild.island);
    if (!camp) continue;
    for (auto& island : consortiaData->getResIslandModelsByGuildIsland(guild.island))
      map->add(make<ConsortiaBattleIsland>(island, &guild));
    map->add(make<ConsortiaBattleCampsite>(camp, guild));
  }
  for (auto& [entry, row] : consortiaData->islandModelList())
    if (row.integer("type") == 3) map->add(make<ConsortiaBattleBoss>(row));

  addTool("mainSceneImg/guildWarInfo.png", "btn_war_rank", [] { g_systemEventManager->openUI(UI_GUILD_BATTLE_RANK); });
  addTool("mainSceneImg/mainBtnXingChen.png", "btn_war_help", [this] { myIslandPanel->showHelp(); });
  addOtherWar();
  auto defence = addTool("mainSceneImg/guildWarDefence.png", "btn_war_defence", [this] { openDefences(); });
  g_newGuideManager->setCheckPoint(kDefenceStep, defence.get(), "guildBattle");

  qx_eventManager->addEventListener(SECOND_WAR_TOLD, this, &GuildBattleScene::onTold);
  qx_eventManager->addEventListener(NewGuide_Click_Event, this, &GuildBattleScene::onGuideClick);
  qx_eventManager->addEventListener(SPARDA_WAR_BOSS_TIME_CHANGE, this, &GuildBattleScene::onBossTime);
}

void GuildBattleScene::updateResShow() {
  WarScene::updateResShow();
  robTimes_->updateData(toText(int64_t(consortiaData->rob_times)) + "/" + toText(int64_t(consortiaData->rob_amount)));
}

void GuildBattleScene::openDefences() {
  g_systemEventManager->openUI(UI_SOCIATY_MINE_DEFENCE_2, consortiaData->defenceUnits);
}

void GuildBattleScene::onGuideClick(const GuideClick& click) {
  if (click.id == kDefenceStep) openDefences();
}

void GuildBattleScene::onTold() {
  auto teams = consortiaData->defenceUnits;
  consortiaData->update(*g_warEntry->second);
  if (teams != consortiaData->defenceUnits) qx_eventManager->dispatchEvent(GUILD_DEFENCE_SAVE_CHANGED);
  WarScene::onTold();
}

void GuildBattleScene::showBuyRobAlertPanel() {
  auto& war = *consortiaData;
  if (war.buy_rob_times >= war.total_buy) return g_alertManager->floatMsg(getTxt("b00007"));
  auto of = [](int some, int all) { return toText(int64_t(some)) + "/" + toText(int64_t(all)); };
  auto content =
      createContentNodeY({{.text = getTxt("b00008") + of(war.rob_times, war.rob_amount), .gap = 8},
                          {.text = getTxt("b00009") + toText(int64_t(war.buy_rob_cost)) + getTxt("b00011"), .gap = 8},
                          {.text = getTxt("b00010") + of(war.buy_rob_times, war.total_buy), .color = C3_YELLOW}});
  content->setAnchor(0.5f, 0.5f);
  MMAlert::show(content,
                {.ok = [this] { g_socketManager->request<proto::WarBuyRobRes>(proto::WarBuyRobReq(), this, {}); },
                 .isCancel = true,
                 .target = this});
}

ConsortiaBattleElement* GuildBattleScene::checkContinueFight() {
  enum { Runs = 1, TimeOver, FightsUsed };
  const proto::WarMapRes2& left = open_.map;
  ConsortiaBattleElement* place = map->find(left.mine_island());
  auto tellEnd = [&left] {
    if (left.state() != TimeOver && left.state() != FightsUsed) return;
    MMAlert::show(getTxt(left.state() == TimeOver ? "b00102" : "b00101"), {});
    g_socketManager->sendMsg(proto::WarRetreatReq2(), {.noWait = true});
  };
  if (open_.fight) {
    const FightEnd& end = *open_.fight;
    if (end.fight->fightType == FightType::GUILD_SPARDA_BOSS) {
      tellLastBossFight(end);
      map->each<ConsortiaBattleBoss>([&](auto& element) { place = &element; });
      return place;
    }
    auto* war = end.fight->extraAs<WarFight>();
    auto* result = end.resultAs<proto::SpardaMineOutRes>();
    if (!result && war && war->outcome) result = &*war->outcome;
    if (war) place = map->find(war->mine.island_id);
    if (result && result->rob_success()) {
      g_alertManager->floatMsg(getTxt("x06023"));
      auto open = [place] {
        if (auto* island = dynamic_cast<ConsortiaBattleIsland*>(place)) island->open();
      };
      if (result->prizes_size()) showRewards(result->prizes(), map.get(), open);
      else open();
    } else if (left.state() == Runs) {
      openMine2(left.mine(), true);
    } else {
      tellEnd();
    }
    return place;
  }
  tellEnd();
  if (left.state() == Runs)
    MMAlert::show(getTxt("x05021"),
                  {.ok = [mine = left.mine()] { openMine2(mine, true); },
                   .isCancel = true,
                   .cancel = [] { g_socketManager->sendMsg(proto::WarRetreatReq2(), {.noWait = true}); },
                   .target = this});
  return place;
}

}  // namespace zaro
