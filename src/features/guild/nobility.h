// Nobility as the table tells it: levels in classes, each with stars, and privileges that grow with the VIP level.
#pragma once
#include <string>
#include <vector>

#include "qx/mm_node.h"
#include "tables/row.h"

namespace zaro {

constexpr int kNobilityClasses = 11;

Row nobilityLevel(int64_t level);            // an empty row beyond the last
RowList nobilityClass(int number);           // its levels; the first names the class's gift
int64_t nobilityExpTo(int64_t level);        // that the player still needs
std::string nobilityName(const Row& level);  // "骑士2星"

std::string nobilityGain(const Row& level, const char* column = "des");  // a text with what all heroes gain

struct Privilege {
  std::string text;
  bool held;  // the best one that the player's VIP level reaches
};
std::vector<Privilege> privilegesOf(const Row& level);

// The badge of a level with its stars, and its name below when asked for. 130 pixels wide; its position is its middle.
class BanneretIcon : public MMNode {
 public:
  void ctor(const Row& level, bool withName = false);
};

}  // namespace zaro
