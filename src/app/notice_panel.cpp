#include "app/notice_panel.h"

#include "base/text.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

Ref<NoticePanel> NoticePanel::open(NoticeOptions options, const std::string& notice) {
  auto panel = make<NoticePanel>(std::move(options));
  panel->setNotice(notice);
  panel->show(*g_LayerManager->alertLayer);
  g_gameManager->toCenter(panel.get());
  return panel;
}

void NoticePanel::ctor(NoticeOptions options) {
  MMDialog::ctor({700, 540}, options.title, {.closeButton = false, .closeOutside = false});
  setName("NoticePanel");
  float middle = width() / 2, foot = options.message.empty() ? 116 : 156;
  view_ = make<MMScrollPanel>(44, foot, width() - 88, height() - 96 - foot);
  addChild(view_);
  if (!options.message.empty())
    add_txt(24, options.message, middle, 130, this, {.color = C3_YELLOW, .maxWidth = width() - 80});

  auto button = [&](const char* picture, const char* name, float x, const std::string& title,
                    std::function<void()> answer) {
    auto made = add_btn(g_load_ui + picture, name, x, 68, this, title, 28);
    made->setOnClickHandlerWithSound([this, answer = std::move(answer)] {
      onClosed(answer);  // after the panel has gone: the answer may open the next one
      close();
    });
  };
  bool two = !options.cancelTitle.empty();
  button("btn_green.png", "btn_ok", middle + (two ? 120 : 0), options.okTitle, std::move(options.ok));
  if (two) button("btn_red.png", "btn_cancel", middle - 120, options.cancelTitle, std::move(options.cancel));
}

void NoticePanel::setNotice(const std::string& text) {
  view_->clearListHdr();
  for (auto& paragraph : split(text, "|"))
    view_->addScrollNode(createMMLabel(trim(paragraph), 24, {}, {.dimensions = {view_->width(), 0}, .anchor = {0, 0}}),
                         14);
}

}  // namespace zaro
