/*
 * Shows the outcome of a fight that the server has already decided, as a timed scene over the
 * running one. The constructor copies the whole AutoFightOpen into fight_, lets the teams slide
 * in, and sets timers for the result and then the buttons. From there the player either watches
 * the record or goes on. Both ways remove the node; goOn also reports the mine by an event.
 */
#include "features/guildwar/auto_result.h"

#include "engine/action.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "features/guildwar/war_lines.h"
#include "net/net_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/replay.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/reward_panel.h"

namespace zaro {

void GuildBattleResResult::show(const AutoFightOpen& fight) {
  g_LayerManager->alertLayer->addChild(make<GuildBattleResResult>(fight), engine().director().runningScene());
}

void GuildBattleResResult::ctor(const AutoFightOpen& fight) {
  fight_ = fight;
  // The node stands at the screen's centre, so its children's coordinates count from there: the
  // left team has a negative x and the buttons a negative y.
  setPosition(g_gameManager->screenCenter());
  addChild(make<GameMaskPanel>(MaskStyle{.opacity = 235}), -1);
  auto team = [this](bool right) {
    auto cell = make<MMLineUpCell>(right);
    cell->setScale(1.3f);
    cell->setPosition(right ? 420 : -420, 0);
    cell->setDirection(right ? -1 : 1);
    // Each team waits 0.5 seconds and then moves 100 inwards in 0.3, from 420 to 320 on its side.
    // It stands still before the result appears at 1.5 seconds.
    cell->runAction(act::sequence({act::delay(0.5f), act::moveBy(0.3f, {right ? -100.f : 100.f, 0})}));
    addChild(cell);
    return cell;
  };
  team(false)->updatePanelData(fight.heroes, fight.angel);
  team(true)->updatePanelData(fight.defender);
  auto versus = createSprite(g_load_ui + "kfArena_vs.png");
  versus->runAction(act::sequence({act::moveBy(0.5f, {0, 30}), act::moveBy(0.5f, {0, -30})}));
  addChild(versus);
  performWithDelay([this] { showResult(); }, 1.5f);
  performWithDelay([this] { showOptionBtns(); }, 2);
}

void GuildBattleResResult::showResult() {
  bool won = fight_.result.fight_result() == proto::FIGHT_WON;
  g_mediaManager->playEffect(won ? "SDE_UI_Dungeon_Win" : "SDE_UI_Dungeon_Lose");
  auto mark = createSprite(g_load_ui + (won ? "arena_battle_win.png" : "arena_battle_lost.png"), 0,
                           g_gameManager->hWinHeight - 130);
  mark->setScale(3);
  mark->runAction(act::scaleTo(0.3f, 1));
  addChild(mark);
}

void GuildBattleResResult::showOptionBtns() {
  auto button = [this](const char* picture, const char* name, const char* title, float x) {
    auto one = createButton(g_load_ui + picture, "", {x, 90 - g_gameManager->hWinHeight}, name, getTxt(title));
    addChild(one);
    return one;
  };
  // A record id of 0 means there is nothing to watch, and only the button to go on is made.
  if (int64_t record = fight_.result.fight().reporter_id()) {
    auto replay = button("btn/btn_blue.png", "btn_replay", "x06035", -130);
    // The handler takes a plain pointer to its own button; a Ref would make the button keep itself
    // alive.
    replay->setOnClickHandlerWithSound([this, record, replay = replay.get()] { watch(record, *replay); });
  }
  button("btn/btn_green.png", "btn_go_on", "x06036", 130)->setOnClickHandlerWithSound([this] { goOn(); });
}

// The fight to watch carries its result along, so that the player goes on afterwards as if he hadn't watched it.
void GuildBattleResResult::watch(int64_t record, MMSButton& button) {
  // off is never called, only captured. Both callbacks hold it, so it lives until the request is
  // done with them, whichever way it ends.
  auto off = button.hold();
  auto show = [this, off](const FightInput& fight) {
    auto war = std::make_shared<WarFight>();
    war->mine = fight_.mine;
    war->outcome = fight_.result;
    fight->extra = war;
    fight->fightType = FightType::GUILD_SPARDA_MINE_AUTO;
    fight->isReporter = true;
    g_functionType->openFight(fight);
    // Comes last, because the node may be destroyed here and the lines above still read fight_.
    removeFromParent();
  };
  fetchFight(record, this, show, [off](const RequestFailure&) {});
}

void GuildBattleResResult::goOn() {
  // The robbery decides and not the fight's result: a won fight that didn't rob the mine leads to
  // GUILD_BATTLE_ATTACK_GOES_ON.
  if (fight_.result.rob_success()) {
    g_systemEventManager->closeUI();  // the mine's window
    if (fight_.result.prizes_size()) showRewards(fight_.result.prizes());
    dispatchEvent(GUILD_BATTLE_AUTO_FIGHT_SUCCESS, fight_.mine.mine_id);
  } else {
    dispatchEvent(GUILD_BATTLE_ATTACK_GOES_ON, fight_.mine.mine_id);
  }
  removeFromParent();
}

}  // namespace zaro
