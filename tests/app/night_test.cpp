// Who leaves the game open over night finds in the morning what a fresh start shows.
#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "server/game_server.h"
#include "services/server_time.h"
#include "shell/merchants.h"
#include "support/game_test.h"

namespace zaro {
namespace {

struct Night {
  const char* name;
  int days;  // from the first evening to the one before the day in `name`
  bool linkIsDown, festivalBegins;
};

class NightTest : public GameTest, public testing::WithParamInterface<Night> {
 protected:
  // What marks, buttons and the city show.
  static std::string shown() {
    auto& role = *g_roleData;
    std::string text =
        format("festival %d, red packets from %lld, login awards %d, merchants %d %d, doubled", role.festivalId,
               (long long)role.record().red_envelope_activity().start_time(), int(role.player.login_award),
               int(g_merchants->mystery.visit), int(g_merchants->legends.visit));
    for (auto* period : {&role.record().common_double_switch(), &role.record().elite_double_switch(),
                         &role.record().hero_double_switch(), &role.record().angel_double_switch()})
      text += inPeriod(*period) ? " yes" : " no";
    text += "; red points";
    for (int point = 1; point <= int(RedPointOf::TopArena); ++point)
      if (role.btnDataManager.get(RedPointOf(point)) > 0) text += format(" %d", point);
    text += "; buttons";
    for (int function : role.activity_function) text += format(" %d", function);
    return text;
  }
};

TEST_P(NightTest, ShowsInTheMorningWhatAFreshStartShows) {
  const Night& night = GetParam();
  engine_->clock().advance(night.days * 86400 + 13 * 3600);  // it is late
  login("mid");
  step("clock 04:57");
  if (night.festivalBegins) server_->web().announceFestival("1");
  if (night.linkIsDown) step("server stop");
  play(240);
  if (night.linkIsDown) step("server start");
  step("clock 08:00");
  play(70);
  std::string before = shown();
  login("mid");
  play(3);
  EXPECT_EQ(before, shown());
  EXPECT_EQ(g_merchants->legends.visit, Merchant::Visit::Here);
}

// The first evening is a Wednesday, the 6th of January 2027.
INSTANTIATE_TEST_SUITE_P(Nights, NightTest,
                         testing::Values(Night{"ToAFriday", 1, false, false}, Night{"ToASaturday", 2, true, false},
                                         Night{"ToTheFirstOfAMonth", 25, false, false},
                                         Night{"ToAFestival", 10, true, true}),
                         [](auto& info) { return info.param.name; });

}  // namespace
}  // namespace zaro
