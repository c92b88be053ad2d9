// The client's model of the logged-in player. Filled by the login, brought up to date by the server's change records,
// read by every screen. A silent re-login updates heroes and angels in place, so that screens may hold them.
#pragma once
#include <array>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "model/angel_manager.h"
#include "model/client_hero.h"
#include "model/client_player.h"
#include "model/game_btn_data_manager.h"
#include "model/main_scene_data.h"
#include "model/records.h"
#include "proto/change.h"

namespace zaro {

namespace proto {
class ActivityButtonsNtf;
class ChangeNotifications;
class Drop;
class NewHeroNtf;
class Period;
class PlayerRes;
class RechargeNtf;
class RuneEnchantRes;
class TaskPrizeRes;
}  // namespace proto

class MissedGains;

struct HeroChange {
  int entry;
  FieldChanges fields;
  std::vector<std::string> grown;  // "力量+120": for the hero screen to float, at once or after its own show
};
struct AngelChange {
  int entry;
  FieldChanges fields;
};
struct ItemChange {
  std::vector<int> entries;
  std::vector<int64_t> amounts;
};
struct TaskChange {
  int entry;
  bool addNew = false;   // it can be handed in now
  bool newTask = false;  // it has come to the list
};

// The player's record has arrived; from now on change records are applied.
inline constexpr Event<> GAME_PLAYER_LOGIN_SUCCESS_EVENT{"GAME_PLAYER_LOGIN_SUCCESS_EVENT"};
inline constexpr Event<HeroChange> INFO_CHANGE_NTF_HERO{"INFO_CHANGE_NTF_HERO"};
inline constexpr Event<HeroChange> INFO_CHANGE_BASE_HERO{"INFO_CHANGE_BASE_HERO"};
inline constexpr Event<AngelChange> INFO_CHANGE_NTF_ANGEL{"INFO_CHANGE_NTF_ANGEL"};
inline constexpr Event<ItemChange> INFO_CHANGE_NTF_ITEM{"INFO_CHANGE_NTF_ITEM"};
inline constexpr Event<TaskChange> INFO_TASK_CHANGE{"INFO_TASK_CHANGE"};
inline constexpr Event<> TASK_REFRESH_NOTIFY{"TASK_REFRESH_NOTIFY"};
// What the player has received without a word, since the answer that would have told it was lost.
inline constexpr Event<std::vector<proto::Drop>> REWARDS_MISSED{"REWARDS_MISSED"};
inline constexpr Event<> INFO_CHANGE_NEWEMAIL{"INFO_CHANGE_NEWEMAIL"};
inline constexpr Event<Ref<ClientHero>> GET_NEW_HERO_EVENT{"get_new_hero_evnt"};
// Passed on as they come; the screens that care read them.
inline constexpr Event<proto::ChangeNotification> MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT{
    "MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT"};
inline constexpr Event<proto::ChangeNotification> SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT{
    "SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT"};
inline constexpr Event<proto::ChangeNotification> DOUBLE_ACTIVITY_CHANGE_EVENT{"double_activity_change_event"};
inline constexpr Event<proto::ChangeNotification> GUILD_WAR_EVENT_NTF{"GUILD_WAR_EVENT_NTF"};
inline constexpr Event<proto::ChangeNotification> GUILD_SPARDA_EVENT_NTF{"GUILD_SPARDA_EVENT_NTF"};

// Activity buttons that the server has switched on or off.
struct ActivityChange {
  int funId;
  bool shown;
};
inline constexpr Event<std::vector<ActivityChange>> SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT{
    "SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT"};

// Whether a time of double rewards runs now, by the server's clock.
bool inPeriod(const proto::Period& period);

class RoleData : public EventTarget {
 public:
  RoleData();
  ~RoleData();

  // As the server has told it: the login's, with every change since.
  const proto::PlayerRes& record() const { return *record_; }

  ClientPlayer player;
  std::vector<Ref<ClientHero>> heroes;
  struct OtherHero {
    Row info;   // its hero_info row
    Row NpcVo;  // its npc_info row at the start quality
  };
  std::vector<OtherHero> otherHeroes;  // the heroes that the player lacks
  AngelManager angelManager;
  ClientDailyStats stats;
  std::vector<ClientStock> inventory;  // one stack for each item
  std::vector<ClientLevel> levels;
  std::vector<ClientEvent> events;  // tasks, those that can be handed in first
  MainSceneData mainSceneData;
  GameBtnDataManager btnDataManager;
  std::vector<int> activity_function;  // activities whose buttons are shown
  int mail_new = 0;
  int festivalId = 1;  // 1 Christmas, 3 Chinese New Year; set at the start
  int last_elite_prize = 0;
  bool first_reward_got = false;

  // --- what the server tells
  void updateData(const proto::PlayerRes& record, bool isReconnect = false);
  void setMailsRead();  // the player has seen them all
  void receiveChange(const proto::ChangeNotification& record);
  void getHero(const proto::ServerHero& record);  // a hero newly gained
  void onFestivalGift(bool daily);                // it was taken

  template <class List>
  void setFunctionBlackList(const List& closed) {
    blackFunList_.clear();
    for (auto& function : closed)
      if (function.disabled() == 1) blackFunList_.insert(function.entry());
  }
  bool isFunctionBlack(int function) const { return blackFunList_.contains(function); }
  int getFestivalId() const { return festivalId; }

  // --- heroes and angels
  ClientHero* getHeroByEntry(int entry) const;
  ClientHero* getHeroByName(const std::string& name) const;
  static std::string getHeroName(int entry);
  static int getHeroType(int entry);             // his vocation: only warriors fight in front
  ClientHero* getHeroByRefer(int64_t id) const;  // by the server's number
  int getHeroNum() const { return int(heroes.size()); }
  int getHeroHighestLv() const;                     // 0 without heroes
  std::vector<Ref<ClientHero>> sortHeroes() const;  // the strongest first
  ClientAngel* getAngelByEntry(int entry) const { return angelManager.getAngelByID(entry); }
  int64_t getBanneretCurDifferExp(int level) const;  // nobility experience that a nobility level still takes
  // Soul stones to summon a hero or, when it is owned, for its next star.
  int64_t getHeroNeedSoulNumHdr(int soulItem) const;
  int64_t getNeededSouls(int soulItem) const;  // the same for angels as well; 0 at the top star and for other items

  ClientLevel* getLevelInfoByEntry(int entry);
  void setLevelCleanTime(int entry, int count);

  // --- the bag
  const ClientStock* getItemDataById(int entry) const;
  int64_t getItemNum(int entry) const;
  void updateItemNum(int entry, int64_t amount);
  // Whether one piece can be had from the bag, as it is or combined. Use one BagCopy for what is wanted together.
  bool checkCombine(int entry) const { return BagCopy(inventory).checkCombine(entry); }

  // --- tasks
  ClientEvent* getTaskData(int entry);
  void sortEventHdr();
  bool isHasTaskOK() const;

  // --- seven days of login rewards, by day from 1
  bool isSevenReached(int day) const { return player.login_award >> (day - 1) & 1; }
  bool isSevenTaken(int day) const { return player.login_award >> (day + 7) & 1; }
  bool isShowSeven() const;    // something is still to be had
  bool hasSevenAward() const;  // right now
  int getFirstGettable() const;
  int getToday() const;
  static std::vector<std::string> getSevenDropTable();

  // --- purchases and privileges
  void addRechargeRecord(int product) { records_.push_back(product); }
  int getProductBuyTimes(int product) const;
  enum class FirstReward { NeverPaid = 1, Waiting = 2, Got = 3 };
  FirstReward getFirstRewardStatus() const;
  int getMoonCardLeftDay() const;
  double getNiubilityCoinAddRate() const;  // how much more gold trials give to the noble
  bool isAllowApplySociaty() const;        // to join a guild again
  std::string getPrincessAvt() const;

  // --- rewards for damage, counted from 0: in the gold trial and against a guild's boss
  struct DamageAward {
    int64_t flags = 0, damage = 0;
    bool isGot(int index) const { return flags >> index & 1; }
  };
  DamageAward goldTryAward, guildBossAward;
  struct Gettable {
    int count = 0, first = -1;
  };
  static Gettable gettable(const DamageAward& state, const char* table);
  Gettable getCanGetGoldTryAward() const { return gettable(goldTryAward, "gold_trails_prize_info"); }

 private:
  void reset();
  void setOtherData();
  void onAnswerLost();
  void onChange(const proto::ChangeNotification& record);
  void onChanges(const proto::ChangeNotifications& message);
  void onNewHero(const proto::NewHeroNtf& message);
  void onHeroChange(const proto::ChangeNotification& record);
  void onRune(const proto::RuneEnchantRes& reply);
  void getAngel(const proto::ServerAngel& record);
  void onTaskInfoChange(const proto::ChangeNotification& record);
  void onItemInfoChange(const proto::ChangeNotification& record);
  void onActivityButtons(const proto::ActivityButtonsNtf& message);
  void onTaskPrize(const proto::TaskPrizeRes& reply);
  void onRecharge(const proto::RechargeNtf& message);

  std::set<int> blackFunList_;
  std::vector<int> records_;                  // products bought
  std::unique_ptr<proto::PlayerRes> record_;  // as the server has told it: the login's, with every change since
  std::unique_ptr<MissedGains> beforeLoss_;   // since an answer was lost
};

extern RoleData* g_roleData;

}  // namespace zaro
