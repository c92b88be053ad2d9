// One rune: what it gives, and the food, gold or diamonds that let it grow.
#pragma once
#include <array>
#include <functional>

#include "features/runes/rune_data_help.h"
#include "proto/runes.pb.h"
#include "widgets/feed_grid.h"

namespace zaro {

class EnchantingPanel : public MMNode {
 public:
  void ctor(const Ref<ClientHero>& hero, int idx, std::function<void(int step)> toOther);
  const RuneInfo& rune() const { return rune_; }
  void showRune(int idx);  // another one of the hero's

 private:
  void buildInfo();
  void buildFood();
  void buildButtons();
  void refreshRuneInfo();
  void onRecord();
  std::string whyUnfit(const Food& food) const;
  void showChoice();
  void onGoldChangeClick();
  void onDiamondChangeClick();
  void feed();
  // What is asked of the rune as the player sees it: the server refuses when it has changed since.
  proto::RuneEnchantReq requestTo(int operation) const;
  void send(const proto::RuneEnchantReq& request, MMSButton& button);
  void onChangeSuccess(const proto::RuneEnchantRes& reply);

  Ref<ClientHero> hero_;
  RuneInfo rune_;
  Ref<Node> info_, box_;
  void letTap(bool may);  // not while the bar runs
  void leadToFood(bool may);

  Ref<MMLabel> name_, runeValue_, runeAddValue_;
  Ref<Sprite> runeIcon_;
  Ref<GrowthBar> expBar_;
  Ref<FeedGrid> equipList_;
  Ref<MMSButton> goldChangeBtn_, diamondChangeBtn_;
  std::array<Ref<MMSButton>, 2> arrows_;
  Ref<ResIconNum> goldCost_, diamondCost_;
};

}  // namespace zaro
