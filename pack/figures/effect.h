// Makes effects from their description in data/effects/: each line a layer of small drawings that appear, fly, turn and
// fade.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "pack/figures/armature_file.h"
#include "pack/figures/sprites.h"

namespace zaro::pack {

struct EffectLayer {
  struct Range {
    float least, most;
  };
  std::string sprite;
  int count = 1;
  float from = 0, to = 0;                            // when it shows, in frames
  std::map<std::string, std::vector<Range>> values;  // "size" -> the stops on its way
  bool has(const std::string& name) const { return values.contains(name); }
};

struct EffectMovement {
  std::string name;
  int length = 1;
  bool loop = false;
  std::vector<EffectLayer> layers;
};

struct Effect {
  std::string name;
  Colors colors;
  std::string mote;  // the particles of its element
  float zoom = 1;    // how much whoever shows it enlarges it
  std::vector<EffectMovement> movements;
  std::string recipe;  // everything else that its look depends on
};

struct StillPicture {
  std::string path, drawing;
  Colors colors;
  float size;
};

struct EffectList {
  std::vector<Effect> effects;
  std::vector<StillPicture> pictures;
};

// Throws with the line of what is wrong.
EffectList readEffects(const std::string& text);
ArmatureFile makeEffect(const Effect& effect);

}  // namespace zaro::pack
