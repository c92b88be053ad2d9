// Numbers in messages by the names that change records use: "gold", "item3" (the fourth of `items`), "power" (in
// `unit`).
#pragma once
#include <google/protobuf/message.h>

#include <string_view>

namespace zaro::server {

double numberIn(const google::protobuf::Message& message, std::string_view field);  // 0 for what it doesn't have
void setNumberIn(google::protobuf::Message& message, std::string_view field, double value);

}  // namespace zaro::server
