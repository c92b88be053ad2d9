/*
 * Shows short texts on the alert layer in three independent ways. Plain floating texts each
 * reserve a row below the middle of the window and give it back by a timer; queued texts are
 * stored as functions that build their label only when a repeating timer reaches them; and boxed
 * texts replace each other through a fixed tag. The labels and boxes remove themselves at the end
 * of their actions, so callers have nothing to clean up.
 */
#include "widgets/alert_manager.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/engine.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {

AlertManager* g_alertManager = nullptr;

// Also the font size of floatMsg and floatMsg1 and the unit in which next() counts turns, so a
// change here moves all of these.
constexpr float kRow = 36;  // the height of a float text and of each of its lines
constexpr int kPopupTag = 2052;

void AlertManager::floatMsg(const std::string& text, Color color, std::optional<Vec2> position) {
  // In a window 720 high, last is 10: rows 0 to 9 are searched for a gap, and when all are taken,
  // further texts share row 10. A text with a position of its own occupies a row too.
  int last = int(g_gameManager->winSize.height * 0.5f / kRow), row = 0;
  while (row < last && rows_.contains(row)) ++row;
  rows_.insert(row);
  Vec2 at = position.value_or(g_gameManager->screenCenter() - Vec2{0, row * kRow});
  if (at.y < 10) at.y += g_gameManager->hWinHeight;
  auto label = createMMLabel(text, kRow, at, {.color = color});
  g_LayerManager->alertLayer->addChild(label, nullptr, LayerDepth::Words);
  // The delay and the move add up to 2.4 seconds, the time after which the row is released below;
  // change them together.
  label->runAction(act::sequence({act::delay(2), act::moveBy(0.4f, {0, 150}), act::removeSelf()}));
  // Its row is free again then, whatever became of the label.
  engine().scheduler().later(2.4f, [row] {
    // Goes through the global rather than a captured this, as the manager may be gone when the
    // timer fires.
    if (g_alertManager) g_alertManager->rows_.erase(row);
  });
}

void AlertManager::floatMsg1(const std::string& text, const Rise& style) {
  add(quick_, style.interval, [text, style] {
    auto label = createMMLabel(text, kRow, style.position.value_or(g_gameManager->screenCenter()),
                               {.anchor = {0.5f, 1}, .color = style.color});
    if (style.sound) g_mediaManager->playEffect("heroAttrChange");
    label->runAction(act::sequence({act::scaleTo(0.1f, 1.2f), act::scaleTo(0.1f, 1)}));
    // Runs alongside the scaling above and decides how long the label lives: style.speed seconds.
    label->runAction(act::sequence({act::moveBy(style.speed, {0, 125}), act::removeSelf()}));
    return label;
  });
}

void AlertManager::floatMsgs1(const std::vector<std::string>& texts, const Rise& style) {
  for (auto& text : texts) floatMsg1(text, style);
}

void AlertManager::floatMsg2(const std::string& text, Color color, std::optional<Vec2> position, float size) {
  add(slow_, 1.8f, [=] {
    auto label = createMMLabel(text, size, position.value_or(g_gameManager->screenCenter() - Vec2{0, kRow}),
                               {.anchor = {0.5f, 1}, .color = color});
    label->setOpacity(0);
    // The label lives 2.4 seconds but a turn lasts 1.8, so the next text already fades in while
    // this one finishes its rise.
    label->runAction(act::sequence(
        {act::fadeIn(0.5f), act::delay(1), act::moveBy(0.4f, {0, 50}), act::fadeOut(0.5f), act::removeSelf()}));
    return label;
  });
}

void AlertManager::add(Queue& queue, float interval, std::function<Ref<Label>()> show) {
  queue.waiting.push_back(std::move(show));
  // A running timer keeps the interval it was started with; that of a later text counts only once
  // the queue has run dry.
  if (queue.timer.isActive()) return;
  queue.timer = engine().scheduler().every(interval, [this, &queue] { next(queue); });
  next(queue);
}

void AlertManager::next(Queue& queue) {
  if (queue.waiting.empty()) return queue.timer.cancel();
  if (queue.turns > 1) {
    --queue.turns;
    return;
  }
  auto show = std::move(queue.waiting.front());
  queue.waiting.pop_front();
  Ref<Label> label = show();
  g_LayerManager->alertLayer->addChild(label, nullptr, LayerDepth::Words);
  // A label 108 high gives 3 turns: two ticks only count down and the third shows the next text.
  queue.turns = int(label->height() / kRow);
}

Ref<Node> AlertManager::popupMsg(const std::string& text, Color color, float size) {
  return popupMsg(std::vector<std::string>{text}, color, size);
}

Ref<Node> AlertManager::popupMsg(const std::vector<std::string>& lines, Color color, float size) {
  constexpr float kEdge = 36, kGap = 10;
  Node& layer = *g_LayerManager->alertLayer;
  if (Node* old = layer.childByTag(kPopupTag)) old->removeFromParent();
  std::vector<Ref<Label>> labels;
  Size box{0, 2 * kEdge - kGap};
  for (auto& line : lines) {
    labels.push_back(createMMLabel(line, size, {}, {.stroke = false, .anchor = {0.5f, 1}, .color = color}));
    box.width = std::max(box.width, labels.back()->width() + 2 * kEdge);
    box.height += labels.back()->height() + kGap;
  }
  auto frame = createScale9Sprite(g_load_ui + "bg/tip_bg.png", {25, 25, 25, 25}, box);
  float top = box.height - kEdge;
  for (auto& label : labels) {
    label->setPosition(box.width / 2, top);
    frame->addChild(label);
    top -= label->height() + kGap;
  }
  g_gameManager->toCenter(frame.get());
  frame->setTag(kPopupTag);
  layer.addChild(frame, LayerDepth::Words);
  frame->runAction(act::sequence({act::delay(2), act::fadeOut(0.5f), act::removeSelf()}));
  return frame;
}

}  // namespace zaro
