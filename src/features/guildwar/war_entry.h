// The way to the map of a guild war: from the guild hall's wharf, and back from every fight of the war.
#pragma once
#include <optional>

#include "engine/scheduler.h"
#include "features/guildwar/war_data.h"
#include "model/fight_end.h"
#include "qx/mm_node.h"

namespace zaro {

// What the scene of a war opens with.
template <class Map>
struct WarMapOpen {
  Map map;                          // WarMapRes or WarMapRes2
  std::optional<FightEnd> fight{};  // the one that the player comes back from
  std::function<void()> then{};     // what follows as soon as it shows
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

 private:
  template <class Request, class Reply>
  void openMap(const char* scene);
  void onState(const proto::WarStateNtf& message);
  void onBossTime(const proto::WarBossTimeNtf& message);
  void onBossTime2(const proto::WarBossTimeNtf2& message);
  void wait();
  void clearEnterGuildWarWait();

  War war_ = War::First;
  std::optional<FightEnd> fight_;
  std::function<void()> then_;
  Ref<MMNode> guildWarMaskPanel_;
  Timer guildWarMaskDelay_;
};

extern WarEntry* g_warEntry;  // from login to logout

}  // namespace zaro
