#include "battle/scene/guide_kind.h"

#include "battle/scene/battle_scene.h"
#include "model/fight_data.h"
#include "services/sdk_manager.h"
#include "shell/guide/guide.h"

namespace zaro {

// Steps of the guide: a fighter's energy is full, and then the tap that uses it.
constexpr int kFirstHeroReady = 10025, kFirstHeroTap = 10026, kSecondHeroReady = 10029, kSecondHeroTap = 10031;
constexpr int kAngelReady = 10032, kAngelTap = 10033;
constexpr int kBossReady = 10037;
constexpr int kAfterwards = 10041;  // in the city

BattleFactoryGuide::BattleFactoryGuide(const FightInput& fight) : BattleFactoryLevel(fight) {}

void BattleFactoryGuide::onHeroSpFull(Node& heroItem) {
  if (std::exchange(lastTaught_, &heroItem) == &heroItem) return;  // called again and again while a hero is ready
  if (++heroLessons_ == 1) teach(kFirstHeroReady, {kFirstHeroReady, kFirstHeroTap}, heroItem);
  else if (heroLessons_ == 2) teach(kSecondHeroReady, {kSecondHeroReady, kSecondHeroTap}, heroItem);
}

void BattleFactoryGuide::onAngelSpFull(Node& spellButton) {
  if (std::exchange(angelLesson_, true)) return;
  scene->pauseFighting(true);
  // The button is still on its way out from behind the portrait.
  scene->performWithDelay(
      [this, button = Weak<Node>(&spellButton)] {
        if (button) teach(kAngelReady, {kAngelReady, kAngelTap}, *button.get());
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
  teach(kBossReady, {kBossReady}, *boss);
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
    case kFirstHeroTap:
    case kSecondHeroTap:
      if (scene->battleUI()) scene->battleUI()->onUseSkillRequest(target);
      break;
    case kAngelTap:
      if (scene->battleUI()) scene->battleUI()->useAngelSkillRequest(1);
      break;
    case kBossReady: break;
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
