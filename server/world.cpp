/*
 * Sets up new players and fills an empty world with guilds, two ready-made players, 300 made-up
 * ones, an arena order and some talk. beginPlayer gives the common start, on which both
 * passFirstChapter and the Maker build. The Maker reads from the tables which heroes, angels and
 * qualities there are, then makes everything in one fixed order. All its choices come from one
 * generator with a fixed seed, so a draw added, dropped or moved changes everything that is drawn
 * after it.
 */
#include "server/world.h"

#include <algorithm>
#include <set>
#include <span>

#include "base/text.h"
#include "proto/angeltrial.pb.h"
#include "proto/arena_state.pb.h"
#include "proto/training_state.pb.h"
#include "server/artifacts.h"
#include "server/game_server.h"
#include "server/guilds.h"
#include "server/ladder.h"
#include "server/neighbours.h"
#include "server/open_level.h"
#include "server/rules/rewards.h"
#include "server/talk.h"
#include "server/teams.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

constexpr char kMadeUp[] = "npc";  // their usernames begin so
constexpr int kGuideOver = 999999;

// Works on the bare name, so it can be asked before there is a player; isMadeUp asks the same of
// an existing one.
bool isKeptName(std::string_view username) { return username.starts_with(kMadeUp); }
bool isMadeUp(const Player& player) { return isKeptName(player.info().username()); }

World& world(GameServer& server) { return server.players().world().state<World>(); }

// Expects a newly created player: it adds heroes and items without looking for what is already
// there. Nickname and username start out the same, and Maker::fill replaces the nickname
// afterwards.
void beginPlayer(Player& player, const std::string& name) {
  auto& info = player.info();
  info.set_id(player.id());
  info.set_username(name);
  info.set_nickname(name);
  info.set_server_name("晨灯");
  info.set_level(1);
  info.set_energy(Player::energyCap(1));
  info.set_max_energy(Player::energyCap(1));
  info.set_avatar(100000);
  info.set_avatar_type(AVATAR_HERO);
  info.set_gold(5000);
  info.set_diamond(100);
  player.addHero(100000);
  player.addHero(104000);
  // Stones to summon three more heroes and the first angel.
  for (int stones : {210000, 207000, 300000}) player.give(ITEM_TYPE, 10, stones);
  player.give(ITEM_TYPE, 30, 500000);
  player.give(ITEM_TYPE, 3, 1001);
  append(player.record().mutable_first_recharge_reward(),
         {makeDrop(HERO_TYPE, 1, 301000), makeDrop(ITEM_TYPE, 5, 1002), makeDrop(COST_COIN_TYPE, 50000)});
  player.passTime();
  player.comes();
}

// Builds on beginPlayer: the heroes from there are raised to level 6, and the two from the tavern
// join at that level. It must run only once for a player, since heroes, an angel and drops are
// added each time.
void passFirstChapter(GameServer& server, Player& player) {
  constexpr int kLevel = 6;
  auto& info = player.info();
  info.set_level(kLevel);
  info.set_energy(Player::energyCap(kLevel));
  info.set_max_energy(Player::energyCap(kLevel));
  info.set_gold(20000);
  info.set_guide_id(kGuideOver);
  for (auto& hero : *player.record().mutable_heroes()) hero.set_level(kLevel);
  for (int fromTheTavern : {105000, 200000}) player.addHero(fromTheTavern, kLevel);
  // Ten of the 30 stones from beginPlayer pay for the angel that is added next, so 20 stay in the
  // bag.
  player.payItem(500000, 10);
  player.addAngel(500000, 1, kLevel);
  for (auto& stage : server.table("stage_info")) {
    if (stage.integer("chapter") == 1) {
      int entry = int(stage.integer("entry"));
      player.makeStage(entry).set_star(3);
      // Overwritten for each stage of the chapter, so the last one in the table's order remains.
      player.info().set_last_level(entry);
      player.give(wholeDrop(server.tables(), stage.integer("visible_drops")));
    }
  }
  player.refreshHeroes();
}

namespace {

// The items, heroes and angels that the world was first made of, by their ids. Only `max` has what came to the game
// later: so it changes nobody whom scripts and tests know.
constexpr struct {
  int first, last;
} kFirst[] = {{1001, 1003},     {1300, 1300},     {1400, 1402},    {30000, 30003},   {40001, 40005},
              {50001, 50009},   {60001, 60005},   {70001, 70006},  {100000, 112000}, {200000, 212000},
              {300000, 314000}, {500000, 703000}, {810000, 904000}};

// Both ends of a range belong to it: 112000 is from the first world, 112001 came later. Heroes,
// angels and items share this one list of ids.
bool cameLater(int entry) {
  return std::none_of(std::begin(kFirst), std::end(kFirst),
                      [entry](auto& ids) { return entry >= ids.first && entry <= ids.last; });
}

// Makes the whole world in one call of make and is then thrown away. The constructor only reads
// tables; the drawing begins in make.
class Maker {
 public:
  explicit Maker(GameServer& server) : server_(server) {
    // Later heroes are left out already here, since a longer list would change every shuffle and
    // with it every player.
    for (auto& row : server.table("hero_info"))
      if (int entry = int(row.integer("entry")); !cameLater(entry)) heroes_.push_back(entry);
    for (auto& row : server.table("angel_info")) {
      // The table has a row for each star of an angel; taking the rows of star 1 puts each angel
      // in the list once. Those that no item activates are left out.
      if (int entry = int(row.integer("angel_entry"));
          row.integer("star") == 1 && row.integer("activation_item_num") > 0 && !cameLater(entry))
        angels_.push_back(entry);
    }
    // What a hero can wear tells how far heroes of a level have come.
    RowList rows;
    // The first hero stands for all of them, so at least one must be in the list. A step pairs the
    // level that a quality's first item requires with that quality.
    server.tables().getRecords("hero_quality", "hero", toText(heroes_.front()), rows);
    for (auto& row : rows) {
      steps_.push_back({int(server.row("item_info", "entry", row.integer("item0")).integer("required_level")),
                        int(row.integer("quality"))});
    }
  }

  // The order matters: guilds come before the players who join them, everybody exists before the
  // arena is ordered and before the chat picks its speakers, and completeTeams draws last so that
  // it changes nothing before it.
  void make() {
    makeGuilds();
    auto ready = [&](const char* name, const char* nickname, int level, size_t heroes, size_t angels,
                     int guild) -> Player& {
      Player& player = server_.players().create(name);
      fill(player, name, nickname, level, heroes, angels);
      join(player, guild);
      return player;
    };
    // Angels are given from the front of the list, so he lacks the last two. The guild is an
    // index: 0 is the guild with id 1.
    Player& mid = ready("mid", "晨风旅人", 45, 26, angels_.size() - 2, 0);
    equip(mid, 45, 400);
    mid.payItem(angels_.back(), mid.amount(ITEM_TYPE, angels_.back()));  // of two angels to come, one can be summoned
    Player& max = ready("max", "灯塔守望者", server_.units().topLevel(), heroes_.size(), angels_.size(), 1);
    equip(max, server_.units().topLevel(), 9000);
    welcomeLater(max);
    for (Player* player : {&mid, &max}) train(*player);
    mid.state<AngelTrialState>().set_crash_level(2);
    max.state<AngelTrialState>().set_crash_level(30);
    for (int i = 0; i < 300; ++i) makeOther(i);
    furnishGuilds(server_);
    // The arena's order is older than artifacts and the guilds' research. Scripts and tests know whom `mid` meets
    // there.
    constexpr int kPlaceOfMid = 141;
    Ladder arena(server_, *server_.players().world().state<ArenaOrder>().mutable_players(),
                 [](Player& player) { return teamPower(player, defence(player)); });
    // Places count from 1 and the order from 0, so place 141 is at index 140. Mid is matched
    // against whoever stands there.
    arena.climb(mid.id(), arena.order()[kPlaceOfMid - 1]);
    giveArtifacts(server_, mid, 3, 6, 1, 4);
    giveArtifacts(server_, max, 5, 8, 6, 40);
    for (Player* player : {&mid, &max}) player->refreshHeroes();
    chat();
    completeTeams();
  }

 private:
  // Both ends can come up: some(0, 12) has 13 outcomes. `most` must not be below `least`, or the
  // remainder could be taken by zero.
  int some(int least, int most) { return least + int(random_() % unsigned(most - least + 1)); }
  template <class List>
  const auto& oneOf(const List& list) {
    // The list must not be empty, since its size is the divisor.
    return list[random_() % std::size(list)];
  }

  // Takes the last step whose level is reached, so the steps have to come from the table in rising
  // order. Below the first step it stays at 10.
  int qualityAt(int level) const {
    int quality = 10;
    for (auto& [from, step] : steps_)
      if (from <= level) quality = step;
    return quality;
  }

  // Makes a player who looks as if he had played up to this level: heroes and angels first, then
  // the stages and the tower floor that fit. Asking for more heroes or angels than there are gives
  // all of them.
  void fill(Player& player, const std::string& username, const std::string& nickname, int level, size_t heroes,
            size_t angels) {
    beginPlayer(player, username);
    auto& info = player.info();
    info.set_nickname(nickname);
    info.set_level(level);
    info.set_energy(Player::energyCap(level));
    info.set_max_energy(Player::energyCap(level));
    info.set_guide_id(kGuideOver);
    // The two heroes from beginPlayer go, so that all he has comes from the shuffled list and none
    // is there twice.
    player.record().clear_heroes();
    player.record().clear_angels();
    std::vector<int> order = heroes_;
    std::shuffle(order.begin(), order.end(), random_);
    for (size_t i = 0; i < heroes && i < order.size(); ++i) {
      // The first six have the player's own level, enough for a team; the others lag up to 12
      // levels behind, but not below 1. At level 45 they are between 33 and 45.
      int own = i < 6 ? level : std::max(1, level - some(0, 12));
      addHero(player, order[i], own);
    }
    for (size_t i = 0; i < angels && i < angels_.size(); ++i) {
      int own = std::max(1, level - some(0, 5));
      // The star follows a level up to 15 lower: at 45 the share is 30 to 45 divided by 18, so 1
      // or 2, which gives star 2 or 3.
      auto& angel = player.addAngel(angels_[i], std::clamp(1 + (level - some(0, 15)) / 18, 1, 5), own);
      learn(*angel.mutable_spells(), own);
      learn(*angel.mutable_auras(), own);
      // Comes after the skills are changed, since the unit is worked out from them.
      server_.units().update(angel);
    }
    passCampaign(player, level);
    climbTower(player, level);
  }

  // To the floor whose guards are about as strong.
  void climbTower(Player& player, int level) {
    const int first = openLevel(server_, TowerFeature);
    if (level < first) return;
    // Read from the tables for the first player who is high enough, then kept for all others.
    if (tower_.empty()) {
      for (auto& stage : server_.table("stage_info")) {
        if (server_.row("chapter_info", "entry", stage.integer("chapter")).integer("type") == kTowerChapters)
          tower_.push_back(int(stage.integer("entry")));
      }
    }
    // Two floors for each level since the tower opened, with the id spreading equals over four
    // floors. Ten levels after the opening, an id with remainder 2 gives 20 - 3 + 2 = 19, the
    // twentieth floor. Negative results become the first floor, and the tower's end is the limit.
    size_t floor = size_t(std::max(0, (level - first) * 2 - 3 + int(player.id() % 4)));
    if (!tower_.empty()) player.info().set_last_god_level(tower_[std::min(floor, tower_.size() - 1)]);
  }

  // Skills follow the level at some distance, since they cost gold.
  static void learn(google::protobuf::RepeatedField<int32_t>& spells, int level) {
    for (int32_t& spell : spells)
      if (spell) spell += std::max(1, level * 7 / 10) - 1;
  }

  void addHero(Player& player, int entry, int level) {
    // A star for every 18 levels: 45 gives 2 + 1 = 3, and from 72 on it is 5.
    ServerHero& hero = player.addHero(entry, level, std::clamp(level / 18 + 1, 1, 5), qualityAt(level));
    Row wears = server_.row("hero_quality", "hero", entry, "quality", hero.quality());
    // Two of three draws are not 0, so about four of the six places are filled.
    for (int i = 0; i < 6; ++i)
      if (some(0, 2)) hero.set_items(i, int(wears.integer("item" + toText(i))));
    learn(*hero.mutable_spells(), level);
    server_.units().update(hero);
  }

  // All stages that the level opens are won.
  void passCampaign(Player& player, int level) {
    for (auto& stage : server_.table("stage_info")) {
      int64_t chapter = stage.integer("chapter");
      // A stage must open below the player's level, not at it: at 45 those up to 44 are won. Level
      // 1 counts as 2, so that even a beginner has the stages that open at 1.
      if (chapter <= 0 || chapter > 200 || stage.integer("unlock_level") >= std::max(2, level)) continue;
      int entry = int(stage.integer("entry"));
      // Stages that opened ten or more levels ago have all three stars and take no draw; the newer
      // ones get theirs by chance.
      player.makeStage(entry).set_star(level >= stage.integer("unlock_level") + 10 ? 3 : some(1, 3));
      // Chapters from 101 to 200 are the elite ones and keep their own progress. In both kinds the
      // last stage in the table's order remains.
      if (chapter > 100) player.info().set_last_elite(entry);
      else player.info().set_last_level(entry);
    }
  }

  // Two slots of the training ground are in use, a third one waits.
  void train(Player& player) {
    auto& state = player.state<TrainingState>();
    auto open = [&](int train, int type, int unit) {
      auto& slot = *state.add_trains();
      slot.set_train(train);
      slot.set_quality(1 + train % 3);
      slot.set_refer_type(type);
      slot.set_refer_id(unit);
    };
    // Of several with the same lowest level the first is taken. The list must not be empty, as the
    // result is used at once.
    auto weakest = [](auto& units) {
      return std::min_element(units.begin(), units.end(), [](auto& a, auto& b) { return a.level() < b.level(); });
    };
    open(1, 1, weakest(player.record().heroes())->entry());
    open(2, 2, weakest(player.record().angels())->angel_entry());
    // Unit 0 leaves the slot open but unused.
    open(3, 1, 0);
  }

  // Ready players find something of everything in their bags.
  void equip(Player& player, int level, int amount) {
    // For a player who is already filled. Above level 60 he counts as rich, which decides the
    // currencies, the ranks and whether old equipment is given too.
    auto& info = player.info();
    bool rich = level > 60;
    for (int currency : {COST_ARENA_COIN_TYPE, COST_ANGEL_TRY_COIN_TYPE, COST_KUA_ARENA_TYPE, COST_TOP_ARENA_TYPE,
                         COST_SOCIATYSHOP_TYPE, COST_ATRIFACT_TYPE})
      player.give(currency, rich ? 500000 : 20000);
    info.set_gold(rich ? 200000000 : 3000000);
    info.set_diamond(rich ? 500000 : 20000);
    info.set_vip(rich ? 12 : 5);
    info.set_vip_xp(rich ? 100000 : 2500);
    info.set_paid_user(1);
    if (rich) player.record().clear_first_recharge_reward();
    info.set_nobility_level(rich ? 30 : 8);
    if (rich) player.record().mutable_gold_trails()->set_damage(900000);
    for (auto& item : server_.table("item_info")) {
      if (item.integer("class") == ItemClass::Artifact) continue;  // giveArtifacts gives them
      // Skipped before the draws below, so an item that is added later doesn't shift what others
      // get.
      if (cameLater(int(item.integer("entry")))) continue;
      // What expires comes three at a time, whatever its kind or level.
      if (item.integer("expire_time")) {
        player.give(ITEM_TYPE, 3, int(item.integer("entry")));
        continue;
      }
      // Equipment for much later is left out.
      if (item.integer("tag") == ItemTag::Equipment && item.integer("required_level") > level + 5) continue;
      // Together with the line above this leaves a player of level 45 the equipment from 30 to 50.
      if (!rich && item.integer("tag") == ItemTag::Equipment && item.integer("required_level") < level - 15) continue;
      // No more than fits in one stack. For mid other items are drawn between 100 and 400, so a
      // stack of 99 is always full.
      int64_t most = std::max<int64_t>(1, item.integer("stackable"));
      player.give(
          ITEM_TYPE,
          std::min<int64_t>(most, item.integer("tag") == ItemTag::Equipment ? some(1, 6) : some(amount / 4, amount)),
          int(item.integer("entry")));
    }
    for (auto& hero : *player.record().mutable_heroes()) enchant(hero);
    player.refreshHeroes();
  }

  // Draws nothing at random and goes past Maker::addHero, so whatever the tables gain later
  // changes nobody who is made after max. He gets a full stack of each later item, and each later
  // hero at his own level with five stars.
  void welcomeLater(Player& player) {
    int level = player.info().level();
    for (auto& hero : server_.table("hero_info"))
      if (int entry = int(hero.integer("entry")); cameLater(entry)) player.addHero(entry, level, 5, qualityAt(level));
    for (auto& item : server_.table("item_info")) {
      if (int entry = int(item.integer("entry")); cameLater(entry))
        player.give(ITEM_TYPE, item.integer("stackable"), entry);
    }
  }

  // Appends runes, so a hero must have none yet. It ends at the first slot that his level doesn't
  // open, which relies on the slots opening in rising order.
  void enchant(ServerHero& hero) {
    Row kinds = server_.row("hero_rune_info", "hero", hero.entry());
    for (int slot = 0; slot < 5; ++slot) {
      if (hero.level() <
          server_.row("rune_info", "entry", kinds.integer("rune" + toText(slot))).integer("unlock_level"))
        return;
      auto& rune = *hero.add_runes();
      rune.set_idx(slot);
      rune.set_level(some(0, 5));
      rune.set_rune_val(some(0, 30));
    }
  }

  void makeGuilds() {
    constexpr const char* names[] = {"晨灯骑士团", "灯塔议会", "银溪商会", "黑帆兄弟", "守墓人",   "炽砂之誓",
                                     "霜牙猎团",   "潮歌诗社", "铁颚军团", "龙脊山民", "永夜星火", "牧羊人联盟"};
    int64_t id = 1;
    for (auto* name : names) {
      auto& guild = *world(server_).add_guilds();
      // Ids count from 1 in the order of the names, so a guild's index is its id less one. This
      // needs a world without guilds.
      guild.set_id(id++);
      guild.set_name(name);
      guild.set_level(some(2, 10));
      guild.set_notice("欢迎来到" + std::string(name) + "，每天记得捐献！");
    }
  }

  // Takes the index, not the id, and writes only to the player's own info.
  void join(Player& player, int guild) {
    auto& joined = world(server_).guilds(guild);
    player.info().set_guild_id(joined.id());
    player.info().set_guild_name(joined.name());
  }

  std::string newName() {
    constexpr const char* first[] = {"风", "云", "夜", "晨", "星", "月", "雪", "火", "林", "海",
                                     "青", "白", "墨", "银", "秋", "霜", "北", "南", "小", "阿"};
    constexpr const char* second[] = {"语", "影", "歌", "行", "落", "眠", "舟", "灯", "羽", "岚",
                                      "渡", "川", "笙", "野", "尘", "桥", "鹿", "雀", "狐", "松"};
    constexpr const char* title[] = {"",     "",     "",     "者",   "客",   "生",   "君",     "大人",
                                     "老师", "同学", "骑士", "船长", "公主", "法师", "不睡觉", "爱吃鱼"};
    // Draws again until the name is new. There are 20 * 20 * 14 = 5600 different ones for 300
    // players, so this rarely takes long.
    for (;;) {
      const char *last = oneOf(title), *middle = oneOf(second);
      std::string name = std::string(oneOf(first)) + middle + last;
      if (names_.insert(name).second) return name;
    }
  }

  void makeOther(int number) {
    std::string name = newName(), username = kMadeUp + toText(number);
    Player& player = server_.players().create(username);
    // Later numbers are stronger: number 0 gets a level from 5 to 11, number 299 one from 79 to 85
    // unless the top level is lower.
    int level = std::clamp(8 + number / 4 + some(-3, 3), 5, server_.units().topLevel());
    size_t angels = size_t(some(1, 3));  // drawn one after the other: compilers differ in what they work out first
    size_t heroes = size_t(some(6, 9));
    fill(player, username, name, level, heroes, angels);
    auto& info = player.info();
    // Five of the 15 outcomes are 0 or less, so a third of them have no VIP level.
    info.set_vip(std::max(0, some(-4, 10)));
    info.set_nobility_level(level / 4);
    // The first hero from fill, who has the player's full level.
    info.set_avatar(player.record().heroes(0).entry());
    info.set_avatar_type(AVATAR_HERO);
    // Below level 15 no draw is made at all; above, nine in ten join a guild.
    if (level >= 15 && some(0, 9)) join(player, some(0, world(server_).guilds_size() - 1));
    // Only now, since the choice is made from the heroes and angels that fill gave him.
    player.state<Team>() = bestTeam(player);
    auto& trial = player.state<AngelTrialState>();  // how far he came today
    trial.set_opened(true);
    trial.set_level(1 + some(0, std::min(60, level)));
    // At level 11 the base is 10 * 20 = 200 points, and the draw makes 120 to 400 of it. Who is
    // still at level 1 has none.
    trial.set_points((trial.level() - 1) * (trial.level() + 9) * some(60, 200) / 100);
  }

  // Some have heroes and angels enough for the top arena's three teams.
  void completeTeams() {
    constexpr size_t kHeroes = 15, kAngels = 3;
    constexpr int kLevel = 30, kEach = 3;
    for (int64_t id : server_.players().all()) {
      Player& player = *server_.players().find(id);
      int level = player.info().level();
      // Every third id takes part, from level 30 on.
      if (id % kEach || level < kLevel) continue;
      for (size_t i = 0; i < heroes_.size() && size_t(player.record().heroes_size()) < kHeroes; ++i) {
        // The search starts at a hero that depends on the id, so players don't all get the same
        // additions. Heroes he has are passed over, and it ends at 15 or after one round.
        if (int entry = heroes_[(size_t(id) + i) % heroes_.size()]; !player.hero(entry))
          addHero(player, entry, level - int(i % 6));
      }
      for (size_t i = 0; i < angels_.size() && size_t(player.record().angels_size()) < kAngels; ++i)
        if (!player.angel(angels_[i])) player.addAngel(angels_[i], std::clamp(level / 18, 1, 5), level);
    }
  }

  // What was said lately: in the world, and in the guilds of the ready players.
  void chat() {
    constexpr size_t kToTheWorld = 13, kToAGuild = 5;  // another number would change all that is drawn after them
    std::vector<Player*> everybody;
    // Only made-up players speak; nobody puts words into the mouths of mid and max.
    for (int64_t id : server_.players().all())
      if (Player* player = server_.players().find(id); isMadeUp(*player)) everybody.push_back(player);
    for (auto* words : std::span(kWorldTalk).first<kToTheWorld>()) say(server_, *oneOf(everybody), 0, words);
    say(server_, *oneOf(everybody), 0, kGoodMorning);
    // The guilds of mid and max, by id this time: index 0 and 1 in make.
    for (int64_t id : {1, 2}) {
      std::vector<Player*> members;
      std::copy_if(everybody.begin(), everybody.end(), std::back_inserter(members),
                   [id](Player* player) { return player->info().guild_id() == id; });
      // A guild can have ended up without made-up members, and oneOf can't choose from an empty
      // list.
      if (members.empty()) continue;
      for (auto* words : std::span(kGuildTalk).first<kToAGuild>()) say(server_, *oneOf(members), id, words);
    }
  }

  GameServer& server_;
  // The seed is fixed, so the same build makes the same world from the same tables.
  std::mt19937 random_{1};
  std::vector<int> heroes_, angels_;
  std::vector<int> tower_;                  // its floors
  std::vector<std::pair<int, int>> steps_;  // level, quality
  // All names given so far, which keeps newName from giving one twice.
  std::set<std::string> names_;
};

}  // namespace

// Meant for a world that is still empty: it appends guilds with ids from 1 and creates players
// under fixed usernames. The tables must be loaded, since the Maker reads them when it is
// constructed.
void makeWorld(GameServer& server) {
  server.players().together([&] { Maker(server).make(); });
}

}  // namespace zaro::server
