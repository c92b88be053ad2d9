#include "battle/hud/battle_result.h"

#include "battle/scene/battle_scene.h"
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
  int level = kind.isDefended() ? int(kind.playerLevel) : kind.getTeamLevel();
  ExpChange change{.level = level,
                   .exp = level == kind.playerLevel ? kind.playerExp : 0,  // of others it isn't known
                   .added = kind.experience().player};
  if (!told.owner) {
    change.added = 0;
  } else {
    change.newLevel = std::max(told.owner->level(), change.level), change.newExp = told.owner->xp();
    if (change.newLevel == change.level) change.added = change.newExp - change.exp;  // what there was room for
  }
  return change;
}

}  // namespace

Ref<Node> makeBattleResult(BattleScene& scene, const BattleEndData& end) {
  return make<BattleEndLayer>(battleResultShow(scene, end));
}

BattleResultShow battleResultShow(BattleScene& scene, const BattleEndData& end) {
  BattleFactoryBase& kind = scene.typeFactory();
  BattleResultShow show{.win = end.win != kind.isDefended(), .gold = kind.gold, .drops = kind.allDrops};
  if (!FightType::hideFightResultStar(kind.fightType)) show.star = end.star;

  BattleExpInfo told = kind.toExpInfo(end);
  show.player = playerChange(kind, told);
  kind.fillResult(show, end);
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
  if (FightType::canReplay(kind.fightType))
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
