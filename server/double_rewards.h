// What drops twice as much on some days of the week, by the table double_reward_info.
#pragma once
#include "server/game_server.h"

namespace zaro::server {

enum class Doubled { Campaign = 1, Elite, AngelTrial, HeroTrials };

inline proto::Period doubleDay(GameServer& server, Doubled what) {  // today, or the next one
  Row row = server.row("double_reward_info", "entry", int(what));
  GameDay::Period day = server.today().next(int(row.integer("weekday")));
  proto::Period period;
  period.set_s_time(day.begins);
  period.set_e_time(day.ends);
  period.set_title(row.text("title"));
  period.set_content(row.text("content"));
  return period;
}

inline bool isDoubled(GameServer& server, Doubled what) { return doubleDay(server, what).s_time() <= server.now(); }

inline Drops doubledToday(GameServer& server, Doubled what, Drops drops) {
  if (isDoubled(server, what))
    for (auto& drop : drops) drop.set_amount(drop.amount() * 2);
  return drops;
}

}  // namespace zaro::server
