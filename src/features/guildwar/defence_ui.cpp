/*
 * Shows three defence teams side by side with their joint ability, and lets the player open one
 * for editing or swap two of them. The units travel as one flat list of 21 numbers, seven to a
 * team: updateLayInfo cuts it up for the panels, and getCurrentLineInfo joins it again for the
 * editor and for saving. The window keeps track of a swap and tells the panels which button to
 * show; the panels report clicks through the callbacks they were given.
 */
#include "features/guildwar/defence_ui.h"

#include "base/text.h"
#include "engine/action.h"
#include "features/guildwar/defence_lines.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "widgets/portrait.h"

namespace zaro {
namespace {

constexpr Size kWindow{980, 630};
constexpr float kTipTime = 10;

}  // namespace

// --- one team

void GuildBattleMineDefenceTeamPanel::ctor(int team, Clicks clicks) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  float middle = kSize.width / 2;
  // Covers the whole panel, so a tap beside the buttons opens the team for editing. The buttons
  // are added with order 2 to lie above it.
  auto ground = createTransparentButton(middle, kSize.height / 2, kSize.width, kSize.height);
  ground->setName("team_" + toText(team));
  ground->setOnClickHandlerWithSound(std::move(clicks.edit));
  addChild(createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kSize, {0, 0}));
  addChild(ground);
  addChild(createSprite(g_load_ui + "topArena/team_" + toText(team) + ".png", 52, kSize.height - 42));
  team_ = make<Node>();
  power_ = make<Node>();
  addChild(team_);
  addChild(power_);
  const char* pictures[] = {"topArena/rechangeBtn.png", "btn/btn_red.png", "btn/btn_green.png"};
  const char* titles[] = {"", "d00139", "x06016"};
  const char* names[] = {"btn_choose", "btn_cancel", "btn_exchange"};
  // Must keep the order Choosing, Chosen, Other of the Exchange enum, as setExchange finds a
  // button by its number. Clicks declares its members in a different order.
  std::function<void()> handlers[] = {clicks.choose, clicks.cancel, clicks.exchange};
  for (size_t i = 0; i < 3; ++i) {
    buttons_[i] = createButton(g_load_ui + pictures[i], "", {middle, 46}, names[i] + ("_" + toText(team)),
                               *titles[i] ? getTxt(titles[i]) : "");
    buttons_[i]->setOnClickHandlerWithSound(handlers[i]);
    if (i != 1) breath(buttons_[i].get(), {.forever = true, .scale = 1.1f});
    addChild(buttons_[i], 2);
  }
  setExchange(None);
}

// A unit counts if its entry is above 0 and g_roleData knows it; otherwise its place stays blank,
// though units_ keeps the entry. Heroes alone decide whether the team is empty, while the angel's
// ability is added to the total either way.
void GuildBattleMineDefenceTeamPanel::updateData(const Units& units) {
  units_ = units;
  totalAbility_ = 0;
  empty_ = true;
  team_->removeAllChildren();
  power_->removeAllChildren();
  std::array<HeroFace, 6> heroes;
  for (size_t i = 0; i < 6; ++i) {
    if (ClientHero* hero = units[i + 1] > 0 ? g_roleData->getHeroByEntry(units[i + 1]) : nullptr) {
      heroes[i] = *hero;
      totalAbility_ += hero->ability;
      empty_ = false;
    }
  }
  AngelFace face;
  if (ClientAngel* angel = units[0] > 0 ? g_roleData->getAngelByEntry(units[0]) : nullptr) {
    face = *angel;
    totalAbility_ += angel->serverInfo ? angel->serverInfo->ability() : 0;
  }
  Vec2 middle{kSize.width / 2, 222};
  if (empty_) {
    team_->addChild(createSprite(g_load_ui + "guild_war_team_empty_bg.png", middle.x, middle.y));
    auto hint = createMMLabel(getTxt("x06011"), 24, {middle.x, middle.y - 80}, {.color = C3_WHITE2});
    breath(hint.get(), {.forever = true, .scale = 1.1f, .duration = 2});
    team_->addChild(hint);
  } else {
    auto cell = make<MMLineUpCell>();
    cell->updatePanelData(heroes, face);
    cell->setScale(1.25f);
    cell->setPosition(middle);
    team_->addChild(cell);
    power_->addChild(
        createMMLabel(getTxt("b00064") + toText(totalAbility_), 26, {middle.x, 46}, {.color = C3_YELLOW_GOLD}));
  }
  setExchange(None);
}

// Button i belongs to the value i + 1: Chosen is 2 and shows button 1, which cancels. None matches
// no button and brings back the ability text, which stands in the same place.
void GuildBattleMineDefenceTeamPanel::setExchange(Exchange exchange) {
  power_->setVisible(exchange == None);
  for (int i = 0; i < 3; ++i) buttons_[size_t(i)]->setVisible(i + 1 == exchange);
}

// --- the window

void GuildBattleMineDefence::ctor(const OpenArgs& data) {
  WarWindow::ctor(data, kWindow, getTxt("war_defence_title"));
  for (int i = 0; i < 3; ++i) {
    int team = i + 1;
    auto& panel = teamList[size_t(i)];
    panel = make<GuildBattleMineDefenceTeamPanel>(
        team, GuildBattleMineDefenceTeamPanel::Clicks{.edit = [this, team] { edit(team); },
                                                      .choose = [this, team] { setExchange(team); },
                                                      .exchange = [this, team] { exchange(team); },
                                                      .cancel = [this] { setExchange(0); }});
    // The panels are placed by their centres, at 190, 490 and 790. With a width of 280 that leaves
    // gaps of 20.
    panel->setPosition(kWindow.width / 2 + 300 * float(i - 1), 342);
    addChild(panel);
  }
  powerLabel = add_txt(28, "", 60, 96, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  exchange_ = add_btn(g_load_ui + "topArena/rechangeBig.png", "btn_exchange", kWindow.width - 340, 96, this);
  // First step of a swap: each panel offers its choose button, and a second press takes that back.
  // Since setExchange clears the flag, a press after a team was chosen starts the choice anew.
  exchange_->setOnClickHandlerWithSound([this] {
    isShowExchange = !isShowExchange;
    for (auto& team : teamList) {
      team->setExchange(isShowExchange ? GuildBattleMineDefenceTeamPanel::Choosing
                                       : GuildBattleMineDefenceTeamPanel::None);
    }
  });
  add_btn(g_load_ui + "btn/btn_green.png", "btn_set", kWindow.width - 140, 96, this, getTxt("x06015"))
      ->setOnClickHandlerWithSound([this] {
        int first = 1;
        // Counts down so that the lowest empty team is written last: with 2 and 3 empty, first
        // becomes 3, then 2. With none empty it stays 1.
        for (int team = 3; team >= 1; --team)
          if (teamList[size_t(team - 1)]->isEmpty()) first = team;
        edit(first);
      });
  tip_ = add_txt(22, "", kWindow.width / 2, 42, this, {.maxWidth = kWindow.width - 80});
  showTip();
  schedule(
      [this] {
        // The text changes between the two fades, while it can't be seen.
        tip_->runAction(act::sequence({act::fadeOut(0.5f), act::call([this] { showTip(); }), act::fadeIn(0.5f)}));
      },
      kTipTime);
  updateLayInfo();
  addEventListener(GUILD_DEFENCE_SAVE_CHANGED, this, &GuildBattleMineDefence::updateLayInfo);
}

// Takes the units from the war's data if there is any, else those the window was opened with. It
// also runs when the teams were saved and when a swap was refused.
void GuildBattleMineDefence::updateLayInfo() {
  auto* war = secondWar();
  std::vector<int> units = war ? war->defenceUnits : data_.getOr<std::vector<int>>();
  // Pads a short or empty list with zeros, which stand for empty places, so that the copies below
  // stay within it. Team 2, for instance, takes the elements 7 to 13.
  units.resize(21);
  int power = 0;
  for (size_t i = 0; i < 3; ++i) {
    GuildBattleMineDefenceTeamPanel::Units team;
    std::copy_n(units.begin() + long(i) * 7, 7, team.begin());
    teamList[i]->updateData(team);
    power += teamList[i]->getTotalAbility();
  }
  powerLabel->rollText(power, 1, {.format = [](int64_t now) { return getTxt("x06013", now); }});
}

std::vector<int> GuildBattleMineDefence::getCurrentLineInfo() const {
  std::vector<int> units;
  for (auto& team : teamList) units.insert(units.end(), team->units().begin(), team->units().end());
  return units;
}

void GuildBattleMineDefence::edit(int team) {
  g_systemEventManager->openUI(UI_SOCIATY_BATTLE_DEFENCE_LINE_2, GuildBattleDefenceOpen{team, getCurrentLineInfo()});
}

void GuildBattleMineDefence::setExchange(int chosen) {
  // The big button's toggle ends here, whether a team was chosen or the swap was cancelled or
  // done.
  isShowExchange = false;
  startExchangeTarget = chosen;
  for (int team = 1; team <= 3; ++team) {
    using Panel = GuildBattleMineDefenceTeamPanel;
    teamList[size_t(team - 1)]->setExchange(!chosen ? Panel::None : team == chosen ? Panel::Chosen : Panel::Other);
  }
}

// Shown at once; when the server refuses, the teams go back.
void GuildBattleMineDefence::exchange(int other) {
  auto &first = teamList[size_t(startExchangeTarget - 1)], &second = teamList[size_t(other - 1)];
  // A copy, not a reference: the next line overwrites the units of the first panel.
  auto units = first->units();
  first->updateData(second->units());
  second->updateData(units);
  // updateData has reset the two swapped panels, but the third still shows its exchange button.
  // This also sets startExchangeTarget to 0, so it has to come after its use above.
  setExchange(0);
  saveDefences(getCurrentLineInfo(), *exchange_, this, {}, [this] { updateLayInfo(); });
}

// The text x06050 holds the number of tips, and the tips follow from x06051. descIndex runs from 1
// to that number: with 3 tips it goes 1, 2, 3, 1. As it moves on before the text is set, a window
// with several tips opens with the second. The lower bound of 1 avoids a division by zero.
void GuildBattleMineDefence::showTip() {
  int64_t total = std::max<int64_t>(1, toInt(getTxt("x06050")));
  descIndex = int(descIndex % total) + 1;
  tip_->setText(getTxt("x0" + toText(6050 + descIndex)));
}

}  // namespace zaro
