// A line of text that the player types. One field at a time has the keyboard.
#pragma once
#include <functional>
#include <string>

#include "engine/label.h"

namespace zaro {

class TextField : public Node {
 public:
  enum class Event { Attached, Detached, Inserted, Deleted, Returned };

  void ctor(Size size, float fontSize = 24);

  const std::string& text() const { return text_; }
  void setText(const std::string& text);
  void setPlaceholder(const std::string& text);
  void setMaxLength(int characters) { maxLength_ = characters; }  // 0: any
  void setPassword(bool password);
  Label& label() { return *label_; }
  void onEvent(std::function<void(Event)> handler) { event_ = std::move(handler); }

  void attach();  // opens the keyboard
  void detach();
  bool isAttached() const;

  // Input from the device (and from scripted play) for the field that has the keyboard.
  static void typeText(const std::string& text);
  static bool pressKey(int key);  // true when the field used it

  std::string shownText() const override { return label_->text(); }

 protected:
  ~TextField() override;
  void onExit() override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  void refresh();
  void tell(Event event);

  std::string text_, placeholder_;
  Ref<Label> label_;
  std::function<void(Event)> event_;
  int maxLength_ = 0;
  bool password_ = false;
};

}  // namespace zaro
