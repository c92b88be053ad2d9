/*
 * Turns the pictures of one game character into frames of an armature. The constructor sorts the
 * character's files by act and number and measures the first picture, to learn where its ground
 * lies. Every picture is then recoloured, enlarged and handed to the armature with its place
 * reckoned from that ground point, so that the frames fit over each other. Acts that were drawn
 * come from find(), while steps() and fall() are made from the first picture by a puppet.
 */
#include "pack/figures/character.h"

#include <algorithm>
#include <regex>
#include <stdexcept>

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

constexpr float kEnlarged = 3;  // a man of 50 pixels becomes one of 150

// The art's shades for the colour of a character's owner: the middle one, then the others from dark to light.
constexpr uint32_t kOwners[] = {0xF49AC1, 0x3F0016, 0x55002A, 0x690039, 0x7B0045, 0x8C0051, 0x9E005D,
                                0xB10069, 0xC30074, 0xD6007F, 0xEC008C, 0xEE3D96, 0xEF5BA1, 0xF172AC,
                                0xF287B6, 0xF6ADCD, 0xF8C1D9, 0xFAD5E5, 0xFDE9F1};

// Only opaque pixels of exactly these shades are changed. Their brightness is measured against the
// middle shade's 197, which gives the owner's colour itself; darker ones go towards black, lighter
// ones towards white. For a colour part of 100, 0x9E005D gives 42 and 0xFDE9F1 gives 221.
void paintOwner(Bitmap& picture, uint32_t color) {
  constexpr float kMiddle = (0xF4 + 0x9A + 0xC1) / 3.f;
  for (Pixel& p : picture.pixels) {
    uint32_t value = uint32_t(p.r << 16 | p.g << 8 | p.b);
    if (p.a != 255 || std::find(std::begin(kOwners), std::end(kOwners), value) == std::end(kOwners)) continue;
    float light = (p.r + p.g + p.b) / 3.f;
    auto by = [&](int shift) {
      float own = float(color >> shift & 255);
      return uint8_t(light <= kMiddle ? own * light / kMiddle
                                      : own + (255 - own) * (light - kMiddle) / (255 - kMiddle));
    };
    p = {by(16), by(8), by(0), 255};
  }
}

// The art paints all hair of people in the same shades, and all skin.
constexpr uint32_t kHair[] = {0x4E3430, 0x7A4A3F, 0x9A7458, 0xCFA87A, 0xEBD5BC, 0xFCFCFC};
constexpr uint32_t kSkin[][2] = {{0x5D422F, 0x96684C}, {0x73432B, 0xB07A58}, {0x7B4231, 0xB87C5E},
                                 {0x784838, 0xBE8464}, {0xA9794F, 0xDCAA84}, {0xC5956A, 0xF0C6A2},
                                 {0xF8C090, 0xFCD6B4}, {0xF6D39B, 0xFCE2C4}};

// Hair 0 leaves the hair as painted. Otherwise the shade's rank sets the light, from 0.4 for the
// darkest to 1.5 for the lightest: a colour part of 200 becomes 80 at one end and is capped at 255
// at the other.
void paintPerson(Bitmap& picture, uint32_t hair, bool fair) {
  for (Pixel& p : picture.pixels) {
    uint32_t value = uint32_t(p.r << 16 | p.g << 8 | p.b);
    if (p.a != 255) continue;
    if (auto shade = std::ranges::find(kHair, value); hair && shade != std::end(kHair)) {
      float light = 0.4f + 0.22f * float(shade - std::begin(kHair));
      auto by = [&](int shift) { return uint8_t(std::min(255.f, float(hair >> shift & 255) * light)); };
      p = {by(16), by(8), by(0), 255};
    }
    for (auto& [dark, pale] : kSkin)
      if (fair && value == dark) p = {uint8_t(pale >> 16), uint8_t(pale >> 8), uint8_t(pale), 255};
  }
}

// Dyes everything, or only what is neither skin, hair nor leather.
void dye(Bitmap& picture, uint32_t color, bool onlyDress) {
  for (Pixel& p : picture.pixels) {
    // Skin, hair and leather are told by their warmth: red exceeds blue by more than a tenth of
    // the opacity.
    if (onlyDress && p.r > p.b + p.a / 10) continue;
    float light = 0.3f * p.r + 0.59f * p.g + 0.11f * p.b;
    float share = onlyDress ? 0.85f : 0.55f;
    float pale = onlyDress ? 0.12f : 0.35f;
    auto by = [&](uint8_t own, int shift) {
      // The pale part lets some light through even where the dye has none of a colour. An opaque
      // grey of 100 under a colour part of 0 becomes 64 when everything is dyed, and 25 on a
      // dress.
      float colored = light * (pale + float(color >> shift & 255) / 255 * 1.05f);
      return uint8_t(std::min(float(p.a), own * (1 - share) + colored * share));
    };
    p = {by(p.r, 16), by(p.g, 8), by(p.b, 0), p.a};
  }
}

// Takes the painted shadow away (ours is soft and stays on the ground); gives its middle, or a negative x without one.
struct Point {
  float x = -1, y = -1;
};
// A shadow pixel is partly clear and dark: at opacity 100 its brightest part is at most 35. All
// such pixels are cleared, but up to 12 of them are too few to give a middle.
Point liftShadow(Bitmap& picture) {
  double x = 0, y = 0, count = 0;
  for (int row = 0; row < picture.height; ++row) {
    for (int column = 0; column < picture.width; ++column) {
      Pixel& p = picture.at(column, row);
      if (p.a == 0 || p.a > 200 || std::max({p.r, p.g, p.b}) * 255 > 90 * p.a) continue;
      x += column;
      y += row;
      ++count;
      p = {};
    }
  }
  return count > 12 ? Point{float(x / count), float(y / count)} : Point{};
}

}  // namespace

// The order matters: owner, hair and skin are found by exact shades, so the brightening comes
// after them, and enlarging, which mixes shades, only when this is done. A color of 0 leaves the
// owner's shades alone.
Bitmap readCharacter(const fs::path& file, uint32_t color, uint32_t hair, bool fair) {
  Bitmap picture = readBitmap(file);
  liftShadow(picture);
  paintPerson(picture, hair, fair);
  if (color) paintOwner(picture, color);
  // Characters become a little brighter than the ground, most in the middle tones: what is pale keeps its drawing.
  for (Pixel& p : picture.pixels) {
    // At full opacity 128 becomes 147, while 0 and 255 stay. The result never exceeds the opacity,
    // and a clear pixel is passed by to avoid dividing by 0.
    auto lift = [&p](uint8_t c) { return p.a ? uint8_t(c + 0.3f * c * float(p.a - c) / p.a) : c; };
    p = {lift(p.r), lift(p.g), lift(p.b), p.a};
  }
  return picture;
}

Character::Character(const CharacterLook& look, const fs::path& units, ArmatureFile& out)
    : look_(look), out_(out), scale_(kEnlarged * look.size) {
  fs::path first = units / (look.unit + ".png");
  std::string name = first.stem();
  static const std::regex kNumbered("(.*?)-?(\\d+)?");
  for (auto& entry : fs::directory_iterator(first.parent_path())) {
    std::string file = entry.path().stem();
    if (!file.starts_with(name + "-")) continue;
    std::smatch parts;
    std::string act = file.substr(name.size() + 1);
    std::regex_match(act, parts, kNumbered);
    // A rest of "walk-3" is act "walk" with number 3, and "walk" alone gets number 0. Kept by
    // number, 10 comes after 9, whatever order the folder is listed in.
    acts_[parts[1]][parts[2].matched ? std::stoi(parts[2]) : 0] = entry.path();
  }
  Bitmap picture = readBitmap(first);
  Point shadow = liftShadow(picture);
  Area ink = inkArea(picture);
  if (!ink.width) throw std::runtime_error(look.unit + " is an empty picture");
  // Feet stand a little above the lowest pixel; who flies has its ground below.
  float feet = float(ink.y + ink.height) - 3, ground = shadow.x >= 0 && shadow.y > feet + 4 ? shadow.y : feet;
  // With ink in rows 10 to 59 the feet are at 57. A shadow around row 70 makes that the ground, so
  // at scale 3 the figure hovers 39 pixels and its height, taken from the ground, is 180.
  hover_ = (ground - feet) * scale_;
  width_ = float(ink.width) * scale_;
  height_ = (ground - float(ink.y)) * scale_;
  // Larger pictures of the same character share the middle.
  groundX_ = float(ink.x) + float(ink.width - picture.width) / 2;
  groundY_ = ground - float(picture.height) / 2;
  first_ = first;
  // Comes last, because place() needs the scale and the ground point set above.
  base_ = add(first);
}

Character::Frames Character::find(const std::vector<std::string>& patterns, size_t most) {
  // Turned to the back or to the front, or on other ground.
  static const std::regex kTurned("(^|.*-)(n|ne|s|water|miss|abs|mask|halo|glow|shadow|overlay)(-.*|$)");
  // Patterns stand in order of preference and must match the whole act; the first hit ends the
  // search. Without one the list is empty.
  for (auto& pattern : patterns) {
    for (auto& [act, files] : acts_)
      if (std::regex_match(act, std::regex(pattern)) && !std::regex_match(act, kTurned)) return take(files, most);
  }
  return {};
}

Character::Frames Character::take(const std::map<int, fs::path>& files, size_t most) {
  std::vector<fs::path> list;
  for (auto& [number, file] : files) list.push_back(file);
  Frames frames;
  size_t count = std::min(most, list.size());
  // Spreads the choice evenly and keeps both ends: 4 of 10 files are 0, 3, 6 and 9. A single one
  // is the first, which also avoids dividing by 0.
  for (size_t i = 0; i < count; ++i) frames.push_back(add(list[count == 1 ? 0 : i * (list.size() - 1) / (count - 1)]));
  return frames;
}

Character::Frames Character::steps(const std::string& gait) { return place(puppet(gait).steps(6)); }

Character::Frames Character::fall(const std::string& gait) { return place(puppet(gait).fall(4)); }

// The puppet is made on the first call and kept, so a later call's gait has no effect. The room is
// added evenly on all sides, which leaves the picture's middle where place() expects it.
const Puppet& Character::puppet(const std::string& gait) {
  constexpr int kRoom = 24;  // to stretch and to lie
  if (!puppet_) {
    Bitmap picture = read(first_);
    puppet_.emplace(cut(picture, {-kRoom, -kRoom, picture.width + 2 * kRoom, picture.height + 2 * kRoom}), gait,
                    scale_);
  }
  return *puppet_;
}

// Takes pictures already enlarged, while the ground point is in source pixels from the middle. If
// the source is 60 high with its ground at row 57, groundY_ is 27; at scale 3 the lower edge lies
// at -90 + 81, 9 below the ground.
Character::Frames Character::place(const std::vector<Bitmap>& pictures) {
  Frames frames;
  for (auto& picture : pictures) {
    frames.push_back(out_.addFrame(picture, -float(picture.width) / 2 - groundX_ * scale_,
                                   -float(picture.height) / 2 + groundY_ * scale_));
  }
  return frames;
}

Bitmap Character::read(const fs::path& file) const {
  Bitmap picture = readCharacter(file, look_.color, look_.hair, look_.unit.ends_with("+female"));
  if (look_.tint) dye(picture, look_.tint, false);
  if (look_.dress) dye(picture, look_.dress, true);
  return picture;
}

// A file used by several acts is read and enlarged once and keeps its frame number.
int Character::add(const fs::path& file) {
  if (auto known = added_.find(file); known != added_.end()) return known->second;
  return added_[file] = place({enlarge(read(file), scale_)}).front();
}

}  // namespace zaro::pack
