// How the effects of spells move across the stage: one line a piece, by the effect's animation_type.
#pragma once
#include <span>

#include "engine/geometry.h"

namespace zaro {

inline constexpr int kStrike = -1;

struct SkillDetail {
  Vec2 toOffset{};
  float begin = 0, end = 1;  // its share of the time
  int effect = 0;            // another animation than the effect's own; kStrike: that of the caster's plain strike
  float scale = 1;
};

struct SkillLook {
  enum When { WithCast, EachHit, FirstHit, EachLane };  // what a piece is made for
  enum Spot {
    Caster,      // its feet
    Trigger,     // what it strikes with
    CasterBody,  // its middle
    Feet,        // of the target, wherever it is
    Body,
    Head,
    Home,  // the target's place
    Aim,   // the middle of all targets
    Side,  // the middle of their side
  };
  enum Path {
    Stay,
    Line,
    Arc,     // high, and down on the target
    Bend,    // over or under the middle lane
    Sweep,   // dives, then goes level through the whole lane
    Return,  // there and back again
    Bounce,  // lobbed, and once up again
    Beyond,  // through the target and off the screen
    Charge,  // takes a run-up
    Beam,    // stretched from the target before
  };
  enum Flag {
    Loops = 1,     // until its hit lands or its cast ends; else its animation plays once
    Front = 2,     // above all figures
    Turns = 4,     // looks where it flies
    Hides = 8,     // the caster is gone meanwhile
    Lingers = 16,  // a moment longer
    Still = 32,    // a picture
    Strewn = 64,   // begins at any height
    Trail = 128,
    Embers = 256,
    Shower = 512,   // more of them all around
    Chosen = 1024,  // each outcome of the effect has its own animation
  };

  int type;
  When when;
  Spot from;
  Vec2 offset{};  // x towards the targets
  int flags = 0;
  Path path = Stay;
  Spot to = Body;
  SkillDetail detail{};
};

// The pieces of one animation type; none for effects that only show where they hit.
std::span<const SkillLook> skillLooks(int animationType);

}  // namespace zaro
