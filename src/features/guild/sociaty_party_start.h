// A banquet while it runs: who sits at the table, who added what, and how much energy everybody will get. It is the one
// that was asked for last (OwnGuild::party).
#pragma once
#include <array>
#include <optional>

#include "engine/armature.h"
#include "features/guild/consortia_scene.h"
#include "features/guild/guild_ui.h"

namespace zaro {

// A seat: its guest, or the button that invites one.
class SociatyPartyStartHeroBox : public MMEventNode {
 public:
  void ctor(std::function<void()> invite);
  void updateData(const proto::BanquetGuest* guest, bool isHost = false);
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
  void update(const proto::BanquetRes& detail, int capacity, const std::string& host);
  std::optional<Vec2> seatOf(int64_t guest) const;

  static std::vector<Vec2> getPosList(int capacity);

 private:
  std::array<Ref<SociatyPartyStartHeroBox>, 6> seats_;
  Ref<Armature> meal_;
  int shownMode_ = 0;
};

class SociatyPartyStart : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void buildLog();
  void onTold();
  void updateGetShow(bool animated);
  void updateLogShow();
  void updateLeftSecondsShow();
  int64_t getLeftSeconds() const;
  const std::string& host() const;  // his name
  int research() const;             // energy that it adds to an ingredient
  int64_t perIngredient() const;
  void addIngredient(MMSButton& button);
  void showPartyJialiaoEff();
  void invite();
  void onCancelParty(const proto::BanquetOffNtf& push);
  void end();

  int cooked_ = -1;  // ingredients that are shown
  bool cooksHimself_ = false;
  Row partyModel_;
  Ref<SociatyPartyStartPanel> panel_;
  Ref<MMLabel> gain_, status_;
  Ref<Node> log_;
};

}  // namespace zaro
