// The development server: the other end of every connection of the client, on loopback.
//
// Each file in server/answers/ answers the messages of one feature and registers them in one function that is named
// after the file (arena.cpp: void answerArena(GameServer&)):
//
//   server.on<BuyGoldReq, BuyGoldRes>([](Session& session, const BuyGoldReq& request, BuyGoldRes& reply) {
//     ...
//     return 0;  // or the status of a refusal
//   });
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <unordered_map>

#include "base/text.h"
#include "base/wire.h"
#include "proto/messages.h"
#include "server/player_store.h"
#include "server/rules/unit_rules.h"
#include "server/web_folder.h"
#include "tables/calendar.h"
#include "tables/sql_manager.h"

namespace zaro {
class BattlePrototype;
}

namespace zaro::server {

class GameServer;

inline constexpr int64_t kTimeZone = 8 * 3600;

// One connection of a client, and the player who logged in over it.
class Session {
 public:
  GameServer& server;
  Player* player = nullptr;

  int service = 0;        // that the message being answered came on
  uint32_t district = 0;  // the game server that the player has chosen

  // Sent after the reply, and after what has changed of the player; on the given service where it travels on several.
  void push(const Message& message, int service = 0);
  const proto::PlayerRes& tellAll();  // the player's whole record; from then on the client is told every change
  void kick(int reason);              // a KickNtf::Reason
  void sendBytes(std::string bytes);  // as they are, for tests of damaged messages

  explicit Session(GameServer& server) : server(server) {}

 private:
  friend class GameServer;
  std::function<void(std::string bytes)> send_;
  std::string news(std::string reply);  // with what has changed since the last one
  // The last answers to each kind of request that counts once.
  void remember(const Message& request, const Message& reply);
  bool repeat(const Message& request, Message& reply, bool overNewLine) const;  // if it is the same one again
  uint32_t first_ = 0, number_ = 0;  // of the first request that came over this line, and of the one being answered
  std::optional<proto::PlayerRes> known_;  // what the client has been told of its player
  std::string pushes_;
};

struct ServerOptions {
  std::string folder;              // where the server keeps its players and its certificate
  std::string resources = "res/";  // tables and files that clients get
  int gamePort = 0;                // 0: any free port
  int directoryPort = 0;
  int httpPort = 0;
  bool tls = true;
  std::function<double()> clock;  // seconds since 1970; the device's when empty
};

class GameServer {
 public:
  explicit GameServer(ServerOptions options);
  ~GameServer();

  int gamePort() const;
  int directoryPort() const;
  int httpPort() const;
  std::string certificate() const;  // the PEM file that clients trust
  const std::string& resources() const { return options_.resources; }

  // The other end fails: connections break, and new ones are refused until start.
  void stop();
  void start();
  void setDelay(double seconds);                               // every answer comes so much later
  void spoil(std::function<void(std::string& bytes)> change);  // ... arrives otherwise than it was sent; null: no more
  bool sendLate();                                             // delayed answers that are due; false: there are none

  template <class Request, class Reply>
  void on(std::function<int(Session&, const Request&, Reply&)> answer) {
    for (auto& id : idsOf(Request::descriptor())) {
      answers_[id] = [answer](Session& session, const Message& request, Message& reply) {
        return answer(session, static_cast<const Request&>(request), static_cast<Reply&>(reply));
      };
    }
  }
  // For what can be done once: a fight, an attack. Who asks for the same again hasn't heard the answer, and gets that
  // one in place of the refusal.
  template <class Request, class Reply>
  void once(std::function<int(Session&, const Request&, Reply&)> answer) {
    on<Request, Reply>([answer](Session& session, const Request& request, Reply& reply) {
      int refused = answer(session, request, reply);
      if (!refused) session.remember(request, reply);
      return refused && session.repeat(request, reply, false) ? 0 : refused;
    });
  }
  // For news that are told once. A client whose line broke asks the same question again over the next one, maybe hours
  // later: `update` tells what else the answer holds as it is by then.
  template <class Request, class Reply>
  void tellOnce(std::function<int(Session&, const Request&, Reply&)> answer,
                std::function<void(Session&, Reply&)> update = {}) {
    on<Request, Reply>([answer, update](Session& session, const Request& request, Reply& reply) {
      bool isKnown = session.repeat(request, reply, true);
      if (isKnown && !update) return 0;
      int refused = 0;
      if (isKnown) update(session, reply);
      else refused = answer(session, request, reply);
      if (!refused) session.remember(request, reply);
      return refused;
    });
  }
  // Messages that have no reply. More than one may hear the same.
  template <class Request>
  void hear(std::function<void(Session&, const Request&)> handler) {
    for (auto& id : idsOf(Request::descriptor())) {
      heard_[id].push_back([handler](Session& session, const Message& request) {
        handler(session, static_cast<const Request&>(request));
      });
    }
  }
  // What the store has sold to a player.
  void onPurchase(std::function<void(Session&, const std::string& product)> credit) { purchase_ = std::move(credit); }
  // Runs for every player who logs in, before the record is sent: daily resets, new features' first records.
  void onLogin(std::function<void(Player&)> hook) { loginHooks_.push_back(std::move(hook)); }
  // Runs when a client has been told its player's whole record: at its start, with a new day, after a broken link, and
  // whenever it was in doubt. For what the server tells by itself.
  void onRecordTold(std::function<void(Session&)> hook) { toldHooks_.push_back(std::move(hook)); }
  void tellNews(Session& session);
  void login(Session& session, Player& player);
  // Runs for every player when a new day has begun (05:00), whether or not he is there: what counts by the day begins
  // anew. Made-up ones have no days of their own.
  void onNewDay(std::function<void(Player&)> hook) { dayHooks_.push_back(std::move(hook)); }
  void beginDay(Player& player);
  // Runs for a player with the first message of each day on which he is there.
  void onFirstVisit(std::function<void(Player&)> hook) { visitHooks_.push_back(std::move(hook)); }
  void visits(Player& player);
  // What a feature gives to all heroes of a player, beside what each hero has (Player::refreshHeroes after a change).
  void onStrength(std::function<void(Player&, proto::UnitAttributes&)> hook) {
    strengthHooks_.push_back(std::move(hook));
  }
  proto::UnitAttributes strengthOf(Player& player);
  // Runs whenever the clock has moved on, whether or not anybody asks something. Returns whether something happened.
  void onTime(std::function<bool()> hook) { timeHooks_.push_back(std::move(hook)); }
  void passTime();  // by itself every second, unless the clock is another's

  WebFolder& web() { return *web_; }
  const std::string& tableDigests();  // of the tables that clients must have as well
  SqlManager& tables() { return tables_; }
  PlayerStore& players() { return *players_; }
  Row row(const std::string& table, const std::string& column, int64_t value);
  Row row(const std::string& table, const std::string& column, int64_t value, const std::string& column2,
          int64_t value2);
  const RowList& table(const std::string& name);    // whole, read once
  const std::string& text(const std::string& key);  // a constant of the table `variables`
  int64_t variable(const std::string& key) { return toInt(text(key)); }
  const UnitRules& units() const { return *units_; }
  BattlePrototype& battles() { return *battles_; }  // for fights that are run here
  std::mt19937& random() { return *random_; }       // what players do draws from one stream; the rest, see OwnStream
  int64_t now() const;                              // whole seconds
  GameDay today() const { return {now(), kTimeZone}; }
  int64_t nextDay() const { return today().ends(); }
  // Whether the day that ends at this time still goes on. A clock that was set back begins today anew, unless it was
  // only corrected by some minutes.
  bool isToday(int64_t end) const { return end > now() && end <= now() + GameDay::kLength + 3600; }
  Session* sessionOf(int64_t player);
  void eachSession(const std::function<void(Session&)>& call);  // of players who are in the game

  // For tests: runs a call on the server's thread and waits for it.
  void perform(const std::function<void()>& call);

 private:
  struct Network;
  friend struct Network;
  friend class OwnStream;
  static std::vector<std::string> idsOf(const google::protobuf::Descriptor* type);
  void handle(Session& session, const WireFrame& frame);
  std::string buy(const std::string& form);  // gives the order's number
  void tellEverybody(Session* asker = nullptr, std::string answer = {});

  ServerOptions options_;
  SqlManager tables_;
  std::unique_ptr<UnitRules> units_;
  std::unique_ptr<BattlePrototype> battles_;
  std::unique_ptr<PlayerStore> players_;
  std::unique_ptr<WebFolder> web_;
  std::string digests_;
  std::map<std::string, std::function<int(Session&, const Message&, Message&)>> answers_;
  std::map<std::string, std::vector<std::function<void(Session&, const Message&)>>> heard_;
  std::vector<std::function<void(Player&)>> loginHooks_, dayHooks_, visitHooks_;
  std::vector<std::function<void(Player&, proto::UnitAttributes&)>> strengthHooks_;
  std::vector<std::function<void(Session&)>> toldHooks_;
  std::vector<std::function<bool()>> timeHooks_;
  int64_t passed_ = 0;   // the time that timeHooks_ have seen
  int64_t nextDay_ = 0;  // when absent players' next day begins
  std::function<void(Session&, const std::string&)> purchase_;
  std::mt19937 playersLuck_{20}, *random_ = &playersLuck_;
  std::unordered_map<std::string, std::string> variables_;
  std::map<std::string, RowList> wholeTables_;
  std::vector<Session*> sessions_;
  std::unique_ptr<Network> network_;
};

// While it lives the server draws from a stream that begins with this seed: what the clock brings, what others do and
// what had happened before shift nothing of what a player draws. Within another one it changes nothing.
class OwnStream {
 public:
  OwnStream(GameServer& server, int64_t seed) : server_(server), stream_(uint32_t(seed)) {
    if (server.random_ == &server.playersLuck_) server.random_ = &stream_;
  }
  ~OwnStream() {
    if (server_.random_ == &stream_) server_.random_ = &server_.playersLuck_;
  }
  OwnStream(const OwnStream&) = delete;

 private:
  GameServer& server_;
  std::mt19937 stream_;
};

// Registers every file of server/answers/.
void registerAnswers(GameServer& server);

}  // namespace zaro::server
