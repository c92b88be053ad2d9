// One enemy group of a floor: its strongest fighter with the power of all; a tap turns the card to the whole line-up.
#pragma once
#include <functional>
#include <vector>

#include "tables/row.h"
#include "widgets/armature_box.h"
#include "widgets/mm_button.h"

namespace zaro {

class NpcTowerMonstorTeam : public MMNode {
 public:
  static constexpr Size kSize{260, 400};
  void ctor(int index, int npcGroupId, std::function<void()> fight);  // index from 1
  void showAsDead(bool dead);

 private:
  // What slides in on one face and out on the other.
  struct Part {
    Ref<Node> node;
    Vec2 shown, hidden;
    bool onDetail;
  };
  void add(const Ref<Node>& node, Vec2 shown, Vec2 way, bool onDetail);
  void addLineUp(const Row& group);
  void showDetail(bool show);

  std::vector<Part> parts_;
  bool isShowDetail_ = false;
  Ref<MMSButton> picture_, fight_;
  Ref<Node> view_, dead_;
  Ref<MMArmatureBox> figure_;
};

}  // namespace zaro
