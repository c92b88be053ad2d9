/*
 * Lists the icons that the world's tables ask for, one row each with path, side, look, symbol and
 * colour. Loops over the tables turn a row's numbers into a path and hand it to one helper, which
 * settles look and side. Nothing here notices a path that comes twice, so the number formulas must
 * keep icons apart.
 */
#include "pack/icons.h"

#include "pack/rules/rules.h"

namespace zaro::pack {

Csv iconRows(const World& world) {
  Csv csv;
  csv.columns = {"path", "side", "look", "symbol", "colour"};
  // A symbol with a folder is a painted thing of the art, attacks/longsword; `ticket:run` names its look itself.
  auto add = [&](const std::string& path, std::string look, std::string symbol, const std::string& colour) {
    // A prefix wins over a folder: ticket:run gives look ticket and symbol run, whatever look was
    // passed in. Without one, attacks/longsword passed as item gets painted_item.
    size_t cut = symbol.find(':');
    if (cut != std::string::npos) {
      look = symbol.substr(0, cut);
      symbol.erase(0, cut + 1);
    } else if (symbol.find('/') != std::string::npos && !symbol.starts_with("face/")) {
      look = "painted_" + look;
    }
    csv.rows.push_back({path, path.starts_with("img/icon/skill") ? "82" : "100", look, symbol, colour});
  };
  auto item = [](int64_t icon) { return "img/icon/item/" + std::to_string(icon); };
  auto skill = [](int64_t icon) { return "img/icon/skill/" + std::to_string(icon); };

  for (auto& row : world.items) add(item(row.integer("entry")), "item", row.text("symbol"), row.text("colour"));
  static const char* const metals[] = {"#9fb0c4", "#4fb06a", "#8a6af0", "#f0922a"};  // by grade
  for (auto& row : world.equipment) {
    for (int grade = 1; grade <= 4; ++grade) {
      int kind = int(row.integer("kind"));
      std::string symbol = row.text("symbol" + std::to_string(grade));
      add(item(equipmentEntry(kind, grade * 10)), "item", symbol, metals[grade - 1]);
      add(item(patternEntry(kind, grade * 10)), "pattern", symbol, metals[grade - 1]);
    }
  }

  for (auto& set : world.artifacts) {
    for (auto& place : world.artifactPlaces) {
      // The places have a symbol column for each set: a set with the text 3 reads symbol3.
      std::string symbol = place.text("symbol" + set.text("set"));
      add(item(artifactEntry(set, place)), "artifact", symbol, set.text("colour"));
      add(item(pieceEntry(set, place)), "piece", symbol, set.text("colour"));
    }
  }
  for (auto& row : world.runes)
    add("img/icon/rune/" + std::to_string(10000 + row.integer("rune")), "rune", row.text("symbol"), row.text("colour"));

  for (auto& row : world.skills) {
    int64_t owner = row.integer("owner");
    bool angel = false;
    for (auto& one : world.angels) angel |= one.integer("entry") == owner;
    const Row& unit = World::find(angel ? world.angels : world.heroes, "entry", row.text("owner"));
    // Owner 12 with slot 3 gives 123; a slot of 10 would run into owner 13.
    add(skill(owner * 10 + row.integer("slot")), "skill", row.text("symbol"),
        world.element(unit.text("element")).text("colour"));
  }
  for (auto& row : world.auras) {
    // Angel 12 with place 0 gives 121. The angel's skills share these ten numbers, so their slots
    // must differ from place + 1.
    add(skill(row.integer("angel") * 10 + 1 + row.integer("place")), "aura", row.text("symbol"),
        World::find(world.angels, "entry", row.text("angel")).text("colour"));
  }
  for (auto& row : world.monsterSkills)
    add(skill(monsterSkillIcon(world, row)), "skill", row.text("symbol"), "#c05a4a");
  add(skill(1), "skill", "crossed-swords", "#9aa8bc");
  return csv;
}

}  // namespace zaro::pack
