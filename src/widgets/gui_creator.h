// The one place where screens get their labels, pictures and buttons, so that all of them look alike.
// Texts are never smaller than 20 and have a dark outline unless told otherwise.
#pragma once
#include <optional>
#include <string>

#include "engine/label.h"
#include "engine/sprite.h"
#include "services/colors.h"
#include "widgets/mm_button.h"

namespace zaro {

// Where the pictures of the game lie in the resources.
inline const std::string g_load_assets = "assets/";
inline const std::string g_load_ui = "assets/ui/";

struct LabelStyle {
  Size dimensions{};        // wraps in this width; a height of 0 is free
  HAlign hAlign = HAlign::Left;
  VAlign vAlign = VAlign::Top;
  bool stroke = true;
  Vec2 anchor{0.5f, 0.5f};
  Color strokeColor = C3_BLACK2;
  Color color = C3_WHITE;
};

Ref<Label> createMMLabel(const std::string& text, float size = 24, Vec2 position = {}, const LabelStyle& style = {});
Ref<Sprite> createSprite(const std::string& picture, float x = 0, float y = 0, Vec2 anchor = {0.5f, 0.5f});
// Margins that keep their size while the middle stretches.
Ref<Scale9Sprite> createScale9Sprite(const std::string& picture, Scale9Sprite::Margins margins, Size size = {},
                                     Vec2 anchor = {0.5f, 0.5f});
Ref<MMSButton> createButton(const std::string& normal, const std::string& pressed = "", Vec2 position = {},
                            const std::string& name = "", const std::string& title = "", float titleSize = 26);
// An invisible touch area.
Ref<MMSButton> createTransparentButton(float x, float y, float width, float height);

// The same, named and added to their parent at once.
Ref<Sprite> add_img(const std::string& picture, const std::string& name, float x, float y, Node* parent);
Ref<MMSButton> add_btn(const std::string& normal, const std::string& name, float x, float y, Node* parent,
                       const std::string& title = "", float titleSize = 26);
Ref<Label> add_txt(float size, const std::string& text, float x, float y, Node* parent, const LabelStyle& style = {});
Ref<Node> add_panel(const std::string& name, float x, float y, Node* parent);

}  // namespace zaro
