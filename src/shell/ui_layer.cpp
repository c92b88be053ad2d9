/*
 * Stacks the open screens over a shade and places the resource bar below or above them. A separate
 * top layer holds pop-ups with a shade of their own. The bar is supplied from outside, and calls
 * that concern it do nothing while there is none.
 */
#include "shell/ui_layer.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "engine/particles.h"
#include "model/role_data.h"
#include "services/colors.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "shell/base_ui.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/window_kinds.h"
#include "widgets/full_picture.h"

namespace zaro {

M_UILayer* g_uiLayer = nullptr;

// Behind, the bar lies just above the shade. In front, it lies even over the pop-ups of the top
// layer.
constexpr int kBarBehind = LayerDepth::Shade + 1, kTop = 998, kBarInFront = 999;

void growIn(Node& screen) {
  // The box is measured before anchor and scale change, so the screen stays where it was laid out.
  // It ends at scale 1, whatever scale it had before.
  Rect box = screen.boundingBox();
  screen.setAnchor(0.5f, 0.5f);
  screen.setPosition(box.center());
  screen.setScale(0);
  screen.runAction(act::sequence({act::delay(0.1f), act::ease(Ease::BackOut, act::scaleTo(0.3f, 1))}));
}

// --- pop-ups

void AlertLayer::addPopUI(const Ref<BaseUI>& screen) {
  // Both references are overwritten here, so an open pop-up has to be taken down with `remPopUI`
  // first.
  popui_ = screen;
  shade_ = make<ColorRect>(g_gameManager->winSize, C3_BLACK, 150.f);
  shade_->setPosition(g_gameManager->getLeftBottomPos());
  shade_->setTouchHandler(keepTouch);
  addChild(shade_, LayerDepth::Shade);
  addChild(screen);
  screen->show();
  screen->onResize();
  // Comes after `onResize`, because `growIn` measures the final box.
  if (screen->showScale) growIn(*screen);
}

void AlertLayer::remPopUI() {
  if (!popui_) return;
  shade_->removeFromParent();
  // The member is emptied before `close` runs, so a call back into `remPopUI` from there returns
  // at once.
  std::exchange(popui_, nullptr)->close();
}

void M_UI_TopLayer::addPopUI(const Ref<BaseUI>& screen) {
  screen->showScale = true;
  AlertLayer::addPopUI(screen);
}

// --- the screens

void M_UILayer::ctor() {
  topLayer_ = make<M_UI_TopLayer>();
  addChild(topLayer_, kTop);
}

void M_UILayer::addUI(const Ref<BaseUI>& screen) {
  showMask(true, screen->uiLayerBg);
  addChild(screen);
  screen->onResize();
  if (screen->showScale) growIn(*screen);
}

void M_UILayer::showMask(bool show, std::optional<std::string> wanted) {
  // No value picks the city's picture, such as "mainMiniScene_bg_2" for image id 2, an empty one
  // picks black, and other values are file names.
  std::string picture = !wanted           ? "mainMiniScene_bg_" + toText(g_roleData->mainSceneData.mainCityImgId)
                        : wanted->empty() ? "mainMiniScene_black_bg"
                                          : *wanted;
  // A shade with the same picture is kept, so its dust doesn't start over when the next screen
  // opens. With "hideBg" the old shade goes and none is made.
  if (shade_ && (!show || picture != shadePicture_)) {
    shade_->removeFromParent();
    shade_ = nullptr;
  }
  shadePicture_ = picture;
  if (!shade_ && show && picture != "hideBg") {
    shade_ = fullPicture(g_load_ui + picture + ".png");
    auto dust = make<ParticleSystem>("assets/particles/dust.json");
    // Undoes the picture's own scale: at scale 2 the dust gets 0.5 and keeps its size.
    dust->setScale(1 / shade_->scaleX());
    shade_->addChild(dust);
    shade_->setTouchHandler(keepTouch);
    addChild(shade_, LayerDepth::Shade);
  }
}

void M_UILayer::setResourceBar(const Ref<ResourceBar>& bar) {
  // Null is allowed and only takes the old bar away. A new bar starts behind the screens.
  if (resourceBar_) resourceBar_->removeFromParent();
  resourceBar_ = bar;
  if (bar) addChild(bar, kBarBehind);
}

void M_UILayer::setPlayerInfoVisible(bool visible, Vec2 position) {
  if (!resourceBar_) return;
  resourceBar_->setVisible(visible);
  resourceBar_->setPosition(position);
}

void M_UILayer::setPlayerInfoTopHdr() {
  if (resourceBar_) resourceBar_->setZOrder(kBarInFront);
}
void M_UILayer::setPlayerInfoBackHdr() {
  if (resourceBar_) resourceBar_->setZOrder(kBarBehind);
}
void M_UILayer::showRsHdr(const ResourceItems& items, float from) {
  if (resourceBar_) resourceBar_->showItems(items, from);
}
void M_UILayer::showSmallResHdr(bool small) {
  if (resourceBar_) resourceBar_->showSmall(small);
}

}  // namespace zaro
