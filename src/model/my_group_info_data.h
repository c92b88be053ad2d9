// The player's switches on this device, and the reminders that the device shows while the game is closed.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace zaro {

inline constexpr char SUVO_MY_INFO_GAME_MUS[] = "SUVO_MY_INFO_GAME_MUS";
inline constexpr char SUVO_MY_INFO_GAME_EFFECT[] = "SUVO_MY_INFO_GAME_EFFECT";
inline constexpr char SUVO_MY_INFO_GET_SPRINT_12[] = "SUVO_MY_INFO_GET_SPRINT_12";  // energy at noon and in the evening
inline constexpr char SUVO_MY_INFO_ACTIVITY_OPEN[] = "SUVO_MY_INFO_ACTIVITY_OPEN";
inline constexpr char SUVO_MY_INFO_SHOP_REFRESH[] = "SUVO_MY_INFO_SHOP_REFRESH";
inline constexpr char SUVO_MY_INFO_SPRITE_FULL[] = "SUVO_MY_INFO_SPRITE_FULL";

class MyGroupInfoData {
 public:
  struct Reminder {
    const char* key;
    const char* name;  // key of its text
  };
  static constexpr std::array<Reminder, 4> kReminders{{{SUVO_MY_INFO_GET_SPRINT_12, "d00153"},
                                                       {SUVO_MY_INFO_ACTIVITY_OPEN, "d00155"},
                                                       {SUVO_MY_INFO_SHOP_REFRESH, "d00156"},
                                                       {SUVO_MY_INFO_SPRITE_FULL, "d00157"}}};

  bool getGroupInfoRemindFlag(const std::string& key) const;  // on until switched off
  void setGroupInfoRemindFlag(const std::string& key, bool on);

  // Plans the device's notifications anew; the one for full energy only when the player leaves the game.
  void resetNotification(bool withEnergy = false);

  // A gathering ends in so many seconds: the device tells it then. Kept in its file "gatherNot.n", so that it can be
  // planned anew; entries that are past are dropped.
  void planIslandGather(const std::string& text, const std::string& key, int64_t seconds);
  void checkIslandGather();
  void forgetIslandGather(const std::string& key);  // it was given up

  std::vector<int> specialHeadList;  // the special heads that the player may wear
};

extern MyGroupInfoData* g_groupInfo;

}  // namespace zaro
