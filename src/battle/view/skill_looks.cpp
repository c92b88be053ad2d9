/*
 * Holds the table that says which pieces an animation type consists of, and finds the rows of one
 * type. A row gives the occasion, the starting spot with its offset, the flags, the path, the goal
 * and the details; what a row leaves out takes the defaults of SkillLook, so a short row is a
 * piece that stays where it began. Several rows of one type are separate pieces, which can follow
 * each other in time: for 3110000 the first flies until 0.5 and the second stands from 0.5 on.
 */
#include "battle/view/skill_looks.h"

#include <algorithm>

namespace zaro {

using L = SkillLook;

// clang-format off
static constexpr SkillLook kLooks[] = {
    // the plain ones: a burst at each target, one for all, a bolt for each, one ball
    {1, L::EachHit, L::Feet},
    {2, L::FirstHit, L::Home, {}, L::Front},
    {3, L::EachHit, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Line, L::Body},
    {4, L::WithCast, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Line, L::Aim, {.toOffset = {0, 80}}},
    {5, L::FirstHit, L::Feet},  // one burst, where the first target is
    // showers
    {901000, L::EachHit, L::Home, {}, L::Shower},
    {2010000, L::EachHit, L::Home, {}, L::Shower},
    // at a place
    {1030000, L::WithCast, L::Trigger, {}, L::Front},
    {2020000, L::WithCast, L::Side, {0, 60}, L::Front | L::Hides},
    {199100310, L::WithCast, L::Side, {0, 60}, L::Front | L::Hides},
    {2040000, L::WithCast, L::Aim, {}, L::Loops | L::Hides | L::Lingers, L::Stay, L::Aim, {.scale = 2}},
    {2050000, L::EachHit, L::Feet},
    {3010000, L::FirstHit, L::Aim, {}, L::Loops | L::Hides | L::Lingers},
    {3030001, L::FirstHit, L::Home, {}, L::Front},
    {9410000, L::EachHit, L::Feet, {}, L::Chosen},
    {10070000, L::WithCast, L::Caster, {360, 160}, L::Front},
    {10070100, L::WithCast, L::Caster, {360, 190}, L::Front},
    // that fly
    {902000, L::EachHit, L::Trigger, {-80, 170}, L::Loops | L::Front | L::Turns, L::Line, L::Home},
    {1070000, L::EachHit, L::Trigger, {}, L::Loops | L::Front | L::Turns | L::Trail, L::Arc, L::Body},
    {1080000, L::WithCast, L::Trigger, {}, L::Loops | L::Front, L::Return, L::Aim, {.toOffset = {0, 100}, .scale = 2}},
    {199100800, L::EachHit, L::Trigger, {0, 100}, L::Still | L::Front | L::Turns | L::Strewn, L::Line, L::Body},
    {199102010, L::EachHit, L::Trigger, {0, 100}, L::Still | L::Front | L::Turns | L::Strewn, L::Line, L::Body},
    {2031000, L::WithCast, L::Trigger, {}, L::Loops | L::Front, L::Bounce, L::Head},
    {2032000, L::WithCast, L::Trigger, {}, L::Loops | L::Front, L::Arc, L::Home},
    {2051000, L::EachHit, L::Trigger, {}, L::Loops | L::Front, L::Beam, L::Body},
    {2100000, L::EachHit, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Bend, L::Body},
    {2110000, L::EachLane, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Sweep, L::Body},
    {3080000, L::WithCast, L::Caster, {0, 75}, L::Loops | L::Front | L::Embers, L::Charge, L::Side, {.toOffset = {650, 75}}},
    {3081000, L::EachHit, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Line, L::Body, {.begin = 0.2f, .end = 0.57f, .effect = 3081000}},
    {3081000, L::EachHit, L::Feet, {}, L::Front, L::Stay, L::Body, {.begin = 0.57f}},
    {3100000, L::WithCast, L::Trigger, {}, L::Loops | L::Front, L::Beyond, L::Aim, {.toOffset = {0, 80}}},
    {3120000, L::WithCast, L::Trigger, {}, L::Loops | L::Front | L::Hides, L::Beyond, L::Aim, {.toOffset = {0, 80}}},
    {3110000, L::WithCast, L::Trigger, {}, L::Loops | L::Front | L::Turns, L::Line, L::Side, {.toOffset = {0, 105}, .end = 0.5f, .effect = kStrike}},
    {3110000, L::WithCast, L::Side, {0, 105}, L::Loops | L::Front, L::Stay, L::Side, {.begin = 0.5f}},
    {3143100, L::EachHit, L::Body, {}, L::Loops | L::Front | L::Turns, L::Line, L::CasterBody, {.begin = 0.5f}},
};
// clang-format on

std::span<const SkillLook> skillLooks(int type) {
  // An unknown type gives the end of the table here and again below, and so an empty span, from
  // which the caller makes no pieces.
  auto first = std::find_if(std::begin(kLooks), std::end(kLooks), [&](auto& look) { return look.type == type; });
  // Stops at the first row of another type, so rows of one type must stand next to each other; one
  // placed further down would not be found. For 3081000 the span has two rows.
  auto last = std::find_if(first, std::end(kLooks), [&](auto& look) { return look.type != type; });
  // The span points into the static table, so callers may keep pointers to its rows, as the pieces
  // of an effect do.
  return {first, last};
}

}  // namespace zaro
