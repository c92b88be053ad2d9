/*
 * Runs the main city: it layers sky, painting, clouds, candles, figures and merchants, and adds
 * gifts to collect at Christmas and New Year. init() reads the festival first, since the choice of
 * pictures and isNight() depend on it, and builds the pictures before everything that inPainting()
 * places on them. Afterwards events drive the scene: a new city picture rebuilds the pictures and
 * resets the candles, closed screens show the city again, and gift replies change the record that
 * checkboxstatus() reads.
 */
#include "features/city/main_scene.h"

#include <utility>

#include "engine/action.h"
#include "engine/armature.h"
#include "engine/button.h"
#include "engine/particles.h"
#include "features/city/merchants.h"
#include "model/main_scene_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/heroes.pb.h"
#include "proto/record.pb.h"
#include "proto/refusals.h"
#include "services/config.h"
#include "services/function_ids.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "shell/main_screen_events.h"
#include "shell/open/main_scene_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "shell/ui_layer.h"
#include "widgets/alert_manager.h"
#include "widgets/float_cloud.h"
#include "widgets/gui_creator.h"
#include "widgets/reward_panel.h"
#include "widgets/snow.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr int kChristmas = FunctionIds::Temp_Chiris, kNewYear = FunctionIds::Chinese_New_Year;
constexpr int kNightPicture = 4;
constexpr float kFade = 0.3f;
constexpr float kVeil = 80;  // opacity; two of them darken twice

// Draw order of the scene's children, higher ones in front. The veils darken everything below 999,
// so the candles at 1000 stay bright, while their lamplight at 5 falls behind the figures at 100.
enum Depth {
  kBack = 0,
  kEffects = 1,
  kFront = 2,
  kLamplight = 5,
  kTree = 10,
  kGift = 11,
  kMerchants = 90,
  kFigures = 100,
  kVeils = 999,
  kCandles = 1000,
  kAir = 1100,
  kLights = 9500,
  kAreas = 18891,
};

int cityPicture() { return g_roleData->mainSceneData.mainCityImgId; }

}  // namespace

// --- candles

void GameMainLazhuRender::ctor(std::function<void()> tapped) {
  MMNode::ctor();
  auto candle = make<Button>(g_load_assets + "ui/mainSceneLazhuBtn.png");
  // No cool time is needed here: the scene's handler ignores taps while the flame still fades.
  candle->setCoolTime(0);
  candle->onClick(std::move(tapped));
  addChild(candle);
  auto burning = [](const std::string& name) {
    auto light = make<Armature>("assets/effect/" + name);
    light->play("body", Armature::Loop::Forever);
    light->setVisible(false);
    return light;
  };
  flame_ = burning("candel11");
  // The glow is not added to this node. The scene takes it through glow() and puts it at a lower
  // depth of its own.
  glow_ = burning("lamplight");
  addChild(flame_, 10);
}

// lit_ changes at once, though the lights take 0.3 s to follow; updateVeils() relies on that when
// it runs right after this.
void GameMainLazhuRender::setLightShow(bool lit) {
  lit_ = lit;
  for (auto& light : {flame_, glow_}) {
    // Without this, an earlier fade-out could still end with its hide step and put out a light
    // that has just been lit again.
    light->stopAllActions();
    // A fade-in alone would show nothing, as the lights start hidden and each fade-out hides them
    // again.
    if (lit) light->setVisible(true);
    light->runAction(lit ? act::fadeIn(kFade) : act::sequence({act::fadeOut(kFade), act::hide()}));
  }
}

// --- the scene

void MainScene::init(const OpenArgs& data) {
  festival_ = g_roleData->getFestivalId();
  buildPictures();
  for (int i = 0; i < 2; ++i) {
    // The veil is 800 larger than the scene and begins at -400, so it reaches past the edges on
    // both sides.
    veils_[i] = make<ColorRect>(Size{width() + 800, height() + 800}, C3_BLACK, kVeil);
    veils_[i]->setPosition(-400, -400);
    veils_[i]->setVisible(false);
    addChild(veils_[i], kVeils);
    candles_[i] = make<GameMainLazhuRender>([this, i] {
      // A tap counts only with the night picture and after the last fade has ended.
      if (cityPicture() != kNightPicture || candles_[i]->isFading()) return;
      candles_[i]->setLightShow(!candles_[i]->isLit());
      updateVeils();
    });
    candles_[i]->setPosition(inPainting(i == 0 ? 374 : 826, 478));  // in the painting's lanterns
    addChild(candles_[i], kCandles);
    // The glow is a child of the scene, not of the candle, so it needs the candle's position for
    // itself.
    candles_[i]->glow().setPosition(candles_[i]->position());
    addChild(Ref(&candles_[i]->glow()), kLamplight);
  }
  // Only now, because updateVeils() goes through both candles and both veils.
  setCandles(isNight());

  if (!g_config.IS_APP_PACK) addChild(make<GameSceneOtherPanel>(), kMerchants);
  figures_ = make<CityFigures>();
  addChild(figures_, kFigures);
  if (festival_ == kChristmas) buildChristmas();
  if (festival_ == kNewYear) buildNewYear();

  const MainSceneOpen* open = data.get<MainSceneOpen>();
  // With noRole the city opens empty. The figures then come when all screens have closed, or by
  // the check made every second.
  figuresWait_ = open && open->noRole;
  if (!figuresWait_) figures_->refresh();
  else schedule([this] { checkWayBack(); }, 1);

  qx_eventManager->addEventListener(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, &MainScene::onScreensClosed);
  qx_eventManager->addEventListener(SUVO_CHANGE_MAIN_CITY_BG_EVENT, this, &MainScene::changeBgHdr);
  // The line-up may have been changed on that screen, so the figures are read again, except on the
  // way into a fight.
  qx_eventManager->addEventListener<LineUpExit>(SUVO_CHANGE_LEVEL_LINE_EXIT, this, [this](const LineUpExit& exit) {
    if (!exit.startsFight) figures_->refresh();
  });
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &MainScene::checkboxstatus);
  g_socketListener->addEventListener<proto::NewHeroNtf>(this, &MainScene::onNewHero);
  BasicScene::init(data);
}

// Beside what the legends merchant says.
BasicScene::AnnouncementPlace MainScene::announcementPlace() const {
  return {{g_gameManager->hSceneWidth + 220, g_gameManager->getLeftTopPos().y - 215}, 0.7f};
}

void MainScene::onEnter() {
  changeMusHdr();
  // With a screen already open, the resource bars are left as they are.
  if (!g_systemEventManager->getFirstUI()) {
    M_UILayer& layer = *g_uiLayer;
    layer.showRsHdr({true, true, true, true, false});
    layer.showSmallResHdr(false);
    layer.setPlayerInfoVisible(true);
  }
  // Only members of a guild report that they have entered the city.
  if (g_roleData->player.guild_id > 0) g_socketManager->sendMsg(proto::EnterCityReq(), {.noWait = true});
}

// --- pictures, music and light by the time of day

bool MainScene::isNight() const { return festival_ == kChristmas ? festivalNight_ : cityPicture() == kNightPicture; }

// Runs in init() and again at each change of the city's picture. Each part it replaces is taken
// out of the scene, so nothing piles up.
void MainScene::buildPictures() {
  int now = g_timeManager->getDate().hour;
  // Night lasts from 18:00 to 4:59: hours 18 and 4 count as night, 5 and 17 as day.
  festivalNight_ = now >= 18 || now < 5;
  // Despite its name this is the number of the city's picture, not the hour of the clock read
  // above.
  std::string hour = std::to_string(cityPicture());
  std::string front = g_load_ui + "mainScene_bg_" + hour + ".png";
  if (festival_ == kChristmas)
    front = g_load_ui + "ChristmasImg/mainMiniScene_bg_" + (festivalNight_ ? "XNight" : "Xday") + ".png";
  if (festival_ == kNewYear) front = g_load_ui + "NewYearImg/mainMiniScene_bg_NYday.png";
  // The New Year's sky begins like Christmas's, with day or night, and then follows the hours.
  bool isDayOrNight = festival_ == kChristmas || (festival_ == kNewYear && !front_);
  // At Christmas 20:00 gives mainScene_bbg_4.jpg and noon mainScene_bbg_2.jpg; on ordinary days
  // picture 3 gives mainScene_bbg_3.jpg.
  std::string back = g_load_ui + "mainScene_bbg_" +
                     (isDayOrNight ? std::to_string(festivalNight_ ? kNightPicture : 2) : hour) + ".jpg";

  // The front fills the window, the sky behind it reaches down to the hill.
  if (back_) back_->removeFromParent();
  Ref<Sprite> old = front_;
  // front_ may be replaced only after the choice of the sky, which takes an empty front_ as the
  // sign of the first build.
  front_ = createSprite(front, width() / 2, height() / 2);
  Size window = g_gameManager->winSize, size = front_->pictureSize();
  // The larger ratio covers the whole window. For a picture of 1600x800 in a window of 1280x720
  // the ratios are 0.8 and 0.9; 0.9 gives 1440x720, and the sides are cut off.
  float scale = size.width > 0 ? std::max(window.width / size.width, window.height / size.height) : 1;
  front_->setScale(scale);
  addChild(front_, kFront);
  // Anchored at its top edge, which is put level with the top edge of the scaled front picture.
  back_ = createSprite(back, width() / 2, (height() + size.height * scale) / 2, {0.5f, 1});
  back_->setScale(scale);
  addChild(back_, kBack);
  // The new front fades in over the old one, which stays until the fade is over so that no gap
  // shows. The sky changes at once.
  if (old) {
    front_->setOpacity(0);
    front_->runAction(act::fadeIn(kFade));
    old->runAction(act::sequence({act::delay(kFade), act::removeSelf()}));
  }
  if (dayEffect_) dayEffect_->removeFromParent();
  dayEffect_ = decoration("mainScene_day_effect" + hour, width() / 2 - 7, height() / 2 + 208, kEffects);
  if (air_) air_->removeFromParent();
  air_ = make<ParticleSystem>("assets/particles/cityAir" + hour + ".json");
  if (festival_ != kChristmas) addChild(air_, kAir);  // no petals in the snow
  buildClouds();
}

// They pass behind the castle, never by night.
void MainScene::buildClouds() {
  constexpr int kLowest = 520, kHighest = 690;
  if (clouds_) clouds_->removeFromParent();
  clouds_ = nullptr;
  // clouds_ stays null for the night; the next daytime build makes a new node.
  if (isNight()) return;
  clouds_ = make<Node>();
  addChild(clouds_, kEffects);
  int right = int(width()) + 400;
  for (int part = 0; part < 3; ++part) {
    // One cloud starts in each third of the way, so they don't bunch up. At width 1280 right is
    // 1680, and the thirds begin at -200, 360 and 920.
    LevelFloatCloud::addTo(*clouds_, float(randomBetween(right * part / 3, right * (part + 1) / 3) - 200), kLowest,
                           kHighest);
  }
  // A further cloud sets out from the right every 50 s. The timer belongs to the clouds' node and
  // ends with it; a Ref in the capture would make the node keep itself alive.
  clouds_->schedule([sky = clouds_.get(), right] { LevelFloatCloud::addTo(*sky, float(right), kLowest, kHighest); },
                    50);
}

// Where a place of the painting is: it fills windows of every shape.
Vec2 MainScene::inPainting(float x, float y) const {
  constexpr Size usual{1280, 720};
  Size size = front_->pictureSize();
  if (size.width <= 0) return {x, y};
  // Places are given for a window of 1280x720; this is how much larger the painting is now. With a
  // picture of 1280x720 in a window of 1280x960 it is 1.333, so (374, 478) moves to about (285,
  // 637).
  float grown = front_->scaleX() / std::max(usual.width / size.width, usual.height / size.height);
  return Vec2{width() / 2, height() / 2} + Vec2{x - usual.width / 2, y - usual.height / 2} * grown;
}

// The flag tells whether the picture has changed too; without it only the music is looked at. The
// prefix BGM_Town fits both the day and the night tune.
void MainScene::changeBgHdr(const bool& changed) {
  // A screen over the city may have music of its own.
  if (isVisible() || g_mediaManager->musicName().starts_with("BGM_Town")) changeMusHdr();
  if (!changed) return;
  buildPictures();
  // Must follow buildPictures(), which renews festivalNight_, the value isNight() uses at
  // Christmas. What the player did to the candles is reset here.
  setCandles(isNight());
}

void MainScene::changeMusHdr() {
  g_mediaManager->playBgMusic(cityPicture() == kNightPicture ? "BGM_Town1" : "BGM_Town");
}

void MainScene::setCandles(bool lit) {
  for (auto& candle : candles_) candle->setLightShow(lit);
  updateVeils();
}

// Each candle has a veil of its own, which is dark when it is night and that candle is out. One
// candle out darkens the city once, both out twice.
void MainScene::updateVeils() {
  for (int i = 0; i < 2; ++i) {
    Node& veil = *veils_[i];
    bool dark = isNight() && !candles_[i]->isLit();
    // A veil at rest in the right state is left alone. One that is fading out still counts as
    // visible, so its actions are checked too, or it would vanish although it should be dark.
    if (dark == veil.isVisible() && !veil.hasActions()) continue;
    veil.stopAllActions();
    if (dark) {
      // Only a hidden veil starts from clear; one caught while fading out darkens again from where
      // it is.
      if (!veil.isVisible()) veil.setOpacity(0);
      veil.setVisible(true);
      veil.runAction(act::fadeTo(kFade, kVeil));
    } else {
      // By day the veil lifts at once, at night with a fade.
      veil.runAction(act::sequence({act::fadeTo(isNight() ? kFade : 0, 0), act::hide()}));
    }
  }
}

// --- festivals

Ref<Armature> MainScene::decoration(const std::string& name, float x, float y, int z) {
  // Loads an endless animation from a folder that bears the same name as its file, and returns it
  // for those who move or hide it later.
  auto armature = make<Armature>();
  armature->load("assets/effect1/" + name + "/" + name);
  armature->play("effect", Armature::Loop::Forever);
  armature->setPosition(x, y);
  addChild(armature, z);
  return armature;
}

void MainScene::giftArea(proto::FestivalGiftReq::Kind gift, Vec2 center, Size size, int z) {
  auto area = createTransparentButton(center.x, center.y, size.width, size.height);
  // checkboxstatus() finds the areas by these names.
  area->setName(gift == proto::FestivalGiftReq::DAILY ? "daily_gift" : "greeting_gift");
  // The button owns this handler, so it captures a plain pointer; a Ref would keep the button
  // alive for good.
  area->onClick([this, gift, area = area.get()] { takeGift(gift, *area); });
  addChild(area, z);
}

void MainScene::buildChristmas() {
  addChild(createSnow("mainSceneSnow"), kEffects);
  Vec2 stand = inPainting(970, 450);
  auto tree = createSprite(g_load_ui + "ChristmasImg/Christmas_tree.png", stand.x, stand.y);
  addChild(tree, kTree);
  if (festivalNight_) {
    tree->setColor({120, 135, 170});
    struct Light {
      const char* color;
      float x, y;
    };
    for (Light light : {Light{"blue", 1000, 485},
                        {"blue", 940, 415},
                        {"blue", 1120, 616},
                        {"blue", 470, 652},
                        {"red", 1050, 405},
                        {"yellow", 970, 440}}) {
      Vec2 at = inPainting(light.x, light.y);
      decoration(std::string("Christmas_Light_") + light.color, at.x, at.y, kLights);
    }
  }
  // A sled crosses the sky now and then.
  Vec2 middle{width() / 2, height() / 2};
  auto sled = decoration("Christmas_sled", middle.x - 510, middle.y + 186, kEffects);
  // A negative x scale mirrors the sled; the scaling below keeps the sign while it grows and
  // shrinks.
  sled->setScale(-0.5f, 0.5f);
  sled->setOpacity(0);
  sled->schedule(
      [sled = sled.get(), middle] {
        sled->setPosition(middle + Vec2{-250, 186});
        sled->setOpacity(0);
        // Three actions run side by side for 13 s each: 5 + 3 + 5 for fading and for size, 13 for
        // the flight. With a round every 23 s the sled is gone for the last 10.
        sled->runAction(act::sequence({act::fadeIn(5), act::delay(3), act::fadeOut(5)}));
        sled->runAction(act::sequence({act::scaleTo(5, -0.8f, 0.8f), act::delay(3), act::scaleTo(5, -0.5f, 0.5f)}));
        sled->runAction(act::easeInOut(2, act::moveTo(13, middle + Vec2{260, 186})));
      },
      23);
  greetingBox_ = decoration("Christmas_present", 912, 285, kGift);
  giftArea(proto::FestivalGiftReq::DAILY, {1000, 480}, {223, 285}, kAreas - 1);
  // This area overlaps the lower left corner of the daily one, so it lies one step higher and
  // takes the taps there.
  giftArea(proto::FestivalGiftReq::GREETING, {912, 336}, {83, 79}, kAreas);
  // Comes after the areas, since it looks them up by name.
  checkboxstatus();
  // The princess points at what still waits.
  auto remind = [this] {
    if (giftsOver_) return;
    // The greeting gift is mentioned first, the daily one only once the greeting has been drawn;
    // with both drawn she says nothing.
    auto& gifts = g_roleData->record().gift_everyday_record();
    if (!gifts.greeting_draw()) figures_->princess().talk(getTxt("f00135"));
    else if (!gifts.everyday_draw()) figures_->princess().talk(getTxt("f00136"));
  };
  schedule(remind, 30);  // on the scene, as the princess's own actions end when she walks
}

void MainScene::buildNewYear() {
  if (cityPicture() == kNightPicture)
    for (float dx : {-50.f, 50.f}) decoration("NY_fireworks_effect", width() / 2 + dx, height() / 2 + 150, kEffects);
  // The closed box, and below the opened one at nearly the same place; checkboxstatus() shows one
  // of them at most.
  dailyBox_ = decoration("NY_day_present", 935, 310, kTree);
  dailyBox_->setScale(1.5f);
  dailyBoxOpen_ = createSprite(g_load_ui + "NewYearImg/NY_present1.png", 930, 350);
  addChild(dailyBoxOpen_, kTree);
  greetingBox_ = decoration("NY_yuanbao_effect", 885, 180, kLights);
  giftArea(proto::FestivalGiftReq::DAILY, {945, 370}, {150, 150}, kAreas - 1);
  giftArea(proto::FestivalGiftReq::GREETING, {885, 180}, {83, 79}, kAreas);
  checkboxstatus();
}

// Matches boxes and areas to the gift record. It also runs after a login, with or without a
// festival, and Christmas has no daily box, hence the checks for null.
void MainScene::checkboxstatus() {
  auto& gifts = g_roleData->record().gift_everyday_record();
  bool greeting = !giftsOver_ && !gifts.greeting_draw();
  if (greetingBox_) greetingBox_->setVisible(greeting);
  if (Node* area = childByName("greeting_gift")) area->setVisible(greeting);
  // Unlike the greeting's area, this one stays after the gift is drawn, so that a further tap
  // still gets an answer.
  if (Node* area = childByName("daily_gift")) area->setVisible(!giftsOver_);
  if (dailyBox_) dailyBox_->setVisible(!giftsOver_ && !gifts.everyday_draw());
  if (dailyBoxOpen_) dailyBoxOpen_->setVisible(!giftsOver_ && gifts.everyday_draw());
}

void MainScene::takeGift(proto::FestivalGiftReq::Kind gift, MMSButton& area) {
  auto& gifts = g_roleData->record().gift_everyday_record();
  bool daily = gift == proto::FestivalGiftReq::DAILY;
  // Up to and including the starting time nothing is requested; the princess answers instead.
  if (g_timeManager->getTime() <= gifts.start()) return figures_->princess().talk(getTxt("f00131"));
  if (daily ? gifts.everyday_draw() : gifts.greeting_draw()) {
    if (daily) figures_->princess().talk(getTxt("f00132"));
    return g_alertManager->floatMsg(getTxt(daily ? "f00133" : "f00134"));
  }
  proto::FestivalGiftReq request;
  request.set_kind(gift);
  spend<proto::FestivalGiftRes>(
      area, request, this,
      [this, daily](const proto::FestivalGiftRes& reply) {
        // The record must be updated first, as checkboxstatus() reads it to choose the boxes.
        g_roleData->onFestivalGift(daily);
        checkboxstatus();
        showRewards(reply.prizes());
      },
      [this](const RequestFailure& failure) {
        // Only the refusal kNotOpen hides all gifts; after other failures they stay and can be
        // tapped again.
        giftsOver_ = failure.status == refusal::kNotOpen;
        checkboxstatus();
      });
}

// --- what happens around the city

void MainScene::onScreensClosed(const bool& allClosed) {
  setVisible(allClosed);
  if (allClosed) bringFigures();
}

void MainScene::bringFigures() {
  // Closed screens and the check every second both lead here; clearing the flag in the same step
  // lets only the first call through.
  if (!std::exchange(figuresWait_, false)) return;
  performWithDelay([this] { figures_->refresh(); }, 0.5f);
}

// The screen that the fight came from may not open: the link broke, or its time is over.
void MainScene::checkWayBack() {
  if (!g_systemEventManager->getFirstUI() && !g_LayerManager->isCovered(g_LayerManager->uiLayer)) bringFigures();
}

void MainScene::onNewHero(const proto::NewHeroNtf& push) {
  // The first heroes come to town as soon as they are won.
  if (push.hero().entry() == 104000) figures_->refresh({"100000", "104000"});
  // The earlier heroes are named again because given figures fill the places from the first one
  // on.
  if (push.hero().entry() == 210000) figures_->refresh({"100000", "104000", "210000"});
}

}  // namespace zaro
