/*
 * Puts the map, the buttons and the panel of own mines together and keeps them in step with the
 * server. build needs g_war and prepares everything; a moment later onShow flies to the place that
 * matters, starts the polling and runs then_. Events on qx_eventManager link the parts: a chosen
 * mine moves the map or opens its island, a vanished event leaves the map, and opened or closed
 * windows hide or show the panel. Derived scenes fill in checkContinueFight and may extend the
 * polling and the counters.
 */
#include "features/guildwar/war_scene.h"

#include "battle/scene/fight_extras.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "engine/touch.h"
#include "features/guildwar/lead_panel.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"

namespace zaro {

void WarScene::build(WarMap::Zooms zooms) {
  // poll, onShow and onExit go by this copy, so they keep to the war that the scene was built for.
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
  TouchDispatcher::setWayBack(*back);
  // The key takes the same way out as the button; true says that it has been dealt with.
  onBackKey(map.get(), [leave] {
    leave();
    return true;
  });
  uiLayer->addChild(back);

  myIslandPanel = make<SociatyBattleMyIslandPanel>(g_war->war);
  myIslandPanel->show(this);
  qx_eventManager->addEventListener(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, &WarScene::onScreens);
  qx_eventManager->addEventListener(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, this, &WarScene::onShowIsland);
  qx_eventManager->addEventListener(show_open_mine, this, &WarScene::onOpenIsland);
  qx_eventManager->addEventListener(WAR_EVENT_GONE, map.get(), &WarMap::removeEventEle);
  updateResShow();
  showBars();
  openCloud();
  g_mediaManager->playBgMusic("BGM_Town1");
  onInitComplete();
  // The delay hangs on the map. Until onShow calls focusAt, the map takes no touches.
  map->performWithDelay([this] { onShow(); }, 0.1f);
}

void WarScene::onExit() {
  if (g_warEntry) g_warEntry->forget(war_);  // nobody tells what happens there now
  myIslandPanel->removeFromParent();         // before it hears an answer that needs the war
  BasicScene::onExit();
}

void WarScene::openCloud() {
  g_mediaManager->playEffect("level_ui_voice/level_cloud_open_close");
  auto clouds = playEffect(*uiLayer, "level_cloud_effect", "effect2", g_gameManager->screenCenter(), 100);
  clouds->setScale(2);
}

void WarScene::onShow() {
  // A fight to be gone on with comes first, then the camp of the player's own guild, and without
  // either the middle of the sea.
  ConsortiaBattleElement* place = checkContinueFight();
  if (!place) {
    map->each<ConsortiaBattleCampsite>([&](auto& camp) {
      if (isSame(camp.guildData().member, ownGuild())) place = &camp;
    });
  }
  if (place) map->focusAtBuild(*place, 0.4f, 0.5f);
  else map->focusAt({WarMap::kSize / 2, WarMap::kSize / 2}, 0.4f, 0.5f);
  // Asked once at once, since the schedule below waits its 30 seconds before the first call.
  poll();
  g_warEntry->boss(war_).ask({}, true);  // the map shows his face
  constexpr float kPoll = 30;
  map->schedule([this] { poll(); }, kPoll);
  checkIntroduction();
  if (then_) then_();
}

// Once for each player on this device; the help shows it again.
void WarScene::checkIntroduction() {
  auto& player = g_roleData->player;
  // District 3 and player 57 give guild_war_guide_3_57. The war isn't part of the key, so who has
  // seen the introduction in one war doesn't get it in the other.
  std::string key = "guild_war_guide_" + toText(player.district) + "_" + toText(player.id);
  if (engine().store().getString(key) == "1") return;
  SocaityBattleLeadPanel::show(false, this);
  engine().store().setString(key, "1");
  engine().store().flush();
}

void WarScene::poll() {
  // The whole list goes to setEvents, which works out what is new, changed or gone, so a repeated
  // request does no harm.
  g_socketManager->request<proto::WarEventsRes>(
      proto::WarEventsReq(), this, [this](const proto::WarEventsRes& reply) { map->setEvents(reply.revents()); }, {},
      {.noWait = true, .safeToRepeat = true, .service = kindOf(war_).service});
}

void WarScene::onTold() {
  updateResShow();
  poll();
  // Sent without waiting for the answer to poll, so listeners can't count on the new events being
  // on the map yet.
  qx_eventManager->dispatchEvent(WAR_TOLD);
}

void WarScene::onBossTime() {
  map->each<ConsortiaBattleBoss>([](auto& boss) { boss.updateTimeShow(); });
}

// Right of the own mines, below the resource bar; at the lower edge when a window stands there.
BasicScene::AnnouncementPlace WarScene::announcementPlace() const {
  if (myIslandPanel->showsRecords())
    return {{g_gameManager->hSceneWidth, g_gameManager->getLeftBottomPos().y + 18}, 0.7f};
  return {g_gameManager->getLeftTopPos() + Vec2{g_gameManager->winSize.width - 300, -88}, 0.7f};
}

void WarScene::showBars() {
  g_uiLayer->showRsHdr({true, true, false, true, true, true});
  g_uiLayer->showSmallResHdr(true);
  g_uiLayer->setPlayerInfoVisible(true);
}

void WarScene::onScreens(const bool& allClosed) {
  // The panel gives way while a window is open. The bars belong to g_uiLayer, which other screens
  // share, so they are set up again once all are closed.
  myIslandPanel->setVisible(allClosed);
  if (allClosed) showBars();
}

void WarScene::onShowIsland(const int& island) {
  // The offset puts the view's middle 200 map pixels left of the island, which at zoom 1 shows it
  // 200 to the right. An unknown number does nothing.
  if (auto* element = map->find(island)) map->focusAtBuild(*element, 0.5f, 1, -200);  // right of the panel
}

void WarScene::onOpenIsland(const int& island) {
  // The cast gives null both for an unknown number and for an element that is no island.
  auto* element = dynamic_cast<WarIsland*>(map->find(island));
  if (!element) return;
  // With 0 seconds the view jumps, so the island is already in sight when it opens.
  map->focusAtBuild(*element, 0);
  element->open();
}

ConsortiaBattleElement* WarScene::backFromBoss(const FightEnd& end) {
  auto* fight = end.fight->extraAs<GuildBossFight>();
  // completedTimes doesn't include the fight just ended, hence the 1: with 3 attacks in total and
  // 2 completed, this was the last. A cancelled fight isn't counted.
  if (fight && !end.isCancel && fight->completedTimes + 1 >= fight->totalTimes)
    g_alertManager->floatMsg(getTxt("x05028"));
  ConsortiaBattleElement* boss = nullptr;
  // Stays null when no boss stands on the map, and the caller must allow for that.
  map->each<ConsortiaBattleBoss>([&](auto& element) { boss = &element; });
  return boss;
}

// Below the upper left corner. A tap on it doesn't reach the sea.
void WarScene::addPlate(Vec2 at, Size size) {
  auto plate = createScale9Sprite(g_load_ui + "battle_info_bg.png", {20, 20, 20, 20}, size);
  plate->setPosition(g_gameManager->getLeftTopPos() + at);
  plate->setTouchHandler(keepTouch);
  uiLayer->addChild(plate);
}

Ref<MMSButton> WarScene::addTool(const std::string& picture, const char* name, std::function<void()> click) {
  // Buttons line up leftwards in the order of the calls, 120 apart: the first at 70 from the right
  // edge, the second at 190, the third at 310.
  auto button = createButton(g_load_ui + picture, "",
                             g_gameManager->getRightBottomPos() + Vec2{-70 - 120.f * float(tools_++), 70}, name);
  // Without a click the button gets no handler here; the caller can set one on what is returned.
  if (click) button->setOnClickHandlerWithSound(std::move(click));
  uiLayer->addChild(button);
  return button;
}

// The way to the other war's sea.
void WarScene::addOtherWar() {
  int other = g_war->war == War::First ? FunctionType::Sociaty_Wharf2 : Sociaty_Wharf;
  addTool("mainSceneImg/guildWarSail.png", "btn_other_war", [other] { g_functionType->openUIById(other); });
}

}  // namespace zaro
