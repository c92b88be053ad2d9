// The hero screen: one hero with its painting, its figure and its stars, and in three tabs what it wears, what it can
// and what it is. Everything that makes a hero stronger starts here. Opens with a RoleOpen.
#pragma once
#include <vector>

#include "features/heroes/role_page.h"
#include "shell/base_ui.h"

namespace zaro {

class RoleUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showHero(const Ref<ClientHero>& hero, RolePage::View view);
  void step(int by);

  std::vector<Ref<ClientHero>> order_;  // as the arrows go through them
  Ref<Node> arrows_;
  Ref<RolePage> page_;  // in the middle of the window
};

}  // namespace zaro
