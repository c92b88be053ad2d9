#include "app/notice_panel.h"

#include "base/text.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kParagraphGap = 14;

Ref<NoticePanel> NoticePanel::show(NoticeOptions options, const std::string& notice) {
  auto panel = make<NoticePanel>(std::move(options));
  panel->setNotice(notice);
  g_LayerManager->alertLayer->addChild(panel);
  return panel;
}

void NoticePanel::ctor(NoticeOptions options) {
  setName("NoticePanel");
  auto shade = make<ColorRect>(g_gameManager->winSize, C3_BLACK, 120.f);
  shade->setPosition(g_gameManager->getLeftBottomPos());
  shade->setTouchHandler([](TouchPhase, Vec2) { return true; });
  addChild(shade);
  auto box = createSprite(g_load_ui + "UpdateNotice_bg.png");
  g_gameManager->toCenter(box.get());
  addChild(box);
  float width = box->width(), height = box->height(), bottom = options.message.empty() ? 100 : 140;
  add_txt(32, options.title, width / 2, height - 44, box.get());
  view_ = make<ScrollView>(Size{width - 80, height - 80 - bottom});
  view_->setName("SuvoScrollView");
  view_->setPosition(40, bottom);
  box->addChild(view_);
  if (!options.message.empty()) add_txt(24, options.message, width / 2, 118, box.get(), {.color = C3_YELLOW})->setMaxWidth(width - 80);

  auto button = [&](const char* picture, const char* name, float x, const std::string& title, std::function<void()> answer) {
    auto made = add_btn(g_load_ui + picture, name, x, 56, box.get(), title, 28);
    made->setOnClickHandlerWithSound([this, answer = std::move(answer)]() mutable {
      auto call = std::move(answer);  // the panel goes first: the answer may open the next one
      removeFromParent();
      if (call) call();
    });
  };
  bool two = !options.cancelTitle.empty();
  button("btn_green.png", "btn_ok", width / 2 + (two ? 120 : 0), options.okTitle, std::move(options.ok));
  if (two) button("btn_red.png", "btn_cancel", width / 2 - 120, options.cancelTitle, std::move(options.cancel));
}

void NoticePanel::setNotice(const std::string& text) {
  view_->inner().removeAllChildren();
  std::vector<Ref<Label>> paragraphs;
  float height = 0;
  for (auto& paragraph : split(text, "|")) {
    auto label = createMMLabel(trim(paragraph), 24, {}, {.dimensions = {view_->width(), 0}, .anchor = {0, 1}});
    height += label->height() + kParagraphGap;
    paragraphs.push_back(label);
  }
  view_->setInnerSize({view_->width(), height});
  float y = view_->inner().height();
  for (auto& label : paragraphs) {
    label->setPosition(0, y);
    y -= label->height() + kParagraphGap;
    view_->inner().addChild(label);
  }
  view_->jumpToTop();
}

}  // namespace zaro
