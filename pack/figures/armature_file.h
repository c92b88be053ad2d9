// Writes an armature: pictures packed into one sheet, and the movements that show them (docs/engine.md).
#pragma once
#include <functional>
#include <map>

#include "pack/figures/bitmap.h"

namespace zaro::pack {

struct Key {
  int frame = -1;  // -1: only marks a place
  float x = 0, y = 0, sx = 1, sy = 1, turn = 0, opacity = 255;
};

class ArmatureFile {
 public:
  // Gives the frame's number. (left, bottom): where the picture's lower left corner lies from the bone's place, y
  // upwards.
  int addFrame(const Bitmap& picture, float left, float bottom);
  // Back to front, in the order of the calls.
  void addBone(const std::string& name, bool additive = false);
  void addMovement(const std::string& name, int length, bool loop);
  // Keys of the last movement: by hand, or asked for at every frame and written where the way bends.
  void addKey(const std::string& bone, float time, const Key& key, bool hold = false);
  void addTrack(const std::string& bone, const std::function<Key(float time)>& pose);

  struct Files {
    std::string png, json;
  };
  Files files(float scale = 1) const;

 private:
  struct Frame {
    Bitmap picture;
    float left, bottom;
  };
  struct TimedKey {
    float time;
    Key key;
    bool hold;
  };
  struct Movement {
    std::string name;
    int length;
    bool loop;
    std::map<std::string, std::vector<TimedKey>> bones;
  };
  std::vector<Frame> frames_;
  std::vector<std::pair<std::string, bool>> bones_;
  std::vector<Movement> movements_;
};

}  // namespace zaro::pack
