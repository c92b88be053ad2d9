// Puts an SVG drawing together: shapes in order, and the gradients and filters they name.
#pragma once
#include <string>
#include <utility>
#include <vector>

namespace zaro::pack {

// The colours of one material, from light to dark, and the outline of texts on it.
struct Tone {
  const char *light, *middle, *dark, *outline;
};
// gold, blue, green, red, purple, grey, navy, ...; white to red also as the qualities 1 to 6. Throws for others.
const Tone& tone(const std::string& name);
// A colour (#rrggbb), or the light colour of a tone.
std::string color(const std::string& name);

// `share` of the way from one #rrggbb to another.
std::string blend(const std::string& from, const std::string& to, double share);

class Svg {
 public:
  Svg(double width, double height) : width_(width), height_(height) {}

  using Stops = std::vector<std::pair<double, std::string>>;  // place, "colour" or "colour opacity"
  std::string vertical(const Stops& stops) { return linear("x1='0' y1='0' x2='0' y2='1'", stops); }
  std::string horizontal(const Stops& stops) { return linear("x1='0' y1='0' x2='1' y2='0'", stops); }
  std::string radial(const Stops& stops, double cx = 0.5, double cy = 0.5, double r = 0.5);
  std::string of(const Tone& tone) { return vertical({{0, tone.light}, {0.5, tone.middle}, {1, tone.dark}}); }
  std::string gold() { return vertical({{0, "#fff1bd"}, {0.45, "#e3b25a"}, {1, "#8a5a1e"}}); }
  std::string shadow(double blur, double down, double strength);  // for filter=

  [[gnu::format(printf, 2, 3)]] void add(const char* format, ...);
  void rect(double x, double y, double w, double h, double r, const std::string& fill, const std::string& more = "");
  void circle(double x, double y, double r, const std::string& fill, const std::string& more = "");

  bool empty() const { return body_.empty(); }
  std::string document() const;

 private:
  std::string linear(const char* direction, const Stops& stops);
  std::string define(const std::string& element, const std::string& attributes, const std::string& content);

  double width_, height_;
  std::string definitions_, body_;
  int count_ = 0;
};

}  // namespace zaro::pack
