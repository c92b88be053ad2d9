// On Fridays, from five to five, campaign and trials drop twice as much.
#pragma once
#include "server/game_server.h"

namespace zaro::server {

inline proto::Period doubleDay(int64_t now) {                                              // today, or the next one
  constexpr int64_t kDay = 86400, kWeek = 7 * kDay, kFirst = kDay + 5 * 3600 - kTimeZone;  // in January 1970
  int64_t begin = kFirst + (now - kFirst) / kWeek * kWeek;
  if (now >= begin + kDay) begin += kWeek;
  proto::Period period;
  period.set_s_time(begin), period.set_e_time(begin + kDay);
  period.set_title("双倍掉落");
  period.set_content("每周五，征战与试炼的掉落翻倍！");
  return period;
}

inline Drops doubledToday(GameServer& server, Drops drops) {
  if (doubleDay(server.now()).s_time() <= server.now())
    for (auto& drop : drops) drop.set_amount(drop.amount() * 2);
  return drops;
}

}  // namespace zaro::server
