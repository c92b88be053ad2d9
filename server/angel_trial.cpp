/*
 * Runs the trial on the player's stored state: begin() resets it, arrive() draws what a floor
 * holds, fight() replays a battle and reward() adds its points and stars. The level in the state
 * says where he stands, and the level inside the stored event says for which floor it was drawn,
 * so an event counts while the two agree. The same TrialUnit records go through enlist(), carry()
 * and keepLives(), which is how wounds and energy pass from one fight to the next. Callers pay out
 * what reward() returns and climb afterwards, since coins and worth depend on the level.
 */
#include "server/angel_trial.h"

#include <algorithm>
#include <cmath>

#include "fights/wave_fight.h"
#include "server/fights.h"
#include "server/lives.h"
#include "server/teams.h"
#include "tables/row_kinds.h"
#include "tables/trial_worth.h"

namespace zaro::server {

using namespace proto;

// Clearing the event makes the first arrive() draw floor 1, and clearing the rank lets the player
// be counted in the ranking again. The crash level isn't touched: it outlasts a trial.
void AngelTrial::begin() {
  state.set_opened(true);
  state.set_level(1);
  state.set_points(0);
  state.set_stars(0);
  state.clear_units();
  state.clear_buffs();
  state.clear_event();
  state.set_ends(server_.nextDay());
  state.clear_rank();
}

const TriggerAngeltrialsEventRes& AngelTrial::arrive() {
  auto& event = *state.mutable_event();
  Row here = floor();
  // A floor that has been drawn is returned as it was stored, so asking twice neither draws other
  // enemies nor gives the treasure twice. Where the table has no such floor, the former event
  // stays.
  if (event.level() == state.level() || !here) return event;
  event.Clear();
  event.set_level(state.level());
  event.set_event(int(here.integer("event")));
  switch (event.event()) {
    // The prizes go to the player at once. The event stores what give() returned, for the answer
    // to show.
    case FloorEvent::Treasure: append(event.mutable_treasureevent()->mutable_prizes(), player_.give(treasure())); break;
    case FloorEvent::Battle: findEnemies(event); break;
    case FloorEvent::Shop: findOffers(*event.mutable_buffshopevent()); break;
  }
  return event;
}

bool AngelTrial::isAt(int event) const {
  return state.opened() && state.event().level() == state.level() && state.event().event() == event;
}

// --- what is carried

TrialUnit* AngelTrial::find(Units& units, UnitKind kind, int refer) {
  auto at = std::find_if(units.begin(), units.end(),
                         [&](auto& unit) { return unit.type() == kind && unit.refer() == refer; });
  return at == units.end() ? nullptr : &*at;
}

TrialUnit* AngelTrial::enlist(int refer) {
  ServerHero* hero = player_.hero(refer);
  if (!hero) return nullptr;
  // The fight is set up for this one hero and never run: it supplies his full values, from which
  // keepLives() writes the record that is then looked up.
  FightRun fresh(server_.battles(), {.attackers = {toFighter(server_.units().fighter(*hero, 1))}});
  keepLives(fresh.fullAttackers(), *state.mutable_units());
  return carried(UnitKind::Hero, refer);
}

std::vector<double> AngelTrial::blessings() const {
  std::vector<double> effects(size_t(BlessingEffect::MagicDefence) + 1);
  for (int id : state.buffs()) {
    Row buff = server_.row("angeltrials_buff_info", "id", id);
    // The effect's number is the index, and blessings of one effect add up: two of 0.1 give 0.2.
    // Effects above MagicDefence work on one unit and have no place here. A negative number turns
    // into a huge size_t and is left out too.
    if (size_t effect = size_t(buff.integer("effect")); effect < effects.size())
      effects[effect] += buff.number("effect_value");
  }
  return effects;
}

// --- fights

TrialEnemy* AngelTrial::enemy(int difficulty) {
  for (auto& enemy : *state.mutable_event()->mutable_enemies())
    if (enemy.difficulty() == difficulty) return &enemy;
  return nullptr;
}

// Without a record the unit keeps the values it was built with.
static void carry(zaro::ServerFightUnit& unit, const TrialUnit* state) {
  if (!state) return;
  unit.hp = state->hp();
  unit.energy = state->energy();
}

// No value means that the result can't be accepted: wrong floor, wrong ticket, or a replay that
// fails. 0 is a fight that was replayed and lost. Until the replay has succeeded, neither the
// ticket nor the records change.
std::optional<int> AngelTrial::fight(const google::protobuf::RepeatedField<uint32_t>& ops) {
  auto& ticket = player_.state<FightTicket>();
  TrialEnemy* enemy = this->enemy(state.difficulty());
  if (!isAt(FloorEvent::Battle) || !enemy || ticket.fight_type() != kFightType) return {};
  google::protobuf::RepeatedPtrField<WaveOps> commands;
  if (!ops.empty()) *commands.Add()->mutable_op() = ops;
  WaveFight fight = fightOf(ticket.units(), commands);
  for (auto& unit : fight.attackers) carry(unit, carried(kindOf(unit.type), unit.refer));
  Fighters enemies;
  for (auto& unit : enemy->team().units()) {
    zaro::ServerFightUnit fighter = toFighter(unit);
    carry(fighter, find(*enemy->mutable_units(), kindOf(fighter.type), fighter.refer));
    // Enemies who fell in an earlier attempt stay out. One without stored hp counts as alive,
    // hence the 1, and angels come along whatever their hp.
    if (fighter.type == UnitKind::Angel || fighter.hp.value_or(1) > 0) enemies.push_back(std::move(fighter));
  }
  fight.waves.emplace_back(std::move(enemies));
  fight.options.attacker_save_hp = fight.options.defender_save_hp = true;
  fight.options.angelTrayBuffs = blessings();
  FightRun run(server_.battles(), std::move(fight));
  if (!run.begin().empty()) return {};
  BattleResult end = run.engine.run();
  if (!end.replayError.empty()) return {};
  ticket.set_fight_type(0);  // it counts once
  keepLives(run.fullAttackers(), *state.mutable_units());
  keepLives(run.fullDefenders(), *enemy->mutable_units());
  return end.attackerWin && end.error.empty() ? end.score : 0;
}

// The fight's stars choose the rate for points, while the stars to spend come from the floor and
// difficulty. The coins on floor 7 at difficulty 2 are 10 + 3 + 10 = 23.
Drop AngelTrial::reward(int difficulty, int stars) {
  constexpr const char* rates[] = {"ONE", "TWO", "THREE"};
  TrialWorth worth(floor(), difficulty);
  double rate = toNumber(
      server_.text(std::string("ANGELTRIALS_POINTS_ADDITION_") + rates[std::clamp(stars, 1, 3) - 1] + "_STAR"));
  double level = TrialWorth::levelRate(player_.info().level());
  // The small addition saves a product such as 114.9999999, which is 115 but for rounding, from
  // losing a point to floor().
  state.set_points(state.points() + int64_t(std::floor(worth.points * rate * level + 1e-6)));
  state.set_stars(state.stars() + worth.stars);
  return makeDrop(COST_ANGEL_TRY_COIN_TYPE, 10 + state.level() / 2 + 5 * difficulty);
}

// --- what waits on the floors

Drops AngelTrial::treasure() const {
  return {makeDrop(COST_COIN_TYPE, 2000 + 500 * state.level()), makeDrop(COST_ANGEL_TRY_COIN_TYPE, 20 + state.level())};
}

static void raise(ServerTeamBase& team, double factor) {
  team.set_fightability(int(team.fightability() * factor));
  for (auto& fighter : *team.mutable_units()) {
    auto& unit = *fighter.mutable_unit();
    unit.set_max_hp(unit.max_hp() * factor);
    unit.set_power(unit.power() * factor);
    unit.set_magic(unit.magic() * factor);
    unit.set_defence(unit.defence() * factor);
    unit.set_magic_defence(unit.magic_defence() * factor);
    fighter.set_ability(int(fighter.ability() * factor));
  }
}

// Three other players, the stronger the higher the floor. Where nobody is strong enough, they are made stronger.
void AngelTrial::findEnemies(TriggerAngeltrialsEventRes& event) {
  struct Rival {
    Player* player;
    int power;
  };
  std::vector<Rival> rivals;
  for (int64_t id : server_.players().all()) {
    Player* other = server_.players().find(id);
    if (other == &player_ || !other || other->record().heroes_size() < 3) continue;
    rivals.push_back({other, teamPower(*other, defence(*other))});
  }
  if (rivals.empty()) return;
  int strongest = std::ranges::max(rivals, {}, &Rival::power).power;
  // On floor 1 this gives about 4042, 4909 and 5775 for difficulties 0 to 2, and each floor adds 5
  // percent.
  auto wanted = [&](int difficulty) { return 5500 * std::pow(1.05, state.level()) * (0.7 + 0.15 * difficulty); };
  std::vector<Rival> chosen;
  for (int difficulty = 0; difficulty < 3 && !rivals.empty(); ++difficulty) {
    auto nearest = std::ranges::min_element(
        rivals, {}, [&](const Rival& rival) { return std::abs(rival.power - wanted(difficulty)); });
    // Copied before the erase, which would invalidate the iterator. The erase keeps one player
    // from being chosen twice.
    chosen.push_back(*nearest);
    rivals.erase(nearest);
  }
  // The nearest matches needn't come in order of strength, so they are sorted before difficulties
  // are numbered.
  std::ranges::stable_sort(chosen, {}, &Rival::power);
  for (int difficulty = 0; auto& rival : chosen) {
    TrialEnemy& enemy = *event.add_enemies();
    *enemy.mutable_team() = fightTeam(server_, *rival.player, defence(*rival.player));
    // The measure is the strongest of all candidates, not this one. If he has 5000 and 5775 is
    // wanted, a rival of 5000 is raised by 1.155.
    if (double power = wanted(difficulty); power > strongest) raise(*enemy.mutable_team(), power / rival.power);
    enemy.set_difficulty(difficulty++);
  }
}

void AngelTrial::findOffers(TrialShop& shop) {
  constexpr int kOffers = 3;
  std::vector<int> all;
  for (auto& buff : server_.table("angeltrials_buff_info")) all.push_back(int(buff.integer("id")));
  std::shuffle(all.begin(), all.end(), server_.random());
  for (int i = 0; i < kOffers; ++i) {
    // Shuffling the whole list first means that no id is offered twice. A table with fewer than
    // three rows leaves zeros, and both lists keep equal length because a purchase uses one index
    // for both.
    shop.add_angeltrialsbuffs(size_t(i) < all.size() ? all[size_t(i)] : 0);
    shop.add_sold(false);
  }
}

}  // namespace zaro::server
