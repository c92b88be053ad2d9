// The chat: what the world and the player's guild say, and what he says to them. Opens with ChatOpen or nothing.
#pragma once
#include "model/chat_data.h"
#include "shell/base_ui.h"
#include "widgets/chat_text.h"

namespace zaro {

class ChatRoom : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;

 private:
  void addInput();
  void addFaces();
  void switchChannel(int channel);
  void showLines();
  void onLines();
  void onLine(const proto::ChatLine& line);
  void clearSaid();
  void showLine(const proto::ChatLine& line);
  Ref<Node> rowOf(const proto::ChatLine& line) const;
  void refreshTalkTimes();
  void onSend();
  const char* refusal(const std::string& words) const;

  int curChannel_ = -1;
  Ref<ChatText> list_;
  Ref<MMSButton> worldTab_, guildTab_, send_;
  Ref<MMTextField> input_;
  Ref<Node> faces_;
};

}  // namespace zaro
