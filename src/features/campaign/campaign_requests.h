// Asks the server for something that costs the player and changes the campaign, such as a sweep. The campaign's model
// takes the reply over whatever has become of the screen that asked, and all screens show what it knows (STAGES_TOLD).
#pragma once
#include <initializer_list>
#include <vector>

#include "model/level_manager.h"
#include "widgets/spend.h"

namespace zaro {

// `keep` always hears the reply; `show` tells the player what it brought, while the screen is there. All the buttons
// are off until the end, the first of them was pressed; null ones are skipped.
template <class Reply>
void spendInCampaign(std::initializer_list<MMSButton*> buttons, const Message& request, const Node* screen,
                     std::function<void(const Reply&)> keep, std::function<void(const Reply&)> show) {
  std::vector<std::shared_ptr<void>> off;
  for (MMSButton* button : buttons)
    if (button) off.push_back(button->hold());
  spend<Reply>(**buttons.begin(), request, g_levelManager,
               [off, screen = Weak<Node>(screen), keep = std::move(keep), show = std::move(show)](const Reply& reply) {
                 keep(reply);
                 g_levelManager->tell();
                 if (show && screen && screen->isRunning()) show(reply);
               });
}

}  // namespace zaro
