/*
 * Gathers trimmed pictures, bones and timed keys, and in the end turns them into one packed sheet
 * and a JSON text. Pictures get their numbers from addFrame(), and keys refer to them by these
 * numbers. Keys always go to the movement added last, so addMovement() has to come before addKey()
 * and addTrack(). files() changes nothing that was gathered.
 */
#include "pack/figures/armature_file.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numeric>
#include <stdexcept>

namespace zaro::pack {

// Cutting the clear rim moves the corner: left grows by the columns cut on the left, bottom by the
// rows cut below. Of a picture 100 high with ink in rows 20 to 69, 30 rows go below, so bottom
// rises by 30. A picture without ink keeps one pixel, so that it still has a number and a place.
// The same pixels at the same place give the earlier number again.
int ArmatureFile::addFrame(const Bitmap& picture, float left, float bottom) {
  Area ink = inkArea(picture);
  Bitmap trimmed = cut(picture, ink.width ? ink : Area{0, 0, 1, 1});
  left += ink.x;
  bottom += picture.height - ink.y - trimmed.height;
  for (size_t i = 0; i < frames_.size(); ++i) {
    if (frames_[i].left == left && frames_[i].bottom == bottom && frames_[i].picture.width == trimmed.width &&
        frames_[i].picture.pixels == trimmed.pixels)
      return int(i);
  }
  frames_.push_back({std::move(trimmed), left, bottom});
  return int(frames_.size()) - 1;
}

void ArmatureFile::addBone(const std::string& name, bool additive) { bones_.emplace_back(name, additive); }

void ArmatureFile::addMovement(const std::string& name, int length, bool loop) {
  movements_.push_back({name, length, loop, {}});
}

void ArmatureFile::addKey(const std::string& bone, float time, const Key& key, bool hold) {
  movements_.back().bones[bone].push_back({time, key, hold});
}

// Asks for the pose at each whole time from 0 to the length, both included, then keeps few of
// them. Something that moves evenly from x 0 to 10 until time 10 and stands until 20 gets keys at
// 0, 10 and 20.
void ArmatureFile::addTrack(const std::string& bone, const std::function<Key(float)>& pose) {
  int length = movements_.back().length;
  std::vector<Key> keys;
  for (int time = 0; time <= length; ++time) keys.push_back(pose(float(time)));
  // A key is written where the straight way from the last one would leave the track.
  auto straight = [&](int from, int to) {
    // Each pose between the two ends is held against the straight line through them; the limits
    // are in each value's own unit, such as 0.6 for a place and 0.004 for a scale.
    for (int i = from + 1; i < to; ++i) {
      const Key &a = keys[size_t(from)], &b = keys[size_t(i)], &c = keys[size_t(to)];
      if (b.frame != a.frame) return false;
      float t = float(i - from) / float(to - from);
      auto off = [t](float from, float at, float to) { return std::abs(from + (to - from) * t - at); };
      if (off(a.x, b.x, c.x) > 0.6f || off(a.y, b.y, c.y) > 0.6f || off(a.sx, b.sx, c.sx) > 0.004f ||
          off(a.sy, b.sy, c.sy) > 0.004f || off(a.turn, b.turn, c.turn) > 0.5f ||
          off(a.opacity, b.opacity, c.opacity) > 6)
        return false;
    }
    return true;
  };
  int last = 0;
  addKey(bone, 0, keys[0]);
  for (int time = 1; time <= length; ++time) {
    // The end is asked first, because straight() would otherwise read a pose beyond the last one.
    // If the line can't reach time + 1, this time is the furthest it goes, and the next line
    // starts here.
    if (time == length || keys[size_t(time)].frame != keys[size_t(last)].frame || !straight(last, time + 1)) {
      addKey(bone, float(time), keys[size_t(time)]);
      last = time;
    }
  }
}

ArmatureFile::Files ArmatureFile::files(float scale) const {
  constexpr int kGap = 2, kLargest = 4096;
  // Rows of like height, tall pictures first.
  std::vector<size_t> order(frames_.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end(),
                   [&](size_t a, size_t b) { return frames_[a].picture.height > frames_[b].picture.height; });
  double pixels = 0;
  int width = 0;
  for (auto& frame : frames_) {
    pixels += double(frame.picture.width + kGap) * (frame.picture.height + kGap);
    width = std::max(width, frame.picture.width + kGap);
  }
  // About a square, with 8 percent to spare for gaps in the rows, but no narrower than the widest
  // picture. 100 pictures of 98 by 98 take 100 by 100 each with the gap, which gives a width of
  // 1039 and ten rows of ten.
  width = std::clamp(int(std::sqrt(pixels * 1.08)), width, kLargest);
  std::vector<Area> places(frames_.size());
  int x = 0, y = 0, row = 0;
  for (size_t i : order) {
    const Bitmap& picture = frames_[i].picture;
    if (x + picture.width + kGap > width) {
      x = 0;
      y += row;
      row = 0;
    }
    // Stored under the frame's own number, not its turn in the packing: keys already hold these
    // numbers.
    places[i] = {x, y, picture.width, picture.height};
    x += picture.width + kGap;
    row = std::max(row, picture.height + kGap);
  }
  if (y + row > kLargest) throw std::runtime_error("the sheet grows too large");
  // Without frames the sheet is still one clear pixel, as encodePicture() needs one.
  Bitmap sheet(std::max(width, 1), std::max(y + row, 1));
  for (size_t i = 0; i < frames_.size(); ++i) drawOver(sheet, frames_[i].picture, places[i].x, places[i].y);

  using nlohmann::json;
  auto shorter = [](float value) { return std::round(double(value) * 1000) / 1000; };
  json root = {{"frames", json::array()}, {"bones", json::array()}, {"movements", json::object()}};
  // The scale is only noted; sheet, corners and keys are written as they were given.
  if (scale != 1) root["scale"] = scale;
  for (size_t i = 0; i < frames_.size(); ++i) {
    root["frames"].push_back({places[i].x, places[i].y, places[i].width, places[i].height, shorter(frames_[i].left),
                              shorter(frames_[i].bottom)});
  }
  for (auto& [name, additive] : bones_)
    root["bones"].push_back(additive ? json{{"name", name}, {"additive", true}} : json(name));
  for (auto& movement : movements_) {
    json& target = root["movements"][movement.name] = {{"length", movement.length}, {"bones", json::object()}};
    if (movement.loop) target["loop"] = true;
    for (auto& [bone, keys] : movement.bones) {
      json list = json::array();
      for (auto& [time, key, hold] : keys) {
        json entry = {{"t", time}};
        // Leaves out what has its usual value, so a reader must assume the same ones. Rounding
        // comes first: a scale of 0.99996 becomes 1 and is left out.
        auto put = [&](const char* name, float value, float usual, float fine = 1000) {
          double rounded = std::round(double(value) * fine) / fine;
          if (rounded != usual) entry[name] = rounded;
        };
        if (key.frame >= 0) entry["f"] = key.frame;
        put("x", key.x, 0, 10);
        put("y", key.y, 0, 10);
        put("sx", key.sx, 1);
        put("sy", key.sy, 1);
        put("r", key.turn, 0, 10);
        put("a", key.opacity, 255, 1);
        if (hold) entry["hold"] = true;
        list.push_back(std::move(entry));
      }
      target["bones"][bone] = std::move(list);
    }
  }
  return {encodePicture(sheet), root.dump()};
}

}  // namespace zaro::pack
