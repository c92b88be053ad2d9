// The server's announcements: each runs through a strip over the screen, again and again until its time is
// over.
#pragma once
#include <cstdint>
#include <vector>

#include "proto/shell.pb.h"
#include "widgets/mm_label.h"

namespace zaro {

class HappyLandingLayer : public MMNode {
 public:
  void ctor();

 protected:
  void onEnter() override;

 private:
  struct Entry {
    proto::Announcement data;
    int64_t nextTime;
  };
  static bool isUrgent(const Entry& entry);
  void stopOthers();
  void onAdded(const proto::AnnouncementsNtf& message);
  void onEnded(const proto::AnnouncementsEndNtf& message);
  void place();
  void checkList();
  void run(const Entry& entry);
  void onRunEnd(int id);

  std::vector<Entry> myList_;
  Ref<Node> bg_, landingNode_;
  Ref<Label> list_;   // the text under way
  int running_ = 0;   // its id
  bool free_ = true;  // nothing speaks to the player that comes first
};

}  // namespace zaro
