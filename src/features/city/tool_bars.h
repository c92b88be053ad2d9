// The feature buttons of the main screen: along the bottom, up the right edge and up the left edge, the row of running
// activities above, and the button that hides and shows them.
#pragma once
#include <vector>

#include "features/city/button_marks.h"
#include "model/role_data.h"
#include "qx/mm_node.h"
#include "shell/function_type.h"
#include "widgets/mm_button.h"

namespace zaro {

// A feature's button. It draws the marks of the functions it stands for.
class GameToolsBtn : public MMNode {
 public:
  struct Kind {
    std::string picture;          // in assets/ui/mainSceneImg/; it bears the feature's name
    std::vector<int> functions;   // the first one decides whether the button is there at all
    std::function<void()> tap{};  // absent: it opens the first function
  };
  void ctor(const GameUIData* marks, Kind kind);
  const std::string& picture() const { return kind_.picture; }
  const std::vector<int>& functions() const { return kind_.functions; }
  bool isAlert() const { return alert_ && alert_->isVisible(); }
  void tap();
  void updateBtnState();
  void setBtnEnableHdr(bool on) { button_->setEnabled(on, false); }  // off: no tap goes through it, either

 private:
  void onMarkChanged(const int& function);

  const GameUIData* marks_ = nullptr;
  Kind kind_;
  Ref<MMSButton> button_;
  Ref<Node> alert_, new_, double_;
};

// One bar: its buttons stand close together, whatever functions the server has closed.
class ToolBar : public MMNode {
 public:
  // The first button stands at `first`, each further one a step on; hiding slides the bar by `away`.
  void ctor(const GameUIData* marks, std::vector<GameToolsBtn::Kind> kinds, Vec2 first, Vec2 step, Vec2 away);
  void show(bool visible, bool instant = false);
  bool checkIsHadAlert() const;
  GameToolsBtn* button(const std::string& picture) const;
  void update(float) override { seen_ = isShown(); }

 private:
  std::vector<Ref<GameToolsBtn>> buttons_;
  Vec2 away_;
  bool shown_ = true, seen_ = false;
};

// Two further buttons that slide out of the last one of the right bar.
class GameToolsBtnGroup : public MMNode {
 public:
  void ctor(const GameUIData* marks, GameToolsBtn& opener, std::vector<GameToolsBtn::Kind> kinds);
  bool isOpen() const { return open_; }
  void open(bool wanted);
  GameToolsBtn* button(int function) const;

 private:
  std::vector<Ref<GameToolsBtn>> buttons_;
  Ref<Sprite> sign_;  // on the opener: plus or minus
  bool open_ = false;
};

// Rankings, then one button for each running activity.
class GameActivityBtnPanel : public MMNode {
 public:
  void ctor(const GameUIData* marks);
  void show(bool visible) { setVisible(visible); }
  void addBtnById(int function);
  void removeBtnById(int function);

 private:
  void sort();
  void onRecord();
  void onPlayer(const FieldChanges& changes);
  void onActivities(const std::vector<ActivityChange>& changes);
  void onHide(const int& function) { removeBtnById(function); }

  const GameUIData* marks_ = nullptr;
  std::vector<Ref<GameToolsBtn>> buttons_;
};

class GameToolsBtnPanel : public MMNode {
 public:
  void ctor();

  // The player's own hiding: bottom and right bar.
  void toggle();
  // The shell's: everything, except that a screen may keep the right bar.
  void showAll(bool visible);
  void keepRightBar(bool keep, bool apply);

 private:
  void update();
  void onMarkChanged(const int&) { showHiddenNews(); }
  void showHiddenNews();
  void addGuidePoints();

  GameUIData marks_;
  Ref<ToolBar> bottom_, right_, left_;
  Ref<GameToolsBtnGroup> cultivation_;
  Ref<GameActivityBtnPanel> activities_;
  Ref<MMSButton> showButton_;
  Ref<Node> hiddenAlert_;
  bool barsShown_ = true, rightKept_ = false, allShown_ = true;
};

}  // namespace zaro
