/*
 * Edits text with SDL's keyboard input. The static functions pass what the device reports to the
 * one field in `attached`; it changes its text, cursor or composition, and refresh() then rebuilds
 * the label and its place. The cursor counts characters but the string holds bytes, so
 * firstCharacters(...).size() turns one into the other before each edit. Handlers are told last,
 * when the field is consistent again.
 */
#include "engine/text_field.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/renderer.h"

namespace zaro {
namespace {

// Does not own the field; detach() and the destructor clear it. Null means that no field has the
// keyboard.
TextField* attached = nullptr;

// Tells the device where the text is, so that its list of characters to choose from stands beside it.
void tellPlace(const Rect& world) {
  Rect view = engine().viewport();
  float scale = engine().pixelScale(), windowHeight = view.height + 2 * view.y;
  // SDL counts in points, of which some displays have fewer than pixels.
  int points = 0, pixels = 0;
  if (SDL_Window* window = SDL_GL_GetCurrentWindow()) {
    SDL_GetWindowSize(window, &points, nullptr);
    SDL_GL_GetDrawableSize(window, &pixels, nullptr);
  }
  // 800 points for 1600 pixels give 0.5. Without a window both are 0 and the factor is 1.
  float each = pixels > 0 ? float(points) / float(pixels) : 1;
  // SDL counts y from the top, the world from the bottom, so the upper edge of the rectangle is
  // subtracted from the window's height.
  SDL_Rect place{int((view.x + world.x * scale) * each),
                 int((windowHeight - view.y - (world.y + world.height) * scale) * each),
                 int(world.width * scale * each), int(world.height * scale * each)};
  SDL_SetTextInputRect(&place);
}

}  // namespace

void TextField::ctor(Size size, float fontSize) {
  setAnchor({0.5f, 0.5f});
  setContentSize(size);
  window_ = make<ClipRect>(Rect{-2, 0, size.width + 4, size.height});
  addChild(window_);
  label_ = make<Label>("", fontSize);
  window_->addChild(label_);
  // Needs `label_`, so it comes after the children are made.
  setMultiline(false);
  setTouchHandler([this](TouchPhase phase, Vec2 world) {
    if (phase != TouchPhase::Ended || !touchHits(world)) return true;
    if (!isAttached()) {
      // The first tap opens the keyboard with the cursor at the end, wherever it lands.
      cursor_ = characterCount(text_);
      attach();
    } else if (!text_.empty()) {  // a further tap moves the cursor
      // The label may also show composed characters, so the place found can lie beyond the end of
      // the text.
      cursor_ = std::min(label_->characterAt(label_->toLocal(world)), characterCount(text_));
      refresh();
    }
    return true;
  });
}

TextField::~TextField() {
  // Only forgets the field: a detach() here would call the handler of an object being destroyed.
  if (attached == this) attached = nullptr;
}

void TextField::onExit() { detach(); }

void TextField::setMultiline(bool multiline) {
  multiline_ = multiline;
  // Several lines hang from the upper edge, a single one is centred on its middle.
  label_->setAnchor(0, multiline ? 1 : 0.5f);
  label_->setBox({multiline ? width() : 0, 0});
  refresh();
}

void TextField::setText(const std::string& text) {
  // Cuts text that is too long and tells no event; only typing and deleting do.
  text_ = maxLength_ > 0 ? firstCharacters(text, size_t(maxLength_)) : text;
  cursor_ = characterCount(text_);
  refresh();
}

void TextField::setPlaceholder(const std::string& text) {
  placeholder_ = text;
  refresh();
}

void TextField::refresh() {
  std::string shown = text_;
  // The composition is shown at the cursor, but `text_` stays as it is. In "añb" a cursor of 2 is
  // byte 3, since ñ takes two bytes.
  shown.insert(firstCharacters(shown, cursor_).size(), composed_);
  bool empty = shown.empty();
  label_->setText(empty ? placeholder_ : shown);
  label_->setOpacity(empty ? 130 : 255);
  // What is being typed stays in sight.
  Vec2 pen = isAttached() && !empty ? label_->penAt(cursor_ + characterCount(composed_)) : Vec2{0, label_->height()};
  // Text starts at the upper edge until the pen would sink below the lower one. With height 100,
  // font size 20 and the pen 130 below the label's top, the top goes to 144 and the pen stays 14
  // above the edge. A single line moves left instead: width 200 and a pen at 250 give -54.
  if (multiline_) label_->setPosition(0, std::max(height(), label_->height() - pen.y + label_->fontSize() * 0.7f));
  else label_->setPosition(std::min(0.f, width() - pen.x - 4), height() / 2);
  if (isAttached() && isRunning()) tellPlace(worldRect());
}

void TextField::tell(Event event) {
  // Calls a copy, so a handler may replace itself through onEvent() while it runs.
  if (auto handler = event_) handler(event);
}

bool TextField::isAttached() const { return attached == this; }

void TextField::attach() {
  if (attached == this) return;
  // The former field is told Detached before this one takes the keyboard.
  if (attached) attached->detach();
  attached = this;
  SDL_StartTextInput();
  refresh();
  tell(Event::Attached);
}

void TextField::detach() {
  if (attached != this) return;
  // Cleared first, so refresh() sees the field as detached and a detach() from the handler returns
  // at once. An unfinished composition is dropped.
  attached = nullptr;
  composed_.clear();
  SDL_StopTextInput();
  refresh();
  tell(Event::Detached);
}

void TextField::insert(std::string text) {
  if (!multiline_) std::replace(text.begin(), text.end(), '\n', ' ');
  // With a limit of 10 and 8 characters present, a paste of 5 keeps 2. max() covers a limit
  // lowered below the present length.
  if (maxLength_ > 0) text = firstCharacters(text, size_t(std::max(0, maxLength_ - int(characterCount(text_)))));
  text_.insert(firstCharacters(text_, cursor_).size(), text);
  cursor_ += characterCount(text);
  refresh();
  tell(Event::Inserted);
}

void TextField::erase(size_t from, size_t count) {
  // Removing the ñ of "añb" (from 1, count 1) erases bytes 1 to 3.
  size_t begin = firstCharacters(text_, from).size(), end = firstCharacters(text_, from + count).size();
  text_.erase(begin, end - begin);
  cursor_ = from;
  refresh();
  tell(Event::Deleted);
}

void TextField::typeText(const std::string& text) {
  if (!attached) return;
  // Holds the field, as its handler may remove it from the display.
  Ref<TextField> field(attached);
  field->composed_.clear();
  field->insert(text);
}

void TextField::composeText(const std::string& text) {
  if (!attached) return;
  attached->composed_ = text;
  attached->refresh();
}

bool TextField::pressKey(int key, bool control) {
  if (!attached) return false;
  Ref<TextField> field(attached);
  size_t end = characterCount(field->text_);
  auto go = [&](size_t cursor) {
    field->cursor_ = cursor;
    field->refresh();
  };
  switch (key) {
    case SDLK_BACKSPACE:
      if (field->cursor_ > 0) field->erase(field->cursor_ - 1, 1);
      break;
    case SDLK_DELETE:
      if (field->cursor_ < end) field->erase(field->cursor_, 1);
      break;
    case SDLK_LEFT: go(field->cursor_ > 0 ? field->cursor_ - 1 : 0); break;
    case SDLK_RIGHT: go(std::min(end, field->cursor_ + 1)); break;
    case SDLK_HOME: go(0); break;
    case SDLK_END: go(end); break;
    case SDLK_v:
      // A plain v does nothing here, as letters arrive through typeText().
      if (!control) break;
      if (char* pasted = SDL_GetClipboardText()) {
        field->insert(pasted);
        // SDL's copy of the clipboard must be freed by the caller; insert() has taken its own.
        SDL_free(pasted);
      }
      break;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      if (field->multiline_) {
        field->insert("\n");
        break;
      }
      // Told before detach(), so the handler still finds the field attached. Escape and Back leave
      // without this event.
      field->tell(Event::Returned);
      field->detach();
      break;
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: field->detach(); break;
    default: break;
  }
  // True for any key while a field is attached, even one it does nothing with.
  return true;
}

void TextField::touchBegan(Vec2 world) {
  if (attached && !attached->touchHits(world)) attached->detach();
}

void TextField::draw(Renderer& renderer, const DrawState& state) {
  // Blinks by the clock: shown for 500 ms, hidden for 500 ms. At 1200 ms 1200 / 500 is 2, even, so
  // it is shown.
  if (!isAttached() || engine().clock().millis() / 500 % 2) return;
  float tall = label_->fontSize() * 1.1f;
  bool empty = text_.empty() && composed_.empty();
  // When empty, the label holds the placeholder, so the pen is put at the start of its first line
  // rather than asked for.
  Vec2 pen = empty ? Vec2{0, label_->height() - tall / 2} : label_->penAt(cursor_ + characterCount(composed_));
  // The label lies inside the clip window and moves there; going through the world gives the place
  // in the field's own coordinates.
  Vec2 at = toLocal(label_->toWorld(pen));
  if (empty && !multiline_) at.y = height() / 2;
  renderer.fill({at.x, at.y - tall / 2, 2, tall}, state);
}

}  // namespace zaro
