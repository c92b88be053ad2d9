// Every skill of heroes and angels does what its text says. Each is cast in a fight of its own: by somebody who can do
// nothing else, against somebody without defence, while all chances come true.
#include <gtest/gtest.h>

#include <cmath>
#include <regex>

#include "base/text.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"
#include "tables/sql_manager.h"

namespace zaro::pack {
namespace {

// With numbers this large a rounded point hardly counts, and the fighters last long enough to show
// all effects.
constexpr double kAttack = 1e5, kHp = 1e9;
constexpr int kAngel = 500000;  // all angels strike as hard as he does

// An attribute by its name in the texts: by how much buffs change it, as a share or of a rate.
double changeOf(const BattleUnit& unit, const std::string& name) {
  // The value with buffs against the one without: 120 against 100 gives 0.2.
  auto share = [&](int attribute, UnitKey key) { return unit.getValueByType(attribute) / unit.getValue(key) - 1; };
  if (name == "攻击") return unit.EA() / unit.BaseEA() - 1;
  if (name == "防御") return share(UNIT_ATTR_DEFENCE, UnitKey::defence);
  if (name == "生命上限") return share(UNIT_ATTR_MAX_HP, UnitKey::max_hp);
  if (name == "敏捷") return share(UNIT_ATTR_AGILITY, UnitKey::agility);
  if (name == "暴击率") return unit.CritRate();
  if (name == "闪避率") return unit.DuckRate();
  if (name == "格挡率") return unit.BlockRate();
  // cast gives everybody a hit rate of 1, so only what differs from 1 is a change.
  if (name == "命中率") return unit.HitRate() - 1;
  if (name == "韧性") return unit.TenacityRate();
  // The rule is applied to 1, which gives the factor by which healing changes.
  if (name == "受到的治疗") return unit.additional.apply(RULE_HEALING_TAKEN, 1) - 1;
  if (name == "受到的伤害") return unit.additional.apply(RULE_LESS_DAMAGE, 1) - 1;
  // A name that isn't handled fails the test instead of passing as unchanged.
  ADD_FAILURE() << name;
  return 0;
}

// What a fight shows of one spell.
struct Seen : BattleBridge {
  // The entry of the spell under test. Other spells' hits don't get into blows and heals.
  int spell = 0;
  bool fromAngel = false;
  // Null until fight() has returned, for cast takes it from the engine only then. showEffect needs
  // it to correct critical hits and a raised attack.
  Battle* battle = nullptr;
  // blows, heals and lasting are in points of life, energy in its own points. lost, called and
  // shields are parts of kHp, and empowered is the added part of a skill's damage.
  std::vector<double> blows, heals, lasting, lost, energy, called, shields, empowered;
  // By the attribute's name in the texts. Only the size of a change is kept, so raised and lowered
  // look alike.
  std::map<std::string, std::vector<double>> changes;
  std::map<const BattleUnit*, std::vector<bool>> strengthened;  // each strike after a change of what a strike needs

  // Damage and healing without what else the fight adds: an attack raised meanwhile, a critical hit, better healing.
  void showEffect(const BattleUnit& unit, int attribute, double change, const BattleEffect* hit, bool crit) override {
    if (attribute != UNIT_ATTR_HP) return;
    double share = std::abs(change);
    if (change > 0) share /= 1 + changeOf(unit, "受到的治疗");
    if (crit) share /= 1 + battle->engine.variables.crit_damage;
    // A blow of 120000 under an attack raised by 20% counts as 100000. An angel's blow doesn't
    // come from the hero's attack and stays as it is.
    if (hit && !fromAngel) share /= 1 + changeOf(*battle->team(SideAttacker).at(1), "攻击");
    // Without a hit the change comes from something that lasts, such as a buff. It is kept twice,
    // because some texts promise a part of the attack and others a part of the life.
    if (!hit) {
      lasting.push_back(share);
      lost.push_back(share / kHp);
    } else if (hit->sie->si->entry == spell) {
      (change < 0 ? blows : heals).push_back(share);
    } else if (hit->sie->si->Type == SPELL_TYPE_STRIKE) {
      // When an ordinary strike lands, each known unit on the other side from the one it hits
      // notes whether its change still holds.
      for (auto& [striker, strikes] : strengthened)
        if (striker->side() != unit.side()) strikes.push_back(isStrengthened(*striker));
    }
  }
  void showTextEffect(const BattleUnit&, const BattleText& text) override {
    if (std::string(text.key) == "all00020") energy.push_back(std::abs(toNumber(text.value)));
  }
  void onCall(const BattleUnit& unit) override { called.push_back(unit.getValue(UnitKey::max_hp) / kHp); }
  // Whoever takes another's place is measured like one who was called.
  void onExchange(const BattleUnit&, const BattleUnit& unit) override { onCall(unit); }

  static bool isStrengthened(const BattleUnit& unit) {
    return changeOf(unit, "攻击") != 0 || changeOf(unit, "暴击率") != 0 || changeOf(unit, "命中率") != 0;
  }
  // Notes what can't be heard as an event. It runs again at each step, so a lasting change is
  // noted many times, which does no harm as one match is enough.
  void look() {
    for (auto* unit : battle->units()) {
      if (unit->isAngel()) continue;
      for (const char* name : {"攻击", "防御", "生命上限", "敏捷", "暴击率", "闪避率", "格挡率", "命中率", "韧性",
                               "受到的治疗", "受到的伤害"})
        if (double change = changeOf(*unit, name)) changes[name].push_back(std::abs(change));
      // A unit that is already known keeps the strikes noted so far.
      if (isStrengthened(*unit)) strengthened.try_emplace(unit);
      // Blows eat up the capacity. Looking at each step catches it while it is still full.
      for (auto* buff : unit->buffs)
        if (buff->bi->Type == BattleBuffInfo::EFF_HUDUN) shields.push_back(buff->capacity / kHp);
      // Compares the added damage of the skill in slot 1 with its own basic value: 1.5 against 1
      // gives 0.5. If that skill is itself under test there is nothing to compare.
      if (auto* skill = unit->spells[1]; skill && skill->entry != spell) {
        empowered.push_back(unit->getSieField(skill->effects[0], SIE_SPELL_DAMAGE_ADD_SCALE) /
                                skill->effects[0].spell_damage_add_scale -
                            1);
      }
    }
  }
};

class Skills : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(tables_.openDB("res/data/split")) << "run build/zaro-pack";
    prototype_ = std::make_unique<BattlePrototype>(tables_);
    engine_ = std::make_unique<BattleEngine>(*prototype_);
  }

  // Lets one spell be cast in a short fight and gives back what was seen. A node is its owner and
  // a slot: 1000012 is slot 2 of 100001. For an angel's spell hero 100000 stands on the field
  // without skills.
  Seen cast(const BattleSpellInfo& spell) {
    int owner = spell.node / 10, slot = spell.node % 10, striker = owner < kAngel ? owner : 100000;
    UnitAttributes unit{.max_hp = kHp,
                        .power = kAttack,
                        .defence = 1,
                        .magic = kAttack,
                        .magic_defence = 1,
                        .agility = 100,
                        .hit_rate = 1};
    // Takes unit by reference, so the attributes count as they are at the time of the call. The
    // enemy below gets the changed ones. Life starts at a fifth, which leaves room for healing.
    auto hero = [&](int entry, int place, std::vector<int> spells) {
      spells.resize(4);
      return ServerFightUnit{.refer = entry,
                             .position = place,
                             .level = 1,
                             .star = 1,
                             .quality = 10,
                             .spells = spells,
                             .unit = unit,
                             .hp = kHp / 5,
                             .energy = 0};
    };
    std::vector<ServerFightUnit> own{hero(striker, 1, {})};
    if (owner >= kAngel) {
      own.push_back({.type = FIGHTER_ANGEL,
                     .refer = owner,
                     .level = 1,
                     .star = 1,
                     .spells = std::vector<int>(8),
                     .energy = 1000});
      // Slots 0 and 1 both go to the first place of an angel.
      own.back().spells[size_t(slot < 2 ? 0 : slot)] = spell.entry;
    } else {
      own[0].spells[size_t(slot)] = spell.entry;
      // Such a spell comes along with another one, so its owner also needs his first skill and the
      // energy for it. For 100001 that skill is 100001001.
      bool follows =
          spell.trigger == SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION || spell.trigger == SPELL_TRIGGER_BY_INITIATIVE_ACTION;
      // A text about 怒气技能, the energy skill, can only be checked if there is one to be improved.
      // It needn't be cast: look() reads its values.
      bool strengthens = spell.description1.find("怒气技能") != std::string::npos;
      if (follows || strengthens) own[0].spells[0] = owner * 1000 + 1;
      if (follows || !slot) own[0].energy = 1000;
    }
    // From here on the attributes are the enemy's: next to no attack, and a defence too small to
    // spoil the numbers.
    unit.agility = 1000;
    unit.power = unit.magic = 1;
    unit.defence = unit.magic_defence = 1e-3;
    ServerFightUnit enemy = hero(100000, 1, {});
    enemy.hp = kHp;
    Ref<BattleTeam> teams[] = {new BattleTeam("own", 1), new BattleTeam("other", 1)};
    for (auto& fighter : own) teams[0]->add(engine_->newUnit(fighter, SideAttacker));
    teams[1]->add(engine_->newUnit(enemy, SideDefender));
    Seen seen;
    seen.spell = spell.entry;
    seen.fromAngel = owner >= kAngel;
    // All random numbers are 0, and with them chances come true.
    BattleOptions options{.urandom = std::vector<uint32_t>(64), .attacker_save_hp = true, .defender_save_hp = true};
    EXPECT_EQ(engine_->fight(teams[0], teams[1], options, &seen), "");
    seen.battle = engine_->battle();
    // The first look comes before the first step, to catch what holds from the start. The limit on
    // rounds ends fights in which nobody falls.
    do seen.look();
    while (engine_->fightProgress() && seen.battle->round() < 7);
    return seen;
  }

  SqlManager tables_;
  // The engine works on the prototype and the prototype on the tables. Members go in reverse
  // order, so each must stay declared after what it uses.
  std::unique_ptr<BattlePrototype> prototype_;
  std::unique_ptr<BattleEngine> engine_;
};

// What texts promise in numbers, and where it shows. An angel has no attack: all of them strike alike at a level.
enum class Of { Blow, Attack, Whole, Share, PartOfLast };
// words is a pattern whose first group is the number, shown is the list in which it must turn up.
// of tells what the number is a part of: the attack, the life or the promise before it; Whole
// means plain points.
struct Promise {
  const char* words;
  std::vector<double> Seen::*shown;
  Of of;
};
// The order counts, because what was found is cut out of the text. The line with 每回合恢复 must come
// before the shorter one that is contained in it, and each PartOfLast after the promise it refers
// to.
constexpr Promise kPromises[] = {{"每回合受到([0-9.]+)%攻击的伤害", &Seen::lasting, Of::Attack},
                                 {"每回合恢复相当于攻击([0-9.]+)%的生命", &Seen::lasting, Of::Attack},
                                 {"恢复相当于攻击([0-9.]+)%的生命", &Seen::heals, Of::Blow},
                                 {"造成(?:[0-9]+次|[0-9]+至[0-9]+次)?([0-9.]+)%攻击的伤害", &Seen::blows, Of::Blow},
                                 {"并将其中([0-9.]+)%化为自己的生命", &Seen::heals, Of::PartOfLast},
                                 {"(?:获得|失去)([0-9]+)点怒气", &Seen::energy, Of::Whole},
                                 {"全队再各得其中的([0-9.]+)%", &Seen::energy, Of::PartOfLast},
                                 {"吸收相当于生命上限([0-9.]+)%的伤害", &Seen::shields, Of::Share},
                                 {"立即失去生命上限的([0-9.]+)%", &Seen::lost, Of::Share},
                                 {"实力为自己的([0-9.]+)%", &Seen::called, Of::Share},
                                 {"怒气技能的伤害提升([0-9.]+)%", &Seen::empowered, Of::Share}};

TEST_F(Skills, DoWhatTheirTextsSay) {
  std::regex change(
      "(攻击|防御|生命上限|敏捷|暴击率|闪避率|格挡率|命中率|韧性|受到的治疗|受到的伤害)(?:提升|降低)([0-9.]+)%");
  std::regex stronger(
      "(?:攻击|暴击率|命中率)(?:提升|降低)[0-9.]+%(?:、(?:攻击|暴击率)提升[0-9.]+%)?，持续([0-9]+)回合");
  // Chances all come true here, so their percentages are taken out before the rest is read.
  std::regex chance("有[0-9.]+%几率");
  RowList rows;
  tables_.getSqlRecords("spell_info",
                        "select * from spell_info where level in (1, 80) and type <> 100 and "
                        "(node >= 1000000 and node < 4000000 or node >= 5000000)",
                        rows);
  double angelAttack = 0;
  int promises = 0;
  // Levels are the outer loop because angelAttack holds for one level only. Within it, the first
  // angel's skill must come before those of the other angels.
  for (int level : {1, 80}) {
    for (auto& row : rows) {
      if (row.integer("level") != level) continue;
      const BattleSpellInfo& spell = *prototype_->GetSpellInfo(int(row.integer("entry")));
      std::string text = spell.description1;
      SCOPED_TRACE(spell.name + " " + std::to_string(level) + ": " + text);
      Seen seen = cast(spell);
      auto expect = [&](const std::vector<double>& shown, double promised, double precision) {
        ++promises;
        // One value close enough will do, for the lists also hold what other effects of the same
        // fight left there.
        EXPECT_TRUE(std::ranges::any_of(shown, [&](double it) { return std::abs(it - promised) <= precision; }))
            << "promised " << promised << ", seen " << testing::PrintToString(shown);
      };
      std::smatch found;
      // Texts with 眩晕, stunned, are left out, for whoever can't strike would upset the count.
      if (text.find("眩晕") == std::string::npos && std::regex_search(text, found, stronger)) {
        size_t turns = size_t(toInt(found.str(1)));
        for (auto& [unit, strikes] : seen.strengthened) {
          // Ends the test before the count below could run past the end of the list.
          ASSERT_GE(strikes.size(), turns);
          // With 2 rounds promised, the first two strikes must both be strengthened; later ones
          // aren't looked at.
          EXPECT_EQ(std::count(strikes.begin(), strikes.begin() + long(turns), true), long(turns));
        }
      }
      text = std::regex_replace(text, chance, "");
      while (std::regex_search(text, found, change)) {
        // A percentage written with one decimal may be 0.05 off, as a part 0.0005. The rest allows
        // for the error of floating point.
        expect(seen.changes[found[1]], toNumber(found.str(2)) / 100, 0.00051);
        // Cutting out what was found ends the loop and marks it as checked. found points into
        // text, so the new text is put together before the old one is replaced.
        text = found.prefix().str() + found.suffix().str();
      }
      double last = 0, precision = 0;
      for (auto& promise : kPromises) {
        while (std::regex_search(text, found, std::regex(promise.words))) {
          double number = toNumber(found.str(1));
          if (promise.of != Of::Whole) number /= 100;
          // "20% of it" after a blow of 150000 means 30000. The precision stays that of the
          // promise before.
          if (promise.of == Of::PartOfLast) number *= last;
          else precision = 0.00051;
          if (promise.of == Of::Blow || promise.of == Of::Attack) {
            // The first angel's blow shows how hard angels strike at this level: its damage
            // divided by the promised part. The other angels are then measured by that.
            if (spell.node == kAngel * 10) angelAttack = seen.blows.at(0) / number;
            double attack = seen.fromAngel ? angelAttack : kAttack;
            // A hero's direct blows and heals come with the lowest final factor in these fights.
            // What lasts, Of::Attack, comes without it.
            if (promise.of == Of::Blow && !seen.fromAngel) attack *= prototype_->GetVariables().final_damage_min;
            number *= attack;
            precision *= attack;
          }
          bool whole = promise.of != Of::Share;  // as points are
          // With an attack of 1e5 the precision is 0.00051 * 1e5 = 51, and 2 more for values
          // rounded to whole points. last keeps the number for a PartOfLast that follows.
          expect(seen.*promise.shown, last = number, whole ? precision + 2 : precision);
          text = found.prefix().str() + found.suffix().str();
        }
      }
      // Each checked percentage has been cut out by now. One that is left has wording that neither
      // change nor kPromises knows, and needs a line there.
      EXPECT_EQ(text.find('%'), std::string::npos) << "nobody looks at this: " << text;
    }
  }
  // Fails if the patterns no longer find anything, which would otherwise look like success.
  EXPECT_GT(promises, 500);
}

TEST_F(Skills, EachLevelShowsANumberThatGrowsOrSaysThatNoneDoes) {
  RowList rows;
  tables_.getSqlRecords("spell_info", "select * from spell_info order by entry", rows);
  for (size_t i = 1; i < rows.size(); ++i) {
    // Rows are sorted by entry, so a neighbour with the same node is the same skill at another
    // level. The first level of a skill has nothing to be compared with.
    if (rows[i].text("node") == rows[i - 1].text("node")) {
      // Works both ways: a text that changes needs a levelup_desc, and one that stays the same
      // must have "0" there.
      EXPECT_EQ(rows[i].text("description1") != rows[i - 1].text("description1"), rows[i].text("levelup_desc") != "0")
          << rows[i].text("name") << " " << rows[i].text("level") << ": " << rows[i].text("description1");
    }
  }
}

}  // namespace
}  // namespace zaro::pack
