/*
 * Gets a stored fight from the server and plays it through the same openFight that the function
 * types offer, with the reply turned into a fresh FightData first.
 */
#include "shell/replay.h"

#include "proto/fight.pb.h"
#include "shell/function_type.h"
#include "widgets/mm_button.h"

namespace zaro {

void fetchFight(int64_t record, EventTarget* owner, std::function<void(const FightInput& fight)> done,
                std::function<void(const RequestFailure&)> failed) {
  proto::FightRecordReq request;
  request.set_reporter_id(record);
  auto give = [done = std::move(done)](const proto::FightRecordRes& reply) {
    auto fight = std::make_shared<FightData>();
    fight->initByReporterData(reply);
    done(fight);
  };
  g_socketManager->request<proto::FightRecordRes>(request, owner, give, std::move(failed), {.safeToRepeat = true});
}

void watchFight(MMSButton& button, int64_t record, EventTarget* owner, const ReplayOptions& options) {
  // Both callbacks below hold a copy of `off`, so the button comes back once the request has let
  // go of them, after a failure as well as after a reply.
  auto off = button.hold();
  auto show = [off, options](const FightInput& fight) {
    if (options.fightType) fight->fightType = options.fightType;
    fight->extra = options.extra;
    fight->isReporter = true;
    g_functionType->openFight(fight);
  };
  fetchFight(record, owner, show, [off](const RequestFailure&) {});
}

}  // namespace zaro
