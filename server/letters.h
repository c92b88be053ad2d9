// Letters that the server writes by itself. Most have their words in the table mail_info.
#pragma once
#include <string>

#include "proto/mail.pb.h"
#include "server/player.h"

namespace zaro::server {

enum class Letter {
  Welcome = 1,
  ArenaRank = 2,
  AngelTrialRank = 3,
  TopArenaRank = 4,
  GuildWar = 5,
  GuildLeft = 6,
  ActivityOver = 7,
  MineYield = 8,
  GatheringDone = 9,
  ArenaScore = 10,
  CrossSeason = 11,
  SignInMonth = 12,
  DailyTasks = 13
};

proto::Mail& sendLetter(GameServer& server, Player& player, Letter letter, const Drops& gifts);
// To today's unread one of that kind, if there is one.
void addToLetter(GameServer& server, Player& player, Letter letter, const Drops& gifts);

struct LetterText {
  std::string title, content, sender = "系统";
};
proto::Mail& sendLetter(GameServer& server, Player& player, const LetterText& text, const Drops& gifts = {});
void markUnread(Player& player);  // tells his client whether a letter waits

}  // namespace zaro::server
