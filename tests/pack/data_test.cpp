// The game's data hangs together: whatever it names is there.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <regex>

#include "pack/check.h"
#include "pack/output.h"

namespace zaro::pack {
namespace fs = std::filesystem;

// Caps what a failure prints. The tests here go on past the first missing name, so that one run
// shows many. Their paths are relative, so they must run from the project's folder.
static std::string first(const std::vector<std::string>& lines, size_t count) {
  std::string text;
  for (size_t i = 0; i < lines.size() && i < count; ++i) text += lines[i] + "\n";
  return text;
}

TEST(Data, EveryIdAndPictureThatTablesNameExists) {
  auto broken = brokenReferences("data", "res");
  EXPECT_TRUE(broken.empty()) << broken.size() << " broken references:\n" << first(broken, 30);
}

TEST(Data, EveryTextThatTheCodeNamesExists) {
  auto texts = nlohmann::json::parse(readFile("data/language/Language_cn.json"));
  // A key is a quoted string of "all" or one of these letters, then five or six digits; the group
  // leaves out the quotes.
  std::regex key("\"((?:all|[bcdflmpwxz])[0-9]{5,6})\"");
  std::vector<std::string> missing;
  for (auto& file : fs::recursive_directory_iterator("src")) {
    if (file.path().extension() != ".cpp" && file.path().extension() != ".h") continue;
    std::string source = readFile(file.path());
    // The iterator points into source, which therefore has to be a named string that outlives the
    // loop.
    for (std::sregex_iterator at(source.begin(), source.end(), key), end; at != end; ++at) {
      if (!texts.contains((*at)[1].str()) && !(*at)[1].str().starts_with("w000"))
        missing.push_back(file.path().string() + ": " + (*at)[1].str());
    }
  }
  EXPECT_TRUE(missing.empty()) << first(missing, 30);
}

TEST(Data, PicturesAndSoundsOfStoriesExist) {
  for (auto& file : fs::directory_iterator("res/assets/story")) {
    std::string story = readFile(file.path());
    // Both keys share one pattern, so a name passes if it exists as a picture, a json or a sound,
    // whichever key it stood under.
    std::regex portrait("\"(?:url|BGMId)\": \"([^\"]*)\"");
    for (std::sregex_iterator at(story.begin(), story.end(), portrait), end; at != end; ++at) {
      EXPECT_TRUE(fs::exists("res/assets/img/half/" + (*at)[1].str() + ".png") ||
                  fs::exists("res/assets/" + (*at)[1].str() + ".json") ||
                  fs::exists("res/assets/audio/" + (*at)[1].str() + ".ogg"))
          << file.path() << ": " << (*at)[1];
    }
  }
}

}  // namespace zaro::pack
