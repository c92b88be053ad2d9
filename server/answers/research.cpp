// A guild's research: members pay with gold or diamonds, the guild learns, the donor earns nobility.
#include <algorithm>

#include "proto/guild_state.pb.h"
#include "server/guilds.h"
#include "server/rules/status.h"
#include "tables/donation.h"

namespace zaro::server {

using namespace proto;

namespace {

// What research gives to the heroes of all members.
void strengthen(GameServer& server, const WorldGuild& guild, UnitAttributes& given) {
  // Reads the "value" column of the row that techOf finds for a building and an effect type. The
  // pairs passed below must match the ones in guild_technology_info, or the bonus belongs to
  // another tech.
  auto value = [&](int building, int effectType) {
    return techOf(server, guild, building, effectType).number("value");
  };
  given.set_max_hp(given.max_hp() + value(10000, 1));
  // This value is divided by 100 before it is added, so a table value of 5 raises the scale by
  // 0.05. The other bonuses are added as they stand.
  given.set_treat_damage_add_scale(given.treat_damage_add_scale() + value(10000, 2) / 100);
  given.set_power(given.power() + value(11000, 1));
  given.set_magic(given.magic() + value(11000, 2));
  given.set_defence(given.defence() + value(12000, 1));
  given.set_magic_defence(given.magic_defence() + value(17000, 1));
}

// What the guild's level has opened since the last time begins at level 0.
void openTechs(GameServer& server, WorldGuild& guild) {
  // Level 0 rows stand for the techs themselves, one for each pair of building and effect type;
  // rows of higher levels are passed over. Techs that the guild has already are skipped, so this
  // may run on every request without resetting what has been learned.
  for (auto& row : server.table("guild_technology_info")) {
    if (row.integer("level") != 0 || row.integer("unlock_level") > guild.level()) continue;
    auto& techs = guild.techs();
    if (std::any_of(techs.begin(), techs.end(), [&](auto& tech) {
          return tech.building() == row.integer("building") && tech.effect_type() == row.integer("effect_type");
        }))
      continue;
    GuildTech& tech = *guild.add_techs();
    tech.set_building(int(row.integer("building")));
    tech.set_effect_type(int(row.integer("effect_type")));
  }
}

// Adds the exp and turns it into as many levels as it pays for, keeping the rest. If this level
// needs 100 and the next 150, a tech with 90 that gets 200 has 290, rises to 190, rises again and
// keeps 40.
void learn(GameServer& server, GuildTech& tech, int64_t exp) {
  Row row = techRow(server, tech);
  // A row that asks for no exp is the last level; a tech there stays as it is.
  if (!row || row.integer("exp") <= 0) return;
  tech.set_exp(int(tech.exp() + exp));
  while (row && row.integer("exp") > 0 && tech.exp() >= row.integer("exp")) {
    tech.set_exp(tech.exp() - int(row.integer("exp")));
    tech.set_level(tech.level() + 1);
    // The need differs from level to level, so the row is looked up again after each rise.
    row = techRow(server, tech);
  }
  // What is left over at the last level is dropped, since nothing more can be learned with it.
  if (!row || row.integer("exp") <= 0) tech.set_exp(0);
}

}  // namespace

void answerResearch(GameServer& server) {
  server.onStrength([&](Player& player, UnitAttributes& given) {
    if (WorldGuild* guild = guildOf(server, player)) strengthen(server, *guild, given);
  });

  server.on<ResearchReq, ResearchRes>([&](Session& session, const ResearchReq&, ResearchRes& reply) -> int {
    WorldGuild* guild = guildOf(server, *session.player);
    if (!guild) return status::kNoGuild;
    // Must come before the copy below, or newly opened techs would be absent from the reply.
    openTechs(server, *guild);
    *reply.mutable_techs() = guild->techs();
    GuildLife& life = session.player->state<GuildLife>();
    reply.set_gold_donate_times(life.gold_donations());
    reply.set_diamond_donate_times(life.diamond_donations());
    reply.set_donate_cooldown(life.donate_cooldown());
    return 0;
  });

  server.on<DonateReq, DonateRes>([&](Session& session, const DonateReq& request, DonateRes& reply) -> int {
    Player& player = *session.player;
    WorldGuild* guild = guildOf(server, player);
    if (!guild) return status::kNoGuild;
    auto& techs = *guild->mutable_techs();
    auto tech = std::find_if(techs.begin(), techs.end(), [&](auto& one) {
      return one.building() == request.building() && one.effect_type() == request.effect_type();
    });
    // Techs aren't opened here. One that the guild's level has just unlocked is refused until a
    // ResearchReq has added it.
    if (tech == techs.end()) return status::kNotOpen;
    // Whatever isn't GOLD is taken as diamonds. Each kind has its own terms and its own count of
    // donations.
    bool gold = request.donate_type() == DonateReq::GOLD;
    DonationTerms donation(server.text(gold ? "GUILD_TECH_DONATE_GOLD" : "GUILD_TECH_DONATE_DIAMOND"));
    GuildLife& life = player.state<GuildLife>();
    int given = gold ? life.gold_donations() : life.diamond_donations();
    if (given >= donation.times) return status::kNoTimesLeft;
    // Payment comes after all other checks and before the first change, so a refusal leaves the
    // counts, the tech and the guild as they were.
    if (int refused = player.pay(gold ? COST_COIN_TYPE : COST_CASH_TYPE, donation.cost)) return refused;
    if (gold) life.set_gold_donations(given + 1);
    else life.set_diamond_donations(given + 1);
    player.give(GUILD_XZ_TYPE, donation.nobility);
    player.did(Deed::Donate);
    // During the cooldown a donation still costs, counts and earns nobility, but neither the tech
    // nor the guild gains exp.
    if (life.donate_cooldown() <= server.now()) {
      int level = tech->level();
      learn(server, *tech, donation.exp);
      // Exp alone changes no bonus, so the members' heroes are refreshed just when a level was
      // gained.
      if (tech->level() > level)
        for (Player* member : membersOf(server, *guild)) member->refreshHeroes();
      growGuild(server, *guild, int(donation.exp));
    }
    *reply.mutable_tech() = *tech;
    return 0;
  });
}

}  // namespace zaro::server
