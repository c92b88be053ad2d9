// Help with training: which members can be helped, and who has helped the player.
#pragma once
#include "features/guild/guild_ui.h"
#include "proto/guild.pb.h"

namespace zaro {

// What the screen shows: helps by others, oldest first, and members in the order of their need.
struct SociatyTrainData {
  explicit SociatyTrainData(const proto::HelpInfoRes& reply);
  struct Log {
    std::string trainTime, trainerName, objName;
  };
  int trainTimes, traineeTimes;
  std::vector<Log> traineeLogs;
  std::vector<proto::Trainee> trainees;
};

class SociatyTrainUI : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void updateAllInfo();
  void openMember(MMSButton& button, const proto::Trainee& member);

  Ref<Node> counts_, noMembers_, noLogs_;
  Ref<MMListView> members_, logs_;
};

}  // namespace zaro
