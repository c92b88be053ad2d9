// Two travelling merchants who visit the city for a while: the mystery merchant (store 2), who waits to be met, and the
// legends merchant (store 7), who brings one hero or angel a visit. Who is in town `Merchants` knows alone; here the
// figures play it, as soon as the player can see them.
#pragma once
#include <string>

#include "engine/scheduler.h"
#include "model/role_data.h"
#include "proto/change.h"
#include "qx/mm_node.h"
#include "shell/main_screen_events.h"
#include "shell/merchants.h"

namespace zaro {

class MainSceneRoleBox;
class MMChatBubble;
class MMSButton;

class GameSceneOtherPanel : public MMNode {
 public:
  void ctor();

 protected:
  void onEnter() override;
  void onExit() override;

 private:
  // A merchant's figure with the bubble over it.
  struct Visitor {
    Ref<MMNode> place;
    Ref<MainSceneRoleBox> figure;
    Ref<MMChatBubble> bubble;
    Timer waiting;
    bool leaves = false;  // he says good-bye, or is on his way out
  };
  void build(Visitor& visitor, const std::string& avt, std::function<void()> tapped);
  void say(Visitor& visitor, const std::string& line, float seconds);
  void walk(Visitor& visitor, const std::vector<std::pair<float, Vec2>>& way, std::function<void()> arrived);
  // At once, or as soon as no screen covers the city.
  void whenCityIsFree(Visitor& visitor, std::function<void()> call);

  void updateMystery();
  void showMysteryButton(bool wanted);
  void mysteryButtonClicked();
  void mysteryEnters();
  void mysteryLeaves();

  void updateLegends();
  void legendsEnters();
  void legendsLeaves();
  void showLegendsOffer();

  void onMerchantChange(Merchant* const& merchant);
  void onPlayerChange(const FieldChanges& changes);
  void onChatClosed(const bool& closed) { setVisible(closed); }

  Visitor mystery_, legends_;
  Ref<MMSButton> mysteryButton_;
};

}  // namespace zaro
