// How often the player may still try a trial today and how long he has to wait for it, told in one line.
#pragma once
#include <functional>

#include "model/told.h"
#include "proto/battle.pb.h"
#include "proto/trials.pb.h"
#include "widgets/mm_label.h"

namespace zaro {

inline constexpr Event<> HERO_TRIALS_TOLD{"HERO_TRIALS_TOLD"};

struct HeroTrials : Told<proto::HeroTrialsReq, proto::HeroTrialsRes> {
  HeroTrials() : Told(HERO_TRIALS_TOLD) { changedBy<proto::HeroTrialsOutRes>(); }
};
extern HeroTrials* g_heroTrials;  // from login to logout

// A reward for damage was taken, by its index.
inline constexpr Event<int> goldTryAwardGetted{"goldTryAwardGetted"};

// Keeps in the player's record what the server tells of the gold trial, whoever waits for it.
class GoldTrial : public EventTarget {
 public:
  GoldTrial();

 private:
  void onFought(const proto::GoldTrailsOutRes& reply);
  void onPrize(const proto::GoldTrailsPrizeRes& reply);
};
extern GoldTrial* g_goldTrial;

int trialDay();  // 0 is Sunday; it begins at 05:00

struct Tries {
  int left = 0, total = 0;
  int64_t readyAt = 0;  // the server's time
};
Tries goldTries();
Tries heroTries(int vocation);

// The texts of a TriesLine: keys of the language table.
struct TriesTexts {
  const char *left, *usedUp, *waiting;
  const char *refusedUsedUp, *refusedWaiting;
};
inline constexpr TriesTexts kGoldTriesTexts{"d00103", "x02006", "c00226", "c00095", "c00096"};
inline constexpr TriesTexts kHeroTriesTexts{"z00215", "x03002", "x03035", "x03002", "x03039"};

// Where the time stands that the player still has to wait.
enum class WaitPlace { InItsPlace, Below, Before };

// Its position is its middle.
class TriesLine : public MMNode {
 public:
  // `changed` hears whether the player may try now: at once, and whenever a wait begins or ends.
  void ctor(const TriesTexts& texts, std::function<Tries()> read, std::function<void(bool mayTry)> changed = {},
            WaitPlace place = WaitPlace::InItsPlace);
  void refresh();
  bool mayTry() const;  // when not, the player is told why

 private:
  void onPlayerChange(const FieldChanges& changes);
  TriesTexts texts_;
  std::function<Tries()> read_;
  std::function<void(bool)> changed_;
  WaitPlace place_ = WaitPlace::InItsPlace;
  Ref<MMLabel> line_, wait_;
};

}  // namespace zaro
