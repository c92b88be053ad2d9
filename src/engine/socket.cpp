/*
 * Runs TCP and TLS connections on one network thread and hands their results to the game thread
 * through the mailbox. The constructor posts start(), which resolves, connects and, with TLS,
 * shakes hands; ready() then begins the reading and writes what was queued meanwhile. An error in
 * a step ends in fail(), which closes the connection once. `connected`, `ended` and `outgoing`
 * belong to the network thread, so calls from outside are posted to it; `open` is shared by both
 * threads.
 */
#include "engine/socket.h"

#include <asio.hpp>
#include <asio/ssl.hpp>
#include <atomic>
#include <deque>
#include <thread>

#include "base/line_end.h"
#include "engine/engine.h"
#include "engine/mailbox.h"

namespace zaro {
namespace {

// One thread serves all sockets of the process.
class Network {
 public:
  static Network& get() {
    static Network network;
    return network;
  }
  asio::io_context context;

 private:
  // `thread_` is declared last, so context and work guard exist before run() starts. Without the
  // guard run() would return at once, as no socket has given it work yet.
  Network() : thread_([this] { context.run(); }) {}
  ~Network() {
    // stop() makes run() return in spite of the guard; the join must come before the context is
    // destroyed.
    context.stop();
    thread_.join();
  }
  asio::executor_work_guard<asio::io_context::executor_type> work_ = asio::make_work_guard(context);
  std::thread thread_;
};

constexpr auto kConnectTimeout = std::chrono::seconds(10);

}  // namespace

// Pending callbacks hold a shared pointer to the Link, so it outlives its Socket until the last of
// them has run.
struct Socket::Link : std::enable_shared_from_this<Socket::Link> {
  Link(const TlsSettings& tls, Handlers handlers)
      : tls(tls),
        handlers(std::move(handlers)),
        ssl(asio::ssl::context::tls_client),
        stream(Network::get().context, ssl),
        resolver(Network::get().context),
        timer(Network::get().context),
        mailbox(engine().mailbox()) {}

  TlsSettings tls;
  Handlers handlers;  // used on the game thread only
  // Checked on the game thread before a handler is called; the first Failed or Broken clears it,
  // so neither bytes nor events are reported after that.
  std::atomic<bool> open{true};
  asio::ssl::context ssl;
  asio::ssl::stream<asio::ip::tcp::socket> stream;
  asio::ip::tcp::resolver resolver;
  asio::steady_timer timer;
  // The front is the message being written. It must stay until its write is done, as the asio
  // buffer only points into it; push_back on a deque leaves it in place.
  std::deque<std::string> outgoing;
  std::array<char, 65536> buffer;
  bool connected = false, ended = false;
  LineEnd line;
  std::shared_ptr<Mailbox> mailbox;

  void tell(Event event, const std::string& why) {
    mailbox->post([self = shared_from_this(), event, why] {
      if (!self->open) return;
      if (event != Event::Connected) self->open = false;
      if (auto handler = self->handlers.event) handler(event, why);
    });
  }

  // Ends the connection, once; no later step goes on.
  void fail(const std::string& why) {
    // Closing and cancelling make the pending steps come back with errors and call fail() again;
    // those calls stop here.
    if (std::exchange(ended, true)) return;
    asio::error_code ignored;
    timer.cancel();
    resolver.cancel();
    stream.lowest_layer().close(ignored);
    tell(connected ? Event::Broken : Event::Failed, why);
    line.close();
    // Balances the beginWork() of the constructor when ready() was never reached; otherwise
    // ready() has done it.
    if (!connected) mailbox->endWork();
  }

  // For the steps up to the connection: true when there is no next one.
  bool stops(const asio::error_code& error) {
    if (error) fail(error.message());
    // Not just the error: a step can succeed and still find the connection ended by the timer or
    // by the Socket's destructor.
    return ended;
  }

  void start(const std::string& host, int port) {
    if (ended) return;
    asio::error_code error;
    if (tls.enabled) {
      if (tls.trustedCertificate.empty()) ssl.set_default_verify_paths(error);
      else ssl.load_verify_file(tls.trustedCertificate, error);
      if (error) return fail("no trusted certificate: " + error.message());
      // A certificate that the game brings itself is good on a device whose clock is wrong, too.
      if (!tls.trustedCertificate.empty())
        X509_VERIFY_PARAM_set_flags(SSL_get0_param(stream.native_handle()), X509_V_FLAG_NO_CHECK_TIME);
      std::string name = tls.serverName.empty() ? host : tls.serverName;
      stream.set_verify_mode(asio::ssl::verify_peer);
      stream.set_verify_callback(asio::ssl::host_name_verification(name));
      SSL_set_tlsext_host_name(stream.native_handle(), name.c_str());
    }
    auto self = shared_from_this();
    // Set once, so resolving, connecting and the handshake share these 10 seconds.
    timer.expires_after(kConnectTimeout);
    timer.async_wait([self](auto error) {
      if (!error && !self->connected) self->fail("no answer in time");
    });
    resolver.async_resolve(host, std::to_string(port), [self](auto error, auto results) {
      if (self->stops(error)) return;
      asio::async_connect(self->stream.lowest_layer(), results, [self](auto error, const auto&) {
        if (self->stops(error)) return;
        self->stream.lowest_layer().set_option(asio::ip::tcp::no_delay(true), error);
        if (!self->tls.enabled) return self->ready();
        self->stream.async_handshake(asio::ssl::stream_base::client, [self](auto error) {
          if (!self->stops(error)) self->ready();
        });
      });
    });
  }

  // Reached once, on the network thread. Connected is posted before the first read begins, hence
  // before any bytes are.
  void ready() {
    connected = true;
    timer.cancel();
    // With an error code the calls don't throw if the peer has already gone; the port is then 0.
    asio::error_code gone;
    auto& socket = stream.lowest_layer();
    line.open(socket.local_endpoint(gone).port(), socket.remote_endpoint(gone).port());
    tell(Event::Connected, "");
    mailbox->endWork();
    if (!outgoing.empty()) write();
    read();
  }

  void read() {
    // The bytes are copied out before the next read reuses the buffer. The end of the stream
    // arrives as an error too, and so becomes Broken.
    auto done = [self = shared_from_this()](asio::error_code error, size_t size) {
      if (error) return self->fail(error.message());
      self->mailbox->post([self, bytes = std::string(self->buffer.data(), size)]() mutable {
        if (auto handler = self->open ? self->handlers.received : nullptr) handler(std::move(bytes));
      });
      self->line.taken(size);
      self->read();
    };
    if (tls.enabled) stream.async_read_some(asio::buffer(buffer), done);
    else stream.next_layer().async_read_some(asio::buffer(buffer), done);
  }

  void write() {
    auto done = [self = shared_from_this()](asio::error_code error, size_t) {
      if (error) return self->fail(error.message());
      self->outgoing.pop_front();
      if (!self->outgoing.empty()) self->write();
    };
    if (tls.enabled) asio::async_write(stream, asio::buffer(outgoing.front()), done);
    else asio::async_write(stream.next_layer(), asio::buffer(outgoing.front()), done);
  }
};

Socket::Socket(const std::string& host, int port, const TlsSettings& tls, Handlers handlers)
    : link_(std::make_shared<Link>(tls, std::move(handlers))) {
  link_->mailbox->beginWork();  // here, not on the other thread: no time may pass in between
  // Posted from here because shared_from_this() works only once the shared pointer exists.
  asio::post(Network::get().context, [link = link_, host, port] { link->start(host, port); });
}

Socket::~Socket() {
  link_->open = false;
  link_->line.close();
  asio::post(Network::get().context, [link = link_] { link->fail("closed"); });
}

void Socket::send(std::string bytes) {
  link_->line.sent(bytes.size());
  asio::post(Network::get().context, [link = link_, bytes = std::move(bytes)]() mutable {
    link->outgoing.push_back(std::move(bytes));
    // One write runs at a time. Sending A to an empty queue makes the size 1 and starts it; B
    // makes it 2 and just waits until A's completion goes on with it. Before the connection
    // everything waits for ready().
    if (link->connected && link->outgoing.size() == 1) link->write();
  });
}

}  // namespace zaro
