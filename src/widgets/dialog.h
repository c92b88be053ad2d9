// A box in front of a screen, for what it asks or tells in between: frame, title, close button, and a mask that closes
// it when tapped, as the back key does. Fill it as any node; it goes with its screen.
//
//   auto box = make<MMDialog>(Size{560, 380}, getTxt("d00123"));
//   add_btn(g_load_ui + "btn/btn_gold.png", "btn_buy", 280, 70, box.get(), getTxt("c00031"));
//   box->show(*this);
#pragma once
#include <functional>
#include <string>

#include "services/layer_manager.h"

namespace zaro {

class MMSButton;

struct DialogStyle {
  bool closeButton = true;
  bool closeOutside = true;
};

class MMDialog : public MMNode {
 public:
  void ctor(Size size, const std::string& title = "", const DialogStyle& style = {});
  void show(Node& screen);  // in its middle
  void show(Layer& layer, const Owner& owner);
  void show(Layer& layer) = delete;  // without an owner it would outlive its screen
  virtual void close();
  void onClosed(std::function<void()> handler) { closed_ = std::move(handler); }

 private:
  void growIn();

  std::function<void()> closed_;
};

struct Answer {
  std::string name, title;  // without a title there is no such answer
  std::function<void()> click{};
};
// The two buttons below a question: "yes" is green and right, "no" red and left. `place` is that of "yes", as seen from
// the middle of the box's lower edge; one alone stands in the middle. Returns "yes".
Ref<MMSButton> addAnswers(Node& box, Vec2 place, const Answer& yes, const Answer& no);

}  // namespace zaro
