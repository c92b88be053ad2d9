// The runes of a hero: one is chosen, then one of the five runes is fed.
#pragma once
#include "features/runes/enchanting_panel.h"
#include "features/runes/rune_panel.h"
#include "shell/base_ui.h"

namespace zaro {

class RuneUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;  // from a rune back to its hero

 private:
  void createHeroList();
  void showHero(const Ref<ClientHero>& hero);
  void toOtherHero(int step);
  void openRune(int idx);
  void toOtherRune(int step);

  Ref<ClientHero> hero_;
  Ref<RunePanel> runePanel_;
  Ref<EnchantingPanel> enchantingPanel_;
  std::vector<int64_t> before_;  // what the runes gave when the first of them was opened
};

}  // namespace zaro
