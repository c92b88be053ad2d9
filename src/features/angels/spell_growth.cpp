/*
 * Walks the spell_info rows from one level to the next and adds up the costs until angel level,
 * gold or table ends it.
 */
#include "features/angels/spell_growth.h"

#include "services/data_manager.h"

namespace zaro {

SpellGrowth growSpell(const Row& spell, int64_t gold, int64_t angelLevel) {
  SpellGrowth growth{spell};
  while (growth.target.integer("level") < angelLevel) {
    int64_t cost = growth.target.integer("upgrade_cost");
    Row next = g_dataManager->getRow("spell_info", growth.target.text("next"), "entry");
    // With 250 gold and costs of 100, 120 and 150, two levels are taken for 220; the third would
    // make 370.
    if (!next || growth.price + cost > gold) break;
    growth.price += cost;
    growth.target = next;
  }
  return growth;
}

}  // namespace zaro
