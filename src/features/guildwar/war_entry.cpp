/*
 * Leads the player to the map of either guild war. enter() notes in way_ where he is going and
 * asks for the season's state; the answer arrives as a notification in onState(), which takes way_
 * and either asks for the map and opens its scene, or shows what there is to see outside the
 * season. After a fight a waiting panel stays up until the way ends, a request fails or the timer
 * runs out. The listeners for boss times and late fight reports work apart from this path.
 */
#include "features/guildwar/war_entry.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "features/guildwar/war_ways.h"
#include "model/fight_reports.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/mm_alert.h"

namespace zaro {

WarEntry* g_warEntry = nullptr;

constexpr float kPatience = 20;  // seconds from a fight to the map

// A higher VIP level may hold more mines.
static void followVip(ToldAnswer& war) {
  // The lambda keeps a reference to the war, which is also the listener's target; changes without
  // the VIP level ask for nothing.
  qx_eventManager->addEventListener<FieldChanges>(INFO_CHANGE_NTF_PLAYER, &war, [&war](const FieldChanges& changes) {
    if (changes.has("vip")) war.renew(true);
  });
}

FirstWar::FirstWar() : Told(FIRST_WAR_TOLD) {
  followVip(*this);
  changedBy<proto::WarSetDefencesRes, proto::WarGiveUpRes, proto::WarProtectRes, proto::WarForgoRes,
            proto::WarRetreatRes>();
}
SecondWar::SecondWar() : Told(SECOND_WAR_TOLD) {
  followVip(*this);
  changedBy<proto::WarRobRes, proto::WarBuyRobRes, proto::WarRetreatRes2, proto::WarDefendRes2, proto::WarGatherRes,
            proto::WarGiveUpRes2, proto::SpardaMineOutRes>();
}
// Both bosses are built with the same event, which carries no value, so a listener can't tell from
// it which war's boss was told.
WarBoss::WarBoss(War war) : Told(WAR_BOSS_TOLD, {}, kindOf(war).service) {
  changedBy<proto::WarBossPrizeRes, proto::GuildBossOutRes, proto::SpardaBossOutRes>();
}

WarEntry::WarEntry() {
  g_socketListener->addEventListener<proto::WarStateNtf>(this, &WarEntry::onState);
  g_socketListener->addEventListener<proto::WarBossTimeNtf>(this, &WarEntry::onBossTime);
  g_socketListener->addEventListener<proto::WarBossTimeNtf2>(this, &WarEntry::onBossTime2);
  qx_eventManager->addEventListener(FIGHT_REPORTED, this, &WarEntry::onReported);
}

// The panel hangs on a layer and the timer's callback uses this object, so neither may outlive it.
WarEntry::~WarEntry() { clearEnterGuildWarWait(); }

std::function<void()> askLater(Node& node) {
  constexpr float kMoment = 2;
  // The node is held by reference: the returned function must not be called once the node is gone.
  return [&node] { node.performWithDelay([] { g_warEntry->second.renew(true); }, kMoment); };
}

void WarEntry::enter(War war, std::optional<FightEnd> fight, std::function<void()> then) {
  if (g_roleData->player.guild_id <= 0) return g_alertManager->floatMsg(getTxt("x05010"));
  // Set before the request goes out, because onState() ignores a state that comes while way_ is
  // empty.
  way_ = Way{war, std::move(fight), std::move(then)};
  if (way_->fight) wait();
  proto::WarStateReq request;
  request.set_guild(g_roleData->player.guild_id);
  g_socketManager->request<proto::WarStateRes>(request, this, {},
                                               [this](const RequestFailure&) {
                                                 way_.reset();
                                                 clearEnterGuildWarWait();
                                               },
                                               {.service = kindOf(war).service});
}

template <class Map>
void WarEntry::openMap(Map& map, const char* scene, Way way) {
  map.forget();
  map.ask(
      [this, &map, scene, way = std::move(way)] {
        clearEnterGuildWarWait();
        // Read before openScene(), which may change g_war. A scene opened anew gets `then` in its
        // arguments; for one already there it is called here.
        bool isHere = g_war && g_war->war == way.war;
        g_systemEventManager->openScene(scene, WarMapOpen<std::decay_t<decltype(*map)>>{*map, way.fight, way.then});
        if (isHere && way.then) way.then();  // the scene stays
      },
      false, [this] { clearEnterGuildWarWait(); });
}

void WarEntry::onState(const proto::WarStateNtf& message) {
  if (!way_) return;  // nobody is on his way
  // Emptying way_ lets one call of enter() open one map at most, even if the state is told again.
  Way way = *std::exchange(way_, {});
  bool first = way.war == War::First;
  if (message.season_state() == proto::SEASON_RUNS) {
    return first ? openMap(this->first, SCENE_CONSORTIA_BATTLE, std::move(way))
                 : openMap(second, SCENE_GUILD_BATTLE, std::move(way));
  }
  clearEnterGuildWarWait();
  // A state of 0, or one that the enum doesn't have, ends the way without a word.
  if (!proto::WarSeason_IsValid(message.season_state()) || !message.season_state()) return;
  if (message.season_state() == proto::SEASON_BEGINS_SOON) return g_alertManager->floatMsg(getTxt("x05049"));
  g_systemEventManager->openUI(first ? UI_SOCIATY_BATTLE_SITUATION : UI_GUILD_BATTLE_RANK);
  // When tellLoot() returns true, the message about the season is skipped.
  if (way.fight && tellLoot(*way.fight)) return;
  if (!first) g_alertManager->floatMsg(getTxt(message.season_state() == proto::SEASON_IS_OVER ? "x05047" : "x05046"));
}

void WarEntry::forget(War war) {
  if (war == War::First) first.forget();
  else second.forget();
  boss(war).forget();
}

// Tells of a boss's fight whose end the player hasn't seen: the program ended, or the server took too long.
void WarEntry::onReported(const std::shared_ptr<const Message>& answer) {
  // The cast gives null for the other reply type, so at most one of the two calls below shows an
  // alert.
  auto tell = [](auto* reply) {
    if (reply) MMAlert::show(getTxt("boss_counted", reply->damage()));
  };
  tell(dynamic_cast<const proto::GuildBossOutRes*>(answer.get()));
  tell(dynamic_cast<const proto::SpardaBossOutRes*>(answer.get()));
}

void WarEntry::onBossTime(const proto::WarBossTimeNtf& message) {
  g_roleData->player.saveGuildBossTime(message.attacktime(), message.endtime());
  qx_eventManager->dispatchEvent(GUILD_WAR_BOSS_TIME_CHANGE);
}

void WarEntry::onBossTime2(const proto::WarBossTimeNtf2& message) {
  // This message brings no start, so the start is set one second back: at time 1000 it becomes
  // 999, already past.
  g_roleData->player.saveGuildBossTime2(g_timeManager->getTime() - 1, message.endtime());
  qx_eventManager->dispatchEvent(SPARDA_WAR_BOSS_TIME_CHANGE);
}

void WarEntry::wait() {
  clearEnterGuildWarWait();
  auto panel = make<GameMaskPanel>();
  auto text = createMMLabel(getTxt("x05006"), 30, g_gameManager->screenCenter());
  panel->addChild(text);
  panel->schedule(
      [text = text.get(), dots = 0]() mutable {
        // Runs 1, 2, 3, 0, so the text grows by up to three dots and begins again.
        dots = (dots + 1) % 4;
        text->setText(getTxt("x05006") + std::string(size_t(dots), '.'));
      },
      1);
  g_LayerManager->storyLayer->addChild(panel, nullptr);
  guildWarMaskPanel_ = panel;
  // One timer spans both requests, for the state and for the map; it isn't restarted between them.
  guildWarMaskDelay_ = engine().scheduler().after(kPatience, [this] {
    clearEnterGuildWarWait();
    way_.reset();
    first.forget();
    second.forget();
    g_alertManager->floatMsg(getTxt("x05011"));
  });
}

void WarEntry::clearEnterGuildWarWait() {
  guildWarMaskDelay_.cancel();
  if (Ref<MMNode> panel = std::exchange(guildWarMaskPanel_, nullptr)) panel->removeFromParent();
}

}  // namespace zaro
