/*
 * Asks the server for the ranking and shows it as a panel over the screen. The rows are sorted
 * once, and both the visible entries and the taps use that order. A tap opens the player's card,
 * which leads back to the ranking.
 */
#include "features/angeltrial/trial_rank.h"

#include <algorithm>

#include "features/angeltrial/angel_try_ui.h"
#include "features/angeltrial/trial_data.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/player_card_open.h"
#include "shell/system_event_manager.h"
#include "widgets/mode_help.h"
#include "widgets/rank_row.h"

namespace zaro {

static std::vector<RankEntry> entriesOf(const google::protobuf::RepeatedPtrField<proto::TrialRankRow>& rows) {
  std::vector<RankEntry> entries;
  int floors = int(AngelTrainViewData::floors().size());
  for (auto& row : rows) {
    RankEntry& entry = entries.emplace_back();
    entry.rank = row.atrank();
    entry.level = row.level();
    entry.name = row.name();
    entry.picture = ClientPlayer::getGroupHeadUrl(row.avatar(), row.avatartype());
    // Whoever is through has a level behind the last floor: with 30 floors, 31 is shown as 30.
    entry.note = toText(std::min(row.atlevel(), floors)) + getTxt("d00067");
    entry.value = toText(row.atpoints());
  }
  return entries;
}

static void openCard(const proto::TrialRankRow& climber) {
  // The player's own row opens no card.
  if (climber.id() == g_roleData->player.id) return;
  // Runs when the card is left, so it captures nothing of this panel and opens the trial anew with
  // the ranking in front.
  auto back = [] { g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1, AngelTryOpen{.showRank = true}); };
  PlayerCardOpen card{.player_id = climber.id(),
                      .nickname = climber.name(),
                      .avatar = climber.avatar(),
                      .avatar_type = climber.avatartype(),
                      .level = climber.level(),
                      .rank = climber.atrank(),
                      .back = back};
  g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO, card);
}

static void show(BaseUI& screen, const proto::AngeltrialsRankRes& rank) {
  RankPanelStyle style{.title = getTxt("d00062"), .ownRank = rank.selfrank(), .hint = getTxt("d00063")};
  // A copy, as the reply is const and has to be sorted.
  auto rows = rank.leadings();
  std::ranges::sort(rows, {}, &proto::TrialRankRow::atrank);
  // The handler keeps its own sorted rows, since it runs long after this function has returned.
  // Its index fits only because entriesOf() gets the same order.
  style.tapped = [rows](int index, Node&) { openCard(rows[index]); };
  auto panel = make<RankPanel>(entriesOf(rows), style);
  auto rules = add_btn(g_load_ui + "btn/btn_green.png", "btn_trial_rules", panel->width() - 120, panel->height() - 108,
                       panel.get(), getTxt("c00231"), 22);
  rules->setOnClickHandlerWithSound(
      [&screen] { make<TryTypeHelpPanel>(TryTypeHelpPanel::HELP_TYPE_ANGEL_TRAIN)->show(screen); });
  // The rank comes with this reply, but points and stars come from the trial's own state.
  std::string own = getTxt("d00065") + toText(g_angelTrain->state->points()) + "  " + getTxt("d00066") +
                    toText(g_angelTrain->state->stars());
  add_txt(22, own, 230, 66, panel.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 300});
  panel->show(screen);
}

// Each call asks anew, so the list isn't kept between two openings. The screen is captured by
// reference and must still be there when the reply is handled.
void openTrialRank(BaseUI& screen) {
  g_socketManager->request<proto::AngeltrialsRankRes>(
      proto::AngeltrialsRankReq(), &screen, [&screen](const proto::AngeltrialsRankRes& rank) { show(screen, rank); });
}

}  // namespace zaro
