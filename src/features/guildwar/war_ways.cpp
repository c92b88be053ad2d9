/*
 * Asks the server for what a screen of a guild war needs and opens that screen with the reply
 * packed into its open arguments. Most of the functions fill a request and hand it to ask(), which
 * drops a reply that comes when g_war is gone. openIsland() sends nothing, as its row is already
 * in g_war. tellLoot() stands at the end of a fight instead and shows what was won.
 */
#include "features/guildwar/war_ways.h"

#include <algorithm>

#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_lines.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/battle.pb.h"
#include "services/language_manager.h"
#include "shell/open/guild_open.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/reward_panel.h"

namespace zaro {

// The question ends with the login; the window opens only while a map of the war is still there.
template <class Reply>
static void ask(const Message& request, std::function<void(const Reply&)> open,
                std::function<void(const RequestFailure&)> failed = {}, int service = 0) {
  // Every question here is sent as safe to repeat, so a request that changes something on the
  // server must not go through ask().
  g_socketManager->request<Reply>(request, g_warEntry,
                                  [open = std::move(open)](const Reply& reply) {
                                    if (g_war) open(reply);
                                  },
                                  std::move(failed), {.safeToRepeat = true, .service = service});
}

static void openUI(const char* screen, const OpenArgs& data) { g_systemEventManager->openUI(screen, data); }

// g_war is read at once, with no reply to wait for, so this may be called only while it is set.
void openIsland(int island, int page) { openUI(UI_ROB_MINE1, RobMineOpen{g_war->getIslandModelByEntry(island), page}); }

// The reply comes after this function has returned. The [=] capture copies the mine itself, not
// the reference, so the caller needn't keep it. Terms are sent only when the player has been told
// some; otherwise the field stays unset.
void openMineAttack(const WarMineRef& mine, bool isContinue, const std::optional<proto::WarMineTerms>& seen) {
  proto::WarMineLineReq request;
  request.set_mine_id(mine.mine_id);
  if (seen) *request.mutable_terms() = *seen;
  ask<proto::WarLineRes>(
      request,
      [=](const proto::WarLineRes& reply) {
        openUI(UI_SOCIATY_BATTLE_RES_LINE, WarLineOpen{.serverData = reply, .mine = mine, .isContinue = isContinue});
      },
      [](const RequestFailure&) { g_warEntry->first.renew(true); });  // the mine isn't what it was
}

void openEventAttack(int event, bool isContinue) {
  proto::WarEventLineReq request;
  request.set_event_id(event);
  ask<proto::WarLineRes>(request, [=](const proto::WarLineRes& reply) {
    openUI(UI_SOCIATY_BATTLE_MONSTOR_LINE,
           WarLineOpen{.serverData = reply, .event_id = event, .isContinue = isContinue});
  });
}

// The request names no mine, so the reply isn't limited to the one given here. `mine` and `cd`
// pass straight to the window.
void openDefence(const WarMineRef& mine, int64_t cd) {
  ask<proto::WarDefencesRes>(proto::WarDefencesReq(), [=](const proto::WarDefencesRes& reply) {
    openUI(UI_SOCIATY_BATTLE_DEFENCE_LINE, WarDefenceOpen{reply, mine, cd});
  });
}

void openBottle(int event) {
  ask<proto::WarBottleRes>(proto::WarBottleReq(), [=](const proto::WarBottleRes& reply) {
    openUI(UI_SOCIATY_RANDEVENT_HEROBOX, HeroBoxOpen{reply, event});
  });
}

void openMine2(int mine, bool isContinueAttack) {
  proto::WarMineInfoReq2 request;
  request.set_mine(mine);
  ask<proto::WarMineInfoRes2>(request, [=](const proto::WarMineInfoRes2& reply) {
    openUI(UI_ISLANDS_CHALLENGE, IslandsChallengeOpen{mine, reply, isContinueAttack});
  });
}

void openMineAttack2(const WarMineRef& mine) {
  proto::WarRobLineReq request;
  request.set_mine(mine.mine_id);
  ask<proto::WarLineRes>(request, [=](const proto::WarLineRes& reply) {
    openUI(UI_SOCIATY_BATTLE_RES_LINE_2, WarLineOpen{.serverData = reply, .mine = mine});
  });
}

// Looks for the result in the fight's own reply first, then in the outcome kept with the WarFight.
// On false `then` has not been run and the caller must go on by itself. On true it is either
// handed to the reward panel or, without prizes, called right here.
bool tellLoot(const FightEnd& end, Node* owner, std::function<void()> then) {
  auto* war = end.fight->extraAs<WarFight>();
  auto* result = end.resultAs<proto::SpardaMineOutRes>();
  if (!result && war && war->outcome) result = &*war->outcome;
  if (!result || !result->rob_success()) return false;
  g_alertManager->floatMsg(getTxt("x06023"));
  if (result->prizes_size()) showRewards(result->prizes(), owner, std::move(then));
  else if (then) then();
  return true;
}

void openGuild(const proto::Guid& guild) {
  proto::WarCampReq request;
  *request.mutable_guild_id() = guild;
  // The question goes to the service of the war being played, so g_war must be set when this is
  // called.
  ask<proto::WarCampRes>(
      request,
      [district = guild.h32()](const proto::WarCampRes& reply) {
        openUI(UI_SOCIATY_MAIN, SociatyMainOpen{reply.guild(), district});
      },
      {}, kindOf(g_war->war).service);
}

void openBossGate(War war) {
  if (!g_war) return;
  if (war == War::First) {
    return ask<proto::WarBossGateRes>(proto::WarBossGateReq(), [](const proto::WarBossGateRes& reply) {
      g_roleData->player.saveGuildBossTime(reply.attack_time(), reply.endtime());
      auto own = std::find_if(reply.guilds().begin(), reply.guilds().end(),
                              [](auto& guild) { return isSame(guild.member(), ownGuild()); });
      // The rank is the place in the list, from 1: the third of ten is at index 2 and gets 3. A
      // guild that isn't listed gets the length of the list, here 10, and an empty list gives 0.
      BossGateOpen open{.rank = std::min(int(own - reply.guilds().begin()) + 1, reply.guilds_size()), .gate = reply};
      openUI(kindOf(War::First).bossEntry, open);
    });
  }
  // The kept answer is forgotten first so that the rank is asked for anew. `boss` is captured by
  // reference because it belongs to g_warEntry and not to this call.
  auto& boss = g_warEntry->boss(war);
  boss.forget();
  boss.ask([&boss] {
    if (g_war) openUI(kindOf(War::Second).bossEntry, BossGateOpen{War::Second, boss->guildrank()});
  });
}

}  // namespace zaro
