// The client's model of the logged-in player. Filled by the login, brought up to date by the server's change records,
// read by every screen. Records are updated in place, so that a silent re-login changes what screens hold.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "model/client_hero.h"
#include "model/client_player.h"
#include "model/records.h"

namespace zaro {

struct HeroChange {
  int entry;
  FieldChanges fields;
};
struct ItemChange {
  std::vector<int> entries;
  std::vector<int64_t> amounts;
};
struct TaskChange {
  int entry;
  bool addNew, newTask;
};

inline constexpr Event<HeroChange> INFO_CHANGE_NTF_HERO{"INFO_CHANGE_NTF_HERO"};
inline constexpr Event<HeroChange> INFO_CHANGE_BASE_HERO{"INFO_CHANGE_BASE_HERO"};
inline constexpr Event<HeroChange> INFO_CHANGE_NTF_ANGEL{"INFO_CHANGE_NTF_ANGEL"};
inline constexpr Event<ItemChange> INFO_CHANGE_NTF_ITEM{"INFO_CHANGE_NTF_ITEM"};
inline constexpr Event<TaskChange> INFO_TASK_CHANGE{"INFO_TASK_CHANGE"};
inline constexpr Event<> TASK_REFRESH_NOTIFY{"TASK_REFRESH_NOTIFY"};
inline constexpr Event<> INFO_CHANGE_NEWEMAIL{"INFO_CHANGE_NEWEMAIL"};
inline constexpr Event<Ref<ClientHero>> GET_NEW_HERO_EVENT{"get_new_hero_evnt"};
// Passed on as they come; the screens that care read them.
inline constexpr Event<proto::ChangeNotification> MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT{"MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT"};
inline constexpr Event<proto::ChangeNotification> SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT{"SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT"};
inline constexpr Event<proto::ChangeNotification> DOUBLE_ACTIVITY_CHANGE_EVENT{"double_activity_change_event"};
inline constexpr Event<proto::ChangeNotification> GUILD_WAR_EVENT_NTF{"GUILD_WAR_EVENT_NTF"};
inline constexpr Event<proto::ChangeNotification> GUILD_SPARDA_EVENT_NTF{"GUILD_SPARDA_EVENT_NTF"};

class RoleData {
 public:
  ClientPlayer player;
  std::vector<Ref<ClientHero>> heroes;
  ClientDailyStats stats;
  std::vector<ClientStock> inventory;
  std::vector<ClientLevel> levels;
  std::vector<ClientEvent> events;
  std::vector<proto::ChapterAward> chapters;
  int mail_new = 0;
  int festivalId = 1;  // 1 Christmas, 3 Chinese New Year; set at the start
  int last_elite_prize = 0;

  void updateData(const proto::PlayerRes& record, bool isReconnect = false);
  void receiveChange(const proto::ChangeNotification& record);
  void getHero(const proto::ServerHero& record);  // a hero newly gained
  void clear();

  template <class List>
  void setFunctionBlackList(const List& closed) {
    blackFunList_.clear();
    for (auto& function : closed)
      if (function.disabled() == 1) blackFunList_.insert(function.entry());
  }
  bool isFunctionBlack(int function) const { return blackFunList_.contains(function); }
  int getFestivalId() const { return festivalId; }

  ClientHero* getHeroByEntry(int entry) const;
  std::vector<Ref<ClientHero>> sortHeroes() const;  // the strongest first
  ClientLevel* getLevelInfoByEntry(int entry);

  const ClientStock* getItemDataById(int entry) const;
  int64_t getItemNum(int entry) const;
  void updateItemNum(int entry, int64_t amount);

 private:
  std::set<int> blackFunList_;
};

extern RoleData* g_roleData;

}  // namespace zaro
