/*
 * Fills a carousel with four game modes, takes out those the player's record reports as black, and
 * opens the chosen one by its function id. The panel has to exist before the guide is set up,
 * because the checkpoints point at its buttons. They are registered during construction and asked
 * for in onEnter, so a step always finds its button.
 */
#include "features/trials/trial_select.h"

#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/trial_open.h"

namespace zaro {

constexpr int kEnterSteps[] = {11810, 11630, 12730}, kNextCard = 11620, kCardAfter = 12720;

void TryTypeSelectUI::ctor(const OpenArgs& data) {
  uiLayerBg = "angel_train_type_bigBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .resources = {}});
  std::vector<GameMode> modes{{.function = FunctionType::ANGEL_TRAIN_TYPE_1,
                               .entry = 0,
                               .name = getTxt("d00215"),
                               .picture = 1,
                               .help = TryTypeHelpPanel::HELP_TYPE_ANGEL_TRAIN,
                               .doubled = GameMode::AngelTrial},
                              {.function = FunctionType::COIN_TRAIN_TYPE_1,
                               .entry = 1,
                               .name = getTxt("d00216"),
                               .picture = 2,
                               .help = TryTypeHelpPanel::HELP_TYPE_CONIN_TRAIN},
                              {.function = FunctionType::HERO_TRY,
                               .entry = 2,
                               .name = getTxt("d00217"),
                               .picture = 3,
                               .help = TryTypeHelpPanel::HELP_TYPE_HERO_TRY,
                               .doubled = GameMode::HeroTrial},
                              {.function = FunctionType::NPC_TOWER,
                               .entry = 3,
                               .name = getTxt("x07045"),
                               .picture = 7,
                               .help = TryTypeHelpPanel::HELP_TYPE_NPC_TOWER}};
  // Has to happen before the modes are moved into the carousel. Each mode carries its own `entry`,
  // so the numbers don't close up: without the gold trial the entries left are 0, 2 and 3.
  std::erase_if(modes, [](auto& mode) { return g_roleData->isFunctionBlack(mode.function); });
  CarouselStyle style{.title = getTxt("d00241"), .moveIndex = data.getOr<TrialSelectOpen>().moveIndex};
  tryTypeSelectPanel_ = make<TryTypeSelectBasePanel>(std::move(modes), style);
  tryTypeSelectPanel_->onGetIn([](const GameMode& mode) { g_functionType->openUIById(mode.function); });
  // The back button is away for as long as the help is open and returns when it closes.
  tryTypeSelectPanel_->onHelp([this](bool open) { setVisibleBackBtn(!open); });
  addChild(tryTypeSelectPanel_);
  initNewGuide();
}

void TryTypeSelectUI::initNewGuide() {
  auto& panel = *tryTypeSelectPanel_;
  // Three guide steps share one button and one action. The callbacks hold the panel by plain
  // reference, so they may run only while this screen keeps it alive.
  for (int step : kEnterSteps)
    g_newGuideManager->setCheckPoint(step, &panel.getInBtn(), UI_TRAIN_SELECT, [&panel] { panel.enter(); });
  g_newGuideManager->setCheckPoint(kNextCard, &panel.leftBtn(), UI_TRAIN_SELECT, [&panel] { panel.moveOneHdr(1); });
  // From the angel trial to the hero trial.
  g_newGuideManager->setCheckPoint(kCardAfter, &panel.rightBtn(), UI_TRAIN_SELECT, [&panel] { panel.moveOneHdr(2); });
}

void TryTypeSelectUI::onEnter() {
  BaseUI::onEnter();
  // Of the steps for entering only 11810 is asked for here; 11630 and 12730 have their checkpoints
  // but aren't checked on arrival.
  for (int step : {kNextCard, kCardAfter, kEnterSteps[0]}) g_newGuideManager->check(step);
}

}  // namespace zaro
