// A character of the art: its pictures, enlarged and in its colours, by the acts that they belong to.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "pack/figures/armature_file.h"
#include "pack/figures/gait.h"

namespace zaro::pack {

struct CharacterLook {
  std::string unit;              // which character of the art, as "elves-wood/captain"
  uint32_t color = 0;            // of plumes, capes and shields
  uint32_t tint = 0, dress = 0;  // dyes everything, or the cloth and metal alone; 0: nothing
  float size = 1;                // 1 is a man
  uint32_t hair = 0;             // 0: as it is painted
};

// A picture of a character without its painted shadow, in its owner's colour. Small faces are mostly shade: `fair` ones
// have the skin of their portraits.
Bitmap readCharacter(const std::filesystem::path& file, uint32_t color, uint32_t hair = 0, bool fair = false);

class Character {
 public:
  using Frames = std::vector<int>;  // numbers in the armature

  // `units` is the folder with the characters. The pictures go into `out`, standing on the origin.
  Character(const CharacterLook& look, const std::filesystem::path& units, ArmatureFile& out);

  int base() const { return base_; }        // the picture in which it stands
  float width() const { return width_; }    // all in pixels of the game
  float height() const { return height_; }  // from the ground
  float hover() const { return hover_; }

  // The frames of the first act whose name fits one of the patterns, at most `most`, evenly taken.
  Frames find(const std::vector<std::string>& patterns, size_t most = 9);
  // Steps and falls made from the picture in which the character stands, when the art has none.
  Frames steps(const std::string& gait);
  Frames fall(const std::string& gait);

 private:
  Frames take(const std::map<int, std::filesystem::path>& files, size_t most);
  int add(const std::filesystem::path& file);
  Bitmap read(const std::filesystem::path& file) const;  // in its colours
  Frames place(const std::vector<Bitmap>& pictures);
  const Puppet& puppet(const std::string& gait);

  CharacterLook look_;
  ArmatureFile& out_;
  float scale_;
  std::map<std::string, std::map<int, std::filesystem::path>> acts_;  // "melee" -> 1, 2, 3, ...
  std::map<std::filesystem::path, int> added_;
  std::filesystem::path first_;
  std::optional<Puppet> puppet_;
  float groundX_ = 0, groundY_ = 0;  // from the middle of the pictures, in their pixels
  int base_ = 0;
  float width_ = 0, height_ = 0, hover_ = 0;
};

}  // namespace zaro::pack
