/*
 * Fills one panel with either the goals that earn a packet to send or the packets of others to
 * grab. Choosing a tab clears the panel and asks the matching session model; its event then leads
 * to showGoals() or showPackets(), which read the model. Those events can also come while the
 * other tab is open, so each handler checks tab_ first. The rows send their own requests through
 * spend(), and packets.h registers the replies as changes to the models.
 */
#include "features/redpacket/send_red_pack_ui.h"

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/open/redpacket_open.h"
#include "shell/system_event_manager.h"
#include "tables/red_packets.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{1000, 600}, kPanel{690, 434}, kRow{680, 150}, kPacket{170, 210};
constexpr float kTitleX = 800;
// Stands in the line below the list only until showPackets() replaces that text with the numbers
// of grabs left.
constexpr int kMostGrabs = 200;  // until the server has told

// --- a packet that can be earned

class SendRedPackRender : public MMNode {
 public:
  void ctor(const proto::PacketGoal& goal) {
    goal_ = goal;
    setContentSize(kRow);
    addChild(createScale9Sprite(g_load_ui + "NewYearImg/infobg.png", {15, 15, 15, 15}, {kRow.width, kRow.height - 10},
                                {0, 0}));
    add_img(packetIcon(goal.entry()), "", 66, 72, this);
    add_txt(24, packetName(goal.entry()), 134, 116, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    // A DaysPlayed goal at 3 of 5 reads p00216 followed by "(3/5)"; other kinds use p00214 and add
    // p00215 behind the bracket. A VIP level of 0 adds nothing.
    bool days = goal.catalog() == PacketGoalKind::DaysPlayed;
    std::string text = getTxt(days ? "p00216" : "p00214") + "(" + toText(goal.progress()) + "/" +
                       toText(goal.complete_progress()) + ")" + (days ? "" : getTxt("p00215"));
    if (goal.vip_level()) text += " (" + getTxt("p00217") + toText(goal.vip_level()) + ")";
    add_txt(22, text, 134, 84, this, {.anchor = {0, 0.5f}, .color = isReached() ? C3_GREEN : C3_RED1, .maxWidth = 344});
    if (goal.prizes_size() > 0) {
      auto caption = add_txt(20, getTxt("p00219"), 134, 38, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
      auto prizes = make<MMDropGroup>(goal.prizes(), DropGroupStyle{.toLeft = true, .scale = 0.5f});
      // Placed by the measured width of the caption, whose length depends on the language: it
      // starts at 134, and 144 leaves a gap of 10.
      prizes->setPosition(144 + caption->width(), 38);
      addChild(prizes);
    }
    // This text and the button share one spot, and status() shows exactly one of them. They are
    // set once, so a row changes its look when showGoals() builds a new one.
    sent_ = add_txt(24, getTxt("p00218"), kRow.width - 100, 70, this, {.color = C3_GREEN});
    send_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_send_" + toText(goal.entry()), kRow.width - 100, 70, this,
                    getTxt("p00206"));
    send_->setOnClickHandlerWithSound([this] { clicked(); });
    send_->setVisible(!goal.status());
    sent_->setVisible(goal.status());
  }

 private:
  // Decides both the colour of the text and whether a tap goes on to the question. It reads the
  // row's own copy of the goal, and progress equal to the goal is enough.
  bool isReached() const { return goal_.progress() >= goal_.complete_progress(); }
  // The button can be tapped before the goal is reached, and then the tap tells why nothing is
  // sent. A request goes out only after the player has agreed.
  void clicked() {
    if (!isReached()) return g_alertManager->floatMsg(getTxt("p00221"), C3_YELLOW);
    MMAlert::show(getTxt("p00220"), {.ok = [this] { confirmsend(); }, .isCancel = true, .target = this});
  }
  // The reply handler captures nothing from the row, because showGoals() replaces the rows with
  // each new list.
  void confirmsend() {
    proto::SendPacketReq request;
    request.set_entry(goal_.entry());
    spend<proto::SendPacketRes>(*send_, request, this,
                                [](const proto::SendPacketRes& reply) { showRewards(reply.prizes()); });
  }

  proto::PacketGoal goal_;
  Ref<MMSButton> send_;
  Ref<Node> sent_;
};

// --- a packet that somebody has sent

class OpenRedPackRender : public MMNode {
 public:
  // Sets what stays the same for a packet, its picture and sender, and leaves the rest to
  // update(), which showPackets() calls again on rows it keeps. That works because a kept row
  // always stands for the same packet id.
  void ctor(const proto::RedPacket& packet) {
    setContentSize(kPacket);
    button_ = add_btn(g_load_ui + "NewYearImg/robbg.png", "btn_packet_" + toText(packet.id()), kPacket.width / 2,
                      kPacket.height / 2, this);
    button_->setScale(0.78f);
    button_->setPressScale(1.03f);
    button_->setOnClickHandlerWithSound([this] { clicked(); });
    add_img(packetIcon(packet.entry()), "", kPacket.width / 2, 110, this)->setScale(0.8f);
    add_txt(22, packet.sender_nickname(), kPacket.width / 2, 184, this,
            {.color = C3_YELLOW_GOLD, .maxWidth = kPacket.width - 24});
    left_ = add_txt(20, "", kPacket.width / 2, 34, this, {.maxWidth = kPacket.width - 20});
    update(packet);
  }

  void update(const proto::RedPacket& packet) {
    packet_ = packet;
    // A limit sent with the packet wins, otherwise it comes from the table by the packet's kind.
    // With a cap of 10 and 3 openings the text ends in "(7/10)" and is green; at 10 openings it is
    // "(0/10)" and red.
    int64_t cap = packet_.has_max_open_time() ? packet_.max_open_time()
                                              : packetShares(g_dataManager->getVariables(packetRule(packet_.entry())));
    int64_t left = cap - packet_.open_times();
    std::string count = "(" + toText(left) + "/" + toText(cap) + ")";
    left_->setText(packet_.self_open() ? getTxt("c00082") + count : packetName(packet_.entry()) + count);
    left_->setColor(left > 0 ? C3_GREEN : C3_RED1);
    button_->setGrey(packet_.self_open());
  }

 private:
  // A packet that the player has already opened leads to its shares, any other is grabbed. The
  // screen reads its argument with getOr<int64_t>(), so the id is cast to just that type.
  void clicked() {
    if (packet_.self_open()) return g_systemEventManager->openUI(UI_REDPACK_REWARD, int64_t(packet_.id()));
    proto::GrabPacketReq request;
    request.set_id(packet_.id());
    // The OK handler keeps its own copy of the id: the reply is only a reference here, and the
    // press comes later.
    spend<proto::GrabPacketRes>(*button_, request, this, [](const proto::GrabPacketRes& reply) {
      // The screen waits for OK: this row may go with the next list.
      showRewards(reply.self_award(), g_systemEventManager->getFirstUI(),
                  [id = int64_t(reply.id())] { g_systemEventManager->openUI(UI_REDPACK_REWARD, id); });
    });
  }

  proto::RedPacket packet_;
  Ref<MMSButton> button_;
  Ref<MMLabel> left_;
};

// --- the screen

void SendRedPackUI::ctor(const OpenArgs& data) {
  uiLayerBg = "NewYearImg/miniBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  auto window = make<MMNode>();
  window->setContentSize(kWindow);
  window->setPosition((width() - kWindow.width) / 2, (height() - kWindow.height) / 2);
  addChild(window);
  add_img(g_load_ui + "NewYearImg/sendbg.png", "", kWindow.width / 2, kWindow.height / 2, window.get());
  for (int i = 0; i < 2; ++i) {
    figures_[i] =
        add_img(g_load_ui + "NewYearImg/" + (i ? "redpacker.png" : "redpacker1.png"), "", 138, 9, window.get());
    figures_[i]->setAnchor(0.5f, 0);
  }
  auto bubble = createScale9Sprite(g_load_ui + "NewYearImg/infobg.png", {15, 15, 15, 15}, {230, 60});
  bubble->setPosition(140, kWindow.height - 70);
  window->addChild(bubble);
  bubble_ = add_txt(20, "", 140, kWindow.height - 70, window.get(), {.color = C3_YELLOW_GOLD, .maxWidth = 214});
  records_ =
      add_btn(g_load_ui + "NewYearImg/btnsendinfo.png", "btn_records", 70, 70, window.get(), getTxt("b00048"), 22);
  records_->title().setPosition(records_->width() / 2, 16);
  // tab_ is read at the tap, so the records open with the tab that is shown then.
  records_->setOnClickHandlerWithSound([this] { g_systemEventManager->openUI(UI_REDPACK_INFO, tab_); });
  line_ =
      add_txt(22, "", 270 + kPanel.width / 2, 36, window.get(), {.color = C3_YELLOW_GOLD, .maxWidth = kPanel.width});
  title_ = add_txt(34, "", kTitleX, kWindow.height - 46, window.get(), {.color = C3_GOLD});
  slogan_ = add_txt(20, "", kTitleX, kWindow.height - 82, window.get(), {.maxWidth = 280});
  panel_ = make<MMNode>();
  panel_->setPosition(270, 64);
  window->addChild(panel_);

  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int tab, int) { showTab(PacketTab(tab)); });
  for (int i = 0; i < 2; ++i) {
    tabs_->addTab(createButton(g_load_ui + "tab_normal.png", "", {}, "btn_tab_" + toText(i + 1),
                               getTxt(i ? "b00094" : "b00093"), 24, g_load_ui + "tab_selected.png"),
                  350 + 160 * float(i), kWindow.height - 66);
  }
  window->addChild(tabs_);
  // Both listeners are in place before the first tab is selected, since that already asks a model
  // and an answer given at once would be missed. The labels and the panel must exist by then too,
  // as showTab() writes to them.
  addEventListener(PACKET_GOALS_TOLD, this, &SendRedPackUI::showGoals);
  addEventListener(PACKETS_TOLD, this, &SendRedPackUI::showPackets);
  tabs_->setSelectIndex(int(data.getOr(PacketTab::Send)));
}

void SendRedPackUI::showTab(PacketTab tab) {
  tab_ = tab;
  bool sends = tab == PacketTab::Send;
  figures_[0]->setVisible(sends);
  figures_[1]->setVisible(!sends);
  bubble_->setText(getTxt(sends ? "p00208" : "p00209"));
  title_->setText(getTxt(sends ? "p00206" : "p00207"));
  slogan_->setText(getTxt(sends ? "p00203" : "p00204"));
  slogan_->setColor(sends ? C3_YELLOW : C3_GREEN_2);
  line_->setText(sends ? "" : getTxt("p00205") + toText(kMostGrabs));
  records_->setTitle(getTxt(sends ? "p00210" : "p00211"));
  panel_->removeAllChildren();
  // Has to go together with the panel's children. showPackets() takes a non-null packets_ for a
  // list on the screen and would update rows that nobody sees.
  packets_ = nullptr;
  // The panel stays empty until the model's event comes.
  if (sends) g_packetGoals->ask();
  else g_guildPackets->ask();
}

// Builds the list anew at each event, so a goal that was just sent gets a row without its button.
// The list is 394 high, which leaves the top 40 of the panel for the period.
void SendRedPackUI::showGoals() {
  if (tab_ != PacketTab::Send) return;
  auto& told = **g_packetGoals;
  panel_->removeAllChildren();
  auto list = createListView(0, 0, kPanel.width, kPanel.height - 40);
  list->setCellSize(kRow);
  auto& goals = told.red_envelope_infos();
  list->reloadByData(std::vector(goals.begin(), goals.end()),
                     [](const proto::PacketGoal& goal, int) { return make<SendRedPackRender>(goal); });
  panel_->addChild(list);
  std::string period = getTxt("p00201") + getTimeStr7(told.activity_info().start_time()) + " - " +
                       getTimeStr7(told.activity_info().end_time()) + getTxt("p00202");
  add_txt(22, period, kPanel.width / 2, kPanel.height - 20, panel_.get(),
          {.color = C3_GREEN_2, .maxWidth = kPanel.width});
}

void SendRedPackUI::showPackets() {
  if (tab_ != PacketTab::Grab) return;
  auto& told = **g_guildPackets;
  line_->setText(getTxt("p00222") + toText(told.rich_left_open_times()) + "  " + getTxt("p00223") +
                 toText(told.year_left_open_times()));
  std::vector<proto::RedPacket> packets;
  std::vector<int64_t> ids;
  for (auto& packet : told.red_envelopes()) {
    // The player's own packets are left out, so the list can be empty although the model has some.
    if (packet.sender_id() != g_roleData->player.id) {
      packets.push_back(packet);
      ids.push_back(packet.id());
    }
  }
  // Stores the new ids and compares them with the old ones in one step, so ids_ is up to date
  // whichever way the method goes on. Order counts: {5, 8} and {8, 5} differ and cause a rebuild,
  // because rows are updated by their place.
  bool same = ids == std::exchange(ids_, ids);
  // Both tests are needed: after a change of tab the ids may be the same while packets_ is null.
  // Equal ids also mean an equal number of rows, which keeps the index into packets in range.
  if (packets_ && same) {  // the player stays where he has scrolled to
    for (int i = 0; i < packets_->count(); ++i)
      static_cast<OpenRedPackRender*>(packets_->needCell(i))->update(packets[size_t(i)]);
    return;
  }
  panel_->removeAllChildren();
  packets_ = createListView(0, 0, kPanel.width, kPanel.height);
  // Four packets of 170 take 680 of the panel's width of 690.
  packets_->setRowNum(4);
  packets_->setCellSize(kPacket);
  packets_->reloadByData(packets, [](const proto::RedPacket& packet, int) { return make<OpenRedPackRender>(packet); });
  panel_->addChild(packets_);
  if (packets.empty())
    add_img(g_load_ui + "NewYearImg/yearnote.png", "", kPanel.width / 2, kPanel.height / 2, panel_.get());
}

}  // namespace zaro
