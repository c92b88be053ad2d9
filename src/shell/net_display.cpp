/*
 * Builds the callbacks that show and hide the wait layer, raise an alert and float a text.
 */
#include "shell/net_display.h"

#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

NetDisplay makeNetDisplay() {
  // Shared by showWait and hideWait, so that one hides what the other showed.
  auto layer = std::make_shared<Ref<MMAloneLayer>>();
  return {
      .showWait =
          [layer](const std::string& text) {
            if (!*layer || !(*layer)->parent()) *layer = MMAloneLayer::create();
            (*layer)->show(text);
          },
      .hideWait =
          [layer] {
            if (Ref<MMAloneLayer> shown = std::exchange(*layer, nullptr)) shown->dispose();
          },
      .alert =
          [](const std::string& text, std::function<void()> ok) {
            // Held weakly, so clearing a box that has gone does nothing.
            return [box = Weak<MMAlert>(MMAlert::show(text, {.ok = std::move(ok), .target = nullptr}))] {
              if (box) box->clear();
            };
          },
      .floatText = [](const std::string& text) { g_alertManager->floatMsg(text, C3_YELLOW); },
  };
}

}  // namespace zaro
