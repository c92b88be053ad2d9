// Who has attacked the player's mines, when, and how it ended.
#pragma once
#include "features/guildwar/war_data.h"
#include "widgets/dialog.h"

namespace zaro {

class FieldingRecordPanel : public MMDialog {
 public:
  static Ref<Node> open(War war, const proto::WarRecordsRes& reply, const Owner& owner);  // over the map
  void ctor(War war, const proto::WarRecordsRes& reply);

 private:
  void showRecords(const proto::WarRecordsRes& reply);
  void askAgain();
  void onScreens(const bool& allClosed) { setVisible(allClosed); }  // comes back when a record's fights are closed

  War war_ = War::First;
  Ref<Node> list_;
};

}  // namespace zaro
