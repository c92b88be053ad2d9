/*
 * Registers what the output shall hold of figures, effects, still pictures and particles: a path,
 * a text of what the result is made from, and a function that makes it. The drawing happens inside
 * these functions, so they own or share what they need instead of referring to locals here.
 * Figures are joined from several tables, by id for the colour and by unit for the gait.
 */
#include "pack/figures/pack_figures.h"

#include <algorithm>
#include <filesystem>
#include <mutex>

#include "base/digest.h"
#include "base/text.h"
#include "pack/art_sources.h"
#include "pack/figures/effect.h"
#include "pack/figures/figure.h"
#include "pack/tables.h"

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

class Armatures {
 public:
  Armatures(const std::string& data, Output& output) : output_(output) {
    // A change in these sources makes all figures and effects anew.
    fs::path sources = fs::path(data) / "../pack/figures";
    if (!fs::exists(sources)) return;
    std::vector<fs::path> files(fs::directory_iterator(sources), fs::directory_iterator{});
    // A directory lists its files in no fixed order, and the digest depends on the order in which
    // they are joined.
    std::sort(files.begin(), files.end());
    for (auto& file : files) makers_ += readFile(file);
    makers_ = md5(makers_);
  }

  // `path` lies below the assets folder, without ending.
  void add(const std::string& path, const std::string& recipe, std::function<ArmatureFile::Files()> make) {
    struct Made {
      std::once_flag once;
      ArmatureFile::Files files;
    };
    // Shared by the functions for both endings: whichever is called first makes the pair, and the
    // other waits and takes its half. The half is moved out, so a function can give its result
    // once.
    auto made = std::make_shared<Made>();
    auto file = [=, this](const char* ending, std::string ArmatureFile::Files::*part) {
      output_.add("assets/" + path + ending, makers_ + recipe + ending, [=] {
        std::call_once(made->once, [&] { made->files = make(); });
        return std::move(made->files.*part);
      });
    };
    file(".png", &ArmatureFile::Files::png);
    file(".json", &ArmatureFile::Files::json);
  }

 private:
  Output& output_;
  std::string makers_;
};

// A CSV file by the names of its columns.
void eachRow(const fs::path& file,
             const std::function<void(const std::function<std::string(const char*)>& value)>& visit) {
  Csv csv = parseCsv(readFile(file));
  for (auto& row : csv.rows) {
    visit([&](const char* column) {
      // An unknown column gives an index past the last one and so, in a row no longer than the
      // header, an empty text, as does a row that is too short.
      auto at = size_t(std::find(csv.columns.begin(), csv.columns.end(), column) - csv.columns.begin());
      return at < row.size() ? row[at] : std::string();
    });
  }
}

// "#rrggbb" or "rrggbb"; nothing is 0.
uint32_t colorOf(const std::string& text) {
  // The comparison gives 1 or 0, which is how many characters to skip. Text that doesn't start as
  // a hexadecimal number throws.
  return text.empty() ? 0 : uint32_t(std::stoul(text.substr(text[0] == '#'), nullptr, 16));
}

void addFigures(const fs::path& data, Armatures& armatures) {
  std::map<std::string, std::string> colors;  // of all who need a figure
  const std::string kRed = "#b03a3a";
  for (const char* list : {"heroes", "angels", "monsters"}) {
    eachRow(data / "world" / (std::string(list) + ".csv"), [&](auto& value) {
      // A later list replaces the colour of an entry that an earlier one has set.
      colors[value("entry")] = value("colour").empty() ? kRed : value("colour");
      if (!value("festival").empty()) colors[value("festival")] = kRed;
    });
  }
  eachRow(data / "world/people.csv", [&](auto& value) {
    if (value("figure") == "1") colors[value("id")] = value("colour");
  });
  const fs::path units = artSources().wesnoth / "units";
  const std::string how = readFile(data / "figures/movements.txt");
  auto movements = std::make_shared<const std::vector<BodyMovement>>(readMovements(how));
  std::map<std::string, std::string> gaits;
  eachRow(data / "figures/gaits.csv", [&](auto& value) {
    for (auto& unit : split(value("units"), " ")) gaits[unit] = value("gait");
  });
  eachRow(data / "figures/figures.csv", [&](auto& value) {
    std::string id = value("id");
    // Taken out of the map, so that what remains after the loop are those without a figure. An id
    // nobody asked for still gets its figure, with colour 0.
    auto known = colors.extract(id);
    std::string color = known ? known.mapped() : "", gait = gaits[value("unit")];
    FigureRecipe recipe{{value("unit"), colorOf(color), colorOf(value("tint")), colorOf(value("dress")),
                         std::stof(value("size")), colorOf(value("hair"))},
                        value("attack"),
                        value("skill"),
                        value("dies") == "falls",
                        gait.empty() ? "walks" : gait,
                        value("wings")};
    // Holds whatever shapes the figure. The whole text of the movements is part of it, so a change
    // to one movement changes the text of all figures.
    std::string text = "figure|" + color + gait + how;
    for (const char* column : {"unit", "attack", "skill", "size", "dies", "tint", "dress", "wings", "hair"})
      text += "|" + value(column);
    armatures.add((recipe.wings.empty() ? "avt/hero1/" : "avt/angel1/") + id, text,
                  [=] { return makeFigure(recipe, *movements, units).files(); });
  });
  // A missing figure is reported but doesn't stop the packing.
  for (auto& [id, color] : colors) std::fprintf(stderr, "data/figures/figures.csv has no figure for %s\n", id.c_str());
}

}  // namespace

void packFigures(const std::string& data, Output& output) {
  Armatures armatures(data, output);
  addFigures(data, armatures);
  EffectList list = readEffects(readFile(data + "/effects/effects.txt"));
  for (Effect& effect : list.effects) {
    armatures.add("effect/" + effect.name, effect.name + " " + effect.recipe,
                  [effect] { return makeEffect(effect).files(1 / effect.zoom); });
  }
  for (StillPicture& picture : list.pictures) {
    // The colours and size are written out because the drawing depends on them. If the drawing has
    // several pictures, the first is taken.
    output.add("assets/" + picture.path + ".png",
               format("still 1 %s %06x %06x %g", picture.drawing.c_str(), picture.colors.bright, picture.colors.deep,
                      picture.size),
               [picture] { return encodePicture(drawSprite(picture.drawing, picture.colors, picture.size).front()); });
  }
  for (auto& entry : fs::directory_iterator(data + "/effects/particles"))
    output.copy("assets/particles/" + entry.path().filename().string(), entry.path());
}

}  // namespace zaro::pack
