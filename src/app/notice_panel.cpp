/*
 * Builds a dialog from a scrolling notice, a highlighted message or both, and passes on the
 * player's answer once the dialog has closed.
 */
#include "app/notice_panel.h"

#include "base/text.h"
#include "qx/keypad_handler.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

void NoticePanel::open(NoticeOptions options, const std::string& notice) {
  // Copied first, since the options are moved into the panel before show needs the target.
  Owner target = options.target;
  make<NoticePanel>(std::move(options), notice)->show(*g_LayerManager->alertLayer, target);
}

void NoticePanel::ctor(NoticeOptions options, const std::string& notice) {
  MMDialog::ctor({700, notice.empty() ? 270.f : 540.f}, options.title, {.closeButton = false, .closeOutside = false});
  setName("NoticePanel");
  onBackKey(this, [] { return true; });  // whoever opened it waits for an answer
  // A message needs 40 more below the notice. Of the height of 540 the scroll area gets 328
  // without a message and 288 with one.
  float middle = width() / 2, foot = options.message.empty() ? 116 : 156;
  if (!notice.empty()) {
    auto view = make<MMScrollPanel>(44, foot, width() - 88, height() - 96 - foot);
    for (auto& paragraph : split(notice, "|")) {
      view->addScrollNode(createMMLabel(paragraph, 24, {}, {.dimensions = {view->width() - 20, 0}, .anchor = {0, 0}}),
                          14);
    }
    view->showSlider();
    addChild(view);
  }
  if (!options.message.empty())
    add_txt(24, options.message, middle, 130, this, {.color = C3_YELLOW, .maxWidth = width() - 80});

  // Wraps an answer for its button. It is captured by value, because the options end with the ctor
  // while the button is pressed later.
  auto closing = [this](const std::function<void()>& answer) {
    return [this, answer] {
      onClosed(answer);  // after the panel has gone: the answer may open the next one
      close();
    };
  };
  addAnswers(*this, {120, 68}, {"btn_ok", options.okTitle, closing(options.ok)},
             {"btn_cancel", options.cancelTitle, closing(options.cancel)});
}

}  // namespace zaro
