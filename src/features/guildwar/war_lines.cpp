/*
 * Runs the screens where the player picks his team before a fight of the guild wars. The shared
 * base gives each hero and angel the life, energy and rest that the server told, sorts the lists
 * by who can go up, and sells rest. Each screen's askLine() sends its own request through
 * askLineBy(); showLine() stores the reply in uiData.serverData, which the other methods read, and
 * takes down whoever can't fight any more. On the way into a fight getLineInfo() packs the team,
 * and fightOf() turns the server's reply into the fight's input, except for automatic fights,
 * whose result is fetched and shown at once.
 */
#include "features/guildwar/war_lines.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/guildwar/auto_result.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "sim/battle_define.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

constexpr int kHeroEnergy = 1000, kAngelEnergy = 500;

// The cast is unchecked: whatever is put into activityInfo on these screens must be a
// WarUnitActivity. Null is allowed and means that the unit doesn't tire.
WarUnitActivity* activityOf(const LineUnit& unit) { return static_cast<WarUnitActivity*>(unit.activityInfo.get()); }

}  // namespace

// --- what all share

void SociatyBattleLine::ctor(const char* lineType, const OpenArgs& data) {
  // Filled before the base builds the screen, so that any override it calls finds the data.
  uiData = data.getOr<WarLineOpen>();
  uiLayerBg = "searider_mini_bg";
  LineFrameHireGuild::ctor(lineType, data);
  // After a new login the line may be out of date, so it is asked for again.
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &SociatyBattleLine::askLine);
  // Where units don't tire, there are no such numbers to explain.
  if (!tires()) return;
  // Below the lists: what the numbers on the heads mean.
  lineLeft->setY(lineLeft->y() + 26);
  add_txt(20, getTxt("x05039"), 330, 84, widgetBg.get(), {.color = C3_WHITE2, .maxWidth = 470});
}

MercenaryPickerOpen SociatyBattleLine::getHireGuildUIData() {
  MercenaryPickerOpen open = LineFrameHireGuild::getHireGuildUIData();
  // Without a war at hand the base's hire times stay.
  if (g_war) {
    open.hireTime = g_war->hireTime;
    open.hireTotalTime = g_war->hireTotalTime;
  }
  return open;
}

const proto::TrialUnit* SociatyBattleLine::getLiveInfo(UnitKind kind, int entry) const {
  // The result points into serverData, so it must not be kept across showLine(), which replaces
  // that message.
  for (auto& unit : uiData.serverData.attacker_lives())
    if (unit.type() == kind && unit.refer() == entry) return &unit;
  return nullptr;
}

std::shared_ptr<LineActivity> SociatyBattleLine::getActivityInfo(UnitKind kind, int entry) const {
  if (!tires()) return nullptr;
  for (auto& record : uiData.serverData.activity())
    if (record.ref_type() == kind && record.ref_id() == entry) return std::make_shared<WarUnitActivity>(record);
  // A unit that the server didn't list still gets a record, so null is left to mean only that this
  // screen tires nobody.
  return std::make_shared<WarUnitActivity>(kind, entry);
}

void SociatyBattleLine::onInitHero(LineUnit& hero) {
  // Returning early also leaves activityInfo unset, so isRested() lets a hired hero through. Life
  // of 1 out of 1 stands for a full bar.
  if (hero.hire) {  // he comes fresh
    hero.hp = {1, 1};
    hero.angry = {0, kHeroEnergy};
    return;
  }
  if (auto* life = getLiveInfo(UnitKind::Hero, hero.entry)) {
    hero.hp = {double(life->hp()), double(life->max_hp())};
    hero.angry = {double(life->energy()), double(life->max_energy())};
  } else if (ClientHero* own = g_roleData->getHeroByEntry(hero.entry)) {
    // An own hero without a record from the server counts as unhurt: his life is his maximum, and
    // his energy starts at 0.
    hero.hp = {own->unit.get("max_hp"), own->unit.get("max_hp")};
    hero.angry = {0, kHeroEnergy};
  }
  hero.activityInfo = getActivityInfo(UnitKind::Hero, hero.entry);
}

void SociatyBattleLine::onInitAngel(LineUnit& angel) {
  auto* life = getLiveInfo(UnitKind::Angel, angel.entry);
  angel.angry = life ? LineState{double(life->energy()), double(life->max_energy())} : LineState{0, kAngelEnergy};
  // Angels get no life here; whether one has fallen is known only from this list.
  auto& dead = uiData.serverData.died_angels();
  angel.isDead = std::find(dead.begin(), dead.end(), angel.entry) != dead.end();
  angel.activityInfo = getActivityInfo(UnitKind::Angel, angel.entry);
}

// Who can go up comes first, then who recovers, who is too tired, and who has fallen.
int SociatyBattleLine::restRank(const LineUnit& unit) const {
  // The life is optional: a unit without it, such as an angel, is judged by isDead alone.
  if (unit.isDead || (unit.hp && unit.hp->value <= 0)) return 3;
  WarUnitActivity* rest = activityOf(unit);
  // The cost is checked before the recovery. With a cost of 20, a recovering unit with 15 ranks 2
  // and one with 20 ranks 1; both are kept from going up.
  return !rest ? 0 : rest->activity < cost() ? 2 : rest->recovers() ? 1 : 0;
}

bool SociatyBattleLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  // The base's order decides only between units of equal rank.
  int first = restRank(a), second = restRank(b);
  return first != second ? first < second : LineFrameHireGuild::compareHero(a, b);
}

bool SociatyBattleLine::compareAngel(const LineUnit& a, const LineUnit& b) const {
  int first = restRank(a), second = restRank(b);
  return first != second ? first < second : LineFrameHireGuild::compareAngel(a, b);
}

bool SociatyBattleLine::isRested(const LineUnit& unit, bool byHand) const {
  WarUnitActivity* rest = activityOf(unit);
  if (!rest) return true;
  // Only a tap by hand gets a reason; other callers are refused in silence.
  auto refuse = [byHand](const std::string& why) {
    if (byHand) g_alertManager->popupMsg(why, C3_YELLOW);
    return false;
  };
  // Checked first, so a unit that both recovers and has too little activity is told of the
  // recovery.
  if (rest->recovers()) return refuse(getTxt("x05014"));
  if (rest->activity < cost()) return refuse(getTxt("x05015", cost()));
  return true;
}

bool SociatyBattleLine::canUpHero(const LineUnit& hero, bool byHand) {
  // The rest is checked first, so a tired hero brings up one message and the base isn't asked.
  return isRested(hero, byHand) && LineFrameHireGuild::canUpHero(hero, byHand);
}

bool SociatyBattleLine::canUpAngel(const LineUnit& angel, bool byHand) {
  return !angel.isDead && isRested(angel, byHand) && LineFrameHireGuild::canUpAngel(angel, byHand);
}

// --- rest for diamonds

void SociatyBattleLine::onClickLeftHero(const Ref<LineUnit>& hero) {
  // When the offer is made, the tap is used up and the base must not try to put the hero up as
  // well.
  if (!offerRest(*hero, UnitKind::Hero, g_roleData->getHeroName(hero->entry)))
    LineFrameHireGuild::onClickLeftHero(hero);
}

void SociatyBattleLine::onClickLeftAngel(const Ref<LineUnit>& angel) {
  // The angel may not be among the player's own; the name is then left empty.
  ClientAngel* own = g_roleData->getAngelByEntry(angel->entry);
  if (!offerRest(*angel, UnitKind::Angel, own ? own->info.text("name") : ""))
    LineFrameHireGuild::onClickLeftAngel(angel);
}

bool SociatyBattleLine::offerRest(const LineUnit& unit, UnitKind kind, const std::string& name) {
  WarUnitActivity* rest = activityOf(unit);
  // Only too little activity can be bought off. A unit that recovers but has enough goes on to the
  // base, as does one that doesn't tire.
  if (!rest || rest->activity >= cost()) return false;
  int64_t each = g_dataManager->getVariableInt("GUILDWAR_ACTIVITY_RECOVER_SEC"), wait = rest->untilRested();
  // Rounds up to whole points: with 610 seconds to wait and 300 for each point, (610 + 299) / 300
  // gives 3. The setting is the divisor and must not be 0.
  int64_t missing = (wait + each - 1) / each;  // some may have come back since the server told
  // The product is rounded down: 3 points at 0.5 each make 1.5, so the price shown is 1.
  int64_t price = int64_t(std::floor(g_dataManager->getVariableNumber("GUILDWAR_ACTIVITY_BUY_COST") * double(missing)));
  // Takes the kind and the entry by value, since the unit may be gone by the time the player
  // answers. The request names only the unit, not the price shown.
  auto buy = [this, kind, entry = unit.entry] {
    proto::WarRestReq request;
    auto& one = *request.add_units();
    one.set_h32(int(kind));
    one.set_l32(entry);
    g_socketManager->request<proto::WarRestRes>(
        request, this, [this](const proto::WarRestRes& reply) { showRest(reply.activities()); });
  };
  MMAlert::show(getTxt("x05051", price, name, missing) + "\n" + getTxt("x05052", getTimeStr5(wait)),
                {.ok = buy, .isCancel = true, .target = this});
  return true;
}

void SociatyBattleLine::showLine(const proto::WarLineRes& reply) {
  // Replaced before anything is drawn again, as the lookups for life and rest read from it.
  uiData.serverData = reply;
  refreshLeft();
  for (int place = 1; place <= 6; ++place) {
    // A copy of the reference keeps the hero alive while lineDownHero() empties his place.
    Ref<LineUnit> hero = lineData->rightHeroes[size_t(place)];
    // Any rank above 0 takes him down, so one who merely recovers goes too. Empty places are
    // redrawn as well.
    if (hero && restRank(*hero)) lineDownHero(hero);
    else lineRight->heroPanel().updateData(place, hero);
  }
  if (lineData->rightAngel && restRank(*lineData->rightAngel)) lineDownAngel();
  else lineRight->updateAngel(lineData->rightAngel);
}

// When the server refuses, the enemy is gone, and the player goes back to where he came from.
void SociatyBattleLine::askLineBy(const Message& request) {
  g_socketManager->request<proto::WarLineRes>(
      request, this, [this](const proto::WarLineRes& reply) { showLine(reply); },
      [this](const RequestFailure& failure) {
        // A failure without a status is no refusal, so the screen stays as it is.
        if (failure.status) leave();
      },
      {.noWait = true, .ownErrors = true, .safeToRepeat = true});
}

void SociatyBattleLine::showRest(const google::protobuf::RepeatedPtrField<proto::WarActivity>& activities) {
  for (auto& record : activities) {
    bool hero = record.ref_type() == UnitKind::Hero;
    for (auto& unit : hero ? lineData->leftHeroes : lineData->leftAngels) {
      if (unit->entry != record.ref_id()) continue;
      // The record is swapped in the unit itself, so the next check of rank or rest sees it even
      // if no coin shows the unit just now.
      unit->activityInfo = std::make_shared<WarUnitActivity>(record);
      LineList* list = hero ? &lineLeft->getHeroList() : lineLeft->angelList();
      if (LineCoin* coin = list ? list->getCoin(unit.get()) : nullptr) coin->updateData(unit);
    }
  }
}

// --- into the fight

proto::WarAttackers SociatyBattleLine::getLineInfo() const {
  proto::WarAttackers team;
  // Both lists have seven entries side by side, the angel's first and then places 1 to 6. Angel 5,
  // own hero 12 in place 1 and hired hero 34 in place 2 give 5, 12, 0, 0, 0, 0, 0 and 0, 0, 34, 0,
  // 0, 0, 0.
  team.add_units(angelID());
  team.add_renter_units(0);
  for (int place = 1; place <= 6; ++place) {
    auto& hero = lineData->rightHeroes[size_t(place)];
    team.add_units(hero && !hero->hire ? hero->entry : 0);
    team.add_renter_units(hero && hero->hire ? hero->entry : 0);
    // There is one renter for the whole team, so with several hired heroes the last one's would
    // stand.
    if (hero && hero->hire) team.set_renter(hero->renter_id);
  }
  return team;
}

FightInput SociatyBattleLine::fightOf(int fightType, const proto::WarFightRes& reply) const {
  auto fight = std::make_shared<FightData>();
  fight->fightType = fightType;
  fight->levelEntry = reply.level();
  fight->drops.assign(reply.drop().begin(), reply.drop().end());
  fight->attacker = getLayoutTeam();
  fight->flag = FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED;
  if (reply.has_defender()) fight->defenderLineTeams.emplace_back(reply.defender());
  auto war = std::make_shared<WarFight>();
  if (g_war) war->war = g_war->war;
  war->mine = uiData.mine;
  war->event_id = uiData.event_id;
  war->defender_npc_level = reply.defender_npc_level();
  war->defender_npc_factor = reply.has_defender_npc_factor() ? reply.defender_npc_factor() : 1;
  // The list names who still lives, so all seven are first marked dead and the living cleared;
  // slot 7 becomes index 0 and slots 1 to 6 keep their number. An empty list marks nobody dead.
  if (reply.defender_npc_lives_size()) {
    war->defenderDies.fill(true);
    // The angel is told as slot 7.
    for (int slot : reply.defender_npc_lives())
      if (slot >= 1 && slot <= 7) war->defenderDies[size_t(slot % 7)] = false;
  }
  war->attacker_delta.assign(reply.attacker_delta().begin(), reply.attacker_delta().end());
  war->defender_delta.assign(reply.defender_delta().begin(), reply.defender_delta().end());
  war->attacker_buffs.assign(reply.attacker_buffs().begin(), reply.attacker_buffs().end());
  war->defender_buffs.assign(reply.defender_buffs().begin(), reply.defender_buffs().end());
  fight->extra = war;
  return fight;
}

// --- a mine of the first war

void SociatyBattleResLine::ctor(const OpenArgs& data) {
  SociatyBattleLine::ctor(LineType::STORE_TYPE_GUILD_BATTLE_RES, data);
  // The countdown belongs to an attack that is still going on; a new or expired one shows none.
  if (!uiData.isContinue || isOver()) return;
  auto caption = add_txt(22, getTxt("x05012"), 1110, 160, widgetBg.get(), {.maxWidth = 160});
  auto time = add_txt(26, "", 1110, 126, widgetBg.get(), {.color = C3_RED1});
  time->countDown(uiData.serverData.cd(),
                  {.format = getTimeStr5, .finished = [this, caption = caption.get(), time = time.get()] {
                     caption->setVisible(false);
                     time->setVisible(false);
                     performWithDelay([this] { askLine(); }, 1);  // the next fight is a new attack
                   }});
}

void SociatyBattleResLine::askLine() {
  proto::WarMineLineReq request;
  // The terms from the last reply go back with the request, here and in onEnterFight().
  request.set_mine_id(uiData.mine.mine_id);
  *request.mutable_terms() = uiData.serverData.terms();
  askLineBy(request);
}

// The end itself counts as over: an attack until 1000 has ended at time 1000.
bool SociatyBattleResLine::isOver() const { return uiData.serverData.cd() <= g_timeManager->getTime(); }

void SociatyBattleResLine::onEnterFight() {
  proto::WarMineFightReq request;
  *request.mutable_team() = getLineInfo();
  request.set_mine_id(uiData.mine.mine_id);
  *request.mutable_terms() = uiData.serverData.terms();
  enterBy<proto::WarFightRes>(
      request, [this](const proto::WarFightRes& reply) { EnterFight(fightOf(FightType::GUILD_BATTLE_RES, reply)); });
}

void SociatyBattleResLine::onBackHandler() {
  // With no attack running there is nothing to give up, so no question is asked.
  if (!uiData.isContinue || isOver()) return leave();
  auto retreat = [this] {
    // The screen closes without waiting for an answer to the retreat.
    g_socketManager->sendMsg(proto::WarRetreatReq(), {.noWait = true});
    leave();
  };
  MMAlert::show(getTxt("x05018"), {.ok = retreat, .isCancel = true, .target = this});
}

// --- a monster on its map

void SociatyBattleEventLine::ctor(const OpenArgs& data) {
  SociatyBattleLine::ctor(LineType::STORE_TYPE_GUILD_BATTLE_EVENT, data);
}

void SociatyBattleEventLine::askLine() {
  proto::WarEventLineReq request;
  request.set_event_id(uiData.event_id);
  askLineBy(request);
}

void SociatyBattleEventLine::onEnterFight() {
  proto::WarEventFightReq request;
  *request.mutable_team() = getLineInfo();
  request.set_event_id(uiData.event_id);
  enterBy<proto::WarFightRes>(
      request, [this](const proto::WarFightRes& reply) { EnterFight(fightOf(FightType::GUILD_BATTLE_EVENT, reply)); });
}

void SociatyBattleEventLine::onBackHandler() {
  // Unlike at a mine, no time limit counts here: a continued fight always asks before the retreat.
  if (!uiData.isContinue) return leave();
  auto retreat = [this] {
    g_socketManager->sendMsg(proto::WarEventRetreatReq(), {.noWait = true});
    leave();
  };
  MMAlert::show(getTxt("x05048"), {.ok = retreat, .isCancel = true, .target = this});
}

// --- a defence team of the second war

void GuildBattleResLine::ctor(const OpenArgs& data) {
  SociatyBattleLine::ctor(LineType::STORE_TYPE_GUILD_BATTLE_RES, data);
  // If the server then refuses the line, askLineBy() closes the screen.
  addEventListener(WAR_TOLD, this, &GuildBattleResLine::askLine);  // the attack may be over
}

void GuildBattleResLine::askLine() {
  if (result_.isOpen()) return;  // it tells how the attack stands
  proto::WarRobLineReq request;
  request.set_mine(uiData.mine.mine_id);
  askLineBy(request);
}

void GuildBattleResLine::createOptionPanel() {
  SociatyBattleLine::createOptionPanel();
  // The new button takes the middle; the two others move to 368 + 152 = 520 and 368 - 152 = 216.
  constexpr float kMiddle = 368, kApart = 152;
  btn_one->setY(kMiddle + kApart);
  btn_fight->setY(kMiddle - kApart);
  btn_quick = createButton(g_load_ui + "line_btn_auto.png", "", {1110, kMiddle}, "btn_quick", getTxt("x05083"));
  btn_quick->title().setPosition(btn_quick->width() / 2, 36);
  btn_quick->setCoolTime(2);
  btn_quick->setOnClickHandlerWithSound([this] {
    // Calls the base's startFight() directly, because this class's own would set the flag back to
    // false.
    isFightAuto = true;
    SociatyBattleLine::startFight();
  });
  widgetBg->addChild(btn_quick);
}

void GuildBattleResLine::startFight() {
  // An earlier automatic fight may have left the flag set.
  isFightAuto = false;
  SociatyBattleLine::startFight();
}

void GuildBattleResLine::onEnterFight() {
  proto::WarRobFightReq request;
  *request.mutable_team() = getLineInfo();
  request.set_mine(uiData.mine.mine_id);
  request.set_auto_(isFightAuto);
  auto off = btn_quick->hold();  // one kind of fight at a time
  // The kind of fight is copied when the request is sent, so a later change of the flag can't turn
  // the reply into the other kind. The hold travels along in the callback.
  auto begin = [this, off, automatic = isFightAuto](const proto::WarFightRes& reply) {
    if (automatic) onAutoFight(reply);
    else EnterFight(fightOf(FightType::GUILD_SPARDA_MINE, reply));
  };
  // The server fights an automatic fight even if its answer gets lost; asked again after a new login, it answers with
  // the same fight.
  enterBy<proto::WarFightRes>(request, begin, {.safeToRepeat = isFightAuto, .countsOnce = true});
}

void GuildBattleResLine::onAutoFight(const proto::WarFightRes& begun) {
  // The first reply only begins the fight; its `refer` names the fight whose result is asked for
  // here.
  proto::SpardaMineOutReq request;
  request.set_refer(begun.refer());
  // The first reply is copied, as it came by reference and its defender is needed when the result
  // arrives. Both buttons' holds are kept in the callback too.
  auto told = [this, begun, fight = btn_fight->hold(),
               quick = btn_quick->hold()](const proto::SpardaMineOutRes& result) { showAutoFight(begun, result); };
  result_.send<proto::SpardaMineOutRes>(request, told, [this](ResultRequest::Unanswered why) {
    // After a refusal the line is asked for anew, which either refreshes the screen or closes it.
    // Without any result for other reasons, the player is taken to the main scene.
    if (why == ResultRequest::Unanswered::Refused) return askLine();
    g_systemEventManager->closeAllUI();
    g_systemEventManager->openScene(SCENE_MAIN);
  });
}

void GuildBattleResLine::showAutoFight(const proto::WarFightRes& begun, const proto::SpardaMineOutRes& result) {
  AutoFightOpen open{.result = result, .defender = begun.defender(), .mine = uiData.mine};
  // Places count from 1, the result's list from 0: the hero in place 6 goes to index 5. An empty
  // place leaves its entry at the default.
  for (size_t place = 1; place <= 6; ++place) {
    if (auto& hero = lineData->rightHeroes[place])
      open.heroes[place - 1] = {hero->entry, hero->quality, hero->star, hero->level};
  }
  if (auto& angel = lineData->rightAngel) open.angel = {angel->entry, angel->star, angel->level};
  // The result has its own copy of the team and mine by now, so this screen can close behind it.
  GuildBattleResResult::show(open);
  leave();
}

}  // namespace zaro
