// The stars that the player holds and the blessings of the whole team, summed up by what they strengthen. A button
// folds the blessings away.
#pragma once
#include <vector>

#include "tables/row.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"

namespace zaro {

struct BuffGroup {
  Row vo;  // the first of its kind
  double value = 0;
  std::string percent() const;
};
std::vector<BuffGroup> groupBuffs(const std::vector<int>& buffs);

// Its position is the window's upper right corner.
class AngelTrainWishShowPanel : public MMNode {
 public:
  void ctor();
  void setStarNum(int stars, bool animated = false);
  void setBuff();                                       // as the server has told
  void addNewBuffHdr(int buff, const Ref<Node>& card);  // shrinks and flies in
  void showBuffHdr();                                   // folds or unfolds

 private:
  Ref<MMLabel> stars_, badgeStars_;
  Ref<Node> star_, list_, plate_;
  Ref<Node> badge_;  // tells the stars while the list is folded away
  Ref<MMSButton> fold_;
  bool folded_ = false;
  int flying_ = 0;  // on their way into the list
};

}  // namespace zaro
