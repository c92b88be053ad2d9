// How strong heroes and angels are. The client never works this out: it shows and fights with what the server says.
//
// A hero's own attributes (base_unit) are
//     its prototype at its quality (npc_info) x growth of its level (xp_for_level) x growth of its star (hero_growth)
//     + all equipment that it wore out when it advanced.
// unit adds what it wears now, its runes, and what the player's artifacts and guild give to every hero (`shared`).
// Every step up makes a hero stronger. Angels have no attributes; their level, star and spells make their power.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <vector>

namespace zaro {
class SqlManager;
namespace proto {
class ServerAngel;
class ServerFightUnit;
class ServerHero;
class UnitAttributes;
}  // namespace proto
}  // namespace zaro

namespace zaro::server {

class UnitRules {
 public:
  explicit UnitRules(const SqlManager& tables);
  ~UnitRules();

  // A complete record. Star 0 is the hero's own first star. The caller gives it an id.
  proto::ServerHero makeHero(int entry, int level = 1, int star = 0, int quality = 10) const;
  proto::ServerAngel makeAngel(int kind, int star = 1, int level = 1) const;

  // After a change of level, star, quality, items, spells or runes: attributes, power, and skills that have opened.
  void update(proto::ServerHero& hero, const proto::UnitAttributes* shared = nullptr) const;
  void update(proto::ServerAngel& angel) const;

  // As they go to a fight.
  proto::ServerFightUnit fighter(const proto::ServerHero& hero, int position) const;
  proto::ServerFightUnit fighter(const proto::ServerAngel& angel) const;

  enum class Grows { Player, Hero, Angel };
  struct Progress {
    int level = 1;
    int xp = 0;
  };
  // Experience of a player, hero or angel: adds `gained` and rises as far as `highest` allows. At the highest level the
  // experience stops one short of the next.
  Progress grow(Grows kind, Progress now, int64_t gained, int highest) const;
  int topLevel() const;
  int highestLevel(int playerLevel) const;  // of heroes and angels

 private:
  using Attributes = std::array<double, 22>;  // in the order of proto::UnitAttributes
  struct Tables;
  static void read(Attributes& attributes, const proto::UnitAttributes& record);
  static void write(const Attributes& attributes, proto::UnitAttributes& record);

  std::unique_ptr<Tables> tables_;
};

}  // namespace zaro::server
