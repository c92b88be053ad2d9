/*
 * Sets up fights against a stage of the tables and settles them: which waves the enemies come in,
 * what they leave when they die, and what the server is told at the end. createFight plans the
 * drops from the finished waves, and getDropAwards hands that plan out death by death. The trials
 * and the tower keep this frame and replace the wave list, the options or the messages. Each
 * result request carries a callback that writes the reply into the BattleEndData it is given, so
 * the server's word can replace what the fight showed here.
 */
#include "battle/scene/stage_kinds.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "base/text.h"
#include "battle/hud/battle_end_layer.h"
#include "battle/scene/battle_scene.h"
#include "battle/scene/fight_extras.h"
#include "battle/view/effect_nodes.h"
#include "fights/strength.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "proto/campaign.pb.h"
#include "services/data_manager.h"
#include "services/lists.h"
#include "widgets/guide_points.h"

namespace zaro {

BattleFactoryLevel::BattleFactoryLevel(const FightInput& fight) : BattleFactoryBase(fight) {
  gold = stageInfo.integer("gold");
}

WaveFight BattleFactoryLevel::createFight() {
  WaveFight fight = BattleFactoryBase::createFight();
  // The plan counts the enemies in fight.waves, so it can be made only after the base class has
  // returned the fight.
  initDropInfo(fight.waves);
  return fight;
}

std::vector<FightWave> BattleFactoryLevel::initDefenderList() {
  auto waves = stageWaves(*g_SqlManager, stageInfo);
  return {waves.begin(), waves.end()};
}

// --- what enemies drop. Only decoration: it must not touch the battle's own chance.

void BattleFactoryLevel::initDropInfo(const std::vector<FightWave>& waves) {
  auto chance = [] { return std::uniform_real_distribution<double>()(decorativeRandom()); };
  dropPlan_.clear();
  lastDrops_.clear();
  for (auto& wave : waves) {
    for (auto& fighter : wave.fighters)
      if (fighter.position) dropPlan_.emplace_back();
  }
  // The division by count and the calls of back() below need at least one entry.
  if (dropPlan_.empty()) return;

  // Four fifths of the gold lie spread over all of them, the rest comes with the last.
  size_t count = dropPlan_.size();
  // With 1000 gold and four enemies rest is 800 and share 200. What the division cuts off isn't
  // lost, since the last entry takes whatever is left of rest.
  int64_t rest = gold * 4 / 5, share = rest / int64_t(count);
  // Has to come before the loop, which uses rest up: here 1000 - 800 still gives the 200 for the
  // last enemy.
  lastDrops_.push_back({COST_COIN_TYPE, 0, gold - rest});
  for (auto& list : dropPlan_) {
    // The factor runs from 0.85 to just under 1.15, so a share of 200 becomes 170 to 229. The last
    // entry isn't drawn but takes the remainder.
    int64_t part = &list == &dropPlan_.back() ? rest : int64_t(((chance() - 0.5) * 0.3 + 1) * double(share));
    rest -= part;
    if (part > 0) list.push_back({COST_COIN_TYPE, 0, part});
  }

  // So do the items; fine ones come with the last.
  DropList common;
  for (auto& drop : data->drops) {
    if (drop.category() != ITEM_TYPE) continue;
    bool fine = g_dataManager->getItemData(drop.refer()).integer("quality") >= 4;
    for (int i = 0; i < drop.amount(); ++i) (fine ? lastDrops_ : common).push_back({ITEM_TYPE, drop.refer(), 1});
  }
  // Three items over six enemies give 0.5, an even chance for an entry before the last. With more
  // items than enemies it is above 1, so each of those entries takes one. The last takes all that
  // remain.
  double often = double(common.size()) / double(count);
  for (auto& list : dropPlan_) {
    if (&list == &dropPlan_.back()) {
      list.insert(list.end(), common.begin(), common.end());
    } else if (!common.empty() && chance() < often) {
      auto taken = common.begin() + int64_t(chance() * double(common.size()));
      // Copied before the erase, which invalidates taken. Erasing it keeps a piece from being
      // handed out twice.
      list.push_back(*taken);
      common.erase(taken);
    }
  }
}

// Entries go by the order of death, not by who dies: the third call gets the third entry. Calls
// beyond the plan start from an empty list.
std::vector<DropRecord> BattleFactoryLevel::getDropAwards(bool cleared, int roleType) {
  DropList drops = dead_ < dropPlan_.size() ? dropPlan_[dead_] : DropList();
  ++dead_;
  if ((cleared || roleType == ROLE_TYPE_BOSS) && scene->fight().isLastWave()) {
    // The exchange leaves lastDrops_ empty, so a boss's death and the clearing of the same wave
    // don't pay it twice.
    for (auto& drop : std::exchange(lastDrops_, {})) {
      // initDropInfo puts gold in front of the items, so a look at the first record is enough. An
      // entry of 170 and the closing 200 become one record of 370.
      bool isGold = drop.drop_type == COST_COIN_TYPE && !drops.empty() && drops[0].drop_type == COST_COIN_TYPE;
      if (isGold) drops[0].amount += drop.amount;
      else if (drop.amount > 0) drops.push_back(drop);
    }
  }
  return drops;
}

// The stage, who fought at which place, the numbers of chance, and what the player did in each wave.
std::string BattleFactoryLevel::getBattleDescText() const {
  std::vector<std::string> fighters, waves;
  // A place where both lookups add up to 0 is left out. The finished text looks like
  // 12|1,20;3,45|7,9|a;b.
  for (int place = 0; place <= 6; ++place)
    if (int entry = ownFighter(place) + ownFighter(place, true)) fighters.push_back(format("%d,%d", place, entry));
  for (auto& commands : manualOps) waves.push_back(BattleLog::joined(commands, ","));
  return join({toText(data->levelEntry), join(fighters, ";"),
               BattleLog::joined(scene->fight().engine.result().urandom, ","), join(waves, ";")},
              "|");
}

// --- the result

void BattleFactoryLevel::requestResultHandle(const BattleEndData& end) {
  if (data->run == FightData::Run::Unheard) return showResult(end);
  // Before the server answers: that may happen only at the next login, which can't tell a first victory.
  if (end.win && !data->played) g_newGuideManager->onStageWon(data->levelEntry);
  proto::LevelOutReq request;
  request.set_level(data->levelEntry);
  request.set_star(end.win ? end.star : 0);
  fillTeam(request);
  // A star count in the reply decides, even against the fight seen here: 0 turns a victory into a
  // loss. Without one the local outcome stays.
  requestServerInfo<proto::LevelOutRes>(request, end, [](BattleEndData& end, const proto::LevelOutRes& reply) {
    if (reply.has_star()) {
      end.star = reply.star();
      end.win = reply.star() > 0;
    }
    end.told = expInfoOf(reply);
    return !reply.warn();
  });
}

// --- the gold trial

BattleFactoryCoinTry::BattleFactoryCoinTry(const FightInput& fight)
    : BattleFactoryLevel(fight), rates_(*g_SqlManager, playerLevel) {}

std::vector<FightWave> BattleFactoryCoinTry::initDefenderList() {
  auto waves = BattleFactoryLevel::initDefenderList();
  // Only cuts: resizing an empty list would add a wave that the stage doesn't have.
  if (waves.size() > 1) waves.resize(1);
  return waves;
}

void BattleFactoryCoinTry::onBeforeFight(BattleTeam& defenders) { growForGoldTrial(defenders, getTeamLevel()); }

// Coins burst from whoever is hurt.
void BattleFactoryCoinTry::onOutDamChange(const BattleUnit& source, const BattleUnit& target, double damage) {
  BattleRole* role = scene ? scene->getRoleByRid(int(target.getValue(UnitKey::rid))) : nullptr;
  if (source.side() != SideAttacker || !role) return;
  damage_ += int64_t(damage);
  // Gold is worked out from the total damage, less what was already given. If the total is now
  // worth 150 and coins_ is 120, this hit brings 30, and rounding doesn't pile up from hit to hit.
  int64_t gained = rates_.of(damage_).gold - coins_;
  coins_ += gained;
  double each = std::max<double>(1, double(rates_.damageForCoin()));
  // Damage of 450 at 100 a coin shows five coins; 20 is the most. No damage gives 0, so the
  // division by count in the loop isn't reached.
  int count = int(std::min(20.0, std::ceil(damage / each)));
  Vec2 from = role->position() + role->getHeadPos() + scene->camera() + Vec2{0, 60};
  for (int i = 0; i < count; ++i) {
    // Splits gained without losing anything to rounding: 10 over three coins gives 3, 3 and 4.
    DropRecord coin{COST_COIN_TYPE, 0, gained * (i + 1) / count - gained * i / count};
    make<BattleDropCoinEffect>()->show(*scene, coin, from, float(i) * 0.02f);
  }
  if (scene->battleUI()) scene->battleUI()->showDamage(damage_);
}

void BattleFactoryCoinTry::requestResultHandle(const BattleEndData& end) {
  proto::GoldTrailsOutReq request;
  request.set_level(data->levelEntry);
  request.set_star(end.win ? end.star : 0);
  fillTeam(request);
  fillHired(request);
  request.set_damage(damage_);
  request.mutable_urandom()->Add(data->randoms.begin(), data->randoms.end());
  requestServerInfo<proto::GoldTrailsOutRes>(request, end,
                                             [](BattleEndData& end, const proto::GoldTrailsOutRes& reply) {
                                               // Counts as won whatever star was sent. fillResult
                                               // then works out the gold from the damage in the
                                               // reply, not from damage_.
                                               end.win = true;
                                               end.damage = reply.damage();
                                               end.addition_gold = reply.addition_gold();
                                               return true;
                                             });
}

void BattleFactoryCoinTry::fillResult(BattleResultShow& show, const BattleEndData& end) const {
  auto [gold, isLimited] = rates_.of(end.damage);
  show.title = kDamageTitle;
  show.goldTry = BattleResultShow::GoldTry{end.damage, gold, end.addition_gold, isLimited};
}

// --- the tower

std::vector<FightWave> BattleFactoryGodPve::initDefenderList() {
  auto waves = BattleFactoryLevel::initDefenderList();
  auto* floor = data->extraAs<TowerFight>();
  // teamIndex counts from 1, so 2 picks waves[1]. A 0 would wrap to a huge size_t, which the check
  // below turns into an empty list.
  size_t group = floor ? size_t(floor->teamIndex - 1) : 0;
  if (group >= waves.size()) return {};
  return {waves[group]};
}

void BattleFactoryGodPve::requestResultHandle(const BattleEndData& end) {
  auto* floor = data->extraAs<TowerFight>();
  proto::GodPveOutReq request;
  request.set_chapter(data->levelEntry);
  request.set_group(floor ? floor->teamIndex - 1 : 0);
  request.set_result(end.win);
  fillTeam(request);
  requestServerInfo<proto::GodPveOutRes>(request, end, [this](BattleEndData& end, const proto::GodPveOutRes& reply) {
    end.win = reply.result() == proto::FIGHT_WON;
    end.told = expInfoOf(reply);
    allDrops.assign(reply.drop().begin(), reply.drop().end());
    return true;
  });
}

// --- the hero trial

BattleFactoryHeroTry::BattleFactoryHeroTry(const FightInput& fight) : BattleFactoryLevel(fight) {
  if (auto* trial = data->extraAs<HeroTryFight>()) trial_ = trial->heroTryInfo;
}

BattleOptions BattleFactoryHeroTry::createOptions() {
  BattleOptions options = BattleFactoryLevel::createOptions();
  options.vocationFilter = int(trial_.integer("vocation"));
  options.heroTryInfo = {trial_.number("hp_rate"), trial_.number("atk_rate"), trial_.number("def_rate")};
  options.max_tick = int(g_dataManager->getVariableInt("HERO_TRAILS_FIGHT_TICK"));
  return options;
}

void BattleFactoryHeroTry::onBeforeFight(BattleTeam& defenders) {
  growForHeroTrial(defenders, getTeamLevel(), int(trial_.integer("level")),
                   g_dataManager->getVariableNumber("HERO_TRIALS_NPC_LEVELBUFFRATE"));
}

void BattleFactoryHeroTry::requestResultHandle(const BattleEndData& end) {
  proto::HeroTrialsOutReq request;
  request.set_trialentry(int(trial_.integer("entry")));
  request.set_star(end.win ? end.star : 0);
  fillTeam(request);
  fillHired(request);
  requestServerInfo<proto::HeroTrialsOutRes>(request, end, [this](auto& end, const proto::HeroTrialsOutRes& reply) {
    // end.win isn't touched: unlike in the campaign and the tower, this reply leaves the outcome
    // of the fight as it was.
    end.told = expInfoOf(reply);
    allDrops.assign(reply.prizes().begin(), reply.prizes().end());
    return true;
  });
}

}  // namespace zaro
