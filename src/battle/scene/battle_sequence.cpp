/*
 * Builds the two queues that frame a wave. Their constructors only line up steps; the lambdas run
 * when the queue reaches them, while whatever a constructor reads itself, such as whether this was
 * the last wave, is settled beforehand. Steps that take time complete from timers, arrivals or
 * events, and those that wait for several figures count them down in open_. The steps keep the
 * scene by reference, so it has to outlive them.
 */
#include "battle/scene/battle_sequence.h"

#include <cmath>

#include "battle/scene/battle_scene.h"
#include "battle/scene/story_script.h"
#include "battle/view/effect_nodes.h"
#include "engine/engine.h"
#include "services/language_manager.h"
#include "sim/battle_number.h"
#include "sim/rule_names.h"

namespace zaro {

namespace {

constexpr float kSlide = BattleHud::kSlideTime;  // also of figures back to their places

class BattleDelayScript : public BaseScript {
 public:
  explicit BattleDelayScript(float seconds) : seconds_(seconds) {}

 protected:
  void exe() override {
    // dispose() doesn't touch the timer. Should it still fire afterwards, complete() finds done_
    // empty and does nothing.
    timer_ = engine().scheduler().after(seconds_, [this] { complete(); });
  }

 private:
  Timer timer_;
  float seconds_;
};

// What the enemies left flies to the counters, which stay until all is there and has been read.
class BattleGatherScript : public BaseScript {
 public:
  explicit BattleGatherScript(BattleScene& scene) : scene_(scene) {}

 protected:
  void exe() override {
    constexpr float kRead = 0.3f;
    timer_ = engine().scheduler().after(gatherDrops(scene_) + kRead, [this] { complete(); });
  }

 private:
  Timer timer_;
  BattleScene& scene_;
};

// Everybody who lives walks to his place.
class BattleResetPosScript : public BaseScript {
 public:
  explicit BattleResetPosScript(BattleScene& scene) : scene_(scene) {}
  void dispose() override {
    for (auto& role : scene_.roleList()) role->stopMove();
    BaseScript::dispose();
  }

 protected:
  void exe() override {
    std::vector<Ref<BattleRole>> walkers;
    scene_.showAllRoles(true);
    for (auto& role : scene_.roleList())
      if (role->data()->isAlive()) walkers.push_back(role);
    // The count has to be whole before the first moveTo(), or a figure that arrives at once would
    // complete the step too early.
    open_ = walkers.size();
    if (walkers.empty()) return complete();
    for (auto& role : walkers) {
      int side = role->data()->side();
      // A figure turns to the enemy on arrival even if this script is gone by then; only the
      // countdown needs self.
      role->moveTo(scene_.placeOf(side, role->data()->place()),
                   {.arrived = [self = Weak<BattleResetPosScript>(this), role = role.get(), side](int) {
                     role->faceTo(towardsEnemy(side));
                     if (self && --self->open_ == 0) self->complete();
                   }});
    }
  }

 private:
  BattleScene& scene_;
  size_t open_ = 0;
};

// Each angel shows once what its aura gives to the heroes of its side.
class BattleShowAngelAuraScript : public BaseScript {
 public:
  explicit BattleShowAngelAuraScript(BattleScene& scene) : scene_(scene) {}

 protected:
  void exe() override {
    std::vector<FightAngel*> angels;
    for (int side : {SideDefender, SideAttacker}) {
      auto* angel = dynamic_cast<FightAngel*>(scene_.getAngelBySide(side));
      // The flag is set in the same go as it is read, so an angel that is still there at the next
      // wave is passed over.
      if (!angel || std::exchange(angel->showedAura, true)) continue;
      angels.push_back(angel);
    }
    open_ = angels.size();
    if (angels.empty()) return complete();
    for (auto* angel : angels) {
      angel->setAction(BattleRoleAction::ATTACK, {.action = "skill1"});
      const BattleSpellInfo* aura = angel->data()->getAngelMainAura();
      // The aura's bar counts frames: one as large as FRAME_RATE waits a second. The cast keeps
      // the fraction, and an angel without an aura doesn't wait.
      float wait = aura ? float(aura->bar) / FRAME_RATE : 0;
      timers_.push_back(engine().scheduler().after(wait, [this, angel = Weak<FightAngel>(angel)] {
        // An angel that has gone or left the scene meanwhile is still counted as done, otherwise
        // open_ would never reach 0 and the queue would stand still.
        if (angel && angel->isRunning()) showAura(*angel.get());
        else oneDone();
      }));
    }
  }

 private:
  void oneDone() {
    if (--open_ == 0) complete();
  }

  // The attribute changes that its auras bring.
  std::vector<const BattleBuffInfo*> buffsOf(const BattleUnit& angel) const {
    BattlePrototype& tables = scene_.fight().engine.prototype;
    std::vector<const BattleBuffInfo*> buffs;
    for (int entry : angel.auras) {
      // Follows each aura to its spell, and each of the spell's EFFECT_BUFF effects to the buff
      // whose id is in args[12]. Entries of 0 or less and ids that the tables answer with null are
      // passed over.
      if (auto* spell = entry > 0 ? tables.GetSpellInfo(entry) : nullptr) {
        for (auto& effect : spell->effects) {
          auto* buff = effect.Type == EFFECT_BUFF ? tables.GetBuffInfo(int64_t(effect.args[12])) : nullptr;
          if (buff && buff->Type == BattleBuffInfo::EFF_SHUXING) buffs.push_back(buff);
        }
      }
    }
    return buffs;
  }

  void showAura(FightAngel& angel) {
    int quality = std::clamp(int(angel.data()->getValue(UnitKey::quality)), 1, 5);
    int side = angel.data()->side();
    // Each quality has its own block of ten ids: quality 3 takes 410020 for this light and 410021
    // for the effect on the hero.
    std::string light = toText(410000 + (quality - 1) * 10);
    // Counts this angel as done, so it has to run exactly once. It holds a Ref to the script,
    // which therefore lives until the effect has called back, but only a weak one to the angel.
    std::function<void()> first = [self = Ref(this), angel = Weak<FightAngel>(&angel)] {
      if (angel) angel->initAuraEff();
      self->oneDone();
    };
    auto buffs = buffsOf(*angel.data());
    for (auto& role : scene_.rolesOf(side)) {
      const BattleUnit& unit = *role->data();
      if (unit.isAngel()) continue;
      // With quality 1 no hero gets an effect, and first is called below the loop.
      if (quality == 1) break;
      make<BattleDataResEffect>(toText(410001 + (quality - 1) * 10))->show2(*role, {0, 0});
      for (auto* buff : buffs) {
        int attribute = int(buff->args[0]);
        std::string name = getTxt(getAttrName(attribute));
        // A hero's value of 200 with args of 0.5 and 10 shows "+110". Amounts that come to 0 or
        // less aren't shown.
        int amount = int(RoundX(unit.getValueByType(attribute) * buff->args[1] + buff->args[2]));
        if (!name.empty() && amount > 0) make<BattleDataTextEffect>(format("%s+%d", name.c_str(), amount))->show(*role);
      }
      // Only the first hero's light takes the callback; the exchange leaves first empty, so later
      // lights get none and the check after the loop doesn't call it again.
      make<BattleDataResEffect>(light, std::exchange(first, nullptr))
          ->show2(scene_.elementContainer(), role->position());
    }
    if (first) first();  // no hero is there to light up
  }

  BattleScene& scene_;
  std::vector<Timer> timers_;
  size_t open_ = 0;
};

// Waits until the player lets the heroes walk on.
class BattleCopyShowMoveArrowScript : public BaseScript, public EventTarget {
 public:
  explicit BattleCopyShowMoveArrowScript(BattleScene& scene) : scene_(scene) {}

 protected:
  void exe() override {
    // In auto mode nobody has to tap, so the step is over before any arrow or listener is set up.
    if (scene_.typeFactory().isAuto()) return complete();
    if (scene_.battleUI()) scene_.battleUI()->showTopBar(true, kSlide);  // with the stop button
    showStop(true);
    scene_.showNextArrow(true);
    qx_eventManager->addEventListener(START_MOVE, this, &BattleCopyShowMoveArrowScript::go);
    qx_eventManager->addEventListener(START_AUTO, this, &BattleCopyShowMoveArrowScript::go);
  }

 private:
  void go() {
    // Either event may come first. Letting go of both listeners here keeps the other one from
    // running this a second time.
    releaseListeners();
    showStop(false);
    scene_.showNextArrow(false);
    complete();
  }
  void showStop(bool show) {
    if (scene_.battleUI()) scene_.battleUI()->autoShowStopBtn(show);
  }

  BattleScene& scene_;
};

// Adds two steps, one that starts the slide and a delay of the same length, because the call
// itself doesn't hold up the queue. Without a HUD the delay passes all the same.
void addHudSlide(BaseQueueScript& queue, BattleScene& scene, bool show, bool withTopBar = true) {
  queue.addCall([&scene, show, withTopBar] {
    if (!scene.battleUI()) return;
    if (show) scene.battleUI()->updateCopyBattleProgress(scene.fight().wave(), int(scene.fight().fight.waves.size()));
    scene.battleUI()->showInScene(show, kSlide, withTopBar);
  });
  queue.addList(new BattleDelayScript(kSlide));
}

}  // namespace

BattleStartScript::BattleStartScript(BattleScene& scene) {
  addList(new BattleResetPosScript(scene));
  addList(new BattleShowAngelAuraScript(scene));
  addHudSlide(*this, scene, true);
  addCall([&scene] {
    for (auto& role : scene.roleList())
      if (role->data()->isAlive()) role->playDefaultAction();
    scene.MMDumpRoles(getTxt("c00236"));
    scene.onStartFight();
  });
}

BattleEndScript::BattleEndScript(BattleScene& scene, const BattleEndData& end) {
  BattleFactoryBase& kind = scene.typeFactory();
  addCall([&scene] {
    scene.showAllRoles(true);
    // The delay is in milliseconds here, while kSlide is in seconds.
    for (auto& role : scene.roleList()) role->setAction(BattleRoleAction::TRANSFERBACK, {.delay = kSlide * 1000});
  });
  addList(new BattleDelayScript(1));
  addCall([&scene, loser = end.win ? SideDefender : SideAttacker] {
    if (auto* angel = dynamic_cast<FightAngel*>(scene.getAngelBySide(loser))) angel->lose();
  });
  addList(new BattleDelayScript(0.2f));
  // A loss ends the battle on whichever wave it comes, a win only on the last. Both are read now,
  // since a later step moves the fight on to its next wave.
  bool over = !end.win || scene.fight().isLastWave();
  if (end.win && over) addList(new BattleGatherScript(scene));
  if (!over) {
    addCall([&scene] {
      for (auto& role : scene.rolesOf(SideDefender)) role->fadeAway();
      scene.fight().next();
      scene.initElements();
    });
  }
  // Made here and not inside a step, so that wave() still gives the wave just fought; by the time
  // the story plays, next() may have been called.
  Ref<StoryScript> story =
      new StoryScript(scene, scene.fight().wave(), end.win ? StoryScript::AfterWin : StoryScript::AfterLoss);
  // A kind that doesn't play stories still gets one as long as its data isn't marked as played. An
  // empty story adds no step.
  bool speaks = (kind.playsStory() || !kind.data->played) && !story->isEmpty();
  // What has been gathered stays in view until the next wave, unless somebody has to say something.
  addHudSlide(*this, scene, false, over || speaks);
  if (speaks) addList(story);
  if (!over) {
    addNextWave(scene);
    return;
  }
  if (end.win && kind.showEndAction()) {
    addCall([&scene] {
      for (auto& role : scene.rolesOf(SideAttacker)) role->setAction(BattleRoleAction::WIN);
    });
    addList(new BattleDelayScript(3));
  }
  // Takes a copy of end, because the reference given to the constructor may be gone when this last
  // step runs.
  addCall([&scene, end] {
    scene.clearRoles();
    scene.typeFactory().requestResultHandle(end);
  });
}

void BattleEndScript::addNextWave(BattleScene& scene) {
  addList(new BattleCopyShowMoveArrowScript(scene));
  addCall([&scene] {
    // The flight's length is ignored here, unlike in BattleGatherScript: the team moves on while
    // the drops are still flying.
    gatherDrops(scene);
    scene.onTeamMove();
  });
}

}  // namespace zaro
