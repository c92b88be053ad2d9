/*
 * Runs the guild's hall as a scene: a map moved by a camera, with a window-sized node above it
 * that catches the fingers. init sets up nodes, light, floor and listeners; shortly after, behind
 * the clouds, onShow adds buildings and figures, and touches count only once the opening camera
 * move is over. News of the hall or guild arrives as events and is passed to the tables, the board
 * and the red points. darkColor is the shared light: initColor works it out, and floor, buildings
 * and figures take it. Tables ask back here for their banquet and for where the player sits.
 */
#include "features/guild/consortia_scene.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/particles.h"
#include "engine/touch.h"
#include "model/main_scene_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/guild_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/armature_box.h"
#include "widgets/float_cloud.h"
#include "widgets/gui_creator.h"
#include "widgets/snow.h"

namespace zaro {

// The floor's tiles cover slightly more than this; the camera's bounds keep the rest out of view.
constexpr Size kMap{2400, 720};
constexpr float kTap = 20;  // a finger that moves less than this has tapped
// Counts the player's own figure too.
constexpr int kMostFigures = 7;

ConsortiaScene* ConsortiaScene::running() {
  return g_RPGGame ? dynamic_cast<ConsortiaScene*>(g_RPGGame->scene()) : nullptr;
}

void ConsortiaScene::init(const OpenArgs& data) {
  isShowHall_ = data.getOr<ConsortiaOpen>().isShowHall;
  window_ = g_gameManager->winSize;
  // Enlarges the map for windows higher than it: 1080 gives 1.5, while 720 or less stays at 1.
  // focusAt multiplies every scale by it.
  fit_ = std::max(1.f, window_.height / kMap.height);
  stage_ = make<Node>();
  stage_->setPosition(g_gameManager->getLeftBottomPos());
  addChild(stage_);
  map_ = make<Node>();
  stage_->addChild(map_);
  camera_.setTarget(map_.get(), window_);
  camera_.setBound({0, 0, kMap.width, kMap.height});
  sky_ = make<Node>();
  sky_->setContentSize(window_);
  // Lies above the map and takes the touches for all of it; onTouch finds out itself what was hit.
  sky_->setTouchHandler([this](TouchPhase phase, Vec2 world) { return onTouch(phase, world); });
  TouchDispatcher::setMovable(*sky_);
  stage_->addChild(sky_, 1);
  // Has to come before buildFloor, whose tiles take darkColor, and before enterHall, which picks
  // music and particles by isNight_.
  initColor();
  buildFloor();
  addReturnButton();

  g_systemEventManager->closeAllUI();
  qx_eventManager->dispatchEvent(SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT, {true, true});
  // Events may arrive before onShow has made the buildings. The handlers then find an empty list
  // and do nothing; initElements catches up for the tables.
  qx_eventManager->addEventListener(GUILD_HALL_TOLD, this, &ConsortiaScene::onHallTold);
  qx_eventManager->addEventListener(GUILD_TOLD, this, &ConsortiaScene::onGuildTold);
  qx_eventManager->addEventListener(SUVO_GAME_CLOSE_CHAT_EVENT, this, &ConsortiaScene::onChatClosed);
  qx_eventManager->addEventListener<bool>(SUVO_CHANGE_MAIN_CITY_BG_EVENT, this,
                                          [this](const bool&) { onTimeChange(); });
  qx_eventManager->addEventListener(GUILD_WAR_EVENT_NTF, this, &ConsortiaScene::onGuildWar);
  qx_eventManager->addEventListener(RED_POINTS_CHANGED, this, &ConsortiaScene::updateRedBtn);
  enterHall();
  BasicScene::init(data);
}

void ConsortiaScene::enterHall() {
  g_mediaManager->playBgMusic(isNight_ ? "BGM_Town1" : "BGM_Town");
  if (g_roleData->getFestivalId() == FunctionType::Temp_Chiris) sky_->addChild(createSnow("levelSelectSnow"), 100);
  sky_->addChild(make<ParticleSystem>(isNight_ ? "assets/particles/cityAir4.json" : "assets/particles/cityAir2.json"));
  focusAt({});
  g_mediaManager->playEffect("level_ui_voice/level_cloud_open_close");
  auto clouds = createEffect("level_cloud_effect");
  clouds->setScale(2);
  clouds->setFrameInterval(0.05f);
  clouds->setPosition(window_.width / 2, window_.height / 2);
  clouds->registerMovementEvent("effect2", [node = clouds.get()] { node->removeFromParent(); });
  clouds->playAnimation("effect2");
  sky_->addChild(clouds, 50);
  // The buildings are made a moment later, when the clouds already cover the view.
  stage_->performWithDelay([this] { onShow(); }, 0.1f);
}

// The clouds open over the main hall; then the player sees more.
void ConsortiaScene::onShow() {
  initElements();
  addFigures();
  // Starts close up at 1.2. After 0.4 seconds the view widens to 1 within 0.2, and at 0.6 touches
  // are let in; an earlier one would stop the camera halfway.
  if (auto* hall = getBuildByEntry(ConsortiaBuild::MainHall)) focusAt(hall->position() + Vec2{60, 100}, 0, 1.2f);
  stage_->performWithDelay([this] { focusAt(camera_.focus(), 0.2f); }, 0.4f);
  stage_->performWithDelay([this] { touchable_ = true; }, 0.6f);
  // Four clouds spread over the window at once, then one a minute that starts beyond its right
  // edge. isNight_ is read each time, so they cease at dusk and return by day.
  if (!isNight_) addClouds(4, 0, int(window_.width));
  stage_->schedule(
      [this] {
        if (!isNight_) addClouds(1, int(window_.width) + 220, int(window_.width) + 500);
      },
      60);
  if (isShowHall_) g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
}

void ConsortiaScene::onExit() {
  qx_eventManager->dispatchEvent(SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT, {false, false});
  BasicScene::onExit();
}

// --- what stands there

void ConsortiaScene::buildFloor() {
  // Five by 512 and three by 256 make 2560 x 768, enough for the map of 2400 x 720. The pictures'
  // names count from 1.
  constexpr int columns = 5, rows = 3;
  constexpr float width = 512, height = 256;
  for (int column = 0; column < columns; ++column) {
    for (int row = 0; row < rows; ++row) {
      auto tile = createSprite(g_load_ui + format("consortia/map/bastion%d-%d.png", column + 1, row + 1),
                               float(column) * width, float(row) * height, {0, 0});
      tile->setColor(darkColor);
      map_->addChild(tile, -1);
      tiles_.push_back(tile);
    }
  }
}

void ConsortiaScene::initElements() {
  constexpr int never = 999;
  for (auto& row : g_dataManager->getWholeTable("guild_building_info")) {
    // A building that the hall's data doesn't list counts as level 1.
    int level = 1;
    for (auto& building : g_guild->hall->guild().buildings())
      if (building.building() == row.integer("entry")) level = building.level();
    Row look =
        g_dataManager->getTableByConTwo("guild_building_effect_info", "building", row.integer("entry"), "level", level);
    // Rows without a look for this level, or with the unlock level 999, are left out of the hall,
    // so getBuildByEntry may return null for them.
    if (!look || row.integer("unlock_level") == never) continue;
    auto building = createBuild(this, row, look);
    // The lower on the map, the further in front: y 200 gives 50, y 400 gives 25. The limit of 1
    // avoids a division by zero.
    map_->addChild(building, int(10000 / std::max(building->y(), 1.f)));
    buildList_.push_back(building);
  }
  // Front ones first, so that the first hit in onTouch and tap is the one the player sees on top.
  std::stable_sort(buildList_.begin(), buildList_.end(), [](auto& a, auto& b) { return a->zOrder() > b->zOrder(); });
  onHallTold();  // whether the player sits at a table can only be told once all of them stand
}

// The player's own figure and the members who were there last.
void ConsortiaScene::addFigures() {
  auto& all = g_guild->guild().member();
  std::vector<proto::GuildMember> members(all.begin(), all.end());
  // The player himself and members without a login time rank as the latest; the others follow by
  // their last login. Times of 50, 0 and 80 come out as 0, 80, 50.
  auto since = [](const proto::GuildMember& one) {
    return one.player_id() == g_roleData->player.id || !one.last_login_time() ? INT64_MAX : one.last_login_time();
  };
  std::stable_sort(members.begin(), members.end(), [&](auto& a, auto& b) { return since(a) > since(b); });
  if (members.size() > kMostFigures) members.resize(kMostFigures);
  for (auto& one : members) {
    // The second argument is the figure's place in this order, from 0.
    figures_.push_back(make<HallFigure>(one, int(figures_.size())));
    figures_.back()->setLight(darkColor);
    map_->addChild(figures_.back());
  }
}

void ConsortiaScene::addReturnButton() {
  auto button = createButton(g_load_ui + "btn/backBtn2.png", "", {70, window_.height - 50}, "btn_guild_return");
  auto leave = [] { g_systemEventManager->openScene(SCENE_MAIN); };
  button->setOnClickHandlerWithSound(leave, "GameWinCloseClick");
  TouchDispatcher::setWayBack(*button);
  auto key = make<MMNode>();
  onBackKey(key.get(), [leave] {
    leave();
    return true;
  });
  stage_->addChild(key);
  // Above sky_, which is at 1 and would otherwise take the button's touches.
  stage_->addChild(button, 2);
}

BasicScene::AnnouncementPlace ConsortiaScene::announcementPlace() const {
  return {{g_gameManager->hSceneWidth, g_gameManager->getLeftTopPos().y - 30}};
}

void ConsortiaScene::addClouds(int count, int from, int to) {
  for (int i = 0; i < count; ++i) LevelFloatCloud::addTo(*sky_, float(randomBetween(from, to)));
}

ConsortiaBuild* ConsortiaScene::getBuildByEntry(int entry) const {
  for (auto& building : buildList_)
    if (building->entry() == entry) return building.get();
  return nullptr;
}

// Buildings that aren't there are passed over, so this may run before onShow.
void ConsortiaScene::updateRedBtn() {
  const GameBtnDataManager& points = g_roleData->btnDataManager;
  auto show = [this](int entry, bool shown) {
    if (auto* building = getBuildByEntry(entry)) building->showRedPoint(shown);
  };
  show(ConsortiaBuild::MainHall, points.get(RedPointOf::GuildApplications) == 1);
  show(ConsortiaBuild::Camp, points.get(RedPointOf::GuildCamp) > 0);
  show(ConsortiaBuild::Wharf, firstWarNews_ || points.isShowSpardaRedPoint());  // it leads to both wars
}

void ConsortiaScene::onGuildWar(const proto::ChangeNotification& record) {
  // Starts from false, so that a record without any of the eight bits takes the news away again.
  firstWarNews_ = false;
  for (int bit = 0; bit < 8; ++bit) firstWarNews_ |= changeHasBit(record, bit);
  updateRedBtn();
}

// --- day and night

void ConsortiaScene::initColor() {
  constexpr int duskHour = 17, dawnHour = 4;
  auto date = g_timeManager->getDate();
  int hour = date.hour;
  // The whole hours of dawn and dusk count as night, though the light is still changing: at 17:00
  // it is full day by colour but already night for music and clouds.
  isNight_ = hour <= dawnHour || hour >= duskHour;
  // 0 is day, 1 full night. It rises during the hour from 17:00 and falls during the one from
  // 4:00; at 17:30 it is 0.5, which makes the colour 182, 188, 212.
  float dark = !isNight_          ? 0
               : hour == dawnHour ? 1 - float(date.min) / 60
               : hour == duskHour ? float(date.min) / 60
                                  : 1;
  darkColor = {uint8_t(255 - 145 * dark), uint8_t(255 - 133 * dark), uint8_t(255 - 85 * dark)};  // moonlight
}

// Everything with a light of its own has to be told, as each one sets its colour only when asked.
void ConsortiaScene::onTimeChange() {
  initColor();
  for (auto& tile : tiles_) tile->setColor(darkColor);
  for (auto& building : buildList_) building->onTimeChange();
  for (auto& figure : figures_) figure->setLight(darkColor);
}

// --- the view

void ConsortiaScene::focusAt(Vec2 point, float seconds, float scale) {
  // With no time given the view jumps. `scale` is relative to the fitted map: 1.2 in a window with
  // fit_ 1.5 is a zoom of 1.8.
  if (seconds > 0) camera_.moveTo(point, scale * fit_, seconds);
  else camera_.focusAt(point, scale * fit_);
}

// --- fingers

bool ConsortiaScene::onTouch(TouchPhase phase, Vec2 world) {
  if (!touchable_) return false;
  // A finger takes over from a fling or a move that is still going on. It comes before mapPoint,
  // which depends on where the map stands.
  camera_.stop();
  Vec2 point = mapPoint(world);
  if (phase == TouchPhase::Began) {
    touchStart_ = world;
    // The drag is reckoned from the view at its start, not from the last move, so rounding doesn't
    // add up.
    touchFocus_ = camera_.focus();
    if (focused_) focused_->setFocus(false, point);
    focused_ = nullptr;
    for (auto& building : buildList_) {
      if (!building->collicDisplay(point)) continue;
      building->setFocus(true, point);
      // Stays focused after the finger has gone, until the next touch begins.
      focused_ = building;
      break;
    }
    return true;
  }
  if (phase == TouchPhase::Moved) {
    // The finger's way is in window units, so it is divided by the zoom: 30 at zoom 1.5 moves the
    // view by 20 on the map, and the ground stays under the finger.
    camera_.focusAt(touchFocus_ + (touchStart_ - world) * (1 / camera_.zoom()), camera_.zoom());
    movedAt_ = engine().clock().millis();
    return true;
  }
  Vec2 way = touchStart_ - world;
  // Both directions must stay below kTap. A touch that ends in any other phase than Ended opens
  // nothing.
  if (std::abs(way.x) < kTap && std::abs(way.y) < kTap) {
    // A finger that rested for 100 milliseconds or more before it was lifted doesn't fling the
    // map.
    return phase == TouchPhase::Ended && tap(point);
  } else if (engine().clock().millis() - movedAt_ < 100) {
    camera_.fling(way * (1 / camera_.zoom()));
  }
  return false;
}

// Returns whether the tap has hit a building; a greeting doesn't count.
bool ConsortiaScene::tap(Vec2 point) {
  Ref<HallFigure> figure;
  // Figures may overlap, and the front one is meant.
  for (auto& one : figures_)
    if (one->collicDisplay(point) && (!figure || one->zOrder() > figure->zOrder())) figure = one;
  for (auto& building : buildList_) {
    if (!building->collicDisplay(point)) continue;
    // Later buildings in the list stand no further in front, so the figure covers them as well and
    // the search can end. At equal depth the building wins.
    if (figure && figure->zOrder() > building->zOrder()) break;
    building->onClick(point);
    return true;
  }
  if (figure) figure->greet();
  return false;
}

// --- banquets

int ConsortiaScene::getPartyExtraAddNum(int mode) const {
  const proto::Guild& guild = g_guild->hall->guild();
  return mode == proto::Banquet::SMALL   ? guild.tech_picnic_small_effect()
         : mode == proto::Banquet::GREAT ? guild.tech_picnic_big_effect()
                                         : 0;
}

// Points into the hall's own data, so ask again rather than keep it. Null when no banquet is
// listed for the table.
const proto::Banquet* ConsortiaScene::partyAt(int table) const {
  for (auto& party : g_guild->hall->guild().picnics())
    if (party.idx() == table) return &party;
  return nullptr;
}

// Picks the match with the lowest index. The first one found won't do, because buildList_ is
// ordered by depth and not by table.
template <class Wanted>
static ConsortiaBuildParty* findTable(const std::vector<Ref<ConsortiaBuild>>& buildings, Wanted wanted) {
  ConsortiaBuildParty* found = nullptr;
  for (auto& building : buildings) {
    if (auto* table = dynamic_cast<ConsortiaBuildParty*>(building.get()); table && wanted(*table))
      if (!found || table->getIdx() < found->getIdx()) found = table;
  }
  return found;
}

ConsortiaBuildParty* ConsortiaScene::getMyPartyBuild() const {
  return findTable(buildList_, [this](auto& table) {
    // Time left implies a banquet, so partyAt below isn't null. A table in its last second no
    // longer counts as the player's, nor yet as free in getNoPartyBuild.
    if (table.getLeftSeconds() <= 1) return false;
    auto& guests = partyAt(table.getIdx())->members();
    return std::find(guests.begin(), guests.end(), g_roleData->player.id) != guests.end();
  });
}

// Tries the wanted table first, then any free one: with 1 wanted but busy, it gives 0 if that is
// free, else 2. The default of -1 matches no table and goes straight to the second search.
ConsortiaBuildParty* ConsortiaScene::getNoPartyBuild(int wanted) const {
  auto isFree = [](auto& table) { return table.getLeftSeconds() < 1; };
  auto* found = findTable(buildList_, [&](auto& table) { return table.getIdx() == wanted && isFree(table); });
  return found ? found : findTable(buildList_, isFree);
}

// All tables are updated, not just the one that changed: sitting down at one takes the join sign
// from the others.
void ConsortiaScene::onHallTold() {
  for (auto& building : buildList_)
    if (auto* table = dynamic_cast<ConsortiaBuildParty*>(building.get())) table->updateState();
}

// The board's cast gives null while it isn't there, and refresh ignores news that leaves the
// announcement as it was.
void ConsortiaScene::onGuildTold() {
  updateRedBtn();
  if (auto* board = dynamic_cast<ConsortiaBuildClipboard*>(getBuildByEntry(ConsortiaBuild::Board))) board->refresh();
}

}  // namespace zaro
