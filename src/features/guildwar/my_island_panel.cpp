#include "features/guildwar/my_island_panel.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/guildwar/fielding_record_panel.h"
#include "features/guildwar/lead_panel.h"
#include "features/guildwar/war_text.h"
#include "features/guildwar/war_tips.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/help_panel.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr float kWidth = 473;
constexpr Size kRow{440, 172};
constexpr float kSlide = 0.5f;

// --- the rows

class MineRow : public MMNode {
 public:
  // `click` on the picture.
  void ctor(const std::string& picture, const std::string& name, std::function<void()> click = {}) {
    setContentSize(kRow);
    auto ground =
        createScale9Sprite(g_load_ui + "defend_row_bg.png", {30, 30, 30, 30}, {kRow.width, kRow.height - 8}, {0, 0});
    addChild(ground);
    picture_ = createButton(picture, "", {74, 108});
    picture_->setScale(std::min(110 / std::max(picture_->width(), 1.f), 90 / std::max(picture_->height(), 1.f)));
    if (click) picture_->setOnClickHandlerWithSound(std::move(click));
    else picture_->setLocked(true);
    addChild(picture_);
    addChild(createMMLabel(name, 22, {74, 50}, {.color = C3_ORANGE2, .maxWidth = 130}));
  }

 protected:
  MMSButton& picture() { return *picture_; }
  void addNote(const std::string& text) { addChild(createMMLabel(text, 20, {74, 27}, {.maxWidth = 130})); }

  // A name, the icon of what is counted, and the value.
  Ref<MMLabel> addLine(const char* key, const std::string& value, const DropRecord* what = nullptr) {
    float y = kRow.height - 40 - 34 * float(lines_++), x = 150;
    auto label = createMMLabel(getTxt(key), 22, {x, y}, {.anchor = {0, 0.5f}});
    addChild(label);
    x += label->width() + 4;
    if (what) {
      auto icon = make<MMDropItem>(*what, DropItemStyle{.tips = false});
      icon->hideNum();
      icon->setScale(0.28f);
      icon->setPosition(x, y - MMDropItem::kSize * 0.14f);
      addChild(icon);
      x += 34;
    }
    auto number =
        createMMLabel(value, 22, {x, y}, {.anchor = {0, 0.5f}, .color = C3_YELLOW, .maxWidth = kRow.width - x - 14});
    addChild(number);
    return number;
  }

  // Explains the lines while a finger rests on them.
  void setTip(std::function<Ref<Node>()> tip) {
    auto area = createTransparentButton(290, kRow.height - 56, 270, 100);
    setPressTip(*area, std::move(tip));
    addChild(area);
  }

 private:
  Ref<MMSButton> picture_;
  int lines_ = 0;
};

std::string minePicture(const Row& island) {
  return g_load_ui + "consortiaBattle/" + toText(std::max<int64_t>(island.integer("mine_image"), 3001)) + ".png";
}

class SociatyBattleMyIslandItem : public MineRow {
 public:
  void ctor(const proto::WarOwnMine& mine) {
    mine_ = mine;
    Row island = g_war->getIslandModelByEntry(mine.island_id());
    MineRow::ctor(minePicture(island), island.text("name"), [id = mine.island_id()] {
      qx_eventManager->dispatchEvent(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, id);
    });
    addNote(getTxt("ad1_resId", mine.idx()));
    if (mine.efficiency_factors_size() && mine.efficiency_factors(0) > 0)
      picture().decorate(createSprite(g_load_ui + "guild_battle_res_alone.png"), 20, picture().height() - 20);
    DropRecord what{int(island.integer("resource_type")), int(island.integer("resource_refer"))};
    addLine("ad1_efficiency",
            getTxt("ad1_efficiency1", int64_t(std::floor(mine.efficiency() + mine.efficiency_fix() + 0.5))), &what);
    addLine("ad1_accumulation", toText(mine.accumulation()), &what);
    setTip([mine, island] { return make<ConsortiaBattleResTip>(island, mine); });
    auto button = [this](const char* key, const char* name, float x, void (SociatyBattleMyIslandItem::*click)()) {
      auto one = createButton(g_load_ui + "btn/btn_blue.png", "", {x, 34}, name, getTxt(key), 26);
      one->setScale(0.72f);
      one->setOnClickHandlerWithSound([this, click] { (this->*click)(); });
      addChild(one);
      return one;
    };
    protect_ = button("x05058", "btn_protect", 216, &SociatyBattleMyIslandItem::protect);
    giveUp_ = button("ad1_giveup", "btn_giveup", 356, &SociatyBattleMyIslandItem::giveUp);
    showProtection();
  }

 private:
  bool isProtected() const { return mine_.protection_cd() > g_timeManager->getTime(); }

  void showProtection() {
    if (shield_) shield_->removeFromParent();
    shield_ = nullptr;
    if (!isProtected()) return;
    shield_ = make<Node>();
    auto icon = createSprite(g_load_ui + "robmine_icon_sh.png", 162, 70);  // between lines and buttons
    icon->setScale(0.4f);
    shield_->addChild(icon);
    auto time = createMMLabel("", 20, {180, 70}, {.anchor = {0, 0.5f}, .color = C3_GREEN});
    time->countDown(mine_.protection_cd(), {.format = getTimeStr5, .finished = [this] { showProtection(); }});
    shield_->addChild(time);
    addChild(shield_);
  }

  void protect() {
    auto* war = firstWar();
    if (!war) return;
    int left = war->max_protection_times - war->protection_times;
    if (left <= 0) return void(g_alertManager->popupMsg(getTxt("x05063"), C3_YELLOW));
    if (isProtected()) return void(g_alertManager->popupMsg(getTxt("x05081"), C3_YELLOW));
    auto ask = [this] {
      proto::WarProtectReq request;
      request.set_mine_id(mine_.id());
      spend<proto::WarProtectRes>(*protect_, request, this,
                                  [](const proto::WarProtectRes&) { g_alertManager->floatMsg(getTxt("x05082")); });
    };
    MMAlert::show(getTxt("x05059", getTimeStr6_2(mine_.protection_time()), left),
                  {.ok = ask, .isCancel = true, .target = this});
  }

  void giveUp() {
    auto ask = [this] {
      proto::WarGiveUpReq request;
      request.set_mine_id(mine_.id());
      spend<proto::WarGiveUpRes>(*giveUp_, request, this, {});
    };
    MMAlert::show(getTxt("x05036", mine_.idx()), {.ok = ask, .isCancel = true, .target = this});
  }

  proto::WarOwnMine mine_;
  Ref<Node> shield_;
  Ref<MMSButton> protect_, giveUp_;
};

class GuildBattleMyIslandItem : public MineRow {
 public:
  void ctor(const proto::WarOwnMine2& mine) {
    Row island = g_war->getIslandModelByEntry(mine.island());
    bool away = !isSame(mine.guild(), ownGuild());
    MineRow::ctor(minePicture(island), island.text("name"), [away, id = mine.island()] {
      if (away) g_alertManager->floatMsg(getTxt("x06028"));
      else qx_eventManager->dispatchEvent(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, id);
    });
    if (away)
      picture().decorate(createSprite(g_load_ui + "sociaty/robmine/robmine_sign.png"), picture().width() - 16,
                         picture().height() - 16);
    Row kind = g_dataManager->getRow("sparda_efficiency", mine.entry(), "entry");
    DropRecord what{int(kind.integer("resource_type")), int(kind.integer("resource_refer"))};
    auto time = addLine("x06022", "--");
    if (mine.end_time() > g_timeManager->getTime()) time->countDown(mine.end_time(), {.format = getTimeStr5});
    addLine("x06024", toText(int64_t(std::floor(mine.rest_output() + 0.5))), &what);
    addLine("x06025", getTxt("x06026", toText(int64_t(mine.rob_num())) + "/" + kind.text("max_seize_times")));
    setTip([mine] { return make<GuildBattleResTip>(mine); });
  }
};

// A mine that the player could still have: `island` is where, in the second war.
Ref<Node> freeRow(const Row& island) {
  class SociatyBattleMyIslandNotInItem : public MineRow {
   public:
    void ctor(const Row& island) {
      MineRow::ctor(island ? minePicture(island) : g_load_ui + "item_notIn.png",
                    island ? island.text("name") : getTxt("ad1_notIn"));
      addChild(createMMLabel(getTxt(island ? "x06063" : "ad1_notInTips"), 22, {290, kRow.height / 2},
                             {.dimensions = {240, 0}, .color = C3_WHITE2}));
      if (!island) return;
      picture().showAlert(true);
      auto area = createTransparentButton(kRow.width / 2, kRow.height / 2, kRow.width, kRow.height);
      area->setName("free_island_" + island.text("level"));
      area->setOnClickHandlerWithSound(
          [id = int(island.integer("entry"))] { qx_eventManager->dispatchEvent(show_open_mine, id); });
      addChild(area);
    }
  };
  return make<SociatyBattleMyIslandNotInItem>(island);
}

// A mine more, for players of a higher VIP level.
class SociatyBattleMyIslandNotOpenItem : public MineRow {
 public:
  void ctor(int vip) {
    MineRow::ctor(g_load_ui + "item_notOpen.png", getTxt("ad1_notOpen"));
    addChild(createMMLabel(getTxt("ad1_notOpenTips", vip), 22, {290, 112},
                           {.dimensions = {240, 0}, .hAlign = HAlign::Center, .color = C3_YELLOW}));
    auto open = createButton(g_load_ui + "btn/btn_green.png", "", {290, 52}, "btn_war_vip", getTxt("ad1_toOpen"));
    open->setScale(0.8f);
    open->setOnClickHandlerWithSound([] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); });
    addChild(open);
  }
};

// The first VIP level that may hold more mines; 0 for none.
int vipWithMore(int mines) {
  Row slots = g_dataManager->getRow("vip_info", 20080, "entry");
  for (int vip = 0; slots && vip <= 12; ++vip)
    if (slots.integer("vip" + toText(int64_t(vip))) > mines) return vip;
  return 0;
}

}  // namespace

// --- the panel

void SociatyBattleMyIslandPanel::ctor(War war) {
  war_ = war;
  setName("war_my_islands");
  Size size{kWidth, g_gameManager->winSize.height - 110};
  setContentSize(size);
  auto frame = createScale9Sprite(g_load_ui + "group_info_alertBg_1.png", {60, 60, 60, 60},
                                  {size.width + 30, size.height}, {0, 0});
  frame->setX(-30);
  frame->setTouchHandler([](TouchPhase, Vec2) { return true; });
  addChild(frame, -1);
  btnToggle = createButton(g_load_ui + "img_arrow_right.png", "", {size.width + 34, size.height / 2}, "btn_my_islands");
  btnToggle->setOnClickHandlerWithSound([this] { onTogglePanel(); });
  addChild(btnToggle);
  btnShowRecord = createButton(g_load_ui + "btn/btn_blue.png", "", {size.width - 110, 50}, "btn_war_records",
                               getTxt("ad1_defendRecord"), 22);
  btnShowRecord->setScale(0.9f);
  btnShowRecord->setOnClickHandlerWithSound([this] { showRecords(); });
  addChild(btnShowRecord);
  if (war == War::First) {
    awardTime = createMMLabel("", 20, {24, 62}, {.anchor = {0, 0.5f}, .color = C3_YELLOW, .maxWidth = 240});
    addChild(awardTime);
    addChild(createMMLabel(getTxt("x05080"), 20, {24, 34}, {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 240}));
    g_socketListener->addEventListener<proto::WarPrizeNtf>(this, &SociatyBattleMyIslandPanel::onNewPrize);
  } else {
    g_socketListener->addEventListener<proto::WarAttackedNtf>(this, &SociatyBattleMyIslandPanel::onAttacked);
  }
  addEventListener(WAR_TOLD, this, &SociatyBattleMyIslandPanel::refresh);
}

void SociatyBattleMyIslandPanel::show(Node& parent) {
  setPosition(g_gameManager->getLeftBottomPos() + Vec2{-kWidth, 0});
  parent.addChild(this);
  refresh();
}

void SociatyBattleMyIslandPanel::onTogglePanel() {
  toggleOn = !toggleOn;
  float left = g_gameManager->getLeftBottomPos().x;
  stopAllActions();
  runAction(act::ease(Ease::SineOut, act::moveTo(kSlide, {toggleOn ? left : left - kWidth, y()})));
  btnToggle->setScaleX(toggleOn ? -1 : 1);
  if (toggleOn) refresh();
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::refresh() {
  constexpr RequestOptions quietly{.noWait = true, .ownErrors = true, .safeToRepeat = true};
  if (war_ == War::First)
    g_socketManager->request<proto::WarOwnMinesRes>(
        proto::WarOwnMinesReq(), this, [this](const proto::WarOwnMinesRes& reply) { updateList(reply); }, {}, quietly);
  else
    g_socketManager->request<proto::WarOwnMinesRes2>(
        proto::WarOwnMinesReq2(), this, [this](const proto::WarOwnMinesRes2& reply) { updateList2(reply); }, {},
        quietly);
}

void SociatyBattleMyIslandPanel::updateList(const proto::WarOwnMinesRes& reply) {
  Rows rows;
  for (auto& mine : reply.mines()) rows.push_back([mine] { return make<SociatyBattleMyIslandItem>(mine); });
  for (int i = reply.mines_size(); i < reply.occupy_limit(); ++i) rows.push_back([] { return freeRow({}); });
  if (int vip = vipWithMore(reply.occupy_limit()))
    rows.push_back([vip] { return make<SociatyBattleMyIslandNotOpenItem>(vip); });
  showRows(rows);
  if (!reply.award_time()) return awardTime->setText(getTxt("ad1_timeAward1"));
  awardTime->countDown(reply.award_time(),
                       {.format = [](int64_t left) { return getTxt("ad1_timeAward", getDurationText(left)); }});
}

void SociatyBattleMyIslandPanel::updateList2(const proto::WarOwnMinesRes2& reply) {
  constexpr int kEnough = 4;  // with fewer, as far as he may have more, the city reminds the player
  bool isFree = reply.mines_size() < std::min(kEnough, reply.occupy_limit());
  g_roleData->btnDataManager.updateBtnDataHdr(GameBtnDataManager::GuildWarMine, isFree);
  std::vector<proto::WarOwnMine2> mines(reply.mines().begin(), reply.mines().end());
  std::stable_sort(mines.begin(), mines.end(),
                   [](auto& a, auto& b) { return islandRank(a.island_level()) > islandRank(b.island_level()); });
  Rows rows;
  for (auto& mine : mines) rows.push_back([mine] { return make<GuildBattleMyIslandItem>(mine); });
  if (auto* war = reply.mines_size() < reply.occupy_limit() ? secondWar() : nullptr)
    for (auto& island : war->getGuildResIslandModelList(ownGuild()))
      if (std::none_of(mines.begin(), mines.end(),
                       [&](auto& mine) { return mine.island() == island.integer("entry"); }))
        rows.push_back([island] { return freeRow(island); });
  showRows(rows);
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::showRows(const Rows& rows) {
  if (list_) list_->removeFromParent();
  list_ = createListView((kWidth - kRow.width) / 2 - 2, 88, kRow.width, height() - 116);
  list_->setCellSize(kRow);
  addChild(list_);
  list_->reloadByData(rows, [](const std::function<Ref<Node>()>& make, int) { return make(); });
}

void SociatyBattleMyIslandPanel::updateRedPoints() {
  bool free = war_ == War::Second && g_roleData->btnDataManager.get(GameBtnDataManager::GuildWarMine) > 0;
  btnToggle->showAlert(!toggleOn && (free || newRecords_));
  btnShowRecord->showAlert(newRecords_);
}

void SociatyBattleMyIslandPanel::onNewPrize(const proto::WarPrizeNtf& news) {
  newRecords_ = news.prize() > 0;
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::onAttacked(const proto::WarAttackedNtf&) {
  newRecords_ = true;
  updateRedPoints();
}

void SociatyBattleMyIslandPanel::onExit() {
  if (records_) records_->removeFromParent();
  MMNode::onExit();
}

void SociatyBattleMyIslandPanel::showRecords() {
  spend<proto::WarRecordsRes>(*btnShowRecord, proto::WarRecordsReq(), this,
                              [this](const proto::WarRecordsRes& reply) {
                                if (war_ == War::Second)
                                  newRecords_ = false;  // the other war's server counts what waits there
                                if (toggleOn) onTogglePanel();
                                records_ = FieldingRecordPanel::open(war_, reply).get();
                              },
                              {}, {.service = kindOf(war_).service});
}

void SociatyBattleMyIslandPanel::showHelp() {
  auto help = make<HelpPanel>(getTxt("ad1_helpTitle"),
                              getTxt(war_ == War::First ? "ad1_helpContent" : "war_help_second"), 84.f);
  auto again = createButton(g_load_ui + "btn/btn_green.png", "", {help->width() / 2, 72}, "btn_watch_video",
                            getTxt("ad1_watchVideo"), 22);
  again->setOnClickHandlerWithSound([this] {
    dispatchEvent(open_the_leadpageview_event);
    SocaityBattleLeadPanel::show(true);
  });
  help->addChild(again);
  help->show(*g_LayerManager->dragLayer);
  g_gameManager->toCenter(help.get());
}

}  // namespace zaro
