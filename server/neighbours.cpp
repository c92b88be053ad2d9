#include "server/neighbours.h"

#include <algorithm>

#include "proto/chat_state.pb.h"
#include "server/guilds.h"
#include "server/talk.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

constexpr int kHour = 3600;

// Something else for everybody on each day, and always the same.
static uint64_t fate(int64_t player, int64_t day, int what) {
  uint64_t value = uint64_t(player) * 0x9e3779b97f4a7c15 + uint64_t(day) * 0xbf58476d1ce4e5b9 + uint64_t(what);
  value = (value ^ (value >> 31)) * 0x94d049bb133111eb;
  return value ^ (value >> 29);
}

std::vector<Player*> neighboursIn(GameServer& server, const WorldGuild& guild) {
  auto members = membersOf(server, guild);
  std::erase_if(members, [](Player* member) { return !isMadeUp(*member); });
  return members;
}

// Three times a day, for a while.
int64_t lastSeen(GameServer& server, const Player& neighbour) {
  constexpr int kFirst = 2 * kHour, kBetween = 7 * kHour, kLongest = kHour / 2;
  GameDay today = server.today();
  for (int64_t day = today.number();; --day)
    for (int visit = 2; visit >= 0; --visit) {
      uint64_t luck = fate(neighbour.id(), day, visit);
      int64_t begins = today.begins() - (today.number() - day) * GameDay::kLength + kFirst + visit * kBetween +
                       int64_t(luck % kBetween);
      int64_t ends = begins + kHour / 6 + int64_t(luck / kBetween % kLongest);
      if (begins <= server.now()) return ends > server.now() ? 0 : ends;
    }
}

// In the morning.
int earnedToday(GameServer& server, const Player& neighbour, int what, int usual) {
  constexpr int64_t kMorning = 5 * kHour;
  int64_t passed = std::min(kMorning, server.now() - server.today().begins());
  int64_t share = 60 + int64_t(fate(neighbour.id(), server.today().number(), what) % 81);  // percent
  return int(usual * share * passed / kMorning / 100);
}

int hiresToday(GameServer& server, int64_t since) {
  constexpr int64_t kPause = 4 * kHour;
  return int((server.now() - std::max(since, server.today().begins())) / kPause);
}

std::vector<Player*> packetSenders(GameServer& server, const WorldGuild& guild) {
  constexpr size_t kSenders = 8;
  auto members = neighboursIn(server, guild);
  if (members.empty()) return members;
  std::rotate(members.begin(), members.begin() + long(size_t(server.today().number()) * kSenders % members.size()),
              members.end());
  members.resize(std::min(members.size(), kSenders));
  return members;
}

// --- talk

static const char* wordsToTheWorld(GameServer& server, int64_t turn) {
  constexpr const char* kWords[] = {"有人组队打塔吗？",       "今天的神秘商人卖什么？", "求收一个公会，15级了",
                                    "竞技场又被打下来十名",   "扫荡券攒到一百张了",     "刚才那场差一点点就三星",
                                    "新人求带，每天都在线",   "谁有蚁狮沙坑的攻略？",   "终于把朱岚召唤出来了！",
                                    "薇拉和艾达放一队真好用", "符文到底先升哪一枚？"};
  int64_t hour = 5 + (server.now() - server.today().begins()) / kHour;
  if (hour < 8) return "早安，各位冒险者";
  if (hour >= 22 && hour < 24) return "不早了，明天见，各位冒险者";
  return kWords[size_t(turn) % std::size(kWords)];
}

bool talk(GameServer& server) {
  constexpr int64_t kPeriod = 2 * kHour;
  constexpr const char* kWords[] = {"宴会开席了，快来入座", "营地里有新英雄，随便雇",   "谁来帮我的英雄练两手？",
                                    "活跃奖励别忘了领",     "首领还剩一口气，谁去补刀", "研究大厅就差一点升级了",
                                    "上次公会战打得真漂亮", "今天的捐献都做了吗？",     "群岛的矿记得换人守"};
  Player& all = server.players().world();
  int64_t next = std::as_const(all).state<TalkHistory>().made_up_talk(), now = server.now();
  if (next > now) return false;
  all.state<TalkHistory>().set_made_up_talk(now + kPeriod);
  if (!next) return false;
  std::vector<Player*> everybody;
  for (auto& guild : world(server).guilds()) {
    auto members = neighboursIn(server, guild);
    everybody.insert(everybody.end(), members.begin(), members.end());
  }
  int64_t turn = now / kPeriod;
  if (!everybody.empty())
    say(server, *everybody[size_t(turn * 37) % everybody.size()], 0, plainWords(wordsToTheWorld(server, turn)));
  for (auto& guild : world(server).guilds()) {
    auto members = neighboursIn(server, guild);
    int64_t own = turn + guild.id();
    if (!members.empty())
      say(server, *members[size_t(own * 7) % members.size()], guild.id(),
          plainWords(kWords[size_t(own) % std::size(kWords)]));
  }
  return true;
}

}  // namespace zaro::server
