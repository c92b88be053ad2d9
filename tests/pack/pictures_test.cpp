// Every picture that the code names is in the pack's list.
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "base/text.h"
#include "pack/output.h"
#include "pack/painter.h"
#include "programs/scratch_folder.h"

namespace zaro::pack {
namespace fs = std::filesystem;

TEST(Pictures, CodeNamesOnlyWhatThePackMakes) {
  // Each path stands between line breaks, so that the search below can tell where it begins and
  // ends.
  std::string all = "\n";
  for (auto& picture : pictureList("data")) {
    all += picture.path + "\n";
    if (picture.path.ends_with(".fnt")) all += replaceAll(picture.path, ".fnt", ".png") + "\n";  // a font's letters
  }
  // A name is a quoted text without blanks that ends in .png or .jpg. A code is a piece for format
  // such as %d or %02d; letters right behind it are taken as part of it.
  std::regex named("\"([^\"\\s]*\\.(png|jpg))\""), codes("%[-0-9.]*[a-z]+");
  for (auto& entry : fs::recursive_directory_iterator("src")) {
    auto file = entry.path().string();
    if (!entry.is_regular_file() || file.starts_with("src/engine")) continue;
    std::string text = readFile(file);
    for (std::sregex_iterator it(text.begin(), text.end(), named), end; it != end; ++it) {
      std::string name = (*it)[1];
      // Pieces that are joined to a path (".png", "_1.jpg") say nothing by themselves.
      if (name.size() < 8 || name.find('$') != std::string::npos) continue;
      // A code may stand for anything within one part of the path: "ui/icon_%d.png" finds
      // "assets/ui/icon_7.png", but not "assets/ui/icon_7/a.png".
      std::string pattern = std::regex_replace(replaceAll(name, ".", "\\."), codes, "[^/\n]+");
      // The name may begin after any slash, so it can leave out "assets/", but it must reach to
      // the end of the line.
      EXPECT_TRUE(std::regex_search(all, std::regex("[/\n]" + pattern + "\n")))
          << file << " names " << name << ", which data/art lacks";
    }
  }
}

TEST(Pictures, ALineBecomesOnePictureForEachValue) {
  ScratchFolder scratch("art-list");
  fs::path folder = scratch.path;
  // One column's name begins with another's: $ida must become "y" and not the value of $id with an
  // "a" behind it.
  writeFile(folder / "t.csv", "id,kind,ida\n7,sword,x\n8,axe,y\n");
  writeFile(folder / "t.art",
            "style edge frame $1 r=4\n"
            "ui/a<1-2>  {10x20|30x40}  rect $ {.5|1}; edge 3\n"
            "ui/b.jpg 5x5 text \"a; b c\" 20 \\\n"
            "  align=left\n"
            "each t.csv\n"
            "  i/$id 8x8 symbol $kind-$ida\n");
  // This ui/a1 gives way to the one in t.art, although a.art comes first by name. Only ui/c is
  // added.
  writeFile(folder / "a.art", "spare\nui/a1  9x9  rect\nui/c  9x9  rect\n");
  auto list = readArtList(folder);
  // These are a1, a2, b.jpg, i/7, i/8 and c.
  ASSERT_EQ(list.size(), 6u);
  // The second value of <1-2> goes with the second choice in each pair of braces: size 30x40, $ as
  // 2, and 1 instead of .5.
  EXPECT_EQ(list[1].path, "assets/ui/a2.png");
  EXPECT_EQ(list[1].height, 40);
  EXPECT_EQ(list[1].layers[0].words, (std::vector<std::string>{"2", "1"}));
  // The style "edge" is replaced by what it stands for, with the 3 in place of $1.
  EXPECT_EQ(list[1].layers[1].kind, "frame");
  EXPECT_EQ(list[1].layers[1].words[0], "3");
  EXPECT_EQ(list[2].path, "assets/ui/b.jpg");
  // Within quotes a semicolon starts no new layer and a blank no new word. The backslash joins the
  // next line, which brings align.
  EXPECT_EQ(list[2].layers[0].words[0], "a; b c");
  EXPECT_EQ(list[2].layers[0].text("align"), "left");
  EXPECT_EQ(list[4].path, "assets/i/8.png");
  EXPECT_EQ(list[4].layers[0].words[0], "axe-y");
  EXPECT_EQ(list[5].path, "assets/ui/c.png") << "a spare picture only counts where no other has its path";
}

}  // namespace zaro::pack
