// Who has attacked the player's mines, when, and how it ended.
#pragma once
#include "features/guildwar/war_data.h"
#include "widgets/dialog.h"

namespace zaro {

class FieldingRecordPanel : public MMDialog {
 public:
  void ctor(War war, const proto::WarRecordsRes& reply);
};

}  // namespace zaro
