// The soul stones of a hero or an angel: how many there are, how many the next step takes, and where more can be had:
// stages of the campaign, or a feature of the game.
#pragma once
#include "model/role_data.h"
#include "services/kinds.h"
#include "widgets/mm_label.h"

namespace zaro {

class RoleEquipGetSoulPanel : public MMNode {
 public:
  static constexpr Size kSize{420, 628};
  void ctor(int soulStone, DesType from = DesType::EQUIP);  // where a stage's detail leads back to
  // In the middle of the window, over a mask that closes it.
  static Ref<RoleEquipGetSoulPanel> open(Node& screen, int soulStone, DesType from = DesType::EQUIP);

 private:
  void updateSoulNumTfd();
  void onItems(const ItemChange&) { updateSoulNumTfd(); }
  Ref<Node> feature(int function, int shop) const;

  Row item_;
  Ref<MMLabel> count_;
};

}  // namespace zaro
