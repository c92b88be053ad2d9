/*
 * Runs one battle from opening to exit. The opening data picks the kind of fight, which supplies
 * the teams and waves for the simulation; then ground, HUD and figures are set up and the first
 * wave starts. Each wave goes through a start script, `onStartFight`, ticks driven by the frame
 * update, and `onWaveOver`, which hands the outcome to an end script. `isFighting_` is true only
 * while a wave is being simulated, and a tick also needs both pause flags down. A fight that can't
 * go on ends in `giveUp`; `onExit` puts back the shared state changed here.
 */
#include "battle/scene/battle_scene.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "battle/scene/battle_sequence.h"
#include "battle/scene/battle_type_factory.h"
#include "battle/scene/developer_switches.h"
#include "battle/scene/story_script.h"
#include "battle/view/copy_bg.h"
#include "battle/view/effect_nodes.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/renderer.h"
#include "engine/texture.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "shell/ui_layer.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kWaveStep = 625;  // from one wave's part of the stage to the next
// Intervals between frames: the finer one while the heroes walk between waves, the coarser one
// while they fight.
constexpr float kWalkFrames = 1 / 60.f, kFrames = 1 / 30.f;

BattleScene::BattleScene() = default;
BattleScene::~BattleScene() = default;

void BattleScene::init(const OpenArgs& data) {
  data_ = data.getOr<FightInput>();
  typeFactory_ = data_ ? createFactoryByType(data_) : nullptr;
  // Covers missing data as well as an unknown kind, since the factory stays null in both cases.
  if (!typeFactory_) return giveUp("nobody knows this kind of fight");
  typeFactory_->scene = this;
  // Declared before `fight_` in the class, so it is destroyed after the run that is built on it.
  prototype_ = std::make_unique<BattlePrototype>(*g_SqlManager);
  WaveFight fight = typeFactory_->createFight();
  // Only the first wave changes sides with the attackers; later waves keep their fighters. Without
  // waves there is no front to swap with.
  if (SIDE_REVERSE && !fight.waves.empty()) std::swap(fight.attackers, fight.waves.front().fighters);
  fight_ = std::make_unique<FightRun>(*prototype_, std::move(fight));
  // Every fight leaves its course in words, to find out why client and server disagreed.
  log_.battleLogFile = battleLogFile;
  log_.battleLogShow = battleLogShow;
  Files& files = engine().files();
  log_.open(g_config.IS_APP_PACK ? files.cacheFolder() : files.writableFolder());
  fight_->engine.log = &log_;
  buildGround();

  g_uiLayer->setPlayerInfoVisible(false);
  qx_eventManager->dispatchEvent(FIGHT_ENTER);
  battleUI_ = makeBattleHud(*this);
  uiContainer().addChild(battleUI_);
  battleUI_->showInScene(false);
  g_mediaManager->playBgMusic(typeFactory_->musicName());
  // What is first needed in the middle of a fight is loaded while the figures walk in.
  engine().textures().preload({g_load_assets + "fight/red_number.png", g_load_assets + "fight/green_number.png",
                               g_load_ui + "red_flash.png", g_load_ui + "battle_go_tip.png"},
                              {});
  // The figures have to exist before the scripts of the first wave start.
  initElements();
  startWave();
  // `tick` then makes two simulation steps a frame. `onExit` sets the speed back, because the
  // scheduler is shared by the whole engine.
  if (data_->run == FightData::Run::LogLoop) engine().scheduler().setTimeScale(2);
  scheduleUpdate();
  onInitComplete();
}

void BattleScene::buildGround() {
  Size screen = engine().designSize(), window = g_gameManager->winSize;
  int waves = int(fight_->fight.waves.size());
  // One screen plus a step for each further wave: three waves add 2 * 625 = 1250. A fight without
  // waves still gets one screen.
  Size stage{screen.width + kWaveStep * float(std::max(waves, 1) - 1), screen.height};
  setStageSize(stage);
  // The window may be wider than the design. With 1200 against 1000 the margin is 100, so the
  // painting is 200 wider than the stage and begins at -100.
  float margin = (window.width - screen.width) / 2, height = window.height + 50;
  auto painting = make<BattleCopyBg>(typeFactory_->stageInfo.text("fight_bg"), Size{stage.width + 2 * margin, height});
  painting->setPosition(-margin, (screen.height - height) / 2);
  ground().addChild(painting);
  // Dusk under the portraits: the ground passes below it.
  dusk_ = createSprite(g_load_ui + "battle_dusk.png");
  dusk_->setScale(window.width / dusk_->width(), height * 0.27f / dusk_->height());
  dusk_->setAnchor(0.5f, 0);
  ground().addChild(dusk_);
}

void BattleScene::giveUp(const std::string& why) {
  logError("a battle of kind %d can't be fought: %s", data_ ? data_->fightType : 0, why.c_str());
  // Chosen before `isFighting_` is cleared, since the text depends on whether the fight broke off
  // in the middle or never began.
  const char* text = data_ && data_->isReporter ? "battle_record_old" : isFighting_ ? "battle_broken" : "x01025";
  isFighting_ = false;
  log_.close();
  // Not at once: whoever opened this scene isn't done yet.
  performWithDelay(
      [this, text] {
        g_alertManager->popupMsg(getTxt(text));
        // Without a factory no kind of fight can do the leaving, so the scene changes directly.
        if (!typeFactory_) return g_systemEventManager->openScene(SCENE_MAIN);
        typeFactory_->keepReport();  // the server keeps the fight until it hears how it ended
        typeFactory_->quitFight();
      },
      0);
}

void BattleScene::onExit() {
  engine().scheduler().setTimeScale(1);
  engine().setFrameInterval(kFrames);
  isFighting_ = false;
  log_.close();
  scriptManager_.dispose();
  BattleStage::onExit();
  // Null if the opening failed before a kind was found.
  if (typeFactory_) typeFactory_->dispose();
  g_dataManager->clearFightCache();
  if (g_uiLayer) g_uiLayer->setPlayerInfoVisible(true);
}

// --- the fight

void BattleScene::startWave() {
  if (typeFactory_->playsStory())
    scriptManager_.exeScript(new StoryScript(*this, fight_->wave(), StoryScript::BeforeWave));
  scriptManager_.exeScript(new BattleStartScript(*this));
}

void BattleScene::onStartFight() {
  // The answer is empty on success. `battle()` belongs to this wave only from here on, so the
  // automatic mode and the countdown are set afterwards.
  std::string why = fight_->begin(&bridge_);
  if (!why.empty()) return giveUp(why);
  onAutoChange();
  // A fraction left from the last wave must not bring the first tick of this one forward.
  owedTicks_ = 0;
  isFighting_ = true;
  if (battleUI_) {
    battleUI_->updateCopyBattleProgress(fight_->wave(), int(fight_->fight.waves.size()));
    battleUI_->onFightStateChange(true);
  }
  updateCountDown();
}

void BattleScene::update(float seconds) {
  tick();
  // The ground moves with the camera; subtracting the camera's position keeps the dusk at the
  // lower edge of the screen.
  if (dusk_) dusk_->setPosition(Vec2{g_gameManager->screenCenter().x, g_gameManager->getLeftBottomPos().y} - camera());
  BattleStage::update(seconds);
}

// One tick a frame; at twice the speed two, at half the speed one in two frames.
void BattleScene::tick() {
  if (!isFighting_ || fightPause_ || inBackground_) return;
  // Fractions carry over: at speed 1.5 the first frame makes one tick and keeps 0.5, the next owes
  // 2 and makes both.
  owedTicks_ += engine().scheduler().timeScale();
  // The pause is checked again before each tick, because a tick may itself bring one about.
  for (; owedTicks_ >= 1 && !fightPause_; --owedTicks_) {
    bool goesOn = fight_->engine.fightProgress();
    // Who watches a record sees what happened then, or nothing.
    if (data_->isReporter && !data_->isLog() && !battle()->replayError.empty()) return giveUp(battle()->replayError);
    // Comes after the replay check, so a record that fails on its very last tick is given up and
    // not taken for a finished wave.
    if (!goesOn) return onWaveOver();
    // True at tick 1 and then once every FRAME_RATE ticks, so a report exists almost from the
    // start and stays recent.
    if (battle()->ticks % FRAME_RATE == 1) typeFactory_->keepReport();
    updateCountDown();
  }
}

void BattleScene::updateCountDown() {
  // Part of a second is dropped: if FRAME_RATE were 30, 59 remaining ticks would show as 1. Once
  // the battle is done the last number stays.
  if (battleUI_ && !battle()->done) battleUI_->updateCountDown((battle()->max_tick - battle()->ticks) / FRAME_RATE);
}

void BattleScene::onWaveOver() {
  isFighting_ = false;
  onCastPriChange({});
  clearBattleEffects(*this);
  clearCalled();
  BattleResult end = fight_->engine.result();
  if (!end.error.empty()) return giveUp(end.error);
  // Before `keepResult`, since a kind may put the commands of all waves into what it sends.
  typeFactory_->manualOps.push_back(end.commands);
  // The log stays open from wave to wave and closes after a defeat or the last wave.
  if (!end.attackerWin || fight_->isLastWave()) {
    log_.line("%s", {typeFactory_->getBattleDescText()});
    log_.close();
  }
  if (battleUI_) battleUI_->onFightStateChange(false);
  // From here on the outcome is the one the kind of fight lets count, which may differ from the
  // engine's. A defeat has no stars, whatever the score.
  auto [win, score] = typeFactory_->fixResult(end.attackerWin, end.score);
  if (win && fight_->isLastWave()) showLastBlow();
  BattleEndData shown{.win = win, .star = win ? score : 0};
  // A wave won with more to come settles nothing, so no result is kept for it.
  if (!win || fight_->isLastWave()) typeFactory_->keepResult(shown);
  scriptManager_.exeScript(new BattleEndScript(*this, shown));
}

// Slow motion, and the camera a little nearer, as the last enemy falls.
void BattleScene::showLastBlow() {
  constexpr float kSlow = 0.35f, kSeconds = 0.4f, kNear = 1.06f;
  Scheduler& clock = engine().scheduler();
  // Only at normal speed, because the speed goes back to 1 afterwards and would override another
  // one. A win with defenders still standing has no last blow to show.
  if (clock.timeScale() != 1 || !getSideAliveRoleList(SideDefender).empty()) return;
  clock.setTimeScale(kSlow);
  // The delay runs in slowed time: 0.4 * 0.35 = 0.14, which lasts 0.4 real seconds at that speed.
  performWithDelay([] { engine().scheduler().setTimeScale(1); }, kSeconds * kSlow);
  zoom(kNear, kSeconds * kSlow, 0.5f);
}

// A replay keeps to what was done then.
void BattleScene::onAutoChange() {
  // Before a wave has begun there is nobody to tell; `onStartFight` calls this again once there
  // is.
  if (battle() && !data_->isReporter) battle()->changeAuto(typeFactory_->isAuto());
}

// Pauses don't add up: the last call decides whether the figures hold still, and one
// `resumeFighting` ends them all.
void BattleScene::pauseFighting(bool withActions) {
  fightPause_ = true;
  actionPause_ = withActions;
}

void BattleScene::resumeFighting() { fightPause_ = actionPause_ = false; }

void BattleScene::disposeBattleUI() {
  if (battleUI_) battleUI_->removeFromParent();
  battleUI_ = nullptr;
}

// --- from wave to wave

float BattleScene::getLeftX() const { return kWaveStep * float(fight_->wave() - 1); }

// The arrow is also what `isWaiting` goes by, so removing it ends the waiting.
void BattleScene::showNextArrow(bool show) {
  if (nextArrow_) nextArrow_->removeFromParent();
  nextArrow_ = show ? makeNextArrow() : nullptr;
  if (nextArrow_) uiContainer().addChild(nextArrow_, -1);  // its wide place lies below the buttons
}

void BattleScene::onTeamMove() {
  auto walkers = getSideAliveRoleList(SideAttacker, true);
  // With nobody to arrive, no callback would ever start the next wave.
  if (walkers.empty()) return startWave();
  auto rank = [](const Ref<BattleRole>& role) { return role->data()->isAngel() ? 8 : role->data()->place(); };
  // Highest rank first: the angel, then the places in descending order.
  std::sort(walkers.begin(), walkers.end(), [&](auto& a, auto& b) { return rank(a) > rank(b); });
  engine().setFrameInterval(kWalkFrames);
  // Of five walkers the third (index 2), of four the second (index 1), of one that one.
  size_t leader = (walkers.size() + 1) / 2 - 1;  // the camera goes with the one in the middle
  // Shared by all the callbacks, so that only the last to arrive starts the wave.
  auto open = std::make_shared<size_t>(walkers.size());
  for (size_t i = 0; i < walkers.size(); ++i) {
    const BattleUnit& unit = *walkers[i]->data();
    // Adds up to 30 to the speed, so that a row doesn't walk in step. A `Row()` of 0 gives 260 to
    // 290, of 2 gives 200 to 230.
    float spread = i == 0 ? 0 : float(randomBetween(0, 999)) / 1000;
    walkers[i]->moveTo(
        placeOf(SideAttacker, unit.place()),
        {.speed = 200 + 30 * (float(2 - unit.Row()) + spread), .leadsCamera = i == leader, .arrived = [=, this](int) {
           if (i == leader) focusAt(getCenterPosition(true) + Vec2{getLeftX(), 0});
           if (--*open) return;
           engine().setFrameInterval(kFrames);
           startWave();
         }});
  }
}

// --- figures

void BattleScene::initElements() {
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : (side == SideAttacker ? fight_->attackers() : fight_->defenders()).units) {
      // Skips empty places and whoever already has a figure, so calling this again adds only the
      // newcomers.
      if (!unit || getRoleByRid(int(unit->getValue(UnitKey::rid)))) continue;
      BattleRole& role = initUnit(*unit);
      if (fight_->wave() > 1) continue;
      // Both sides walk in from beyond the edges.
      float edge = side == SideAttacker ? -150 : engine().designSize().width + 150;
      // Moves the whole formation so that place 1 lands on the edge. If place 1 starts at 300, an
      // attacker at 220 goes to 220 - 150 - 300 = -230, still 80 behind it.
      role.setX(role.x() + edge - getStartPosition(side, 1, true).x);
    }
  }
}

BattleRole* BattleScene::addUnit(const FightGuest& guest) {
  Ref<BattleUnit> unit = fight_->join(guest);
  if (!unit) return nullptr;
  // Only attackers get a portrait, and only an angel or a unit with something in `spells[1]`.
  if (battleUI_ && unit->side() == SideAttacker && (unit->isAngel() || unit->spells[1])) battleUI_->addUnit(*unit);
  return &initUnit(*unit);
}

// --- what figures and effects ask and tell

std::vector<DropRecord> BattleScene::getDropAwards(bool cleared, int roleType) {
  return typeFactory_->getDropAwards(cleared, roleType);
}
void BattleScene::onOutDamChange(const BattleUnit& source, const BattleUnit& target, double damage) {
  typeFactory_->onOutDamChange(source, target, damage);
}
void BattleScene::onEnergyChange(const BattleUnit& unit) { typeFactory_->onEnergyChange(unit); }

// The first battle ends in a defeat that the story goes on from.
bool BattleScene::staysFallen(const BattleUnit& unit) const {
  return data_->fightType == FightType::GUIDE && unit.side() == SideAttacker && fight_->isLastWave();
}

void BattleScene::showHeadIconEffect(const BattleUnit& unit, const std::string& text, Color color, float size) {
  if (battleUI_) battleUI_->showHeadIconEffect(unit, text, color, size);
}
void BattleScene::onExchange(const BattleUnit& leaving, const BattleUnit& unit) {
  if (battleUI_) battleUI_->onExchange(leaving, unit);
}
Vec2 BattleScene::bagPosition(const DropRecord& drop) const {
  // Without a HUD the host's own answer serves, so drops still have somewhere to fly.
  return battleUI_ ? battleUI_->bagPosition(drop) : BattleHost::bagPosition(drop);
}
void BattleScene::showAddBag(const DropRecord& drop) {
  if (battleUI_) battleUI_->showAddBag(drop);
}

}  // namespace zaro
