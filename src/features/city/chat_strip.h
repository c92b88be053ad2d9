// The latest lines of world and guild chat, in the corner of the main screen.
#pragma once
#include <deque>

#include "engine/scroll_view.h"
#include "proto/chat.pb.h"
#include "qx/mm_node.h"

namespace zaro {


class GameMainChatPanel : public MMNode {
 public:
  void ctor();
  void showHdr(bool show);  // never while chat is closed by the server

 private:
  void dealWithTalkSpeakNotify(const proto::ChatLine& line);

  Ref<ScrollView> list_;
  std::deque<Ref<Node>> lines_;
};

}  // namespace zaro
