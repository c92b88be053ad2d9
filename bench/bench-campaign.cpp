// How the game's pace feels: fights the whole campaign, and plays it day by day.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <map>
#include <random>
#include <set>

#include "base/text.h"
#include "bench/everyday.h"
#include "fights/fighters.h"
#include "programs/arguments.h"
#include "programs/scratch_folder.h"
#include "server/rules/unit_rules.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

using namespace zaro;

namespace {

constexpr char kHelp[] = R"(bench-campaign [FIGHTS [CHAPTER]] | days [LAST]
Fights the campaign and prints how often each stage is won, one figure a line: name value unit.
  stage-C-I, elite-C-I  by a player who keeps a natural pace; with a CHAPTER more of its stages, and nothing else
  careless-C            a chapter, by one who only gains levels: no equipment, no skills, no stars
  free-day-N, card-day-N  how far somebody has come who plays every day, without paying and with the month card, and
                          how often he had to fight what he had won between two things that were new to him;
                          free-chapter-C how long a chapter took him, at which level it ended, how many fights its
                          stages asked for, how many he lost, and the longest that one of them held him up.
                          Then the table of data/README.md. With "days" there is nothing else, up to the day LAST
  tower-C-F, trial-V-G  the tower's floors, the hero trials; by one whose level is that of the monsters
  gold-L, boss-L        damage done to the gold trial's golem and to a guild's boss, by a player of level L
)";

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
  void onOutDamageChange(const BattleUnit& source, const BattleUnit&, double damage) override {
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

using Days = std::map<int, Everyday::Standing>;

// Plays for some weeks and tells how far he has come: without paying, or with the month card.
Days playDays(bool card, int last) {
  std::string who = card ? "card" : "free";
  ScratchFolder home("days-" + who);
  Everyday player(home.path, card);
  Days days;
  int lost = 0;
  for (int day = 1; day <= last; ++day) {
    player.playDay();
    Everyday::Standing it = player.standing();
    it.lost = lost += it.lost;
    if (!std::set{1, 7, 14, 28, 56, 84, last}.contains(day)) continue;
    days[day] = it;
    auto tell = [&](const char* what, double value, const char* unit) {
      std::printf("%s-day-%d-%s %.*f %s\n", who.c_str(), day, what, value == std::floor(value) ? 0 : 1, value, unit);
    };
    tell("level", it.level, "");
    tell("stage", it.chapter * 100 + it.stage, "chapter and stage");
    tell("energy", it.energy, "spent that day");
    tell("gold", double(it.gold), "left");
    tell("gold-draws", it.draws, "tens so far");
    tell("diamonds", double(it.diamonds), "left");
    tell("lost", it.lost, "fights so far");
    tell("equal", it.equalFights, "fights at most between two new things");
    tell("heroes", it.heroes, "");
    tell("quality", it.quality, "of 19 steps");
    tell("stars", it.stars, "of 5");
    tell("skills", 100 * it.skills, "% of what the level allows");
    tell("runes", it.runes, "levels a hero");
    tell("artifacts", it.artifacts, "worn");
    tell("artifact-levels", it.artifactLevels, "in all");
    tell("artifact-qualities", it.artifactQuality, "in all");
    tell("artifact-power", it.artifactPower, "for every hero");
    tell("tower", it.floor, "floors");
    tell("angels", it.angels, "");
    tell("angel-stars", it.angelStars, "of the first one");
    tell("angel-coins", double(it.angelCoins), "left");
    tell("angel-trial", it.angelFloor, "floors");
    tell("angel-rank", it.angelRank, "");
    std::fflush(stdout);
  }
  int before = 0;
  for (auto& [number, chapter] : player.chapters()) {
    constexpr int kElite = 100;
    if (number > kElite || !chapter.day) continue;
    std::string name = format("%s-chapter-%d", who.c_str(), number);
    std::printf("%s %d days\n%s-level %d\n%s-fights %d\n%s-lost %d fights\n%s-wall %d days\n", name.c_str(),
                chapter.day - before, name.c_str(), chapter.level, name.c_str(), chapter.fights, name.c_str(),
                chapter.lost, name.c_str(), chapter.wall);
    before = chapter.day;
  }
  std::fflush(stdout);
  return days;
}

// Plays with and without the month card at once, and prints both side by side.
void playDays(int last) {
  auto other = std::async(std::launch::async, [=] { return playDays(true, last); });
  Days free = playDays(false, last), card = other.get();
  auto row = [&](const char* name, auto tell) {
    std::printf("| %s |", name);
    for (auto& [day, it] : free) {
      std::string one = tell(it), other = tell(card[day]);
      std::printf(" %s |", (one == other ? one : one + " / " + other).c_str());
    }
    std::puts("");
  };
  auto whole = [](double value) { return format("%.0f", value); };
  std::string head = "| day |", line = "|---|";
  for (auto& [day, it] : free) {
    head += format(" %d |", day);
    line += "---|";
  }
  std::printf("\n%s\n%s\n", head.c_str(), line.c_str());
  row("player level", [&](auto& it) { return whole(it.level); });
  row("stage won", [&](auto& it) { return format("%d-%d", it.chapter, it.stage); });
  row("thousands of gold left in the evening", [&](auto& it) { return whole(double(it.gold) / 1000); });
  row("tens of gold draws so far", [&](auto& it) { return whole(it.draws); });
  row("the team's quality, of 19 steps", [&](auto& it) { return whole(it.quality); });
  row("its stars", [&](auto& it) { return whole(it.stars); });
  row("rune levels a hero", [&](auto& it) { return whole(it.runes); });
  row("power of the worn artifacts", [&](auto& it) { return whole(it.artifactPower); });
  row("floors of the tower", [&](auto& it) { return whole(it.floor); });
  row("lost fights so far", [&](auto& it) { return whole(it.lost); });
}

}  // namespace

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  constexpr int kDays = 84;
  if (arguments.takes("days")) {
    int last = arguments.takeNumber("LAST", kDays);
    arguments.end();
    playDays(last);
    return 0;
  }
  int fights = arguments.takeNumber("FIGHTS", 20), only = arguments.takeNumber("CHAPTER", 0);
  arguments.end();
  if (!only) playDays(kDays);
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
    int chapter = int(stage.integer("chapter")) % 100;
    bool elite = stage.integer("chapter") > 100;
    if (only && chapter != only) continue;
    std::string name = format("%s-%d-%s", elite ? "elite" : "stage", chapter, stage.text("idx").c_str());
    int idx = elite ? 10 : int(stage.integer("idx")), level = int(stage.integer("unlock_level"));
    Outcome it = play(engine, tables, player.team(chapter, idx, level), stage, fights);
    std::printf("%s %.0f %%\n", name.c_str(), 100.0 * it.wins / it.fights);
    if (only) {
      std::printf("%s-level %s\n%s-stars %.1f\n%s-time %.0f s\n%s-rounds %.1f\n", name.c_str(),
                  stage.text("unlock_level").c_str(), name.c_str(), double(it.stars) / std::max(it.wins, 1),
                  name.c_str(), it.seconds / it.fights, name.c_str(), it.rounds / it.fights);
    }
    if (elite) continue;
    Outcome poor = play(engine, tables, careless.team(chapter, idx, level), stage, fights);
    carelessWins[chapter] += poor.wins;
    carelessFights[chapter] += poor.fights;
  }
  for (int chapter = 1; chapter <= 10; ++chapter) {
    if (carelessFights[chapter])
      std::printf("careless-%d %.0f %%\n", chapter, 100.0 * carelessWins[chapter] / carelessFights[chapter]);
  }
  if (only) return 0;

  auto fight = [&](const std::string& stage, int level) {
    RowList rows;
    tables.getRecords("stage_info", "entry", stage, rows);
    return play(engine, tables, player.team(5, true, level), rows.at(0), fights);
  };
  for (int chapter = 1; chapter <= 10; ++chapter) {
    for (int floor : {1, 5, 10}) {
      Outcome it =
          fight(std::to_string(800000 + chapter * 1000 + floor * 10), std::min(22 + chapter * 5 + floor / 2, 80));
      std::printf("tower-%d-%d %.0f %%\n", chapter, floor, 100.0 * it.wins / it.fights);
    }
  }
  for (int vocation = 0; vocation < 3; ++vocation) {
    for (int grade = 0; grade < 6; ++grade) {
      Outcome it = fight(std::to_string(1100000 + vocation * 1000 + grade * 10), 18 + grade * 10);
      std::printf("trial-%d-%d %.0f %%\n", vocation + 1, grade + 1, 100.0 * it.wins / it.fights);
    }
  }
  for (int level : {14, 30, 50, 80})
    std::printf("gold-%d %.0f damage\n", level, fight("1000000", level).damage / fights);
  for (int level : {25, 50, 80}) std::printf("boss-%d %.0f damage\n", level, fight("3100001", level).damage / fights);
}
