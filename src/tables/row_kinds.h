// Kinds of rows that rules and screens tell apart by a number.
#pragma once
#include <cstdint>

namespace zaro {

// The column `class` of item_info: what an item is for. data/world/items.csv tells more.
namespace ItemClass {
inline constexpr int Equipment = 1, Pattern = 2, SoulStone = 30, AngelStone = 40, TrainingScroll = 44, RuneStone = 50;
inline constexpr int SweepTicket = 60, Junk = 90, TavernTicket = 100;
inline constexpr int Present = 98, Parcel = 103, Chest = 199;  // gifts that are opened one by one
inline constexpr int Purse = 99, Provisions = 102;             // and many at once
inline constexpr int Artifact = 130, ArtifactPiece = 131, ArtifactFood = 133;
// Whether a reward makes a show of its quality. Class 3 would, but nothing in data/world/ has it.
constexpr bool shinesWhenWon(int64_t itemClass) { return itemClass == Equipment || itemClass == 3; }
}  // namespace ItemClass

// The column `tag` of item_info: the pages of the bag.
namespace ItemTag {
inline constexpr int Equipment = 10, Consumable = 20, Stone = 30, Material = 40;
inline constexpr int Artifact = 50;  // these have a bag of their own
}  // namespace ItemTag

// The column `event` of angeltrials_level_info, which messages tell too: what waits on a floor of the angel trial.
namespace FloorEvent {
inline constexpr int Treasure = 1, Battle = 2, Shop = 3;
}  // namespace FloorEvent

// The column `effect` of angeltrials_buff_info: what a blessing does.
namespace BlessingEffect {
inline constexpr int Heal = 0, Energy = 1, Attack = 2, Defence = 3, MagicDefence = 4, Revive = 5;
}  // namespace BlessingEffect

// Draws of the tavern, by their entry in gacha_info.
namespace TavernDraw {
inline constexpr int GoldOne = 1200000, GoldTen = 1300000, DiamondOne = 2400000, DiamondTen = 2500000, Vip = 3000000;
}  // namespace TavernDraw

// The column `kind` of event_info: what a task asks for.
namespace TaskKind {
inline constexpr int PlayerLevel = 1, StageWon = 2, HeroCount = 3, Timed = 4, MonthCard = 5, VipLevel = 12;
inline constexpr int HeroStar = 16, HeroQuality = 17, AngelCount = 18, ArenaRank = 19, InGuild = 30, Nobility = 40;
inline constexpr int EliteWon = 3342353;
}  // namespace TaskKind

// The column `catalog` of event_info.
enum class TaskCatalog { Achievement = 0, Daily = 1 };
constexpr bool operator==(int64_t number, TaskCatalog catalog) { return number == int64_t(catalog); }

// The column `catalog` of stage_info: what stands on the campaign's map.
namespace StageBuilding {
inline constexpr int Waypoint = 1, House = 2, Stronghold = 3, Elite = 4;
}  // namespace StageBuilding

// The column `type` of guildwar_island_info and sparda_island_info.
namespace IslandKind {
inline constexpr int Camp = 1, Mines = 2, Boss = 3, Ornament = 4;
}  // namespace IslandKind

// What turns up on the wars' maps: the column `type` of guildwar_random_event_info and sparda_random_event_info. Each
// kind has one row, whose `entry` is the same number.
namespace WarEventKind {
inline constexpr int Gift = 1, Monster = 2, Bottle = 3;
}  // namespace WarEventKind

// The column `vocation_id` of npc_info, and `vocation` elsewhere.
inline constexpr int VOCATION_ZS = 1, VOCATION_FS = 2, VOCATION_SS = 3;  // warrior, mage, archer

// What battles read of npc_info: the columns `class`, `attack_type` and `gender`.
inline constexpr int ROLE_TYPE_ANGEL = 1, ROLE_TYPE_MONSTOR = 10, ROLE_TYPE_HERO = 11, ROLE_TYPE_BOSS = 12;
inline constexpr int DAMAGE_TYPE_POWER = 1, DAMAGE_TYPE_MAGIC = 2;
inline constexpr int GENDER_MAN = 1, GENDER_WOMAN = 2;

// ... and of spell_info: `type` and `trigger`.
inline constexpr int SPELL_TYPE_INITIATIVE = 1, SPELL_TYPE_AUX = 2, SPELL_TYPE_PASSIVE = 3, SPELL_TYPE_STRIKE = 100;
inline constexpr int SPELL_TRIGGER_INITIATIVE = 1;               // cast when the energy is full; strikes have it too
inline constexpr int SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION = 2;  // rides along with the initiative cast
inline constexpr int SPELL_TRIGGER_BY_INITIATIVE_ACTION = 3;     // cast after it
inline constexpr int SPELL_TRIGGER_ROUND = 4;                    // in the rounds that frequency and offset give
inline constexpr int SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION = 5;   // rides along with the spell before the fight
inline constexpr int SPELL_TRIGGER_BEFORE_FIGHT = 6;
inline constexpr int SPELL_TRIGGER_BY_STRIKE_NO_ACTION = 11;  // rides along with the strike
inline constexpr int SPELL_TRIGGER_BY_STRIKE_ACTION = 12;     // cast after it
inline constexpr int SPELL_TRIGGER_BY_STRIKE_REPLACE = 13;    // cast in its place

inline constexpr int kMostUsedAtOnce = 999;  // of one item

// Single rows, by their entry.
inline constexpr int kSweepTicket = 1300, kArtifactPotion = 1400;  // of item_info
inline constexpr int kMonthCard = 100000;                          // of mall
inline constexpr int kNoonMeal = 10580, kEveningMeal = 10590;      // of event_info

inline constexpr int kCommonChapters = 1, kEliteChapters = 2, kTowerChapters = 8;  // the column `type` of chapter_info

}  // namespace zaro
