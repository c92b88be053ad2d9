/*
 * Builds a figure's armature from a character's pictures, a painted shadow and, if the recipe
 * names a kind, drawn wings. FigureMaker prepares pictures, acts and bones once; makeFigure then
 * picks the movements that the figure can do and has each written as tracks. Within a movement the
 * tracks of body, flash, shadow and wings all start from the same pose, which keeps them together.
 */
#include "pack/figures/figure.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {
namespace {

Bitmap softShadow() {
  Bitmap picture(96, 36);
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      float dx = (x + 0.5f) / picture.width * 2 - 1, dy = (y + 0.5f) / picture.height * 2 - 1;
      // 1 in the middle and 0 on the rim of the ellipse. The next lines smooth this and cut it
      // off, for an even core: 0.5 gives a strength of 0.5 and an alpha of 93.
      float inside = std::clamp(1 - std::sqrt(dx * dx + dy * dy), 0.f, 1.f);
      float strength = inside * inside * (3 - 2 * inside);
      picture.at(x, y) = {0, 0, 0, uint8_t(std::min(1.f, strength * 1.25f) * 150)};
    }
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
    float width;  // of a feather, to its length
    int count;
    // Below 1 it also marks petals, which get a single layer and let some light through.
    float arm;  // how far along the arm the feathers spread
  };
  static constexpr Kind kKinds[] = {
      {"feather", "M0,0 C.42,.15 .5,.7 .12,1 C-.2,.96 -.5,.5 0,0Z", "#ffffff", "#706858", 0.42f, 7, 1},
      {"fire", "M0,0 C.7,.2 .55,.6 .3,1 C.22,.8 .05,.72 -.12,.86 C-.05,.6 -.65,.4 0,0Z", "#ffe680", "#8a1c08", 0.5f, 7,
       1},
      {"ice", "M0,0 L.4,.5 L.06,1 L-.36,.42Z", "#ffffff", "#3a64a8", 0.4f, 7, 1},
      {"leaf", "M0,0 C.75,.25 .6,.85 0,1 C-.6,.85 -.75,.25 0,0Z", "#ffffff", "#3a80a0", 0.55f, 4, 0.2f},
  };
  auto found = std::find_if(std::begin(kKinds), std::end(kKinds), [&](auto& known) { return kind == known.name; });
  // "own" is no kind either, so callers must sort it out first.
  if (found == std::end(kKinds)) throw std::runtime_error("no wings of this kind: " + kind);
  std::string svg = format(
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='-140 -100 150 150'><defs><linearGradient id='g' x1='0' y1='0' "
      "x2='0' y2='1'>"
      "<stop offset='0.15' stop-color='%s'/><stop offset='1' stop-color='#%06x'/></linearGradient></defs>",
      found->root, color);
  // Long feathers behind, shorter ones over them, along an arm that rises and bends.
  int count = found->count;
  // Each layer has one feather less than the one before, 7, 6 and 5, so they don't lie exactly
  // over each other. The step of t needs at least two in a layer.
  for (float layer : {1.f, 0.62f, 0.36f}) {
    for (int i = 0; i < count; ++i) {
      // From 1 at the tip to 0 at the shoulder, so inner feathers are painted over outer ones.
      float t = 1 - float(i) / float(count - 1);
      // Up is negative in SVG. With a full arm the highest point is y = -54 at t = 0.71, and the
      // tip comes down again to about -46: this is the bend.
      float x = -6 - 50 * t * found->arm, y = -10 - 44 * std::sin(t * 2.2f) * found->arm;
      // In the first layer the outermost feather is 86 long and turned by 108 degrees, pointing
      // left and slightly up; the innermost is 46 long and nearly hangs.
      float length = (46 + 50 * t * (1.35f - t * 0.55f)) * layer, turn = 4 + 104 * std::pow(t, 1.5f);
      // The scale enlarges the outline along with the feather, so its width is divided by the
      // length.
      svg += format(
          "<path transform='translate(%.1f %.1f) rotate(%.1f) scale(%.1f %.1f)' d='%s' fill='url(#g)' "
          "fill-opacity='%.2f' stroke='%s' "
          "stroke-opacity='0.75' stroke-width='%.4f' stroke-linejoin='round'/>",
          x, y, turn, length * found->width, length, found->feather, found->arm < 1 ? 0.72 : 1.0, found->edge,
          1.6 / length);
    }
    if (found->arm < 1) break;  // petals lie side by side
    --count;
  }
  float scale = bodyHeight / 128;
  Bitmap picture = drawSvg(svg + "</svg>", int(150 * scale), int(150 * scale));
  // The shoulder is the origin of the drawing: 140 from its left edge and 50 above its lower one.
  return out.addFrame(picture, -140 * scale, -50 * scale);
}

// The acts of a character by the words of the movements' list.
std::map<std::string, Character::Frames> findActs(const FigureRecipe& recipe, Character& body) {
  const std::string melee =
      "(se-)?(attack|melee|slash|blade|attack-sword|sword|sword-attack|melee-attack|attack-melee|axe|claws|bite|fist|"
      "pincer|impact|mace|"
      "kick|attack-se|slash-se|blade-se|attack-staff|staff-attack|attack-claws|javelin|hammer|bow-attack)";
  const std::string magic =
      "(se-)?(magic|attack-magic|bow-attack|ranged|ranged-attack|attack-ranged|fire-se|throw|crossbow-attack|lightning|"
      "throwknife|stinger|"
      "jarid|spit|fire|2claws|heal|healing|horn|hammer|pierce-se|throw-se|wind|ftouch-attack|launch)";
  // An act that the recipe names must exist, or the figure fails; without a name the patterns
  // decide.
  auto named = [&](const std::string& name, const std::vector<std::string>& otherwise) {
    if (name.empty()) return body.find(otherwise);
    auto frames = body.find({name});
    if (frames.empty()) throw std::runtime_error(recipe.look.unit + " has no " + name);
    return frames;
  };
  bool winged = !recipe.wings.empty() && recipe.wings != "own";  // wings fall only with a body that turns as a whole
  // Two pictures or fewer don't count as an act of their own and are replaced.
  auto own = [](Character::Frames frames, auto otherwise) { return frames.size() > 2 ? frames : otherwise(); };
  // Attack and skill try the same lists in opposite order, so a character with only one kind of
  // act shows it for both.
  return {{"attack", named(recipe.attack, {melee, magic})},
          {"skill", named(recipe.skill, {magic, melee})},
          {"defend", body.find({"(se-)?defend", ".*defend.*"}, 2)},
          {"fall", own(recipe.falls ? Character::Frames{} : body.find({"(se-)?(die|dying|death|die-fall)"}, 8),
                       [&] { return winged ? Character::Frames{} : body.fall(recipe.gait); })},
          {"stand", body.find({"(se-)?(bob|stand|standing|stand-se|flying|fly)"}, 8)},
          {"run", own(body.find({"(se-)?(run|flying|fly|moving)"}, 8), [&] { return body.steps(recipe.gait); })},
          {"cheer", body.find({"leading|lead|taunt|laugh|idle|stand|healing|teleport"}, 8)}};
}

// Puts a figure's bones on their ways through one movement after the other.
class FigureMaker {
 public:
  FigureMaker(const FigureRecipe& recipe, const std::filesystem::path& units)
      : body_(recipe.look, units, out_),
        acts_(findActs(recipe, body_)),
        shadow_(out_.addFrame(softShadow(), -48, -18)),
        hover_(body_.hover()),
        haunts_(recipe.gait == "haunts") {
    // The height of the body alone, without the air below it.
    figureHeight_ = body_.height() - hover_;
    bool winged = !recipe.wings.empty() && recipe.wings != "own";
    if (winged) wing_ = addWing(out_, recipe.wings, recipe.look.color, figureHeight_);
    // Winged figures whose pictures stand on the ground are raised by 26. lift_ remembers this
    // because pose() must add it, whereas a hover that the art has is in the pictures already.
    if (!recipe.wings.empty() && hover_ == 0) hover_ = lift_ = 26;

    out_.addBone("shadow");
    if (winged) {
      out_.addBone("wingFar");
      out_.addBone("wingNear");
    }
    out_.addBone("body");
    out_.addBone("flash", true);
    for (auto& [name, x, y] : points()) out_.addBone(name);
  }

  // Any condition other than "glides" asks for a fall with more than two pictures. Drawn wings on
  // a body without such pictures leave the fall empty, so those movements drop out.
  bool canDo(const BodyMovement& movement) const {
    return movement.condition.empty() || (movement.condition == "glides" ? hover_ > 0 : acts_.at("fall").size() > 2);
  }

  void add(const BodyMovement& movement) {
    out_.addMovement(movement.name, movement.length, movement.loop);
    // The first act in the movement's list that has frames wins. If none has, the body keeps its
    // standing picture. An act that findActs doesn't know throws.
    const Character::Frames* frames = nullptr;
    for (auto& act : movement.acts)
      if (!frames || frames->empty()) frames = &acts_.at(act);

    auto pose = [&](float time) {
      float t = time / float(movement.length);
      // Movements give reach and leap as shares of these: a body 100 wide reaches 30 pixels, and
      // very small or large ones are held within the limits.
      float reach = std::clamp(body_.width() * 0.3f, 16.f, 46.f);
      float leap = std::min(body_.height() * 0.28f, 44.f);
      Pose now = movement.at(t);
      // One whole wave for each movement, so it is 0 at both ends and the next movement joins
      // without a jump.
      float sway = hover_ > 0 && !movement.stays ? 5 * std::sin(t * 2 * float(M_PI)) : 0;
      return Key{-1, now.reach * reach, now.leap * leap + now.y + sway + lift_, now.sx, now.sy, now.turn};
    };
    auto body = [&](float time) {
      Key key = pose(time);
      // The act fills only the part between from and to: with 0.2 and 0.6, time 12 of 30 is 0.4
      // and gives t = 0.5. Afterwards the standing picture returns, unless the movement stays or
      // loops.
      float t = (time / float(movement.length) - movement.from) / (movement.to - movement.from);
      bool passed = t >= 1 && !movement.stays && !movement.loop;
      key.frame = body_.base();
      if (frames && !frames->empty() && t >= 0 && !passed) {
        size_t count = frames->size(), i = size_t(t * float(count));
        // A loop starts its frames again; a movement that stays holds the last one.
        key.frame = (*frames)[movement.loop ? i % count : std::min(i, count - 1)];
      }
      return key;
    };
    out_.addTrack("body", body);
    if (movement.flash > 0) {
      out_.addTrack("flash", [&](float time) {
        Key key = body(time);
        // Fades out over the first part of the movement: with flash 0.5 and length 20, time 5
        // gives 115. The picture is the body's own, so it covers it exactly.
        key.opacity = 230 * std::max(0.f, 1 - time / float(movement.length) / movement.flash);
        if (key.opacity == 0) key.frame = -1;
        return key;
      });
    }
    out_.addTrack("shadow", [&](float time) {
      Key now = pose(time);
      // The height above the ground. lift_ is in both now.y and hover_, so one is taken off. A
      // hover of 40 in the art gives 0.2, which shrinks the shadow to 0.88 and its opacity to 204.
      float lifted = std::clamp((now.y - lift_ + hover_) / 200, 0.f, 0.6f);
      // 96 is the width of the picture from softShadow.
      float size = std::clamp(body_.width() * 0.95f, 60.f, 420.f) / 96 * (1 - lifted * 0.6f);
      float left = haunts_ && movement.name == "die" ? 1 - time / float(movement.length) : 1;
      return Key{shadow_, now.x, 0, size, std::min(size, 1.6f), 0, 255 * (1 - lifted) * left};
    });
    if (wing_ >= 0) addWings(movement.length, pose);
    // A single key each: the marks stay in place while the body moves.
    for (auto& [name, x, y] : points()) out_.addKey(name, 0, {-1, x, y});
  }

  // Empties the maker, so it must be the last call.
  ArmatureFile take() { return std::move(out_); }

 private:
  struct Mark {
    const char* name;
    float x, y;
  };
  // Where words, lasting effects and missiles have their place.
  std::vector<Mark> points() const {
    float x = body_.width() * 0.42f, y = hover_ + figureHeight_ * 0.58f;
    return {{"head1", 0, hover_ + figureHeight_ + 14},
            {"center1", 0, hover_ + figureHeight_ * 0.52f},
            {"trigger", x, y},
            {"trigger1", x, y},
            {"trigger2", x - 10, y + 25},
            {"trigger3", x + 8, y - 22},
            {"trigger4", x - 25, y + 45},
            {"trigger5", x + 12, y + 12}};
  }

  // They beat about the shoulder, which moves with the body.
  void addWings(int length, const std::function<Key(float)>& pose) {
    // A whole number of beats brings the wings back to where they began: 100 frames make 2, and
    // short movements still get one.
    float beats = std::max(1.f, std::round(float(length) / 45));
    for (float side : {-1.f, 1.f}) {
      out_.addTrack(side < 0 ? "wingNear" : "wingFar", [&](float time) {
        Key now = pose(time);
        float beat = std::sin(time / float(length) * beats * 2 * float(M_PI)), turn = now.turn * float(M_PI / 180);
        // The shoulder is at 0.6 of the body's height, and the sums below turn it with the body
        // about its foot point.
        float up = figureHeight_ * 0.6f * now.sy, out = side * 5;
        // The one picture serves both sides: it spreads to the left, and the negative width for
        // side 1 mirrors it.
        return Key{wing_,
                   now.x + std::sin(turn) * up + out * std::cos(turn),
                   now.y + std::cos(turn) * up - out * std::sin(turn),
                   -side * (0.94f + 0.08f * beat),
                   0.98f - 0.05f * beat,
                   now.turn + side * (2 + 7 * beat)};
      });
    }
  }

  // The order of these members matters: body_ puts its pictures into out_, and acts_ and hover_
  // are then taken from body_.
  ArmatureFile out_;
  Character body_;
  std::map<std::string, Character::Frames> acts_;
  int shadow_, wing_ = -1;
  float hover_, lift_ = 0;  // how high it floats; how much of that the pictures don't show
  float figureHeight_ = 0;
  bool haunts_;  // dissolves when it dies, and its shadow with it
};

}  // namespace

ArmatureFile makeFigure(const FigureRecipe& recipe, const std::vector<BodyMovement>& movements,
                        const std::filesystem::path& units) {
  FigureMaker figure(recipe, units);
  // Neighbouring entries of one name are alternatives, of which the first that the figure can do
  // is used. They must stand next to each other, since only the last name is remembered.
  std::string last;
  for (auto& movement : movements) {
    if (movement.name != last && figure.canDo(movement)) {
      figure.add(movement);
      last = movement.name;
    }
  }
  return figure.take();
}

}  // namespace zaro::pack
