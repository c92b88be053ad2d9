// A floor with a shop: three blessings for stars. Those of the whole team last until the trial is over, others help one
// hero at once.
#pragma once
#include <functional>
#include <vector>

#include "features/angeltrial/floor_panel.h"
#include "features/angeltrial/trial_data.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"

namespace zaro {

class AngelTrainSceneBuyBuffPanel : public FloorPanel {
 public:
  // `taken` is called with the card of each blessing of the whole team that leaves the shop with the player.
  using Taken = std::function<void(int buff, const Ref<Node>& card)>;
  void ctor(const proto::TrialShop& shop, Taken taken);
  void update(const proto::TrialShop& shop);  // something was sold
  void leave();                               // asks first when something could still be bought

 private:
  struct Card {
    Row buff;
    bool sold = false, bought = false;
    Ref<MMSButton> button;
    Ref<MMLabel> price;
  };
  Ref<MMSButton> createCard(size_t index);
  void markSold(Card& card);
  void updateStars();
  bool isBuyAll() const;
  void onCard(size_t index);
  void pickHero(size_t index);
  void buy(size_t index, MMSButton& button, int hero, std::function<void(const proto::AngeltrialsBuyBuffRes&)> done);
  void onSold(Card& card);
  void sendLeave();

  Taken taken_;
  std::vector<Card> cards_;
  Ref<MMLabel> stars_;
  Ref<MMSButton> leave_;
};

}  // namespace zaro
