/*
 * Loads animated figures and plays them as nodes. A name becomes a path, the path is looked up
 * among the loaded data, and on a miss the JSON is read, the sheet added and the result shared by
 * all armatures that use it. Both the immediate and the background way end in take, which starts
 * the movement asked for in the meantime. From then on update moves a frame counter, and poseOf
 * works out from it, with nothing stored between frames, where a bone stands; drawing and attached
 * nodes both rely on that.
 */
#include "engine/armature.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/renderer.h"

namespace zaro {

// The file, as docs/engine.md tells it.
struct ArmatureData {
  struct Frame {
    Rect area;    // in the sheet, pixels from the top left
    Vec2 origin;  // of the lower left corner from the bone's place
  };
  struct Key {
    float time = 0;  // in frames
    int frame = -1;  // -1 shows nothing
    Vec2 position;
    float scaleX = 1, scaleY = 1, rotation = 0, opacity = 255;
    bool hold = false;  // stays as it is until the next key
  };
  struct Movement {
    std::string name;
    float length = 1;  // in frames
    bool loop = false;
    std::vector<std::vector<Key>> bones;  // one list a bone, by time; an empty one hides it
  };
  std::string path;
  // Seconds a frame; an armature with an interval of its own ignores it.
  float interval = 1 / 30.f;
  float scale = 1;
  std::vector<std::string> bones;
  // Runs parallel to `bones`, as the lists in Movement::bones do; one index serves all three.
  std::vector<bool> additive;
  std::vector<Frame> frames;
  std::vector<Movement> movements;
  // Stays null while the file is read, which may happen on another thread; keep fills it in.
  Ref<Texture> sheet;

  int findMovement(const std::string& name) const {
    for (size_t i = 0; i < movements.size(); ++i)
      if (movements[i].name == name) return int(i);
    return -1;
  }
  int findBone(const std::string& name) const {
    auto at = std::find(bones.begin(), bones.end(), name);
    return at == bones.end() ? -1 : int(at - bones.begin());
  }
};

// What a bone shows at one moment. A negative frame draws nothing, though the place may still
// count, as for a point bone.
struct Armature::Pose {
  int frame = -1;
  Affine place;
  float opacity = 255;
};

namespace {

using nlohmann::json;

// Runs on any thread.
std::shared_ptr<ArmatureData> readArmature(const Files& files, const std::string& path, std::string& why) {
  auto text = files.read(path + ".json");
  if (!text) {
    why = "no file";
    return nullptr;
  }
  auto data = std::make_shared<ArmatureData>();
  data->path = path;
  try {
    json root = json::parse(*text);
    data->interval = root.value("interval", data->interval);
    data->scale = root.value("scale", 1.f);
    // Unlike value, at throws when the entry is missing; the catch below turns that into a null
    // result with a reason.
    for (auto& frame : root.at("frames"))
      data->frames.push_back({{frame.at(0), frame.at(1), frame.at(2), frame.at(3)}, {frame.at(4), frame.at(5)}});
    for (auto& bone : root.at("bones")) {
      data->bones.push_back(bone.is_string() ? bone.get<std::string>() : bone.at("name").get<std::string>());
      data->additive.push_back(bone.is_object() && bone.value("additive", false));
    }
    // The JSON library keeps the keys of an object sorted, so the first movement, which take falls
    // back on and bounds measures, is the first by name and not by its place in the file.
    for (auto& [name, source] : root.at("movements").items()) {
      ArmatureData::Movement movement;
      movement.name = name;
      // At least one frame, since update takes the remainder by this length.
      movement.length = std::max(source.at("length").get<float>(), 1.f);
      movement.loop = source.value("loop", false);
      // Gives every bone a list, so a bone that the movement doesn't name has an empty one and
      // stays hidden.
      movement.bones.resize(data->bones.size());
      for (auto& [bone, keys] : source.at("bones").items()) {
        int index = data->findBone(bone);
        if (index < 0) throw std::runtime_error("movement " + name + " moves an unknown bone " + bone);
        for (auto& key : keys) {
          ArmatureData::Key k;
          k.time = key.value("t", 0.f);
          k.frame = key.value("f", -1);
          if (k.frame >= int(data->frames.size()))
            throw std::runtime_error("movement " + name + " shows an unknown frame");
          k.position = {key.value("x", 0.f), key.value("y", 0.f)};
          // "s" sets both directions, and "sx" or "sy" overrides it for one: s 2 with sy 1 gives 2
          // by 1.
          k.scaleX = key.value("sx", key.value("s", 1.f));
          k.scaleY = key.value("sy", key.value("s", 1.f));
          k.rotation = key.value("r", 0.f);
          k.opacity = key.value("a", 255.f);
          k.hold = key.value("hold", false);
          // Keys keep the order of the file. poseOf searches them by time, so the file must list
          // them with rising "t".
          movement.bones[size_t(index)].push_back(k);
        }
      }
      data->movements.push_back(std::move(movement));
    }
    // take and bounds use the first movement without asking whether there is one.
    if (data->movements.empty()) throw std::runtime_error("no movements");
  } catch (const std::exception& error) {
    why = error.what();
    return nullptr;
  }
  return data;
}

// Where the data lie: at the path, without ".armature" and a folder of the same name; effects by their name alone, in
// one folder.
std::string findArmature(const Files& files, std::string path) {
  if (path.ends_with(".armature")) path.resize(path.size() - 9);
  size_t cut = path.rfind('/');
  // Without a slash, cut is npos and cut + 1 wraps to 0, so the whole path is the name.
  std::string name = path.substr(cut + 1);
  // Folds a folder and file of the same name into one: "a/hero/hero" becomes "a/hero".
  if (cut != std::string::npos && path.substr(0, cut).ends_with("/" + name)) path.resize(cut);
  std::string effect = "assets/effect/" + name;
  // The path asked for wins over an effect of the same name. If neither exists it is returned all
  // the same, so the error names it.
  return !files.exists(path + ".json") && files.exists(effect + ".json") ? effect : path;
}

// The data by their found path, shared by all armatures. No lock guards the map, so the background
// job in load must keep away from it.
std::unordered_map<std::string, std::shared_ptr<ArmatureData>>& loaded() {
  static std::unordered_map<std::string, std::shared_ptr<ArmatureData>> armatures;
  return armatures;
}

std::shared_ptr<const ArmatureData> keep(const std::string& path, std::shared_ptr<ArmatureData> data,
                                         const std::string& why) {
  // The first to arrive wins and the later copy is dropped, so both armatures share one set of
  // data.
  if (auto known = loaded().find(path); known != loaded().end()) return known->second;  // two loads at once
  if (!data) {
    logError("armature %s: %s", path.c_str(), why.c_str());
    // A failure isn't remembered; the next armature with this path tries again.
    return nullptr;
  }
  data->sheet = engine().textures().load(path + ".png");
  if (!data->sheet) return nullptr;
  static const Engine* cleared = nullptr;
  // Registers the clean-up once for an engine, at its first armature. The handler resets
  // `cleared`, so that a later engine registers again even if it lies at the same address.
  if (std::exchange(cleared, &engine()) != &engine()) {
    engine().atExit([] {
      loaded().clear();
      cleared = nullptr;
    });
  }
  return loaded()[path] = std::move(data);
}

}  // namespace

Armature::Armature() = default;
Armature::~Armature() = default;

void Armature::removeUnused() {
  // A count of 1 means that just the map holds the data; an armature that uses them holds a second
  // reference.
  std::erase_if(loaded(), [](auto& entry) { return entry.second.use_count() == 1; });
}

void Armature::ctor(const std::string& name) {
  std::string path = findArmature(engine().files(), name);
  auto known = loaded().find(path);
  if (known != loaded().end()) return take(known->second);
  std::string why;
  auto data = readArmature(engine().files(), path, why);
  take(keep(path, std::move(data), why));
}

void Armature::load(const std::string& name, std::function<void(bool)> done) {
  std::string path = findArmature(engine().files(), name);
  // The weak reference lets the armature go while its data are loading; then neither take nor
  // `done` runs.
  auto finish = [self = Weak<Armature>(this), done = std::move(done)](std::shared_ptr<const ArmatureData> data) {
    if (!self) return;
    // Keeps the armature alive until the end, as `done` may drop the last other reference to it.
    Ref<Armature> alive(self.get());
    alive->take(data);
    if (done) done(data != nullptr);
  };
  // With data already there, `done` runs before load returns, so callers must be ready for it by
  // then.
  if (auto known = loaded().find(path); known != loaded().end()) return finish(known->second);
  // Shared boxes carry the result from the background job to the step after it, as each closure
  // has its own copy of the pointers.
  auto data = std::make_shared<std::shared_ptr<ArmatureData>>();
  auto why = std::make_shared<std::string>();
  engine().background([=, &files = engine().files()] { *data = readArmature(files, path, *why); },
                      [=] {
                        // Goes through keep even without data: it logs the reason, or finds what
                        // another load has brought in the meantime.
                        if (!*data) return finish(keep(path, nullptr, *why));
                        // The sheet is loaded ahead, before keep asks for it.
                        engine().textures().preload({path + ".png"},
                                                    [=] { finish(keep(path, std::move(*data), *why)); });
                      });
}

void Armature::take(std::shared_ptr<const ArmatureData> data) {
  if (!data) return;
  data_ = std::move(data);
  sheet_ = data_->sheet;
  // Zero means that nobody has called setFrameInterval; a value set before the data came stays.
  if (interval_ == 0) interval_ = data_->interval;
  std::string first = wanted_.empty() ? data_->movements.front().name : std::exchange(wanted_, {});
  bool playing = playing_;  // false: stopped before the data came
  // An unknown movement falls back on the first one, with the loop setting from the file. Since
  // play sets playing_, the earlier state is put back afterwards.
  if (!play(first, wantedLoop_)) play(data_->movements.front().name);
  playing_ = playing;
}

bool Armature::play(const std::string& movement, Loop loop) {
  if (!data_) {
    // Without data the wish is noted for take, the last one winning. The true returned here
    // doesn't yet say that the movement exists.
    wanted_ = movement;
    wantedLoop_ = loop;
    playing_ = true;
    return true;
  }
  int index = data_->findMovement(movement);
  if (index < 0) {
    trace("armature %s has no movement %s", data_->path.c_str(), movement.c_str());
    // The movement that was running goes on undisturbed.
    return false;
  }
  movementIndex_ = size_t(index);
  movement_ = movement;
  loops_ = loop == Loop::AsStored ? data_->movements[movementIndex_].loop : loop == Loop::Forever;
  // Starts over even if this movement is already playing.
  frame_ = 0;
  playing_ = true;
  moveAttached();
  return true;
}

void Armature::showFrame(const std::string& movement, int frame) {
  if (!play(movement) || !data_) return;
  frame_ = float(frame);
  playing_ = false;
  // play has placed the attached nodes for frame 0, so they must be moved again for this one.
  moveAttached();
}

bool Armature::hasMovement(const std::string& movement) const { return data_ && data_->findMovement(movement) >= 0; }

float Armature::movementSeconds(const std::string& movement) const {
  int index = data_ ? data_->findMovement(movement) : -1;
  // 15 frames at 1/30 second last 0.5 seconds, or 0.25 at a time scale of 2. An unknown movement
  // gives 0.
  return index < 0 ? 0 : data_->movements[size_t(index)].length * interval_ / timeScale_;
}

void Armature::update(float seconds) {
  if (!data_ || !playing_ || interval_ <= 0) return;
  const ArmatureData::Movement& movement = data_->movements[movementIndex_];
  frame_ += seconds * timeScale_ / interval_;
  bool complete = frame_ >= movement.length;
  if (complete) {
    if (loops_) {
      // Keeps what ran over, so loops stay in step: 10.4 of 10 frames goes on at 0.4. If one long
      // step spans several turns, the handler is still called once.
      frame_ = std::fmod(frame_, movement.length);
    } else {
      // Stops just short of the end and holds the pose there; a key exactly at the length is
      // approached but not reached.
      frame_ = movement.length - 0.001f;
      // Cleared before the handler is called, so a movement that the handler starts keeps playing.
      playing_ = false;
    }
  }
  moveAttached();
  if (complete && complete_) {
    // Handler and name are copies, because the handler may set another handler, play another
    // movement or remove the armature. Nothing of this object is touched after the call.
    auto handler = complete_;
    std::string name = movement_;
    handler(name);
  }
}

// Works out a bone at frame_ from the two keys around it; needs data_. Before its first key a bone
// has the default pose and shows nothing.
Armature::Pose Armature::poseOf(size_t bone) const {
  Pose pose;
  const auto& keys = data_->movements[movementIndex_].bones[bone];
  if (keys.empty() || keys.front().time > frame_) return pose;
  // Finds the first key later than now. The one before it exists, as the first key isn't later,
  // and is the last at or before now. Keys at 0 and 10 with frame_ at 4 give t = 0.4 below.
  auto after = std::upper_bound(keys.begin(), keys.end(), frame_, [](float t, auto& key) { return t < key.time; });
  const auto& from = *(after - 1);
  // After the last key, or while a key holds, both ends are the same key; the comparison of
  // addresses then avoids a division by zero.
  const auto& to = after == keys.end() || from.hold ? from : *after;
  float t = &to == &from ? 0 : (frame_ - from.time) / (to.time - from.time);
  auto mix = [t](float a, float b) { return a + (b - a) * t; };
  // The file counts degrees clockwise, the matrix the other way. Angles are mixed as plain
  // numbers, so 350 to 10 turns back through 180.
  float radians = -mix(from.rotation, to.rotation) * float(M_PI / 180);
  float cos = std::cos(radians), sin = std::sin(radians), all = data_->scale;
  float sx = mix(from.scaleX, to.scaleX) * all, sy = mix(from.scaleY, to.scaleY) * all;
  // Pictures don't blend: the earlier key's frame stays until the next key is reached.
  pose.frame = from.frame;
  // Scales along the bone's own axes first, then turns, then moves. The scale of the data is in
  // both sizes and positions, so the figure keeps its proportions.
  pose.place = {cos * sx,
                sin * sx,
                -sin * sy,
                cos * sy,
                mix(from.position.x, to.position.x) * all,
                mix(from.position.y, to.position.y) * all};
  pose.opacity = mix(from.opacity, to.opacity);
  return pose;
}

void Armature::draw(Renderer& renderer, const DrawState& state) {
  if (!data_ || !sheet_) return;
  // The order of the bones is the order of drawing; later ones cover earlier ones.
  for (size_t bone = 0; bone < data_->bones.size(); ++bone) {
    Pose pose = poseOf(bone);
    if (pose.frame < 0) continue;
    DrawState own = state;
    own.world = state.world * pose.place;
    own.alpha *= pose.opacity / 255;
    own.additive = state.additive || data_->additive[bone];
    const auto& frame = data_->frames[size_t(pose.frame)];
    renderer.image(*sheet_, frame.area, {frame.origin.x, frame.origin.y, frame.area.width, frame.area.height}, own);
  }
}

bool Armature::hasBone(const std::string& bone) const { return data_ && data_->findBone(bone) >= 0; }

// `otherwise` is for a bone that is unknown or has no keys in this movement. One whose first key
// is still to come gets the default place of Pose instead.
Vec2 Armature::bonePosition(const std::string& name, Vec2 otherwise) const {
  int bone = data_ ? data_->findBone(name) : -1;
  if (bone < 0 || data_->movements[movementIndex_].bones[size_t(bone)].empty()) return otherwise;
  Affine place = poseOf(size_t(bone)).place;
  return {place.tx, place.ty};
}

void Armature::attach(const std::string& bone, const Ref<Node>& node) {
  attached_.emplace_back(bone, node);
  // Must come before moveAttached, which drops every entry whose node isn't a child of this
  // armature.
  addChild(node);
  moveAttached();
}

void Armature::moveAttached() {
  if (attached_.empty() || !data_) return;
  // Nodes that were removed or given to another parent are let go here, not at the moment they
  // leave.
  std::erase_if(attached_, [this](auto& entry) { return entry.second->parent() != this; });
  // Passes on just the position; the bone's rotation and scale don't reach the node.
  for (auto& [bone, node] : attached_) node->setPosition(bonePosition(bone));
}

// Joins the boxes of each bone's first key, whatever its time. The scale of the data counts, but
// the rotation and scale of the keys don't.
Rect Armature::bounds() const {
  Rect all;
  if (!data_) return all;
  for (auto& keys : data_->movements.front().bones) {
    if (keys.empty() || keys.front().frame < 0) continue;
    const auto& frame = data_->frames[size_t(keys.front().frame)];
    Rect box{(keys.front().position.x + frame.origin.x) * data_->scale,
             (keys.front().position.y + frame.origin.y) * data_->scale, frame.area.width * data_->scale,
             frame.area.height * data_->scale};
    // A width of 0 marks that no box has been taken yet, so the empty rectangle at the origin
    // doesn't widen the result.
    if (all.width == 0) {
      all = box;
      continue;
    }
    // Right and top must be found before x and y move. Boxes from 0 to 10 and from -5 to 3 give
    // right 10, x -5 and width 15.
    float right = std::max(all.x + all.width, box.x + box.width);
    float top = std::max(all.y + all.height, box.y + box.height);
    all.x = std::min(all.x, box.x);
    all.y = std::min(all.y, box.y);
    all.width = right - all.x;
    all.height = top - all.y;
  }
  return all;
}

}  // namespace zaro
