/*
 * Works out where units stand from side and place, mirrored about the middle of the screen, and
 * picks a shake by its label. The centre positions build on getStartPosition, so a change to the
 * grid moves them too.
 */
#include "battle/view/battle_host.h"

#include <map>

#include "engine/engine.h"
#include "model/game_constants.h"
#include "sim/battle_define.h"

namespace zaro {

Vec2 BattleHost::getStartPosition(int side, int place, bool ignoreCamera) const {
  int slot = (place == ANGEL_PLACE ? 8 : place) - 1, row = slot / 3, line = slot % 3;
  constexpr float kWings = 75;  // an angel keeps off the edge by so much, for the widest ones
  float out = float(row + 1) * xGridOff + float(line - 1) * 30 - (place == ANGEL_PLACE ? kWings : 0);
  Size screen = engine().designSize();
  Vec2 at{screen.width / 2 + (side == SideAttacker ? -out : out),
          screen.height / 2 - 40 + float(1 - line) * 125 + float(row)};
  return ignoreCamera ? at : at - camera();
}

Vec2 BattleHost::getCenterPosition(bool ignoreCamera) const {
  float middle = engine().designSize().width / 2;
  return {ignoreCamera ? middle : middle - camera().x, getStartPosition(SideAttacker, 2, ignoreCamera).y};
}

Vec2 BattleHost::getSideCenterPosition(int side, bool ignoreCamera) const {
  Vec2 sum = getStartPosition(side, 2, ignoreCamera) + getStartPosition(side, 5, ignoreCamera);
  return sum * 0.5f - Vec2{0, 1};
}

void BattleHost::shakeByLabel(const std::string& label) {
  static const std::map<std::string, ShakeStyle> styles = {
      {"shake1", {.seconds = 0.15f, .frequency = 30}},
      {"shake2", {.seconds = 0.3f, .frequency = 30, .range = 15}},
      {"shake3", {.seconds = 0.45f, .frequency = 30, .range = 20, .horizontal = true}}};
  // An unknown label shakes nothing.
  if (auto style = styles.find(label); style != styles.end()) shake(style->second);
}

Vec2 BattleHost::bagPosition(const DropRecord& drop) const {
  return {drop.drop_type == COST_COIN_TYPE ? 30.f : 250.f, engine().designSize().height - 80};
}

}  // namespace zaro
