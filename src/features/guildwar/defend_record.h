// The fights of one attack on the player's mines: who stood against whom, and how it ended. Each can be watched again.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class DefendRecord : public BaseUI {
 public:
  void ctor(const OpenArgs& data);  // a proto::WarRecordInfoRes
};

}  // namespace zaro
