// Banquets at the three tables of a guild's hall: everybody at a table gains energy when its time is up.
#include "tables/banquets.h"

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

constexpr int kAsGuest = 0;  // the day's banquets are counted by mode, those of others together

// The first row with this mode wins. Without a match the row is empty and tests as false, which is
// how the request to hold a banquet refuses an unknown mode.
Row modeRow(GameServer& server, int mode) {
  for (auto& row : server.table("guild_picnic_info"))
    if (row.integer("mode") == mode) return row;
  return {};
}

// Checks neither the capacity nor whether the guest already has a seat. Callers must do both
// first, as attract and the join request do.
void sit(GameServer& server, const WorldGuild& guild, GuildBanquet& table, int index, Player& guest) {
  table.add_guests(guest.id());
  BanquetJoinNtf push;
  push.set_picnic_idx(index);
  push.set_id(guest.id());
  push.set_name(guest.info().nickname());
  push.set_avatar(guest.info().avatar());
  push.set_avatar_type(guest.info().avatar_type());
  push.set_level(guest.info().level());
  tellGuild(server, guild, push, &guest);
}

// A cook is kept by nickname, once for each ingredient, so somebody who brings three is listed
// three times. The size of the list is therefore the number of ingredients, not of people.
void cook(GameServer& server, const WorldGuild& guild, GuildBanquet& table, int index, Player& by) {
  table.add_cooks(by.info().nickname());
  IngredientNtf push;
  push.set_picnic_idx(index);
  push.set_name(by.info().nickname());
  tellGuild(server, guild, push, &by);
}

// Looks at all tables of the guild, because a player may hold one seat at a time. leaveBanquet
// relies on that rule: it stops at the first table where it finds him.
bool sitsSomewhere(const WorldGuild& guild, int64_t player) {
  for (auto& table : guild.banquets())
    if (contains(table.guests(), player)) return true;
  return false;
}

// With every ingredient a made-up member joins the table, and brings one too.
void attract(GameServer& server, const WorldGuild& guild, GuildBanquet& table, int index) {
  Row mode = modeRow(server, table.mode());
  if (table.guests_size() >= mode.integer("capacity")) return;
  // The first member without a seat is taken and the loop ends there, so an ingredient brings one
  // guest at most. If everybody sits already, nothing happens.
  for (Player* member : neighboursIn(server, guild)) {
    if (sitsSomewhere(guild, member->id())) continue;
    sit(server, guild, table, index, *member);
    // The newcomer takes his seat even when there is no room for his ingredient. With a limit of
    // 10, after a player's ninth he adds the tenth; after a player's tenth he only sits down. His
    // own ingredient attracts nobody further.
    if (table.cooks_size() < mode.integer("cooking_count")) cook(server, guild, table, index, *member);
    return;
  }
}

// Either refused holds a status and both pointers are null, or refused is 0 and both are set. The
// pointers lead into the guild's stored state, so changes made through them stay.
struct Table {
  WorldGuild* guild = nullptr;
  GuildBanquet* banquet = nullptr;
  int refused = 0;
};
// Finds the table that a request names. By default a banquet must be running there; whoever wants
// to begin one passes false and gets only a free table.
Table tableOf(Session& session, int index, bool running = true) {
  WorldGuild* guild = guildOf(session.server, *session.player);
  if (!guild) return {.refused = status::kNoGuild};
  if (index < 0 || index >= guild->banquets_size()) return {.refused = status::kNotFound};
  GuildBanquet& banquet = *guild->mutable_banquets(index);
  // A table is free while its mode is 0. Asked for a running one, mode 0 gives true != false and
  // is refused; asked for a free one, mode 2 gives false != true and is refused too.
  if (running != (banquet.mode() > 0)) return {.refused = status::kChanged};
  return {guild, &banquet};
}

// Host and first guests must be set before this call, since the notice to the guild is made from
// the table as it stands. The time set here is what endBanquets measures the duration from.
void begin(GameServer& server, const WorldGuild& guild, GuildBanquet& table, int index, int mode) {
  table.set_mode(mode);
  table.set_created(server.now());
  BanquetBeginNtf push;
  *push.mutable_picnic_info() = banquetRecord(server, table, index);
  tellGuild(server, guild, push);
}

// Takes the first table without looking whether it is in use or who sits elsewhere. That holds
// only because endBanquets calls it when no banquet runs at any table.
bool holdAmongThemselves(GameServer& server, WorldGuild& guild) {
  GuildBanquet& table = *guild.mutable_banquets(0);
  for (Player* member : neighboursIn(server, guild)) {
    if (table.guests_size() >= 3) break;
    // Host 0 means that there is none yet, so the first neighbour becomes the host. He and up to
    // two more each take a seat and bring an ingredient.
    if (!table.host()) table.set_host(member->id());
    table.add_guests(member->id());
    table.add_cooks(member->info().nickname());
  }
  // Without neighbours the table keeps mode 0 and stays free.
  if (!table.host()) return false;
  begin(server, guild, table, 0, 1);
  return true;
}

// A guest gains only so often a day. His own banquet counts when it begins, others' when he has eaten.
bool isSated(GameServer& server, const GuildBanquet& table, Player& guest) {
  auto& had = *guest.state<GuildLife>().mutable_banquets();
  // The two comparisons differ because the counts rise at different times. With a limit of 1, a
  // host's first banquet is already counted as 1, and 1 > 1 is false, so he still gains. With a
  // limit of 3, a guest has 3 only after three meals, and 3 >= 3 stops the fourth.
  return guest.id() == table.host() ? had[table.mode()] > server.variable("GUILD_PAID_BANQUETS")
                                    : had[kAsGuest] >= server.variable("GUILD_GUEST_MEALS");
}

// What a banquet has brought a guest who gets up now.
Drops mealOf(GameServer& server, const WorldGuild& guild, const GuildBanquet& table, Player& guest) {
  // This must come before the count is raised below, or a guest's last permitted meal would
  // already be refused.
  if (isSated(server, table, guest)) return {};
  Row mode = modeRow(server, table.mode());
  bool host = guest.id() == table.host();
  int64_t research = techOf(server, guild, kBanquetHall, 1).integer("value");
  // Asking for the meal uses up one of the guest's meals for the day, so call this once, when he
  // really gets up. To learn only whether he would gain, use isSated.
  if (!host) ++(*guest.state<GuildLife>().mutable_banquets())[kAsGuest];
  // The ingredients are counted at this moment: who leaves early gains by those brought so far,
  // not by those that follow.
  return {makeDrop(COST_SPRITE_TYPE, energyOfBanquet(mode, host, table.cooks_size(), research)),
          makeDrop(ITEM_TYPE, 1, int(mode.integer("treasure")))};
}

}  // namespace

Banquet banquetRecord(GameServer& server, const GuildBanquet& table, int index) {
  Banquet banquet;
  banquet.set_idx(index);
  banquet.set_mode(table.mode());
  banquet.set_created(table.created());
  banquet.set_cook_count(table.cooks_size());
  *banquet.mutable_members() = table.guests();
  banquet.set_seat_free(int(modeRow(server, table.mode()).integer("capacity")) - table.guests_size());
  // The creator stays unset if the host isn't found among the players.
  if (Player* host = server.players().find(table.host())) banquet.set_creator(host->info().nickname());
  return banquet;
}

// Returns the meal without giving it; that is left to the caller. The result is empty both for
// somebody who sits nowhere and for a guest who is sated. The banquet goes on without him, even if
// he was its host.
Drops leaveBanquet(GameServer& server, WorldGuild& guild, Player& guest) {
  for (auto& table : *guild.mutable_banquets()) {
    auto& guests = *table.mutable_guests();
    auto at = std::find(guests.begin(), guests.end(), guest.id());
    if (at == guests.end()) continue;
    Drops meal = mealOf(server, guild, table, guest);
    guests.erase(at);
    BanquetLeaveNtf left;
    left.set_id(guest.id());
    tellGuild(server, guild, left, &guest);
    return meal;
  }
  return {};
}

// Returns whether anything changed. A guild's tables are created here, so until the first call
// tableOf finds no index valid.
bool endBanquets(GameServer& server, WorldGuild& guild) {
  bool news = false, busy = false;
  while (guild.banquets_size() < 3) guild.add_banquets();
  for (auto& table : *guild.mutable_banquets()) {
    if (table.mode() <= 0) continue;
    // Not that of a later date, from before the clock was set back.
    if (std::abs(server.now() - table.created()) < modeRow(server, table.mode()).integer("duration")) {
      busy = true;
      continue;
    }
    for (int64_t id : table.guests())
      if (Player* guest = server.players().find(id)) guest->give(mealOf(server, guild, table, *guest));
    // Clearing also resets mode, host and ingredients, which makes the table free again. It must
    // follow the meals, which are worked out from these.
    table.Clear();
    news = true;
  }
  // The new banquet is tried before news is looked at; the other way round, a table that has just
  // ended would keep it from beginning until the next call.
  return (!busy && holdAmongThemselves(server, guild)) || news;
}

void answerBanquets(GameServer& server) {
  server.onTime([&] {
    bool news = false;
    // endBanquets stands on the left of the || so that it runs for every guild, even after an
    // earlier one had news.
    for (auto& guild : *world(server).mutable_guilds()) news = endBanquets(server, guild) || news;
    return news;
  });

  server.on<BanquetPricesReq, BanquetPricesRes>(
      [&](Session& session, const BanquetPricesReq&, BanquetPricesRes& reply) {
        auto& held = session.player->state<GuildLife>().banquets();
        for (auto& row : server.table("guild_picnic_info")) {
          BanquetPrice& mode = *reply.add_prices();
          mode.set_mode(int(row.integer("mode")));
          mode.set_price(int(row.integer("price")));
          // Looked up with find, since the counts are read only here. A mode that the player
          // hasn't held today keeps its count unset.
          if (auto at = held.find(mode.mode()); at != held.end()) mode.set_join_count(at->second);
        }
        return 0;
      });

  server.on<HoldBanquetReq, HoldBanquetRes>(
      [&](Session& session, const HoldBanquetReq& request, HoldBanquetRes&) -> int {
        Player& player = *session.player;
        auto [guild, table, refused] = tableOf(session, request.picnic_idx(), false);
        if (refused) return refused;
        Row mode = modeRow(server, request.mode());
        if (!mode) return status::kNotFound;
        if (request.mode() == Banquet::GREAT && player.info().vip() < server.variable("VIP_REQUEST_OF_DELUXE_BANQUET"))
          return status::kVipTooLow;
        if (sitsSomewhere(*guild, player.id())) return status::kAlreadyDone;
        // Payment is the last thing that can refuse, so nobody pays for a banquet that doesn't
        // begin.
        if (int unpaid = player.pay(COST_CASH_TYPE, mode.integer("price"))) return unpaid;
        // Counted at once, under the banquet's mode and not under kAsGuest; isSated allows for
        // this when it compares the host's count.
        ++(*player.state<GuildLife>().mutable_banquets())[request.mode()];
        table->set_host(player.id());
        table->add_guests(player.id());
        begin(server, *guild, *table, request.picnic_idx(), request.mode());
        return 0;
      });

  server.on<JoinBanquetReq, JoinBanquetRes>(
      [&](Session& session, const JoinBanquetReq& request, JoinBanquetRes&) -> int {
        auto [guild, table, refused] = tableOf(session, request.picnic_idx());
        if (refused) return refused;
        if (sitsSomewhere(*guild, session.player->id())) return status::kAlreadyDone;
        if (table->guests_size() >= modeRow(server, table->mode()).integer("capacity")) return status::kFull;
        sit(server, *guild, *table, request.picnic_idx(), *session.player);
        return 0;
      });

  server.on<AddIngredientReq, AddIngredientRes>(
      [&](Session& session, const AddIngredientReq& request, AddIngredientRes& reply) -> int {
        auto [guild, table, refused] = tableOf(session, request.picnic_idx());
        if (refused) return refused;
        Row mode = modeRow(server, table->mode());
        // Any member of the guild may bring an ingredient, with or without a seat at the table.
        if (table->cooks_size() >= mode.integer("cooking_count")) return status::kFull;
        if (int unpaid = session.player->pay(COST_CASH_TYPE, mode.integer("cooking_cost"))) return unpaid;
        // The player's own ingredient goes in first. attract may add another, and would otherwise
        // take the last place that he has paid for.
        cook(server, *guild, *table, request.picnic_idx(), *session.player);
        reply.set_name(session.player->info().nickname());
        attract(server, *guild, *table, request.picnic_idx());
        return 0;
      });

  server.on<BanquetReq, BanquetRes>([&](Session& session, const BanquetReq& request, BanquetRes& reply) -> int {
    auto [guild, table, refused] = tableOf(session, request.picnic_idx());
    if (refused) return refused;
    Banquet banquet = banquetRecord(server, *table, request.picnic_idx());
    reply.set_mode(banquet.mode());
    reply.set_created(banquet.created());
    reply.set_cook_count(banquet.cook_count());
    reply.set_seat_free(banquet.seat_free());
    for (int64_t id : table->guests()) {
      Player* player = server.players().find(id);
      // A guest who isn't found is left out of the list but still fills a seat in the number of
      // free ones.
      if (!player) continue;
      BanquetGuest& guest = *reply.add_member_infos();
      guest.set_id(id);
      guest.set_name(player->info().nickname());
      guest.set_avatar(player->info().avatar());
      guest.set_avatar_type(player->info().avatar_type());
      guest.set_level(player->info().level());
    }
    *reply.mutable_cook_records() = table->cooks();
    // This concerns the player who asks, whether he sits at this table or not, and uses up none of
    // his meals.
    reply.set_sated(isSated(server, *table, *session.player));
    return 0;
  });
}

}  // namespace zaro::server
