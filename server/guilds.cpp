/*
 * Keeps the guilds of the world: who belongs to them, who leads, how they grow and what players
 * are told of them. A guild's record holds its leader, officers and applicants, but membership is
 * just the guild id in each player's info, so members are found by going through all players.
 * enterGuild and quitGuild change both sides together, and quitGuild also hands on the lead or
 * deletes an empty guild. Activity becomes guild experience when guildWithMembers puts a guild's
 * record together. Furnisher fills a world with invented activity, techs and applications, which
 * the same functions then read.
 */
#include "server/guilds.h"

#include <algorithm>

#include "proto/guild_state.pb.h"
#include "proto/server_state.pb.h"
#include "proto/shell.pb.h"
#include "proto/training.pb.h"
#include "proto/training_state.pb.h"
#include "server/changes.h"
#include "server/guild_war.h"
#include "server/letters.h"
#include "server/lists.h"
#include "server/neighbours.h"
#include "server/open_level.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/war_mines.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kNoRank = 1000000, kRejoinWait = 24 * 3600;

// Turns a rank of 0 into 1000000, so that a player without a place does not stand before the
// first.
int shownRank(GameServer& server, int64_t player) {
  int rank = arenaRank(server, player);
  return rank ? rank : kNoRank;
}

// Today's, from the campaign, the angel trial and the arena.
std::array<int, 3> activityOf(GameServer& server, const Player& player) {
  std::array<int, 3> activity{};
  auto& made = player.state<GuildLife>().activity();
  // A player may have fewer than three stored values; what is absent stays 0.
  for (int i = 0; i < std::min(made.size(), 3); ++i) activity[size_t(i)] = earnedToday(server, player, i, made[i]);
  const Account& account = player.state<Account>();
  auto times = [&](Deed deed) {
    auto at = account.deeds().find(int(deed));
    return at == account.deeds().end() ? 0 : at->second;
  };
  // Deeds are added to the stored points: three campaign and two elite deeds give 5 * 5 = 25.
  activity[0] += 5 * (times(Deed::Campaign) + times(Deed::Elite));
  activity[1] += 10 * times(Deed::Trial);
  activity[2] += 10 * times(Deed::Arena);
  // Each source is capped by itself, so one at 95 + 10 counts 100, and the sum of the three can't
  // pass 300.
  for (int& value : activity) value = std::min(value, 100);
  return activity;
}

// One more than the number of guilds with more stars, so equals share a place: 50, 40, 40 and 10
// stars give 1, 2, 2 and 4. A guild missing from the map counts as 0 stars; adding it during the
// loop is allowed, since a std::map keeps its iterators valid.
int rankOf(GameServer& server, int64_t guild) {
  auto stars = starsOfGuilds(server);
  int rank = 1;
  for (auto& [other, count] : stars) rank += count > stars[guild];
  return rank;
}

}  // namespace

// Null for 0, which stands for no guild, and for an id that is not found. The pointer leads into
// the world's own list, so don't use it after a quitGuild that may have deleted the guild.
WorldGuild* findGuild(GameServer& server, int64_t id) {
  auto& guilds = *world(server).mutable_guilds();
  auto at = std::find_if(guilds.begin(), guilds.end(), [&](auto& guild) { return guild.id() == id; });
  return id <= 0 || at == guilds.end() ? nullptr : &*at;
}

WorldGuild* guildOf(GameServer& server, Player& player) { return findGuild(server, player.info().guild_id()); }

// Sums the stars of all stages of all members. A guild whose members have no stages yet does not
// appear in the map.
std::map<int64_t, int> starsOfGuilds(GameServer& server) {
  std::map<int64_t, int> stars;
  for (int64_t id : server.players().all()) {
    const Player& player = *server.players().find(id);
    if (int64_t guild = player.info().guild_id())
      for (auto& stage : player.state<PlayerRes>().levels()) stars[guild] += stage.star();
  }
  return stars;
}

// Whoever is neither leader nor officer counts as a member, even a player outside the guild, so
// check the guild id first where that matters.
int roleIn(const WorldGuild& guild, int64_t player) {
  if (guild.leader() == player) return GUILD_PRESIDENT;
  return contains(guild.officers(), player) ? GUILD_VICE_PRESIDENT : GUILD_MEMBER;
}

// Goes through every player on each call, so keep the result rather than asking again in a loop.
std::vector<Player*> membersOf(GameServer& server, const WorldGuild& guild) {
  std::vector<Player*> members;
  for (int64_t id : server.players().all()) {
    if (const Player& player = *server.players().find(id); player.info().guild_id() == guild.id())
      members.push_back(server.players().find(id));
  }
  return members;
}

int mostMembers(const WorldGuild& guild) { return 30 + 2 * guild.level(); }

// --- coming, going, growing

void enterGuild(GameServer& server, Player& player, WorldGuild& guild) {
  // Room is not checked here; answerApplications does that before the call. The player's
  // applications to all guilds go, so that no other can still take him in.
  for (auto& other : *world(server).mutable_guilds()) removeValue(*other.mutable_applicants(), player.id());
  player.info().set_guild_id(guild.id());
  player.info().set_guild_name(guild.name());
  // quitGuild puts the end of the waiting time here; joining clears it.
  player.info().set_guild_level_time(0);
  player.refreshHeroes();
  if (Session* session = server.sessionOf(player.id())) {
    GuildNameNtf name;
    name.set_guild_name(guild.name());
    session->push(name);
  }
  tellChange(server, guild);
}

// Stands in for leaders whom nobody plays: they accept a real applicant once 180 seconds have
// passed, so one who applied at 1000 gets in from 1180 on. Lets in at most one player per call and
// tells whether it did.
bool answerApplications(GameServer& server) {
  constexpr int64_t kAfter = 180;
  for (auto& guild : *world(server).mutable_guilds()) {
    const Player* leader = server.players().find(guild.leader());
    if (!leader || !isMadeUp(*leader)) continue;
    for (int64_t id : guild.applicants()) {
      const Player* asks = server.players().find(id);
      if (!asks || isMadeUp(*asks) || asks->state<GuildLife>().applied() + kAfter > server.now()) continue;
      // A full guild keeps its applicants waiting, and the search goes on with the next guild.
      if (int(membersOf(server, guild).size()) >= mostMembers(guild)) break;
      // This removes the id from the list the loop is running over, so the function has to return
      // right after it.
      enterGuild(server, *server.players().find(id), guild);
      return true;  // who else has asked is heard a second later
    }
  }
  return false;
}

void quitGuild(GameServer& server, Player& player) {
  WorldGuild* guild = guildOf(server, player);
  if (!guild) return;
  // Mercenaries and banquet are settled while the player still has his guild id, and what they
  // yield is handed over in one go.
  Drops earned = recallMercenaries(server, player);
  for (auto& gift : leaveBanquet(server, *guild, player)) earned.push_back(gift);
  for (auto* mine : minesOf(server, player)) leave(server, *mine);  // he can't go there any more
  closeDigs(server, [&](auto& dig) { return dig.owner() == player.id(); });
  // Without a session the earnings go by letter.
  if (server.sessionOf(player.id())) player.give(earned);
  else sendLetter(server, player, Letter::GuildLeft, earned);
  player.info().set_guild_id(0);
  player.info().clear_guild_name();
  player.info().set_guild_level_time(server.now() + kRejoinWait);
  player.state<GuildLife>().set_donate_cooldown(server.now() + kRejoinWait);  // also when he pays to join sooner
  player.refreshHeroes();
  removeValue(*guild->mutable_officers(), player.id());
  if (guild->leader() != player.id()) return tellChange(server, *guild);
  // The leaver's guild id is already 0, so he is not among these and can't follow himself.
  auto members = membersOf(server, *guild);
  if (members.empty()) {
    auto& guilds = *world(server).mutable_guilds();
    // The id is copied because erasing destroys the record that guild points to.
    int64_t gone = guild->id();
    guilds.erase(std::find_if(guilds.begin(), guilds.end(), [&](auto& one) { return &one == guild; }));
    return leaveCamps(server, gone);
  }
  // The highest officer follows, or the highest member.
  auto next = *std::min_element(members.begin(), members.end(), [&](Player* a, Player* b) {
    // The role is compared first, then the negated level: an officer of level 20 goes before a
    // plain member of level 50, and of two officers the one of level 40 before the one of level
    // 30.
    return std::pair(roleIn(*guild, a->id()), -a->info().level()) <
           std::pair(roleIn(*guild, b->id()), -b->info().level());
  });
  guild->set_leader(next->id());
  // The leader is not listed among the officers as well, or he would take up one of their places.
  removeValue(*guild->mutable_officers(), next->id());
  tellChange(server, *guild);
}

// Surplus carries over and can give several levels at once: with 330 points, and levels that need
// 100 and then 200, the guild rises twice and keeps 30.
void growGuild(GameServer& server, WorldGuild& guild, int exp) {
  guild.set_exp(guild.exp() + exp);
  for (;;) {
    int64_t needed = server.row("guild_level_info", "entry", guild.level()).integer("exp");
    // A level that needs nothing is the last one; experience is not saved up there.
    if (needed <= 0) guild.set_exp(0);
    if (needed <= 0 || guild.exp() < needed) return;
    guild.set_exp(guild.exp() - int(needed));
    guild.set_level(guild.level() + 1);
  }
}

void tellGuild(GameServer& server, const WorldGuild& guild, const Message& message, const Player* except) {
  server.eachSession([&](Session& session) {
    if (session.player != except && session.player->info().guild_id() == guild.id()) session.push(message);
  });
}

// Relies on the order of the roles, in which leader and officers come before GUILD_MEMBER.
bool awaitsDecision(const WorldGuild& guild, int64_t player) {
  return guild.applicants_size() > 0 && roleIn(guild, player) < GUILD_MEMBER;
}

// Goes to each member online, also when nothing waits, so that a mark shown earlier disappears
// after the last decision or a change of role.
void tellChange(GameServer& server, const WorldGuild& guild) {
  server.eachSession([&](Session& session) {
    if (session.player->info().guild_id() == guild.id())
      session.push(redPoint(RedPointOf::GuildApplications, awaitsDecision(guild, session.player->id())));
  });
}

// --- what is told of a guild

Guild guildRecord(GameServer& server, const WorldGuild& guild) {
  Guild record;
  record.set_guild_id(guild.id());
  record.set_guild_name(guild.name());
  record.set_level(guild.level());
  record.set_exp(guild.exp());
  record.set_member_number(int(membersOf(server, guild).size()));
  record.set_member_max(mostMembers(guild));
  record.set_guild_announcement(guild.notice());
  record.set_is_review(guild.reviews());
  record.set_review_lv(guild.review_level());
  if (Player* leader = server.players().find(guild.leader())) record.set_president_name(leader->info().nickname());
  // Adds up the stars of all players anew, so a record is not cheap to build.
  record.set_rank(rankOf(server, guild.id()));
  return record;
}

GuildMember memberRecord(GameServer& server, const WorldGuild& guild, Player& player) {
  GuildMember member;
  auto& info = player.info();
  member.set_player_id(player.id());
  member.set_name(info.nickname());
  member.set_role(roleIn(guild, player.id()));
  member.set_level(info.level());
  member.set_avatar(info.avatar());
  member.set_avatar_type(info.avatar_type());
  GuildLife& life = player.state<GuildLife>();
  // 0 means online. A real player who is away gets at least 1, so that an unset time does not make
  // him look online.
  member.set_last_login_time(server.sessionOf(player.id()) ? 0
                             : isMadeUp(player)            ? lastSeen(server, player)
                                                           : std::max<int64_t>(life.seen(), 1));
  auto activity = activityOf(server, player);
  member.set_level_activity_val(activity[0]);
  member.set_angel_activity_val(activity[1]);
  member.set_arena_activity_val(activity[2]);
  member.set_activity_val(activity[0] + activity[1] + activity[2]);
  member.set_rank(shownRank(server, player.id()));
  member.set_ability(teamPower(player, defence(player)));
  member.set_active_reward(life.awards());
  return member;
}

// Gives the guild what the member has added since the last count: from 40 to 65 brings 25 points.
// If the total has fallen, nothing is given and the lower value becomes the new base. Members whom
// nobody plays add nothing.
void countActivity(GameServer& server, WorldGuild& guild, Player& member) {
  auto activity = activityOf(server, member);
  int now = activity[0] + activity[1] + activity[2];
  GuildLife& life = member.state<GuildLife>();
  if (!isMadeUp(member) && now > life.counted_activity()) growGuild(server, guild, now - life.counted_activity());
  life.set_counted_activity(now);
}

Guild guildWithMembers(GameServer& server, WorldGuild& guild) {
  // Has to come before guildRecord, since the experience may raise the level and with it the
  // number of places.
  for (Player* player : membersOf(server, guild)) countActivity(server, guild, *player);
  Guild record = guildRecord(server, guild);
  for (Player* player : membersOf(server, guild)) {
    *record.add_member() = memberRecord(server, guild, *player);
    record.set_tdy_total_actives(record.tdy_total_actives() + record.member().rbegin()->activity_val());
  }
  for (int64_t id : guild.applicants()) {
    Player* player = server.players().find(id);
    // An applicant who can't be found is passed over, but stays in the guild's list.
    if (!player) continue;
    GuildApplicant& applicant = *record.add_applications();
    applicant.set_player_id(id);
    applicant.set_name(player->info().nickname());
    applicant.set_level(player->info().level());
    applicant.set_avatar(player->info().avatar());
    applicant.set_avatar_type(player->info().avatar_type());
    applicant.set_arena_rank(shownRank(server, id));
  }
  return record;
}

// Gives an empty row when the table has none for this building, effect and level.
Row techRow(GameServer& server, const GuildTech& tech) {
  for (auto& row : server.table("guild_technology_info")) {
    if (row.integer("building") == tech.building() && row.integer("effect_type") == tech.effect_type() &&
        row.integer("level") == tech.level())
      return row;
  }
  return {};
}

Row techOf(GameServer& server, const WorldGuild& guild, int building, int effectType) {
  for (auto& tech : guild.techs())
    if (tech.building() == building && tech.effect_type() == effectType) return techRow(server, tech);
  return {};
}

// --- a world that lives already

namespace {

// Draws all its values from one generator with a fixed seed, so the same world is furnished alike
// each time. An extra draw anywhere shifts those after it. Techs, trainings and applications are
// appended, so furnish is meant to run once on a world.
class Furnisher {
 public:
  explicit Furnisher(GameServer& server, int64_t luck = 7) : server_(server), random_(unsigned(luck)) {}

  void furnish() {
    for (auto& guild : *world(server_).mutable_guilds()) {
      auto members = membersOf(server_, guild);
      std::sort(members.begin(), members.end(),
                [](Player* a, Player* b) { return a->info().level() > b->info().level(); });
      if (members.empty()) continue;
      // Needs the members sorted by level, and sets the guild's level, on which the experience and
      // techs below depend.
      lead(guild, members);
      for (Player* player : members) occupy(*player);
      // Between 10 and 80 percent of what the level needs, so no rise is pending: 5000 needed and
      // a draw of 37 give 1850.
      guild.set_exp(int(server_.row("guild_level_info", "entry", guild.level()).integer("exp") * some(10, 80) / 100));
      guild.set_reviews(guild.id() % 3 != 0);
      // Guild 6 takes players without review from level 28, guild 4 with review from level 22.
      guild.set_review_level(guild.id() % 3 == 0 ? 22 + int(guild.id()) : 22);
      research(guild);
      endBanquets(server_, guild);
    }
    apply();
  }

  // When somebody was there, what trains, and who serves as a mercenary.
  void occupy(Player& player) {
    GuildLife& life = player.state<GuildLife>();
    int times = some(1, 60);
    // From one minute (1 * 60) to five days (60 * 7200) ago; as a product of two draws it leans
    // towards shorter times.
    life.set_seen(server_.now() - times * some(60, 7200));
    bool ready = isReady(player, "mid") || isReady(player, "max");
    auto& heroes = player.record().heroes();
    if (!ready) {
      for (int most : {40, 30, 20}) life.add_activity(some(0, most));
      auto& training = player.state<TrainingState>();
      for (int i = 0; i < std::min(some(0, 4), heroes.size()); ++i) {
        TrainSlot& slot = *training.add_trains();
        slot.set_train(i + 1);
        slot.set_quality(some(1, 3));
        slot.set_refer_type(int(UnitKind::Hero));
        slot.set_refer_id(heroes[i].entry());
      }
    }
    // One in three of the others offers no mercenary; a ready player with heroes always does.
    if (heroes.empty() || (!ready && some(0, 2) == 0)) return;
    Mercenary& mercenary = *life.add_mercenaries();
    mercenary.set_entry(heroes[0].entry());
    mercenary.set_rent_time(server_.now() - some(1, 20) * 3600);
    mercenary.set_rent_count(some(0, 9));
    // The rentals of a day can't exceed those in all.
    mercenary.set_rent_day_count(std::min(mercenary.rent_count(), some(0, 2)));
    mercenary.set_rent_incoming(mercenary.rent_count() * 40 * player.info().level());
  }

 private:
  // Both ends are included: some(0, 3) gives 0, 1, 2 or 3. most must not be below least.
  int some(int least, int most) { return least + int(random_() % unsigned(most - least + 1)); }
  static bool isReady(Player& player, const char* name) { return player.info().username() == name; }

  // The ready player "max" leads a guild, "mid" is a simple member of another.
  void lead(WorldGuild& guild, std::vector<Player*>& members) {
    bool first = std::any_of(members.begin(), members.end(), [](auto* player) { return isReady(*player, "mid"); });
    bool own = std::any_of(members.begin(), members.end(), [](auto* player) { return isReady(*player, "max"); });
    if (first || own) guild.set_level(first ? 6 : 12);
    guild.clear_officers();
    guild.set_leader(0);
    for (Player* player : members) {
      // Passed over here, he becomes leader below just when the guild has nobody else.
      if (isReady(*player, "mid")) continue;
      if (!guild.leader()) guild.set_leader(player->id());
      else if (guild.officers_size() < 2) guild.add_officers(player->id());
    }
    if (!guild.leader()) guild.set_leader(members.front()->id());
  }

  void research(WorldGuild& guild) {
    for (auto& row : server_.table("guild_technology_info")) {
      // The rows of level 0 name each tech once; those that the guild's level has not unlocked are
      // left out.
      if (row.integer("level") != 0 || row.integer("unlock_level") > guild.level()) continue;
      GuildTech& tech = *guild.add_techs();
      tech.set_building(int(row.integer("building")));
      tech.set_effect_type(int(row.integer("effect_type")));
      tech.set_level(some(0, guild.level() / 2));
      // The level must be set before, as techRow looks it up. At most nine tenths of the need are
      // filled.
      tech.set_exp(int(techRow(server_, tech).integer("exp") * some(0, 9) / 10));
    }
  }

  // Players without a guild ask for one.
  void apply() {
    for (int64_t id : server_.players().all()) {
      Player& player = *server_.players().find(id);
      if (player.info().guild_id() || !isOpenTo(server_, player, GuildFeature)) continue;
      // Spread over two days by id: player 50 was there 2 hours and 10 minutes ago.
      player.state<GuildLife>().set_seen(server_.now() - id % 48 * 3600 - 600);
      // Three in four ask the second guild, the rest the first, so the world needs at least two.
      WorldGuild& guild = *world(server_).mutable_guilds(some(0, 3) ? 1 : 0);
      if (guild.applicants_size() < 8) guild.add_applicants(id);
    }
    // Who has helped the ready players.
    for (const char* name : {"mid", "max"}) {
      Player* player = server_.players().findByName(name);
      WorldGuild* guild = player ? guildOf(server_, *player) : nullptr;
      if (!guild || player->record().heroes().empty()) continue;
      auto members = membersOf(server_, *guild);
      for (size_t i = 0; i < std::min<size_t>(members.size(), 5); ++i) {
        if (members[i] == player) continue;
        HelpLog& log = *player->state<GuildLife>().add_helps();
        log.set_trainer_id(members[i]->id());
        log.set_trainer_name(members[i]->info().nickname());
        log.set_trainee_refer_type(int(UnitKind::Hero));
        // Starts again with the first hero when there are fewer heroes than helpers: with three,
        // the fifth member has helped the second hero.
        log.set_trainee_refer_id(player->record().heroes(int(i) % player->record().heroes_size()).entry());
        log.set_train_time(server_.now() - int64_t(i + 1) * 5400);
      }
      player->state<GuildLife>().set_got_help(1);
    }
  }

  GameServer& server_;
  std::mt19937 random_;
};

}  // namespace

void furnishGuilds(GameServer& server) { Furnisher(server).furnish(); }
// The id as seed gives each player his own values, and the same ones if he is furnished again from
// the same state.
void furnishMember(GameServer& server, Player& player) { Furnisher(server, player.id()).occupy(player); }

}  // namespace zaro::server
