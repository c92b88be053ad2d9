// The way to the map of a guild war: from the guild hall's wharf, and back from every fight of the war.
#pragma once
#include <optional>

#include "engine/scheduler.h"
#include "features/guildwar/war_data.h"
#include "model/fight_end.h"
#include "model/told.h"
#include "qx/mm_node.h"

namespace zaro {

// What the scene of a war opens with.
template <class Map>
struct WarMapOpen {
  Map map;                          // WarMapRes or WarMapRes2
  std::optional<FightEnd> fight{};  // the one that the player comes back from
  std::function<void()> then{};     // what follows as soon as it shows
};

inline constexpr Event<> FIRST_WAR_TOLD{"FIRST_WAR_TOLD"};
inline constexpr Event<> SECOND_WAR_TOLD{"SECOND_WAR_TOLD"};
struct FirstWar : Told<proto::WarMapReq, proto::WarMapRes> {
  FirstWar();
};
struct SecondWar : Told<proto::WarMapReq2, proto::WarMapRes2> {
  SecondWar();
};
// How the guild's boss stands, and what the player has done to him.
inline constexpr Event<> WAR_BOSS_TOLD{"WAR_BOSS_TOLD"};
struct WarBoss : Told<proto::WarBossReq, proto::WarBossRes> {
  explicit WarBoss(War war);
};

// The boss's times have changed; the player's record has them.
inline constexpr Event<> GUILD_WAR_BOSS_TIME_CHANGE{"GUILD_WAR_BOSS_TIME_CHANGE"};
inline constexpr Event<> SPARDA_WAR_BOSS_TIME_CHANGE{"SPARDA_WAR_BOSS_TIME_CHANGE"};

class WarEntry : public EventTarget {
 public:
  WarEntry();
  ~WarEntry();

  // Asks for the season and the map, then opens the scene. Until then, or when it fails, the player stays where he is.
  void enter(War war, std::optional<FightEnd> fight = {}, std::function<void()> then = {});

  FirstWar first;
  SecondWar second;
  void forget(War war);  // all that was told of it
  WarBoss& boss(War war) { return war == War::First ? firstBoss_ : secondBoss_; }

 private:
  struct Way {
    War war;
    std::optional<FightEnd> fight;
    std::function<void()> then;
  };
  template <class Map>
  void openMap(Map& map, const char* scene, Way way);
  void onState(const proto::WarStateNtf& message);
  void onReported(const std::shared_ptr<const Message>& answer);
  void onBossTime(const proto::WarBossTimeNtf& message);
  void onBossTime2(const proto::WarBossTimeNtf2& message);
  void wait();
  void clearEnterGuildWarWait();

  WarBoss firstBoss_{War::First}, secondBoss_{War::Second};
  std::optional<Way> way_;  // the player waits for the season's state
  Ref<MMNode> guildWarMaskPanel_;
  Timer guildWarMaskDelay_;
};

extern WarEntry* g_warEntry;  // from login to logout

// What a node that shows a mine of the second war does when its time is up: the server closes the mine a moment later,
// and then all who look at the war are told.
std::function<void()> askLater(Node& node);

}  // namespace zaro
