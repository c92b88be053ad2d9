// What the result screen tells about a battle that has just ended.
#pragma once
#include "battle/hud/battle_end_layer.h"

namespace zaro {

class BattleScene;
struct BattleEndData;

BattleResultShow battleResultShow(BattleScene& scene, const BattleEndData& end);

}  // namespace zaro
