// A hero's quality, such as 32: the tens are his grade, which has a name and a colour, the ones the "+" marks behind
// his own name.
#pragma once

namespace zaro {

constexpr auto gradeOf(auto heroQuality) { return heroQuality / 10; }
constexpr auto marksOf(auto heroQuality) { return heroQuality % 10; }

}  // namespace zaro
