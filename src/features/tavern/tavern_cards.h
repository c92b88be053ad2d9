// The row of big cards in the tavern, one for each way to pay. A tap turns a card over: its back has the draws.
#pragma once
#include <vector>

#include "features/tavern/draws.h"

namespace zaro {

struct ContentItem;

inline constexpr int kFirstCardStep = 10060;  // of the guide: the card with the draws for gold

class TavernBase : public MMNode {
 public:
  // `tavern` is the server's state, kept up to date by the screen.
  void ctor(TavernCard card, const proto::GachaInfoRes& tavern, DrawHandler draw);
  void turn();
  void update();  // builds the side anew that is up

 private:
  Ref<MMNode> buildFront();
  Ref<MMNode> buildBack();
  void addOffer(Node& face, int gacha, const std::vector<ContentItem>& promise, float y);
  void addHeroes(Node& face);

  TavernCard card_ = GoldCard;
  const proto::GachaInfoRes* tavern_ = nullptr;
  DrawHandler draw_;
  Ref<MMNode> face_;
  bool isBack_ = false;
};

class TavernFg : public MMNode {
 public:
  void ctor(const proto::GachaInfoRes& tavern, const DrawHandler& draw);
  void update();

 private:
  std::vector<Ref<TavernBase>> cards_;
};

}  // namespace zaro
