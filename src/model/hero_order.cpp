/*
 * Builds two sorted lists: the heroes the player owns, and those still to be summoned, each with
 * its soul stones counted. Both are new vectors, so sorting them leaves the order in g_roleData
 * alone.
 */
#include "model/hero_order.h"

#include <algorithm>
#include <tuple>

#include "services/data_manager.h"

namespace zaro {

std::vector<Ref<ClientHero>> heroesInOrder() {
  auto heroes = g_roleData->heroes;
  // Taking b's values first makes these fields descend; entry stays with a, so full ties go by the
  // lower entry.
  std::sort(heroes.begin(), heroes.end(), [](auto& a, auto& b) {
    return std::tuple(b->level, b->star, b->quality, b->xp, a->entry) <
           std::tuple(a->level, a->star, a->quality, a->xp, b->entry);
  });
  return heroes;
}

static MissingHero missing(const Row& info, const Row& npc) {
  int stone = int(info.integer("item"));
  return {info, npc, g_roleData->getItemNum(stone), g_roleData->getHeroNeedSoulNumHdr(stone)};
}

MissingHero missingHero(int entry) {
  return missing(g_dataManager->getRow("hero_info", entry, "entry"),
                 g_dataManager->getNpcByQuality(entry, g_startQuality));
}

std::vector<MissingHero> missingHeroes() {
  std::vector<MissingHero> heroes;
  for (auto& other : g_roleData->otherHeroes) heroes.push_back(missing(other.info, other.NpcVo));
  // Tuples sort ascending, hence the minus signs: 30 of 40 stones gives -0.75, behind a callable
  // hero's -1.
  auto key = [](const MissingHero& hero) {
    double rate = hero.callable() ? 1 : double(hero.owned) / double(hero.needed);
    return std::tuple(-rate, -hero.info.integer("star"), hero.info.integer("entry"));
  };
  std::sort(heroes.begin(), heroes.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
  return heroes;
}

}  // namespace zaro
