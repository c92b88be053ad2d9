/*
 * Keeps callbacks for scenes and layers in two lists and calls the fitting ones when a node enters
 * or leaves. Registration ends in add(), a report in hit(). Since hit() walks over a copy, a
 * hooker may add or drop entries while it runs.
 */
#include "develop/ui_hooker.h"

#include <algorithm>

#include "qx/release_hook.h"

namespace zaro {

CCSUIHooker* QXCCSUIHooker = nullptr;

CCSUIHooker::CCSUIHooker() { dropWithTarget<QXCCSUIHooker, &CCSUIHooker::unHookerWithTarget>(); }
CCSUIHooker::~CCSUIHooker() = default;

void CCSUIHooker::add(Entries& entries, const std::string& name, EventTarget* target, Hooker hooker) {
  if (!hooker) return;
  if (target) target->markListening();
  // The number is unique over both lists, so hit() can find an entry again even after the vector
  // has moved its elements.
  entries.push_back({name, target, std::move(hooker), ++last_});
}

void CCSUIHooker::hookerSceneWithName(const std::string& name, EventTarget* target, Hooker hooker) {
  add(scenes_, name, target, std::move(hooker));
}
void CCSUIHooker::hookerLayerWithName(const std::string& name, EventTarget* target, Hooker hooker) {
  add(layers_, name, target, std::move(hooker));
}
void CCSUIHooker::unHookerWithSceneName(const std::string& name) {
  std::erase_if(scenes_, [&](auto& entry) { return entry.name == name; });
}
void CCSUIHooker::unHookerWithLayerName(const std::string& name) {
  std::erase_if(layers_, [&](auto& entry) { return entry.name == name; });
}
void CCSUIHooker::unHookerWithTarget(EventTarget* target) {
  // A null target drops nothing; entries without a target go only by their name.
  for (auto* entries : {&scenes_, &layers_})
    std::erase_if(*entries, [&](auto& entry) { return target && entry.target == target; });
}

// First the hookers of this name, then those of all names. One that was dropped meanwhile isn't called, and a new one
// only with the next hit.
void CCSUIHooker::hit(const Entries& entries, const std::string& name, bool enters, Node& node) {
  Entries called;
  std::copy_if(entries.begin(), entries.end(), std::back_inserter(called),
               [&](auto& entry) { return entry.name == name || entry.name.empty(); });
  // Stable, so each of the two groups keeps its order of registration.
  std::stable_partition(called.begin(), called.end(), [](auto& entry) { return !entry.name.empty(); });
  for (auto& entry : called) {
    bool still = std::any_of(entries.begin(), entries.end(), [&](auto& it) { return it.number == entry.number; });
    if (still) entry.call(name, enters, node);
  }
}

}  // namespace zaro
