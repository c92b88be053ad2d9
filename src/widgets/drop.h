// Rewards: what one is, and how it is shown.
//
//   auto row = make<MMDropGroup>(reply.drops());      // also a drop id of the tables, or {{COST_COIN_TYPE, 0, 500}}
#pragma once
#include <google/protobuf/repeated_field.h>

#include <functional>
#include <string>
#include <vector>

#include "model/game_constants.h"
#include "qx/mm_node.h"

namespace zaro {

namespace proto {
class Drop;
}

class MMLabel;
class Sprite;

// So many of one thing: `drop_type` is an AssetType, `item_id` says which item, hero or angel.
struct DropRecord {
  int drop_type = 0, item_id = 0;
  int64_t amount = 1;
  bool turned = false;  // a hero whom the player had already: given as soul stones
};

class DropList : public std::vector<DropRecord> {
 public:
  DropList() = default;
  DropList(int dropId);  // what the tables give for it
  DropList(std::initializer_list<DropRecord> records) : vector(records) {}
  DropList(std::vector<DropRecord> records) : vector(std::move(records)) {}
  DropList(const google::protobuf::RepeatedPtrField<proto::Drop>& drops);
  DropList(const std::vector<proto::Drop>& drops);
};

// Angels come as the stones that call them, and heroes whom the player has as their soul stones.
DropRecord shownDrop(const DropRecord& drop);
std::string dropPicture(const DropRecord& drop);
int dropQuality(const DropRecord& drop);  // 1 to 6

struct DropItemStyle {
  bool tips = true;               // explains itself while pressed
  bool showOne = false;           // shows the amount 1 as well
  std::function<void()> click{};  // makes it a button
};

// The icon of a reward with its amount, 109 pixels square. Its position is its lower left corner.
class MMDropItem : public MMNode {
 public:
  static constexpr float kSize = 109;
  void ctor() { ctor(DropRecord{}); }  // empty until updateData
  void ctor(const DropRecord& drop, const DropItemStyle& style = {});
  void updateData(const DropRecord& drop);
  const DropRecord& data() const { return data_; }

  void setNum(int64_t amount);
  void hideNum();
  MMLabel& numTfd() { return *numTfd_; }
  void dark(bool dark = true);
  void isShowGraw(bool grey) { setGrey(grey); }

 private:
  DropRecord data_;
  DropItemStyle style_;
  Ref<MMNode> icon_;
  Ref<MMLabel> numTfd_;
};

class MMPropItem : public MMDropItem {
 public:
  void ctor(int itemEntry, int64_t count = 1) { MMDropItem::ctor({ITEM_TYPE, itemEntry, count}); }
};

struct DropGroupStyle {
  bool showOne = false;
  bool toLeft = false;  // its position is the left end of the row, else the middle
  float spacing = 116;
  float scale = 1;
};

class MMDropGroup : public MMNode {
 public:
  void ctor(const DropList& drops, const DropGroupStyle& style = {});
  void dark(bool dark = true);
  const std::vector<Ref<MMDropItem>>& coinTable() const { return cells_; }

 private:
  std::vector<Ref<MMDropItem>> cells_;
};

// One line of currencies and small items with their amounts. Widths of 0 are as wide as the amounts come.
struct RewardRowStyle {
  float coinWidth = 0, itemWidth = 0, otherWidth = 0, gap = 10, iconHeight = 34, fontSize = 24;
};

class MMRewardPanelRender : public MMNode {
 public:
  void ctor(const DropList& drops, const RewardRowStyle& style = {});
};

}  // namespace zaro
