// The kinds that many rooms tell apart: fights, saved line-ups, movements, skills.
#pragma once
#include <string>
#include <string_view>

#include "proto/fight_kind.h"
#include "tables/row_kinds.h"

namespace zaro {

// A FightKind, with what the client asks about it.
struct FightType : FightKind {
  static constexpr int serverKind(int kind) { return kind == BOSS_COMING ? CHANGLLENGE : kind; }

  static constexpr bool isManual(int kind) { return kind != ARENA && kind != TOP_ARENA_TYPE && kind != CHANGLLENGE; }
  static constexpr bool canReplay(int kind) { return !isManual(kind); }
  static constexpr bool needGetServerUnitInfo(int kind, bool skip = false) {
    return !skip && (kind == MAIN_LINE_COPY || kind == GOLD_TRY || kind == ANGEL_TRY || kind == HERO_TRY ||
                     kind == GUILD_BATTLE_RES || kind == GUILD_BATTLE_BOSS || kind == GUILD_BATTLE_EVENT ||
                     kind == GUILD_SPARDA_MINE || kind == GUILD_SPARDA_BOSS || kind == GOD_PVE);
  }
  static constexpr bool hideFightResultStar(int kind) {
    return kind == GOLD_TRY || kind == ARENA || kind == CHANGLLENGE || kind == GUILD_BATTLE_BOSS ||
           kind == GUILD_SPARDA_BOSS || kind == GUILD_SPARDA_MINE || kind == TOP_ARENA_TYPE || kind == GOD_PVE;
  }
  // Automatic fighting, remembered for each kind and account until the process ends.
  static bool getAuto(int kind, const std::string& username);
  static void setAuto(int kind, const std::string& username, bool on);
};

// Saved line-ups by what they are for; part of the keys they are stored under.
namespace LineType {
inline constexpr char STORE_TYPE_LEVEL[] = "STORE_TYPE_LEVEL";
inline constexpr char STORE_TYPE_ARENA[] = "STORE_TYPE_ARENA";
inline constexpr char STORE_TYPE_KFARENA[] = "STORE_TYPE_KFARENA";
inline constexpr char STORE_TYPE_GOLD_TRY[] = "STORE_TYPE_GOLD_TRY";
inline constexpr char STORE_TYPE_ARENA_BATTLE[] = "STORE_TYPE_ARENA_BATTLE";
inline constexpr char STORE_TYPE_ANGEL_TRAIN[] = "STORE_TYPE_ANGEL_TRAIN";
inline constexpr char STORE_TYPE_HERO_TRY[] = "STORE_TYPE_HERO_TRY";
inline constexpr char STORE_TYPE_GUILD_BATTLE_RES[] = "STORE_TYPE_GUILD_BATTLE_RES";
inline constexpr char STORE_TYPE_GUILD_BATTLE_EVENT[] = "STORE_TYPE_GUILD_BATTLE_EVENT";
inline constexpr char STORE_TYPE_GUILD_BATTLE_BOSS[] = "STORE_TYPE_GUILD_BATTLE_BOSS";
inline constexpr char STORE_TYPE_GUILD_BATTLE_DEFENCE[] = "STORE_TYPE_GUILD_BATTLE_DEFENCE";
inline constexpr char STORE_TYPE_CHALLENGE[] = "STORE_TYPE_CHALLENGE";
inline constexpr char STORE_TYPE_TOP_ARENA[] = "STORE_TYPE_TOP_ARENA";
inline constexpr char STORE_TYPE_GOD_PVE[] = "STORE_TYPE_GOD_PVE";
}  // namespace LineType

// Movements of figures, by their names in the animation files.
namespace ActionType {
inline constexpr char MOVE[] = "move", IDLE[] = "idle", FIDLE[] = "fidle", HIT[] = "hit", ATTACK[] = "attack";
inline constexpr char SKILL[] = "skill0", SKILL1[] = "skill1", SKILL2[] = "skill2", SKILL3[] = "skill3";
inline constexpr char DIE[] = "die", WIN[] = "win", STYLE[] = "style", WEAK[] = "weak", DEFEAT[] = "defeat";
inline constexpr char LOSE[] = "die", APPEAR[] = "skill0", DISAPPEAR[] = "skill1";
// The voice of a hero's or angel's movement, "" when it has none.
std::string getActionSoundByEntryAndType(int entry, std::string_view action, bool isAngel);
}  // namespace ActionType

enum class CopyType { COMMON = 1, ELITE = 2 };
enum class DesType { LEVEL = 1, GOLD_TRY = 2, EQUIP = 3, BAG = 4 };  // where a stage's detail was opened from

struct NPCType {
  static constexpr int BOSS1 = ROLE_TYPE_BOSS, BOSS2 = 13;
  static constexpr bool isBoss(int64_t npcClass) { return npcClass == BOSS1 || npcClass == BOSS2; }
};

struct SkillType {
  static constexpr int ACTIVE = SPELL_TYPE_INITIATIVE, ASSIST = SPELL_TYPE_AUX, PASSIVE = SPELL_TYPE_PASSIVE;
  static constexpr bool canActiveUse(int64_t kind) { return kind == ACTIVE || kind == ASSIST; }
};

}  // namespace zaro
