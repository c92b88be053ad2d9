// What a fault on the way, or in a server, makes of its messages: numbers, texts and rows that nobody expects.
#pragma once
#include <random>
#include <string>

namespace zaro {

// Changes one frame in three, each in one place.
std::string damaged(const std::string& frames, std::minstd_rand& random);

}  // namespace zaro
