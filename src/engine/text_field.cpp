#include "engine/text_field.h"

#include <SDL2/SDL.h>

#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "engine/renderer.h"

namespace zaro {

static TextField* attached = nullptr;

void TextField::ctor(Size size, float fontSize) {
  setAnchor({0.5f, 0.5f});
  setContentSize(size);
  label_ = make<Label>("", fontSize);
  label_->setAnchor({0, 0.5f});
  label_->setPosition(0, size.height / 2);
  addChild(label_);
  setTouchHandler([this](TouchPhase phase, Vec2 world) {
    if (phase == TouchPhase::Ended && touchHits(world)) attach();
    return true;
  });
}

TextField::~TextField() {
  if (attached == this) attached = nullptr;
}

void TextField::onExit() { detach(); }

void TextField::setText(const std::string& text) {
  text_ = maxLength_ > 0 ? firstCharacters(text, size_t(maxLength_)) : text;
  refresh();
}

void TextField::setPlaceholder(const std::string& text) {
  placeholder_ = text;
  refresh();
}

void TextField::setPassword(bool password) {
  password_ = password;
  refresh();
}

void TextField::refresh() {
  std::string shown = text_;
  if (password_) shown.assign(characterCount(text_), '*');
  bool empty = text_.empty();
  label_->setText(empty ? placeholder_ : shown);
  label_->setOpacity(empty ? 130 : 255);
  // The end that is being typed stays in sight.
  float room = width() - label_->width();
  label_->setX(room < 0 && isAttached() ? room : 0);
}

void TextField::tell(Event event) {
  if (auto handler = event_) handler(event);
}

bool TextField::isAttached() const { return attached == this; }

void TextField::attach() {
  if (attached == this) return;
  if (attached) attached->detach();
  attached = this;
  SDL_StartTextInput();
  if (auto& keyboard = engine().platform().onKeyboard)
    keyboard({true, engine().platform().isMobile() ? engine().designSize().height * 0.45f : 0});
  refresh();
  tell(Event::Attached);
}

void TextField::detach() {
  if (attached != this) return;
  attached = nullptr;
  SDL_StopTextInput();
  if (auto& keyboard = engine().platform().onKeyboard) keyboard({false, 0});
  refresh();
  tell(Event::Detached);
}

void TextField::typeText(const std::string& text) {
  if (!attached) return;
  Ref<TextField> field(attached);
  field->setText(field->text_ + text);
  field->tell(Event::Inserted);
}

bool TextField::pressKey(int key) {
  if (!attached) return false;
  Ref<TextField> field(attached);
  if (key == SDLK_BACKSPACE) {
    size_t count = characterCount(field->text_);
    if (count) field->setText(firstCharacters(field->text_, count - 1));
    field->tell(Event::Deleted);
  } else if (key == SDLK_RETURN || key == SDLK_KP_ENTER) {
    field->tell(Event::Returned);
    field->detach();
  } else if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
    field->detach();
  }
  return true;
}

void TextField::draw(Renderer& renderer, const DrawState& state) {
  if (!isAttached() || engine().clock().millis() / 500 % 2) return;
  float x = text_.empty() ? 0 : label_->x() + label_->width() + 2;
  renderer.fill({x, height() / 2 - label_->fontSize() * 0.55f, 2, label_->fontSize() * 1.1f}, state);
}

}  // namespace zaro
