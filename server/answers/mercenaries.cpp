// Heroes in a guild's camp: they earn gold while they stay there, and more whenever another member hires them.
#include <algorithm>

#include "proto/guild_state.pb.h"
#include "server/guilds.h"
#include "server/lists.h"
#include "server/neighbours.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

// Pays players for heroes left in their guild's camp: gold for the time stayed, plus a fee for
// hires up to MERCENARIES_RENT_TIMES. A Mercenary is kept in its owner's GuildLife with slot,
// hero, start time and hire counters. From it tell makes the copy that clients see, with the
// earnings worked out, and a recall pays from that copy. hireMercenary notes a hire with the hirer
// and books the fee with the owner, while a timer books hires by members whom nobody plays.
// hireKey joins owner and hero into one number, so owner 3 and hero 25 give 30000025; hero must
// stay below 10000000 to keep keys apart.
int64_t hireKey(int64_t owner, int hero) { return owner * 10000000 + hero; }

// A guild's research raises what its mercenaries earn.
double feeOf(GameServer& server, Player& owner) {
  constexpr int kCamp = 12000;
  WorldGuild* guild = guildOf(server, owner);
  // The value is a percentage, so 20 gives a factor of 1.2. An owner without a guild gets exactly
  // 1.
  return 1 + (guild ? techOf(server, *guild, kCamp, 2).number("value") / 100 : 0);
}

void earn(GameServer& server, Player& owner, Mercenary& mercenary) {
  mercenary.set_rent_count(mercenary.rent_count() + 1);
  mercenary.set_rent_day_count(mercenary.rent_day_count() + 1);
  // The day's count is already raised here, so with a limit of 5 the fifth hire still pays and the
  // sixth is only counted. At level 50 and a factor of 1.2 a hire brings 40 * 50 * 1.2 = 2400
  // gold.
  if (mercenary.rent_day_count() <= server.variable("MERCENARIES_RENT_TIMES"))
    mercenary.set_rent_incoming(mercenary.rent_incoming() + int(40 * owner.info().level() * feeOf(server, owner)));
}

// Members whom nobody plays hire one now and then.
void hireAmongThemselves(GameServer& server, Player& owner) {
  int64_t most = server.variable("MERCENARIES_RENT_TIMES");
  for (auto& mercenary : *owner.state<GuildLife>().mutable_mercenaries()) {
    // The day's count is topped up to this number, not raised by it. Hires by players count
    // towards it as well, and a second call with the same number adds nothing. The cap at most
    // means that no unpaid hires are made up here.
    int64_t hires = std::min<int64_t>(hiresToday(server, mercenary.rent_time()), most);
    while (mercenary.rent_day_count() < hires) earn(server, owner, mercenary);
  }
}

// From this moment on the stay itself earns nothing more, since tell cuts the time at the same
// limit; hires can still add to the sum.
bool isFull(GameServer& server, const Mercenary& kept) {
  return server.now() - kept.rent_time() >= server.variable("MERCENARIES_PAID_STAY");
}

// As others see it, and with what it has earned.
Mercenary tell(GameServer& server, Player& owner, const Mercenary& kept) {
  Mercenary mercenary = kept;
  // Level, quality, star and ability are read at the time of asking, so a hero trained while in
  // the camp shows its new values. If the owner no longer has the hero, the fields stay as they
  // were kept.
  if (ServerHero* hero = owner.hero(kept.entry())) {
    mercenary.set_hero_level(hero->level());
    mercenary.set_hero_quality(hero->quality());
    mercenary.set_hero_star(hero->star());
    mercenary.set_hero_ability(hero->ability());
  }
  mercenary.set_renter_id(owner.id());
  mercenary.set_renter_name(owner.info().nickname());
  int64_t stay = std::min(server.now() - kept.rent_time(), server.variable("MERCENARIES_PAID_STAY"));
  mercenary.set_full(isFull(server, kept));
  // stay / 60 is a whole number, so a minute just begun doesn't count: 150 seconds at level 40 and
  // a factor of 1 make 2 * (10 + 40) = 100.
  mercenary.set_incoming(int(double(stay / 60 * (10 + owner.info().level())) * feeOf(server, owner)));
  return mercenary;
}

// Needs the copy made by tell, because incoming is worked out only there; rent_incoming comes
// along from the kept entry.
Drop earnings(const Mercenary& told) { return makeDrop(COST_COIN_TYPE, told.incoming() + told.rent_incoming()); }

}  // namespace

bool hasFullMercenary(GameServer& server, Player& owner) {
  auto& all = owner.state<GuildLife>().mercenaries();
  return std::any_of(all.begin(), all.end(), [&](auto& one) { return isFull(server, one); });
}

// Empties the camp and returns the gold without giving it to the owner; that is left to the
// caller. The least stay isn't asked for here, unlike in the answer to RecallMercenaryReq. The
// sums must be taken before the list is cleared.
Drops recallMercenaries(GameServer& server, Player& owner) {
  Drops all;
  GuildLife& life = owner.state<GuildLife>();
  for (auto& mercenary : life.mercenaries()) addUp(all, {earnings(tell(server, owner, mercenary))});
  life.clear_mercenaries();
  return all;
}

// Returns whether the hero can be had, so a repeated hire is true as well, though it pays nothing
// more. The fee is added to the owner's entry, and nothing is taken from the hirer here.
bool hireMercenary(GameServer& server, Player& by, Player& owner, int hero) {
  auto& lent = *owner.state<GuildLife>().mutable_mercenaries();
  auto mercenary = std::find_if(lent.begin(), lent.end(), [&](auto& one) { return one.entry() == hero; });
  // The first test matters for two players without a guild: both have the id 0 and would otherwise
  // pass as members of the same one.
  bool together = by.info().guild_id() && by.info().guild_id() == owner.info().guild_id() && &by != &owner;
  if (!together || mercenary == lent.end()) return false;
  auto& hired = *by.state<GuildLife>().mutable_hired();
  if (contains(hired, hireKey(owner.id(), hero))) return true;  // pays once a day
  hired.Add(hireKey(owner.id(), hero));
  earn(server, owner, *mercenary);
  return true;
}

void answerMercenaries(GameServer& server) {
  server.onTime([&server, minute = int64_t(0)]() mutable {
    // Lets the rest run at most once a minute: exchange stores the present minute and returns the
    // one stored by the call before. The value lives inside the lambda, which is why that is
    // mutable.
    if (std::exchange(minute, server.now() / 60) == server.now() / 60) return false;
    for (auto& guild : world(server).guilds()) {
      if (!neighboursIn(server, guild).empty())
        for (Player* member : membersOf(server, guild)) hireAmongThemselves(server, *member);
    }
    return false;  // nothing that clients show by themselves
  });

  server.on<MyMercenariesReq, MyMercenariesRes>(
      [&](Session& session, const MyMercenariesReq&, MyMercenariesRes& reply) {
        for (auto& mercenary : session.player->state<GuildLife>().mercenaries())
          *reply.add_rents() = tell(server, *session.player, mercenary);
        return 0;
      });

  server.on<SendMercenaryReq, SendMercenaryRes>(
      [&](Session& session, const SendMercenaryReq& request, SendMercenaryRes& reply) -> int {
        Player& player = *session.player;
        if (!player.info().guild_id()) return status::kNoGuild;
        if (!player.hero(request.entry())) return status::kNotFound;
        if (request.pos() < 0 || request.pos() >= server.variable("MERCENARIES_SLOTS")) return status::kBadRequest;
        auto& mercenaries = *player.state<GuildLife>().mutable_mercenaries();
        // Neither a slot nor a hero may appear twice. Hiring and recalling look for the hero alone
        // and take the first match, so they depend on this.
        for (auto& other : mercenaries)
          if (other.pos() == request.pos() || other.entry() == request.entry()) return status::kAlreadyDone;
        Mercenary& mercenary = *mercenaries.Add();
        mercenary.set_pos(request.pos());
        mercenary.set_entry(request.entry());
        mercenary.set_rent_time(server.now());
        *reply.mutable_rent() = tell(server, player, mercenary);
        return 0;
      });

  server.on<RecallMercenaryReq, RecallMercenaryRes>([&](Session& session, const RecallMercenaryReq& request,
                                                        RecallMercenaryRes& reply) -> int {
    Player& player = *session.player;
    auto& mercenaries = *player.state<GuildLife>().mutable_mercenaries();
    auto at =
        std::find_if(mercenaries.begin(), mercenaries.end(), [&](auto& one) { return one.entry() == request.entry(); });
    if (at == mercenaries.end()) return status::kNotFound;
    if (server.now() - at->rent_time() < server.variable("MERCENARIES_LEAST_STAY")) return status::kCoolingDown;
    *reply.mutable_rent() = tell(server, player, *at);
    // Paid from the reply filled just above, so the player gets the very sum that is shown. The
    // erase comes after it, since at points into the list until then.
    player.give({earnings(reply.rent())});
    mercenaries.erase(at);
    return 0;
  });

  // All mercenaries of the guild; to hire one, only those of others.
  server.on<MercenariesReq, MercenariesRes>(
      [&](Session& session, const MercenariesReq& request, MercenariesRes& reply) -> int {
        WorldGuild* guild = guildOf(server, *session.player);
        if (!guild) return status::kNoGuild;
        auto& hired = session.player->state<GuildLife>().hired();
        for (Player* member : membersOf(server, *guild)) {
          if (request.op() == MercenariesReq::TO_HIRE && member == session.player) continue;
          for (auto& kept : member->state<GuildLife>().mercenaries()) {
            Mercenary& mercenary = *reply.add_rents() = tell(server, *member, kept);
            // Tells whether the asking player has hired this one, not whether anybody has. It is
            // set on the reply's copy and so never reaches the owner's entry.
            mercenary.set_ifused(contains(hired, hireKey(member->id(), kept.entry())));
          }
        }
        // The strongest come first; those of equal ability keep the order in which the members
        // were gone through.
        std::stable_sort(reply.mutable_rents()->begin(), reply.mutable_rents()->end(),
                         [](auto& a, auto& b) { return a.hero_ability() > b.hero_ability(); });
        return 0;
      });

  server.on<MemberHeroesReq, MemberHeroesRes>(
      [&](Session&, const MemberHeroesReq& request, MemberHeroesRes& reply) -> int {
        Player* player = server.players().find(request.player_id());
        if (!player) return status::kNotFound;
        // Heroes that the player doesn't have are left out without an error, so the reply can be
        // shorter than the request.
        for (int entry : request.heroes())
          if (ServerHero* hero = player->hero(entry)) *reply.add_heroes() = *hero;
        return 0;
      });
}

}  // namespace zaro::server
