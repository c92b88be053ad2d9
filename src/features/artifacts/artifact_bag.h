// All artifacts and pieces of the player, and the collection of all that there are. From here they are worn, composed
// and sent to the furnace. Opens with ArtifactBagOpen.
#pragma once
#include "features/artifacts/change_panel.h"
#include "shell/base_ui.h"

namespace zaro {

struct ArtifactBagOpen {
  int piece = 0;         // shows the pieces, this one first
  int mainPosition = 0;  // shows what fits that place
};
// Asks the server and opens the bag.
void openArtifactBag(ArtifactBagOpen open = {});
void openArtifactShop();

class ArtifactBag : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  enum Tab { Artifacts = 1, Pieces, Sets };
  void showTab();
  void showList(ArtifactList list, const char* emptyKey);
  void showSets();
  void select(ArtifactCell& cell);
  void showButtons(const ArtifactInfo& item);
  Ref<MMSButton> addButton(const char* title, const char* picture, float x, const char* name);
  void compose(const ArtifactInfo& piece, MMSButton& button);
  void onBagChange(const ItemChange& change);

  ArtifactBagOpen open_;
  Ref<ArtifactInfoView> info_;
  Ref<Node> right_, buttons_, content_;
  Ref<MMSTabGroup> tabs_;
  Ref<MMListView> list_;
  Ref<ArtifactCell> selected_;
  ArtifactInfo chosen_{0};  // what it showed last: it stays chosen when the list is made anew
};

}  // namespace zaro
