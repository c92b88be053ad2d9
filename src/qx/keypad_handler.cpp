#include "qx/keypad_handler.h"

#include "engine/director.h"
#include "engine/engine.h"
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

void KeypadHandler::registerBackKeyHandler(MMNode* layer, Handler handler) {
  layer->markListening();
  back_.layers.push_back({layer, std::move(handler)});
}

void KeypadHandler::registerMenuKeyHandler(MMNode* layer, Handler handler) {
  layer->markListening();
  menu_.layers.push_back({layer, std::move(handler)});
}

void KeypadHandler::unregisterKeyHandler(EventTarget* layer) {
  for (Key* key : {&back_, &menu_}) std::erase_if(key->layers, [&](const Layer& entry) { return entry.node == layer; });
}

bool KeypadHandler::press(Key& key) {
  if (enabled_) {
    auto layers = key.layers;
    for (size_t i = layers.size(); i-- > 0;) {
      // An earlier answer may have taken this layer away.
      bool there = std::any_of(key.layers.begin(), key.layers.end(), [&](auto& l) { return l.node == layers[i].node; });
      if (there && layers[i].node->isShown() && layers[i].handler()) return true;
    }
  }
  if (auto otherwise = key.otherwise) otherwise();
  return key.otherwise != nullptr;
}

}  // namespace zaro
