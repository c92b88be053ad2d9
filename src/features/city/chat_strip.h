// The latest lines of world and guild chat, in the corner of the main screen.
#pragma once
#include "proto/chat.pb.h"
#include "qx/mm_node.h"
#include "widgets/chat_text.h"

namespace zaro {

class GameMainChatPanel : public MMNode {
 public:
  void ctor();
  void showHdr(bool show);  // never while chat is closed by the server

 private:
  void showAll();
  void dealWithTalkSpeakNotify(const proto::ChatLine& line);

  Ref<ChatText> list_;
};

}  // namespace zaro
