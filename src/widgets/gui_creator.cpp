/*
 * Makes widgets and gives them what their constructors don't take, such as position, anchor, size
 * or name. The create functions hand back a node that has no parent yet. The add functions build
 * one and pass it through put(), which names it and hangs it in. All of them return the reference,
 * so a caller can go on styling the node in the same expression.
 */
#include "widgets/gui_creator.h"

namespace zaro {

Ref<MMLabel> createMMLabel(const std::string& text, float size, Vec2 position, const LabelStyle& style) {
  auto label = make<MMLabel>(text, size, style);
  label->setPosition(position);
  return label;
}

Ref<Sprite> createSprite(const std::string& picture, float x, float y, Vec2 anchor) {
  auto sprite = make<Sprite>(picture);
  sprite->setPosition(x, y);
  sprite->setAnchor(anchor);
  return sprite;
}

Ref<Scale9Sprite> createScale9Sprite(const std::string& picture, Scale9Sprite::Margins margins, Size size,
                                     Vec2 anchor) {
  auto sprite = make<Scale9Sprite>(picture, margins);
  // Only the width is asked: without one the sprite keeps its own size, even if a height is given.
  if (size.width > 0) sprite->setContentSize(size);
  sprite->setAnchor(anchor);
  return sprite;
}

Ref<MMSButton> createButton(const std::string& normal, const std::string& pressed, Vec2 position,
                            const std::string& name, const std::string& title, float titleSize,
                            const std::string& selected) {
  auto button = make<MMSButton>(normal, position.x, position.y, title, selected);
  // An empty name leaves the button with the pressed look it was made with.
  if (!pressed.empty()) button->setPressedPicture(pressed);
  button->setName(name);
  // Small titles are raised: 16 becomes 20, while 26 stays. The size has no effect on a button
  // without a title.
  if (!title.empty()) button->title().setFontSize(std::max(titleSize, 20.f));
  return button;
}

Ref<MMSButton> createTransparentButton(float x, float y, float width, float height) {
  auto button = make<MMSButton>("", x, y);
  // There is no picture to take a size from, so the touch area has to be set here.
  button->setContentSize({width, height});
  return button;
}

Ref<MMListView> createListView(float x, float y, float width, float height) {
  auto list = make<MMListView>(Size{width, height});
  list->setPosition(x, y);
  return list;
}

Ref<MMTextField> createMMTextField(float size, const std::string& placeholder, Vec2 position, int maxLength,
                                   Vec2 anchor, Size touchSize) {
  // The constructor takes position and anchor itself, so nothing is left to set afterwards.
  return make<MMTextField>(size, placeholder, position, maxLength, anchor, touchSize);
}

Ref<BitmapLabel> createBMFontLabel(const std::string& text, const std::string& font, Vec2 position) {
  auto label = make<BitmapLabel>(text, font);
  label->setPosition(position);
  return label;
}

// The common end of the add functions. An empty name is not set, which is why those without a name
// parameter pass "". With a null parent the node is only returned, and the caller has to keep the
// reference and add it somewhere.
template <class T>
static Ref<T> put(Ref<T> node, const std::string& name, Node* parent) {
  if (!name.empty()) node->setName(name);
  if (parent) parent->addChild(node);
  return node;
}

Ref<Sprite> add_img(const std::string& picture, const std::string& name, float x, float y, Node* parent) {
  return put(createSprite(picture, x, y), name, parent);
}

Ref<MMSButton> add_btn(const std::string& normal, const std::string& name, float x, float y, Node* parent,
                       const std::string& title, float titleSize) {
  // createButton has set the name already; put() sets the same one again.
  return put(createButton(normal, "", {x, y}, name, title, titleSize), name, parent);
}

Ref<MMLabel> add_txt(float size, const std::string& text, float x, float y, Node* parent, const LabelStyle& style) {
  return put(createMMLabel(text, size, {x, y}, style), "", parent);
}

Ref<MMLabel> add_txt_mm(float size, const std::string& text, float x, float y, Node* parent, const LabelStyle& style) {
  // Moves down by half the font size: an upper edge of 100 with size 24 puts the label at 88. This
  // suits a text anchored at half its height; a style with another vertical anchor shifts it.
  return add_txt(size, text, x, y - size / 2, parent, style);
}

Ref<MMWidget> add_panel(const std::string& name, float x, float y, Node* parent) {
  auto panel = make<MMWidget>();
  panel->setPosition(x, y);
  return put(panel, name, parent);
}

Ref<ProgressBar> add_bar(const std::string& picture, float x, float y, float percent, Node* parent) {
  auto bar = make<ProgressBar>(picture);
  bar->setPosition(x, y);
  bar->setPercent(percent);
  return put(bar, "", parent);
}

Ref<DigitLabel> add_label_atlas(const std::string& text, const std::string& strip, float x, float y, float glyphWidth,
                                float glyphHeight, char first, Node* parent) {
  auto label = make<DigitLabel>(text, strip, glyphWidth, glyphHeight, first);
  label->setPosition(x, y);
  return put(label, "", parent);
}

Ref<RecordText> add_record(float x, float y, const std::string& field, const std::string& value, Node* parent,
                           const RecordStyle& style) {
  auto record = make<RecordText>(field, value, style);
  record->setPosition(x, y);
  return put(record, "", parent);
}

}  // namespace zaro
