// Nobody is cheated, whatever is tapped while answers come late or never. `build/wander SECONDS` plays on by the hour.
#include "programs/wanderer.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class WanderTest : public GameTest, public testing::WithParamInterface<uint32_t> {};

TEST_P(WanderTest, ClientAndServerAgreeInTheEnd) {
  errorsExpected_ = true;  // the wanderer reports them
  login("mid");
  Wanderer wanderer(*game_, GetParam());
  wanderer.wander(90);
  for (auto& finding : wanderer.findings()) ADD_FAILURE() << finding;
}
INSTANTIATE_TEST_SUITE_P(Seeds, WanderTest, testing::Values(1, 2, 3));

}  // namespace
}  // namespace zaro
