// Where an artifact, a piece or a material comes from, and the way there: the tower, the shop, or pieces in the bag.
#pragma once
#include "model/role_data.h"
#include "widgets/dialog.h"

namespace zaro {

class ArtifactGetPathPanel : public MMDialog {
 public:
  // `toBag` shows the pieces in the bag that is open already; else the bag opens.
  void ctor(int entry, std::function<void(int piece)> toBag = {});

 private:
  struct Way {
    const char* icon;
    std::string title, desc, closed;  // `closed` says why it isn't open
    std::function<void()> go;
  };
  std::vector<Way> findWays();
  Way drop() const;
  Way store();
  Way bag();
  void showWays(const std::vector<Way>& ways);
  void addWay(const Way& way, float y);
  void onItems(const ItemChange& change);

  int entry_ = 0;
  std::function<void(int)> toBag_;
  Ref<Node> ways_;
};

}  // namespace zaro
