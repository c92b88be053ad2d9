// Tall cards with the whole painting of an angel or a hero.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

class MMStarPanel;
struct AngelCardInfo;

// What a card shows; angels and heroes turn into one.
struct CardFace {
  CardFace() = default;
  CardFace(const AngelCardInfo& angel, int star, int maxStar, int type);
  static CardFace angel(int angelEntry);  // as the player has it
  static CardFace hero(int heroEntry);    // with the skills of its highest quality

  std::string picture, name, badge;  // files
  int quality = 1, star = 0, maxStar = 0;
  float crop = 0;                     // where the narrow card's part begins; 0: in the middle
  float opens = 0.3f, closes = 0.3f;  // seconds that the big card slides in, and the medium one back
  std::vector<int> skills;
};

// 364 x 646; its position is its middle, as for the others.
class MMMediumCard : public MMNode {
 public:
  void ctor(const CardFace& face, std::function<void()> click = {});
  void setStarNum(int star);

 private:
  Ref<MMStarPanel> stars_;
};

// 1030 x 660, with skills that explain themselves.
class MMBigCard : public MMNode {
 public:
  void ctor(const CardFace& face, std::function<void()> click = {});
};

inline constexpr Event<> Card_Move_To_Right{"Card_Move_To_Right"};  // the big card slides in
inline constexpr Event<> Card_Move_To_Left{"Card_Move_To_Left"};    // the medium card comes back
inline constexpr Event<> on_card_group_border_effect_end{"on_card_group_border_effect_end"};

// The medium card of an angel, which a tap turns into the big one and back.
class MMCardGroup : public MMNode {
 public:
  void ctor(const CardFace& face);
  void setFace(const CardFace& face);  // whichever of the two is shown stays
  void moveToLeft();                   // the medium card slides into its place
  void setStarNum(int star) { medium_->setStarNum(star); }
  void playBorderEffect();  // a light runs once round the medium card

 private:
  void showBig();
  void closeBig();

  CardFace face_;
  Ref<MMMediumCard> medium_;
  Ref<MMBigCard> bigCard_;
  Ref<MMNode> big_;  // with its mask
};

// Pops up in the middle of the window when a hero has been won.
class MMHeroBigCardBox : public MMBigCard {
 public:
  void ctor(int heroEntry) { MMBigCard::ctor(CardFace::hero(heroEntry)); }
  void showCard(std::function<void()> done = {});
};

}  // namespace zaro
