// What the guide shows over the screens: a hand at the target and somebody who explains. It takes every touch; one on
// the target counts.
#pragma once
#include <functional>
#include <string>

#include "widgets/gui_creator.h"

namespace zaro {

struct GuideTalk {
  std::string talk, name, face;  // the picture's name in assets/ui/, "" for none
  Vec2 position;
  bool mirrored = false;
};

class NewGuideTalkPanel : public MMNode {
 public:
  void ctor();
  void show(const GuideTalk& talk);
  void close();  // slides out

 private:
  Ref<Label> text_, speaker_;
  Ref<Node> plates_;
  bool isShow_ = false, mirrored_ = false;
};

class GuideOverlay : public MMNode {
 public:
  void ctor();
  // `tapped` is called once, for a touch within `size` around the point, which stays at its place beside the target.
  void pointAt(Node* target, Vec2 offset, Size size, float angle, std::function<void()> tapped);
  bool pointsAt(const Node& node) const { return target_.get() == &node; }
  static Vec2 placeOf(const Node& target, Vec2 offset);
  // Who speaks steps aside when he would hide the target or leave the screen.
  void say(GuideTalk talk, Vec2 target);
  void hush();
  void leave();

 protected:
  void update(float seconds) override;

 private:
  void layHand(Size size, float angle);
  void hint();
  void onTouch(Vec2 point);

  Ref<Sprite> hand_;
  Ref<Node> pointer_, touch_;
  Ref<NewGuideTalkPanel> talkPanel_;
  std::function<void()> tapped_;
  Weak<Node> target_, hint_;
  Vec2 offset_, place_;
  Size hitBox_;
  bool isLeaving_ = false;
};

}  // namespace zaro
