/*
 * Builds the layers that lie over every scene and empties them at logout or before a restart. The
 * screens in uiLayer share one shade, whose picture follows the screen added last, and a resource
 * bar that can move behind or in front of them. A pop-up in alertLayer has a shade of its own, and
 * a new one closes the one before. The layers hang on the director's top node, not on a scene, so
 * LayerManager must take them off itself.
 */
#include "shell/layer_manager.h"

#include "engine/action.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "services/game_manager.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

LayerManager* g_LayerManager = nullptr;

// Screens are added without an order of their own and lie between these: the shade is deepest,
// then the bar, and a bar in front covers even the top layer.
constexpr int kShade = -999, kBarBehind = -998, kTopLayer = 998, kBarInFront = 999;

static void growIn(Node& screen) {
  // Grows around its middle, wherever its anchor was.
  Rect box = screen.boundingBox();
  // The box was read before this, as a new anchor shifts it; its centre as position keeps the
  // screen where it was.
  screen.setAnchor(0.5f, 0.5f);
  screen.setPosition(box.center());
  screen.setScale(0);
  screen.runAction(act::sequence({act::delay(0.1f), act::ease(Ease::BackOut, act::scaleTo(0.3f, 1))}));
}

// --- the screen layer

void M_UILayer::ctor() {
  topLayer_ = make<MMNode>();
  addChild(topLayer_, kTopLayer);
}

void M_UILayer::addUI(const Ref<BaseUI>& screen) {
  showMask(true, screen->uiLayerBg);
  addChild(screen);
  // Before growIn(), which needs the final box and then scales the screen to zero.
  screen->onResize();
  if (screen->showScale) growIn(*screen);
}

void M_UILayer::showMask(bool show, std::optional<std::string> wanted) {
  // No picture means the city's, an empty name the black one, and "hideBg" no shade at all.
  std::string picture = !wanted ? "mainMiniScene_bg_1" : wanted->empty() ? "mainMiniScene_black_bg" : *wanted;
  // Another picture drops the old shade even when nothing is to be shown; the new one is built
  // when it is first needed.
  if (shade_ && picture != shadePicture_) {
    shade_->removeFromParent();
    shade_ = nullptr;
  }
  shadePicture_ = picture;
  if (!shade_ && show && picture != "hideBg") {
    shade_ = createSprite(g_load_ui + picture + ".png");
    Size window = g_gameManager->winSize;
    g_gameManager->toCenter(shade_.get());
    // The larger ratio covers the window: 800 x 600 in 1600 x 900 is scaled by 2, not 1.5. A
    // picture without width is left alone, as it would divide by zero.
    if (shade_->width() > 0) shade_->setScale(std::max(window.width / shade_->width(), window.height / shade_->height()));
    // Takes the touches that miss the screen, so they don't reach what lies behind.
    shade_->setTouchHandler([](TouchPhase, Vec2) { return true; });
    addChild(shade_, kShade);
  }
  if (shade_) shade_->setVisible(show);
}

void M_UILayer::setResourceBar(const Ref<ResourceBar>& bar) {
  // The old bar goes first, so there is at most one; a null bar just leaves the layer without.
  if (resourceBar_) resourceBar_->removeFromParent();
  resourceBar_ = bar;
  if (bar) addChild(bar, kBarBehind);
}

void M_UILayer::setPlayerInfoVisible(bool visible, Vec2 position) {
  // There may be no bar, as here and in the calls below; they then do nothing, and a bar set later
  // doesn't catch up on them.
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
void M_UILayer::showRsHdr(const ResourceItems& items) {
  if (resourceBar_) resourceBar_->showItems(items);
}
void M_UILayer::showSmallResHdr(bool small) {
  if (resourceBar_) resourceBar_->showSmall(small);
}

void M_UILayer::clear() {
  // The top layer goes too, so a pointer from getTopLayer() is out of date after this. The fields
  // are reset because showMask() would otherwise go on using a shade that is no longer on display.
  removeAllChildren();
  shade_ = nullptr;
  shadePicture_.clear();
  resourceBar_ = nullptr;
  ctor();  // the top layer is there for whoever comes next
}

// --- pop-ups

void AlertLayer::addPopUI(const Ref<BaseUI>& screen) {
  if (popui_) remPopUI();
  popui_ = screen;
  Size window = g_gameManager->winSize;
  shade_ = make<ColorRect>(window, C3_BLACK, 150.f);
  shade_->setPosition(g_gameManager->getLeftBottomPos());
  shade_->setTouchHandler([](TouchPhase, Vec2) { return true; });
  addChild(shade_, kShade);
  addChild(screen);
  screen->onResize();
}

void AlertLayer::remPopUI() {
  if (shade_) shade_->removeFromParent();
  shade_ = nullptr;
  // popui_ is emptied before close(), so a call back into remPopUI() from there finds nothing left
  // to close.
  if (Ref<BaseUI> screen = std::exchange(popui_, nullptr)) screen->close();
}

// --- all layers

LayerManager::LayerManager() {
  Node& top = engine().director().topNode();
  // The order of the calls is the order from back to front. The layer's type comes from its field,
  // so uiLayer and alertLayer get their own classes.
  auto add = [&](auto& layer, const char* name) {
    using Layer = std::remove_reference_t<decltype(*layer)>;
    layer = make<Layer>();
    layer->setName(name);
    top.addChild(layer);
  };
  add(uiLayer, "uiLayer");
  add(mainUILayer, "mainUILayer");
  add(chatLayer, "chatLayer");
  add(maskLayer, "maskLayer");
  add(dragLayer, "dragLayer");
  add(storyLayer, "storyLayer");
  add(alertLayer, "alertLayer");
  add(msgLayer, "msgLayer");
  add(loadingLayer, "loadingLayer");
  add(happyLandingLayer, "happyLandingLayer");
}

LayerManager::~LayerManager() {
  // The top node shares ownership, so dropping the fields alone would leave the layers on display.
  for (Node* layer : {(Node*)uiLayer.get(), (Node*)mainUILayer.get(), (Node*)chatLayer.get(), (Node*)maskLayer.get(),
                      (Node*)dragLayer.get(), (Node*)storyLayer.get(), (Node*)alertLayer.get(), (Node*)msgLayer.get(),
                      (Node*)loadingLayer.get(), (Node*)happyLandingLayer.get()})
    layer->removeFromParent();
}

// The layer is captured by value and stays alive for the delay even if the manager goes first.
void LayerManager::clearChat() {
  // Text input must not go in the middle of its own event.
  engine().scheduler().later(0.2f, [layer = chatLayer] { layer->removeAllChildren(); });
}

void LayerManager::clearAll() {
  mainUILayer->removeAllChildren();
  uiLayer->clear();
  alertLayer->removeAllChildren();
  clearChat();
}

void LayerManager::clear() {
  clearAll();
  // The announcements' layer isn't among them and keeps what it holds.
  for (auto& layer : {maskLayer, dragLayer, msgLayer, loadingLayer, storyLayer}) layer->removeAllChildren();
}

}  // namespace zaro
