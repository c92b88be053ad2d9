/*
 * Turns a reward's category and reference into a name and a colour: items are coloured by quality,
 * heroes and angels are orange, and any other category is named as an asset in white.
 */
#include "model/reward_name.h"

#include "model/client_player.h"
#include "services/data_manager.h"

namespace zaro {

RewardName getitemstring(int64_t category, int64_t refer) {
  Row row;
  switch (category) {
    case ITEM_TYPE: row = g_dataManager->getItemData(refer); break;
    case HERO_TYPE: row = g_dataManager->getRow("hero_info", refer, "entry"); break;
    case ANGEL_TYPE: row = g_dataManager->getRow("angel_info", refer, "angel_entry"); break;
    default: return {ClientPlayer::getAssetName(category)};
  }
  if (!row) return {};
  return {row.text("name"), category == ITEM_TYPE ? getQualityColor(row.integer("quality")) : C3_ORANGE};
}

}  // namespace zaro
