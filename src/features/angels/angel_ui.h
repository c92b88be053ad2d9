// The gallery of all angels: a ring of cards, the painting and the description of the one on top. The player summons
// here, and opens the screen of an angel that is his.
#pragma once
#include "features/angels/angel_ring.h"
#include "model/role_data.h"
#include "shell/base_ui.h"

namespace zaro {

class AngelUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;
  void hide() override;  // its painting stays, behind the angel's screen

 private:
  void build();
  void showAngel(int angelEntry);
  void showPainting(const int& angelEntry);
  void describe(const ClientAngel& angel);
  void choose(int angelEntry, MMSButton& button);
  void onAngel(const AngelChange& change);
  void onItems(const ItemChange& change);
  void onRecord();

  Ref<AngelPreviewCircle> ring_;
  Ref<Node> painting_, description_;
  int painted_ = 0;
};

}  // namespace zaro
