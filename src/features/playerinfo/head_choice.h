// Which head the player shows to others: of those that everybody has, of grown heroes, of owned angels, and special
// ones.
#pragma once
#include "proto/change.h"
#include "widgets/dialog.h"

namespace zaro {

class GroupHeadImgSetPanel : public MMDialog {
 public:
  void ctor();

 private:
  struct Head {
    int64_t id;
    int imgType;  // an AvatarType: which folder its picture lies in
  };
  struct Group {
    std::string title, note;
    std::vector<Head> heads;
  };
  static std::vector<Group> groups();
  Ref<Node> makeGroup(const Group& group);
  void choose(const Head& head);
  void onPlayerChange(const FieldChanges&) { markWorn(); }
  void markWorn();

  Ref<Node> mark_;
};

}  // namespace zaro
