/*
 * Ties the chat into the shell: its session data, its screen and the route that opens it.
 */
#include "features/chat/chat_room.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/chat_open.h"

namespace zaro {

void registerChat(FeatureRegistry& it) {
  it.session(g_chatData);
  it.screen<ChatRoom>(UI_CHAT);
  it.route(FunctionType::CHAT_TYPE, UI_CHAT);
}

}  // namespace zaro
