/*
 * Writes durations, ages and dates as text. A point in time first becomes a duration through age
 * or left, both measured against g_timeManager, which must exist by then; Parts splits the
 * duration into units. From there clock joins padded numbers with colons, while amount adds a
 * translated unit and leaves out what is zero. Calendar texts do without Parts and take their
 * fields from g_timeManager's dates.
 */
#include "services/time_text.h"

#include <algorithm>

#include "services/language_manager.h"
#include "services/server_time.h"

namespace zaro {
namespace {

// allHours runs on past a day, hours is the rest: 90061 seconds give 1 day, allHours 25, hours 1,
// minutes 1 and seconds 1. hours is computed from allHours, so allHours must stay declared before
// it.
struct Parts {
  explicit Parts(int64_t seconds)
      : days(seconds / 86400),
        allHours(seconds / 3600),
        hours(allHours % 24),
        minutes(seconds % 3600 / 60),
        seconds(seconds % 60) {}
  int64_t days, allHours, hours, minutes, seconds;
};

std::string two(int64_t number) { return (number < 10 ? "0" : "") + toText(number); }
std::string clock(int64_t a, int64_t b) { return two(a) + ":" + two(b); }
std::string clock(int64_t a, int64_t b, int64_t c) { return clock(a, b) + ":" + two(c); }

std::string amount(int64_t number, const char* unit) { return number > 0 ? toText(number) + getTxt(unit) : ""; }
std::string justNow() { return getTxt("c00161"); }
std::string ago() { return getTxt("c00165"); }
int64_t age(int64_t time) { return g_timeManager->getTime() - time; }
int64_t left(int64_t time) { return -age(time); }

}  // namespace

std::string getTimeStr5(int64_t seconds) {
  if (seconds <= 0) return "0";
  Parts t(seconds);
  return t.allHours ? clock(t.allHours, t.minutes, t.seconds) : clock(t.minutes, t.seconds);
}

std::string getClockText(int64_t seconds) {
  Parts t(std::max<int64_t>(seconds, 0));
  return clock(t.allHours, t.minutes, t.seconds);
}

std::string formatSecondsText(int64_t seconds, bool withHours) {
  Parts t(std::max<int64_t>(seconds, 0));
  return amount(t.days, "c00162") + (withHours ? clock(t.hours, t.minutes, t.seconds) : clock(t.minutes, t.seconds));
}

std::string getTimeSecondToHourTime(double seconds) {
  // Fractions are cut off and the minutes don't wrap at an hour: 7530.9 gives "125:30".
  int64_t whole = std::max<int64_t>(int64_t(seconds), 0);
  return clock(whole / 60, whole % 60);
}

std::string getTimeStr1(int64_t endTime, bool withHours) {
  if (left(endTime) <= 0) return "00:00";
  Parts t(left(endTime));
  return withHours ? clock(t.allHours, t.minutes, t.seconds) : clock(t.minutes, t.seconds);
}

// getClockText turns an end already past into "00:00:00".
std::string getTimeStr4(int64_t endTime) { return getClockText(left(endTime)); }

std::string getBagPeridTime(int64_t seconds) {
  if (seconds <= 0) return "0:00";
  // Less than a minute counts as a full one, since both amounts would otherwise be empty.
  Parts t(std::max<int64_t>(seconds, 60));
  if (t.days) return amount(t.days, "c00162") + amount(t.hours, "c00171");
  return amount(t.hours, "c00171") + amount(t.minutes, "c00254");
}

std::string getTimeStr2(int64_t time) {
  // A time still ahead has a negative age and ends here as well. From 60 seconds on there is at
  // least one minute, so the text below has a number.
  if (age(time) < 60) return justNow();
  Parts t(age(time));
  return (t.days       ? amount(t.days, "c00162")
          : t.allHours ? amount(t.allHours, "c00163")
                       : amount(t.minutes, "c00164")) +
         ago();
}

std::string getChangeTime(int64_t time) {
  if (age(time) < 60) return justNow();
  Parts t(age(time));
  // Without days, hours equals allHours, so none get lost.
  return (t.days ? amount(t.days, "c00162") : amount(t.hours, "c00171") + amount(t.minutes, "c00254")) + ago();
}

std::string getFieldingTime(int64_t time) {
  // Exactly 60 seconds still count as recent here, unlike in getTimeStr2.
  if (age(time) <= 60) return getTxt("c00325");
  Parts t(age(time));
  return amount(t.days, "c00246") + amount(t.hours, "c00171") + (t.days ? "" : amount(t.minutes, "c00254")) + ago();
}

std::string getTimeStr2_2(int64_t time) {
  if (age(time) < 60) return justNow();
  Parts t(age(time));
  return amount(t.days, "c00162") + amount(t.hours, "c00171") + amount(t.minutes, "c00254");
}

std::string getTimeStr6_2(int64_t seconds) {
  if (seconds < 0) return justNow();
  Parts t(seconds);
  // 191400 seconds give 53 hours and 10 minutes, as allHours doesn't wrap at a day.
  return amount(t.allHours, "c00171") + amount(t.minutes, "c00172");
}

std::string getTimeStr6(int64_t time) { return getTimeStr6_2(age(time)); }

std::string getCurTime(std::optional<int64_t> time) {
  auto date = g_timeManager->getDateBySec(time.value_or(g_timeManager->getTime()));
  return clock(date.hour, date.min, date.sec);
}

std::string getTimeStr7(int64_t time) {
  auto date = g_timeManager->getDateBySec(time);
  return toText(date.month) + getTxt("c00173") + toText(date.day) + getTxt("c00174") + " " + clock(date.hour, date.min);
}

std::string getDateStr(int64_t time, bool withTime) {
  auto date = g_timeManager->getDateBySec(time);
  std::string day = format("%d-%d-%d", date.year, date.month, date.day);
  return withTime ? day + format("  %d:%d:%d", date.hour, date.min, date.sec) : day;
}

std::string getTimeStr3(int64_t endTime) {
  if (left(endTime) <= 0) return "0";
  // Hours counted from today's midnight: at 20:00 with 12 hours left this is 32, so days is 1 and
  // the hour shown is 8.
  int64_t hours = left(endTime) / 3600 + g_timeManager->getDate().hour, days = hours / 24;
  std::string day = days == 0   ? ""
                    : days == 1 ? getTxt("c00167")
                    : days == 2 ? getTxt("c00168")
                                : amount(days, "c00169");
  return day + toText(hours % 24) + getTxt("c00170");
}

ApproximateTime getApproximateTime(int64_t seconds) {
  auto atLeastOne = [](int64_t amount) { return std::max<int64_t>(amount, 1); };
  // Only minutes can come out as 0 and need the lower bound: 30 seconds become 1 minute. The other
  // two start at a full hour and a full day.
  if (seconds < 3600) return {atLeastOne(seconds / 60), 1};
  if (seconds < 86400) return {seconds / 3600, 2};
  return {seconds / 86400, 3};
}

}  // namespace zaro
