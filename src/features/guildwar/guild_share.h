// A guild in a list of all who go to war: its flag, and the part of the mines that it holds.
#pragma once
#include "features/guildwar/war_data.h"
#include "qx/mm_node.h"

namespace zaro {

struct GuildShare {
  int place = 1;  // in the list, from 1
  std::string name, district{};
  int mines = 0;
  int most = 1, all = 1;  // of the leading guild, and of the whole war
};

class SociatyBattleSituationItem : public MMNode {
 public:
  static constexpr Size kSize{520, 58};
  void ctor(const GuildShare& guild);
};

}  // namespace zaro
