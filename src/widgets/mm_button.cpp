#include "widgets/mm_button.h"

#include "services/colors.h"
#include "services/media_player.h"

namespace zaro {

void MMSButton::ctor(const std::string& normal, float x, float y, const std::string& title, const std::string& selected) {
  Button::ctor(normal);
  normalPicture_ = normal;
  selectedPicture_ = selected;
  setPosition(x, y);
  if (!title.empty()) setTitle(title);
}

void MMSButton::setOnClickHandlerWithSound(std::function<void()> handler, std::string sound) {
  onClick([handler = std::move(handler), sound = std::move(sound)] {
    if (!sound.empty()) g_mediaManager->playEffect(sound);
    if (handler) handler();
  });
}

void MMSButton::setTabSelectStyle(bool selected) {
  const std::string& picture = selected && !selectedPicture_.empty() ? selectedPicture_ : normalPicture_;
  if (!picture.empty()) setNormalPicture(picture);
}

int MMSButton::decorate(const Ref<Node>& node, float x, float y) {
  static int last = 0;
  node->setPosition(x, y);
  addChild(node, 10);
  decorates_[++last] = node;
  return last;
}

void MMSButton::unDecorate(int id) {
  auto found = decorates_.extract(id);
  if (!found.empty()) found.mapped()->removeFromParent();
}

void MMSButton::clearDecorates() {
  for (auto& [id, node] : std::exchange(decorates_, {})) node->removeFromParent();
}

}  // namespace zaro
