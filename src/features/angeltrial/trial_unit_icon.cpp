/*
 * Draws a fighter's portrait above a health bar and, on request, an energy bar, and darkens it
 * under a skull once no health is left.
 */
#include "features/angeltrial/trial_unit_icon.h"

#include "widgets/gui_creator.h"

namespace zaro {

void TrialUnitIcon::ctor(const HeroFace& hero, const proto::TrialUnit* left, bool withEnergy) {
  icon_ = make<MMHeroItem>(hero);
  addChild(icon_);
  auto bar = [this](const char* fill, float y) {
    add_img(g_load_ui + "angelTrain_use_buff_bar1.png", "", 0, y, this);
    return add_bar(g_load_ui + fill, 0, y, 100, this);
  };
  hp_ = bar("angelTrain_use_buff_bar2.png", -76);
  if (withEnergy) {
    energy_ = bar("angelTrain_use_buff_bar3.png", -91);
    // Stays empty until a record comes; one given at construction overwrites it at the end.
    energy_->setPercent(0);
  }
  skull_ = add_img(g_load_ui + "line_coin_death.png", "", 0, 0, this);
  skull_->setVisible(false);
  if (left) setLeft(*left);
}

void TrialUnitIcon::setLeft(const proto::TrialUnit& left) {
  // The maximum counts as at least 1, so a record with 0 there can't divide by zero. 30 of 120
  // gives 25 percent.
  auto part = [](int value, int most) { return 100.f * float(value) / float(std::max(1, most)); };
  hp_->setPercent(part(left.hp(), left.max_hp()));
  if (energy_) energy_->setPercent(part(left.energy(), left.max_energy()));
  bool dead = left.hp() <= 0;
  icon_->alldark(dead);
  skull_->setVisible(dead);
}

}  // namespace zaro
