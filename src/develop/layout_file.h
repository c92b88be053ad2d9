// Screens that are put together in a file, data/layout/<name>.json:
//
//   {"size": [400, 240],
//    "nodes": [{"name": "ok", "kind": "button", "at": [200, 40], "picture": "btn_green.png", "text": "好"}],
//    "animations": {"open": [{"node": "ok", "seconds": 0.2, "to": [200, 60], "call": "up"}]}}
//
// Kinds: node, picture, nine (a picture with "margins" that stretches to its "size"), text, button, rect, list. What
// each may have: "at", "size", "anchor", "z", "color" ([r, g, b]), "opacity", "hidden", "text", "textSize", and "nodes"
// of its own. A button without a picture is a plain area of its "ground" ([r, g, b]). The steps of an animation follow
// each other; each may move ("to"), fade ("opacity") and "scale" its node, and "call" a name.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/node.h"

namespace zaro {

struct LayoutStep {
  std::string node;
  float seconds = 0;
  std::optional<Vec2> to;
  std::optional<float> opacity, scale;
  std::string call;  // told at the step's end
};
using LayoutAnimations = std::map<std::string, std::vector<LayoutStep>>;

// Builds what the file names into the node, which takes the layout's size. False, with a line in the log, when there is
// no such file or it is damaged.
bool loadLayout(Node& into, const std::string& name, LayoutAnimations& animations);

std::vector<std::string> layoutPictures(const std::string& name);  // that it shows

}  // namespace zaro
