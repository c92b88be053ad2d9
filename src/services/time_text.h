// Times as the player reads them: countdowns, ages and dates. Points in time are seconds of the server's clock.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace zaro {

// Countdowns.
std::string getTimeStr5(int64_t seconds);                                // "04:59", "25:00:00", "0" at the end
std::string getClockText(int64_t seconds);                               // "00:04:59", "00:00:00"
std::string formatSecondsText(int64_t seconds, bool withHours = false);  // "2天03:04:59" with hours, else without 03:
std::string getTimeSecondToHourTime(double seconds);                     // "125:30": minutes and seconds
// The time left; minutes within the hour unless withHours.
std::string getTimeStr1(int64_t endTime, bool withHours = false);
std::string getTimeStr4(int64_t endTime);      // time left as "25:00:00"
std::string getBagPeridTime(int64_t seconds);  // "2天3小时", "5小时10分"

// How long ago.
std::string getTimeStr2(int64_t time);       // "2天前": the largest unit only
std::string getChangeTime(int64_t time);     // "2天前", "5小时10分前"
std::string getFieldingTime(int64_t time);   // "2天5小时前", "5小时10分前"
std::string getTimeStr2_2(int64_t time);     // "2天5小时10分"
std::string getTimeStr6(int64_t time);       // "53小时10分"
std::string getTimeStr6_2(int64_t seconds);  // the same for a duration

// Dates in the server's time zone.
std::string getCurTime(std::optional<int64_t> time = {});     // "08:05:00"; now when none is given
std::string getTimeStr7(int64_t time);                        // "6月1日 08:05"
std::string getDateStr(int64_t time, bool withTime = false);  // "2015-6-1"
std::string getTimeStr3(int64_t endTime);                     // "明天8点", told from now

// A rough length: so many minutes (unit 1), hours (2) or days (3), at least 1.
struct ApproximateTime {
  int64_t amount;
  int unit;
};
ApproximateTime getApproximateTime(int64_t seconds);

}  // namespace zaro
