/*
 * Offers the arenas as a carousel of cards and marks those where something waits for the player.
 * The constructor lists the modes, drops the ones barred for this player and hands the rest to the
 * panel, which calls back when a card is entered, its help opens or the carousel comes to rest.
 * News is computed in one place from the red point counters. It is drawn anew when the counters
 * change, when the front card changes and when the screen is shown again.
 */
#include "features/arena/arena_select.h"

#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/arena_open.h"
#include "widgets/alert_manager.h"
#include "widgets/guide_points.h"

namespace zaro {

constexpr int kEnterStep = 11710;  // of the guide

static void enterArena(const GameMode& mode) {
  // `closed` holds the key of a text: a mode that has one answers with that message and doesn't
  // open.
  if (mode.closed) g_alertManager->floatMsg(getTxt(mode.closed), C3_YELLOW);
  else g_functionType->openUIById(mode.function);
}

void ArenaTypeSelectUI::ctor(const OpenArgs& data) {
  uiLayerBg = "arena_train_type_bigBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .resources = {}});
  // The third card stands behind the first, where nobody would see news: it belongs to the arena that never has any.
  std::vector<GameMode> modes{{.function = FunctionType::ARENA_TYPE,
                               .entry = 0,
                               .name = getTxt("d00105"),
                               .picture = 4,
                               .help = TryTypeHelpPanel::HELP_TYPE_ARENA},
                              {.function = FunctionType::TOP_ARENA_TYPE,
                               .entry = 1,
                               .name = getTxt("d00106"),
                               .picture = 5,
                               .help = TryTypeHelpPanel::HELP_TYPE_TOP_ARENA},
                              {.function = FunctionType::BAN_PICK_TYPE,
                               .entry = 2,
                               .name = getTxt("d00107"),
                               .picture = 6,
                               .help = TryTypeHelpPanel::HELP_TYPE_BAN_PICK,
                               .closed = "d00109"},
                              {.function = FunctionType::KUA_SERVER_ARENA,
                               .entry = 3,
                               .name = getTxt("m00025"),
                               .picture = 8,
                               .help = TryTypeHelpPanel::HELP_TYPE_KF_ARENA}};
  // Barred modes leave the list before the panel is built, so looking up a card by its function
  // may find nothing later.
  std::erase_if(modes, [](auto& mode) { return g_roleData->isFunctionBlack(mode.function); });
  panel_ = make<TryTypeSelectBasePanel>(std::move(modes),
                                        CarouselStyle{.title = getTxt("d00108"), .rewards = "TOURNAMENTSELECT"});
  panel_->onGetIn(enterArena);
  // The back button gives way while a help panel is open.
  panel_->onHelp([this](bool open) { setVisibleBackBtn(!open); });
  panel_->onMoveComplete([this](const GameMode&) { showNews(); });
  addChild(panel_);
  // The guide's step opens the ordinary arena directly, whichever card is in front.
  g_newGuideManager->setCheckPoint(kEnterStep, &panel_->getInBtn(), UI_ARENA_SELECT,
                                   [] { g_functionType->openUIById(FunctionType::ARENA_TYPE); });
  showNews();
  addEventListener(RED_POINTS_CHANGED, this, &ArenaTypeSelectUI::showNews);
}

void ArenaTypeSelectUI::onEnter() {
  BaseUI::onEnter();
  g_newGuideManager->check(kEnterStep);
}

void ArenaTypeSelectUI::show() {
  BaseUI::show();
  showNews();
}

void ArenaTypeSelectUI::showNews() {
  auto& news = g_roleData->btnDataManager;
  bool topReward = news.get(RedPointOf::TopArena) > 0;
  auto tell = [this](int function, const char* key, const char* flag) {
    auto* card = panel_->card(function);
    // The mode may have been barred and so have no card.
    if (!card) return;
    // Without a key both text and picture are emptied, which removes a message set by an earlier
    // call.
    card->setAlertMsg(key ? getTxt(key) : "", key ? g_load_ui + flag : "");
    card->setNewShow(g_roleData->btnDataManager.newPlayAry.contains(function));
  };
  // A card has room for one message, and reports come before rewards: with both waiting it tells
  // of the reports, and of the rewards once the report counter is back at 0.
  if (news.get(RedPointOf::ArenaReports) > 0) {
    tell(FunctionType::ARENA_TYPE, "d00262", "tryType_select_stcImg1.png");
  } else {
    tell(FunctionType::ARENA_TYPE, news.get(RedPointOf::ArenaRewards) > 0 ? "d00263" : nullptr,
         "tryType_select_stcImg2.png");
  }
  tell(FunctionType::TOP_ARENA_TYPE, topReward ? "d00263" : nullptr, "tryType_select_stcImg2.png");
  tell(FunctionType::KUA_SERVER_ARENA, news.get(RedPointOf::CrossArena) > 0 ? "d00263" : nullptr,
       "tryType_select_stcImg2.png");
  auto* current = panel_->current();
  // The button is shared by all cards, so its alert depends on which one is in front: it lights up
  // for a waiting reward of the top arena while that card is current. That is why the end of a
  // move calls showNews too.
  panel_->getInBtn().showAlert(topReward && current && current->function == FunctionType::TOP_ARENA_TYPE);
}

}  // namespace zaro
