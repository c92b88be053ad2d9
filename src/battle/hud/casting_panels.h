// The player's own fighters at the lower edge of a battle: their hit points and energy, a light when a spell is ready,
// and a tap that casts it. A tap only asks; the battle casts when the fighter's turn comes.
#pragma once
#include <vector>

#include "battle/scene/battle_hud.h"
#include "sim/battle_unit.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/portrait.h"

namespace zaro {

// A hero's portrait over his bars. Its position is the middle of its lower edge.
class BattleHeroItem : public MMNode {
 public:
  void ctor(const BattleUnit& unit, BattleScene& scene);
  void initByData(const BattleUnit& unit) { unit_.initByData(&unit); }  // another one in his place
  const BattleUnit* data() const { return unit_.data(); }

  void onFightStateChange(bool isFight);
  void updateEffectShow();  // whether his spell is ready
  void onUseSkillRequest();
  void showTextEffect(const std::string& text, Color color, float size);

 private:
  const BattleSpellInfo* spell() const { return data()->spells[1]; }

  BattleScene* scene_ = nullptr;
  Ref<MMProcessBar2> hpBar_, spBar_;
  Ref<Node> container_, light_;
  Ref<MMHeroItem> item_;
  PropertyBinding<const BattleUnit> unit_;
  bool isFight_ = false;
};

// All of them, the front row on the right. Its position is the middle of its lower edge.
class BattleHeroPanel : public MMNode {
 public:
  void ctor(BattleScene& scene) { scene_ = &scene; }
  void addItem(const BattleUnit& unit);
  BattleHeroItem* getItemByRid(int rid) const;
  const std::vector<Ref<BattleHeroItem>>& itemList() const { return itemList_; }

 private:
  BattleScene* scene_ = nullptr;
  std::vector<Ref<BattleHeroItem>> itemList_;
};

// The angel. Once it can pay for a spell, its two spells come out from behind the portrait. Its position is the middle
// of the portrait.
class BattleAngelPanel : public MMNode {
 public:
  void ctor(const BattleUnit& unit, BattleScene& scene);

  void onFightStateChange(bool isFight);
  void updateEffectShow();
  bool useAngelSkillRequest(int index);  // 1 or 2; false when it can't be cast
  void showTextEffect(const std::string& text, Color color, float size);

 private:
  struct Skill {
    const BattleSpellInfo* info;
    Ref<Node> button, tip;
    Vec2 place;
    bool ready = false;
  };
  bool canPay(int index) const;
  void onEnergy(bool initial);
  void updateCanSkillShow(bool open);

  BattleScene* scene_ = nullptr;
  Ref<MMPortrait> headIcon_;
  Ref<MMProcessBar> spBar_;
  std::array<Skill, 2> skills_{};
  PropertyBinding<const BattleUnit> unit_;
  bool isFight_ = false, open_ = false;
};

}  // namespace zaro
