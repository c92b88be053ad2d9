// One player as the development server keeps it: a set of records by their message type. Each feature keeps its own
// type here; nobody shares a big one.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "proto/login.pb.h"

namespace zaro::server {

class Player {
 public:
  explicit Player(int64_t id) : id_(id) {}

  int64_t id() const { return id_; }

  // The player's own record as the login sends it: currencies, heroes, bag, stages.
  proto::PlayerRes& record() { return state<proto::PlayerRes>(); }
  proto::ServerPlayer& info() { return *record().mutable_player(); }

  // What a feature remembers of this player. Made empty when first asked for, saved after every answer.
  template <class Record>
  Record& state() {
    return static_cast<Record&>(find(Record::default_instance()));
  }

 private:
  friend class PlayerStore;
  google::protobuf::Message& find(const google::protobuf::Message& kind);

  struct Kept {
    std::unique_ptr<google::protobuf::Message> message;
    std::string saved;  // its bytes when it was last written
  };
  int64_t id_;
  std::map<std::string, Kept> records_;
  std::map<std::string, std::string> unread_;  // as read from the file, until somebody asks
};

}  // namespace zaro::server
