#include "features/tower/tower_groups.h"

#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/tower_open.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

void TowerGroups::ctor(const Stage& floor, std::function<void()> changed) {
  constexpr float step = 300;
  floor_ = &floor;
  changed_ = std::move(changed);
  int plate = floor.idx == 10 ? 4 : floor.idx == 6 ? 3 : 2;
  auto name = add_img(g_load_ui + "npc_tower_level_name_bg_" + toText(int64_t(plate)) + ".png", "", -350, 226, this);
  name->addChild(
      createMMLabel(floor.info.text("name"), 26, {name->width() / 2, name->height() / 2}, {.color = C3_YELLOW}));
  addChild(createMMLabel(floor.info.text("description"), 24, {0, 226}, {.maxWidth = 420}));
  int count = groupCount(floor);
  for (int i = 0; i < count; ++i) {
    auto card = make<NpcTowerMonstorTeam>(i + 1, int(floor.info.integer("group" + toText(int64_t(i)))),
                                          [this, i] { onStartFight(i + 1); });
    card->setPosition(step * (float(i) - float(count - 1) / 2) - card->width() / 2, -222);
    addChild(card);
    npcItemList_.push_back(card);
  }
  resetLine_ = createMMLabel("", 24, {350, 252});
  addChild(resetLine_);
  resetBtn_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_reset", 350, 206, this, getTxt("x07005"), 28);
  resetBtn_->setScale(0.9f);
  resetBtn_->setOnClickHandlerWithSound([this] { onResetClick(); });
  coolDown_ = createMMLabel("", 26, {0, -252});
  addChild(coolDown_);
  askForPrice();
}

void TowerGroups::askForPrice() {
  g_socketManager->request<proto::TowerResetPriceRes>(proto::TowerResetPriceReq(), this,
                                                      [this](const proto::TowerResetPriceRes& reply) {
                                                        price_ = reply;
                                                        if (known_)
                                                          updateResetInfo(proto::TowerInfoRes(challengeInfo_));
                                                      },
                                                      {}, {.noWait = true, .safeToRepeat = true});
}

void TowerGroups::updateResetInfo(const proto::TowerInfoRes& info) {
  auto& player = g_roleData->player;
  if (!known_ || info.cd_time() != challengeInfo_.cd_time()) restUntil_ = g_timeManager->getTime() + info.cd_time();
  challengeInfo_ = info;
  known_ = true;
  player.fight_status = info.fight_status();
  resetBtn_->setTitle(getTxt(mayBuy() ? "x07010" : "x07005"));
  resetBtn_->setEnabled(mayBuy() || (info.balance() > 0 && info.fight_status() != 0));
  resetLine_->setText(getTxt("x07006", info.balance(), info.max()));
  resetLine_->setColor(info.balance() <= 0 ? C3_RED : C3_WHITE);
  for (size_t i = 0; i < npcItemList_.size(); ++i) npcItemList_[i]->showAsDead(player.isGodPveMonstorPass(int(i)));
  showCoolDown();
  changed_();
}

void TowerGroups::showCoolDown() {
  coolDown_->stopCountDown();
  coolDown_->setText("");
  if (restUntil_ <= g_timeManager->getTime()) return;
  coolDown_->setColor(challengeInfo_.cd() == 1 ? C3_RED : C3_WHITE);
  auto over = [this] {
    challengeInfo_.set_cd(0);
    coolDown_->setText("");
  };
  coolDown_->countDown(
      restUntil_, {.format = [](int64_t seconds) { return getTxt("x07040", getTimeStr5(seconds)); }, .finished = over});
}

// --- resets

void TowerGroups::onResetClick() {
  if (!known_) return;
  if (mayBuy())
    MMAlert::show(getTxt("x07011", price_.diamond(), price_.used(), price_.max()),
                  {.ok = [this] { buyReset(); }, .isCancel = true, .target = this});
  else MMAlert::show(getTxt("x07009"), {.ok = [this] { reset(); }, .isCancel = true, .target = this});
}

void TowerGroups::reset() {
  spend<proto::TowerResetRes>(*resetBtn_, proto::TowerResetReq(), this, [this](const proto::TowerResetRes&) {
    g_alertManager->floatMsg(getTxt("x07008"));
    proto::TowerInfoRes info;
    info.set_balance(challengeInfo_.balance() - 1);
    info.set_max(challengeInfo_.max());
    restUntil_ = 0;
    updateResetInfo(info);
  });
}

void TowerGroups::buyReset() {
  spend<proto::TowerBuyResetRes>(*resetBtn_, proto::TowerBuyResetReq(), this,
                                 [this](const proto::TowerBuyResetRes& reply) {
                                   price_.set_used(reply.used());
                                   price_.set_max(reply.max());
                                   price_.set_diamond(reply.diamond());
                                   auto info = challengeInfo_;
                                   info.set_balance(info.balance() + 1);
                                   updateResetInfo(info);
                                 });
}

void TowerGroups::onStartFight(int index) {
  if (!known_) return;
  if (challengeInfo_.cd() > 0) {
    g_alertManager->floatMsg(getTxt("x07039"));
    return;
  }
  g_systemEventManager->openUI(
      UI_NPC_TOWER_LINE,
      TowerLineOpen{.levelEntry = floor_->entry,
                    .teamIndex = index,
                    .excludeHeros = {challengeInfo_.heros().begin(), challengeInfo_.heros().end()},
                    .excludeAngels = {challengeInfo_.angel().begin(), challengeInfo_.angel().end()}});
}

}  // namespace zaro
