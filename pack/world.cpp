/*
 * Loads the sheets of the world's folder into row lists and holds the growth formulas. readSheet
 * has parseCsv split the text, then attaches names and a place to each row. The stories are read
 * after the sheets, because readStories is given the World itself. The usual strength combines the
 * growth formulas at the step and star of a level, and the strength of monsters builds on it.
 */
#include "pack/world.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "base/text.h"
#include "pack/stories.h"
#include "pack/tables.h"

namespace zaro::pack {

// Goes through the text twice: parseCsv gives the fields, and a second walk over the lines finds
// the number of each row. An empty value counts as not present.
RowList readSheet(const std::string& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) throw std::runtime_error(file + " is missing");
  std::ostringstream all;
  all << stream.rdbuf();
  Csv csv = parseCsv(all.str());
  auto columns = std::make_shared<RowColumns>();
  columns->table = file;
  columns->names = csv.columns;
  columns->names.push_back("#place");
  RowList rows;
  // Notes and blank lines are counted but passed over, so the number is the one an editor shows.
  // This relies on each row standing on a single line.
  std::istringstream text(all.str());
  int number = 0;
  auto nextLine = [&] {  // that holds a row: no note, not empty
    for (std::string line; std::getline(text, line);)
      if (++number; !trim(line).empty() && line[0] != '#') return;
  };
  nextLine();
  for (auto& values : csv.rows) {
    nextLine();
    if (values.size() != csv.columns.size()) {
      throw std::runtime_error(
          format("%s:%d: %zu fields for %zu columns", file.c_str(), number, values.size(), csv.columns.size()));
    }
    // Fills the extra "#place" column, for example "heroes.csv:12" after the folder. It comes
    // after the check, which compares with the file's own columns.
    values.push_back(format("%s:%d", file.c_str(), number));
    std::vector<bool> present;
    for (auto& value : values) present.push_back(!value.empty());
    rows.emplace_back(columns, std::move(values), std::move(present));
  }
  return rows;
}

World::World(const std::string& folder) : map(folder + "/map.txt") {
  auto read = [&](const char* name) { return readSheet(folder + "/" + name + ".csv"); };
  heroes = read("heroes");
  angels = read("angels");
  monsters = read("monsters");
  people = read("people");
  skills = read("skills");
  monsterSkills = read("monster_skills");
  auras = read("auras");
  roles = read("roles");
  elements = read("effects");
  buffs = read("buffs");
  items = read("items");
  equipment = read("equipment");
  steps = read("equipment_steps");
  artifacts = read("artifacts");
  artifactPlaces = read("artifact_places");
  runes = read("runes");
  places = read("places");
  stages = read("stages");
  stories = readStories(folder + "/stories.txt", *this);
  if (steps.size() != kSteps) throw std::runtime_error("equipment_steps.csv needs a row for each of the 20 steps");
}

// The first match wins. The reference points into the given list and is good only as long as that
// list stays unchanged.
const Row& World::find(const RowList& rows, const char* column, const std::string& value) {
  for (auto& row : rows)
    if (row.text(column) == value) return row;
  throw std::runtime_error(std::string("the world has no ") + column + " " + value);
}

double levelGrowth(int level) { return 1 + 0.09 * (level - 1); }
double starGrowth(int star) { return 1 + 0.1 * (star - 1) + 0.02 * (star - 1) * (star - 1); }
double stepGrowth(int step) { return 1 + 0.03 * step; }
double equipmentShare(int step) { return 0.04 * (step + 1); }

// Two steps every seven levels: level 8 gives 14 / 7 = 2. The last step, 19, is reached at level
// 68 and held from there on.
int usualStep(int level) { return std::clamp((level - 1) * 2 / 7, 0, kSteps - 1); }
int usualStar(int level) { return std::min(1 + level / 16, kTopStar); }

// Equipment of all earlier steps counts in full, that of the current step by half. At level 8 the
// step is 2: growth is 1.06 * 1.63 * 1 = 1.7278, earlier steps add 0.04 + 0.08 and the current one
// 0.06, together 1.9078.
double usualStrength(int level) {
  int step = usualStep(level);
  double worn = 0;
  for (int k = 0; k < step; ++k) worn += equipmentShare(k);
  double growth = stepGrowth(step) * levelGrowth(level) * starGrowth(usualStar(level));
  return growth + worn + equipmentShare(step) * 0.5;
}

// The extra factor is 1 at level 1 and 1.3 at level 21.
double monsterStrength(int level) { return usualStrength(level) * (1 + 0.015 * (level - 1)); }

}  // namespace zaro::pack
