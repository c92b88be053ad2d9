/*
 * Builds the gold trial's window for one weekday: turning pages on the left, the boss team on the
 * right, buttons and tries below. The boss and the recommended heroes come from the same row of
 * gold_trails_recommend_info, found by the day. day_ keeps the day they were built for, and
 * onRecord replaces the whole window when it no longer fits. The award's glow is the part renewed
 * in place. The second screen lists the recommended heroes it is given.
 */
#include "features/trials/gold_try.h"

#include <algorithm>

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/main_screen_events.h"
#include "shell/open/level_line_open.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "tables/npc_group.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/team_slot.h"

namespace zaro {
namespace {

constexpr Size kWindow{1160, 600}, kPages{556, 408};
// Shared by the pages and the boss team, so that they stand on one line.
constexpr float kPanelY = 160;

// From Monday, 1, to Sunday.
int weekday() { return trialDay() ? trialDay() : 7; }

}  // namespace

int goldTryStage() {
  return int(g_dataManager->getRow("gold_trails_recommend_info", weekday(), "day").integer("stage"));
}

void GoldTryUI::ctor(const OpenArgs& data) {
  uiLayerBg = "angel_train_type_bigBg";
  BaseUI::ctor(data, stageWindow(kWindow));
  // Taken as trialDay gives it, with 0 for Sunday, since onRecord compares it with the same
  // function.
  day_ = trialDay();
  addPages();
  addBossTeam();
  addButtons();
  showAwardGlow();
  addEventListener(goldTryAwardGetted, this, &GoldTryUI::onAwardGetted);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &GoldTryUI::onRecord);
  // Set on the way back from a fight that brought gold.
  if (data.getOr<GoldTryOpen>().hasWonGold) dispatchEvent(GOLD_NOTICED);
}

// Each day brings another boss.
void GoldTryUI::onRecord() {
  // After a new login on the same day only the award can differ. If day_ is 1 and trialDay now
  // gives 2, pages, boss and heroes are out of date together.
  if (day_ == trialDay()) return showAwardGlow();
  g_alertManager->floatMsg(getTxt("x03033"));
  // Asked before closing, as afterwards this can't be the first window any more. If another one
  // was in front, nothing is opened over it.
  bool isOpen = g_systemEventManager->getFirstUI() == this;
  onCloseHandler();
  if (isOpen) g_systemEventManager->openUI(UI_COIN_TRAIN);
}

// --- pictures of the trial, and who does best today

void GoldTryUI::addPages() {
  auto pages = make<FadePages>(kPages);
  pages->setPosition(30, kPanelY);
  addChild(pages);
  for (int i = 1; i <= 3; ++i) {
    auto page = make<Node>();
    page->setContentSize(kPages);
    add_img(g_load_ui + "coin_try_ui_img_" + toText(i) + ".png", "", kPages.width / 2, kPages.height / 2, page.get());
    // The first two pages are mere pictures; the third carries the recommended heroes.
    if (i < 3) pages->addPage(page);
    else addRecommended(*pages, page);
  }
  pages->showByIndex(0, false);
  pages->autoChangeIndex();
}

// The recommended heroes come in one after the other each time their page comes up.
void GoldTryUI::addRecommended(FadePages& pages, const Ref<Node>& page) {
  Row today = g_dataManager->getRow("gold_trails_recommend_info", weekday(), "day");
  for (int i = 0; i < 10; ++i) {
    std::string column = "hero_icon" + toText(i);
    int64_t hero = today && today.has(column) ? today.integer(column) : 0;
    // Empty columns are skipped, so the heroes stand without gaps and the first three are the
    // first ones filled in.
    if (hero > 0) recommand_.push_back(int(hero));
  }
  float after = 0;
  std::vector<std::pair<Ref<Node>, float>> parts;  // and after how many seconds each comes in
  // Adds up the waits: the text comes at 0.3 seconds, three heroes at 0.4, 0.5 and 0.6, the button
  // at 0.8. With fewer heroes the button comes sooner.
  auto add = [&](const Ref<Node>& part, float wait) {
    page->addChild(part);
    parts.emplace_back(part, after += wait);
  };
  std::string text = today ? today.text("desc") : "";
  add(createMMLabel(text.empty() ? getTxt("x02005") : text, 30, {kPages.width / 2, 340},
                    {.color = C3_GOLD, .maxWidth = kPages.width - 60}),
      0.3f);
  // No more than three fit here, at 138, 278 and 418; the button below opens the whole list.
  for (size_t i = 0; i < recommand_.size() && i < 3; ++i) {
    auto slot = make<CoinTryItem>(recommand_[i], TeamSlotStyle{.ownedTick = true});
    slot->setPosition(kPages.width / 2 + (float(i) - 1) * 140, 220);
    add(slot, 0.1f);
  }
  auto all = createButton(g_load_ui + "coin_try_all_btn.png", "", {kPages.width / 2, 100}, "btn_all_heroes",
                          getTxt("x02008"), 28);
  all->setPressScale(1.2f);
  all->setOnClickHandlerWithSound([this] { g_systemEventManager->openUI(UI_COIN_TRAIN_RECOMMAND, recommand_); });
  add(all, 0.2f);
  // Runs each time the page comes up. Old actions are stopped first, or a fade left from the last
  // time could show a part too early.
  pages.addPage(page, [parts] {
    for (auto& [part, after] : parts) {
      part->stopAllActions();
      part->setOpacity(0);
      part->runAction(act::sequence({act::delay(after), act::fadeIn(0.1f)}));
    }
  });
}

// --- the boss team

void GoldTryUI::addBossTeam() {
  constexpr Size size{532, 408};
  auto ground = createScale9Sprite(g_load_ui + "coin_try_ui_boss_bg.png", {30, 30, 30, 30}, size, {0, 0});
  ground->setPosition(598, kPanelY);
  addChild(ground);
  Row group = firstGroupOf(goldTryStage());
  // Without a group the bare ground stays, with neither boss nor talk.
  if (!group) return;
  Row boss = strongestOf(group);
  auto painting = createSprite(g_load_assets + "img/half/" + boss.text("head_icon_id") + ".png", 140, 14, {0.5f, 0});
  // Fits the picture into 268 by 380 by the tighter side: 536 by 570 gives 0.5 and 0.67, so 0.5. A
  // picture without width is left alone, as it would divide by zero.
  if (painting->width() > 0) painting->setScale(std::min(268 / painting->width(), 380 / painting->height()));
  ground->addChild(painting);
  std::vector<Ref<CoinTryItem>> bossItems;
  for (int i = 0; int unit : unitsOf(group)) {
    TeamSlotStyle style{.level = int(g_roleData->player.level), .faceAt = -1, .revealAfter = float(i) * 0.2f};
    auto slot = make<CoinTryItem>(unit, style);
    // Two columns of three, filled from the bottom: the first three at x 320 and y 84, 204 and
    // 324, the fourth at x 448 and y 84.
    slot->setPosition(size.width - (i < 3 ? 212.f : 84.f), 84 + float(i % 3) * 120);
    ground->addChild(slot);
    bossItems.push_back(slot);
    ++i;
  }
  addChild(make<TeamTalk>(std::move(bossItems)));
}

// --- what the player does

void GoldTryUI::addButtons() {
  auto award = add_btn(g_load_ui + "btn_big_green.png", "btn_award", 200, 84, this, getTxt("x02001"), 30);
  award->setPressScale(1.2f);
  award->setOnClickHandlerWithSound([] { g_systemEventManager->openUI(UI_COIN_TRAIN_AWARD); });
  award->setZOrder(1);
  auto chest = add_img(g_load_ui + "level_box_ele.png", "", 6, award->height() / 2 + 4, award.get());
  // Jumps every eight seconds: 7.4 of waiting and 0.6 in the air.
  chest->runAction(act::repeatForever(act::sequence({act::delay(7.4f), act::jumpBy(0.6f, {}, 22, 2)})));

  auto fight = add_btn(g_load_ui + "des_img_challenge.png", "btn_challenge", kWindow.width - 110, 84, this);
  fight->setPressScale(1.2f);
  fight->setOnClickHandlerWithSound([this] {
    // tries_ is made only further down, but it is read at the tap, when it is there. The stage is
    // worked out at the tap as well.
    if (tries_->mayTry()) g_systemEventManager->openUI(UI_COIN_LINE, LevelLineOpen{.dstLevel = goldTryStage()});
  });
  tries_ =
      make<TriesLine>(kGoldTriesTexts, goldTries, [button = fight.get()](bool mayTry) { button->setGrey(!mayTry); });
  tries_->setPosition(kWindow.width / 2 + 120, 84);
  addChild(tries_);
}

void GoldTryUI::showAwardGlow() {
  // The old glow goes first, since this runs again after each award and login and would pile them
  // up.
  if (glow_) glow_->removeFromParent();
  glow_ = nullptr;
  if (!g_roleData->getCanGetGoldTryAward().count) return;
  glow_ = add_img(g_load_ui + "level_box_circle.png", "", 88, 88, this);
  glow_->runAction(act::repeatForever(act::rotateBy(5, 360)));
}

// --- all recommended heroes

void GoldTryRecommandUI::ctor(const OpenArgs& data) {
  constexpr Size window{640, 600};
  constexpr float cell = 180;
  BaseUI::ctor(data, {.background = "", .backgroundSize = window, .showResources = true, .alwaysOpen = true});
  showMask(true);
  auto title = add_img(g_load_ui + "arenaPlayerTopBg.png", "", window.width / 2, window.height - 52, this);
  title->addChild(createMMLabel(getTxt("x02007"), 30, {title->width() / 2, title->height() / 2}));
  // Three cells of 180 make 540, which leaves 50 on either side of the window.
  auto list = createListView((window.width - 3 * cell) / 2, 36, 3 * cell, 470);
  list->setRowNum(3);
  list->setCellSize({cell, cell});
  list->reloadByData(data.getOr<std::vector<int>>(), [](int hero, int) {
    auto place = make<Node>();
    place->setContentSize({cell, cell});
    auto slot = make<CoinTryItem>(hero, TeamSlotStyle{.name = true, .ownedTick = true});
    slot->setPosition(cell / 2, cell / 2 + 16);
    place->addChild(slot);
    return place;
  });
  addChild(list);
}

}  // namespace zaro
