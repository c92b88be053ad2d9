// What a player or a guild may be called. Both ends refuse other letters, before anything is paid.
#pragma once
#include <algorithm>

#include "base/text.h"

namespace zaro {

// Only what can be seen, and what the game's font has (pack/font.cpp). Signs that markup is made of are left out.
inline bool isReadableName(std::string_view name) {
  constexpr std::pair<char32_t, char32_t> letters[] = {
      {0x20, 0x21},     {0x23, 0x25},     {0x28, 0x3B},     {0x3D, 0x3D},     {0x3F, 0x7E},      // without "&'<>
      {0xA1, 0xAC},     {0xAE, 0xFF},                                                            // Latin
      {0x391, 0x3A1},   {0x3A3, 0x3A9},   {0x3B1, 0x3C9},                                        // Greek
      {0x401, 0x401},   {0x410, 0x44F},   {0x451, 0x451},                                        // Cyrillic
      {0x2012, 0x2016}, {0x2018, 0x201A}, {0x201C, 0x201E}, {0x2020, 0x2022}, {0x2025, 0x2027},  // punctuation
      {0x203B, 0x203C}, {0x2160, 0x216B}, {0x2170, 0x217B}, {0x2190, 0x2199}, {0x221D, 0x2220},  // numerals, arrows
      {0x2460, 0x25AB}, {0x25B1, 0x25B3}, {0x25BC, 0x25BD}, {0x25C6, 0x25C7}, {0x25C9, 0x25CC},  // circles, lines
      {0x25CE, 0x25D3}, {0x25E2, 0x25E6}, {0x2600, 0x2603}, {0x2605, 0x2606}, {0x2640, 0x2642},  // signs
      {0x2660, 0x266F}, {0x273F, 0x2740},                                                        // music, flowers
      {0x3001, 0x301F}, {0x3041, 0x3096}, {0x30A1, 0x30FE}, {0x3105, 0x3129},  // Japanese, and Chinese signs
      {0x4E00, 0x9FEF}, {0xFF01, 0xFF5E},                                      // Chinese, wide Latin
  };
  for (size_t at = 0; at < name.size();) {
    char32_t letter = nextCodepoint(name, at);
    if (std::ranges::none_of(letters, [&](auto& range) { return range.first <= letter && letter <= range.second; }))
      return false;
  }
  return true;
}

}  // namespace zaro
