// Rankings: a window with a list of players, and its rows. The first three have medals.
//
//   make<RankPanel>(entries, RankPanelStyle{.ownRank = 12, .tapped = [this](int index) { ... }})->show(*this);
#pragma once
#include <array>

#include "widgets/dialog.h"

namespace zaro {

class MMLabel;

struct RankEntry {
  int64_t rank = 0;
  std::string picture{};  // of the head; "": no head
  int64_t level = 0;      // no badge below 1
  std::string name{};
  std::string note{};   // below the name: a guild, a server
  std::string value{};  // at the right end
};

// Its position is its lower left corner.
class RankRow : public MMNode {
 public:
  static constexpr float kHeight = 99;
  void ctor(const RankEntry& entry, float width, std::function<void()> tapped = {});
};

struct RankPanelStyle {
  std::string title{};                    // "排行榜"
  int64_t ownRank = 0;                    // 0: not ranked yet
  std::string hint{};                     // a line at the bottom: when rewards come
  std::array<std::string, 3> headings{};  // pictures above rank, player and value
  std::function<void(int index, Node& row)> tapped{};
};

class RankPanel : public MMDialog {
 public:
  void ctor(const std::vector<RankEntry>& entries, const RankPanelStyle& style);
  void updateMyRankHdr(int64_t rank);

 private:
  Ref<MMLabel> ownRank_;
};

}  // namespace zaro
