// A fight in numbers, for comparing two runs of it.
#pragma once
#include "fights/wave_fight.h"
#include "proto/battle_test.pb.h"

namespace zaro {

// Plays it to its end and writes down what the waves came to. Returns why it failed, or "". `onTick` may cast by hand.
std::string sumUp(FightRun& run, proto::StageTestReq& sum, const std::function<void(Battle&)>& onTick = {});

}  // namespace zaro
