// Numbers as the player reads them. Plain texts are cut and counted with base/text.h.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

std::string getShowNum(int64_t number);  // 1,234,567
// Groups of `size` characters from the right: splitToString("1234567", 4, " ") gives "123 4567".
std::string splitToString(std::string_view digits, size_t size = 3, std::string_view separator = ",");
std::string rateToPercent(double rate, int decimals = 0);  // 0.125 with one decimal gives "12.5%"
std::string formatDiscount(double rate);                   // in tenths of the price: 0.85 gives "8.5", 0.8 gives "8"
std::string getWordNum(int64_t number);                    // 1005 in number words, as for "第一千零五层"

// A long text in lines of at least so many bytes, cut between characters; a Chinese character takes three.
std::vector<std::string> subForNum(std::string_view text, size_t bytes);

}  // namespace zaro
