// The hero trial: a card for each vocation; the one that was tapped shows its stages of the day.
#pragma once
#include <array>

#include "features/trials/tries.h"
#include "shell/base_ui.h"
#include "tables/row.h"

namespace zaro {

namespace proto {
class ChangeNotification;
}

// A vocation's card. Its position is its middle.
class HeroTryItem : public MMNode {
 public:
  void ctor(int vocation, std::function<void(int vocation)> click);
  void show(bool open, bool selected);
  void moveTo(Vec2 place);

 private:
  int id_ = 1;
  Ref<MMSButton> button_;
  Ref<Node> figure_;
  Ref<MMLabel> line_;
};

class HeroTryTypeUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;
  void hide() override;

 protected:
  void onBackHandler() override;
  bool tellsDouble_ = true;  // of times with double rewards

 private:
  void updateDayShow();
  void onRecord();
  RowList stagesOf(int vocation) const;  // today's, by level
  void onClickTypeItem(int vocation);
  void showDetail();
  void hideDetail();
  Vec2 placeOf(int vocation) const;
  void onClickLevelItem(const Row& trial);
  void showParts(bool shown);
  void updataDoubleAlert(bool on);
  void onDoubleChange(const proto::ChangeNotification& change);

  int curDay_ = 0, vocationId_ = 0;
  std::array<Ref<HeroTryItem>, 3> itemList_;
  Ref<Node> stages_;  // the panel with the stages, while it is open
  Ref<Node> doubleTip_;
  bool partsShown_ = true;  // these two
};

}  // namespace zaro
