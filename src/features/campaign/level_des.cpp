/*
 * Fills the window for one stage: the flag panel with a cut-out of the map on the left, story,
 * drops and sweep panel on the right. The stage is settled once in the constructor and kept in
 * stage_, which the event handlers rely on. STAGES_TOLD rebuilds the flag, and the double drop
 * event shows or removes the notice over the drops.
 */
#include "features/campaign/level_des.h"

#include "engine/clip.h"
#include "features/campaign/level_scene.h"
#include "model/role_data.h"
#include "proto/change.pb.h"
#include "proto/record.pb.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/merchants.h"
#include "shell/open/level_open.h"
#include "shell/stage_row.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/star_panel.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

constexpr Size kWindow{1160, 600};
constexpr float kRight = 464;  // where the texts begin

// The stage as it lies on the map, with its name, the player's stars and the kind of stage.
class DesFlagPanel : public MMNode {
 public:
  static constexpr Size kSize{400, 536};
  void ctor(const Stage& stage) {
    setContentSize(kSize);
    bool elite = g_levelManager->getLevelMode(stage.entry) == LevelManager::Mode_Elite;
    constexpr float edge = 7, zoom = 1.5f;
    // Shifts the enlarged map so that the stage comes to (200, 196) in the panel. A stage at (300,
    // 200) lies at (450, 300) after zooming, so the map's corner goes to (-250, -104).
    Vec2 place = stage.position * zoom, corner = Vec2{kSize.width / 2, 196} - place;
    // Near the left end the map would leave a gap. For a stage at x = 100 the corner would be 50;
    // it is held at 7, and the stage appears at 157 instead of 200.
    corner.x = std::min(corner.x, edge);  // the map ends there
    auto window = make<ClipRect>(Rect{edge, edge, kSize.width - 2 * edge, kSize.height - 2 * edge});
    auto land = make<LevelFloor>();
    // Takes the stage's place in the map's own measure, before the zoom, unlike setPosition below.
    land->focusAt(stage.position.x);
    land->setScale(zoom);
    land->setPosition(corner);
    window->addChild(land);
    if (elite) window->addChild(createEliteLight(kSize));
    // Added to the window and not to the land, so the zoom doesn't enlarge it. The sum of corner
    // and place follows the stage also when the corner was held back.
    if (stage.catalog) window->addChild(building(stage, corner + place));
    addChild(window);
    auto border = createScale9Sprite(g_load_ui + "des_border.png", {30, 30, 30, 30}, kSize);
    border->setPosition(kSize.width / 2, kSize.height / 2);
    addChild(border);
    add_img(g_load_ui + "des_flag_" + (elite ? "2" : "1") + ".png", "", 74, kSize.height - 30, this);
    if (stage.catalog) addName(stage);
  }

 private:
  static Ref<Node> building(const Stage& stage, Vec2 place) {
    auto building = createStageBuilding(stage.info);
    building->setAnchor(0.5f, 0);
    building->setPosition(place);
    // Fits the picture into 240 by 230 and keeps its proportions: one of 300 by 200 gets min(0.8,
    // 1.15) = 0.8. Without a width there is nothing to divide by, and the scale stays.
    if (building->width() > 0) building->setScale(std::min(240 / building->width(), 230 / building->height()));
    return building;
  }

  void addName(const Stage& stage) {
    auto name = createScale9Sprite(g_load_ui + "ui_title_bg.png", {100, 0, 100, 0}, {330, 62});
    name->setPosition(kSize.width / 2, 54);
    name->addChild(createMMLabel(stage.info.text("name"), 30, {165, 31}, {.maxWidth = 250}));
    addChild(name);
    // A stage without stars shows only its name, not a row of dark stars.
    if (stage.star <= 0) return;
    StarStyle style{.light = g_load_ui + "star_big.png", .dark = g_load_ui + "star_big_dark.png", .max = 3, .step = 62};
    auto stars = make<MMStarPanel>(stage.star, style);
    stars->setPosition(kSize.width / 2, 118);
    addChild(stars);
  }
};

Ref<Node> inset(Size size) {
  return createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, size, {0, 0});
}

}  // namespace

void LevelDes::ctor(const OpenArgs& data) {
  uiLayerBg = "level_img_bg";
  BaseUI::ctor(
      data,
      {.background = "", .backgroundSize = kWindow, .backButton = true, .closeButton = false, .showResources = true});
  showMask(true, 0.5f);  // the map may lie behind
  auto open = data.getOr<LevelDesOpen>();
  // Without a stage in the arguments it is the furthest one of the mode on the map.
  Stage* stage =
      g_levelManager->getLevelByID(open.dstLevel ? open.dstLevel : g_levelManager->getMaxLevel(g_levelManager->mode));
  // The window then stays empty but for its frame. The listeners below must not be added in that
  // case, since their handlers use stage_ without a test.
  if (!stage) return;
  stage_ = stage;
  showFlag();
  addStory(*stage);
  addDrops(*stage);
  auto panel = make<DesSweepPanel>(stage, open.desType);
  panel->setPosition(kRight, 28);
  addChild(panel, 1);
  // At first the period alone decides; whether the activity is switched on comes later with the
  // event.
  showDoubleDrops(true);
  addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &LevelDes::onDoubleDropsChange);
  addEventListener(STAGES_TOLD, this, &LevelDes::showFlag);
}

void LevelDes::showFlag() {
  // Built anew, because the panel draws the stars only in its constructor. On the first call there
  // is nothing to remove.
  if (flag_) flag_->removeFromParent();
  flag_ = make<DesFlagPanel>(*stage_);
  flag_->setPosition(34, 32);
  addChild(flag_);
}

void LevelDes::addStory(const Stage& stage) {
  constexpr Size size{660, 104};
  auto ground = inset(size);
  ground->setPosition(kRight, 464);
  ground->addChild(
      createMMLabel(stage.info.text("description"), 24, {size.width / 2, size.height / 2},
                    {.dimensions = {size.width - 40, size.height - 12}, .vAlign = VAlign::Center, .color = C3_WHITE2}));
  addChild(ground);
}

void LevelDes::addDrops(const Stage& stage) {
  constexpr Size size{660, 180};
  constexpr float caption = size.height - 26;
  auto ground = inset(size);
  ground->setPosition(kRight, 272);
  addChild(ground);
  ground->addChild(createMMLabel(getTxt("z00201"), 24, {18, caption}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  DropList drops(int(stage.info.integer("visible_drops")));
  // More than five move closer together.
  float scale = std::min(1.f, 5.4f / float(std::max<size_t>(drops.size(), 1)));
  // Five drops give 5.4 / 5, held at 1; six give 0.9 and nine 0.6. An empty list counts as one, so
  // nothing is divided by zero.
  auto row = make<MMDropGroup>(drops, DropGroupStyle{.toLeft = true, .spacing = 116, .scale = scale});
  row->setPosition(16, 68);
  ground->addChild(row);
}

void LevelDes::showDoubleDrops(bool on) {
  auto& role = *g_roleData;
  auto& period = g_levelManager->getLevelMode(stage_->entry) == LevelManager::Mode_Elite
                     ? role.record().elite_double_switch()
                     : role.record().common_double_switch();
  // The old notice goes before any test, so that one switched off or run out doesn't stay on the
  // screen.
  if (doubleDrops_) doubleDrops_->removeFromParent();
  doubleDrops_ = nullptr;
  if (!on || !inPeriod(period)) return;
  // Title and days stand in the headline of the drops, the description stands above them.
  std::string days = getTimeStr7(period.s_time()) + "--" + getTimeStr7(period.e_time());
  doubleDrops_ = createContentNode({{.text = period.title(), .fontSize = 22, .color = C3_GREEN_2, .gap = 10},
                                    {.text = days, .fontSize = 20, .color = C3_WHITE2}});
  // Everything here is flush right: the line ends at kRight + 644, and the description is anchored
  // at the line's own right end, however long the title is.
  doubleDrops_->setAnchor(1, 0.5f);
  doubleDrops_->setPosition(kRight + 644, 426);
  doubleDrops_->addChild(createMMLabel(period.content(), 20, {doubleDrops_->width(), 68},
                                       {.anchor = {1, 0.5f}, .color = C3_GREEN_2, .maxWidth = 620}));
  addChild(doubleDrops_);
}

void LevelDes::onDoubleDropsChange(const proto::ChangeNotification& change) {
  int kind = g_levelManager->getLevelMode(stage_->entry);  // the record tells of common and elite stages, in this order
  // The mode serves as a position counted from 1: mode 2 needs at least two entries and reads
  // data(1). A shorter list counts as switched off.
  showDoubleDrops(change.data_size() >= kind && change.data(kind - 1) == 1);
}

// Both events go out before the window closes.
void LevelDes::onBackHandler() {
  dispatchEvent(MYSTERY_IS_COME_EVENT);
  dispatchEvent(SUVO_GET_COPY_LINE_LEFT_NUM_EVENT);
  onCloseHandler();
}

}  // namespace zaro
