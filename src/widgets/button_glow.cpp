#include "widgets/button_glow.h"

#include "widgets/armature_box.h"

namespace zaro {

Ref<Node> addGlow(Node& button) {
  constexpr float kFits = 68;  // the width of a button that the effect surrounds as it is
  auto glow = createEffect("upstar_btn_effect");
  glow->setPosition(button.width() / 2, button.height() / 2);
  glow->setScale(button.width() / kFits);
  glow->playAnimation("effect", true);
  button.addChild(glow);
  return glow;
}

}  // namespace zaro
