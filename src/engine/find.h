// Finds what a player sees: nodes by their name or by the text they show. For scripted play and tests.
#pragma once
#include <string>
#include <vector>

#include "engine/node.h"

namespace zaro {

// Visible nodes whose name is `what` or whose text holds it, front ones first. "NAME#2" leaves only the second.
std::vector<Node*> findShown(const std::string& what);
inline bool isShown(const std::string& what) { return !findShown(what).empty(); }

// Its class, without the namespace.
std::string className(const Node& node);

// One line a visible node: depth, class, name, rectangle, text.
std::string describeTree();

}  // namespace zaro
