// The master list of data/world/ as the table rules read it, and the few formulas that keep all numbers in step.
#pragma once
#include <map>
#include <string>

#include "pack/campaign_map.h"
#include "tables/row.h"

namespace zaro::pack {

// A CSV file as rows that give their columns by name. Throws when the file is missing or a row is damaged.
RowList readSheet(const std::string& file);

struct World {
  explicit World(const std::string& folder);

  RowList heroes, angels, monsters, people, skills, monsterSkills, auras, roles, elements, buffs, items, equipment,
      steps, artifacts, artifactPlaces, runes, places, stages;
  CampaignMap map;
  // From stories.txt by id, each as the game reads it; of stages by 1000 x chapter + number.
  std::map<std::string, std::string> stories;

  // The row whose column holds the value; throws when there is none.
  static const Row& find(const RowList& rows, const char* column, const std::string& value);
  const Row& role(const std::string& name) const { return find(roles, "role", name); }
  const Row& element(const std::string& name) const { return find(elements, "element", name); }
};

inline constexpr int kTopLevel = 80;
inline constexpr int kTopStar = 5;
inline constexpr int kQualities[] = {10, 11, 12, 13, 14, 20, 21, 22, 23, 24, 30, 31, 32, 33, 34, 40, 41, 42, 43, 44};
inline constexpr int kSteps = 20;

// How much stronger a unit is than at level 1, at star 1, at the first step of quality.
double levelGrowth(int level);
double starGrowth(int star);
double stepGrowth(int step);
// What the six pieces of equipment of a step add, as a share of a level 1 hero.
double equipmentShare(int step);

// A player who keeps pace: the step of quality and the stars that heroes have at a level, and their strength, 1 at the
// start.
int usualStep(int level);
int usualStar(int level);
double usualStrength(int level);
// What monsters need to match them: heroes also learn skills, and an angel stands behind them.
double monsterStrength(int level);

}  // namespace zaro::pack
