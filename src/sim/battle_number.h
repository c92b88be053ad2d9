// How the battle narrows and rounds numbers. Servers compute the same fights, so each step is binding. No number,
// however absurd, makes one of these fail.
#pragma once
#include <cmath>
#include <cstdint>

namespace zaro {

// Whole part, cut towards zero, as a number.
inline double ToInt(double x) { return x < 0 ? -std::floor(-x) : std::floor(x); }
inline bool ToBool(double x) { return ToInt(x) != 0; }

// Rounded towards minus infinity, then the low bits.
inline uint32_t ToUint32(double x) {
  double whole = std::floor(x);
  return whole > -9e18 && whole < 9e18 ? uint32_t(int64_t(whole)) : 0;
}
inline uint16_t ToUint16(double x) { return uint16_t(ToUint32(x)); }
inline uint8_t ToUint8(double x) { return uint8_t(ToUint32(x)); }

// For counts and indexes: cut towards zero and held within the bounds.
inline int toCount(double x, int lowest, int highest) {
  if (!(x > lowest)) return lowest;
  return x < highest ? int(x) : highest;
}

inline double Flag(double x) { return x < 0 ? -1 : 1; }  // the sign
// Halves away from zero: to a whole number, to 4 decimals.
inline double RoundX(double x) { return std::floor(std::fabs(x) + 0.5) * Flag(x); }
inline double Truncate(double x) { return std::floor(std::fabs(x) * 10000 + 0.5) / 10000 * Flag(x); }
// Cut to so many decimals, for texts.
inline double ToFloat(double x, int digits = 3) {
  double scale = std::pow(10, digits);
  return std::floor(x * scale) / scale;
}

}  // namespace zaro
