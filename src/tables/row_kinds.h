// Kinds of rows that rules and screens tell apart by a number.
#pragma once

namespace zaro {

// The column `class` of item_info: what an item is for. data/world/items.csv tells more.
namespace ItemClass {
inline constexpr int Equipment = 1, Pattern = 2, SoulStone = 30, AngelStone = 40, TrainingScroll = 44, RuneStone = 50;
inline constexpr int SweepTicket = 60, Junk = 90, TavernTicket = 100;
inline constexpr int Present = 98, Parcel = 103, Chest = 199;  // gifts that are opened one by one
inline constexpr int Purse = 99, Provisions = 102;             // and many at once
inline constexpr int Artifact = 130, ArtifactPiece = 131, ArtifactFood = 133;
}  // namespace ItemClass

// The column `tag` of item_info: the pages of the bag.
namespace ItemTag {
inline constexpr int Equipment = 10, Consumable = 20, Stone = 30;
}  // namespace ItemTag

// The column `kind` of event_info: what a task asks for.
namespace TaskKind {
inline constexpr int PlayerLevel = 1, StageWon = 2, HeroCount = 3, Timed = 4, MonthCard = 5, VipLevel = 12;
inline constexpr int HeroStar = 16, HeroQuality = 17, AngelCount = 18, ArenaRank = 19, InGuild = 30, Nobility = 40;
inline constexpr int EliteWon = 3342353;
}  // namespace TaskKind

inline constexpr int kMostUsedAtOnce = 999;  // of one item

// Single rows, by their entry.
inline constexpr int kSweepTicket = 1300, kArtifactPotion = 1400;  // of item_info
inline constexpr int kMonthCard = 100000;                          // of mall

inline constexpr int kCommonChapters = 1, kEliteChapters = 2, kTowerChapters = 8;  // the column `type` of chapter_info

}  // namespace zaro
