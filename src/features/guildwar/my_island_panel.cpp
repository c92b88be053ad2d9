/*
 * Shows the mines the player holds in one war, as a list that slides in and out at the window's
 * left edge. refresh() asks the server of the war given to ctor(); the reply becomes a list of row
 * makers in updateList() or updateList2(), and showRows() hands these to the list. News from the
 * server, a timer and opening the panel lead back to refresh(). toggleOn is the logical state,
 * while behind_ is how far the drawn picture still lags behind the panel's real position.
 */
#include "features/guildwar/my_island_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/fielding_record_panel.h"
#include "features/guildwar/lead_panel.h"
#include "features/guildwar/mine_rows.h"
#include "features/guildwar/war_text.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/main_screen_events.h"
#include "tables/vip.h"
#include "tables/war_season.h"
#include "widgets/gui_creator.h"
#include "widgets/help_panel.h"
#include "widgets/list_refresh.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr float kWidth = 473;
constexpr float kSlide = 0.5f;

// The first VIP level that may hold more mines; 0 for none.
int vipWithMore(int mines) {
  // The columns are read upwards from level 0 and the first larger number wins: with 1, 1, 2, 3
  // mines for levels 0 to 3 and a limit of 2, the answer is 3. A missing row ends the loop at once
  // and gives 0.
  Row slots = g_dataManager->getRow("vip_info", VipRow::IslandMines, "entry");
  for (int vip = 0; slots && vip <= kTopVip; ++vip)
    if (slots.integer(vipColumn(vip)) > mines) return vip;
  return 0;
}

}  // namespace

// --- the panel

void SociatyBattleMyIslandPanel::ctor(War war) {
  war_ = war;
  setName("war_my_islands");
  Size size{kWidth, g_gameManager->winSize.height - 110};
  setContentSize(size);
  setTouchHandler(keepTouch);
  auto frame = createScale9Sprite(g_load_ui + "group_info_alertBg_1.png", {60, 60, 60, 60},
                                  {size.width + 30, size.height}, {0, 0});
  frame->setX(-30);
  addChild(frame, -1);
  auto lookAgain = [this] {
    if (toggleOn) refresh();
  };
  frame->schedule(lookAgain, 60);  // what the mines have yielded grows
  btnToggle = createButton(g_load_ui + "img_arrow_right.png", "", {size.width + 34, size.height / 2}, "btn_my_islands");
  btnToggle->setOnClickHandlerWithSound([this] { onTogglePanel(); });
  addChild(btnToggle);
  onBackKey(this, [this] { return close(); });
  btnShowRecord = createButton(g_load_ui + "btn/btn_blue.png", "", {size.width - 110, 50}, "btn_war_records",
                               getTxt("ad1_defendRecord"), 22);
  btnShowRecord->setScale(0.9f);
  btnShowRecord->setOnClickHandlerWithSound([this] { showRecords(); });
  addChild(btnShowRecord);
  list_ = createListView((kWidth - kMineRow.width) / 2 - 2, 88, kMineRow.width, height() - 116);
  list_->setCellSize(kMineRow);
  addChild(list_);
  if (war == War::First) {
    // awardTime exists in the first war alone, so updateList(), which writes to it, must not run
    // for the second.
    awardTime = createMMLabel("", 20, {24, 62}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 240});
    addChild(awardTime);
    addChild(createMMLabel(getTxt("x05080"), 20, {24, 34}, {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 240}));
    g_socketListener->addEventListener<proto::WarPrizeNtf>(this, &SociatyBattleMyIslandPanel::onNewPrize);
  } else {
    g_socketListener->addEventListener<proto::WarAttackedNtf>(this, &SociatyBattleMyIslandPanel::onAttacked);
  }
  addEventListener(WAR_TOLD, this, &SociatyBattleMyIslandPanel::refresh);
}

void SociatyBattleMyIslandPanel::show(const Owner& scene) {
  // onTogglePanel() moves the panel by a relative step of kWidth, so the panel has to start here,
  // with toggleOn false.
  setPosition(g_gameManager->getLeftBottomPos() + Vec2{-kWidth, 0});
  g_LayerManager->maskLayer->addChild(this, scene);  // over the chat
  refresh();
}

void SociatyBattleMyIslandPanel::onTogglePanel() {
  toggleOn = !toggleOn;
  float way = toggleOn ? kWidth : -kWidth;
  // The panel jumps to its end position at once and behind_ takes the opposite step, so the
  // picture stays where it was and then slides. Opening gives x +473 and behind_ -473, which runs
  // to 0. Closing again halfway, at behind_ -236.5, gives +236.5: the picture turns round from the
  // same spot, without a jump.
  setX(x() + way);
  behind_ -= way;
  // An unfinished slide has to end first, or two would write behind_ in turn.
  stopAllActions();
  auto slide = [this, from = behind_](float part) { behind_ = from * (1 - part); };
  runAction(act::ease(Ease::SineOut, act::follow(kSlide, slide)));
  btnToggle->setNormalPicture(g_load_ui + (toggleOn ? "img_arrow_left.png" : "img_arrow_right.png"));
  // What the panel covers is hidden at once, and shown again when the panel has slid away.
  performWithDelay(
      [this, on = toggleOn] {
        // If the panel is reopened within the half second after closing, toggleOn is true again,
        // so the late notice of false is dropped and can't uncover what the panel hides.
        if (on == toggleOn) dispatchEvent(sociaty_battle_myisland_show_change, on);
      },
      toggleOn ? 0 : kSlide);
  if (toggleOn) refresh();
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::visit(Renderer& renderer, const DrawState& parent) {
  DrawState sliding = parent;
  // Shifts the drawing alone; x() is already the end position, and touchHits() accepts both places
  // while the picture moves.
  sliding.world = parent.world * Affine{.tx = behind_};
  MMNode::visit(renderer, sliding);
}

bool SociatyBattleMyIslandPanel::close() {
  if (!toggleOn) return false;
  onTogglePanel();
  return true;
}

void SociatyBattleMyIslandPanel::refresh() {
  constexpr RequestOptions quietly{.noWait = true, .ownErrors = true, .safeToRepeat = true};
  if (war_ == War::First) {
    g_socketManager->request<proto::WarOwnMinesRes>(
        proto::WarOwnMinesReq(), this, [this](const proto::WarOwnMinesRes& reply) { updateList(reply); }, {}, quietly);
  } else {
    g_socketManager->request<proto::WarOwnMinesRes2>(
        proto::WarOwnMinesReq2(), this, [this](const proto::WarOwnMinesRes2& reply) { updateList2(reply); }, {},
        quietly);
  }
}

void SociatyBattleMyIslandPanel::updateList(const proto::WarOwnMinesRes& reply) {
  Rows rows;
  // Held mines come first, then a free row for each unused place, then the locked row: 2 mines
  // with a limit of 3 give 2 and 1. Each maker holds a copy of its mine, so it doesn't need the
  // reply to stay alive.
  for (auto& mine : reply.mines()) rows.push_back([this, mine] { return createMineRow(mine, this); });
  for (int i = reply.mines_size(); i < reply.occupy_limit(); ++i) rows.push_back([] { return createFreeRow({}); });
  if (int vip = vipWithMore(reply.occupy_limit())) rows.push_back([vip] { return createLockedRow(vip); });
  showRows(rows);
  if (!reply.award_time()) {
    // Without a time the old countdown has to stop, or it would go on writing over this text.
    awardTime->stopCountDown();
    return awardTime->setText(getTxt("ad1_timeAward1"));
  }
  awardTime->countDown(reply.award_time(),
                       {.format = [](int64_t left) { return getTxt("ad1_timeAward", getDurationText(left)); }});
}

void SociatyBattleMyIslandPanel::updateList2(const proto::WarOwnMinesRes2& reply) {
  constexpr int kEnough = 4;  // with fewer, as far as he may have more, the city reminds the player
  // With a limit of 6, 3 mines set the reminder and 4 don't; with a limit of 2, 2 mines are
  // enough.
  bool isFree = reply.mines_size() < std::min(kEnough, reply.occupy_limit());
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::GuildWarMine, isFree);
  std::vector<proto::WarOwnMine2> mines(reply.mines().begin(), reply.mines().end());
  std::stable_sort(mines.begin(), mines.end(),
                   [](auto& a, auto& b) { return islandRank(a.island_level()) > islandRank(b.island_level()); });
  Rows rows;
  for (auto& mine : mines) rows.push_back([mine] { return createMineRow(mine); });
  // While a place is left, the islands listed for the own guild follow, without those the player
  // already has a mine on. They may outnumber his free places, since each is a choice.
  if (auto* war = reply.mines_size() < reply.occupy_limit() ? secondWar() : nullptr) {
    for (auto& island : war->getGuildResIslandModelList(ownGuild())) {
      if (std::none_of(mines.begin(), mines.end(),
                       [&](auto& mine) { return mine.island() == island.integer("entry"); }))
        rows.push_back([island] { return createFreeRow(island); });
    }
  }
  showRows(rows);
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::showRows(const Rows& rows) {
  refreshList(*list_, rows, [](const std::function<Ref<Node>()>& make, int) { return make(); });
}

void SociatyBattleMyIslandPanel::updateRedPoints() {
  bool free = war_ == War::Second && g_roleData->btnDataManager.get(RedPointOf::GuildWarMine) > 0;
  btnToggle->showAlert(!toggleOn && (free || newRecords_));
  btnShowRecord->showAlert(newRecords_);
}

void SociatyBattleMyIslandPanel::onNewPrize(const proto::WarPrizeNtf& news) {
  // Sets the mark both ways: news with a prize of 0 clears it, while onAttacked() can only set it.
  newRecords_ = news.prize() > 0;
  updateRedPoints();
  refresh();  // one of the mines may have been attacked
}

void SociatyBattleMyIslandPanel::onAttacked(const proto::WarAttackedNtf&) {
  newRecords_ = true;
  updateRedPoints();
  refresh();
}

void SociatyBattleMyIslandPanel::showRecords() {
  spend<proto::WarRecordsRes>(*btnShowRecord, proto::WarRecordsReq(), this,
                              [this](const proto::WarRecordsRes& reply) {
                                // The first war's server tells by itself what still waits.
                                if (war_ == War::Second) newRecords_ = false;
                                // newRecords_ has to change before this, as closing redraws the
                                // red points through onTogglePanel().
                                close();
                                records_ = FieldingRecordPanel::open(war_, reply, this);
                              },
                              {}, {.service = kindOf(war_).service});
}

void SociatyBattleMyIslandPanel::showHelp() {
  std::string lastFights = getTimeStr7(lastWarFights(g_timeManager->today()));
  auto help = make<HelpPanel>(getTxt("ad1_helpTitle"),
                              getTxt(war_ == War::First ? "ad1_helpContent" : "war_help_second", lastFights), 84.f);
  auto again = createButton(g_load_ui + "btn/btn_green.png", "", {help->width() / 2, 72}, "btn_watch_video",
                            getTxt("ad1_watchVideo"), 22);
  again->setOnClickHandlerWithSound([this] {
    dispatchEvent(open_the_leadpageview_event);
    SocaityBattleLeadPanel::show(true, this);
  });
  help->addChild(again);
  help->show(*g_LayerManager->dragLayer, this);
}

}  // namespace zaro
