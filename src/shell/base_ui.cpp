/*
 * Gives a window its common frame: background, titles, corner buttons, back key and the state of
 * the shared bars. ctor builds the frame, onResize places it, and show, hide and close switch it
 * and the bars as windows come and go. Popups leave g_uiLayer's resources and player information
 * to the screen below, so isPopup needs its final value before ctor runs. The close button and
 * closeAfter both end in onCloseHandler, which asks g_systemEventManager to close the window.
 */
#include "shell/base_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "widgets/masks.h"

namespace zaro {

constexpr float kEdge = 60;       // what a window background keeps unstretched on each side
constexpr float kTitleEnd = 362;  // of one in the corner
constexpr int kMaskDepth = -10000, kLowest = kMaskDepth - 1;

void BaseUI::ctor(const OpenArgs& data, const WindowOptions& options) {
  data_ = data;
  options_ = options;
  M_UILayer& layer = *g_uiLayer;
  if (!isPopup) showResources();  // the bar stays that of the screen below
  // The whole window to begin with; a background replaces this by its own size. Titles and buttons
  // are placed by width() and height(), so they come afterwards.
  setContentSize(g_gameManager->winSize);
  setTouchHandler(keepTouch);
  if (options_.background) {
    // No value means no background, an empty name the default one.
    const std::string& name = options_.background->empty() ? "ui_bg" : *options_.background;
    bg_ = createScale9Sprite(g_load_ui + "bg/" + name + ".png", {kEdge, kEdge, kEdge, kEdge}, options_.backgroundSize);
    setContentSize(bg_->contentSize());
    bg_->setPosition(width() / 2, height() / 2);
    addChild(bg_, -100);
  }
  // Keeps touches beside the background from what lies below. Behind all else, since some widgets lie behind the
  // window itself.
  if (!isPopup) addChild(make<GameMaskPanel>(MaskStyle{.opacity = 0}), kLowest);
  if (!options_.title.empty()) setTitle(options_.title);
  if (!options_.cornerTitle.empty()) addCornerTitle();
  addButtons();
  if (!isPopup) {
    if (options_.showResources) {
      layer.showSmallResHdr(true);
      layer.setPlayerInfoVisible(true, options_.resourcePosition);
      layer.setPlayerInfoTopHdr();
    } else {
      layer.setPlayerInfoVisible(false);
      layer.setPlayerInfoBackHdr();
    }
  }
  checkIsShowToolsBtnHdr(false);
  // While something covers the layer of windows the key does nothing here, yet the answer is still
  // true.
  onBackKey(this, [this] {
    if (!g_LayerManager->isCovered(g_LayerManager->uiLayer)) onBackHandler();
    return true;
  });
}

// With a corner title the bar is told where that title ends, otherwise 0.
void BaseUI::showResources() { g_uiLayer->showRsHdr(options_.resources, options_.cornerTitle.empty() ? 0 : kTitleEnd); }

void BaseUI::addCornerTitle() {
  cornerTitle_ = add_img(g_load_ui + "train_title_bg.png", "", 226, height() - 44, this);
  cornerTitle_->setScale(0.75f);
  // As a child of the scaled picture the label shrinks too: its 34 shows as 25.5.
  cornerTitle_->addChild(createMMLabel(options_.cornerTitle, 34,
                                       {cornerTitle_->width() / 2, cornerTitle_->height() / 2}, {.color = C3_GOLD}));
}

void BaseUI::addButtons() {
  // `beyond` shifts a button on both axes: 0 sets it flush with the corner, -16 moves the help
  // button left and down. The back button has this place only until placeBackButton runs at the
  // end.
  auto add = [this](const char* picture, const char* name, float beyond, std::function<void()> click,
                    const char* sound) {
    auto button = createButton(g_load_ui + "btn/" + picture + ".png", "", {}, name);
    // In the upper right corner, or a little inside it.
    button->setPosition(width() - button->width() / 2 + beyond, height() - button->height() / 2 + beyond);
    button->setOnClickHandlerWithSound(std::move(click), sound);
    addChild(button, kButtonDepth);
    return button;
  };
  if (options_.backButton) {
    backBtn_ = add(
        "backBtn2", "baseUIBackBtn", 0, [this] { onBackHandler(); }, "GameCommonBtnClick");
  }
  if (backBtn_) {
    backBtn_->setCoolTime(0);  // some windows have several steps back
    TouchDispatcher::setWayBack(*backBtn_);
  }
  if (options_.closeButton) {
    TouchDispatcher::setWayBack(*add(
        "closeBtn", "baseUICloseBtn", 0, [this] { onCloseHandler(); }, "GameWinCloseClick"));
  }
  if (options_.helpButton) {
    add(
        "helpBtn", "baseUIHelpBtn", -16, [this] { onHelpHandler(); }, "GameCommonBtnClick");
  }
  placeBackButton();
}

void BaseUI::placeBackButton() {
  if (!backBtn_) return;
  // The window's corner, whatever the size and place of this node.
  Vec2 corner = g_gameManager->getLeftTopPos() + Vec2{backBtn_->width() / 2, -backBtn_->height() / 2};
  // toLocal is used only with a parent; before that the unconverted corner serves until onResize
  // places the button anew.
  backBtn_->setPosition(parent() ? toLocal(corner) : corner);
}

void BaseUI::show() {
  setVisibleBackBtn(true);
  setVisible(true);
  if (isPopup) return;
  M_UILayer& layer = *g_uiLayer;
  layer.showMask(true, uiLayerBg);
  layer.setPlayerInfoVisible(options_.showResources, options_.resourcePosition);
  showResources();
  if (options_.showResources) layer.setPlayerInfoTopHdr();
  else layer.setPlayerInfoBackHdr();
  checkIsShowToolsBtnHdr(true);
}

void BaseUI::hide() {
  setVisibleBackBtn(false);
  // An alwaysOpen window stays in view and loses only its back button, which show gives back.
  if (!options_.alwaysOpen) setVisible(false);
  checkIsShowToolsBtnHdr(true);
}

void BaseUI::close() {
  if (!isPopup) {
    g_uiLayer->setPlayerInfoBackHdr();
    g_uiLayer->showRsHdr(kUsualResources);
  }
  // Without showScale the window goes at once; otherwise it shrinks for 0.3 seconds and then
  // removes itself.
  if (!showScale) return removeFromParent();
  isClosing_ = true;  // while it is in view it takes the taps on it, and does nothing
  if (!isPopup) g_LayerManager->alertLayer->addChild(Ref<Node>(this), nullptr);  // in front of the city, which is back
  runAction(act::sequence({act::ease(Ease::BackIn, act::scaleTo(0.3f, 0)), act::removeSelf()}));
}

void BaseUI::onResize(std::optional<Vec2> position) {
  Vec2 center = g_gameManager->screenCenter();
  Vec2 corner = center - Vec2{width() / 2, height() / 2};
  // A tall window stands a little lower, so that it leaves the resource bar whole.
  if (bg_ && options_.showResources && !isPopup) {
    // How far the top reaches above the foot of the bar. With the screen from 0 to 720 and a
    // window 640 high, corner.y is 40 and the top 680; were the foot at 650, `over` would be 30
    // and corner.y would become 10. The shift ends at the lower edge of the screen, here after 40,
    // and a window taller than the screen isn't moved.
    float over = corner.y + height() - (g_gameManager->getLeftTopPos().y - kBarFoot);
    corner.y -= std::clamp(over, 0.f, std::max(0.f, corner.y - g_gameManager->getLeftBottomPos().y));
  }
  // Only x is taken from the caller; the height was settled above.
  if (position) corner.x = position->x;
  setPosition(corner + Vec2{anchor().x * width(), anchor().y * height()});
  // The button is a child and has moved along, so it is put back into the screen's corner.
  placeBackButton();
}

void BaseUI::setTitle2(const std::string& text, const std::string& picture) {
  // Comes first, as it makes title_ and gives it the width that centres the picture. Clearing the
  // children keeps pictures of earlier calls from piling up.
  setTitle(text);
  title_->removeAllChildren();
  title_->addChild(createSprite(g_load_ui + picture, title_->width() / 2, title_->height() / 2), -1);
}

void BaseUI::setTitle(const std::string& text) {
  if (!title_) {
    plate_ = createScale9Sprite(g_load_ui + "titlebar.png", {80, 0, 80, 0}, {}, {0.5f, 0.5f});
    plate_->setPosition(width() / 2, height() - 34);
    addChild(plate_);
    title_ = createMMLabel("", 32, plate_->position(), {.color = C3_GOLD});
    addChild(title_);
  }
  title_->setText(text);
  // The plate follows the text: a title 200 wide gets one of 330, and an empty title hides it.
  plate_->setContentSize({title_->width() + 130, 62});
  plate_->setVisible(title_->width() > 0);
}

void BaseUI::setVisibleBackBtn(bool visible) {
  if (backBtn_) backBtn_->setVisible(visible);
}

// A mask already there stays as it is, so a new opacity counts only after a call with show =
// false. Opacity runs from 0 to 1 and is scaled to 255.
void BaseUI::showMask(bool show, float opacity) {
  if (!show) {
    if (mask_) mask_->removeFromParent();
    mask_ = nullptr;
  } else if (!mask_) {
    Size window = g_gameManager->winSize;
    mask_ = make<ColorRect>(Size{window.width + 500, window.height + 500}, C3_BLACK, opacity * 255);
    mask_->setAnchor(0.5f, 0.5f);
    mask_->setPosition(width() / 2, height() / 2);
    addChild(mask_, kMaskDepth);
  }
}

void BaseUI::onCloseHandler() { g_systemEventManager->closeUI(this); }

void BaseUI::closeAfter(float seconds) {
  setVisibleBackBtn(false);
  // Set at once, so that the window counts as closing during the delay too.
  isClosing_ = true;
  performWithDelay([this] { onCloseHandler(); }, seconds);
}

void BaseUI::checkIsShowToolsBtnHdr(bool changed) {
  dispatchEvent(SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT, {isShowToolBtn, changed});
}

}  // namespace zaro
