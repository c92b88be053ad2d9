/*
 * Runs the screen on which the player picks a vocation and then one of its stages of the day. The
 * day kept in curDay_ decides which stages exist: updateDayShow() renews it and hideDetail()
 * repaints the three cards from it. A tap on a card calls showDetail(), which builds the panel of
 * stages, and stages_ being set or null tells the other methods which of the two views is up. A
 * tapped stage goes on to the detail window, unless the day has changed meanwhile.
 */
#include "features/trials/hero_try.h"

#include <algorithm>

#include "engine/action.h"
#include "model/role_data.h"
#include "proto/change.pb.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "shell/merchants.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/chat_bubble.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/scroll_arrows.h"

namespace zaro {
namespace {

constexpr float kCardsY = 344, kCardStep = 300;
constexpr Size kStages{720, 440}, kStage{210, 350};

// One stage: what it looks like, what it gives the heroes of its vocation, and whether the player may enter.
class HeroTryTypeLevelItem : public MMNode {
 public:
  // The player's level is read once here, so a stage that opens later shows it only when the panel
  // is built again.
  void ctor(const Row& trial, std::function<void()> click) {
    setContentSize(kStage);
    bool open = trial.integer("level") <= g_roleData->player.level;
    auto picture = createButton(g_load_ui + "hero_try_level_icon_" + trial.text("icon") + ".png", "",
                                {kStage.width / 2, kStage.height / 2}, "btn_trial_" + trial.text("entry"));
    picture->setPressScale(1.05f);
    picture->setEnabled(open);
    picture->setOnClickHandlerWithSound(std::move(click));
    addChild(picture);
    addChild(createMMLabel(trial.text("name"), 28, {kStage.width / 2, kStage.height - 40}, {.color = C3_YELLOW_GOLD}));
    constexpr std::pair<const char*, const char*> bonuses[] = {
        {"hp_rate", "c00198"}, {"atk_rate", "c00205"}, {"def_rate", "c00204"}};
    // The rows lie at 124, 96 and 68. y moves down even when a bonus is left out, so each bonus
    // keeps its own height on every stage; anything under one percent counts as none.
    float y = 124;
    for (auto& [column, attribute] : bonuses) {
      // A binary fraction like 0.29 is a little less than it says: it must not become 28.
      if (int64_t percent = int64_t(trial.number(column) * 100 + 1e-6)) {
        addChild(createMMLabel("+" + toText(percent) + "%", 22, {98, y}, {.anchor = {1, 0.5f}, .color = C3_GREEN}));
        addChild(createMMLabel(getTxt(attribute), 22, {108, y}, {.anchor = {0, 0.5f}}));
      }
      y -= 28;
    }
    if (!open)
      addChild(createMMLabel(getTxt("x03031", trial.integer("level")), 24, {kStage.width / 2, 30}, {.color = C3_RED}));
  }
};

}  // namespace

// --- a vocation's card

void HeroTryItem::ctor(int vocation, std::function<void(int)> click) {
  // The line of text stays empty until show() is called, which the screen does for all three cards
  // through hideDetail().
  id_ = vocation;
  std::string number = toText(vocation);
  button_ = createButton(g_load_ui + "hero_try_bg_" + number + ".png", "", {}, "btn_vocation_" + number);
  button_->setPressScale(1.1f);
  button_->setOnClickHandlerWithSound([vocation, click = std::move(click)] { click(vocation); });
  addChild(button_);
  figure_ = add_img(g_load_ui + "hero_try_type_" + number + ".png", "", button_->width() / 2,
                    button_->height() / 2 + 22, button_.get());
  line_ = createMMLabel("", 24, {button_->width() / 2, 40}, {.maxWidth = button_->width() - 30});
  button_->addChild(line_);
}

// Three states: closed, open and selected. A closed card takes its text by vocation, so id_ must
// be 1 to 3: vocation 2 reads closed[1], "x03026". Selected wins over open for text and colour.
void HeroTryItem::show(bool open, bool selected) {
  constexpr const char* closed[] = {"x03025", "x03026", "x03027"};
  button_->setEnabled(open, false);
  figure_->setGrey(!open);
  line_->setText(selected ? getTxt("x03037", getTxt("all0100" + toText(id_)))
                          : getTxt(open ? "x03028" : closed[id_ - 1]));
  line_->setColor(open && !selected ? C3_GREEN : C3_WHITE);
}

// The running move is stopped first; otherwise two quick taps would leave two moves pulling the
// card to different places.
void HeroTryItem::moveTo(Vec2 place) {
  stopAllActions();
  runAction(act::ease(Ease::SineOut, act::moveTo(0.2f, place)));
}

// --- the screen

void HeroTryTypeUI::ctor(const OpenArgs& data) {
  uiLayerBg = "angel_train_type_bigBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true, .alwaysOpen = true});
  auto title = add_img(g_load_ui + "train_type_select_titleBg.png", "", width() / 2, height() - 118, this);
  title->addChild(createMMLabel(getTxt("x03001"), 30, {title->width() / 2, title->height() / 2}, {.color = C3_GOLD}));
  for (int vocation = 1; vocation <= 3; ++vocation) {
    auto& item = itemList_[size_t(vocation) - 1];
    item = make<HeroTryItem>(vocation, [this](int tapped) { onClickTypeItem(tapped); });
    item->setPosition(placeOf(vocation));
    addChild(item);
  }
  // Must come after the loop, since hideDetail() dereferences all three cards.
  updateDayShow();
  dispatchEvent(MYSTERY_IS_COME_EVENT);
  updataDoubleAlert(true);
  addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &HeroTryTypeUI::onDoubleChange);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &HeroTryTypeUI::onRecord);
  if (!*g_heroTrials) g_heroTrials->ask();
}

// The screen is reset only if the day has changed, so a login on the same day leaves an open panel
// of stages alone.
void HeroTryTypeUI::onRecord() {
  if (trialDay() != curDay_) updateDayShow();
}

// Goes by curDay_ and not by the present day, so cards and panel agree until updateDayShow() runs.
// The sort matters to showDetail(), which takes the open stages to be the first ones in the list.
RowList HeroTryTypeUI::stagesOf(int vocation) const {
  RowList stages = g_dataManager->getTableByTwo("herotrials_stage_info", "vocation", vocation, "weekday", curDay_);
  std::stable_sort(stages.begin(), stages.end(),
                   [](auto& a, auto& b) { return a.integer("level") < b.integer("level"); });
  return stages;
}

// Vocation 2 stands in the middle, 1 is 300 to the left and 3 is 300 to the right.
Vec2 HeroTryTypeUI::placeOf(int vocation) const { return {width() / 2 + float(vocation - 2) * kCardStep, kCardsY}; }

// curDay_ has to be set first: hideDetail() asks stagesOf() for each card, and that reads it.
void HeroTryTypeUI::updateDayShow() {
  curDay_ = trialDay();
  hideDetail();
}

// While the panel is open, the one visible card serves as a way back. Otherwise the tapped card
// moves to the place of vocation 1, whichever it is, to make room for the panel on its right.
void HeroTryTypeUI::onClickTypeItem(int vocation) {
  if (stages_) return hideDetail();
  vocationId_ = vocation;
  for (int i = 1; i <= 3; ++i) itemList_[size_t(i) - 1]->setVisible(i == vocation);
  auto& item = *itemList_[size_t(vocation) - 1];
  item.show(true, true);
  item.moveTo(placeOf(1));
  showDetail();
}

// Also paints the first state of the screen, when there is no panel to remove. A vocation without
// stages on curDay_ gets a closed card.
void HeroTryTypeUI::hideDetail() {
  if (stages_) stages_->removeFromParent();
  stages_ = nullptr;
  for (int i = 1; i <= 3; ++i) {
    auto& item = *itemList_[size_t(i) - 1];
    item.setVisible(true);
    item.show(!stagesOf(i).empty(), false);
    item.moveTo(placeOf(i));
  }
}

void HeroTryTypeUI::showDetail() {
  constexpr float gap = 5, edge = 40, strip = kStages.width - 2 * edge;
  stages_ = make<MMNode>();
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kStages, {0, 0});
  stages_->addChild(ground);
  auto list = make<MMScrollPanel>(edge, 72.f, strip, kStage.height, false);
  int lastOpen = 0, count = 0;
  for (auto& trial : stagesOf(vocationId_)) {
    ++count;
    // By the sorting, this ends as the number of open stages, or 0 if the player's level is too
    // low for all of them.
    if (trial.integer("level") <= g_roleData->player.level) lastOpen = count;
    // The row is captured by value because the list it comes from is gone after the loop, long
    // before a tap.
    list->addScrollNode(make<HeroTryTypeLevelItem>(trial, [this, trial] { onClickLevelItem(trial); }),
                        count > 1 ? gap : 0);
  }
  stages_->addChild(list);
  addScrollArrows(*list);
  // The last open one stands at the right edge.
  float offset = std::min(0.f, strip + gap - float(lastOpen) * (kStage.width + gap));
  // With four open stages the offset is 640 + 5 - 4 * 215 = -215, one stage and its gap to the
  // left. Three fill the strip exactly and give 0; with fewer the sum is positive and is cut to 0,
  // so the list doesn't start with a hole.
  list->setScrollMoveHdr(offset, 0);
  auto tries = make<TriesLine>(kHeroTriesTexts, [vocation = vocationId_] { return heroTries(vocation); });
  tries->setPosition(kStages.width / 2, 38);
  stages_->addChild(tries);
  // Starts beyond the right edge and slides in. Its y is 344 - 220 = 124, which puts its middle
  // level with the cards.
  stages_->setPosition(width() + 40, kCardsY - kStages.height / 2);
  stages_->runAction(act::ease(Ease::BackOut, act::moveTo(0.3f, {width() / 2 - 134, stages_->y()})));
  addChild(stages_);
}

// The panel may have been left open past the change of day. Then its stages are no longer on
// offer, so the player is told and the cards are repainted instead.
void HeroTryTypeUI::onClickLevelItem(const Row& trial) {
  if (trialDay() != curDay_) {
    g_alertManager->floatMsg(getTxt("x03033"));
    return updateDayShow();
  }
  // A trial whose level_stage has no row in stage_info does nothing when tapped.
  if (g_dataManager->getRow("stage_info", trial.integer("level_stage"), "entry"))
    g_systemEventManager->openUI(UI_HERO_TRAIN_DETAIL, HeroTryOpen{.trial = int(trial.integer("entry"))});
}

// The first step back closes the panel, the next one leaves the screen.
void HeroTryTypeUI::onBackHandler() {
  if (stages_) hideDetail();
  else onCloseHandler();
}

// --- times of double rewards

void HeroTryTypeUI::show() {
  BaseUI::show();
  showParts(true);
}

// Hides the tip about double rewards and the stages, which the next window would cover only in part.
void HeroTryTypeUI::hide() {
  BaseUI::hide();
  showParts(false);
}

// The state is remembered as well as applied, because a notification can create a new tip while
// another window covers this screen; updataDoubleAlert() then makes it hidden.
void HeroTryTypeUI::showParts(bool shown) {
  partsShown_ = shown;
  for (Node* part : {doubleTip_.get(), stages_.get()})
    if (part) part->setVisible(shown);
}

// The old tip goes first, so repeated calls never leave two. A new one needs all three: the switch
// on, tellsDouble_ and a present time within the period of the player's record.
void HeroTryTypeUI::updataDoubleAlert(bool on) {
  if (doubleTip_) doubleTip_->removeFromParent();
  doubleTip_ = nullptr;
  auto& period = g_roleData->record().hero_double_switch();
  if (!on || !tellsDouble_ || !inPeriod(period)) return;
  doubleTip_ = make<MMActivityTips>(ActivityPeriod{period.title(), period.content(), period.s_time(), period.e_time()});
  doubleTip_->setPosition(width() / 2 + 60, 77);  // announcements run below
  doubleTip_->setVisible(partsShown_);
  addChild(doubleTip_);
}

// The third value is the switch. A notification with fewer values counts as off and removes the
// tip.
void HeroTryTypeUI::onDoubleChange(const proto::ChangeNotification& change) {
  updataDoubleAlert(change.data_size() > 2 && change.data(2) == 1);
}

}  // namespace zaro
