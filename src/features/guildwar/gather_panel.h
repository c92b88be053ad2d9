// How the player wants to work a free mine of the second war: for longer and more, or shorter and safer.
#pragma once
#include "features/guildwar/war_data.h"
#include "widgets/dialog.h"

namespace zaro {

Ref<Node> gatherEffect(const Row& kind);  // what moves behind such a mine; null for most
std::string gatherReminder(int mine);     // the key under which the device reminds of its end

class IslandsSelectedGatherPanel : public MMDialog {
 public:
  static void show(const proto::WarGathersRes& choices, int island, const Owner& owner);
  void ctor(const proto::WarGathersRes& choices, int island);
};

}  // namespace zaro
