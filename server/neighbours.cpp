/*
 * Works out what made-up players do from the clock, their ids and a fixed hash, so the same
 * question at the same moment gets the same answer. Visits are the base: they tell when somebody
 * was last seen and when his daily earnings begin. Only the talk keeps something, the time of its
 * next turn, in the state of the world's player.
 */
#include "server/neighbours.h"

#include <algorithm>

#include "proto/chat_state.pb.h"
#include "server/guilds.h"
#include "server/talk.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

constexpr int kHour = 3600;

// A random number that is always the same for a player, a day and a purpose.
static uint64_t fate(int64_t player, int64_t day, int what) {
  // Unsigned arithmetic wraps around by definition, which the mixing relies on. Other constants
  // would move every visit and change every share at once.
  uint64_t value = uint64_t(player) * 0x9e3779b97f4a7c15 + uint64_t(day) * 0xbf58476d1ce4e5b9 + uint64_t(what);
  value = (value ^ (value >> 31)) * 0x94d049bb133111eb;
  return value ^ (value >> 29);
}

std::vector<Player*> neighboursIn(GameServer& server, const WorldGuild& guild) {
  auto members = membersOf(server, guild);
  std::erase_if(members, [](Player* member) { return !isMadeUp(*member); });
  return members;
}

namespace {

// Three a day: in the morning, until the evening, and after it.
struct Visit {
  static constexpr int kShortest = kHour / 6, kLongest = kHour * 2 / 3;
  int64_t begins, ends;

  Visit(GameServer& server, const Player& neighbour, int64_t day, int number) {
    constexpr int kFrom[] = {0, 5 * kHour, 13 * kHour, 21 * kHour};  // since the day began
    const int within = kFrom[number + 1] - kFrom[number];
    uint64_t luck = fate(neighbour.id(), day, number);
    GameDay today = server.today();
    // The remainder chooses the start and the quotient the length, from 600 to 2399 seconds. With
    // number 1 and luck 100000, the window of 28800 seconds gives a start 13600 seconds after its
    // beginning and a length of 603.
    begins = today.begins() - (today.number() - day) * GameDay::kLength + kFrom[number] + int(luck % within);
    ends = begins + kShortest + int(luck / within % (kLongest - kShortest));
  }
};

}  // namespace

int64_t lastSeen(GameServer& server, const Player& neighbour) {
  // Goes backwards from today's last visit to the first one that has begun. Early in the day that
  // may be one of yesterday's.
  for (int64_t day = server.today().number();; --day) {
    for (int number = 2; number >= 0; --number) {
      if (Visit visit(server, neighbour, day, number); visit.begins <= server.now())
        return visit.ends > server.now() ? 0 : visit.ends;
    }
  }
}

// On the day's first visit.
int earnedToday(GameServer& server, const Player& neighbour, int what, int usual) {
  int64_t today = server.today().number();
  int64_t passed = server.now() - Visit(server, neighbour, today, 0).begins;
  int64_t share = 60 + int64_t(fate(neighbour.id(), today, what) % 81);  // percent
  // The amount grows from 0 to its full size during the first 600 seconds of the visit. A usual 50
  // with a share of 120 percent gives 30 after 300 seconds and 60 from 600 on. Multiplying first
  // keeps the fractions until the end.
  return int(usual * share * std::clamp<int64_t>(passed, 0, Visit::kShortest) / Visit::kShortest / 100);
}

int hiresToday(GameServer& server, int64_t since) {
  constexpr int64_t kPause = 4 * kHour;
  // One hire for each full four hours, counted from the day's beginning at the earliest: nine
  // hours give 2.
  return int((server.now() - std::max(since, server.today().begins())) / kPause);
}

std::vector<Player*> packetSenders(GameServer& server, const WorldGuild& guild) {
  constexpr size_t kSenders = 8;
  auto members = neighboursIn(server, guild);
  if (members.empty()) return members;
  // Each day the start moves on by eight members. With 20 of them, day 3 begins at index 4 and day
  // 4 at index 12. The check for an empty list above keeps the remainder from dividing by zero.
  std::rotate(members.begin(), members.begin() + long(size_t(server.today().number()) * kSenders % members.size()),
              members.end());
  members.resize(std::min(members.size(), kSenders));
  return members;
}

// --- talk

static const char* wordsToTheWorld(GameServer& server, int64_t turn) {
  // The day is taken to begin at five o'clock, so the hours after midnight count on from 24 and
  // get ordinary talk.
  int64_t hour = 5 + (server.now() - server.today().begins()) / kHour;
  if (hour < 8) return kGoodMorning;
  if (hour >= 22 && hour < 24) return "不早了，明天见，各位冒险者";
  return kWorldTalk[size_t(turn) % std::size(kWorldTalk)];
}

bool talk(GameServer& server) {
  constexpr int64_t kPeriod = 2 * kHour;
  Player& all = server.players().world();
  int64_t next = std::as_const(all).state<TalkHistory>().made_up_talk(), now = server.now();
  // A time more than one period ahead can't have been set by the present clock, so it doesn't hold
  // the talk back after the clock was put back.
  if (next > now && next <= now + kPeriod) return false;
  all.state<TalkHistory>().set_made_up_talk(now + kPeriod);
  // The very first call only starts the timer.
  if (!next) return false;
  std::vector<Player*> everybody;
  for (auto& guild : world(server).guilds()) {
    auto members = neighboursIn(server, guild);
    everybody.insert(everybody.end(), members.begin(), members.end());
  }
  int64_t turn = now / kPeriod;
  if (!everybody.empty())
    say(server, *everybody[size_t(turn * 37) % everybody.size()], 0, wordsToTheWorld(server, turn));
  for (auto& guild : world(server).guilds()) {
    auto members = neighboursIn(server, guild);
    // Adding the guild's id lets guilds say different lines in the same turn.
    int64_t own = turn + guild.id();
    if (!members.empty()) {
      say(server, *members[size_t(own * 7) % members.size()], guild.id(),
          kGuildTalk[size_t(own) % std::size(kGuildTalk)]);
    }
  }
  return true;
}

}  // namespace zaro::server
