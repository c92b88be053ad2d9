// Fights beside the campaign: the tower, the trials, bosses, guards of the guild wars and the stages that arenas
// borrow.
#include <algorithm>
#include <cmath>

#include "pack/rules/rules.h"
#include "proto/asset_type.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

// A stage as the methods below fill it in, by designated initialisers, so a new field must keep
// its place in the order used there. What is left out keeps its default: no drops, no gold, no
// groups, story "0". The level here is the one that unlocks the stage; the monsters' levels are
// set where their groups are made.
struct Stage {
  int64_t entry = 0;
  std::string name, text;
  int place = 12;  // the pictures of world/places.csv
  int chapter = 0, idx = 0, level = 1, energy = 0, gold = 0, xp = 0, chest = 0;
  std::string drops, story = "0";
  int64_t icon = 0;  // whose head stands for it on a map
  // At most three reach the row, since addStage writes group0 to group2 and stops there.
  std::vector<int64_t> groups;
};

// Writes the reward and the row of one stage. The groups must be complete by then, because their
// ids are copied into the row here.
void addStage(const World& world, TableRows& tables, const Stage& stage) {
  // The reward is stored under the stage's own entry, which is what visible_drops in the row below
  // points to. Without drops there is no reward, and visible_drops is 0.
  if (!stage.drops.empty()) tables.addReward(int(stage.entry), stage.drops);
  // The multiplication comes before the division, so that whole numbers lose as little as
  // possible: 60 xp gives 60 * 14 / 10 = 84, and 120 gives 168. The place picks the picture and,
  // through its row in the places, the music too.
  Cells row = {{"entry", stage.entry},
               {"chapter", stage.chapter},
               {"idx", stage.idx},
               {"name", stage.name},
               {"description", stage.text},
               {"fight_bg", std::to_string(stage.place)},
               {"unlock_level", stage.level},
               {"energy", stage.energy},
               {"hero_icon", stage.icon},
               {"visible_drops", stage.drops.empty() ? 0 : stage.entry},
               {"gold", stage.gold},
               {"player_xp", stage.xp},
               {"unit_xp", stage.xp * 14 / 10},
               {"angel_xp", stage.xp * 14 / 10},
               {"default_music", World::find(world.places, "set", std::to_string(stage.place)).text("music")},
               {"story_id", stage.story},
               {"flags", stage.chest}};
  // All three columns are written, with 0 for a wave that the stage lacks.
  for (size_t wave = 0; wave < 3; ++wave)
    row.emplace_back("group" + std::to_string(wave), wave < stage.groups.size() ? stage.groups[wave] : 0);
  tables.add("stage_info", std::move(row));
}

// Makes the rows of every kind of fight here and adds them to the tables it was given. It holds
// both arguments by reference, so they must outlive it. Group ids come from a stage's entry times
// ten plus a number from 1, which keeps the groups of neighbouring stages apart.
class Trials {
 public:
  Trials(const World& world, TableRows& tables) : world_(world), tables_(tables) {}

  // No step hands a value to the next; the order here is that in which the rows are added.
  void make() {
    makeBorrowed();
    makeGuideFight();
    makeTower();
    makeGoldTrial();
    makeHeroTrial();
    makeAngelTrial();
    makeWarGuards();
  }

 private:
  // Takes the first row that fits both chapter and role, so the order of the monsters decides
  // between several.
  std::string monster(int chapter, const std::string& role) const {
    for (auto& row : world_.monsters)
      if (row.integer("chapter") == chapter && row.text("role") == role) return row.text("entry");
    // A chapter without the role lends its melee monster instead. The search repeats with the same
    // chapter, so each chapter asked for must have a row with the role melee, or this would not
    // end.
    return monster(chapter, "melee");
  }

  // Adds a group of six slots and returns its entry, so that a call can stand right inside a
  // stage's list of groups. A 0 is an empty slot, missing places count as 0, and places after the
  // sixth are ignored.
  int64_t group(int64_t entry, const std::vector<int64_t>& places, int64_t angel = 0) {
    Cells row = {{"entry", entry}, {"angel", angel}};
    int64_t shown = 0;
    for (size_t i = 0; i < 6; ++i) {
      int64_t unit = i < places.size() ? places[i] : 0;
      // The first filled slot ends up in memo. A party of kind 0 shows its melee monster, one of
      // kind 2 its tank; a group with no units gets 0.
      if (!shown) shown = unit;
      row.emplace_back("npc" + std::to_string(i), unit);
    }
    row.emplace_back("memo", shown);
    tables_.add("npc_group_info", std::move(row));
    return entry;
  }

  // A usual party of a chapter's monsters.
  int64_t party(int64_t entry, int chapter, int level, double strength, int kind = 0) {
    // Finds the chapter's monster for a role, then has monsterAt turn it into the unit for this
    // level and strength. A role that the chapter lacks becomes a melee monster here too.
    auto at = [&](const char* role) { return monsterAt(world_, tables_, monster(chapter, role), level, strength); };
    // Any count may be passed as kind: 4 gives the line-up of case 1, and 3 starts again with case
    // 0. Callers use this to vary the line-up from floor to floor and from wave to wave.
    switch (kind % 3) {
      case 0: return group(entry, {at("melee"), at("tank"), 0, at("shooter"), at("caster"), 0});
      case 1: return group(entry, {at("melee"), at("tank"), at("melee"), 0, at("healer"), 0});
      default: return group(entry, {at("tank"), at("melee"), 0, at("shooter"), at("healer"), at("caster")});
    }
  }

  // These stages have neither groups nor drops, so their rows hold 0 in all group columns and in
  // visible_drops.
  void makeBorrowed() {
    addStage(world_, tables_, {.entry = 1000040, .name = "竞技场", .text = "看台上座无虚席", .place = 12});
    addStage(world_, tables_, {.entry = 1000050, .name = "天使试炼", .text = "每一层都有守卫", .place = 13});
    addStage(world_, tables_, {.entry = 1000060, .name = "切磋", .text = "点到为止", .place = 12});
    // The guards and settlers of makeWarGuards count on from this entry, with 3200001 to 3200003
    // and 3200011 to 3200013.
    addStage(world_, tables_, {.entry = 3200000, .name = "雾海群岛", .text = "公会的舰队在雾中相遇", .place = 14});
  }

  // One stage of three waves, all of level 38 and from chapter 10 except the chief. He enters the
  // last wave with his own entry from the monsters, without passing through monsterAt, so he keeps
  // the values given there.
  void makeGuideFight() {
    const Row& chief = World::find(world_.monsters, "entry", "1991020");
    auto at = [&](const char* role, double strength) {
      return monsterAt(world_, tables_, monster(10, role), 38, strength);
    };
    addStage(world_, tables_,
             {.entry = 1000,
              .name = "最后的灯塔",
              .text = "灰潮涌向最后一盏长明灯",
              .place = 15,
              .story = "1000",
              .groups = {group(10001, {at("melee", 1.3), at("tank", 1.3), 0, at("shooter", 1.2), 0, 0}),
                         group(10002, {at("tank", 1.3), at("melee", 1.3), at("melee", 1.3), at("caster", 1.2), 0, 0}),
                         group(10003, {at("melee", 1.3), chief.integer("entry"), 0, 0, at("healer", 1.2), 0})}});
  }

  void makeTower() {
    // This list and the next two are read with chapter - 1 or floor - 1, so each needs ten values
    // for the loops below.
    constexpr const char* kNames[] = {"晨钟之阶", "低语回廊", "断剑之厅", "镜之间",   "沉睡兵营",
                                      "藏书塔",   "风之露台", "熔炉",     "星辰穹顶", "灯芯之室"};
    constexpr int kPlaces[] = {13, 13, 11, 13, 12, 13, 7, 9, 10, 13};
    constexpr const char* kFloors[] = {"守门石阶", "烛火长廊", "铁栅门",   "镜面水池", "兵器陈列室",
                                       "钟摆机关", "蛛网阁楼", "无声书库", "断桥高台", "守卫大厅"};
    for (int chapter = 1; chapter <= 10; ++chapter) {
      // Chapters 1 to 10 become 801 to 810, and the stages name their chapter by this id.
      int64_t id = 800 + chapter;
      tables_.add("chapter_info", {{"entry", id},
                                   {"type", kTowerChapters},
                                   {"idx", chapter},
                                   {"name", std::string("征战之塔·") + kNames[chapter - 1]},
                                   {"description", "塔中的守卫看守着神器"},
                                   {"star_req0", 0},
                                   {"award0", 0}});
      std::string pieces;
      // Each artifact set is spread over two chapters: its even places drop in chapter 2 * set -
      // 1, its odd places in the next. Place 3 of set 2 gives 800 + 4 - 1 + 1 = 804 and the item
      // 600050 + 20000 + 300 = 620350. The pieces are the same on all floors of a chapter.
      for (auto& set : world_.artifacts) {
        for (auto& place : world_.artifactPlaces) {
          if (800 + set.integer("set") * 2 - 1 + place.integer("place") % 2 == id) {
            pieces += "; item " + std::to_string(600050 + set.integer("set") * 10000 + place.integer("place") * 100) +
                      " 1 ?0.35";
          }
        }
      }
      for (int floor = 1; floor <= 10; ++floor) {
        // A floor's later groups meet the second and third choice of the player's heroes; in the first chapter he has
        // but one team.
        constexpr double kLater[] = {1, 0.7, 0.5};
        // Half the floor is rounded down, so the level rises on every second floor: 27 on the
        // first floor of chapter 1, and 22 + 50 + 5 = 77 on the last floor of chapter 10, unless
        // kTopLevel cuts it.
        int level = std::min(22 + chapter * 5 + floor / 2, kTopLevel);
        // In chapter 1 the floors have one group and the last has three. In later chapters floors
        // 1 to 3 have one, floors 5 and 10 three, the rest two. More than three would overrun
        // kLater and the columns of the stage row.
        int groups = chapter == 1 && floor < 10 ? 1 : floor % 5 == 0 ? 3 : floor < 4 ? 1 : 2;
        // Chapter 3, floor 7 becomes stage 803070. The smelt amount gains one per chapter and
        // three more for each chapter past the fifth: 8 in chapter 3, but 5 + 7 + 6 = 18 in
        // chapter 7. The pieces bring their own leading separator, so they may be empty.
        Stage stage{.entry = 800000 + chapter * 1000 + floor * 10,
                    .name = kFloors[floor - 1],
                    .text = floor == 10 ? "章节守卫在此等候" : "击败本层所有守卫",
                    .place = kPlaces[chapter - 1],
                    .chapter = int(id),
                    .idx = floor,
                    .level = 28,
                    .energy = 6,
                    .gold = 300 + level * 50,
                    .xp = 60,
                    .chest = floor == 3 || floor == 6 || floor == 10,
                    .drops = "smelt " + std::to_string(5 + chapter + 3 * std::max(0, chapter - 5)) + pieces +
                             "; item 1400 1 ?0.3"};
        // The remainder keeps the monsters' chapter in 1 to 10, and the next wave takes the next
        // chapter and the next line-up. On floor 10 the strengths are 1.35, 0.945 and 0.675.
        for (int i = 0; i < groups; ++i) {
          stage.groups.push_back(party(stage.entry * 10 + i + 1, (chapter + floor + i) % 10 + 1, level,
                                       (1.05 + 0.03 * floor) * kLater[i], floor + i));
        }
        addStage(world_, tables_, stage);
      }
    }
  }

  void makeGoldTrial() {
    // The gap between the fourth and fifth entry is taken by the stages 1000040 to 1000060 of
    // makeBorrowed.
    constexpr int kEntries[] = {1000000, 1000010, 1000020, 1000030, 1000070, 1000080, 1000090};  // Monday to Sunday
    tables_.add("chapter_info", {{"entry", 901},
                                 {"type", 9},
                                 {"idx", 1},
                                 {"name", "黄金试炼"},
                                 {"description", "贪金石像的洞窟"},
                                 {"star_req0", 0},
                                 {"award0", 0}});
    for (int day = 0; day < 7; ++day) {
      // Each day has servants from another chapter, 1 on the first day to 7 on the last, at level
      // 1 and half strength. The statue stays the same all week.
      auto servant = [&](const char* role) { return monsterAt(world_, tables_, monster(day + 1, role), 1, 0.5); };
      int64_t statue = monsterAt(world_, tables_, "2710000", 1);
      addStage(world_, tables_,
               {.entry = kEntries[day],
                .name = "贪金石像",
                .text = "打得越重，掉得越多",
                .place = 11,
                .chapter = 901,
                .idx = day + 1,
                .level = 14,
                .energy = 6,
                .gold = 0,
                .xp = 60,
                .groups = {group(kEntries[day] * 10 + 1,
                                 {servant("melee"), statue, servant("tank"), 0, servant("shooter"), 0})}});
    }
  }

  // Makes 18 stages, one for each vocation and grade, and for each stage a trial row on every day
  // it is open, 54 in all. The stage itself has no drops; the rewards hang on the trial rows, one
  // for each number of stars.
  void makeHeroTrial() {
    constexpr const char* kGrades[] = {"初试", "历练", "激战", "险境", "绝境", "传说"};
    // Every vocation has two days of its own and shares Sunday with the other two.
    constexpr int kDays[3][3] = {{1, 4, 0}, {2, 5, 0}, {3, 6, 0}};  // 0 is Sunday
    constexpr const char* kWho[] = {"战士", "法师", "射手"};
    for (int vocation = 0; vocation < 3; ++vocation) {
      for (int grade = 0; grade < 6; ++grade) {
        // Runs from 18 to 68 and serves both as the monsters' level and as the level that unlocks
        // the stage.
        int level = 18 + grade * 10;
        Stage stage{.entry = 1100000 + vocation * 1000 + grade * 10,
                    .name = std::string(kWho[vocation]) + kGrades[grade],
                    .text = std::string(kWho[vocation]) + "在此获得属性加成",
                    .place = 13,
                    .level = level,
                    .energy = 12,
                    .gold = 500 + level * 60,
                    .xp = 120};
        // Adding 2 after the remainder keeps the chapter in 2 to 10, so the monsters of chapter 1
        // do not appear here.
        for (int wave = 0; wave < 2; ++wave) {
          stage.groups.push_back(
              party(stage.entry * 10 + wave + 1, 2 + (grade + vocation + wave) % 9, level, 1.3, grade + wave));
        }
        addStage(world_, tables_, stage);
        std::string scroll = grade < 2 ? "30000" : grade < 4 ? "30001" : "30002";
        std::string runeStone = grade < 2 ? "40002" : grade < 4 ? "40003" : "40004";
        // One star in grade 0 gives 2 scrolls of 30000, 1 of item 1300 and 1 stone 40002. Three
        // stars in grade 5 give 7 scrolls of 30002, 5 of item 1300, 2 stones 40005 and 10
        // diamonds. From grade 2 on, the comparison adds one more stone.
        auto prize = [&](int stars) {
          std::string stones = grade == 5 && stars == 3 ? "40005 2"  // nobody else has them
                                                        : runeStone + " " + std::to_string(stars + (grade > 1));
          return tables_.reward("item " + scroll + " " + std::to_string(stars * 2 + grade % 2) + "; item 1300 " +
                                std::to_string((2 + stars + grade) / 2) + "; item " + stones +
                                (stars == 3 ? "; diamond 10" : ""));
        };
        // Nothing for the first three grades, then 0.05, 0.1 and 0.15, so the rate for hp climbs
        // from 0.2 to 0.35.
        double help = 0.05 * std::max(0, grade - 2);  // to the heroes of its vocation: more where it is harder
        for (int day : kDays[vocation]) {
          // Day, vocation and grade each have their own digits, so no two ids meet: 1001 is the
          // first grade of the first vocation on Sunday, 7206 the last of the third on Saturday.
          // All days of a vocation lead to the same stages.
          tables_.add("herotrials_stage_info", {{"entry", (day + 1) * 1000 + vocation * 100 + grade + 1},
                                                {"weekday", day},
                                                {"vocation", vocation + 1},
                                                {"level", level},
                                                {"level_stage", stage.entry},
                                                {"name", kGrades[grade]},
                                                {"icon", grade + 1},
                                                {"hp_rate", 0.2 + help},
                                                {"atk_rate", 0.2 + help},
                                                {"def_rate", 0.1 + help},
                                                {"one_star_drops", prize(1)},
                                                {"two_star_drops", prize(2)},
                                                {"three_star_drops", prize(3)}});
        }
      }
    }
    // What the week's cards show.
    for (auto [item, amount] : {std::pair{1300, 5}, {30001, 3}, {30002, 1}}) {
      // The three rows share one group id, which makes them a single list.
      tables_.add("drop_base",
                  {{"drop_group_id", 1000}, {"drop_type", int(ITEM_TYPE)}, {"item_id", item}, {"amount", amount}});
    }
  }

  void makeAngelTrial() {
    using namespace FloorEvent;
    // The five events repeat, so floors 3, 8, 13 and so on hold treasure. Floor 60 would be a shop
    // by this cycle and is made a treasure below.
    constexpr int kEvents[] = {Battle, Battle, Treasure, Battle, Shop}, kFloors = 60;  // no fight follows the last one
    for (int floor = 1; floor <= kFloors; ++floor) {
      int event = floor == kFloors ? Treasure : kEvents[(floor - 1) % 5], points = 10 + floor * 2;
      bool fight = event == Battle;
      // The treasure's grade rises every 15 floors: 1 on floor 3, 2 on floor 18, 4 on floor 48.
      // Floor 60 would give 5 and is held at 4. Points are even, so half as much again stays
      // whole: floor 4 has 18, 27 and 36.
      tables_.add("angeltrials_level_info", {{"level", floor},
                                             {"event", event},
                                             {"arg5", event == Treasure ? std::min(floor / 15 + 1, 4) : 0},
                                             {"easy_battle_point", fight ? points : 0},
                                             {"normal_battle_point", fight ? points * 3 / 2 : 0},
                                             {"hard_battle_point", fight ? points * 2 : 0},
                                             {"easy_battle_star", fight ? 1 : 0},
                                             {"normal_battle_star", fight ? 2 : 0},
                                             {"hard_battle_star", fight ? 3 : 0}});
    }
  }

  void makeWarGuards() {
    // The three bosses that a whole guild fights. They strike as at level 10, and the fight makes that as strong as the
    // player who comes.
    constexpr int kLevel = 40;
    // Handed to monsterAt beside the strength of 1, so that it scales the attack apart from the
    // rest, which stays that of level 40.
    const double attack = monsterStrength(10) / monsterStrength(kLevel);
    int64_t entry = 3100000;
    for (const char* boss : {"2720000", "2730000", "2740000"}) {
      ++entry;
      const Row& row = World::find(world_.monsters, "entry", boss);
      auto guard = [&](const char* role) { return monsterAt(world_, tables_, monster(10, role), kLevel, 1, attack); };
      // Each boss stands in the second slot with his guards around him, and no slot is empty. As
      // group takes the first unit for memo, that is the melee guard and not the boss.
      addStage(
          world_, tables_,
          {.entry = entry,
           .name = row.text("name"),
           .text = "集结全公会之力将它击退",
           .place = 15,
           .level = 25,
           .groups = {group(entry * 10 + 1, {guard("melee"), monsterAt(world_, tables_, boss, kLevel, 1, attack),
                                             guard("tank"), guard("shooter"), guard("healer"), guard("caster")})}});
    }
    // Who guards mines that nobody holds, and what turns up on the map.
    constexpr const char* kGuards[] = {"浅滩守卫", "珊瑚守卫", "珍珠守卫"};
    constexpr const char* kSettlers[] = {"流浪水手", "沉船幽灵", "海怪"};
    // The level sets everything in a turn: guards of level 32, 44 or 56, settlers two levels
    // higher and a little stronger, and the drops that both share.
    for (int level = 1; level <= 3; ++level) {
      int64_t stage = 3200000 + level;
      int64_t guards = party(stage * 10 + 1, 7, 20 + level * 12, 1, level);
      // The tank of the guards' chapter, whose head also stands for the settlers, even at level 1
      // where they come from chapter 3.
      int64_t leader = monsterAt(world_, tables_, monster(7, "tank"), 20 + level * 12);
      std::string drops = level == 1   ? "gold 20000; island 20"
                          : level == 2 ? "item 70002 5; island 30"
                                       : "item 70003 5; island 40";
      addStage(world_, tables_,
               {.entry = stage,
                .name = kGuards[level - 1],
                .text = "占领矿点前先击退守卫",
                .place = 14,
                .level = 25,
                .drops = drops,
                .icon = leader,
                .groups = {guards}});
      // The settlers' group is numbered after the guards' stage, so for level 1 the groups are
      // 32000011 and 32000012, though the settlers' own stage is 3200011.
      int64_t settlers = party(stage * 10 + 2, level == 1 ? 3 : 7, 22 + level * 12, 1.1, level);
      addStage(world_, tables_,
               {.entry = stage + 10,
                .name = kSettlers[level - 1],
                .text = "他们先来一步，占下了这座矿点",
                .place = 14,
                .level = 25,
                .drops = drops,
                .icon = leader,
                .groups = {settlers}});
      // Points to the same group of settlers as the stage above. Here the drops are registered
      // through reward, whose id goes into the row, while the stages keep theirs under their own
      // entry.
      tables_.add(
          "guildwar_random_event_npc",
          {{"id", level}, {"name", kSettlers[level - 1]}, {"group0", settlers}, {"drops", tables_.reward(drops)}});
    }
  }

  const World& world_;
  TableRows& tables_;
};

}  // namespace

// The object lives just for this call, so its references cannot outlast the arguments.
void makeTrials(const World& world, TableRows& tables) { Trials(world, tables).make(); }

}  // namespace zaro::pack
