// Where an artifact, a piece or a material comes from, and the way there: the tower, the shop, or pieces in the bag.
#pragma once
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
  Way drop(int entry) const;
  Way store();
  Way bag(int entry, std::function<void(int)> toBag);
  void addWay(const Way& way, float y);
};

}  // namespace zaro
