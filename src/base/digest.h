// MD5 as lower-case hexadecimal text: the form that patch lists and table digests use.
#pragma once
#include <string>
#include <string_view>

namespace zaro {

std::string md5(std::string_view bytes);

// For long input that comes in pieces.
class Md5 {
 public:
  Md5();
  ~Md5();
  Md5(const Md5&) = delete;
  void add(std::string_view bytes);
  std::string finish();

 private:
  void* context_;
};

}  // namespace zaro
