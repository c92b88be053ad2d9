/*
 * Builds the views in which teams appear: a single line, a column with number and power, a tip of
 * up to three columns, and the buttons that exchange two teams. The views only draw what they are
 * given; SwapButtons keeps the marked team and reports a finished pair through its callback.
 */
#include "features/toparena/team_views.h"

#include <algorithm>

#include "base/text.h"
#include "widgets/arena/line_up_tip.h"

namespace zaro {

void TeamLine::ctor() {
  constexpr float step = kUnit + 4, gap = 6;
  MMLineUpCell::ctor(true);
  setContentSize({kWidth, kUnit});
  int slot = 0;  // six heroes, then the angel
  for (auto& unit : children()) {
    // The whole-number slot / 3 adds a gap after every third unit. Middles lie at 28, 88, 148,
    // then 214, 274, 334, and the angel at 400, whose edge at 428 stays within kWidth.
    unit->setPosition(kUnit / 2 + step * float(slot) + gap * float(slot / 3), kUnit / 2);
    ++slot;
  }
}

void TeamColumn::ctor(int number) {
  constexpr float middle = kSize.width / 2;
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  cell_ = make<MMLineUpCell>();
  cell_->setScale(1.15f);
  cell_->setPosition(middle, 170);
  addChild(cell_);
  add_img(g_load_ui + "topArena/team_" + toText(number) + ".png", "", 36, 252, this)->setScale(0.8f);
  ability_ = make<AbilityNum>();
  ability_->setPosition(middle, 30);
  addChild(ability_);
}

void TeamColumn::updateTeam(const proto::TopArenaTeam& team) {
  showLineUp(*cell_, team.heros(), team.angel());
  ability_->setAbility(team.ability());
}

void TeamColumn::HindTeamByIndex(bool hidden) {
  cell_->setHindInfo(hidden);
  ability_->setVisible(!hidden);
}

void LineUpTip::ctor(const proto::TopArenaEnemy& enemy) {
  constexpr Size size{TeamColumn::kSize.width * kTopTeams + 30, TeamColumn::kSize.height + 70};
  initBg(size.width, size.height);
  auto name = add_txt(26, enemy.nickname(), 30, size.height - 34, this, {.anchor = {0, 0.5f}, .color = C3_GOLD});
  add_txt(24, "Lv:" + toText(enemy.level()), 50 + name->width(), size.height - 34, this, {.anchor = {0, 0.5f}});
  auto hidden = getHideNum(enemy.rank());
  for (int t = 0; t < std::min(kTopTeams, enemy.lineup_size()); ++t) {
    auto team = make<TeamColumn>(t + 1);
    team->setPosition(15 + TeamColumn::kSize.width * (float(t) + 0.5f), 10 + TeamColumn::kSize.height / 2);
    team->updateTeam(enemy.lineup(t));
    // getHideNum counts teams from 1, t from 0.
    if (std::find(hidden.begin(), hidden.end(), t + 1) != hidden.end()) team->HindTeamByIndex(true);
    addChild(team);
  }
}

void SwapButtons::add(const Ref<MMSButton>& button) {
  // A button's team is the number of buttons added before it, so they have to be added in team
  // order.
  int team = int(buttons_.size());
  buttons_.push_back(button);
  button->setOnClickHandlerWithSound([this, team] { itemChangeBtnClickHdr(team); });
}

void SwapButtons::setVisible(bool visible) {
  for (auto& button : buttons_) button->setVisible(visible);
}

void SwapButtons::itemChangeBtnClickHdr(int team) {
  // The second press always clears the mark. Pressing 2 and then 0 first stores 2, then takes it
  // out and calls swap_(2, 0); pressing 2 twice only takes the mark back. The pictures are reset
  // before the swap runs.
  int marked = std::exchange(marked_, marked_ < 0 ? team : -1);
  for (int t = 0; t < int(buttons_.size()); ++t) {
    buttons_[size_t(t)]->setNormalPicture(marked_ < 0    ? kSwapPicture
                                          : t == marked_ ? g_load_ui + "topArena/quxiao.png"
                                                         : g_load_ui + "topArena/ChangeSmallBtn.png");
  }
  if (marked >= 0 && marked != team) swap_(marked, team);
}

}  // namespace zaro
