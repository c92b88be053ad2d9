// The frames on the game socket, shared by client and server.
//
// A frame is a header of 24 bytes, all numbers big-endian, then the message's bytes:
//   length of the body (4), service (2), command (2), status (4), server district (4), request number (4), reserved (4)
// A reply repeats the request's number; a push carries 0. The status stands beside the body, never in it.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zaro {

struct WireFrame {
  uint16_t service = 0;
  uint16_t command = 0;
  int32_t status = 0;
  uint32_t district = 0;
  uint32_t request = 0;
  std::string body;
};

constexpr int32_t kNotLoggedIn = 1;  // the status of any answer over a line on which nobody has logged in

constexpr size_t kWireHeaderSize = 24;
constexpr uint32_t kWireMaxBody = 8 << 20;

std::string encodeFrame(const WireFrame& frame);

// Takes bytes as they arrive and gives back whole frames.
class FrameReader {
 public:
  void add(std::string_view bytes) { buffer_ += bytes; }
  std::optional<WireFrame> next();
  // A header that claims an impossible length: the stream can't be followed any more.
  bool broken() const { return broken_; }

 private:
  std::string buffer_;
  size_t used_ = 0;
  bool broken_ = false;
};

}  // namespace zaro
