// Brings the device's back and menu keys to the front-most visible layer that asked for them.
#pragma once
#include <functional>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

class KeypadHandler {
 public:
  // True when the key was used; else the layer behind is asked, and at last the default.
  using Handler = std::function<bool()>;

  KeypadHandler();
  ~KeypadHandler();

  // Ignored while the keys are off.
  void registerBackKeyHandler(MMNode* layer, Handler handler);
  void registerMenuKeyHandler(MMNode* layer, Handler handler);
  void unregisterKeyHandler(EventTarget* layer);  // happens by itself when the layer leaves the display
  void setDefaultBackKeyHandler(std::function<void()> handler) { back_.otherwise = std::move(handler); }
  void setDefaultMenuKeyHandler(std::function<void()> handler) { menu_.otherwise = std::move(handler); }
  void enableKeypadEvent(bool enabled) { enabled_ = enabled; }  // off: only the defaults run

 private:
  struct Layer {
    MMNode* node;
    Handler handler;
  };
  struct Key {
    std::vector<Layer> layers;
    std::function<void()> otherwise;
  };
  void add(Key& key, MMNode* layer, Handler handler);
  bool press(Key& key);

  Key back_, menu_;
  bool enabled_ = true;
};

extern KeypadHandler* qx_keypadHandler;

// What the back key does while nothing before the layer wants it. Tests of single widgets have no keys.
inline void onBackKey(MMNode* layer, KeypadHandler::Handler handler) {
  if (qx_keypadHandler) qx_keypadHandler->registerBackKeyHandler(layer, std::move(handler));
}

}  // namespace zaro
