// Players whom nobody plays fill the world's lists. What they do follows from the calendar and from who they are, so
// that nobody has to remember it: here it is told for all features.
#pragma once
#include "proto/guild_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

std::vector<Player*> neighboursIn(GameServer& server, const proto::WorldGuild& guild);

int64_t lastSeen(GameServer& server, const Player& neighbour);  // a time; 0: he is in the game now
// Of today until now: what he has earned of something that usually brings him so much a day.
int earnedToday(GameServer& server, const Player& neighbour, int what, int usual);
int hiresToday(GameServer& server, int64_t since);  // of a hero who can be hired since then
// Who sends a red packet to his guild today.
std::vector<Player*> packetSenders(GameServer& server, const proto::WorldGuild& guild);

// What they say: in the morning, and at any hour. The made world begins with the first lines of each list.
inline constexpr char kGoodMorning[] = "早安，各位冒险者";
inline constexpr const char* kWorldTalk[] = {
    "有人组队打塔吗？",       "新人求带，每天都在线", "第七章的潮歌好难打啊……", "今天的神秘商人卖什么？",
    "薇拉和艾达放一队真好用", "15级，求公会收留",     "终于把朱岚召唤出来了！", "晨灯的灯芯到底是谁偷的",
    "竞技场又被打下来十名",   "大家记得领晚间加餐",   "扫荡券攒到一百张了",     "谁有蚁狮沙坑的攻略？",
    "刚才那场差一点点就三星", "符文到底先升哪一枚？"};
inline constexpr const char* kGuildTalk[] = {
    "今天的捐献都做了吗？", "宴会厅还有空位，快来",       "晚上八点一起打首领",     "欢迎新来的朋友！",
    "群岛的矿记得换人守",   "营地里有新英雄，随便雇",     "谁来帮我的英雄练两手？", "活跃奖励别忘了领",
    "首领今天谁还没打？",   "研究院的科技就差一点升级了", "上次公会战打得真漂亮"};

bool talk(GameServer& server);  // now and then to the world and in the guilds; whether somebody has

}  // namespace zaro::server
