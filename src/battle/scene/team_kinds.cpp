/*
 * Shapes five kinds of fight against given teams and settles how each ends. The classes alter the
 * options, waves or unit strength that the shared base prepares, and then the fight runs in scene.
 * At the end requestResultHandle turns the engine's final units, the player's commands or the
 * damage into a request, and the reply fills allDrops and, for the guild wars and their bosses,
 * overwrites the result itself. The arenas work the other way round: data already holds the
 * decided outcome, and fixResult puts it in place of the computed one. Cross-server and guild
 * replays, marked by data->isReporter, show their result without sending anything.
 */
#include "battle/scene/team_kinds.h"

#include <algorithm>

#include "battle/hud/battle_end_layer.h"
#include "battle/scene/battle_scene.h"
#include "battle/scene/fight_extras.h"
#include "battle/view/effect_nodes.h"
#include "fights/strength.h"
#include "proto/battle.pb.h"
#include "proto/unit_kind.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

using K = UnitKey;

// --- the angel trial

BattleOptions BattleFactoryAngelTry::createOptions() {
  BattleOptions options = BattleFactoryBase::createOptions();
  // A fight without trial data keeps the buffs that the base options hold.
  if (auto* trial = data->extraAs<AngelTryFight>()) {
    options.angelTrayBuffs = trial->angelTrainBuffs;
    options.angelTrayBuffEnemyRate = trial->enemyRate;
  }
  // Set for both sides without a condition, whereas the guild wars set the attacker's flag only
  // when there are deltas to carry on from.
  options.attacker_save_hp = options.defender_save_hp = true;
  return options;
}

// An angel is identified by base_entry and a hero by refer, so the id means something only
// together with the type. The int casts drop fractions: 812.7 would go out as 812.
static proto::TrialUnit trialRecord(const BattleUnit& unit) {
  proto::TrialUnit record;
  record.set_type(int(unit.isAngel() ? UnitKind::Angel : UnitKind::Hero));
  record.set_refer(int(unit.getValue(unit.isAngel() ? K::base_entry : K::refer)));
  record.set_hp(int(unit.getValue(K::hp)));
  record.set_max_hp(int(unit.getValue(K::max_hp)));
  record.set_energy(int(unit.getValue(K::energy)));
  record.set_max_energy(int(unit.getValue(K::max_energy)));
  return record;
}

void BattleFactoryAngelTry::requestResultHandle(const BattleEndData& end) {
  proto::AngelTrialsOutReq request;
  request.set_success(end.win);
  request.set_stars(end.win ? end.star : 0);
  // One entry is added for each place from 1 to 6, in order, so the index in the list tells the
  // place. The angel travels in a field of its own.
  for (int place = 1; place <= 6; ++place) request.add_heros(ownFighter(place));
  request.set_angel(ownFighter(ANGEL_PLACE));
  // Slots may be empty, hence the null test. Attackers marked isTemp are not reported.
  for (auto& unit : scene->fight().fullAttackers())
    if (unit && !unit->isTemp) *request.add_units() = trialRecord(*unit);
  for (auto& unit : scene->fight().fullDefenders())
    if (unit) *request.add_enemyunits() = trialRecord(*unit);
  // The request has room for one list of commands, so the first wave's are sent. Without any
  // manual wave, manualOps[0] must not be touched.
  if (!manualOps.empty()) request.mutable_op()->Add(manualOps[0].begin(), manualOps[0].end());
  requestServerInfo<proto::AngelTrialsOutRes>(request, end, [this](auto&, const proto::AngelTrialsOutRes& reply) {
    // The reply's prizes replace whatever was in allDrops. A reply with a warning makes this
    // handler return false, while the handlers of the other kinds here return true.
    allDrops.assign(reply.prizeentries().begin(), reply.prizeentries().end());
    return !reply.warning();
  });
}

void BattleFactoryAngelTry::fillResult(BattleResultShow& show, const BattleEndData& end) const {
  // Without trial data the result screen keeps its angelTry part unset.
  auto* trial = data->extraAs<AngelTryFight>();
  if (!trial) return;
  // The word completes the variable's name: 3 stars read ANGELTRIALS_POINTS_ADDITION_THREE_STAR,
  // and any count other than 3 or 2 reads the ONE variable. The mark beside it is a product, so a
  // base of 100 at a rate of 3 gives 300.
  std::string stars = end.star == 3 ? "THREE" : end.star == 2 ? "TWO" : "ONE";
  show.angelTry =
      BattleResultShow::AngelTry{trial->angleTryBaseMark * trial->angleTryLvRate,
                                 g_dataManager->getVariableNumber("ANGELTRIALS_POINTS_ADDITION_" + stars + "_STAR")};
}

// --- the cross-server arena

BattleOptions BattleFactoryKFArena::createOptions() {
  BattleOptions options = BattleFactoryBase::createOptions();
  options.lastRecover = true;
  options.with_reporter = data->isReporter;
  options.commands = data->ops;
  return options;
}

void BattleFactoryKFArena::requestResultHandle(const BattleEndData& end) {
  // A replay was settled when it was first fought, so it goes straight to the result.
  if (data->isReporter) return showResult(end);
  proto::BattlefieldFightEndReq request;
  request.set_fight_result(end.win);
  request.set_fight_score(end.win ? end.star : 0);
  if (!manualOps.empty()) request.mutable_op()->Add(manualOps[0].begin(), manualOps[0].end());
  requestServerInfo<proto::BattlefieldFightEndRes>(request, end,
                                                   [](auto&, const proto::BattlefieldFightEndRes&) { return true; });
}

std::unique_ptr<Message> BattleFactoryKFArena::reportIfLeft() const {
  // Neither result nor score is set, so the fields keep their defaults, and that is how a fight
  // that was left counts as lost.
  return std::make_unique<proto::BattlefieldFightEndReq>(named(proto::BattlefieldFightEndReq()));
}

// --- the arenas

BattleOptions BattleFactoryArena::createOptions() {
  BattleOptions options = BattleFactoryBase::createOptions();
  // Mode and commands come from the fight data because the client repeats a fight that is already
  // decided; other input would lead it to another end.
  options.mode = data->fightMode;
  options.with_reporter = data->isReporter;
  options.commands = data->ops;
  options.hideRecover = true;
  return options;
}

// Without a record id there is nothing to compare with, and the computed pair passes through.
// Otherwise the record wins: computed {true, 2} against a record won with 3 stars sends a DIFFERS
// report and returns {true, 3}.
std::pair<bool, int> BattleFactoryArena::fixResult(bool win, int score) {
  if (!data->recordId) return {win, score};
  bool won = data->fight_result == proto::FIGHT_WON;
  int stars = won ? data->fight_score : 0;
  // Stars are compared only when the record was won, since a lost record has its stars forced to 0
  // and the computed score need not be 0. A replay doesn't report the difference again.
  if (!data->isReporter && (won != win || (won && stars != score))) {
    proto::FightRecordCheckReq report;
    report.set_check_status(proto::FightRecordCheckReq::DIFFERS);
    report.set_reporter_id(data->recordId);
    g_socketManager->sendMsg(report, {.noWait = true});
  }
  return {won, stars};
}

BattleExpInfo BattleFactoryArena::toExpInfo(const BattleEndData&) const {
  // Only the first showing of an arena fight has an answer to take experience from; replays and
  // the other kinds that use this class get an empty one.
  auto* attack = data->extraAs<ArenaFight>();
  return attack && !data->isReporter ? expInfoOf(attack->answer) : BattleExpInfo();
}

BattleExp BattleFactoryArena::experience() const {
  if (!data->extraAs<ArenaFight>() || data->isReporter) return {};
  // The reward grows with the player's level: a variable of 5 at level 30 gives 150.
  auto worth = [this](const char* each) { return g_dataManager->getVariableInt(each) * playerLevel; };
  return {.hero = worth("ARENA_UINT_XP"), .angel = worth("ARENA_ANGEL_XP")};
}

// Holds everything while the question is open. Cancel resumes the fight, and OK jumps to the
// recorded end without computing the rest.
void BattleFactoryArena::pauseShow() {
  scene->pauseFighting(true);
  auto skip = [this] {
    // A battle that is already done only has to be resumed; going on would show a second result
    // from here.
    if (scene->battle()->done) return scene->resumeFighting();
    if (scene->battleUI()) scene->battleUI()->showInScene(false, BattleHud::kSlideTime);
    scene->onCastPriChange({});
    clearBattleEffects(*scene);
    scene->pauseFighting();  // only the fight: sparks that still fly go out
    // The fight was cut short, so its outcome is read from the record, again with no stars for a
    // lost one.
    bool won = data->fight_result == proto::FIGHT_WON;
    showResult({.win = won, .star = won ? data->fight_score : 0});
  };
  MMAlert::show(getTxt(leaveQuestion()),
                {.ok = skip, .isCancel = true, .cancel = [this] { scene->resumeFighting(); }, .target = scene});
}

// --- the guild wars

BattleFactoryGuild::BattleFactoryGuild(const FightInput& fight)
    : BattleFactoryBase(fight,
                        fight->defenders.empty() && fight->defenderLineTeams.empty() ? 0 : BorrowedStage::WarSea) {
  // Prizes arrive with the server's reply in report, so anything the base constructor put here is
  // dropped. The base initialiser above repeats the test of againstMonsters on the fight argument
  // because data belongs to the base and isn't set until that constructor has run.
  allDrops.clear();
  if (againstMonsters()) gold = stageInfo.integer("gold");
}

std::vector<FightWave> BattleFactoryGuild::initDefenderList() {
  auto* war = data->extraAs<GuildFight>();
  std::vector<FightWave> waves = BattleFactoryBase::initDefenderList();
  if (againstMonsters()) {
    for (auto& fighters : stageWaves(*g_SqlManager, stageInfo)) {
      // Monsters that fell in earlier attacks are taken out by position, so defenderDies must
      // cover each position that the stage uses. A wave left with nobody isn't added, and the next
      // one moves up: if both fighters of the first of three waves are dead, two waves remain.
      if (war) std::erase_if(fighters, [&](auto& fighter) { return war->defenderDies[size_t(fighter.position)]; });
      if (!fighters.empty()) waves.emplace_back(fighters);
    }
  }
  return waves;
}

// What earlier attacks have left of both sides, and what strengthens them.
WaveFight BattleFactoryGuild::createFight() {
  WaveFight fight = BattleFactoryBase::createFight();
  auto* war = data->extraAs<GuildFight>();
  if (!war) return fight;
  // Deltas and buffs that the base has already set take precedence; the war's own only fill a gap.
  if (fight.attackerDeltas.empty()) fight.attackerDeltas = toDeltas(war->attacker_delta);
  // This must follow the line above, as it looks at the deltas finally chosen, wherever they came
  // from.
  fight.options.attacker_save_hp = !fight.attackerDeltas.empty();  // an attack that goes on
  if (fight.options.attackerBuffs.empty()) fight.options.attackerBuffs = toBuffs(war->attacker_buffs);
  // The war data holds one set for the defenders, which goes to each wave. An empty set leaves the
  // wave as it was.
  for (auto& wave : fight.waves) {
    if (!war->defender_buffs.empty()) wave.buffs = toBuffs(war->defender_buffs);
    if (!war->defender_delta.empty()) wave.deltas = toDeltas(war->defender_delta);
  }
  return fight;
}

BattleOptions BattleFactoryGuild::createOptions() {
  BattleOptions options = BattleFactoryBase::createOptions();
  options.lastRecover = true;  // it counts for the next attack
  if (auto* war = data->extraAs<GuildFight>(); war && war->isFightAuto) options.mode = MODE_GLOBAL_AUTO;
  if (!data->isReporter) return options;
  // A replay overrides the automatic mode chosen above, so these lines have to come after it.
  options.mode = data->fightMode;
  options.with_reporter = true;
  options.commands = data->ops;
  return options;
}

void BattleFactoryGuild::onBeforeFight(BattleTeam& defenders) {
  auto* war = data->extraAs<GuildFight>();
  // Only monsters from stage rows are raised to the war's level and factor; a player's team keeps
  // the strength it was given.
  if (war && againstMonsters()) growForGuildWar(defenders, war->defender_npc_level, war->defender_npc_factor);
}

static void addStats(proto::TeamStats& team, const BattleTeam::Units& units) {
  for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
    BattleUnit* unit = units[size_t(place)].get();
    // Empty slots and temporary units are skipped, so the index in stats is not the place. With
    // slots 0 and 3 filled, the second entry carries position 3.
    if (!unit || unit->isTemp) continue;
    proto::UnitStats& stats = *team.add_stats();
    stats.set_position(place);
    stats.set_hp(unit->getIntValue(K::hp));
    stats.set_energy(unit->getIntValue(K::energy));
    stats.set_out_damage(unit->getIntValue(K::out_damage));
    stats.set_out_heal(unit->getIntValue(K::out_heal));
    stats.set_died(unit->died(true));
    stats.set_max_hp(unit->getIntValue(K::max_hp));
    stats.set_max_energy(unit->getIntValue(K::max_energy));
  }
}

// Serves three kinds of guild fight whose messages share the same field names; a new pair of types
// must offer them too.
template <class Request, class Reply>
void BattleFactoryGuild::report(const BattleEndData& end) {
  Request request;
  proto::FightResult& result = *request.mutable_fight();
  result.set_score(scene->fight().engine.result().score);  // of a lost fight too
  result.set_fight_result(end.win);
  // Attackers go first and defenders second. The two entries carry no side of their own, so the
  // order tells them apart.
  addStats(*result.add_stats(), scene->fight().fullAttackers());
  addStats(*result.add_stats(), scene->fight().fullDefenders());
  // Each wave gets its own entry, even one without commands, so that the index stays the wave's
  // number.
  for (auto& wave : manualOps) result.add_ops()->mutable_op()->Add(wave.begin(), wave.end());
  requestServerInfo<Reply>(request, end, [this](BattleEndData& end, const Reply& reply) {
    // The server's verdict replaces the local one: a fight won here with 3 stars becomes a loss
    // with 0 if the reply says so.
    end.win = reply.fight_result() == proto::FIGHT_WON;
    end.star = end.win ? reply.score() : 0;
    // For this type allDrops keeps what it held, as the reply's prizes are not taken over.
    if (fightType != FightType::GUILD_SPARDA_MINE) allDrops.assign(reply.prizes().begin(), reply.prizes().end());
    return true;
  });
}

void BattleFactoryGuild::requestResultHandle(const BattleEndData& end) {
  if (data->isReporter) return showResult(end);
  // Any type other than the two named ends in the last branch, so a new guild kind needs a branch
  // of its own.
  if (fightType == FightType::GUILD_BATTLE_RES) report<proto::GuildMineOutReq, proto::GuildMineOutRes>(end);
  else if (fightType == FightType::GUILD_BATTLE_EVENT) report<proto::GuildEventOutReq, proto::GuildEventOutRes>(end);
  else report<proto::SpardaMineOutReq, proto::SpardaMineOutRes>(end);
}

// --- their bosses

std::vector<FightWave> BattleFactoryGuildBoss::initDefenderList() {
  // The waves come from the stage rows alone; the base list is not asked.
  auto waves = stageWaves(*g_SqlManager, stageInfo);
  return {waves.begin(), waves.end()};
}

void BattleFactoryGuildBoss::onBeforeFight(BattleTeam& defenders) {
  auto* boss = data->extraAs<GuildBossFight>();
  // Without boss data the level falls back on getTeamLevel().
  growBoss(defenders, boss ? boss->player_level : getTeamLevel());
}

// Adds up what the attackers deal. Each hit is cut to a whole number before it is added, so hits
// of 10.7 and 5.6 make 15. The total grows even without a scene or hud; only the display is
// skipped.
void BattleFactoryGuildBoss::onOutDamChange(const BattleUnit& source, const BattleUnit&, double damage) {
  if (source.side() != SideAttacker) return;
  damage_ += int64_t(damage);
  if (scene && scene->battleUI()) scene->battleUI()->showDamage(damage_);
}

template <class Request>
Request BattleFactoryGuildBoss::resultOf(bool left) const {
  Request request;
  fillTeam(request);
  request.set_damage(damage_);
  // A fight that ran to its end needs just the team and the damage. One that was left also sends
  // its commands and the tick it reached, which requires that scene->battle() exists.
  if (!left) return request;
  std::vector<uint32_t> commands = scene->fight().engine.result().commands;
  request.add_ops()->mutable_op()->Add(commands.begin(), commands.end());
  // At least 1, so that a fight left before its first tick still differs from an unset field,
  // which reads 0.
  request.set_left_at(std::max(1, scene->battle()->ticks));
  return request;
}

std::unique_ptr<Message> BattleFactoryGuildBoss::reportIfLeft() const {
  // Before a battle exists there is no damage or tick to report.
  if (!scene->battle()) return nullptr;
  if (fightType == FightType::GUILD_BATTLE_BOSS)
    return std::make_unique<proto::GuildBossOutReq>(named(resultOf<proto::GuildBossOutReq>(true)));
  return std::make_unique<proto::SpardaBossOutReq>(named(resultOf<proto::SpardaBossOutReq>(true)));
}

template <class Request, class Reply>
void BattleFactoryGuildBoss::report(const BattleEndData& end) {
  requestServerInfo<Reply>(resultOf<Request>(end.left), end, [this](BattleEndData& end, const Reply& reply) {
    // A boss fight counts as won however it ended. The damage shown is the server's figure, not
    // damage_.
    end.win = true;
    end.damage = reply.damage();
    // One kind of prize may be spread over several entries: coins of 100 and 50 add up to 150.
    auto won = [&](int kind) {
      int64_t amount = 0;
      for (auto& drop : reply.prizeentries()) amount += drop.category() == kind ? drop.amount() : 0;
      return amount;
    };
    if (end.left) g_alertManager->floatMsg(getTxt("boss_left", end.damage, won(COST_COIN_TYPE), won(GUILD_XZ_TYPE)));
    allDrops.assign(reply.prizeentries().begin(), reply.prizeentries().end());
    return true;
  });
}

void BattleFactoryGuildBoss::fillResult(BattleResultShow& show, const BattleEndData& end) const {
  // end.damage is the field that report fills from the reply; damage_ is only the running total
  // during the fight.
  show.title = kDamageTitle;
  show.bossDamage = end.damage;
}

void BattleFactoryGuildBoss::requestResultHandle(const BattleEndData& end) {
  if (fightType == FightType::GUILD_BATTLE_BOSS) report<proto::GuildBossOutReq, proto::GuildBossOutRes>(end);
  else report<proto::SpardaBossOutReq, proto::SpardaBossOutRes>(end);
}

}  // namespace zaro
