// What stands in the guild's hall. A building of a level that the guild hasn't reached is grey; the others open their
// feature when tapped.
#pragma once
#include "engine/armature.h"
#include "engine/sprite.h"
#include "qx/mm_node.h"
#include "tables/row.h"
#include "widgets/chat_bubble.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

class ConsortiaScene;

namespace proto {
class Banquet;
}

class ConsortiaBuild : public MMNode {
 public:
  enum Entry {
    MainHall = 10000,
    Training = 11000,
    Camp = 12000,
    Table1 = 13000,
    Table2 = 14000,
    Table3 = 15000,
    Shop = 16000,
    Warehouse = 17000,
    Wharf = 18000,
    Research = 19000,
    Board = 20000,
    BanquetHall = 21000,
    Nobility = 22000
  };
  // `info` tells what and where, `look` its picture at its level.
  void ctor(ConsortiaScene* hall, const Row& info, const Row& look);

  int entry() const { return int(info_.integer("entry")); }
  virtual bool collicDisplay(Vec2 point) const { return hits(point, 30, 0); }
  virtual void setFocus(bool focused, Vec2 point);
  virtual void onClick(Vec2 point);
  void onTimeChange();  // takes the hall's light
  void showRedPoint(bool shown);

 protected:
  virtual void onOpen();
  virtual void initNameLabel() { addPlate(-50); }
  void addPlate(float offset);
  bool hits(Vec2 point, float extraTop, float extraSide) const;
  bool covers(const Node& sign, Vec2 point) const;  // what hangs above the building
  bool isLocked() const;

  ConsortiaScene* hall_ = nullptr;
  Row info_;
  Ref<Node> display_;  // the picture and what moves on it
  Ref<Sprite> picture_;

 private:
  Ref<Node> plate_, redPoint_;
  Ref<MMLabel> name_;
};

// A banquet table: who sits there, how long it still goes, and that there is a seat.
class ConsortiaBuildParty : public ConsortiaBuild {
 public:
  void ctor(ConsortiaScene* hall, const Row& info, const Row& look);

  int getIdx() const { return entry() / 1000 - 13; }
  int64_t getLeftSeconds() const;  // 0 or less: nothing goes on
  void updateState();
  bool collicDisplay(Vec2 point) const override;

 protected:
  void onOpen() override;
  void initNameLabel() override {}

 private:
  const proto::Banquet* party() const;
  Row mode() const;  // of the banquet here, if any
  void sitDown();
  void onUpdateTime();
  void notPartyShow();
  void showJoinEffect(bool shown);

  int shownMode_ = 0;
  Ref<Node> seatRow_, line_, join_;
  Ref<Armature> meal_;
  Ref<MMProcessBar> bar_;
};

// The board with the guild's announcement, which it says now and then. Officers tap the bubble to change it.
class ConsortiaBuildClipboard : public ConsortiaBuild {
 public:
  void ctor(ConsortiaScene* hall, const Row& info, const Row& look);
  bool collicDisplay(Vec2 point) const override;
  void setFocus(bool focused, Vec2 point) override;
  void onClick(Vec2 point) override;
  void refresh();  // when it says something new

 protected:
  void onOpen() override;
  void initNameLabel() override { addPlate(-40); }

 private:
  bool inBubble(Vec2 point) const { return point.y > y() + 150; }
  void showBubble();
  void changeAnnouncement(const std::string& text);

  std::string said_;
  Ref<MMChatBubble> bubble_;
};

Ref<ConsortiaBuild> createBuild(ConsortiaScene* hall, const Row& info, const Row& look);

// Asks for a banquet's details; its window opens with them.
void openParty(int index);
// Who sits at a table already is asked whether he wants to go there; `here` is the one he has tapped.
bool goToOwnParty(Node* asker, int here = -1);

}  // namespace zaro
