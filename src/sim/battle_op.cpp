#include "sim/battle_op.h"

#include "sim/battle_unit.h"

namespace zaro {

void BattleReporter::AddActionOfLocalMode(int mode, int tick) { add(OP_FLAG_LOCAL_MODE, 1, mode, tick); }

void BattleReporter::AddAction(int tick, const BattleSpellInfo& spell, const BattleUnit& unit) {
  for (int slot = 1; slot <= UNIT_MAX_SPELL_SIZE; ++slot)
    if (unit.spells[slot] && unit.spells[slot]->entry == spell.entry)
      return add(OP_FLAG_SPELL, slot, unit.guid(), tick);
}

// Who is called so late that his number doesn't fit acts by himself: a replay needs no word of it.
void BattleReporter::add(uint32_t flag, int slot, int guid, int tick) {
  if (guid > BattleOp::kHighestGuid) return;
  commands_.push_back(flag << 31 | uint32_t(slot - 1) << 24 | uint32_t(guid) << 16 | uint32_t(tick));
}

}  // namespace zaro
