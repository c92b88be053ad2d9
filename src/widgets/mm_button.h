// The game's button: sounds when clicked, carries decorations such as a red point.
#pragma once
#include <map>

#include "engine/button.h"

namespace zaro {

class MMSButton : public Button {
 public:
  // `selected` is the picture of a chosen tab.
  void ctor(const std::string& normal = "", float x = 0, float y = 0, const std::string& title = "",
            const std::string& selected = "");

  // The game's way to hear clicks; an empty sound is silent.
  void setOnClickHandlerWithSound(std::function<void()> handler, std::string sound = "GameCommonBtnClick");
  void setTabSelectStyle(bool selected);

  // Decorations have ids that are unique among all buttons.
  int decorate(const Ref<Node>& node, float x, float y);
  void unDecorate(int id);
  void clearDecorates();

 private:
  std::string normalPicture_, selectedPicture_;
  std::map<int, Ref<Node>> decorates_;
};

}  // namespace zaro
