// What players did in a fight is all that the server hears of it. Honest records are accepted in every kind of fight,
// made-up ones earn nothing. ZARO_RECORDS=1000 tries so many of each kind.
#include <numeric>
#include <random>

#include "battle/scene/battle_factory_base.h"
#include "battle/scene/battle_type_factory.h"
#include "battle/scene/fight_extras.h"
#include "model/role_data.h"
#include "proto/war_state.pb.h"
#include "server/fights.h"
#include "server/teams.h"
#include "server/trial_fights.h"
#include "services/data_manager.h"
#include "support/game_test.h"
#include "tables/row_kinds.h"
#include "tables/sql_manager.h"

namespace zaro {
namespace {

using Ops = server::WaveCommands;

// Plays random fights on the client's side of the game and hands the commands to the server's own
// judges, which must come to the same worth. check drives each Kind: the server issues a ticket,
// meet picks the opposition, playByHand fights and collects the commands wave by wave, judge gives
// its verdict. stealTurns then rewrites the same record in the player's favour, and that version
// has to bring nothing. What meet chooses stays in stage_, trial_, group_ and enemy_, because
// judge is called later and must speak of the same fight.
class RecordsTest : public GameTest {
 protected:
  // The prototype sits behind a pointer so that it can be built here in the body, after login has
  // run.
  RecordsTest() {
    login("max");
    prototype_ = std::make_unique<BattlePrototype>(*g_SqlManager);
  }

  // A kind of fight: whom the client meets, what a fight is worth there, and what the server says to a record.
  struct Kind {
    const char* name;
    int type;
    // Called after the player's own team has been put into the fight, and before the client's
    // factory is made from it.
    std::function<void(FightData&)> meet;
    std::function<int64_t(const WaveFightResult&)> worth;
    // An empty answer is a refusal. That fails an honest record, since an empty optional never
    // equals a number, but is fine for a forged one.
    std::function<std::optional<int64_t>(const Ops&)> judge;
  };

  // Gives 0 to count - 1 and needs a count above zero, as the remainder by zero is undefined.
  int roll(size_t count) { return int(dice_() / 16 % count); }
  // The list must not be empty. The row still belongs to the list, so one picked from a temporary
  // list has to be used or copied within the same statement.
  const Row& any(const RowList& rows) { return rows[size_t(roll(rows.size()))]; }
  server::Player& player() { return *server_->players().find(g_roleData->player.id); }

  // One to five of the player's heroes, anywhere.
  proto::Team anyTeam() {
    // Starts from a complete team and replaces just the six hero slots, so whatever else bestTeam
    // fills in stays as it is.
    proto::Team team = server::bestTeam(player());
    // Both index lists are shuffled and read from the front, so no hero is picked twice and no
    // place is filled twice.
    std::vector<int> heroes(size_t(player().record().heroes_size())), places(6);
    std::iota(heroes.begin(), heroes.end(), 0);
    std::iota(places.begin(), places.end(), 0);
    std::shuffle(heroes.begin(), heroes.end(), dice_);
    std::shuffle(places.begin(), places.end(), dice_);
    for (int i = 0; i < 6; ++i) team.set_heroes(i, 0);
    // Draws one to five, always fewer than the six places. The second bound is for a player who
    // owns fewer heroes than were drawn.
    for (size_t i = 0, count = size_t(1 + roll(5)); i < count && i < heroes.size(); ++i)
      team.set_heroes(places[i], player().record().heroes(heroes[i]).entry());
    return team;
  }

  // As a player does who taps now and then, and lets them fight by themselves for a while.
  Ops playByHand(FightRun& run, WaveFightResult& result) {
    Ops record;
    // One round per wave, and each adds its own entry to the record, even when no command was
    // given. The record therefore has at least one entry, which stealTurns and the arena's judge
    // rely on.
    do {
      EXPECT_EQ(run.begin(), "");
      while (run.engine.fightProgress()) {
        Battle& battle = *run.engine.battle();
        if (roll(100) == 0) battle.changeAuto(roll(2) == 0);
        // Four ticks in five nobody is tapped. Otherwise one of places 0 to 6 is tried, which may
        // be empty, and no more taps are made once the battle is done.
        BattleUnit* unit = roll(5) || battle.done ? nullptr : battle.team(SideAttacker).at(roll(7));
        auto* spell = unit ? unit->spells[size_t(unit->isAngel() ? 1 + roll(2) : 1)] : nullptr;
        // A spell is asked for just when its caster can pay for it, so the record holds what a
        // player could really have done.
        if (spell && unit->getValue(UnitKey::energy) >= spell->energy) battle.manualSi(*unit, *spell);
      }
      BattleResult end = run.engine.result();
      record.Add()->mutable_op()->Add(end.commands.begin(), end.commands.end());
      // Win and stars are overwritten each wave, so the last wave fought decides. Damage is summed
      // once, after all of them.
      result.win = end.attackerWin;
      result.star = end.attackerWin ? end.score : 0;
    } while (run.next());
    for (auto& unit : run.fullAttackers())
      if (unit) result.damage += unit->getIntValue(UnitKey::out_damage);
    return record;
  }

  // Whenever somebody of the other side would act, the first own hero strikes. False when nobody would.
  static bool stealTurns(Ops& record, const FightRun& run) {
    // Own fighters are taken to have the GUIDs 1 to own, in the order of the list with empty slots
    // skipped. In a list of angel, empty, hero, own ends at 2 and the striker is 2.
    int own = 0, striker = 0;
    for (auto& unit : run.fullAttackers()) {
      own += bool(unit);
      if (unit && !unit->isAngel() && !striker) striker = own;
    }
    bool stolen = false;
    // Changing the first wave is enough, and it is the one wave that is sure to exist.
    for (uint32_t& code : *record.Mutable(0)->mutable_op()) {
      BattleOp op{code};
      // Leaves alone what isn't a spell and what the own side did itself.
      if (op.Flag() != OP_FLAG_SPELL || op.GUID() <= own) continue;
      // Keeps the tick and swaps spell and actor. The spell goes into the top byte, the GUID into
      // the next, the tick below: striker 2 at tick 300 gives 2 * 65536 + 300 = 131372 under the
      // spell's byte.
      code = uint32_t(UNIT_SPELL_STRIKE_ENTRY - 1) << 24 | uint32_t(striker) << 16 | uint32_t(op.Tick());
      stolen = true;
    }
    return stolen;
  }

  void check(const Kind& kind) {
    SCOPED_TRACE(kind.name);
    // Ten fights of each kind unless the variable says otherwise. Text that atoi can't read counts
    // as 0, and then the last expectation fails because nothing was forged.
    const char* wanted = std::getenv("ZARO_RECORDS");
    int forged = 0;
    for (int i = 0, count = wanted ? std::atoi(wanted) : 10; i < count; ++i) {
      auto fight = std::make_shared<FightData>();
      fight->fightType = kind.type;
      proto::FightUnitsRes units;
      // The ticket comes first: the client fights with the units the server has put on it, and
      // judges read that ticket again.
      server_->perform([&] { units = server::openTicket(*server_, player(), kind.type, anyTeam()); });
      fight->initSelfTeam(units);
      kind.meet(*fight);
      auto client = createFactoryByType(fight);
      FightRun run(*prototype_, client->createFight());
      WaveFightResult seen;
      Ops record = playByHand(run, seen);
      std::optional<int64_t> honest, madeUp;
      server_->perform([&] { honest = kind.judge(record); });
      // ASSERT leaves check but not the test, so the other kinds are still tried after a failure.
      ASSERT_EQ(honest, kind.worth(seen)) << "fight " << i;
      // No spell of the other side in the first wave means there is nothing to forge, and the
      // round counts only as an honest one.
      if (!stealTurns(record, run)) continue;
      server_->perform([&] { madeUp = kind.judge(record); });
      ASSERT_EQ(madeUp.value_or(0), 0) << "fight " << i;
      ++forged;
    }
    // Without a single forgery the second half of the check would have passed unseen.
    EXPECT_GT(forged, 0);
  }

  // Seeded by default, so each run draws the same fights and a failure can be repeated by its
  // number.
  std::minstd_rand dice_;
  std::unique_ptr<BattlePrototype> prototype_;
  Row stage_, trial_;
  int group_ = 0;
  proto::ServerTeamBase enemy_;
};

TEST_F(RecordsTest, HonestOnesCountAndMadeUpOnesEarnNothing) {
  RowList campaign, tower;
  for (auto& stage : g_dataManager->getWholeTable("stage_info")) {
    int64_t type = g_dataManager->getRow("chapter_info", stage.integer("chapter"), "entry").integer("type");
    if (type == kCommonChapters || type == kEliteChapters) campaign.push_back(stage);
    if (type == kTowerChapters) tower.push_back(stage);
  }
  // Tells the client and the judge of the same stage in one go.
  auto at = [this](FightData& fight, const Row& stage) {
    stage_ = stage;
    fight.levelEntry = int(stage.integer("entry"));
  };
  auto stageOf = [](const Row& row, const char* column) {
    return g_dataManager->getRow("stage_info", row.integer(column), "entry");
  };
  auto star = [](const WaveFightResult& result) { return int64_t(result.star); };
  // Becomes 0 or 1, to be compared with what the server returns as a number.
  auto win = [](const WaveFightResult& result) { return int64_t(result.win); };
  auto damage = [](const WaveFightResult& result) { return result.damage; };
  auto& tables = *g_dataManager;

  check({"campaign", FightType::MAIN_LINE_COPY, [&](FightData& fight) { at(fight, any(campaign)); }, star,
         [&](const Ops& ops) {
           return server::stageStars(*server_, player().state<proto::FightTicket>().units(), stage_, ops, false);
         }});
  check({"gold trial", FightType::GOLD_TRY,
         [&](FightData& fight) {
           at(fight, stageOf(any(tables.getWholeTable("gold_trails_recommend_info")), "stage"));
           // The client must stop at the tick where the server stops, or the two damages would
           // differ.
           fight.max_tick = server::kGoldTrialTicks;
         },
         damage, [&](const Ops& ops) { return server::goldTrialDamage(*server_, player(), stage_, ops); }});
  check({"hero trial", FightType::HERO_TRY,
         [&](FightData& fight) {
           auto extra = std::make_shared<HeroTryFight>();
           // One row for both: the client fights by it, the judge is handed it.
           trial_ = extra->heroTryInfo = any(tables.getWholeTable("herotrials_stage_info"));
           fight.extra = extra;
           at(fight, stageOf(trial_, "level_stage"));
         },
         star, [&](const Ops& ops) { return server::heroTrialStars(*server_, player(), trial_, ops); }});
  check({"tower", FightType::GOD_PVE,
         [&](FightData& fight) {
           at(fight, any(tower));
           auto floor = std::make_shared<TowerFight>();
           // A second group is drawn only where the stage has one. The server counts groups from 0
           // and the client from 1, so group 1 is teamIndex 2.
           group_ = stage_.integer("group1") ? roll(2) : 0;
           floor->teamIndex = group_ + 1;
           fight.extra = floor;
         },
         win, [&](const Ops& ops) { return server::towerWon(*server_, player(), stage_, group_, ops); }});
  check({"guild boss", FightType::GUILD_BATTLE_BOSS,
         [&](FightData& fight) {
           trial_ = any(tables.getWholeTable("boss_coming_info"));
           at(fight, stageOf(trial_, "level_stage"));
           fight.max_tick = int(tables.getVariableInt("BOSS_COMING_FIGHT_TICK"));
         },
         damage,
         [&](const Ops& ops) {
           return server::bossDamage(*server_, player(), FightType::GUILD_BATTLE_BOSS, trial_, ops);
         }});
  check({"cross-server arena", FightType::KF_ARENA,
         [&](FightData& fight) {
           server_->perform([&] {
             auto all = server_->players().all();
             // Takes one of the last hundred players: a roll of 0 is the last, 99 the hundredth
             // from the end. The list must be at least that long.
             server::Player& enemy = *server_->players().find(all[all.size() - 1 - size_t(roll(100))]);
             // Kept, so that the judge fights the very team the client met.
             enemy_ = server::fightTeam(*server_, enemy, server::defence(enemy));
           });
           fight.defenderLineTeams.emplace_back(enemy_);
         },
         win,
         [&](const Ops& ops) {
           // Builds the whole record anew from the ticket's random numbers, the one wave of
           // commands and both teams. The own team goes in first, as the attacker.
           proto::FightRecordRes record;
           auto& ticket = player().state<proto::FightTicket>().units();
           record.set_fight_mode(MODE_GLOBAL_MANUAL);
           *record.mutable_op() = ops.Get(0).op();
           *record.mutable_urandom() = ticket.urandom();
           *record.add_teams()->mutable_team() = ticket.team_base();
           *record.add_teams()->mutable_team() = enemy_;
           server::refight(*server_, record);
           return int64_t(record.fight_result());
         }});
}

// The same fighters on both sides make a valid fight. Then the last of them gets a refer that is
// expected to be unknown, once on either side, and begin has to answer with an error text instead
// of starting without him.
TEST_F(RecordsTest, WithoutOneOfTheFightersThereIsNoFight) {
  Fighters enemies = stageWaves(*g_SqlManager, g_dataManager->getRow("stage_info", 10010, "entry"))[0];
  FightRun whole(*prototype_, {.attackers = enemies, .waves = {{enemies}}});
  EXPECT_EQ(whole.begin(), "");
  Fighters unknown = enemies;
  unknown.back().refer = 5;
  EXPECT_NE(FightRun(*prototype_, {.attackers = enemies, .waves = {{unknown}}}).begin(), "");
  EXPECT_NE(FightRun(*prototype_, {.attackers = unknown, .waves = {{enemies}}}).begin(), "");
}

}  // namespace
}  // namespace zaro
