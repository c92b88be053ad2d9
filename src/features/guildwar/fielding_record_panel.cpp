/*
 * Shows the list of attacks on the player's mines, with the outcome of each, a way to its fights
 * and, in the first war, a reward for a mine that held. FieldingRecordPanel builds one row per
 * record and builds the list anew when the player has logged in again. The rows send their own
 * requests: the detail opens the window of fights, the reward opens a small dialog with the
 * prizes. Both name the attack by its batch id.
 */
#include "features/guildwar/fielding_record_panel.h"

#include "base/text.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "model/reward_name.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/time_text.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kPanel{900, 600}, kRow{820, 130};

// What a mine that held has brought its owner.
class FieldingRewardPanel : public MMDialog {
 public:
  void ctor(const proto::WarRecordPrizeRes& reply) {
    constexpr float width = 460, line = 58;
    // The height grows by 58 with each prize. With two, y starts at 246 for the heading in a
    // dialog 356 high, and the prizes follow at 188 and 130, above the button at 62.
    float y = 130 + line * float(reply.prizes_size());
    MMDialog::ctor({width, y + 110}, getTxt("b00078"), {.closeButton = false});
    add_txt(24, getTxt("b00025") + toText(reply.count()) + getTxt("b00026"), width / 2, y, this);
    for (auto& prize : reply.prizes()) {
      auto amount = make<ResIconNum>(prize.category(), prize.amount(), 28.f);
      // Moves y down before it is used, so the first prize comes below the heading.
      amount->setPosition(width / 2 - 50, y -= line);
      addChild(amount);
    }
    add_btn(g_load_ui + "btn/btn_green.png", "btn_reward_ok", width / 2, 62, this, getTxt("b00027"))
        ->setOnClickHandlerWithSound([this] { close(); });
  }
};

class FieldingRecordRender : public MMNode {
 public:
  void ctor(War war, const proto::WarRecord& record, int index) {
    setContentSize(kRow);
    batchId_ = record.batch_id();
    auto ground =
        createScale9Sprite(g_load_ui + "defend_row_bg.png", {30, 30, 30, 30}, {kRow.width, kRow.height - 8}, {0, 0});
    addChild(ground);
    bool held = record.is_win() == 1;
    // A value other than 0 or 1 gets no mark at all.
    if (held || record.is_win() == 0) {
      auto mark =
          createSprite(g_load_ui + (held ? "arena_battle_win.png" : "arena_battle_lost.png"), 84, kRow.height / 2);
      mark->setScale(120 / std::max(mark->width(), 1.f));
      addChild(mark);
    }
    // The first war names the island, the second the mine, each from its own table.
    std::string place = war == War::First
                            ? g_dataManager->getRow("guildwar_island_info", record.island_id(), "entry").text("name")
                            : g_dataManager->getRow("sparda_efficiency", record.mine_entry(), "entry").text("name");
    addLine({{.text = record.enemy_nickname(), .color = C3_GREEN},
             {.text = getTxt("f00149")},
             {.text = place, .color = C3_GOLD}},
            92);
    addLine(outcome(record), 58);
    addLine({{.text = getFieldingTime(record.fight_time()), .fontSize = 22, .color = C3_GRAY}}, 26);
    // Without a batch id there is nothing to ask the server for, so the row ends without buttons.
    if (!batchId_) return;
    std::string number = toText(index + 1);
    detailBtn =
        add_btn(g_load_ui + "arena_look_report.png", "btn_record_" + number, kRow.width - 60, kRow.height / 2, this);
    detailBtn->setOnClickHandlerWithSound([this] { showDetail(); });
    // The reward button needs all three: the first war, a mine that held, and a prize not yet
    // taken.
    if (war == War::Second || !held || record.prize_taken()) return;
    rewardBtn = add_btn(g_load_ui + "btn/btn_green.png", "btn_reward_" + number, kRow.width - 180, kRow.height / 2,
                        this, getTxt("c00054"));
    rewardBtn->setScale(0.75f);
    rewardBtn->setOnClickHandlerWithSound([this] { takeReward(); });
  }

 private:
  // Merely reads, so the request may be sent again if its answer is lost.
  void showDetail() {
    proto::WarRecordInfoReq request;
    request.set_batch_id(batchId_);
    spend<proto::WarRecordInfoRes>(
        *detailBtn, request, this,
        [](const proto::WarRecordInfoRes& reply) { g_systemEventManager->openUI(UI_SOCIATY_DefendRecord, reply); }, {},
        {.safeToRepeat = true});
  }

  // Not marked as safe to repeat, unlike the detail, because it hands out a prize. If the answer
  // is lost, the list fetched after the next login shows whether the prize was taken.
  void takeReward() {
    proto::WarRecordPrizeReq request;
    request.set_batch_id(batchId_);
    spend<proto::WarRecordPrizeRes>(*rewardBtn, request, this, [this](const proto::WarRecordPrizeRes& reply) {
      // The prize can be taken once, so the button goes as soon as the server has confirmed it.
      // The Ref in this row still holds the button after it has left the tree.
      rewardBtn->removeFromParent();
      make<FieldingRewardPanel>(reply)->show(*g_LayerManager->maskLayer, engine().director().runningScene());
    });
  }

  void addLine(const std::vector<ContentItem>& parts, float y) {
    auto line = createContentNode(parts);
    // y is the middle of the line, so lines of different font sizes sit evenly at 92, 58 and 26.
    line->setPosition(170, y - line->height() / 2);
    addChild(line);
  }

  // What the attacker got away with, where the server tells it.
  static std::vector<ContentItem> outcome(const proto::WarRecord& record) {
    constexpr Color kLost{238, 96, 96};
    if (record.is_win()) return {{.text = getTxt("f00258"), .fontSize = 22}};
    // Both amounts must have been sent, even if they are 0; with one missing the line stays empty
    // rather than showing a false zero.
    if (!record.has_rob_resource() || !record.has_rob_exploit()) return {};
    std::string resource = getitemstring(record.rob_resource_type(), record.rob_resource_refer()).text;
    // One sentence in five parts, so that the two amounts can have a colour of their own.
    return {{.text = getTxt("f00256"), .fontSize = 22},
            {.text = toText(record.rob_resource()), .fontSize = 22, .color = kLost},
            {.text = resource + "、", .fontSize = 22},
            {.text = toText(record.rob_exploit()), .fontSize = 22, .color = kLost},
            {.text = getTxt("f00257"), .fontSize = 22}};
  }

  int64_t batchId_ = 0;
  Ref<MMSButton> detailBtn, rewardBtn;
};

}  // namespace

Ref<Node> FieldingRecordPanel::open(War war, const proto::WarRecordsRes& reply, const Owner& owner) {
  auto panel = make<FieldingRecordPanel>(war, reply);
  panel->show(*g_LayerManager->maskLayer, owner);
  return panel;
}

void FieldingRecordPanel::ctor(War war, const proto::WarRecordsRes& reply) {
  MMDialog::ctor(kPanel, getTxt("ad1_defendRecord"), {.closeOutside = false});
  setName("war_records");
  addEventListener(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, &FieldingRecordPanel::onScreens);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &FieldingRecordPanel::askAgain);
  // Has to be set before showRecords, which hands it to the rows to pick the table and decide on
  // the reward.
  war_ = war;
  showRecords(reply);
}

// Serves the first showing and each later refresh. List and empty notice hang on one node, so
// removing that node clears whichever was there; on the first call there is none yet.
void FieldingRecordPanel::showRecords(const proto::WarRecordsRes& reply) {
  if (list_) list_->removeFromParent();
  list_ = make<Node>();
  addChild(list_);
  auto list = createListView((kPanel.width - kRow.width) / 2, 36, kRow.width, kPanel.height - 130);
  list->setCellSize(kRow);
  list_->addChild(list);
  std::vector<proto::WarRecord> records(reply.records().begin(), reply.records().end());
  // The war is captured by value, so making a row doesn't depend on the panel.
  list->reloadByData(records, [war = war_](const proto::WarRecord& record, int index) {
    return make<FieldingRecordRender>(war, record, index);
  });
  if (records.empty()) list_->addChild(createMMLabel(getTxt("all11004"), 26, {kPanel.width / 2, kPanel.height / 2}));
}

// A reward whose answer got lost has been taken.
void FieldingRecordPanel::askAgain() {
  // The same request serves both wars; the service from kindOf decides which war's records come
  // back. It changes nothing on the server and may therefore be repeated.
  g_socketManager->request<proto::WarRecordsRes>(
      proto::WarRecordsReq(), this, [this](const proto::WarRecordsRes& reply) { showRecords(reply); }, {},
      {.noWait = true, .safeToRepeat = true, .service = kindOf(war_).service});
}

}  // namespace zaro
