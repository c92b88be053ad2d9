// The game's buttons: they sound when clicked, carry a red point or decorations, and stay off while what they asked for
// is under way (spend.h).
#pragma once
#include <map>
#include <memory>
#include <optional>

#include "engine/button.h"
#include "qx/mm_node.h"

namespace zaro {

class MMSButton : public Button {
 public:
  // `selected` is the picture of a chosen tab. "#name" is a frame of a loaded sheet.
  void ctor(const std::string& normal = "", float x = 0, float y = 0, const std::string& title = "",
            const std::string& selected = "");

  // The game's way to hear clicks; an empty sound is silent.
  void setOnClickHandlerWithSound(std::function<void()> handler, std::string sound = "GameCommonBtnClick");
  virtual void setTabSelectStyle(bool selected);

  // Off for as long as the result is kept by anybody, whatever setEnabled says meanwhile.
  [[nodiscard]] std::shared_ptr<void> hold();

  // The red point that says "something new here", at the upper right corner unless told otherwise.
  void showAlert(bool shown, std::optional<Vec2> at = {});

  void showDoubleActivityAlert(bool shown);  // "double rewards now", above the button

  void decorate(const Ref<Node>& node, float x, float y);

 private:
  std::string normalPicture_, selectedPicture_;
  std::weak_ptr<void> held_;
};

// A red point on any node.
void setRedPoint(Node& node, bool shown, std::optional<Vec2> at = {});

// How a held button clicks on: the first time after a while, then faster and faster.
struct DownMulti {
  float startSpeed = 1.5f, addSpeed = 0.5f, maxSpeed = 12;  // clicks a second
  float firstDelay = 2;
};

// The feature screens' button: its picture is named below assets/ui/, without ".png".
class MMNodeButton : public MMSButton {
 public:
  void ctor(const std::string& picture, std::function<void()> click = {}, const std::string& caption = "",
            float size = 22);
  void showText(const std::string& text, float size = 22, std::optional<Color> color = {});
  void enableDownMulti(const DownMulti& how = {});

 private:
  void clickAgain(float wait, float speed, const DownMulti& how);
};

// With a count in a badge at its upper left.
class MMSBtnWithNum : public MMSButton {
 public:
  void ctor(const std::string& normal = "", float x = 0, float y = 0, const std::string& title = "",
            const std::string& selected = "");
  void updateBtnData(int count);  // none below 1
  void isShowRedPoint(bool shown) { showAlert(shown); }

 private:
  Ref<Node> btnNumBg_;
  Ref<Label> btnNumTfd_;
};

class MMCheckBox : public MMNode {
 public:
  void ctor(const std::string& off, const std::string& on, std::function<void(bool selected)> changed = {});
  bool getSelected() const { return selected_; }
  void setSelected(bool selected);  // tells nobody

 private:
  Ref<MMSButton> off_, on_;
  bool selected_ = false;
};

}  // namespace zaro
