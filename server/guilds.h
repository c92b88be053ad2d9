// The guilds of the world: who is in them, what they may do, how a guild grows. What happens inside stands in
// server/answers/: guild.cpp (members), banquets.cpp, research.cpp, traininghelp.cpp, mercenaries.cpp.
#pragma once
#include <map>

#include "proto/guild.pb.h"
#include "proto/guild_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

proto::WorldGuild* findGuild(GameServer& server, int64_t id);
proto::WorldGuild* guildOf(GameServer& server, Player& player);  // null without one
int roleIn(const proto::WorldGuild& guild, int64_t player);
std::vector<Player*> membersOf(GameServer& server, const proto::WorldGuild& guild);
int mostMembers(const proto::WorldGuild& guild);
std::map<int64_t, int> starsOfGuilds(GameServer& server);  // that their members have won; guilds are ranked by them

void enterGuild(GameServer& server, Player& player, proto::WorldGuild& guild);
// Whatever he has earned there goes with him. A president hands over first; the last one ends the guild.
void quitGuild(GameServer& server, Player& player);
// Made-up leaders let in who has asked them some minutes ago; whether any did.
bool answerApplications(GameServer& server);
void growGuild(GameServer& server, proto::WorldGuild& guild, int exp);
// What a member has done since the last time makes the guild grow.
void countActivity(GameServer& server, proto::WorldGuild& guild, Player& member);
void tellGuild(GameServer& server, const proto::WorldGuild& guild, const Message& message,
               const Player* except = nullptr);
// What members see of their guild has changed. Officers hear whether applications wait, and everybody who looks at the
// guild asks again.
void tellChange(GameServer& server, const proto::WorldGuild& guild);
bool awaitsDecision(const proto::WorldGuild& guild, int64_t player);  // applications that he may decide

// What lists and the hall tell of a guild; the main hall's window adds members and applications.
proto::Guild guildRecord(GameServer& server, const proto::WorldGuild& guild);
proto::Guild guildWithMembers(GameServer& server, proto::WorldGuild& guild);
proto::GuildMember memberRecord(GameServer& server, const proto::WorldGuild& guild, Player& player);

constexpr int kBanquetHall = 21000;
// A technology at the level that the guild has reached; its `value` is what that gives, in points or percent.
Row techRow(GameServer& server, const proto::GuildTech& tech);
Row techOf(GameServer& server, const proto::WorldGuild& guild, int building, int effectType);
// For a fight: false when the owner, another member of the guild, doesn't lend this hero.
bool hireMercenary(GameServer& server, Player& by, Player& owner, int hero);
bool hasFullMercenary(GameServer& server, Player& owner);    // who earns nothing more by staying
Drops recallMercenaries(GameServer& server, Player& owner);  // all of them, with what they have earned
// Ends the banquets whose time is up: everybody at the table gets the energy. When all tables are free, made-up members
// hold one, so that there is always one to go to. Returns whether anything has changed.
bool endBanquets(GameServer& server, proto::WorldGuild& guild);
Drops leaveBanquet(GameServer& server, proto::WorldGuild& guild, Player& guest);  // with what the meal has brought him
proto::Banquet banquetRecord(GameServer& server, const proto::GuildBanquet& table, int index);

// At the world's beginning: presidents, research, a banquet, mercenaries and units in training.
void furnishGuilds(GameServer& server);
// What a made-up member brings along: units in training, a mercenary, and what he does every day.
void furnishMember(GameServer& server, Player& player);

}  // namespace zaro::server
