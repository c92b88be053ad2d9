// Rows of the arenas' rankings and reports. Each arena has messages of its own, whose fields have the same names.
#pragma once
#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "widgets/arena/battle_report.h"
#include "widgets/rank_row.h"

namespace zaro {

template <class Player>
RankEntry rankEntryOf(const Player& player) {
  return {.rank = player.rank(),
          .picture =
              ClientPlayer::getGroupHeadUrl(player.avatar(), std::max<int>(proto::AVATAR_BASE, player.avatar_type())),
          .level = player.level(),
          .name = player.nickname(),
          .value = toText(player.ability())};
}

template <class Fight>
ReportEntry reportEntryOf(const Fight& fight, bool won) {
  return {.won = won,
          .picture = ClientPlayer::getGroupHeadUrl(fight.enemy_avatar(), fight.enemy_avatar_type()),
          .name = fight.enemy_nickname(),
          .time = fight.fight_time()};
}

}  // namespace zaro
