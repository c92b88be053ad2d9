// The shopkeeper offers to take the junk and the expiring things out of the player's bag, all at once, for gold.
#pragma once

#include "model/records.h"
#include "widgets/dialog.h"

namespace zaro {

// What he would take: nothing when the player could not hold the gold.
std::vector<ClientStock> getBargainStocks();

class BargainPanel : public MMDialog {
 public:
  void ctor(const std::vector<ClientStock>& stocks);

 private:
  void onRecord();
  std::vector<int> offered_;
};

}  // namespace zaro
