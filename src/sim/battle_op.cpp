#include "sim/battle_op.h"

#include "base/log.h"
#include "base/text.h"
#include "sim/battle_unit.h"

namespace zaro {

void BattleReporter::AddActionOfLocalMode(int mode, int tick) { add(OP_FLAG_LOCAL_MODE, 1, mode, tick); }

void BattleReporter::AddAction(int tick, const BattleSpellInfo& spell, const BattleUnit& unit) {
  if (initiative_ && spell.Type != SPELL_TYPE_INITIATIVE) return;
  for (int slot = 1; slot <= UNIT_MAX_SPELL_SIZE; ++slot) {
    if (unit.spells[slot] && unit.spells[slot]->entry == spell.entry)
      return add(OP_FLAG_SPELL, slot, unit.guid(), tick);
  }
}

void BattleReporter::MMDump() const {
  std::string text;
  for (uint32_t code : commands_) {
    BattleOp op{code};
    text += format("%u,guid:%d,tick:%d,spell:%d; ", code, op.GUID(), op.Tick(), op.Spell());
  }
  trace("fight result, ops: %s", text.c_str());
}

// A unit that is summoned so late that its guid doesn't fit acts by itself: a replay needs no record of that.
void BattleReporter::add(uint32_t flag, int slot, int guid, int tick) {
  if (!enabled_ || guid > BattleOp::kHighestGuid) return;
  commands_.push_back(flag << 31 | uint32_t(slot - 1) << 24 | uint32_t(guid) << 16 | uint32_t(tick));
}

}  // namespace zaro
