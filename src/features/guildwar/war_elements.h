// What stands on the map of a guild war: camps, islands with mines, the boss, gifts, monsters and bottles, and rocks.
// An element stands on the middle of its lower edge. Texts and bubbles keep their size on the screen at every zoom.
#pragma once
#include "features/guildwar/war_data.h"
#include "qx/mm_node.h"

namespace zaro {

class MMHeroItem;
class MMLabel;
class Sprite;

class ConsortiaBattleElement : public MMNode {
 public:
  void ctor(const Row& model);  // a row of the islands or of the events: picture and animation
  const Row& modelData() const { return model_; }

  // Floats above the element and over all others: the map holds it.
  const Ref<Node>& bubble() const { return bubble_; }
  Vec2 bubblePlace() const { return position() + Vec2{0, bubbleY_}; }

  virtual void setZoom(float zoom);      // signs keep their size on the screen, but are smaller from far away
  void setFocus(bool focused);           // pulses while it is chosen
  virtual Rect getElementRect() const;   // around its foot
  bool collicDisplay(Vec2 point) const;  // on the map
  bool isNameAt(Vec2 point) const;
  bool isBubbleAt(Vec2 point) const;
  void onClick();

 protected:
  virtual void onOpen() {}
  virtual float touchMargin() const { return 0; }
  Sprite& addPicture(const std::string& picture, Vec2 at = {}, float scale = 1);
  void addAnimation(int64_t effect, Vec2 at = {}, float scale = 1);
  void addName(const std::string& name, Color color, float y, const std::string& icon = "");
  // `y` counts in the map's pixels; the content, and `touch`, where a finger hits it, in the screen's.
  void addBubble(const Ref<Node>& content, float y, const Rect& touch, float scale = 1);
  void addBubble(const std::string& picture, float y, float scale = 1);
  void keepSize(const Ref<Node>& node) { constant_.push_back(node); }

  Ref<Node> displayContainer;
  Ref<Node> area_;  // what a finger can hit
  Ref<Node> nameLabel;

 private:
  Row model_;
  Ref<Node> bubble_, bubbleContent_;
  Rect nameTouched_, bubbleTouched_;
  std::vector<Ref<Node>> constant_;
  void grow(const Rect& by);
  Rect touched_;
  float bubbleY_ = 0;
};

// A rock or a wreck.
class GuildBattleDecorate : public ConsortiaBattleElement {
 public:
  void ctor(const Row& model);
};

// A guild's home. A tap shows the guild.
class ConsortiaBattleCampsite : public ConsortiaBattleElement {
 public:
  void ctor(const Row& model, const WarGuildInfo& guild);
  const WarGuildInfo& guildData() const { return guild_; }

 protected:
  void onOpen() override;

 private:
  WarGuildInfo guild_;
};

// An island with mines.
class WarIsland : public ConsortiaBattleElement {
 public:
  void ctor(const Row& model, Color color);
  void setZoom(float zoom) override;
  void open() { onOpen(); }

 protected:
  virtual bool hasMines() const { return true; }
};

// An island of the first war: each of its mines belongs to whoever takes it.
class ConsortiaBattleIsland : public WarIsland {
 public:
  void ctor(const Row& model);
  void updateIslandInfo();  // who holds how many of its mines
  void setZoom(float zoom) override;

 protected:
  bool hasMines() const override;
  void onOpen() override;

 private:
  Ref<Node> occupancy_;
};

// An island of the second war: it belongs to a camp.
class GuildBattleIsland : public WarIsland {
 public:
  void ctor(const Row& model, const WarGuildInfo& owner);

 protected:
  void onOpen() override;

 private:
  WarGuildInfo owner_;
};

// The boss whom the player's own guild meets.
class ConsortiaBattleBoss : public ConsortiaBattleElement {
 public:
  void ctor(const Row& model);
  void updateTimeShow();  // the boss's times have changed

 protected:
  void onOpen() override;

 private:
  void showFace();
  Ref<Node> head_;
  Ref<MMHeroItem> face_;
  Ref<MMLabel> cdLabel;
};

// Something that turned up: a gift, a monster or a bottle.
class ConsortiaBattleEventEle : public ConsortiaBattleElement {
 public:
  void ctor(const Row& model, const proto::WarEvent& event, int posIndex);
  int posIndex() const { return posIndex_; }  // which of its kind's places it has
  const proto::WarEvent& stateData() const { return event_; }
  void update(const proto::WarEvent& event) { event_ = event; }

 protected:
  void onOpen() override;
  float touchMargin() const override { return 30; }

 private:
  proto::WarEvent event_;
  int posIndex_ = 0;
};

// A gift was collected, or a monster or bottle has gone.
inline constexpr Event<int> WAR_EVENT_GONE{"WAR_EVENT_GONE"};

}  // namespace zaro
