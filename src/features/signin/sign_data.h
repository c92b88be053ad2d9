// The month's sign-ins. Awards come in the order of signing in, whatever the date: a missed day costs none of them.
// Days and positions count from 1.
#pragma once
#include <algorithm>
#include <bit>

#include "model/told.h"
#include "proto/signin.pb.h"

namespace zaro {

inline constexpr Event<> SIGN_TOLD{"SIGN_TOLD"};

struct SignMonth : Told<proto::SignInfoReq, proto::SignInfoRes> {
  SignMonth() : Told(SIGN_TOLD) {
    changedBy<proto::SignRes>({"normal_flags", "vip_flags", "day", "total_days", "total_checkin_times"});
    changedBy<proto::SignVipRes>({"normal_flags", "vip_flags", "day", "total_days"});
    changedBy<proto::SignTotalRes>();
  }
};
extern SignMonth* g_signMonth;  // from login to logout

class SignData {
 public:
  explicit SignData(const proto::SignInfoRes& month) : month_(month) {}

  int awardCount() const { return month_.awards_size(); }
  const proto::SignAward& award(int position) const { return month_.awards(position - 1); }

  int getCheckInTimes() const { return std::popcount(uint32_t(month_.normal_flags()) & dayBits()); }
  // Who has taken today's award for VIP players has signed in, too.
  bool isTodayNormalChecked() const { return isDayMarked() || isSet(month_.vip_flags(), getTodayCheckPos()); }
  bool hasAwardsOf(const SignData& other) const {
    return std::equal(month_.awards().begin(), month_.awards().end(), other.month_.awards().begin(),
                      other.month_.awards().end(),
                      [](auto& a, auto& b) { return a.SerializeAsString() == b.SerializeAsString(); });
  }
  // Today's place in the list of awards.
  int getTodayCheckPos() const { return std::max(1, getCheckInTimes() + !isDayMarked()); }
  // Whether nothing more is there for VIP players.
  bool isVIPCheckedAtPos(int position) const {
    return position > awardCount() || award(position).vip() < 1 || isSet(month_.vip_flags(), position);
  }
  bool canTakeVip() const { return isTodayNormalChecked() && !isVIPCheckedAtPos(getTodayCheckPos()); }

  // For signing in often.
  const proto::SignTotalAward& total() const { return month_.total_checkin_awards(); }
  int totalTimes() const { return month_.total_checkin_times(); }
  bool canTakeTotal() const { return total().next_awards_size() > 0 && totalTimes() >= total().next_times(); }

 private:
  bool isDayMarked() const { return month_.day() > 0 && isSet(month_.normal_flags(), month_.day()); }
  static bool isSet(int flags, int place) { return place <= 31 && flags >> (place - 1) & 1; }
  uint32_t dayBits() const {
    return month_.total_days() >= 31 ? 0x7fffffffu : (1u << std::max(0, month_.total_days())) - 1;
  }

  proto::SignInfoRes month_;
};

}  // namespace zaro
