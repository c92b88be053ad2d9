/*
 * Builds the actions that change a node over time and the curves that shape their course. An
 * Interval asks its Begin function where the node stands when it starts, then passes the elapsed
 * part of its time, bent by a curve if it has one, to the update it got back. Sequence, Spawn and
 * Repeat drive other actions through the same start and advance. The time that advance gives back
 * flows from one action into the next, so chains lose no time at frame borders. The act functions
 * wrap these classes, and the easing ones change an action in place before it runs.
 */
#include "engine/action.h"

#include <algorithm>
#include <cmath>

#include "engine/node.h"

namespace zaro {

// Turns the passed part of the time into the part of the way. The Back and Elastic curves leave
// the range 0 to 1 on the way: BackIn at 0.5 gives about -0.088, so users of the result must bear
// such values.
float eased(Ease ease, float t) {
  constexpr float pi = float(M_PI), back = 1.70158f;
  switch (ease) {
    case Ease::SineIn: return 1 - std::cos(t * pi / 2);
    case Ease::SineOut: return std::sin(t * pi / 2);
    case Ease::SineInOut: return (1 - std::cos(t * pi)) / 2;
    case Ease::QuadIn: return t * t;
    case Ease::QuadOut: return t * (2 - t);
    // The power alone would give about 0.001 at 0, so the start is set to exactly 0; ExpoOut does
    // the same for its end.
    case Ease::ExpoIn: return t <= 0 ? 0 : std::pow(2.f, 10 * (t - 1));
    case Ease::ExpoOut: return t >= 1 ? 1 : 1 - std::pow(2.f, -10 * t);
    case Ease::ExpoInOut: return t < 0.5f ? eased(Ease::ExpoIn, t * 2) / 2 : 0.5f + eased(Ease::ExpoOut, t * 2 - 1) / 2;
    case Ease::BackIn: return t * t * ((back + 1) * t - back);
    case Ease::BackOut: return 1 - eased(Ease::BackIn, 1 - t);
    case Ease::BackInOut: {
      constexpr float wide = back * 1.525f;
      if (t < 0.5f) return 2 * t * t * ((wide + 1) * 2 * t - wide);
      t = 2 * t - 2;
      return (t * t * ((wide + 1) * t + wide) + 2) / 2;
    }
    case Ease::ElasticOut:
      return t <= 0 || t >= 1 ? t : std::pow(2.f, -10 * t) * std::sin((t - 0.075f) * 2 * pi / 0.3f) + 1;
    case Ease::BounceOut: {
      // This is 2.75 squared, so the first arc reaches 1 at t = 1 / 2.75. The later arcs are the
      // same parabola, shifted and raised to meet at 1: at the border of the second, 0.5 / 2.75
      // from its middle, it gives 0.25 + 0.75.
      constexpr float steep = 7.5625f;
      if (t < 1 / 2.75f) return steep * t * t;
      if (t < 2 / 2.75f) {
        t -= 1.5f / 2.75f;
        return steep * t * t + 0.75f;
      }
      if (t < 2.5f / 2.75f) {
        t -= 2.25f / 2.75f;
        return steep * t * t + 0.9375f;
      }
      t -= 2.625f / 2.75f;
      return steep * t * t + 0.984375f;
    }
  }
  return t;
}

namespace {

// An action that takes a fixed time and sets its node from the part of it that has passed (0 to 1).
class Interval : public Action {
 public:
  using Update = std::function<void(float part)>;
  using Begin = std::function<Update(Node&)>;  // looks at where the node stands and gives the way from there

  Interval(float seconds, Begin begin) : seconds_(seconds), begin_(std::move(begin)) {}

  void start(Node& node) override {
    // Everything a run depends on is set anew here, so Repeat can start the same object again from
    // where the node then stands.
    elapsed_ = 0;
    update_ = begin_(node);
  }

  float advance(Node&, float seconds) override {
    elapsed_ += seconds;
    // A length of zero or less is done at the first advance, before the division could meet it.
    bool done = elapsed_ >= seconds_;
    // The last update gets exactly 1, however far the frame overshot, so a move ends on its
    // target.
    float part = done ? 1 : elapsed_ / seconds_;
    if (update_) update_(curve_ ? curve_(part) : part);
    // Gives back the overshoot: 0.3 seconds advanced by 0.5 leave 0.2. The max keeps a negative
    // length from giving back more time than came in.
    return done ? elapsed_ - std::max(seconds_, 0.f) : -1;
  }

  void bend(std::function<float(float)> curve) {
    // A second curve bends the time before the first one sees it, so easings can be nested.
    curve_ = !curve_ ? std::move(curve)
                     : [inner = std::move(curve_), outer = std::move(curve)](float t) { return inner(outer(t)); };
  }

 private:
  float seconds_, elapsed_ = 0;
  Begin begin_;
  Update update_;
  std::function<float(float)> curve_;
};

class Instant : public Action {
 public:
  explicit Instant(std::function<void(Node&)> call) : call_(std::move(call)) {}
  void start(Node&) override {}
  float advance(Node& node, float seconds) override {
    if (call_) call_(node);
    // Takes no time, so a sequence goes on to its next part within the same frame.
    return seconds;
  }

 private:
  std::function<void(Node&)> call_;
};

class Group : public Action {
 public:
  // Null parts are dropped here, so Sequence and Spawn can call their parts unchecked. The member
  // needs this-> because the parameter of the same name has already been moved from.
  explicit Group(act::ActionList parts) : parts(std::move(parts)) { std::erase(this->parts, nullptr); }
  act::ActionList parts;
};

class Sequence : public Group {
 public:
  using Group::Group;
  // Starts no part yet: each must look at the node only when its turn comes, after the parts
  // before it have moved it.
  void start(Node&) override {
    at_ = 0;
    begun_ = false;
  }
  float advance(Node& node, float seconds) override {
    while (at_ < parts.size()) {
      // An own reference keeps the part alive while its advance runs foreign code.
      Ref<Action> part = parts[at_];
      if (!begun_) part->start(node);
      begun_ = true;
      // What a part leaves goes to the next: a step of 0.15 over a delay of 0.1 hands 0.05 to the
      // move after it.
      seconds = part->advance(node, seconds);
      // A part may have led the node to mark this whole sequence as done; then no later part may
      // start.
      if (seconds < 0 || isDone()) return seconds;
      ++at_;
      begun_ = false;
    }
    return seconds;
  }

 private:
  size_t at_ = 0;
  bool begun_ = false;
};

class Spawn : public Group {
 public:
  using Group::Group;
  void start(Node& node) override {
    running_.assign(parts.size(), true);
    // All parts start together and read the node before any of them has changed it.
    for (auto& part : parts) part->start(node);
  }
  float advance(Node& node, float seconds) override {
    float rest = seconds;
    bool all = true;
    for (size_t i = 0; i < parts.size(); ++i) {
      if (!running_[i]) continue;
      float left = parts[i]->advance(node, seconds);
      running_[i] = left < 0;
      if (left < 0) all = false;
      else rest = std::min(rest, left);
    }
    return all ? rest : -1;
  }

 private:
  std::vector<bool> running_;
};

// Runs one action over and over; a negative count means without end, and a null action ends at
// once.
class Repeat : public Action {
 public:
  Repeat(int times, Ref<Action> inner) : times_(times), inner_(std::move(inner)) {}
  void start(Node& node) override {
    done_ = 0;
    if (inner_) inner_->start(node);
  }
  float advance(Node& node, float seconds) override {
    if (!inner_) return seconds;
    while (times_ < 0 || done_ < times_) {
      float left = inner_->advance(node, seconds);
      if (left < 0) return -1;
      if (isDone()) return left;
      ++done_;
      // Leaves before the inner action is started for a round that won't come.
      if (done_ == times_) return left;
      inner_->start(node);
      // Without this, an endless repetition of a mere call would never leave the loop. It also
      // means that three repetitions of a call take three frames.
      if (left >= seconds) return -1;  // took no time: once a frame is enough
      seconds = left;
    }
    return seconds;
  }

 private:
  int times_, done_ = 0;
  Ref<Action> inner_;
};

Ref<Action> interval(float seconds, Interval::Begin begin) { return new Interval(seconds, std::move(begin)); }
float mix(float from, float to, float part) { return from + (to - from) * part; }

// Bends each part of a group over its own time, not the group as a whole: an eased sequence of two
// moves speeds up and slows down twice. Actions that are neither Interval nor Group come back as
// they are.
Ref<Action> bend(Ref<Action> action, const std::function<float(float)>& curve) {
  if (auto interval = dynamic_cast<Interval*>(action.get())) interval->bend(curve);
  if (auto group = dynamic_cast<Group*>(action.get()))
    for (auto& part : group->parts) bend(part, curve);
  return action;
}

}  // namespace

namespace act {

Ref<Action> moveTo(float seconds, Vec2 to) {
  return interval(seconds, [to](Node& node) {
    // The start is read when the action starts, not when it is made. Each update sets the position
    // outright, so it overrides what other moves did since.
    return [&node, from = node.position(), to](float t) { node.setPosition(from + (to - from) * t); };
  });
}

// Relative moves add up, so that several can run on one node.
static Ref<Action> moveAlong(float seconds, std::function<Vec2(float)> path) {
  return interval(seconds, [path = std::move(path)](Node& node) {
    return [&node, path, last = Vec2{}](float t) mutable {
      Vec2 now = path(t);
      // Adds just the way since the last update. Each start makes a fresh closure with `last` at
      // zero, so repeating a move by 10 twice moves by 20.
      node.setPosition(node.position() + now - last);
      last = now;
    };
  });
}

Ref<Action> moveBy(float seconds, Vec2 by) {
  return moveAlong(seconds, [by](float t) { return by * t; });
}

Ref<Action> jumpBy(float seconds, Vec2 by, float height, int jumps) {
  return moveAlong(seconds, [=](float t) {
    // Place within the current hop, 0 to 1. 4 * hop * (1 - hop) is a parabola that peaks at 1 in
    // the middle: with two jumps, t = 0.25 gives hop 0.5 and the full height.
    float hop = std::fmod(t * jumps, 1.f);
    return by * t + Vec2{0, t >= 1 ? 0 : height * 4 * hop * (1 - hop)};
  });
}

// A cubic curve whose first point is the origin, so its term drops out; the other points must be
// relative to the start.
static Vec2 bezier(Vec2 p1, Vec2 p2, Vec2 p3, float t) {
  float s = 1 - t;
  return p1 * (3 * s * s * t) + p2 * (3 * s * t * t) + p3 * (t * t * t);
}

Ref<Action> bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 end) {
  return interval(seconds, [=](Node& node) {
    return [=, &node, from = node.position()](float t) {
      node.setPosition(from + bezier(control1 - from, control2 - from, end - from, t));
    };
  });
}

Ref<Action> scaleTo(float seconds, float x, float y) {
  return interval(seconds, [=](Node& node) {
    return [&node, x, y, fromX = node.scaleX(), fromY = node.scaleY()](float t) {
      node.setScale(mix(fromX, x, t), mix(fromY, y, t));
    };
  });
}

Ref<Action> scaleTo(float seconds, float scale) { return scaleTo(seconds, scale, scale); }

Ref<Action> rotateTo(float seconds, float degrees) {
  return interval(seconds, [=](Node& node) {
    return [&node, degrees, from = node.rotation()](float t) { node.setRotation(mix(from, degrees, t)); };
  });
}

Ref<Action> rotateBy(float seconds, float degrees) {
  return interval(seconds, [=](Node& node) {
    // Counts from the rotation at the start and sets it outright, unlike moveBy, which adds.
    return [&node, degrees, from = node.rotation()](float t) { node.setRotation(from + degrees * t); };
  });
}

Ref<Action> fadeTo(float seconds, float opacity) {
  return interval(seconds, [=](Node& node) {
    return [&node, opacity, from = node.opacity()](float t) { node.setOpacity(mix(from, opacity, t)); };
  });
}

Ref<Action> fadeIn(float seconds) { return fadeTo(seconds, 255); }
Ref<Action> fadeOut(float seconds) { return fadeTo(seconds, 0); }

Ref<Action> tintTo(float seconds, Color to) {
  return interval(seconds, [=](Node& node) {
    return [&node, to, from = node.color()](float t) {
      // Curves that overshoot could leave the range of a byte, and such a conversion is undefined:
      // 200 to 250 at 1.2 would be 260 and is held at 255.
      auto part = [t](uint8_t a, uint8_t b) { return uint8_t(std::clamp(mix(a, b, t), 0.f, 255.f)); };
      node.setColor({part(from.r, to.r), part(from.g, to.g), part(from.b, to.b)});
    };
  });
}

Ref<Action> blink(float seconds, int times) {
  return interval(seconds, [=](Node& node) {
    return [&node, times, visible = node.isVisible()](float t) {
      // Each blink is hidden in its first half and visible in its second; the end restores what
      // the node had at the start, even if that was hidden.
      node.setVisible(t >= 1 ? visible : std::fmod(t * times, 1.f) > 0.5f);
    };
  });
}

Ref<Action> follow(float seconds, std::function<void(float)> update) {
  return interval(seconds, [update = std::move(update)](Node&) { return update; });
}

Ref<Action> delay(float seconds) {
  // An empty update: the time runs, but nothing is set.
  return interval(seconds, [](Node&) { return Interval::Update(); });
}

Ref<Action> call(std::function<void()> function) {
  return new Instant([function = std::move(function)](Node&) {
    if (function) function();
  });
}

Ref<Action> place(Vec2 position) {
  return new Instant([position](Node& node) { node.setPosition(position); });
}
Ref<Action> show() {
  return new Instant([](Node& node) { node.setVisible(true); });
}
Ref<Action> hide() {
  return new Instant([](Node& node) { node.setVisible(false); });
}
Ref<Action> removeSelf() {
  return new Instant([](Node& node) { node.removeFromParent(); });
}

Ref<Action> sequence(ActionList actions) { return new Sequence(std::move(actions)); }
Ref<Action> spawn(ActionList actions) { return new Spawn(std::move(actions)); }
// A negative count becomes zero here, since Repeat would take it for endless.
Ref<Action> repeat(int times, Ref<Action> action) { return new Repeat(std::max(times, 0), std::move(action)); }
Ref<Action> repeatForever(Ref<Action> action) { return new Repeat(-1, std::move(action)); }

Ref<Action> ease(Ease ease, Ref<Action> action) {
  return bend(std::move(action), [ease](float t) { return eased(ease, t); });
}
Ref<Action> easeIn(float rate, Ref<Action> action) {
  // With rate 2, half the time covers a quarter of the way; easeOut uses the inverse power, so a
  // quarter of the time covers half.
  return bend(std::move(action), [rate](float t) { return std::pow(t, rate); });
}
Ref<Action> easeOut(float rate, Ref<Action> action) {
  return bend(std::move(action), [rate](float t) { return std::pow(t, 1 / rate); });
}
Ref<Action> easeInOut(float rate, Ref<Action> action) {
  // Two mirrored halves that meet at 0.5: with rate 2, 0.25 gives 0.125 and 0.75 gives 0.875.
  return bend(std::move(action),
              [rate](float t) { return t < 0.5f ? std::pow(2 * t, rate) / 2 : 1 - std::pow(2 - 2 * t, rate) / 2; });
}

}  // namespace act
}  // namespace zaro
