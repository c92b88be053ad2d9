// The month's sign-ins. Awards come in the order of signing in, whatever the date: a missed day costs none of them.
// Days and positions count from 1.
#pragma once
#include <bit>

#include "proto/signin.pb.h"

namespace zaro {

class SignData {
 public:
  explicit SignData(const proto::SignInfoRes& month) : month_(month) {}

  int awardCount() const { return month_.awards_size(); }
  const proto::SignAward& award(int position) const { return month_.awards(position - 1); }

  int getCheckInTimes() const { return std::popcount(uint32_t(month_.normal_flags()) & dayBits()); }
  bool isTodayNormalChecked() const { return month_.day() > 0 && isSet(month_.normal_flags(), month_.day()); }
  // Today's place in the list of awards.
  int getTodayCheckPos() const { return getCheckInTimes() + !isTodayNormalChecked(); }
  // Whether nothing more is there for VIP players.
  bool isVIPCheckedAtPos(int position) const {
    return position > awardCount() || award(position).vip() < 1 || isSet(month_.vip_flags(), position);
  }
  bool canTakeVip() const { return isTodayNormalChecked() && !isVIPCheckedAtPos(getTodayCheckPos()); }

  // For signing in often.
  const proto::SignTotalAward& total() const { return month_.total_checkin_awards(); }
  int totalTimes() const { return month_.total_checkin_times(); }
  bool canTakeTotal() const { return total().next_awards_size() > 0 && totalTimes() >= total().next_times(); }

  void onCheckInResult(const proto::SignRes& reply) {
    update(reply);
    month_.set_total_checkin_times(reply.total_checkin_times());
  }
  void onCheckInVIPResulet(const proto::SignVipRes& reply) { update(reply); }
  void onCheckAddUpInResult(const proto::SignTotalRes& reply) {
    *month_.mutable_total_checkin_awards() = reply.total_checkin_awards();
  }

 private:
  static bool isSet(int flags, int place) { return place <= 31 && flags >> (place - 1) & 1; }
  uint32_t dayBits() const {
    return month_.total_days() >= 31 ? 0x7fffffffu : (1u << std::max(0, month_.total_days())) - 1;
  }
  template <class Reply>
  void update(const Reply& reply) {
    month_.set_normal_flags(reply.normal_flags());
    month_.set_vip_flags(reply.vip_flags());
    month_.set_day(reply.day());
    month_.set_total_days(reply.total_days());
  }

  proto::SignInfoRes month_;
};

}  // namespace zaro
