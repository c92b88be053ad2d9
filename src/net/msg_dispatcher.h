// Delivers server messages to whoever listens for them, and holds the one rule for server errors: a status other than
// 0 floats its text once and reaches only listeners that want errors.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "proto/messages.h"
#include "qx/event_target.h"

namespace zaro {

enum class ConnectEvent { Connected, Failed, Broken, Exception };

class MMMsgDispatcher {
 public:
  MMMsgDispatcher();

  // The signature of the method decides about errors: without a status parameter the listener is
  // called for status 0 only. Base may differ from Target, so a method inherited from a base class
  // can be given as well.
  template <class Reply, class Target, class Base>
  void addEventListener(Target* target, void (Base::*function)(const Reply&)) {
    for (auto& id : idsOf(Reply::descriptor())) {
      // The cast is unchecked. It holds because the ids come from Reply's own descriptor, so
      // onNetMessage() must be given a message of the type that belongs to its id.
      add(id, target, false,
          [=](const Message& message, int) { (target->*function)(static_cast<const Reply&>(message)); });
    }
  }
  // Called with any status.
  template <class Reply, class Target, class Base>
  void addEventListener(Target* target, void (Base::*function)(const Reply&, int status)) {
    for (auto& id : idsOf(Reply::descriptor())) {
      add(id, target, true,
          [=](const Message& message, int status) { (target->*function)(static_cast<const Reply&>(message), status); });
    }
  }
  void addEventListener(const google::protobuf::Descriptor* type, EventTarget* target,
                        const std::function<void(const Message&, int status)>& call) {
    // For callers that know the type only at run time. The call gets the plain Message and any
    // status, so it has to check the status itself.
    for (auto& id : idsOf(type)) add(id, target, true, call);
  }
  template <class Reply>
  void removeEventListener(EventTarget* target) {
    // Removes every entry of this target for the type, whichever overload added it.
    for (auto& id : idsOf(Reply::descriptor())) remove(id, target);
  }
  void removeEventTargetAll(EventTarget* target);
  void clearAll() { listeners_.clear(); }

  void setConnectHandler(std::function<void(ConnectEvent, int index)> handler) { connect_ = std::move(handler); }
  void onConnect(ConnectEvent event, int index);

  // `shown`: the error's text has been seen already.
  void onNetMessage(const std::string& id, const Message& message, int status, bool shown = false);
  size_t listenerCount() const { return listeners_.size(); }

 private:
  struct Listener {
    std::string id;
    // Not owned. It serves as the key for removal, so entries must be removed before the target
    // dies.
    EventTarget* target;
    bool wantsErrors;
    std::function<void(const Message&, int)> call;
    // Grows with each added listener and is never reused, not even after clearAll(), so it tells
    // two otherwise equal entries apart.
    uint64_t number;
  };
  static std::vector<std::string> idsOf(const google::protobuf::Descriptor* type);
  void add(const std::string& id, EventTarget* target, bool wantsErrors, std::function<void(const Message&, int)> call);
  void remove(const std::string& id, EventTarget* target);

  std::vector<Listener> listeners_;
  std::function<void(ConnectEvent, int)> connect_;
  uint64_t last_ = 0;
};

extern MMMsgDispatcher* g_socketListener;

}  // namespace zaro
