/*
 * Builds the game's text widgets on the engine's labels and nodes. Movements are tagged actions; a
 * restart first stops the one with the same tag, so that two never write the same text or move the
 * same node at once. Widgets with several parts measure their labels and place them by hand, so
 * texts are set before widths are read. In a scrolling label, a change of content or of size ends
 * in startScroll, which measures again and picks resting or moving.
 */
#include "widgets/mm_label.h"

#include "base/text.h"
#include "engine/action.h"
#include "model/role_data.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "widgets/gui_creator.h"

namespace zaro {

static constexpr ActionTag kRoll, kScroll, kCountdown;

// Sizes under 20 are raised to 20 here. Callers that derive a height from the size they passed
// still use the smaller number.
void MMLabel::ctor(const std::string& text, float size, const LabelStyle& style) {
  Label::ctor(text, std::max(size, 20.f));
  if (style.stroke) setOutline(style.strokeColor, 2);
  if (style.dimensions.width > 0 || style.dimensions.height > 0) setBox(style.dimensions);
  if (style.hAlign != HAlign::Left) setHAlign(style.hAlign);
  if (style.vAlign != VAlign::Top) setVAlign(style.vAlign);
  if (style.maxWidth > 0) setMaxWidth(style.maxWidth);
  setAnchor(style.anchor);
  setColor(style.color);
}

// The squared part makes the start slow: from 100 to 200, half the time gives 100 + 100 * 0.25 =
// 125. It works downwards too, where 200 to 100 gives 175.
void MMLabel::rollText(int64_t target, float seconds, RollOptions options) {
  clearRollAction();
  // A formatted text may not read back as a number, so the last rolled number is the start then;
  // for a label that has never rolled, that is 0.
  int64_t from = options.format ? rollNum_ : toInt(text());
  auto count = [this, from, target, format = std::move(options.format)](float part) {
    rollNum_ = int64_t(std::floor(double(target - from) * part * part + double(from)));
    // A formatter may return an empty string to have the plain number shown.
    std::string shown = format ? format(rollNum_) : "";
    setText(shown.empty() ? toText(rollNum_) : shown);
  };
  auto done = [target, finished = std::move(options.finished)] {
    if (finished) finished(target);
  };
  // The end call is part of the same sequence, so clearRollAction also cancels `finished`.
  runAction(act::sequence({act::follow(seconds, count), act::call(done)}))->setTag(kRoll);
}

void MMLabel::clearRollAction() { stopActionByTag(kRoll); }

void MMLabel::countDown(int64_t endTime, CountdownOptions options) {
  stopCountDown();
  auto tick = [this, endTime, options = std::move(options)] {
    // Never negative: an end at 1000 gives 60 at 940 and 0 at 1003, even if ticks were late.
    int64_t now = g_timeManager->getTime(), left = endTime > now ? endTime - now : 0;
    setText(options.format ? options.format(left) : getTimeStr5(left));
    if (left > 0) return;
    stopCountDown();
    // Sharing the tag lets stopCountDown cancel a `finished` that is still waiting.
    if (options.finished) performWithDelay(options.finished, 0)->setTag(kCountdown);  // it may begin the next one
  };
  auto first = tick;  // a copy: if the time is up already, it ends the scheduled one
  // Scheduling comes before the first call. The other way round, a time already up would find
  // nothing to stop, and the later tick would finish a second time.
  schedule(std::move(tick), 1)->setTag(kCountdown);
  first();
}

void MMLabel::stopCountDown() { stopActionByTag(kCountdown); }

void MMNumPerNumLabel::ctor(float size) {
  // Anchored at the left edge, so that updateShow can use a running x as each label's position.
  for (Ref<MMLabel>* label : {&left_, &split_, &right_}) {
    *label = createMMLabel("", size, {}, {.anchor = {0, 0.5f}});
    addChild(*label);
  }
  setContentSize({0, size});
}

// Sets all texts first, then lines the labels up by their new widths: 30, 8 and 20 give x = 0, 30
// and 38 and a total width of 58. The split takes the left colour and vanishes when both sides are
// empty.
void MMNumPerNumLabel::updateShow(const std::string& left, const std::string& right, Color leftColor, Color rightColor,
                                  const std::string& split) {
  left_->setText(left);
  split_->setText(left.empty() && right.empty() ? "" : split);
  right_->setText(right);
  left_->setColor(leftColor);
  split_->setColor(leftColor);
  right_->setColor(rightColor);
  float x = 0;
  for (auto& label : {left_, split_, right_}) {
    label->setPosition(x, height() / 2);
    x += label->width();
  }
  setContentSize({x, height()});
}

void MMNumPerNumLabel::showOwned(int64_t owned, int64_t needed) {
  updateShow(toText(owned), toText(needed), owned >= needed ? C3_GREEN : C3_RED1);
}

// The label has to exist before the two updates, since both end in layout, which reads its width.
// The icon comes before the number for the same reason.
void ResIconNum::ctor(int type, int64_t number, float size) {
  size_ = size;
  label_ = createMMLabel("", size, {}, {.anchor = {0, 0.5f}});
  addChild(label_);
  updateResType(type);
  updateNum(number);
}

void ResIconNum::updateNum(int64_t number) {
  number_ = number;
  label_->setText(getShowNum(number));
  layout();
}

void ResIconNum::updateResType(int type) {
  if (type == type_) return;
  type_ = type;
  if (icon_) icon_->removeFromParent();
  icon_ = createSprite(ClientPlayer::getCostIcon(type), 0, 0, {0, 0.5f});
  // Icons are 1.4 times as high as the text size: at 24 that is 33.6, so a picture 84 high is
  // scaled by 0.4. A picture without height keeps its scale, as dividing by 0 would spoil it.
  if (icon_->height() > 0) icon_->setScale(size_ * 1.4f / icon_->height());
  addChild(icon_);
  layout();
}

void ResIconNum::setIsIconLeft(bool left) {
  iconLeft_ = left;
  layout();
}

// The colour is worked out only here; a new number or type does not change it. Without role data
// the number stays white.
void ResIconNum::markIfMissing() {
  label_->setColor(g_roleData && g_roleData->player.getAssetNum(type_) < number_ ? C3_RED1 : C3_WHITE);
}

// An icon 34 wide and a number 50 wide give 88 in all. With the icon on the left the number begins
// at 38, else the icon begins at 54.
void ResIconNum::layout() {
  constexpr float kGap = 4;
  float icon = icon_->width() * icon_->scaleX(), height = size_ * 1.4f;
  icon_->setPosition(iconLeft_ ? 0 : label_->width() + kGap, height / 2);
  label_->setPosition(iconLeft_ ? icon + kGap : 0, height / 2);
  setContentSize({icon + kGap + label_->width(), height});
}

// For a picture field_ stays null, which setRecordAlignment has to check; the picture is found
// again by its name.
void RecordText::ctor(const std::string& field, const std::string& value, const RecordStyle& style) {
  if (field.ends_with(".png")) {
    add_img(field, "img_field", 0, 0, this);
  } else {
    field_ = createMMLabel(field, style.size, {},
                           {.stroke = style.fieldOutlined, .anchor = {0, 0.5f}, .color = style.fieldColor});
    addChild(field_);
  }
  value_ = createMMLabel(value, style.size, style.valuePosition,
                         {.stroke = style.valueOutlined, .anchor = {0, 0.5f}, .color = style.valueColor});
  addChild(value_);
}

void RecordText::setRecordAlignment(HAlign alignment) {
  float side = alignment == HAlign::Left ? 0 : alignment == HAlign::Center ? 0.5f : 1;
  for (auto& text : {field_, value_})
    if (text) text->setAnchor(side, 0.5f);
}

void RecordText::setFieldImgScale(float scale) {
  if (Node* picture = childByName("img_field")) picture->setScale(scale);
}

void MMAutoScrollLabel::ctor(float x, float y, float width, float height, bool swings) {
  swings_ = swings;
  setPosition(x, y);
  clipNode_ = make<ClipRect>(Rect());
  addChild(clipNode_);
  resize({width, height});
}

void MMAutoScrollLabel::resize(Size size) {
  setContentSize(size);
  clipNode_->setArea({-1, -1, size.width + 1, size.height + 1});
  startScroll();
}

void MMAutoScrollLabel::setText(const std::string& text, float size, Color color) {
  addScrollNode(createMMLabel(text, size, {}, {.color = color}), true);
}

// The movement runs on the content node itself, so the old one takes its movement along when it
// goes.
void MMAutoScrollLabel::addScrollNode(const Ref<Node>& node, bool centre) {
  if (scrollNode_) scrollNode_->removeFromParent();
  scrollNode_ = node;
  autoCenter_ = centre;
  clipNode_->addChild(node);
  startScroll();
}

// Content that fits is centred on request or else left where it is; wider content starts at the
// left edge and repeats its way forever. The speed is read here, so a new one counts from the next
// start.
void MMAutoScrollLabel::startScroll() {
  if (!scrollNode_) return;
  Node& node = *scrollNode_;
  node.stopActionByTag(kScroll);
  float wide = node.width() * node.scaleX(), room = width();
  if (wide <= room) {
    if (!autoCenter_) return;
    node.setAnchor(0.5f, 0.5f);
    return node.setPosition(room / 2, height() / 2);
  }
  node.setAnchor(0, 0.5f);
  node.setPosition(0, height() / 2);
  Vec2 start = node.position();
  Ref<Action> turn;
  if (swings_) {
    // Only the part that sticks out is travelled: 250 in a place of 180 at speed 70 moves 70 in
    // one second, rests a second and comes back.
    float way = wide - room, seconds = way / moveSpeed_;
    turn =
        act::sequence({act::delay(1), act::moveBy(seconds, {-way, 0}), act::delay(1), act::moveBy(seconds, {way, 0})});
  } else {
    // Runs out completely on the left, jumps to the right edge and comes in again. At speed 70, a
    // width of 280 in a place of 140 takes 4 seconds out and 2 back in.
    turn = act::sequence({act::delay(1), act::moveBy(wide / moveSpeed_, {-wide, 0}), act::place({room, start.y}),
                          act::moveTo(room / moveSpeed_, start)});
  }
  node.runAction(act::repeatForever(turn))->setTag(kScroll);
}

void MMTextField::ctor(float size, const std::string& placeholder, Vec2 position, int maxLength, Vec2 anchor,
                       Size touchSize) {
  // Without a touch width the field is 300 wide and 1.6 times the size high, so 32 for a size of
  // 20.
  TextField::ctor(touchSize.width > 0 ? touchSize : Size{300, size * 1.6f}, std::max(size, 20.f));
  setPlaceholder(placeholder);
  setMaxLength(maxLength);
  setPosition(position);
  setAnchor(anchor);
}

}  // namespace zaro
