// A bare stage that shows a simulated fight: figures and effects, no camera, no HUD. Pictures go to build/gallery/.
#pragma once
#include <random>

#include "battle/view/battle_role.h"
#include "battle/view/battle_view_bridge.h"
#include "battle/view/effect_nodes.h"
#include "fights/fighters.h"
#include "proto/fight.pb.h"
#include "server/rules/unit_rules.h"
#include "sim/battle_engine.h"
#include "widgets/fixture.h"

namespace zaro {

// Joins the simulation to its figures without a real scene. fight builds both teams and a figure
// for each unit, and step then advances the simulation by a tick and the view by a frame. The
// simulation reports through bridge_ to this class, which is the host: it supplies the layers,
// finds figures by rid, and adds or drops them as units are called or removed. roles_ holds the
// figures now on stage, and endFight must empty it before another fight is set up.
class ViewStage : public WidgetTest, public BattleHost {
 protected:
  explicit ViewStage(bool video = false) : WidgetTest(video), prototype_(sql_), sim_(prototype_), rules_(sql_) {
    // Lies below the three layers, which are added later at the default depth.
    auto ground = createSprite(g_load_assets + "map/1/1_1.jpg", 640, 360);
    screen().addChild(ground, -10);
    for (auto* layer : {&elements_, &effects_, &ui_}) {
      *layer = make<Node>();
      screen().addChild(*layer);
    }
  }

  // Runs before the members are destroyed, so figures and effects go while the host they were made
  // with is still whole.
  ~ViewStage() override { screen().removeAllChildren(); }

  ServerFightUnit hero(int entry, int place, int level = 60, int quality = 40) {
    auto record = rules_.makeHero(entry, level, 4, quality);
    rules_.update(record);
    return toFighter(rules_.fighter(record, place));
  }
  ServerFightUnit angel(int kind, int level = 60) {
    return toFighter(rules_.fighter(rules_.makeAngel(kind, 4, level)));
  }

  // Everybody stands at their place when this returns, and the first tick is still to come.
  void fight(const std::vector<ServerFightUnit>& attackers, const std::vector<ServerFightUnit>& defenders,
             uint32_t seed = 1) {
    // Sides count from 1, so side - 1 is the index here.
    Ref<BattleTeam> teams[] = {new BattleTeam("a", 60), new BattleTeam("d", 60)};
    for (int side : {SideAttacker, SideDefender}) {
      for (auto& fighter : side == SideAttacker ? attackers : defenders) {
        auto unit = sim_.newUnit(fighter, side);
        // Leaves fight but not the calling test, which then goes on without a running battle.
        ASSERT_TRUE(unit);
        teams[side - 1]->add(unit);
      }
    }
    BattleOptions options;
    // Looks at the first attacker, so the list must not be empty. Setting his energy is how a test
    // starts a fight with energy saved.
    options.attacker_save_hp = attackers[0].energy.has_value();
    options.mode = mode_;
    std::minstd_rand random(seed);
    // The battle's random numbers, 0 to 9999. The same seed gives the same row of them.
    for (int i = 0; i < 64; ++i) options.urandom.push_back(uint32_t(random() % 10000));
    // Figures come before the battle starts, so that whatever it reports at once finds them.
    for (auto& team : teams) {
      for (auto& unit : team->units)
        if (unit) addRole(*unit);
    }
    ASSERT_EQ(sim_.fight(teams[0], teams[1], options, &bridge_), "");
  }
  void addRole(const BattleUnit& unit) {
    auto role = createRole(unit, *this);
    role->setPosition(getStartPosition(unit.side(), unit.place()));
    role->initByData(unit);
    elements_->addChild(role);
    roles_.push_back(role);
  }

  // As a scene does when it is left, also in the middle.
  void endFight() {
    // Effects go first. The loop then relies on dispose reaching onRoleRemove, which takes the
    // figure out of roles_; the extra Ref keeps it alive until dispose returns.
    clearBattleEffects(*this);
    while (!roles_.empty()) Ref<BattleRole>(roles_.back())->dispose();
  }

  // One tick and one frame. False once the fight is over.
  bool step(bool draw = false) {
    // The last tick is still shown, even though the answer is already false.
    bool on = sim_.fightProgress();
    frame(draw);
    return on;
  }
  void frame(bool draw = false) {
    // The last rid of the cast order is handed to the sorting, or 0 when nobody is on it.
    sortByDepth(*elements_, priority_.empty() ? 0 : priority_.back());
    // A thirtieth of a second, so thirty frames make one second in all tests.
    engine_.frame(1 / 30.f, draw);
  }
  void save(const std::string& name) {
    if (!engine_.hasVideo()) return;
    // Draws one frame more without a tick, so the view moves on slightly when a picture is taken.
    frame(true);
    std::string png = encodePng(engine_.screenshot());
    std::filesystem::create_directories("build/gallery");
    std::ofstream("build/gallery/battle_" + name + ".png", std::ios::binary)
        .write(png.data(), std::streamsize(png.size()));
  }

  Node& elementContainer() override { return *elements_; }
  Node& effectContainer() override { return *effects_; }
  Node& uiContainer() override { return *ui_; }
  Vec2 camera() const override { return {}; }
  // Null once the figure is gone, though its unit may still have casts under way.
  BattleRole* getRoleByRid(int rid) override {
    for (auto& role : roles_)
      if (role->getOwner() == rid) return role.get();
    return nullptr;
  }
  bool actionPause() const override { return paused_; }
  void onCastPriChange(const std::vector<int>& rids) override { priority_ = rids; }
  void onCall(const BattleUnit& summoned) override { addRole(summoned); }
  void onRoleRemove(BattleRole& role) override {
    std::erase_if(roles_, [&](auto& it) { return it == &role; });
  }

  // The order matters: members are built from top to bottom, and the engine takes the prototype.
  BattlePrototype prototype_;
  BattleEngine sim_;
  server::UnitRules rules_;
  BattleViewBridge bridge_{*this};
  Ref<Node> elements_, effects_, ui_;
  std::vector<Ref<BattleRole>> roles_;
  std::vector<int> priority_;
  bool paused_ = false;
  int mode_ = MODE_GLOBAL_AUTO;
};

}  // namespace zaro
