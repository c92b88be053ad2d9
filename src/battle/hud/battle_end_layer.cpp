/*
 * Tells a battle's result as a chain of timed steps in which each one starts the next, until the
 * buttons stand. A victory goes from title to stars to one panel, a defeat from title to tips.
 * Boss, angel and experience panels pass through showAward, which leads to the buttons; the gold
 * panel and the tips go there directly. A step that doesn't call on leaves the player without a
 * way out. The steps share show_, taken over in ctor, and measure x from middle_.
 */
#include "battle/hud/battle_end_layer.h"

#include <cmath>

#include "engine/action.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/resource_panel.h"
#include "widgets/armature_box.h"
#include "widgets/guide_points.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/triumph.h"

namespace zaro {
namespace {

// From the bottom of the design.
constexpr float kTitleY = 618, kStarsY = 505, kPanelY = 400, kRolesY = 292, kDropsY = 34;
constexpr float kButtonX = 480, kButtonY = 70;  // from the middle, since narrow windows have less beside it
constexpr float kPanelWidth = 860;
constexpr int kDropsInRow = 8;
// A cell takes 125 * 0.82 = 102.5 pixels, so a full row of eight is 820 wide.
constexpr float kDropScale = 0.82f, kDropStep = BattleEndDropItem::kSize * kDropScale;
constexpr float kDropsEnd = 370;  // of the lowest row, from the middle: the buttons begin there

// The guide's steps that point at the return button, after the first victories at these stages.
constexpr std::pair<int, int> kGuideSteps[] = {{10000, 10160}, {10010, 10290}, {10011, 10330}};

struct StarPlace {
  Vec2 from;
  float scale;
};
// Meant for 1 to 3; whatever isn't 1 or 2 gets three places. The order is the order of appearance,
// so the large star in the middle comes last.
std::vector<StarPlace> starPlaces(int count) {
  if (count == 1) return {{{0, -10}, 1}};
  if (count == 2) return {{{-64, 0}, 0.85f}, {{64, 0}, 0.85f}};
  return {{{-120, 12}, 0.75f}, {{120, 12}, 0.75f}, {{0, -8}, 1}};
}

}  // namespace

void BattleEndLayer::ctor(BattleResultShow show) {
  MMNode::ctor();
  show_ = std::move(show);
  middle_ = g_gameManager->hSceneWidth;
  setContentSize({g_gameManager->sceneWidth, g_gameManager->sceneHeight});
  auto cover = make<ColorRect>(g_gameManager->winSize, Color{8, 14, 38}, 178.f);
  cover->setTouchHandler(keepTouch);
  add(cover, g_gameManager->getLeftBottomPos(), -10);
  // Starts clear and fades in to the 178 it was made with; the two numbers belong together.
  cover->setOpacity(0);
  cover->runAction(act::fadeTo(0.3f, 178));
}

void BattleEndLayer::onEnter() {
  MMNode::onEnter();
  onBackKey(this, [this] {
    // Until showOptionBtns has set the button, the back key does nothing, so it can't cut the
    // steps short.
    if (returnBtn_) clickReturn();
    return true;
  });
  g_mediaManager->stopBgMusic();
  g_mediaManager->playEffect(show_.win ? "SDE_UI_Dungeon_Win" : "SDE_UI_Dungeon_Lose");
  showEndEffect();
}

// Takes only steps without arguments. One that needs a value, such as showAward, goes through
// performWithDelay with a lambda.
void BattleEndLayer::later(float seconds, void (BattleEndLayer::*step)()) {
  performWithDelay([this, step] { (this->*step)(); }, seconds);
}

Ref<Node> BattleEndLayer::add(const Ref<Node>& node, Vec2 at, int z) {
  node->setPosition(at);
  addChild(node, z);
  return node;
}

// --- won or lost, and how well

void BattleEndLayer::showEndEffect() {
  Vec2 at{middle_, kTitleY};
  if (show_.win) {
    addTriumph(*this, at, -5);
    auto title = add(make<Sprite>(g_load_assets + show_.title), at, 5);
    title->setScale(2);
    title->runAction(act::ease(Ease::BackOut, act::scaleTo(0.5f, 1)));
  }
  auto effect = createEffect(show_.win ? "ui_eff_battle_win2" : "ui_eff_battle_lose");
  add(effect, at, -3);  // its rays stay behind the plates
  effect->playAnimation("body");
  if (show_.win) later(1.2f, &BattleEndLayer::showStars);
  else later(0.7f, &BattleEndLayer::showLose);
}

void BattleEndLayer::showStars() {
  // No stars count as 0 and more than 3 as 3, so starPlaces gets 1 to 3. With 0 the panel has to
  // be called right here, because otherwise the last star does it.
  int count = std::clamp(show_.star.value_or(0), 0, 3);
  if (!count) return showPanel();
  auto places = starPlaces(count);
  // The starts are spread over 0.6 seconds whatever the count: three stars come at 0, 0.2 and 0.4,
  // two at 0 and 0.3.
  for (int i = 0; i < count; ++i) {
    performWithDelay(
        [this, place = places[size_t(i)], last = i == count - 1] {
          auto star = createEffect("ui_eff_battle_star");
          star->setScale(place.scale);
          add(star, Vec2{middle_, kStarsY} + place.from, 6);
          g_mediaManager->playEffect("star_blink");
          // Registered before the animation is started, so its event can't be missed. Only the
          // last star leads on, or the panel would be built once for each star.
          if (last) star->registerMovementEvent("body", [this] { showPanel(); });
          star->playAnimation("body");
        },
        float(i) * 0.6f / float(count));
  }
}

void BattleEndLayer::showPanel() {
  // The order decides if more than one optional panel is set: gold before boss before angel, and
  // experience when there is none.
  if (show_.goldTry) showGoldTry();
  else if (show_.bossDamage) showBoss();
  else if (show_.angelTry) showAngelTry();
  else showExperience();
}

// --- what everybody learned

void BattleEndLayer::addPlate(float y, float height, float width) {
  auto plate = createScale9Sprite(g_load_ui + "fight_end_info_bg.png", {20, 20, 20, 20}, {width, height});
  add(plate, {middle_, y}, -1);
  plate->setScale(1, 0);
  plate->runAction(act::ease(Ease::BackOut, act::scaleTo(0.2f, 1, 1)));
}

void BattleEndLayer::showExperience() {
  // The fighters don't wait for the player's bar, which may still be moving after 0.3 seconds.
  later(0.3f, &BattleEndLayer::showRoles);
  // Without experience and gold the plate shrinks to 600. What is drawn from left + 610 on needs
  // one of the two, so nothing hangs over the edge.
  bool gains = show_.player.added > 0 || show_.gold > 0;
  float width = gains ? kPanelWidth : 600, left = middle_ - width / 2;
  addPlate(kPanelY, 76, width);
  // Created empty, because runExpBar tells the current level before it moves the bar.
  auto level = add_txt(30, "", left + 34, kPanelY, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_2});
  auto bar = make<MMProcessBar>(g_load_ui + "fight_end_exp_bar_bg.png", g_load_ui + "fight_end_exp_bar.png");
  add(bar, {left + 140 + bar->width() / 2, kPanelY});
  runExpBar(*bar, show_.player, "player_xp_for_next_level", [this, level, bar = bar.get()](int now) {
    level->setText("Lv." + toText(now));
    // Waits for the new level. As it can be told both at the lap and at the end, the child's name
    // shows whether the picture is already there.
    if (now == show_.player.level || now < show_.player.newLevel || childByName("levelUp")) return;
    auto mark = add_img(g_load_ui + "battle_level_up_txt.png", "levelUp", bar->x(), bar->y() + 4, this);
    mark->setScale(2);
    mark->runAction(act::ease(Ease::BackOut, act::scaleTo(0.25f, 1)));
  });
  if (show_.player.added > 0) {
    add(make<Sprite>(g_load_ui + "task_exp.png"), {left + 610, kPanelY})->setScale(0.8f);
    add_txt(25, "+" + toText(show_.player.added), left + 638, kPanelY, this, {.anchor = {0, 0.5f}});
  }
  if (show_.gold > 0) showGold(left + 735);
}

void BattleEndLayer::showGold(float x) {
  add_img(g_load_ui + "img/costIcon1.png", "", x, kPanelY, this)->setScale(0.9f);
  // With x at left + 735 the number begins at left + 763 and may take 86, so it ends at left +
  // 849, inside the plate of 860.
  add_txt(25, "+0", x + 28, kPanelY, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 86})
      ->rollText(show_.gold, 0.5f, {.format = [](int64_t number) { return "+" + toText(number); }});
}

void BattleEndLayer::showRoles() {
  constexpr float kStep = 125, kAngelGap = 30, kTurn = 0.15f;
  size_t angels = show_.angels.size(), count = angels + show_.heroes.size();
  // With nobody to show, the rewards are called at once, at the same height as after the fighters.
  if (!count) return showAward(kDropsY);
  if (show_.win && !show_.heroes.empty()) showStrongest();
  // The middle of the first portrait. Two angels and three heroes span 4 * 125 + 30 = 530, so the
  // first stands 265 left of the middle.
  float x = middle_ - (float(count - 1) * kStep + (angels ? kAngelGap : 0)) / 2;
  // x grows after i, so i == angels means that the next one is the first hero and the gap goes
  // before him. Without angels i is already 1 at the first test, and no gap appears.
  for (size_t i = 0; i < count; ++i, x += kStep + (i == angels ? kAngelGap : 0)) {
    performWithDelay(
        [this, i, angels, x] {
          Ref<Node> item =
              i < angels ? make<BattleEndAngelItem>(show_.angels[i].first, show_.angels[i].second)
                         : make<BattleEndHeroItem>(show_.heroes[i - angels].first, show_.heroes[i - angels].second);
          add(item, {x, kRolesY});
          item->setScale(0.5f);
          item->runAction(act::ease(Ease::BackOut, act::scaleTo(0.25f, 0.9f)));
        },
        float(i) * kTurn);
  }
  // One turn after the last fighter has started: five of them start at 0 to 0.6 seconds, the
  // rewards at 0.75.
  performWithDelay([this] { showAward(kDropsY); }, float(count) * kTurn);
}

// Needs at least one hero, which showRoles checks, because the result of max_element is
// dereferenced. Quality counts first, then stars, then the level after the fight; among equals the
// first in the list is taken.
void BattleEndLayer::showStrongest() {
  auto strength = [](auto& hero) { return std::tuple(hero.first.quality, hero.first.star, hero.second.newLevel); };
  auto& [face, change] = *std::ranges::max_element(show_.heroes, {}, strength);
  Vec2 corner = g_gameManager->getLeftBottomPos();
  auto half = add(createSprite(g_load_assets + "img/half/" + toText(face.head) + ".png"), corner + Vec2{60, 280}, -2);
  half->setOpacity(0);
  half->runAction(act::spawn({act::fadeIn(0.3f), act::ease(Ease::SineOut, act::moveBy(0.5f, {110, 0}))}));
}

// --- rewards

void BattleEndLayer::showAward(float y) {
  constexpr float kTurn = 0.15f;
  size_t count = show_.drops.size();
  if (!count) return showOptionBtns();
  // rows is the number of rows beyond the first: ten drops give 9 / 8 = 1, and the container below
  // becomes two rows high. The panel itself shows a single row.
  float rows = float((count - 1) / kDropsInRow), width = float(std::min(count, size_t(kDropsInRow))) * kDropStep;
  float x = middle_ - width / 2;
  // Only a row as low as the buttons has to end before them. Eight drops would reach from -410 to
  // 410 around the middle, so they move to -450 and end at 370.
  if (y < kButtonY) x = std::min(x, middle_ + kDropsEnd - width);
  auto panel = make<MMScrollPanel>(x, y, width, kDropStep);
  panel->setInnerContainerSize({width, (rows + 1) * kDropStep});
  addChild(panel);
  for (size_t i = 0; i < count; ++i) {
    performWithDelay(
        [this, i, rows, panel = panel.get()] {
          auto cell = make<BattleEndDropItem>(show_.drops[i]);
          // Heights count from the bottom, so the first row lies highest: with three rows their
          // lower edges are at 205, 102.5 and 0.
          float row = float(i / kDropsInRow), top = (rows - row) * kDropStep;
          cell->setAnchor(0.5f, 0.5f);
          cell->setScale(kDropScale);
          cell->setPosition((float(i % kDropsInRow) + 0.5f) * kDropStep, top + kDropStep / 2);
          panel->addContent(cell);
          // The first drop of each further row scrolls the panel to that row. With twenty drops,
          // the ninth moves it to -102.5 and the seventeenth to 0.
          if (i && i % kDropsInRow == 0) panel->setScrollMoveHdr(-top, 0.15f);
          cell->setScale(1.6f);
          cell->setOpacity(0);
          cell->runAction(act::spawn({act::fadeIn(0.15f), act::ease(Ease::BackOut, act::scaleTo(0.3f, kDropScale))}));
        },
        float(i) * kTurn);
  }
  // The last drop starts one turn before count * 0.15 and needs 0.3 seconds, so all have landed by
  // then. Ten drops give 1.8 seconds.
  float done = float(count) * kTurn + 0.3f;
  // Several rows go back to the top once they have been shown; the buttons don't wait for that.
  if (rows > 0) performWithDelay([panel] { panel->setScrollMoveHdr(panel->getScrollTopPos(), 0.3f); }, done + 0.5f);
  later(done, &BattleEndLayer::showOptionBtns);
}

// --- panels of their own

void BattleEndLayer::addLine(float seconds, float y) {
  performWithDelay(
      [this, y] {
        auto line = add_img(g_load_ui + "fight_end_split_line.png", "", middle_, y, this);
        line->setScale(0, 1);
        line->runAction(act::scaleTo(0.2f, 0.8f, 1));
      },
      seconds);
}

void BattleEndLayer::addCount(float seconds, const std::string& caption, int64_t number, float y, Color color,
                              bool gold) {
  // Copies the caption: the reference passed in may be gone by the time this runs.
  performWithDelay(
      [=, this] {
        add_txt(28, caption, middle_ - 30, y, this, {.anchor = {1, 0.5f}, .color = color});
        if (gold) add_img(g_load_ui + "img/costIcon1.png", "", middle_ + 20, y, this);
        add_txt(30, "0", middle_ + 50, y, this, {.anchor = {0, 0.5f}, .color = color})->rollText(number, 0.4f);
      },
      seconds);
}

void BattleEndLayer::showGoldTry() {
  auto& [damage, gold, bonus, limitHit] = *show_.goldTry;
  addPlate(330, 300);
  addCount(0.2f, getTxt("x01019"), damage, 435, C3_SKY_BLUE, false);
  addLine(0.6f, 400);
  addCount(0.8f, getTxt("x01020"), gold, 360, C3_WHITE, true);
  if (limitHit)
    performWithDelay([this] { add_txt(20, getTxt("x01033"), middle_ + 290, 360, this, {.color = C3_ORANGE2}); }, 0.8f);
  addCount(1.2f, getTxt("x01022"), bonus, 310, C3_GREEN, true);
  addLine(1.4f, 275);
  addCount(1.8f, getTxt("x01021"), gold + bonus, 232, C3_YELLOW_GOLD, true);
  // The total starts at 1.8 and rolls for 0.4 seconds, so the buttons come while it is still
  // counting.
  later(2, &BattleEndLayer::showOptionBtns);
}

void BattleEndLayer::showBoss() {
  addPlate(330, 300);
  addCount(0.2f, getTxt("x01019"), *show_.bossDamage, 435, C3_SKY_BLUE, false);
  addLine(0.8f, 400);
  performWithDelay([this] { add_txt(28, getTxt("x01031"), middle_, 365, this, {.color = C3_YELLOW}); }, 1);
  // Stands in for the missing rewards; showAward then finds no drops and goes straight to the
  // buttons.
  if (show_.drops.empty()) performWithDelay([this] { add_txt(28, getTxt("all11004"), middle_, 270, this); }, 1.1f);
  performWithDelay([this] { showAward(215); }, 1.2f);
}

void BattleEndLayer::showAngelTry() {
  auto& [points, starRate] = *show_.angelTry;
  addPlate(kPanelY - 40, 120);
  auto column = [this](float x, const std::string& caption, const std::string& value, Color color) {
    if (!caption.empty()) add_txt(22, caption, middle_ + x, kPanelY - 16, this, {.color = color});
    // A column without a caption holds only a sign, which sits on the middle line of the plate, 18
    // above the values.
    add_txt(30, value, middle_ + x, kPanelY - (caption.empty() ? 40 : 58), this, {.color = color});
  };
  // The conversion cuts the fraction off; the small addition keeps 41.9999999 from showing as 41.
  column(-240, getTxt("d00060"), toText(int64_t(points + 1e-6)), C3_ORANGE2);
  column(-120, "", "×", C3_ORANGE2);
  column(0, getTxt("x01016", show_.star.value_or(0)), toText(starRate), C3_SKY_BLUE2);
  column(120, "", "=", C3_ORANGE2);
  column(240, getTxt("x01017"), toText(int64_t(std::floor(points * starRate))), C3_VIP_YELLOW);
  showAward(170);
}

void BattleEndLayer::showLose() {
  add_txt(30, getTxt("x01007"), middle_, 500, this, {.color = C3_WHITE2});
  static constexpr const char* kTips[][2] = {{"x01001", "x01004"}, {"x01002", "x01005"}, {"x01003", "x01006"}};
  for (int i = 0; i < 3; ++i) {
    performWithDelay(
        [this, i] {
          auto tip = make<BattleEndLoseTipItem>(i + 1, getTxt(kTips[i][0]), getTxt(kTips[i][1]));
          add(tip, {middle_ + float(i - 1) * 310, 270});
          tip->setScale(0.6f);
          tip->runAction(act::ease(Ease::BackOut, act::scaleTo(0.25f, 1)));
        },
        0.45f + 0.15f * float(i));
  }
  // The last tip starts at 0.75 and stands at 1 second, so half a second is left before the
  // buttons.
  later(1.5f, &BattleEndLayer::showOptionBtns);
}

// --- the way on

void BattleEndLayer::showOptionBtns() {
  auto place = [this](const std::string& picture, const std::string& name, float x) {
    auto button = add_btn(g_load_ui + picture, name, middle_ + x, kButtonY, this);
    button->setScale(0.5f);
    button->runAction(act::ease(Ease::BackOut, act::scaleTo(0.2f, 1)));
    return button;
  };
  // Set before the guide below, which points at this button. From here on the back key works too.
  returnBtn_ = place("btn_continue.png", "returnBtn", kButtonX);
  returnBtn_->setOnClickHandlerWithSound([this] { clickReturn(); });
  if (show_.replay) place("btn_replay.png", "replayBtn", kButtonX - 220)->setOnClickHandlerWithSound(show_.replay);
  for (auto [stage, step] : kGuideSteps) {
    // A step applies only to a victory at its own stage: winning at 10010 sets up and checks step
    // 10290, a defeat there nothing.
    if (!show_.win || stage != show_.stage) continue;
    g_newGuideManager->setCheckPoint(step, returnBtn_.get(), "scene", [this] { clickReturn(); });
    g_newGuideManager->check(step);
  }
  // Stays last: goOn may dispose of the battle's UI, so this layer mustn't be used after it.
  if (show_.goesOnByItself) clickReturn();
}

void BattleEndLayer::clickReturn() {
  // Taken out of show_ before it runs, so the button, the back key and the guide can together go
  // on only once. The local copy also keeps the callback alive if the layer goes away during the
  // call.
  if (auto goOn = std::exchange(show_.goOn, nullptr)) goOn();
}

}  // namespace zaro
