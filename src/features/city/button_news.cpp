/*
 * Gathers news from the player's record, from change events and from the server, and hands it to
 * GameUIData as marks. Each source has a small method that works out its mark afresh, so it can be
 * called at any time and as often as needed. onRecord() runs them all, at the start and after each
 * login. The check of the heroes is the exception: it is spread over frames and sets its mark at
 * the end.
 */
#include "features/city/button_news.h"

#include "engine/action.h"
#include "model/angel_manager.h"
#include "model/level_manager.h"
#include "net/net_manager.h"
#include "proto/city.pb.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"

namespace zaro {

// The red points that stand on a button of their own.
constexpr std::pair<RedPointOf, int> kServerMarks[] = {{RedPointOf::SignIn, FunctionType::SIGN_TYPE},
                                                       {RedPointOf::CrossArena, FunctionType::KUA_SERVER_ARENA},
                                                       {RedPointOf::Tavern, FunctionType::GET_HERO_CARD_TYPE},
                                                       {RedPointOf::SevenDays, FunctionType::SEVEN_LOGIN_TYPE},
                                                       {RedPointOf::Activities, FunctionType::WONDERFUL_ACTIVITY},
                                                       {RedPointOf::RedPackets, FunctionType::Chinese_New_Year},
                                                       {RedPointOf::TopArena, FunctionType::TOP_ARENA_TYPE},
                                                       {RedPointOf::Training, FunctionType::TRAIN_TYPE}};

void ButtonNews::ctor(GameUIData* marks) {
  MMNode::ctor();
  // The marks must be in place before listen() and onRecord(), which write to them. Listening
  // begins before the server is asked, so its answer finds a listener.
  marks_ = marks;
  listen();
  onRecord();
  marks_->setBtnAlertHdr(FunctionType::COPY_TYPE, g_levelManager->showBoxRedDot());
  // The server tells what it knows at the start and once a minute, while the buttons are there to show it.
  askServer();
  schedule(
      [this] {
        // The timer keeps running while the buttons are hidden, but that minute is skipped.
        if (!isShown()) return;
        askServer();
        checkTaskAlertHdr();  // some tasks can be handed in at certain hours only
      },
      60);
}

void ButtonNews::onRecord() {
  checkHeroAlertHdr();
  checkAngelAlertHdr();
  checkTaskAlertHdr();
  checkFirstRecharge();
  onMail();
  applyServerMarks();
}

void ButtonNews::askServer() { g_socketManager->sendMsg(proto::RedPointsReq(), {.noWait = true}); }

void ButtonNews::onMail() { marks_->setBtnAlertHdr(FunctionType::MAIL_TYPE, g_roleData->mail_new != 0); }

void ButtonNews::listen() {
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ButtonNews::onRecord);
  addEventListener(MAIN_BTN_ALERT_SERVER_REFRESH_EVENT, this, &ButtonNews::askServer);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &ButtonNews::onItems);
  addEventListener(TASK_REFRESH_NOTIFY, this, &ButtonNews::checkTaskAlertHdr);
  addEventListener(INFO_CHANGE_NEWEMAIL, this, &ButtonNews::onMail);
  addEventListener(INFO_CHANGE_NTF_ANGEL, this, &ButtonNews::onAngel);
  addEventListener(INFO_CHANGE_NTF_HERO, this, &ButtonNews::onHero);
  addEventListener(RED_POINTS_CHANGED, this, &ButtonNews::applyServerMarks);
  addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &ButtonNews::onDoubleChange);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &ButtonNews::onPlayer);
  qx_eventManager->addEventListener<int>(SUVO_OPEN_NEW_PLAY_EVENT, this, [this](const int& function) {
    marks_->setBtnNewHdr(function, false);
    // Who looks at the trials has seen what they give.
    auto seen = function == FunctionType::TRY_PROTISE_TYPE
                    ? std::vector<int>{FunctionType::ANGEL_TRAIN_TYPE_1, FunctionType::HERO_TRY}
                    : std::vector<int>{function};
    for (int one : seen) marks_->setDoubleSeen(one);
  });
  qx_eventManager->addEventListener<bool>(LEVEL_REFESH_RED_DOT, this, [this](const bool& shown) {
    marks_->setBtnAlertHdr(FunctionType::COPY_TYPE, shown);
  });
}

void ButtonNews::onDoubleChange(const proto::ChangeNotification&) {
  // No stored mark changes here. The buttons ask for the double periods themselves, so they only
  // need to be told to look again.
  for (int function : {FunctionType::COPY_TYPE, FunctionType::ANGEL_TRAIN_TYPE_1, FunctionType::HERO_TRY})
    qx_eventManager->dispatchEvent(BUTTON_MARK_CHANGED, function);
}

void ButtonNews::onPlayer(const FieldChanges& changes) {
  // New badges are given only when the level is among the changed fields; otherwise every change
  // of the player would bring back badges he has already cleared.
  if (changes.has("level")) marks_->checkAndSetIsOpenNew(int(g_roleData->player.level));
  checkFirstRecharge();
}

void ButtonNews::checkFirstRecharge() {
  marks_->setBtnAlertHdr(FunctionType::First_Recharge_Reward,
                         g_roleData->getFirstRewardStatus() == RoleData::FirstReward::Waiting);
}

void ButtonNews::onItems(const ItemChange&) {
  // Items can be the souls that summon a hero, so the heroes are checked again as well as the
  // angels.
  checkHeroAlertHdr();
  checkAngelAlertHdr();
}

void ButtonNews::applyServerMarks() {
  const GameBtnDataManager& server = g_roleData->btnDataManager;
  for (auto& [number, function] : kServerMarks) marks_->setBtnAlertHdr(function, server.get(number) > 0);
  // Two server points share the arena button, so they are joined before the mark is set. Set one
  // after the other, reports of 0 would put out the light of 2 rewards, or the reverse.
  marks_->setBtnAlertHdr(FunctionType::ARENA_TYPE,
                         server.get(RedPointOf::ArenaReports) > 0 || server.get(RedPointOf::ArenaRewards) > 0);
  marks_->setBtnAlertHdr(FunctionType::FRACTION_TYPE, server.isShowGuildRedPoint());
}

void ButtonNews::checkAngelAlertHdr() {
  marks_->setBtnAlertHdr(FunctionType::ANGEL_TYPE, g_roleData->angelManager.showRedDot());
}
void ButtonNews::checkTaskAlertHdr() { marks_->setBtnAlertHdr(FunctionType::TASK_TYPE, g_roleData->isHasTaskOK()); }

void ButtonNews::checkHeroAlertHdr() {
  // A change in the middle of a scan starts it again from the first hero, as those already passed
  // may have news now. Until the scan ends the button keeps its old mark.
  heroScan_ = 0;
  scheduleUpdate();
}

static bool canSummon(const Row& hero) {
  int soul = int(hero.integer("item"));
  return g_roleData->getItemNum(soul) >= g_roleData->getHeroNeedSoulNumHdr(soul);
}

// One hero a frame: each asks many tables.
void ButtonNews::update(float) {
  // One index runs over both lists, the player's heroes first: with 10 of his own and 5 others, 12
  // means otherHeroes[2]. The sizes are read each frame, so a list that shrinks meanwhile is not
  // overrun.
  size_t own = g_roleData->heroes.size(), all = own + g_roleData->otherHeroes.size();
  bool news = heroScan_ < own   ? g_roleData->heroes[heroScan_]->checkIsHadTake()
              : heroScan_ < all ? canSummon(g_roleData->otherHeroes[heroScan_ - own].info)
                                : false;
  // The scan ends at the first hero with news, or after the last with none. If both lists are
  // empty it ends in the first frame and clears the mark.
  if (!news && ++heroScan_ < all) return;
  marks_->setBtnAlertHdr(FunctionType::HERO_TYPE, news);
  unscheduleUpdate();
}

}  // namespace zaro
