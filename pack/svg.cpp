/*
 * Builds an SVG document as text and supplies the colours for it. An Svg gathers shapes and
 * definitions in two separate strings: a gradient or shadow is stored by define, which returns a
 * reference to put into the fill or filter of a shape, and document joins both strings. The free
 * functions look up tones and mix colours. Text goes in as it is, without escaping, so callers
 * must pass valid SVG.
 */
#include "pack/svg.h"

#include <cstdarg>
#include <map>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {

const Tone& tone(const std::string& name) {
  // The table lives until the program ends, so the returned references stay valid.
  static const std::map<std::string, Tone> tones = {
      {"gold", {"#ffe08a", "#f0a02c", "#a9560d", "#4a2305"}},
      {"blue", {"#8ecdff", "#2f80cf", "#174a86", "#0b2748"}},
      {"green", {"#a8ec7c", "#3fa23a", "#1a5a22", "#0d3010"}},
      {"red", {"#ff9d85", "#d63a28", "#7c150e", "#400805"}},
      {"purple", {"#deb0ff", "#8b48cf", "#451a74", "#260b45"}},
      {"grey", {"#cfd8e4", "#7d8a9c", "#434e5e", "#1d242e"}},
      {"navy", {"#3f5d92", "#24385c", "#111c33", "#050a14"}},
      {"ivory", {"#ffffff", "#fff3d2", "#e0b978", "#2a1508"}},
      {"bronze", {"#f5c79a", "#b8713a", "#613113", "#2e1305"}},
      {"silver", {"#ffffff", "#c3cfdd", "#6d7b8e", "#232b36"}},
      {"pink", {"#ffc9e4", "#ec6aa8", "#8f2460", "#4a0f30"}},
      {"teal", {"#a6fff0", "#27b5a4", "#0c5a5c", "#062d30"}},
      {"wood", {"#b98a58", "#7b4f2b", "#3f2412", "#1e0f06"}},
      {"paper", {"#fff6dc", "#ead6a8", "#c4a46c", "#4a3210"}},
      {"flame", {"#ffe066", "#ff4a1c", "#a01808", "#3a0804"}},
      {"black", {"#3a4250", "#161b24", "#05070a", "#000000"}},
  };
  static const char* const qualities[] = {"silver", "green", "blue", "purple", "gold", "red"};
  // "1" is silver and "6" red. Only a single digit counts as a quality; "7" or "12" is looked up
  // as a name and throws.
  bool quality = name.size() == 1 && name[0] >= '1' && name[0] <= '6';
  auto it = tones.find(quality ? qualities[name[0] - '1'] : name);
  if (it == tones.end()) throw std::runtime_error("no tone " + name);
  return it->second;
}

// What begins with "#" is passed on unchecked.
std::string color(const std::string& name) { return name.starts_with("#") ? name : tone(name).light; }

// Each channel is mixed on its own and rounded: halfway from #000000 to #ff8000 is #804000. Both
// colours need six digits, and `share` must lie between 0 and 1, or a channel could spill over
// into its neighbour.
std::string blend(const std::string& from, const std::string& to, double share) {
  auto a = std::stoul(from.substr(1), nullptr, 16), b = std::stoul(to.substr(1), nullptr, 16);
  unsigned long mixed = 0;
  for (int shift : {16, 8, 0}) {
    double x = double(a >> shift & 255), y = double(b >> shift & 255);
    mixed = mixed << 8 | static_cast<unsigned long>(x + (y - x) * share + 0.5);
  }
  // Six places with leading zeros, or a colour with little red would come out too short.
  return format("#%06lx", mixed);
}

std::string Svg::define(const std::string& element, const std::string& attributes, const std::string& content) {
  // Numbers go up within one drawing, so no two definitions share an id; another Svg begins again
  // at d1.
  std::string id = "d" + toText(++count_);
  definitions_ += "<" + element + " id='" + id + "' " + attributes + ">" + content + "</" + element + ">";
  return "url(#" + id + ")";
}

static std::string stopElements(const Svg::Stops& stops) {
  std::string text;
  for (auto& [place, value] : stops) {
    // "#000000 0.4" gives colour and opacity; a colour alone is opaque.
    auto parts = split(value, " ");
    text += format("<stop offset='%g' stop-color='%s' stop-opacity='%s'/>", place, parts[0].c_str(),
                   parts.size() > 1 ? parts[1].c_str() : "1");
  }
  return text;
}

std::string Svg::linear(const char* direction, const Stops& stops) {
  return define("linearGradient", direction, stopElements(stops));
}

std::string Svg::radial(const Stops& stops, double cx, double cy, double r) {
  // Centre and radius are shares of the shape's box, as SVG takes them by default, so 0.5 is its
  // middle.
  return define("radialGradient", format("cx='%g' cy='%g' r='%g'", cx, cy, r), stopElements(stops));
}

std::string Svg::shadow(double blur, double down, double strength) {
  // The area reaches beyond the shape, 20 percent on top and at the sides and 30 below, where the
  // shadow falls; what lies outside is cut off. The blurred and shifted outline is weakened by
  // `strength`, filled with black and laid under the shape.
  return define(
      "filter", "x='-20%' y='-20%' width='140%' height='150%'",
      format("<feGaussianBlur in='SourceAlpha' stdDeviation='%g'/><feOffset dy='%g'/><feComponentTransfer result='s'>"
             "<feFuncA type='linear' slope='%g'/></feComponentTransfer><feFlood flood-color='#000'/>"
             "<feComposite in2='s' operator='in'/><feMerge><feMergeNode/><feMergeNode in='SourceGraphic'/></feMerge>",
             blur, down, strength));
}

void Svg::add(const char* text, ...) {
  va_list args;
  va_start(args, text);
  // The text is a printf format, so a percent sign of its own must be written twice. One inside an
  // argument, like a fill, does no harm.
  body_ += formatList(text, args);
  va_end(args);
}

void Svg::rect(double x, double y, double w, double h, double r, const std::string& fill, const std::string& more) {
  // `more` takes further attributes, such as a stroke or a filter, ready written.
  add("<rect x='%g' y='%g' width='%g' height='%g' rx='%g' fill='%s' %s/>", x, y, w, h, r, fill.c_str(), more.c_str());
}

void Svg::circle(double x, double y, double r, const std::string& fill, const std::string& more) {
  add("<circle cx='%g' cy='%g' r='%g' fill='%s' %s/>", x, y, r, fill.c_str(), more.c_str());
}

std::string Svg::document() const {
  // Because definitions are kept apart, a gradient may be made at any time, even between two
  // shapes, and still stands before all that use it.
  return format("<svg xmlns='http://www.w3.org/2000/svg' width='%g' height='%g' viewBox='0 0 %g %g'><defs>", width_,
                height_, width_, height_) +
         definitions_ + "</defs>" + body_ + "</svg>";
}

}  // namespace zaro::pack
