/*
 * Shows the full-screen celebrations after a hero gains a star or a quality. The base panel brings
 * the sound, the mask, the back key and helpers that let parts fly in after a delay; the two
 * panels above it are timetables made of such delays. The changes are over by then: the hero
 * passed in has its new values, and the old ones come as separate arguments. The OK button appears
 * last, and pressing it removes the panel and then calls `done`.
 */
#include "features/heroes/success_panels.h"

#include "base/text.h"
#include "engine/action.h"
#include "engine/touch.h"
#include "features/heroes/role_panels.h"
#include "qx/keypad_handler.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "tables/hero_quality.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/main_scene_role_box.h"
#include "widgets/masks.h"
#include "widgets/portrait.h"
#include "widgets/skill_item.h"

namespace zaro {

void SuccessPanel::ctor(const char* sound, std::function<void()> done) {
  done_ = std::move(done);
  g_mediaManager->playEffect(sound);
  addChild(make<OpenBoxNode>());
  addChild(make<GameMaskPanel>(MaskStyle{.opacity = 225}), -10);
  onBackKey(this, [this] {
    // The key is used up in either case, so it doesn't reach what lies behind; before the OK
    // button is visible it has no effect.
    if (ok_ && ok_->isVisible()) ok_->click();
    return true;
  });
}

void SuccessPanel::enter(const Ref<Node>& node, float after, Vec2 from, float seconds) {
  // The node must already stand at its destination, which is read here. It starts transparent and
  // shifted by `from`: a line meant for (0, -190) with (0, -200) begins at (0, -390). This also
  // adds the node to the panel, so callers must not.
  Vec2 place = node->position();
  node->setPosition(place + from);
  node->setOpacity(0);
  addChild(node);
  node->runAction(act::sequence(
      {act::delay(after), act::spawn({act::fadeIn(seconds), act::ease(Ease::BackOut, act::moveTo(seconds, place))})}));
}

void SuccessPanel::showAbility(const char* caption, int before, int now, float y, float after) {
  auto line = make<MMNode>();
  line->setPosition(0, y);
  add_img(g_load_ui + "upstar_fight_bg.png", "", 0, 0, line.get());
  add_img(g_load_ui + caption, "", -226, 0, line.get());
  enter(line, after, {0, -200});
  // x runs along the line and moves on by the width of what was placed, plus 20, so the order of
  // the calls below is the order on screen. A first number 46 wide puts the arrow at -170 + 46 +
  // 20 = -104.
  float x = -170;
  auto number = [&](int value, float later) {
    auto digits = make<DigitLabel>(toText(value), g_load_ui + "upstar_num_blue.png", 23.f, 38.f);
    digits->setAnchor(0, 0.5f);
    digits->setPosition(x, y);
    enter(digits, after + later, {-60, 0});
    x += digits->width() + 20;
  };
  number(before, 0.35f);
  auto arrow = createSprite(g_load_ui + "upstar_fight_arrow.png", x, y, {0, 0.5f});
  enter(arrow, after + 0.5f, {-60, 0});
  x += arrow->width() + 20;
  number(now, 0.65f);
}

void SuccessPanel::showOk(float y, float after) {
  auto ok = createButton(g_load_ui + "bigBtn_green.png", "", {0, y}, "btn_success_ok", getTxt("c00031"), 28);
  ok->setOnClickHandlerWithSound([this] {
    // Copied first, because removing the panel can destroy it together with done_. The callback
    // runs after that, when the panel is already out of the way.
    auto done = done_;
    removeFromParent();
    if (done) done();
  });
  TouchDispatcher::setQuick(*ok);
  ok_ = ok;
  ok->setVisible(false);  // can't be pressed before it is seen
  // Becomes visible at the moment its entrance below begins, hence the same delay for both.
  ok->runAction(act::sequence({act::delay(after), act::show()}));
  enter(ok, after, {0, -60});
}

static Ref<Node> title(const char* picture) {
  auto title = createSprite(g_load_ui + picture, 0, 236);
  // Starts at nothing, waits half a second, then overshoots to 1.3 before settling at 1.
  title->setScale(0);
  title->runAction(act::sequence({act::delay(0.5f), act::scaleTo(0.12f, 1.3f), act::scaleTo(0.1f, 1)}));
  return title;
}

void UpStarSucPanel::ctor(const ClientHero& hero, int abilityBefore, std::function<void()> done) {
  SuccessPanel::ctor("heroUpStarSuc", std::move(done));
  constexpr float ground = -82;
  auto circle = createEffect("tavern_hero_bg_show");
  circle->setPosition(0, ground + 60);
  circle->setScale(2);
  // When the opening animation reports back, the second one takes over. The handler holds a bare
  // pointer, as a Ref to the circle inside its own handler would keep it alive for good.
  circle->registerMovementEvent("play", [circle = circle.get()] { circle->playAnimation("effect", true); });
  circle->playAnimation("play");
  addChild(circle, -1);
  addChild(title("upstar_suc.png"), 3);  // in front of the figure: riders reach up to it
  Row npc = hero.getNpcVo();
  // Without the hero's data there is nothing to picture, but the player still needs the button to
  // leave.
  if (!npc) return showOk(-280, 0.5f);
  auto half = createSprite(g_load_assets + "img/half/" + npc.text("head_icon_id") + ".png", -50, ground + 66);
  half->setScale(0.82f);
  enter(half, 0.2f, {-120, 0}, 0.3f);
  auto figure = make<MainSceneRoleBox>(FigureKind::Hero, npc.text("image_id"));
  figure->setPosition(190, ground);
  figure->setScale(0);
  float scale = float(npc.number("image_zoom_rate")) * 1.1f;
  figure->runAction(act::sequence(
      {act::delay(0.3f), act::scaleTo(0.12f, scale), act::call([figure = figure.get()] { figure->playSkill(); })}));
  addChild(figure);
  for (int i = 0; i < hero.star; ++i) {
    // Centres the row whatever the count: 3 stars stand at -62, 0 and 62, and 2 at -31 and 31.
    // They follow one another by 0.3 seconds.
    Vec2 place{62 * (float(i) - float(hero.star - 1) / 2), ground - 46};
    float after = 0.7f + 0.3f * float(i);
    auto star = createSprite(g_load_ui + "star_big.png", place.x, place.y);
    star->setScale(1.2f);
    enter(star, after, {0, 160}, 0.2f);
    performWithDelay(
        [this, place] {
          // Sound and flash come 0.15 seconds into the star's fall of 0.2, just before it lands.
          g_mediaManager->playEffect("heroUpStarStar");
          playEffect(*this, "angel_star_fall", "effect", place, 2)->setScale(1.5f);
        },
        after + 0.15f);
  }
  showAbility("upstar_fight.png", abilityBefore, hero.ability, -190, 1);
  showOk(-284, 1.9f);
}

void ProgressSucPanel::ctor(const ClientHero& hero, int abilityBefore, int qualityBefore, std::function<void()> done) {
  SuccessPanel::ctor("heroProcessSuc", std::move(done));
  auto glow = createSprite(g_load_ui + "role_progressBd3.png", 0, 90);
  glow->setScale(2);
  shimmer(glow.get(), 150, 1.2f);
  addChild(glow, -1);
  addChild(title("role_progressBd9.png"));
  // Draws the same hero at a given quality; called once with the old and once with the new one,
  // with the arrow picture timed between them.
  auto portrait = [&](int quality, float x, float after) {
    auto box = make<MMNode>();
    box->setPosition(x, 104);
    box->addChild(make<MMHeroItem>(HeroFace(hero.entry, quality, hero.star)));
    auto name = createHeroName(hero.entry, quality, 26);
    name->setPosition(0, -92);
    box->addChild(name);
    enter(box, after, {0, 60});
  };
  portrait(qualityBefore, -150, 0.2f);
  enter(createSprite(g_load_ui + "role_progressBd6.png", 0, 104), 0.45f, {-50, 0}, 0.3f);
  portrait(hero.quality, 150, 0.6f);
  showAbility("role_progressBd11.png", abilityBefore, hero.ability, -54, 1);

  int grade = gradeOf(hero.quality);
  Row spell;
  // A skill is announced only when the advance crossed into a higher grade that has a skill slot.
  // Grade 3 reads column "skill2", as the columns count from 0.
  if (grade > gradeOf(qualityBefore) && grade <= g_skillMaxNum)
    spell = g_dataManager->getRow("spell_info", hero.getNpcVo().text("skill" + toText(grade - 1)), "entry");
  // With no new skill the panel ends here, with the button higher up and earlier.
  if (!spell) return showOk(-190, 1.8f);
  auto skill = make<MMNode>();
  skill->setPosition(0, -170);
  auto icon = make<MMSkillItem>(int(spell.integer("entry")));
  icon->setPosition(-220, 0);
  skill->addChild(createSprite(g_load_ui + "role_progressBd5.png", -220, 0));
  skill->addChild(icon);
  skill->addChild(createMMLabel(getTxt("heroes_new_skill") + spell.text("name"), 26, {-146, 32},
                                {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  auto words = createMMLabel("", 22, {-146, 12}, {.dimensions = {420, 0}, .anchor = {0, 1}});
  skill->addChild(words);
  enter(skill, 1.9f, {-300, 0});
  std::string text = spell.text("description1");
  // 0.02 seconds a character, so a text of 50 takes one second.
  float typing = 0.02f * float(characterCount(text));
  words->runAction(act::sequence({act::delay(2.2f), act::call([] { g_mediaManager->playEffect("heroSkillActivte"); }),
                                  act::follow(typing, [words = words.get(), text](float part) {
                                    // Writes the text out bit by bit: halfway through, 25 of 50
                                    // characters show. The cut is counted in characters, not
                                    // bytes, so that one of several bytes isn't split.
                                    words->setText(firstCharacters(text, size_t(part * float(characterCount(text)))));
                                  })}));
  // The typing starts at 2.2 and lasts `typing` seconds, so the button comes a tenth of a second
  // after the last character.
  showOk(-284, 2.3f + typing);
}

}  // namespace zaro
