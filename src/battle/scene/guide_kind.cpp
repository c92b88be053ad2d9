#include "battle/scene/guide_kind.h"

#include "battle/scene/battle_scene.h"
#include "model/fight_data.h"
#include "services/sdk_manager.h"
#include "shell/guide/guide.h"

namespace zaro {

constexpr int kAfterwards = 10041;  // the guide in the city

BattleFactoryGuide::BattleFactoryGuide(const FightInput& fight) : BattleFactoryLevel(fight) {}

void BattleFactoryGuide::onHeroSpFull(Node& heroItem) {
  if (std::exchange(lastTaught_, &heroItem) == &heroItem) return;  // called again and again while a hero is ready
  if (++heroLessons_ == 1) teach(10025, {10025, 10026}, heroItem);
  else if (heroLessons_ == 2) teach(10029, {10029, 10031}, heroItem);
}

void BattleFactoryGuide::onAngelSpFull(Node& spellButton) {
  if (std::exchange(angelLesson_, true)) return;
  scene->pauseFighting(true);
  // The button is still on its way out from behind the portrait.
  scene->performWithDelay(
      [this, button = Weak<Node>(&spellButton)] {
        if (button) teach(10032, {10032, 10033}, *button.get());
        else scene->resumeFighting();
      },
      0.4f);
}

void BattleFactoryGuide::onEnergyChange(const BattleUnit& unit) {
  if (bossLesson_ || unit.side() != SideDefender || unit.getValue(UnitKey::entry) != kGuideBoss) return;
  if (!unit.spells[1] || unit.getValue(UnitKey::energy) < unit.spells[1]->energy) return;
  BattleRole* boss = scene->getRoleByRid(int(unit.getValue(UnitKey::rid)));
  if (!boss) return;
  bossLesson_ = true;
  teach(10037, {10037}, *boss);
}

// The fight stands still while the guide speaks. A player who is past that lesson isn't held up.
void BattleFactoryGuide::teach(int step, std::initializer_list<int> points, Node& target) {
  for (int point : points)
    g_guide->setCheckPoint(point, &target, "scene", [this, point, &target] { onGuideContinue(point, target); });
  scene->pauseFighting(true);
  g_guide->check(step);
  if (!g_guide->isAt(step)) scene->resumeFighting();
}

void BattleFactoryGuide::onGuideContinue(int step, Node& target) {
  switch (step) {
    case 10026:
    case 10031:
      if (scene->battleUI()) scene->battleUI()->onUseSkillRequest(target);
      break;
    case 10033:
      if (scene->battleUI()) scene->battleUI()->useAngelSkillRequest(1);
      break;
    case 10037: break;
    default: return;
  }
  scene->resumeFighting();
}

void BattleFactoryGuide::requestResultHandle(const BattleEndData&) {
  g_sdkManager->onGameEvent("createRole");
  quitFight();
}

// Whoever was too quick for a lesson, or didn't stay to the end, is guided on in the city all the same.
void BattleFactoryGuide::quitFight() {
  BattleFactoryLevel::quitFight();
  if (!g_guide->isAt(kAfterwards)) g_guide->start(kAfterwards);
}

}  // namespace zaro
