/*
 * Runs requests on up to four threads and brings their results to the game thread. send() splits a
 * request: the callbacks stay in `wanted` under its number, the rest goes to `jobs`. work() takes
 * a job, perform() decides what of a file is still needed, and transfer() talks to the server
 * through curl. The result is posted back, where the callbacks are taken out and run. Removing a
 * number from `wanted` is all it takes to cancel, whether the job waits, runs or has just
 * finished.
 */
#include "engine/http.h"

#include <curl/curl.h>
#include <openssl/ssl.h>

#include <condition_variable>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <map>
#include <mutex>
#include <thread>

#include "base/log.h"
#include "engine/engine.h"

namespace zaro {

// Shared by the client, its threads and the posted functions, so a result that is handled after
// the client is gone still finds it.
struct HttpClient::State {
  struct Job {
    int number;
    HttpRequest request;  // without its callbacks
    std::string certificates;
    bool tellsProgress;
  };
  // Touched and destroyed by the game thread only: they may hold Refs, which count without locks.
  struct Callbacks {
    std::function<void(const HttpResult&)> done;
    std::function<void(int64_t received, int64_t total)> progress;
  };
  // Guards everything below except the joining of the threads. It isn't recursive, so no callback
  // may run while it is held.
  std::mutex mutex;
  std::condition_variable wake;
  std::deque<Job> jobs;
  std::map<int, Callbacks> wanted;  // by request, as long as its result is asked for
  int last = 0;
  bool ending = false;
  std::vector<std::thread> threads;

  bool isWanted(int number) {
    std::lock_guard lock(mutex);
    return wanted.contains(number);
  }
  // Moves the entry out instead of erasing it: the callbacks are then run and destroyed after the
  // lock is released, and may themselves call send() or cancel().
  std::map<int, Callbacks>::node_type extract(int number) {
    std::lock_guard lock(mutex);
    return wanted.extract(number);
  }
  static void work(const std::shared_ptr<State>& state);
  static void perform(const std::shared_ptr<State>& state, Job& job);
  static void transfer(const std::shared_ptr<State>& state, const Job& job, int64_t before, HttpResult& result);
};

namespace {

struct Transfer {
  CURL* curl;
  std::function<bool()> goesOn;
  std::function<void(int64_t, int64_t)> progress;
  std::string* body;
  std::FILE* file = nullptr;
  int64_t before = 0;  // bytes from an earlier try
  int64_t size = 0;    // of the whole file, when it is known
  // Below any real count, so that the first report, of 0 bytes, is made too.
  int64_t told = -1;
  int64_t received = 0;
  bool begun = false;

  // Not every server goes on where it is asked to: the others send all of it again. An answer shorter than the file is
  // something else, say the page of a network that wants a login, and must not replace what is here.
  bool begin() {
    // Called with the first bytes of the body, when status and headers are known. With 500 bytes
    // here, only a 206 whose range starts with "bytes 500-" is appended.
    begun = true;
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    curl_header* range = nullptr;
    std::string goesOnAt = "bytes " + std::to_string(before) + "-";
    if (before && status == 206 && curl_easy_header(curl, "Content-Range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK &&
        std::string_view(range->value).starts_with(goesOnAt))
      return true;
    curl_off_t length = -1;  // not every server tells it
    curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    const char* type = nullptr;
    curl_easy_getinfo(curl, CURLINFO_CONTENT_TYPE, &type);
    if (length < 0 && size && type && std::string_view(type).starts_with("text/html")) return false;
    // Only a full answer may start the file anew, and a told length must reach both the expected
    // size and what lies here: for a file of 1000 bytes, a page of 300 is refused.
    if (status != 200 || (length >= 0 && length < std::max(size, before))) return false;
    // With nothing from earlier the file is empty already. Otherwise it is emptied by opening it
    // again, and `before` becomes 0 so that the progress counts from the start. If that fails,
    // `file` is null and the transfer ends.
    return !std::exchange(before, 0) || (file = std::freopen(nullptr, "wb", file));
  }

  // Ends when more has come than the file is long: that may never end.
  size_t write(const char* bytes, size_t count) {
    if (!begun && !begin()) return 0;
    size_t written = std::fwrite(bytes, 1, count, file);
    received += int64_t(written);
    // Any count other than the given one makes curl stop. The surplus is written first, so that
    // perform() sees from the file's length that it is too long.
    return size && before + received > size ? 0 : written;
  }
};

// 64 MB, for answers kept in memory; files are bounded by their size instead, when it is known.
constexpr size_t kLargestBody = 64 << 20;

size_t take(char* bytes, size_t size, size_t count, void* target) {
  auto& transfer = *static_cast<Transfer*>(target);
  size *= count;
  if (transfer.file) return transfer.write(bytes, size);
  if (transfer.body->size() + size > kLargestBody) return 0;
  transfer.body->append(bytes, size);
  return size;
}

// Curl calls this again and again, even while nothing arrives, so a cancelled request ends here
// without waiting for data. Bytes from an earlier try are added: 100 new ones after 400 are told
// as 500.
int watch(void* target, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
  auto& transfer = *static_cast<Transfer*>(target);
  if (transfer.progress && now != transfer.told) {
    transfer.told = now;
    transfer.progress(transfer.before + now, total ? transfer.before + total : 0);
  }
  return transfer.goesOn() ? 0 : 1;
}

// A certificate that the game brings itself is good on a device whose clock is wrong, too.
CURLcode trustAtAnyTime(CURL*, void* context, void*) {
  X509_VERIFY_PARAM_set_flags(SSL_CTX_get0_param(static_cast<SSL_CTX*>(context)), X509_V_FLAG_NO_CHECK_TIME);
  return CURLE_OK;
}

}  // namespace

// A missing file counts as 0, like an empty one.
static int64_t sizeOf(const std::string& file) {
  std::error_code error;
  auto size = std::filesystem::file_size(file, error);
  return error ? 0 : int64_t(size);
}

void HttpClient::State::perform(const std::shared_ptr<State>& state, Job& job) {
  HttpRequest& request = job.request;
  HttpResult result;
  int64_t before = request.file.empty() ? 0 : sizeOf(request.file);
  std::error_code ignored;  // exceptions aren't caught on this thread
  if (request.size && before > request.size) {
    std::filesystem::remove(request.file, ignored);
    before = 0;
  }
  // The file is whole already, so success is reported without asking the server.
  if (request.size && before == request.size) {
    result.status = 200;
  } else {
    transfer(state, job, before, result);
    if (result.status == 416 && before) {  // the server has less than lies here: that was another file
      std::filesystem::remove(request.file, ignored);
      // Starts from nothing, with the old status and error wiped. No range is sent this time, and
      // there is no third try.
      transfer(state, job, 0, result = {});
    }
    // Read after transfer() has closed the file, so it counts every byte written. Without a known
    // size it stays 0, and neither check below applies.
    int64_t got = request.size ? sizeOf(request.file) : 0;
    if (result.isGood() && got < request.size) result.error = "it broke off";
    if (got > request.size) result.error.clear();  // too long: it is another file, as its reader will find
  }
  // Only the number travels with the result. If the request is cancelled before this runs,
  // extract() gives an empty node and nothing is called.
  engine().post([state, number = job.number, result = std::move(result)] {
    auto callbacks = state->extract(number);
    if (!callbacks.empty() && callbacks.mapped().done) callbacks.mapped().done(result);
  });
}

void HttpClient::State::transfer(const std::shared_ptr<State>& state, const Job& job, int64_t before,
                                 HttpResult& result) {
  const HttpRequest& request = job.request;
  std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
  CURL* curl = handle.get();
  Transfer transfer{curl,        [&] { return state->isWanted(job.number); }, nullptr, &result.body, nullptr, before,
                    request.size};
  if (job.tellsProgress) {
    transfer.progress = [&](int64_t received, int64_t total) {
      // Runs later on the game thread, when `job` may be gone, hence the copied number. The
      // callback is copied under the lock and called outside it; it stays in `wanted` for further
      // reports.
      engine().post([state, number = job.number, received, total] {
        std::function<void(int64_t, int64_t)> progress;
        {
          std::lock_guard lock(state->mutex);
          if (auto asked = state->wanted.find(number); asked != state->wanted.end()) progress = asked->second.progress;
        }
        if (progress) progress(received, total);
      });
    };
  }
  // "ab" keeps what an earlier try left and writes after it.
  if (!request.file.empty() && !(transfer.file = std::fopen(request.file.c_str(), "ab"))) {
    result.error = "can't write " + request.file;
    return;
  }
  char why[CURL_ERROR_SIZE] = "";
  curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
  // Without this curl may use signals for timeouts, which doesn't go with several threads.
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, why);
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS,
                   long((request.connectTimeout > 0 ? request.connectTimeout : request.timeout) * 1000));
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
  // Ends the transfer after this many seconds below 1 byte a second, so a long download that keeps
  // moving isn't cut off. 0 would switch the limit off, hence at least 1.
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.timeout < 1 ? 1 : request.timeout));
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, take);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, watch);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  if (!job.certificates.empty()) {
    curl_easy_setopt(curl, CURLOPT_CAINFO, job.certificates.c_str());
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, trustAtAnyTime);
  }
  // Keeps the page that comes with a status of 400 or more out of the file. Curl then reports an
  // error, which is passed over below, so that perform() gets the plain status, such as 416.
  if (transfer.file) curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);
  std::string rest = std::to_string(before) + "-";
  if (before) curl_easy_setopt(curl, CURLOPT_RANGE, rest.c_str());
  if (request.post) {
    // Curl doesn't copy the body: it reads from the job, which outlives the call. The size is
    // given because the body may hold zero bytes.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
  }
  CURLcode code = curl_easy_perform(curl);
  long status = 0;
  curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
  result.status = int(status);
  if (code != CURLE_OK && code != CURLE_HTTP_RETURNED_ERROR) result.error = *why ? why : curl_easy_strerror(code);
  // Buffered bytes may reach the disk only on closing, so a full disk can show here first. An
  // earlier error is kept.
  if (transfer.file && std::fclose(transfer.file) != 0 && result.error.empty())
    result.error = "can't write " + request.file;
}

void HttpClient::State::work(const std::shared_ptr<State>& state) {
  for (;;) {
    Job job;
    {
      std::unique_lock lock(state->mutex);
      state->wake.wait(lock, [&] { return state->ending || !state->jobs.empty(); });
      // Ending goes before waiting jobs: those are dropped.
      if (state->ending) return;
      job = std::move(state->jobs.front());
      state->jobs.pop_front();
    }
    if (state->isWanted(job.number)) perform(state, job);
    // Answers the beginWork() of send(), also when the job was cancelled before its turn.
    engine().endWork();
  }
}

HttpClient::HttpClient() : state_(std::make_shared<State>()) { curl_global_init(CURL_GLOBAL_DEFAULT); }

HttpClient::~HttpClient() {
  decltype(state_->wanted) unheard;
  {
    std::lock_guard lock(state_->mutex);
    state_->ending = true;
    // With `wanted` empty, running transfers stop at their next watch(). The callbacks are
    // destroyed on this thread when the function ends, and the lock is released before joining
    // because the threads need it in isWanted().
    unheard.swap(state_->wanted);
  }
  state_->wake.notify_all();
  for (auto& thread : state_->threads) thread.join();
}

int HttpClient::send(HttpRequest request) {
  std::lock_guard lock(state_->mutex);
  int number = ++state_->last;
  // Must be asked before the callback is moved out in the next line.
  bool tellsProgress = bool(request.progress);
  state_->wanted[number] = {std::exchange(request.done, {}), std::exchange(request.progress, {})};
  state_->jobs.push_back({number, std::move(request), certificates_, tellsProgress});
  engine().beginWork();
  // Each of the first four requests starts a thread; they stay for later ones.
  if (state_->threads.size() < 4) state_->threads.emplace_back(State::work, state_);
  state_->wake.notify_one();
  return number;
}

int HttpClient::get(const std::string& url, std::function<void(const HttpResult&)> done) {
  HttpRequest request;
  request.url = url;
  request.done = std::move(done);
  return send(std::move(request));
}

int HttpClient::post(const std::string& url, const std::map<std::string, std::string>& fields,
                     std::function<void(const HttpResult&)> done) {
  HttpRequest request;
  request.url = url;
  request.post = true;
  // Fields go out sorted by name, as the map keeps them: a = "1 2" and b = "x" become
  // "a=1%202&b=x".
  for (auto& [name, value] : fields) {
    if (!request.body.empty()) request.body += '&';
    request.body += encode(name) + '=' + encode(value);
  }
  request.done = std::move(done);
  return send(std::move(request));
}

void HttpClient::cancel(int request) { state_->extract(request); }

// Works byte by byte, so a letter of several UTF-8 bytes becomes several groups. "/" is 0x2F and
// becomes "%2F"; a space becomes "%20", not "+".
std::string HttpClient::encode(const std::string& text) {
  std::string result;
  for (unsigned char c : text) {
    if ((c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-' || c == '_' ||
        c == '.' || c == '~') {
      result += char(c);
    } else {
      constexpr char digits[] = "0123456789ABCDEF";
      result += {'%', digits[c >> 4], digits[c & 15]};
    }
  }
  return result;
}

}  // namespace zaro
