// The player's heroes with a summary of their runes, to choose one from.
#pragma once
#include <functional>

#include "features/runes/rune_data_help.h"
#include "widgets/dialog.h"

namespace zaro {

class MMListView;

class RuneHeroList : public MMDialog {
 public:
  void ctor(std::function<void(const Ref<ClientHero>& hero)> selected);

 private:
  Ref<Node> makeCell(const Ref<ClientHero>& hero);
  void select(const Ref<ClientHero>& hero);

  std::function<void(const Ref<ClientHero>&)> selected_;
};

}  // namespace zaro
