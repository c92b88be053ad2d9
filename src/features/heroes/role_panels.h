// The parts of the hero screen that tell about the hero: what stands beside the figure, stars, skills and attributes.
#pragma once
#include <array>
#include <functional>

#include "features/heroes/role_ui_ctr.h"
#include "widgets/mm_label.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

// A part shows the hero of its controller, and shows it anew whenever something has changed.
class RoleLeftBasePanel : public MMNode {
 public:
  void ctor(RoleUICtr& ctr) { ctr_ = &ctr; }
  virtual void updatePanelData() = 0;

 protected:
  ClientHero& hero() const { return ctr_->hero(); }
  Ref<RoleUICtr> ctr_;
};

// Name, level, experience and ability.
class RoleUIInfoPanel : public RoleLeftBasePanel {
 public:
  static constexpr Size kSize{300, 270};
  void ctor(RoleUICtr& ctr);
  void updatePanelData() override;

 private:
  Ref<MMLabel> name_, level_, xpText_;
  Ref<MMProcessBar> xp_;
  Ref<DigitLabel> ability_;
  int shownAbility_ = 0;
};

// The stars, and the soul stones that the next one takes.
class RoleUpStarPanel : public RoleLeftBasePanel {
 public:
  static constexpr Size kSize{636, 60};
  void ctor(RoleUICtr& ctr, std::function<void()> showSources);
  void updatePanelData() override;
  void showBtn(bool shown);  // false: only stars and stones, no buttons

 private:
  void press();

  std::array<Ref<Sprite>, 5> stars_;
  Ref<MMProcessBar> stones_;
  Ref<MMLabel> count_;
  Ref<MMSButton> up_, add_;
  Ref<Node> glow_;
  int64_t owned_ = 0, needed_ = 0;
  bool hasButtons_ = true;
};

// Who the hero is, and all attributes: the base and what equipment and more add to it.
class RoleAttrPanel : public RoleLeftBasePanel {
 public:
  void ctor(RoleUICtr& ctr);
  void updatePanelData() override;

 private:
  Ref<Node> lines_;
};

// "雷恩+3" in the colour of the quality.
Ref<MMLabel> createHeroName(int entry, int quality, float size, float maxWidth = 0);

}  // namespace zaro
