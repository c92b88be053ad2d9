/*
 * Builds a screen with a column of buttons, each of which makes one widget and shows it in the
 * middle. The first hero and the first called angel are picked once, while the screen is built,
 * and the buttons hold their entries by value, with 0 for none. A click makes its widget anew from
 * the player's data and the tables as they are at that moment. The widgets on the stage hang under
 * stage_, which show() replaces, so a button that shifts the stage or the widget does so after
 * show().
 */
#include "develop/hero_widgets.h"

#include <algorithm>
#include <cmath>

#include "develop/level_next.h"
#include "engine/action.h"
#include "features/lineup/line_sides.h"
#include "features/tavern/draws.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/angel_call.h"
#include "widgets/angel_card_panel.h"
#include "widgets/mm_list_view.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/skill_item.h"

namespace zaro {
namespace {

// Null when the player has no such hero, which is also how entry 0 from an empty hero list ends up
// as a coin without a unit.
Ref<LineUnit> ownHero(int entry) {
  ClientHero* hero = g_roleData->getHeroByEntry(entry);
  return hero ? createBaseHeroInfo(*hero) : nullptr;
}

// An angel that is known but not yet called counts as none and gives null too.
Ref<LineUnit> ownAngel(int entry) {
  ClientAngel* angel = g_roleData->getAngelByEntry(entry);
  return angel && angel->called() ? createBaseAngelInfo(*angel) : nullptr;
}

// Half of kSize puts the picture in the coin's middle, and the order -1 draws it behind what the
// coin adds at 0 or above.
void addPlace(Node& coin) {
  coin.addChild(
      createSprite(g_load_ui + "level_line_img_srect_relax.png", LineCoin::kSize.width / 2, LineCoin::kSize.height / 2),
      -1);
}

}  // namespace

// --- the line-up

void RightAngelCoin::ctor(int angel, float x, float y) {
  LineAngelCoin::ctor(Place::LineUp, ownAngel(angel));
  setName("right_angel_coin_" + toText(angel));
  setPosition(x, y);
  addPlace(*this);
  // The face stays off until fly() turns it on.
  showFace(false);
}

void RightAngelCoin::UpdateImg(int angel) { updateData(ownAngel(angel)); }

// Sets face, scale and position itself, so the place given to ctor has no part in the flight.
// Moving and shrinking share the same 0.18 seconds: the coin reaches scale 0 just as it arrives,
// and is hidden after that. Both points are in the parent's coordinates.
void RightAngelCoin::fly() {
  constexpr Vec2 from{707, 359}, to{115, 331};
  constexpr float seconds = 0.18f;
  showFace(true);
  setScale(1);
  setPosition(from);
  runAction(act::sequence({act::spawn({act::moveTo(seconds, to), act::scaleTo(seconds, 0)}), act::hide()}));
}

void RectCoin::ctor(int hero, int index, float x, float y) {
  LineHeroCoin::ctor(Place::LineUp, ownHero(hero));
  setName("fly_coin_right_" + toText(index));
  setPosition(x, y);
  addPlace(*this);
}

void RectCoin::UpdateImg(int hero) { updateData(ownHero(hero)); }

void RectCoin::UpdataData(int hero, float x, float y) {
  UpdateImg(hero);
  UpdatePos(x, y);
}

// --- the campaign and the tavern

void HeroTrainBoxPanel::ctor() {
  auto& stages = g_levelManager->stagesOf(LevelManager::Mode_Elite);
  // A stage gives up to three stars, so 20 stages make a full bar of 60.
  int64_t stars = 0, most = 3 * int64_t(stages.size());
  for (auto* stage : stages) stars += stage->star;
  std::vector<int64_t> prizes;
  for (auto& row : g_dataManager->getWholeTable("stage_star_prize")) prizes.push_back(row.integer("star"));
  // Sorted because the count of prizes taken serves as an index below. With prizes at 10, 20 and
  // 30 stars and one taken, prizes[1] asks for 20.
  std::ranges::sort(prizes);
  size_t got = size_t(g_roleData->last_elite_prize);
  bool ready = stars >= (got < prizes.size() ? prizes[got] : 0);
  auto bar = make<MMProgressBar>(g_load_ui + "progress_long_bg.png", g_load_ui + "progress_long.png", 0.f, 0.f);
  bar->setPercent(stars, most);
  addChild(bar);
  add_img(g_load_ui + "hero_train_progress_star.png", "", -bar->width() / 2, 0, this);
  if (got) add_img(g_load_ui + "hero_train_box_open.png", "", -bar->width() / 2 - 80, 0, this);
  add_btn(g_load_ui + (ready ? "hero_train_box_close.png" : "hero_train_lock.png"), "hero_train_box_right",
          bar->width() / 2 + 60, 0, this);
}

void LotteryOptionItem::ctor() {
  constexpr Size size{300, 420};
  setAnchor(0.5f, 0.5f);
  setContentSize(size);
  addChild(createScale9Sprite(g_load_ui + "bg/arenaBg1.png", {30, 30, 30, 30}, size, {0, 0}));
  addChild(createMMLabel(getTxt("c00061"), 30, {size.width / 2, 60}));
  // True at every phase claims the touch from its beginning, so that its end arrives here as well
  // and can ask.
  setTouchHandler([](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Ended) g_tavern->ask();
    return true;
  });
}

// --- the angel trial

void AngelMainUIPanel::ctor(const std::vector<Stage>& stages) {
  constexpr const char* names[] = {"c00018", "c00019", "c00020"};
  addChild(createMMLabel(getTxt("c00014"), 34, {0, 250}, {.color = C3_YELLOW_GOLD}));
  addChild(createMMLabel(getTxt("c00015"), 24, {0, -250}));
  // Makes three cards whatever the number of stages. The index becomes a float before 1 is taken
  // off, as an unsigned 0 would wrap around; the cards stand at -310, 0 and 310.
  for (size_t i = 0; i < std::size(names); ++i) {
    std::string number = toText(i + 1);
    auto card =
        add_btn(g_load_ui + "hero_try_bg_" + number + ".png", "trial_stage_" + number, 310 * (float(i) - 1), 0, this);
    card->addChild(createMMLabel(getTxt(names[i]), 30, {card->width() / 2, 50}, {.color = C3_YELLOW_GOLD}));
    // The size is checked before the stage is read, so a card without a stage stays locked instead
    // of reading past the end.
    bool open = i < stages.size() && g_roleData->player.level >= stages[i].minLevel;
    card->setEnabled(open);
    if (!open) {
      card->addChild(createSprite(g_load_ui + "angelTrainBattleSelectLock.png", card->width() / 2, card->height() / 2));
    } else {
      // The id is copied into the handler, because the vector of stages belongs to the caller and
      // may be gone by the time of a click.
      card->setOnClickHandlerWithSound(
          [this, id = stages[i].id] { dispatchEvent(SUVO_ANGELTRAIN_STAGE_SELECT_EVENT, id); });
    }
  }
}

void AngelTrainSceneResourcePanel::ctor() {
  // Made before the base's ctor: updateInfoData() is virtual and uses coins_ without a check, so
  // the counter has to exist before the base could call it.
  coins_ = make<ResIconNum>(COST_ANGEL_TRY_COIN_TYPE, 0);
  GameResourcePanel::ctor();
  coins_->setPosition(480, g_gameManager->getLeftTopPos().y - 90);
  addChild(coins_);
}

void AngelTrainSceneResourcePanel::updateInfoData() {
  GameResourcePanel::updateInfoData();
  coins_->updateNum(g_roleData->player.getAssetNum(COST_ANGEL_TRY_COIN_TYPE));
}

void AngelTrainBuffItem::ctor(const std::string& name) {
  // Both labels are anchored at their left edge, so the value starts 12 after the name, however
  // long that is.
  auto label = createMMLabel(name, 22, {}, {.anchor = {0, 0.5f}});
  addChild(label);
  value_ = createMMLabel("+0%", 22, {label->width() + 12, 0}, {.anchor = {0, 0.5f}, .color = C3_GREEN});
  addChild(value_);
}

void AngelTrainBuffItem::setBuffData(double value) {
  // Rounds down to whole percents. The small addend makes up for binary fractions: 0.29 * 100
  // comes out just below 29 and would show as 28 without it, while 0.155 still gives "+15%".
  value_->setText("+" + toText(int64_t(std::floor(value * 100 + 1e-6))) + "%");
}

void AngelTrainWishPanel::ctor(const std::vector<int>& buffs) {
  // Static, so that the lambda below can use both sizes without capturing them. The card is 7
  // narrower and 8 lower than its cell, which leaves the gaps between cards.
  static constexpr Size cell{288, 120}, card{281, 112};
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "bg/bigBg1.png", {60, 60, 60, 60}, kSize, {0, 0}));
  addChild(createMMLabel(getTxt("d00076"), 30, {kSize.width / 2, kSize.height - 44}, {.color = C3_YELLOW_GOLD}));
  addChild(createMMLabel(getTxt("d00077"), 22, {kSize.width / 2, kSize.height - 84}));
  // Two columns take 576 of the 635, which leaves 29.5 on either side. The list reaches from 30 up
  // to 541 and so ends below the two lines of text at 567 and 607.
  auto list = createListView((kSize.width - 2 * cell.width) / 2, 30, 2 * cell.width, kSize.height - 140);
  list->setRowNum(2);
  list->setCellSize(cell);
  addChild(list);
  list->reloadByData(buffs, [](int id, int) {
    Row buff = g_dataManager->getRow("angeltrials_buff_info", id);
    auto place = make<Node>();
    place->setContentSize(cell);
    place->addChild(createScale9Sprite(g_load_ui + "sweep_cell_bg.png", {30, 30, 30, 30}, card, {0, 0}));
    auto icon = createSprite(g_load_ui + "angelTrainBuff/angelTrainBuffIcon/" + buff.text("icon") + ".png", 54,
                             card.height / 2);
    // Brings the icon to a width of 78, so one of 156 gets the scale 0.5. The check keeps a
    // picture without width from dividing by zero.
    if (icon->width() > 0) icon->setScale(78 / icon->width());
    place->addChild(icon);
    place->addChild(createMMLabel(buff.text("name"), 24, {104, 78}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
    place->addChild(createMMLabel(buff.text("desc"), 20, {104, 38}, {.anchor = {0, 0.5f}, .maxWidth = 166}));
    return place;
  });
}

// --- the screen

void HeroWidgetsUI::show(const Ref<Node>& widget) {
  // A new stage each time, so that a position which one button gave the old stage doesn't carry
  // over to the next widget. The 130 to the right keeps clear of the buttons.
  if (stage_) stage_->removeFromParent();
  stage_ = make<Node>();
  stage_->setPosition(width() / 2 + 130, height() / 2);
  stage_->addChild(widget);
  addChild(stage_);
}

void HeroWidgetsUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "ui_bg", .backgroundSize = {1240, 660}, .backButton = true, .closeButton = false});
  auto angels = g_roleData->angelManager.getCalledAngelTable();
  int hero = g_roleData->heroes.empty() ? 0 : g_roleData->heroes.front()->entry;
  int angel = angels.empty() ? 0 : angels.front()->angel_entry;
  struct Widget {
    const char* name;
    std::function<void()> show;
  };
  const std::vector<Widget> widgets{
      {"RightAngelCoin",
       [=, this] {
         auto coin = make<RightAngelCoin>(angel, 0.f, 0.f);
         show(coin);
         // The flight goes between fixed points, so the stage moves to this screen's origin before
         // it starts.
         stage_->setPosition(0, 0);
         coin->fly();
       }},
      {"RectCoin", [=, this] { show(make<RectCoin>(hero, 1, 0.f, 0.f)); }},
      {"LineDefender",
       [=, this] {
         LineData team("");
         // Places count from 1 and heroes from 0: place 2 gets heroes[1]. The loop ends with
         // whichever runs out first, the places or the heroes.
         for (size_t place = 1; place < team.rightHeroes.size() && place <= g_roleData->heroes.size(); ++place)
           team.lineupHero(int(place), createBaseHeroInfo(*g_roleData->heroes[place - 1]));
         team.lineupAngel(ownAngel(angel));
         auto defender = make<LineDefender>(team);
         defender->setPosition(-LineRight::kSize.width / 2, -LineRight::kSize.height / 2);
         show(defender);
       }},
      {"HeroTrainBoxPanel", [this] { show(make<HeroTrainBoxPanel>()); }},
      {"LevelNext", [this] { show(make<LevelNext>()); }},
      {"LotteryOptionItem", [this] { show(make<LotteryOptionItem>()); }},
      {"AngelSkillCoin",
       [=, this] {
         ClientAngel* own = g_roleData->getAngelByEntry(angel);
         // Without a called angel the click ends before show(), and the widget before it stays.
         if (!own || !own->called()) return;
         auto coin = make<AngelSkillCoin>(own->serverInfo->spells(0), own->star, true);
         show(coin);
         // Swaps the first spell for the second after a second. The coin is captured as a plain
         // pointer because its own delayed action holds the callback, and a Ref in there would
         // keep the coin alive through itself.
         coin->performWithDelay([coin = coin.get(), other = own->serverInfo->spells(1)] { coin->updateInfo(other); },
                                1);
       }},
      {"AngelTrainSkillPanel", [=, this] { show(make<AngelTrainSkillPanel>(angel)); }},
      {"AngelUpstarAlert",
       [=] {
         // Goes to the alert layer instead of the stage, so the widget shown before remains. The
         // same angel data serves as both arguments.
         ClientAngel* own = g_roleData->getAngelByEntry(angel);
         if (own && own->called())
           g_LayerManager->alertLayer->addChild(make<AngelUpstarAlert>(*own->serverInfo, *own->serverInfo), nullptr);
       }},
      {"AngelMainUIPanel",
       [this] {
         // At level 45 the first two cards are open and the third, from 90 on, is locked.
         show(make<AngelMainUIPanel>(std::vector<AngelMainUIPanel::Stage>{{1, 1}, {2, 30}, {3, 90}}));
       }},
      {"AngelTrainSceneResourcePanel",
       [this] {
         auto bar = make<AngelTrainSceneResourcePanel>();
         show(bar);
         // The bar places its parts by window coordinates, so it has to stand at the window's
         // origin. Its parent is the stage, whose position is therefore taken off again.
         bar->setPosition(toLocal({0, 0}) - stage_->position());
       }},
      {"AngelTrainWishPanel",
       [this] {
         show(make<AngelTrainWishPanel>(std::vector<int>{5, 6, 7, 8, 9}));
       }},
      {"AngelTrainBuffItem", [this] {
         auto item = make<AngelTrainBuffItem>(getTxt("d00076"));
         item->setBuffData(0.15);
         show(item);
       }}};
  // Thirteen buttons at steps of 48 span 576 from the first to the last; each further entry makes
  // the column 48 longer.
  float y = height() - 60;
  for (auto& widget : widgets) {
    auto button = add_btn(g_load_ui + "btn/btn_blue.png", widget.name, 150, y, this, widget.name, 18);
    button->setOnClickHandlerWithSound(widget.show);
    button->setScale(0.8f);
    y -= 48;
  }
}

}  // namespace zaro
