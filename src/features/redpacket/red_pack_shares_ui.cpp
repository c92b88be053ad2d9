/*
 * Shows a window with two tabs over a list of who got what from red packets. The base class lays
 * out the window and turns Lines into rows, while its two subclasses fetch the shares, word them
 * and hand them to showLines(). RedPackInfoUI asks the server anew at each change of tab;
 * RewardRedPackUI asks once and filters the reply it keeps. The base ctor selects no tab, so a
 * subclass has to do that when it is ready.
 */
#include "features/redpacket/red_pack_shares_ui.h"

#include "model/reward_name.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/share_words.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"

namespace zaro {

constexpr Size kWindow{640, 470}, kList{560, 290}, kRow{560, 104};

void RedPackSharesUI::ctor(const OpenArgs& data, const char* firstTab, const char* secondTab) {
  uiLayerBg = "NewYearImg/miniBg";
  BaseUI::ctor(data, {.closeButton = false});
  window_ = make<MMNode>();
  window_->setContentSize(kWindow);
  window_->setPosition((width() - kWindow.width) / 2, (height() - kWindow.height) / 2);
  addChild(window_);
  window_->addChild(createScale9Sprite(g_load_ui + "NewYearImg/infouibg.png", {60, 60, 60, 60}, kWindow, {0, 0}));
  auto ground = createScale9Sprite(g_load_ui + "NewYearImg/infobg.png", {15, 15, 15, 15},
                                   {kList.width + 20, kList.height + 16}, {0, 0});
  ground->setPosition(30, 62);
  window_->addChild(ground);
  add_img(g_load_ui + "NewYearImg/infotitlebg.png", "", kWindow.width / 2, kWindow.height - 8, window_.get());
  add_btn(g_load_ui + "btn/closeBtn.png", "baseUICloseBtn", kWindow.width - 16, kWindow.height - 16, window_.get())
      ->setOnClickHandlerWithSound([this] { onCloseHandler(); }, "GameWinCloseClick");
  // The handler ends in the virtual showTab(), which uses labels and buttons that the subclasses
  // create after this ctor. Selecting a tab here would reach them while they are still null.
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int tab, int) { showTab(tab); });
  float x = 130;
  for (const char* title : {firstTab, secondTab}) {
    tabs_->addTab(
        createButton(g_load_ui + "tab_normal.png", "", {}, "roleListTabGroup_" + toText(tabs_->tabCount() + 1),
                     getTxt(title), 22, g_load_ui + "tab_selected.png"),
        x, kWindow.height - 60);
    x += 150;
  }
  window_->addChild(tabs_);
  panel_ = make<MMNode>();
  panel_->setPosition(40, 70);
  window_->addChild(panel_);
}

std::string RedPackSharesUI::nameOf(int64_t id, const std::string& name) {
  return id == g_roleData->player.id ? getTxt("p00226") : name;
}

// Gives name, "x" and amount for each award with one space between awards, such as "AxN BxM". A
// share without awards gives an empty text.
std::string RedPackSharesUI::awardsText(const proto::PacketShare& share) {
  std::string text;
  for (auto& award : share.awards()) {
    text +=
        (text.empty() ? "" : " ") + getitemstring(award.category(), award.refer()).text + "x" + toText(award.amount());
  }
  return text;
}

// Clears the panel first, so it can be called again for another tab. In RedPackInfoUI that also
// removes the asker, whose question has been answered by then. With no lines the picture is shown
// and the list above it is simply empty.
void RedPackSharesUI::showLines(const std::vector<Line>& lines) {
  panel_->removeAllChildren();
  if (lines.empty())
    add_img(g_load_ui + "NewYearImg/yearnote.png", "", kList.width / 2, kList.height / 2, panel_.get());
  auto list = createListView(0, 0, kList.width, kList.height);
  list->setCellSize(kRow);
  list->reloadByData(lines, [](const Line& line, int) {
    auto row = make<MMNode>();
    row->setContentSize(kRow);
    // The age is the time from opening to now; the unit that comes with the amount chooses the
    // word behind it, and anything but 1 or 2 takes the last one.
    auto [amount, unit] = getApproximateTime(g_timeManager->getTime() - line.share.open_time());
    add_txt(20,
            toText(amount) + getTxt(unit == 1   ? "b00036"
                                    : unit == 2 ? "b00037"
                                                : "b00038"),
            10, 84, row.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    // The sentence stays in pieces so that names can be white within the gold text.
    std::vector<ContentItem> pieces;
    for (auto& [text, isName] : line.text)
      pieces.push_back({.text = text, .fontSize = 23, .color = isName ? C3_WHITE : C3_YELLOW_GOLD});
    auto middle = createContentNode(pieces);
    middle->setAnchor(0, 0.5f);
    middle->setPosition(10, 54);
    row->addChild(middle);
    add_txt(22, getTxt("b00041") + awardsText(line.share), 10, 22, row.get(),
            {.anchor = {0, 0.5f}, .color = C3_GREEN, .maxWidth = kRow.width - 20});
    return row;
  });
  panel_->addChild(list);
}

// --- all packets

void RedPackInfoUI::ctor(const OpenArgs& data) {
  RedPackSharesUI::ctor(data, "b00095", "b00096");
  add_txt(26, getTxt("b00033"), kWindow.width / 2, kWindow.height - 4, window_.get());
  about_ = add_txt(22, "", kWindow.width - 40, kWindow.height - 60, window_.get(),
                   {.anchor = {1, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 230});
  // Comes last because selecting a tab runs showTab(), which writes to about_. The values of
  // PacketTab, 1 and 2, double as tab numbers, and without one in data the Send tab opens.
  tabs_->setSelectIndex(int(data.getOr(PacketTab::Send)));
}

void RedPackInfoUI::showTab(int tab) {
  about_->setText(getTxt(PacketTab(tab) == PacketTab::Send ? "b00034" : "b00035"));
  // Removing the children also drops the asker of the tab that was open before, so a late reply
  // for that tab can't fill this one.
  panel_->removeAllChildren();
  auto asker = make<MMNode>();  // goes with its tab, and so does its question
  panel_->addChild(asker);
  // Serves both replies. For the player's own packets the name is that of the opener and leads the
  // sentence; for grabbed ones it is the sender's and stands between two fixed texts. It captures
  // nothing but this, so the reply handlers can keep a copy after showTab() has returned.
  auto show = [this](auto& records, bool own) {
    std::vector<Line> lines;
    for (auto& record : records) {
      auto& share = record.award();
      std::string kind = packetName(record.entry());
      if (own) {
        lines.push_back(
            {share, {{nameOf(share.opener_id(), share.open_nickname()), true}, {getTxt("b00042") + kind, false}}});
      } else {
        lines.push_back({share,
                         {{getTxt("b00039"), false},
                          {nameOf(record.sender_id(), record.sender_name()), true},
                          {getTxt("b00040") + kind, false}}});
      }
    }
    showLines(lines);
  };
  if (PacketTab(tab) == PacketTab::Send) {
    g_socketManager->request<proto::SentSharesRes>(proto::SentSharesReq(), asker.get(),
                                                   [show](auto& reply) { show(reply.send_red_envelopes(), true); }, {},
                                                   {.safeToRepeat = true});
  } else {
    g_socketManager->request<proto::GrabbedSharesRes>(proto::GrabbedSharesReq(), asker.get(),
                                                      [show](auto& reply) { show(reply.open_red_envelopes(), false); },
                                                      {}, {.safeToRepeat = true});
  }
}

// --- one packet

void RewardRedPackUI::ctor(const OpenArgs& data) {
  RedPackSharesUI::ctor(data, "b00097", "b00098");
  add_txt(26, getTxt("b00047"), kWindow.width / 2, kWindow.height - 4, window_.get());
  shareBtn_ =
      add_btn(g_load_ui + "btn/btn_green.png", "btn_share", kWindow.width / 2, 36, window_.get(), getTxt("p00230"), 24);
  shareBtn_->setScale(0.8f);
  // Hidden until showTab() has found a share of the player's own to tell of.
  shareBtn_->setVisible(false);
  shareBtn_->setOnClickHandlerWithSound([this] { share(); });
  proto::PacketSharesReq request;
  request.set_id(data.getOr<int64_t>());
  // This one reply serves both tabs. The first tab is selected only after packet_ has been stored,
  // because showTab() reads it; a tab tapped earlier finds no awards and shows the empty list.
  g_socketManager->request<proto::PacketSharesRes>(request, this,
                                                   [this](const proto::PacketSharesRes& reply) {
                                                     packet_ = reply;
                                                     tabs_->setSelectIndex(1);
                                                   },
                                                   {}, {.safeToRepeat = true});
}

// Tab 1 keeps the player's own shares and the other tab those of everyone else. On tab 2, for
// instance, an own share compares true with false and is skipped.
void RewardRedPackUI::showTab(int tab) {
  std::vector<Line> lines;
  for (auto& share : packet_.awards()) {
    bool own = share.opener_id() == g_roleData->player.id;
    if (own != (tab == 1)) continue;
    if (own) {
      lines.push_back({share, {{getTxt("b00044"), false}, {packet_.sender_name(), true}, {getTxt("b00045"), false}}});
    } else {
      lines.push_back(
          {share, {{share.open_nickname(), true}, {getTxt("b00046") + packetName(packet_.entry()), false}}});
    }
  }
  // The button appears only where an own share is listed, which is also what share() needs to
  // find.
  shareBtn_->setVisible(tab == 1 && !lines.empty());
  showLines(lines);
}

// One of four ways to rejoice.
std::string RewardRedPackUI::awardtostring(const proto::PacketShare& share) const {
  std::string sender = packet_.sender_name(), kind = packetName(packet_.entry()), awards = awardsText(share);
  // Drawn anew at each call, so telling the same share twice can give different words. The default
  // branch takes 4 and makes sure that every path returns a text.
  switch (randomBetween(1, 4)) {
    case 1: return getTxt("p00234") + sender + getTxt("p00235") + kind + getTxt("p00236") + awards;
    case 2: return sender + getTxt("p00237") + kind + getTxt("p00238") + awards + getTxt("p00239");
    case 3: return getTxt("p00240") + sender + getTxt("p00235") + kind + getTxt("p00241") + awards;
    default: return getTxt("p00242") + awards + "，" + sender + getTxt("p00235") + kind + getTxt("p00243");
  }
}

// Looks the share up again in packet_, whichever tab is open, and would take the last one if
// several were the player's. The pointer refers into packet_ and is used up before the method
// returns.
void RewardRedPackUI::share() {
  const proto::PacketShare* own = nullptr;
  for (auto& share : packet_.awards())
    if (share.opener_id() == g_roleData->player.id) own = &share;
  if (!own) return;
  shareWords(awardtostring(*own), proto::ChatLine::GUILD,
             [] { g_alertManager->floatMsg(getTxt("p00232"), C3_YELLOW); });
}

}  // namespace zaro
