/*
 * Checks the texts that the game makes of times, numbers and packed lists, and some small helpers
 * that move and place nodes. The fixture writes its own language file, loads it, and sets the
 * clock to a fixed moment, so that the wanted texts can be written out exactly. It lends both to
 * the code through the globals g_lan and g_timeManager. Most checks are tables of what came out
 * and what was wanted. Packed lists and places need neither words nor clock and do without the
 * fixture.
 */
#include <nlohmann/json.hpp>

#include "engine/fixture.h"
#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"

namespace zaro {

class TextsTest : public EngineTest {
 protected:
  // The file has to be written and its folder added to the search path before load() can find it.
  TextsTest() {
    nlohmann::json texts = {{"c00161", "刚刚"},    {"c00162", "天"},   {"c00163", "小时"}, {"c00164", "分钟"},
                            {"c00165", "前"},      {"c00167", "明天"}, {"c00168", "后天"}, {"c00169", "天后"},
                            {"c00170", "点"},      {"c00171", "时"},   {"c00172", "分"},   {"c00173", "月"},
                            {"c00174", "日"},      {"c00180", "零"},   {"c00181", "十"},   {"c00182", "百"},
                            {"c00183", "千"},      {"c00184", "万"},   {"c00246", "天"},   {"c00254", "分"},
                            {"c00325", "1分钟内"}, {"c00186", "一"},   {"c00187", "二"},   {"c00190", "五"}};
    put("language/Test.json", texts.dump());
    engine_.files().addSearchPath(engine_.files().writableFolder());
    g_lan = &language_;
    g_timeManager = &time_;
    language_.load("Test");
    time_.setTime(now, 8 * 3600);
  }
  // Both globals point to members of this fixture, which are gone after each test.
  ~TextsTest() override {
    g_lan = nullptr;
    g_timeManager = nullptr;
  }

  // The moment is midnight in UTC; the offset of eight hours given to setTime() makes it 08:00.
  static constexpr int64_t now = 1433116800, day = 86400, hour = 3600;  // 2015-06-01 08:00 there
  LanguageManager language_;
  ServerTimeManager time_;
};

// 3725 seconds are 1 hour, 2 minutes and 5 seconds. Without its flag getTimeStr1 leaves out the
// hour and gives 02:05. 90000 seconds stay 25 hours and don't become a day, a moment that has
// passed gives zeros, and 30 seconds of a bag's time count as a whole minute.
TEST_F(TextsTest, Countdowns) {
  struct Case {
    std::string got, wanted;
  } cases[] = {{getTimeStr5(0), "0"},
               {getTimeStr5(59), "00:59"},
               {getTimeStr5(3600), "01:00:00"},
               {getTimeStr5(90000), "25:00:00"},
               {getTimeStr1(now + 3725), "02:05"},
               {getTimeStr1(now + 3725, true), "01:02:05"},
               {getTimeStr1(now, true), "00:00"},
               {getTimeStr4(now - 5), "00:00:00"},
               {formatSecondsText(2 * day + 3725, true), "2天01:02:05"},
               {formatSecondsText(65), "01:05"},
               {getTimeSecondToHourTime(7530.9), "125:30"},
               {getBagPeridTime(30), "1分"},
               {getBagPeridTime(day + 5 * hour), "1天5时"},
               {getBagPeridTime(0), "0:00"}};
  for (auto& c : cases) EXPECT_EQ(c.got, c.wanted);
}

TEST_F(TextsTest, AgesAndDates) {
  // 2 days, 5 hours and 10 minutes ago. Each function cuts this at another place: "2天前" tells just
  // the days, while getTimeStr6 turns them into hours, 2 * 24 + 5 = 53.
  int64_t twoDays = now - 2 * day - 5 * hour - 600;
  struct Case {
    std::string got, wanted;
  } cases[] = {{getTimeStr2(now - 30), "刚刚"},
               {getTimeStr2(now + 30), "刚刚"},
               {getTimeStr2(twoDays), "2天前"},
               {getTimeStr2(now - 5 * hour), "5小时前"},
               {getTimeStr2_2(now), "刚刚"},
               {getTimeStr2_2(twoDays), "2天5时10分"},
               {getChangeTime(twoDays), "2天前"},
               {getChangeTime(now - 5 * hour - 600), "5时10分前"},
               {getFieldingTime(now - 60), "1分钟内"},
               {getFieldingTime(twoDays), "2天5时前"},
               {getTimeStr6(twoDays), "53时10分"},
               {getCurTime(), "08:00:00"},
               {getTimeStr7(now + 300), "6月1日 08:05"},
               {getDateStr(now, true), "2015-6-1  8:0:0"},
               {getTimeStr3(now + 20 * hour), "明天4点"},
               {getTimeStr3(now + hour), "9点"}};
  for (auto& c : cases) EXPECT_EQ(c.got, c.wanted);
  // A negative time still gives an amount of 1.
  EXPECT_EQ(getApproximateTime(-5).amount, 1);
  EXPECT_EQ(getApproximateTime(7200).unit, 2);
}

// 0.29 is a case for rounding: times 100 it is a little less than 29 in a double, and cutting it
// off would give 2.8. In 1005 the missing hundreds and tens give a single "零".
TEST_F(TextsTest, Numbers) {
  struct Case {
    std::string got, wanted;
  } cases[] = {{getShowNum(1234567), "1,234,567"},
               {getShowNum(999), "999"},
               {getShowNum(-1000), "-1,000"},
               {rateToPercent(0.125, 1), "12.5%"},
               {rateToPercent(0.5), "50%"},
               {rateToPercent(0, 2), "0.0%"},
               {formatDiscount(0.85), "8.5"},
               {formatDiscount(0.8), "8"},
               {formatDiscount(0.29), "2.9"},
               {getWordNum(1005), "一千零五"},
               {getWordNum(1500), "一千五百"},
               {getWordNum(25), "二十五"},
               {getWordNum(0), ""},
               {join(subForNum("英雄a天使", 6), "|"), "英雄|a天使"}};
  for (auto& c : cases) EXPECT_EQ(c.got, c.wanted);
}

TEST(Lists, PackedTexts) {
  // Each pair is a cost and how many times it holds: 10 for counts 0 and 1, 20 for 2 to 4, 50 for
  // 5. After the last pair the cost is 0.
  for (auto [count, cost] : {std::pair{0, 10}, {1, 10}, {2, 20}, {4, 20}, {5, 50}, {6, 0}})
    EXPECT_EQ(getCostNum("10|2,20|3,50|1", count), cost) << count;
  // Each rank in the list is the last one its values hold for: rank 5 falls under 10 and gets "1".
  // Rank 0 and those after 100 get nothing.
  for (auto [rank, values] : {std::pair{0, ""}, {1, "1,2"}, {5, "1"}, {100, "2"}, {101, ""}})
    EXPECT_EQ(join(getHideNum("1:1|2,10:1,100:2", rank), ","), values) << rank;
  // The lowest bit comes first: 5 is 101 in binary, so flags 0 and 2 are set.
  EXPECT_EQ(strToFlags("\x05", 8), (std::vector<bool>{1, 0, 1, 0, 0, 0, 0, 0}));
  EXPECT_EQ(strToFlags("", 3), std::vector<bool>(3));
}

TEST_F(TextsTest, EffectsLeaveTheNodeAsItWas) {
  auto node = make<Node>();
  node->setPosition(100, 50);
  node->setOpacity(200);
  top().addChild(node);
  tink(node.get(), true);
  // The second effect starts while the first is under way, and the node must still come back to
  // 200, not to a value in between.
  tink(node.get());  // replaces the first
  blink(node.get(), 0.5f);
  play(0.3f);
  EXPECT_NE(node->opacity(), 200);
  play(1);
  EXPECT_EQ(node->opacity(), 200);
  EXPECT_FALSE(node->hasActions());
  // The node goes away in the middle of an effect, and time runs on without it.
  blink(node.get());
  node->removeFromParent();
  node = nullptr;
  play(2);
}

TEST(Places, RowsColumnsAndGrids) {
  auto target = make<Node>(), node = make<Node>();
  target->setContentSize({100, 40});
  target->setPosition(10, 20);
  node->setContentSize({20, 20});
  node->setAnchor(0.5f, 0.5f);
  // To the right: 10 + 100 + the gap of 5 + half the node's width is 125, and the middle of the
  // target's height is 20 + 20. Below: 20 - 5 - 10 is 5.
  EXPECT_EQ(convertPosToTarget(*node, *target, 5), (Vec2{125, 40}));
  EXPECT_EQ(convertPosToTarget(*node, *target, 5, false), (Vec2{60, 5}));
  // Three columns, gaps of 10 and 5, cells of 50 by 20. Index 4 is the second cell of the second
  // row: 50 + 10 to the right and 20 + 5 down. Seven cells take three rows: 3 * 20 + 2 * 5 is 70.
  Grid grid{3, 10, 5, 50, 20};
  EXPECT_EQ(getRowColPosition(4, grid, true), (Vec2{60, -25}));
  EXPECT_EQ(getRowColSize(7, grid), (Size{170, 70}));
  // With no way to go there is no direction either, and it counts as arrived. Below, the way is 50
  // long, so a step of 5 covers a tenth of it.
  EXPECT_TRUE(moveToward({3, 4}, {3, 4}, 1).arrived);
  EXPECT_EQ(moveToward({0, 0}, {30, 40}, 5).position, (Vec2{3, 4}));
}

}  // namespace zaro
