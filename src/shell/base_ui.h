// The base of every feature window: swallows touches, has an optional background, title and buttons, and tells the
// screen layer how shade and resource bar are to look while it is on top.
#pragma once
#include <optional>
#include <string>

#include "qx/mm_node.h"
#include "shell/open_args.h"
#include "shell/ui_layer.h"
#include "widgets/gui_creator.h"

namespace zaro {

// What a window wants; set before or in the call of BaseUI::ctor.
struct WindowOptions {
  std::optional<std::string> background;  // a picture of assets/ui/bg/, "" for the common one
  Size backgroundSize{};                  // the picture's own when empty
  std::string title;
  std::string cornerTitle;  // beside the back button, in the row of the resource bar
  bool backButton = false;
  bool closeButton = true;
  bool helpButton = false;
  bool showResources = false;
  Vec2 resourcePosition{};
  bool alwaysOpen = false;          // stays visible below the next window
  bool announcementsOnTop = false;  // something to read or tap stands at the lower edge
  ResourceItems resources = kUsualResources;
};

struct ToolButtonState {
  bool shown;
  bool changed;
};
inline constexpr Event<ToolButtonState> SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT{
    "SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT"};

class BaseUI : public MMNode {
 public:
  static constexpr int kButtonDepth = 100;  // of back, close and help button among its children

  void ctor(const OpenArgs& data, const WindowOptions& options = {});

  // Read by the screen layer and the stack. Subclasses set them before BaseUI::ctor.
  std::optional<std::string> uiLayerBg;  // the shade's picture: none is the city's, "" black, "hideBg" no shade
  bool isPopup = false;
  bool showScale = false;  // grows in and shrinks out
  bool isShowToolBtn = false;
  std::string modelName;  // the name it was opened by

  // Called by the screen stack.
  virtual void show();
  virtual void hide();
  virtual void close();
  virtual void onResize(std::optional<Vec2> position = {});

  bool passesTouch(Vec2 /*world*/) const override { return !isClosing_; }
  bool wantsAnnouncementsOnTop() const { return options_.announcementsOnTop; }
  void setTitle(const std::string& text);
  void setTitle2(const std::string& text, const std::string& picture);  // with a picture behind it
  void setVisibleBackBtn(bool visible);
  void showMask(bool show, float opacity = 0.6f);

 protected:
  virtual void onBackHandler() { onCloseHandler(); }
  virtual void onHelpHandler() {}
  virtual void onCloseHandler();   // asks the stack to close this window
  void closeAfter(float seconds);  // what is in it leaves first

  OpenArgs data_;
  WindowOptions options_;
  Ref<Scale9Sprite> bg_;
  Ref<Node> cornerTitle_;

 private:
  void showResources();
  void addCornerTitle();
  void addButtons();
  void checkIsShowToolsBtnHdr(bool changed);
  void placeBackButton();

  Ref<Label> title_;
  Ref<Scale9Sprite> plate_;  // behind it, on the window's edge
  Ref<MMSButton> backBtn_;
  Ref<Node> mask_;
  bool isClosing_ = false;
};

}  // namespace zaro
