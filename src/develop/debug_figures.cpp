/*
 * Counts frames and their time, and about twice a second writes the result into a single label.
 * show finds the node by its name, so repeated calls add no second one; with both switches off the
 * text just becomes empty.
 */
#include "develop/debug_figures.h"

#include "base/text.h"
#include "engine/preparing.h"
#include "services/config.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"

namespace zaro {

void DebugFigures::show() {
  Node& layer = *g_LayerManager->happyLandingLayer;
  if (!layer.childByName("DebugFigures")) layer.addChild(make<DebugFigures>(), LayerDepth::Tip);
}

void DebugFigures::ctor() {
  MMNode::ctor();
  setName("DebugFigures");
  setPosition(g_gameManager->getLeftBottomPos());
  label_ = make<Label>("", 20);
  label_->setAnchor(0, 0);
  addChild(label_);
  scheduleUpdate();
}

void DebugFigures::update(float seconds) {
  ++frames_;
  seconds_ += seconds;
  if (seconds_ < 0.5f) return;
  std::string text;
  // 30 frames in 0.5 s give 60.0 fps; the return above keeps the divisor from being zero.
  if (g_config.DEBUG_FPS) text += format("%.1f fps  ", double(frames_) / double(seconds_));
  if (g_config.DEBUG_MEM) text += format("%.1f MB", double(textureBytes()) / (1 << 20));
  label_->setText(text);
  frames_ = 0;
  seconds_ = 0;
}

}  // namespace zaro
