// Three cards after a cleared floor: one free, two for diamonds. The free one must be drawn before the tower goes on.
#pragma once
#include <array>

#include "shell/base_ui.h"
#include "widgets/drop.h"

namespace zaro {

class NpcTowerCardUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;

 private:
  struct Card {
    Vec2 place;
    Ref<MMSButton> back;  // null when it is drawn
    Ref<Node> price;
  };
  static int64_t getCost(int card);
  void addCard(int card);
  void onOpenItem(int card);
  void draw(int card);
  void onRecord();
  void turn(int card, const DropList& drops);
  void showDrops(int card, const DropList& drops, float after);

  Ref<MMLabel> hint_;
  std::array<Card, 3> cardItemList_;  // free, silver, gold
};

}  // namespace zaro
