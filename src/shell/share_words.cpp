#include "shell/share_words.h"

#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/chat.pb.h"
#include "services/chat_markup.h"
#include "shell/rpg_game.h"

namespace zaro {

void shareWords(const std::string& text, ChatChannel channel, std::function<void()> posted) {
  const ClientPlayer& player = g_roleData->player;
  proto::TalkSpeakReq request;
  request.set_channel(int(channel));
  request.set_avatar(int(player.avatar));
  request.set_avatar_type(int(player.avatar_type));
  request.set_level(int(player.level));
  request.set_words(chatMarkup(text));
  g_socketManager->request<proto::TalkSpeakRes>(request, g_RPGGame, [posted = std::move(posted)](const proto::TalkSpeakRes&) {
    if (posted) posted();
  });
}

}  // namespace zaro
