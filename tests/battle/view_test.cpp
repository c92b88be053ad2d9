// What a fight shows, told by the nodes on the stage: who holds still, who can't be cut short, what a buff looks like,
// and that nothing stays behind.
#include "battle/view/buff_effects.h"
#include "battle/view/cast_show.h"
#include "battle/view/skill_effect.h"
#include "battle/view_stage.h"
#include "engine/scheduler.h"
#include "sim/rule_names.h"

namespace zaro {

using Do = BattleRoleAction;

// Plays fights on the bare stage and judges the view by its nodes and by what it asks of its host.
// The overrides only write down what they are told, such as flashes, shakes, steps and drops, and
// the tests compare that with what a blow or a death should cause. Some tests let the simulation
// run, others call the bridge or a figure directly and advance frames alone, so that nothing else
// happens on stage meanwhile.
class BattleViewTest : public ViewStage {
 protected:
  // Searches the figures on stage, so it throws once a fallen one has been removed.
  BattleRole& roleAt(int side, int place) {
    for (auto& role : roles_)
      if (role->data()->side() == side && role->data()->place() == place) return *role;
    throw std::runtime_error("nobody there");
  }
  // The place must have been filled, as the unit is dereferenced without a look.
  BattleUnit& unitAt(int side, int place) { return *sim_.battle()->team(side).at(place); }
  template <class T>
  int shown(Node& layer) {
    // Counts direct children only, and derived types too: BattleDataEffect covers every kind of
    // number or text built on it.
    int count = 0;
    for (auto& child : layer.children()) count += dynamic_cast<T*>(child.get()) != nullptr;
    return count;
  }
  void duel() { fight({hero(100000, 1)}, {hero(105000, 1)}); }

  void showRedMask() override { ++flashes_; }
  void shake(const ShakeStyle& style) override { shakes_.push_back(style.seconds); }
  void onRoleMove(float dx) override { walked_ += dx; }
  // The same two drops for every enemy, one that flies to the bag by itself and one that waits to
  // be gathered.
  std::vector<DropRecord> getDropAwards(bool cleared, int) override {
    ++fallen_;
    cleared_ = cleared;
    return {{COST_COIN_TYPE, 0, 50}, {ITEM_TYPE, 1001, 1}};
  }
  void showAddBag(const DropRecord& drop) override { bag_.push_back(drop.drop_type); }

  int flashes_ = 0, fallen_ = 0;  // enemies who left something
  bool cleared_ = false;          // with the last of them
  std::vector<float> shakes_;
  std::vector<int> bag_;
  float walked_ = 0;
};

TEST_F(BattleViewTest, LeavesNothingBehindWhenItIsLeftInTheMiddle) {
  // Each moment also serves as the seed, so five different fights are broken off.
  for (int moment : {5, 40, 90, 170, 260}) {
    // Taken before the fight, as the widgets beneath may have timers and listeners of their own.
    size_t timers = engine_.scheduler().timerCount(), listeners = events_.listenerCount();
    fight({hero(100000, 1), hero(210000, 2), hero(300000, 4), angel(500000)},
          {hero(105000, 1), hero(208000, 3), hero(305000, 5)}, uint32_t(moment));
    for (int tick = 0; tick < moment; ++tick) step();
    endFight();
    // Casts that go on find no figures.
    for (int tick = 0; tick < 60; ++tick) step();
    // Casts that landed after endFight may have made new effects.
    clearBattleEffects(*this);
    // Two seconds without ticks, for whatever ends by itself.
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(elements_->children().size(), 0u) << moment;
    EXPECT_EQ(engine_.scheduler().timerCount(), timers) << moment;
    EXPECT_EQ(events_.listenerCount(), listeners) << moment;
  }
}

// Random fights, by hand and by themselves: who has nothing to do stands at his place, and nobody else stays.
TEST_F(BattleViewTest, HoweverWildTheFightTheStageIsInOrder) {
  RowList heroes, angels, monsters;
  sql_.getTable("hero_info", heroes);
  sql_.getTable("angel_info", angels);
  sql_.getSqlRecords("npc_info", "select entry from npc_info where entry in (2182000, 2194000, 2680000, 2700000)",
                     monsters);
  // Picks teams and taps. Each fight takes its own number as seed for the battle, so a failure
  // names the fight to look at.
  std::minstd_rand random(5);
  auto pick = [&](const RowList& rows, const char* column) {
    return int(rows[random() % rows.size()].integer(column));
  };
  // The angel is always there, so the list is never empty, which fight requires. A place gets a
  // hero three times in four, and of the empty ones only place 2 gets a monster.
  auto team = [&] {
    std::vector<ServerFightUnit> units = {angel(pick(angels, "angel_entry"))};
    for (int place = 1; place <= 6; ++place) {
      if (random() % 4) units.push_back(hero(pick(heroes, "entry"), place));
      else if (place == 2)
        units.push_back({.type = FIGHTER_NPC_HERO, .refer = pick(monsters, "entry"), .position = place});
    }
    return units;
  };
  auto expectAtHome = [&](const BattleRole& role) {
    const BattleUnit& unit = *role.data();
    EXPECT_TRUE(role.isVisible() && role.opacity() == 255) << unit.name;
    // A few pixels off are allowed, since a figure may still be swaying.
    EXPECT_LT((role.position() - getStartPosition(unit.side(), unit.place())).length(), 6) << unit.name;
    EXPECT_EQ(role.faceType(), towardsEnemy(unit.side())) << unit.name;
  };
  for (int number = 0; number < 150; ++number) {
    SCOPED_TRACE(number);
    // Odd fights are played by hand, even ones by themselves.
    mode_ = number % 2 ? MODE_GLOBAL_MANUAL : MODE_GLOBAL_AUTO;
    fight(team(), team(), uint32_t(number));
    Battle& battle = *sim_.battle();
    std::map<int, int> idle;  // ticks, by rid
    while (step()) {
      for (auto* unit : battle.units()) {
        BattleRole* role = getRoleByRid(int(unit->getValue(UnitKey::rid)));
        // While the battle goes on, every unit it lists must have its figure. Once it is done,
        // figures may already be leaving.
        EXPECT_TRUE(role || battle.done) << unit->name;
        // Busy means held by a pause state, or the source of a cast that is still pending.
        bool busy = unit->getValue(UnitKey::pauseState) || std::any_of(battle.pending.begin(), battle.pending.end(),
                                                                       [&](auto& it) { return it->context == unit; });
        int& ticks = idle[int(unit->getValue(UnitKey::rid))];
        ticks = busy ? 0 : ticks + 1;
        // Asks exactly once in each idle stretch, at its 25th tick, which leaves the figure time
        // to walk back and turn round.
        if (role && ticks == 25) expectAtHome(*role);
        // Energy isn't looked at, so the battle is also asked for spells it may have to turn down.
        if (mode_ && unit->side() == SideAttacker && unit->spells[1] && random() % 50 == 0)
          battle.manualSi(*unit, *unit->spells[1]);
      }
    }
    // Five seconds without ticks, so that the fallen fade and the last walkers get home.
    for (int i = 0; i < 150; ++i) frame();
    for (auto& role : roles_) {
      expectAtHome(*role);
      EXPECT_TRUE(role->data()->isAlive()) << role->data()->name;
      EXPECT_EQ(role->action().type(), Do::FIDLE) << role->data()->name;
    }
    // The other direction: above, no figure without a living unit; here, no living unit without a
    // figure.
    for (int side : {SideAttacker, SideDefender}) {
      for (auto& unit : battle.team(side).units)
        if (unit && unit->isAlive()) EXPECT_TRUE(getRoleByRid(int(unit->getValue(UnitKey::rid)))) << unit->name;
    }
    // Any node beyond the figures themselves was left behind by something.
    EXPECT_EQ(elements_->children().size(), roles_.size());
    EXPECT_EQ(effects_->children().size(), 0u);
    endFight();
  }
}

TEST_F(BattleViewTest, WhatIsToBeReadOverAFigureLiesSideBySide) {
  duel();
  BattleRole& role = roleAt(SideAttacker, 1);
  for (int blow : {-1234, -561, -87, -15300}) make<BattleDataDamageEffect>(blow)->show(role);
  make<BattleDataDamageDoubleEffect>(-2048)->show(role);
  make<BattleDataHealEffect>(512)->show(role);
  make<BattleSkillNameEffect>("月影箭")->show(role);
  make<BattleDataTextEffect>("攻击↑")->show(role);
  // Two texts for the same fixed point, which must make room for each other just like those over a
  // figure.
  for (int i = 0; i < 2; ++i) make<BattleDataTextEffect>("怒气+200")->show2(*effects_, {900, 100});
  for (int i = 0; i < 11; ++i) frame();  // all have reached their places
  std::vector<Rect> words;
  // Measures the first child of each effect, where the writing is.
  for (auto& child : effects_->children())
    if (dynamic_cast<BattleDataEffect*>(child.get())) words.push_back(child->children().front()->worldRect());
  // Four blows, a double one, a healing, a skill name and three texts.
  ASSERT_EQ(words.size(), 10u);
  for (size_t i = 0; i < words.size(); ++i) {
    for (size_t k = 0; k < i; ++k) {
      const Rect &a = words[i], &b = words[k];
      // How far two boxes overlap, negative when they lie apart. Both directions must overlap for
      // them to collide, hence the smaller one counts: 100 wide but 5 high still passes.
      float wide = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x);
      float high = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
      EXPECT_LT(std::min(wide, high), 10) << i << " and " << k;  // a shaken number may touch its neighbour
    }
  }
}

TEST_F(BattleViewTest, HoldsStillWhilePausedAndGoesOnAtAnySpeed) {
  fight({hero(100000, 1), hero(210000, 2)}, {hero(105000, 1), hero(208000, 2)});
  auto& walker = roleAt(SideAttacker, 1);
  walker.moveTo(walker.position() + Vec2{500, 0}, {.leadsCamera = true});
  float start = walker.x();
  for (int i = 0; i < 15; ++i) frame();
  // Half a second at 250 a second.
  EXPECT_NEAR(walker.x() - start, 125, 10);
  paused_ = true;
  // One frame for the pause to take hold before the place is noted.
  frame();
  float held = walker.x();
  for (int i = 0; i < 30; ++i) frame();
  EXPECT_EQ(walker.x(), held);
  paused_ = false;
  engine_.scheduler().setTimeScale(2);
  // One second at double speed is worth 500, more than the 375 or so that are left, so the walk
  // ends and must stop exactly at its goal.
  for (int i = 0; i < 30; ++i) frame();
  engine_.scheduler().setTimeScale(1);
  EXPECT_EQ(walker.x(), start + 500);
  // Every step of a walk that leads the camera is passed on, and together they make up the whole
  // way, pause and change of speed included.
  EXPECT_NEAR(walked_, 500, 0.01);
  EXPECT_EQ(walker.action().type(), Do::FIDLE);
}

TEST_F(BattleViewTest, AFallenFigureOnlyRisesOrFades) {
  duel();
  auto& role = roleAt(SideDefender, 1);
  role.setAction(Do::DIE);
  // False means that the action was refused.
  EXPECT_FALSE(role.setAction(Do::HIT));
  EXPECT_FALSE(role.setAction(Do::ATTACK));
  bridge_.onRelive(*role.data());
  EXPECT_EQ(role.action().type(), Do::FIDLE);

  // Waits for its revival: lies there. Dead for good: fades after a while.
  BattleUnit& unit = unitAt(SideDefender, 1);
  // Five seconds on, a zombie must still lie there, since it may come back.
  unit.setValue(UnitKey::state, UnitStateZombie);
  role.setAction(Do::DIE);
  for (int i = 0; i < 150; ++i) frame();
  EXPECT_EQ(role.action().type(), Do::DIE);
  unit.setValue(UnitKey::state, UnitStateDeath);
  role.setAction(Do::DIE, {}, true);
  for (int i = 0; i < 150; ++i) frame();
  // Only the attacker is left.
  EXPECT_EQ(roles_.size(), 1u);
}

TEST_F(BattleViewTest, ASpellIsGoneFromTheStageOnceItHasLanded) {
  duel();
  int flights = 0;
  for (int tick = 0; tick < 200; ++tick) {
    step();
    int flying = 0;
    // Counts the casts on their way. The stage is looked at only in ticks without any, when no
    // skill effect may remain.
    for (auto& cast : sim_.battle()->pending) flying += cast->state() == UnitStateCast;
    flights += flying;
    if (flying) continue;
    EXPECT_EQ(shown<BattleSkillEffect>(*effects_), 0) << tick;
  }
  // Makes sure that there was something to clear away.
  EXPECT_GT(flights, 0);
}

TEST_F(BattleViewTest, NoBlowKeepsAFigureFromGettingHome) {
  duel();
  auto& role = roleAt(SideDefender, 1);
  Vec2 home = role.position();
  role.setPosition(home - Vec2{300, 50});
  // The way home is one frame old when the blow comes. A second later he must stand there exactly,
  // so the blow may neither stop nor shift him.
  role.forceTransferBack();
  frame();
  bridge_.showRoleHitAction(*role.data(), nullptr);
  for (int i = 0; i < 30; ++i) frame();
  EXPECT_EQ(role.position(), home);
}

TEST_F(BattleViewTest, AFigureTurnedIntoAnotherRecoversFromABlow) {
  duel();
  auto& role = roleAt(SideDefender, 1);
  // Takes the opponent's figure, so the end of the hit has to be noticed on an armature the role
  // didn't start with.
  role.changeAvatar(make<Armature>(roleAt(SideAttacker, 1).figurePath()));
  bridge_.showRoleHitAction(*role.data(), nullptr);
  EXPECT_EQ(role.action().type(), Do::HIT);
  for (int i = 0; i < 60; ++i) frame();
  EXPECT_EQ(role.action().type(), Do::FIDLE);
}

TEST_F(BattleViewTest, WhoeverIsASheepStaysOneInAnotherForm) {
  duel();
  auto& role = roleAt(SideDefender, 1);
  BattleUnit& unit = unitAt(SideDefender, 1);
  // Recognised by the figure's own armature being hidden while the sheep stands in for it.
  auto isSheep = [&] {
    return std::ranges::any_of(role.children(), [](auto& child) {  // its own figure hides
      return dynamic_cast<Armature*>(child.get()) && !child->isVisible();
    });
  };
  BattleBuffInfo sheep{.node = 7, .duration = 3, .Type = BattleBuffInfo::EFF_BIANYANG, .displayid = 2752000};
  unit.AddBuff(sheep, unit, nullptr);
  EXPECT_TRUE(isSheep());
  // Sets the figure up anew while the buff lasts, which must not bring its old shape back.
  role.initByData(unit);
  EXPECT_TRUE(isSheep());
  unit.RemoveAllBuffs();
  EXPECT_FALSE(isSheep());
}

TEST_F(BattleViewTest, BlowsAreFeltByTheirWeight) {
  duel();
  auto& own = unitAt(SideAttacker, 1);
  double most = own.getValueByType(UNIT_ATTR_MAX_HP);
  // The share is of the unit's full health. At 0.2 the stage shakes, at 0.3 the screen flashes
  // too, and a critical blow shakes longer even at 0.05. An enemy's loss causes no flash, however
  // large.
  struct {
    int side;
    double share;
    bool crit;
    int flashes;
    std::vector<float> shakes;
  } cases[] = {{SideAttacker, 0.05, false, 0, {}},     {SideAttacker, 0.2, false, 0, {0.15f}},
               {SideAttacker, 0.3, false, 1, {0.15f}}, {SideAttacker, 0.05, true, 0, {0.25f}},
               {SideDefender, 0.9, false, 0, {0.15f}}, {SideAttacker, -0.5, false, 0, {}}};
  for (auto& it : cases) {
    flashes_ = 0;
    shakes_.clear();
    auto& unit = unitAt(it.side, 1);
    // A loss is passed as a negative amount: a share of 0.2 of 1000 gives -200. The share of -0.5
    // becomes +500, a healing, and must neither flash nor shake.
    bridge_.showEffect(unit, UNIT_ATTR_HP, -std::floor(it.share * unit.getValueByType(UNIT_ATTR_MAX_HP)), nullptr,
                       it.crit);
    EXPECT_EQ(flashes_, it.flashes) << it.side << " " << it.share;
    EXPECT_EQ(shakes_, it.shakes) << it.side << " " << it.share;
  }
  int numbers = shown<BattleDataEffect>(*effects_);
  // Losing energy, however much, puts no number over the figure.
  bridge_.showEffect(own, UNIT_ATTR_ENERGY, -most, nullptr, false);
  EXPECT_EQ(shown<BattleDataEffect>(*effects_), numbers);
}

TEST_F(BattleViewTest, BuffsShowWhatTheyAre) {
  duel();
  auto& role = roleAt(SideAttacker, 1);
  BattleUnit& unit = unitAt(SideAttacker, 1);
  using Info = BattleBuffInfo;
  // A display is not always needed: EFF_XUANYUN shows without one, and so does EFF_SHUXING when it
  // is about RULE_HEALING_TAKEN, but not for UNIT_ATTR_POWER. A type nobody knows, 99, shows
  // nothing and must do no harm.
  struct {
    int type, display;
    double arg0;
    bool shows;
  } cases[] = {{Info::EFF_XUANYUN, 0, 0, true},
               {Info::EFF_MIANYI, 0, 0, false},
               {Info::EFF_MIANYI, 8105, 0, true},
               {Info::EFF_SHUXING, 0, UNIT_ATTR_POWER, false},
               {Info::EFF_SHUXING, 0, RULE_HEALING_TAKEN, true},
               {Info::EFF_SHUXING, 8101, UNIT_ATTR_POWER, true},
               {Info::EFF_BIANYANG, 0, 0, false},
               {Info::EFF_BIANYANG, 2752000, 1, true},
               {99, 0, 0, false}};
  for (auto& it : cases) {
    Info info{.Type = it.type, .args = {it.arg0}, .displayid = it.display};
    BattleBuff buff{.bi = &info, .provider = &unit};
    auto effect = createBattleBuffEffect(buff, role);
    EXPECT_EQ(bool(effect), it.shows) << it.type << " " << it.display;
    // Cleared at once, so that no case sees the effect of the one before.
    if (effect) effect->dispose();
  }

  // Larger twice over, and back.
  Info big{.Type = Info::EFF_BIG};
  Info trial{.Type = Info::EFF_SHUXING, .displayid = 440010};
  auto first = createBattleBuffEffect({.bi = &big}, role), second = createBattleBuffEffect({.bi = &trial}, role);
  // Each of the two enlarges by 1.2, and they multiply: 1.2 * 1.2 = 1.44. The second is a plain
  // EFF_SHUXING that grows the figure through its display.
  EXPECT_FLOAT_EQ(role.getBodyScale(), 1.44f);
  first->dispose();
  second->dispose();
  EXPECT_FLOAT_EQ(role.getBodyScale(), 1);

  // One totem a side, whoever carries its buff.
  Info totem{.Type = Info::EFF_SHUXING, .displayid = 316100};
  auto stands = createBattleBuffEffect({.bi = &totem, .provider = &unit}, role);
  // Refused while the first stands. The side that counts is the carrier's: the next line has the
  // same provider, but a carrier on the other side, and succeeds.
  EXPECT_FALSE(createBattleBuffEffect({.bi = &totem, .provider = &unit}, role));
  EXPECT_TRUE(createBattleBuffEffect({.bi = &totem, .provider = &unit}, roleAt(SideDefender, 1)));
  stands->dispose();
  // Removing the totem frees the place for another.
  EXPECT_TRUE(createBattleBuffEffect({.bi = &totem, .provider = &unit}, role));
}

// The gryphon rider calls one to help for some turns; the faceless one turns into a shade, and back.
TEST_F(BattleViewTest, WhoeverASpellCallsIsSeenAndGoesAgain) {
  struct {
    int hero;
    std::string figure;
  } cases[] = {{312000, "2750000"}, {314000, "2751000"}};
  for (auto& it : cases) {
    auto foe = hero(101000, 1, 80);
    // Without spells and with ten times the health, the foe neither ends the fight early nor is
    // finished too soon.
    foe.spells = {};
    foe.unit->max_hp *= 10;  // he outlasts whoever is called
    fight({hero(it.hero, 2)}, {foe});
    // Every display that the attacker's side has had, whether from a new figure or from the hero
    // in another form.
    std::set<std::string> seen;
    for (int tick = 0; tick < 1200 && step(); ++tick) {
      for (auto& role : roles_)
        if (role->data()->side() == SideAttacker) seen.insert(role->data()->display);
      // True only when the called figure has been seen before and is no longer on stage.
      bool called = seen.contains(it.figure) && std::none_of(roles_.begin(), roles_.end(), [&](auto& role) {
                      return role->data()->display == it.figure;
                    });
      if (called) break;  // it has come and gone
    }
    // Exactly these two: the hero and what he calls or becomes.
    EXPECT_EQ(seen, (std::set{std::to_string(it.hero), it.figure}));
    EXPECT_EQ(roles_.size(), 2u);
    // The hero is back at his place under his own display.
    EXPECT_EQ(roleAt(SideAttacker, 2).data()->display, std::to_string(it.hero));
    endFight();
  }
}

TEST_F(BattleViewTest, TheLastEnemyLeavesAllThatThereIsInWhateverFormHeFalls) {
  auto weak = hero(101000, 1, 80);
  weak.spells = {};
  fight({weak}, {hero(314000, 2)});
  // Waits until the defender has a called form, then kills him in it. The drops must be asked for
  // once, and as those of the last enemy.
  for (int tick = 0; tick < 1200 && !unitAt(SideDefender, 2).unit_call; ++tick) step();
  sim_.Kill(unitAt(SideDefender, 2));
  EXPECT_EQ(fallen_, 1);
  EXPECT_TRUE(cleared_);
}

TEST_F(BattleViewTest, WhatHeroesAlwaysHaveIsNotToldAtEachBeginning) {
  fight({hero(101000, 1)}, {hero(112000, 1)});
  for (int tick = 0; tick < 5; ++tick) step();
  // The buffs are there, so the missing texts below are due to silence and not to a lack of buffs.
  EXPECT_GT(unitAt(SideAttacker, 1).buffs.size(), 1u);
  EXPECT_EQ(shown<BattleDataTextEffect>(*effects_), 0);
}

TEST_F(BattleViewTest, CoinsComeByThemselvesAndItemsWhenGathered) {
  duel();
  auto& enemy = unitAt(SideDefender, 1);
  // A zombie may rise again, so its fall leaves nothing yet.
  enemy.setValue(UnitKey::state, UnitStateZombie);
  bridge_.showRoleDieAction(enemy);
  EXPECT_EQ(shown<BattleDropItemEffect>(*ui_), 0);
  enemy.setValue(UnitKey::state, UnitStateDeath);
  bridge_.showRoleDieAction(enemy);
  // Both drops lie on the stage, the coins and the item.
  EXPECT_EQ(shown<BattleDropItemEffect>(*ui_), 2);
  // Three seconds are enough for the coins to reach the bag, while the item stays until it is
  // gathered.
  for (int i = 0; i < 90; ++i) frame();
  EXPECT_EQ(bag_, std::vector<int>{COST_COIN_TYPE});
  gatherDrops(*this);
  for (int i = 0; i < 30; ++i) frame();
  EXPECT_EQ(bag_, (std::vector<int>{COST_COIN_TYPE, ITEM_TYPE}));
  EXPECT_EQ(shown<BattleDropItemEffect>(*ui_), 0);
}

}  // namespace zaro
