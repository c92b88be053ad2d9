// The player's record, as both ends hold it: numbers in it by name, what tells the other end that it has changed, and
// the application of what was told. What one end tells, the other end's record has afterwards.
#pragma once
#include <google/protobuf/message.h>

#include <memory>
#include <string_view>
#include <vector>

namespace zaro {

class SqlManager;
namespace proto {
class ChangeNotification;
class Drop;
class PlayerRes;
}  // namespace proto

// Numbers in messages by the names that change records use: "gold", "item3" (the fourth of `items`), "power" (in
// `unit`). 0 for what a message doesn't have.
double numberIn(const google::protobuf::Message& message, std::string_view field);
void setNumberIn(google::protobuf::Message& message, std::string_view field, double value);
const char* currencyField(int kind);  // of ServerPlayer; null for what isn't counted there

// The messages that tell who holds `known` what he must hear to hold `now`: change records for exactly the fields that
// differ, new heroes, the rise to a new level. The tables say what that gives.
std::vector<std::unique_ptr<google::protobuf::Message>> changesBetween(const proto::PlayerRes& known,
                                                                       const proto::PlayerRes& now,
                                                                       const SqlManager& tables);
// What `now` holds more than `known`, as a reward tells it: heroes, angels, items and currencies. `recovered`: energy
// that has come back by itself, and isn't counted.
std::vector<proto::Drop> gainsBetween(const proto::PlayerRes& known, const proto::PlayerRes& now,
                                      int64_t recovered = 0);
// False, and nothing changed, when the change holds fewer values than it names.
bool applyChange(proto::PlayerRes& record, const proto::ChangeNotification& change);

}  // namespace zaro
