// The rows of the own-mines panel: what the player holds in either war, and what he could hold.
#pragma once
#include "features/guildwar/war_data.h"
#include "qx/mm_node.h"

namespace zaro {

constexpr Size kMineRow{440, 172};

Ref<Node> createMineRow(const proto::WarOwnMine& mine, MMNode* panel);
Ref<Node> createMineRow(const proto::WarOwnMine2& mine);
Ref<Node> createFreeRow(const Row& island);  // `island`: where, in the second war
Ref<Node> createLockedRow(int vip);          // from that VIP level on

}  // namespace zaro
