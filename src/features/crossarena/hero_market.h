// Heroes for hire, and the player's own ones to lend.
#pragma once
#include "features/crossarena/cross_arena.h"
#include "model/line_up.h"
#include "tables/row.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"

namespace zaro {

class MMHeroItem;
class MMListView;

// "Pay so many diamonds for this?" `what` is the text's key.
Ref<Node> priceQuestion(int64_t diamonds, const char* what);

// Other players' heroes to hire for the coming fight. Once one is hired, only that one is offered.
class KFArenaHireHeroPanel : public MMDialog {
 public:
  void ctor(std::function<void(const proto::BattlefieldMercenary&)> chosen);  // whom the player takes

  static Ref<Node> getMsgNode(const proto::BattlefieldMercenary& hired);  // "pay so much?"

 private:
  void reload();
  void askForOthers();

  std::function<void(const proto::BattlefieldMercenary&)> chosen_;
  Ref<MMListView> list_;
  Ref<ResIconNum> price_;
  Ref<MMSButton> refreshBtn_;
};

// The places on the market: what the heroes there have earned, and whom to send.
class KFArenaRentHeroPanel : public MMDialog {
 public:
  void ctor();

 private:
  struct Slot {
    int entry;
    bool usable;
    Row conf;
  };
  void refreshData();
  void showSlots();
  Ref<Node> makeSlot(const Slot& slot);
  void showPicker(int slot);
  void pick(int hero, MMHeroItem& card);
  void sendOut(MMSButton& button, int slot);
  void callBack(MMSButton& button, int slot);
  const proto::HeroRentInfo* rentOf(int slot) const;

  std::vector<Slot> confTable_;
  std::vector<proto::HeroRentInfo> rent_;
  std::vector<int> offered_, picked_;  // heroes, while some are chosen ...
  int choosing_ = 0;                   // ... for this place
  Ref<Node> content_;
  Ref<MMLabel> count_;
};

}  // namespace zaro
