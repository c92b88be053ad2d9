/*
 * Boils the columns listed here down to one MD5 for each checked table. tableDigest is the way in:
 * it looks in a process-wide cache, keyed by the table and the hash of its file, and has digestOf
 * query and hash the rows only for a new key. tableDigests and outMD5 walk kCheckedTables through
 * it. The choice of columns, their order and the form of the hashed text all go into the result,
 * so changing one of them changes digests.
 */
#include "tables/checked_tables.h"

#include <map>
#include <mutex>

#include "base/digest.h"
#include "base/log.h"
#include "base/text.h"

namespace zaro {

// The columns that the battle reads, in the order that the digest has always had.
static const std::map<std::string, std::string> columns{
    {"npc_info",
     "entry gender class level star vocation_id attack_type hp_num initial_energy max_energy max_hp power "
     "defence magic magic_defence agility hit_base duck_base crit_base crit_damage_base block_base tenacity_base "
     "spell_damage_add_scale treat_damage_add_scale hit_rate duck_rate crit_rate crit_damage_rate block_rate "
     "tenacity_rate hp_recovery rage_recovery normal_attack_skill skill0 skill1 skill2 skill3"},
    {"buff_info",
     "entry node level initial_stack per_stack max_stack duration debuff control can_cleanup live_by_giver "
     "hit_correct effect_type args0 args1 args2 args3 args4 args5 damage_limit displayid"},
    {"spell_info", "entry node type trigger energy wait bar aar cast_style speed frequency chance level"},
    {"spell_initiative_effect",
     "entry spell effect_type target live_by_giver interrupt animation_type fly_effect_id speed delay "
     "hit_effect_id hit_voice_id chance spell_damage_add_scale spell_damage_add_value caster_level_add_scale "
     "arg0 arg1 arg2 arg3 arg4 arg5 arg6 arg7 arg8 arg9 arg10 arg11 arg12 hit_rate_add crit_rate_add "
     "damage_limit options"},
};

static std::string digestOf(const SqlManager& tables, const std::string& table) {
  std::vector<std::string> rows;
  // The spaces of the list become separators, so "entry node" is asked for as `entry`, `node`.
  // Sorting by entry keeps the order in which a file stores its rows out of the digest.
  tables.execute("select `" + replaceAll(columns.at(table), " ", "`, `") + "` from `" + table + "` order by `entry`",
                 table, rows);
  if (rows.empty()) return md5("{}");
  std::string list = "[";  // the form of a JSON list
  for (auto& row : rows) {
    if (list.size() > 1) list += ',';
    list += '"';
    for (char c : row) {
      // A slash is escaped too: a/b is hashed as a\/b.
      if (c == '/' || c == '"' || c == '\\') list += '\\';
      list += c;
    }
    list += '"';
  }
  return md5(list + "]");
}

// Some hundred thousand numbers become text for it: once a process and file, whoever asks.
std::string tableDigest(const SqlManager& tables, const std::string& table) {
  static std::mutex mutex;
  static std::map<std::string, std::string> known;
  std::string file = sha256OfFile(tables.fileOf(table));
  std::lock_guard lock(mutex);
  // An empty text marks a new key. The lock is held through digestOf, so a second caller waits for
  // the result instead of working it out again.
  std::string& digest = known[table + file];
  if (digest.empty()) digest = digestOf(tables, table);
  return digest;
}

void outMD5(const SqlManager& tables) {
  int index = 0;
  for (const char* table : kCheckedTables)
    trace("[tables] %d %s %s", ++index, table, tableDigest(tables, table).c_str());
}

std::string tableDigests(const SqlManager& tables) {
  std::string digests;
  for (const char* table : kCheckedTables) digests += (digests.empty() ? "" : "|") + tableDigest(tables, table);
  return digests;
}

}  // namespace zaro
