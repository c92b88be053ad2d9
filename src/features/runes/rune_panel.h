// The stage of the rune screen: a hero in his magic circle, his five runes around him.
#pragma once
#include <array>
#include <functional>

#include "features/runes/rune_data_help.h"
#include "widgets/mm_button.h"

namespace zaro {

class MainSceneRoleBox;
class MMLabel;

class RuneItem : public MMNode {
 public:
  void ctor(const RuneInfo& rune, std::function<void()> click);
};

class RunePanel : public MMNode {
 public:
  struct Events {
    std::function<void()> chooseHero;
    std::function<void(int step)> toOther;  // the hero before or behind this one
    std::function<void(int idx)> openRune;
  };
  void ctor(Events events);

  void refreshHero(const Ref<ClientHero>& hero);
  void playHeroShowEffect();                    // he enters, and his runes light up one after the other
  void onRuneLevelUP(const std::string& gain);  // what he has gained

 private:
  void refreshMagic(int heroType, bool turns);
  void refreshHeroInfo(const ClientHero& hero);
  std::string lightOf(const char* part) const;  // an effect in the colour of the hero's type

  Events events_;
  Ref<Node> magic_, stage_, info_, arrows_, runes_;
  Ref<MMSButton> addHero_, heroButton_;
  Ref<Node> figure_;
  Ref<MMLabel> power_;
  int heroType_ = 2;
};

}  // namespace zaro
