// One place of an enemy team, or a recommended hero: his portrait, or the empty frame. He explains himself while
// pressed, and can say a line. Its position is its middle.
#pragma once
#include "widgets/armature_box.h"
#include "widgets/portrait.h"

namespace zaro {

Row firstGroupOf(int64_t stage);  // of the stage's enemies: a row of npc_group_info
// Who stands for an enemy group (a row of npc_group_info): the npc_info row of its strongest fighter.
Row strongestOf(const Row& group);
// An enemy's figure, standing idle and as large as the tables want him.
Ref<MMArmatureBox> createNpcFigure(const Row& npc, bool toLeft = true);

struct TeamSlotStyle {
  int level = 0;           // shown in place of his own; 0: none
  bool name = false;       // below him
  bool ownedTick = false;  // when the player has this hero
  int faceAt = 1;          // -1 looks to the other side
  float revealAfter = -1;  // seconds until he bursts out of his frame; below 0 he stands there at once
};

class CoinTryItem : public MMNode {
 public:
  static constexpr Size kSize{105, 105};
  void ctor(int npcEntry = 0, const TeamSlotStyle& style = {});
  void registData(int npcEntry, const TeamSlotStyle& style = {});
  int npcEntry() const { return npcEntry_; }
  void talk();  // for three seconds

 private:
  void reveal(float after);

  int npcEntry_ = 0, faceAt_ = 1;
  Ref<MMHeroItem> heroItem_;
  Ref<Node> bg_, nameLabel_, check_;
};

// Has one of a team say something every few seconds, for as long as its parent is on the display.
class TeamTalk : public Node {
 public:
  void ctor(std::vector<Ref<CoinTryItem>> team);

 private:
  void next(float seconds);
  std::vector<Ref<CoinTryItem>> talkList_;
};

}  // namespace zaro
