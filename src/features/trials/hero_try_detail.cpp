/*
 * Shows one hero stage before the fight, and in a second window the drops for each number of
 * stars. Both find their row through trialOf(), and the detail window hands its own data_ on to
 * the award and line-up windows, so all of them speak of the same trial. tryInfo_ is read first
 * because the panels, the tries and the check of the day depend on it. Whenever its weekday is no
 * longer today's, onRecord() leads back to the choice of trials.
 */
#include "features/trials/hero_try_detail.h"

#include "features/trials/fade_pages.h"
#include "features/trials/hero_try.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "tables/npc_group.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/skill_item.h"
#include "widgets/star_panel.h"
#include "widgets/team_slot.h"

namespace zaro {
namespace {

// The two panels share the width: the left one runs from 30 to 460, the enemies from 478 to 1130,
// which leaves 30 at the right edge as well.
constexpr Size kWindow{1160, 600}, kLeft{430, 408}, kEnemies{652, 408};
constexpr float kPanelY = 160;

// The row is empty if no trial has this entry; both windows test for that.
Row trialOf(const OpenArgs& data) {
  return g_dataManager->getRow("herotrials_stage_info", data.getOr<HeroTryOpen>().trial, "entry");
}

Ref<Node> inset(Size size, float x) {
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, size, {0, 0});
  ground->setPosition(x, kPanelY);
  return ground;
}

// Enemies are shown at the player's own level. Each place is revealed 0.2 seconds after the one
// before, so place 3 waits 0.6.
TeamSlotStyle enemyStyle(int place) {
  return {.level = int(g_roleData->player.level), .faceAt = -1, .revealAfter = float(place) * 0.2f};
}

// One enemy with all that is known of him.
Ref<Node> enemyPage(int enemy, int index) {
  // Everything that is read starts at this x; the slot and the caption of the skills are centred
  // on 112, to the left of it.
  constexpr float text = 200;
  auto page = make<Node>();
  page->setContentSize(kEnemies);
  Row npc = g_dataManager->getRow("npc_info", enemy, "entry");
  auto slot = make<CoinTryItem>(enemy, enemyStyle(index));
  slot->setPosition(112, 300);
  page->addChild(slot);
  auto vocation = createSprite(g_load_ui + "zaro_rolePanelUI/RoleListCarrerBg" + npc.text("vocation_id") + ".png", text,
                               348, {0, 0.5f});
  page->addChild(vocation);
  vocation->addChild(createMMLabel(getTxt("all0100" + npc.text("vocation_id")), 22, {90, vocation->height() / 2}));
  page->addChild(createMMLabel(npc.text("name"), 28, {text + 170, 348}, {.anchor = {0, 0.5f}, .maxWidth = 260}));
  page->addChild(
      createMMLabel(npc.text("description1"), 22, {text, 304}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  // Anchored at its top, the story grows downwards from 282 within a width of 652 - 200 - 30 =
  // 422. A long one comes close to the skills at 96.
  auto story = npc.text("description2") + "\n" + npc.text("description3");
  page->addChild(createMMLabel(story, 22, {text, 282},
                               {.dimensions = {kEnemies.width - text - 30, 0}, .anchor = {0, 1}, .color = C3_WHITE2}));
  page->addChild(createMMLabel(getTxt("x03032"), 24, {112, 96}));
  // Half an icon is added because the position is its middle; the first icon's left edge then
  // lines up with the text.
  float x = text + MMSkillItem::kSize / 2;
  for (const char* column : {"skill0", "skill1"}) {
    int64_t skill = npc.integer(column);
    // x advances only past icons that are drawn, so a missing first skill leaves no gap before the
    // second.
    if (skill <= 0) continue;
    auto icon = make<MMSkillItem>(int(skill));
    icon->setPosition(x, 96);
    page->addChild(icon);
    x += 100;
  }
  return page;
}

}  // namespace

void HeroTryDetailUI::ctor(const OpenArgs& data) {
  uiLayerBg = "arena_mainBigBg";
  tryInfo_ = trialOf(data);
  BaseUI::ctor(data, stageWindow(kWindow));
  showMask(true);
  // Without a row the window stays bare: no panels, no fight button, and no listener for logins.
  if (!tryInfo_) return;
  addRewards();
  addEnemies();
  addFight();
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &HeroTryDetailUI::onRecord);
}

// The day is checked each time the window comes up, since it may have changed while another screen
// lay above and onRecord() held back.
void HeroTryDetailUI::show() {
  BaseUI::show();
  onRecord();
}

// Reached from show(), from a login and from challenge(). It does nothing while the stage's
// weekday is today's.
void HeroTryDetailUI::onRecord() {
  // Screens above this one are left first; show() looks again.
  if (trialDay() == tryInfo_.integer("weekday") || g_systemEventManager->getFirstUI() != this) return;
  g_alertManager->floatMsg(getTxt("x03033"));
  onBackHandler();
}

void HeroTryDetailUI::addRewards() {
  auto ground = inset(kLeft, 30);
  addChild(ground);
  // Captures by reference, which is fine for a helper that is used only inside this method.
  auto heading = [&](const char* key, float y) {
    ground->addChild(createMMLabel(getTxt(key), 26, {24, y}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  };
  ground->addChild(
      createMMLabel(getTxt("x03001") + "·" + tryInfo_.text("name"), 30, {kLeft.width / 2, 372}, {.color = C3_GOLD}));
  heading("x03004", 322);
  ground->addChild(createMMLabel(getTxt("x03005"), 24, {24, 300},
                                 {.dimensions = {kLeft.width - 48, 0}, .anchor = {0, 1}, .color = C3_WHITE2}));
  heading("x03006", 216);
  DropList drops(int(tryInfo_.integer("three_star_drops")));
  // Only the first two drops for three stars are shown here; the button below opens the window
  // with the full lists.
  if (drops.size() > 2) drops.resize(2);
  auto row = make<MMDropGroup>(drops, DropGroupStyle{.toLeft = true});
  row->setPosition(24, 138);
  ground->addChild(row);
  auto all =
      add_btn(g_load_ui + "btn_blue.png", "btn_all_rewards", kLeft.width / 2, 42, ground.get(), getTxt("x03007"));
  all->setPressScale(1.2f);
  all->setOnClickHandlerWithSound([this] { g_systemEventManager->openUI(UI_HERO_TRAIN_AWARD, data_); });
}

void HeroTryDetailUI::addEnemies() {
  auto ground = inset(kEnemies, 478);
  addChild(ground);
  Row group = firstGroupOf(tryInfo_.integer("level_stage"));
  // A stage without a group of enemies keeps the empty panel.
  if (!group) return;
  auto pages = make<FadePages>(kEnemies);
  auto all = make<Node>();
  all->setContentSize(kEnemies);
  pages->addPage(all);
  int enemies = 0;
  // Two counters run here. i counts places and also moves past empty ones, while enemies counts
  // only the pages. For units 5, 0, 7 the last one is place 2 on the common page, but its own page
  // has index 1 and so reveals it sooner.
  for (int i = 0; int enemy : unitsOf(group)) {
    auto slot = make<CoinTryItem>(enemy, enemyStyle(i));
    // Places 0 to 2 form the left column at x 246, the others the right one at x 406, from top to
    // bottom at 334, 212 and 90. Place 4 is therefore at 406, 212.
    slot->setPosition(kEnemies.width / 2 + (i < 3 ? -80.f : 80.f), 334 - float(i % 3) * 122);
    all->addChild(slot);
    if (enemy > 0) pages->addPage(enemyPage(enemy, enemies++));
    ++i;
  }
  // The page with all enemies is put up before the pages begin to change by themselves.
  pages->showByIndex(0, false);
  pages->autoChangeIndex();
  ground->addChild(pages);
}

void HeroTryDetailUI::addFight() {
  auto fight = add_btn(g_load_ui + "des_img_challenge.png", "btn_challenge", kWindow.width - 110, 84, this);
  fight->setPressScale(1.2f);
  fight->setOnClickHandlerWithSound([this] { challenge(); });
  int vocation = int(tryInfo_.integer("vocation"));
  // The line of tries greys the button through a plain pointer. Both are children of this window;
  // whoever takes the button out earlier must take the line out too. The vocation is copied, so
  // its callback needs nothing from the window.
  tries_ = make<TriesLine>(
      kHeroTriesTexts, [vocation] { return heroTries(vocation); },
      [button = fight.get()](bool mayTry) { button->setGrey(!mayTry); }, WaitPlace::Below);
  tries_->setPosition(kWindow.width / 2, 84);
  addChild(tries_);
  if (!*g_heroTrials) g_heroTrials->ask();  // a fight has changed it
}

// The day comes before the tries: a stage of another day can't be entered however many tries are
// left. The tries are asked again at the tap, whatever the button looked like.
void HeroTryDetailUI::challenge() {
  if (trialDay() != tryInfo_.integer("weekday")) return onRecord();
  if (tries_->mayTry()) g_systemEventManager->openUI(UI_HERO_TRY_LINE, data_);
}

// The choice of trials lies below, or it is opened anew after a fight.
void HeroTryDetailUI::onBackHandler() {
  onCloseHandler();
  g_systemEventManager->openUI(UI_HERO_TRAIN);
}

void HeroTryAwardUI2::ctor(const OpenArgs& data) {
  constexpr Size window{700, 600};
  constexpr float row = 146;
  Row trial = trialOf(data);
  BaseUI::ctor(data, {.background = "",
                      .backgroundSize = window,
                      .title = getTxt("x03008"),
                      .showResources = true,
                      .alwaysOpen = true});
  showMask(true);
  addChild(createMMLabel(getTxt("x03038"), 24, {window.width / 2, window.height - 98}, {.color = C3_YELLOW}));
  constexpr const char* columns[] = {"one_star_drops", "two_star_drops", "three_star_drops"};
  // Three stars stand on top. The rows start at 30, 176 and 322 and are 136 high, which leaves 10
  // between them; columns is indexed from 0, hence stars - 1.
  for (int stars = 3; stars >= 1; --stars) {
    auto ground =
        createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {window.width - 60, row - 10}, {0, 0});
    ground->setPosition(30, 30 + float(stars - 1) * row);
    addChild(ground);
    auto panel = make<MMStarPanel>(stars, StarStyle{.light = g_load_ui + "hero_train_progress_star.png"});
    panel->setPosition(96, ground->height() / 2);
    ground->addChild(panel);
    // Without a row the drop group is 0, and the window still shows its three rows of stars.
    auto drops = make<MMDropGroup>(DropList(trial ? int(trial.integer(columns[stars - 1])) : 0),
                                   DropGroupStyle{.toLeft = true, .scale = 0.94f});
    drops->setPosition(190, ground->height() / 2);
    ground->addChild(drops);
  }
}

}  // namespace zaro
