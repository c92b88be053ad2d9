/*
 * Draws the sprites for effects in a bright and a deep colour. The part of the name before a colon
 * chooses the way: symbols, words, art from files, drawings laid on the ground; a name without one
 * of these prefixes is looked up in kDrawings. What is drawn from shapes ends in draw(), which
 * wraps it in an SVG document with a common set of gradients, while art is read from its files,
 * recoloured and scaled. The result is a list, since turning drawings and numbered art have
 * several pictures.
 */
#include "pack/figures/sprites.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <regex>
#include <stdexcept>

#include "base/text.h"
#include "pack/art_sources.h"
#include "pack/figures/character.h"

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

// Drawings in a square from -50 to 50. B is the bright colour, D the deep one; url(#soft) fades from B over D to
// nothing, url(#up) runs from D below to B above, url(#along) from nothing at the left to B at the right.
struct Drawing {
  const char* name;
  const char* svg;
  // The view box is 100 wide and 100 * tall high around the origin, so `door` with 3 reaches from
  // -150 to 150 and `spark` with 0.25 from -12.5 to 12.5. What a shape has beyond that is cut off.
  float tall = 1;       // height to width
  // Suits shapes without fine lines, which lose nothing by it; drawSprite() then limits the width.
  bool isSoft = false;  // may be drawn small and enlarged
};

// A colour letter is replaced where it stands alone between single quotes, as in fill='B', so the
// letters of path commands are left in peace and double quotes would not work. A body shares its
// document with the gradients of draw(): ids of its own, such as `puff` and `torn` in `cloud`,
// must differ from theirs.
constexpr Drawing kDrawings[] = {
    {"glow", "<circle r='50' fill='url(#soft)'/>", 1, true},
    {"dot", "<circle r='42' fill='url(#soft)'/><circle r='14' fill='B'/>"},
    {"ring",
     "<circle r='42' fill='none' stroke='D' stroke-width='12' stroke-opacity='.35'/><circle r='42' fill='none' "
     "stroke='B' stroke-width='4.5'/>"},
    {"wave", "<circle r='45' fill='url(#rim)'/>", 1, true},
    {"flare",
     "<circle r='24' fill='url(#soft)'/><path d='M0-50 Q2.5-2.5 50 0 Q2.5 2.5 0 50 Q-2.5 2.5-50 0 Q-2.5-2.5 0-50Z' "
     "fill='B'/>"},
    {"star",
     "<path d='M0-46 L13-16 46-14 20 7 29 40 0 22-29 40-20 7-46-14-13-16Z' fill='url(#up)' stroke='#6a3a10' "
     "stroke-width='5' stroke-linejoin='round'/>"
     "<path d='M0-37 L9-12 0-2Z' fill='#fff' fill-opacity='.7'/>"},
    {"burst",
     "<path d='M0-50 L7-18 28-40 17-10 49-16 21 2 46 22 15 13 18 46 3 19-14 49-10 16-42 32-18 6-50 2-18-7-38-34-9-16Z' "
     "fill='url(#soft2)'/>"},
    {"spark", "<ellipse rx='50' ry='9' fill='url(#soft)'/><ellipse rx='32' ry='3.5' fill='B'/>", 0.25f},
    {"slash",
     "<path d='M-48 20 Q-10-52 48-22 Q6-30-48 20Z' fill='D' fill-opacity='.6'/><path d='M-44 16 Q-6-44 46-21 Q6-36-44 "
     "16Z' fill='B'/>"},
    {"rays",
     "<g fill='url(#gone)'><path d='M0 0 L-6-50 6-50Z'/><path d='M0 0 L-6-50 6-50Z' transform='rotate(30)'/><path "
     "d='M0 0 L-9-50 9-50Z' transform='rotate(60)'/>"
     "<path d='M0 0 L-5-50 5-50Z' transform='rotate(90)'/><path d='M0 0 L-8-50 8-50Z' transform='rotate(120)'/><path "
     "d='M0 0 L-6-50 6-50Z' transform='rotate(150)'/>"
     "<path d='M0 0 L-9-50 9-50Z' transform='rotate(180)'/><path d='M0 0 L-5-50 5-50Z' transform='rotate(210)'/><path "
     "d='M0 0 L-7-50 7-50Z' transform='rotate(240)'/>"
     "<path d='M0 0 L-6-50 6-50Z' transform='rotate(270)'/><path d='M0 0 L-9-50 9-50Z' transform='rotate(300)'/><path "
     "d='M0 0 L-5-50 5-50Z' transform='rotate(330)'/></g>"},
    {"circle",
     "<g fill='none' stroke='B'><circle r='47' stroke-width='2.5'/><circle r='40' stroke-width='1.2'/><circle r='18' "
     "stroke-width='1.5'/>"
     "<path d='M0-40 L34.6 20-34.6 20Z M0 40 L34.6-20-34.6-20Z' stroke-width='1.8'/><circle r='43.5' stroke='D' "
     "stroke-width='5' stroke-dasharray='3 8.4' stroke-opacity='.9'/></g>"
     "<circle r='50' fill='url(#soft)' fill-opacity='.35'/>"},
    {"beam", "<rect x='-50' y='-12' width='100' height='24' fill='url(#bar)'/>", 0.24f, true},
    {"pillar", "<path d='M-20 50 L-20-50 20-50 20 50Z' fill='url(#wall)' mask='url(#ends)'/>", 1, true},
    {"tail", "<path d='M-50 0 Q4-24 28-20 A20 20 0 0 1 28 20 Q4 24-50 0Z' fill='url(#along)'/>", 0.52f},
    {"bolt",
     "<path d='M-8-50 L14-14 0-12 16 16 4 18 10 50-14 12-2 9-18-16-4-19Z' fill='B' stroke='D' stroke-width='3' "
     "stroke-linejoin='round'/>"},
    {"flame",
     "<path d='M0-50 C8-26 34-10 30 18 C28 40 14 48 0 48 C-18 48-30 36-29 16 C-28 0-16-6-14-22 C-6-16-2-30 0-50Z' "
     "fill='url(#up)'/>"
     "<path d='M0-8 C10 6 16 16 12 30 C8 42-8 42-12 30 C-15 18-4 10 0-8Z' fill='B'/>"},
    {"shard",
     "<path d='M0-50 L17-8 5 50-14 8Z' fill='url(#up)' stroke='D' stroke-width='3' stroke-linejoin='round'/><path "
     "d='M0-44 L5 40-9 6Z' fill='#fff' fill-opacity='.7'/>"},
    {"leaf",
     "<path d='M0-48 C30-24 28 20 0 44 C-28 20-30-24 0-48Z' fill='url(#up)' stroke='#2a4a10' stroke-width='3'/><path "
     "d='M0-36 L0 49' stroke='#2a4a10' stroke-width='3' fill='none'/>"},
    {"vine",
     "<g fill='none' stroke-linecap='round'><path id='v' d='M-4 50 C-34 26 30 12 2-12 C-20-30 6-54 20-36 C26-26 12-20 "
     "8-30' stroke='#1e3a10' stroke-width='13'/><path d='M-4 50 C-34 26 30 12 2-12 C-20-30 6-54 20-36 C26-26 12-20 "
     "8-30' stroke='url(#up)' stroke-width='7'/></g>"
     "<path d='M-17 30 L-30 22-16 22Z M11 10 L26 6 14 0Z M-8-18 L-22-24-8-27Z' fill='B' stroke='#1e3a10' "
     "stroke-width='2.5' stroke-linejoin='round'/>"},
    {"eclipse",
     "<circle r='50' fill='url(#soft)'/><path d='M0-50 Q5-32 17-44 Q19-30 35-35 Q29-20 47-17 Q33-8 50 0 Q33 7 47 17 "
     "Q29 19 35 35 Q19 29 17 44 Q5 32 0 50 Q-5 32-17 44 Q-19 29-35 35 Q-29 19-47 17 Q-33 7-50 0 Q-33-8-47-17 "
     "Q-29-20-35-35 Q-19-30-17-44 Q-5-32 0-50Z' fill='url(#gone)'/><circle r='30' fill='B'/><circle r='28' "
     "fill='#0c0418'/><circle cx='-3' cy='-3' r='24' fill='D' fill-opacity='.14'/>"},
    {"feather",
     "<path d='M0-50 C22-30 20 14 2 40 L0 50 -3 38 C-20 14-20-26 0-50Z' fill='url(#up)' stroke='#8a7a60' "
     "stroke-width='2'/><path d='M0-42 L0 50' stroke='#8a7a60' stroke-width='2'/>"},
    {"drop",
     "<path d='M0-48 C16-16 30 0 30 18 A30 30 0 0 1-30 18 C-30 0-16-16 0-48Z' fill='url(#up)'/><ellipse cx='-10' "
     "cy='20' rx='7' ry='11' fill='#fff' fill-opacity='.75'/>"},
    {"rock",
     "<path d='M-40 12 L-26-30 8-42 40-16 36 24 6 42-28 36Z' fill='url(#up)' stroke='#3a2a18' stroke-width='5' "
     "stroke-linejoin='round'/><path d='M-26-30 L-4-6 40-16 M-4-6 L6 42' stroke='#3a2a18' stroke-opacity='.5' "
     "stroke-width='3' fill='none'/>"},
    {"bubble",
     "<circle r='42' fill='D' fill-opacity='.45' stroke='B' stroke-width='5'/><ellipse cx='-14' cy='-16' rx='11' "
     "ry='7' fill='#fff' transform='rotate(-35 -14 -16)'/>"},
    {"shield",
     "<circle r='47' fill='url(#ball)'/><ellipse cx='-14' cy='-24' rx='18' ry='9' fill='#fff' fill-opacity='.55' "
     "transform='rotate(-30 -14 -24)'/>"},
    {"puff",
     "<g fill='url(#soft)'><circle cx='-16' cy='8' r='30'/><circle cx='16' cy='10' r='30'/><circle cx='0' cy='-14' "
     "r='32'/></g>",
     1, true},
    {"swirl",
     "<path d='M-46 6 C-30-40 34-40 40 0 C42 26 6 34-4 14 C-10-2 12-8 14 4 M-30 30 C-10 46 24 44 38 26' fill='none' "
     "stroke='B' stroke-width='5' stroke-linecap='round'/>"},
    {"plus",
     "<path d='M-13-42 H13 V-13 H42 V13 H13 V42 H-13 V13 H-42 V-13 H-13Z' fill='url(#up)' stroke='#fff' "
     "stroke-width='5' stroke-linejoin='round'/>"},
    {"up",
     "<path d='M0-46 L38-4 16-4 16 44-16 44-16-4-38-4Z' fill='url(#up)' stroke='#fff' stroke-opacity='.8' "
     "stroke-width='4' stroke-linejoin='round'/>"},
    {"down",
     "<path d='M0 46 L38 4 16 4 16-44-16-44-16 4-38 4Z' fill='url(#up)' stroke='#fff' stroke-opacity='.6' "
     "stroke-width='4' stroke-linejoin='round'/>"},
    {"arrow",
     "<path d='M-40-2.5 H30 V-11 L50 0 30 11 V2.5 H-40Z' fill='B' stroke='#2a1c10' stroke-width='2.5'/><path "
     "d='M-50-10 L-30-2 M-50 10 L-30 2 M-42-10 L-24-2 M-42 10 L-24 2' stroke='D' stroke-width='3.5'/>",
     0.3f},
    {"blade",
     "<path d='M-50 0 L-34-5 30-7 50 0 30 7-34 5Z' fill='B' stroke='#222a3a' stroke-width='2.5'/><path d='M-36-12 L-30 "
     "12' stroke='D' stroke-width='6'/>",
     0.3f},
    {"coin",
     "<circle r='44' fill='url(#up)' stroke='#7a4a10' stroke-width='6'/><circle r='31' fill='none' stroke='#fff' "
     "stroke-opacity='.6' stroke-width='4'/><path d='M-10-16 H10 V16 H-10Z' fill='#7a4a10' fill-opacity='.55'/>"},
    {"cloud",
     "<radialGradient id='puff' cx='.42' cy='.24' r='.76'><stop offset='0' stop-color='B'/><stop offset='.55' "
     "stop-color='B' stop-opacity='.9'/><stop offset='.85' stop-color='D' stop-opacity='.75'/><stop offset='1' "
     "stop-color='D' stop-opacity='0'/></radialGradient>"
     "<filter id='torn' x='-20%' y='-20%' width='140%' height='140%'><feTurbulence type='fractalNoise' "
     "baseFrequency='.05' numOctaves='3' seed='4'/><feDisplacementMap in='SourceGraphic' scale='16' "
     "xChannelSelector='R' yChannelSelector='G'/><feGaussianBlur stdDeviation='.7'/></filter>"
     "<g filter='url(#torn)' fill='url(#puff)'><circle cx='-30' cy='9' r='15'/><circle cx='31' cy='10' r='14'/><circle "
     "cx='-19' cy='-2' r='17'/><circle cx='20' cy='-3' r='17'/><circle cx='1' cy='-9' r='19'/><circle cx='-12' cy='12' "
     "r='15'/><circle cx='13' cy='13' r='15'/></g>",
     0.62f, true},
    {"door",
     "<rect x='-49' y='-149' width='98' height='298' fill='#8c1c12' stroke='#1c0806' stroke-width='2'/><rect x='-44' "
     "y='-144' width='88' height='288' fill='none' stroke='#f0b848' stroke-width='3'/><path d='M-38-138H38V-60H-38Z "
     "M-38 60H38V138H-38Z' fill='#b43022' stroke='#5a0e08' stroke-width='2'/><g fill='#f0b848' stroke='#6a3a10' "
     "stroke-width='1.5'><circle cx='-22' cy='-42' r='6'/><circle cy='-42' r='6'/><circle cx='22' cy='-42' r='6'/>"
     "<circle cx='-22' cy='-14' r='6'/><circle cy='-14' r='6'/><circle cx='-22' cy='14' r='6'/><circle cy='14' r='6'/>"
     "<circle cx='-22' cy='42' r='6'/><circle cy='42' r='6'/><circle cx='22' cy='42' r='6'/></g><circle cx='30' r='10' "
     "fill='none' stroke='#f0b848' stroke-width='5'/>",
     3},
    {"sleigh",
     "<path d='M-24 14V27 M18 14V27 M-42 27H34C48 27 50 14 42 9' fill='none' stroke='#2a1206' stroke-width='7' "
     "stroke-linecap='round'/><path d='M-24 14V27 M18 14V27 M-42 27H34C48 27 50 14 42 9' fill='none' stroke='B' "
     "stroke-width='3.5' stroke-linecap='round'/><path d='M-43-20C-47 0-40 14-26 15H24C37 15 42 4 40-9C34-3 26-4 20-4"
     "H-12C-23-4-25-14-28-23C-32-30-42-28-43-20Z' fill='#9c2218' stroke='#2a1206' stroke-width='4' "
     "stroke-linejoin='round'/><path d='M-37-18C-40 0-34 8-24 9H24C31 9 34 5 35-1' fill='none' stroke='B' "
     "stroke-width='2.5' stroke-linecap='round'/>",
     0.7f},
    {"veil", "<rect x='-50' y='-50' width='100' height='100' fill='B'/>", 1, true},
    {"frame",
     "<rect x='-45' y='-16' width='90' height='32' rx='9' fill='none' stroke='D' stroke-width='6' "
     "stroke-opacity='.4'/><rect x='-45' y='-16' width='90' height='32' rx='9' fill='none' stroke='B' "
     "stroke-width='2'/>",
     0.45f},
    {"box",
     "<rect x='-41' y='-41' width='82' height='82' rx='9' fill='none' stroke='D' stroke-width='9' "
     "stroke-opacity='.4'/><rect x='-41' y='-41' width='82' height='82' rx='9' fill='none' stroke='B' "
     "stroke-width='3'/>"},
    {"card",
     "<rect x='-33' y='-46' width='66' height='92' rx='6' fill='none' stroke='D' stroke-width='8' "
     "stroke-opacity='.4'/><rect x='-33' y='-46' width='66' height='92' rx='6' fill='none' stroke='B' "
     "stroke-width='2.5'/>"},
    {"hand",
     "<path d='M-8-46 C-14-46-16-42-16-36 L-16 6-24-2 C-30-8-40-2-36 6 L-18 34 C-14 42-6 46 4 46 H12 C26 46 34 36 34 "
     "24 V-2 C34-10 24-12 22-4 C22-14 10-16 9-7 C8-16-2-16-2-8 L-2-36 C-2-42-4-46-8-46Z' "
     "fill='#fff3da' stroke='#4a2c10' stroke-width='4.5' stroke-linejoin='round'/><path d='M9-7 V8 M22-4 V9 M-2-8 V6' "
     "stroke='#4a2c10' stroke-width='3' stroke-linecap='round'/>"},
};

// Padded to six digits, as 0xff10 has to become #00ff10; bits above the colour are dropped.
std::string hex(uint32_t color) { return format("#%06x", color & 0xffffff); }

std::string replaced(std::string text, const std::string& from, const std::string& to) {
  // Goes on behind the inserted text, so a replacement that contains `from` isn't replaced again
  // without end.
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

// `width` is in pixels of the result and `tall` its height as a share of that. `box` replaces the
// view box around the origin for bodies with coordinates of their own, and should have the same
// proportions as the picture.
Bitmap draw(const std::string& body, Colors colors, float width, float tall, const std::string& box = "") {
  std::string b = hex(colors.bright);
  std::string d = hex(colors.deep);
  std::string size = format("%.2f", 100 * tall);
  std::string top = format("%.2f", -50 * tall);
  std::string view = box.empty() ? "-50 " + top + " 100 " + size : box;
  // Makes a gradient from stops of place, colour and opacity, where B and D stand for the two
  // colours and others are taken as they are. A radial one is fixed to the drawing, with its
  // centre at the origin and a radius of 50, so several shapes share one glow. A linear one fits
  // the shape it fills and runs from its foot to its top.
  auto fade = [&](const char* id, const char* kind, std::initializer_list<std::array<const char*, 3>> stops) {
    std::string text =
        format("<%s id='%s' %s>", kind, id,
               kind[0] == 'r' ? "cx='0' cy='0' r='50' gradientUnits='userSpaceOnUse'" : "x1='0' y1='1' x2='0' y2='0'");
    for (auto& [at, color, opacity] : stops) {
      text += format("<stop offset='%s' stop-color='%s' stop-opacity='%s'/>", at,
                     color[0] == 'B'   ? b.c_str()
                     : color[0] == 'D' ? d.c_str()
                                       : color,
                     opacity);
    }
    return text + "</" + kind + ">";
  };
  // `soft`, `along`, `bar` and `wall` have no units given, so they fit the box of the shape they
  // fill: three circles with `soft` are three glows, where `gone` would spread one across them.
  // `rise` serves the mask `ends`, which lets a shape fade out at its foot and top. Colour letters
  // are replaced in the body alone, as the gradients already have theirs.
  std::string svg =
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='" + view + "'><defs>" +
      fade("soft2", "radialGradient", {{"0", "#fff", "1"}, {".45", "B", ".95"}, {"1", "D", ".35"}}) +
      fade("rim", "radialGradient", {{".5", "D", "0"}, {".78", "D", ".3"}, {".88", "B", ".9"}, {"1", "D", "0"}}) +
      fade("ball", "radialGradient",
           {{"0", "D", ".12"}, {".6", "D", ".26"}, {".88", "B", ".7"}, {".94", "B", ".95"}, {"1", "D", ".2"}}) +
      fade("gone", "radialGradient", {{"0", "#fff", "1"}, {".3", "B", ".8"}, {"1", "D", "0"}}) +
      fade("up", "linearGradient", {{"0", "D", "1"}, {"1", "B", "1"}}) +
      fade("rise", "linearGradient",
           {{"0", "#fff", "0"}, {".15", "#fff", "1"}, {".5", "#fff", "1"}, {"1", "#fff", "0"}}) +
      "<mask id='ends'><rect x='-50' y='-50' width='100' height='100' fill='url(#rise)'/></mask>"
      "<radialGradient id='soft'><stop offset='0' stop-color='#fff' stop-opacity='1'/><stop offset='.18' stop-color='" +
      b +
      "' stop-opacity='.85'/>"
      "<stop offset='.45' stop-color='" +
      d + "' stop-opacity='.38'/><stop offset='1' stop-color='" + d +
      "' stop-opacity='0'/></radialGradient>"
      "<linearGradient id='along'><stop offset='0' stop-color='" +
      d + "' stop-opacity='0'/><stop offset='.7' stop-color='" + d +
      "' stop-opacity='.8'/><stop offset='1' stop-color='" + b +
      "'/></linearGradient>"
      "<linearGradient id='bar' x1='0' y1='0' x2='0' y2='1'><stop offset='0' stop-color='" +
      d + "' stop-opacity='0'/><stop offset='.35' stop-color='" + d +
      "' stop-opacity='.6'/><stop offset='.5' stop-color='#fff'/>"
      "<stop offset='.65' stop-color='" +
      d + "' stop-opacity='.6'/><stop offset='1' stop-color='" + d +
      "' stop-opacity='0'/></linearGradient>"
      "<linearGradient id='wall'><stop offset='0' stop-color='" +
      d + "' stop-opacity='0'/><stop offset='.3' stop-color='" + d +
      "' stop-opacity='.5'/><stop offset='.5' stop-color='" + b +
      "'/>"
      "<stop offset='.7' stop-color='" +
      d + "' stop-opacity='.5'/><stop offset='1' stop-color='" + d + "' stop-opacity='0'/></linearGradient></defs>" +
      replaced(replaced(body, "'B'", "'" + b + "'"), "'D'", "'" + d + "'") + "</svg>";
  // Rounded up and at least 2 pixels either way: 30 wide with a `tall` of 0.25 is 7.5 and becomes
  // 8 high.
  return drawSvg(svg, std::max(2, int(std::ceil(width))), std::max(2, int(std::ceil(width * tall))));
}

nlohmann::json readSymbols(const fs::path& folder) {
  std::ifstream file(folder / "icons.json");
  // A file that is missing or broken makes parse() throw, and one without `icons` makes at()
  // throw.
  return nlohmann::json::parse(file).at("icons");
}

std::string symbolBody(const nlohmann::json& set, const std::string& name) {
  auto icon = set.find(name);
  if (icon == set.end()) throw std::runtime_error("no symbol " + name);
  return icon->at("body");
}

// Called on several threads: each set is read once, by whoever comes first, while the others wait.
Bitmap drawIcon(const std::string& name, Colors colors, float size) {
  // Both sets are read at the first call, whichever it needs. If reading throws, nothing is kept
  // and the next call tries again.
  static const nlohmann::json faces = readSymbols(artSources().faces), icons = readSymbols(artSources().icons);
  // The box runs from -1 to 33, which leaves a margin of one unit around a square of 32.
  if (name.starts_with("face/"))  // in its own colours
    return draw(symbolBody(faces, name.substr(5)), colors, size, 1, "-1 -1 34 34");
  // Matches the double quotes of the symbol files; parts filled in another way keep their fill.
  // The stroke is painted first and the fill over it, so of its 26 units the outer 13 show, which
  // fit into the margin of 16 that the view box leaves around a square of 512.
  std::string body =
      replaced(symbolBody(icons, name), "fill=\"currentColor\"",
               "fill='url(#up)' stroke='#241408' stroke-width='26' stroke-linejoin='round' paint-order='stroke'");
  return draw(body, colors, size, 1, "-16 -16 544 544");
}

Bitmap drawWords(const std::string& words, Colors colors, float size) {
  size_t letters = 0;
  // Counts characters, not bytes: in UTF-8 the bytes after a character's first begin with the bits
  // 10. Two characters of three bytes each count as 2, not 6.
  for (char c : words) letters += (c & 0xc0) != 0x80;
  // One font size for each letter and 12 units at either end for the outline. Two letters give 224
  // by 120 units. As `size` is the width of the whole, longer words get smaller letters.
  float width = float(letters) * 100 + 24;
  std::string shape = format(
      "x='%.0f' y='88' text-anchor='middle' font-family='Noto Sans CJK SC' font-weight='900' font-size='100' "
      "stroke-linejoin='round'",
      width / 2);
  // Written twice: first the wide dark outline of the whole text, then the fill over it, so the
  // outline of one letter can't cover its neighbour.
  return draw("<text " + shape + " stroke='#2a1206' stroke-width='20' fill='none'>" + words + "</text><text " + shape +
                  " fill='url(#up)'>" + words + "</text>",
              colors, size, 120 / width, format("0 -8 %.0f 120", width));
}

// A drawing that lies on the ground and turns there. Its pictures run through a sixth of a turn, after which it looks
// the same.
std::vector<Bitmap> drawOnGround(const Drawing& drawing, Colors colors, float size) {
  // Used for the scale as well as for the height of the picture, so the flattened square fills it
  // exactly. The transform turns first and flattens afterwards; the other way round, the flat
  // shape itself would spin like a wheel.
  constexpr float kFlat = 0.36f;
  constexpr int kSteps = 12;
  std::vector<Bitmap> pictures;
  // Steps of 5 degrees, from 0 to 55. The picture for 60 would equal the first and make a loop
  // halt there for a moment.
  for (int i = 0; i < kSteps; ++i) {
    pictures.push_back(
        draw(format("<g transform='scale(1 %.2f) rotate(%.1f)'>%s</g>", kFlat, 60. * i / kSteps, drawing.svg), colors,
             std::min(size, 260.f), kFlat));
  }
  return pictures;
}

// A painting becomes an apparition: of the spell's light, and without the hard edges where the painter's sheet ended.
void makeApparition(Bitmap& painting, Colors colors) {
  // The width of the soft border: 36 pixels for a painting of 400 by 600.
  const float reach = 0.09f * float(std::min(painting.width, painting.height));
  // One channel as a share from 0 to 1. The shift binds tighter than the `&`, so it comes first.
  auto part = [](uint32_t color, int shift) { return float(color >> shift & 255) / 255; };
  for (int y = 0; y < painting.height; ++y) {
    for (int x = 0; x < painting.width; ++x) {
      Pixel& p = painting.at(x, y);
      // Already clear, and the opacity is a divisor below.
      if (!p.a) continue;
      // The outermost pixels have a distance of 0 and vanish. With a border of 36, a pixel 9 from
      // the nearest edge keeps a quarter of its opacity.
      int toEdge = std::min({x, y, painting.width - 1 - x, painting.height - 1 - y});
      float seen = std::min(1.f, float(toEdge) / reach), alpha = float(p.a) * seen;
      // The colours are multiplied by their opacity, so dividing by it gives the true brightness,
      // from 0 to 1, of half-clear pixels too.
      float light = (0.3f * p.r + 0.59f * p.g + 0.11f * p.b) / p.a;
      auto by = [&](uint8_t own, int shift) {
        // Dark parts take the deep colour, light ones the bright one.
        float tone = part(colors.deep, shift) + (part(colors.bright, shift) - part(colors.deep, shift)) * light;
        // Four tenths of the painting's own colour remain. The tone is dimmed to half in black
        // parts and reaches its full strength at a brightness of about 0.38, which keeps the
        // shadows of the painting.
        float lit = 0.4f * float(own) / p.a + 0.6f * tone * std::min(1.f, 0.5f + 1.3f * light);
        // Multiplied by the new opacity, as the pixel format asks; the limit of 1 keeps a channel
        // from exceeding it.
        return uint8_t(std::min(1.f, lit) * alpha);
      };
      // The new pixel is complete before it is assigned, so the three calls still read the old
      // opacity.
      p = {by(p.r, 16), by(p.g, 8), by(p.b, 0), uint8_t(alpha)};
    }
  }
}

std::vector<Bitmap> takeArt(const std::string& name, Colors colors, float size) {
  fs::path base = artSources().wesnoth / name;
  // Sorted by number, so that 2 comes before 10, which sorting by name would not give. A file
  // without a number counts as 0.
  std::map<int, fs::path> files;
  // The plus signs in file names are escaped, as they would mean repetition. The name `fire` finds
  // fire.png, fire3.png and fire-3.png, but not fire-ball.png, since the whole file name has to
  // match.
  std::regex numbered(std::regex_replace(base.filename().string(), std::regex("\\+"), "\\+") + "-?(\\d+)?\\.png");
  for (auto& entry : fs::directory_iterator(base.parent_path())) {
    std::smatch parts;
    std::string file = entry.path().filename();
    if (std::regex_match(file, parts, numbered)) files[parts[1].matched ? std::stoi(parts[1]) : 0] = entry.path();
  }
  if (files.empty()) throw std::runtime_error("no art " + name);
  std::vector<Bitmap> pictures;
  bool character = name.starts_with("units/"), painting = name.starts_with("portraits/");
  for (auto& [number, file] : files) {
    Bitmap picture = character ? readCharacter(file, colors.deep) : readBitmap(file);
    // Reckoned for each file, so pictures of different widths all come out `size` wide.
    float scale = size / float(picture.width);
    // Before the scaling, so that the soft border is measured in the painting's own pixels.
    // Paintings are then resized smoothly, while the rest is pixel art whose edges enlarge() keeps
    // clean.
    if (painting) makeApparition(picture, colors);
    pictures.push_back(painting ? resize(picture, int(size), int(float(picture.height) * scale))
                                : enlarge(picture, scale));
  }
  return pictures;
}

}  // namespace

std::vector<Bitmap> drawSprite(const std::string& name, Colors colors, float size) {
  size_t colon = name.find(':');
  // Without a colon the kind is the whole name and the rest is empty. "ground:circle" gives
  // `ground` and `circle`.
  std::string kind = name.substr(0, colon), rest = colon == std::string::npos ? "" : name.substr(colon + 1);
  if (kind == "icon") return {drawIcon(rest, colors, size)};
  if (kind == "text") return {drawWords(rest, colors, size)};
  if (kind == "art") return takeArt(rest, colors, size);
  bool lies = kind == "ground";
  // A prefix other than those above stays part of the name, which then matches no drawing and
  // throws.
  auto found = std::find_if(std::begin(kDrawings), std::end(kDrawings),
                            [&](auto& drawing) { return (lies ? rest : name) == drawing.name; });
  if (found == std::end(kDrawings)) throw std::runtime_error("no drawing " + name);
  if (lies) return drawOnGround(*found, colors, size);
  // Soft drawings are at most 128 wide, so the picture may be smaller than `size` and has to be
  // enlarged where it is shown.
  return {draw(found->svg, colors, found->isSoft ? std::min(size, 128.f) : size, found->tall)};
}

}  // namespace zaro::pack
