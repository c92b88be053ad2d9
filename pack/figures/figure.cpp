#include "pack/figures/figure.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <regex>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

constexpr float ENLARGED = 3;  // a man of 50 pixels becomes one of 150

// --- the pictures of a character

// Shades that stand for the colour of its owner, light to dark around the first.
constexpr uint32_t OWNERS[] = {0xF49AC1, 0x3F0016, 0x55002A, 0x690039, 0x7B0045, 0x8C0051, 0x9E005D, 0xB10069, 0xC30074, 0xD6007F,
                               0xEC008C, 0xEE3D96, 0xEF5BA1, 0xF172AC, 0xF287B6, 0xF6ADCD, 0xF8C1D9, 0xFAD5E5, 0xFDE9F1};

void paintOwner(Bitmap& picture, uint32_t color) {
  constexpr float MIDDLE = (0xF4 + 0x9A + 0xC1) / 3.f;
  for (Pixel& p : picture.pixels) {
    uint32_t value = uint32_t(p.r << 16 | p.g << 8 | p.b);
    if (p.a != 255 || std::find(std::begin(OWNERS), std::end(OWNERS), value) == std::end(OWNERS)) continue;
    float light = (p.r + p.g + p.b) / 3.f;
    auto by = [&](int shift) {
      float own = float(color >> shift & 255);
      return uint8_t(light <= MIDDLE ? own * light / MIDDLE : own + (255 - own) * (light - MIDDLE) / (255 - MIDDLE));
    };
    p = {by(16), by(8), by(0), 255};
  }
}

// Dyes everything, or only what is neither skin, hair nor leather.
void dye(Bitmap& picture, uint32_t color, bool onlyDress) {
  for (Pixel& p : picture.pixels) {
    if (onlyDress && p.r > p.b + p.a / 10) continue;
    float light = 0.3f * p.r + 0.59f * p.g + 0.11f * p.b;
    auto by = [&](uint8_t own, int shift) {
      float colored = light * (0.35f + float(color >> shift & 255) / 255 * 1.05f);
      return uint8_t(std::min(float(p.a), own * 0.45f + colored * 0.55f));
    };
    p = {by(p.r, 16), by(p.g, 8), by(p.b, 0), p.a};
  }
}

uint32_t colorOf(const std::string& text) {
  return text.empty() ? 0 : uint32_t(std::stoul(text.substr(text[0] == '#'), nullptr, 16));
}

// Takes the painted shadow away (ours is soft and stays on the ground); gives its middle, or a negative x without one.
struct Point {
  float x = -1, y = -1;
};
Point liftShadow(Bitmap& picture) {
  double x = 0, y = 0, count = 0;
  for (int row = 0; row < picture.height; ++row)
    for (int column = 0; column < picture.width; ++column) {
      Pixel& p = picture.at(column, row);
      if (p.a == 0 || p.a > 200 || std::max({p.r, p.g, p.b}) * 255 > 90 * p.a) continue;
      x += column, y += row, ++count;
      p = {};
    }
  return count > 12 ? Point{float(x / count), float(y / count)} : Point{};
}

using Frames = std::vector<int>;  // numbers in the armature

class Character {
 public:
  Character(const FigureRecipe& recipe, const fs::path& units, ArmatureFile& out)
      : out_(out), folder_((units / recipe.unit).parent_path()), name_(fs::path(recipe.unit).filename()),
        color_(colorOf(recipe.color)), tint_(colorOf(recipe.tint)), dress_(colorOf(recipe.dress)), scale_(ENLARGED * recipe.size) {
    for (auto& entry : fs::directory_iterator(folder_)) {
      std::string file = entry.path().stem();
      if (!file.starts_with(name_ + "-")) continue;
      std::smatch parts;
      static const std::regex NUMBERED("(.*?)-?(\\d+)?");
      std::string rest = file.substr(name_.size() + 1);
      std::regex_match(rest, parts, NUMBERED);
      acts_[parts[1]][parts[2].matched ? std::stoi(parts[2]) : 0] = entry.path();
    }
    Bitmap first = readBitmap(folder_ / (name_ + ".png"));
    Point shadow = liftShadow(first);
    Area ink = inkArea(first);
    if (!ink.width) throw std::runtime_error(recipe.unit + " is an empty picture");
    // Feet stand a little above the lowest pixel; who flies has its ground below.
    ground_ = {ink.x + ink.width / 2.f, ink.y + ink.height - 3.f};
    if (shadow.x >= 0 && shadow.y > ground_.y + 4) hover_ = (shadow.y - ground_.y) * scale_, ground_.y = shadow.y;
    ground_.x -= first.width / 2.f, ground_.y -= first.height / 2.f;  // larger pictures of the same character share the middle
    width_ = float(ink.width) * scale_;
    height_ = (ground_.y + first.height / 2.f - ink.y) * scale_;
    base_ = add(folder_ / (name_ + ".png"));
  }

  int base() const { return base_; }
  float width() const { return width_; }
  float height() const { return height_; }
  float hover() const { return hover_; }

  // The frames of the first act whose name fits, at most `most`, evenly taken.
  Frames find(const std::vector<const char*>& patterns, size_t most = 9) {
    // Turned to the back or to the front, or on other ground.
    static const std::regex TURNED("(^|.*-)(n|ne|s|water|miss|abs|mask|halo|glow|shadow|overlay)(-.*|$)");
    for (const char* pattern : patterns)
      for (auto& [act, files] : acts_)
        if (std::regex_match(act, std::regex(pattern)) && !std::regex_match(act, TURNED)) return take(files, most);
    return {};
  }

 private:
  Frames take(const std::map<int, fs::path>& files, size_t most) {
    std::vector<fs::path> list;
    for (auto& [number, file] : files) list.push_back(file);
    Frames frames;
    size_t count = std::min(most, list.size());
    for (size_t i = 0; i < count; ++i) frames.push_back(add(list[count == 1 ? 0 : i * (list.size() - 1) / (count - 1)]));
    return frames;
  }
  int add(const fs::path& file) {
    if (auto known = added_.find(file); known != added_.end()) return known->second;
    Bitmap picture = readCharacter(file, color_);
    if (tint_) dye(picture, tint_, false);
    if (dress_) dye(picture, dress_, true);
    Bitmap large = enlarge(picture, scale_);
    return added_[file] = out_.addFrame(large, -(picture.width / 2.f + ground_.x) * scale_, -(picture.height / 2.f - ground_.y) * scale_);
  }

  ArmatureFile& out_;
  fs::path folder_;
  std::string name_;
  uint32_t color_, tint_, dress_;
  float scale_;
  std::map<std::string, std::map<int, fs::path>> acts_;  // "melee" -> 1, 2, 3, ...
  std::map<fs::path, int> added_;
  Point ground_;
  int base_ = 0;
  float width_ = 0, height_ = 0, hover_ = 0;
};

Bitmap softShadow() {
  Bitmap picture(96, 36);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      float dx = (x + 0.5f) / picture.width * 2 - 1, dy = (y + 0.5f) / picture.height * 2 - 1;
      float inside = std::clamp(1 - std::sqrt(dx * dx + dy * dy), 0.f, 1.f);
      float strength = inside * inside * (3 - 2 * inside);
      picture.at(x, y) = {0, 0, 0, uint8_t(std::min(1.f, strength * 1.25f) * 150)};
    }
  return picture;
}

// Half a pair of wings, spread to the left of its shoulder.
int addWing(ArmatureFile& out, const std::string& kind, uint32_t color, float bodyHeight) {
  struct Kind {
    const char* name;
    const char* feather;  // hangs from (0, 0) to (0, 1)
    const char* root;     // its colour at the root; at the tip it has the angel's
    const char* edge;
    float width;          // of a feather, to its length
    int count;
    float arm;            // how far along the arm the feathers spread
  };
  static constexpr Kind KINDS[] = {
      {"feather", "M0,0 C.42,.15 .5,.7 .12,1 C-.2,.96 -.5,.5 0,0Z", "#ffffff", "#706858", 0.42f, 7, 1},
      {"fire", "M0,0 C.7,.2 .55,.6 .3,1 C.22,.8 .05,.72 -.12,.86 C-.05,.6 -.65,.4 0,0Z", "#ffe680", "#8a1c08", 0.5f, 7, 1},
      {"ice", "M0,0 L.4,.5 L.06,1 L-.36,.42Z", "#ffffff", "#3a64a8", 0.4f, 7, 1},
      {"leaf", "M0,0 C.75,.25 .6,.85 0,1 C-.6,.85 -.75,.25 0,0Z", "#ffffff", "#3a80a0", 0.55f, 4, 0.2f},
  };
  auto found = std::find_if(std::begin(KINDS), std::end(KINDS), [&](auto& known) { return kind == known.name; });
  if (found == std::end(KINDS)) throw std::runtime_error("no wings of this kind: " + kind);
  std::string svg = format(
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='-140 -100 150 150'><defs><linearGradient id='g' x1='0' y1='0' x2='0' y2='1'>"
      "<stop offset='0.15' stop-color='%s'/><stop offset='1' stop-color='#%06x'/></linearGradient></defs>", found->root, color);
  // Long feathers behind, shorter ones over them, along an arm that rises and bends.
  int count = found->count;
  for (float layer : {1.f, 0.62f, 0.36f}) {
    for (int i = 0; i < count; ++i) {
      float t = 1 - float(i) / float(count - 1);
      float x = -6 - 50 * t * found->arm, y = -10 - 44 * std::sin(t * 2.2f) * found->arm;
      float length = (46 + 50 * t * (1.35f - t * 0.55f)) * layer, turn = 4 + 104 * std::pow(t, 1.5f);
      svg += format("<path transform='translate(%.1f %.1f) rotate(%.1f) scale(%.1f %.1f)' d='%s' fill='url(#g)' fill-opacity='%.2f' stroke='%s' "
                    "stroke-opacity='0.75' stroke-width='%.4f' stroke-linejoin='round'/>",
                    x, y, turn, length * found->width, length, found->feather, found->arm < 1 ? 0.72 : 1.0, found->edge, 1.6 / length);
    }
    if (found->arm < 1) break;  // petals lie side by side
    --count;
  }
  float scale = bodyHeight / 128;
  Bitmap picture = drawSvg(svg + "</svg>", int(150 * scale), int(150 * scale));
  return out.addFrame(picture, -140 * scale, -50 * scale);
}

// --- movements

// How the whole body stands at a moment: what brings few pictures to life.
struct Pose {
  float time;  // 0 to 1
  float x = 0, y = 0, sx = 1, sy = 1, turn = 0;
};

// Runs softly from pose to pose.
Pose poseAt(const std::vector<Pose>& poses, float time) {
  auto next = std::find_if(poses.begin(), poses.end(), [&](auto& pose) { return pose.time > time; });
  if (next == poses.end()) return poses.back();
  if (next == poses.begin()) return poses.front();
  const Pose &from = *(next - 1), &to = *next;
  float t = (time - from.time) / (to.time - from.time);
  t = t * t * (3 - 2 * t);
  auto mix = [t](float a, float b) { return a + (b - a) * t; };
  return {time, mix(from.x, to.x), mix(from.y, to.y), mix(from.sx, to.sx), mix(from.sy, to.sy), mix(from.turn, to.turn)};
}

struct Act {
  const char* name;
  int length;  // in thirtieths of a second
  bool loop;
  std::vector<Pose> poses;
  Frames frames;              // shown one after the other between `from` and `to`
  float from = 0, to = 1;
  bool stay = false;          // the last frame stays
  float flash = 0;            // lights up, and fades until this time
};

}  // namespace

Bitmap readCharacter(const fs::path& file, uint32_t color) {
  Bitmap picture = readBitmap(file);
  liftShadow(picture);
  if (color) paintOwner(picture, color);
  // A little brighter than the ground they stand on.
  for (Pixel& p : picture.pixels) {
    auto lift = [&p](uint8_t c) { return uint8_t(std::min(float(p.a), c * 1.12f + float(p.a) * 0.02f)); };
    p = {lift(p.r), lift(p.g), lift(p.b), p.a};
  }
  return picture;
}

ArmatureFile makeFigure(const FigureRecipe& recipe, const fs::path& units) {
  ArmatureFile out;
  Character body(recipe, units, out);
  int shadow = out.addFrame(softShadow(), -48, -18);
  float width = body.width(), height = body.height(), hover = body.hover(), lift = 0;
  float shadowSize = std::clamp(width * 0.95f, 60.f, 420.f) / 96;

  bool winged = !recipe.wings.empty() && recipe.wings != "own";
  int wing = winged ? addWing(out, recipe.wings, colorOf(recipe.color), height - hover) : -1;
  if (!recipe.wings.empty() && hover == 0) hover = 26, lift = hover;

  out.addBone("shadow");
  if (winged) out.addBone("wingFar"), out.addBone("wingNear");
  out.addBone("body");
  out.addBone("flash", true);
  for (const char* bone : {"head1", "center1", "trigger", "trigger1", "trigger2", "trigger3", "trigger4", "trigger5"}) out.addBone(bone);

  const char* melee = "(se-)?(attack|melee|slash|blade|attack-sword|sword|sword-attack|melee-attack|attack-melee|axe|claws|bite|fist|pincer|impact|mace|"
                      "kick|attack-se|slash-se|blade-se|attack-staff|staff-attack|attack-claws|javelin|hammer|bow-attack)";
  const char* magic = "(se-)?(magic|attack-magic|bow-attack|ranged|ranged-attack|attack-ranged|fire-se|throw|crossbow-attack|lightning|throwknife|stinger|"
                      "jarid|spit|fire|2claws|heal|healing|horn|hammer|pierce-se|throw-se|wind|ftouch-attack|launch)";
  Frames attack = recipe.attack.empty() ? body.find({melee, magic}) : body.find({recipe.attack.c_str()});
  Frames skill = recipe.skill.empty() ? body.find({magic, melee}) : body.find({recipe.skill.c_str()});
  if (attack.empty() && !recipe.attack.empty()) throw std::runtime_error(recipe.unit + " has no " + recipe.attack);
  if (skill.empty() && !recipe.skill.empty()) throw std::runtime_error(recipe.unit + " has no " + recipe.skill);
  Frames defend = body.find({"(se-)?defend", ".*defend.*"}, 2);
  Frames fall = recipe.falls ? Frames{} : body.find({"(se-)?(die|dying|death|die-fall)"}, 8);
  Frames stand = body.find({"(se-)?(bob|stand|standing|stand-se|flying|fly)"}, 8);
  Frames run = body.find({"(se-)?(run|flying|fly|moving)"}, 8);
  Frames cheer = body.find({"leading|lead|taunt|laugh|idle|stand|healing|teleport"}, 8);
  bool flies = hover > 0 || (run.size() > 3 && run == stand);
  bool lies = fall.size() > 2;

  float reach = std::clamp(width * 0.3f, 16.f, 46.f), leap = std::min(height * 0.28f, 44.f);
  std::vector<Act> acts{
      {"idle", 60, true, {{0}, {.5f, 0, 0, .992f, 1.022f}, {1}}, stand},
      {"fidle", 40, true, {{0, 0, 0, 1, .99f, 1}, {.5f, 1.5f, 0, .988f, 1.026f, 0}, {1, 0, 0, 1, .99f, 1}}, stand},
      {"weak", 60, true, {{0, 0, 0, 1.01f, .96f, -5}, {.5f, 0, 0, 1.01f, .95f, 6}, {1, 0, 0, 1.01f, .96f, -5}}, {}},
      {"move", 18, true,
       flies || run.size() > 3 ? std::vector<Pose>{{0, 0, 0, 1, 1, 4}, {.5f, 0, 4, 1, 1, 6}, {1, 0, 0, 1, 1, 4}}
                               : std::vector<Pose>{{0, 0, 0, 1.04f, .95f, 2}, {.25f, 0, 12, .98f, 1.03f, 7}, {.5f, 0, 0, 1.04f, .95f, 5},
                                                   {.75f, 0, 12, .98f, 1.03f, 0}, {1, 0, 0, 1.04f, .95f, 2}},
       run},
      {"attack", 24, false,
       {{0}, {.25f, -reach * .5f, 0, .97f, 1.02f, -7}, {.45f, reach, 0, 1.05f, .98f, 8}, {.65f, reach * .8f, 0, 1.01f, 1, 4}, {1}}, attack, .12f, .85f},
      {"skill0", 36, false,
       {{0}, {.2f, -reach * .3f, 0, 1.07f, .88f, -4}, {.42f, reach * .4f, leap, .95f, 1.06f, -10}, {.56f, reach, 0, 1.1f, .92f, 12}, {.72f, reach, 0, 1, 1, 5}, {1}},
       skill, .2f, .85f, false, .3f},
      {"skill1", 42, false,
       {{0}, {.25f, 0, 0, 1.05f, .92f}, {.45f, 0, leap * .5f, .97f, 1.04f, -6}, {.7f, reach * .3f, leap * .5f, .97f, 1.04f, 6}, {.85f, 0, 0, 1.05f, .94f}, {1}},
       skill, .3f, .85f, false, .45f},
      {"skill2", 36, false,
       {{0}, {.2f, -reach * .6f, 0, .96f, 1.03f, -9}, {.36f, reach, 0, 1.06f, .97f, 9}, {.5f, -reach * .2f, 0, .97f, 1.02f, -8}, {.66f, reach * 1.2f, 0, 1.07f, .96f, 11}, {1}},
       attack, .15f, .85f, false, .25f},
      {"skill3", 40, false,
       {{0}, {.25f, 0, 0, 1.08f, .86f}, {.45f, 0, leap * 1.3f, .94f, 1.08f}, {.6f, reach * .5f, 0, 1.12f, .9f, 8}, {.75f, reach * .5f, 0, 1, 1, 3}, {1}},
       attack, .3f, .9f, false, .4f},
      {"hit", 13, false, {{0, 0, 0, 1, 1}, {.2f, -reach * .5f, 0, 1.04f, .94f, -10}, {.55f, -reach * .3f, 0, .99f, 1.01f, -5}, {1}}, defend, 0, .75f, false, .4f},
      {"die", 33, false,
       lies ? std::vector<Pose>{{0}, {.15f, -reach * .4f, 0, 1, 1, -6}, {.5f, -reach * .4f}, {1, -reach * .4f}}
            : std::vector<Pose>{{0}, {.18f, -reach * .5f, leap * .3f, .98f, 1.02f, -18}, {.5f, -reach, 4, 1, 1, -84}, {.62f, -reach, 10, 1, 1, -80}, {.75f, -reach, 4, 1, 1, -86}, {1, -reach, 4, 1, 1, -86}},
       lies ? fall : defend, lies ? .08f : 0.f, lies ? .8f : 1.f, true, .2f},
      {"win", 44, false,
       {{0}, {.12f, 0, 0, 1.06f, .9f}, {.28f, 0, leap * .8f, .96f, 1.05f, 3}, {.42f, 0, 0, 1.06f, .93f}, {.52f, 0, 0, 1.05f, .92f}, {.68f, 0, leap * .8f, .96f, 1.05f, -3}, {.82f, 0, 0, 1.05f, .94f}, {1}},
       cheer.empty() ? attack : cheer, .1f, .92f},
      {"style", 54, false, {{0}, {.15f, 0, 0, 1.03f, .96f}, {.3f, 0, leap * .3f, .98f, 1.03f, 2}, {.42f, 0, 0, 1.02f, .97f}, {1}}, cheer.empty() ? skill : cheer, .15f, .95f},
      {"defeat", 40, false, {{0}, {.4f, 0, 0, 1.03f, .9f, 7}, {1, 0, 0, 1.03f, .9f, 7}}, defend, .2f, 1, true},
  };

  for (const Act& act : acts) {
    out.addMovement(act.name, act.length, act.loop);
    auto pose = [&](float time) {
      Pose now = poseAt(act.poses, time / act.length);
      if (flies && act.stay == false) now.y += 5 * std::sin(time / act.length * float(M_PI) * 2);
      now.y += lift;
      return now;
    };
    auto frame = [&](float time) {
      float t = (time / act.length - act.from) / (act.to - act.from);
      if (act.frames.empty() || t < 0 || (t >= 1 && !act.stay && !act.loop)) return body.base();
      size_t count = act.frames.size();
      return act.frames[act.loop ? size_t(t * count) % count : std::min(size_t(t * count), count - 1)];
    };
    out.addTrack("body", [&](float time) {
      Pose now = pose(time);
      return Key{frame(time), now.x, now.y, now.sx, now.sy, now.turn};
    });
    for (float side : {-1.f, 1.f})
      if (winged)
        out.addTrack(side < 0 ? "wingNear" : "wingFar", [&](float time) {
          // Beats about the shoulder, which moves with the body.
          Pose now = pose(time);
          float beat = std::sin(time / act.length * float(M_PI) * 2 * float(std::max(1, int(std::lround(act.length / 45.f)))));
          float turn = now.turn * float(M_PI / 180), up = (height - hover + lift) * 0.6f * now.sy, out = side * 5;
          return Key{wing, now.x + std::sin(turn) * up + out * std::cos(turn), now.y + std::cos(turn) * up - out * std::sin(turn),
                     -side * (0.94f + 0.08f * beat), 0.98f - 0.05f * beat, now.turn + side * (2 + 7 * beat)};
        });
    if (act.flash > 0)
      out.addTrack("flash", [&](float time) {
        Pose now = pose(time);
        float light = std::max(0.f, 1 - time / act.length / act.flash);
        return Key{light > 0 ? frame(time) : -1, now.x, now.y, now.sx, now.sy, now.turn, 230 * light};
      });
    out.addTrack("shadow", [&](float time) {
      Pose now = pose(time);
      float lifted = std::clamp((now.y - lift + hover) / 200, 0.f, 0.6f), size = shadowSize * (1 - lifted * 0.6f);
      return Key{shadow, now.x, 0, size, std::min(size, 1.6f), 0, 255 * (1 - lifted)};
    });
    out.addKey("head1", 0, {-1, 0, height + 14});
    out.addKey("center1", 0, {-1, 0, hover + (height - hover) * 0.52f});
    // Where missiles and spells leave from; the further points spread around the first.
    float triggerX = width * 0.42f, triggerY = hover + (height - hover) * 0.58f;
    constexpr std::array<std::array<float, 2>, 6> SPREAD{{{0, 0}, {0, 0}, {-10, 25}, {8, -22}, {-25, 45}, {12, 12}}};
    const char* names[] = {"trigger", "trigger1", "trigger2", "trigger3", "trigger4", "trigger5"};
    for (size_t i = 0; i < SPREAD.size(); ++i) out.addKey(names[i], 0, {-1, triggerX + SPREAD[i][0], triggerY + SPREAD[i][1]});
  }
  return out;
}

}  // namespace zaro::pack
