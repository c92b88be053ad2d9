/*
 * Offers a press of the back or menu key to the registered layers that are shown, from front to
 * back, until a handler returns true. If none does, or while this object is disabled, the key's
 * fallback runs. The director's callbacks hold this object, so the destructor replaces them if the
 * engine still exists.
 */
#include "qx/keypad_handler.h"

#include <algorithm>

#include "engine/director.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "qx/release_hook.h"

namespace zaro {

KeypadHandler* qx_keypadHandler = nullptr;

KeypadHandler::KeypadHandler() {
  dropWithTarget<qx_keypadHandler, &KeypadHandler::unregisterKeyHandler>();
  engine().director().setBackKeyHandler([this] { return press(back_); });
  engine().director().setMenuKeyHandler([this] { return press(menu_); });
}

KeypadHandler::~KeypadHandler() {
  if (!Engine::exists()) return;
  engine().director().setBackKeyHandler({});
  engine().director().setMenuKeyHandler({});
}

void KeypadHandler::add(Key& key, MMNode* layer, Handler handler) {
  // A registration made while disabled is dropped, not kept for later.
  if (!enabled_) return;
  // Without the mark, releaseListeners() would return before it reaches its hooks.
  layer->markListening();
  key.layers.push_back({layer, std::move(handler)});
}

void KeypadHandler::registerBackKeyHandler(MMNode* layer, Handler handler) { add(back_, layer, std::move(handler)); }
void KeypadHandler::registerMenuKeyHandler(MMNode* layer, Handler handler) { add(menu_, layer, std::move(handler)); }

void KeypadHandler::unregisterKeyHandler(EventTarget* layer) {
  for (Key* key : {&back_, &menu_}) std::erase_if(key->layers, [&](const Layer& entry) { return entry.node == layer; });
}

bool KeypadHandler::press(Key& key) {
  if (enabled_) {
    // Newest first; the stable sort keeps that order where neither layer is in front of the other.
    std::vector<Layer> layers(key.layers.rbegin(), key.layers.rend());
    std::erase_if(layers, [](auto& layer) { return !layer.node->isShown(); });
    std::ranges::stable_sort(layers, [](auto& a, auto& b) { return isInFront(*a.node, *b.node); });
    for (auto& layer : layers) {
      // An earlier answer may have taken this layer away.
      bool there = std::ranges::any_of(key.layers, [&](auto& other) { return other.node == layer.node; });
      // Presence is tested first, because a node that has left the list may no longer exist.
      if (there && layer.node->isShown() && layer.handler()) return true;
    }
  }
  if (auto otherwise = key.otherwise) otherwise();
  return key.otherwise != nullptr;
}

}  // namespace zaro
