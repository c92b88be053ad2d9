/*
 * Reads a layout's JSON and builds its tree of nodes, parents before children. Each entry is made
 * by its kind and then given the attributes that kinds share, while animations are merely
 * collected as steps for the caller to play. The helpers let JSON exceptions through, and
 * loadLayout turns them into a log line and false.
 */
#include "develop/layout_file.h"

#include <nlohmann/json.hpp>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

using Json = nlohmann::json;

Vec2 pointOf(const Json& list) { return {list.at(0).get<float>(), list.at(1).get<float>()}; }
Size sizeOf(const Json& list) { return {list.at(0).get<float>(), list.at(1).get<float>()}; }
Color colorOf(const Json& list) {
  return {list.at(0).get<uint8_t>(), list.at(1).get<uint8_t>(), list.at(2).get<uint8_t>()};
}

Ref<Node> makeNode(const Json& entry) {
  std::string kind = entry.value("kind", "node");
  std::string text = entry.value("text", "");
  std::string picture = entry.contains("picture") ? g_load_ui + entry["picture"].get<std::string>() : "";
  Size size = entry.contains("size") ? sizeOf(entry["size"]) : Size();
  float textSize = entry.value("textSize", 24.f);
  if (kind == "picture") return createSprite(picture);
  if (kind == "nine") {
    // A nine without margins throws here, which makes the whole layout count as damaged.
    auto& margins = entry.at("margins");
    return createScale9Sprite(picture, {margins.at(0), margins.at(1), margins.at(2), margins.at(3)}, size);
  }
  if (kind == "text") return createMMLabel(text, textSize);
  if (kind == "rect") return make<ColorRect>(size, C3_WHITE, 255.f);
  if (kind == "list") return createListView(0, 0, size.width, size.height);
  if (kind == "button") {
    auto button = createButton(picture, "", {}, "", text, textSize);
    if (size.width > 0) button->setContentSize(size);
    if (picture.empty()) {
      auto ground = make<ColorRect>(size, colorOf(entry.value("ground", Json{60, 60, 60})), 255.f);
      button->addChild(ground, -1);
    }
    return button;
  }
  // An unknown kind is logged but still becomes a plain node, so its children are built and have a
  // parent.
  if (kind != "node") logError("a layout has a node of an unknown kind: %s", kind.c_str());
  auto node = make<MMNode>();
  node->setContentSize(size);
  return node;
}

void build(Node& parent, const Json& nodes) {
  for (auto& entry : nodes) {
    Ref<Node> node = makeNode(entry);
    node->setName(entry.value("name", ""));
    if (entry.contains("at")) node->setPosition(pointOf(entry["at"]));
    if (entry.contains("anchor")) node->setAnchor(pointOf(entry["anchor"]));
    // On a button the colour is meant for the title, not for the button node itself.
    if (entry.contains("color")) {
      auto* button = dynamic_cast<Button*>(node.get());
      (button ? static_cast<Node&>(button->title()) : *node).setColor(colorOf(entry["color"]));
    }
    node->setOpacity(entry.value("opacity", 255.f));
    node->setVisible(!entry.value("hidden", false));
    parent.addChild(node, entry.value("z", 0));
    if (entry.contains("nodes")) build(*node, entry["nodes"]);
  }
}

// What the entry leaves out stays an empty optional, and the animation then leaves that property
// alone.
LayoutStep stepOf(const Json& entry) {
  LayoutStep step{
      .node = entry.value("node", ""), .seconds = entry.value("seconds", 0.f), .call = entry.value("call", "")};
  if (entry.contains("to")) step.to = pointOf(entry["to"]);
  if (entry.contains("opacity")) step.opacity = entry["opacity"].get<float>();
  if (entry.contains("scale")) step.scale = entry["scale"].get<float>();
  return step;
}

}  // namespace

static std::optional<std::string> readLayout(const std::string& name) {
  return engine().files().read("layout/" + name + ".json");
}

std::vector<std::string> layoutPictures(const std::string& name) {
  std::vector<std::string> pictures;
  // A missing file is parsed as empty text, which is no valid JSON; with exceptions off, both
  // cases end as a discarded value and give an empty list.
  Json layout = Json::parse(readLayout(name).value_or(""), nullptr, false);
  if (layout.is_discarded()) return pictures;
  // Flattening turns nested entries into paths such as /nodes/0/nodes/2/picture, so one look at
  // the path's end finds pictures at any depth.
  layout = layout.flatten();
  for (auto& [path, value] : layout.items())
    if (path.ends_with("/picture")) pictures.push_back(g_load_ui + value.get<std::string>());
  return pictures;
}

bool loadLayout(Node& into, const std::string& name, LayoutAnimations& animations) {
  auto bytes = readLayout(name);
  if (!bytes) {
    logError("no layout %s", name.c_str());
    return false;
  }
  // Covers syntax errors as well as missing keys and wrong types. Nodes that were built before the
  // damaged entry stay in the node.
  try {
    Json layout = Json::parse(*bytes);
    into.setContentSize(sizeOf(layout.at("size")));
    build(into, layout.at("nodes"));
    if (layout.contains("animations")) {
      for (auto& [animation, steps] : layout["animations"].items())
        for (auto& step : steps) animations[animation].push_back(stepOf(step));
    }
  } catch (const Json::exception& error) {
    logError("the layout %s is damaged: %s", name.c_str(), error.what());
    return false;
  }
  return true;
}

}  // namespace zaro
