// A banquet while it runs: who sits at the table, who added what, and how much energy everybody will get. Opens with
// PartyDetail.
#pragma once
#include <array>

#include "engine/armature.h"
#include "features/guild/consortia_scene.h"
#include "shell/base_ui.h"

namespace zaro {

// A seat: its guest, or the button that invites one.
class SociatyPartyStartHeroBox : public MMEventNode {
 public:
  void ctor(bool isHost, std::function<void()> invite);
  void updateData(const proto::BanquetGuest* guest);
  int64_t guest() const { return guest_; }  // 0: the seat is free

 private:
  int64_t guest_ = 0;
  bool isHost_ = false;
  Ref<MMSButton> invite_;
  Ref<Node> occupied_;
};

// The table with its seats and the pot.
class SociatyPartyStartPanel : public MMEventNode {
 public:
  static constexpr Size kSize{580, 470};
  void ctor(std::function<void()> invite);
  void update(const proto::BanquetRes& detail, int capacity);
  void showJoin(const proto::BanquetGuest& guest);
  void showLeave(int64_t guest);

  static std::vector<Vec2> getPosList(int capacity);

 private:
  std::array<Ref<SociatyPartyStartHeroBox>, 6> seats_;
  Ref<Armature> meal_;
};

class SociatyPartyStart : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void buildLog();
  void updateGetShow(bool animated);
  void updateLogShow();
  void updateLeftSecondsShow();
  int64_t getLeftSeconds() const;
  int perIngredient() const;
  void addIngredient(MMSButton& button);
  void onIngredient(const std::string& name);
  void invite();

  void onJoin(const proto::BanquetJoinNtf& push);
  void onLeave(const proto::BanquetLeaveNtf& push);
  void onCook(const proto::IngredientNtf& push);
  void onCancelParty(const proto::BanquetOffNtf& push);

  int picIndex_ = 0;
  proto::BanquetRes data_;
  Row partyModel_;
  Ref<SociatyPartyStartPanel> panel_;
  Ref<MMLabel> gain_, status_;
  Ref<Node> log_;
};

}  // namespace zaro
