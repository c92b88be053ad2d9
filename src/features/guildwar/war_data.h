// What the player knows of a guild war while its map is open: guilds, places, events, and what he may still do there.
// The map's scene holds it; every other screen of the war finds it in g_war.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/geometry.h"
#include "model/line_up.h"
#include "proto/guildwar.pb.h"
#include "proto/unit_kind.h"
#include "qx/event_manager.h"
#include "tables/row.h"

namespace zaro {

enum class War { First, Second };

// Where both wars do the same with other names.
struct WarKind {
  int service;
  const char *islands, *events, *bosses, *bossPrizes, *bossTicks;
  const char *bossEntry, *bossInfo, *bossAward, *bossLine;  // screens
  int mineFight, bossFight;
};
const WarKind& kindOf(War war);

inline bool isSame(const proto::Guid& a, const proto::Guid& b) { return a.h32() == b.h32() && a.l32() == b.l32(); }
proto::Guid guid(int64_t district, int64_t id);  // a player's or a guild's
proto::Guid ownGuild();
bool isOwnPlayer(const proto::Guid& player);

struct WarGuildInfo {
  proto::Guid member;
  std::string name;
  int mines = 0;
  int index = 0;   // from 1: chooses its flag and its colour
  int island = 0;  // its camp, in the second war
};
Color getColorByCampsiteIndex(int index);
std::string flagPicture(int index);
std::string minePicture(const Row& island);     // what is gathered there
Row bossOf(War war, int rank);                  // whom the guild of that rank meets
std::pair<int64_t, int64_t> bossTime(War war);  // from when to when he can be fought

class WarData {
 public:
  virtual ~WarData();
  const War war;

  std::vector<WarGuildInfo> guildList;
  int hireTime = 0, hireTotalTime = 0;  // mercenaries hired of how many

  const WarGuildInfo* getGuildInfoByMember(const proto::Guid& guild) const;
  const std::map<int, Row>& islandModelList() const { return islandModelList_; }
  Row getIslandModelByEntry(int entry) const;

  struct EventChange {
    std::vector<proto::WarEvent> added;
    std::vector<int> removed;
  };
  // The events that the server tells of now. Says which of them are new, and which old ones have gone.
  EventChange saveEventList(const google::protobuf::RepeatedPtrField<proto::WarEvent>& events);
  void removeEventEle(int id) { eventList_.erase(id); }

 protected:
  explicit WarData(War war);

 private:
  std::map<int, Row> islandModelList_;  // by entry
  std::map<int, proto::WarEvent> eventList_;
};

extern WarData* g_war;  // null while no map of a war is open

// --- the first war

class ConsortiaBattleData : public WarData {
 public:
  explicit ConsortiaBattleData(const proto::WarMapRes& map);
  void update(const proto::WarMapRes& map);  // told anew

  int totalMines = 0;
  double match_prize_fix = 1;  // by which this war's ranking rewards are larger
  int mynum = 0, maxnum = 0;   // mines that the player holds, and the most he may
  int protection_times = 0, max_protection_times = 0;
  std::vector<proto::WarBuff> buffList;

  struct Island {
    int type = 0;
    proto::Guid member;  // of a camp
    int mines = 0;
    std::vector<proto::WarOccupancy> guild_occupancys;
  };
  std::map<int, Island> islandList;  // by entry

  void saveGuildInfo(const proto::Guid& guild, int mines);
  double ownShare() const;  // of all mines
  bool isFull() const { return maxnum > 0 && mynum >= maxnum; }
};

// How rested a fighter is: fights tire it, and time restores it.
class WarUnitActivity : public LineActivity {
 public:
  explicit WarUnitActivity(const proto::WarActivity& record);
  WarUnitActivity(UnitKind kind, int refId);  // one that the server doesn't mention is rested
  Recovery getActivityCD() override;
  bool recovers() { return getActivityCD().left > 0; }
  int64_t untilRested() const;  // seconds

  const UnitKind kind;
  const int refId;

 private:
  WarUnitActivity(UnitKind kind, int refId, int activity);
  int64_t restedAt_ = 0;
  bool hasFallen_ = false;  // then it can't fight before that
};

// --- the second war

class GuildBattleData : public WarData {
 public:
  explicit GuildBattleData(const proto::WarMapRes2& map);
  void update(const proto::WarMapRes2& map);

  std::vector<int> defenceUnits;  // three teams: angel, then six heroes, each
  int rob_times = 0, rob_amount = 0;
  int buy_rob_cost = 0, buy_rob_times = 0, total_buy = 0;

  // The islands that belong to a camp, and to a guild's camp: the richest first, the coral reefs last.
  std::vector<Row> getResIslandModelsByGuildIsland(int camp) const;
  std::vector<Row> getGuildResIslandModelList(const proto::Guid& guild) const;
};

// What is known of a war while its own map is open; else null.
ConsortiaBattleData* firstWar();
GuildBattleData* secondWar();

// Everything that counts in the open war may have changed: g_war has it, screens look again.
inline constexpr Event<> WAR_TOLD{"WAR_TOLD"};

// The order in which islands of different levels are listed: 3, 1, 2.
inline int islandRank(int64_t level) { return level == 2 ? -1 : int(level); }

}  // namespace zaro
