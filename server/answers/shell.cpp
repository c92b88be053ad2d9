// What concerns the whole game: announcements, and how far a player has followed the guide.
#include "proto/shell.pb.h"
#include "server/game_server.h"
#include "server/merchants.h"

namespace zaro::server {

using namespace proto;

void answerShell(GameServer& server) {
  server.hear<GameStartedReq>([&](Session& session, const GameStartedReq&) {
    AnnouncementsNtf news;
    Announcement& welcome = *news.add_announcement();
    welcome.set_id(1);
    welcome.set_starttime(server.now() + 60);
    welcome.set_endtime(server.now() + 24 * 3600);
    welcome.set_frequency(600);
    welcome.set_content("欢迎各位冒险者！晨灯城的酒馆今晚也亮着灯，快邀请好友一起来吧！");
    session.push(news);
    playerIsThere(session);
    server.tellNews(session);
  });
  server.hear<GuideProgressReq>([](Session& session, const GuideProgressReq& request) {
    session.player->info().set_guide_id(request.guide_id());
  });
}

}  // namespace zaro::server
