// The six things that a hero must wear to reach the next quality, and the button that puts them on, or advances.
#pragma once
#include <array>
#include <vector>

#include "features/heroes/role_panels.h"

namespace zaro {

// What one tap puts on: from the bag, or combined from what it holds.
struct OneKeyEquip {
  struct Piece {
    int slot, item;
    bool combined;
  };
  std::vector<Piece> pieces;
  int64_t cost = 0;
};
OneKeyEquip planOneKeyEquip(const ClientHero& hero);

class MMDialog;
class RoleEquipItemRender;

class RoleEquipPanel : public RoleLeftBasePanel {
 public:
  // `open` is called with the slot that the player tapped, `ask` with a question to be shown.
  void ctor(RoleUICtr& ctr, std::function<void(int slot)> open, std::function<void(MMDialog& question)> ask);
  void updatePanelData() override;

 private:
  void theBtnCall();
  void flyAway();

  std::function<void(MMDialog&)> ask_;
  std::array<Weak<RoleEquipItemRender>, 6> equipAry;
  Ref<MMSButton> jinJieBtn;
  Ref<Node> jinJieBtnMc;
  Ref<MMNode> aim_;
  int quality_ = 0;
};

}  // namespace zaro
