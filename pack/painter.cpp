/*
 * Turns each picture of the art list into a job for Output: a recipe text and a function that
 * draws and encodes the picture. The layers are gone through in order, and one that touches the
 * picture gives both a step for the canvas and a text for the recipe; neighbouring shapes gather
 * in one SVG document, which is closed before another sort of step. The steps run later, when the
 * output is finished, so they carry copies or shared pointers and don't need the Painter. Symbols,
 * faces and the map are loaded once by the constructor and only read afterwards.
 */
#include "pack/painter.h"

#include <SDL_image.h>

#include <filesystem>
#include <functional>
#include <stdexcept>

#include "base/text.h"
#include "pack/icons.h"
#include "pack/landscape.h"
#include "pack/tables.h"

namespace zaro::pack {
namespace fs = std::filesystem;

// Puts the values that shape a photo into the recipe. A new field of Photo has to be added here as
// well, or a change of it would leave the old file in place. Flags and the loop appear only when
// set, the numbers with the six digits of %g.
static std::string describe(const Photo& p) {
  auto box = [](const Box& b) { return format("%g %g %g %g ", b.x, b.y, b.w, b.h); };
  return p.file + " " + box(p.part) + box(p.target) + (p.whole ? "whole " : "") + (p.flip ? "flip " : "") +
         (p.cutSky ? "cut " : "") + (p.cutBlack ? "black " : "") + (p.trim ? "trim " : "") +
         (p.loop > 0 ? format("loop %d ", p.loop) : "") +
         format("%g %g %g %g ", p.faceX, p.faceY, p.face, p.faceShare) +
         format("%g %g %g %g %g %g %g %g %g %g %g ", p.radius, p.blur, p.light, p.color, p.contrast, p.opacity,
                p.fadeBottom, p.fadeTop, p.fadeLeft, p.fadeRight, p.shadow) +
         p.tint + format(" %g\n", p.tinted);
}

Painter::Painter(const ArtSources& sources, const std::string& folder)
    : sources_(sources), map_(std::make_shared<CampaignMap>(folder + "/../world/map.txt")) {
  IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
  symbols_.add(sources.icons / "icons.json");
  symbols_.add(sources.faces / "icons.json", "face/", 32);
  auto table = parseCsv(readFile(folder + "/faces.csv"));
  for (auto& row : table.rows) faces_[row.at(0)] = {toNumber(row.at(1)), toNumber(row.at(2)), toNumber(row.at(3))};
}

// The folders are searched in their order, so the first that has the file wins over later ones.
std::string Painter::fileOf(const std::string& name) const {
  for (auto& folder : sources_.paintings)
    if (fs::exists(folder / name)) return folder / name;
  throw std::runtime_error("the art has no " + name);
}

// photo FILE part=x,y,w,h ...: a painting. thing NAME: something that one can carry, without its ground; a number at
// the end is its place on a sheet. head NAME: a face that fills the box. bust NAME: head and shoulders or more, zoom=
// tells how much. figure NAME: the whole portrait on the lower edge, zoom= its face's height at the most.
bool Painter::addPhoto(const Layer& layer, const Box& box, Photo& photo) const {
  photo.target = box;
  if (layer.kind == "photo") {
    photo.file = layer.word(0);
    // The part is written like a box, so a passing layer with the part as its `at` lends its
    // parser.
    if (auto part = layer.text("part"); !part.empty()) photo.part = Layer{"", {}, {{"at", part}}}.box({});
  } else if (layer.kind == "thing") {
    std::string name = layer.word(0), sheet = name.substr(0, name.rfind('/'));
    // Cells lie eight in a row, 32 pixels apart, and lose a pixel at each edge: cell 10 is column
    // 2 of row 1, so x 65, y 33 and 30 pixels each way. Only a number above zero counts as a cell.
    if (int cell = int(toInt(name.substr(sheet.size() + 1))); cell > 0) {
      photo.file = sheet + ".png";
      photo.part = {cell % 8 * 32.0 + 1, cell / 8 * 32.0 + 1, 30, 30};
    } else {
      photo.file = name + ".png";
      photo.part = {6, 6, 48, 48};
    }
    photo.cutBlack = sheet == "attacks" || sheet.starts_with("icons");
    photo.trim = !photo.cutBlack;
    photo.shadow = 2;
  } else if (layer.kind == "head" || layer.kind == "bust" || layer.kind == "figure") {
    auto face = faces_.find(layer.word(0));
    if (face == faces_.end()) throw std::runtime_error("no face " + layer.word(0) + " in faces.csv");
    auto& [x, y, height] = face->second;
    photo.file = "portraits/" + face->first + ".png";
    if (layer.kind == "figure") {
      photo.whole = true;
      photo.faceX = x;
      photo.faceY = y;
      photo.face = height;
      photo.faceShare = layer.number("zoom", 0.3);
    } else {
      // How high the face is in the box, and where its middle lies, as shares of the box.
      double zoom = layer.number("zoom", layer.kind == "head" ? 0.52 : 0.24);
      double middle = layer.number("middle", layer.kind == "head" ? 0.5 : 0.3);
      // For a face 52 pixels high at zoom 0.52 the part is 100 pixels high, and the box's
      // proportions give its width. With the middle of the face at y 150 and `middle` 0.5 it
      // begins at y 100.
      double high = height / zoom, wide = high * box.w / box.h;
      photo.part = {x - wide / 2, y - high * middle, wide, high};
    }
  } else {
    return false;
  }
  photo.whole = photo.whole || layer.number("whole", 0) > 0;
  if (layer.number("flip", 0) > 0) photo.flip = !photo.flip;
  photo.cutSky = layer.text("cut") == "sky";
  photo.loop = int(layer.number("loop", 0));
  photo.radius = layer.number("r", 0);
  photo.blur = layer.number("blur", 0);
  photo.light = layer.number("light", 1);
  photo.color = layer.number("color", 1);
  photo.contrast = layer.number("contrast", 1);
  photo.opacity = layer.number("opacity", 1);
  photo.shadow = layer.number("shadow", photo.shadow);
  photo.fadeBottom = layer.number("bottom", 0);
  photo.fadeTop = layer.number("top", 0);
  photo.fadeLeft = layer.number("left", 0);
  photo.fadeRight = layer.number("right", 0);
  photo.tint = layer.text("tint");
  photo.tinted = layer.number("tinted", photo.tint.empty() ? 0 : 0.5);
  return true;
}

// A bitmap font: the strip that its `digits` layer draws, and the list of their places.
void Painter::paintFont(Picture picture, Output& output) const {
  std::string name = picture.path.substr(0, picture.path.size() - 4), letters = picture.layers.at(0).word(0);
  size_t count = characterCount(letters);
  // Whole pixels only: a strip 105 wide with ten characters has cells of 10, and the last 5 pixels
  // stay unused.
  int cell = picture.width / int(count);
  std::string list = format(
      "info size=%d\ncommon lineHeight=%d base=%d scaleW=%d scaleH=%d pages=1\npage id=0 file=\"%s.png\"\nchars "
      "count=%zu\n",
      picture.height, picture.height, picture.height, picture.width, picture.height, fs::path(name).filename().c_str(),
      count);
  for (size_t i = 0, at = 0; i < count; ++i) {
    // `i` counts characters and `at` bytes; nextCodepoint moves `at` on.
    list += format("char id=%u x=%d y=0 width=%d height=%d xoffset=0 yoffset=0 xadvance=%d page=0\n",
                   unsigned(nextCodepoint(letters, at)), int(i) * cell, cell, picture.height, cell);
  }
  output.add(picture.path, list, [list] { return list; });
  // With the new ending paint takes the strip as an ordinary picture instead of coming back here.
  picture.path = name + ".png";
  paint(picture, output);
}

void Painter::paint(const Picture& picture, Output& output) const {
  if (picture.path.ends_with(".fnt")) return paintFont(picture, output);

  std::vector<std::function<void(Canvas&)>> steps;
  std::string recipe = format("%d %dx%d\n", kCanvasVersion, picture.width, picture.height);
  // Shapes that follow each other become one SVG document.
  Svg svg(picture.width, picture.height);
  // Has to run before each step that isn't SVG, and once after the last layer; otherwise shapes
  // would be drawn out of order or be lost.
  auto endSvg = [&] {
    if (svg.empty()) return;
    recipe += svg.document();
    steps.emplace_back([document = svg.document()](Canvas& canvas) { canvas.svg(document); });
    svg = Svg(picture.width, picture.height);
  };
  try {
    for (auto& layer : picture.layers) {
      Box box = layer.box(picture.whole);
      // Layers wholly outside the picture leave no trace in the recipe, so moving them about out
      // there paints nothing anew.
      if (box.x >= picture.width || box.y >= picture.height || box.x + box.w <= 0 || box.y + box.h <= 0) continue;
      Photo photo;
      if (layer.kind == "clip") {
        endSvg();
        double radius = layer.number("r", 0);
        recipe += format("clip %g %g %g %g %g\n", box.x, box.y, box.w, box.h, radius);
        steps.emplace_back([=](Canvas& canvas) { canvas.clip(box, radius); });
      } else if (layer.kind == "snow") {
        endSvg();
        int depth = int(layer.number("depth", 12));
        recipe += format("snow 1 %d\n", depth);
        steps.emplace_back([=](Canvas& canvas) { canvas.snow(depth); });
      } else if (layer.kind == "landscape") {
        endSvg();
        // The whole text of the map is part of the recipe, so any change of it repaints each
        // picture with a landscape.
        recipe += map_->text() + format("landscape %d %g %g\n", kLandscapeVersion, box.x, box.y);
        steps.emplace_back([map = map_, art = sources_.wesnoth, box](Canvas& canvas) {
          paintLandscape(canvas, *map, box, art / "terrain");
        });
      } else if (addPhoto(layer, box, photo)) {
        endSvg();
        // Described before fileOf puts the folder in front, so the recipe doesn't depend on where
        // the art lies.
        recipe += describe(photo);
        photo.file = fileOf(photo.file);
        steps.emplace_back([photo](Canvas& canvas) { canvas.photo(photo); });
      } else if (!drawShape(svg, layer, box, symbols_)) {
        throw std::runtime_error("no kind of layer " + layer.kind);
      }
    }
  } catch (const std::exception& error) {
    throw std::runtime_error(picture.from + ": " + error.what());
  }
  endSvg();
  output.add(picture.path, recipe, [steps = std::move(steps), width = picture.width, height = picture.height] {
    Canvas canvas(width, height);
    for (auto& step : steps) step(canvas);
    return canvas.encode();
  });
}

std::vector<Picture> pictureList(const std::string& data) {
  return readArtList(data + "/art", {{"icons", iconRows(World(data + "/world"))}});
}

// Goes on after a picture that fails, so that one run names all broken ones; the exception comes
// at the end, with a line for each.
void packPictures(const std::string& data, Output& output) {
  Painter painter(artSources(), data + "/art");
  std::string failures;
  for (auto& picture : pictureList(data)) {
    try {
      painter.paint(picture, output);
    } catch (const std::exception& error) {
      failures += std::string(error.what()) + "\n";
    }
  }
  if (!failures.empty()) throw std::runtime_error(failures);
}

}  // namespace zaro::pack
