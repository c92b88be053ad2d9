/*
 * Walks what is on show, the running scene first and then the top node, and picks or describes
 * nodes. walk() leaves out a whole branch as soon as its root is hidden or fully transparent, so
 * findShown() and describeTree() see the same nodes. The pointers that findShown() gives own
 * nothing, so they hold only as long as the tree keeps those nodes.
 */
#include "engine/find.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>

#include "base/text.h"
#include "engine/director.h"
#include "engine/engine.h"

namespace zaro {
namespace {

void walk(Node* node, int depth, const std::function<void(Node*, int)>& visit) {
  if (!node || !node->isVisible() || node->opacity() <= 0) return;
  visit(node, depth);
  for (auto& child : node->children()) walk(child.get(), depth + 1, visit);
}

void walkAll(const std::function<void(Node*, int)>& visit) {
  walk(engine().director().runningScene(), 0, visit);
  walk(&engine().director().topNode(), 0, visit);
}

bool onScreen(const Node* node) {
  Size design = engine().designSize();
  return node->worldRect().overlaps({0, 0, design.width, design.height});
}

}  // namespace

std::vector<Node*> findShown(const std::string& what) {
  // For "OK#2" the name becomes "OK" and `wanted` 2, which picks found[1]. When the number comes
  // out as 0, the whole text, "#" included, is the name.
  size_t hash = what.rfind('#');
  size_t wanted = hash == std::string::npos ? 0 : size_t(toInt(what.substr(hash + 1)));
  std::string name = wanted ? what.substr(0, hash) : what;
  std::vector<Node*> byName, byText;
  walkAll([&](Node* node, int) {
    if (!onScreen(node)) return;
    if (node->name() == name) byName.push_back(node);
    else if (std::string text = node->shownText(); !text.empty() && text.find(name) != std::string::npos)
      byText.push_back(node);
  });
  // Texts count only when no node has the name itself.
  auto& found = byName.empty() ? byText : byName;
  // The walk meets parents before children and the top node last; reversed, later ones come first.
  std::reverse(found.begin(), found.end());
  if (wanted) return wanted <= found.size() ? std::vector{found[wanted - 1]} : std::vector<Node*>();
  return found;
}

std::string className(const Node& node) {
  // The demangled name is allocated with malloc, hence std::free(), which takes null as well.
  char* type = abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, nullptr);
  std::string kind = type ? type : "?";
  std::free(type);
  size_t colon = kind.rfind(':');
  return colon == std::string::npos ? kind : kind.substr(colon + 1);
}

std::string describeTree() {
  std::string lines;
  walkAll([&](Node* node, int depth) {
    Rect r = node->worldRect();
    lines += std::string(size_t(depth) * 2, ' ') + className(*node);
    if (!node->name().empty()) lines += " \"" + node->name() + "\"";
    lines += format(" %.0f,%.0f %.0fx%.0f", double(r.x), double(r.y), double(r.width), double(r.height));
    if (std::string text = node->shownText(); !text.empty()) lines += " '" + text + "'";
    lines += '\n';
  });
  return lines;
}

}  // namespace zaro
