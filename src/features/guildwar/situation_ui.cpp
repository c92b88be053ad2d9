/*
 * Shows the guilds' shares of the mines, the best player and two countdowns, all from one reply.
 * ctor draws the frames and the ranking buttons, which stay, and puts placeholders into content_.
 * ask then requests the numbers, and update empties content_ and fills it anew, so it can run any
 * number of times. A successful login asks again, which brings an open window up to date.
 */
#include "features/guildwar/situation_ui.h"

#include "features/guildwar/guild_share.h"
#include "features/guildwar/rank_ui.h"
#include "features/guildwar/war_text.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr Size kWindow{1060, 620};
constexpr float kRight = 810;  // the middle of the right half

void SociatyBattleSituation::ctor(const OpenArgs& data) {
  WarWindow::ctor(data, kWindow, getTxt("war_situation"), {.alwaysOpen = true, .resources = {}});
  auto box = [this](float x, float y, Size size) {
    auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, size, {0, 0});
    ground->setPosition(x, y);
    addChild(ground);
  };
  // The list goes into the tall box on the left, the best player into the upper right one, buttons
  // and countdowns into the lower right one.
  box(36, 40, {560, 490});
  box(616, 250, {410, 280});
  box(616, 40, {410, 196});
  content_ = make<Node>();
  addChild(content_);
  int x = 0;
  // false comes first, so today's ranking is centred at 810 - 95 = 715 and the season's at 905.
  for (bool season : {false, true}) {
    auto button = add_btn(
        g_load_ui + (season ? "sociatyBattle/situation/rankSeason.png" : "sociatyBattle/situation/rankToday.png"),
        season ? "btn_rank_season" : "btn_rank_today", kRight - 95 + 190 * float(x++), 180, this);
    button->setOnClickHandlerWithSound(
        [season] { g_systemEventManager->openUI(UI_SOCIATY_RANKINGLIST, WarRankOpen{season}); });
  }
  // Placeholders until the reply comes, at the same 715 and 905 that update uses. They are in
  // content_, so the first update removes them.
  for (float place : {-95.f, 95.f}) {
    add_txt(20, getTxt("ad2_rightBottom_timedown"), kRight + place, 118, content_.get());
    add_txt(22, "--", kRight + place, 84, content_.get(), {.color = C3_YELLOW_GOLD});
  }
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &SociatyBattleSituation::ask);
  ask();
}

void SociatyBattleSituation::ask() {
  // The request only reads, and update rebuilds everything it shows, so a repeated one does no
  // harm.
  g_socketManager->request<proto::WarRankRes>(proto::WarRankReq(), this,
                                              [this](const proto::WarRankRes& reply) { update(reply); }, {},
                                              {.noWait = true, .safeToRepeat = true});
}

void SociatyBattleSituation::update(const proto::WarRankRes& reply) {
  content_->removeAllChildren();
  auto list = createListView(56, 52, SociatyBattleSituationItem::kSize.width, 476);
  list->setCellSize(SociatyBattleSituationItem::kSize);
  std::vector<proto::WarGuildRank> guilds(reply.guild_mines().begin(), reply.guild_mines().end());
  // The first guild's mines are the measure for every row, and a row's place is its index + 1, so
  // both rely on the reply listing the largest guild first. An empty list has no first guild,
  // hence the 1.
  int most = guilds.empty() ? 1 : guilds[0].mines();
  list->reloadByData(guilds, [most, all = reply.match_mines()](const proto::WarGuildRank& guild, int index) {
    return make<SociatyBattleSituationItem>(GuildShare{.place = index + 1,
                                                       .name = guild.name(),
                                                       .district = guild.district_name(),
                                                       .mines = guild.mines(),
                                                       .most = most,
                                                       .all = all});
  });
  content_->addChild(list);
  if (guilds.empty()) add_txt(26, getTxt("all11004"), 316, 285, content_.get());
  showMvp(reply.lastmvp());
  int place = 0;
  // First the day's end, then the season's, in the order of the two buttons above them.
  for (int64_t end : {reply.daily_clear_time(), reply.season_clear_time()}) {
    float x = kRight - 95 + 190 * float(place++);
    add_txt(20, getTxt("ad2_rightBottom_timedown"), x, 118, content_.get());
    // An end of 0 means that there is no date to count to: the label then keeps its fixed text and
    // no countdown is started.
    auto time = add_txt(22, end ? "" : getTxt("ad2_timeAward1"), x, 84, content_.get(),
                        {.color = C3_YELLOW_GOLD, .maxWidth = 180});
    if (end) time->countDown(end, {.format = getDurationText});
  }
}

void SociatyBattleSituation::showMvp(const proto::WarMvp& mvp) {
  add_txt(26, getTxt("ad2_rightTop_title"), kRight, 500, content_.get(), {.color = C3_YELLOW_GOLD});
  // An empty name stands for nobody. The return keeps the portrait and the lines from being made
  // of empty fields.
  if (mvp.player_name().empty()) {
    add_img(g_load_ui + "sociatyBattle/situation/headNull.png", "", kRight, 394, content_.get());
    add_txt(24, getTxt("ad2_rightTop_nobody"), kRight, 296, content_.get());
    return;
  }
  auto head = make<MMPlayerHeadBox>(mvp.player_avatar(), mvp.player_avatar_type());
  head->setPosition(698, 400);
  content_->addChild(head);
  float y = 452;
  // Writes one line and moves y down by 36 for the next: 452, 416 and 380 for the first three. The
  // island, if there is one, takes 344 and pushes the last line to 308; without it the last line
  // moves up to 344.
  auto line = [&](const std::string& text, Color color) {
    add_txt(24, text, 776, y, content_.get(), {.anchor = {0, 0.5f}, .color = color, .maxWidth = 236});
    y -= 36;
  };
  line(mvp.player_name(), C3_GREEN);
  line(mvp.guild_name(), C3_WHITE);
  line(mvp.district_name(), C3_WHITE);
  if (!mvp.attack_island().empty()) line(getTxt("ad2_rightTop_island") + mvp.attack_island(), C3_YELLOW_GOLD);
  line(getTxt("ad2_rightTop_fight") + toText(mvp.exploit()), C3_YELLOW_GOLD);
}

}  // namespace zaro
