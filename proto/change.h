// Change records: which fields of an object changed (one bit each, by its field list) and their new values in order.
// The server writes them, the player model reads them.
#pragma once
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace zaro {

namespace proto {
class ChangeNotification;
}

// Of the player.
inline constexpr std::string_view PLAYER_FIELD_DIC[] = {
    "vip",
    "vip_expires",
    "paycount",
    "xp",
    "level",
    "energy",
    "max_energy",
    "gold",
    "diamond",
    "login_month",
    "login_flags",
    "award_flags",
    "last_level",
    "last_elite",
    "avatar",
    "angel_money",
    "arena_point",
    "vvip1",
    "battlefield_point",
    "gold_trails_cooldown",
    "login_award",
    "vip_xp",
    "paid_user",
    "guild_id",
    "nobility_level",
    "nobility_exp",
    "guild_money",
    "toparena_money",
    "artifact_smelt",
    // The first clients read up to here.
    "avatar_type",
    "change_nickname",
    "guild_level_time",
    "last_god_level",
    "is_draw",
    "last_god_chest",
    "fight_status",
};

// Of a hero.
inline constexpr std::string_view HERO_FIELDS[] = {
    "prototype",
    "quality",
    "star",
    "xp",
    "level",
    "points",
    "item0",
    "item1",
    "item2",
    "item3",
    "item4",
    "item5",
    "spell0",
    "spell1",
    "spell2",
    "spell3",
    "reserved0",
    "reserved1",
    "reserved2",
    "reserved3",
    "max_hp",
    "power",
    "defence",
    "magic",
    "magic_defence",
    "agility",
    "hit_base",
    "duck_base",
    "crit_base",
    "crit_damage_base",
    "block_base",
    "tenacity_base",
    "spell_damage_add_scale",
    "treat_damage_add_scale",
    "hit_rate",
    "duck_rate",
    "crit_rate",
    "crit_damage_rate",
    "block_rate",
    "tenacity_rate",
    "hp_recovery",
    "rage_recovery",
    "ability",
    "runes",
};

// A fighter's attributes: of a hero's base set, and the order of UnitAttributes.
inline constexpr std::string_view BASE_UNIT[] = {
    "max_hp",
    "power",
    "defence",
    "magic",
    "magic_defence",
    "agility",
    "hit_base",
    "duck_base",
    "crit_base",
    "crit_damage_base",
    "block_base",
    "tenacity_base",
    "spell_damage_add_scale",
    "treat_damage_add_scale",
    "hit_rate",
    "duck_rate",
    "crit_rate",
    "crit_damage_rate",
    "block_rate",
    "tenacity_rate",
    "hp_recovery",
    "rage_recovery",
};

// Of an angel.
inline constexpr std::string_view ANGEL_FIELDS[] = {
    "entry", "level", "star",  "exp",     "aura0",  "aura1",  "aura2",
    "aura3", "aura4", "aura5", "ability", "spell0", "spell1",
};

// What a record is about.
enum class ChangeIdent {
  Player = 1,
  Hero = 2,
  Angel = 3,
  Item = 4,
  Task = 6,
  Mail = 7,
  HeroBase = 9,
  RedPoints = 10,
  ArenaRank = 11,
  HeroRune = 12,
  DoubleDrops = 13,
  GuildWar = 14,
  GuildWar2 = 15,
};

// The changed fields and their new values.
struct FieldChanges {
  std::vector<std::pair<std::string_view, double>> values;
  bool has(std::string_view field) const;
  double get(std::string_view field, double otherwise = 0) const;
};

// False when the record holds fewer values than it names fields: then nothing of it may be applied.
bool decodeChange(const proto::ChangeNotification& record, std::span<const std::string_view> fields,
                  FieldChanges& changes);
bool changeHasBit(const proto::ChangeNotification& record, int bit);  // counted from 0

// Fields that the list doesn't hold are left out.
proto::ChangeNotification encodeChange(ChangeIdent ident, int refer, std::span<const std::string_view> fields,
                                       const FieldChanges& changes);

}  // namespace zaro
