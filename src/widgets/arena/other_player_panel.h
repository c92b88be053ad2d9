// The opponents that an arena offers: four cards. They are dealt, and gathered and dealt anew when others come.
#pragma once
#include <array>

#include "widgets/mm_button.h"
#include "widgets/shaker.h"
#include "widgets/tips.h"

namespace zaro {

struct Opponent {
  int64_t rank = 0;
  std::string picture{}, name{};  // of the head
  int64_t level = 0, ability = 0;
  std::function<void()> attack{};
  std::function<Ref<Node>()> lineUp{};  // shown while a finger rests on the card
};

// One card. Its position is its middle.
class PlayerRender : public MMNode {
 public:
  static constexpr Size kSize{206, 372};
  void ctor(int index);
  void updatePanelData(const Opponent* opponent);  // null: nobody
  void retire();                                   // somebody else comes: nothing can be done here any more

  void moveTo(Vec2 place, float wait, std::function<void()> arrived = {});
  void beginShotHdr(float wait);  // it is hit
  void dropShot();

 private:
  int index_ = 0;
  std::function<Ref<Node>()> lineUp_;
  Ref<Node> content_, mark_;
  Ref<MMSButton> attack_;
  Shaker shaker_;
};

class OtherPlayerPanel : public MMNode {
 public:
  static constexpr int kCards = 4;
  static constexpr float kStep = 218;
  static constexpr Size kSize{kStep * (kCards - 1) + PlayerRender::kSize.width, PlayerRender::kSize.height};

  // `shots`: each card is hit as it arrives.
  void ctor(bool shots);
  void updatePlayerHdr(const std::vector<Opponent>& opponents);  // changes what the cards show, without moving them
  void beginShowCard(bool animated);
  void refreshCard(const std::vector<Opponent>& opponents);  // the old ones go, the new ones come
  bool isShown(const std::vector<Opponent>& opponents) const;
  void deal();

 private:
  Vec2 placeOf(int index) const { return {PlayerRender::kSize.width / 2 + kStep * float(index), kSize.height / 2}; }
  void moveIn();

  std::array<Ref<PlayerRender>, kCards> cards_;
  std::vector<Opponent> opponents_;
  bool shots_ = false;
};

}  // namespace zaro
