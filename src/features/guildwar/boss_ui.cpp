/*
 * Leads the player from the guild's gate to its boss and on to the rewards for damage, in three
 * windows. DemonBoss shows the guilds and the boss cards, and opens the boss's window once a fresh
 * answer confirms the guild's boss. BossInfoUI shows team, time and attempts, and opens the
 * line-up or BossAwardUI. The windows share the answer kept for each war and the reward state in
 * g_roleData, which BossInfoUI::onTold writes and BossAwardUI reads. The war picks tables, service
 * and follow-up windows through kindOf.
 */
#include "features/guildwar/boss_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/guild_share.h"
#include "features/guildwar/war_entry.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "tables/npc_group.h"
#include "widgets/alert_manager.h"
#include "widgets/damage_award.h"
#include "widgets/drop.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/rank_row.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"
#include "widgets/team_slot.h"

namespace zaro {
namespace {

// The ranking only reads and passes true for safeToRepeat. Claiming a prize keeps the default of
// false, since it changes what the player owns.
RequestOptions on(War war, bool safeToRepeat = false) {
  return {.safeToRepeat = safeToRepeat, .service = kindOf(war).service};
}

constexpr int kWithoutMines = 8;  // guilds without mines have the last place's flag and colour

// "第1-2名"
std::string bandOf(const Row& boss) {
  int64_t high = boss.integer("high_mine_ranking"), low = boss.integer("low_mine_ranking");
  // A band of one place, such as 3 to 3, is written with a single number; 1 to 2 gets the text
  // with both.
  return high == low ? getTxt("f00205", high) : getTxt("f00206", high, low);
}

std::string bossPicture(const Row& boss) {
  // An empty row, for a rank that has no boss, gets picture 1000.
  return g_load_ui + "sociatyBattle/BossEnter/" + (boss ? boss.text("boss_image") : "1000") + ".png";
}

std::string nameOf(const Row& boss) {
  return boss.text("boss_name").empty() ? getTxt("f00204") : boss.text("boss_name");
}

}  // namespace

// --- the gate

void DemonBoss::ctor(const OpenArgs& data) {
  constexpr Size kWindow{1010, 600};
  open_ = data.getOr<BossGateOpen>();
  WarWindow::ctor(data, kWindow, getTxt("f00197"));
  guilds_ = make<Node>();
  bosses_ = make<Node>();
  addChild(guilds_);
  addChild(bosses_);
  addGuilds();
  addBosses();
  // Comes after both halves are built, as it only switches which one is visible. The bosses come
  // first if there are no guilds to list or the attack has begun.
  updateView(open_.gate.guilds().empty() || open_.gate.attack_time() < g_timeManager->getTime());
}

// The next visit asks anew: the guild's rank decides on the boss.
void DemonBoss::onExit() {
  // The entry can be gone by the time the window closes, hence the check.
  if (g_warEntry) g_warEntry->boss(open_.war).forget();
  BaseUI::onExit();
}

void DemonBoss::updateView(bool showList) {
  guilds_->setVisible(!showList);
  bosses_->setVisible(showList);
}

void DemonBoss::onBackHandler() {
  // From the cards, back leads to the guilds if there are any; without them, or from the guilds
  // themselves, it closes the window.
  if (bosses_->isVisible() && open_.gate.guilds_size()) updateView(false);
  else BaseUI::onBackHandler();
}

// Who goes to war, in the order of their mines; a guild's place there decides whom it meets.
void DemonBoss::addGuilds() {
  // Also guards guilds[0] further down, which needs at least one guild.
  if (open_.gate.guilds().empty()) return;
  add_txt(24, getTxt("w02002"), width() / 2, 506, guilds_.get(), {.maxWidth = 900});
  add_img(bossPicture(bossOf(open_.war, open_.rank)), "", 210, 332, guilds_.get())->setScale(1.3f);
  auto time = add_txt(24, "", 210, 156, guilds_.get(), {.color = C3_YELLOW_GOLD});
  auto enter = add_btn(g_load_ui + "btn/btn_red_big.png", "btn_bosses", 210, 96, guilds_.get(), getTxt("f00202"), 30);
  enter->setOnClickHandlerWithSound([this] { updateView(true); });
  // Used in two ways: at the end of the countdown, or at once if the time has passed already. The
  // button works before that too; only its title changes.
  auto arrived = [time = time.get(), enter = enter.get()] {
    time->setText(getTxt("f00198"));
    enter->setTitle(getTxt("f00201"));
  };
  if (open_.gate.attack_time() >= g_timeManager->getTime()) {
    time->countDown(open_.gate.attack_time(), {.format =
                                                   [](int64_t left) {
                                                     // Minutes aren't carried over into hours: 125
                                                     // seconds give 02 and 05, and 3725 give 62 and 05.
                                                     return getTxt("f00199") + format("%02d", int(left / 60)) +
                                                            getTxt("c00164") + format("%02d", int(left % 60)) +
                                                            getTxt("f00200");
                                                   },
                                               .finished = arrived});
  } else {
    arrived();
  }

  add_txt(28, getTxt("f00203"), 690, 462, guilds_.get(), {.color = C3_YELLOW_GOLD});
  auto list = createListView(440, 40, SociatyBattleSituationItem::kSize.width, 396);
  list->setCellSize(SociatyBattleSituationItem::kSize);
  std::vector<proto::WarGuild> guilds(open_.gate.guilds().begin(), open_.gate.guilds().end());
  // The first guild has the most mines because the list comes sorted by them. The sum in all
  // serves only while no war is known.
  int most = guilds[0].mines(), all = 0;
  for (auto& guild : guilds) all += guild.mines();
  if (auto* war = firstWar()) all = war->totalMines;  // some are nobody's
  list->reloadByData(guilds, [=](const proto::WarGuild& guild, int index) {
    // With 5, 3, 0 and 0 mines the places are 1, 2, 8 and 8.
    return make<SociatyBattleSituationItem>(GuildShare{.place = guild.mines() ? index + 1 : kWithoutMines,
                                                       .name = guild.name(),
                                                       .mines = guild.mines(),
                                                       .most = most,
                                                       .all = all});
  });
  guilds_->addChild(list);
}

void DemonBoss::addBosses() {
  constexpr Size kCard{273, 430};
  auto panel = make<MMScrollPanel>(55, 50, 900, 440, false);
  bosses_->addChild(panel);
  // Read once for all cards. If the attack begins while they are shown, the buttons stay as they
  // are, and challenge looks at the time again.
  bool waits = open_.gate.attack_time() > g_timeManager->getTime();
  int index = 0;
  Row own = bossOf(open_.war, open_.rank);
  for (auto& boss : g_dataManager->getWholeTable(kindOf(open_.war).bosses)) {
    auto card = make<Node>();
    card->setContentSize(kCard);
    float middle = kCard.width / 2;
    std::string folder = g_load_ui + "sociatyBattle/BossEnter/";
    // The three backgrounds take turns: cards 0, 1 and 2 get panels 1, 2 and 3, and card 3 starts
    // over.
    card->addChild(
        createScale9Sprite(folder + "panel" + toText(index % 3 + 1) + ".png", {30, 30, 30, 30}, kCard, {0, 0}));
    add_img(bossPicture(boss), "", middle, 306, card.get());
    add_img(folder + "list/title_bg.png", "", middle, kCard.height - 26, card.get());
    add_txt(26, nameOf(boss), middle, kCard.height - 26, card.get(), {.maxWidth = 220});
    add_txt(22, bandOf(boss), middle, 170, card.get(), {.color = C3_YELLOW_GOLD});
    add_txt(22, getTxt("c00071"), 60, 126, card.get());
    auto reward = [&](DropRecord what, float x) {
      auto icon = make<MMDropItem>(what);
      icon->setScale(0.5f);
      icon->setPosition(x, 99);
      card->addChild(icon);
    };
    // The first reward is optional and depends on award_item0, though its icon comes from another
    // column. The second is shown on every card.
    if (boss.integer("award_item0")) reward({ITEM_TYPE, int(boss.integer("show_award_icon0"))}, 100);
    reward({int(boss.integer("show_award_icon1"))}, 170);
    auto button = add_btn(g_load_ui + "btn/btn_red_big.png", "btn_boss_" + toText(index + 1), middle, 54, card.get(),
                          getTxt("c00001"), 28);
    button->setScale(0.85f);
    // Before the attack every card can be pressed, but only tells its band of ranks. Afterwards
    // just the guild's own boss can, and none if its rank has no boss.
    button->setEnabled(waits || (own && own.integer("level_stage") == boss.integer("level_stage")));
    button->setOnClickHandlerWithSound([this, button = button.get(), boss] { challenge(*button, boss); });
    // Cards 273 wide stand 308 apart, at 5, 313 and 621, which leaves gaps of 35. index moves on
    // here, so whatever needs this card's number must come before.
    card->setPosition(5 + 308 * float(index++), 5);
    panel->addContent(card);
  }
}

// A new day may have brought the guild another rank since the cards were shown.
void DemonBoss::challenge(MMSButton& button, const Row& boss) {
  auto tellBand = [boss] { g_alertManager->floatMsg(bandOf(boss)); };
  if (open_.gate.attack_time() > g_timeManager->getTime()) return tellBand();
  auto off = button.hold();
  auto& told = g_warEntry->boss(open_.war);
  // Without this, ask could answer from what is already known, and a changed rank would go
  // unnoticed.
  told.forget();
  told.ask(
      [off, boss, tellBand, war = open_.war, &told] {
        // Compares stages and not ranks: a guild that moved within the same band still meets the
        // same boss. If the boss has changed, the player gets the card's band instead of the
        // window.
        if (bossOf(war, told->guildrank()).integer("level_stage") != boss.integer("level_stage")) return tellBand();
        g_systemEventManager->openUI(kindOf(war).bossInfo, BossOpen{war});
      },
      false, [off] {});
}

// --- the boss

void BossInfoUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{1160, 600};
  open_ = data.getOr<BossOpen>();
  uiLayerBg = "angel_train_type_bigBg";
  WindowOptions options = stageWindow(kWindow);
  options.resources = {true, true, false, true, false};  // the war costs no energy
  BaseUI::ctor(data, options);
  // Chosen once, before addTeam reads it. A later WAR_BOSS_TOLD renews times and rewards but not
  // the boss on display.
  boss_ = bossOf(open_.war, open_.told().guildrank());
  addTeam();
  addButtons();
  addEventListener(WAR_BOSS_TOLD, this, &BossInfoUI::onTold);
  // Fills the labels that addButtons left empty, so it must follow addButtons. Later news takes
  // the same way through the listener.
  onTold();
}

void BossInfoUI::addTeam() {
  auto ground = createScale9Sprite(g_load_ui + "coin_try_ui_boss_bg.png", {30, 30, 30, 30}, {560, 420}, {0, 0});
  ground->setPosition(570, 152);
  addChild(ground);
  auto picture = createSprite(bossPicture(boss_), 290, 338);
  picture->setScale(1.55f);
  addChild(picture);
  if (!boss_) return;
  addChild(createMMLabel(nameOf(boss_), 34, {290, 540}, {.color = C3_YELLOW_GOLD}));
  Row group = firstGroupOf(boss_.integer("level_stage"));
  if (!group) return;
  for (int i = 0; int unit : unitsOf(group)) {
    auto slot = make<CoinTryItem>(
        unit, TeamSlotStyle{.level = int(g_roleData->player.level), .faceAt = -1, .revealAfter = float(i) * 0.2f});
    // Two columns, filled from the bottom: units 0 to 2 stand at x 200 and the rest at 360, with y
    // at 84, 210 and 336. Unit 4 is thus at 360, 210. Each appears 0.2 seconds after the one
    // before.
    slot->setPosition(i < 3 ? 200.f : 360.f, 84 + float(i % 3) * 126);
    slot->setScale(1.1f);
    ground->addChild(slot);
    ++i;
  }
}

void BossInfoUI::addButtons() {
  award_ = add_btn(g_load_ui + "btn_big_green.png", "btn_award", 186, 76, this, getTxt("x02001"), 30);
  award_->setOnClickHandlerWithSound([this] { g_systemEventManager->openUI(kindOf(open_.war).bossAward, open_); });
  auto chest = add_img(g_load_ui + "level_box_ele.png", "", 6, award_->height() / 2 + 4, award_.get());
  // Three hops of falling height take 1.5 seconds; with the rest of 6.5 the chest moves every 8
  // seconds.
  chest->runAction(act::repeatForever(act::sequence(
      {act::jumpBy(0.5f, {}, 20, 1), act::jumpBy(0.5f, {}, 13, 1), act::jumpBy(0.5f, {}, 6, 1), act::delay(6.5f)})));
  auto ranking = add_btn(g_load_ui + "btn_big_green.png", "btn_ranking", 440, 76, this, getTxt("x05002"), 30);
  ranking->setOnClickHandlerWithSound([this, ranking = ranking.get()] { showRanking(*ranking); });
  fight_ = add_btn(g_load_ui + "des_img_challenge.png", "btn_challenge", 1060, 84, this);
  fight_->setOnClickHandlerWithSound([this] { challenge(); });
  for (auto& button : {award_, ranking, fight_}) button->setPressScale(1.2f);

  time_ = add_txt(26, "", 780, 100, this);
  times_ = add_txt(26, "", 780, 58, this);
}

void BossInfoUI::updateFightTime() {
  auto [start, end] = bossTime(open_.war);
  int64_t now = g_timeManager->getTime();
  // The start belongs to the open time and the end doesn't, so the two phases of the countdown
  // meet without a gap.
  bool open = start <= now && now < end;
  fight_->setGrey(!open);
  time_->setColor(open ? C3_WHITE : C3_RED1);
  if (now >= end) return time_->setText(getTxt("x05030"));
  const char* phase = now < start ? "x05054" : "x05055";
  // When a countdown ends, the method calls itself and picks the next phase. With a start at 100
  // and an end at 200, a visit at 50 counts down 50, then 100, and then shows the closing text,
  // where the chain stops.
  time_->countDown(now < start ? start : end,
                   {.format = [phase](int64_t left) { return getTxt(phase, getTimeStr5(left)); },
                    .finished = [this] { updateFightTime(); }});
}

void BossInfoUI::onTold() {
  const proto::WarBossRes& boss = open_.told();
  // Written before anything else, because the glow below and BossAwardUI both judge by it.
  g_roleData->guildBossAward = {.flags = boss.prize(), .damage = boss.alldamages()};
  updateFightTime();
  int left = boss.totaltimes() - boss.completedtimes();
  // Shows what is left and not what is used: 1 of 3 attempts made gives 2/3. Testing for less than
  // 1 also covers a count above the total.
  times_->setText(left < 1 ? getTxt("x05044") : getTxt("d00103") + toText(left) + "/" + toText(boss.totaltimes()));
  times_->setColor(left < 1 ? C3_RED1 : C3_WHITE);

  // Light behind the button says that there is something to take.
  if (glow_) glow_->removeFromParent();
  // Cleared before the return below, so that no removed sprite stays in glow_. Removing the old
  // one first keeps repeated news from piling up lights.
  glow_ = nullptr;
  if (!RoleData::gettable(g_roleData->guildBossAward, kindOf(open_.war).bossPrizes).count) return;
  glow_ = createSprite(g_load_ui + "level_box_circle.png", award_->x(), award_->y());
  glow_->runAction(act::repeatForever(act::rotateBy(5, 360)));
  addChild(glow_, -1);
}

void BossInfoUI::showRanking(MMSButton& button) {
  spend<proto::WarBossRankRes>(
      button, proto::WarBossRankReq(), this,
      [this](const proto::WarBossRankRes& reply) {
        std::vector<proto::WarBossFighter> fighters(reply.rankplayers().begin(), reply.rankplayers().end());
        // A stable sort leaves fighters with equal damage in the order the server sent.
        std::stable_sort(fighters.begin(), fighters.end(), [](auto& a, auto& b) { return a.damage() > b.damage(); });
        std::vector<RankEntry> entries;
        int64_t own = 0;
        for (auto& fighter : fighters) {
          // The rank is the place in the sorted list, so ties get different ranks: damages of 90,
          // 70 and 70 are ranks 1, 2 and 3.
          entries.push_back({.rank = int64_t(entries.size()) + 1,
                             .name = fighter.name(),
                             .note = "Lv." + toText(fighter.level()),
                             .value = toText(fighter.damage())});
          // The player is recognised by nickname. If he isn't in the list, own stays 0, a rank
          // that no entry has.
          if (fighter.name() == g_roleData->player.nickname) own = entries.back().rank;
        }
        auto panel = make<RankPanel>(entries, RankPanelStyle{.title = getTxt("f00151"), .ownRank = own});
        constexpr std::pair<const char*, float> kHeadings[] = {{"f00152", 104}, {"f00153", 230}, {"f00154", 720}};
        for (auto& [text, x] : kHeadings) add_txt(22, getTxt(text), x, 492, panel.get(), {.color = C3_GOLD});
        panel->show(*this);
      },
      {}, on(open_.war, true));
}

void BossInfoUI::challenge() {
  auto refuse = [](const char* why) { g_alertManager->floatMsg(getTxt(why), C3_YELLOW); };
  auto [start, end] = bossTime(open_.war);
  int64_t now = g_timeManager->getTime();
  // Attempts are checked before the time, so a player who has none left is told that even after
  // the end.
  if (open_.told().totaltimes() <= open_.told().completedtimes()) return refuse("x05028");
  if (now >= end) return refuse("x05030");
  if (now <= start) return refuse("x05057");
  g_systemEventManager->openUI(kindOf(open_.war).bossLine, open_);
}

// --- rewards for damage

void BossAwardUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{700, 590};
  open_ = data.getOr<BossOpen>();
  BaseUI::ctor(data, {.background = "", .backgroundSize = kWindow, .showResources = true, .alwaysOpen = true});
  showMask(true);
  auto title = add_img(g_load_ui + "cointrain_redbottom.png", "", kWindow.width / 2, kWindow.height - 44, this);
  title->addChild(
      createMMLabel(getTxt("x02002"), 36, {title->width() / 2, title->height() / 2 + 2}, {.color = C3_GOLD}));
  damage_ = createMMLabel("", 30, {kWindow.width / 2, kWindow.height - 106}, {.color = {8, 255, 218}});
  addChild(damage_);
  addChild(createMMLabel(getTxt("w02001"), 24, {kWindow.width / 2, kWindow.height - 142}, {.color = {198, 144, 108}}));
  // The item is the same for every row and depends on the boss of the guild's rank; the rows
  // differ in damage and number. At 0 the rows show the number without an icon.
  int item = int(bossOf(open_.war, open_.told().guildrank()).integer("award_item0"));
  list_ = createListView((kWindow.width - DamageAwardItem::kSize.width) / 2, 34, DamageAwardItem::kSize.width,
                         kWindow.height - 200);
  list_->setCellSize(DamageAwardItem::kSize);
  list_->reloadByData(
      g_dataManager->getWholeTable(kindOf(open_.war).bossPrizes), [this, item](const Row& award, int index) {
        // The row's index in the table is also the prize_index that claim sends, so the rows must
        // keep the table's order.
        auto row = make<DamageAwardItem>(g_roleData->guildBossAward, index, award.integer("damage"),
                                         [this, index](MMSButton& button) { claim(index, button); });
        float middle = DamageAwardItem::kSize.height / 2;
        if (item) {
          auto icon = make<MMPropItem>(item);
          icon->setScale(0.8f);
          // An icon at scale 0.8 is 0.8 of kSize high, so going down by 0.4 of it from the middle
          // centres the icon in the row.
          icon->setPosition(222, middle - MMDropItem::kSize * 0.4f);
          row->addChild(icon);
        }
        row->addChild(createMMLabel("x" + award.text("bonus_times"), 30, {322, middle}, {.anchor = {0, 0.5f}}));
        return row;
      });
  addChild(list_);
  addEventListener(WAR_BOSS_TOLD, this, &BossAwardUI::onTold);
  onTold();
}

// BossInfoUI, the screen below, has written the news into guildBossAward.
void BossAwardUI::onTold() {
  // Reads the shared state and not the answer itself, so BossInfoUI has to hear the news first, or
  // the old figures would be shown again.
  damage_->setText(getTxt("x05001") + toText(g_roleData->guildBossAward.damage));
  for (int i = 0; i < list_->count(); ++i)
    if (auto* item = list_->cell<DamageAwardItem>(i)) item->showState();
}

void BossAwardUI::claim(int index, MMSButton& button) {
  proto::WarBossPrizeReq request;
  request.set_prize_index(index);
  // The reply is only used to show the prizes. claim doesn't touch the row; onTold renews the
  // rows' states.
  spend<proto::WarBossPrizeRes>(
      button, request, this, [](const proto::WarBossPrizeRes& reply) { showRewards(reply.prizeentries()); }, {},
      on(open_.war));
}

}  // namespace zaro
