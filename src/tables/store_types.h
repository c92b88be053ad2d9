// The stores of the game, as the table store_info numbers them.
#pragma once

namespace zaro {

enum StoreType {
  STORE_TYPE_NORMAL = 1,
  STORE_TYPE_RANDOM = 2,  // the mystery merchant's
  STORE_TYPE_ARENA = 3,
  STORE_TYPE_TRIALS = 4,
  STORE_TYPE_BAN_PICK = 5,
  STORE_TYPE_KARENA = 6,
  STORE_TYPE_LEGENDS = 7,  // the legends merchant's
  STORE_TYPE_SOCIATY = 9,
  STORE_TYPE_TOPARENA = 10,
  STORE_TYPE_ARTIFACT = 11,
  STORE_TYPE_TRAINING = 999  // the scrolls that the training ground sells
};

}  // namespace zaro
