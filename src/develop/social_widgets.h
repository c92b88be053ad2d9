// Widgets of chat and guild that no screen of the game shows, on a screen of their own.
#pragma once
#include "features/guild/tile_map_data.h"
#include "shell/base_ui.h"

namespace zaro {

// The first faces of the chat, sixteen of them. One that is tapped goes into the field as its number.
class ChatFace : public MMNode {
 public:
  void ctor(MMTextField* field);
};

// Tinted cells over the floor of a hall.
class ConsortiaGrid : public MMNode {
 public:
  void ctor(int columns = 1, int rows = 1, Color color = C3_YELLOW);
  void setGrid(int columns, int rows);
  void setTint(Color color);

 private:
  Color color_;
};

class SocialWidgetsUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
