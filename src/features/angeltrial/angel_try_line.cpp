/*
 * Supplies the line-up frame with the health and energy that the trial has recorded for the
 * player's units, and starts the fight. A unit without a record counts as fresh. The fight request
 * carries the line-up and the chosen difficulty; its reply holds the enemies, their left states
 * and the buffs, which enter() packs into the data of one fight. The TrialChoice from the opening
 * is kept until then, as its points and rate go along.
 */
#include "features/angeltrial/angel_try_line.h"

#include "battle/scene/fight_extras.h"
#include "model/role_data.h"
#include "services/kinds.h"
#include "services/language_manager.h"

namespace zaro {

constexpr double kHeroEnergy = 1000;

void AngelTryLine::ctor(const OpenArgs& data) {
  choice_ = data.getOr<TrialChoice>();
  // Set before the frame's ctor runs, so that it finds them in place.
  storeType = LineType::STORE_TYPE_ANGEL_TRAIN;
  place = "13";
  asksWhenNotFull = false;
  LineFrame::ctor(LineType::STORE_TYPE_ANGEL_TRAIN, data);
  btn_fight->setTitle(getTxt("d00285"));
  addEventListener(TRIAL_TOLD, this, &AngelTryLine::onTold);
}

// A new day has ended the trial; the tower's screen below tells the player.
void AngelTryLine::onTold() {
  if (!g_angelTrain->state->opened()) onBackHandler();
}

// A record wins, even one with no health left. Otherwise the hero stands at his own full health,
// with no energy.
void AngelTryLine::onInitHero(LineUnit& unit) {
  if (auto* left = g_angelTrain->unit(UnitKind::Hero, unit.entry)) {
    unit.hp = LineState{double(left->hp()), double(left->max_hp())};
    unit.angry = LineState{double(left->energy()), double(left->max_energy())};
    return;
  }
  ClientHero* hero = g_roleData->getHeroByEntry(unit.entry);
  double hp = hero ? hero->unit.get("max_hp") : 0;
  // Without a hero or a value this gives 0 of 100: the maximum stays above zero, and compareHero
  // counts the unit as fallen.
  unit.hp = LineState{hp, hp > 0 ? hp : 100};
  unit.angry = LineState{0, kHeroEnergy};
}

// An angel has energy but no health in the line-up. 500 is the maximum when the player's angel
// isn't found.
void AngelTryLine::onInitAngel(LineUnit& unit) {
  auto* left = g_angelTrain->unit(UnitKind::Angel, unit.entry);
  ClientAngel* angel = g_roleData->getAngelByEntry(unit.entry);
  unit.angry = left ? LineState{double(left->energy()), double(left->max_energy())}
                    : LineState{0, angel ? angel->info.number("max_energy") : 500};
}

// The living come first, then the higher value of the first field that differs: quality 5 at level
// 10 stands before quality 4 at level 90, but behind him if fallen. The entry at the end settles
// ties, so different heroes keep a fixed order.
bool AngelTryLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  bool aLives = a.hp && a.hp->value > 0, bLives = b.hp && b.hp->value > 0;
  if (aLives != bLives) return aLives;
  return std::tie(a.quality, a.level, a.star, a.ability, a.entry) >
         std::tie(b.quality, b.level, b.star, b.ability, b.entry);
}

// Heroes who haven't fought yet get no numbers here: the fight gives them full health by its own attributes.
void AngelTryLine::onInitFightHero(FightUnitEntry& unit) const {
  // Null when the unit holds something other than a client hero; the Ref inside may be empty too,
  // so both are tested.
  auto* hero = std::get_if<Ref<ClientHero>>(&unit.info);
  if (auto* left = hero && *hero ? g_angelTrain->unit(UnitKind::Hero, (*hero)->entry) : nullptr) {
    unit.hp = left->hp();
    unit.energy = left->energy();
  }
}

void AngelTryLine::onInitFightAngel(FightUnitEntry& unit) const {
  auto* angel = std::get_if<OwnAngel>(&unit.info);
  if (auto* left = angel ? g_angelTrain->unit(UnitKind::Angel, angel->angel_entry) : nullptr) {
    unit.hp = left->hp();
    unit.energy = left->energy();
  }
}

void AngelTryLine::onEnterFight() {
  proto::AngeltrialsFightingReq request;
  LineUp line = rightLineInfo();
  request.set_difficulty(choice_.difficulty);
  for (int hero : line.heroes) request.add_heros(hero);
  request.set_angel(line.angel);
  enterBy<proto::AngeltrialsFightingRes>(request, [this](const proto::AngeltrialsFightingRes& reply) { enter(reply); });
}

void AngelTryLine::enter(const proto::AngeltrialsFightingRes& reply) {
  // Without enemies no fight starts and the line-up stays open.
  if (reply.enemyunits().empty()) return;
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::ANGEL_TRY;
  fight->attacker = getLayoutTeam();
  auto& wave = fight->defenders.emplace_back();
  for (int i = 0; i < reply.enemyunits_size(); ++i) {
    auto& unit = reply.enemyunits(i);
    bool angel = unit.type() == UnitKind::Angel;
    FightUnitEntry enemy{.info = unit, .pos = angel ? kAngelSlot : unit.position()};
    // States belong to units by index. A missing one, or one with a maximum of 0, leaves health
    // and energy unset.
    if (i < reply.enemystates_size() && reply.enemystates(i).max_hp() > 0) {
      enemy.hp = reply.enemystates(i).hp();
      enemy.energy = reply.enemystates(i).energy();
      // Enemies who fell in an earlier try stay out of the wave. The angel is exempt, as her
      // health doesn't decide whether she takes part.
      if (!angel && *enemy.hp <= 0) continue;
    }
    wave.push_back(std::move(enemy));
  }
  auto extra = std::make_shared<AngelTryFight>();
  extra->angelTrainBuffs.assign(reply.buffeffects().begin(), reply.buffeffects().end());
  extra->enemyRate = reply.enemybuffrate();
  extra->angleTryBaseMark = choice_.points;
  extra->angleTryLvRate = choice_.levelRate;
  fight->extra = extra;
  EnterFight(fight);
}

}  // namespace zaro
