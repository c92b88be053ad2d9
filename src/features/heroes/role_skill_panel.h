// The hero screen's tab with his skills.
#pragma once
#include <vector>

#include "features/heroes/role_panels.h"

namespace zaro {

class RoleSkillRender;

// The four skills. A tap raises one by a level; a second one right after it offers to raise it as far as possible.
class RoleSkillPanel : public RoleLeftBasePanel {
 public:
  void ctor(RoleUICtr& ctr);
  void updatePanelData() override;

 protected:
  void onEnter() override;

 private:
  std::vector<Weak<RoleSkillRender>> renderAry;
};

}  // namespace zaro
