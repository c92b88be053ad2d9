/*
 * Turns the data of an angel or a hero into a CardFace and builds the narrow and the wide card
 * from it with one shared layout. The group keeps the face and changes between its two cards: a
 * tap on the medium one creates big_ and slides it in, a tap on the big one or on its mask drops
 * big_ and slides the medium one back. Whether big_ is set tells which card is open, and setFace,
 * showBig and closeBig all go by it.
 */
#include "widgets/cards.h"

#include "base/text.h"
#include "engine/action.h"
#include "model/role_data.h"
#include "proto/units.pb.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/media_player.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/skill_item.h"
#include "widgets/star_panel.h"

namespace zaro {
namespace {

constexpr float kEdge = 10;  // of the frame around the painting
const std::string kCardFolder = g_load_ui + "zaro_rolePanelUI/card/";

// The painting, its frame and the plate with name, stars, badge and skills at its foot.
Ref<MMStarPanel> build(Node& card, const CardFace& face, const Ref<Sprite>& art, const std::string& frame,
                       float skillSize, bool tips) {
  // The card takes its size from the painting, so the art must be cut to its final part before it
  // comes here: 344 x 626 gives a card of 364 x 646.
  Size size{art->width() + 2 * kEdge, art->height() + 2 * kEdge};
  card.setAnchor(0.5f, 0.5f);
  card.setContentSize(size);
  art->setPosition(size.width / 2, size.height / 2);
  card.addChild(art);
  card.addChild(createScale9Sprite(frame, {60, 60, 60, 60}, size, {0, 0}));

  // The shape of the painting alone chooses between the two layouts of the plate.
  bool wide = size.width > size.height;
  auto name = createSprite(face.name, wide ? 150 : 120, wide ? 62 : 136);
  card.addChild(name);
  auto stars = make<MMStarPanel>(face.star);
  stars->setPosition(wide ? 360 : size.width - 90, wide ? 62 : 136);
  card.addChild(stars);
  float x = size.width - 24, foot = wide ? 62 : 66, gap = 12;
  // More than two skills on a narrow card shrink to leave room for the badge at 58: on a card 364
  // wide, four of them at 54 with gaps of 6 reach from 340 down to 106.
  if (!wide && face.skills.size() > 2) {
    skillSize = 54;
    gap = 6;
  }
  // Goes from the last skill to the first, because x starts at the right edge and moves left; the
  // skills then read in their usual order. Counting down to 1 and using i - 1 keeps the unsigned
  // index from wrapping, also for an empty list.
  for (size_t i = face.skills.size(); i > 0; --i) {
    auto skill = make<MMSkillItem>(face.skills[i - 1], tips);
    skill->setScale(skillSize / MMSkillItem::kSize);
    skill->setPosition(x - skillSize / 2, foot);
    card.addChild(skill);
    x -= skillSize + gap;
  }
  // On a wide card x now lies left of the first skill, so the badge moves with the number of
  // skills.
  if (!face.badge.empty()) card.addChild(createSprite(face.badge, wide ? x - 40 : 58, foot));
  return stars;
}

// Without a click function the card gets no touch handler at all. With one, the sound and the call
// wait for the end of the touch.
void makeClickable(Node& card, std::function<void()> click) {
  if (!click) return;
  card.setTouchHandler([click = std::move(click)](TouchPhase phase, Vec2) {
    if (phase != TouchPhase::Ended) return true;
    g_mediaManager->playEffect("GameCommonBtnClick");
    click();
    return true;
  });
}

}  // namespace

CardFace::CardFace(const AngelCardInfo& angel, int star, int maxStar, int type)
    : picture(angel.bigImgPath),
      name(angel.cardRoleNamePath),
      badge(g_load_ui + format("angel_type_icon_%d.png", type)),
      quality(angel.quality),
      star(star),
      maxStar(maxStar),
      crop(angel.cardOffsetX),
      opens(0.45f),
      closes(0.25f),
      skills(angel.skillArray) {}

// An unknown entry gives an empty face. An angel not yet called shows 0 stars, and its serverInfo
// is not read.
CardFace CardFace::angel(int entry) {
  AngelManager& angels = g_roleData->angelManager;
  ClientAngel* angel = angels.getAngelByID(entry);
  auto info = angels.getAngelCardInfo(entry);
  if (!angel || !info) return {};
  return {*info, angel->called() ? angel->serverInfo->star() : 0, angel->max_star, angels.getAngelType(entry)};
}

// The head icon's id names both the painting and the name picture. Quality is not set and keeps
// its default of 1, and star and maxStar come from the same column.
CardFace CardFace::hero(int entry) {
  Row npc = g_dataManager->getRow("npc_info", entry, "entry");
  if (!npc) return {};
  CardFace face;
  std::string head = npc.text("head_icon_id");
  face.picture = g_load_assets + "img/hero/card/" + head + ".jpg";
  face.name = g_load_assets + "img/hero/name/" + head + ".png";
  face.badge = kCardFolder + format("roleUICardCarrer%d.png", int(npc.integer("vocation_id")));
  face.star = face.maxStar = int(npc.integer("star"));
  face.crop = float(npc.number("card_offX"));
  // The skills come from the prototype that the hero has at the highest quality; if there is no
  // such row, from the hero's own. Columns that hold 0 are left out, so the list can be shorter
  // than four.
  Row best = g_dataManager->getTableByConTwo("hero_quality", "hero", entry, "quality", g_maxQuality);
  Row last = best ? g_dataManager->getRow("npc_info", best.text("prototype"), "entry") : npc;
  for (const char* column : {"skill0", "skill1", "skill2", "skill3"})
    if (int skill = int(last.integer(column))) face.skills.push_back(skill);
  return face;
}

void MMMediumCard::ctor(const CardFace& face, std::function<void()> click) {
  auto art = make<Sprite>(face.picture);
  // Without a crop the middle part is taken: of a painting 1010 wide, the 344 from 333 on. The
  // width has to be read before the texture rect narrows the sprite.
  float from = face.crop > 0 ? face.crop : (art->width() - 344) / 2;
  art->setTextureRect({from, 0, 344, 626});
  stars_ =
      build(*this, face, art, kCardFolder + format("roleUICardBd%d.png", std::clamp(face.quality, 1, 6)), 56, false);
  makeClickable(*this, std::move(click));
}

void MMMediumCard::setStarNum(int star) { stars_->setStar(star); }

void MMBigCard::ctor(const CardFace& face, std::function<void()> click) {
  build(*this, face, createSprite(face.picture),
        kCardFolder + format("roleUICardBd_%d.png", std::clamp(face.quality, 1, 6)), 70, true);
  makeClickable(*this, std::move(click));
}

void MMCardGroup::ctor(const CardFace& face) { setFace(face); }

// Builds the cards anew instead of changing them. The medium card is always made, but stays hidden
// while big_ is set; the big card is made only then. showBig() relies on this and calls it right
// after creating big_.
void MMCardGroup::setFace(const CardFace& face) {
  face_ = face;
  if (medium_) medium_->removeFromParent();
  medium_ = make<MMMediumCard>(face, [this] { showBig(); });
  medium_->setPosition(0, 2);
  medium_->setVisible(!big_);
  addChild(medium_);
  if (!big_) return;
  if (bigCard_) bigCard_->removeFromParent();
  bigCard_ = make<MMBigCard>(face, [this] { closeBig(); });
  big_->addChild(bigCard_);
}

// A tap while the cards still move does nothing.
void MMCardGroup::showBig() {
  if (big_ || medium_->hasActions()) return;
  big_ = make<MMNode>();
  big_->addChild(make<GameMaskPanel>([this] { closeBig(); }), -1);
  // An invisible cover above the card takes the taps during the slide, so that neither the card
  // nor the mask below can close it halfway. The last step of the slide removes it.
  auto cover = make<GameMaskPanel>(MaskStyle{.opacity = 0});
  big_->addChild(cover, 1);
  setFace(face_);
  big_->setPosition(-400, 0);
  addChild(big_, 10);
  dispatchEvent(Card_Move_To_Right);
  // The group may stand anywhere, so the middle of the screen is converted to its own coordinates
  // first.
  auto slide = act::ease(Ease::SineOut, act::moveTo(face_.opens, toLocal(g_gameManager->screenCenter())));
  big_->runAction(act::sequence({slide, act::call([cover = cover.get()] { cover->removeFromParent(); })}));
}

void MMCardGroup::closeBig() {
  if (!big_) return;
  // big_ is emptied before the node goes, so a further closeBig() returns at once. bigCard_ has to
  // be let go as well, or the next setFace() would begin by removing a card that is already gone.
  std::exchange(big_, nullptr)->removeFromParent();
  bigCard_ = nullptr;
  moveToLeft();
}

// Puts the medium card one card width, 364, to the right and lets it slide back to 0. While that
// action runs, showBig() refuses to open.
void MMCardGroup::moveToLeft() {
  medium_->setVisible(true);
  medium_->setPosition(364, 2);
  dispatchEvent(Card_Move_To_Left);
  medium_->runAction(act::moveTo(face_.closes, {0, 2}));
}

void MMCardGroup::playBorderEffect() {
  constexpr char kLight[] = "role_ui_card_effect";
  // The name marks a light that is still running, so a second call doesn't lay another over it.
  // The light is a child of medium_ and goes with it when setFace() replaces the card.
  if (medium_->childByName(kLight)) return;
  auto light = createEffect(kLight);
  light->setName(kLight);
  light->setScale(12.6f, 16.5f);
  light->setPosition(medium_->width() / 2, medium_->height() / 2);
  // The handler is kept by the light itself, so it holds a plain pointer; a counted one would make
  // the light own itself.
  light->registerMovementEvent("effect", [this, light = light.get()] {
    light->removeFromParent();
    dispatchEvent(on_card_group_border_effect_end);
  });
  light->playAnimation("effect");
  medium_->addChild(light);
}

// Grows from almost nothing to full size in half a second, going a little beyond it on the way as
// BackOut does. `done` is called after that and may be empty.
void MMHeroBigCardBox::showCard(std::function<void()> done) {
  g_gameManager->toCenter(this);
  setScale(0.01f);
  auto end = [done = std::move(done)] {
    if (done) done();
  };
  runAction(act::sequence({act::ease(Ease::BackOut, act::scaleTo(0.5f, 1)), act::call(end)}));
}

}  // namespace zaro
