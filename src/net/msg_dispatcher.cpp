/*
 * Keeps a flat list of listeners, each with a message id, and passes an incoming message to those
 * whose id matches, in the order they were added. A reply type may carry several ids and then gets
 * one entry for each. Delivery works on a copy of the matching entries, so listeners may come and
 * go while it runs.
 */
#include "net/msg_dispatcher.h"

#include <algorithm>

#include "base/log.h"
#include "net/net_manager.h"
#include "proto/options.pb.h"
#include "qx/release_hook.h"
#include "services/data_manager.h"

namespace zaro {

MMMsgDispatcher* g_socketListener = nullptr;

MMMsgDispatcher::MMMsgDispatcher() { dropWithTarget<g_socketListener, &MMMsgDispatcher::removeEventTargetAll>(); }

std::vector<std::string> MMMsgDispatcher::idsOf(const google::protobuf::Descriptor* type) {
  std::vector<std::string> ids;
  for (int i = 0; i < type->options().ExtensionSize(proto::id); ++i)
    ids.push_back(type->options().GetExtension(proto::id, i));
  if (ids.empty()) logError("%s has no message id", type->name().c_str());
  return ids;
}

void MMMsgDispatcher::add(const std::string& id, EventTarget* target, bool wantsErrors,
                          std::function<void(const Message&, int)> call) {
  listeners_.push_back({id, target, wantsErrors, std::move(call), ++last_});
  // A listener without a target is allowed; it can only be removed under a null target or by
  // clearAll().
  if (target) target->markListening();
}

void MMMsgDispatcher::remove(const std::string& id, EventTarget* target) {
  std::erase_if(listeners_, [&](auto& listener) { return listener.id == id && listener.target == target; });
}

void MMMsgDispatcher::removeEventTargetAll(EventTarget* target) {
  std::erase_if(listeners_, [&](auto& listener) { return listener.target == target; });
}

void MMMsgDispatcher::onConnect(ConnectEvent event, int index) {
  if (auto handler = connect_) handler(event, index);
}

void MMMsgDispatcher::onNetMessage(const std::string& id, const Message& message, int status, bool shown) {
  trace("[MMMsgDispatcher:onNetMessage] key=%s, status=%d", id.c_str(), status);
  // Calls may add or remove listeners, which would upset a loop over listeners_ itself. Those
  // added meanwhile don't get this message.
  std::vector<Listener> concerned;
  std::copy_if(listeners_.begin(), listeners_.end(), std::back_inserter(concerned),
               [&](auto& listener) { return listener.id == id; });
  for (auto& listener : concerned) {
    // An earlier call may have removed this one, and its target may be gone. The number is
    // compared, not the target, so one removed and added anew isn't mistaken for the old entry.
    bool there =
        std::any_of(listeners_.begin(), listeners_.end(), [&](auto& l) { return l.number == listener.number; });
    if (!there) continue;
    if (status != 0 && !listener.wantsErrors && !shown) {
      // With two listeners that don't want errors, the first floats the text and the second finds
      // it shown; neither is called.
      shown = true;
      if (auto& floatText = g_socketManager->display.floatText)
        floatText(g_dataManager->getErrorMessage(status).content);
    }
    if (status == 0 || listener.wantsErrors) listener.call(message, status);
  }
}

}  // namespace zaro
