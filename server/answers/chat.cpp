// Chat: the world and the guild hear what a player says, and the latest lines are kept.
#include "proto/chat.pb.h"
#include "proto/chat_state.pb.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

constexpr int kWorld = 0, kGuild = 1, kKept = 60, kLongest = 400, kLines = 50, kPause = 10;

// Lines to the world are given anew at 5, 12 and 18 o'clock.
static int64_t periodOf(int64_t time) {
  int64_t hours = (time + kTimeZone) / 3600 - 5, hour = hours % 24;
  return hours / 24 * 3 + (hour >= 13 ? 2 : hour >= 7 ? 1 : 0);
}

static int linesLeft(GameServer& server, const TalkState& state) {
  int64_t last = state.next() - kPause;
  return periodOf(last) == periodOf(server.now()) ? kLines - state.lines() : kLines;
}

void answerChat(GameServer& server) {
  server.on<TalkSpeakReq, TalkSpeakRes>([&](Session& session, const TalkSpeakReq& request, TalkSpeakRes& reply) {
    auto& speaker = session.player->info();
    bool guild = request.channel() == kGuild;
    if (request.words().empty() || request.words().size() > kLongest) return status::kBadText;
    if (guild && !speaker.guild_id()) return status::kNoGuild;
    TalkState& state = session.player->state<TalkState>();
    if (!guild) {  // among friends one may talk as one likes
      int left = linesLeft(server, state);
      if (left <= 0) return status::kNoTimesLeft;
      if (server.now() < state.next()) return status::kCoolingDown;
      state.set_next(server.now() + kPause);
      state.set_lines(kLines - left + 1);
    }

    ChatLine line;
    line.set_channel(guild ? kGuild : kWorld);
    line.set_speakerid(session.player->id());
    line.set_speaker(speaker.nickname());
    line.set_avatar(speaker.avatar());
    line.set_avatar_type(speaker.avatar_type());
    line.set_level(speaker.level());
    line.set_vip(speaker.vip());
    line.set_words(request.words());
    auto& lines = *server.players().world().state<QueryHistoryTalkRes>().mutable_speaks();
    *lines.Add() = line;
    if (lines.size() > kKept) lines.DeleteSubrange(0, lines.size() - kKept);
    server.eachSession([&](Session& other) {
      if (!guild || other.player->info().guild_id() == speaker.guild_id()) other.push(line);
    });
    reply.set_channel(line.channel());
    reply.set_lefttimes(linesLeft(server, state));
    reply.set_timelimit(guild ? 0 : kPause);
    return 0;
  });

  // The guild's channel tells what its members have said.
  server.on<QueryHistoryTalkReq, QueryHistoryTalkRes>(
      [&](Session& session, const QueryHistoryTalkReq& request, QueryHistoryTalkRes& reply) {
        reply.set_channel(request.channel());
        int64_t own = session.player->info().guild_id();
        for (auto& line : server.players().world().state<QueryHistoryTalkRes>().speaks()) {
          if (line.channel() != request.channel()) continue;
          Player* speaker = server.players().find(line.speakerid());
          if (line.channel() == kGuild && (!own || !speaker || speaker->info().guild_id() != own)) continue;
          *reply.add_speaks() = line;
        }
        return 0;
      });

  server.on<QueryTalkDataReq, QueryTalkDataRes>(
      [&](Session& session, const QueryTalkDataReq&, QueryTalkDataRes& reply) {
        TalkState& state = session.player->state<TalkState>();
        TalkLimit& world = *reply.add_data();
        world.set_talktimes(linesLeft(server, state));
        world.set_timelimit(int(std::max<int64_t>(0, state.next() - server.now())));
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
