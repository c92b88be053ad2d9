// The guild's research: the buildings that can learn something, what each of them can learn, and the donations that
// teach it. Opens with the title (std::string).
#pragma once
#include <vector>

#include "proto/guild.pb.h"
#include "shell/base_ui.h"
#include "tables/donation.h"
#include "tables/row.h"
#include "widgets/dialog.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// Level, experience and what they mean in the tables.
struct TechState {
  TechState(const proto::GuildTech& tech);
  proto::GuildTech tech;
  Row row, next;  // of this level and the one after; no `next` at the top
  bool isTop() const { return row.integer("exp") <= 0; }
  void showIn(MMProgressBar& bar) const;
};

// A building that learns: locked until the guild has reached its level.
class SociatyResearchBox : public MMEventNode {
 public:
  static constexpr float kSize = 190;
  void ctor(int building, std::function<void()> tapped = {});
  void setLocked(bool locked);

 private:
  int building_ = 0;
  Ref<MMSButton> button_;
  Ref<MMLabel> title_;
};

class SociatyResearchDonateBox : public MMWidget {
 public:
  static constexpr Size kSize{276, 480};
  void ctor(const TechState& state, std::function<void()> donate);
  void setData(const TechState& state);  // a level gained is celebrated
  int effectType() const { return effectType_; }

 private:
  int effectType_ = 0, level_ = -1;
  Ref<MMLabel> levelText_, now_, next_;
  Ref<MMProgressBar> bar_;
};

// What one building can learn.
class SociatyResearchDonatePanel : public MMEventNode {
 public:
  void ctor(int building, Size size, std::function<void(const proto::GuildTech&)> donate);
  void setData(const std::vector<proto::GuildTech>& techs);  // of all buildings

 private:
  int building_ = 0;
  std::function<void(const proto::GuildTech&)> donate_;
  std::vector<Ref<SociatyResearchDonateBox>> cards_;
  Ref<MMScrollPanel> strip_;
};

class SociatyResearchDonatePopup : public MMDialog {
 public:
  void ctor(const proto::GuildTech& tech);

 private:
  struct Donation : DonationTerms {  // one of the two kinds
    int type = 0, currency = 0;
    Vec2 place{};
    Ref<MMSButton> button{};
    Ref<ResIconNum> price{};
    Ref<MMLabel> gain{}, left{};
  };
  void addDonation(Donation& donation, int type, float x);
  static int64_t left(const Donation& donation);  // times today
  void ask(Donation& donation);
  void donate(Donation& donation);
  void showDonate(const Donation& donation);
  void onTold();
  void updateData();

  proto::GuildTech tech_;
  bool flying_ = false;  // what was given isn't in the bar yet
  Donation gold_, diamonds_;
  Ref<MMLabel> level_;
  Ref<MMProgressBar> bar_;
};

class SociatyResearch : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;  // from a building back to all of them

 private:
  void buildGrid();
  void onTold();
  void openDonate(int building);
  void openPopup(const proto::GuildTech& tech);

  std::vector<std::pair<int, Ref<SociatyResearchBox>>> boxes_;  // by building
  Ref<Node> grid_;
  Ref<SociatyResearchDonatePanel> donate_;
  bool isDonating_ = false;
};

}  // namespace zaro
