// The second guild war. Each of eight guilds has three islands where its members gather; members of other guilds rob
// what they bring in, by beating their defence teams one after the other.
#include <algorithm>

#include "server/rules/status.h"
#include "server/war_digs.h"
#include "tables/pages.h"

namespace zaro::server {

using namespace proto;

// Whoever comes for the first time finds a mine of his own, and traces of robbers.
static void welcome(GameServer& server, Player& player) {
  // Units mean that he has been here before. joinSecondWar must come first, as without a camp
  // there is no island for his mine.
  if (player.state<SpardaMember>().units_size()) return;
  spardaMember(player);
  int camp = campOf(server, player.info().guild_id());
  if (!camp) return;
  constexpr int kDaily = 2;
  // The island's number is made from the camp: camp 3 gives 132.
  Dig& dig = beginDig(server, player, 102 + camp * 10, kDaily);
  // Begin and end move together, so the mine has run for an hour but lasts as long as any other.
  dig.set_since(dig.since() - 3600);
  dig.set_end(dig.end() - 3600);
  // Raids 3300, 2500, 1700 and 900 seconds ago, oldest first and all within the hour that the mine
  // has run. The first that robs something ends the loop.
  for (int i = 3; i >= 0 && !dig.robbed(); --i) raidDig(server, player, dig, server.now() - 900 - i * 800);
}

// Sets up the war when the first player comes, then finds a place for his guild. Returns false if
// there is none. Calling it again for a guild that has a camp only tends the mines.
bool joinSecondWar(GameServer& server, Player& player) {
  SpardaWorld& war = spardaWorld(server);
  if (war.guilds().empty()) {
    OwnStream before(server, 20);
    beginCamps(server, *war.mutable_guilds(), *war.mutable_merits());
    tendDigs(server);
  }
  if (!campOf(server, player.info().guild_id())) {
    auto left = takePart(server, *war.mutable_guilds(), *war.mutable_merits(), player.info().guild_id());
    if (!left) return false;
    // The guild in left has given up its place, so its mines are closed before tendDigs runs
    // below.
    closeDigs(server, [&](auto& dig) { return dig.guild() == *left; });
  }
  tendDigs(server);
  return true;
}

void answerSparda(GameServer& server) {
  server.onTime([&] {
    // Looks for mines that have ended, so that tendDigs runs only when there is something to do.
    bool done = !digsOf(server, [now = server.now()](auto& dig) { return dig.end() <= now; }).empty();
    if (done) tendDigs(server);
    return done;
  });

  server.on<WarMapReq2, WarMapRes2>([&](Session& session, const WarMapReq2&, WarMapRes2& reply) {
    Player& player = *session.player;
    if (!player.info().guild_id()) return status::kNoGuild;
    raidDigs(server, player);
    // Must come before welcome, which needs the camp, and before the lands are listed, which would
    // otherwise lack the player's guild.
    if (!joinSecondWar(server, player)) return status::kFull;
    welcome(server, player);
    SpardaMember& member = spardaMember(player);
    SpardaWorld& war = spardaWorld(server);
    tellBossTime(session);
    reply.set_match(1);
    for (int i = 0; i < war.guilds_size(); ++i) {
      WarLand& land = *reply.add_lands();
      *land.mutable_guild_id() = guidOf(war.guilds(i));
      land.set_name(guildName(server, war.guilds(i)));
      land.set_island(i + 1);
    }
    *reply.mutable_units() = member.units();
    reply.set_renter_times(visitOf(player, kSecondWar).hires());
    reply.set_max_renter_times(kWarHires);
    reply.set_rob_times(robsLeft(member));
    reply.set_rob_amount(kRobs);
    reply.set_buy_rob_cost(robPrice(member));
    reply.set_buy_rob_times(member.bought());
    reply.set_total_buy(kRobsToBuy);
    // A mine under attack is still named when the attack is over. The state then says why: with
    // fights left, time ran out; without, they are used up.
    if (member.mine()) {
      reply.set_state(isRunning(server, member) ? ATTACK_RUNS
                      : member.fights() > 0     ? ATTACK_TIME_OVER
                                                : ATTACK_FIGHTS_USED);
      reply.set_mine(member.mine());
    }
    // The attacked mine may be gone by now; island and guild then stay unset.
    if (Dig* dig = findDig(server, member.mine())) {
      reply.set_mine_island(dig->island());
      *reply.mutable_mine_guild() = guidOf(dig->guild());
    }
    return 0;
  });

  server.on<WarIslandReq2, WarIslandRes2>([&](Session& session, const WarIslandReq2& request, WarIslandRes2& reply) {
    Player& player = *session.player;
    tendDigs(server);
    int64_t guild = request.member().l32();
    int island = islandOf(server, guild, request.level());
    // With hide set, mines that this player can't rob are left out, and the pages count only the
    // rest.
    auto digs = digsOf(server, [&](auto& dig) {
      return dig.island() == island && !(request.hide() && !canBeRobbed(server, dig, player));
    });
    // His own mines come first; being stable, the sort leaves the others in their order.
    std::stable_sort(digs.begin(), digs.end(),
                     [&](auto* a, auto* b) { return (a->owner() == player.id()) > (b->owner() == player.id()); });
    // A free place for a mine is shown only on his own guild's islands and while he may begin
    // another.
    bool can = guild == player.info().guild_id() && int(digsOf(server, player).size()) < mostMines(player);
    // The free place counts as one more entry, so it gets a page of its own when the mines fill
    // theirs exactly.
    int places = int(digs.size()) + can;
    // At least one page, even for an empty island; clamp below needs an upper limit that is not
    // less than 1.
    int pages = std::max(1, pageOf(places, kMinesOnPage));
    int page = std::clamp(request.page(), 1, pages);
    reply.set_page(page);
    reply.set_total_page(pages);
    reply.set_can_mine(can);
    reply.set_level(request.level());
    *reply.mutable_member() = request.member();
    // Page 2 begins at index kMinesOnPage. The size of the list ends the loop as well, so a page
    // that has only the free place lists no mines.
    for (size_t i = size_t(page - 1) * kMinesOnPage; i < digs.size() && i < size_t(page) * kMinesOnPage; ++i) {
      Player* owner = server.players().find(digs[i]->owner());
      WarMine2& mine = *reply.add_mine_list();
      mine.set_id(digs[i]->id());
      mine.set_entry(digs[i]->entry());
      mine.set_island_level(request.level());
      mine.set_level(owner->info().level());
      mine.set_nickname(owner->info().nickname());
      *mine.mutable_owner() = guidOf(owner->id());
      mine.set_real_ability(powerOf(*owner));
      mine.set_end_time(digs[i]->end());
      mine.set_can_rob(canBeRobbed(server, *digs[i], player));
    }
    return 0;
  });

  server.on<WarGathersReq, WarGathersRes>([&](Session& session, const WarGathersReq& request, WarGathersRes& reply) {
    // Only a preview: what each way of gathering would bring this player on an island of that
    // level. No mine is begun.
    for (auto& way : server.table("sparda_efficiency")) {
      Yield yield = yieldOf(server, int(way.integer("entry")), request.level(), *session.player);
      WarGather& gather = *reply.add_minelist();
      gather.set_entry(int(way.integer("entry")));
      gather.set_last_time(int(yield.hours));
      gather.set_expect_output(yield.output);
      gather.set_expect_exploit(yield.exploit());
      gather.set_resource_type(yield.type);
      gather.set_resource_refer(yield.refer);
    }
    return 0;
  });

  server.on<WarGatherReq, WarGatherRes>([&](Session& session, const WarGatherReq& request, WarGatherRes& reply) {
    if (seasonState(server) != SEASON_RUNS) return status::kSeasonOver;
    Player& player = *session.player;
    Row island = server.row("sparda_island_info", "entry", request.island());
    if (!island || !server.row("sparda_efficiency", "entry", request.entry())) return status::kNotFound;
    int camp = campOf(server, player.info().guild_id());
    // Members gather on their own camp's islands only. Camp 0 is refused first, so it can't match
    // an island that belongs to nobody.
    if (!camp || island.integer("belong") != camp) return status::kNoRight;
    if (int(digsOf(server, player).size()) >= mostMines(player)) return status::kNoTimesLeft;
    reply.set_mine(beginDig(server, player, request.island(), request.entry()).id());
    return 0;
  });

  server.on<WarGiveUpReq2, WarGiveUpRes2>([&](Session& session, const WarGiveUpReq2& request, WarGiveUpRes2&) {
    Dig* dig = findDig(server, request.mineid());
    if (!dig || dig->owner() != session.player->id()) return status::kChanged;
    dig->set_closed(true);  // tendDigs sends no yield of a closed mine
    // Ending now makes the mine due at once, by the same test that the timer uses. Both fields
    // must be set before tendDigs.
    dig->set_end(server.now());
    tendDigs(server);
    return 0;
  });

  server.on<WarOwnMinesReq2, WarOwnMinesRes2>([&](Session& session, const WarOwnMinesReq2&, WarOwnMinesRes2& reply) {
    Player& player = *session.player;
    OwnStream others(server, server.now());
    // Raids come before tending, as at login and on the map, so that what robbers took is known
    // before ended mines are settled. The list is drawn up after both.
    raidDigs(server, player);
    tendDigs(server);
    for (auto* dig : digsOf(server, player)) {
      WarOwnMine2& mine = *reply.add_mines();
      mine.set_id(dig->id());
      mine.set_island(dig->island());
      mine.set_entry(dig->entry());
      *mine.mutable_guild() = guidOf(dig->guild());
      mine.set_island_level(levelOf(server, *dig));
      mine.set_rest_output(double(restOf(server, *dig).output));
      mine.set_rob_num(dig->robbed());
      mine.set_end_time(dig->end());
      Row tech = miningTech(server, dig->guild());
      mine.set_extra_tech_level(int(tech.integer("level")));
      mine.set_extra_exploit_factor(miningBonus(tech));
      mine.set_ability(powerOf(player));
      mine.set_fix_factor(guardBonus(player));
    }
    reply.set_occupy_limit(mostMines(player));
    return 0;
  });

  server.onLogin([&](Player& player) {
    raidDigs(server, player);
    tendDigs(server);
  });
  // Only the day's counts of robberies and of those bought begin anew; mines, units and a running
  // attack stay.
  server.onNewDay([](Player& player) {
    SpardaMember& member = player.state<SpardaMember>();
    member.set_robs(0);
    member.set_bought(0);
  });
}

}  // namespace zaro::server
