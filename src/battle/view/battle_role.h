// The figure of one unit on the battle's stage. It follows the unit's record by itself: bars, buffs, pauses, size.
//
//   auto role = createRole(unit, host);           // an angel, a boss, a hero or a monster
//   role->setPosition(host.getStartPosition(side, place));
//   role->initByData(unit);
//   host.elementContainer().addChild(role);
#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>

#include "battle/view/battle_element.h"
#include "battle/view/role_action.h"
#include "engine/armature.h"
#include "sim/battle_unit.h"

namespace zaro {

class BattleBuffBaseEffect;
class BattleHost;
class MMChatBubble;
class MMProcessBar2;

inline constexpr int RIGHT = 1, LEFT = -1;  // where a figure looks
constexpr int towardsEnemy(int side) { return side == SideAttacker ? RIGHT : LEFT; }

// Developers switch them on in the chat: hit points are always shown, energy as well.
inline bool HP_SHOW = false, ENERGY_SHOW = false;

class BattleRole : public BattleElement {
 public:
  void ctor(BattleHost& host);
  // Shows another unit from now on, with its own figure. `ready` runs once that is there.
  virtual void initByData(const BattleUnit& unit, std::function<void(BattleRole&)> ready = {});
  const BattleUnit* data() const { return unit_.data(); }
  BattleHost& host() const { return *host_; }
  int getOwner() const override;
  std::string storyId;  // its name in a stage's story

  // What it does. False when what it does now can't be cut short.
  bool setAction(BattleRoleAction::Type type, BattleRoleAction::Data data = {}, bool force = false);
  BattleRoleAction& action() { return action_; }
  void playDefaultAction() { setAction(BattleRoleAction::FIDLE); }
  void forceTransferBack();  // to its place, at once
  void stagger();            // thrown back a little by a blow

  // One movement of its figure. `ended` runs once when it doesn't loop; at once when the figure has no such movement.
  void playAction(const std::string& movement, bool loop = false, std::function<void()> ended = {}, float speed = 1);
  const std::string& movement() const { return movement_; }

  struct Walk {
    float speed = 250;  // pixels a second
    float delay = 0;
    bool leadsCamera = false;
    std::function<void(int rid)> arrived;
  };
  float moveTo(Vec2 to, Walk walk);  // returns the seconds it takes
  float moveTo(Vec2 to) { return moveTo(to, Walk()); }
  void stopMove();

  void faceTo(int face);
  void faceAt(float x);
  int faceType() const { return face_; }

  // Where effects are tied to it, from its position.
  Vec2 getHeadPos() const { return anchorOf("head1", {0, 150}); }
  Vec2 overHead(float higher = 0) const;  // on the stage, low enough to be read even over tall figures at the back
  Vec2 getCenterPos() const { return anchorOf("center1", {0, 80}); }
  Vec2 getTriggerPos(int point = 1) const;  // 1 to 5

  // Numbers and texts that come close together take turns.
  int getDamEffIndex(float seconds = 0.33f);
  float getEffectDelay();

  // Its size is the unit's, times every factor; a factor stays under its key until it is 1 again.
  void setBigScale(float factor, float seconds = 0, int key = 0);
  virtual float getBodyScale() const;
  void changeAvatar(const Ref<Armature>& avatar);  // in place of its own figure
  void backAvatar();
  Armature* body() const { return body_.get(); }
  std::string figurePath() const;

  virtual void updateHpShow(bool show);
  float talk(const std::string& text, float higher = 0, float seconds = 0, int frame = 2);  // frame: the bubble's tail
  void stopTalk();
  void clearBuff();              // takes off what shows its buffs
  void showTestInfo(bool show);  // who it is and where it stands, for developers

  void dispose() override;
  void fadeAway();  // it is out of the fight already, and goes from the stage in a moment

 protected:
  virtual void onResInitComplete() {}
  virtual void initHpBar();
  void update(float seconds) override;
  void onEnter() override { scheduleUpdate(); }
  void onExit() override;

 private:
  Vec2 anchorOf(const std::string& bone, Vec2 otherwise) const;
  void applyScale(float seconds = 0);
  void setBody(const Ref<Armature>& body);
  void onHpChange(bool initial);
  void onEnergyChange();
  void onBuffChange();
  void showAttributeText();
  void clear();
  void preload();

  BattleHost* host_ = nullptr;
  PropertyBinding<const BattleUnit> unit_;
  BattleRoleAction action_{*this};
  std::vector<Ref<Armature>> preloaded_;
  Ref<Armature> body_, ownBody_;  // they differ while a buff gives it another figure
  Ref<MMProcessBar2> hpBar_, spBar_;
  Ref<MMChatBubble> chatBubble_;
  Ref<Node> testInfo_;
  std::map<std::pair<int, int>, Ref<BattleBuffBaseEffect>> buffEffects_;  // by type; attribute changes by attribute too
  std::map<int, float> bigScale_;
  std::set<std::string> announced_;  // texts that wait for their turn
  std::string movement_;
  std::function<void()> ended_;
  float speed_ = 1, lastRate_ = -1, lastX_ = 0, effectDelay_ = 0;
  int face_ = RIGHT, damEffIndex_ = 0;
  bool loop_ = true, leadsCamera_ = false, cleared_ = false;
};

class FightAngel : public BattleRole {
 public:
  void initByData(const BattleUnit& unit, std::function<void(BattleRole&)> ready = {}) override;
  void initAuraEff();       // lights the aura under it, if its quality gives one
  void lose();              // falls, and its aura goes out
  void hide();              // goes as it does when it falls
  bool showedAura = false;  // what it gives to its side has been told
  void updateHpShow(bool) override {}

 protected:
  void initHpBar() override {}

 private:
  Ref<Armature> aura_;
};

class BattleBoss : public BattleRole {
 public:
  float getBodyScale() const override { return BattleRole::getBodyScale() * 1.2f; }

 protected:
  void onResInitComplete() override;

 private:
  Ref<Armature> aura_;
};

Ref<BattleRole> createRole(const BattleUnit& unit, BattleHost& host);

}  // namespace zaro
