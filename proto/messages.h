// Every message of the game by its id ("7_3001") and by its type name ("ArenaJoinReq").
#pragma once
#include <google/protobuf/message.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

using Message = google::protobuf::Message;

std::vector<const google::protobuf::FileDescriptor*> protoFiles();

// The id of a type. Of several, the first, or that of the given service. "" for types that don't travel by themselves.
const std::string& messageId(const google::protobuf::Descriptor* type, int service = 0);
template <class T>
const std::string& messageId() {
  return messageId(T::descriptor());
}

// Takes an id or a type name and gives the id; "" when there is no such message.
std::string findMessageId(std::string_view idOrName);
// An empty message of the type that travels under an id, or null.
std::unique_ptr<Message> newMessage(std::string_view id);

struct ServiceCommand {
  int service = 0, command = 0;
};
ServiceCommand splitMessageId(std::string_view id);
std::string joinMessageId(int service, int command);

}  // namespace zaro
