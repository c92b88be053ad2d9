/*
 * Shows speech bubbles that point at a place and end by a timer, and a tile with the title, time
 * and text of an activity. Both ways to show a bubble meet in showContent(), which lays it out,
 * tries the other side if there is no room, and then starts the time. Bubbles with a room are
 * listed together in `apart`, through which they find each other; a leading bubble ends those in
 * its way, while another one gives up its place.
 */
#include "widgets/chat_bubble.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "services/number_text.h"
#include "services/time_text.h"
#include "widgets/gui_creator.h"

namespace zaro {

// Marks the timer that ends a bubble, so that a new time can replace it.
static constexpr ActionTag kStay;
static constexpr float kEdge = 22, kTailAt = 34;  // from the side

static std::vector<Weak<MMChatBubble>> apart;  // all that keep apart from each other

// How wide a text may be so that the bubble reaches from its tail to the end of the room.
static float roomBeside(float x, const BubbleStyle& style) {
  // The bubble begins kTailAt behind the tail and has an edge on both sides of the text. With a
  // room from 0 to 640 and x at 500, arrow 1 leaves 140 + 34 - 44 = 130 for the text, arrow 2
  // leaves 490.
  bool toTheRight = style.arrow % 2 == 1;
  return (toTheRight ? style.room.x + style.room.width - x : x - style.room.x) + kTailAt - 2 * kEdge;
}

float MMChatBubble::show(Node* parent, const std::string& text, float x, float y, const BubbleStyle& style) {
  constexpr float size = 24;
  float widest = style.leads ? std::min(220.f, roomBeside(x, style)) : 220;
  float width = std::min(widest, Label::measure(text, size) + 2);
  bool light = style.style == 1;
  auto label = createMMLabel(text, size, {},
                             {.dimensions = {width, 0}, .stroke = !light, .color = light ? C3_BLACK2 : C3_WHITE});
  // Without a given time it stays a tenth of a second for each byte of the text, but at least 2
  // seconds: 45 bytes give 4.5.
  return showContent(parent, label, x, y, style,
                     style.seconds > 0 ? style.seconds : std::max(2.f, 0.1f * float(text.size())));
}

float MMChatBubble::show2(Node* parent, const std::vector<ContentItem>& items, float x, float y,
                          const BubbleStyle& style) {
  return showContent(parent, createContentNodeY(items), x, y, style, style.seconds > 0 ? style.seconds : 3);
}

float MMChatBubble::showContent(Node* parent, const Ref<Node>& content, float x, float y, const BubbleStyle& style,
                                float seconds) {
  if (parent && parent != this->parent()) parent->addChild(this, 1000);
  // A bubble that is shown again drops the earlier onDone without calling it. The new one is set
  // only when the bubble has its place, so a bubble that finds none returns 0 and calls nothing.
  complete_ = {};
  leads_ = style.leads;
  layOut(content, x, y, style);
  // Clears out bubbles that no longer exist, and this one too, so that showing it again doesn't
  // list it twice or keep it listed without a room.
  std::erase_if(apart, [this](auto& one) { return !one || one.get() == this; });
  if (style.room.width > 0) apart.emplace_back(this);
  if (style.room.width > 0 && !standsApart(style.room)) {
    BubbleStyle turned = style;
    // Changes left and right but keeps the tail below or above: 1 and 2 change places, and so do 3
    // and 4.
    turned.arrow += style.arrow % 2 ? 1 : -1;
    layOut(content, x, y, turned);
    if (!standsApart(style.room) && !style.leads) {
      removeFromParent();
      return 0;
    }
  }
  if (style.leads) {
    // With a time of 0 they end through their own timers, so their onDone is still called. Other
    // leading bubbles stay, even if they overlap.
    for (auto* other : inTheWay())
      if (!other->leads_) other->freshShowTime(0);
  }
  complete_ = style.onDone;
  freshShowTime(seconds);
  return seconds;
}

// May run twice for one show, with the same content; the caller's reference keeps that alive when
// the children are removed. The anchor lies at the tail, so x and y are where it points: a bubble
// 200 wide with its tail on the left gets 34 / 200 = 0.17.
void MMChatBubble::layOut(const Ref<Node>& content, float x, float y, const BubbleStyle& style) {
  constexpr float tail = 20;
  bool above = style.arrow >= 3, left = (style.arrow % 2 == 1) == (style.side > 0);
  removeAllChildren();
  std::string picture =
      g_load_ui + format("chat_bubble_bg_%d_%d.png", std::max(style.style, 1), std::max(style.arrow, 1));
  Size size{std::max(130.f, content->width() + 2 * kEdge), content->height() + 1.5f * kEdge + tail};
  setContentSize(size);
  setAnchor((left ? kTailAt : size.width - kTailAt) / size.width, above ? 1 : 0);
  setPosition(x, y);
  auto ground = createScale9Sprite(picture, {58, 36, 58, 36}, size);
  ground->setPosition(size.width / 2, size.height / 2);
  ground->setFlipped(style.side < 0, false);
  addChild(ground);
  content->setAnchor(0.5f, 0.5f);
  // Moves the content half a tail's height away from the tail, into the middle of the part without
  // it.
  content->setPosition(size.width / 2, (size.height + (above ? -tail : tail)) / 2);
  addChild(content);
}

// Bubbles that are not running in a scene don't count, though they may still be listed.
std::vector<MMChatBubble*> MMChatBubble::inTheWay() {
  std::vector<MMChatBubble*> found;
  for (auto& other : apart) {
    if (other && other.get() != this && other->isRunning() && worldRect().overlaps(other->worldRect()))
      found.push_back(other.get());
  }
  return found;
}

// Does more than test: a bubble that rises above the room is first moved down, so one whose top is
// at 630 in a room up to 600 goes down by 30. The sides are only tested, since turning the tail is
// what helps there. A leading bubble doesn't ask about others.
bool MMChatBubble::standsApart(const Rect& room) {
  Rect own = worldRect();
  if (float above = own.y + own.height - room.y - room.height; above > 0) {
    setY(y() - above);
    own.y -= above;
  }
  if (own.x < room.x || own.x + own.width > room.x + room.width) return false;
  return leads_ || inTheWay().empty();
}

void MMChatBubble::freshShowTime(float seconds) {
  stopActionByTag(kStay);
  auto end = [this] {
    // The handler is taken out first and called last, because removal may destroy the bubble, and
    // the handler may want to show it again with a new onDone.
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
  // Anchored at its right edge on x = 0, so the title hangs outside the tile, to its left.
  auto tag = createSprite(g_load_ui + "wonderfulActivity/activityTitleBg.png", 0, size.height / 2, {1, 0.5f});
  title_ = createMMLabel("", 22, {tag->width() / 2, tag->height() / 2}, {.maxWidth = tag->width() - 16});
  tag->addChild(title_);
  addChild(tag);
  lines_ = createListView(0, 0, size.width, size.height);
  lines_->setCellSize({size.width, 34});
  addChild(lines_);
  updateTxt(activity);
}

// The first line is the period, and the content follows in pieces cut by subForNum(). Title and
// list must exist already, which is why the constructor calls this last.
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
