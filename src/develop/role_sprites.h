// Figures that walk about a scene by themselves and face where they go.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/action.h"
#include "engine/label.h"
#include "qx/mm_node.h"
#include "widgets/armature_box.h"

namespace zaro {

// Hides itself while it stands outside the window.
class ActionSprite : public MMNode {
 public:
  void ctor();
  void loadAvt(const std::string& path);  // below assets/: "avt/hero1/100000"
  void gotoAndPlay(const std::string& action);
  void setOutAutoInvisible(bool hides);
  void isShow(bool shown) { setVisible(shown); }
  bool checkPosition();  // whether it is within the window

 protected:
  virtual void animationCompleteInit() {}  // the figure has come
  Ref<Armature> animation_;

 private:
  std::string curAction_;
  Ref<Action> autoSchedule_;
};

// Degrees clockwise from the right side of the screen.
enum class Facing {
  East = 0,
  SouthEast = 45,
  South = 90,
  SouthWest = 135,
  West = 180,
  NorthWest = 225,
  North = 270,
  NorthEast = 315
};

class FightRole : public ActionSprite {
 public:
  void initByInfo(int id, const std::string& path);
  int id() const { return id_; }
  void setNameShow(const std::string& text);

  void playAction(const std::string& action, bool loop, std::function<void()> ended = {});
  void moveTo(Vec2 to, bool keepFacing = false);  // stands still when it is there
  void stopMove();
  bool isMoving() const { return moveDestPos_.has_value(); }
  void faceTo(Facing facing);
  void faceAt(Vec2 point);
  Facing facing() const { return faceType_; }

 protected:
  void animationCompleteInit() override { updateShowAction(); }

 private:
  void updateShowAction();
  void updatePos();

  int id_ = 0;
  std::string actionType_ = "idle";
  bool actionLoop_ = true;
  std::function<void()> actionEndHandle_;
  Facing faceType_ = Facing::East;
  std::optional<Vec2> moveDestPos_;
  Ref<Action> updateAction_;
  Ref<Label> nameLabel_;
};

}  // namespace zaro
