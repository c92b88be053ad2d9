// What shows itself in a battle for a moment: numbers, texts, lights, after-images, things that enemies drop. Each goes
// by itself.
//
//   make<BattleDataTextEffect>(getTxt("x01015"))->show(role);             // over its head
//   make<BattleDataResEffect>("430000")->show2(role, role.getCenterPos());   // in any node
#pragma once
#include <functional>
#include <string>

#include "battle/view/battle_element.h"
#include "engine/armature.h"
#include "services/colors.h"
#include "widgets/drop.h"

namespace zaro {

class BattleHost;
class BattleRole;

// An effect of the game's list in its size for battles, showing "body".
Ref<Armature> createBattleArmature(const std::string& name, Armature::Loop loop = Armature::Loop::Once);

class BattleDataEffect : public BattleElement {
 public:
  void show(BattleRole& role);  // over its head
  void show2(Node& parent, Vec2 at, float delay = 0);

 protected:
  // What is to be read: it takes the free place that is nearest to its own, beside all others.
  void addWords(const Ref<Node>& words, float scale, Vec2 at = {});
  void reserve(Size words, Vec2 at);  // for words that are part of a picture
  virtual float getDelay(BattleRole&) const { return 0; }
  virtual void place(BattleRole&) {}  // beside what the role shows already
  virtual void startShowAction() = 0;

 private:
  void findRoom();

  Size words_;    // empty: nothing to be read, so it may lie over others
  Vec2 wordsAt_;  // their middle
  Vec2 place_;    // where it is, or will be once it has risen
  bool shown_ = false;
};

class BattleDataDamageEffect : public BattleDataEffect {
 public:
  void ctor(int64_t change);

 protected:
  void place(BattleRole& role) override;
  void startShowAction() override;
};

class BattleDataDamageDoubleEffect : public BattleDataDamageEffect {  // of a critical hit
 public:
  void ctor(int64_t change);

 protected:
  void place(BattleRole& role) override;
  void startShowAction() override;
};

class BattleDataHealEffect : public BattleDataEffect {
 public:
  void ctor(int64_t change);

 protected:
  void place(BattleRole& role) override;
  void startShowAction() override;
};

class BattleDataTextEffect : public BattleDataEffect {
 public:
  void ctor(const std::string& text, Color color = C3_BLUE, float size = 30);
  void showStacked(BattleRole& role);  // at once, like a number

 protected:
  float getDelay(BattleRole& role) const override;
  void place(BattleRole&) override { setPosition(0, -60); }  // below the numbers
  void startShowAction() override;
};
using BattleTxtEffect = BattleDataTextEffect;  // over an item of the HUD

class BattleSkillNameEffect : public BattleDataEffect {
 public:
  void ctor(const std::string& text);

 protected:
  void startShowAction() override;

 private:
  Ref<Node> label_;
};

// An effect that plays once.
class BattleDataResEffect : public BattleDataEffect {
 public:
  void ctor(const std::string& name, std::function<void()> onDone = {});

 protected:
  void startShowAction() override;

 private:
  Ref<Armature> armature_;
  std::function<void()> done_;
};

// An effect that a stage's story sets: it plays once, or until it is disposed or has flown where it is sent.
class BattleResEffect2 : public BattleElement {
 public:
  struct Style {
    float delay = 0;
    std::string movement = "body";
    bool loop = false;
    std::function<void()> onDone;
  };
  void show(Node& parent, const std::string& path, Style style);
  void moveTo(float delay, Vec2 to, float seconds);  // and is removed there
};

// A still image of a figure that fades.
class BattleShadowEffect : public BattleElement {
 public:
  void show(BattleRole& role, Vec2 at, float alpha);
};

// A thing that springs from an enemy and lies there until the player touches it or all are gathered. Coins don't wait.
class BattleDropItemEffect : public BattleElement {
 public:
  void show(BattleHost& host, const DropRecord& drop, Vec2 from, float floorY);
  void moveToBag(float delay = 0);

 protected:
  void update(float seconds) override;

  BattleHost* host_ = nullptr;
  DropRecord drop_;
  Vec2 speed_;
  float floor_ = 0, fall_ = 0;
  bool flying_ = false;
};

// Coins that burst from an enemy who is hurt, and go to the counter at once.
class BattleDropCoinEffect : public BattleDropItemEffect {
 public:
  void show(BattleHost& host, const DropRecord& drop, Vec2 from, float delay);

 protected:
  void update(float seconds) override;
};

float gatherDrops(BattleHost& host);        // all fly to the bag, one after the other; when the last one is there
void clearBattleEffects(BattleHost& host);  // ends the spells under way; the last blows and numbers fade by themselves

}  // namespace zaro
