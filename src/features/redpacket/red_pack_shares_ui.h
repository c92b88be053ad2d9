// Who grabbed what: from the player's packets, by himself, or from one packet.
#pragma once
#include "features/redpacket/packets.h"
#include "proto/redpacket.pb.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class RedPackSharesUI : public BaseUI {
 protected:
  void ctor(const OpenArgs& data, const char* firstTab, const char* secondTab);
  virtual void showTab(int tab) = 0;
  // `text` tells one share; what was in it follows below.
  struct Line {
    proto::PacketShare share;
    std::vector<std::pair<std::string, bool>> text;  // a piece, and whether it is a name
  };
  void showLines(const std::vector<Line>& lines);
  static std::string awardsText(const proto::PacketShare& share);
  static std::string nameOf(int64_t id, const std::string& name);  // "I" for the player himself

  Ref<MMSTabGroup> tabs_;
  Ref<MMNode> window_, panel_;
};

// Opens with a PacketTab: shares of the player's own packets, or those that he grabbed.
class RedPackInfoUI : public RedPackSharesUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void showTab(int tab) override;

 private:
  Ref<MMLabel> about_;
};

// One packet by its id (int64_t): the player's share, which he may tell his guild of, and the others'.
class RewardRedPackUI : public RedPackSharesUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void showTab(int tab) override;

 private:
  void share();
  std::string awardtostring(const proto::PacketShare& share) const;

  proto::PacketSharesRes packet_;
  Ref<MMSButton> shareBtn_;
};

}  // namespace zaro
