// Most steps of the guide point at a button: a tap presses it.
#pragma once
#include "engine/button.h"
#include "widgets/guide_points.h"

namespace zaro {

inline void setCheckButton(int step, Button* button, const std::string& owner) {
  g_newGuideManager->setCheckPoint(step, button, owner, [button] { button->click(); });
}

}  // namespace zaro
