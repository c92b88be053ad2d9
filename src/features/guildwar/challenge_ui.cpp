/*
 * Shows one mine of the second war and runs an attack on it. The window takes the mine's data from
 * its opening argument, builds three team boxes and lets the player begin, go on with or give up
 * an attack. Replies to askAttack go to startAttack, which draws the countdown and the teams or
 * hands over to stopAttack. isAttack tells whether an attack runs here; it locks the way back, and
 * onTold compares it with the state that g_warEntry keeps. Labels and boxes must exist before the
 * first request, since its reply writes to them.
 */
#include "features/guildwar/challenge_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/auto_result.h"
#include "features/guildwar/war_entry.h"
#include "net/net_manager.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "sim/battle_define.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kWindow{1140, 620};
constexpr float kUnit = 0.56f, kStep = 80;

std::string of(int64_t some, int64_t all) { return toText(some) + "/" + toText(all); }

std::optional<int> attackedMine() {
  const proto::WarMapRes2& map = *g_warEntry->second;
  return map.state() == proto::ATTACK_RUNS ? std::optional(map.mine()) : std::nullopt;
}

}  // namespace

// --- one team

void IslandsChallengeSelectedBox::ctor(int number, std::function<void()> attack) {
  number_ = number;
  attack_ = std::move(attack);
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kSize, {0, 0}), -1);
}

// Draws the box anew on each call. The team and the lives are read only during the call and not
// kept, so they may point into a reply that goes away afterwards.
void IslandsChallengeSelectedBox::show(const proto::WarDefenceTeam* team, const std::optional<Attack>& attack) {
  if (content_) content_->removeFromParent();
  content_ = make<Node>();
  addChild(content_);
  content_->addChild(createSprite(g_load_ui + "sociatyBattle/robmine/islands_gather_team_" + toText(number_) + ".png",
                                  44, kSize.height - 40),
                     1);
  if (!team) {
    content_->addChild(createMMLabel(getTxt("w03025"), 26, {kSize.width / 2, kSize.height / 2}, {.color = C3_WHITE2}));
    return;
  }
  content_->addChild(createMMLabel(getTxt("b00064") + toText(team->team().fightability()), 24,
                                   {kSize.width / 2 + 30, kSize.height - 40}, {.color = C3_YELLOW_GOLD}));
  // Teams fall in order. With current 2, team 1 is covered as beaten, team 2 can be attacked and
  // team 3 waits with a disabled button.
  bool beaten = attack && number_ < attack->current;
  auto lifeOf = [&](UnitKind kind, int entry) -> const proto::TrialUnit* {
    if (!attack) return nullptr;
    for (auto& life : attack->lives)
      if (life.type() == kind && life.refer() == entry) return &life;
    return nullptr;
  };
  auto add = [&](const Ref<MMPortrait>& unit, Vec2 at, int level, double value, double all, const char* bar) {
    unit->setScale(kUnit);
    unit->setPosition(at);
    unit->showLevel(level);
    content_->addChild(unit);
    // A maximum of 0 means that no life is known, so the unit is drawn plain. Without this step
    // the heroes would look dead while no attack runs, as their value is 0 then too.
    if (all <= 0) return;
    if (value <= 0 && std::string(bar) == "line_bar_hp") {
      unit->alldark(true);
      auto death = createSprite(g_load_ui + "line_coin_death.png", at.x, at.y);
      death->setScale(0.6f);
      return content_->addChild(death, 2);
    }
    if (value <= 0) return;
    content_->addChild(createSprite(g_load_ui + "line_bar_bg.png", at.x, at.y - 36), 1);
    add_bar(g_load_ui + bar + ".png", at.x, at.y - 36, float(std::min(value / all, 1.0) * 100), content_.get())
        ->setZOrder(2);
  };
  std::array<bool, 7> taken{};
  for (auto& unit : team->team().units()) {
    bool angel = isAngelFighter(unit.type());
    auto* life = lifeOf(angel ? UnitKind::Angel : UnitKind::Hero, unit.refer());
    if (angel) {
      add(make<MMAngelItem>(AngelFace(unit.refer(), unit.star(), unit.level())), {66, 164}, unit.level(),
          life ? life->energy() : 0, life ? life->max_energy() : 0, "line_bar_angry");
    } else if (int place = unit.position(); place >= 1 && place <= 6) {
      taken[size_t(place)] = true;
      // Places 1 to 3 form the column at x 172 and 4 to 6 the one at 272, each from top to bottom.
      // Place 5 gives (5 - 1) % 3 = 1 and so y 244 - 80 = 164, level with the angel. The empty
      // frames further down use the same sums and must change with them.
      add(make<MMHeroItem>(HeroFace(unit)), {place <= 3 ? 172.f : 272.f, 244 - kStep * float((place - 1) % 3)},
          unit.level(), life ? life->hp() : 0, life ? life->max_hp() : 0, "line_bar_hp");
    }
  }
  for (int place = 1; place <= 6; ++place) {
    if (taken[size_t(place)]) continue;
    auto empty = make<MMHeroItem>();
    empty->setScale(kUnit);
    empty->setPosition(place <= 3 ? 172.f : 272.f, 244 - kStep * float((place - 1) % 3));
    content_->addChild(empty);
  }
  if (beaten) {
    auto cover = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kSize, {0, 0});
    cover->setColor(C3_BLACK);
    cover->setOpacity(110);
    content_->addChild(cover, 4);
    content_->addChild(
        createSprite(g_load_ui + "sociatyBattle/robmine/islands_img_1.png", kSize.width / 2 + 50, kSize.height / 2), 5);
  }
  float after = 0.1f * float(number_ - 1);
  auto shrink = [&](const Ref<MMSButton>& button) {  // that of the attack which is over
    button->setEnabled(false);
    button->runAction(act::sequence({act::delay(after), act::scaleTo(0.2f, 0.01f), act::removeSelf()}));
  };
  // The Ref in old keeps the button alive while it moves from the removed content to the new one.
  // During an attack it is dropped, as a fresh one is made below; otherwise it shrinks away,
  // disabled so that it takes no more clicks.
  if (Ref<MMSButton> old = std::exchange(button_, nullptr)) {
    old->removeFromParent();
    if (!attack) {
      content_->addChild(old, 6);
      shrink(old);
    }
  }
  if (!attack) return;
  button_ = createButton(g_load_ui + "sociatyBattle/robmine/btn_red.png", "", {kSize.width / 2, 8},
                         "btn_attack_" + toText(number_), getTxt(beaten ? "w03026" : "b00028"));
  button_->setEnabled(number_ == attack->current);
  button_->setOnClickHandlerWithSound(attack_);
  button_->setScale(0.01f);
  button_->runAction(act::sequence({act::delay(after), act::scaleTo(0.2f, 1.2f), act::scaleTo(0.1f, 1)}));
  content_->addChild(button_, 6);
}

// --- the window

void IslandsChallengeUI::ctor(const OpenArgs& data) {
  mine_ = data.getOr<IslandsChallengeOpen>();
  Row kind = g_dataManager->getRow("sparda_efficiency", mine_.playerData.mine_entry(), "entry");
  WarWindow::ctor(data, kWindow, kind ? kind.text("name") : getTxt("b00005"),
                  {.showResources = true, .resources = {true, true, false, true, false}});
  // A mine kind that the table lacks leaves an empty window. The listeners are not added then
  // either, so neither event can reach labels that were never made.
  if (!kind) return;
  auto& defender = mine_.playerData.defender();
  isSelfGuildisland =
      isSame(mine_.playerData.guild_id(), ownGuild()) || isOwnPlayer(guid(defender.district(), defender.id()));
  showMine();
  for (int i = 0; i < 3; ++i) {
    boxList[size_t(i)] = make<IslandsChallengeSelectedBox>(i + 1, [this] {
      openMineAttack2({mine_.playerData.island_id(), mine_.mine_id});
    });
    boxList[size_t(i)]->setPosition(kWindow.width / 2 + 354 * float(i - 1), 286);
    addChild(boxList[size_t(i)]);
  }
  showTeams(mine_.playerData.defender_teams());
  addEventListener(GUILD_BATTLE_ATTACK_GOES_ON, this, &IslandsChallengeUI::goOn);
  addEventListener(WAR_TOLD, this, &IslandsChallengeUI::onTold);
  // Comes last, because the reply writes to the boxes and labels made above. An attack that
  // already runs on this mine is taken up again.
  if (mine_.isContinueAttack || attackedMine() == mine_.mine_id) askAttack(true);
}

void IslandsChallengeUI::showMine() {
  const proto::WarMineInfoRes2& info = mine_.playerData;
  auto& defender = info.defender();
  auto head = make<MMPlayerHeadBox>(defender.avatar(), defender.avatar_type(), defender.level());
  head->setScale(0.7f);
  head->setPosition(90, 512);
  addChild(head);
  addChild(createMMLabel(defender.name(), 26, {150, 530},
                         {.anchor = {0, 0.5f}, .color = isSelfGuildisland ? C3_GREEN : C3_RED1}));

  Row kind = g_dataManager->getRow("sparda_efficiency", info.mine_entry(), "entry");
  auto amount = [](int type, int refer, int64_t number, Color color) {
    return std::vector<ContentItem>{{.picture = dropPicture({type, refer}), .size = {34, 34}, .margins = {}, .gap = 6},
                                    {.text = "x" + toText(number), .color = color, .gap = 20}};
  };
  std::vector<ContentItem> line{{.text = getTxt(isSelfGuildisland ? "w03010" : "w03011"), .gap = 6}};
  for (auto& part :
       {amount(int(kind.integer("resource_type")), int(kind.integer("resource_refer")),
               isSelfGuildisland ? info.total_output() : info.mine_rob(), C3_GREEN),
        amount(GUILD_XZ_TYPE, 0, isSelfGuildisland ? info.total_exploit() : info.exploit(), C3_YELLOW_GOLD)})
    line.insert(line.end(), part.begin(), part.end());
  auto yields = createContentNode(line);
  yields->setAnchor(0, 0.5f);
  yields->setPosition(150, 492);
  addChild(yields);

  addChild(createMMLabel(getTxt("w03012"), 24, {900, 512}, {.anchor = {1, 0.5f}}));
  auto time = createMMLabel("", 26, {910, 512}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  time->countDown(info.cd(),
                  {.format = getClockText, .finished = [time = time.get()] { time->setText(getTxt("w03023")); }});
  addChild(time);

  peace_ = make<Node>();
  war_ = make<Node>();
  addChild(peace_);
  addChild(war_);
  // On one's own mine neither group shows, but the label and the button in peace_ still exist, as
  // showRobTimes and askAttack use them without asking whose mine it is.
  peace_->setVisible(!isSelfGuildisland);
  war_->setVisible(false);
  robTimes_ = add_txt(26, "", kWindow.width / 2 - 40, 62, peace_.get(), {.anchor = {1, 0.5f}, .color = C3_YELLOW_GOLD});
  btn_attack = createButton(g_load_ui + "btn/btn_red_big.png", "", {kWindow.width / 2 + 110, 62}, "btn_attack",
                            getTxt("w03015"));
  btn_attack->setOnClickHandlerWithSound([this] { clickAttack(); });
  peace_->addChild(btn_attack);
  showRobTimes();

  add_txt(24, getTxt("w03014"), kWindow.width / 2, 62, war_.get());
  auto giveUp = add_btn(g_load_ui + "btn/btn_red.png", "btn_giveup", 110, 62, war_.get(), getTxt("w03016"));
  giveUp->setOnClickHandlerWithSound(
      [this] { MMAlert::show(getTxt("w03017"), {.ok = [this] { stopAttack(); }, .isCancel = true, .target = this}); });
  timePanel = make<Node>();
  timePanel->setVisible(false);
  addChild(timePanel);
  add_txt(24, getTxt("b00029"), 936, 74, timePanel.get(), {.anchor = {1, 0.5f}});
  attackTime_ = add_txt(24, "", 942, 74, timePanel.get(), {.anchor = {0, 0.5f}, .color = C3_GREEN});
  add_txt(24, getTxt("b00100"), 936, 42, timePanel.get(), {.anchor = {1, 0.5f}});
  fights_ = add_txt(24, "", 942, 42, timePanel.get(), {.anchor = {0, 0.5f}});
}

// The two tests cannot both act: one needs a running attack in the map, the other a map without
// one. An attack on another mine changes nothing here but the counters.
void IslandsChallengeUI::onTold() {
  showRobTimes();
  if (!isAttack && attackedMine() == mine_.mine_id) askAttack(true);                // the attack's answer got lost
  if (isAttack && g_warEntry->second->state() == proto::ATTACK_NONE) stopAttack();  // the attack has ended meanwhile
}

// The map's counters are the latest ones.
void IslandsChallengeUI::showRobTimes() {
  auto& info = mine_.playerData;
  if (auto* war = secondWar()) {
    info.set_rob_times(war->rob_times);
    info.set_rob_amount(war->rob_amount);
    info.set_buy_times(war->buy_rob_times);
    info.set_total_buy(war->total_buy);
    info.set_cost(war->buy_rob_cost);
  }
  robTimes_->setText(getTxt("w03013") + of(info.rob_times(), info.rob_amount()));
  // The button stays usable without robberies left as long as one can be bought: 0 left with 2 of
  // 5 bought is enabled and leads to the purchase, 0 left with 5 of 5 is not.
  btn_attack->setEnabled(info.rob_times() > 0 || info.buy_times() < info.total_buy());
}

// Armies count from 0, so army 0 goes to the box with number 1. A box whose army is absent gets
// null; of two entries for one army the later is shown.
void IslandsChallengeUI::showTeams(const google::protobuf::RepeatedPtrField<proto::WarDefenceTeam>& teams,
                                   const std::optional<IslandsChallengeSelectedBox::Attack>& attack) {
  for (size_t i = 0; i < boxList.size(); ++i) {
    const proto::WarDefenceTeam* here = nullptr;
    for (auto& team : teams)
      if (team.army() == int(i)) here = &team;
    boxList[i]->show(here, attack);
  }
}

void IslandsChallengeUI::show() {
  BaseUI::show();
  setVisibleBackBtn(!isAttack);
}

void IslandsChallengeUI::onBackHandler() {
  if (!isAttack) BaseUI::onBackHandler();
}

// --- the attack

void IslandsChallengeUI::clickAttack() {
  if (mine_.playerData.mine_rob() <= 0) return g_alertManager->floatMsg(getTxt("w03019"));
  // value_or treats no attack at all like one on this mine, and both go straight on. When mine 7
  // is under attack and this is mine 4, the player is asked first.
  if (attackedMine().value_or(mine_.mine_id) == mine_.mine_id) return beginAttack();
  MMAlert::show(getTxt("war_other_attack"), {.ok = [this] { beginAttack(); }, .isCancel = true, .target = this});
}

void IslandsChallengeUI::beginAttack() {
  if (mine_.playerData.rob_times() > 0) return askAttack(false);
  if (mine_.playerData.buy_times() >= mine_.playerData.total_buy()) return g_alertManager->floatMsg(getTxt("b00007"));
  showBuyAlertPanel();
}

void IslandsChallengeUI::askAttack(bool goOn) {
  proto::WarRobReq request;
  request.set_go_on(goOn);
  request.set_mine(mine_.mine_id);
  spend<proto::WarRobRes>(*btn_attack, request, this, [this](const proto::WarRobRes& reply) { startAttack(reply); });
}

void IslandsChallengeUI::goOn(const int& mine) {
  if (isAttack && mine == mine_.mine_id) askAttack(true);
}

void IslandsChallengeUI::showBuyAlertPanel() {
  auto& info = mine_.playerData;
  auto content = createContentNodeY(
      {{.text = getTxt("w03020"), .gap = 8},
       {.text = getTxt("w03021", info.cost()), .gap = 8},
       {.text = getTxt("w03022") + of(info.buy_times(), info.total_buy()), .color = C3_YELLOW_GOLD}});
  content->setAnchor(0.5f, 0.5f);
  // A bought robbery is used at once. askAttack follows directly instead of beginAttack, whose
  // counters may not have been renewed yet.
  auto buy = [this] {
    spend<proto::WarBuyRobRes>(*btn_attack, proto::WarBuyRobReq(), this, [this](const proto::WarBuyRobRes&) {
      g_alertManager->floatMsg(getTxt("w03018"));
      askAttack(false);
    });
  };
  MMAlert::show(content, {.ok = buy, .isCancel = true, .target = this});
}

// Takes in the answer to a new as well as to a continued attack. cd is the moment at which the
// attack ends, not a duration, so it is compared with the present time.
void IslandsChallengeUI::startAttack(const proto::WarRobRes& reply) {
  bool timeOver = reply.cd() <= g_timeManager->getTime();
  bool used = reply.rest_fight_times() <= 0;
  // Used-up fights are given as the reason whenever an end time was told. With cd 900 at time 800
  // and no fights left the text is b00101; with cd 0 it is b00102, fights left or not.
  if (timeOver || used) return stopAttack(used && reply.cd() ? "b00101" : "b00102");
  // Only the first reply slides the panel in; later ones just renew its numbers. isAttack has to
  // be tested before the next line sets it.
  if (!isAttack) slideTime(true);
  isAttack = true;
  peace_->setVisible(false);
  war_->setVisible(true);
  setVisibleBackBtn(false);
  // The reply counts armies from 0, so army 1 makes box 2 current and box 1 beaten. The lives are
  // only referred to, which is enough because the boxes read them before this call returns.
  showTeams(reply.defender_teams(), IslandsChallengeSelectedBox::Attack{reply.army() + 1, reply.defender_lives()});
  attackTime_->countDown(reply.cd(), {.format = getClockText, .finished = [this] { stopAttack("b00102"); }});
  fights_->setText(toText(reply.rest_fight_times()));
  fights_->setColor(C3_GREEN);
  auto gained = [this](const MMLabel& label, const std::string& what) {
    auto plus =
        add_txt(22, "+" + what, label.x() + 108, label.y(), timePanel.get(), {.anchor = {0, 0.5f}, .color = C3_GREEN});
    plus->runAction(act::sequence(
        {act::delay(2), act::spawn({act::moveBy(0.3f, {0, 25}), act::fadeOut(0.3f)}), act::removeSelf()}));
  };
  if (reply.increased_cd() > 0) gained(*attackTime_, getTimeStr6_2(reply.increased_cd()));
  if (reply.increased_fight_times() > 0) gained(*fights_, toText(reply.increased_fight_times()));
}

void IslandsChallengeUI::slideTime(bool in) {
  constexpr float kWay = 400;
  // An earlier slide is stopped first: its last step would otherwise still set the visibility for
  // its own direction and could hide a panel that was just called in.
  timePanel->stopAllActions();
  timePanel->setVisible(true);
  if (in) timePanel->setX(kWay);
  auto way = act::ease(in ? Ease::BackOut : Ease::SineIn, act::moveTo(0.4f, {in ? 0 : kWay, 0}));
  timePanel->runAction(act::sequence({act::spawn({way, in ? act::fadeIn(0.3f) : act::fadeOut(0.3f)}),
                                      act::call([this, in] { timePanel->setVisible(in); })}));
}

// Also serves replies that refuse an attack which never began here; then no panel slides out and
// the rest restores the quiet state. why is the key of a text to show, and null shows none.
void IslandsChallengeUI::stopAttack(const char* why) {
  if (std::exchange(isAttack, false)) slideTime(false);
  // Otherwise the old countdown could run out later and report the end of an attack that was
  // already given up.
  attackTime_->stopCountDown();
  peace_->setVisible(!isSelfGuildisland);
  war_->setVisible(false);
  setVisibleBackBtn(true);
  showTeams(mine_.playerData.defender_teams());
  g_socketManager->sendMsg(proto::WarRetreatReq2(), {.noWait = true});
  if (why) MMAlert::show(getTxt(why));
}

}  // namespace zaro
