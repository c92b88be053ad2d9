// The screen of a summoned angel: her painting on the left; on the right her figure, stars and skills, or her auras.
// Opened without an angel it shows the auras of the first one.
#pragma once
#include <span>

#include "features/angels/angel_spell_cell.h"
#include "model/role_data.h"
#include "shell/base_ui.h"
#include "widgets/cards.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

// The arrows have led to another angel.
inline constexpr Event<int> update_angel_gui_preview_event{"update_angel_gui_preview_event"};

class AngelMainUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;

 private:
  enum Tab { Skills = 1, Auras = 2 };
  void toOther(int step);  // another angel
  void update();           // for another angel, or after a star
  void showCard();
  void showTab();
  Ref<MMNode> buildSkills(const ClientAngel& angel);
  Ref<MMNode> buildAuras(const ClientAngel& angel);
  void addFigure(Node& tab, const ClientAngel& angel);
  void showSouls(const ClientAngel& angel);
  void refreshCells();
  void pointAt(std::span<const int> steps, const char* button);
  void addGold(Node& tab, float x, float y);
  void showProgress();
  void onPlayer(const FieldChanges&) { refreshCells(); }
  void onAngel(const AngelChange&);
  void onItems(const ItemChange& change);

  Ref<Node> panel_;
  Ref<MMCardGroup> card_;
  Ref<MMSTabGroup> tabs_;
  Ref<MMNode> tab_, souls_;
  Ref<MMLabel> level_, exp_;
  Ref<ResIconNum> gold_;  // what skills, auras and stars are paid with
  std::vector<Ref<AngelSpellCell>> cells_;
  Weak<ScrollView> auras_;
  int angel_ = 0;  // whose screen this is
  int aurasOf_ = 0;
  float aurasY_ = 0;
};

}  // namespace zaro
