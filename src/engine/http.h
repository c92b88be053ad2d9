// HTTP requests and downloads. Results arrive on the game thread.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace zaro {

struct HttpResult {
  std::string error;  // empty when an answer came, whatever its status
  int status = 0;
  std::string body;  // empty for downloads to a file
  bool isGood() const { return error.empty() && status >= 200 && status < 300; }
};

struct HttpRequest {
  std::string url;
  bool post = false;
  std::string body;
  std::string file;          // the answer goes into this file; a part that an earlier try left is continued
  int64_t size = 0;          // of that file, when it is known: what is whole isn't asked for again
  float timeout = 30;        // seconds without any progress
  float connectTimeout = 0;  // seconds until the line stands; 0: the same
  std::function<void(const HttpResult&)> done;
  std::function<void(int64_t received, int64_t total)> progress;  // total is 0 while unknown
};

class HttpClient {
 public:
  HttpClient();
  ~HttpClient();

  int send(HttpRequest request);  // gives a number for cancel()
  int get(const std::string& url, std::function<void(const HttpResult&)> done);
  // Fields are form-encoded.
  int post(const std::string& url, const std::map<std::string, std::string>& fields,
           std::function<void(const HttpResult&)> done);
  void cancel(int request);  // `done` won't run

  static std::string encode(const std::string& text);
  void trust(std::string certificates) { certificates_ = std::move(certificates); }  // a PEM file; "": the system's

 private:
  struct State;
  std::shared_ptr<State> state_;
  std::string certificates_;
};

}  // namespace zaro
