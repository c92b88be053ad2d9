/*
 * Lets the player set a line-up against the enemy found, perhaps with one hired hero, and starts
 * the fight. A hero picked from the hire list becomes a LineUnit in the line, while chosen_ keeps
 * the offer with its price. onEnterFight asks for payment if it is still due, begin() sends the
 * team, and enter() builds the fight from the reply.
 */
#include "features/crossarena/kf_line.h"

#include <algorithm>
#include <tuple>

#include "model/role_data.h"
#include "proto/asset_type.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

// The mercenary who is paid for already, for the fight against this enemy; null for none.
static const proto::BattlefieldMercenary* hiredHero() {
  // The result points into the shared arena state, so use it at once and do not store it.
  auto& offered = (*g_crossArena)->mercenaries();
  auto hired = std::find_if(offered.begin(), offered.end(),
                            [](auto& hero) { return hero.status() == proto::BattlefieldMercenary::HIRED; });
  return hired == offered.end() ? nullptr : &*hired;
}

void KFLine::ctor(const OpenArgs& data) {
  open_ = data.getOr<KFLineOpen>();
  if (auto* hired = hiredHero()) soldier = unitOf(*hired);
  storeType = LineType::STORE_TYPE_KFARENA;
  LineFrame::ctor(LineType::STORE_TYPE_KFARENA, data);
}

Ref<LineUnit> KFLine::unitOf(const proto::BattlefieldMercenary& hero) {
  auto unit = make<LineUnit>();
  unit->entry = hero.entry();
  unit->quality = hero.quality();
  unit->star = hero.star();
  unit->level = hero.level();
  unit->ability = hero.ability();
  unit->hire = true;
  unit->renter_id = hero.renter();
  return unit;
}

bool KFLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  // Negated values put the higher ones first: level 50 comes before 48, as -50 < -48. Entry breaks
  // the last ties in rising order. A hired hero counts as having no xp, so an equal one of the
  // player's own with xp goes ahead.
  auto order = [](const LineUnit& unit) {
    ClientHero* own = unit.hire ? nullptr : g_roleData->getHeroByEntry(unit.entry);
    return std::tuple(-unit.level, -unit.quality, -unit.star, -unit.ability, own ? -own->xp : 0, unit.entry);
  };
  return order(a) < order(b);
}

// Every enemy is met with a new line-up.
void KFLine::checkLineupInfo() {
  if (open_.autoSave) LineFrame::checkLineupInfo();
}

void KFLine::showHireList() {
  if (heroNum() >= LineHeroPanel::kMostHeroes) {
    g_alertManager->floatMsg(getTxt("c00100"), C3_VIP_YELLOW_LIGHT);
    return lineRight->heroPanel().flashRect();
  }
  make<KFArenaHireHeroPanel>([this](const proto::BattlefieldMercenary& hero) {
    // Kept because the LineUnit made from it carries no price, which onEnterFight needs later.
    chosen_ = hero;
    selectedCompleteFun(unitOf(hero));
  })->show(*this);
}

void KFLine::onEnterFight() {
  // No question when nobody is hired or the hero is paid for already. Otherwise there is no
  // request for the hire alone: begin() names the renter along with the team.
  if (!getHire().hero || hiredHero()) return begin();
  auto hire = [this] {
    if (canPay(COST_COIN_TYPE, chosen_.price())) begin();
  };
  MMAlert::show(KFArenaHireHeroPanel::getMsgNode(chosen_), {.ok = hire, .isCancel = true, .target = this});
}

void KFLine::begin() {
  LineUp lineUp = rightLineInfo();
  Hire hire = getHire();
  proto::BattlefieldFightBeginReq request;
  proto::BattlefieldTeam& team = *request.mutable_teams();
  team.set_angel(lineUp.angel);
  team.mutable_heroes()->Add(lineUp.heroes.begin(), lineUp.heroes.end());
  team.set_mer_pos(hire.pos);
  team.set_renter(hire.hero ? hire.hero->renter_id : 0);
  // Position 0 is the angel and the heroes count from 1, so position 3 is compared with heroes[2].
  // A difference means the reply holds another team than the one just sent. A reply without units
  // passes.
  auto stands = [lineUp](const proto::ServerFightUnit& unit) {
    return unit.refer() == (unit.position() ? lineUp.heroes[size_t(unit.position() - 1)] : lineUp.angel);
  };
  enterBy<proto::BattlefieldFightBeginRes>(request, [this, stands](const proto::BattlefieldFightBeginRes& reply) {
    if (!std::ranges::all_of(reply.team().units(), stands)) g_alertManager->floatMsg(getTxt("cross_fight_goes_on"));
    enter(reply);
  });
}

void KFLine::enter(const proto::BattlefieldFightBeginRes& reply) {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::KF_ARENA;
  fight->attackerTeamRefer = reply.refer();
  if (reply.has_team()) {
    fight->attackerLineTeam = LineTeam(reply.team());  // the team of the first request, if its answer got lost
  } else {
    fight->attacker = getLayoutTeam();
    for (auto& unit : fight->attacker) {
      // The hired hero stood in the layout as a mere offer; the server's unit now replaces it,
      // position included.
      if (std::holds_alternative<HiredHero>(unit.info) && !reply.merunits().empty()) {
        unit.info = reply.merunits(0);
        unit.pos = reply.merunits(0).position();
      }
    }
  }
  auto& enemies = fight->defenders.emplace_back();
  for (auto& unit : reply.enemyunits())
    enemies.push_back({.info = unit, .pos = unit.position() ? unit.position() : kAngelSlot});
  fight->randoms.assign(reply.urandom().begin(), reply.urandom().end());
  // Holds the medal as it is before the fight, so that the arena can later play the change from
  // it.
  fight->extra = std::make_shared<CrossFight>(medalOf(**g_crossArena));
  EnterFight(fight);
}

// The enemy waits: the next visit leads here again.
void KFLine::onBackHandler() {
  dispatchEvent(WYL_LINE_BACK, LineType::STORE_TYPE_KFARENA);
  LineFrame::onBackHandler();
}

}  // namespace zaro
