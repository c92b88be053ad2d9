// The angels on a ring of cards whose upper part is seen. A finger turns it; the card on top is the one that is shown.
#pragma once
#include <functional>
#include <vector>

#include "model/angel_manager.h"
#include "widgets/mm_button.h"

namespace zaro {

class AngelCard : public MMNode {
 public:
  void ctor(const ClientAngel& angel, std::function<void()> tapped, std::function<void(MMSButton&)> act);
  void show(std::function<void()> grown);  // it has come to the top
  void back();
  bool isMax() const { return grown_; }
  MMSButton& button() { return *button_; }

 private:
  void addOwned(const ClientAngel& angel);
  void addMissing(const ClientAngel& angel);

  Ref<Node> picture_;
  Ref<MMSButton> button_;
  bool grown_ = false;
};

class AngelPreviewCircle : public MMNode {
 public:
  struct Handlers {
    std::function<void(int angelEntry)> centred;
    std::function<void(int angelEntry, MMSButton& button)> chosen;  // the top card was tapped, or its button
  };
  // Fills the window; the angel is on top at first.
  void ctor(int centerAngel, Handlers handlers);
  bool takesDrag(Vec2 moved) const override { return std::abs(moved.x) > 10 && std::abs(moved.x) > std::abs(moved.y); }

 protected:
  void update(float seconds) override;

 private:
  bool onTouch(TouchPhase phase, Vec2 world);
  void place();
  void turnTo(float target, float seconds);
  void onCard(size_t index);
  void onTurned();

  Handlers handlers_;
  std::vector<int> angels_;
  std::vector<Ref<AngelCard>> cards_;
  float turn_ = 0;  // which card is on top, and how far on the way to the next
  float from_ = 0, to_ = 0, moved_ = 1, seconds_ = 0;
  float touchX_ = 0, touchTurn_ = 0;
  int top_ = -1;
};

}  // namespace zaro
