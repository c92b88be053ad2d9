// Guild members who trained the player's units say so, and are thanked.
#pragma once
#include "proto/training.pb.h"

namespace zaro {

void tellHelp(const google::protobuf::RepeatedPtrField<proto::TrainLog>& logs);

}  // namespace zaro
