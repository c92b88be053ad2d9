/*
 * Draws the ranking windows of both wars: tabs at the left, a list that grows by pages, the
 * player's own place, and a box when a reward waits. WarRankUI holds what the wars share. Its
 * showRanking() draws from rankings_, a store by ranking type; where the type is missing it calls
 * ask() of the war's own class, whose reply goes through add() into the store and back to
 * showRanking(). A derived ctor() has to set what ask() needs before it calls WarRankUI::ctor(),
 * as that selects the first tab.
 */
#include "features/guildwar/rank_ui.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/guildwar/war_entry.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "shell/open/player_card_open.h"
#include "shell/system_event_manager.h"
#include "tables/pages.h"
#include "widgets/armature_box.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kWindow{1120, 620};
constexpr float kListX = 260, kListWidth = 820;
constexpr Color kHeading{232, 176, 134};

std::string placeText(int64_t rank) { return rank > 0 ? toText(rank) : getTxt("w10033"); }

// What each band of ranks earns, and what the player would get now.
class SociatyRankingHelp : public MMDialog {
 public:
  void ctor(const char* table, int type, int64_t ownRank, double factor, bool season) {
    constexpr Size kPanel{700, 560};
    MMDialog::ctor(kPanel, getTxt("b00408"));
    setName("war_rank_help");
    RowList bands;
    for (auto& row : g_dataManager->getWholeTable(table))
      if (row.integer("rank_type") == type) bands.push_back(row);
    // high_rank is the better end, so the smaller number: a band from 2 to 5 has high 2 and low 5.
    // Sorting by it puts the best band on top, whatever order the table has.
    std::stable_sort(bands.begin(), bands.end(),
                     [](auto& a, auto& b) { return a.integer("high_rank") < b.integer("high_rank"); });
    auto prizes = [factor](const Row& row) {
      // Prizes are rounded down after the factor: 125 at 1.5 is 187.5 and shows as 187. An empty
      // row gives 0 for both, which is what a player outside the bands sees at the bottom.
      auto of = [&](const char* column) { return row ? int64_t(std::floor(double(row.integer(column)) * factor)) : 0; };
      auto line = make<MMRewardPanelRender>(
          DropList{{COST_SOCIATYSHOP_TYPE, 0, of("guild_money")}, {GUILD_XZ_TYPE, 0, of("exploit")}},
          RewardRowStyle{.coinWidth = 130, .otherWidth = 130});
      line->setAnchor(0, 0.5f);
      return line;
    };
    auto scroll = make<MMScrollPanel>(50, 110, kPanel.width - 100, kPanel.height - 230);
    addChild(scroll);
    Row own;
    for (auto& band : bands) {
      int64_t high = band.integer("high_rank"), low = band.integer("low_rank");
      // Both ends count, so rank 5 still belongs to the band from 2 to 5. If no band fits, own
      // stays empty.
      if (high <= ownRank && ownRank <= low) own = band;
      auto line = make<Node>();
      line->setContentSize({kPanel.width - 100, 50});
      add_txt(24, getTxt("b00406", high == low ? toText(high) : toText(high) + "-" + toText(low)), 10, 25, line.get(),
              {.anchor = {0, 0.5f}});
      auto row = prizes(band);
      row->setPosition(220, 25);
      line->addChild(row);
      scroll->addScrollNode(line);
    }
    add_txt(22, getTxt(season ? "w03031" : "b00407"), kPanel.width / 2, kPanel.height - 100, this,
            {.color = C3_WHITE2});
    add_txt(24, getTxt("d00095") + placeText(ownRank) + "  " + getTxt("b00308"), 50, 66, this,
            {.anchor = {0, 0.5f}, .color = C3_GREEN});
    auto row = prizes(own);
    row->setPosition(370, 66);
    addChild(row);
  }
};

}  // namespace

// --- both wars

void WarRankUI::ctor(const OpenArgs& data, bool season, const std::vector<Tab>& tabs, const char* prizes) {
  tabs_ = tabs;
  prizes_ = prizes;
  season_ = season;
  WarWindow::ctor(data, kWindow, getTxt(season ? "war_rank_season" : "war_rank_today"));
  group_ = make<MMSTabGroup>(0, 0, [this](int now, int) { showRanking(tabs_[size_t(now - 1)].type); });
  addChild(group_, 1);
  float y = 480;
  for (auto& tab : tabs) {
    auto button = createButton(g_load_ui + "sociatyBattle/rank/rank_tab_s1.png", "", {}, "tab_rank_" + toText(tab.type),
                               getTxt(tab.title), 24, g_load_ui + "sociatyBattle/rank/rank_tab_s2.png");
    group_->addTab(button, 138, y);
    y -= 84;
  }
  add_btn(g_load_ui + "btn/helpBtn.png", "btn_rank_help", 138, 84, this)->setOnClickHandlerWithSound([this] {
    showHelp();
  });
  // Comes after tabs_ is filled and the buttons are added: the selection leads to showRanking(),
  // which looks the type up in tabs_ and may send the first request.
  group_->setSelectIndex(1);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &WarRankUI::askAgain);
}

// A day has ended, or the answer to a reward got lost.
void WarRankUI::askAgain() {
  // Forgets all types, but asks anew just for the one on show; the others are asked for when their
  // tab is opened.
  rankings_.clear();
  showRanking(type_);
}

// The same page may have been asked for twice: after a lost link, and because the record came anew.
void WarRankUI::add(int type, int page, Ranking ranking) {
  auto& known = rankings_[type].rows;
  // Rows before this page are kept and everything from there on is replaced, so a repeated page
  // can't double its rows. If a page had 10 ranks and 20 rows were known, page 1 coming again
  // would keep rows 0 to 9 and put its own 10 behind them.
  size_t before = size_t(page) * kRanksOnPage;
  // The pages before this one are gone, as after askAgain(), so its rows would land at the wrong
  // places; the late page is dropped.
  if (known.size() < before) return;
  ranking.rows.insert(ranking.rows.begin(), known.begin(), known.begin() + long(before));
  rankings_[type] = std::move(ranking);
  if (type == type_) showRanking(type);
}

void WarRankUI::showRanking(int type) {
  type_ = type;
  if (content_) content_->removeFromParent();
  content_ = make<Node>();
  addChild(content_);
  auto known = rankings_.find(type);
  // The page stays empty until the reply reaches add(), which comes back here if the tab is still
  // chosen.
  if (known == rankings_.end()) return ask(type, 0);
  const Ranking& ranking = known->second;
  auto tab = std::find_if(tabs_.begin(), tabs_.end(), [type](auto& tab) { return tab.type == type; });
  auto heading = [this](const char* key, float x) {
    add_txt(22, getTxt(key), kListX + x, 512, content_.get(), {.color = kHeading});
  };
  heading("c05300", 64);
  heading(tab->who, 170);
  heading(tab->value, kListWidth - 100);
  if (ranking.rows.empty())
    add_txt(32, getTxt("b00055"), kListX + kListWidth / 2, 320, content_.get(), {.color = C3_YELLOW_GOLD});
  auto list = createListView(kListX, 94, kListWidth, 400);
  list->setCellSize({kListWidth, RankRow::kHeight});
  size_t rows = ranking.rows.size();
  // An incomplete ranking gets one cell more, for the button: 10 known rows make 11 cells, and
  // index 10 falls through to it. The cells look their row up by type when they are built, so they
  // hold no reference into rankings_.
  list->load(int(rows) + !ranking.isComplete, [this, type, rows](int index) -> Ref<Node> {
    if (size_t(index) < rows) {
      return make<RankRow>(rankings_[type].rows[size_t(index)].entry, kListWidth,
                           rankings_[type].rows[size_t(index)].tapped);
    }
    auto row = make<Node>();
    row->setContentSize({kListWidth, RankRow::kHeight});
    auto more = add_btn(g_load_ui + "btn/btn_blue.png", "btn_more", kListWidth / 2, RankRow::kHeight / 2, row.get(),
                        getTxt("war_rank_more"));
    // In paged replies a page short of kRanksOnPage completes the ranking, so the button follows
    // full pages: with 10 to a page, 20 rows ask for page 2, counted from 0. If the last page was
    // exactly full, the next one comes empty and completes the ranking.
    more->setOnClickHandlerWithSound([this, type, rows] { ask(type, int(rows) / kRanksOnPage); });
    return row;
  });
  content_->addChild(list);
  add_txt(24, ranking.own, kListX + 10, 62, content_.get(),
          {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = kListWidth - 130});
  if (!ranking.award) return;
  auto light = createEffect("war_reward_light");
  light->setPosition(kListX + kListWidth - 50, 62);
  light->setScale(3);
  light->playAnimation("effect", true);
  content_->addChild(light, -1);
  auto box = add_btn(g_load_ui + "level_box_ele.png", "btn_rank_award", kListX + kListWidth - 50, 62, content_.get());
  box->setScale(0.8f);
  box->runAction(act::repeatForever(act::sequence({act::jumpBy(0.6f, {}, 14, 2), act::delay(2)})));
  // The handler belongs to the box, so it takes a plain pointer: a Ref would make the box keep
  // itself alive.
  box->setOnClickHandlerWithSound([this, type, box = box.get()] { takeAward(type, *box); });
}

std::function<void(const RequestFailure&)> WarRankUI::refused(int type) {
  return [this, type](const RequestFailure& failure) {
    // A refusal with a status stores an empty ranking, so the page shows its text for an empty
    // list instead of staying blank; rows already known are kept. Without a status nothing is
    // stored, and choosing the tab again asks again.
    if (failure.status && !rankings_.contains(type)) add(type, 0, {});
  };
}

void WarRankUI::awardTaken(int type) {
  rankings_[type].award = false;
  if (type == type_) showRanking(type);
}

void WarRankUI::showHelp() {
  // Rank and prize factor come with the reply, so the help doesn't open before the ranking is
  // known.
  if (auto known = rankings_.find(type_); known != rankings_.end())
    make<SociatyRankingHelp>(prizes_, type_, known->second.ownRank, known->second.prizeFactor, season_)->show(*this);
}

// The first war passes exploit values through here too, so a value of 0 shows the same text as
// having no rank.
std::string WarRankUI::rankText(int64_t rank) { return rank > 0 ? toText(rank) : getTxt("all11004"); }

WarRankUI::Row WarRankUI::playerRow(const proto::WarPlayerRank& player, size_t rank) const {
  std::string guild = player.guild_name();
  if (!player.district_name().empty()) guild += "（" + player.district_name() + "）";
  Row row{{.rank = int64_t(rank),
           .picture = ClientPlayer::getGroupHeadUrl(player.avatar(), player.avatar_type()),
           .level = player.level(),
           .name = player.name(),
           .note = guild,
           .value = toText(player.exploit())}};
  if (isOwnPlayer(player.id())) return row;
  // Holds copies of the player, the screen's name and its data, as the card and the way back from
  // it may outlive this window.
  row.tapped = [player, rank, screen = modelName, data = data_] {
    std::function<void()> back = [screen, data] { g_systemEventManager->openUI(screen, data); };
    // g_war is read at the tap. The new function copies the old back before the assignment
    // replaces it, so it enters the war first and then opens the ranking, and doesn't call itself.
    if (g_war) back = [war = g_war->war, back] { g_warEntry->enter(war, {}, back); };
    g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO, PlayerCardOpen{.player_id = player.id().l32(),
                                                                             .district = player.id().h32(),
                                                                             .nickname = player.name(),
                                                                             .avatar = player.avatar(),
                                                                             .avatar_type = player.avatar_type(),
                                                                             .level = player.level(),
                                                                             .rank = int(rank),
                                                                             .back = back});
  };
  return row;
}

// --- the first war

void SociatyRankUI::ctor(const OpenArgs& data) {
  bool season = data.getOr<WarRankOpen>().season;
  const std::vector<Tab> today{{proto::RANKING_PLAYERS_TODAY, "w03036", "b00309", "b00311"},
                               {proto::RANKING_GUILDS_TODAY, "w03028", "b00314", "b00317"},
                               {proto::RANKING_MINES, "b00313", "b00314", "b00313"}};
  const std::vector<Tab> ofSeason{{proto::RANKING_PLAYERS_SEASON, "w03036", "b00309", "b00315"},
                                  {proto::RANKING_GUILDS_SEASON, "w03028", "b00314", "b00316"}};
  // A first base for the shares of mines, until a reply brings its own total.
  if (firstWar()) totalMines_ = firstWar()->totalMines;
  WarRankUI::ctor(data, season, season ? ofSeason : today, "guild_war_rank");
}

void SociatyRankUI::ask(int type, int page) {
  proto::WarRankReq request;
  request.set_rank_type(type);
  request.set_page_index(page);
  g_socketManager->request<proto::WarRankRes>(
      request, this,
      [this, type](const proto::WarRankRes& reply) {
        Ranking ranking{
            .ownRank = reply.self_rank(),
            .award = reply.award(),
            .prizeFactor = firstWar() ? firstWar()->match_prize_fix : 1,
            .isComplete =
                reply.player_exploits_size() + reply.guild_exploits_size() + reply.guild_mines_size() < kRanksOnPage};
        // Has to come before the rows, which divide by it: 30 mines of 120 give 0.25. While the
        // total is 0, the share is 0 and nothing is divided.
        if (reply.match_mines() > 0) totalMines_ = reply.match_mines();
        // An unset field reads as false, so without the has_ test a reply that says nothing of the
        // day would be titled as yesterday's.
        if (reply.has_istoday() && !reply.istoday()) setTitle(getTxt("war_rank_yesterday"));
        // The last rank before this page: with 10 to a page, page 1 starts from 10 and its first
        // row gets 11.
        size_t rank = size_t(reply.page_index()) * kRanksOnPage;
        for (auto& player : reply.player_exploits()) ranking.rows.push_back(playerRow(player, ++rank));
        for (auto& guild : reply.guild_exploits()) {
          ranking.rows.push_back({{.rank = int64_t(++rank),
                                   .name = guild.name(),
                                   .note = guild.district_name(),
                                   .value = toText(guild.exploit())}});
        }
        for (auto& guild : reply.guild_mines()) {
          ranking.rows.push_back({{.rank = int64_t(++rank),
                                   .name = guild.name(),
                                   .note = guild.district_name(),
                                   .value = rateToPercent(totalMines_ ? double(guild.mines()) / totalMines_ : 0, 1)}});
        }
        if (type == proto::RANKING_PLAYERS_TODAY) {
          ranking.own = getTxt("d00064") + rankText(reply.self_rank()) + "  " + getTxt("b00405") +
                        rankText(reply.self_best_exploit()) + "  " + getTxt("b00315") + "：" +
                        rankText(reply.self_exploit());
        } else if (type == proto::RANKING_PLAYERS_SEASON) {
          ranking.own = getTxt("d00064") + rankText(reply.self_rank()) + "  " + getTxt("b00315") + "：" +
                        rankText(reply.self_exploit());
        } else {
          ranking.own = getTxt(type == proto::RANKING_GUILDS_TODAY    ? "b00400"
                               : type == proto::RANKING_GUILDS_SEASON ? "b00411"
                                                                      : "b00401");
        }
        add(type, reply.page_index(), ranking);
      },
      refused(type), {.safeToRepeat = true});
}

void SociatyRankUI::takeAward(int type, MMSButton& button) {
  proto::WarRankPrizeReq request;
  request.set_rank_type(type);
  // The type comes from the reply, not from the tab: the player may have changed tabs meanwhile,
  // and awardTaken() redraws only when that type is on show.
  spend<proto::WarRankPrizeRes>(button, request, this, [this](const proto::WarRankPrizeRes& reply) {
    if (reply.prizeentries_size()) showRewards(reply.prizeentries());
    awardTaken(reply.rank_type());
  });
}

// --- the second war

void GuildBattleRankUI::ctor(const OpenArgs& data) {
  WarRankUI::ctor(data, true, {{Players, "w03036", "w03036", "w03030"}, {Guilds, "w03028", "w03028", "w03030"}},
                  "sparda_rank");
}

void GuildBattleRankUI::ask(int type, int page) {
  if (type == Players) {
    proto::WarPlayersReq2 request;
    request.set_page_index(page);
    g_socketManager->request<proto::WarPlayersRes2>(
        request, this,
        [this, page](const proto::WarPlayersRes2& reply) {
          Ranking ranking{.own = getTxt("w03034") + placeText(reply.self_rank()) + "  " + getTxt("w03035") +
                                 toText(reply.self_exploit()) + "  " + getTxt("w03031"),
                          .ownRank = reply.self_rank(),
                          .prizeFactor = reply.has_prize_fix() ? reply.prize_fix() : 1,
                          .isComplete = reply.players_size() < kRanksOnPage};
          size_t rank = size_t(page) * kRanksOnPage;
          for (auto& player : reply.players()) ranking.rows.push_back(playerRow(player, ++rank));
          add(Players, page, ranking);
        },
        refused(Players), {.safeToRepeat = true});
    return;
  }
  // The guilds come in a single reply, so page isn't sent, and the ranking goes in as page 0,
  // replacing the old one.
  g_socketManager->request<proto::WarGuildsRes2>(
      proto::WarGuildsReq2(), this,
      [this](const proto::WarGuildsRes2& reply) {
        Ranking ranking{.own = getTxt("w03031"), .prizeFactor = reply.has_prize_fix() ? reply.prize_fix() : 1};
        for (auto& guild : reply.guilds()) {
          int64_t rank = int64_t(ranking.rows.size()) + 1;
          // The own rank is the place in the list, counted from 1, of the first entry that matches
          // the own guild; later matches don't change it.
          if (!ranking.ownRank && isSame(guild.member(), ownGuild())) ranking.ownRank = rank;
          ranking.rows.push_back(
              {{.rank = rank, .name = guild.name(), .note = guild.district_name(), .value = toText(guild.exploit())}});
        }
        add(Guilds, 0, ranking);
      },
      refused(Guilds), {.safeToRepeat = true});
}

}  // namespace zaro
