/*
 * Keeps what the server told of the open war and answers questions about it with the help of the
 * tables and the player's own role. Creating a WarData loads the islands of its war and makes it
 * the one in g_war; destroying it takes it out again. The class of each war copies counts and
 * guilds out of a map reply in update, which runs at creation and again with later replies. kindOf
 * holds the names and numbers in which the wars differ, so that shared code needs only the War
 * value.
 */
#include "features/guildwar/war_data.h"

#include <algorithm>
#include <tuple>

#include "model/role_data.h"
#include "services/colors.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/server_time.h"
#include "shell/open/guildwar_open.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"

namespace zaro {

WarData* g_war = nullptr;

const WarKind& kindOf(War war) {
  // The order must be that of the enum War, whose value is the index: First is 0, Second is 1.
  static const WarKind kinds[] = {
      {148, "guildwar_island_info", "guildwar_random_event_info", "boss_coming_info", "boss_coming_prize_info",
       "BOSS_COMING_FIGHT_TICK", UI_SOCIATY_BATTLE_BOSS_ENTRY, UI_SOCIATY_BATTLE_BOSS_INFO,
       UI_SOCIATY_BATTLE_BOSS_AWARD, UI_SOCIATY_BATTLE_BOSS_LINE, FightType::GUILD_BATTLE_RES,
       FightType::GUILD_BATTLE_BOSS},
      {150, "sparda_island_info", "sparda_random_event_info", "sparda_boss_coming_info",
       "sparda_boss_coming_prize_info", "SPARDA_BOSS_COMING_FIGHT_TICK", UI_SOCIATY_BATTLE_BOSS_ENTRY_2,
       UI_SOCIATY_BATTLE_BOSS_INFO_2, UI_SOCIATY_BATTLE_BOSS_AWARD_2, UI_SOCIATY_BATTLE_BOSS_LINE_2,
       FightType::GUILD_SPARDA_MINE, FightType::GUILD_SPARDA_BOSS}};
  return kinds[size_t(war)];
}

// The district goes into h32 and the id into l32. isSame compares both, so equal ids from two
// districts are not the same player or guild.
proto::Guid guid(int64_t district, int64_t id) {
  proto::Guid guid;
  guid.set_h32(district);
  guid.set_l32(id);
  return guid;
}

proto::Guid ownGuild() { return guid(g_roleData->player.district, g_roleData->player.guild_id); }

bool isOwnPlayer(const proto::Guid& player) {
  return isSame(player, guid(g_roleData->player.district, g_roleData->player.id));
}

Color getColorByCampsiteIndex(int index) {
  constexpr Color colors[] = {{206, 128, 255}, C3_SKY_BLUE_3, C3_PINK_3, C3_ORANGE_3,
                              C3_YELLOW_5,     C3_BLUE_2,     C3_RED_2,  C3_GREEN_2};
  // Indexes 1 to 8 choose a colour, 3 for example C3_PINK_3. Any other, such as 0 or 9, gets the
  // first one instead of reading outside the array.
  return colors[index >= 1 && index <= 8 ? index - 1 : 0];
}

std::string flagPicture(int index) { return g_load_ui + "sociatyBattle/flag_" + toText(index) + ".png"; }

std::string minePicture(const Row& island) {
  // The picture's number is at least 3001, so a row with 0 there still gets a picture.
  return g_load_ui + "consortiaBattle/" + toText(std::max<int64_t>(island.integer("mine_image"), 3001)) + ".png";
}

Row bossOf(War war, int rank) {
  // Both bounds count, and "high" is the smaller number: a row from 2 to 5 serves the ranks 2, 3,
  // 4 and 5. The first match wins; if there is none the empty row returned tests as false.
  for (auto& boss : g_dataManager->getWholeTable(kindOf(war).bosses))
    if (boss.integer("high_mine_ranking") <= rank && rank <= boss.integer("low_mine_ranking")) return boss;
  return {};
}

std::pair<int64_t, int64_t> bossTime(War war) {
  auto& player = g_roleData->player;
  return war == War::First ? std::pair(player.bossStartTime, player.bossEndTime)
                           : std::pair(player.bossStartTime2, player.bossEndTime2);
}

// --- both wars

WarData::WarData(War war) : war(war) {
  for (auto& row : g_dataManager->getWholeTable(kindOf(war).islands)) islandModelList_[int(row.integer("entry"))] = row;
  // The object is still a plain WarData here, so firstWar() and secondWar() find nothing until the
  // constructor of the derived class has begun.
  g_war = this;
}

WarData::~WarData() {
  // A newer map may have been created before this one goes. Then g_war is already the newer one's
  // and must stay.
  if (g_war == this) g_war = nullptr;
}

// The pointer leads into guildList, which update clears and refills, so it mustn't be kept beyond
// the next update.
const WarGuildInfo* WarData::getGuildInfoByMember(const proto::Guid& guild) const {
  for (auto& info : guildList)
    if (isSame(info.member, guild)) return &info;
  return nullptr;
}

Row WarData::getIslandModelByEntry(int entry) const {
  auto found = islandModelList_.find(entry);
  return found == islandModelList_.end() ? Row() : found->second;
}

// Compares by id only. With 1 and 2 known and 2 and 3 told, 3 is added and 1 removed; 2 takes over
// its new content without being reported.
WarData::EventChange WarData::saveEventList(const google::protobuf::RepeatedPtrField<proto::WarEvent>& events) {
  EventChange change;
  std::map<int, proto::WarEvent> now;
  for (auto& event : events) {
    if (!eventList_.contains(event.id())) change.added.push_back(event);
    now[event.id()] = event;
  }
  // Has to run before the new list replaces the old one, or nothing would be found missing.
  for (auto& [id, event] : eventList_)
    if (!now.contains(id)) change.removed.push_back(id);
  eventList_ = std::move(now);
  return change;
}

// --- the first war

ConsortiaBattleData* firstWar() { return dynamic_cast<ConsortiaBattleData*>(g_war); }
GuildBattleData* secondWar() { return dynamic_cast<GuildBattleData*>(g_war); }

ConsortiaBattleData::ConsortiaBattleData(const proto::WarMapRes& map) : WarData(War::First) {
  update(map);
  // Only the constructor fills islandList; update leaves it alone, so mines and holders entered
  // later survive a new map reply. Until they are entered an island has 0 mines.
  for (auto& island : map.islands()) islandList[island.id()] = {.type = island.type(), .member = island.member()};
}

void ConsortiaBattleData::update(const proto::WarMapRes& map) {
  totalMines = map.match_mines();
  // A reply without this field keeps the earlier factor, which is 1 at the start.
  if (map.has_match_prize_fix()) match_prize_fix = map.match_prize_fix();
  mynum = map.own_mines();
  maxnum = map.max_own_mines();
  hireTime = map.renter_times();
  hireTotalTime = map.max_renter_times();
  protection_times = map.protection_times();
  max_protection_times = map.max_protection_times();
  buffList.assign(map.buffs().begin(), map.buffs().end());
  guildList.clear();
  for (auto& guild : map.guilds()) {
    // The index follows the order of the reply: the list still lacks this guild when its size is
    // read, so the first gets 0 + 1.
    guildList.push_back(
        {.member = guild.member(), .name = guild.name(), .mines = guild.mines(), .index = int(guildList.size()) + 1});
  }
}

void ConsortiaBattleData::saveGuildInfo(const proto::Guid& guild, int mines) {
  // Changes a guild that is already listed. An unknown one isn't added, as its name would be
  // missing.
  for (auto& info : guildList)
    if (isSame(info.member, guild)) info.mines = mines;
}

double ConsortiaBattleData::ownShare() const {
  const WarGuildInfo* own = getGuildInfoByMember(ownGuild());
  // 30 of 120 mines give 0.25. A guild that isn't listed, or a war without mines, gives 0 and
  // avoids a division by zero.
  return own && totalMines > 0 ? double(own->mines) / totalMines : 0;
}

WarUnitActivity::WarUnitActivity(UnitKind kind, int refId, int points) : kind(kind), refId(refId) {
  full = int(g_dataManager->getVariableInt("GUILDWAR_ACTIVITY"));
  yellow = int(g_dataManager->getVariableInt("GUILDWAR_ACTIVITY_DISPALY_YELLOW"));
  red = int(g_dataManager->getVariableInt("GUILDWAR_ACTIVITY_DISPALY_RED"));
  // Negative points stand for fully rested; the constructor without a record passes -1. A real 0
  // stays 0.
  activity = points < 0 ? full : points;
}

WarUnitActivity::WarUnitActivity(UnitKind kind, int refId) : WarUnitActivity(kind, refId, -1) {}

WarUnitActivity::WarUnitActivity(const proto::WarActivity& record)
    : WarUnitActivity(kindOf(record.ref_type()), record.ref_id(), record.activity()) {
  restedAt_ = record.cd_date();
  hasFallen_ = record.if_cd();
}

// Never negative: once the moment has passed, the rest is 0.
int64_t WarUnitActivity::untilRested() const { return std::max<int64_t>(0, restedAt_ - g_timeManager->getTime()); }

// Only a fighter that has fallen reports time left; one that is merely tired reports 0 and so
// doesn't count as recovering. The second value is the time for all points together: 100 points at
// 60 seconds would be 6000.
LineActivity::Recovery WarUnitActivity::getActivityCD() {
  return {hasFallen_ ? untilRested() : 0, full * g_dataManager->getVariableInt("GUILDWAR_ACTIVITY_RECOVER_SEC")};
}

// --- the second war

GuildBattleData::GuildBattleData(const proto::WarMapRes2& map) : WarData(War::Second) { update(map); }

void GuildBattleData::update(const proto::WarMapRes2& map) {
  defenceUnits.assign(map.units().begin(), map.units().end());
  // Three teams of one angel and six heroes make 3 * 7 = 21. A shorter list is filled up with 0
  // and a longer one cut, so every slot can be indexed.
  defenceUnits.resize(21);
  hireTime = map.renter_times();
  hireTotalTime = map.max_renter_times();
  rob_times = map.rob_times();
  rob_amount = map.rob_amount();
  buy_rob_cost = map.buy_rob_cost();
  buy_rob_times = map.buy_rob_times();
  total_buy = map.total_buy();
  // In the same order for every player, so that all see a guild in the same colour.
  std::vector<proto::WarLand> lands(map.lands().begin(), map.lands().end());
  // The tuple compares districts first and ids only within the same district: (1, 9), (2, 1) and
  // (1, 4) become (1, 4), (1, 9), (2, 1) and get the indexes 1, 2 and 3.
  auto key = [](const proto::WarLand& land) { return std::tuple(land.guild_id().h32(), land.guild_id().l32()); };
  std::sort(lands.begin(), lands.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
  guildList.clear();
  for (auto& land : lands) {
    guildList.push_back(
        {.member = land.guild_id(), .name = land.name(), .index = int(guildList.size()) + 1, .island = land.island()});
  }
}

std::vector<Row> GuildBattleData::getResIslandModelsByGuildIsland(int camp) const {
  std::vector<Row> islands;
  for (auto& [entry, row] : islandModelList())
    if (camp > 0 && row.integer("type") == IslandKind::Mines && row.integer("belong") == camp) islands.push_back(row);
  // Level 3 ranks as 3, level 1 as 1 and level 2 as -1, which puts level 2 last. The sort is
  // stable, so islands of one level stay ordered by entry, as the map gave them.
  std::stable_sort(islands.begin(), islands.end(),
                   [](auto& a, auto& b) { return islandRank(a.integer("level")) > islandRank(b.integer("level")); });
  return islands;
}

std::vector<Row> GuildBattleData::getGuildResIslandModelList(const proto::Guid& guild) const {
  const WarGuildInfo* info = getGuildInfoByMember(guild);
  // A guild that isn't in this war has no islands, so the list is empty.
  return info ? getResIslandModelsByGuildIsland(info->island) : std::vector<Row>();
}

}  // namespace zaro
