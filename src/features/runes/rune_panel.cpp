/*
 * Shows a hero with his magic circle and runes, placed relative to stage_, whose origin is the
 * middle of the circle. At first there is only a button for choosing a hero. refreshHero then
 * builds the figure, texts and runes, and has to run before playHeroShowEffect and onRuneLevelUP,
 * which work on those nodes. Taps leave through events_, and heroType_ decides both the circle's
 * pictures and the colour of the light effects.
 */
#include "features/runes/rune_panel.h"

#include <cmath>

#include "engine/action.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/colors.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/main_scene_role_box.h"
#include "widgets/scroll_arrows.h"

namespace zaro {

constexpr int kAddHeroStep = 12620, kFirstRuneStep = 12640;
constexpr Vec2 kCentre{640, 360};
// From the top clockwise.
constexpr Vec2 kPlaces[kRuneSlots] = {{-2, 236}, {230, 70}, {142, -199}, {-137, -199}, {-224, 70}};
constexpr Color kLocked{146, 156, 178};

// --- a rune

void RuneItem::ctor(const RuneInfo& rune, std::function<void()> click) {
  constexpr float kSide = 120;
  setAnchor(0.5f, 0.5f);
  setContentSize({kSide, kSide});
  auto icon = createButton(g_load_assets + "img/icon/rune/" + rune.icon + ".png", "", {kSide / 2, kSide / 2},
                           "rune_" + toText(rune.idx));
  icon->setOnClickHandlerWithSound(std::move(click));
  // A locked rune takes no taps, so its click handler never opens it.
  icon->setEnabled(!rune.isLocked);
  addChild(icon);
  Color color = rune.isLocked ? kLocked : C3_WHITE;
  std::string level = format("Lv: %d/%d", rune.curLevel, rune.maxLevel);
  // A locked rune shows its name here and the hero level it needs below. An open one shows its
  // level here, such as "Lv: 3/10", and below it the name with the current value.
  add_txt(22, rune.isLocked ? rune.name : level, kSide / 2, 6, this, {.color = color});
  std::string desc = rune.isLocked ? toText(rune.runeUnLockLv) + getTxt("m00407")
                                   : rune.name + " + " + toText(rune.value(rune.curLevel));
  add_txt(24, desc, kSide / 2, -20, this, {.color = color});
  // The alert means that the rune has the experience for its next level and the hero's level
  // allows that level. At maxLevel it stays off, however much experience there is.
  if (!rune.isLocked && rune.isFull() && rune.curLevel < rune.maxLevel) icon->showAlert(true);
}

// --- the stage

void RunePanel::ctor(Events events) {
  // Has to come first, since the handlers below are copied out of events_.
  events_ = std::move(events);
  stage_ = make<MMNode>();
  stage_->setPosition(kCentre);
  addChild(stage_);
  magic_ = make<MMNode>();
  stage_->addChild(magic_, -1);
  // No hero is known yet, so the circle takes the default type 2 and pulses instead of turning.
  refreshMagic(heroType_, false);
  addHero_ = add_btn(g_load_ui + "rune_add_hero_btn.png", "btn_rune_add_hero", 0, 0, stage_.get());
  addHero_->setOnClickHandlerWithSound(events_.chooseHero);
  breath(addHero_.get(), {.forever = true, .scale = 1.1f});
  add_txt(26, getTxt("m00408"), 0, -110, addHero_.get(), {})->setPosition(addHero_->width() / 2, -24);
  g_newGuideManager->setCheckPoint(kAddHeroStep, addHero_.get(), "RunePanel", events_.chooseHero);
  g_newGuideManager->check(kAddHeroStep);

  arrows_ = make<MMNode>();
  arrows_->setVisible(false);
  stage_->addChild(arrows_);
  addTurnArrows(*arrows_, {"btn_hero_last", "btn_hero_next", -400, 400, 0}, events_.toOther);
}

// refreshMagic keeps heroType_ within 1 to 3, which keeps the index within the array. Type 2 with
// "laser" gives "gem_blue_laser".
std::string RunePanel::lightOf(const char* part) const {
  constexpr const char* kColours[] = {"gem_red_", "gem_blue_", "gem_green_"};
  return std::string(kColours[heroType_ - 1]) + part;
}

// Rebuilds the circle from three pictures. With turns set, the first two rotate against each
// other, one round in 8 seconds, while the third has 0 degrees and pulses in either case. Without
// it, all three fade between opacity 178 and 76.
void RunePanel::refreshMagic(int heroType, bool turns) {
  heroType_ = std::clamp(heroType, 1, 3);
  magic_->removeAllChildren();
  std::string picture = g_load_ui + "rune_magic_bg" + toText(heroType_);
  auto add = [&](const char* part, float degrees) {
    auto circle = add_img(picture + part + ".png", "", 0, 0, magic_.get());
    circle->setScale(1 / 0.7f);
    circle->setOpacity(178);
    if (degrees != 0 && turns) circle->runAction(act::repeatForever(act::rotateBy(8, degrees)));
    else circle->runAction(act::repeatForever(act::sequence({act::fadeTo(1, 76), act::fadeTo(1, 178)})));
  };
  add("_2", 360);
  add("_1", -360);
  add("", 0);
}

void RunePanel::refreshHero(const Ref<ClientHero>& hero) {
  // Both are null before the first hero. The info node is not in this list because refreshHeroInfo
  // replaces it itself.
  for (Ref<Node>* part : {&figure_, &runes_})
    if (*part) (*part)->removeFromParent();
  addHero_->setVisible(false);
  arrows_->setVisible(true);
  refreshMagic(RoleData::getHeroType(hero->entry), true);
  Row npc = hero->getNpcVo();
  auto figure = make<MainSceneRoleBox>(FigureKind::Hero, npc.text("image_id"));
  // The figure lets touches pass; the transparent button made below takes them instead.
  figure->setTouchEnableHdr(false);
  figure->setScale(float(npc.number("image_zoom_rate")) * 1.1f);
  figure->setPosition(0, -60);
  figure_ = figure;
  stage_->addChild(figure_);
  // Made once and kept for later heroes, as its place and handler don't depend on the hero.
  if (!heroButton_) {
    heroButton_ = createTransparentButton(0, 20, 200, 200);
    heroButton_->setName("btn_rune_hero");
    heroButton_->setOnClickHandlerWithSound(events_.chooseHero);
    stage_->addChild(heroButton_, 1);
  }
  refreshHeroInfo(*hero);
  runes_ = make<MMNode>();
  stage_->addChild(runes_, 2);
  auto runes = RuneDataHelp::getHeroRuneList(*hero);
  for (auto& rune : runes) {
    auto item = make<RuneItem>(rune, [this, idx = rune.idx] { events_.openRune(idx); });
    // The place comes from the slot number, so kPlaces must have an entry for each of the
    // kRuneSlots slots.
    item->setPosition(kPlaces[rune.idx]);
    runes_->addChild(item);
  }
  // With the first rune locked there is nothing for the guide to open, so a point set for an
  // earlier hero is dropped.
  if (runes[0].isLocked) {
    g_newGuideManager->clearPoint(kFirstRuneStep);
  } else {
    // Runes are added in slot order, so the front child is the one with idx 0, which the callback
    // opens.
    g_newGuideManager->setCheckPoint(kFirstRuneStep, runes_->children().front().get(), "RunePanel",
                                     [this] { events_.openRune(0); });
  }
}

void RunePanel::refreshHeroInfo(const ClientHero& hero) {
  // power_ lives inside this node, so it is set again whenever the node is rebuilt.
  if (info_) info_->removeFromParent();
  info_ = make<MMNode>();
  stage_->addChild(info_, 1);
  add_txt(28, getHeroName(hero.entry, hero.quality), 0, -92, info_.get(), {.color = getHeroColor(hero.quality)});
  power_ = add_txt(22, getTxt("m00414") + toText(hero.ability), 0, -124, info_.get(), {.color = C3_YELLOW_2});
  add_txt(22, getTxt("m00415") + toText(hero.level), 0, -152, info_.get(), {.color = C3_YELLOW_2});
}

// --- shows

void RunePanel::playHeroShowEffect() {
  // Seconds: until the hero appears, between the starts of two runes, from beam to burst, and from
  // burst to the visible rune. The first rune shows after 0.858 + 0.6 + 0.363 = 1.821, the fifth 4
  // * 0.15 = 0.6 later, at 2.421.
  constexpr float kEnter = 0.858f, kApart = 0.15f, kBeam = 18 / 30.f, kBurst = 0.363f;
  arrows_->setVisible(false);
  figure_->setVisible(false);
  g_mediaManager->playEffect("rune_hero_show");
  playEffect(*stage_, "gem_heroshowup", "effect", {0, -60}, 3);
  // Gathered before any beam or burst joins runes_, so that the list holds rune items alone. Plain
  // pointers are enough because runes_ owns the items and also runs the actions that use them.
  std::vector<Node*> items;
  for (auto& item : runes_->children()) {
    item->setVisible(false);
    items.push_back(item.get());
  }
  // All actions run on the runes' node: they end when another hero's runes replace it.
  runes_->runAction(act::sequence({act::delay(kEnter), act::call([this] {
                                     figure_->setVisible(true);
                                     g_mediaManager->playEffect("rune_show");
                                   })}));
  for (size_t i = 0; i < items.size(); ++i) {
    auto beam = [this, item = items[i], laserName = lightOf("laser")] {
      auto laser = playEffect(*runes_, laserName, "effect", {}, 1);
      // Turns the beam from the centre towards its rune. atan2 gives the angle in radians; the
      // factor makes it degrees and the minus reverses its direction. For the rune at (230, 70)
      // that is about 16.9, so the rotation is -16.9.
      laser->setRotation(-std::atan2(item->y(), item->x()) * 180 / float(M_PI));
    };
    auto burst = [this, item = items[i], burstName = lightOf("explore")] {
      playEffect(*runes_, burstName, "effect", item->position(), 1);
    };
    // Each rune becomes visible after its burst. The last one also ends the show: the arrows
    // return and the guide may point at the first rune, which is visible by then.
    auto shown = [this, item = items[i], last = i + 1 == items.size()] {
      item->setVisible(true);
      if (!last) return;
      arrows_->setVisible(true);
      g_newGuideManager->check(kFirstRuneStep);
    };
    runes_->runAction(act::sequence({act::delay(kEnter + kApart * float(i)), act::call(beam), act::delay(kBeam),
                                     act::call(burst), act::delay(kBurst), act::call(shown)}));
  }
}

void RunePanel::onRuneLevelUP(const std::string& gain) {
  power_->runAction(act::sequence({act::scaleTo(0.3f, 1.2f), act::scaleTo(0.3f, 1)}));
  g_alertManager->floatMsg1(gain, {.color = C3_GREEN, .position = stage_->toWorld({})});
  // The cast holds because refreshHero stores nothing but a MainSceneRoleBox in figure_.
  static_cast<MainSceneRoleBox&>(*figure_).playUserAction("win");
}

}  // namespace zaro
