/*
 * Lists the guild's activity rewards with the state of each and lets a member claim those that are
 * reached. stateOf() decides from the shared g_guild data and serves both the rows and
 * hasActivityAward(), so the two agree. Rows don't remember a result: GUILD_TOLD brings onTold(),
 * which redraws the total and has the loaded rows call showState() again.
 */
#include "features/guild/award_panel.h"

#include "features/guild/own_guild.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

enum class AwardState { Far, Waiting, Taken };

// The index is the row's place in the table and also its bit in active_reward(): with 5, binary
// 101, rows 0 and 2 are taken. Reordering the table would therefore move the marks. The taken bit
// is tested before the total, so a claimed reward stays taken whatever the total is.
static AwardState stateOf(const Row& award, int index) {
  const proto::GuildMember& self = g_guild->self();
  if (!self.player_id() || self.active_reward() >> index & 1) return AwardState::Taken;  // nothing for strangers
  return g_guild->guild().tdy_total_actives() >= award.integer("active_val") ? AwardState::Waiting : AwardState::Far;
}

// Counts in table order, as the list in the panel does; both have to give stateOf() the same index
// for a row.
bool hasActivityAward() {
  RowList awards = g_dataManager->getWholeTable("guild_active_reward_info");
  for (size_t i = 0; i < awards.size(); ++i)
    if (stateOf(awards[i], int(i)) == AwardState::Waiting) return true;
  return false;
}

void SociatyMainAwardBox::ctor(const Row& award, int index) {
  award_ = award;
  index_ = index;
  setContentSize(kSize);
  auto ground =
      createScale9Sprite(g_load_ui + "row_middle.png", {30, 30, 30, 30}, {kSize.width, kSize.height - 6}, {0, 0});
  ground->setY(3);
  addChild(ground);
  add_txt(30, award.text("active_val"), 70, kSize.height / 2, this, {.color = C3_WHITE2});
  if (int drop = int(award.integer("reward"))) {
    auto rewards = make<MMDropGroup>(drop, DropGroupStyle{.toLeft = true, .scale = 0.7f});
    rewards->setPosition(150, kSize.height / 2);
    addChild(rewards);
  }
  showState();
}

void SociatyMainAwardBox::showState() {
  constexpr Vec2 at{kSize.width - 98, kSize.height / 2};
  // Whatever stood here before, picture or button, goes first, since this runs again on each
  // GUILD_TOLD.
  if (state_) state_->removeFromParent();
  AwardState state = stateOf(award_, index_);
  if (state != AwardState::Waiting) {
    bool taken = state == AwardState::Taken;
    state_ = createSprite(g_load_ui + (taken ? "coin_try_award_get.png" : "coin_try_award_notget.png"), at.x, at.y);
    state_->setScale(0.85f);
    addChild(state_);
    return;
  }
  auto button = add_btn(g_load_ui + "btn_green.png", "btn_claim_" + toText(index_), at.x, at.y, this, getTxt("c00054"));
  button->setPressScale(1.15f);
  button->setOnClickHandlerWithSound([this, button = button.get()] { claim(*button); });
  state_ = button;
}

// The reply just shows what was won. The row's own look changes when onTold() calls showState()
// with the new guild data.
void SociatyMainAwardBox::claim(MMSButton& button) {
  proto::ActivityAwardReq request;
  request.set_index(index_);
  spend<proto::ActivityAwardRes>(button, request, this,
                                 [](const proto::ActivityAwardRes& reply) { showRewards(reply.reward()); });
}

void SociatyMainAwardPanel::ctor() {
  constexpr Size size{680, 625};
  MMDialog::ctor(size, getTxt("f00190"));
  add_txt(22, getTxt("f00192"), 106, size.height - 154, this, {.color = C3_GOLD});
  add_txt(22, getTxt("f00193"), 290, size.height - 154, this, {.color = C3_GOLD});
  list_ = createListView((size.width - SociatyMainAwardBox::kSize.width) / 2, 30, SociatyMainAwardBox::kSize.width,
                         size.height - 210);
  list_->setCellSize(SociatyMainAwardBox::kSize);
  addChild(list_);
  list_->reloadByData(g_dataManager->getWholeTable("guild_active_reward_info"),
                      [](const Row& award, int index) { return make<SociatyMainAwardBox>(award, index); });
  addEventListener(GUILD_TOLD, this, &SociatyMainAwardPanel::onTold);
  onTold();
}

void SociatyMainAwardPanel::onTold() {
  if (total_) total_->removeFromParent();
  total_ = createContentNode(
      {{.text = getTxt("f00191"), .fontSize = 28},
       {.text = toText(g_guild->guild().tdy_total_actives()), .fontSize = 28, .color = {8, 255, 218}}});
  total_->setAnchor(0.5f, 0.5f);
  total_->setPosition(width() / 2, height() - 112);
  addChild(total_);
  // A row that has no cell yet is skipped; its ctor() reads the current state when it's made.
  for (int i = 0; i < list_->count(); ++i)
    if (auto* row = list_->cell<SociatyMainAwardBox>(i)) row->showState();
}

}  // namespace zaro
