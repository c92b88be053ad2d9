/*
 * Turns a layer, a kind with its words and named numbers, into SVG elements inside a given box.
 * Control enters at drawShape, which looks the kind up in a table, bundles canvas, layer, symbols
 * and box into a Pen and calls one drawing function with it. Most of these build their shape from
 * nested pieces painted back to front, so the order of calls within a function is the order of
 * depth. The functions keep nothing between calls; what they share is the SVG they add to and the
 * symbols, which must have been loaded before a layer asks for one. Some of them make an inner
 * layer and a second Pen to let another shape draw a part.
 */
#include "pack/shapes.h"

#include <cmath>
#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "base/text.h"
#include "pack/output.h"

namespace zaro::pack {

// Loads every icon of a JSON set under folder + name; a name that comes again replaces the earlier
// body. The side is the width of the set's drawings.
void Symbols::add(const std::string& jsonFile, const std::string& folder, double side) {
  auto json = nlohmann::json::parse(readFile(jsonFile));
  for (auto& [name, icon] : json["icons"].items()) {
    auto body = icon["body"].get<std::string>();
    // All bodies are brought to a field of 512, so that drawing needs no knowledge of the set. A
    // set 32 wide is wrapped in a scale of 16, which also enlarges any stroke laid on it later;
    // symbol allows for that.
    bodies_[folder + name] = side == 512 ? body : format("<g transform='scale(%g)'>", 512 / side) + body + "</g>";
  }
}

// An unknown name throws, so a mistyped symbol stops the work instead of leaving a blank.
const std::string& Symbols::get(const std::string& name) const {
  auto it = bodies_.find(name);
  if (it == bodies_.end()) throw std::runtime_error("no symbol " + name);
  return it->second;
}

namespace {

// The frame takes edge and light for its metal, the ground runs from light in its middle to dark
// at its rim.
struct Quality {
  const char *edge, *light, *dark;
};
constexpr Quality kQualityColors[] = {{"#e8edf2", "#8d98a5", "#3c4653"}, {"#8cf06a", "#2f9a2b", "#12421a"},
                                      {"#6cc8ff", "#1673c4", "#0b2f57"}, {"#d9a2ff", "#8a3fd0", "#38135e"},
                                      {"#ffc46a", "#e8720c", "#5a2405"}, {"#ff9a8a", "#d3261c", "#560c0a"}};

// Qualities count from 1 but the table from 0, hence the check before the index: "6" gives the
// last row, "0" and "7" throw.
const Quality& quality(const std::string& word) {
  auto number = toInt(word);
  if (number < 1 || number > 6) throw std::runtime_error("a quality is 1 to 6, not " + word);
  return kQualityColors[number - 1];
}

// The ampersand must go first. The other way round, the "&lt;" made from "<" would have its own
// ampersand replaced and would show as "&lt;" in the picture.
std::string escape(std::string text) {
  text = replaceAll(std::move(text), "&", "&amp;");
  return replaceAll(std::move(text), "<", "&lt;");
}

// What a drawing function needs for one shape, with the box in pixels. It refers to the layer and
// does not own it, so a layer made for an inner shape must live until that shape is drawn.
struct Pen {
  Svg& svg;
  const Layer& layer;
  const Symbols& symbols;
  double x, y, w, h;

  double number(const char* name, double otherwise) const { return layer.number(name, otherwise); }
  std::string word(size_t index, const char* otherwise) const { return layer.word(index, otherwise); }
  double cx() const { return x + w / 2; }
  double cy() const { return y + h / 2; }
  double side() const { return std::min(w, h); }
};

// --- grounds and frames

// panel TONE r= plain=1: a window in its gold frame. The corners, 44 wide, may stand while the rest stretches.
void panel(Pen& p) {
  const Tone& t = tone(p.word(0, "navy"));
  // The body keeps 5 pixels free at the sides, 3 above and 8 below, where the shadow falls. A box
  // of 200 by 100 gives a body of 190 by 89.
  double r = p.number("r", 18), x = p.x + 5, y = p.y + 3, w = p.w - 10, h = p.h - 11;
  std::string ground = p.svg.vertical({{0, t.middle}, {1, t.dark}});
  // The shadow filter is on the gold plate alone. The layers after it lie inside the plate, each
  // with a smaller radius so that the bends stay about parallel.
  p.svg.add("<g filter='%s'>", p.svg.shadow(3, 3, 0.6).c_str());
  p.svg.rect(x, y, w, h, r, p.svg.gold());
  p.svg.add("</g>");
  p.svg.rect(x + 4, y + 4, w - 8, h - 8, r - 3, "#2c1a0a");
  p.svg.rect(x + 6, y + 6, w - 12, h - 12, r - 4, ground);
  // A sheen over the top third, but no more than 60 pixels, so that it stays a highlight on a tall
  // window.
  p.svg.rect(x + 6, y + 6, w - 12, std::min(60.0, h / 3), r - 4, p.svg.vertical({{0, "#fff 0.13"}, {1, "#fff 0"}}));
  if (p.number("plain", 0) > 0) return;
  // An inner line that turns inward at the corners, a gold bead in each.
  double a = x + 12, b = y + 12, c = x + w - 12, d = y + h - 12, k = 12;
  // The path runs clockwise while its arcs turn the other way, which bends each corner inward
  // around the point where two sides would have met.
  p.svg.add(
      "<path d='M%g %gH%gA%g %g 0 0 0 %g %gV%gA%g %g 0 0 0 %g %gH%gA%g %g 0 0 0 %g %gV%gA%g %g 0 0 0 %g %gZ' "
      "fill='none' stroke='#e3b25a' stroke-opacity='.5' stroke-width='1.5'/>",
      a + k, b, c - k, k, k, c, b + k, d - k, k, k, c - k, d, a + k, k, k, a, d - k, b + k, k, k, a + k, b);
  // The beads sit on those four points, the centres of the arcs.
  for (double bx : {a, c})
    for (double by : {b, d}) p.svg.circle(bx, by, 2.8, "#f3cf86", "stroke='#3a2410' stroke-width='1'");
}

// inset r= strength=: a darker place inside a panel.
void inset(Pen& p) {
  double r = p.number("r", 10), strength = p.number("strength", 0.85);
  // Drawn first and set lower than the dark body: its bottom edge lies 0.75 above that of the box,
  // the body's lies 2 above it. So the body covers all but a thin line of light at the bottom.
  p.svg.rect(p.x + 1, p.y + 2, p.w - 2, p.h - 2.75, r, "none",  // the light that its lower rim catches
             format("stroke='%s' stroke-width='1.5'",
                    p.svg.vertical({{0, "#8fb0e8 0"}, {0.7, "#8fb0e8 0"}, {1, "#8fb0e8 0.3"}}).c_str()));
  // The strength acts on the filling alone; the dark edge keeps its own opacity.
  p.svg.rect(p.x + 1, p.y + 1, p.w - 2, p.h - 3, r, p.svg.vertical({{0, "#0a1120"}, {1, "#182644"}}),
             format("fill-opacity='%g' stroke='#000' stroke-opacity='.55' stroke-width='2'", strength));
}

// card TONE r=: a row or cell to lie on a panel, with a thin rim.
void card(Pen& p) {
  const Tone& t = tone(p.word(0, "navy"));
  double r = p.number("r", 12), x = p.x + 3, y = p.y + 2, w = p.w - 6, h = p.h - 7;
  p.svg.add("<g filter='%s'>", p.svg.shadow(2, 2, 0.5).c_str());
  p.svg.rect(x, y, w, h, r, p.svg.vertical({{0, t.light}, {0.5, t.middle}, {1, t.dark}}));
  p.svg.add("</g>");
  // Two pixels smaller than the lighter plate beneath, which is what leaves the thin rim.
  p.svg.rect(x + 2, y + 2, w - 4, h - 4, r - 2, p.svg.vertical({{0, t.middle}, {1, t.dark}}));
  p.svg.rect(x + 2, y + 2, w - 4, (h - 4) * 0.45, r - 2, p.svg.vertical({{0, "#fff 0.16"}, {1, "#fff 0.03"}}));
  // Any other value of rim leaves the card as it is.
  if (p.layer.text("rim") == "gold") {
    p.svg.rect(x + 1, y + 1, w - 2, h - 2, r - 1, "none",
               format("stroke='%s' stroke-width='2.5'", p.svg.gold().c_str()));
  }
}

// rect COLOR OPACITY r= stroke= width=
void rect(Pen& p) {
  // The opacity is passed on as the text it was written in.
  std::string more = format("fill-opacity='%s'", p.word(1, "1").c_str());
  if (auto stroke = p.layer.text("stroke"); !stroke.empty())
    more += format(" stroke='%s' stroke-width='%g'", color(stroke).c_str(), p.number("width", 2));
  // The word none is kept from color, so that a rect can be an outline only. Without any word the
  // filling is black.
  p.svg.rect(p.x, p.y, p.w, p.h, p.number("r", 0), p.word(0, "#000") == "none" ? "none" : color(p.word(0, "#000")),
             more);
}

// fade DIRECTION COLOR FROM TO: clear to covered, or back; "round" from the middle outwards.
void fade(Pen& p) {
  std::string direction = p.word(0, "down"), c = color(p.word(1, "#000"));
  // With no numbers given, the colour goes from clear to fully covered.
  Svg::Stops stops{{0, c + " " + p.word(2, "0")}, {1, c + " " + p.word(3, "1")}};
  // Just the colours change places, since the offsets must keep rising. With up, the start of the
  // fade is then at the bottom.
  if (direction == "up" || direction == "left") std::swap(stops[0].second, stops[1].second);
  // A direction not named here fades downward. The radius of 0.72 is slightly more than the 0.707
  // from the middle of a unit square to its corner, so the round fade reaches the end just at the
  // corners.
  std::string fill = direction == "round"                          ? p.svg.radial(stops, 0.5, 0.5, 0.72)
                     : direction == "left" || direction == "right" ? p.svg.horizontal(stops)
                                                                   : p.svg.vertical(stops);
  p.svg.rect(p.x, p.y, p.w, p.h, p.number("r", 0), fill);
}

// slot QUALITY r=: frame and ground of an item; frame QUALITY: only the frame; ground QUALITY: only the ground.
void ground(Pen& p) {
  auto& q = quality(p.word(0, "1"));
  // The light sits above the middle, at 0.35 of the height. The bend follows the shorter side, so
  // that slots of any size look alike.
  p.svg.rect(p.x + 1, p.y + 1, p.w - 2, p.h - 2, p.number("r", p.side() * 0.13),
             p.svg.radial({{0, q.light}, {1, q.dark}}, 0.5, 0.35, 0.8));
}

// backdrop COLOR r=: a deep ground in any colour, for heads and symbols.
void backdrop(Pen& p) {
  std::string c = color(p.word(0, "#7080a0"));
  // Same inset, bend and light as in ground, so a frame fits over either of them.
  p.svg.rect(p.x + 1, p.y + 1, p.w - 2, p.h - 2, p.number("r", p.side() * 0.13),
             p.svg.radial({{0, blend(c, "#202838", 0.3)}, {1, blend(c, "#080c16", 0.82)}}, 0.5, 0.35, 0.8));
}

void frame(Pen& p) {
  auto& q = quality(p.word(0, "1"));
  // A side of 100 gives an edge of 5 and a radius of 15; below 60 the edge stays at 3, so that
  // small icons still show their quality.
  double edge = p.number("width", std::max(3.0, p.side() * 0.05)), r = p.number("r", p.side() * 0.15);
  // A stroke lies half on each side of its path, so the inset names the middle of the line. The
  // radius shrinks with the inset but not below 1.
  auto line = [&](double inset, double width, const std::string& stroke, double opacity) {
    p.svg.rect(p.x + inset, p.y + inset, p.w - 2 * inset, p.h - 2 * inset, std::max(1.0, r - inset), "none",
               format("stroke='%s' stroke-width='%g' stroke-opacity='%g'", stroke.c_str(), width, opacity));
  };
  line(edge + 1, 3, "#000", 0.35);
  // With an edge of 5 this line is centred at 3 and covers 0.5 to 5.5. The dark line after it
  // closes the outer rim, the pale one the inner, and the soft black drawn before it shades the
  // item just inside.
  line(edge / 2 + 0.5, edge, p.svg.vertical({{0, "#ffffff"}, {0.08, q.edge}, {0.6, q.edge}, {1, q.light}}), 1);
  line(0.5, 1, "#1a0f06", 0.8);
  line(edge + 0.5, 1, "#fff", 0.35);
}

// The frame must come second, because it hides the rim of the ground. Both read the same words and
// the same r.
void slot(Pen& p) {
  ground(p);
  frame(p);
}

// bubble TONE arrow=1-4: speech; the arrow points down left, down right, up left, up right (0: none).
void bubble(Pen& p) {
  const Tone& t = tone(p.word(0, "paper"));
  int arrow = int(p.number("arrow", 1));
  // A tail takes 14 pixels from the body's height. With an arrow upwards the body starts 16 below
  // the top of the box to make room; otherwise it starts at 3.
  double tail = arrow ? 14 : 0, r = p.number("r", 16), top = arrow >= 3 ? p.y + tail + 2 : p.y + 3;
  double x = p.x + 3, w = p.w - 6, h = p.h - 8 - tail, bottom = top + h;
  // Odd arrows stand near the left end, even ones near the right. The foot is 20 wide, and the
  // lean puts the point over its outer side, at 2 or at 18.
  double tx = arrow % 2 ? x + r + 8 : x + w - r - 28, lean = arrow % 2 ? 2 : 18;
  // The foot reaches one pixel into the body, so that no gap shows between them.
  std::string tip = arrow == 0 ? ""
                    : arrow >= 3
                        ? format("M%g %gL%g %gL%g %gZ", tx, top + 1, tx + lean, top - tail, tx + 20, top + 1)
                        : format("M%g %gL%g %gL%g %gZ", tx, bottom - 1, tx + lean, bottom + tail, tx + 20, bottom - 1);
  std::string body =
      format("M%g %gH%gA%g %g 0 0 1 %g %gV%gA%g %g 0 0 1 %g %gH%gA%g %g 0 0 1 %g %gV%gA%g %g 0 0 1 %g %gZ", x + r, top,
             x + w - r, r, r, x + w, top + r, bottom - r, r, r, x + w - r, bottom, x + r, r, r, x, bottom - r, top + r,
             r, r, x + r, top);
  // Tail and body are first drawn together with a thick dark stroke, then once more without any.
  // The second pass covers the inner halves of the strokes, also where the tail joins, and leaves
  // one outline around both.
  p.svg.add("<g filter='%s'><path d='%s%s' fill='%s' stroke='%s' stroke-width='4' stroke-linejoin='round'/></g>",
            p.svg.shadow(2, 2, 0.45).c_str(), tip.c_str(), body.c_str(), t.dark, t.dark);
  p.svg.add("<path d='%s%s' fill='%s'/>", tip.c_str(), body.c_str(),
            p.svg.vertical({{0, t.light}, {1, t.middle}}).c_str());
}

// --- buttons

void gloss(Pen& p, double x, double y, double w, double h, double r) {
  // Takes its own rectangle instead of the Pen's box, because the shine covers just part of a
  // button.
  p.svg.rect(x, y, w, h, r, p.svg.vertical({{0, "#fff 0.55"}, {1, "#fff 0.04"}}));
}

// button TONE r=
void button(Pen& p) {
  const Tone& t = tone(p.word(0, "gold"));
  // The bend grows with the height up to 22: a body 50 high gets 18, one 91 high would get 32.8
  // and stops at 22.
  double x = p.x + 4, y = p.y + 2, w = p.w - 8, h = p.h - 9, r = p.number("r", std::min(22.0, h * 0.36));
  p.svg.add("<g filter='%s'>", p.svg.shadow(2.2, 3, 0.55).c_str());
  p.svg.rect(x, y, w, h, r, p.svg.gold(), "stroke='#2a1508' stroke-width='1'");
  p.svg.add("</g>");
  // The plates are nested from gold at 0 to the outline at 3 and the face at 4, which leaves three
  // pixels of gold and one of outline. Each needs a smaller radius than the one under it.
  p.svg.rect(x + 3, y + 3, w - 6, h - 6, r - 2.5, t.outline);
  p.svg.rect(x + 4, y + 4, w - 8, h - 8, r - 3.5, p.svg.of(t));
  p.svg.rect(x + 5, y + 5, w - 10, h - 10, r - 4.5, "none",
             format("stroke='%s' stroke-opacity='.55' stroke-width='1.5'", t.light));
  // The height and the bend of the shine are capped, so that a big button gets a strip of light
  // and not a bright half.
  gloss(p, x + 8, y + 5.5, w - 16, std::min(h * 0.36, 26.0), std::min(r * 0.55, 10.0));
}

// round TONE: a round button.
void roundButton(Pen& p) {
  const Tone& t = tone(p.word(0, "blue"));
  // The middle is moved up by 1.5, which leaves 2.5 pixels above and 5.5 below for the shadow. The
  // other circles are shares of this radius, so the rim grows with the button.
  double r = p.side() / 2 - 4, cx = p.cx(), cy = p.cy() - 1.5;
  p.svg.add("<g filter='%s'>", p.svg.shadow(2, 2.5, 0.55).c_str());
  p.svg.circle(cx, cy, r, p.svg.gold(), "stroke='#2a1508' stroke-width='1'");
  p.svg.add("</g>");
  p.svg.circle(cx, cy, r * 0.87, t.outline);
  p.svg.circle(cx, cy, r * 0.84, p.svg.of(t));
  p.svg.add("<ellipse cx='%g' cy='%g' rx='%g' ry='%g' fill='%s'/>", cx, cy - r * 0.42, r * 0.62, r * 0.36,
            p.svg.vertical({{0, "#fff 0.55"}, {1, "#fff 0.04"}}).c_str());
}

// disc TONE: a dark medallion with a gold rim, for a symbol.
void disc(Pen& p) {
  const Tone& t = tone(p.word(0, "navy"));
  // Placed like a round button, so the two can stand side by side. There is no shine on top; the
  // light comes from the gradient, whose middle is above the centre.
  double r = p.side() / 2 - 4, cx = p.cx(), cy = p.cy() - 1.5;
  p.svg.add("<g filter='%s'>", p.svg.shadow(2.5, 3, 0.6).c_str());
  p.svg.circle(cx, cy, r, p.svg.gold(), "stroke='#2a1508' stroke-width='1'");
  p.svg.add("</g>");
  p.svg.circle(cx, cy, r * 0.9, "#2c1a0a");
  p.svg.circle(cx, cy, r * 0.87, p.svg.radial({{0, t.light}, {0.55, t.middle}, {1, t.dark}}, 0.5, 0.3, 0.75));
  p.svg.circle(cx, cy, r * 0.8, "none", "stroke='#fff1bd' stroke-opacity='.25' stroke-width='1.5'");
}

// --- bars

// track r=: the groove of a bar; fill TONE: what fills it.
void track(Pen& p) {
  // Half the shorter side, less the inset of 1, makes the ends full half circles.
  double r = p.number("r", p.side() / 2 - 1);
  p.svg.rect(p.x + 1, p.y + 1, p.w - 2, p.h - 2, r, p.svg.vertical({{0, "#04070e"}, {1, "#16213a"}}),
             "stroke='#e3b25a' stroke-opacity='.75' stroke-width='1.5'");
}

void fill(Pen& p) {
  // Unlike the track it fills its box to the edge. How full a bar looks, and how much of the
  // groove shows around it, is therefore a matter of the box it is given.
  const Tone& t = tone(p.word(0, "green"));
  double r = p.number("r", p.side() / 2);
  p.svg.rect(p.x, p.y, p.w, p.h, r, p.svg.vertical({{0, t.light}, {0.5, t.middle}, {1, t.dark}}));
  // The highlight is shorter than the bar by 0.8 of the radius, to stay clear of the round ends.
  // For a bar 20 high the radius is 10, and the light starts 4 pixels in.
  p.svg.rect(p.x + r * 0.4, p.y + p.h * 0.12, p.w - r * 0.8, p.h * 0.34, r * 0.5, "#fff", "fill-opacity='.4'");
}

// pill: the dark capsule behind a counter.
void pill(Pen& p) {
  p.svg.rect(p.x + 1, p.y + 1, p.w - 2, p.h - 2, p.number("r", p.side() / 2 - 1),
             p.svg.vertical({{0, "#060b16"}, {1, "#16213a"}}),
             "fill-opacity='.85' stroke='#e3b25a' stroke-opacity='.65' stroke-width='1.5'");
}

// --- titles and lines

// ribbon TONE: a banner with folded ends.
void ribbon(Pen& p) {
  const Tone& t = tone(p.word(0, "red"));
  // The folded ends take 12 percent of the width but no more than 0.8 of the height, so a long
  // banner does not get long tails. They hang lower than the band by the drop.
  double end = std::min(p.w * 0.12, p.h * 0.8), x = p.x + 2, w = p.w - 4, y = p.y + 2, h = p.h - 10, drop = h * 0.16;
  for (int side : {-1, 1}) {
    // The side's sign mirrors the same sums for left and right. Each tail reaches in 1.5 ends
    // while the band begins after one, so its inner part is hidden under the band, which is drawn
    // later.
    double outer = side < 0 ? x : x + w, inner = outer - side * end * 1.5, notch = outer - side * end * 0.45;
    p.svg.add("<path d='M%g %gH%gL%g %gL%g %gH%gZ' fill='%s' stroke='%s'/>", inner, y + drop, outer, notch,
              y + drop + h / 2, outer, y + drop + h, inner, t.dark, t.outline);
  }
  p.svg.add("<g filter='%s'>", p.svg.shadow(2, 2, 0.5).c_str());
  p.svg.rect(x + end, y, w - 2 * end, h, 4, p.svg.of(t), format("stroke='%s' stroke-width='1'", t.outline));
  p.svg.add("</g>");
  for (double ly : {y + 4, y + h - 4})
    p.svg.add("<path d='M%g %gH%g' stroke='#ffe6a3' stroke-opacity='.85' stroke-width='2'/>", x + end, ly, x + w - end);
}

// plate TONE OPACITY: a title strip that fades at both ends, between two gold lines.
void plate(Pen& p) {
  const Tone& t = tone(p.word(0, "navy"));
  // Navy has a darker colour of its own here, other tones use their dark shade. The opacity stays
  // text, as it is glued to the colour in the stops.
  std::string c = p.word(0, "navy") == "navy" ? "#0b1426" : t.dark, a = p.word(1, "0.85");
  // Full strength from 22 to 78 percent of the width, clear at both ends. The gold lines fade over
  // a longer way.
  p.svg.rect(p.x, p.y + 1, p.w, p.h - 2, 0,
             p.svg.horizontal({{0, c + " 0"}, {0.22, c + " " + a}, {0.78, c + " " + a}, {1, c + " 0"}}));
  std::string gold = p.svg.horizontal({{0, "#e3b25a 0"}, {0.3, "#f7d998"}, {0.7, "#f7d998"}, {1, "#e3b25a 0"}});
  for (double ly : {p.y, p.y + p.h - 2}) p.svg.rect(p.x, ly, p.w, 2, 0, gold);
}

// title TONE: the head of a window: a shield-like bar with points at both ends and a gem on each.
void title(Pen& p) {
  const Tone& t = tone(p.word(0, "navy"));
  // The points at the ends are 0.42 of the box's height deep, so their slope does not depend on
  // the width.
  double k = p.h * 0.42, x = p.x + 4, w = p.w - 8, y = p.y + 3, h = p.h - 11, m = y + h / 2;
  // Gives the same outline drawn inward by some pixels. The tips move by 1.4 times as much and the
  // shoulders by 0.6, which keeps the border about equally wide along the slanted sides. Gold,
  // outline and face are this shape at 0, 3.5 and 5.
  auto shape = [&](double in) {
    return format("M%g %gL%g %gH%gL%g %gL%g %gH%gZ", x + in * 1.4, m, x + k + in * 0.6, y + in, x + w - k - in * 0.6,
                  x + w - in * 1.4, m, x + w - k - in * 0.6, y + h - in, x + k + in * 0.6);
  };
  p.svg.add("<g filter='%s'><path d='%s' fill='%s' stroke='#2a1508'/></g>", p.svg.shadow(2.5, 3, 0.55).c_str(),
            shape(0).c_str(), p.svg.gold().c_str());
  p.svg.add("<path d='%s' fill='%s'/>", shape(3.5).c_str(), t.outline);
  p.svg.add("<path d='%s' fill='%s'/>", shape(5).c_str(),
            p.svg.vertical({{0, t.light}, {0.45, t.middle}, {1, t.dark}}).c_str());
  // The path of the gem begins at its left corner and is 12 wide, so it is moved back by 6 to sit
  // on the spot.
  for (double gx : {x + k * 0.95, x + w - k * 0.95}) {
    p.svg.add(
        "<path d='M%g %gl6 -8l6 8l-6 8z' transform='translate(-6 0)' fill='#ffe08a' stroke='#6b3a06' "
        "stroke-width='1.5'/>",
        gx, m);
  }
}

// line TONE: a divider that fades at both ends; stands upright when it is higher than wide.
void line(Pen& p) {
  std::string c = color(p.word(0, "gold"));
  Svg::Stops stops{{0, c + " 0"}, {0.25, c + " .9"}, {0.75, c + " .9"}, {1, c + " 0"}};
  // A square box counts as lying.
  bool upright = p.h > p.w;
  double size = std::min(2.0, p.side());
  if (upright) p.svg.rect(p.cx() - size / 2, p.y, size, p.h, 0, p.svg.vertical(stops));
  else p.svg.rect(p.x, p.cy() - size / 2, p.w, size, 0, p.svg.horizontal(stops));
  // The diamond in the middle needs room across the line, so thin boxes get the bare line. A side
  // of 8 gives it a half width of 3.5, and from 15 on it stays at 7.
  if (p.side() >= 8) {
    double k = std::min(7.0, p.side() / 2 - 0.5);
    p.svg.add("<path d='M%g %gl%g %gl%g %gl%g %gz' fill='%s' stroke='#3a2410'/>", p.cx() - k, p.cy(), k, -k, k, k, -k,
              k, c.c_str());
  }
}

// --- signs

// star TONE / star dark
void star(Pen& p) {
  // The word dark is not looked up as a tone; gold stands in for it, and the dark colours are put
  // in further down.
  bool dark = p.word(0, "gold") == "dark";
  const Tone& t = tone(dark ? "gold" : p.word(0, "gold"));
  // The lower points reach just 0.81 of the radius down while the top one reaches all of it, so
  // the middle is lowered a little to balance the star in its box.
  double R = p.side() / 2 - 1.5, r = R * 0.47, cy = p.cy() + R * 0.05;
  std::string points, upper;
  // Ten corners clockwise from the top, 36 degrees apart, with even ones on the outer radius and
  // odd ones on the inner.
  for (int i = 0; i < 10; ++i) {
    double angle = i * M_PI / 5, radius = i % 2 ? r : R;
    points += format("%g,%g ", p.cx() + radius * std::sin(angle), cy - radius * std::cos(angle));
  }
  std::string body = dark ? p.svg.vertical({{0, "#4a5770"}, {1, "#26314a"}})
                          : p.svg.vertical({{0, "#fff6b0"}, {0.45, t.light}, {1, t.middle}});
  p.svg.add("<polygon points='%s' fill='%s' stroke='%s' stroke-width='%g' stroke-linejoin='round'/>", points.c_str(),
            body.c_str(), dark ? "#0c1322" : t.outline, std::max(1.5, R * 0.11));
  // A second star at half size. Scaling also halves the distance from the origin, so half the
  // centre is added back; it ends up in the middle, raised by 0.12 of the radius.
  if (!dark) {
    p.svg.add("<polygon points='%s' fill='#fff' fill-opacity='.4' transform='translate(%g %g) scale(.5)'/>",
              points.c_str(), p.cx() * 0.5, cy * 0.5 - R * 0.12);
  }
}

// coin TONE SYMBOL: a struck coin.
void symbol(Pen& p);
void coin(Pen& p) {
  const Tone& t = tone(p.word(0, "gold"));
  double r = p.side() / 2 - 2, cx = p.cx(), cy = p.cy() - 0.5;
  // A darker disc slightly lower than the coin shows at the bottom as its thickness.
  p.svg.circle(cx, cy + r * 0.07, r, t.outline);
  p.svg.circle(cx, cy, r * 0.97, p.svg.of(t));
  // Dark above and light below, against the light on the rest, makes the inner field look sunken.
  p.svg.circle(cx, cy, r * 0.76, p.svg.vertical({{0, t.dark}, {1, t.light}}));
  p.svg.circle(cx, cy, r * 0.7, p.svg.radial({{0, t.light}, {1, t.middle}}, 0.4, 0.3, 0.8));
  if (p.layer.words.size() > 1) {
    // The symbol is painted in the coin's dark tone, flat and without shadow, so that it looks
    // struck and not laid on top. Without a second word the coin stays blank.
    Layer inner{"symbol", {p.layer.words[1], t.dark}, {{"scale", "0.92"}, {"bare", "1"}, {"flat", "1"}}};
    Pen pen{p.svg, inner, p.symbols, cx - r * 0.56, cy - r * 0.56, r * 1.12, r * 1.12};
    symbol(pen);
  }
  p.svg.add("<ellipse cx='%g' cy='%g' rx='%g' ry='%g' fill='#fff' fill-opacity='.45' transform='rotate(-35 %g %g)'/>",
            cx - r * 0.45, cy - r * 0.58, r * 0.3, r * 0.12, cx - r * 0.45, cy - r * 0.58);
}

// gem TONE: a cut stone, seen from the side; gem TONE tall=1: a long crystal.
void gem(Pen& p) {
  const Tone& t = tone(p.word(0, "blue"));
  // The stone is drawn on a field of 100 by 100, scaled to the shorter side and centred in the
  // box.
  double s = p.side() / 100, x = p.cx() - 50 * s, y = p.cy() - 50 * s;
  p.svg.add("<g transform='translate(%g %g) scale(%g)' stroke-linejoin='round'>", x, y, s);
  // Both cuts begin with the whole outline and its stroke, then lay the facets over it. The facets
  // cover the inner half of the stroke, so 3 of its 6 units remain to be seen.
  if (p.number("tall", 0) > 0) {
    p.svg.add("<path d='M50 3L77 28V72L50 97L23 72V28Z' fill='%s' stroke='%s' stroke-width='6'/>", t.middle, t.outline);
    p.svg.add(
        "<path d='M50 3L77 28L60 36H40L23 28Z' fill='%s'/><path d='M23 28L40 36V66L23 72Z' fill='%s' "
        "fill-opacity='.75'/>",
        t.light, t.light);
    p.svg.add("<path d='M77 28L60 36V66L77 72Z' fill='%s'/><path d='M23 72L40 66H60L77 72L50 97Z' fill='%s'/>", t.dark,
              t.dark);
    p.svg.add("<path d='M40 36H60V66H40Z' fill='%s'/><path d='M43 39H50L46 62H43Z' fill='#fff' fill-opacity='.6'/>",
              p.svg.vertical({{0, t.light}, {1, t.middle}}).c_str());
  } else {
    p.svg.add("<path d='M24 16H76L96 40L50 92L4 40Z' fill='%s' stroke='%s' stroke-width='6'/>", t.middle, t.outline);
    p.svg.add("<path d='M24 16H76L70 40H30Z' fill='%s'/><path d='M24 16L30 40H4Z' fill='%s' fill-opacity='.8'/>",
              p.svg.vertical({{0, "#ffffff"}, {1, t.light}}).c_str(), t.light);
    p.svg.add("<path d='M76 16L96 40H70Z' fill='%s'/><path d='M4 40H30L50 92Z' fill='%s' fill-opacity='.85'/>",
              t.middle, t.light);
    p.svg.add("<path d='M96 40H70L50 92Z' fill='%s'/><path d='M30 40H70L50 92Z' fill='%s'/>", t.dark,
              p.svg.vertical({{0, t.light}, {1, t.middle}}).c_str());
    p.svg.add("<path d='M31 21H48L45 34H35Z' fill='#fff' fill-opacity='.75'/>");
  }
  p.svg.add("</g>");
}

// symbol face/NAME: a coloured face or thing, as it is.
// symbol NAME TONE scale= angle= dx= dy= flip=1 outline= opacity=: one of the 4,000 symbols, ivory unless told. flat=1:
// a #colour without shading. bare=1: without shadow.
void symbol(Pen& p) {
  // There are three ways to the paint: a colour with # is shaded between a lighter and a darker
  // blend, a tone brings its own shades, and a # colour with flat=1 is left as it was given. Only
  // the first two change the colour of the outline.
  std::string paint = p.word(1, "ivory"), dark = "#1c0f05";
  if (paint.starts_with("#") && p.number("flat", 0) <= 0) {
    dark = blend(paint, "#0a0612", 0.82);
    paint = p.svg.vertical(
        {{0, blend(paint, "#ffffff", 0.85)}, {0.5, blend(paint, "#ffffff", 0.3)}, {1, blend(paint, "#201018", 0.15)}});
  } else if (!paint.starts_with("#")) {
    const Tone& t = tone(paint);
    dark = t.outline;
    paint = p.svg.vertical({{0, t.light}, {0.55, t.middle}, {1, t.dark}});
    // Plain ivory gets a brighter run than its tone; the outline of the tone stays.
    if (p.word(1, "ivory") == "ivory") paint = p.svg.vertical({{0, "#ffffff"}, {0.4, "#fff6de"}, {1, "#f0d7a0"}});
  }
  const std::string& body = p.symbols.get(p.word(0, "uncertainty"));
  // The symbol takes 0.7 of the shorter side unless told. In a box of 100 it is 70 wide, a scale
  // of about 0.137 from the field of 512.
  double size = p.side() * p.number("scale", 0.7), scale = size / 512;
  // Moves the field so that its middle meets that of the box, then turns it around 256, its own
  // middle.
  std::string place = format("translate(%g %g) scale(%g) rotate(%g 256 256)", p.cx() - size / 2 + p.number("dx", 0),
                             p.cy() - size / 2 + p.number("dy", 0), scale, p.number("angle", 0));
  // Added last, so it acts on the drawing first: the symbol is mirrored and then turned, and the
  // angle keeps its direction.
  if (p.number("flip", 0) > 0) place += " translate(512 0) scale(-1 1)";
  // The outline is given in pixels but drawn inside the scaled group, so it is divided by the
  // scale: 2 pixels on a symbol 128 wide become 8 units.
  double outline = p.number("outline", 0) / scale;
  if (p.word(0, "").starts_with("face/")) outline /= 16;  // these are 32 wide, not 512
  // The shadow goes beneath everything else. It sets black as the current colour, so parts that
  // name a colour of their own keep it.
  if (p.number("bare", 0) <= 0) {
    p.svg.add(
        "<g transform='translate(0 %g) %s' color='#000' opacity='.4' stroke='#000' stroke-width='%g' "
        "stroke-linejoin='round'>%s</g>",
        std::max(1.5, size * 0.03), place.c_str(), outline, body.c_str());
  }
  // Twice the width, because half of the stroke lies under the symbol drawn next.
  if (outline > 0) {
    p.svg.add("<g transform='%s' color='%s' stroke='%s' stroke-width='%g' stroke-linejoin='round'>%s</g>",
              place.c_str(), dark.c_str(), dark.c_str(), outline * 2, body.c_str());
  }
  p.svg.add("<g transform='%s' opacity='%g'>", place.c_str(), p.number("opacity", 1));
  // The paint may be a gradient, which the color attribute cannot hold, so the word currentColor
  // is replaced in the body itself. The opacity acts on this last pass and not on shadow or
  // outline.
  p.svg.add("%s</g>", replaceAll(body, "currentColor", paint).c_str());
}

// text "WORDS" SIZE TONE font=serif align=left|right dx= dy= outline=: with its dark outline.
void text(Pen& p) {
  double size = toNumber(p.word(1, "28"));
  std::string name = p.word(2, "ivory");
  // A # colour is used flat, a tone becomes a gradient. Ivory and gold are replaced just below,
  // but their tones still supply the outline.
  std::string paint = name.starts_with("#")
                          ? name
                          : p.svg.vertical({{0, "#ffffff"}, {0.3, tone(name).light}, {0.85, tone(name).middle}});
  if (name == "ivory") paint = "#ffffff";
  if (name == "gold") paint = p.svg.vertical({{0.1, "#fffbe0"}, {0.5, "#ffdf86"}, {0.9, "#f0982a"}});
  std::string dark = name.starts_with("#") ? "#1c0f05" : tone(name).outline;
  std::string align = p.layer.text("align", "middle");
  // The starting point and the anchor must be chosen together: left starts at the box's left edge,
  // right ends at its right edge, and any other word centres.
  double x = align == "left" ? p.x : align == "right" ? p.x + p.w : p.cx();
  const char* anchor = align == "left" ? "start" : align == "right" ? "end" : "middle";
  const char* font = p.layer.text("font", "sans") == "serif" ? "Noto Serif CJK SC" : "Noto Sans CJK SC";
  // At size 28 this is 4.48, and small text keeps at least 3. The stroke is painted before the
  // filling, so just its outer half shows and the letters do not get thinner.
  double outline = p.number("outline", std::max(3.0, size * 0.16));
  // The y of SVG text is its baseline, so it is set 0.37 of the size below the middle to centre
  // the letters. The words are escaped, since they stand between tags.
  p.svg.add(
      "<text x='%g' y='%g' font-family='%s' font-weight='%s' font-size='%g' text-anchor='%s' fill='%s' stroke='%s' "
      "stroke-width='%g' stroke-linejoin='round' paint-order='stroke' letter-spacing='%g'>%s</text>",
      x + p.number("dx", 0), p.cy() + size * 0.37 + p.number("dy", 0), font, "bold", size, anchor, paint.c_str(),
      dark.c_str(), outline, p.number("spacing", 0), escape(p.word(0, "")).c_str());
}

// digits "0123456789" SIZE TONE: characters in equal cells, for strips of digits.
void digits(Pen& p) {
  std::string characters = p.word(0, "0123456789");
  // Counts characters and not bytes, so one that takes several bytes in UTF-8 still gets a single
  // cell.
  size_t count = characterCount(characters), at = 0;
  for (size_t i = 0; i < count; ++i) {
    std::string one;
    appendCodepoint(one, nextCodepoint(characters, at));
    // The named options go along to each cell, so font, outline and the shifts apply to every
    // character. With ten digits in 200 pixels each cell is 20 wide, and the fourth begins at 60.
    Layer inner{"text", {one, p.word(1, "28"), p.word(2, "ivory")}, p.layer.named};
    Pen pen{p.svg, inner, p.symbols, p.x + p.w * double(i) / double(count), p.y, p.w / double(count), p.h};
    text(pen);
  }
}

// stamp "WORDS" SIZE TONE angle=: a slanted seal over something that is done.
void stamp(Pen& p) {
  std::string c = color(p.word(2, "red"));
  // The frame is 1.75 times the size of the letters high, 49 for size 28, unless the box is too
  // low for that.
  double size = toNumber(p.word(1, "28")), w = p.w * 0.86, h = std::min(p.h * 0.62, size * 1.75);
  // This group stays open until the end of the function, so the two frames and the words turn
  // together around the middle of the box.
  p.svg.add("<g transform='rotate(%g %g %g)'>", p.number("angle", -14), p.cx(), p.cy());
  p.svg.rect(p.cx() - w / 2, p.cy() - h / 2, w, h, 8, "#1a0a06",
             format("fill-opacity='.55' stroke='%s' stroke-width='3.5'", c.c_str()));
  p.svg.rect(p.cx() - w / 2 + 5, p.cy() - h / 2 + 5, w - 10, h - 10, 5, "none",
             format("stroke='%s' stroke-width='1.5'", c.c_str()));
  // The words are drawn in the colour of the frame. The inner layer has no named options, so those
  // given to the stamp do not reach the text.
  Layer inner{"text", {p.word(0, ""), p.word(1, "28"), c}, {}};
  Pen pen{p.svg, inner, p.symbols, p.x, p.y, p.w, p.h};
  text(pen);
  p.svg.add("</g>");
}

// arrow DIRECTION TONE: a broad arrowhead.
void arrow(Pen& p) {
  const Tone& t = tone(p.word(1, "gold"));
  // Degrees for a shape that is drawn pointing right. In SVG y grows downward and turns go
  // clockwise, so 90 points down. An unknown direction throws in the lookup.
  static const std::map<std::string, int> angles{{"right", 0}, {"down", 90}, {"left", 180}, {"up", 270}};
  double s = p.side() / 100;
  p.svg.add("<g transform='translate(%g %g) rotate(%d) scale(%g)' stroke-linejoin='round'>", p.cx(), p.cy(),
            angles.at(p.word(0, "right")), s);
  const char* shape = p.number("stem", 0) > 0 ? "M-40 -14H-2V-38L42 0L-2 38V14H-40Z" : "M-26 -40L30 0L-26 40L-12 0Z";
  p.svg.add(
      "<path d='%s' fill='#000' fill-opacity='.45' stroke='#000' stroke-opacity='.45' stroke-width='10' "
      "transform='translate(2 3)'/>",
      shape);
  // The gradient turns with the arrow, so its light end is at the tip in every direction.
  p.svg.add("<path d='%s' fill='%s' stroke='%s' stroke-width='11' paint-order='stroke'/>", shape,
            p.svg.horizontal({{0, t.middle}, {1, t.light}}).c_str(), t.outline);
  p.svg.add("</g>");
}

// mark check|cross|plus|minus|back|next TONE
void mark(Pen& p) {
  // Strokes around a middle of 0, in a field about 100 wide, so that all marks share one scale. A
  // name that is not listed throws.
  static const std::map<std::string, const char*> shapes{
      {"check", "M-34 2L-10 27L34 -25"}, {"cross", "M-26 -26L26 26M26 -26L-26 26"},
      {"plus", "M-32 0H32M0 -32V32"},    {"minus", "M-32 0H32"},
      {"back", "M12 -32L-18 0L12 32"},   {"next", "M-12 -32L18 0L-12 32"}};
  const Tone& t = tone(p.word(1, "ivory"));
  double s = p.side() / 100 * p.number("scale", 1);
  p.svg.add("<g transform='translate(%g %g) scale(%g)' fill='none' stroke-linecap='round' stroke-linejoin='round'>",
            p.cx() + p.number("dx", 0), p.cy() + p.number("dy", 0), s);
  const char* shape = shapes.at(p.word(0, "check"));
  // The same stroke twice, 30 wide and then 17, which leaves 6.5 units of outline on each side.
  p.svg.add("<path d='%s' stroke='%s' stroke-width='30'/><path d='%s' stroke='%s' stroke-width='17'/></g>", shape,
            t.outline, shape, p.word(1, "ivory") == "ivory" ? "#fff6de" : t.light);
}

// rays TONE: sunbeams around the middle; glow TONE: a soft light.
void rays(Pen& p) {
  std::string c = color(p.word(0, "gold")), fill = p.svg.radial({{0, c + " .95"}, {0.5, c + " .4"}, {1, c + " 0"}});
  double R = p.side() / 2;
  int count = int(p.number("count", 14));
  // One path for all beams, so that the light fades from the middle of the whole.
  std::string path = format("M%g %gh0M%g %gh0M%g %gh0", p.cx() - R, p.cy(), p.cx() + R, p.cy(), p.cx(), p.cy() - R);
  // The moves of no length at the start of the path widen its bounds to the left, right and top,
  // so the gradient's middle does not hang on where the beams end. Wide and narrow beams take
  // turns: of 14, each with a share of 25.7 degrees, they spread 7.7 and 5.4 to either side. An
  // even count keeps that turn where the circle closes.
  for (int i = 0; i < count; ++i) {
    double a = 2 * M_PI * i / count, half = M_PI / count * (i % 2 ? 0.42 : 0.6);
    path += format("M%g %gL%g %gL%g %gZ", p.cx(), p.cy(), p.cx() + R * std::cos(a - half),
                   p.cy() + R * std::sin(a - half), p.cx() + R * std::cos(a + half), p.cy() + R * std::sin(a + half));
  }
  p.svg.add("<path d='%s' fill='%s'/>", path.c_str(), fill.c_str());
  // Covers the place where the beams meet, and remains alone when the count is 0.
  p.svg.circle(p.cx(), p.cy(), R * 0.6, p.svg.radial({{0, "#fff .9"}, {0.4, c + " .45"}, {1, c + " 0"}}));
}

void glow(Pen& p) {
  std::string c = color(p.word(0, "gold")), strength = p.word(1, ".9");
  // The strength is used as text at the middle and as a number for the stop halfway out: .9
  // becomes 0.36 there.
  std::string fill =
      p.svg.radial({{0, c + " " + strength}, {0.45, c + format(" %g", toNumber(strength) * 0.4)}, {1, c + " 0"}});
  p.svg.add("<ellipse cx='%g' cy='%g' rx='%g' ry='%g' fill='%s'/>", p.cx(), p.cy(), p.w / 2, p.h / 2, fill.c_str());
}

// halo TONE r= width=: a glowing frame around a chosen thing.
void halo(Pen& p) {
  std::string c = color(p.word(0, "gold"));
  double r = p.number("r", 14), width = p.number("width", 10);
  // Five strokes on one path, the widest first, 20 down to 4 for a width of 10. Near the path all
  // five lie over one another and add up to about 0.67, further out fewer do, which makes the soft
  // edge. The path is set in by the width, so the glow ends at the edge of the box.
  for (int i = 5; i >= 1; --i) {
    double spread = width * i / 5;
    p.svg.rect(p.x + width, p.y + width, p.w - 2 * width, p.h - 2 * width, r, "none",
               format("stroke='%s' stroke-opacity='.2' stroke-width='%g'", c.c_str(), spread * 2));
  }
  p.svg.rect(p.x + width, p.y + width, p.w - 2 * width, p.h - 2 * width, r, "none",
             "stroke='#fffbe6' stroke-width='3'");
}

// wings COLOR: a pair of feathered wings, spread from the middle of the box.
void wings(Pen& p) {
  std::string c = color(p.word(0, "ivory")), pale = blend(c, "#ffffff", 0.75), deep = blend(c, "#1a2240", 0.35);
  std::string vane = p.svg.vertical({{0, deep}, {0.35, c}, {1, pale}});
  // The numbers below belong to a field of 640 by 420, which is fitted into the box without
  // distortion.
  double scale = std::min(p.w / 640, p.h / 420);
  // One wing is described, the right one; a negative scale in x mirrors it for the left.
  for (int side : {-1, 1}) {
    p.svg.add("<g transform='translate(%g %g) scale(%g %g)'>", p.cx(), p.y + p.h * 0.5, side * scale, scale);
    // Three rows, long feathers first; each hangs from the arm and turns from downward to outward.
    struct Row {
      // Must be more than 1, as the place of a feather is its index divided by count - 1.
      int count;
      double length, width;
    };
    // The longest row comes first, so that the shorter ones cover its roots.
    for (Row row : {Row{13, 1, 19}, Row{11, 0.66, 17}, Row{9, 0.38, 15}}) {
      for (int i = 0; i < row.count; ++i) {
        double t = double(i) / (row.count - 1), u = 1 - t;
        // A quadratic curve from the shoulder at 0, 0 over the control point 95, -150 to the tip
        // at 185, -130. Halfway, the feather hangs at 93.75, -107.5.
        double ax = 2 * t * u * 95 + t * t * 185, ay = 2 * t * u * -150 - t * t * 130;  // on the arm
        // A feather is drawn hanging down and then turned: -12 degrees at the shoulder, almost
        // straight down, to -124 at the tip, outward and a little up. In the first row the length
        // grows from 120 to about 230 at two thirds of the arm and falls back to about 202.
        double turn = -12 - 98 * t * t - 14 * t, length = (120 + 110 * std::sin(t * 2.3)) * row.length;
        p.svg.add(
            "<path transform='translate(%g %g) rotate(%g)' d='M-4 -8C%g %g %g %g 0 %gC%g %g %g %g 4 -8Z' fill='%s' "
            "stroke='%s' "
            "stroke-opacity='.55' stroke-width='1.3'/>",
            ax, ay, turn, -row.width, length * 0.35, -row.width * 0.8, length * 0.85, length, row.width * 0.9,
            length * 0.8, row.width * 0.6, length * 0.3, vane.c_str(), deep.c_str());
      }
    }
    // The arm is drawn after the feathers to hide where they are fixed, and its text also closes
    // the group of this wing.
    p.svg.add(
        "<path d='M0 6C70 -120 130 -160 196 -134C150 -142 90 -110 12 26Z' fill='%s' stroke='%s' "
        "stroke-opacity='.5'/></g>",
        pale.c_str(), deep.c_str());
  }
}

// shadow: what lies under a figure.
void groundShadow(Pen& p) {
  p.svg.add("<ellipse cx='%g' cy='%g' rx='%g' ry='%g' fill='%s'/>", p.cx(), p.cy(), p.w / 2, p.h / 2,
            p.svg.radial({{0, "#000 .6"}, {0.6, "#000 .35"}, {1, "#000 0"}}).c_str());
}

// path "SVG PATH" FILL stroke= width=: anything else; the path is in pixels of the box.
void path(Pen& p) {
  std::string fill = p.word(1, "#fff");
  // Neither none nor a # colour is a tone, so they pass as they are; other words are looked up as
  // tones.
  if (fill != "none" && !fill.starts_with("#")) fill = p.svg.of(tone(fill));
  // The element is opened here inside its d attribute and finished by the next call, so nothing
  // may be added between the two.
  p.svg.add("<path transform='translate(%g %g) scale(%g)' d='", p.x, p.y, p.number("scale", 1));
  // The stroke's width is scaled along with the path. Without a stroke option it is none, and the
  // width then has no effect.
  p.svg.add(
      "%s' fill='%s' fill-opacity='%g' stroke='%s' stroke-width='%g' stroke-linejoin='round' stroke-linecap='round' "
      "paint-order='stroke'/>",
      p.word(0, "").c_str(), fill.c_str(), p.number("opacity", 1),
      p.layer.named.contains("stroke") ? color(p.layer.text("stroke")).c_str() : "none", p.number("width", 2));
}

}  // namespace

// Draws one layer and tells whether its kind is known. An unknown kind adds nothing and returns
// false, so the caller can deal with it, while a wrong word inside a known kind, such as a quality
// of 7 or a missing symbol, throws.
bool drawShape(Svg& svg, const Layer& layer, const Box& box, const Symbols& symbols) {
  // Built once, at the first call. A new shape needs its function above and a pair here; the key
  // is the word used in layers and may differ from the function's name, as with round and shadow.
  static const std::map<std::string, void (*)(Pen&)> kinds = {
      {"panel", panel},   {"inset", inset},       {"card", card},   {"rect", rect},     {"fade", fade},
      {"ground", ground}, {"backdrop", backdrop}, {"frame", frame}, {"slot", slot},     {"bubble", bubble},
      {"button", button}, {"round", roundButton}, {"disc", disc},   {"track", track},   {"fill", fill},
      {"pill", pill},     {"ribbon", ribbon},     {"plate", plate}, {"title", title},   {"line", line},
      {"star", star},     {"coin", coin},         {"gem", gem},     {"symbol", symbol}, {"text", text},
      {"digits", digits}, {"stamp", stamp},       {"arrow", arrow}, {"mark", mark},     {"rays", rays},
      {"glow", glow},     {"halo", halo},         {"path", path},   {"wings", wings},   {"shadow", groundShadow},
  };
  auto it = kinds.find(layer.kind);
  if (it == kinds.end()) return false;
  Pen pen{svg, layer, symbols, box.x, box.y, box.w, box.h};
  it->second(pen);
  return true;
}

}  // namespace zaro::pack
