/*
 * Lays out sample widgets at fixed places on one screen, where they can be looked at and tried by
 * hand. The constructor sets up the base screen and then fills it in four independent groups,
 * whose widgets get their place, scale and parent from put. No widget is kept in a field: handlers
 * capture plain pointers or look a widget up by its name, and the node tree keeps the widgets
 * alive.
 */
#include "develop/loose_widgets.h"

#include "base/text.h"
#include "engine/action.h"
#include "model/role_data.h"
#include "services/app_events.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/lists.h"
#include "services/sdk_manager.h"
#include "widgets/armature_box.h"
#include "widgets/button_glow.h"
#include "widgets/cards.h"
#include "widgets/drawing.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_camara_2d.h"
#include "widgets/mm_tab_group.h"
#include "widgets/portrait.h"
#include "widgets/scroll_pages.h"

namespace zaro {

void LooseWidgetsUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "ui_bg", .backgroundSize = {1160, 600}, .backButton = true, .closeButton = false});
  showTexts();
  showPages();
  showLights();
  showDrawing();
}

void LooseWidgetsUI::put(const Ref<Node>& widget, Vec2 at, float scale) {
  widget->setPosition(at);
  widget->setScale(scale);
  addChild(widget);
}

void LooseWidgetsUI::showTexts() {
  auto price = make<ResIconNum>(COST_CASH_TYPE, 50);
  price->setIsIconLeft(false);
  put(price, {50, 520});
  auto centred = make<RecordText>("战力", "48,260", RecordStyle{.valuePosition = {0, -30}});
  centred->setRecordAlignment(HAlign::Center);
  put(centred, {220, 545});
  auto pictured =
      make<RecordText>(ClientPlayer::getCostIcon(COST_COIN_TYPE), "300", RecordStyle{.valuePosition = {30, 0}});
  pictured->setFieldImgScale(0.6f);
  put(pictured, {310, 530});
  auto name = make<MMAutoSwingLabel>(0.f, 0.f, 300.f, 40.f);
  name->setText("在狭窄的地方来回摆动的名字");
  // Narrows the label from 300 to 160 after the text is set, so this also tries a resize with
  // content in place.
  name->resize({160, 40});
  put(name, {400, 510});

  auto tabs = make<MMTabGroup>();
  for (int i = 1; i <= 3; ++i) {
    // Each tab takes two labels, a yellow one in brackets and a plain smaller one; the tabs stand
    // at 70, 140 and 210.
    std::string number = toText(i);
    tabs->addTab(createMMLabel("【" + number + "】", 34, {}, {.color = C3_YELLOW}), createMMLabel(number, 26),
                 70 * float(i), 0);
  }
  tabs->setSelectIndex(1);
  put(tabs, {30, 440});

  // Clicks on while it is held.
  auto held = make<MMNodeButton>("btn/btn_green", std::function<void()>(), "0");
  // A plain pointer, because a Ref would let the button hold itself through its own handler and
  // never be freed. The title is also the counter, so it has to stay a number: "0" becomes "1",
  // then "2".
  held->setOnClickHandlerWithSound([held = held.get()] { held->setTitle(toText(toInt(held->title().text()) + 1)); });
  held->setName("btn_held");
  held->enableDownMulti({.firstDelay = 0.5f});
  put(held, {390, 440});

  put(createButton(g_load_ui + "btn/btn_blue.png", "", {}, "btn_store", "showMessage"), {120, 370}, 0.8f);
  // The button must be on the screen by now, since childByName finds it by the name that
  // createButton was given.
  childByName<MMSButton>("btn_store")->setOnClickHandlerWithSound([] { g_sdkManager->showMessage("showMessage"); });
  put(createButton(g_load_ui + "btn/btn_red.png", "", {}, "btn_error", "CLIENT_ERROR"), {300, 370}, 0.8f);
  childByName<MMSButton>("btn_error")->setOnClickHandlerWithSound([this] { dispatchEvent(CLIENT_ERROR); });
}

void LooseWidgetsUI::showPages() {
  constexpr Size kPage{180, 140};
  auto pages = make<MMScrollPagePanel>(kPage);
  for (int i = 0; i < 4; ++i) {
    auto page = make<Node>();
    // Neighbouring pages differ in colour, which makes a turn of the page easy to see.
    page->addChild(make<ColorRect>(kPage, i % 2 ? C3_DARK : C3_BLACK2));
    page->addChild(createMMLabel(toText(i + 1), 60, {kPage.width / 2, kPage.height / 2}));
    pages->addPage(page);
  }
  pages->setName("pages");
  put(pages, {40, 180});
  auto layer = make<MMScrollLayer>(0.f, 0.f, kPage.width, kPage.height);
  // Lines wrap at 160, which is the page width of 180 less 20.
  auto text = createMMLabel("列表中的第一项内容。它比窗口高，所以可以滚动着看完。滑块告诉玩家下面还有多少。", 24, {},
                            {.dimensions = {kPage.width - 20, 0}, .anchor = {0, 0}});
  layer->pushDisplayObj({text, createMMLabel("2")});
  layer->show();
  layer->showSlider(false);
  put(layer, {250, 180});
}

void LooseWidgetsUI::showLights() {
  const std::string kSparks = "assets/particles/spark.json";
  put(make<EffectCircle>(kSparks, 40.f, 2.f), {100, 100});
  auto button = createButton(g_load_ui + "btn/btn_gold.png", "", {}, "", "EffectRect");
  // The frame takes its size from the button, so the button is made first. Both are put at the
  // same point; moving one means moving the other.
  put(make<EffectRect>(kSparks, button->contentSize(), 2.f), {300, 100});
  put(button, {300, 100});

  auto figure = createArmature("avt/hero1/205000");
  // Only the start of a touch plays the skill, but each phase returns true. The pointer is plain
  // for the same reason as in the held button: the figure owns this handler.
  figure->setTouchHandler([figure = figure.get()](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Began) figure->playAnimationAtEnd(ActionType::SKILL);
    return true;
  });
  figure->playAnimation(ActionType::IDLE, true);
  put(figure, {530, 180});

  auto card = make<MMCardGroup>(CardFace::hero(102000));
  put(card, {1010, 330}, 0.7f);
  auto light = createButton(g_load_ui + "btn/btn_blue.png", "", {}, "btn_border", "playBorderEffect");
  light->setOnClickHandlerWithSound([card = card.get()] { card->playBorderEffect(); });
  put(light, {1010, 60}, 0.8f);
}

void LooseWidgetsUI::showDrawing() {
  MMShader negative("negative", "", "layout/negative.frag");
  negative.setAttriF("u_strength", {1});
  auto head = createSprite(g_load_assets + "img/hero/head/102000.png");
  // The sprite is given the program and not the MMShader, which ends with this method.
  head->setShader(negative.program());
  put(head, {770, 515});
  auto hero = make<MMHeroItem>(HeroFace(102000, g_startQuality, 3));
  hero->setAnchor(0, 0);
  put(make<DrawNode>(*hero, Size{130, 130}), {580, 450});

  // A small window over a world of twice its size.
  Size window = g_gameManager->winSize;
  auto view = make<ClipRect>(Rect{0, 0, window.width, window.height});
  auto world = make<Node>();
  auto picture = createSprite(g_load_ui + "gameLogin_Bigbg.png", 0, 0, {0, 0});
  // Makes the picture twice as wide as the window: a window of 1000 and a picture of 500 give a
  // scale of 4. The height follows from the picture's own shape, so the bound below takes the
  // scaled height instead of doubling the window's.
  picture->setScale(2 * window.width / picture->width());
  world->addChild(picture);
  MMCamara2D camera;
  camera.setTarget(world.get(), window);
  camera.setBound({0, 0, 2 * window.width, picture->height() * picture->scale()});
  view->addChild(world);
  // The closure gets its own copy of the camera, so target and bound have to be set before this
  // point. `mutable` lets focusAt change that copy from one call to the next. The view holds both
  // the schedule and the world that the camera points to.
  view->schedule(
      [camera]() mutable {
        camera.focusAt({float(randomBetween(0, 2600)), float(randomBetween(0, 1500))}, 1);
      },
      1);
  // The view is built at full window size and shrunk only here, so the camera's numbers stay in
  // window units.
  put(view, {480, 30}, 0.2f);
}

}  // namespace zaro
