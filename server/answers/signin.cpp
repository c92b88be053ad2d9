// Signing in: an award a day, more for VIP players and for signing in often; and the first seven days.
#include <bit>
#include <ctime>

#include "proto/signin.pb.h"
#include "proto/signin_state.pb.h"
#include "server/changes.h"
#include "server/game_server.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

// A player's signing in this month. Making one has an effect: in a new month the constructor first
// sends what was left from the old one and then clears the state. The order matters, as
// sendUntaken needs the old flags and the old count of totals taken.
class Month {
 public:
  Month(GameServer& server, Player& player) : state(player.state<SignState>()), server_(server) {
    // Shifted by the time zone, so that gmtime gives the local date.
    std::time_t today = std::time_t(server.today().begins() + kTimeZone);
    std::tm date = *std::gmtime(&today);
    day = date.tm_mday;
    // Counted through the years, so that the same month of another year differs: March 2024 is 124
    // * 12 + 2 = 1490.
    int month = date.tm_year * 12 + date.tm_mon;
    if (state.month() != month) {
      sendUntaken(player);
      state.Clear();
      state.set_month(month);
    }
    date.tm_mon += 1;
    // timegm turns day 0 of the next month into the last of this one: in February 2024, March 0
    // becomes February 29, and days is 29. December works too, as month 12 becomes January of the
    // next year.
    date.tm_mday = 0;  // the last day of this month
    timegm(&date);
    days = date.tm_mday;
  }

  SignState& state;
  int day = 1, days = 30;

  // normal_flags has one bit for each date, the lowest for the 1st.
  int signedDays() const { return std::popcount(uint32_t(state.normal_flags())); }
  bool isSigned() const { return state.normal_flags() >> (day - 1) & 1; }
  // Awards go by the number of signings, not by date. After three signed days today's is the 4th,
  // and it remains the 4th once today is signed.
  int position() const { return signedDays() + !isSigned(); }  // today's, from 1

  // Only the first drop of the row counts. A row with a VIP level gives its award twice, the
  // second time through SignVipReq.
  SignAward award(int position) const {
    SignAward award;
    Row row = server_.row("checkin", "entry", position);
    auto drops = wholeDrop(server_.tables(), row.integer("drops"));
    if (!drops.empty()) *award.mutable_award() = drops[0];
    award.set_vip(int(row.integer("vip")));
    award.set_times(award.vip() > 0 ? 2 : 1);
    return award;
  }

  // Today's award is there once more for VIP players, after they have signed in.
  bool isVipTaken() const { return state.vip_flags() >> (position() - 1) & 1; }
  // vip_flags goes by position, unlike normal_flags, which goes by date. A needed level of 0 means
  // that there is no second award.
  bool vipWaits(int vip) const {
    int needed = award(position()).vip();
    return isSigned() && needed && needed <= vip && !isVipTaken();
  }

  // taken is the index of the next row, so totals are handed out in the order of the table. The
  // row is empty when all are taken.
  Row nextTotal() const {
    auto& rows = server_.table("check_award");
    return size_t(state.taken()) < rows.size() ? rows[size_t(state.taken())] : Row();
  }
  void tellTotal(SignTotalAward& total) const {
    Row next = nextTotal();
    total.set_next_times(int(next.integer("entry")));
    if (next) append(total.mutable_next_awards(), wholeDrop(server_.tables(), next.integer("drops")));
  }

  template <class Reply>
  void tell(Reply& reply) const {
    reply.set_normal_flags(state.normal_flags());
    reply.set_vip_flags(state.vip_flags());
    reply.set_day(day);
    reply.set_total_days(days);
  }

 private:
  // What he has reached in the month before, and not taken.
  void sendUntaken(Player& player) {
    Drops awards;
    // Each turn raises taken, which moves nextTotal on. With totals at 3, 7 and 14, eight signed
    // days and one taken, the award for 7 is sent and the loop ends at 14.
    for (Row next = nextTotal(); next && signedDays() >= next.integer("entry"); next = nextTotal()) {
      addUp(awards, wholeDrop(server_.tables(), next.integer("drops")));
      state.set_taken(state.taken() + 1);
    }
    if (!awards.empty()) sendLetter(server_, player, Letter::SignInMonth, awards);
  }

  GameServer& server_;
};

}  // namespace

void answerSignin(GameServer& server) {
  // Making the Month is enough: its constructor does what a new month needs.
  server.onNewDay([&](Player& player) { Month(server, player); });
  server.onRecordTold([&](Session& session) {
    Month month(server, *session.player);
    Row total = month.nextTotal();
    bool waits = !month.isSigned() || (total && month.signedDays() >= total.integer("entry")) ||
                 month.vipWaits(session.player->info().vip());
    session.push(redPoint(RedPointOf::SignIn, waits));
    // Bits 0 to 6 are the days reached, bits 8 to 14 those taken. With 0x103, days 1 and 2 are
    // reached and day 1 is taken; the mask leaves 2, so day 2 still waits.
    int flags = session.player->info().login_award();
    session.push(redPoint(RedPointOf::SevenDays, flags & ~(flags >> 8) & 0x7f));
  });

  server.on<SignInfoReq, SignInfoRes>([&](Session& session, const SignInfoReq&, SignInfoRes& reply) {
    Month month(server, *session.player);
    for (int position = 1; position <= month.days; ++position) *reply.add_awards() = month.award(position);
    month.tellTotal(*reply.mutable_total_checkin_awards());
    reply.set_total_checkin_times(month.signedDays());
    month.tell(reply);
    return 0;
  });

  server.on<SignReq, SignRes>([&](Session& session, const SignReq&, SignRes& reply) {
    Month month(server, *session.player);
    if (month.isSigned()) return status::kAlreadyDone;
    Drop award = month.award(month.position()).award();
    month.state.set_normal_flags(month.state.normal_flags() | 1 << (month.day - 1));
    append(reply.mutable_awards(), session.player->give(Drops{award}));
    month.tell(reply);
    reply.set_total_checkin_times(month.signedDays());
    return 0;
  });

  server.on<SignVipReq, SignVipRes>([&](Session& session, const SignVipReq&, SignVipRes& reply) {
    Month month(server, *session.player);
    int position = month.position();
    SignAward award = month.award(position);
    if (!month.isSigned()) return status::kNotReached;
    if (!award.vip() || month.isVipTaken()) return status::kAlreadyDone;
    if (session.player->info().vip() < award.vip()) return status::kVipTooLow;
    month.state.set_vip_flags(month.state.vip_flags() | 1 << (position - 1));
    Drop more = award.award();
    // Signing gave the award once, so only the rest is given here: with times at 2, the same
    // amount again.
    more.set_amount(more.amount() * (award.times() - 1));
    append(reply.mutable_awards(), session.player->give(Drops{more}));
    month.tell(reply);
    return 0;
  });

  server.on<SignTotalReq, SignTotalRes>([&](Session& session, const SignTotalReq&, SignTotalRes& reply) {
    Month month(server, *session.player);
    Row next = month.nextTotal();
    if (!next || month.signedDays() < next.integer("entry")) return status::kNotReached;
    session.player->give(wholeDrop(server.tables(), next.integer("drops")));
    // Raised before tellTotal, which then tells the total after this one. A request takes one
    // total, even if more are reached.
    month.state.set_taken(month.state.taken() + 1);
    month.tellTotal(*reply.mutable_total_checkin_awards());
    return 0;
  });

  server.on<LoginAwardReq, LoginAwardRes>([&](Session& session, const LoginAwardReq& request, LoginAwardRes& reply) {
    Player& player = *session.player;
    int day = request.award_index(), flags = player.info().login_award();
    // One drop number for each day, parted by bars. A day beyond the end of the list is refused
    // like one outside 1 to 7.
    auto drops = split(server.text("LOGIN_AWARD"), "|");
    if (day < 1 || day > 7 || size_t(day) > drops.size()) return status::kBadRequest;
    if (!(flags >> (day - 1) & 1)) return status::kNotReached;
    if (flags >> (day + 7) & 1) return status::kAlreadyDone;
    // Day 3 is bit 2 when reached and bit 10 when taken.
    player.info().set_login_award(flags | 1 << (day + 7));
    append(reply.mutable_awards(), player.give(wholeDrop(server.tables(), toInt(drops[size_t(day - 1)]))));
    reply.set_login_award(player.info().login_award());
    return 0;
  });
}

}  // namespace zaro::server
