// Text that the player types, in one line or several. One field at a time has the keyboard.
#pragma once
#include <functional>
#include <string>

#include "engine/clip.h"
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
  void setMultiline(bool multiline);                              // wraps and takes line ends, from the upper edge down
  Label& label() { return *label_; }
  void onEvent(std::function<void(Event)> handler) { event_ = std::move(handler); }

  void attach();  // opens the keyboard
  void detach();
  bool isAttached() const;

  // Input from the device (and from scripted play) for the field that has the keyboard.
  static void typeText(const std::string& text);
  static void composeText(const std::string& text);     // not yet decided: shown, but no part of the text
  static bool pressKey(int key, bool control = false);  // true when the field used it
  static void touchBegan(Vec2 world);                   // one beside the field closes the keyboard

  std::string shownText() const override { return label_->text(); }

 protected:
  ~TextField() override;
  void onExit() override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  void insert(std::string text);
  void erase(size_t from, size_t count);
  void refresh();
  void tell(Event event);

  std::string text_, placeholder_, composed_;
  Ref<ClipRect> window_;
  Ref<Label> label_;
  std::function<void(Event)> event_;
  size_t cursor_ = 0;  // characters before it
  int maxLength_ = 0;
  bool multiline_ = false;
};

}  // namespace zaro
