// Panels that explain what lies under the finger. A widget says what its panel is, the rest happens by itself:
//
//   setPressTip(*icon, [spell] { return make<RoleUISkillTipsPanel>(spell); });
#pragma once
#include <functional>
#include <string>

#include "widgets/drop.h"

namespace zaro {

// Shows the panel above the node while a finger rests on it. In lists a drag still scrolls. A null panel shows nothing.
void setPressTip(Node& node, std::function<Ref<Node>()> panel);

// One tip at a time, kept inside the scene, gone with the next touch.
class TipsManager {
 public:
  // `over` is what it explains: the tip lies in front of it, whatever layer that stands on.
  void showTip(const Ref<Node>& tip, float x = 0, float y = 0, const Node* over = nullptr);  // its lower left corner
  void showTipAt(const Ref<Node>& tip, const Rect& world, const Node* over = nullptr);       // above, or beside it
  void showTextTip(const std::string& text, float x, float y, float width = 200, float fontSize = 28);
  void hideTip();
  Node* tip() const { return tip_.get(); }

 private:
  Weak<Node> tip_, ground_;
};
extern TipsManager* const g_tipsManager;

// The panels. Each is as large as what it tells, its position is its lower left corner.
class Tip : public MMNode {
 protected:
  void initBg(float width, float height, const std::string& picture = "");
};

class TipText : public Tip {
 public:
  void ctor(const std::string& text, float width = 200, float fontSize = 28);
};

// Anything that can be a reward: what it is, what it gives, what it is worth.
class TipDrop : public Tip {
 public:
  void ctor(int dropType, int id);
};

// Tells of a reward until the next touch.
void explainDrop(const DropRecord& drop, const Node& cell);

class TipProp : public TipDrop {
 public:
  void ctor(int itemEntry) { TipDrop::ctor(ITEM_TYPE, itemEntry); }
};

class TipHero : public Tip {
 public:
  void ctor(int npcEntry, int descIndex = 2);  // which of the row's descriptions
};

class RoleUISkillTipsPanel : public Tip {
 public:
  void ctor(int spellEntry);
};

}  // namespace zaro
