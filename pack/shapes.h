// The game's kit: panels, buttons, frames, bars, badges, symbols and texts, drawn as SVG by layer kind.
// docs/pictures.md lists the kinds with their words.
#pragma once
#include <string>
#include <unordered_map>

#include "pack/art_list.h"
#include "pack/svg.h"

namespace zaro::pack {

// The 4,000 symbols by name: SVG in a square of 512.
class Symbols {
 public:
  // Names from a file may begin with a folder of their own; its drawings have sides of `side`.
  void add(const std::string& jsonFile, const std::string& folder = "", double side = 512);
  const std::string& get(const std::string& name) const;  // throws when there is none

 private:
  std::unordered_map<std::string, std::string> bodies_;
};

// False when the kit has no such kind.
bool drawShape(Svg& svg, const Layer& layer, const Box& box, const Symbols& symbols);

}  // namespace zaro::pack
