/*
 * Keeps the latest lines of the world and guild channels and tracks when the player may speak
 * again. Live lines arrive through dealWithTalkSpeakNotify, while earlier ones come from history
 * requests that addHistory merges in; both end in keep, which numbers and trims them. Hidden lines
 * are stored as well and filtered by hears on reading. Changes are announced by events, so
 * listeners read the state again from here.
 */
#include "model/chat_data.h"

#include <algorithm>

#include "base/chat_markup.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/server_time.h"

namespace zaro {

ChatData* g_chatData = nullptr;

constexpr RequestOptions kBehind{.noWait = true, .ownErrors = true, .safeToRepeat = true};

ChatData::ChatData() {
  g_socketListener->addEventListener<proto::ChatLine>(this, &ChatData::dealWithTalkSpeakNotify);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, this, &ChatData::onPlayerChange);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ChatData::onRecord);
  // The constructor asks at once and the login event asks again, so addHistory has to cope with
  // lines that are already kept.
  onRecord();
}

void ChatData::onRecord() {
  askForHistory(proto::ChatLine::WORLD);
  askForHistory(proto::ChatLine::GUILD);
  askForAllowance();
}

void ChatData::askForHistory(int channel) {
  proto::QueryHistoryTalkReq request;
  request.set_channel(channel);
  g_socketManager->request<proto::QueryHistoryTalkRes>(
      request, this, [this, channel](const proto::QueryHistoryTalkRes& reply) { addHistory(channel, reply); }, {},
      kBehind);
}

// What was said before the player came, or while the link was broken. Known lines stay up to the first one that differs
// from the history, whose lines follow from there.
void ChatData::addHistory(int channel, const proto::QueryHistoryTalkRes& history) {
  if (history.speaks().empty()) return;
  auto& lines = lines_[channel];
  auto same = [](const Kept& kept, const proto::ChatLine& line) {
    return kept.line.SerializeAsString() == line.SerializeAsString();
  };
  auto& told = history.speaks();
  auto known = std::find_if(lines.begin(), lines.end(), [&](auto& kept) { return same(kept, told[0]); });
  // When the history's first line isn't known, the comparison starts at the oldest kept line,
  // fails there, and the whole channel is replaced.
  if (known == lines.end()) known = lines.begin();
  // With A B C kept and B C D told, the match starts at B, nothing is erased and D is added. With
  // B X told, C is erased and X follows B.
  auto [end, news] = std::mismatch(known, lines.end(), told.begin(), told.end(), same);
  bool changed = end != lines.end() || news != told.end();
  // Must come before keep, whose push_back would invalidate the iterator end.
  lines.erase(end, lines.end());
  for (; news != told.end(); ++news) keep(*news);
  if (changed) qx_eventManager->dispatchEvent(CHAT_LINES_EVENT);
}

void ChatData::onPlayerChange(const FieldChanges& changes) {
  if (!changes.has("guild_id")) return;
  // The former guild's lines go before the new history is asked for, so the two never mix; a
  // player without a guild is left with an empty channel.
  lines_[proto::ChatLine::GUILD].clear();
  qx_eventManager->dispatchEvent(CHAT_LINES_EVENT);
  if (g_roleData->player.guild_id > 0) askForHistory(proto::ChatLine::GUILD);
}

void ChatData::askForAllowance() {
  g_socketManager->request<proto::QueryTalkDataRes>(
      proto::QueryTalkDataReq(), this,
      [this](const proto::QueryTalkDataRes& reply) {
        int64_t now = g_timeManager->getTime();
        // The reply gives waiting times, which are stored as points on the server's clock.
        for (int channel = 0; channel < std::min(reply.data_size(), 2); ++channel)
          readyAt_[channel] = now + reply.data(channel).timelimit();
        if (reply.data_size()) talkTimes = reply.data(0).talktimes();
        // Comes last because it also sends CHAT_ALLOWANCE_EVENT, by which listeners learn of the
        // values set above.
        setShieldingLevel(reply.ignorelevel());
      },
      {}, kBehind);
}

void ChatData::dealWithTalkSpeakNotify(const proto::ChatLine& line) {
  // Stored even when hidden, so that the line can appear once the shielding level is lowered.
  keep(line);
  if (hears(line)) qx_eventManager->dispatchEvent(CHAT_LINE_EVENT, line);
}

void ChatData::keep(const proto::ChatLine& line) {
  auto& lines = lines_[line.channel() == proto::ChatLine::GUILD];
  lines.push_back({++came_, line});
  if (lines.size() > kMostLines) lines.pop_front();
}

bool ChatData::hears(const proto::ChatLine& line) const {
  // Guild lines, the player's own and those without a positive level are heard regardless of
  // shielding. At shielding level 10, a world line from level 9 is hidden and one from level 10 is
  // heard.
  return line.channel() == proto::ChatLine::GUILD || line.speakerid() == g_roleData->player.id || line.level() <= 0 ||
         line.level() >= shieldingLevel;
}

std::vector<proto::ChatLine> ChatData::lines(int channel) const {
  std::vector<proto::ChatLine> heard;
  for (auto& kept : lines_[channel == proto::ChatLine::GUILD])
    if (hears(kept.line)) heard.push_back(kept.line);
  return heard;
}

std::vector<proto::ChatLine> ChatData::lines() const {
  std::vector<Kept> all(lines_[proto::ChatLine::WORLD].begin(), lines_[proto::ChatLine::WORLD].end());
  all.insert(all.end(), lines_[proto::ChatLine::GUILD].begin(), lines_[proto::ChatLine::GUILD].end());
  // The numbers count arrival on this device, so lines from a history sort by when they were
  // added, not by when they were said.
  std::ranges::sort(all, {}, &Kept::number);
  std::vector<proto::ChatLine> heard;
  for (auto& kept : all)
    if (hears(kept.line)) heard.push_back(kept.line);
  return heard;
}

const char* ChatData::refusal(int channel) const {
  // Only 0 refuses, so -1 passes as unlimited. Guild lines have no count and depend on the waiting
  // time alone.
  if (channel == proto::ChatLine::WORLD && talkTimes == 0) return "m00102";
  return readyAt_[channel == proto::ChatLine::GUILD] > g_timeManager->getTime() ? "m00103" : nullptr;
}

// The words aren't added to the kept lines here. On success the allowance is updated before
// done(true) runs; on failure it stays as it was.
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
  bool guild = reply.channel() == proto::ChatLine::GUILD;
  if (!guild) talkTimes = reply.lefttimes();
  readyAt_[guild] = g_timeManager->getTime() + reply.timelimit();
  qx_eventManager->dispatchEvent(CHAT_ALLOWANCE_EVENT);
}

void ChatData::setShieldingLevel(int level) {
  // The lines are announced only when the level really changes, the allowance each time.
  if (std::exchange(shieldingLevel, level) != level) qx_eventManager->dispatchEvent(CHAT_LINES_EVENT);
  qx_eventManager->dispatchEvent(CHAT_ALLOWANCE_EVENT);
}

}  // namespace zaro
