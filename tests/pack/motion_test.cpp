// Whatever moves or sounds in code and tables is packed.
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <set>

#include "pack/output.h"
#include "tables/sql_manager.h"

namespace zaro::pack {
namespace fs = std::filesystem;

// Takes a path below assets without its ending. It is enough that one of the two endings exists,
// as a file or as a line of copies.txt.
static bool isPacked(const std::string& path) {
  // Read once for all calls. The line break in front lets the search find the first line like the
  // others.
  static const std::string copies = "\n" + readFile("res/copies.txt");
  for (const char* ending : {".json", ".ogg"}) {
    // The line break before and the " = " behind allow only a whole name on the left of a line:
    // "effect/a" isn't found in "assets/effect/ab.json = ".
    if (fs::exists("res/assets/" + path + ending) ||
        copies.find("\nassets/" + path + ending + " = ") != std::string::npos)
      return true;
  }
  return false;
}

// Paths are relative, so the tests must run in the folder that holds src and res.
TEST(Motion, CodeNamesOnlyEffectsAndSoundsThatExist) {
  // The first pattern takes a name given first to createEffect or second to playEffect, the other
  // a name given first to playEffect or playBgMusic. So playEffect(node, "hit") looks for
  // effect/hit, but playEffect("hit") for audio/hit. Names put together while running match
  // neither.
  struct {
    std::regex call;
    const char* folder;
  } const uses[] = {{std::regex("(?:createEffect\\(|playEffect\\([^\",;]+, )\"([A-Za-z_0-9]+)\""), "effect/"},
                    {std::regex("(?:playEffect|playBgMusic)\\(\"([A-Za-z_0-9/]+)\"[,)]"), "audio/"}};
  for (auto& entry : fs::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    std::string text = readFile(entry.path());
    for (auto& use : uses) {
      // The iterator points into text, which therefore has to stay unchanged until the loop ends.
      for (std::sregex_iterator it(text.begin(), text.end(), use.call), end; it != end; ++it)
        EXPECT_TRUE(isPacked(use.folder + (*it)[1].str())) << entry.path() << " names " << (*it)[1];
    }
  }
}

TEST(Motion, TablesNameOnlyFiguresEffectsAndSoundsThatExist) {
  SqlManager tables;
  ASSERT_TRUE(tables.openDB("res/data/split")) << "run build/zaro-pack";
  // The value is put right behind the path, without a slash between them: 12 in fly_effect_id
  // becomes effect/se12.
  struct {
    const char *table, *column, *path;
  } const uses[] = {{"npc_info", "image_id", "avt/hero1/"},
                    {"angel_info", "image_id", "avt/angel1/"},
                    {"spell_initiative_effect", "fly_effect_id", "effect/se"},
                    {"spell_initiative_effect", "hit_effect_id", "effect/sh"},
                    {"spell_initiative_effect", "hit_voice_id", "audio/Battle_sound/Hit_"},
                    {"buff_info", "displayid", "effect/be"},
                    {"stage_info", "default_music", "audio/Battle_sound/"},
                    {"guild_building_effect_info", "action_id", "effect/"},
                    {"guildwar_island_info", "action", "effect/"},
                    {"guildwar_random_event_info", "action", "effect/"}};
  // These have no effect of their own: the caster dashes, or one of three wishes is shown.
  const std::set<std::string> composed{"3140000", "9410000"};
  // Who is turned into an animal by a buff is shown as its figure.
  auto isShape = [](const char* table, const std::string& value) {
    // Only buff_info may fall back on a figure; in other tables a missing effect stays an error.
    return table == std::string("buff_info") && isPacked("avt/hero1/" + value);
  };
  for (auto& use : uses) {
    // Many rows share a value. The set has each looked up and reported once.
    std::set<std::string> values;
    RowList rows;
    tables.getTable(use.table, rows);
    for (auto& row : rows) values.insert(row.text(use.column));
    for (auto& value : values) {
      // An empty value and "0" name nothing, so they need no file.
      EXPECT_TRUE(value.empty() || value == "0" || composed.contains(value) || isPacked(use.path + value) ||
                  isShape(use.table, value))
          << use.table << " names " << use.path << value;
    }
  }
}

}  // namespace zaro::pack
