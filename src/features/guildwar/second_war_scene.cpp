/*
 * Sets up the map of the second guild war from the reply that opened it, and picks up an attack
 * that was under way. init first creates consortiaData, then puts islands, camps and bosses on the
 * map from it, and last listens for news. onTold refreshes that same object in place, while the
 * elements keep the rows and guilds they were made with. checkContinueFight works from open_
 * instead, the reply as it was on opening, together with the fight the player comes back from, if
 * there was one.
 */
#include "features/guildwar/second_war_scene.h"

#include "features/guildwar/defence_lines.h"
#include "features/guildwar/war_lines.h"
#include "features/guildwar/war_ways.h"
#include "net/net_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

void GuildBattleScene::init(const OpenArgs& data) {
  open_ = data.getOr<WarMapOpen<proto::WarMapRes2>>();
  then_ = open_.then;
  // Must come before the map is filled: creating the data also sets g_war, which the boss element
  // reads while it is being built.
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
    // A guild whose camp has no row in the island table is left out together with its islands.
    if (!camp) continue;
    for (auto& island : consortiaData->getResIslandModelsByGuildIsland(guild.island))
      map->add(make<GuildBattleIsland>(island, guild));
    map->add(make<ConsortiaBattleCampsite>(camp, guild));
  }
  // Bosses belong to no guild, so the loop over the guilds doesn't reach them and the whole table
  // is searched by type.
  for (auto& [entry, row] : consortiaData->islandModelList())
    if (row.integer("type") == IslandKind::Boss) map->add(make<ConsortiaBattleBoss>(row));

  addTool("mainSceneImg/guildWarInfo.png", "btn_war_rank", [] { g_systemEventManager->openUI(UI_GUILD_BATTLE_RANK); });
  addTool("mainSceneImg/mainBtnXingChen.png", "btn_war_help", [this] { myIslandPanel->showHelp(); });
  addOtherWar();
  // The teams are read when the button is tapped, so the screen gets those of the latest update.
  addTool("mainSceneImg/guildWarDefence.png", "btn_war_defence",
          [this] { g_systemEventManager->openUI(UI_SOCIATY_MINE_DEFENCE_2, consortiaData->defenceUnits); });

  qx_eventManager->addEventListener(SECOND_WAR_TOLD, this, &GuildBattleScene::onTold);
  qx_eventManager->addEventListener(SPARDA_WAR_BOSS_TIME_CHANGE, this, &GuildBattleScene::onBossTime);
}

void GuildBattleScene::updateResShow() {
  robTimes_->updateData(toText(consortiaData->rob_times) + "/" + toText(consortiaData->rob_amount));
}

void GuildBattleScene::onTold() {
  // A copy, because update overwrites the teams in place. The event goes out only if they differ,
  // and the base's onTold runs last so that it finds the new data.
  auto teams = consortiaData->defenceUnits;
  consortiaData->update(*g_warEntry->second);
  if (teams != consortiaData->defenceUnits) qx_eventManager->dispatchEvent(GUILD_DEFENCE_SAVE_CHANGED);
  WarScene::onTold();
}

void GuildBattleScene::showBuyRobAlertPanel() {
  auto& war = *consortiaData;
  // With all purchases used, say 3 of 3, there is a message and no question.
  if (war.buy_rob_times >= war.total_buy) return g_alertManager->floatMsg(getTxt("b00007"));
  auto of = [](int some, int all) { return toText(some) + "/" + toText(all); };
  auto content =
      createContentNodeY({{.text = getTxt("b00008") + of(war.rob_times, war.rob_amount), .gap = 8},
                          {.text = getTxt("b00009") + toText(war.buy_rob_cost) + getTxt("b00011"), .gap = 8},
                          {.text = getTxt("b00010") + of(war.buy_rob_times, war.total_buy), .color = C3_YELLOW_GOLD}});
  content->setAnchor(0.5f, 0.5f);
  // The reply has an empty handler: nothing here raises the counts, they change when update is
  // next given a map.
  MMAlert::show(content,
                {.ok = [this] { g_socketManager->request<proto::WarBuyRobRes>(proto::WarBuyRobReq(), this, {}); },
                 .isCancel = true,
                 .target = this});
}

ConsortiaBattleElement* GuildBattleScene::checkContinueFight() {
  const proto::WarMapRes2& left = open_.map;
  ConsortiaBattleElement* place = map->find(left.mine_island());
  // Tells why an attack ended and sends the retreat for it. Any state but these two passes
  // silently, so it can be called without asking first.
  auto tellEnd = [&left] {
    if (left.state() != proto::ATTACK_TIME_OVER && left.state() != proto::ATTACK_FIGHTS_USED) return;
    MMAlert::show(getTxt(left.state() == proto::ATTACK_TIME_OVER ? "b00102" : "b00101"));
    g_socketManager->sendMsg(proto::WarRetreatReq2(), {.noWait = true});
  };
  if (open_.fight) {
    const FightEnd& end = *open_.fight;
    if (end.fight->fightType == FightType::GUILD_SPARDA_BOSS) return backFromBoss(end);
    // The fight's own island is preferred; without a WarFight the place stays the one that the
    // reply names.
    auto* war = end.fight->extraAs<WarFight>();
    if (war) place = map->find(war->mine.island_id);
    auto open = [place] {
      // The cast gives null both for a missing place and for one that isn't an island, and then
      // nothing opens.
      if (auto* island = dynamic_cast<WarIsland*>(place)) island->open();
    };
    // If tellLoot says true, the rest is left to it. Otherwise an attack that still runs gets its
    // mine opened again, and one that is over gets its message.
    if (tellLoot(end, map.get(), open)) {
    } else if (left.state() == proto::ATTACK_RUNS) {
      openMine2(left.mine(), true);
    } else {
      tellEnd();
    }
    return place;
  }
  // The map was opened without a fight behind it. At most one message follows, as a running attack
  // is neither of the states that tellEnd speaks about.
  tellEnd();
  if (left.state() == proto::ATTACK_RUNS) {
    // Ok goes on with the attack, cancel gives it up at the server. The handler holds its own copy
    // of the mine because it runs after this function has returned.
    MMAlert::show(getTxt("x05021"),
                  {.ok = [mine = left.mine()] { openMine2(mine, true); },
                   .isCancel = true,
                   .cancel = [] { g_socketManager->sendMsg(proto::WarRetreatReq2(), {.noWait = true}); },
                   .cancelGivesUp = true,
                   .target = this});
  }
  return place;
}

}  // namespace zaro
