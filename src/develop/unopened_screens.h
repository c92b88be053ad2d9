// Screens that have been laid out, and that nothing in the game leads to.
#pragma once
#include <vector>

#include "features/trials/hero_try.h"
#include "shell/base_ui.h"

namespace zaro {

// The hero trial's cards, as the second war's entry to its bosses would look.
class GuildBattleBossEntryUI : public HeroTryTypeUI {
 public:
  void ctor(const OpenArgs& data) {
    tellsDouble_ = false;
    HeroTryTypeUI::ctor(data);
  }
};

// The new year's ground, with nothing on it yet.
class NewYearPackUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

// Offers to keep the mystery merchant in town for good; who declines sends him away.
class DetentionPanel : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

// A box over the screen; a tap beside it closes it.
class LooseBox : public BaseUI {
 protected:
  void ctor(const OpenArgs& data, Size size, const std::string& title);
};

// Whose chat lines the player doesn't want to read: a tap chooses one, "remove" forgives him.
class BlackListView : public LooseBox {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showCells();
  std::vector<int> entries_;  // places only: the server keeps no such list
  int chosen_ = 1;            // 0: nobody
  Ref<MMListView> list_;
};

// Who has said a line of the chat. Opens with the line; without, it shows the player himself.
class UserHeadDialog : public LooseBox {
 public:
  void ctor(const OpenArgs& data);
};

// Fifty cells of the guild war's hero box, to see how its list scrolls.
class GuildHeroBox : public LooseBox {
 public:
  void ctor(const OpenArgs& data);
};

// What a star box of the chapter holds where the player is. Opens with a LevelBoxOpen.
struct LevelBoxOpen {
  int box = 1;  // from 1
  bool tellsStars = true;
};
class LevelBox : public LooseBox {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
