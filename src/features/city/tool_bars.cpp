/*
 * Builds the main screen's button bars and decides from a few flags which of them can be seen.
 * GameToolsBtnPanel owns the marks and hands each bar a pointer to them, which goes on to the
 * buttons; on BUTTON_MARK_CHANGED the buttons redraw their own marks and the panel redraws the red
 * point of the fold button. Player and shell only change barsShown_, allShown_ and rightKept_,
 * after which update() derives the state of the bars from these and the scene. Activity buttons
 * come and go by another path, from record, level and activity events to addBtnById and
 * removeBtnById.
 */
#include "features/city/tool_bars.h"

#include "engine/action.h"
#include "features/city/button_news.h"
#include "proto/record.pb.h"
#include "qx/node_effects.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/angels_open.h"
#include "shell/open/role_open.h"
#include "shell/ready_tasks.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"

namespace zaro {
namespace {

// Distance between neighbours in the bottom and right bars, and also the unit of the distances
// that the bars slide away, so a change here moves both.
constexpr float kStep = 105;
constexpr float kSlide = 0.3f;
constexpr int kAngelSteps[] = {10292, 11500, 12510};
constexpr int kFirstAngel = 500000;  // lessons are about the one that everybody has
constexpr int kCultivationSteps[] = {12610, 14010}, kRuneStep = 12611, kArtifactStep = 14020;
constexpr int kTaskStep = 10400, kExperienceStep = 10600;
constexpr int kFirstTask = 10920;  // that everybody has done

Vec2 activitiesStart() { return g_gameManager->getLeftTopPos() + Vec2{220, -136}; }

// Slots right of the rankings button: index 0 lies 94 from it, at x 314 from the screen's left
// edge position, index 1 at 420, and so on in steps of 106.
Vec2 activityPlace(size_t index) { return activitiesStart() + Vec2{94 + 106 * float(index), 0}; }

Ref<Sprite> redPoint(float x, float y) {
  auto point = createSprite(g_load_ui + "game_btn_alert_img.png", x, y);
  // Brings the point to 22 units whatever the size of its picture: one 44 wide gets scale 0.5. A
  // picture without width is left alone, as it would divide by zero.
  if (point->width() > 0) point->setScale(22 / point->width());
  return point;
}

// An unset protobuf number reads as 0, so a record without this activity counts as closed.
bool isNewYearOpen() { return g_roleData->record().red_envelope_activity().start_time() > 0; }

void openNewYear() {
  // Asked again at the tap: the button stays until the next onRecord or hide event, and an
  // activity event can add it without this test.
  if (isNewYearOpen()) g_functionType->openUIByIdNotCheck(FunctionType::Chinese_New_Year);
  else g_alertManager->floatMsg(getTxt("p00244"));
}

}  // namespace

// --- one button

void GameToolsBtn::ctor(const GameUIData* marks, Kind kind) {
  MMNode::ctor();
  marks_ = marks;
  // From here on only kind_ may be read; the parameter has been moved from.
  kind_ = std::move(kind);
  button_ = createButton(g_load_ui + "mainSceneImg/" + kind_.picture + ".png");
  button_->setPressScale(1.1f);
  button_->setOnClickHandlerWithSound([this] { tap(); });
  button_->setName(kind_.picture);
  addChild(button_);
  // Measured from the button's middle: at a width of 100 the red point sits at (40, 40) and the
  // "new" picture at (-30, 40).
  float corner = button_->width() / 2 - 10;
  // This one feature draws its alert as a looping effect instead of a red point. Both end up in
  // alert_, so the rest of the class needn't tell them apart.
  if (kind_.functions.front() == FunctionType::First_Recharge_Reward) {
    auto light = createEffect("first_recharge_reward");
    light->playAnimation("effect", true);
    alert_ = light;
  } else {
    alert_ = redPoint(corner, corner);
  }
  new_ = createSprite(g_load_ui + "gameNewPlayImg.png", -corner + 10, corner);
  breath(new_.get(), {.forever = true, .scale = 0.8f, .duration = 1.2f});
  double_ = createSprite(g_load_ui + "wonderfulActivity/doubleIcon.png", 0, button_->height() / 2 + 8);
  for (auto& mark : {alert_, new_, double_}) addChild(mark, 3);
  // Has to follow the creation of all three marks, because it sets the visibility of each without
  // a null check.
  updateBtnState();
  addEventListener(BUTTON_MARK_CHANGED, this, &GameToolsBtn::onMarkChanged);
}

// Also called directly by the guide, so whatever a tap must do belongs here and not in the click
// handler.
void GameToolsBtn::tap() {
  if (kind_.tap) kind_.tap();
  else g_functionType->openUIById(kind_.functions.front());
}

void GameToolsBtn::onMarkChanged(const int& function) {
  // Compares with the whole list, not just the first function: the arena button stands for four
  // and must react to news of the last one, too.
  if (std::find(kind_.functions.begin(), kind_.functions.end(), function) != kind_.functions.end()) updateBtnState();
}

void GameToolsBtn::updateBtnState() {
  bool open = g_functionType->checkIsOpend(kind_.functions.front(), false);
  // The alert needs the first function to be open; the other two marks don't ask for that.
  alert_->setVisible(open && marks_->checkIsShowAlert(kind_.functions));
  new_->setVisible(marks_->checkIsShowNew(kind_.functions));
  // Stays as long as at least one function with double drops hasn't been seen yet, so with two
  // such functions, seeing one isn't enough.
  double_->setVisible(std::any_of(kind_.functions.begin(), kind_.functions.end(), [this](int function) {
    return hasDoubleDrops(function) && !marks_->isDoubleSeen(function);
  }));
}

// --- a bar

void ToolBar::ctor(const GameUIData* marks, std::vector<GameToolsBtn::Kind> kinds, Vec2 first, Vec2 step, Vec2 away) {
  MMNode::ctor();
  away_ = away;
  // Lets update(float) run each frame. It keeps seen_ current, on which show() relies to choose
  // between sliding and jumping.
  scheduleUpdate();
  for (auto& kind : kinds) {
    if (g_roleData->isFunctionBlack(kind.functions.front())) continue;
    auto button = make<GameToolsBtn>(marks, std::move(kind));
    // Counts the buttons made so far, not the kinds, so a blocked function leaves no gap: if the
    // second of three is blocked, the third stands one step from the first.
    button->setPosition(first + step * float(buttons_.size()));
    addChild(button);
    buttons_.push_back(button);
  }
}

// Slides the bar between its place at zero and away_. Repeated calls with the same state are
// dropped, which lets the panel call this at each update without restarting a slide.
void ToolBar::show(bool visible, bool instant) {
  instant = instant || (!visible && !seen_);  // no slide for a bar that nobody saw, as after a fight
  // An instant call goes through even if the state is the same, as it must cut short a slide that
  // is still running.
  if (visible == shown_ && !instant) return;
  shown_ = visible;
  // Drops the unfinished slide together with its last steps; otherwise an old hide() would make a
  // bar vanish that has just been called back. The new slide starts from wherever the bar is now.
  stopAllActions();
  Vec2 to = visible ? Vec2{} : away_;
  auto takeTouches = [this](bool on) {
    for (auto& button : buttons_) button->setBtnEnableHdr(on);
  };
  // Buttons are dead while the bar moves, and the last step of the sequence revives them. The
  // instant way has no such step and so must switch them on here, in case it interrupted a slide.
  takeTouches(instant);
  // Before sliding in the bar must be visible; when sliding out it stays so until the sequence
  // hides it at the end.
  if (visible) setVisible(true);
  if (instant) {
    setPosition(to);
    setVisible(visible);
    return;
  }
  runAction(act::sequence({act::ease(visible ? Ease::SineOut : Ease::SineIn, act::moveTo(kSlide, to)),
                           visible ? act::show() : act::hide(), act::call([takeTouches] { takeTouches(true); })}));
}

bool ToolBar::checkIsHadAlert() const {
  return std::any_of(buttons_.begin(), buttons_.end(), [](auto& button) { return button->isAlert(); });
}

// Null if the function was blocked when the bar was made, so callers have to check.
GameToolsBtn* ToolBar::button(const std::string& picture) const {
  for (auto& button : buttons_)
    if (button->picture() == picture) return button.get();
  return nullptr;
}

void GameToolsBtnGroup::ctor(const GameUIData* marks, GameToolsBtn& opener, std::vector<GameToolsBtn::Kind> kinds) {
  MMNode::ctor();
  // The closed buttons wait at this node's zero point, which is the opener's place; it is read
  // once, so the opener must already stand where it belongs.
  setPosition(opener.position());
  sign_ = createSprite(g_load_ui + "mainSceneImg/btnplus.png", -34, 34);
  sign_->setScale(0.6f);
  // A child of the opener, not of the group, so it is drawn with the button that it describes.
  opener.addChild(sign_, 3);
  for (auto& kind : kinds) {
    if (g_roleData->isFunctionBlack(kind.functions.front())) continue;
    buttons_.push_back(make<GameToolsBtn>(marks, std::move(kind)));
    buttons_.back()->setVisible(false);
    addChild(buttons_.back());
  }
}

void GameToolsBtnGroup::open(bool wanted) {
  if (open_ == wanted) return;
  open_ = wanted;
  sign_->setPicture(g_load_ui + (open_ ? "mainSceneImg/btnminus.png" : "mainSceneImg/btnplus.png"));
  for (size_t i = 0; i < buttons_.size(); ++i) {
    // The first button goes 110 to the left of the opener, the second 220.
    Vec2 out{-110 * float(i + 1), 0};
    buttons_[i]->stopAllActions();
    // Needed both ways: closing has to show the buttons travelling back before hide() takes them
    // away.
    buttons_[i]->setVisible(true);
    buttons_[i]->runAction(act::sequence({act::moveTo(0.2f, open_ ? out : Vec2{}), open_ ? act::show() : act::hide()}));
  }
}

GameToolsBtn* GameToolsBtnGroup::button(int function) const {
  for (auto& button : buttons_)
    if (button->functions().front() == function) return button.get();
  return nullptr;
}

// --- activities

void GameActivityBtnPanel::ctor(const GameUIData* marks) {
  MMNode::ctor();
  marks_ = marks;
  auto rankings =
      make<GameToolsBtn>(marks, GameToolsBtn::Kind{"mainBtnRank", {FunctionType::Top_Panel}, [] {
                                                     g_functionType->openUIByIdNotCheck(FunctionType::Top_Panel);
                                                   }});
  // Kept out of buttons_, so sort() doesn't move it and no activity event can remove it.
  rankings->setPosition(activitiesStart());
  addChild(rankings);
  // Record first, then the running activities. A function that comes from both gets one button,
  // since addBtnById turns down duplicates.
  onRecord();
  for (int function : g_roleData->activity_function) addBtnById(function);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &GameActivityBtnPanel::onRecord);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameActivityBtnPanel::onPlayer);
  addEventListener(SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT, this, &GameActivityBtnPanel::onActivities);
  addEventListener(SUVO_ACTIVITY_BTN_HIDE_EVENT, this, &GameActivityBtnPanel::onHide);
}

// Brings the buttons that depend on the player's record into line with it. It can run any number
// of times, because adding a present button and removing an absent one do nothing.
void GameActivityBtnPanel::onRecord() {
  auto show = [this](int function, bool wanted) {
    if (wanted) addBtnById(function);
    else removeBtnById(function);
  };
  show(FunctionType::SEVEN_LOGIN_TYPE, g_roleData->isShowSeven());
  show(FunctionType::First_Recharge_Reward, g_roleData->getFirstRewardStatus() != RoleData::FirstReward::Got);
  // The New Year's red packets are the guild's.
  show(FunctionType::Chinese_New_Year,
       isNewYearOpen() && g_functionType->checkIsOpend(FunctionType::FRACTION_TYPE, false));
}

void GameActivityBtnPanel::onPlayer(const FieldChanges& changes) {
  // A new level may open the guild function, on which the New Year button depends.
  if (changes.has("level")) onRecord();
}

void GameActivityBtnPanel::addBtnById(int function) {
  bool there =
      std::any_of(buttons_.begin(), buttons_.end(), [&](auto& b) { return b->functions().front() == function; });
  if (there || g_roleData->isFunctionBlack(function)) return;
  std::string picture = "activityBtn/actBtn_" + std::to_string(function);
  GameToolsBtn::Kind kind{picture, {function}};
  if (function == FunctionType::Chinese_New_Year) kind.tap = openNewYear;
  auto button = make<GameToolsBtn>(marks_, std::move(kind));
  // Starts behind the last button: with two present it appears at x 526. sort() then puts it in
  // front of the New Year button if there is one.
  button->setPosition(activityPlace(buttons_.size()));
  addChild(button);
  buttons_.push_back(button);
  sort();
}

void GameActivityBtnPanel::removeBtnById(int function) {
  auto at = std::find_if(buttons_.begin(), buttons_.end(), [&](auto& b) { return b->functions().front() == function; });
  if (at == buttons_.end()) return;
  (*at)->removeFromParent();
  buttons_.erase(at);
  sort();
}

void GameActivityBtnPanel::sort() {
  // The red packets of the New Year stand last.
  std::stable_partition(buttons_.begin(), buttons_.end(),
                        [](auto& b) { return b->functions().front() != FunctionType::Chinese_New_Year; });
  // Each button glides to the place of its new index, which closes the gap after a removal.
  // Running moves are stopped first so that two don't pull at one button.
  for (size_t i = 0; i < buttons_.size(); ++i) {
    buttons_[i]->stopAllActions();
    buttons_[i]->runAction(act::moveTo(0.2f, activityPlace(i)));
  }
}

void GameActivityBtnPanel::onActivities(const std::vector<ActivityChange>& changes) {
  for (auto& change : changes) {
    if (change.shown) addBtnById(change.funId);
    else removeBtnById(change.funId);
  }
}

// --- all of them

void GameToolsBtnPanel::ctor() {
  MMNode::ctor();
  Vec2 corner = g_gameManager->getRightBottomPos(), left = g_gameManager->getLeftBottomPos();
  // Keeps only the pointer to the name, so it must be given constants that outlive the buttons.
  auto screen = [](const char* name) { return [name] { g_systemEventManager->openUI(name); }; };
  // With all six buttons the last stands 679.5 left of the corner before its extra shift. Sliding
  // by 735 therefore takes even that one's middle past the edge.
  bottom_ = make<ToolBar>(&marks_,
                          std::vector<GameToolsBtn::Kind>{
                              {"mainBtnShangDian", {FunctionType::STORE_TYPE}},
                              {"mainBtnBaoGuo", {FunctionType::PACK_TYPE}},
                              {"mainBtnGongHui", {FunctionType::FRACTION_TYPE}},
                              {"mainBtnJingJi",
                               {FunctionType::ARENA_TYPE, FunctionType::TOP_ARENA_TYPE, FunctionType::KUA_SERVER_ARENA,
                                FunctionType::BAN_PICK_TYPE},
                               [] { g_functionType->openUIById(FunctionType::ARENA_SELECT_TYPE); }},
                              {"mainBtnShiLian",
                               {FunctionType::TRY_PROTISE_TYPE, FunctionType::ANGEL_TRAIN_TYPE_1,
                                FunctionType::COIN_TRAIN_TYPE_1, FunctionType::HERO_TRY}},
                              {"mainBtnFuBen", {FunctionType::COPY_TYPE}},
                          },
                          corner + Vec2{-kStep - 49.5f, 51}, Vec2{-kStep, 0}, Vec2{kStep * 7, 0});
  // The way into the world is larger than the others, away from them.
  if (GameToolsBtn* campaign = bottom_->button("mainBtnFuBen"))
    campaign->setPosition(campaign->position() + Vec2{-16, 16});
  // The last button's handler looks up cultivation_ at the tap, not now, as the group is made only
  // after its opener.
  right_ = make<ToolBar>(
      &marks_,
      std::vector<GameToolsBtn::Kind>{
          {"mainBtnYinXiong", {FunctionType::HERO_TYPE}, screen(ROLE_LIST)},
          {"mainBtnNvShen", {FunctionType::ANGEL_TYPE}},
          {"mainBtnRenWu", {FunctionType::TASK_TYPE}},
          {"mainBtnXunLian", {FunctionType::TRAIN_TYPE}},
          {"mainBtnYangCheng", {FunctionType::RUNE}, [this] { cultivation_->open(!cultivation_->isOpen()); }},
      },
      corner + Vec2{-51, 49.5f + kStep}, Vec2{0, kStep}, Vec2{kStep * 1.5f, 0});
  // Without the opener there is no group and cultivation_ stays null, which the code further down
  // has to allow for.
  if (GameToolsBtn* cultivation = right_->button("mainBtnYangCheng")) {
    cultivation_ = make<GameToolsBtnGroup>(&marks_, *cultivation,
                                           std::vector<GameToolsBtn::Kind>{
                                               {"mainBtnFuWen", {FunctionType::RUNE}},
                                               {"mainBtnShenQi", {FunctionType::ARTIFACT_TYPE}},
                                           });
    // Below the bar's own buttons, so that the pair comes out from behind the opener.
    right_->addChild(cultivation_, -1);
  }
  left_ = make<ToolBar>(&marks_,
                        std::vector<GameToolsBtn::Kind>{
                            {"mainBtnChongZhi", {FunctionType::CHARGE_TYPE}},
                            {"mainBtnQianDao", {FunctionType::SIGN_TYPE}},
                            {"mainBtnYouJian", {FunctionType::MAIL_TYPE}},
                            {"mainBtnZhanBu", {FunctionType::GET_HERO_CARD_TYPE}},
                        },
                        left + Vec2{47, 175}, Vec2{0, 100}, Vec2{-kStep, 0});
  activities_ = make<GameActivityBtnPanel>(&marks_);
  showButton_ =
      createButton(g_load_ui + "mainSceneImg/mainSceneShowBtn.png", "", corner + Vec2{-49.5f, 49.5f}, "show_bars");
  showButton_->setOnClickHandlerWithSound([this] { toggle(); });
  hiddenAlert_ = redPoint(showButton_->width() - 12, showButton_->height() - 12);
  hiddenAlert_->setName("hidden_news");
  showButton_->addChild(hiddenAlert_, 5);
  for (Node* node : {(Node*)bottom_.get(), (Node*)right_.get(), (Node*)showButton_.get(), (Node*)left_.get(),
                     (Node*)activities_.get()})
    addChild(node);

  addGuidePoints();
  addChild(make<ButtonNews>(&marks_));
  update();
  addEventListener(BUTTON_MARK_CHANGED, this, &GameToolsBtnPanel::onMarkChanged);
}

// Ties steps of the guide to buttons. The actions run when the guide calls them, so what they ask
// about tasks is answered at that moment; steps of absent buttons are not registered.
void GameToolsBtnPanel::addGuidePoints() {
  struct Target {
    const ToolBar& bar;
    const char* picture;
    std::vector<int> steps;
  };
  for (auto& [bar, picture, steps] :
       std::vector<Target>{{*left_, "mainBtnZhanBu", {10050, 10072}},
                           {*bottom_, "mainBtnFuBen", {10110, 10240, 10298, 10460, 12100, 12400}},
                           {*bottom_, "mainBtnShiLian", {11600, 11800, 12710}},
                           {*bottom_, "mainBtnJingJi", {11700}},
                           {*bottom_, "mainBtnGongHui", {13002}},
                           {*right_, "mainBtnYinXiong", {10180, 10310, 10430, 11300}},
                           {*right_, "mainBtnXunLian", {11200}}}) {
    GameToolsBtn* button = bar.button(picture);
    if (!button) continue;  // switched off
    for (int step : steps) g_newGuideManager->setCheckPoint(step, button, "game_ui", [button] { button->tap(); });
  }
  if (GameToolsBtn* tasks = right_->button("mainBtnRenWu")) {
    auto open = [](TaskTab tab) { g_functionType->openUIById(FunctionType::TASK_TYPE, int(tab)); };
    g_newGuideManager->setCheckPoint(kTaskStep, tasks, "game_ui", [open] {
      open(g_roleData->getTaskData(kFirstTask) ? TaskTab::Achievements : readyTaskTab());
    });
    g_newGuideManager->setCheckPoint(kExperienceStep, tasks, "game_ui", [open] { open(readyTaskTab()); });
  }
  if (GameToolsBtn* angels = right_->button("mainBtnNvShen")) {
    for (int step : kAngelSteps) {
      g_newGuideManager->setCheckPoint(step, angels, "game_ui", [] {
        g_functionType->openUIById(FunctionType::ANGEL_TYPE, AngelOpen{.angel = kFirstAngel});
      });
    }
  }
  if (!cultivation_) return;
  for (int step : kCultivationSteps) {
    // Opens rather than toggles: a step that finds the pair already out must not fold it away.
    g_newGuideManager->setCheckPoint(step, right_->button("mainBtnYangCheng"), "game_ui",
                                     [this] { cultivation_->open(true); });
  }
  for (auto [step, function] :
       {std::pair{kRuneStep, FunctionType::RUNE}, {kArtifactStep, FunctionType::ARTIFACT_TYPE}}) {
    if (GameToolsBtn* button = cultivation_->button(function))
      g_newGuideManager->setCheckPoint(step, button, "game_ui", [button] { button->tap(); });
  }
}

void GameToolsBtnPanel::toggle() {
  barsShown_ = !barsShown_;
  update();
}

// Records the shell's wish. Bars that the player folded are unfolded on showing, and also when
// hiding with the right bar kept, since that bar would otherwise stay folded.
void GameToolsBtnPanel::showAll(bool visible) {
  allShown_ = visible;
  if (visible || rightKept_) barsShown_ = true;  // whatever the player has folded
  update();
}

// With `apply` everything but a kept right bar goes at once; without it the choice waits for the
// next update.
void GameToolsBtnPanel::keepRightBar(bool keep, bool apply) {
  rightKept_ = keep;
  if (apply) showAll(false);
}

// The one place that turns the flags into visible bars; change a flag, then call this.
void GameToolsBtnPanel::update() {
  bool inGuild = isGuildScene(), atWar = inGuild && g_RPGGame->sceneName() != SCENE_CONSORTIA;
  // Comes before the bars, which read isVisible() below: while the panel itself is hidden they
  // jump to their places instead of sliding unseen.
  setVisible((allShown_ || rightKept_) && !atWar);
  bottom_->show(allShown_ && barsShown_ && !inGuild, !isVisible());
  bool right = (allShown_ || rightKept_) && barsShown_;
  right_->show(right, !isVisible());
  // Folds the pair in with the bar, so it isn't still open when the bar returns.
  if (cultivation_ && !right) cultivation_->open(false);
  left_->setVisible(allShown_ && !inGuild);
  activities_->show(allShown_ && !inGuild);
  showButton_->setNormalPicture(
      g_load_ui + (barsShown_ ? "mainSceneImg/mainSceneShowBtn.png" : "mainSceneImg/mainSceneShowBtn1.png"));
  showHiddenNews();
}

void GameToolsBtnPanel::showHiddenNews() {
  // Speaks only for folded bars, whose own marks can't be seen. While a screen keeps the right
  // bar, news of the bottom bar doesn't count.
  hiddenAlert_->setVisible(!barsShown_ && (right_->checkIsHadAlert() || (!rightKept_ && bottom_->checkIsHadAlert())));
}

}  // namespace zaro
