#include "widgets/chat_bubble.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "services/number_text.h"
#include "services/time_text.h"
#include "widgets/gui_creator.h"

namespace zaro {

static constexpr int kStay = 19981201;  // tag

float MMChatBubble::show(Node* parent, const std::string& text, float x, float y, const BubbleStyle& style) {
  constexpr float widest = 220, size = 24;
  float width = std::min(widest, Label::measure(text, size) + 2);
  bool light = style.style == 1;
  auto label = createMMLabel(text, size, {},
                             {.dimensions = {width, 0}, .stroke = !light, .color = light ? C3_BLACK2 : C3_WHITE});
  return showContent(parent, label, x, y, style,
                     style.seconds > 0 ? style.seconds : std::max(2.f, 0.1f * float(text.size())));
}

float MMChatBubble::show2(Node* parent, const std::vector<ContentItem>& items, float x, float y,
                          const BubbleStyle& style) {
  return showContent(parent, createContentNodeY(items), x, y, style, style.seconds > 0 ? style.seconds : 3);
}

float MMChatBubble::showContent(Node* parent, const Ref<Node>& content, float x, float y, const BubbleStyle& style,
                                float seconds) {
  constexpr float edge = 22, tail = 20, tailAt = 34;  // from the side
  bool above = style.arrow >= 3, left = (style.arrow % 2 == 1) == (style.side > 0);
  removeAllChildren();
  if (parent && parent != this->parent()) parent->addChild(this, 1000);
  complete_ = style.onDone;
  std::string picture =
      g_load_ui + format("chat_bubble_bg_%d_%d.png", std::max(style.style, 1), std::max(style.arrow, 1));
  Size size{std::max(130.f, content->width() + 2 * edge), content->height() + 1.5f * edge + tail};
  setContentSize(size);
  setAnchor((left ? tailAt : size.width - tailAt) / size.width, above ? 1 : 0);
  setPosition(x, y);
  auto ground = createScale9Sprite(picture, {58, 36, 58, 36}, size);
  ground->setPosition(size.width / 2, size.height / 2);
  ground->setFlipped(style.side < 0, false);
  addChild(ground);
  content->setAnchor(0.5f, 0.5f);
  content->setPosition(size.width / 2, (size.height + (above ? -tail : tail)) / 2);
  addChild(content);
  if (style.ceiling > 0) keepApart(style.ceiling);
  freshShowTime(seconds);
  return seconds;
}

// Above others that stand in its place; else beside them, or below.
void MMChatBubble::keepApart(float ceiling) {
  static std::vector<Weak<MMChatBubble>> others;
  std::erase_if(others, [this](auto& other) { return !other || other.get() == this || !other->isRunning(); });
  auto room = [&] { return ceiling - worldRect().y - worldRect().height; };
  const Vec2 home = position() + Vec2{0, std::min(room(), 0.f)};
  auto goes = [&](float aside, bool up) {
    setPosition(home + Vec2{aside * width(), 0});
    for (;;) {
      Rect own = worldRect();
      auto at = std::ranges::find_if(others, [&](auto& other) { return own.overlaps(other->worldRect()); });
      if (at == others.end()) return true;
      Rect its = (*at)->worldRect();
      setY(y() + (up ? its.y + its.height - own.y + 1 : its.y - own.y - own.height - 1));
      if (room() < 0) return false;
    }
  };
  goes(0, true) || goes(0.5f, true) || goes(-0.5f, true) || goes(1, true) || goes(-1, true) || goes(0, false);
  others.emplace_back(this);
}

void MMChatBubble::freshShowTime(float seconds) {
  stopActionByTag(kStay);
  auto end = [this] {
    auto complete = std::exchange(complete_, {});
    removeFromParent();
    if (complete) complete();
  };
  performWithDelay(end, seconds)->setTag(kStay);
}

void MMActivityTips::ctor(const ActivityPeriod& activity) {
  constexpr Size size{530, 80};
  setAnchor(0.5f, 0.5f);
  setContentSize(size);
  add_img(g_load_ui + "wonderfulActivity/activityTxtBg.png", "", size.width / 2, size.height / 2, this);
  auto tag = createSprite(g_load_ui + "wonderfulActivity/activityTitleBg.png", 0, size.height / 2, {1, 0.5f});
  title_ = createMMLabel("", 22, {tag->width() / 2, tag->height() / 2}, {.maxWidth = tag->width() - 16});
  tag->addChild(title_);
  addChild(tag);
  lines_ = createListView(0, 0, size.width, size.height);
  lines_->setCellSize({size.width, 34});
  addChild(lines_);
  updateTxt(activity);
}

void MMActivityTips::updateTxt(const ActivityPeriod& activity) {
  title_->setText(activity.title);
  std::vector<std::string> lines = subForNum(activity.content, 60);
  lines.insert(lines.begin(), getTimeStr7(activity.s_time) + "--" + getTimeStr7(activity.e_time));
  lines_->reloadByData(
      lines,
      [width = width()](const std::string& line, int) {
        return createMMLabel(line, 22, {},
                             {.dimensions = {width, 34}, .hAlign = HAlign::Center, .vAlign = VAlign::Center});
      },
      false);
}

}  // namespace zaro
