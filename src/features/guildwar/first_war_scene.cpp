/*
 * Sets up the map of the first guild war from the server's reply and keeps it current while it is
 * shown. The map, the buff count and the progress bar draw on one shared data object, so polls and
 * news change that object first and redraw afterwards. Mine counts are asked for separately, and
 * only for the islands in view. On arrival the scene also decides whether an unfinished attack or
 * defence opens at once, is offered in a question, or is absent.
 */
#include "features/guildwar/first_war_scene.h"

#include "features/guildwar/defence_lines.h"
#include "features/guildwar/war_lines.h"
#include "features/guildwar/war_tips.h"
#include "features/guildwar/war_ways.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/battle.pb.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/open/guildwar_open.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/tips.h"

namespace zaro {

// Used by the two background queries, which fetch figures for display. The retreat and forgo
// messages further down ask only for noWait and are not marked as repeatable.
constexpr RequestOptions kQuietly{.noWait = true, .safeToRepeat = true};

void ConsortiaBattleScene::init(const OpenArgs& data) {
  open_ = data.getOr<WarMapOpen<proto::WarMapRes>>();
  then_ = open_.then;
  // The island loop, the buff button and the progress bar below read this object, so it has to be
  // made before them.
  consortiaData = std::make_unique<ConsortiaBattleData>(open_.map);
  build({.far = 0.5f, .near = 1});
  for (auto& [entry, island] : consortiaData->islandList) {
    Row row = consortiaData->getIslandModelByEntry(entry);
    // An island without a model row gets no place on the map, but its entry stays in islandList.
    if (!row) continue;
    if (island.type == IslandKind::Camp) {
      // The lookup gives null when the member's guild is not known; the camp is then made with an
      // empty WarGuildInfo.
      const WarGuildInfo* guild = consortiaData->getGuildInfoByMember(island.member);
      map->add(make<ConsortiaBattleCampsite>(row, guild ? *guild : WarGuildInfo()));
    } else if (island.type == IslandKind::Mines) {
      map->add(make<ConsortiaBattleIsland>(row));
    } else if (island.type == IslandKind::Boss) {
      map->add(make<ConsortiaBattleBoss>(row));
    }
  }
  // The request depends on which islands are in view, so it is tied to the map settling and not
  // sent straight from here.
  map->onSettled([this] { requestIslandInfo(); });

  addTool("mainSceneImg/guildWarInfo.png", "btn_situation",
          [] { g_functionType->openUIByIdNotCheck(Sociaty_Battle_All_Info); });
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
  // The first figure is set without animation; polls and news roll to theirs.
  updateBattleProgress(false);

  qx_eventManager->addEventListener(FIRST_WAR_TOLD, this, &ConsortiaBattleScene::onTold);
  g_socketListener->addEventListener<proto::WarGiveUpRes>(this, &ConsortiaBattleScene::onGivenUp);
  g_socketListener->addEventListener<proto::WarEventGoneNtf>(this, &ConsortiaBattleScene::onEventGone);
  qx_eventManager->addEventListener(GUILD_WAR_BOSS_TIME_CHANGE, this, &ConsortiaBattleScene::onBossTime);
}

// What raises the guild's fighters, told while the button is held.
void ConsortiaBattleScene::addBuffButton() {
  auto button = addTool("mainSceneImg/guildWarBuff.png", "btn_war_buffs", {});
  buffs_ = createBMFontLabel(toText(consortiaData->buffList.size()), g_load_assets + "fight/green_number.fnt",
                             {button->width() - 14, button->height() - 14});
  button->addChild(buffs_);
  setPressTip(*button, [this] { return make<ConsortiaBattleBuffTip>(consortiaData->buffList, true); });
}

// The bar gets the exact share, while the label rolls through whole tenths of a percent. A share
// of 0.4567 times 1000, plus 0.5, is cut to 457, and the format function turns that back into
// 0.457 before writing it as a percentage.
void ConsortiaBattleScene::updateBattleProgress(bool animated) {
  double share = consortiaData->ownShare();
  battleInfoProgress->setProgress2(float(share), {.speed = animated ? 2.f : 0.f});
  battleInfoProgressLabel->rollText(int64_t(share * 1000 + 0.5), animated ? 0.5f : 0,
                                    {.format = [](int64_t value) { return rateToPercent(double(value) / 1000, 1); }});
}

// The share is computed again inside the reply, once the mine counts of all guilds in it are
// saved. The island request does not wait for that reply, so the two answers may come in either
// order.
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
  // With no island in view there is nothing to ask, and no request goes out.
  if (!request.ids_size()) return;
  g_socketManager->request<proto::WarIslandsRes>(
      request, this,
      [this](const proto::WarIslandsRes& reply) {
        for (auto& island : reply.islands()) {
          auto known = consortiaData->islandList.find(island.id());
          // Ids that are not in islandList are skipped. Looking them up with find also keeps an
          // unknown id from creating an empty entry.
          if (known == consortiaData->islandList.end()) continue;
          known->second.mines = island.mines();
          known->second.guild_occupancys.assign(island.guild_occupancys().begin(), island.guild_occupancys().end());
        }
        // Runs over all islands of this type on the map, also those not in the reply, which then
        // draw on the counts stored earlier.
        map->each<ConsortiaBattleIsland>([](auto& island) { island.updateIslandInfo(); });
      },
      {}, kQuietly);
}

// Expects g_warEntry->first to be set when the event is raised. The data is updated first because
// both the share and the buff count are taken from it.
void ConsortiaBattleScene::onTold() {
  consortiaData->update(*g_warEntry->first);
  updateBattleProgress(true);
  buffs_->setText(toText(consortiaData->buffList.size()));
  WarScene::onTold();
}

void ConsortiaBattleScene::onGivenUp(const proto::WarGiveUpRes&) { g_alertManager->floatMsg(getTxt("x05040")); }

// Somebody else has taken the event.
void ConsortiaBattleScene::onEventGone(const proto::WarEventGoneNtf& event) { map->removeEventEle(event.id()); }

// Goes on with an unfinished attack or defence: after a fight at once, otherwise the player is asked first.
ConsortiaBattleElement* ConsortiaBattleScene::checkContinueFight() {
  const proto::WarMapRes& left = open_.map;
  WarMineRef mine{left.island_id(), left.mine_id(), left.mine_index()};
  ConsortiaBattleElement* place = map->find(mine.island_id);
  // After a fight its kind is tested before the state, so a boss or event fight never reaches the
  // checks for an unfinished attack or defence. The too-late message needs both: another kind of
  // fight and neither of those two states.
  if (open_.fight) {
    const FightEnd& end = *open_.fight;
    auto* war = end.fight->extraAs<WarFight>();
    if (end.fight->fightType == FightType::GUILD_BATTLE_BOSS) {
      place = backFromBoss(end);
    } else if (end.fight->fightType == FightType::GUILD_BATTLE_EVENT) {
      if (war && !end.win) openEventAttack(war->event_id, true);
    } else if (left.state() == proto::UNFINISHED_DEFENCE) {
      openDefence(mine, left.cd());
    } else if (left.state() == proto::UNFINISHED_ATTACK) {
      openMineAttack(mine, true);
    } else if (auto* result = end.resultAs<proto::GuildMineOutRes>(); result && result->too_late()) {
      g_alertManager->floatMsg(getTxt("war_too_late"));
    }
    // Returning here keeps the questions below from being asked after a fight.
    return place;
  }
  if (left.state() == proto::UNFINISHED_ATTACK) {
    // The answer comes after this method has returned, so the mine is captured by value. Refusing
    // is not silent: it tells the server that the player retreats.
    MMAlert::show(getTxt("x05021"),
                  {.ok = [mine] { openMineAttack(mine, true); },
                   .isCancel = true,
                   .cancel = [] { g_socketManager->sendMsg(proto::WarRetreatReq(), {.noWait = true}); },
                   .cancelGivesUp = true,
                   .target = this});
  }
  if (left.state() == proto::UNFINISHED_DEFENCE) {
    // The remaining cd is copied along with the mine for the same reason, and refusing sends the
    // forgo message.
    MMAlert::show(getTxt("x05022"), {.ok = [mine, cd = left.cd()] { openDefence(mine, cd); },
                                     .isCancel = true,
                                     .cancel = [] { g_socketManager->sendMsg(proto::WarForgoReq(), {.noWait = true}); },
                                     .cancelGivesUp = true,
                                     .target = this});
  }
  return place;
}

}  // namespace zaro
