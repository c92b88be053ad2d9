#include "model/chat_data.h"

#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/chat_markup.h"
#include "services/server_time.h"

namespace zaro {

ChatData* g_chatData = nullptr;

constexpr RequestOptions kBehind{.noWait = true, .ownErrors = true, .safeToRepeat = true};

ChatData::ChatData() {
  g_socketListener->addEventListener<proto::ChatLine>(this, &ChatData::dealWithTalkSpeakNotify);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, this, &ChatData::onPlayerChange);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ChatData::askForAllowance);
  askForHistory(World);
  askForHistory(Guild);
  askForAllowance();
}

void ChatData::askForHistory(int channel) {
  proto::QueryHistoryTalkReq request;
  request.set_channel(channel);
  g_socketManager->request<proto::QueryHistoryTalkRes>(
      request, this,
      [this](const proto::QueryHistoryTalkRes& reply) {
        for (auto& line : reply.speaks()) dealWithTalkSpeakNotify(line);
      },
      {}, kBehind);
}

void ChatData::onPlayerChange(const FieldChanges& changes) {
  if (!changes.has("guild_id")) return;
  lines_[Guild].clear();
  qx_eventManager->dispatchEvent(GUILD_CHAT_EVENT);
  if (g_roleData->player.guild_id > 0) askForHistory(Guild);
}

void ChatData::askForAllowance() {
  g_socketManager->request<proto::QueryTalkDataRes>(
      proto::QueryTalkDataReq(), this,
      [this](const proto::QueryTalkDataRes& reply) {
        int64_t now = g_timeManager->getTime();
        for (int channel = 0; channel < std::min(reply.data_size(), 2); ++channel)
          readyAt_[channel] = now + reply.data(channel).timelimit();
        if (reply.data_size()) talkTimes = reply.data(0).talktimes();
        setShieldingLevel(reply.ignorelevel());
      },
      {}, kBehind);
}

void ChatData::dealWithTalkSpeakNotify(const proto::ChatLine& line) {
  int channel = line.channel();
  if (channel != World && channel != Guild) return;
  bool own = line.speakerid() == g_roleData->player.id;
  if (!own && channel == World && line.level() > 0 && line.level() < shieldingLevel) return;
  lines_[channel].push_back(line);
  if (lines_[channel].size() > kMostLines) lines_[channel].pop_front();
  qx_eventManager->dispatchEvent(CHAT_LINE_EVENT, line);
}

const char* ChatData::refusal(int channel) const {
  if (channel == World && talkTimes == 0) return "m00102";
  return readyAt_[channel == Guild] > g_timeManager->getTime() ? "m00103" : nullptr;
}

void ChatData::speak(const std::string& words, int channel, std::function<void(bool)> done) {
  const ClientPlayer& player = g_roleData->player;
  proto::TalkSpeakReq request;
  request.set_channel(channel);
  request.set_avatar(int(player.avatar));
  request.set_avatar_type(int(player.avatar_type));
  request.set_level(int(player.level));
  request.set_words(chatMarkup(words));
  g_socketManager->request<proto::TalkSpeakRes>(
      request, this,
      [this, done](const proto::TalkSpeakRes& reply) {
        spoken(reply);
        done(true);
      },
      [done](const RequestFailure&) { done(false); });
}

void ChatData::spoken(const proto::TalkSpeakRes& reply) {
  bool guild = reply.channel() == Guild;
  if (!guild) talkTimes = reply.lefttimes();
  readyAt_[guild] = g_timeManager->getTime() + reply.timelimit();
  qx_eventManager->dispatchEvent(CHAT_ALLOWANCE_EVENT);
}

void ChatData::setShieldingLevel(int level) {
  shieldingLevel = level;
  qx_eventManager->dispatchEvent(CHAT_ALLOWANCE_EVENT);
}

}  // namespace zaro
