// The player's gold, diamonds, energy and nobility points, with a clock: over the city and over every screen.
#pragma once
#include <string>

#include "engine/label.h"
#include "engine/sprite.h"
#include "proto/change.h"
#include "shell/ui_layer.h"

namespace zaro {

namespace proto {
class QueryBuyEnergyRes;
}

// One value on its plate. Tapping it leads to where the resource comes from.
class GameResourceRender : public MMNode {
 public:
  enum Type { Gold = 1, Diamonds = 2, Energy = 3, GuildMoney = 59, Nobility = 60, RobTimes = 997 };
  void ctor(Type type);

  void updateData(const std::string& text);
  void pulse();
  void showSmall(bool small);  // without the plus sign, and not to be tapped
  // What a tap does instead of the type's own way.
  void onAdd(std::function<void()> handler) { add_ = std::move(handler); }
  // Whether a finger rests on it. A long touch is no tap then.
  void onHold(std::function<void(bool held)> handler) { hold_ = std::move(handler); }

 private:
  bool touched(TouchPhase phase, Vec2 point);
  bool isOnPlate(Vec2 point) const;
  void addClicked();
  bool mayAdd() const;

  Type type_ = Gold;
  Ref<Node> plate_, plus_;
  Ref<Label> value_, now_;  // energy that is full is blue: its number lies over the value's own
  std::function<void()> add_;
  std::function<void(bool)> hold_;
  int64_t since_ = 0;  // the finger came
  bool small_ = false;
};

// Shown while a finger rests on the energy: purchases of the day, next point, full again, length of a cycle.
class GameEnergryTipPanel : public MMNode {
 public:
  void ctor();
  void refresh();

 protected:
  void onEnter() override;

 private:
  void onPlayerChange(const FieldChanges&) { refresh(); }
  void onPurchases(const proto::QueryBuyEnergyRes&) { refresh(); }
  void askForRecovery(int64_t atLeast);

  Ref<Scale9Sprite> background_;
  Ref<Label> lines_[4];
  int64_t lastRecovery_ = 0, cycle_ = 0, perCycle_ = 1;
};

class GameResourcePanel : public ResourceBar {
 public:
  void ctor();
  void showItems(const ResourceItems& items, float from) override;
  void showSmall(bool small) override;

 protected:
  virtual void updateInfoData();
  void onEnter() override;
  void onExit() override;

 private:
  void onPlayerChange(const FieldChanges&) { updateInfoData(); }
  void addEnergyTip();
  void placeItems();
  void updateClock();

  Ref<GameResourceRender> gold_, diamonds_, energy_, guildMoney_, nobility_;
  Ref<GameEnergryTipPanel> energyTip_;
  Ref<Node> clock_;
  bool small_ = false;
  float from_ = 0;
  Ref<Label> hour_, dots_, minute_;
};

}  // namespace zaro
