/*
 * Gathers what the result layer shows from the finished fight, the battle's kind and the
 * experience told for it. The player and each fighter get a change that joins the values they
 * fought with and the new ones. The kind may add its own part through fillResult. goOn keeps the
 * scene and the kind by reference, so both must live until the player leaves.
 */
#include "battle/hud/battle_result.h"

#include "battle/scene/battle_scene.h"
#include "proto/battle.pb.h"
#include "shell/function_type.h"

namespace zaro {
namespace {

// A hired hero learns nothing, and a fighter whom the server doesn't name hasn't changed.
ExpChange changeOf(const BattleUnit& unit, const std::map<int, proto::UnitProgress>& told, int entry, int64_t added) {
  // newLevel and newExp aren't set here and so default to level and exp: without further news
  // nothing has changed.
  ExpChange change{.level = int(unit.getValue(UnitKey::level)),
                   .exp = unit.getIntValue(UnitKey::exp),
                   .added = added,
                   .learns = added > 0};
  if (unit.getValue(UnitKey::hire) > 0) {
    // learns stays as it was, so a hired hero still gets a bar, one that doesn't move.
    change.added = 0;
  } else if (auto found = told.find(entry); found != told.end()) {
    change.newLevel = found->second.level();
    change.newExp = found->second.xp();
  }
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
    change.newLevel = std::max(told.owner->level(), change.level);
    change.newExp = told.owner->xp();
    // Within one level the real difference counts: 950 before and 1000 after shows 50, even if the
    // fight was worth 80. After a new level the two values count from different starts, so the
    // worth stays.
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
  // end.win tells whether the attackers won, so for a player who defended it is turned round.
  BattleResultShow show{
      .win = end.win != kind.isDefended(), .stage = kind.data->levelEntry, .gold = kind.gold, .drops = kind.allDrops};
  if (!FightType::hideFightResultStar(kind.fightType)) show.star = end.star;

  BattleExpInfo told = kind.toExpInfo(end);
  show.player = playerChange(kind, told);
  kind.fillResult(show, end);
  BattleExp worth = kind.experience();
  auto [heroes, angels] =
      BattleTeam::toHeroAndAngelList(kind.isDefended() ? scene.fight().fullDefenders() : scene.fight().fullAttackers());
  auto number = [](const BattleUnit& unit, UnitKey key) { return int(unit.getValue(key)); };
  for (auto* angel : angels) {
    if (angel->isTemp) continue;
    // Angels are looked up by base_entry, heroes below by entry; the two keys mustn't be mixed.
    int kindOf = number(*angel, UnitKey::base_entry);
    show.angels.push_back({{kindOf, number(*angel, UnitKey::star)}, changeOf(*angel, told.angel, kindOf, worth.angel)});
  }
  for (auto* hero : heroes) {
    if (hero->isTemp) continue;
    int entry = number(*hero, UnitKey::entry);
    HeroFace face = hero->isNpc ? HeroFace::npc(number(*hero, UnitKey::base_entry))
                                : HeroFace(entry, number(*hero, UnitKey::quality), number(*hero, UnitKey::star));
    show.heroes.push_back({face, changeOf(*hero, told.heros, entry, worth.hero)});
  }

  show.goOn = [&scene, &kind, end] {
    scene.disposeBattleUI();
    kind.leave(end);
  };
  if (FightType::canReplay(kind.fightType)) {
    show.replay = [&scene, fight = kind.data] {
      scene.disposeBattleUI();
      // A copy is marked for the replay, so the data of the finished fight stays unchanged.
      auto again = std::make_shared<FightData>(*fight);
      again->isReporter = true;
      g_functionType->openFight(again);
    };
  }
  show.goesOnByItself = kind.data->run == FightData::Run::LogLoop;
  return show;
}

}  // namespace zaro
