#include "features/guild/award_panel.h"

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

void SociatyMainAwardBox::ctor(const Row& award, int index, std::function<void(MMSButton&)> claim) {
  index_ = index;
  claim_ = std::move(claim);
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
}

void SociatyMainAwardBox::setState(bool reached, bool claimed) {
  constexpr Vec2 at{kSize.width - 98, kSize.height / 2};
  if (state_) state_->removeFromParent();
  if (claimed || !reached) {
    state_ = createSprite(g_load_ui + (claimed ? "coin_try_award_get.png" : "coin_try_award_notget.png"), at.x, at.y);
    state_->setScale(0.85f);
    addChild(state_);
    return;
  }
  auto button =
      add_btn(g_load_ui + "btn_green.png", "btn_claim_" + toText(int64_t(index_)), at.x, at.y, this, getTxt("c00054"));
  button->setOnClickHandlerWithSound([this, button = button.get()] { claim_(*button); });
  state_ = button;
}

void SociatyMainAwardPanel::ctor(const proto::Guild& guild, std::function<void(int)> claimed) {
  constexpr Size size{680, 625};
  claimed_ = std::move(claimed);
  MMDialog::ctor(size, getTxt("f00190"));
  auto total =
      createContentNode({{.text = getTxt("f00191"), .fontSize = 28},
                         {.text = toText(int64_t(guild.tdy_total_actives())), .fontSize = 28, .color = {8, 255, 218}}});
  total->setAnchor(0.5f, 0.5f);
  total->setPosition(size.width / 2, size.height - 112);
  addChild(total);
  add_txt(22, getTxt("f00192"), 106, size.height - 154, this, {.color = C3_GOLD});
  add_txt(22, getTxt("f00193"), 290, size.height - 154, this, {.color = C3_GOLD});
  int taken = 1;  // somebody who isn't a member gets nothing
  for (auto& member : guild.member())
    if (member.player_id() == g_roleData->player.id) taken = member.active_reward();
  list_ = createListView((size.width - SociatyMainAwardBox::kSize.width) / 2, 30, SociatyMainAwardBox::kSize.width,
                         size.height - 210);
  list_->setCellSize(SociatyMainAwardBox::kSize);
  addChild(list_);
  list_->reloadByData(g_dataManager->getWholeTable("guild_active_reward_info"),
                      [=, this, total = guild.tdy_total_actives()](const Row& award, int index) {
                        auto row = make<SociatyMainAwardBox>(
                            award, index, [this, index](MMSButton& button) { claim(button, index); });
                        row->setState(total >= award.integer("active_val"), taken >> index & 1);
                        return row;
                      });
}

void SociatyMainAwardPanel::claim(MMSButton& button, int index) {
  proto::ActivityAwardReq request;
  request.set_index(index);
  spend<proto::ActivityAwardRes>(button, request, this, [this](const proto::ActivityAwardRes& reply) {
    if (auto* row = list_->cell<SociatyMainAwardBox>(reply.index())) row->setState(true, true);
    showRewards(reply.reward());
    claimed_(reply.index());
  });
}

}  // namespace zaro
