#include "widgets/gui_creator.h"

#include "qx/mm_node.h"

#include <algorithm>

namespace zaro {

Ref<Label> createMMLabel(const std::string& text, float size, Vec2 position, const LabelStyle& style) {
  auto label = make<Label>(text, std::max(size, 20.f));
  if (style.stroke) label->setOutline(style.strokeColor, 2);
  if (style.dimensions.width > 0 || style.dimensions.height > 0) label->setBox(style.dimensions);
  label->setHAlign(style.hAlign);
  label->setVAlign(style.vAlign);
  label->setPosition(position);
  label->setAnchor(style.anchor);
  label->setColor(style.color);
  return label;
}

Ref<Sprite> createSprite(const std::string& picture, float x, float y, Vec2 anchor) {
  auto sprite = make<Sprite>(picture);
  sprite->setPosition(x, y);
  sprite->setAnchor(anchor);
  return sprite;
}

Ref<Scale9Sprite> createScale9Sprite(const std::string& picture, Scale9Sprite::Margins margins, Size size, Vec2 anchor) {
  auto sprite = make<Scale9Sprite>(picture, margins);
  if (size.width > 0) sprite->setContentSize(size);
  sprite->setAnchor(anchor);
  return sprite;
}

Ref<MMSButton> createButton(const std::string& normal, const std::string& pressed, Vec2 position, const std::string& name,
                            const std::string& title, float titleSize) {
  auto button = make<MMSButton>(normal, position.x, position.y);
  if (!pressed.empty()) button->setPressedPicture(pressed);
  button->setName(name);
  if (!title.empty()) {
    button->setTitle(title);
    button->title().setFontSize(titleSize);
  }
  return button;
}

Ref<MMSButton> createTransparentButton(float x, float y, float width, float height) {
  auto button = make<MMSButton>("", x, y);
  button->setContentSize({width, height});
  return button;
}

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
  return put(createButton(normal, "", {x, y}, name, title, titleSize), name, parent);
}

Ref<Label> add_txt(float size, const std::string& text, float x, float y, Node* parent, const LabelStyle& style) {
  return put(createMMLabel(text, size, {x, y}, style), "", parent);
}

Ref<Node> add_panel(const std::string& name, float x, float y, Node* parent) {
  auto panel = make<MMWidget>();
  panel->setPosition(x, y);
  return put(Ref<Node>(panel), name, parent);
}

}  // namespace zaro
