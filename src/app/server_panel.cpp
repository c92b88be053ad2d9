/*
 * Builds the dialogs for choosing a game server and reports the choice. Both panels show servers
 * as buttons from cell(); a click, or closing the dialog, ends in choose(), which sends
 * selected_server_complete_event and removes the panel. They differ in layout: one has framed
 * areas and a grid, the other a single column.
 */
#include "app/server_panel.h"

#include <algorithm>

#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// Three cells side by side take 891 of the list's 892: the frame is 920 wide, less 14 on either
// side.
constexpr Size kCell{297, 80};

ServerState serverState(int status) {
  constexpr ServerState states[] = {{"", C3_WHITE},      {"c00144", C3_YELLOW}, {"c00145", C3_GREEN},
                                    {"c00146", C3_RED},  {"c00147", C3_WHITE},  {"c00148", C3_WHITE},
                                    {"c00149", C3_WHITE}};
  // States 1 to 6 have their own row; anything else falls back to row 0. So 2 gives "c00145" in
  // green, and 7 or -1 an empty text in white.
  return states[status >= 1 && status <= 6 ? status : 0];
}

void NewLoginServerPanel::ctor(const std::string& lastServer, const GameServerInfo& recommended,
                               const std::vector<GameServerInfo>& servers) {
  Size window{1000, 620};
  MMDialog::ctor(window);
  setName("NewLoginServerPanel");
  auto area = [&](const char* caption, Rect place) {
    auto frame =
        createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, {place.width, place.height}, {0, 0});
    frame->setPosition(place.x, place.y);
    addChild(frame);
    add_txt(26, getTxt(caption), place.x + 14, place.y + place.height + 22, this,
            {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    return frame;
  };
  auto fill = [&](const Ref<Scale9Sprite>& frame, const GameServerInfo& server) {
    auto made = cell(server);
    made->setPosition(frame->width() / 2, frame->height() / 2);
    frame->addChild(made);
  };
  float half = (window.width - 100) / 2;
  auto last = area("b00012", {40, 440, half, 88});
  auto best = area("b00013", {60 + half, 440, half, 88});
  auto known =
      std::find_if(servers.begin(), servers.end(), [&](auto& server) { return server.server_id == lastServer; });
  // A last server that is no longer listed leaves its frame empty.
  if (known != servers.end()) fill(last, *known);
  fill(best, recommended);

  auto all = area("b00014", {40, 36, window.width - 80, 348});
  auto list = createListView(14, 10, all->width() - 28, all->height() - 20);
  list->setRowNum(3);
  list->setCellSize(kCell);
  list->reloadByData(servers, [this](const GameServerInfo& server, int) {
    auto made = cell(server);
    made->setAnchor(0, 0);
    return made;
  });
  all->addChild(list);
}

void LoginServerPanel::ctor(const std::string& server, const std::vector<GameServerInfo>& servers) {
  MMDialog::ctor({560, 620});
  float middle = width() / 2;
  auto known = std::find_if(servers.begin(), servers.end(), [&](auto& one) { return one.server_id == server; });
  // An unknown server is replaced by the first of the list, so the list must not be empty.
  auto first = cell(known == servers.end() ? servers.front() : *known);
  first->setPosition(middle, 500);
  addChild(first);
  for (auto [caption, y] : {std::pair{"c00122", 560.f}, {"c00123", 430.f}})
    add_txt(30, getTxt(caption), middle, y, this, {.color = C3_YELLOW});
  auto list = make<MMScrollPanel>(40, 40, 480, 345);
  for (auto& one : servers) {
    auto row = cell(one);
    row->setX(240);
    list->addScrollNode(row, 6);
  }
  list->showSlider(false);
  addChild(list);
}

Ref<Node> NewLoginServerPanel::cell(const GameServerInfo& server) {
  ServerState state = serverState(server.status);
  auto button = createButton(g_load_ui + "gameLogin/gameLogin_img_1.png", "", {}, "server_" + server.server_id);
  float middle = button->height() / 2;
  auto name = add_txt(24, server.name, 22, middle, button.get(), {.anchor = {0, 0.5f}, .color = state.color});
  name->setMaxWidth(button->width() - 120);
  add_txt(20, getTxt(state.text), button->width() - 22, middle, button.get(),
          {.anchor = {1, 0.5f}, .color = state.color});
  // The handler keeps its own copy of the server, so the pointer it sends doesn't depend on the
  // list the panel was built from; a listener that needs the server later has to copy it.
  button->setOnClickHandlerWithSound([this, server] { choose(&server); });
  return button;
}

void NewLoginServerPanel::choose(const GameServerInfo* server) {
  // A listener may drop the panel during the event; this reference keeps it alive until
  // removeFromParent() is done.
  Ref<Node> alive(this);
  dispatchEvent(selected_server_complete_event, server);
  removeFromParent();
}

}  // namespace zaro
