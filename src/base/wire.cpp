/*
 * Writes frames as big-endian bytes and cuts a received stream back into frames; encoder and
 * reader pass the header fields in the same order, so a change to one needs the same change in the
 * other.
 */
#include "base/wire.h"

namespace zaro {
namespace {

void put(std::string& bytes, uint32_t value, int size) {
  for (int shift = (size - 1) * 8; shift >= 0; shift -= 8) bytes += char(value >> shift);
}

uint32_t take(const char*& at, int size) {
  uint32_t value = 0;
  while (size--) value = value << 8 | static_cast<unsigned char>(*at++);
  return value;
}

}  // namespace

std::string encodeFrame(const WireFrame& frame) {
  std::string bytes;
  bytes.reserve(kWireHeaderSize + frame.body.size());
  put(bytes, uint32_t(frame.body.size()), 4);
  put(bytes, frame.service, 2);
  put(bytes, frame.command, 2);
  put(bytes, uint32_t(frame.status), 4);
  put(bytes, frame.district, 4);
  put(bytes, frame.request, 4);
  put(bytes, 0, 4);
  return bytes += frame.body;
}

std::optional<WireFrame> FrameReader::next() {
  if (broken_ || buffer_.size() - used_ < kWireHeaderSize) return {};
  const char* at = buffer_.data() + used_;
  uint32_t length = take(at, 4);
  if (length > kWireMaxBody) {
    broken_ = true;
    return {};
  }
  // Nothing has been consumed yet, so the next call reads the same header again.
  if (buffer_.size() - used_ < kWireHeaderSize + length) return {};
  WireFrame frame;
  frame.service = uint16_t(take(at, 2));
  frame.command = uint16_t(take(at, 2));
  frame.status = int32_t(take(at, 4));
  frame.district = take(at, 4);
  frame.request = take(at, 4);
  take(at, 4);
  frame.body.assign(at, length);
  used_ += kWireHeaderSize + length;
  // Used bytes are dropped only when nothing is left after them or more than 65536 have piled up,
  // so small frames don't move the rest of the buffer each time.
  if (used_ == buffer_.size() || used_ > (1 << 16)) {
    buffer_.erase(0, used_);
    used_ = 0;
  }
  return frame;
}

}  // namespace zaro
