#include "battle/scene/guide_kind.h"

#include "battle/scene/battle_scene.h"
#include "services/sdk_manager.h"
#include "shell/guide/guide.h"

namespace zaro {

constexpr int kBoss = 1991020;
constexpr int kAfterwards = 10041;  // the guide in the city

constexpr double kRandoms[] = {
    0.7215823,  0.29837742, 0.1996355,  0.32528868, 0.77689976, 0.2903963,  0.54654425, 0.88976204,
    0.66599685, 0.77919334, 0.89821255, 0.47004664, 0.22805099, 0.30194414, 0.2560161,  0.54221606,
    0.8086896,  0.17247531, 0.6550823,  0.43333352, 0.34161347, 0.9209657,  0.68439615, 0.49774626,
    0.45286807, 0.23439597, 0.23742582, 0.24602649, 0.15627562, 0.47441795, 0.7135519,  0.2663647,
    0.48157725, 0.03157643, 0.08140627, 0.25198036, 0.47783983, 0.74184316, 0.5525458,  0.39768347,
    0.17352319, 0.81513184, 0.42936927, 0.8346907,  0.79541415, 0.30100152, 0.9503231,  0.07424873,
    0.356327,   0.2965886,  0.908678,   0.23360692, 0.14403689, 0.4694443,  0.8088406,  0.29518327,
    0.5770673,  0.02234451, 0.4015525,  0.10977075, 0.7986356,  0.56928796, 0.8507679,  0.7173818};

BattleFactoryGuide::BattleFactoryGuide(const FightInput& fight) : BattleFactoryLevel(fight) {}

BattleOptions BattleFactoryGuide::createOptions() {
  BattleOptions options;
  for (double value : kRandoms) options.urandom.push_back(uint32_t(value * 10000 + 0.5));
  options.mode = MODE_GLOBAL_MANUAL;
  options.killEnergy = [](const BattleUnit& killer, double energy) {
    return killer.getValue(UnitKey::entry) == kBoss ? 0 : energy;
  };
  return options;
}

void BattleFactoryGuide::onHeroSpFull(Node& heroItem) {
  if (std::exchange(lastTaught_, &heroItem) == &heroItem) return;  // he is ready, again and again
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
  if (bossLesson_ || unit.side() != SideDefender || unit.getValue(UnitKey::entry) != kBoss) return;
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
