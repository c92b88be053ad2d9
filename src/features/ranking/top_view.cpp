/*
 * Shows five ladders behind tabs, with the player's own score and rank below. Selecting a tab
 * leads to requestTopData, which draws a stored answer at once or asks the server; receive stores
 * the reply and lets updateView draw it if that ladder is still the chosen one. type_ links these
 * steps, and serverDataList_ keeps one answer for each ladder, so a ladder already answered is not
 * asked for again on this screen. After a new login onRecord repeats the request if the chosen
 * ladder has no answer yet.
 */
#include "features/ranking/top_view.h"

#include "features/ranking/top_row.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "shell/open/player_card_open.h"
#include "shell/open/ranking_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

using enum proto::Ladder;

constexpr Size kWindow{1160, 600};
constexpr float kLeft = 246;  // of the ladder

// Everything updateView writes to is built before a tab is selected. The tabs must also come
// before the search at the end, because addTabs fills tabTypes_.
void TopView::ctor(const OpenArgs& data) {
  BaseUI::ctor(
      data, {.background = "", .backgroundSize = kWindow, .backButton = true, .closeButton = false, .resources = {}});
  add_img(g_load_ui + "top/top_title.png", "", kWindow.width / 2, kWindow.height - 6, this)->setZOrder(1);
  addTabs();
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40},
                                   {TopRightRow::kSize.width + 16, 492}, {0, 0});
  ground->setPosition(kLeft - 8, 66);
  addChild(ground);
  // The headings use the rows' own column positions, moved by kLeft: the first stands at 246 + 64
  // = 310. Their number must match the keys in updateView.
  for (float x : kTopColumns) {
    titles_.push_back(createMMLabel("", 22, {kLeft + x, 536}, {.color = C3_YELLOW_GOLD}));
    addChild(titles_.back());
  }
  list_ = createListView(kLeft, 74, TopRightRow::kSize.width, 440);
  list_->setCellSize(TopRightRow::kSize);
  addChild(list_);
  empty_ = createMMLabel(getTxt("b00055"), 38, {kLeft + TopRightRow::kSize.width / 2, 300}, {.color = C3_YELLOW_GOLD});
  addChild(empty_);
  score_ = createMMLabel("", 26, {kLeft + 10, 40}, {.anchor = {0, 0.5f}});
  rank_ = createMMLabel("", 26, {kLeft + TopRightRow::kSize.width - 10, 40}, {.anchor = {1, 0.5f}});
  addChild(score_);
  addChild(rank_);
  score_->setText(getTxt("b00085") + "0");  // until the server has told
  rank_->setText(getTxt("b00090") + "0");
  // Hidden until an answer has come, or the ladder would seem empty while the server is still
  // being asked.
  empty_->setVisible(false);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &TopView::onRecord);
  int type = data.getOr<RankingOpen>().type;
  auto at = std::find(tabTypes_.begin(), tabTypes_.end(), type);
  // Tabs count from 1 and tabTypes_ from 0: the stars at place 2 are tab 3. A type that no tab has
  // opens the first one. Nothing else in the constructor asks for data, so the first request hangs
  // on this selection.
  tabs_->setSelectIndex(at == tabTypes_.end() ? 1 : int(at - tabTypes_.begin()) + 1);
}

// The order of this table is the order on screen, and tabTypes_ is filled in step with the tabs:
// tab n belongs to tabTypes_[n - 1]. Add a ladder here, and check its headings in updateView.
void TopView::addTabs() {
  constexpr std::pair<int, const char*> tabs[] = {{LADDER_POWER, "btn_group"},
                                                  {LADDER_ARENA, "btn_area"},
                                                  {LADDER_STARS, "btn_only"},
                                                  {LADDER_GUILDS, "btn_amount"},
                                                  {LADDER_TOWER, "btn_god_pve"}};
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int now, int) { requestTopData(tabTypes_[size_t(now) - 1]); });
  float y = 500;
  for (auto& [type, key] : tabs) {
    std::string picture = g_load_ui + "top/" + key;
    tabTypes_.push_back(type);
    tabs_->addWidgetTab(make<MMSButton>(picture + "_n.png", 0.f, 0.f, "", picture + "_h.png"), key, 0, 0);
    // The tab just added is the last one, so the count is also its number.
    tabs_->getTab(tabs_->tabCount())->setPosition(126, y);
    y -= 84;
  }
  addChild(tabs_);
}

// type_ is set before anything else, since updateView draws by it and receive compares with it.
void TopView::requestTopData(int type) {
  type_ = type;
  if (serverDataList_.contains(type)) return updateView();
  RequestOptions question{.safeToRepeat = true};
  // The arena has its own pair of messages. Its type is passed on as a constant, while the other
  // ladders take it from the reply.
  if (type == LADDER_ARENA) {
    return g_socketManager->request<proto::ArenaLadderRes>(
        proto::ArenaLadderReq(), this, [this](const proto::ArenaLadderRes& reply) { receive(LADDER_ARENA, reply); }, {},
        question);
  }
  proto::RankingReq request;
  request.set_type(type);
  g_socketManager->request<proto::RankingRes>(
      request, this, [this](const proto::RankingRes& reply) { receive(reply.type(), reply); }, {}, question);
}

// Works for both kinds of reply, as it reads only fields they share. An answer is stored even if
// the player has moved on: ask for power, switch to the arena, and the late power answer waits in
// the map without touching the screen.
template <class Reply>
void TopView::receive(int type, const Reply& reply) {
  serverDataList_[type] = {reply.my_rank(), reply.my_score(), {reply.ladder_info().begin(), reply.ladder_info().end()}};
  if (type == type_) updateView();
}

// Call it only when type_ has an answer. The lookup would otherwise insert an empty one, and
// requestTopData would take that for the server's reply and not ask.
void TopView::updateView() {
  const Answer& answer = serverDataList_[type_];
  const char* counted = type_ == LADDER_POWER   ? "c05303"
                        : type_ == LADDER_ARENA ? "c05304"
                        : type_ == LADDER_TOWER ? "x07046"
                                                : "c05306";
  // One key for each column. For guilds the third and fourth differ, to match the swapped names in
  // TopRightRow.
  const char* keys[] = {"b00086", "c05300", type_ == LADDER_GUILDS ? "c05302" : "c05301",
                        type_ == LADDER_GUILDS ? "c05307" : "c05302", counted};
  for (size_t i = 0; i < titles_.size(); ++i) titles_[i]->setText(getTxt(keys[i]));
  // The click handler holds a copy of the row, because it runs long after the reference passed in
  // here is gone.
  list_->reloadByData(answer.rows, [this, type = type_](const proto::LadderRow& row, int) {
    return make<TopRightRow>(row, type, [this, row] { openCard(row); });
  });
  // The same list serves all the tabs, so it must not keep the scroll position of the one before.
  list_->jumpToTop();
  empty_->setVisible(answer.rows.empty());
  showOwn(answer);
}

// In the tower topScore has its own text for a score of 0. In the other ladders a score or rank
// that isn't above 0 shows the text for none. A row may say 1.2 with its unit where this line says
// 12345.
void TopView::showOwn(const Answer& answer) {
  bool tower = type_ == LADDER_TOWER;
  std::string none = getTxt("b00019"), score = none;
  if (tower) score = topScore(LADDER_TOWER, answer.score);
  else if (answer.score > 0) score = toText(answer.score);  // his own to the last point
  bool byPower = type_ == LADDER_POWER || type_ == LADDER_ARENA;
  score_->setText(getTxt(tower ? "x07049" : byPower ? "b00089" : "b00085") + score);
  rank_->setText(getTxt("b00090") + (answer.rank > 0 ? toText(answer.rank) : none));
}

// The player's own row opens nothing. Rows of the guild ladder don't come here, as they drop the
// click handler.
void TopView::openCard(const proto::LadderRow& row) {
  if (row.objid() == g_roleData->player.id) return;
  // The way back takes the type by value and doesn't hold this screen, so it works after the
  // screen has gone and opens the same ladder again.
  g_systemEventManager->openUI(
      UI_CHALLENGE_ROLEDETAILINFO,
      PlayerCardOpen{.player_id = row.objid(),
                     .nickname = row.nickname(),
                     .avatar = row.avatar(),
                     .avatar_type = row.avatar_type(),
                     .level = row.level(),
                     .rank = row.rank(),
                     .back = [type = type_] { g_systemEventManager->openUI(UI_TOP_VIEW, RankingOpen{.type = type}); }});
}

}  // namespace zaro
