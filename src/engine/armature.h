// Animated figures and effects: named movements over a few bones, each bone showing frames of one sheet.
//
// Files: <path>.json with movements and frames, <path>.png with the sheet (docs/engine.md tells the form). An effect is
// found by its name, whatever folder it is asked from.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/node.h"
#include "engine/texture.h"

namespace zaro {

struct ArmatureData;

class Armature : public Node {
 public:
  Armature();
  // Empty until data come; what is asked of it until then happens when they do.
  void ctor() {}
  // Loads at once. False data leave an empty armature and an error in the log.
  void ctor(const std::string& path);
  // Loads in the background; `loaded` runs on the game thread, unless the armature has gone by then.
  void load(const std::string& path, std::function<void(bool good)> loaded = {});
  bool isLoaded() const { return data_ != nullptr; }

  enum class Loop { AsStored, Once, Forever };
  // Plays from the first frame; false when there is no such movement.
  bool play(const std::string& movement, Loop loop = Loop::AsStored);
  bool hasMovement(const std::string& movement) const;
  const std::string& movement() const { return movement_; }
  float movementSeconds(const std::string& movement) const;
  void stop() { playing_ = false; }
  void resume() { playing_ = true; }
  void showFrame(const std::string& movement, int frame);        // a still
  void setFrameInterval(float seconds) { interval_ = seconds; }  // 1/30 unless the data say otherwise
  void setTimeScale(float scale) { timeScale_ = scale; }

  // The movement has run through (also at every turn of a looping one). The handler may remove the armature.
  void onComplete(std::function<void(const std::string& movement)> handler) { complete_ = std::move(handler); }

  // Bones. A point bone shows nothing; effects are tied to its place.
  bool hasBone(const std::string& bone) const;
  Vec2 bonePosition(const std::string& bone, Vec2 otherwise = {}) const;  // in this node's coordinates, now
  // Nodes drawn at a bone's place and moving with it.
  void attach(const std::string& bone, const Ref<Node>& node);

  Rect bounds() const;  // around what the first frame of the first movement shows

  // Data stay loaded while an armature uses them, and a little longer; this drops what is unused now.
  static void removeUnused();

 protected:
  ~Armature() override;
  void onEnter() override { scheduleUpdate(); }
  void update(float seconds) override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Pose;
  void take(std::shared_ptr<const ArmatureData> data);
  Pose poseOf(size_t bone) const;
  void moveAttached();

  std::shared_ptr<const ArmatureData> data_;
  Ref<Texture> sheet_;
  std::string movement_;
  std::string wanted_;  // asked for before the data were there
  Loop wantedLoop_ = Loop::AsStored;
  std::function<void(const std::string&)> complete_;
  std::vector<std::pair<std::string, Ref<Node>>> attached_;
  size_t movementIndex_ = 0;
  float frame_ = 0;
  float interval_ = 0, timeScale_ = 1;
  bool playing_ = true, loops_ = false;
};

}  // namespace zaro
