/*
 * Keeps one target for each step, and the latest one set replaces the one before. The constructor
 * and the destructor set and clear the global pointer, so one manager is meant to live at a time.
 */
#include "widgets/guide_points.h"

#include "base/log.h"

namespace zaro {

NewGuideManager* g_newGuideManager = nullptr;

NewGuideManager::NewGuideManager() { g_newGuideManager = this; }
NewGuideManager::~NewGuideManager() { g_newGuideManager = nullptr; }

void NewGuideManager::setCheckPoint(int step, Node* node, const std::string& owner, std::function<void()> tapped) {
  if (step <= 0 || !node) return trace("no guide target for step %d of %s", step, owner.c_str());
  // An unknown step is only logged; its target is stored all the same.
  if (!hasStep(step)) logError("the guide has no step %d for a target of %s", step, owner.c_str());
  points_[step] = {node, owner, std::move(tapped)};
}

void NewGuideManager::tap(int step) const {
  if (!target(step)) return;
  auto tapped = points_.at(step).tapped;  // it may change the points
  tapped();
}

void NewGuideManager::clearSomePoints(const std::string& owner, bool all) {
  std::erase_if(points_, [&](auto& point) { return all || point.second.owner == owner; });
}

void NewGuideManager::clearPoint(int step) { points_.erase(step); }

// Null for a step without a point, and also once its node is gone, since points don't keep nodes
// alive.
Node* NewGuideManager::target(int step) const {
  auto found = points_.find(step);
  return found == points_.end() ? nullptr : found->second.node.get();
}

}  // namespace zaro
