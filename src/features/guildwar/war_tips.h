// What the war tells while a finger rests on something: the guild's bonuses, and what makes a mine yield more.
#pragma once
#include "features/guildwar/war_data.h"
#include "widgets/tips.h"

namespace zaro {

// The bonuses, those of a kind added up; and, when wanted, who brought them.
class ConsortiaBattleBuffTip : public Tip {
 public:
  void ctor(const std::vector<proto::WarBuff>& buffs, bool withGivers);
};

class ConsortiaBattleResTip : public Tip {
 public:
  void ctor(const Row& island, const proto::WarOwnMine& mine);
};

class GuildBattleResTip : public Tip {
 public:
  void ctor(const proto::WarOwnMine2& mine);
};

}  // namespace zaro
