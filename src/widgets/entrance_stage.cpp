/*
 * Plays an entrance over the whole window as a chain of timers and action callbacks. build
 * prepares the ground, the card and, if there is one, the figure with its light; showHero pops the
 * card up, sendCardAway spins it off, and then either showFigure goes on or clear ends the show.
 * mayLeave_ guards the middle of the chain: it is true only while the painting may be dismissed,
 * so a tap, the back key and the timer can't send it away twice. The subclasses describe the
 * newcomer and call build, which has to come before showHero.
 */
#include "widgets/entrance_stage.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/armature_box.h"
#include "widgets/full_picture.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/triumph.h"

namespace zaro {

constexpr float kHalf = 0.9f, kFigure = 1.1f;  // scales; a larger figure would blur
constexpr float kLeave = 0.6f;                 // seconds in which the painting spins away

void EntranceStage::build(const Newcomer& newcomer, std::function<void()> done) {
  newcomer_ = newcomer;
  done_ = std::move(done);
  Vec2 corner = g_gameManager->getLeftBottomPos(), middle = g_gameManager->screenCenter();
  Size window = g_gameManager->winSize;
  setTouchRect({corner.x, corner.y, window.width, window.height});
  // Only a lifted finger dismisses the painting, but each touch is answered with true, also while
  // nothing may be dismissed.
  setTouchHandler([this](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Ended && mayLeave_) sendCardAway();
    return true;
  });
  TouchDispatcher::setQuick(*this);
  auto ground = fullPicture(newcomer.ground);
  ground->setName("ground");
  addChild(ground);
  // Without a figure show_ stays null, which sendCardAway later takes as the sign to finish after
  // the painting.
  if (!newcomer.figure.empty()) buildFigure();
  card_ = make<MMBigCard>(newcomer.face);
  card_->setVisible(false);
  card_->setPosition(middle);
  addChild(card_, 1);
}

void EntranceStage::onEnter() {
  // The place of the world's origin within the parent, so that the stage lines up with the window
  // even if its parent is shifted.
  setPosition(parent()->toLocal({0, 0}));
  // The back key does what a tap would do at the moment: it dismisses the painting, or closes the
  // stage once the button of showOk exists. In between it does nothing. The button is found by its
  // name, so both places must use the same one.
  onBackKey(this, [this] {
    if (mayLeave_) sendCardAway();
    else if (childByName("btn_hero_ok")) clear();
    return true;  // nothing behind it goes away
  });
}

void EntranceStage::onExit() {
  // Done here rather than in clear, so that box_ is also given up when someone else removes the
  // stage.
  box_.reset();
  MMNode::onExit();
}

// Builds all that follows the painting under one hidden node, so showFigure only has to show and
// animate it. The names "light", "half" and "banner" are looked up there again.
void EntranceStage::buildFigure() {
  Vec2 middle = g_gameManager->screenCenter();
  show_ = make<MMNode>();
  show_->setVisible(false);
  addChild(show_);
  addTriumph(*show_, {middle.x, middle.y + 40}, 0);
  auto light = createEffect(newcomer_.kind == FigureKind::Angel ? "angel_new_circle" : "tavern_hero_bg_show");
  light->setName("light");
  light->setPosition(middle.x, middle.y + 40);
  // After "play" the light goes on with "effect" in a loop. The callback holds a plain pointer
  // because a Ref to the light, kept by the light itself, would never let it go.
  light->registerMovementEvent("play", [light = light.get()] { light->playAnimation("effect", true); });
  show_->addChild(light);
  auto half = createSprite(newcomer_.half, middle.x - 40, middle.y - 34);
  half->setName("half");
  show_->addChild(half);
  figure_ = make<MainSceneRoleBox>(newcomer_.kind, newcomer_.figure);
  figure_->setPosition(middle.x + 190, middle.y - 90);
  // A zoom of 0 or less leaves the figure at its own scale.
  if (newcomer_.zoom > 0) figure_->setScale(newcomer_.zoom);
  show_->addChild(figure_);
  add_img(newcomer_.title, "banner", middle.x, middle.y + 250, show_.get());
  auto plate = add_img(g_load_ui + "tavern_title.png", "", middle.x, middle.y * 0.45f, show_.get());
  add_img(newcomer_.name, "", plate->width() / 2, plate->height() / 2, plate.get());
}

void EntranceStage::showHero() {
  if (!box_) box_.emplace();
  setVisible(true);
  card_->setVisible(true);
  g_mediaManager->playEffect("tavern_voice/hero_card_show");
  card_->setScale(0.01f);
  // The painting can't be dismissed before it has fully popped up. onPainting runs at that moment,
  // and the hint to tap appears only when no timer will end the painting.
  card_->runAction(act::sequence({act::ease(Ease::BackOut, act::scaleTo(kPop, 1)), act::call([this] {
                                    mayLeave_ = true;
                                    card_->runAction(act::scaleTo(6, 1.05f));  // it comes nearer while one looks
                                    onPainting();
                                    if (stay_ <= 0) askForTap();
                                  })}));
  // This time runs from the start of the pop, not from its end: with stay_ = 2 and kPop = 0.5 the
  // painting is in full view for 1.5 seconds. stay_ must be longer than kPop, or the timer finds
  // mayLeave_ still false and does nothing. After an earlier tap the same check makes it harmless.
  if (stay_ > 0) {
    performWithDelay(
        [this] {
          if (mayLeave_) sendCardAway();
        },
        stay_);
  }
}

void EntranceStage::askForTap() {
  Vec2 middle = g_gameManager->screenCenter();
  hint_ = add_txt(26, getTxt("entrance_tap"), middle.x, g_gameManager->getLeftBottomPos().y + 62, this,
                  {.color = C3_YELLOW_GOLD});
  hint_->setZOrder(2);
  shimmer(hint_.get(), 150, 1.2f);
}

void EntranceStage::sendCardAway() {
  // Cleared first, so that further taps, the back key or the pending timer can't start the
  // departure again.
  mayLeave_ = false;
  if (hint_) hint_->removeFromParent();
  auto next = [this] {
    if (show_) showFigure();
    else clear();
  };
  // The slow growth may still be running and would work against the shrinking below.
  card_->stopAllActions();
  // 1260 degrees are three and a half turns. The second action waits just as long, then hides the
  // card and goes on.
  card_->runAction(act::spawn({act::scaleTo(kLeave, 0.1f), act::rotateTo(kLeave, 1260)}));
  card_->runAction(act::sequence({act::delay(kLeave), act::hide(), act::call(next)}));
}

void EntranceStage::showFigure() {
  Vec2 middle = g_gameManager->screenCenter();
  g_mediaManager->playEffect("tavern_voice/hero_show");
  show_->setVisible(true);
  childByName("ground")->runAction(act::tintTo(0.3f, {140, 130, 165}));  // darker, so that the newcomer stands out
  show_->childByName<MMArmatureBox>("light")->playAnimation("play");
  playEffect(*this, "card_hero_bz", "effect", middle, 3);
  // A white flash above the burst effect (4 over 3) that fades and removes itself.
  auto flash = make<ColorRect>(g_gameManager->winSize, C3_WHITE, 230.f);
  flash->setPosition(g_gameManager->getLeftBottomPos());
  flash->runAction(act::sequence({act::fadeOut(0.35f), act::removeSelf()}));
  addChild(flash, 4);
  Node* half = show_->childByName("half");
  half->setScale(0.6f);
  half->runAction(act::ease(Ease::BackOut, act::scaleTo(0.3f, kHalf)));
  // The body grows from nothing to 1.4 * 1.1 = 1.54, settles at 1.1, and starts its own animation
  // only after these 0.22 seconds.
  figure_->body().setScale(0);
  figure_->body().runAction(act::sequence(
      {act::scaleTo(0.12f, 1.4f * kFigure), act::scaleTo(0.1f, kFigure), act::call([this] { figure_->playStyle(); })}));
  Node* banner = show_->childByName("banner");
  banner->setScale(2.5f);
  banner->runAction(act::ease(Ease::BackOut, act::scaleTo(0.3f, 1)));
  performWithDelay([this] { showStars(); }, 0.3f);
  performWithDelay([this] { showOk(); }, 0.5f);  // late enough that quick taps don't skip the figure
}

// From here on the stage can be closed, by this button or by the back key.
void EntranceStage::showOk() {
  Vec2 middle = g_gameManager->screenCenter();
  auto ok = add_btn(g_load_ui + "task_button_1.png", "btn_hero_ok", middle.x, middle.y * 0.23f, this, getTxt("z00503"));
  ok->setOnClickHandlerWithSound([this] { clear(); });
  TouchDispatcher::setQuick(*ok);
  breath(ok.get(), {.forever = true, .scale = 1.1f});  // nothing else can be tapped
}

void EntranceStage::showStars() {
  Vec2 middle = g_gameManager->screenCenter();
  for (int i = 0; i < newcomer_.stars; ++i) {
    // Centres the row on the middle with 56 between stars: three stand at -56, 0 and 56, four at
    // -84, -28, 28 and 84. They fall 0.3 seconds apart, from left to right.
    Vec2 place{middle.x + (float(i) - float(newcomer_.stars - 1) / 2) * 56, middle.y - 130};
    performWithDelay(
        [this, place] {
          auto star = createEffect("angel_star_fall");
          star->setScale(1.5f);
          star->setPosition(place);
          star->playAnimation("effect");
          addChild(star, 2);
          g_mediaManager->playEffect("heroUpStarStar");
        },
        0.3f * float(i) + 0.01f);
  }
}

// done_ is emptied first, so a second call can't report twice. self keeps the stage alive after
// its parent lets go of it, and the callback runs once the stage is out of the tree, so it may
// well start the next one.
void EntranceStage::clear() {
  auto done = std::exchange(done_, {});
  Ref<EntranceStage> self(this);
  removeFromParent();
  if (done) done();
}

// --- heroes

void TavernHeroStage::ctor(const DropRecord& hero, std::function<void()> done) {
  hero_ = hero;
  stay_ = 2;
  build(newcomer(hero), std::move(done));
}

// Static, so that pictures can ask for the same description without a stage.
EntranceStage::Newcomer TavernHeroStage::newcomer(const DropRecord& hero) {
  Row npc = g_dataManager->getRow("npc_info", hero.item_id, "entry");
  return {.face = CardFace::hero(hero.item_id),
          .ground = g_load_ui + format("tavern_get_hero_bg_%d.jpg", std::clamp(int(npc.integer("vocation_id")), 1, 3)),
          .title = g_load_ui + "img_new_god.png",
          .name = g_load_assets + "img/hero/name/" + npc.text("head_icon_id") + ".png",
          .half = g_load_assets + "img/half/" + npc.text("head_icon_id") + ".png",
          .figure = hero.turned ? "" : npc.text("image_id"),
          .zoom = float(npc.number("image_zoom_rate")),
          .stars = int(g_dataManager->getRow("hero_info", hero.item_id, "entry").integer("star"))};
}

std::vector<std::string> TavernHeroStage::pictures(const DropRecord& hero) {
  Newcomer wanted = newcomer(hero);
  return {wanted.face.picture, wanted.ground, wanted.half};
}

void TavernHeroStage::onPainting() {
  // Only a hero who comes as soul stones needs the line that tells how many; shownDrop works out
  // the item and the amount.
  if (!hero_.turned) return;
  DropRecord stones = shownDrop(hero_);
  auto line = createContentNode({{.text = getTxt("z00501"), .fontSize = 34, .gap = 8},
                                 {.picture = dropPicture(stones), .scale = 0.5f, .gap = 6},
                                 {.text = toText(stones.amount), .fontSize = 40, .color = C3_YELLOW_GOLD, .gap = 6},
                                 {.text = getTxt("z00502"), .fontSize = 34}});
  auto plate = createScale9Sprite(g_load_ui + "train_title_bg.png", {120, 10, 120, 10}, {line->width() + 220, 86});
  line->setAnchor(0.5f, 0.5f);
  line->setPosition(plate->width() / 2, plate->height() / 2);
  plate->addChild(line);
  Vec2 middle = g_gameManager->screenCenter();
  // The plate starts with its place at the left edge and slides to the middle.
  plate->setPosition(0, middle.y * 0.55f);
  plate->runAction(act::ease(Ease::BackOut, act::moveTo(0.4f, {middle.x, middle.y * 0.55f})));
  addChild(plate, 2);
}

// --- angels

void AngelSummonAlert::ctor(int angelEntry, std::function<void()> done) {
  AngelManager& angels = g_roleData->angelManager;
  // Set as soon as the stage is built, not when it is shown; onExit takes it back.
  angels.inCall = true;
  Newcomer newcomer{.face = CardFace::angel(angelEntry),
                    .ground = angels.getAngelBgPath(angelEntry),
                    .title = g_load_ui + "new_angel_title.png",
                    .name = g_load_assets + "img/angel/name/" + toText(angelEntry) + ".png",
                    .half = g_load_assets + "img/half/" + toText(angelEntry) + ".png",
                    .kind = FigureKind::Angel};
  // Figure, zoom and stars come from the player's own angel. If the player has none of this entry,
  // the figure stays empty and the painting is all there is.
  if (ClientAngel* angel = angels.getAngelByID(angelEntry)) {
    newcomer.figure = angel->info.text("image_id");
    newcomer.zoom = float(angel->info.number("image_zoom_rate"));
    newcomer.stars = angel->star;
  }
  build(newcomer, std::move(done));
}

void AngelSummonAlert::onExit() {
  g_roleData->angelManager.inCall = false;
  EntranceStage::onExit();
}

void playEntrance(const Ref<EntranceStage>& stage) {
  // Added before it starts, so that onEnter has placed it by the time the card pops up.
  g_LayerManager->alertLayer->addChild(stage, nullptr, LayerDepth::Arrival);
  stage->showHero();
}

}  // namespace zaro
