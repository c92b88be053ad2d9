// Fights the campaign and prints how often each stage is won, one figure a line: name value unit.
//   stage-C-I, elite-C-I  by a player who keeps a natural pace
//   careless-C            a chapter, by one who only gains levels: no equipment, no skills, no stars
//   earned-C              the first chapters by one who begins with nothing and uses what the stages give: fights, the
//                         level and all energy at its end; earned-C-I-lost where he lost
//   tower-C-F, trial-V-G  the tower's floors, the hero trials; by one whose level is that of the monsters
//   gold-L, boss-L        damage done to the gold trial's golem and to a guild's boss, by a player of level L
// With arguments: bench-campaign [FIGHTS [CHAPTER]], and one chapter tells more.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include "base/text.h"
#include "fights/fighters.h"
#include "server/rules/rewards.h"
#include "server/rules/unit_rules.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

using namespace zaro;

namespace {

// Who plays: heroes that everybody gets, in the order in which they join, at the level that a stage asks for.
class Player {
 public:
  Player(const server::UnitRules& rules, const SqlManager& tables, bool careless)
      : rules_(rules), tables_(tables), careless_(careless) {}

  std::vector<ServerFightUnit> team(int chapter, int idx, int level) const {
    return team(chapter > 1 ? 5 : idx == 1 ? 1 : idx < 4 ? 2 : idx < 7 ? 3 : 4, chapter > 1 || idx > 7, level);
  }
  std::vector<ServerFightUnit> team(int count, bool withAngel, int level) const {
    constexpr int kHeroes[] = {100000, 104000, 210000, 207000, 300000}, kPlaces[] = {2, 1, 5, 4, 6};
    std::vector<ServerFightUnit> team;
    for (int i = 0; i < count; ++i) team.push_back(toFighter(rules_.fighter(hero(kHeroes[i], level), kPlaces[i])));
    if (withAngel) {
      auto angel = rules_.makeAngel(500000, std::min(1 + level / 20, 5), level);
      raise(*angel.mutable_spells(), level);
      raise(*angel.mutable_auras(), level);
      team.push_back(toFighter(rules_.fighter(angel)));
    }
    return team;
  }

 private:
  // Skills follow the level at some distance, since they cost gold.
  void raise(google::protobuf::RepeatedField<int32_t>& spells, int level) const {
    int learnt = careless_ ? 1 : std::max(1, level * 7 / 10);
    for (int32_t& spell : spells)
      if (spell) spell += learnt - 1;
  }

  proto::ServerHero hero(int entry, int level) const {
    constexpr int kQualities[] = {10, 11, 12, 13, 14, 20, 21, 22, 23, 24, 30, 31, 32, 33, 34, 40, 41, 42, 43, 44};
    int step = std::min((level - 1) * 2 / 7, 19), star = std::min(1 + level / 18, 5);
    if (careless_) return rules_.makeHero(entry, level);
    auto hero = rules_.makeHero(entry, level, star, kQualities[step]);
    RowList rows;
    std::string columns[] = {"hero", "quality"}, values[] = {std::to_string(entry), std::to_string(kQualities[step])};
    tables_.getRecords1("hero_quality", columns, values, rows);
    for (int i = 0; i < 3 && level > 1; ++i) hero.set_items(i, int(rows[0].integer("item" + std::to_string(i))));
    raise(*hero.mutable_spells(), level);
    rules_.update(hero);
    return hero;
  }

  const server::UnitRules& rules_;
  const SqlManager& tables_;
  bool careless_;
};

struct Outcome {
  int wins = 0, stars = 0, fights = 0;
  double seconds = 0, rounds = 0, damage = 0;
};

struct Damage : BattleBridge {
  double done = 0;
  void onOutDamageChange(BattleUnit& source, BattleUnit&, double damage) override {
    if (source.side() == SideAttacker) done += damage;
  }
};

// Fights all waves of a stage several times.
Outcome play(BattleEngine& engine, const SqlManager& tables, const std::vector<ServerFightUnit>& team, const Row& stage,
             int fights) {
  static std::minstd_rand random(7);
  Outcome outcome;
  for (; outcome.fights < fights; ++outcome.fights) {
    Ref<BattleTeam> own = new BattleTeam("player", 1);
    for (auto& unit : team) own->add(engine.newUnit(unit, SideAttacker));
    int score = 0;
    bool won = true;
    for (int wave = 0; wave < 3 && won; ++wave) {
      int64_t group = stage.integer("group" + std::to_string(wave));
      if (!group) break;
      Ref<BattleTeam> monsters = new BattleTeam("monsters", 1);
      for (auto& unit : groupFighters(tables, group)) monsters->add(engine.newUnit(unit, SideDefender));
      BattleOptions options;
      for (int i = 0; i < 64; ++i) options.urandom.push_back(random() % 10000);
      options.attacker_save_hp = wave > 0;
      options.max_score = score;
      Damage damage;
      std::string error = engine.fight(own, monsters, options, &damage);
      BattleResult result = error.empty() ? engine.run() : BattleResult{.error = error};
      if (!result.error.empty()) {
        std::fprintf(stderr, "stage %s: %s\n", stage.text("entry").c_str(), result.error.c_str());
        std::exit(1);
      }
      won = result.attackerWin;
      score = result.score;
      outcome.seconds += result.ticks / 30.0;
      outcome.rounds += result.round;
      outcome.damage += damage.done;
    }
    outcome.wins += won;
    outcome.stars += won ? score : 0;
  }
  return outcome;
}

// Begins anew with the heroes that everybody gets, and puts on, learns and advances what the stages bring in.
class Beginner {
 public:
  Beginner(const server::UnitRules& rules, const SqlManager& tables) : rules_(rules), tables_(tables) {
    constexpr int kHeroes[] = {100000, 104000, 106000, 207000, 300000}, kPlaces[] = {2, 1, 3, 5, 4};
    for (int i = 0; i < 5; ++i) heroes_.push_back({kHeroes[i], kPlaces[i]}), care(heroes_.back());
  }

  int level() const { return player_.level; }

  std::vector<ServerFightUnit> team(int count) const {
    std::vector<ServerFightUnit> team;
    for (int i = 0; i < count; ++i)
      team.push_back(toFighter(rules_.fighter(heroes_[size_t(i)].record, heroes_[size_t(i)].place)));
    auto angel = rules_.makeAngel(500000, 1, player_.level);
    for (int32_t& spell : *angel.mutable_spells()) spell += spell ? player_.level / 2 : 0;
    if (count > 4) team.push_back(toFighter(rules_.fighter(angel)));
    return team;
  }

  void win(const Row& stage, int count) {
    using Grows = server::UnitRules::Grows;
    player_ = rules_.grow(Grows::Player, player_, stage.integer("player_xp"), rules_.topLevel());
    gold_ += stage.integer("gold");
    for (int i = 0; i < count; ++i)
      heroes_[size_t(i)].grown = rules_.grow(Grows::Hero, heroes_[size_t(i)].grown, stage.integer("unit_xp"),
                                             rules_.highestLevel(player_.level));
    for (auto& drop : server::rollDrop(tables_, stage.integer("entry"), random_))
      things_[drop.refer()] += int(drop.amount());
    missing_.clear();
    for (auto& hero : heroes_) care(hero);
  }

  // How much of what a stage drops his heroes could put on now.
  double wants(const Row& stage) const {
    double chance = 0;
    for (auto& drop : server::wholeDrop(tables_, stage.integer("entry")))
      chance += double(missing_.count(drop.refer()));
    return chance;
  }

 private:
  struct Hero {
    int entry, place;
    server::UnitRules::Progress grown{};
    int quality = 10, learnt[4] = {1, 1, 1, 1};
    std::array<int, 6> worn{};
    proto::ServerHero record{};
  };

  Row row(const char* table, const char* column, int64_t value) const {
    RowList rows;
    tables_.getRecords(table, column, std::to_string(value), rows);
    return rows.empty() ? Row() : rows[0];
  }

  void care(Hero& hero) {
    RowList rows;
    std::string columns[] = {"hero", "quality"};
    for (bool advances = true; advances;) {
      std::string values[] = {std::to_string(hero.entry), std::to_string(hero.quality)};
      rows.clear();
      tables_.getRecords1("hero_quality", columns, values, rows);
      advances = true;
      for (size_t i = 0; i < 6; ++i) {
        int item = int(rows[0].integer("item" + std::to_string(i)));
        if (!hero.worn[i] && things_[item] > 0 &&
            row("item_info", "entry", item).integer("required_level") <= hero.grown.level)
          --things_[item], hero.worn[i] = item;
        if (!hero.worn[i]) missing_.insert(item);
        advances = advances && hero.worn[i];
      }
      if (advances) hero.quality = int(rows[0].integer("next")), hero.worn = {};
    }
    hero.record = rules_.makeHero(hero.entry, hero.grown.level, 0, hero.quality);
    for (int i = 0; i < 6; ++i) hero.record.set_items(i, hero.worn[size_t(i)]);
    for (int i = 0; i < hero.record.spells_size() && i < 4; ++i) {
      int32_t& spell = (*hero.record.mutable_spells())[i];
      for (int& learnt = hero.learnt[i]; spell && learnt < hero.grown.level; ++learnt) {
        int64_t cost = row("spell_info", "entry", spell + learnt).integer("upgrade_cost");
        if (cost > gold_) break;
        gold_ -= cost;
      }
      if (spell) spell += hero.learnt[i] - 1;
    }
    rules_.update(hero.record);
  }

  const server::UnitRules& rules_;
  const SqlManager& tables_;
  std::mt19937 random_{5};
  std::vector<Hero> heroes_;
  std::map<int64_t, int> things_;
  std::multiset<int64_t> missing_;
  server::UnitRules::Progress player_;
  int64_t gold_ = 20000;
};

// All stages in their order. Who is too low or has lost twice fights an earlier one again.
void begin(BattleEngine& engine, const server::UnitRules& rules, const SqlManager& tables, const RowList& stages,
           int lastChapter) {
  Beginner player(rules, tables);
  int energy = 0, fights = 0;
  std::vector<const Row*> won;
  for (auto& stage : stages) {
    int chapter = int(stage.integer("chapter")), idx = int(stage.integer("idx"));
    if (chapter > lastChapter) continue;
    auto fight = [&](const Row& at) {
      int count = chapter > 1 || idx > 8 ? 5 : 4;
      ++fights;
      bool won = play(engine, tables, player.team(count), at, 1).wins;
      if (won) player.win(at, count), energy += int(at.integer("energy"));
      return won;
    };
    int lost = 0;
    for (int losses = 0;; ++losses) {
      for (; !won.empty() && (player.level() < stage.integer("unlock_level") || losses >= 2); losses = 0)
        fight(**std::ranges::max_element(won, {}, [&](const Row* at) { return player.wants(*at); }));
      if (fight(stage)) break;
      ++lost;
      if (fights > 3000) return void(std::printf("earned-%d-%d never\n", chapter, idx));
    }
    won.push_back(&stage);
    if (lost) std::printf("earned-%d-%d-lost %d fights\n", chapter, idx, lost);
    if (idx < 10) continue;
    std::printf("earned-%d %d fights\nearned-%d-energy %d energy\nearned-%d-level %d\n", chapter, fights, chapter,
                energy, chapter, player.level());
    fights = 0;
  }
}

}  // namespace

int main(int argc, char** argv) {
  int fights = argc > 1 ? std::atoi(argv[1]) : 20, only = argc > 2 ? std::atoi(argv[2]) : 0;
  SqlManager tables;
  if (!tables.openDB("res/data/split")) return 1;
  server::UnitRules rules(tables);
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  Player player(rules, tables, false), careless(rules, tables, true);
  RowList stages;
  tables.getSqlRecords(
      "stage_info", "select * from stage_info where chapter between 1 and 10 or chapter between 101 and 110", stages);
  begin(engine, rules, tables, stages, 3);
  int carelessWins[11] = {}, carelessFights[11] = {};
  for (auto& stage : stages) {
    int chapter = int(stage.integer("chapter")) % 100;
    bool elite = stage.integer("chapter") > 100;
    if (only && chapter != only) continue;
    std::string name = format("%s-%d-%s", elite ? "elite" : "stage", chapter, stage.text("idx").c_str());
    int idx = elite ? 10 : int(stage.integer("idx")), level = int(stage.integer("unlock_level"));
    Outcome it = play(engine, tables, player.team(chapter, idx, level), stage, fights);
    std::printf("%s %.0f %%\n", name.c_str(), 100.0 * it.wins / it.fights);
    if (only)
      std::printf("%s-level %s\n%s-stars %.1f\n%s-time %.0f s\n%s-rounds %.1f\n", name.c_str(),
                  stage.text("unlock_level").c_str(), name.c_str(), double(it.stars) / std::max(it.wins, 1),
                  name.c_str(), it.seconds / it.fights, name.c_str(), it.rounds / it.fights);
    if (elite) continue;
    Outcome poor = play(engine, tables, careless.team(chapter, idx, level), stage, fights);
    carelessWins[chapter] += poor.wins;
    carelessFights[chapter] += poor.fights;
  }
  for (int chapter = 1; chapter <= 10; ++chapter)
    if (carelessFights[chapter])
      std::printf("careless-%d %.0f %%\n", chapter, 100.0 * carelessWins[chapter] / carelessFights[chapter]);
  if (only) return 0;

  auto fight = [&](const std::string& stage, int level) {
    RowList rows;
    tables.getRecords("stage_info", "entry", stage, rows);
    return play(engine, tables, player.team(5, true, level), rows.at(0), fights);
  };
  for (int chapter = 1; chapter <= 10; ++chapter)
    for (int floor : {1, 5, 10}) {
      Outcome it =
          fight(std::to_string(800000 + chapter * 1000 + floor * 10), std::min(22 + chapter * 5 + floor / 2, 80));
      std::printf("tower-%d-%d %.0f %%\n", chapter, floor, 100.0 * it.wins / it.fights);
    }
  for (int vocation = 0; vocation < 3; ++vocation)
    for (int grade = 0; grade < 6; ++grade) {
      Outcome it = fight(std::to_string(1100000 + vocation * 1000 + grade * 10), 18 + grade * 10);
      std::printf("trial-%d-%d %.0f %%\n", vocation + 1, grade + 1, 100.0 * it.wins / it.fights);
    }
  for (int level : {14, 30, 50, 80})
    std::printf("gold-%d %.0f damage\n", level, fight("1000000", level).damage / fights);
  for (int level : {25, 50, 80}) std::printf("boss-%d %.0f damage\n", level, fight("3100001", level).damage / fights);
}
