#include "shell/share_words.h"

#include "model/chat_data.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void shareWords(const std::string& text, proto::ChatLine::Channel channel, std::function<void()> posted) {
  // Who has said all he may to the world can't call the guild either.
  const char* refusal = g_chatData->talkTimes ? g_chatData->refusal(channel) : "m00102";
  if (refusal) {
    g_alertManager->popupMsg(getTxt(refusal), C3_YELLOW);
    return;
  }
  g_chatData->speak(text, channel, [posted = std::move(posted)](bool ok) {
    if (ok && posted) posted();
  });
}

}  // namespace zaro
