// One player as the development server keeps it: a set of records by their message type. Each feature keeps its own
// type here; nobody shares a big one.
//
// Answers edit the player's record and are done: what differs afterwards is told to the client (proto/player_record.h).
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "proto/asset_type.h"
#include "proto/drop.pb.h"
#include "proto/record.pb.h"
#include "proto/units.pb.h"

namespace zaro::server {

class GameServer;
using Drops = std::vector<proto::Drop>;

// What daily tasks count, by their kind in event_info.
enum class Deed {
  Campaign = 6,
  Arena = 7,
  Elite = 8,
  Trial = 9,
  SkillUp = 10,
  BuyGold = 11,
  BuyEnergy = 13,
  Summon = 14,
  Donate = 15
};

class Player {
 public:
  Player(GameServer& server, int64_t id) : server_(server), id_(id) {}

  int64_t id() const { return id_; }

  // The player's own record as the login sends it: currencies, heroes, bag, stages.
  proto::PlayerRes& record() { return state<proto::PlayerRes>(); }
  proto::ServerPlayer& info() { return *record().mutable_player(); }
  const proto::ServerPlayer& info() const { return state<proto::PlayerRes>().player(); }

  // What a feature remembers of this player: made empty when first asked for, and kept after every answer that may have
  // changed it. To read many players, take `const Player&`: those aren't searched for changes.
  template <class Record>
  Record& state() {
    Kept& kept = find(Record::default_instance());
    kept.touched = touched_ = true;
    return static_cast<Record&>(*kept.message);
  }
  template <class Record>
  const Record& state() const {
    return static_cast<const Record&>(*find(Record::default_instance()).message);
  }

  // --- what the player owns; null when it isn't there
  proto::ServerHero* hero(int entry);
  proto::ServerAngel* angel(int kind);
  proto::StageRecord* stage(int entry);
  proto::StageRecord& makeStage(int entry);
  int64_t amount(int kind, int refer = 0);  // of a currency or an item
  std::string vipPrivilege(int row);        // what the VIP level brings, by a row of vip_info; "1" for what it allows

  // --- prices. They give 0, or the status of the refusal and take nothing.
  int pay(int kind, int64_t amount, int refer = 0);
  int payItem(int entry, int64_t amount) { return pay(ITEM_TYPE, amount, entry); }

  // --- rewards. They come back as the client shows them: a hero that is owned already has become soul stones.
  Drops give(const Drops& rewards);
  void give(int kind, int64_t amount, int refer = 0);
  proto::ServerHero& addHero(int entry, int level = 1, int star = 0, int quality = 10);
  proto::ServerAngel& addAngel(int kind, int star = 1, int level = 1);
  // Work out anew what a hero, or each of them, is worth after a change.
  void refresh(proto::ServerHero& hero);
  void refreshHeroes();
  void growHero(proto::ServerHero& hero, int64_t xp);
  void growAngel(proto::ServerAngel& angel, int64_t xp);

  void did(Deed deed, int times = 1);  // for the day's tasks

  // Energy comes back, and with a new day all counters begin anew. Runs before every message of the player, and at
  // 05:00 for who is away.
  void passTime();
  void comes();  // he is there: some things count the days on which he is
  static int energyCap(int level) { return 100 + level; }

 private:
  friend class PlayerStore;
  void growPlayer(int64_t xp);
  void growNobility();
  void addItem(int entry, int64_t amount);

  struct Kept {
    std::unique_ptr<google::protobuf::Message> message;
    std::string saved;  // its bytes when it was last written
    bool touched = false;
  };
  Kept& find(const google::protobuf::Message& kind) const;

  GameServer& server_;
  int64_t id_;
  bool touched_ = false;  // any of its records
  mutable std::map<const google::protobuf::Descriptor*, Kept> records_;
  mutable std::map<std::string, std::string> unread_;  // as read from the file, until somebody asks
};

}  // namespace zaro::server
