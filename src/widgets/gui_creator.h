// The one place where screens get their texts, pictures, buttons and lists, so that all of them look alike.
// Texts are never smaller than 20 and have a dark outline unless told otherwise.
#pragma once
#include <string>

#include "engine/progress.h"
#include "engine/sprite.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"
#include "widgets/mm_list_view.h"

namespace zaro {

// Where the pictures of the game lie in the resources.
inline const std::string g_load_assets = "assets/";
inline const std::string g_load_ui = "assets/ui/";

Ref<MMLabel> createMMLabel(const std::string& text, float size = 24, Vec2 position = {}, const LabelStyle& style = {});
Ref<Sprite> createSprite(const std::string& picture, float x = 0, float y = 0, Vec2 anchor = {0.5f, 0.5f});
// Margins that keep their size while the middle stretches.
Ref<Scale9Sprite> createScale9Sprite(const std::string& picture, Scale9Sprite::Margins margins, Size size = {},
                                     Vec2 anchor = {0.5f, 0.5f});
// `selected` is the picture of a chosen tab.
Ref<MMSButton> createButton(const std::string& normal, const std::string& pressed = "", Vec2 position = {},
                            const std::string& name = "", const std::string& title = "", float titleSize = 26,
                            const std::string& selected = "");
// An invisible touch area.
Ref<MMSButton> createTransparentButton(float x, float y, float width, float height);
Ref<MMListView> createListView(float x, float y, float width, float height);
Ref<MMTextField> createMMTextField(float size, const std::string& placeholder, Vec2 position = {}, int maxLength = 0,
                                   Vec2 anchor = {}, Size touchSize = {});
Ref<BitmapLabel> createBMFontLabel(const std::string& text, const std::string& font, Vec2 position = {});

// The same, named and added to their parent at once.
Ref<Sprite> add_img(const std::string& picture, const std::string& name, float x, float y, Node* parent);
Ref<MMSButton> add_btn(const std::string& normal, const std::string& name, float x, float y, Node* parent,
                       const std::string& title = "", float titleSize = 26);
Ref<MMLabel> add_txt(float size, const std::string& text, float x, float y, Node* parent, const LabelStyle& style = {});
// y is the text's upper edge.
Ref<MMLabel> add_txt_mm(float size, const std::string& text, float x, float y, Node* parent,
                        const LabelStyle& style = {});
Ref<MMWidget> add_panel(const std::string& name, float x, float y, Node* parent);
Ref<ProgressBar> add_bar(const std::string& picture, float x, float y, float percent, Node* parent);
Ref<DigitLabel> add_label_atlas(const std::string& text, const std::string& strip, float x, float y, float glyphWidth,
                                float glyphHeight, char first, Node* parent);
Ref<RecordText> add_record(float x, float y, const std::string& field, const std::string& value, Node* parent,
                           const RecordStyle& style = {});

}  // namespace zaro
