// What a reward or a price is made of: Drop.category, the tables' drop and cost types.
#pragma once

namespace zaro {

enum AssetType {
  COST_COIN_TYPE = 1,
  COST_SPRITE_TYPE = 2,  // energy
  COST_CASH_TYPE = 9,    // diamonds
  PLAYER_EXP_TYPE = 11,
  HERO_EXP_TYPE = 12,
  ANGEL_EXP_TYPE = 13,
  ITEM_TYPE = 20,
  HERO_TYPE = 30,
  ANGEL_TYPE = 40,
  EXP_TYPE = 44,
  SWEEP_TYPE = 45,
  COST_ARENA_COIN_TYPE = 51,
  COST_ANGEL_TRY_COIN_TYPE = 52,
  COST_BAN_PICK_TYPE = 53,
  COST_KUA_ARENA_TYPE = 54,
  COST_TOP_ARENA_TYPE = 55,
  COST_SOCIATYSHOP_TYPE = 59,
  GUILD_XZ_TYPE = 60,
  COST_ATRIFACT_TYPE = 61,
  ARTIFACT_UP_STONE = 88,
  LOT_ITEM_TYPE = 998,
};

}  // namespace zaro
