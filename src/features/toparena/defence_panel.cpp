/*
 * Lets the player order, adjust and save the three defending teams. teams_ is what the player sees
 * and edits; told_ is what the server last reported. Swaps, the line-up screen and server news all
 * end in updateTip(), which replaces teams_ and redraws columns and average. Nothing reaches the
 * server from here until save().
 */
#include "features/toparena/defence_panel.h"

#include "services/language_manager.h"
#include "shell/open/toparena_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/spend.h"

namespace zaro {

void DefencePanel::ctor(Size size, std::function<void()> saved) {
  saved_ = std::move(saved);
  setContentSize(size);
  constexpr float buttons = 44;
  add_txt(26, getTxt("f00240"), size.width / 2, size.height - 28, this, {.color = C3_GOLD});
  add_img(g_load_ui + "gameAlertPanelLine.png", "", size.width / 2, size.height - 50, this);
  for (int t = 0; t < kTopTeams; ++t) {
    auto column = make<TeamColumn>(t + 1);
    // The columns stand 295 apart around the centre: t - 1 gives -1, 0 and 1.
    column->setPosition(size.width / 2 + 295 * float(t - 1), 228);
    addChild(column);
    columns_.push_back(column);
    swap_.add(add_btn(kSwapPicture, "btn_swap_" + toText(t + 1), column->x(), 113, this));
  }
  swap_.onSwap([this](int a, int b) {
    teams_.SwapElements(a, b);
    updateTip(TopTeams(teams_));
  });
  add_img(g_load_ui + "topArena/averageIcon.png", "", 40, buttons, this);
  average_ = make<AbilityNum>();
  average_->setAnchor(0, 0.5f);
  average_->setPosition(64, buttons);
  addChild(average_);
  add_btn(g_load_ui + "topArena/rechangeBig.png", "btn_swap", 420, buttons, this)->setOnClickHandlerWithSound([this] {
    setSwapping(!isSwapping_);
  });
  add_btn(g_load_ui + "btn/btn_green.png", "btn_adjust", 610, buttons, this, getTxt("f00241"))
      ->setOnClickHandlerWithSound([this] { openLine(); });
  auto button = add_btn(g_load_ui + "btn/btn_blue.png", "btn_save_defence", 800, buttons, this, getTxt("f00242"));
  // The handler keeps a plain pointer; a counted reference to its own button would keep that
  // button alive for good.
  button->setOnClickHandlerWithSound([this, clicked = button.get()] { save(*clicked); });
  // Comes last, since it needs the columns and swap buttons to exist.
  setSwapping(false);
}

void DefencePanel::onTold(const TopTeams& teams) {
  ThreeLines lines = linesOf(teams);
  // The news is compared with the previous news, not with teams_, so a repeated report does not
  // wipe out unsaved changes.
  if (told_ && sameLines(*told_, lines)) return;
  told_ = lines;
  updateTip(TopTeams(teams));
}

void DefencePanel::updateTip(const TopTeams& teams) {
  teams_ = teams;
  int64_t sum = 0;
  for (int t = 0; t < std::min(kTopTeams, teams_.size()); ++t) {
    columns_[size_t(t)]->updateTeam(teams_[t]);
    sum += teams_[t].ability();
  }
  // Divides by three even when fewer teams came: 900 and 1200 alone give 700. The fraction is
  // dropped.
  average_->setAbility(sum / kTopTeams);
}

void DefencePanel::setSwapping(bool on) {
  isSwapping_ = on;
  swap_.setVisible(on);
  // Swap buttons and ability numbers take turns, so only one of them is visible at a time.
  for (auto& column : columns_) column->ability().setVisible(!on);
}

void DefencePanel::openLine() {
  auto changed = [self = Weak<DefencePanel>(this)](const ThreeLines& lines) {
    if (!self) return;
    self->setSwapping(false);
    self->updateTip(ownTeams(lines));
  };
  g_systemEventManager->openUI(UI_TOP_ARENA_LINE,
                               TopArenaLineOpen{.lines = linesOf(teams_), .defence = true, .changed = changed});
}

void DefencePanel::save(MMSButton& button) {
  proto::TopArenaDefenceReq request;
  fillLines(linesOf(teams_), *request.mutable_lineups());
  spend<proto::TopArenaDefenceRes>(button, request, this, [this](const proto::TopArenaDefenceRes&) {
    g_alertManager->floatMsg(getTxt("f00231"), C3_VIP_YELLOW_LIGHT);
    setSwapping(false);
    saved_();
  });
}

}  // namespace zaro
