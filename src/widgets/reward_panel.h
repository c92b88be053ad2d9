// Shows what the player has just received: showRewards(reply.drops()).
#pragma once
#include <functional>

#include "widgets/drop.h"

namespace zaro {

class MMScrollPanel;
class MMSButton;

// One after another over the darkened screen, with an OK button. A new hero enters on his stage first.
class MMDropRewardPanel : public MMNode {
 public:
  void ctor(const DropList& rewards);

  // Called after OK, unless the owner has left the display by then.
  void onClosed(Node* owner, std::function<void()> closed);
  void onSureClick();  // what OK does
  // For one that nobody has asked for: a tap beside OK, or the back key, closes it and counts for what lies below.
  void letThrough();
  MMSButton& sureBtn() { return *sureBtn_; }

 private:
  void reveal();

  DropList rewards_;
  size_t next_ = 0;
  bool letsThrough_ = false;
  Ref<Node> shade_;
  Ref<MMScrollPanel> scrollPanel_;
  Ref<MMSButton> sureBtn_;
  Weak<Node> owner_;
  bool owned_ = false;
  std::function<void()> closed_;
};

Ref<MMDropRewardPanel> showRewards(const DropList& rewards, Node* owner = nullptr, std::function<void()> closed = {});

// One reward as it is revealed: the icon jumps in, its name or amount below, a turning light behind what is rare.
// Its position is its middle.
Ref<MMNode> createRewardCoin(const DropRecord& reward);

// The same, but a new hero enters on his stage first.
class MMAwardDropItem : public MMNode {
 public:
  // `shown` is called when the next one may follow.
  void ctor(const DropRecord& reward, std::function<void()> shown = {});
};

}  // namespace zaro
