#include "shell/share_words.h"

#include "model/chat_data.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/chat_markup.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void shareWords(const std::string& text, ChatChannel channel, std::function<void()> posted) {
  if (const char* why = g_chatData->refusal(int(channel))) {
    g_alertManager->popupMsg(getTxt(why), C3_YELLOW);
    return;
  }
  const ClientPlayer& player = g_roleData->player;
  proto::TalkSpeakReq request;
  request.set_channel(int(channel));
  request.set_avatar(int(player.avatar));
  request.set_avatar_type(int(player.avatar_type));
  request.set_level(int(player.level));
  request.set_words(chatMarkup(text));
  g_socketManager->request<proto::TalkSpeakRes>(request, g_chatData, [posted = std::move(posted)](const auto& reply) {
    g_chatData->spoken(reply);
    if (posted) posted();
  });
}

}  // namespace zaro
