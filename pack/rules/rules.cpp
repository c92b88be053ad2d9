/*
 * Calls the makers one after the other over one shared TableRows. The check of calls comes last,
 * when all rows are there.
 */
#include "pack/rules/rules.h"

namespace zaro::pack {

void makeTables(const World& world, TableRows& tables) {
  makeLevels(world, tables);
  makeSpells(world, tables);
  makeHeroes(world, tables);
  makeAngels(world, tables);
  makeItems(world, tables);
  makeCampaign(world, tables);
  makeTrials(world, tables);
  makeArtifacts(world, tables);
  makeRunes(world, tables);
  makeShops(world, tables);
  checkCalls(tables);
}

}  // namespace zaro::pack
