// Screens to try widgets and fights with.
#pragma once
#include <string>
#include <vector>

#include "shell/base_ui.h"

namespace zaro {

// A long list: forty rows of six items.
class TestUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

// Its back button starts a fight of the gold trial. The developer's panel shows single widgets on it.
class TestUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

  struct Exercise {
    const char* name;
    void (TestUI2::*start)();
  };
  static const std::vector<Exercise>& exercises();

 protected:
  void onBackHandler() override;

 private:
  Node& stage();  // emptied for the next one
  void testPropertyNode();
  void testPropItem();
  void testAnimation();
  void testEffect();
  void initStarPanel();
  void testResNum();
  void testHeroItem();
  void testFloatText();
  void testTaskHint();
  void testTip();
  void testTopLayer();
  void testDrag();
  void initTabGroup();
  void initTabGroup2();
  void testBattlePause();
  void testLevelInfo();
  void testEditbox();
  void testTable();
  void testTouches();
  void testWinPos();
  void testSignAward();

  Ref<Node> stage_;
};

}  // namespace zaro
