/*
 * Builds a framed box over a mask, shows it in the middle of a screen or layer, and closes it
 * again. Close button, back key and, if the style allows it, the mask all lead to the virtual
 * close(), so a subclass that overrides it catches each of these ways.
 */
#include "widgets/dialog.h"

#include "engine/action.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"

namespace zaro {

void MMDialog::ctor(Size size, const std::string& title, const DialogStyle& style) {
  setAnchor(0.5f, 0.5f);
  setContentSize(size);
  auto shut = [this] { close(); };
  onBackKey(this, [this] {
    close();
    return true;
  });
  // Mask and frame lie at negative depths, so that whatever is added to the dialog later stands in
  // front of them.
  addChild(make<GameMaskPanel>(style.closeOutside ? shut : std::function<void()>()), -10);
  auto frame = createScale9Sprite(g_load_ui + "group_info_alertBg_1.png", {60, 60, 60, 60}, size, {0, 0});
  // The frame takes the touches on it, or a tap inside the box would reach the mask behind and
  // close it.
  frame->setTouchHandler(keepTouch);
  addChild(frame, -9);
  if (!title.empty()) {
    auto plate = add_img(g_load_ui + "ui_title_bg.png", "", size.width / 2, size.height - 48, this);
    add_txt(28, title, plate->width() / 2, plate->height() / 2, plate.get(), {.maxWidth = plate->width() - 90})
        ->setName("dialog_title");
  }
  if (!style.closeButton) return;
  auto button = add_btn(g_load_ui + "closeBtn.png", "btn_dialog_close", size.width - 14, size.height - 14, this);
  button->setOnClickHandlerWithSound(shut);
  button->setZOrder(100);
  TouchDispatcher::setWayBack(*button);
}

void MMDialog::show(Node& screen) {
  // A screen without a size of its own can't give a middle, so the window's is used.
  if (screen.width() > 0) setPosition(screen.width() / 2, screen.height() / 2);
  else g_gameManager->toCenter(this);
  screen.addChild(this, LayerDepth::Dialog);
  growIn();
}

void MMDialog::show(Layer& layer, const Owner& owner) {
  g_gameManager->toCenter(this);
  layer.addChild(this, owner, LayerDepth::Dialog);
  growIn();
}

// Grows to the scale that the dialog had before, so a scale set ahead of show() is kept: 1 starts
// at 0.85.
void MMDialog::growIn() {
  float scale = this->scale();
  setScale(scale * 0.85f);
  runAction(act::ease(Ease::BackOut, act::scaleTo(0.2f, scale)));
}

// The handler is taken out first because removal may destroy the dialog. It runs after the box is
// gone, and at most once.
void MMDialog::close() {
  auto closed = std::exchange(closed_, {});
  removeFromParent();
  if (closed) closed();
}

Ref<MMSButton> addAnswers(Node& box, Vec2 place, const Answer& yes, const Answer& no) {
  auto add = [&](const Answer& answer, const char* picture, float side) {
    // In a box 560 wide with place.x at 130, "yes" stands at 410 and "no" at 150; one alone stands
    // at 280.
    float x = yes.title.empty() || no.title.empty() ? 0 : side * place.x;
    auto button = add_btn(g_load_ui + picture, answer.name, box.width() / 2 + x, place.y, &box, answer.title);
    button->setOnClickHandlerWithSound(answer.click);
    return button;
  };
  if (!no.title.empty()) add(no, "btn_red.png", -1);
  // The result is null when "yes" has no title, even if "no" was added.
  return yes.title.empty() ? nullptr : add(yes, "btn_green.png", 1);
}

}  // namespace zaro
