/*
 * Receives the server's messages about the player and either passes them on as events or keeps
 * them until they can be shown. Level-ups are merged into one record, which is also stored on the
 * device until its panel has been shown. Missed rewards collect in a list and are shown outside
 * fights, angels first. Both paths are retried by events, so something that can't be shown now has
 * to stay in its member.
 */
#include "shell/game_news.h"

#include <google/protobuf/text_format.h>

#include <algorithm>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/app_events.h"
#include "services/config.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "shell/error_alert_panel.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "widgets/alert_manager.h"
#include "widgets/entrance_stage.h"
#include "widgets/reward_panel.h"

namespace zaro {

using google::protobuf::TextFormat;

GameNews* g_gameNews = nullptr;

static std::string upgradeKey() {
  // Id and district make the key each player's own: id 12 in district 3 gives "level_up12_3". Role
  // data must therefore be loaded before a GameNews is made.
  return "level_up" + toText(g_roleData->player.id) + "_" + toText(g_roleData->player.district);
}

GameNews::GameNews() {
  proto::LevelUpNtf unseen;
  std::string kept = engine().store().getString(upgradeKey());
  // Parsed into a local first, so text that can't be read leaves upgradeData_ empty instead of
  // half filled.
  if (!kept.empty() && TextFormat::ParseFromString(kept, &unseen)) upgradeData_ = unseen;
  g_groupInfo->specialHeadList.clear();  // the last player's
  g_groupInfo->resetNotification();
  // The message type is deduced from the handler's parameter, so each handler is subscribed to
  // exactly the type it takes.
  auto on = [this]<class Message>(void (GameNews::*handler)(const Message&)) {
    g_socketListener->addEventListener<Message>(this, handler);
  };
  on(&GameNews::onLevelUp);
  on(&GameNews::onRecharge);
  on(&GameNews::onNobilityUp);
  on(&GameNews::onSpecialAvatars);
  qx_eventManager->addEventListener(REWARDS_MISSED, this, &GameNews::onMissed);
  qx_eventManager->addEventListener(FIGHT_END, this, &GameNews::onFightEnd);
  qx_eventManager->addEventListener(Player_Upgrade_Event, this, &GameNews::checkUpgrade);
  if (g_config.CONFIG_DEVELOP) qx_eventManager->addEventListener(SCRIPT_ERROR_EVENT_ON_FIGHT, this, &GameNews::onError);
}

// Several levels won in one fight are told together: from the lowest old values to the highest new ones.
void GameNews::onLevelUp(const proto::LevelUpNtf& message) {
  g_sdkManager->setGameData(GameDatum::Level, toText(message.newlevel()));
  g_sdkManager->onGameEvent("levelUp");
  if (!upgradeData_) {
    upgradeData_ = message;
  } else {
    // Energy values move together with the level they belong to. A record of 10 to 11 followed by
    // 11 to 12 becomes 10 to 12, with the old energy of level 10 and the new energy of level 12,
    // whichever message arrives first.
    if (message.oldlevel() < upgradeData_->oldlevel()) {
      upgradeData_->set_oldlevel(message.oldlevel());
      upgradeData_->set_oldenergy(message.oldenergy());
      upgradeData_->set_oldmaxenergy(message.oldmaxenergy());
    }
    if (message.newlevel() > upgradeData_->newlevel()) {
      upgradeData_->set_newlevel(message.newlevel());
      upgradeData_->set_newenergy(message.newenergy());
      upgradeData_->set_newmaxenergy(message.newmaxenergy());
    }
  }
  checkUpgrade();
  // Still set only if the panel couldn't open now; it is then stored so that it survives the end
  // of the program.
  if (upgradeData_) keepUpgrade();
}

void GameNews::checkUpgrade() {
  // It waits only when both hold: the battle scene is up and the fight is still running.
  if (g_RPGGame->sceneName() != SCENE_BATTLE || !g_RPGGame->isInFight()) playerUpgrade();
}

void GameNews::keepUpgrade() const {
  std::string text;
  // Without a record the text stays empty. Storing that is how a shown level-up is cleared, since
  // the constructor ignores empty text.
  if (upgradeData_) TextFormat::PrintToString(*upgradeData_, &text);
  engine().store().setString(upgradeKey(), text);
  engine().store().flush();
}

void GameNews::playerUpgrade() {
  // A record that arrives while a panel is open stays in upgradeData_ until the next call.
  if (upgradePanel_ && upgradePanel_->isRunning()) return;
  // Taken out before the panel is made, so the same record can't be shown twice.
  auto record = std::exchange(upgradeData_, std::nullopt);
  if (!record) return;
  upgradePanel_ = MMPlayerUpgradePanel::show(*record);
  keepUpgrade();
}

void GameNews::onRecharge(const proto::RechargeNtf& message) {
  g_alertManager->floatMsg(getTxt("c00232"));
  qx_eventManager->dispatchEvent(Recharge_Suc, message);
}

void GameNews::onNobilityUp(const proto::NobilityUpNtf& message) {
  qx_eventManager->dispatchEvent(NOBILITY_UP_EVENT, message);
}

void GameNews::onSpecialAvatars(const proto::SpecialAvatarsNtf& message) {
  // An empty message leaves the present list as it is.
  if (message.avatars().empty()) return;
  g_groupInfo->specialHeadList.assign(message.avatars().begin(), message.avatars().end());
}

void GameNews::onMissed(const std::vector<proto::Drop>& rewards) {
  missed_.insert(missed_.end(), rewards.begin(), rewards.end());
  // During a fight the rewards only collect; onFightEnd shows them.
  if (!g_RPGGame->isInFight()) showMissed();
}

// Angels enter one by one, then comes the rest.
void GameNews::showMissed() {
  // Nothing is removed from missed_ before this point, so the rewards are still there for a later
  // call.
  if (g_RPGGame->popui()) return;
  auto angel = std::ranges::find(missed_, int(ANGEL_TYPE), &proto::Drop::category);
  if (angel != missed_.end()) {
    // Read before the erase, which invalidates the iterator.
    int entry = angel->refer();
    missed_.erase(angel);
    return playEntrance(make<AngelSummonAlert>(entry, [] {
      // Goes through the global, not this, because a logout may have destroyed the object by the
      // time the entrance ends. An item and two angels thus give two entrances in turn, then a
      // panel with the item.
      if (g_gameNews) g_gameNews->showMissed();
    }));
  }
  if (!missed_.empty()) showRewards(std::exchange(missed_, {}))->letThrough();
}

void GameNews::onError(const std::string& text) { ErrorAlertPanel::show(text); }

}  // namespace zaro
