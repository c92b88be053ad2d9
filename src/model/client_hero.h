// A hero's record: the player's own, another player's on the hero screen, or a hired one in a fight.
#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "base/ref.h"
#include "proto/change.h"
#include "tables/row.h"
#include "tables/row_kinds.h"

namespace zaro {

namespace proto {
class ServerHero;
class UnitAttributes;
}  // namespace proto

// The 22 attributes, by their place in BASE_UNIT.
class ClientHeroUnit {
 public:
  ClientHeroUnit() = default;
  ClientHeroUnit(const proto::UnitAttributes& record, int attackType, int heroEntry);

  double get(std::string_view attribute) const;  // 0 for a name that is no attribute
  void refresh(const proto::UnitAttributes& record);
  const std::array<double, 22>& values() const { return values_; }
  // The attributes that the hero screen shows, in its order.
  std::vector<std::string_view> showAttrAry() const;
  std::vector<std::string> grownSince(const ClientHeroUnit& before) const;  // "力量+120" for each of them that did

  int attack_type = DAMAGE_TYPE_POWER;  // or DAMAGE_TYPE_MAGIC
  int heroEntry = 0;

 private:
  std::array<double, 22> values_{};
};

// Of an equipment slot. "Early": the hero's level is still too low.
enum class EquipState { None = 0, InBag = 1, InBagEarly = 2, Combinable = 3, CombinableEarly = 4, Worn = 10 };

struct HeroRune {
  int level = 0, value = 0;
};

class ClientHero : public RefCounted {
 public:
  void ctor() {}
  void ctor(const proto::ServerHero& record) { updateData(record); }

  int64_t id = 0;
  int entry = 0, prototype = 0;
  int quality = 0, star = 0, xp = 0, level = 0, ability = 0;
  std::array<int, 6> items{};  // equipment; 0 is empty
  std::array<int, 4> spells{};
  ClientHeroUnit unit, base_unit;
  std::map<int, HeroRune> runes;  // by index, from 0
  bool cannot = false;            // shown only: another player's hero

  void updateData(const proto::ServerHero& record);
  void updateRune(int index, int level, int value);

  Row getNpcVo() const;  // its npc_info row at the current quality
  Row getQualityRow() const;

  // What the player could do for this hero with what the bag holds.
  bool checkIsHadTake() const;  // anything: a red point
  bool checkIsCouldUpStar() const;
  bool checkIsCouldProgress() const;                                           // each slot is filled
  EquipState checkEquipItemState(int slot, const Row& qualityRow = {}) const;  // slots 1 to 6
  bool canDress(int slots = 6) const;  // something in the bag fits one of the first so many, now
};

}  // namespace zaro
