/*
 * Shows a chat field with a picker that writes face codes into it, next to a tinted floor of
 * tiles. The picker keeps a plain pointer to the field, so the field is made first and has to
 * outlive it; here both are children of the same screen. The grid can be rebuilt or tinted at any
 * time, as it remembers its colour.
 */
#include "develop/social_widgets.h"

#include "base/text.h"
#include "widgets/chat_text.h"

namespace zaro {

void ChatFace::ctor(MMTextField* field) {
  constexpr int faces = 16, inRow = 4;
  constexpr float step = 74;
  for (int i = 0; i < faces; ++i) {
    // Four to a row, going down: face 6 stands in column 2 of row 1, at (148, -74), and a tap on
    // it appends "/6/" to the text.
    add_btn(chatFacePicture(size_t(i)), "face_" + toText(i), step * float(i % inRow), -step * float(i / inRow), this)
        ->setOnClickHandlerWithSound([this, field, i] {
          field->setText(field->text() + "/" + toText(i) + "/");
          setVisible(false);
        });
  }
}

void ConsortiaGrid::ctor(int columns, int rows, Color color) {
  // Set before the tiles are made, because setGrid tints them with it.
  color_ = color;
  setGrid(columns, rows);
}

void ConsortiaGrid::setGrid(int columns, int rows) {
  removeAllChildren();
  TileMapData floor{.width = columns, .height = rows, .tilewidth = 128, .tileheight = 64};
  for (int col = 0; col < columns; ++col) {
    for (int row = 0; row < rows; ++row) {
      // The sprite is anchored at the middle of its lower edge, hence the shift by half a tile,
      // 64.
      Vec2 corner = floor.pointToPixel({col, row});
      addChild(
          createSprite(g_load_ui + "consortia/floor_grid.png", corner.x + floor.tilewidth / 2, corner.y, {0.5f, 0}));
    }
  }
  // New sprites don't have the colour yet, so it is applied again after each rebuild.
  setTint(color_);
}

void ConsortiaGrid::setTint(Color color) {
  color_ = color;
  for (auto& cell : children()) cell->setColor(color);
}

void SocialWidgetsUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{1160, 600};
  BaseUI::ctor(data, {.background = "ui_bg", .backgroundSize = kWindow, .backButton = true, .closeButton = false});
  auto field = createMMTextField(26, "/0/", {60, 100}, 60, {0, 0.5f}, {320, 46});
  addChild(field);
  auto faces = make<ChatFace>(field.get());
  faces->setPosition(100, 480);
  addChild(faces);
  auto grid = make<ConsortiaGrid>(5, 4);
  grid->setPosition(440, 120);
  addChild(grid);
}

}  // namespace zaro
