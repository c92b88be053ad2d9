/*
 * Reads a JSON description into a shared Config, gives birth to particles at a steady rate, moves
 * them and draws them as copies of one picture. `ctor` sets `config_` only once file and picture
 * are good, and `update` and `draw` do nothing without it, so a failed system just stays empty.
 * `update` moves, drops and adds particles; `draw` works out size, colour and fade from a
 * particle's age and changes no particle.
 */
#include "engine/particles.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/renderer.h"

namespace zaro {

// What the file leaves out keeps the value given here. Angles are in degrees, colours run from 0
// to 255.
struct ParticleSystem::Config {
  struct Range {
    float from = 0, to = 0;
  };
  std::string picture;
  float duration = -1;  // seconds of emission, negative: for ever
  float rate = 10;      // particles a second
  int most = 200;
  bool additive = false;
  Vec2 place;  // where they start: around this point
  Size area;
  Range life{1, 1}, speed, direction, size{16, 16}, spin, turn;
  Vec2 gravity;
  float endScale = 1;
  Color from, to;
  float alphaFrom = 1, alphaTo = 0;
  float appear = 0;  // share of its life in which a particle fades in
  float ahead = 0;   // seconds that have passed when the system starts
};

void ParticleSystem::ctor(const std::string& path) {
  // Like effects, found by their name whatever folder is asked for.
  std::string file = path.substr(0, path.rfind('.')) + ".json";
  // "fx/snow.plist" is first sought as "fx/snow.json", then as "assets/particles/snow.json".
  if (!engine().files().exists(file)) file = "assets/particles/" + file.substr(file.rfind('/') + 1);
  auto bytes = engine().files().read(file);
  // A file that can't be read becomes an empty text, which doesn't parse to an object either, so
  // one test catches both cases.
  auto json = nlohmann::json::parse(bytes.value_or(""), nullptr, false);
  if (!json.is_object()) return logError("damaged particle file %s", file.c_str());
  auto config = std::make_shared<Config>();
  try {
    auto number = [&](const char* name, float& value) { value = json.value(name, value); };
    auto range = [&](const char* name, Config::Range& value) {
      // `at` throws when the list is too short, which ends in the catch below.
      if (json.contains(name)) value = {json[name].at(0).get<float>(), json[name].at(1).get<float>()};
    };
    auto color = [&](const char* name, Color& value) {
      if (json.contains(name)) value = {json[name].at(0), json[name].at(1), json[name].at(2)};
    };
    config->picture = json.value("picture", "");
    config->most = std::clamp(json.value("most", config->most), 0, 2000);
    config->additive = json.value("additive", false);
    number("duration", config->duration);
    number("rate", config->rate);
    number("endScale", config->endScale);
    number("alphaFrom", config->alphaFrom);
    number("alphaTo", config->alphaTo);
    number("appear", config->appear);
    number("ahead", config->ahead);
    range("life", config->life);
    range("speed", config->speed);
    range("direction", config->direction);
    range("size", config->size);
    range("spin", config->spin);
    range("turn", config->turn);
    color("colorFrom", config->from);
    // Has to stand between the two colours: without a colorTo the particle keeps colorFrom for its
    // whole life.
    config->to = config->from;
    color("colorTo", config->to);
    if (json.contains("place")) config->place = {json["place"].at(0), json["place"].at(1)};
    if (json.contains("area")) config->area = {json["area"].at(0), json["area"].at(1)};
    if (json.contains("gravity")) config->gravity = {json["gravity"].at(0), json["gravity"].at(1)};
  } catch (const nlohmann::json::exception& error) {
    return logError("damaged particle file %s: %s", file.c_str(), error.what());
  }
  texture_ = engine().textures().load(config->picture);
  if (!texture_) return;
  setAdditive(config->additive);
  config_ = config;
  // Runs in steps of 0.1 seconds, so 0.25 gives three steps. `config_` must be set by now, else
  // `update` returns at once.
  for (float t = 0; t < config->ahead; t += 0.1f) update(0.1f);
}

void ParticleSystem::emit() {
  auto pick = [&](Config::Range range) {
    // The distribution leaves out its upper end. One float further lets `to` itself come up.
    return std::uniform_real_distribution<float>(range.from, std::nextafter(range.to, 1e30f))(random_);
  };
  float direction = pick(config_->direction) * float(M_PI / 180), speed = pick(config_->speed);
  const Size& area = config_->area;
  // The values stand in the order of Particle's fields. A life of at least 0.01 keeps `draw` from
  // dividing by zero.
  particles_.push_back(
      {config_->place + Vec2{pick({-area.width / 2, area.width / 2}), pick({-area.height / 2, area.height / 2})},
       {std::cos(direction) * speed, std::sin(direction) * speed},
       0,
       std::max(pick(config_->life), 0.01f),
       pick(config_->size),
       pick(config_->turn),
       pick(config_->spin)});
}

// New particles are added last, so they start at age 0 and move from the next step on.
void ParticleSystem::update(float seconds) {
  if (!config_) return;
  for (Particle& p : particles_) {
    p.age += seconds;
    p.speed = p.speed + config_->gravity * seconds;
    p.position = p.position + p.speed * seconds;
    p.turn += p.spin * seconds;
  }
  std::erase_if(particles_, [](const Particle& p) { return p.age >= p.life; });
  if (emitting_) {
    elapsed_ += seconds;
    // The fraction is carried over: a rate of 10 at 60 steps a second owes about 0.17 a step, so
    // one particle in six steps. What falls due while the system is full is dropped, so no burst
    // follows when there is room again.
    for (owed_ += config_->rate * seconds; owed_ >= 1; --owed_)
      if (int(particles_.size()) < config_->most) emit();
    // A duration of 0 still emits in the first step. Living particles fly on after the end.
    if (config_->duration >= 0 && elapsed_ >= config_->duration) emitting_ = false;
  }
}

void ParticleSystem::draw(Renderer& renderer, const DrawState& state) {
  if (!config_) return;
  Size picture = texture_->size();
  for (const Particle& p : particles_) {
    // With an endScale of 0.5 a particle of size 16 is 12 wide at half its life.
    float t = p.age / p.life, size = p.size * (1 + (config_->endScale - 1) * t);
    auto mix = [t](float a, float b) { return a + (b - a) * t; };
    DrawState own = state;
    float radians = -p.turn * float(M_PI / 180), cos = std::cos(radians), sin = std::sin(radians);
    // The rectangle drawn below is centred on the origin, so the picture turns around its own
    // middle.
    own.world = state.world * Affine{cos, sin, -sin, cos, p.position.x, p.position.y};
    own.red *= mix(config_->from.r, config_->to.r) / 255;
    own.green *= mix(config_->from.g, config_->to.g) / 255;
    own.blue *= mix(config_->from.b, config_->to.b) / 255;
    // With an `appear` of 0.2 a particle has half its alpha at a tenth of its life.
    own.alpha *=
        mix(config_->alphaFrom, config_->alphaTo) * (config_->appear > 0 ? std::min(1.f, t / config_->appear) : 1);
    // The size is the width; a picture of 32 by 64 at size 16 is drawn 32 high.
    float height = size * picture.height / picture.width;
    renderer.image(*texture_, {0, 0, picture.width, picture.height}, {-size / 2, -height / 2, size, height}, own);
  }
}

}  // namespace zaro
