#include "battle/hud/battle_result.h"

#include "battle/scene/battle_scene.h"
#include "battle/scene/fight_extras.h"
#include "battle/scene/stage_kinds.h"
#include "services/data_manager.h"
#include "shell/function_type.h"

namespace zaro {
namespace {

// A hired hero learns nothing, and nobody has changed whom the server doesn't name.
ExpChange changeOf(const BattleUnit& unit, const std::map<int, proto::UnitProgress>& told, int entry, int64_t added) {
  ExpChange change{.level = int(unit.getValue(UnitKey::level)),
                   .exp = unit.getIntValue(UnitKey::exp),
                   .added = added,
                   .learns = added > 0};
  if (unit.getValue(UnitKey::hire) > 0) change.added = 0;
  else if (auto found = told.find(entry); found != told.end())
    change.newLevel = found->second.level(), change.newExp = found->second.xp();
  return change;
}

ExpChange playerChange(const BattleFactoryBase& kind, const BattleExpInfo& told) {
  int64_t worth = kind.experience().player;
  ExpChange change{.level = kind.getTeamLevel(), .exp = kind.playerExp, .added = worth, .learns = worth > 0};
  if (!told.owner) {
    change.added = 0;
  } else {
    change.newLevel = std::max(told.owner->level(), change.level), change.newExp = told.owner->xp();
    if (change.newLevel == change.level) change.added = change.newExp - change.exp;  // what there was room for
  }
  return change;
}

double angelTryRate(int star) {
  std::string count = star == 3 ? "THREE" : star == 2 ? "TWO" : "ONE";
  return g_dataManager->getVariableNumber("ANGELTRIALS_POINTS_ADDITION_" + count + "_STAR");
}

}  // namespace

Ref<Node> makeBattleResult(BattleScene& scene, const BattleEndData& end) {
  return make<BattleEndLayer>(battleResultShow(scene, end));
}

BattleResultShow battleResultShow(BattleScene& scene, const BattleEndData& end) {
  BattleFactoryBase& kind = scene.typeFactory();
  int fightType = kind.fightType;
  BattleResultShow show{.win = end.win != kind.isDefended(),
                        .title = kind.getFightResultEndWinTitleUrl(),
                        .gold = kind.gold,
                        .drops = kind.allDrops};
  if (!FightType::hideFightResultStar(fightType)) show.star = end.star;

  BattleExpInfo told = kind.toExpInfo(end);
  if (auto* goldTry = dynamic_cast<BattleFactoryCoinTry*>(&kind)) {
    auto [gold, isLimited] = goldTry->getCoinByDamage(end.damage);
    show.goldTry = BattleResultShow::GoldTry{end.damage, gold, end.addition_gold, isLimited};
  }
  if (fightType == FightType::GUILD_BATTLE_BOSS || fightType == FightType::GUILD_SPARDA_BOSS)
    show.bossDamage = end.damage;
  if (auto* angelTry = kind.data->extraAs<AngelTryFight>())
    show.angelTry = BattleResultShow::AngelTry{double(angelTry->angleTryBaseMark * angelTry->angleTryLvRate),
                                               angelTryRate(end.star)};
  show.player = playerChange(kind, told);
  BattleExp worth = kind.experience();
  for (auto& unit : kind.isDefended() ? scene.fight().fullDefenders() : scene.fight().fullAttackers()) {
    if (!unit || unit->isTemp) continue;
    int entry = int(unit->getValue(UnitKey::entry)), baseEntry = int(unit->getValue(UnitKey::base_entry));
    int star = int(unit->getValue(UnitKey::star));
    if (unit->isAngel()) {
      show.angels.push_back({{baseEntry, star}, changeOf(*unit, told.angel, baseEntry, worth.angel)});
    } else {
      HeroFace face =
          unit->isNpc ? HeroFace::npc(baseEntry) : HeroFace(entry, int(unit->getValue(UnitKey::quality)), star);
      show.heroes.push_back({face, changeOf(*unit, told.heros, entry, worth.hero)});
    }
  }

  show.goOn = [&scene, &kind, end] {
    scene.disposeBattleUI();
    kind.leave(end);
  };
  if (FightType::canReplay(fightType))
    show.replay = [&scene, fight = kind.data] {
      scene.disposeBattleUI();
      auto again = std::make_shared<FightData>(*fight);
      again->isReporter = true;
      g_functionType->openFight(again);
    };
  show.goesOnByItself = kind.data->run == FightData::Run::LogLoop;
  return show;
}

}  // namespace zaro
