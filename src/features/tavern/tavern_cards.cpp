/*
 * Builds the tavern's big cards and turns them over. TavernFg lays out two or three TavernBase
 * cards, and each card reads the shared server state through a pointer whenever it builds a side.
 * A tap flips isBack_, and update() then replaces the face by the side that isBack_ names. The
 * buttons on the back pass their kind of draw to the handler that came in through ctor, so the
 * cards send nothing themselves. After the server state has changed, update() has to be called for
 * the cards to show it.
 */
#include "features/tavern/tavern_cards.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/open/tavern_open.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/portrait.h"
#include "widgets/tips.h"

namespace zaro {

constexpr Size kCard{360, 540};
constexpr float kMiddle = kCard.width / 2;
// Index 0 is a filler, as TavernCard starts at 1. A step of 0 means that the guide has nothing to
// do with that card.
constexpr int kGuideCards[] = {0, kFirstCardStep, 10080, 0}, kGuideDraws[] = {0, 10061, 10081, 0};  // by card

static ContentItem picture(const char* name) { return {.picture = g_load_ui + name + ".png"}; }

// A single draw keeps a promise at once, the first time, and then after so many more.
static std::vector<ContentItem> promiseOfOne(bool promises, int64_t left, const char* first, const char* later) {
  // No promise gives an empty line. With one, left == 0 shows the pictures for the first draw,
  // while left == 5, say, puts the number 5 between two pictures and ends with `later`.
  if (!promises) return {};
  if (!left) return {picture("tavern_tip_first_draw_1"), picture(first)};
  return {picture("tavern_tip_again"),
          {.text = toText(left), .fontSize = 30, .color = C3_YELLOW_GOLD, .gap = 4},
          picture("tavern_tip_times"),
          picture(later)};
}

// --- a card

void TavernBase::ctor(TavernCard card, const proto::GachaInfoRes& tavern, DrawHandler draw) {
  card_ = card;
  // Only the address is kept, so the state must outlive the card.
  tavern_ = &tavern;
  draw_ = std::move(draw);
  setAnchor(0.5f, 0.5f);
  setContentSize(kCard);
  setName(format("tavern_card_%d", card));
  auto touch = createTransparentButton(kMiddle, kCard.height / 2, kCard.width, kCard.height);
  touch->setPressScale(1);
  touch->onClick([this] { turn(); });
  // Lies under the face, so that the draw buttons on the back stay above this card-wide button.
  addChild(touch, -1);
  constexpr const char* glows[] = {"", "card_box_2_ef", "card_box_1_ef", "card_box_3_ef"};
  auto glow = createEffect(glows[card]);
  glow->setPosition(kMiddle, kCard.height / 2);
  glow->playAnimation("play", true);
  addChild(glow, -1);
  update();
  if (int step = kGuideCards[card]) g_newGuideManager->setCheckPoint(step, this, UI_TAVERN_UI, [this] { turn(); });
}

// Squeezes the card to zero width, changes the face while nothing can be seen of it, and widens it
// again, 0.2 s in all. isBack_ changes at once, so a second tap during the flip stops the running
// one and heads back to the former side; the new sequence ends at full width wherever the old one
// was cut off.
void TavernBase::turn() {
  g_mediaManager->playEffect("tavern_voice/click_big_card");
  isBack_ = !isBack_;
  stopAllActions();
  runAction(act::sequence(
      {act::scaleTo(0.1f, 0, 1), act::call([this] { update(); }), act::scaleTo(0.1f, 1, 1), act::call([this] {
         // Told only after the flip, when the back with its draw button has been built.
         if (isBack_ && kGuideDraws[card_]) g_newGuideManager->check(kGuideDraws[card_]);
       })}));
}

void TavernBase::update() {
  if (face_) face_->removeFromParent();
  face_ = isBack_ ? buildBack() : buildFront();
  addChild(face_);
}

Ref<MMNode> TavernBase::buildFront() {
  auto face = make<MMNode>();
  face->setContentSize(kCard);
  add_img(g_load_ui + format("tavern_card%d.png", card_), "", kMiddle, kCard.height / 2, face.get());
  // The front quotes the card's single draw only; the draws of ten have their price on the back.
  int single = card_ == GoldCard      ? TavernDraw::GoldOne
               : card_ == DiamondCard ? TavernDraw::DiamondOne
                                      : TavernDraw::Vip;
  auto price = createDrawPrice(*tavern_, single, true);
  price->setPosition(kMiddle, 62);
  face->addChild(price);
  bool free = isFree(*tavern_, single);
  if (card_ == DiamondCard && !free) add_txt(22, getTxt("z00512"), kMiddle, 104, face.get(), {.color = C3_GRAY});
  // The dot marks a draw that costs no money: a free one on whichever card, or at least one ticket
  // on the gold card.
  setRedPoint(*face, free || (card_ == GoldCard && ticketsOwned() > 0), Vec2{kCard.width - 18, kCard.height - 18});
  return face;
}

Ref<MMNode> TavernBase::buildBack() {
  auto face = make<MMNode>();
  face->setContentSize(kCard);
  add_img(g_load_ui + format("tavern_cardback%d.png", card_), "", kMiddle, kCard.height / 2, face.get());
  auto arrow = add_img(g_load_ui + "tavern_arrow.png", "", kCard.width - 44, kCard.height - 50, face.get());
  arrow->runAction(act::repeatForever(act::sequence({act::fadeOut(1), act::fadeIn(1)})));
  switch (card_) {
    case GoldCard:
      addOffer(*face, TavernDraw::GoldOne,
               promiseOfOne(tavern_->gold_gacha() == 1, tavern_->gold_next(), "tavern_hero", "tavern_hunshi"), 254);
      addOffer(*face, TavernDraw::GoldTen, {picture("tavern_10chou"), picture("tavern_hunshi")}, 36);
      break;
    case DiamondCard:
      addOffer(*face, TavernDraw::DiamondOne,
               promiseOfOne(tavern_->diamond_gacha() == 1, tavern_->next(), "tavern_tip_hero_star_2", "tavern_hero"),
               254);
      // Chooses the pictures only; kind of draw and place are the same in both cases.
      if (tavern_->diamond_ten_gacha()) {
        addOffer(*face, TavernDraw::DiamondTen, {picture("tavern_10chou"), picture("tavern_tip_hero_star_2_new")}, 36);
      } else {
        addOffer(*face, TavernDraw::DiamondTen,
                 {picture("tavern_tip_first_draw_10"), picture("tavern_tip_hero_star_3")}, 36);
      }
      break;
    case VipCard:
      addHeroes(*face);
      addOffer(*face, TavernDraw::Vip, {}, 20);
      break;
  }
  return face;
}

// From top to bottom: what the draw promises, its price, its button.
void TavernBase::addOffer(Node& face, int gacha, const std::vector<ContentItem>& promise, float y) {
  bool ten = gacha == TavernDraw::GoldTen || gacha == TavernDraw::DiamondTen;
  auto line = createContentNode(promise);
  line->setAnchor(0.5f, 0.5f);
  bool later = gacha == TavernDraw::DiamondOne && !isFree(*tavern_, gacha);
  line->setPosition(kMiddle, y + (later ? 185 : 176));
  face.addChild(line);
  if (later) add_txt(20, getTxt("z00512"), kMiddle, y + 153, &face, {.color = C3_GRAY});
  if (later) y -= 12;
  auto price = createDrawPrice(*tavern_, gacha, false);
  price->setPosition(kMiddle, y + 130);
  face.addChild(price);
  auto button = add_btn(g_load_ui + (ten ? "common_big2.png" : "common_big1.png"), format("btn_draw_%d", gacha),
                        kMiddle, y + 62, &face, getTxt(ten ? "z00514" : "z00513"));
  // The handler holds a plain pointer to its own button; a Ref in there would make the button keep
  // itself alive.
  button->setOnClickHandlerWithSound([this, gacha, button = button.get()] { draw_(gacha, *button); });
  // Each rebuild of the back makes new buttons, so the guide has to be given the new one every
  // time. Draws of ten are left out, as the steps belong to the single draw.
  if (!ten && kGuideDraws[card_]) setCheckButton(kGuideDraws[card_], button.get(), UI_TAVERN_UI);
}

// Those whom the VIP draw favours: one for the week, three for the day.
void TavernBase::addHeroes(Node& face) {
  auto add = [&](int hero, float x, float y) {
    // The server names a hero; the face needs the prototype of that hero at its starting quality.
    // Without such a row nothing is drawn, and the place in the line stays empty.
    Row quality = g_dataManager->getTableByConTwo("hero_quality", "hero", hero, "quality", g_startQuality);
    if (!quality) return;
    auto icon = make<MMHeroItem>(HeroFace::npc(int(quality.integer("prototype"))));
    icon->setStarVisible(false);
    icon->setScale(0.62f);
    icon->setPosition(x, y);
    setPressTip(*icon, [hero] { return make<TipDrop>(HERO_TYPE, hero); });
    face.addChild(icon);
  };
  add_txt(24, getTxt("z00516"), kMiddle, 438, &face, {.color = C3_YELLOW_GOLD});
  add(tavern_->week(), kMiddle, 378);
  add_txt(24, getTxt("z00515"), kMiddle, 312, &face, {.color = C3_YELLOW_GOLD});
  int count = std::min(3, tavern_->todays_size());
  // Centres the line for whatever count there is: three heroes stand at -96, 0 and 96 from the
  // middle, two at -48 and 48, one right in it. More than three are cut off.
  for (int i = 0; i < count; ++i) add(tavern_->todays(i), kMiddle + (float(i) - float(count - 1) / 2) * 96, 252);
}

// --- the row

void TavernFg::ctor(const proto::GachaInfoRes& tavern, const DrawHandler& draw) {
  // Below the VIP level that unlocks it, the third card is not built at all. VipCard has the
  // highest number, so counting to 2 leaves out just that one.
  bool vip = g_roleData->player.vip >= g_dataManager->getTavernVip_Unlock();
  int count = vip ? 3 : 2;
  float gap = vip ? 30 : g_gameManager->sceneWidth * 0.083f;
  for (int i = 0; i < count; ++i) {
    auto card = make<TavernBase>(TavernCard(i + 1), tavern, draw);
    // Positions are relative to the row's own middle: three cards stand at -390, 0 and 390 (360 +
    // 30 apart), two stand half a step to each side.
    card->setPosition((float(i) - float(count - 1) / 2) * (kCard.width + gap), 0);
    addChild(card);
    cards_.push_back(card);
  }
}

void TavernFg::update() {
  for (auto& card : cards_) card->update();
}

}  // namespace zaro
