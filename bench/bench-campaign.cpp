// How often each stage is won by somebody who keeps a natural pace.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>

#include "base/text.h"
#include "fights/fighters.h"
#include "programs/arguments.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "server/rules/unit_rules.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

using namespace zaro;

namespace {

constexpr char kHelp[] = R"(bench-campaign [FIGHTS [CHAPTER]]
Fights the campaign and prints how often each stage is won, one figure a line: name value unit.
  stage-C-I, elite-C-I  by a player who keeps a natural pace; with a CHAPTER more of its stages, and nothing else
  careless-C            a chapter, by one who only gains levels: no equipment, no skills, no stars
  tower-C-F, trial-V-G  the tower's floors, the hero trials; by one whose level is that of the monsters
  gold-L, boss-L        damage done to the gold trial's golem and to a guild's boss, by a player of level L
)";

// Who plays: heroes that everybody gets, in the order in which they join, at the level that a stage asks for.
class Player {
 public:
  // Keeps references to the rules and the tables, so both must outlive the player.
  Player(const server::UnitRules& rules, const SqlManager& tables, bool careless)
      : rules_(rules), tables_(tables), careless_(careless) {}

  // In chapter 1 the team grows with the stage: one hero at stage 1, two at 2 and 3, three at 4 to
  // 6, four from 7, and the angel from 8. Later chapters get all five and the angel. The second
  // argument passed on must stay a bool: an int would choose this overload again and recurse
  // without end.
  std::vector<ServerFightUnit> team(int chapter, int idx, int level) const {
    return team(chapter > 1 ? 5 : idx == 1 ? 1 : idx < 4 ? 2 : idx < 7 ? 3 : 4, chapter > 1 || idx > 7, level);
  }
  // `count` may be five at most, the length of both arrays. A hero and his place share an index,
  // so the arrays must be kept in step.
  std::vector<ServerFightUnit> team(int count, bool withAngel, int level) const {
    constexpr int kHeroes[] = {100000, 104000, 210000, 207000, 300000}, kPlaces[] = {2, 1, 5, 4, 6};
    std::vector<ServerFightUnit> team;
    for (int i = 0; i < count; ++i) team.push_back(toFighter(rules_.fighter(hero(kHeroes[i], level), kPlaces[i])));
    if (withAngel) {
      // The angel gains a star every 20 levels up to five: level 45 gives 1 + 2 = 3, level 80
      // gives 5.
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
    // At level 45 this is 45 * 7 / 10 = 31, and the numbers below rise by 30. The lower bound
    // keeps level 1 from giving 0, which would lower them. It expects skills that still stand at
    // their first level; a 0 in the list stays 0.
    int learnt = careless_ ? 1 : std::max(1, level * 7 / 10);
    for (int32_t& spell : spells)
      if (spell) spell += learnt - 1;
  }

  proto::ServerHero hero(int entry, int level) const {
    constexpr int kQualities[] = {10, 11, 12, 13, 14, 20, 21, 22, 23, 24, 30, 31, 32, 33, 34, 40, 41, 42, 43, 44};
    // The quality climbs two steps in seven levels: level 15 gives 28 / 7 = 4, which is quality
    // 14, and from level 68 on it stays at step 19, quality 44. A star comes every 18 levels, so
    // level 36 has three.
    int step = std::min((level - 1) * 2 / 7, 19), star = std::min(1 + level / 18, 5);
    // Leaves before quality, items and skills are touched, so the careless player's heroes differ
    // from new ones by their level alone.
    if (careless_) return rules_.makeHero(entry, level);
    auto hero = rules_.makeHero(entry, level, star, kQualities[step]);
    RowList rows;
    std::string columns[] = {"hero", "quality"}, values[] = {std::to_string(entry), std::to_string(kQualities[step])};
    tables_.getRecords1("hero_quality", columns, values, rows);
    // Three of the items that the table names for this hero and quality are worn, and none at
    // level 1. The table must have a row for the pair, since the first one is read unchecked.
    for (int i = 0; i < 3 && level > 1; ++i) hero.set_items(i, int(rows[0].integer("item" + std::to_string(i))));
    raise(*hero.mutable_spells(), level);
    rules_.update(hero);
    return hero;
  }

  const server::UnitRules& rules_;
  const SqlManager& tables_;
  bool careless_;
};

// Sums over all fights of a stage, lost ones included; whoever prints them divides by `fights`, or
// by `wins` for the stars.
struct Outcome {
  int wins = 0, stars = 0, fights = 0;
  double seconds = 0, rounds = 0, damage = 0;
};

struct Damage : BattleBridge {
  double done = 0;
  // Damage that the monsters deal comes through here as well and is left out by the side of its
  // source.
  void onOutDamageChange(const BattleUnit& source, const BattleUnit&, double damage) override {
    if (source.side() == SideAttacker) done += damage;
  }
};

// Fights all waves of a stage several times.
Outcome play(BattleEngine& engine, const SqlManager& tables, const std::vector<ServerFightUnit>& team, const Row& stage,
             int fights) {
  // One generator serves all calls, so a stage's draws depend on what was fought before it. The
  // same arguments repeat the same figures, but a chapter run alone can differ a little from the
  // same chapter in a full run.
  static std::minstd_rand random(7);
  Outcome outcome;
  for (; outcome.fights < fights; ++outcome.fights) {
    // Made once a fight, outside the loop over the waves: the same units must go from wave to
    // wave, while the monsters are new each time.
    Ref<BattleTeam> own = new BattleTeam("player", 1);
    for (auto& unit : team) own->add(engine.newUnit(unit, SideAttacker));
    int score = 0;
    bool won = true;
    for (int wave = 0; wave < 3 && won; ++wave) {
      int64_t group = stage.integer("group" + std::to_string(wave));
      // The first empty group ends the stage, and `won` keeps the result of the wave before.
      if (!group) break;
      Ref<BattleTeam> monsters = new BattleTeam("monsters", 1);
      for (auto& unit : groupFighters(tables, group)) monsters->add(engine.newUnit(unit, SideDefender));
      BattleOptions options;
      for (int i = 0; i < 64; ++i) options.urandom.push_back(random() % 10000);
      options.attacker_save_hp = wave > 0;
      // The score of the wave before is handed to the next one, 0 for the first. What the last
      // wave returns counts as the stage's stars.
      options.max_score = score;
      // The engine gets a pointer to this, so it must live until run() has returned. Being new for
      // each wave, it can be added to the total without counting a wave twice.
      Damage damage;
      std::string error = engine.fight(own, monsters, options, &damage);
      // A refusal by fight() and an error from run() end up in the same field, and run() is
      // skipped after a refusal. Either one stops the program, since a percentage over fewer
      // fights would mislead.
      BattleResult result = error.empty() ? engine.run() : BattleResult{.error = error};
      if (!result.error.empty()) {
        std::fprintf(stderr, "stage %s: %s\n", stage.text("entry").c_str(), result.error.c_str());
        std::exit(1);
      }
      won = result.attackerWin;
      score = result.score;
      // Ticks become seconds at 30 a second: 900 ticks are 30 s.
      outcome.seconds += result.ticks / 30.0;
      outcome.rounds += result.round;
      outcome.damage += damage.done;
    }
    outcome.wins += won;
    outcome.stars += won ? score : 0;
  }
  return outcome;
}

}  // namespace

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  // Without arguments it is 20 fights a stage, and 0 stands for all chapters.
  int fights = arguments.takeNumber("FIGHTS", 20), only = arguments.takeNumber("CHAPTER", 0);
  arguments.end();
  SqlManager tables;
  if (!tables.openDB("res/data/split")) return 1;
  server::UnitRules rules(tables);
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  Player player(rules, tables, false), careless(rules, tables, true);
  RowList stages;
  tables.getSqlRecords(
      "stage_info", "select * from stage_info where chapter between 1 and 10 or chapter between 101 and 110", stages);
  int carelessWins[11] = {}, carelessFights[11] = {};
  for (auto& stage : stages) {
    // Elite chapters are numbered 100 higher, so 105 becomes 5 and 110 becomes 10.
    int chapter = int(stage.integer("chapter")) % 100;
    bool elite = stage.integer("chapter") > 100;
    if (only && chapter != only) continue;
    std::string name = format("%s-%d-%s", elite ? "elite" : "stage", chapter, stage.text("idx").c_str());
    // An elite stage counts as the tenth of its chapter, so that in chapter 1 too it is met by
    // four heroes and the angel.
    int idx = elite ? 10 : int(stage.integer("idx")), level = int(stage.integer("unlock_level"));
    Outcome it = play(engine, tables, player.team(chapter, idx, level), stage, fights);
    std::printf("%s %.0f %%\n", name.c_str(), 100.0 * it.wins / it.fights);
    if (only) {
      // Stars are averaged over the fights won, with at least 1 as divisor for a stage that nobody
      // wins; time and rounds are averaged over all fights.
      std::printf("%s-level %s\n%s-stars %.1f\n%s-time %.0f s\n%s-rounds %.1f\n", name.c_str(),
                  stage.text("unlock_level").c_str(), name.c_str(), double(it.stars) / std::max(it.wins, 1),
                  name.c_str(), it.seconds / it.fights, name.c_str(), it.rounds / it.fights);
    }
    if (elite) continue;
    Outcome poor = play(engine, tables, careless.team(chapter, idx, level), stage, fights);
    // Wins and fights are added up by chapter, so the percentage below is that of the chapter's
    // fights taken together.
    carelessWins[chapter] += poor.wins;
    carelessFights[chapter] += poor.fights;
  }
  for (int chapter = 1; chapter <= 10; ++chapter) {
    // Chapters that were left out have no fights; skipping them also avoids a division by zero.
    if (carelessFights[chapter])
      std::printf("careless-%d %.0f %%\n", chapter, 100.0 * carelessWins[chapter] / carelessFights[chapter]);
  }
  if (only) return 0;

  // Always sends five heroes and the angel, whatever the stage. An entry that isn't in the table
  // makes at() throw.
  auto fight = [&](const std::string& stage, int level) {
    RowList rows;
    tables.getRecords("stage_info", "entry", stage, rows);
    return play(engine, tables, player.team(5, true, level), rows.at(0), fights);
  };
  for (int chapter = 1; chapter <= 10; ++chapter) {
    for (int floor : {1, 5, 10}) {
      // Chapter 3, floor 5 is stage 803050, fought at level 22 + 15 + 2 = 39.
      Outcome it =
          fight(std::to_string(800000 + chapter * 1000 + floor * 10), std::min(22 + chapter * 5 + floor / 2, 80));
      std::printf("tower-%d-%d %.0f %%\n", chapter, floor, 100.0 * it.wins / it.fights);
    }
  }
  for (int vocation = 0; vocation < 3; ++vocation) {
    for (int grade = 0; grade < 6; ++grade) {
      // The stage's number counts vocation and grade from 0, the printed name from 1: trial-2-3 is
      // stage 1101020 at level 38.
      Outcome it = fight(std::to_string(1100000 + vocation * 1000 + grade * 10), 18 + grade * 10);
      std::printf("trial-%d-%d %.0f %%\n", vocation + 1, grade + 1, 100.0 * it.wins / it.fights);
    }
  }
  // What counts here is the damage of a whole fight, averaged over the fights, whether they were
  // won or lost.
  for (int level : {14, 30, 50, 80})
    std::printf("gold-%d %.0f damage\n", level, fight("1000000", level).damage / fights);
  for (int level : {25, 50, 80}) std::printf("boss-%d %.0f damage\n", level, fight("3100001", level).damage / fights);
}
