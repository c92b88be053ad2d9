/*
 * Runs the server: its sockets, its sessions, and the way from a request to the answers. Bytes
 * that a Link reads become frames, which GameServer::handle gives to the registered handlers;
 * tellEverybody then gathers the news of all sessions, saves the players and sends. Sessions,
 * links and players are worked on by the one thread that runs the io_context, and calls such as
 * stop or setDelay get there through perform. Once a second, and before each readable request,
 * passTime moves the server's time on.
 */
#include "server/game_server.h"

#include <asio.hpp>
#include <asio/ssl.hpp>
#include <chrono>
#include <deque>
#include <filesystem>
#include <fstream>
#include <future>
#include <set>
#include <sstream>
#include <thread>

#include "base/line_end.h"
#include "base/log.h"
#include "base/text.h"
#include "proto/login.pb.h"
#include "proto/options.pb.h"
#include "proto/paid_orders.pb.h"
#include "proto/player_record.h"
#include "proto/server_state.pb.h"
#include "server/certificate.h"
#include "server/lists.h"
#include "server/rules/status.h"
#include "server/server_list.h"
#include "server/tasks.h"
#include "server/world.h"
#include "sim/battle_prototype.h"
#include "tables/checked_tables.h"
#include "tables/fight_rules.h"

namespace zaro::server {

using asio::ip::tcp;

// The sockets and the one thread that all answers run on.
struct GameServer::Network {
  explicit Network(GameServer& server)
      : server(server), ssl(asio::ssl::context::tls_server), game(context), directory(context), http(context) {}

  struct Link;

  GameServer& server;
  asio::io_context context;
  asio::ssl::context ssl;
  tcp::acceptor game, directory, http;
  asio::steady_timer second{context};
  // This set keeps the connections alive, together with the handlers of reads and writes that are
  // under way.
  std::set<std::shared_ptr<Link>> links;
  int gamePort = 0, directoryPort = 0, httpPort = 0;
  double delay = 0;
  std::function<void(std::string& bytes)> spoil;
  // Also tells bind whether the port is to be shared, which shut needs for its silent sockets.
  bool stopped = false;
  std::thread thread;

  double time() const {  // seconds since 1970, by whose clock the server lives
    if (server.options_.clock) return server.options_.clock();
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
  }
  using SharedPort = asio::detail::socket_option::boolean<SOL_SOCKET, SO_REUSEPORT>;
  // The address is loopback, so only this machine can connect. Port 0 lets the system choose; the
  // number is written back, so that shut can bind the same port again.
  void bind(tcp::acceptor& acceptor, int& port) {
    tcp::endpoint here(asio::ip::address_v4::loopback(), uint16_t(port));
    acceptor.open(here.protocol());
    acceptor.set_option(tcp::acceptor::reuse_address(true));
    acceptor.set_option(SharedPort(stopped));
    asio::error_code taken;
    acceptor.bind(here, taken);
    if (taken) {
      throw std::runtime_error("port " + std::to_string(port) + " is taken (" + taken.message() +
                               "): does another zaro-server run? --help names the options for other ports");
    }
    port = acceptor.local_endpoint().port();
  }
  std::array<std::pair<tcp::acceptor*, int*>, 3> ports() {
    return {{{&game, &gamePort}, {&directory, &directoryPort}, {&http, &httpPort}}};
  }
  void open();
  void shut();
  bool sendLate();
  void beat();
  void acceptGame(tcp::acceptor& acceptor);
  void acceptHttp();
  void answerHttp(std::shared_ptr<tcp::socket> socket, std::shared_ptr<asio::streambuf> buffer);
  void takeForm(const std::string& target, const std::shared_ptr<tcp::socket>& socket,
                const std::shared_ptr<asio::streambuf>& form);
  void reply(const std::shared_ptr<tcp::socket>& socket, const std::string& status, const std::string& headers,
             const std::string& body);
};

struct GameServer::Network::Link : std::enable_shared_from_this<Link> {
  Link(Network& network, tcp::socket socket)
      : network(network), stream(std::move(socket), network.ssl), session(network.server) {}

  Network& network;
  asio::ssl::stream<tcp::socket> stream;
  Session session;
  FrameReader reader;
  LineEnd line;
  std::array<char, 16384> buffer;
  std::deque<std::string> outgoing;
  struct Late {
    double at;
    std::string bytes;
  };
  std::deque<Late> late;

  void start() {
    auto self = shared_from_this();
    // Holds a plain pointer, since the session is part of the link: a shared one would make the
    // link keep itself alive for ever.
    session.send_ = [this](std::string bytes) { send(std::move(bytes)); };
    network.server.sessions_.push_back(&session);
    // The other side may be gone already. With an error code these calls report that instead of
    // throwing, and the next read or handshake ends the link.
    asio::error_code gone;
    auto& socket = stream.lowest_layer();
    socket.set_option(tcp::no_delay(true), gone);
    line.open(socket.remote_endpoint(gone).port(), socket.local_endpoint(gone).port());
    if (!network.server.options_.tls) return read();
    stream.async_handshake(asio::ssl::stream_base::server, [self](asio::error_code error) {
      if (error) self->close();
      else self->read();
    });
  }

  // Can run more than once, as a pending read and a pending write each end with an error here; the
  // erasing then finds nothing. sessions_ holds plain pointers, so the session has to leave it
  // before the link can go.
  void close() {
    asio::error_code ignored;
    stream.lowest_layer().close(ignored);
    line.close();
    std::erase(network.server.sessions_, &session);
    network.links.erase(shared_from_this());
  }

  void read() {
    // One read may bring part of a frame or several, so frames are taken until the reader has no
    // whole one left. The next read starts only after that, because all reads share one buffer.
    // The captured pointer keeps the link alive until the handler has run.
    auto done = [self = shared_from_this()](asio::error_code error, size_t size) {
      if (error) return self->close();
      self->reader.add({self->buffer.data(), size});
      while (auto frame = self->reader.next()) self->network.server.handle(self->session, *frame);
      self->line.taken(size);
      if (self->reader.broken()) return self->close();
      self->read();
    };
    if (network.server.options_.tls) stream.async_read_some(asio::buffer(buffer), done);
    else stream.next_layer().async_read_some(asio::buffer(buffer), done);
  }

  void send(std::string bytes) {
    // While older answers still wait, new ones queue behind them even if the delay is 0 by now, or
    // they would overtake them.
    if (network.delay <= 0 && late.empty()) return enqueue(std::move(bytes));
    late.push_back({network.time() + network.delay, std::move(bytes)});
  }

  // Delayed answers that are due. They keep their order, as on any line.
  bool sendLate() {
    bool any = false;
    // Ends at the first answer that isn't due, so one that is due behind it waits as well.
    for (; !late.empty() && late.front().at <= network.time(); any = true) {
      enqueue(std::move(late.front().bytes));
      late.pop_front();
    }
    return any;
  }

  void enqueue(std::string bytes) {
    if (network.spoil) network.spoil(bytes);
    line.sent(bytes.size());
    outgoing.push_back(std::move(bytes));
    // With more than one in the queue a write is under way already, and its handler goes on with
    // the next. Two writes at once on one stream could mix their bytes.
    if (outgoing.size() == 1) write();
  }

  void write() {
    auto done = [self = shared_from_this()](asio::error_code error, size_t) {
      if (error) return self->close();
      // The buffer only points to the front string, so that is dropped no sooner than its write
      // has ended.
      self->outgoing.pop_front();
      if (!self->outgoing.empty()) self->write();
    };
    if (network.server.options_.tls) asio::async_write(stream, asio::buffer(outgoing.front()), done);
    else asio::async_write(stream.next_layer(), asio::buffer(outgoing.front()), done);
  }
};

void GameServer::Network::open() {
  for (auto [acceptor, port] : ports()) {
    // After shut the silent sockets still hold the ports, so they only have to listen again. At
    // the first start the ports are bound here.
    if (!acceptor->is_open()) bind(*acceptor, *port);
    acceptor->listen();
  }
  stopped = false;
  acceptGame(game);
  acceptGame(directory);
  acceptHttp();
}

void GameServer::Network::shut() {
  stopped = true;
  // Nobody listens, but the ports stay taken: on a busy machine others would get them.
  for (auto [acceptor, port] : ports()) {
    tcp::acceptor silent(context);
    // Two sockets can hold one port only if both allow it. The old one allows it here, the silent
    // one in bind, because stopped is set by now. Replacing the old acceptor closes it, which ends
    // its pending accept with operation_aborted.
    acceptor->set_option(SharedPort(true));
    bind(silent, *port);
    *acceptor = std::move(silent);
  }
  // Goes through a copy, because close takes the link out of the set.
  for (auto& link : std::set(links)) link->close();
}

bool GameServer::Network::sendLate() {
  bool any = false;
  // The call stands before `|| any`, so that each link gets its turn even after one has sent
  // something.
  for (auto& link : std::set(links)) any = link->sendLate() || any;
  return any;
}

void GameServer::Network::beat() {
  second.expires_after(std::chrono::seconds(1));
  // A wait that is cancelled comes back with an error and ends the chain; otherwise each beat sets
  // up the next.
  second.async_wait([this](asio::error_code error) {
    if (error) return;
    server.passTime();
    beat();
  });
}

void GameServer::Network::acceptGame(tcp::acceptor& acceptor) {
  acceptor.async_accept([this, &acceptor](asio::error_code error, tcp::socket socket) {
    // An aborted accept means that the acceptor was closed, so the chain ends here. open begins a
    // new one.
    if (error == asio::error::operation_aborted) return;
    if (!error) {  // else there are too many connections, until others end
      auto link = std::make_shared<Link>(*this, std::move(socket));
      links.insert(link);
      link->start();
    }
    acceptGame(acceptor);
  });
}

void GameServer::Network::acceptHttp() {
  http.async_accept([this](asio::error_code error, tcp::socket socket) {
    if (error == asio::error::operation_aborted) return;
    auto shared = std::make_shared<tcp::socket>(std::move(socket));
    // A request head beyond 65536 bytes ends in an error. It gets no answer, and the connection
    // closes with its last pointer.
    auto buffer = std::make_shared<asio::streambuf>(65536);
    asio::async_read_until(*shared, *buffer, "\r\n\r\n", [this, shared, buffer](asio::error_code error, size_t) {
      if (!error) answerHttp(shared, buffer);
    });
    acceptHttp();
  });
}

// Serves the files below <folder>/http, as any web server would. Of what is posted, only purchases and questions for
// the server list matter.
void GameServer::Network::answerHttp(std::shared_ptr<tcp::socket> socket, std::shared_ptr<asio::streambuf> buffer) {
  std::istream request(buffer.get());
  std::string method, target, line;
  request >> method >> target;
  size_t from = 0, length = 0;
  // getline leaves the carriage return, so the empty line that ends the head reads "\r". What
  // stays in the buffer after it is the beginning of the body.
  while (std::getline(request, line) && line != "\r") {
    if (line.starts_with("Range: bytes=")) from = size_t(toInt(line.substr(13)));
    else if (line.starts_with("Content-Length: ")) length = size_t(toInt(line.substr(16)));
  }
  target = target.substr(0, target.find('?'));
  if (target.starts_with("/version/")) server.web_->publishPatches();
  std::string status = "404 Not Found", range, body;
  std::string path = server.options_.folder + "/http" + target;
  std::ifstream file(path, std::ios::binary);
  std::error_code unreadable;  // a name may be too long
  // Names with ".." are refused, as they could lead out of the folder. A directory is no regular
  // file and gives 404 as well.
  bool safe = target.starts_with('/') && target.find("..") == std::string::npos &&
              std::filesystem::is_regular_file(path, unreadable);
  if (method == "POST") {
    status = "200 OK";
    if ((target == "/pay" || target == "/ServerList") && length < 4096) {
      // Part of the body may have come with the head. Of 300 bytes with 120 already there, only
      // the other 180 are read; waiting for all 300 would never end.
      if (buffer->size() < length) {
        return asio::async_read(*socket, *buffer, asio::transfer_exactly(length - buffer->size()),
                                [this, socket, buffer, target](asio::error_code error, size_t) {
                                  if (!error) takeForm(target, socket, buffer);
                                });
      }
      return takeForm(target, socket, buffer);
    }
  } else if (safe && file) {
    std::ostringstream all;
    all << file.rdbuf();
    body = all.str();
    status = "200 OK";
    std::string size = std::to_string(body.size());
    // For a file of 1000 bytes and a range from 400, bytes 400 to 999 go out, 600 in all. From
    // 1000 on there is nothing left to send, which gives 416.
    if (from > 0 && from < body.size()) {
      status = "206 Partial Content";
      range =
          "Content-Range: bytes " + std::to_string(from) + "-" + std::to_string(body.size() - 1) + "/" + size + "\r\n";
      body = body.substr(from);
    } else if (from > 0) {
      status = "416 Range Not Satisfiable";
      range = "Content-Range: bytes */" + size + "\r\n";
      body.clear();
    }
  }
  reply(socket, status, range, body);
}

void GameServer::Network::reply(const std::shared_ptr<tcp::socket>& socket, const std::string& status,
                                const std::string& headers, const std::string& body) {
  // The handler of the write holds both text and socket: the text has to last until it is sent,
  // and the connection closes when the socket's last pointer goes.
  auto answer = std::make_shared<std::string>("HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " +
                                              std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + body);
  asio::async_write(*socket, asio::buffer(*answer), [socket, answer](auto, size_t) {});
}

void GameServer::Network::takeForm(const std::string& target, const std::shared_ptr<tcp::socket>& socket,
                                   const std::shared_ptr<asio::streambuf>& buffer) {
  std::string form(asio::buffers_begin(buffer->data()), asio::buffers_end(buffer->data()));
  if (target == "/ServerList") return reply(socket, "200 OK", "", serverList(server.options_.folder + "/http", form));
  reply(socket, "200 OK", "", server.buy(form));
}

// --- sessions

static std::string frameOf(const Message& message, int service = 0) {
  ServiceCommand to = splitMessageId(messageId(message.GetDescriptor(), service));
  // Status and request number are 0, since this answers no request.
  return encodeFrame({uint16_t(to.service), uint16_t(to.command), 0, 0, 0, message.SerializeAsString()});
}

// Only collected here; news puts it behind the next reply.
void Session::push(const Message& message, int service) { pushes_ += frameOf(message, service); }

void Session::sendBytes(std::string bytes) { send_(std::move(bytes)); }

const proto::PlayerRes& Session::tellAll() {
  // Tasks are brought up to date first, so that the record told here has them. It becomes the
  // state that news compares with later.
  updateTasks(server, *player);
  return known_.emplace(player->record());
}

std::string Session::news(std::string reply) {
  // Until tellAll has given the client a whole record there is nothing to compare with, and only
  // reply and pushes go out.
  if (player && known_) {
    updateTasks(server, *player);
    // Pushes so far are set aside, so that the changes come before them: a push may speak of
    // something that the client learns from a change.
    std::string later = std::exchange(pushes_, {});
    for (auto& change : changesBetween(*known_, player->record(), server.tables())) push(*change);
    pushes_ += later;
    known_ = player->record();
  }
  // In one piece, so that the client has the changes at hand right after the reply.
  return reply += std::exchange(pushes_, {});
}

void Session::kick(int reason) {
  // Goes out at once instead of with the pushes, as login takes the player from this session right
  // afterwards.
  proto::KickNtf news;
  news.set_reason(reason);
  send_(frameOf(news));
}

void Session::remember(const Message& request, const Message& reply) {
  constexpr int kUnderWay = 4;  // a client may ask more than one at a time
  auto& known = *player->state<proto::AllLastAnswers>().mutable_by_request();
  auto& answers = *known[request.GetTypeName()].mutable_answers();
  // The oldest answer makes room, so there are never more than four for one type of request.
  if (answers.size() == kUnderWay) answers.DeleteSubrange(0, 1);
  proto::LastAnswer& last = *answers.Add();
  last.set_number(number_);
  last.set_request(request.SerializeAsString());
  last.set_reply(reply.SerializeAsString());
}

// Clients number their requests. One that is sent again over a new line has its old number; one that the player makes
// again has a new one.
bool Session::repeat(const Message& request, Message& reply, bool overNewLine) const {
  auto& known = player->state<proto::AllLastAnswers>().by_request();
  auto kind = known.find(request.GetTypeName());
  // Over a new line only numbers from before its first request can be repeats. If the line began
  // with 20, request 17 is looked up, while 23 is new.
  if (kind == known.end() || (overNewLine && number_ >= first_)) return false;
  auto& answers = kind->second.answers();
  // Searches from the newest back. On the same line the numbers don't matter, and only the newest
  // answer is compared. In both cases the request must also be the same byte for byte.
  auto last = std::find_if(answers.rbegin(), answers.rend(),
                           [&](auto& answer) { return !overNewLine || answer.number() == number_; });
  return last != answers.rend() && last->request() == request.SerializeAsString() &&
         reply.ParseFromString(last->reply());
}

// --- the server

GameServer::GameServer(ServerOptions options)
    : options_(std::move(options)), network_(std::make_unique<Network>(*this)) {
  std::filesystem::create_directories(options_.folder);
  if (!tables_.openDB(options_.resources + "/data/split"))
    throw std::runtime_error("no tables in " + options_.resources);
  Certificate own = localCertificate(options_.folder);
  web_ = std::make_unique<WebFolder>(options_.folder + "/http", own.keyFile);
  units_ = std::make_unique<UnitRules>(tables_);
  battles_ = std::make_unique<BattlePrototype>(tables_);
  players_ = std::make_unique<PlayerStore>(*this, options_.folder + "/players.db");
  if (options_.tls) {
    network_->ssl.use_certificate_chain_file(own.certificateFile);
    network_->ssl.use_private_key_file(own.keyFile, asio::ssl::context::pem);
  }
  network_->gamePort = options_.gamePort;
  network_->directoryPort = options_.directoryPort;
  network_->httpPort = options_.httpPort;
  registerAnswers(*this);
  // Asked before makeWorld, which fills an empty store.
  bool isNew = players_->all().empty();
  if (isNew) makeWorld(*this);
  players_->together([&] {
    // followRules stands first, so it is also called for a new world, whose heroes need no
    // refreshing.
    if (players_->followRules(kFightRules) && !isNew)
      for (int64_t id : players_->all()) players_->find(id)->refreshHeroes();
  });
  // Ports are bound before the thread starts, so a taken port throws to the caller, and the port
  // numbers are known when the constructor returns.
  network_->open();
  // With a clock of its own the server has no beat. Its time then moves on when requests come in.
  if (!options_.clock) network_->beat();
  network_->thread = std::thread([this] {
    // Without this guard run would return as soon as nothing is pending, such as after stop, and a
    // later perform would wait for ever.
    auto work = asio::make_work_guard(network_->context);
    network_->context.run();
  });
}

GameServer::~GameServer() {
  // The links are closed on their own thread while it still runs. Only then is the context stopped
  // and the thread joined.
  perform([this] { network_->shut(); });
  network_->context.stop();
  network_->thread.join();
}

int GameServer::gamePort() const { return network_->gamePort; }
int GameServer::directoryPort() const { return network_->directoryPort; }
int GameServer::httpPort() const { return network_->httpPort; }
std::string GameServer::certificate() const { return options_.folder + "/server-cert.pem"; }

// Runs the call on the network thread and waits for its end, which is why it can be passed on by
// reference. It must not be used on that thread itself, which would wait for its own work.
void GameServer::perform(const std::function<void()>& call) {
  std::promise<void> done;
  asio::post(network_->context, [&] {
    call();
    done.set_value();
  });
  done.get_future().wait();
}

void GameServer::stop() {
  perform([this] { network_->shut(); });
}
void GameServer::start() {
  perform([this] {
    // Opening twice would start a second chain of accepts on each acceptor.
    if (network_->stopped) network_->open();
  });
}
void GameServer::setDelay(double seconds) {
  perform([&] {
    network_->delay = seconds;
    for (auto& link : network_->links)
      for (auto& answer : link->late) answer.at = std::min(answer.at, network_->time() + seconds);
    network_->sendLate();
  });
}

void GameServer::spoil(std::function<void(std::string& bytes)> change) {
  perform([&] { network_->spoil = std::move(change); });
}

bool GameServer::sendLate() {
  bool any = false;
  perform([&] { any = network_->sendLate(); });
  return any;
}

int64_t GameServer::now() const { return int64_t(network_->time()); }

Row GameServer::row(const std::string& table, const std::string& column, int64_t value) {
  RowList rows;
  tables_.getRecords(table, column, toText(value), rows);
  // The first match counts. Without one the row is empty and tests as false, which callers use to
  // see that there is none.
  return rows.empty() ? Row() : rows.front();
}

Row GameServer::row(const std::string& table, const std::string& column, int64_t value, const std::string& column2,
                    int64_t value2) {
  RowList rows;
  std::string columns[] = {column, column2}, values[] = {toText(value), toText(value2)};
  tables_.getRecords1(table, columns, values, rows);
  return rows.empty() ? Row() : rows.front();
}

const RowList& GameServer::table(const std::string& name) {
  auto [known, isNew] = wholeTables_.try_emplace(name);
  // Read at the first request for this name and kept from then on, even if the table is empty.
  if (isNew) tables_.getTable(name, known->second);
  return known->second;
}

const std::string& GameServer::text(const std::string& key) {
  auto known = variables_.find(key);
  if (known != variables_.end()) return known->second;
  RowList rows;
  tables_.getRecords("variables", "key", key, rows);
  if (rows.empty()) logError("no constant %s", key.c_str());
  // A missing constant is kept as an empty text, so it is looked up and logged only once.
  return variables_[key] = rows.empty() ? "" : rows.front().text("value");
}

void GameServer::beginDay(Player& player) {
  Session* session = sessionOf(player.id());
  // Declared outside the condition so that the OwnStream, where there is one, lasts until all
  // hooks have run.
  std::optional<OwnStream> clock;
  if (session && session->known_) clock.emplace(*this, now());
  for (auto& hook : dayHooks_) hook(player);
}

void GameServer::visits(Player& player) {
  for (auto& hook : visitHooks_) hook(player);
}

const std::string& GameServer::tableDigests() {
  if (digests_.empty()) digests_ = zaro::tableDigests(tables_);
  return digests_;
}

void GameServer::eachSession(const std::function<void(Session&)>& call) {
  // Goes through a copy, so that a call may open or end sessions without upsetting the loop.
  for (Session* session : std::vector(sessions_))
    if (session->player) call(*session);
}

Session* GameServer::sessionOf(int64_t player) {
  for (Session* session : sessions_)
    if (session->player && session->player->id() == player) return session;
  return nullptr;
}

static std::string fromForm(const std::string& text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    // A percent sign counts only with two characters behind it: "a%20b+c" becomes "a b c", while
    // the sign in "50%" stays.
    if (text[i] == '%' && i + 2 < text.size()) {
      result += char(std::strtol(text.substr(i + 1, 2).c_str(), nullptr, 16));
      i += 2;
    } else {
      result += text[i] == '+' ? ' ' : text[i];
    }
  }
  return result;
}

// A store tells what an account has paid for.
std::string GameServer::buy(const std::string& form) {
  std::map<std::string, std::string> fields;
  for (auto& field : split(form, "&")) {
    auto parts = split(field, "=");
    if (parts.size() == 2) fields[parts[0]] = fromForm(parts[1]);
  }
  const std::string& order = fields["order"];
  Player* player = players_->findByName(fields["account"]);
  if (!player || !purchase_) {
    trace("a purchase that nobody credits");
    return order;
  }
  // The store repeats an order until it has got an answer.
  auto& paid = *player->state<proto::PaidOrders>().mutable_numbers();
  // An order that has been credited gets the same answer again, but nothing more is given.
  if (contains(paid, order)) return order;
  // Noted before the purchase is credited; tellEverybody then saves both together.
  if (!order.empty()) paid.Add(std::string(order));
  Session* session = sessionOf(player->id());
  Session away(*this);  // who is away finds it at his next login
  away.player = player;
  purchase_(session ? *session : away, fields["product"]);
  tellEverybody();
  return order;
}

void GameServer::tellNews(Session& session) {
  for (auto& hook : toldHooks_) hook(session);
}

void GameServer::login(Session& session, Player& player) {
  if (Session* other = sessionOf(player.id()); other && other != &session) {
    other->kick(proto::KickNtf::LOGGED_IN_ELSEWHERE);
    // The other session loses its player, so that sessionOf finds just one for each player.
    other->player = nullptr;
  }
  session.player = &player;
  // Forgets what was told before, so no changes go out until tellAll has given a whole record.
  session.known_.reset();
  player.passTime();
  player.comes();
  for (auto& hook : loginHooks_) hook(player);
}

proto::UnitAttributes GameServer::strengthOf(Player& player) {
  proto::UnitAttributes given;
  for (auto& hook : strengthHooks_) hook(player, given);
  return given;
}

void GameServer::passTime() {
  // Does its work once a second at most, however many requests come in that second.
  if (int64_t time = now(); std::exchange(passed_, time) == time) return;
  network_->sendLate();
  bool news = false;
  // Others use what absent players have: their time passes as well.
  if (!isToday(nextDay_)) {
    // Set before the players are gone through, so this happens once for each day. Made-up players
    // are left out.
    nextDay_ = nextDay();
    OwnStream clock(*this, passed_);
    for (int64_t id : std::vector(players_->all()))
      if (Player& player = *players_->find(id); !isMadeUp(player)) player.passTime();
  }
  // The hook stands before `|| news`, so each one runs even when an earlier one had news.
  for (auto& hook : timeHooks_) news = hook() || news;
  if (news) tellEverybody();
}

// Sends the asker his answer, and everybody what it has changed for him. All of it is saved before.
void GameServer::tellEverybody(Session* asker, std::string answer) {
  // All news is gathered first, because news also updates tasks, which the save has to include.
  // Only then is anything sent.
  std::vector<std::pair<Session*, std::string>> told;
  for (Session* each : sessions_) told.emplace_back(each, each->news(each == asker ? std::exchange(answer, {}) : ""));
  players_->save();
  for (auto& [session, bytes] : told)
    if (!bytes.empty()) session->send_(std::move(bytes));
}

std::vector<std::string> GameServer::idsOf(const google::protobuf::Descriptor* type) {
  std::vector<std::string> ids;
  for (int i = 0; i < type->options().ExtensionSize(proto::id); ++i)
    ids.push_back(type->options().GetExtension(proto::id, i));
  return ids;
}

void GameServer::handle(Session& session, const WireFrame& frame) {
  std::string id = joinMessageId(frame.service, frame.command);
  // A reply has the command after its request's: command 7 is answered by 8. Where no such message
  // exists, nothing is sent back.
  auto request = newMessage(id), reply = newMessage(joinMessageId(frame.service, frame.command + 1));
  auto answerOf = [&](int status, std::string body = {}) {
    return encodeFrame({frame.service, uint16_t(frame.command + 1), status, 0, frame.request, std::move(body)});
  };
  if (!request || !request->ParseFromString(frame.body)) {
    logError("the server got a message it can't read: %s", id.c_str());
    if (reply) session.sendBytes(answerOf(status::kBadRequest));  // silence would keep the client waiting
    return;
  }
  // Time moves on before any handler runs, so that a request just after the change of day is
  // answered by the new day.
  passTime();
  if (session.player) {
    session.player->passTime();
    session.player->comes();
  }
  session.service = frame.service;
  session.district = frame.district;
  session.number_ = frame.request;
  // The first number on this line is kept, as repeat tells old requests from new ones by it.
  if (!session.first_) session.first_ = frame.request;
  // All but the login, the heartbeat and the server's address need a player, so that no answer has to ask for one.
  constexpr int kLoginService = 3, kAddressService = 194;
  bool open = frame.service == kLoginService || frame.service == kAddressService || session.player;
  auto heard = heard_.find(id);
  // Listeners run before the answer is worked out, so it can already build on what they did. There
  // may be several of them, but one answer at most.
  if (open && heard != heard_.end())
    for (auto& handler : heard->second) handler(session, *request);
  auto answer = answers_.find(id);
  if (answer == answers_.end() && heard == heard_.end())
    logError("nobody answers %s (%s)", id.c_str(), request->GetTypeName().c_str());
  std::string bytes;
  if (reply) {
    // Without a player the answer isn't even called, so handlers outside the open services can
    // rely on session.player.
    int status = !open                      ? kNotLoggedIn
                 : answer == answers_.end() ? status::kBadRequest
                                            : answer->second(session, *request, *reply);
    // A refusal carries only its status, whatever the handler has put into the reply by then.
    bytes = answerOf(status, status == 0 ? reply->SerializeAsString() : std::string());
  }
  // Runs after refusals and for requests without a reply too, since listeners or the passing of
  // time may have changed something.
  tellEverybody(&session, std::move(bytes));
}

}  // namespace zaro::server
