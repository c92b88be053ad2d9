// Chat: the world and the guild hear what a player says, and the latest lines are kept.
#include "base/chat_markup.h"
#include "proto/chat.pb.h"
#include "proto/chat_state.pb.h"
#include "server/guilds.h"
#include "server/neighbours.h"
#include "server/rules/status.h"
#include "server/talk.h"

namespace zaro::server {

using namespace proto;

// kLongest is in bytes, kPause in seconds.
constexpr int kKept = 60, kLongest = 400, kLines = 50, kPause = 10;

// Lines to the world are given anew at 5, 12 and 18 o'clock.
static int64_t periodOf(int64_t time) {
  // Hours are counted from 5 o'clock, so 12 becomes 7 and 18 becomes 13. At 4 in the morning the
  // hour is 23 of the day before, which still belongs to the period that began at 18.
  int64_t hours = (time + kTimeZone) / 3600 - 5, hour = hours % 24;
  return hours / 24 * 3 + (hour >= 13 ? 2 : hour >= 7 ? 1 : 0);
}

static int linesLeft(GameServer& server, const TalkState& state) {
  // The time of the last line isn't stored but follows from the end of its pause. If it lies in an
  // earlier period, the stored count is out of date and all 50 are free again. That is also so
  // when next is 0.
  int64_t last = state.next() - kPause;
  return periodOf(last) == periodOf(server.now()) ? kLines - state.lines() : kLines;
}

// Guild 0 stands for the world, both as the key of the kept lines and in choosing who hears them.
void say(GameServer& server, const Player& speaker, int64_t guild, const std::string& words) {
  auto& info = speaker.info();
  ChatLine line;
  line.set_channel(guild ? ChatLine::GUILD : ChatLine::WORLD);
  line.set_speakerid(speaker.id());
  line.set_speaker(info.nickname());
  line.set_avatar(info.avatar());
  line.set_avatar_type(info.avatar_type());
  line.set_level(info.level());
  line.set_vip(info.vip());
  line.set_words(chatMarkup(words));
  auto& lines = *(*server.players().world().state<TalkHistory>().mutable_said())[guild].mutable_speaks();
  *lines.Add() = line;
  if (lines.size() > kKept) lines.DeleteSubrange(0, 1);
  server.eachSession([&](Session& other) {
    if (!guild || other.player->info().guild_id() == guild) other.push(line);
  });
}

// What a player says, without the colours and further pieces that a changed client may send.
static std::string wordsIn(const std::string& markup) {
  auto pieces = chatPieces(markup);
  std::string words = pieces.empty() ? "" : pieces[0].text;
  // The letter is taken as unsigned, because the bytes of UTF-8 beyond ASCII could otherwise be
  // negative and would be removed as control characters.
  std::erase_if(words, [](unsigned char letter) { return letter < ' '; });
  return words;
}

void answerChat(GameServer& server) {
  server.onTime([&] { return talk(server); });
  // No pause lasts so long, unless the clock was set back.
  server.onNewDay([](Player& player) { player.state<TalkState>().set_next(0); });

  server.on<TalkSpeakReq, TalkSpeakRes>([&](Session& session, const TalkSpeakReq& request, TalkSpeakRes& reply) {
    auto& speaker = session.player->info();
    bool guild = request.channel() == ChatLine::GUILD;
    std::string words = wordsIn(request.words());
    // The length is that of the text as sent, markup included; emptiness is judged after cleaning,
    // so a line of nothing but control characters is refused.
    if (words.empty() || request.words().size() > kLongest) return status::kBadText;
    if (guild && !speaker.guild_id()) return status::kNoGuild;
    TalkState& state = session.player->state<TalkState>();
    if (!guild) {  // only lines to the world are limited
      // Must be read before next is changed, since linesLeft works out the period from it.
      int left = linesLeft(server, state);
      if (left <= 0) return status::kNoTimesLeft;
      if (server.now() < state.next()) return status::kCoolingDown;
      state.set_next(server.now() + kPause);
      // Starts the count anew in a new period: with 50 left it becomes 1, with 47 left it becomes
      // 4.
      state.set_lines(kLines - left + 1);
      // An officer who names his guild calls for members. A second call doesn't delay those who have heard the first.
      WorldGuild* own = guildOf(server, *session.player);
      if (own && !own->called() && roleIn(*own, speaker.id()) < GUILD_MEMBER &&
          words.find(own->name()) != std::string::npos)
        own->set_called(server.now());
    }

    say(server, *session.player, guild ? speaker.guild_id() : 0, words);
    reply.set_channel(guild ? ChatLine::GUILD : ChatLine::WORLD);
    reply.set_lefttimes(linesLeft(server, state));
    reply.set_timelimit(guild ? 0 : kPause);
    return 0;
  });

  server.on<QueryHistoryTalkReq, QueryHistoryTalkRes>(
      [&](Session& session, const QueryHistoryTalkReq& request, QueryHistoryTalkRes& reply) {
        bool guild = request.channel() == ChatLine::GUILD;
        int64_t own = session.player->info().guild_id();
        auto& said = server.players().world().state<TalkHistory>().said();
        // A player without a guild has guild id 0, which is the world's key. The last condition
        // keeps him from getting the world's lines as those of a guild.
        if (auto lines = said.find(guild ? own : 0); lines != said.end() && (own || !guild)) reply = lines->second;
        // The channel is set after the kept lines, which replace the whole reply.
        reply.set_channel(request.channel());
        return 0;
      });

  server.on<QueryTalkDataReq, QueryTalkDataRes>(
      [&](Session& session, const QueryTalkDataReq&, QueryTalkDataRes& reply) {
        TalkState& state = session.player->state<TalkState>();
        TalkLimit& world = *reply.add_data();
        world.set_talktimes(linesLeft(server, state));
        world.set_timelimit(int(std::max<int64_t>(0, state.next() - server.now())));
        // The second entry is for the guild, where lines aren't limited; it has -1 in place of a
        // number.
        reply.add_data()->set_talktimes(-1);
        reply.set_ignorelevel(state.ignore_level());
        return 0;
      });

  server.on<IgnoreLevelReq, IgnoreLevelRes>([](Session& session, const IgnoreLevelReq& request, IgnoreLevelRes& reply) {
    session.player->state<TalkState>().set_ignore_level(request.ignorelevel());
    reply.set_ignorelevel(request.ignorelevel());
    return 0;
  });
}

}  // namespace zaro::server
