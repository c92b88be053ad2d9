/*
 * Plays the entrance of a won hero, step by step through callbacks and timers. ctor builds
 * everything hidden, showHero brings in the painting, and sendCardAway whirls it off. What follows
 * depends on show_: if the figure was built, showFigure brings it on with its stars and an OK
 * button, otherwise clear() ends the stage at once. clear() removes the stage and then calls
 * done_. mayLeave_ is true only while the painting may be sent away.
 */
#include "features/tavern/tavern_hero_stage.h"

#include "engine/action.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kPop = 0.5f, kStay = 2, kLeave = 0.6f;  // seconds of the painting
constexpr float kFigure = 2.2f;                         // how large the figure stands

void TavernHeroStage::ctor(const DropRecord& hero, std::function<void()> done) {
  hero_ = hero;
  done_ = std::move(done);
  Vec2 corner = g_gameManager->getLeftBottomPos(), middle = g_gameManager->screenCenter();
  Size window = g_gameManager->winSize;
  // In window coordinates, like all positions here; onEnter makes them fit.
  setTouchRect({corner.x, corner.y, window.width, window.height});
  setTouchHandler([this](TouchPhase phase, Vec2) {
    // Taps count only while the painting waits; otherwise they are swallowed without effect.
    if (phase == TouchPhase::Ended && mayLeave_) sendCardAway();
    return true;
  });
  Row npc = g_dataManager->getRow("npc_info", hero.item_id, "entry");
  // The clamp keeps the picture's number within 1 to 3, whatever the table holds.
  auto ground = add_img(g_load_ui + format("tavern_get_hero_bg_%d.jpg", std::clamp(int(npc.integer("vocation_id")), 1, 3)), "", middle.x, middle.y, this);
  // The larger of the two ratios, so that the picture covers the window both ways and sticks out
  // in one of them.
  ground->setScale(std::max(window.width / ground->width(), window.height / ground->height()));
  // show_ stays null for a hero who becomes soul stones or has no row; sendCardAway takes that as
  // the sign to finish after the painting.
  if (!hero.turned && npc) buildFigure(npc);
  card_ = make<MMHeroBigCardBox>(hero.item_id);
  card_->setVisible(false);
  addChild(card_, 1);
}

// Moves the stage's origin onto that of the window, so children placed by screen coordinates are
// right under whichever parent it is put.
void TavernHeroStage::onEnter() { setPosition(parent()->toLocal({0, 0})); }

void TavernHeroStage::buildFigure(const Row& npc) {
  Vec2 middle = g_gameManager->screenCenter();
  show_ = make<MMNode>();
  show_->setVisible(false);
  addChild(show_);
  auto light = createEffect("tavern_hero_bg_show");
  light->setName("light");
  light->setPosition(middle.x, middle.y + 40);
  // The light's opening movement runs once and then passes into the endless one.
  light->registerMovementEvent("play", [light = light.get()] { light->playAnimation("effect", true); });
  show_->addChild(light);
  figure_ = make<MainSceneRoleBox>(FigureKind::Hero, npc.text("image_id"));
  figure_->setPosition(middle.x, middle.y - 90);
  // A missing or zero rate would make the figure vanish, so it keeps its own size then.
  if (double zoom = npc.number("image_zoom_rate"); zoom > 0) figure_->setScale(float(zoom));
  show_->addChild(figure_);
  add_img(g_load_ui + "img_new_god.png", "new", middle.x, middle.y + 250, show_.get());
  auto title = add_img(g_load_ui + "tavern_title.png", "", middle.x, middle.y * 0.45f, show_.get());
  add_img(g_load_assets + "img/hero/name/" + npc.text("head_icon_id") + ".png", "", title->width() / 2, title->height() / 2, title.get());
}

void TavernHeroStage::showHero() {
  setVisible(true);
  card_->setVisible(true);
  g_mediaManager->playEffect("tavern_voice/hero_card_show");
  card_->showCard([this] { mayLeave_ = true; });
  if (hero_.turned) performWithDelay([this] { showSoulStones(); }, kPop);
  // Sends the painting off by itself after kStay seconds. If a tap was quicker, mayLeave_ is false
  // again and this does nothing.
  performWithDelay([this] { if (mayLeave_) sendCardAway(); }, kStay);
}

void TavernHeroStage::showSoulStones() {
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
  plate->setPosition(0, middle.y * 0.55f);
  plate->runAction(act::ease(Ease::BackOut, act::moveTo(0.4f, {middle.x, middle.y * 0.55f})));
  addChild(plate, 2);
}

void TavernHeroStage::sendCardAway() {
  // Cleared first, so that neither a further tap nor the timer of showHero can start the exit
  // twice.
  mayLeave_ = false;
  auto next = [this] { show_ ? showFigure() : clear(); };
  // Two actions run side by side: the card shrinks and spins three and a half times (1260 degrees)
  // in 0.6 s, while the second waits just as long, hides it and goes on.
  card_->runAction(act::spawn({act::scaleTo(kLeave, 0.1f), act::rotateTo(kLeave, 1260)}));
  card_->runAction(act::sequence({act::delay(kLeave), act::hide(), act::call(next)}));
}

void TavernHeroStage::showFigure() {
  Vec2 middle = g_gameManager->screenCenter();
  g_mediaManager->playEffect("tavern_voice/hero_show");
  show_->setVisible(true);
  show_->childByName<MMArmatureBox>("light")->playAnimation("play");
  playEffect(*this, "card_hero_bz", "effect", middle, 3);
  Size window = g_gameManager->winSize;
  auto flash = make<ColorRect>(window, C3_WHITE, 230.f);
  flash->setPosition(g_gameManager->getLeftBottomPos());
  flash->runAction(act::sequence({act::fadeOut(0.35f), act::removeSelf()}));
  addChild(flash, 4);
  // Only the body is scaled here, from nothing past its size to 3 and back to kFigure; the zoom
  // from the table stays on figure_.
  figure_->body().setScale(0);
  figure_->body().runAction(act::sequence({act::scaleTo(0.12f, 3), act::scaleTo(0.1f, kFigure), act::call([this] { figure_->playStyle(); })}));
  Node* banner = show_->childByName("new");
  banner->setScale(2.5f);
  banner->runAction(act::ease(Ease::BackOut, act::scaleTo(0.3f, 1)));
  performWithDelay([this] { showStars(); }, 0.3f);
  auto ok = add_btn(g_load_ui + "task_button_1.png", "btn_hero_ok", middle.x, middle.y * 0.23f, this, getTxt("z00503"));
  // From here on the button is the way out, as mayLeave_ stays false.
  ok->setOnClickHandlerWithSound([this] { clear(); });
}

void TavernHeroStage::showStars() {
  int count = int(g_dataManager->getRow("hero_info", hero_.item_id, "entry").integer("star"));
  Vec2 middle = g_gameManager->screenCenter();
  for (int i = 0; i < count; ++i) {
    // Centred and 56 apart: three stars fall at -56, 0 and 56 from the middle, after 0.01, 0.31
    // and 0.61 s.
    Vec2 place{middle.x + (float(i) - float(count - 1) / 2) * 56, middle.y - 130};
    performWithDelay([this, place] {
      auto star = createEffect("angel_star_fall");
      star->setScale(1.5f);
      star->setPosition(place);
      star->playAnimation("effect");
      addChild(star, 2);
      g_mediaManager->playEffect("heroUpStarStar");
    }, 0.3f * float(i) + 0.01f);
  }
}

void TavernHeroStage::clear() {
  // Taking done_ out first means that a second call finds it empty, so it runs once at most.
  // `self` keeps the stage alive after its parent has let go of it, until done has returned.
  auto done = std::exchange(done_, {});
  Ref<TavernHeroStage> self(this);
  removeFromParent();
  if (done) done();
}

void playHeroStage(const DropRecord& hero, std::function<void()> done) {
  auto stage = make<TavernHeroStage>(hero, std::move(done));
  g_LayerManager->alertLayer->addChild(stage, 10000);
  // Started only once the stage hangs in the layer, since onEnter needs a parent to set the
  // position.
  stage->showHero();
}

}  // namespace zaro
