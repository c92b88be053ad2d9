/*
 * Finds message types by id or name, and ids by type, from an index built once out of the compiled
 * descriptors. The ids stand in the `id` option of each type, which may have several or none. A
 * lookup that fails gives an empty string or null rather than an error, so callers have to check.
 */
#include "proto/messages.h"

#include <google/protobuf/descriptor.h>

#include <map>
#include <unordered_map>

#include "base/text.h"
#include "proto/options.pb.h"

namespace zaro {
namespace {

struct Index {
  // std::less<> lets a string_view be looked up without making a string of it.
  std::map<std::string, const google::protobuf::Descriptor*, std::less<>> byId;
  std::map<std::string, std::string, std::less<>> idOfName;
  std::unordered_map<const google::protobuf::Descriptor*, std::vector<std::string>> idsOfType;

  Index() {
    for (auto* file : protoFiles())
      for (int i = 0; file && i < file->message_type_count(); ++i) add(file->message_type(i));
  }

  void add(const google::protobuf::Descriptor* type) {
    auto& options = type->options();
    for (int i = 0; i < options.ExtensionSize(proto::id); ++i) {
      const std::string& id = options.GetExtension(proto::id, i);
      byId.emplace(id, type);  // the build sees to it that no two share one
      // emplace keeps what is there, so a type with several ids is found by name under its first.
      idOfName.emplace(type->name(), id);
      idsOfType[type].push_back(id);
    }
  }
};

const Index& index() {
  // Built at the first call, and only once even when several threads make it.
  static const Index index;
  return index;
}

}  // namespace

const std::string& messageId(const google::protobuf::Descriptor* type, int service) {
  // The function returns a reference, so the empty answer has to outlive the call.
  static const std::string none;
  auto found = index().idsOfType.find(type);
  if (found == index().idsOfType.end()) return none;
  for (auto& id : found->second)
    if (!service || splitMessageId(id).service == service) return id;
  return none;
}

std::string findMessageId(std::string_view idOrName) {
  if (index().byId.contains(idOrName)) return std::string(idOrName);
  auto found = index().idOfName.find(idOrName);
  return found == index().idOfName.end() ? std::string() : found->second;
}

std::unique_ptr<Message> newMessage(std::string_view id) {
  auto found = index().byId.find(id);
  if (found == index().byId.end()) return nullptr;
  // The factory keeps the prototype; New() makes a separate message that the caller owns.
  auto* prototype = google::protobuf::MessageFactory::generated_factory()->GetPrototype(found->second);
  return std::unique_ptr<Message>(prototype->New());
}

ServiceCommand splitMessageId(std::string_view id) {
  // "7_3001" gives service 7 and command 3001. Without an underscore both are 0.
  size_t line = id.find('_');
  if (line == std::string_view::npos) return {};
  return {int(toInt(id.substr(0, line))), int(toInt(id.substr(line + 1)))};
}

std::string joinMessageId(int service, int command) { return format("%d_%d", service, command); }

}  // namespace zaro
