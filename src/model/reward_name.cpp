#include "model/reward_name.h"

#include "model/client_player.h"
#include "services/data_manager.h"

namespace zaro {

RewardName getitemstring(int64_t category, int64_t refer) {
  if (ClientPlayer::checkTypeIsAsset(category)) return {ClientPlayer::getAssetName(category)};
  Row row = category == ITEM_TYPE    ? g_dataManager->getItemData(refer)
            : category == HERO_TYPE  ? g_dataManager->getRow("hero_info", refer, "entry")
            : category == ANGEL_TYPE ? g_dataManager->getRow("angel_info", refer, "angel_entry")
                                     : Row();
  if (!row) return {};
  return {row.text("name"), category == ITEM_TYPE ? getQualityColor(row.integer("quality")) : C3_ORANGE};
}

}  // namespace zaro
