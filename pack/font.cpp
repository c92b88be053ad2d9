#include "pack/font.h"

#include <hb-subset.h>

#include <memory>
#include <stdexcept>

namespace zaro::pack {
namespace {

constexpr char kSource[] = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
constexpr unsigned kChinese = 2;  // the face with the forms that mainland readers know

// Players write names and chats, with characters far beyond those of the game's texts: all 21,000 of the main block
// stay, which hold simplified and traditional ones alike. Korean and historical characters go.
constexpr struct {
  unsigned from, to;
} kLetters[] = {
    {0x20, 0x24F},     // Latin
    {0x370, 0x45F},    // Greek, Cyrillic
    {0x2000, 0x2BFF},  // punctuation, signs, arrows, stars
    {0x3000, 0x312F},  // Chinese punctuation, Japanese syllables
    {0x4E00, 0x9FFF},  // Chinese
    {0xFE30, 0xFE4F},  // upright forms
    {0xFF00, 0xFFEF},  // wide Latin
};

std::string cutFont() {
  auto own = [](auto* object, auto destroy) {
    return std::unique_ptr<std::decay_t<decltype(*object)>, decltype(destroy)>(object, destroy);
  };
  auto file = own(hb_blob_create_from_file(kSource), hb_blob_destroy);
  auto face = own(hb_face_create(file.get(), kChinese), hb_face_destroy);
  auto input = own(hb_subset_input_create_or_fail(), hb_subset_input_destroy);
  for (auto [from, to] : kLetters) hb_set_add_range(hb_subset_input_unicode_set(input.get()), from, to);
  for (const char* table : {"GSUB", "GPOS", "GDEF", "BASE", "VORG", "vhea", "vmtx"})  // plain lines don't need these
    hb_set_add(hb_subset_input_set(input.get(), HB_SUBSET_SETS_DROP_TABLE_TAG), hb_tag_from_string(table, -1));
  auto cut = own(hb_subset_or_fail(face.get(), input.get()), hb_face_destroy);
  if (!cut) throw std::runtime_error(std::string("can't cut ") + kSource);
  auto bytes = own(hb_face_reference_blob(cut.get()), hb_blob_destroy);
  unsigned length = 0;
  const char* data = hb_blob_get_data(bytes.get(), &length);
  return {data, length};
}

}  // namespace

void packFont(Output& output) {
  std::string recipe = "font";
  for (auto [from, to] : kLetters) recipe += " " + std::to_string(from) + "-" + std::to_string(to);
  output.add("font/game.otf", recipe, cutFont);
}

}  // namespace zaro::pack
