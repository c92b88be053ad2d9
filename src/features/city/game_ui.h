// What lies over the running scene while no screen is open: the player's own panel, the feature buttons, the chat
// strip.
#pragma once
#include "engine/label.h"
#include "engine/sprite.h"
#include "features/city/chat_strip.h"
#include "features/city/tool_bars.h"
#include "shell/base_ui.h"

namespace zaro {

// Head, level, VIP and name; leads to the player's own screen.
class GameRoleInfo : public MMNode {
 public:
  void ctor();
  void updateInfoData();

 private:
  void onPlayerChange(const FieldChanges&) { updateInfoData(); }
  std::string headPicture_;
  Ref<Sprite> head_;
  Ref<Label> level_, name_;
  Ref<DigitLabel> vip_;
};

class GameUI : public MMNode {
 public:
  void ctor();

 private:
  void onScreens(const bool& allClosed);
  void onMinesPanel(const bool& open);
  void onToolButtons(const ToolButtonState& state);

  Ref<GameRoleInfo> info_;
  Ref<GameToolsBtnPanel> tools_;
  Ref<GameMainChatPanel> chat_;
};

}  // namespace zaro
