// How high today's climbers have come. A tap on one of them opens his card.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

void openTrialRank(BaseUI& screen);  // over it, when the server has told

}  // namespace zaro
