/*
 * Builds what shows a buff on a figure and remembers how to take it back. createBattleBuffEffect
 * tries its cases in order: trial signs and totems go by display id and so win over the buff's
 * type, then come transformation and growth, and last the table of usual lights. A case that
 * changes the figure itself stores a closure in undo_, which dispose() runs. Those closures hold
 * the role by reference, so the effect must be disposed while the role still exists.
 */
#include "battle/view/buff_effects.h"

#include <algorithm>

#include "battle/view/battle_host.h"
#include "battle/view/battle_role.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "services/lists.h"
#include "sim/rule_names.h"
#include "widgets/gui_creator.h"

namespace zaro {

using Info = BattleBuffInfo;

namespace {

enum class At { Feet, Centre, Head };

// The usual light of each kind of buff: "be" and this number. A buff's own display id comes before it.
struct BuffLook {
  int type, light;
  At at;
};
constexpr BuffLook kLooks[] = {
    {Info::EFF_DAMAGE, 8004, At::Feet},     {Info::EFF_LIUXUE, 8007, At::Centre},
    {Info::EFF_ZHUOSHAO, 8001, At::Centre}, {Info::EFF_HUDUN, 8003, At::Feet},
    {Info::EFF_HUNLUAN, 8008, At::Head},    {Info::EFF_XUANYUN, 8006, At::Head},
    {Info::EFF_CHENMO, 8005, At::Head},     {Info::EFF_NO_ENERGY, 8009, At::Feet},
    {Info::EFF_EXPLODE, 8020, At::Centre},  {Info::EFF_HEALED_BY, 8011, At::Feet},
};

bool isTotem(int display) { return display == 316100 || display == 316300; }
bool isTrialSign(int display) { return display == 440010 || display == 440020 || display == 440030; }

// Whoever is confused can't stand still.
void tremble(Node& effect, BattleRole& role) {
  // Moves body() and not the role, so role.position() stays true and the undo only has to put the
  // body back at 0, 0.
  auto jolt = act::call([&role] {
    auto aside = [] { return float(3 * randomBetween(-1, 1)); };
    role.body()->setPosition(aside(), aside());
  });
  // The action runs on the effect, so the trembling, some 15 jolts a second, ends with it.
  effect.runAction(act::repeatForever(act::sequence({jolt, act::delay(2 / 30.f)})));
}

}  // namespace

void BattleBuffBaseEffect::dispose() {
  // Emptied before it is called, so a second dispose() can't undo twice. It comes before
  // removeFromParent(), which may release this object.
  if (auto undo = std::exchange(undo_, {})) undo();
  removeFromParent();
}

Ref<BattleBuffBaseEffect> createBattleBuffEffect(const BattleBuff& buff, BattleRole& role) {
  int type = buff.bi->Type, display = std::max(buff.bi->displayid, 0);
  auto effect = make<BattleBuffBaseEffect>();
  auto light = [&](const std::string& name) { effect->addChild(createBattleArmature(name, Armature::Loop::Forever)); };
  auto enlarge = [&](int key) {
    role.setBigScale(1.2f, 0.3f, key);
    // The undo passes the same key as the enlargement: 1 for trial signs, 0 for EFF_BIG.
    effect->undo_ = [&role, key] { role.setBigScale(1, 0.3f, key); };
  };

  if (isTrialSign(display)) {
    enlarge(1);
    light(std::to_string(display));
    role.addChild(effect, -10000);
    return effect;
  }
  if (isTotem(display)) {
    BattleHost& host = role.host();
    int side = role.data()->side();
    for (auto& child : host.elementContainer().children()) {
      // One totem of a kind per side: a second carrier of 316100 on the same side gets null, one
      // on the other side gets its own.
      if (auto* other = dynamic_cast<BattleBuffBaseEffect*>(child.get());
          other && other->totem_ == display && other->side_ == side)
        return nullptr;
    }
    const BattleUnit& giver = buff.provider ? *buff.provider : *role.data();
    // The totem stands where its giver is, or at the giver's starting place if that figure is
    // gone.
    BattleRole* stands = host.getRoleByRid(int(giver.getValue(UnitKey::rid)));
    effect->totem_ = display;
    effect->side_ = side;
    effect->setPosition(stands ? stands->position() : host.getStartPosition(giver.side(), giver.place()));
    light("be" + std::to_string(display));
    host.elementContainer().addChild(effect);
    return effect;
  }
  if (type == Info::EFF_BIANYANG) {
    if (!display) return nullptr;
    role.changeAvatar(make<Armature>(g_load_assets + "avt/hero1/" + std::to_string(display)));
    effect->undo_ = [&role] { role.backAvatar(); };
    return effect;
  }
  if (type == Info::EFF_BIG) {
    enlarge(0);
    return effect;
  }

  bool heals = type == Info::EFF_SHUXING && int(buff.bi->args[0]) == RULE_HEALING_TAKEN;
  auto* look = std::find_if(std::begin(kLooks), std::end(kLooks),
                            [&](auto& it) { return it.type == (heals ? Info::EFF_HEALED_BY : type); });
  bool usual = look != std::end(kLooks);
  if (!display && !usual) return nullptr;
  // The buff's own id replaces the light but not the place: EFF_XUANYUN without an id shows be8006
  // at the head, with id 9000 be9000, also at the head.
  light("be" + std::to_string(display ? display : look->light));
  At at = usual ? look->at : At::Feet;
  if (at != At::Feet) effect->setPosition(at == At::Head ? role.getHeadPos() : role.getCenterPos());
  role.addChild(effect, 10000);
  if (type == Info::EFF_HUNLUAN) {
    tremble(*effect, role);
    effect->undo_ = [&role] { role.body()->setPosition(0, 0); };
  }
  return effect;
}

}  // namespace zaro
