/*
 * Builds the rows that list a player's mines: one for each war's held mines, one for a place still
 * free and one for a place that needs a higher VIP level. MineRow gives them a common ground with
 * picture and name, and stacks lines of values beside these for the held mines. Taps that lead
 * elsewhere mostly go out as events, so the rows needn't know who listens. Only rows of the first
 * war send requests, for protection and giving up, and do so in the name of the panel they were
 * given.
 */
#include "features/guildwar/mine_rows.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "features/guildwar/my_island_panel.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_tips.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

class MineRow : public MMNode {
 public:
  // `click` on the picture.
  void ctor(const std::string& picture, const std::string& name, std::function<void()> click = {}) {
    setContentSize(kMineRow);
    auto ground = createScale9Sprite(g_load_ui + "defend_row_bg.png", {30, 30, 30, 30},
                                     {kMineRow.width, kMineRow.height - 8}, {0, 0});
    addChild(ground);
    picture_ = createButton(picture, "", {74, 108});
    // Fits the picture into 110 by 90 without distorting it: one of 220 by 90 gets min(0.5, 1) =
    // 0.5. The lower bound of 1 avoids a division by zero for a picture without size.
    picture_->setScale(std::min(110 / std::max(picture_->width(), 1.f), 90 / std::max(picture_->height(), 1.f)));
    // Without a handler the picture is locked and only decorates the row.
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
    // Each call takes the next line, 34 below the one before, so the order of the calls is the
    // order on screen. x then moves past the label and the icon, and the value may use what is
    // left of the width, less a margin of 14.
    float y = kMineRow.height - 40 - 34 * float(lines_++), x = 150;
    auto label = createMMLabel(getTxt(key), 22, {x, y}, {.anchor = {0, 0.5f}});
    addChild(label);
    x += label->width() + 4;
    if (what) {
      auto icon = make<MMDropItem>(*what, DropItemStyle{.tips = false});
      icon->hideNum();
      icon->setScale(0.28f);
      // 0.14 is half the icon's scale of 0.28, so this lowers the icon by half its drawn size and
      // centres it on the line.
      icon->setPosition(x, y - MMDropItem::kSize * 0.14f);
      addChild(icon);
      x += 34;
    }
    auto number = createMMLabel(value, 22, {x, y},
                                {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = kMineRow.width - x - 14});
    addChild(number);
    return number;
  }

  // Explains the lines while a finger rests on them.
  void setTip(std::function<Ref<Node>()> tip) {
    auto area = createTransparentButton(290, kMineRow.height - 56, 270, 100);
    setPressTip(*area, std::move(tip));
    addChild(area);
  }

 private:
  Ref<MMSButton> picture_;
  int lines_ = 0;
};

class SociatyBattleMyIslandItem : public MineRow {
 public:
  // Copies the mine, because the buttons and the countdown need it long after the constructor has
  // returned.
  void ctor(const proto::WarOwnMine& mine, MMNode* panel) {
    mine_ = mine;
    panel_ = panel;
    Row island = g_war->getIslandModelByEntry(mine.island_id());
    MineRow::ctor(minePicture(island), island.text("name"), [id = mine.island_id()] {
      qx_eventManager->dispatchEvent(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, id);
    });
    addNote(getTxt("ad1_resId", mine.idx()));
    // The size is checked first, since the list of factors may be empty.
    if (mine.efficiency_factors_size() && mine.efficiency_factors(0) > 0)
      picture().decorate(createSprite(g_load_ui + "guild_battle_res_alone.png"), 20, picture().height() - 20);
    DropRecord what{int(island.integer("resource_type")), int(island.integer("resource_refer"))};
    // Adds the correction before rounding to the nearest whole number: 12.4 becomes 12 and 12.5
    // becomes 13.
    addLine("ad1_efficiency",
            getTxt("ad1_efficiency1", toWhole(std::floor(mine.efficiency() + mine.efficiency_fix() + 0.5))), &what);
    addLine("ad1_accumulation", toText(mine.accumulation()), &what);
    setTip([mine, island] { return make<ConsortiaBattleResTip>(island, mine); });
    // Both buttons differ only in title, name, place and method. They are kept as members because
    // the requests are later sent through them.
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

  // Builds the shield with its countdown anew, or just removes it when protection is over. The
  // countdown calls this again at its end, and by then the early return leaves the row without a
  // shield.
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

  // Checks in turn that the first war is there, that uses are left and that no protection is
  // running, and only then asks. With 3 uses allowed and 3 spent, left is 0 and a message ends the
  // matter.
  void protect() {
    auto* war = firstWar();
    if (!war) return;
    int left = war->max_protection_times - war->protection_times;
    if (left <= 0) {
      g_alertManager->popupMsg(getTxt("x05063"), C3_YELLOW);
      return;
    }
    if (mine_.protection_cd() >= g_timeManager->getTime()) {
      g_alertManager->popupMsg(getTxt("x05081"), C3_YELLOW);
      return;
    }
    // Captures copies instead of this, as the row may be gone when the player answers. The Ref
    // keeps the button alive for spend() until then.
    auto ask = [panel = panel_, id = mine_.id(), button = protect_] {
      proto::WarProtectReq request;
      request.set_mine_id(id);
      spend<proto::WarProtectRes>(*button, request, panel,
                                  [](const proto::WarProtectRes&) { g_alertManager->floatMsg(getTxt("x05082")); });
    };
    MMAlert::show(getTxt("x05059", getTimeStr6_2(mine_.protection_time()), left),
                  {.ok = ask, .isCancel = true, .target = panel_});
  }

  // Asks first, then sends the request with the same kind of captures as protect(). A success
  // changes nothing here: the handler is empty.
  void giveUp() {
    auto ask = [panel = panel_, id = mine_.id(), button = giveUp_] {
      proto::WarGiveUpReq request;
      request.set_mine_id(id);
      spend<proto::WarGiveUpRes>(*button, request, panel, {});
    };
    // The question names the mine by its idx, while the request uses its id.
    MMAlert::show(getTxt("x05036", mine_.idx()), {.ok = ask, .isCancel = true, .target = panel_});
  }

  proto::WarOwnMine mine_;
  MMNode* panel_ = nullptr;  // rows come and go while a question is open
  Ref<Node> shield_;
  Ref<MMSButton> protect_, giveUp_;
};

// A held mine of the second war. It may belong to another guild than the player's own; the picture
// then carries a sign, and a tap gives a message instead of opening the island.
class GuildBattleMyIslandItem : public MineRow {
 public:
  void ctor(const proto::WarOwnMine2& mine) {
    Row island = g_war->getIslandModelByEntry(mine.island());
    bool away = !isSame(mine.guild(), ownGuild());
    MineRow::ctor(minePicture(island), island.text("name"), [away, id = mine.island()] {
      if (away) g_alertManager->floatMsg(getTxt("x06028"));
      else qx_eventManager->dispatchEvent(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, id);
    });
    if (away) {
      picture().decorate(createSprite(g_load_ui + "sociaty/robmine/robmine_sign.png"), picture().width() - 16,
                         picture().height() - 16);
    }
    Row kind = g_dataManager->getRow("sparda_efficiency", mine.entry(), "entry");
    DropRecord what{int(kind.integer("resource_type")), int(kind.integer("resource_refer"))};
    // The dashes stay if the end has already passed. Otherwise the countdown replaces them and
    // runs askLater() when it finishes.
    auto time = addLine("x06022", "--");
    if (mine.end_time() > g_timeManager->getTime())
      time->countDown(mine.end_time(), {.format = getTimeStr5, .finished = askLater(*this)});
    addLine("x06024", toText(toWhole(std::floor(mine.rest_output() + 0.5))), &what);
    // Shows robberies against the most that this kind of mine allows, such as 1/3.
    addLine("x06025", getTxt("x06026", toText(mine.rob_num()) + "/" + kind.text("max_seize_times")));
    setTip([mine] { return make<GuildBattleResTip>(mine); });
  }
};

// A mine that the player could still have: `island` is where, in the second war.
class SociatyBattleMyIslandNotInItem : public MineRow {
 public:
  // An empty row gives the plain form: a standard picture, a hint and nothing to tap. With an
  // island the row turns grey, gets a red point and can be tapped.
  void ctor(const Row& island) {
    MineRow::ctor(island ? minePicture(island) : g_load_ui + "item_notIn.png",
                  island ? island.text("name") : getTxt("ad1_notIn"));
    addChild(createMMLabel(getTxt(island ? "x06063" : "ad1_notInTips"), 22, {290, kMineRow.height / 2},
                           {.dimensions = {240, 0}, .color = C3_WHITE2}));
    if (!island) return;
    picture().setGrey(true);
    setRedPoint(*this, true, Vec2{128, 142});
    // The picture got no handler and is locked, so this button over the whole row takes the tap.
    // Its name is built from the island's level, but the event carries the entry.
    auto area = createTransparentButton(kMineRow.width / 2, kMineRow.height / 2, kMineRow.width, kMineRow.height);
    area->setName("free_island_" + island.text("level"));
    area->setOnClickHandlerWithSound(
        [id = int(island.integer("entry"))] { qx_eventManager->dispatchEvent(show_open_mine, id); });
    addChild(area);
  }
};

// A mine more, for players of a higher VIP level.
class SociatyBattleMyIslandNotOpenItem : public MineRow {
 public:
  // The number in the hint is the VIP level that opens the place. The button leads to the charge
  // window.
  void ctor(int vip) {
    MineRow::ctor(g_load_ui + "item_notOpen.png", getTxt("ad1_notOpen"));
    addChild(createMMLabel(getTxt("ad1_notOpenTips", vip), 22, {290, 112},
                           {.dimensions = {240, 0}, .hAlign = HAlign::Center, .color = C3_YELLOW_GOLD}));
    auto open = createButton(g_load_ui + "btn/btn_green.png", "", {290, 52}, "btn_war_vip", getTxt("ad1_toOpen"));
    open->setScale(0.8f);
    open->setOnClickHandlerWithSound([] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); });
    addChild(open);
  }
};

}  // namespace

// The type of the mine decides between the wars. Only this version needs the panel, because the
// rows of the second war send no requests themselves.
Ref<Node> createMineRow(const proto::WarOwnMine& mine, MMNode* panel) {
  return make<SociatyBattleMyIslandItem>(mine, panel);
}
Ref<Node> createMineRow(const proto::WarOwnMine2& mine) { return make<GuildBattleMyIslandItem>(mine); }
Ref<Node> createFreeRow(const Row& island) { return make<SociatyBattleMyIslandNotInItem>(island); }
Ref<Node> createLockedRow(int vip) { return make<SociatyBattleMyIslandNotOpenItem>(vip); }

}  // namespace zaro
