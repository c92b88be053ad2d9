// The icon of a skill.
#pragma once
#include "qx/mm_node.h"
#include "tables/row.h"

namespace zaro {

// 82 pixels square; its position is its middle. It explains the skill while pressed.
class MMSkillItem : public MMNode {
 public:
  static constexpr float kSize = 82;
  void ctor(int spellEntry = 0, bool tip = true);
  void updateShowImg(const Row& spell);
  const Row& skillVo() const { return skillVo_; }

 private:
  Row skillVo_;
};

// A skill of an angel: its frame tells her stars.
class AngelSkillCoin : public MMSkillItem {
 public:
  void ctor(int spellEntry, int star = 0, bool named = false);  // named: with name and level beside it
  void updateInfo(int spellEntry);                              // another one, or another level of it
  void addExplorEffect();                                       // the skill has risen

 private:
  int star_ = 0;
  bool named_ = false;
};

}  // namespace zaro
