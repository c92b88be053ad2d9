/*
 * Sends the requests that summon an angel or raise her star, and plays the show that follows a
 * raised star. Both requests carry a callback for the answer: a summons marks the angel as current
 * and starts her entrance a frame later, while a raised star opens AngelUpstarAlert with the
 * records from before and after. That alert schedules its whole show in ctor, on a timeline of 24
 * steps a second, and the show methods read the two stored records when their step comes.
 */
#include "widgets/angel_call.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "proto/angels.pb.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/entrance_stage.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/mm_alert.h"
#include "widgets/skill_item.h"
#include "widgets/spend.h"

namespace zaro {

// --- the requests

static std::function<void()> whileThere(MMNode* owner, std::function<void()> function) {
  // Holds the owner weakly, so a late answer neither keeps a closed window alive nor calls into
  // it. An empty function is allowed and does nothing.
  return [owner = Weak<MMNode>(owner), function = std::move(function)] {
    if (owner && owner->isRunning() && function) function();
  };
}

void summonAngel(MMSButton& button, int angelEntry, MMNode* owner, std::function<void()> shown) {
  proto::SummonAngelReq request;
  request.set_angel_entry(angelEntry);
  spend<proto::SummonAngelRes>(
      button, request, owner, [angelEntry, done = whileThere(owner, std::move(shown))](const proto::SummonAngelRes&) {
        AngelManager& angels = g_roleData->angelManager;
        // Set at once, outside the guard of whileThere: the call counts even if the owner has
        // closed meanwhile, and only `shown` is dropped then.
        angels.inCall = true;
        angels.curAngel = angelEntry;
        // The angel's record comes right behind this answer, and her entrance shows it.
        engine().scheduler().nextFrame([=] { playEntrance(make<AngelSummonAlert>(angelEntry, done)); });
      });
}

// The variable is named after the star to be reached: an angel with 2 stars looks up
// ANGEL_STAR_UP_COST_3.
static int64_t upstarPrice(const ClientAngel& angel) {
  return g_dataManager->getVariableInt("ANGEL_STAR_UP_COST_" + toText(angel.star + 1));
}

// Nothing is sent until the player confirms. `pays` then gets the price and can stop the request
// by returning false; without it the request goes out unchecked on this side.
void upstarAngel(int angelEntry, MMNode* owner, std::function<bool(int64_t)> pays) {
  ClientAngel* angel = g_roleData->angelManager.getAngelByID(angelEntry);
  if (!angel || !angel->called()) return;
  if (!angel->starable()) {
    g_alertManager->popupMsg(getTxt("z000011"), C3_YELLOW);
    return;
  }
  // Price and star are fixed when the question is put, so that the confirmation can tell whether
  // they still hold.
  auto ask = [angelEntry, owner, pays, price = upstarPrice(*angel), star = angel->serverInfo->star()] {
    if (pays && !pays(price)) return;
    if (g_roleData->angelManager.getAngelByID(angelEntry)->serverInfo->star() != star) return;  // the price has changed
    proto::UpgradeAngelStarReq request;
    request.set_angel_entry(angelEntry);
    g_socketManager->request<proto::UpgradeAngelStarRes>(
        request, owner,
        [before =
             *g_roleData->angelManager.getAngelByID(angelEntry)->serverInfo](const proto::UpgradeAngelStarRes& reply) {
          g_LayerManager->alertLayer->addChild(make<AngelUpstarAlert>(before, reply.angel()), nullptr);
        });
  };
  MMAlert::show(getTxt("d00291", getShowNum(upstarPrice(*angel)), angel->info.text("name")),
                {.ok = ask, .isCancel = true, .target = owner});
}

// --- the show

static void bump(Node& node, float scale = 1) {
  // Overwrites any scale the node had, so its final size must come in through `scale`: 0.7 grows
  // from 0 to 0.91 and settles at 0.7.
  node.setScale(0);
  node.runAction(act::sequence({act::scaleTo(0.2f, 1.3f * scale), act::scaleTo(0.08f, scale)}));
}

static Row spellOf(int entry) { return g_dataManager->getRow("spell_info", entry, "entry"); }

void AngelUpstarAlert::ctor(const proto::ServerAngel& before, const proto::ServerAngel& now) {
  // Copied because the steps below run long after the arguments of this call may be gone.
  before_ = before;
  now_ = now;
  setPosition(g_gameManager->screenCenter());
  auto tapped = [this] {
    if (canTouch_) removeFromParent();
  };
  addChild(make<OpenBoxNode>());
  addChild(make<GameMaskPanel>(tapped, MaskStyle{.opacity = 236}), -10);
  g_mediaManager->playEffect("angel_ui_voice/angel_upstar_begin");
  at(0, [this] {
    g_mediaManager->playEffect("angel_ui_voice/angel_upstar_circle");
    auto circle = createEffect("angel_new_circle");
    circle->setPosition(0, 70);
    // Registered before "play" starts, so that its event can hand over to the looping "effect".
    // The raw pointer keeps the circle from holding a reference to itself.
    circle->registerMovementEvent("play", [circle = circle.get()] { circle->playAnimation("effect", true); });
    circle->playAnimation("play");
    addChild(circle);
  });
  at(10, [this] { showFigure(); });
  // One star every 5 steps: three stars fall at steps 10, 15 and 20.
  for (int i = 0; i < now.star(); ++i) at(10 + 5 * i, [this, i] { showStar(i); });
  at(45, [this] {
    auto title = add_img(g_load_ui + "upstar_suc.png", "", 0, 292, this);
    title->setZOrder(5);
    bump(*title);
  });
  at(52, [this] { showNumeral(); });
  at(58, [this] { showAura(); });
  at(60, [this] { showSpell(0); });
  at(64, [this] { showSpell(1); });
  at(69, [this] { showPower(); });
  at(135, [this] {
    auto ok = add_btn(g_load_ui + "common_big1.png", "btn_upstar_ok", 0, -360, this, getTxt("z000031"));
    ok->setOnClickHandlerWithSound([this] { removeFromParent(); });
    TouchDispatcher::setQuick(*ok);
    ok->runAction(act::ease(Ease::BackOut, act::moveTo(0.25f, {0, -306})));
  });
  // Taps on the mask close the show only from here on, after 6.25 seconds; the button, which comes
  // at step 135, works a little earlier.
  at(150, [this] { canTouch_ = true; });
}

// Step 60 is 2.5 seconds after ctor. Step 0 runs at once, inside the call, instead of waiting for
// a timer.
void AngelUpstarAlert::at(int step, std::function<void()> action) {
  if (step == 0) action();
  else performWithDelay(std::move(action), float(step) / 24);
}

void AngelUpstarAlert::showFigure() {
  ClientAngel* angel = g_roleData->angelManager.getAngelByID(now_.angel_entry());
  if (!angel) return;
  auto half = add_img(g_load_assets + "img/half/" + toText(now_.angel_entry()) + ".png", "", -50, 60, this);
  half->setScale(0.6f);
  half->runAction(act::ease(Ease::BackOut, act::scaleTo(0.3f, 0.76f)));
  auto figure = make<MainSceneRoleBox>(FigureKind::Angel, angel->info.text("image_id"));
  float zoom = float(angel->info.number("image_zoom_rate"));
  figure->setPosition(150, -44);
  // Starts half as large again as the table's zoom and shrinks to it before the skill plays.
  figure->setScale(1.5f * zoom);
  figure->runAction(
      act::sequence({act::scaleTo(0.2f, zoom), act::call([figure = figure.get()] { figure->playSkill(); })}));
  addChild(figure, 1);
}

void AngelUpstarAlert::showStar(int index) {
  // Stars follow each other by about 0.2 seconds, so the sound of the last one is cut off rather
  // than piled up.
  g_mediaManager->stopEffect(starSound_);
  starSound_ = g_mediaManager->playEffect("angel_ui_voice/angle_upstar_star");
  auto star = createEffect("angel_star_fall");
  // Centres the row at x 0 with 56 between stars: two stand at -28 and 28, three at -56, 0 and 56.
  star->setPosition((float(index) - float(now_.star() - 1) / 2) * 56, -100);
  star->playAnimation("effect");
  addChild(star, 2);
}

void AngelUpstarAlert::showNumeral() {
  auto numeral = createMMLabel(AngelManager::getRomeNum(now_.star()), 44, {0, 222}, {.color = C3_YELLOW_GOLD});
  addChild(numeral, 5);
  bump(*numeral);
}

// On the left: what the new star has opened.
void AngelUpstarAlert::showAura() {
  // Stars count from 1 and auras from 0, so star 3 reads auras(2). A star beyond the list, or an
  // entry of 0, shows nothing on this side.
  int aura = now_.star() >= 1 && now_.star() <= now_.auras_size() ? now_.auras(now_.star() - 1) : 0;
  if (!aura) return;
  constexpr float x = -420;
  bump(*add_img(g_load_ui + "upstar_aura_unlock.png", "", x, 160, this), 0.7f);
  auto coin = make<AngelSkillCoin>(aura);
  coin->setPosition(x, 50);
  bump(*coin, 1.2f);
  addChild(coin);
  auto name = createMMLabel(spellOf(aura).text("name"), 28, {x, -24});
  name->setOpacity(0);
  name->runAction(act::sequence({act::delay(0.8f), act::fadeIn(0.2f)}));
  addChild(name);
}

// On the right: both skills take the colour of the new star.
void AngelUpstarAlert::showSpell(int index) {
  // Both steps are scheduled whatever the angel has, so one with fewer spells ends here.
  if (index >= now_.spells_size()) return;
  if (index == 0) bump(*add_img(g_load_ui + "upstar_aura_break.png", "", 420, 160, this), 0.7f);
  Vec2 place{index ? 500.f : 340.f, 50};
  auto coin = make<AngelSkillCoin>(now_.spells(index));
  coin->setPosition(place);
  bump(*coin, 1.2f);
  addChild(coin);
  // Crossfades two frames on the coin, the old star's out and the new one's in. There is none
  // below star 2, so going from 1 to 2 only fades one in, and from 6 on the picture stays the
  // same.
  auto cover = [&](int star, float from, float to) {
    if (star < 2) return;
    auto frame = add_img(g_load_ui + format("angel_color_rect_%d.png", std::min(star, 6)), "", coin->width() / 2,
                         coin->height() / 2, coin.get());
    frame->setOpacity(from);
    frame->runAction(act::sequence({act::delay(0.5f), act::fadeTo(0.5f, to)}));
  };
  cover(before_.star(), 255, 0);
  cover(now_.star(), 0, 255);
  auto arrow = add_img(g_load_ui + "page_arrow_up.png", "", place.x + 56, 50, this);  // it has grown
  arrow->runAction(act::repeatForever(act::sequence({act::moveBy(0.4f, {0, 8}), act::moveBy(0.4f, {0, -8})})));
  auto name = createMMLabel(spellOf(now_.spells(index)).text("name"), 28, {place.x, -24},
                            {.color = getQualityColor(before_.star())});
  name->setOpacity(0);
  // The name appears in the old star's colour first, so that the change to the new one can be
  // seen.
  name->runAction(
      act::sequence({act::delay(0.8f), act::fadeIn(0.2f), act::tintTo(0.5f, getQualityColor(now_.star()))}));
  addChild(name);
}

void AngelUpstarAlert::showPower() {
  auto plate = add_img(g_load_ui + "upstar_fight_bg.png", "", 0, -200, this);
  plate->setOpacity(0);
  plate->runAction(act::fadeIn(0.2f));
  float y = plate->height() / 2;
  add_img(g_load_ui + "upstar_fight.png", "", 110, y, plate.get());
  auto number = [&](int power, float x) {
    auto digits = make<DigitLabel>(toText(power), g_load_ui + "upstar_num_blue.png", 23.f, 38.f);
    digits->setAnchor(0.5f, 0.5f);
    digits->setPosition(x, y);
    digits->setScale(0);
    plate->addChild(digits);
    return digits;
  };
  // Takes steps of the timeline in ctor and turns them into delays from now: 106 becomes 37 / 24,
  // about 1.5 seconds. If showPower is moved there, the 69 must follow.
  auto after = [](int step) { return act::delay(float(step - 69) / 24); };  // showPower begins at step 69
  number(before_.ability(), 230)->runAction(act::sequence({after(106), act::scaleTo(0.1f, 1)}));
  auto arrow = add_img(g_load_ui + "upstar_fight_arrow.png", "", 330, y, plate.get());
  arrow->setOpacity(0);
  arrow->runAction(act::sequence({after(118), act::fadeIn(0.2f)}));
  // The new power comes last, after the old one and the arrow, and overshoots to 1.5 to stand out.
  number(now_.ability(), 440)->runAction(act::sequence({after(124), act::scaleTo(0.2f, 1.5f), act::scaleTo(0.1f, 1)}));
}

}  // namespace zaro
