// What the chosen item is, what it adds, how long it lasts and what it is worth; and what the player can do with it.
#pragma once
#include "model/records.h"
#include "widgets/mm_button.h"

namespace zaro {

class BagLeftPanel : public MMNode {
 public:
  static constexpr Size kSize{350, 540};
  void ctor(Node& screen);  // on which the questions open
  void updatePanelData(const ClientStock& stock);

 private:
  void addText(const Row& item);
  void addButtons(const ClientStock& stock, bool isExpiring);
  void use(const ClientStock& stock);
  void sell(const ClientStock& stock);
  void sendSell(int entry, int amount);
  void sendUse(int entry, int amount);

  Node* screen_ = nullptr;
  Ref<MMNode> content_;
};

}  // namespace zaro
