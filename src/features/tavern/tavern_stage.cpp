/*
 * Plays a draw from the opening light to the bar with "again" and "back". playIntro leads to deal,
 * which sends the face-down cards to their places; turn opens one, by tap, by turnAll or by itself
 * if it is the only one, and showCoin puts the reward in its place. Heroes interrupt this: while
 * heroShown_ is set no other card can be turned, and the callback of the hero's stage takes up the
 * thread again. closed_ counts the cards still face down, and showBar waits for it to reach 0.
 */
#include "features/tavern/tavern_stage.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/texture.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "shell/open/tavern_open.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

constexpr int kAboveAll = 10000;
constexpr int kBackFromGoldStep = 10070, kBackFromDiamondsStep = 10090;  // of the guide

// How much noise a reward makes when its card turns. Only gear and heroes are worth any.
int rarityOf(const DropRecord& reward) {
  // The highest value there is, and items are capped at 4, so 5 stands for heroes alone.
  if (reward.drop_type == HERO_TYPE) return 5;
  Row item = g_dataManager->getItemData(reward.item_id);
  return ItemClass::shinesWhenWon(item.integer("class")) ? std::min(int(item.integer("quality")), 4) : 0;
}

struct Burst {
  const char* effect;
  const char* movement;
  int sound;
  float amplitude;
  int shakes;
};
// Rarity 3, 4 and 5 pick entries 0, 1 and 2; below 3 the card turns without a burst.
const Burst* burstOf(const DropRecord& reward) {
  static constexpr Burst bursts[] = {
      {"card_item_bz", "play", 1, 10, 2}, {"card_hero_bz_1", "body", 2, 20, 3}, {"card_hero_bz", "effect", 3, 40, 4}};
  int rarity = rarityOf(reward);
  // The pointer leads into a static table, so it stays valid and must not be freed.
  return rarity >= 3 ? &bursts[rarity - 3] : nullptr;
}

bool isHero(const DropRecord& reward) { return reward.drop_type == HERO_TYPE; }

void playSound(const std::string& name) { g_mediaManager->playEffect("tavern_voice/" + name); }

}  // namespace

void TavernStage::ctor(int gacha, const DropList& items, const proto::GachaInfoRes& tavern,
                       TavernStageOptions options) {
  gacha_ = gacha;
  tavern_ = &tavern;
  options_ = std::move(options);
  setContentSize(g_gameManager->winSize);
  setTouchHandler(keepTouch);
  table_ = make<MMNode>();
  addChild(table_);
  auto ground = add_img(g_load_ui + "tavern_bg.jpg", "", width() / 2, height() / 2, this);
  ground->setScale(std::max(width() / ground->width(), height() / ground->height()));
  ground->setZOrder(-1);
  // The rewards are laid out in shuffled order. From here on a card is known by its index in
  // cards_, which callbacks keep, so the vector must not be reordered or shortened.
  for (int i : randomTable(int(items.size()))) cards_.push_back({.reward = items[size_t(i)]});
  closed_ = cards_.size();
  playIntro();
  // While it runs, the heroes get ready behind the scene.
  std::vector<std::string> pictures;
  for (auto& card : cards_) {
    if (isHero(card.reward))
      for (auto& picture : TavernHeroStage::pictures(card.reward)) pictures.push_back(picture);
  }
  // The stage may have been closed by the time the pictures are loaded, hence the weak pointer.
  engine().textures().preload(pictures, [stage = Weak<TavernStage>(this)] {
    if (stage) stage->prepareHero(0);
  });
}

// Builds one hero, then leaves the next to a later step, so that a draw with several heroes does
// not build them all in one go.
void TavernStage::prepareHero(size_t index) {
  while (index < cards_.size() && !isHero(cards_[index].reward)) ++index;
  if (index >= cards_.size()) return;
  heroOf(index);
  performWithDelay([this, index] { prepareHero(index + 1); }, 0.01f);
}

// Builds the hero's stage on first use. prepareHero normally gets there first, but a card turned
// early works too, as it is built on the spot.
TavernHeroStage& TavernStage::heroOf(size_t index) {
  Card& card = cards_[index];
  if (!card.hero) {
    card.hero = make<TavernHeroStage>(card.reward, [this, index] {
      // Has to come before turnAll, which gives up while heroShown_ is set.
      heroShown_ = false;
      showCoin(index);
      if (turnsAll_) turnAll();
    });
    card.hero->setVisible(false);
    addChild(card.hero, kAboveAll);
  }
  return *card.hero;
}

void TavernStage::playIntro() {
  int sound = gacha_ == TavernDraw::GoldOne      ? 1
              : gacha_ == TavernDraw::GoldTen    ? 2
              : gacha_ == TavernDraw::DiamondOne ? 3
                                                 : 4;
  // The VIP draw has its sound in deal instead, when the cards come out.
  if (gacha_ != TavernDraw::Vip) playSound(format("sphere_explosion%d", sound));
  auto intro = make<MMNode>();
  intro->addChild(make<ColorRect>(contentSize(), C3_BLACK, 155.f), -2);
  auto girl = add_img(g_load_ui + "tavern_girl_img.png", "", width() / 2, 256, intro.get());
  girl->setOpacity(0);
  girl->runAction(act::spawn({act::fadeIn(0.25f), act::ease(Ease::SineOut, act::moveBy(0.9f, {0, 24}))}));
  auto light = createEffect(format("card_baopo_%d", cardOf(gacha_)));
  light->setPosition(width() / 2, height() / 2);
  light->registerMovementEvent("play", [intro = intro.get()] {
    intro->runAction(act::sequence({act::fadeOut(0.2f), act::removeSelf()}));
  });
  light->playAnimation("play");
  intro->addChild(light, -1);
  addChild(intro, -1);  // the cards are dealt over it
  performWithDelay([this] { deal(); }, 1);
}

void TavernStage::deal() {
  if (gacha_ == TavernDraw::Vip) playSound("sphere_explosion5");
  bool single = cards_.size() == 1;
  if (!single) {
    burst("card_hero_bz", "effect", {width() / 2, height() / 2}, 2.5f);
    shakeStage(30, 3);
  }
  float wait = 0;
  for (size_t i = 0; i < cards_.size(); ++i) {
    auto& face = cards_[i].face = createCard(i);
    // A lone card turns by itself after 0.2 + 0.2 + 0.4 = 0.8 s. It never reports to onLanded, so
    // landed_ stays false, taps on it do nothing and there is no button to turn all.
    if (single) {
      face->runAction(act::sequence(
          {act::scaleTo(0.2f, 1.2f), act::scaleTo(0.2f, 1), act::delay(0.4f), act::call([this] { turn(0); })}));
      break;
    }
    // Each card sets off 0.04 s after the one before and needs 0.4 s: the first of ten lands after
    // 0.4 s, the last after 0.76 s.
    auto fly = act::spawn({act::moveTo(0.3f, placeOf(i)), act::ease(Ease::BackOut, act::scaleTo(0.3f, 1.2f))});
    face->runAction(act::sequence({act::delay(wait), fly, act::scaleTo(0.1f, 1), act::call([this] { onLanded(); })}));
    wait += 0.04f;
  }
}

Ref<Sprite> TavernStage::createCard(size_t index) {
  Card& card = cards_[index];
  bool hero = isHero(card.reward);
  auto face =
      createSprite(g_load_ui + (hero ? "tavern_hero_back.png" : "tavern_item_back.png"), width() / 2, height() / 2);
  face->setName(format("card_%d", int(index)));
  // Starts at nothing; deal lets it grow.
  face->setScale(0);
  if (int rarity = rarityOf(card.reward); rarity >= 3) {
    auto glow = createEffect(rarity == 3 ? "card_show_2" : rarity == 4 ? "card_show_1" : "card_show_3");
    glow->setPosition(face->width() / 2, face->height() / 2);
    glow->playAnimation("play", true);
    face->addChild(glow, -1);
  }
  face->setTouchHandler([this, index](TouchPhase phase, Vec2) {
    // Taps are ignored before landing, while turnAll is at work and while a hero has the stage.
    if (phase == TouchPhase::Ended && landed_ && !turnsAll_ && !heroShown_) turn(index);
    return true;
  });
  table_->addChild(face);
  return face;
}

// Six lie in a ring, all others in rows of five.
Vec2 TavernStage::placeOf(size_t index) const {
  Vec2 middle{width() / 2, height() / 2 + 40};
  if (cards_.size() == 6) {
    constexpr Vec2 ring[] = {{-422, 0}, {-144, 136}, {144, 136}, {422, 0}, {144, -140}, {-144, -140}};
    return middle + ring[index];
  }
  // Ten cards make (10 + 4) / 5 = 2 rows at heights 135 and -135, with x from -452 to 452 in steps
  // of 226. With eight, the second row holds three, centred at -226, 0 and 226.
  size_t rows = (cards_.size() + 4) / 5, row = index / 5, inRow = std::min<size_t>(5, cards_.size() - row * 5);
  return middle + Vec2{(float(index % 5) - float(inRow - 1) / 2) * 226, (float(rows - 1) / 2 - float(row)) * 270};
}

void TavernStage::onLanded() {
  // Every card of the deal calls this, but only the first one gets past here, so there is one
  // button.
  if (std::exchange(landed_, true)) return;
  auto all =
      add_btn(g_load_ui + "common_big2.png", "btn_turn_all", width() / 2, height() * 0.08f, this, getTxt("z00506"));
  all->setOnClickHandlerWithSound([this] {
    if (heroShown_) return;
    allButton_->setVisible(false);
    turnsAll_ = true;
    turnAll();
  });
  allButton_ = all;
}

// Turns the first card still closed and comes back for the next 0.3 s later. After a hero it sets
// no timer; the callback in heroOf calls it again once the hero has left. The chain ends when no
// closed card is found.
void TavernStage::turnAll() {
  auto next = std::find_if(cards_.begin(), cards_.end(), [](const Card& card) { return !card.turned; });
  if (next == cards_.end() || heroShown_) return;
  turn(size_t(next - cards_.begin()));
  if (!heroShown_) performWithDelay([this] { turnAll(); }, 0.3f);
}

void TavernStage::turn(size_t index) {
  Card& card = cards_[index];
  // A card turns only once, so closed_ goes down by exactly one for each.
  if (std::exchange(card.turned, true)) return;
  --closed_;
  if (closed_ == 0 && allButton_) allButton_->setVisible(false);
  card.face->setZOrder(1);
  card.face->stopAllActions();
  heroShown_ = isHero(card.reward);
  if (const Burst* rare = burstOf(card.reward)) {
    shakeStage(rare->amplitude, rare->shakes);
    burst(rare->effect, rare->movement, card.face->position());
    playSound(format("card_explosion%d", rare->sound));
    card.face->runAction(act::scaleTo(0.08f, 1.3f));
    if (heroShown_) {
      // Heroes have rarity 5, so burstOf always gives them a burst and they always pass through
      // here. Their coin comes from the callback in heroOf, not from this method.
      performWithDelay([this, index] { heroOf(index).showHero(); }, 0.25f);
      return;
    }
    return showCoin(index);
  }
  playSound("click_card");
  card.face->runAction(
      act::sequence({act::scaleTo(0.1f, 1.2f), act::scaleTo(0.1f, 1), act::call([this, index] { showCoin(index); })}));
}

void TavernStage::showCoin(size_t index) {
  Card& card = cards_[index];
  auto land = [this, index] {
    Card& card = cards_[index];
    playSound("item_show");
    auto coin = createRewardCoin(card.reward);
    coin->setPosition(card.face->position());
    if (cards_.size() == 1) coin->setScale(1.5f);
    table_->addChild(coin, 2);
    card.face->removeFromParent();
    performWithDelay(
        [this] {
          // Asked after each coin, so whichever finds all cards turned and no hero on stage opens
          // the bar; showBar ignores the later calls.
          if (closed_ == 0 && !heroShown_) showBar();
        },
        0.5f);
  };
  // The card spins for as long as the second action takes to shrink it, 0.35 s; then `land` puts
  // the coin where it was and removes it.
  card.face->runAction(act::repeatForever(act::easeOut(2.5f, act::rotateBy(0.1f, 360))));
  card.face->runAction(act::sequence({act::scaleTo(0.35f, 0), act::call(land)}));
}

void TavernStage::showBar() {
  if (bar_) return;
  bar_ = make<MMNode>();
  addChild(bar_, 5);
  float y = height() * 0.08f;
  auto again =
      add_btn(g_load_ui + "common_big1.png", "btn_draw_again", width() * 0.35f, y, bar_.get(), getTxt("z00505"));
  again->setOnClickHandlerWithSound([this, button = again.get()] { options_.drawAgain(gacha_, *button); });
  showPrice();
  auto back =
      add_btn(g_load_ui + "common_big2.png", "btn_stage_back", width() * 0.65f, y, bar_.get(), getTxt("z00517"));
  back->setOnClickHandlerWithSound([this] { options_.back(); });
  if (int step = gacha_ == TavernDraw::GoldOne      ? kBackFromGoldStep
                 : gacha_ == TavernDraw::DiamondOne ? kBackFromDiamondsStep
                                                    : 0) {
    // The guide gets to know the button before it is told to check the step.
    setCheckButton(step, back.get(), UI_TAVERN_UI);
    g_newGuideManager->check(step);
  }
  options_.over();
}

// Can be called again whenever the price may have changed, as it replaces the old one. Before the
// bar is there it does nothing.
void TavernStage::showPrice() {
  if (!bar_) return;
  if (price_) price_->removeFromParent();
  price_ = createDrawPrice(*tavern_, gacha_, true);
  price_->setPosition(width() * 0.35f, height() * 0.08f + 64);
  bar_->addChild(price_);
}

void TavernStage::shakeStage(float amplitude, int times) {
  // A shake cut short may leave the table off its place, so it goes back to 0 before the next
  // begins. Only table_ moves, with the cards and coins; background and bar stand still.
  table_->stopAllActions();
  table_->setPosition(0, 0);
  table_->runAction(
      act::repeat(times, act::sequence({act::moveTo(0.05f, {0, amplitude}), act::moveTo(0.05f, {0, 0})})));
}

void TavernStage::burst(const char* effect, const char* movement, Vec2 position, float scale) {
  playEffect(*this, effect, movement, position, 20)->setScale(scale);
}

}  // namespace zaro
