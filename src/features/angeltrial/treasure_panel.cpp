/*
 * Sells chests one after another and shows what was in them. draw() pays, openChest() keeps the
 * reply in drawn_ and hides the goods, and showPrizes() empties drawn_ and shows the prizes, after
 * the animation or sooner by a tap. Then the goods come back for the next chest. From the payment
 * until the prizes are shown isDrawing() holds and leave() does nothing. The price follows from
 * buyCount_ alone.
 */
#include "features/angeltrial/treasure_panel.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/shortage.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"
#include "widgets/tips.h"

namespace zaro {

constexpr float kOpens = 3.795f;  // seconds of the chest; a tap shortens them

// A prize with a picture of its own, and what it is.
static Ref<Node> createSpecialItem(const Row& row) {
  int64_t number = row.integer("display");
  // Makes a new sprite at each call, as the icon and its tip need one each in different sizes. A
  // picture without width isn't scaled, which avoids a division by zero.
  auto picture = [file = g_load_ui + "angelTrainBuff/angelTrainRewardItem/" + toText(number) + ".png"](float size) {
    auto picture = createSprite(file);
    if (picture->width() > 0) picture->setScale(size / picture->width());
    return picture;
  };
  auto icon = picture(MMDropItem::kSize);
  // Just these two numbers have a text; the others get no tip.
  const char* title = number == 99998 ? "c00002" : number == 99999 ? "c00004" : nullptr;
  if (title) {
    setPressTip(*icon, [=] {
      constexpr Size size{400, 200};
      auto tip = createScale9Sprite(g_load_ui + "bg/tip_bg.png", {25, 25, 25, 25}, size);
      auto small = picture(0.7f * MMDropItem::kSize);
      small->setPosition(56, size.height - 56);
      tip->addChild(small);
      tip->addChild(createMMLabel(getTxt(title), 22, {108, size.height - 56},
                                  {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 270}));
      tip->addChild(createMMLabel(getTxt(number == 99998 ? "c00003" : "c00005"), 22, {size.width / 2, 52},
                                  {.dimensions = {size.width - 40, 0}}));
      return tip;
    });
  }
  return icon;
}

void AngelTrainSecretGemPanel::ctor(int buyCount, const Row& floor) {
  // The base class gets what cuts the animation short. It does nothing unless a chest is opening.
  FloorPanel::ctor("c00006", [this] {
    if (drawn_) showPrizes();
  });
  buyCount_ = buyCount;
  chest_ = createEffect("angelTrainEventRewardEffect3");
  chest_->setPosition(0, 140);  // above the one on the floor, and the climber
  chest_->playAnimation("effect1", true);
  addChild(chest_);
  // Holds the goods, the price and the buttons, so that clear() can hide them together while the
  // chest stays. It must exist before showGoods() fills it.
  shown_ = make<MMNode>();
  addChild(shown_, 1);
  showGoods(floor.integer("arg5"));
  price_ = make<ResIconNum>(COST_CASH_TYPE, 0, 30.f);
  price_->setPosition(130, -196);
  shown_->addChild(price_);
  draw_ = add_btn(g_load_ui + "common_big1.png", "btn_treasure_draw", 160, -256, shown_.get());
  draw_->setOnClickHandlerWithSound([this] { draw(); });
  leave_ = add_btn(g_load_ui + "common_big2.png", "btn_treasure_leave", -160, -256, shown_.get(), getTxt("c00222"));
  leave_->setOnClickHandlerWithSound([this] { leave(); });
  showPrice();
  if (!draw_->isVisible()) leave();  // there is nothing more to buy
}

// Rare ones on the left, common ones on the right.
void AngelTrainSecretGemPanel::showGoods(int64_t group) {
  std::vector<Row> goods[2];
  for (auto& row : g_dataManager->getTableData("angeltrials_treasure_drop", group, "drop_group"))
    if (row.integer("display") != 0) goods[row.integer("rare") == 1 ? 0 : 1].push_back(row);
  for (int side = 0; side < 2; ++side) {
    float middle = side ? 420 : -420;
    add_txt(28, getTxt(side ? "c00008" : "c00007"), middle, 110, shown_.get(),
            {.color = side ? C3_SKY_BLUE_3 : C3_ORANGE1});
    size_t count = std::min<size_t>(goods[side].size(), side ? 2 : 3);
    for (size_t i = 0; i < count; ++i) {
      const Row& row = goods[side][i];
      Ref<Node> icon;
      if (row.integer("display") > 0) icon = createSpecialItem(row);
      else icon = make<MMDropItem>(shownDrop({int(row.integer("drop_type")), int(row.integer("drop_entry")), 1}));
      icon->setAnchor(0.5f, 0.5f);
      // Centres the row on its middle: three icons around -420 stand at -532, -420 and -308, two
      // around 420 at 364 and 476.
      icon->setPosition(middle + 112 * (float(i) - float(count - 1) / 2), 30);
      shown_->addChild(icon);
    }
  }
}

void AngelTrainSecretGemPanel::update(int buyCount) {
  buyCount_ = buyCount;
  showPrice();
}

void AngelTrainSecretGemPanel::clear(bool away) {
  for (auto& part : {title_, shown_}) part->setVisible(!away);
  if (!away) engine().touches().forget(*draw_);  // the next chest costs more: a hasty tap buys none
}

void AngelTrainSecretGemPanel::showPrice() {
  // The table is keyed by the number of the chest: after three opened ones row 4 tells the price.
  // No row means that no more can be bought, and the button goes.
  Row next = g_dataManager->getRow("angeltrials_treasure_cost", buyCount_ + 1);
  draw_->setVisible(bool(next));
  price_->setVisible(bool(next));
  draw_->setTitle(getTxt(buyCount_ ? "c00224" : "c00223"));
  price_->updateNum(next.integer("cost"));
  price_->markIfMissing();
}

void AngelTrainSecretGemPanel::draw() {
  if (!canPay(COST_CASH_TYPE, g_dataManager->getRow("angeltrials_treasure_cost", buyCount_ + 1).integer("cost")))
    return;
  // The reply handler holds a copy, so the hold on the button lasts at least as long as that
  // handler.
  auto off = leave_->hold();  // what comes out is to be seen first
  drawing_ = spend<proto::AngeltrialsBuyTreasureRes>(
      *draw_, proto::AngeltrialsBuyTreasureReq(), this,
      [this, off](const proto::AngeltrialsBuyTreasureRes& reply) { openChest(reply); });
}

void AngelTrainSecretGemPanel::openChest(const proto::AngeltrialsBuyTreasureRes& reply) {
  drawn_ = reply;
  clear(true);
  g_mediaManager->playEffect("tavern_voice/card_explosion1");
  chest_->playAnimation("effect2");
  performWithDelay(
      [this, count = reply.buycount()] {
        if (drawn_ && drawn_->buycount() == count) showPrizes();
      },
      kOpens);
}

void AngelTrainSecretGemPanel::showPrizes() {
  // drawn_ must hold a reply here; both callers check it. It is emptied first, so that the tap and
  // the timer can't show the same prizes twice.
  auto reply = *std::exchange(drawn_, std::nullopt);
  showRewards(reply.prizes(), this, [this] {
    clear(false);
    chest_->playAnimation("effect1", true);
  });
}

// The screen closes this panel when the trial has left its floor.
void AngelTrainSecretGemPanel::leave() {
  // Going now would cut off a chest that is paid for but not yet shown.
  if (isDrawing()) return;
  spend<proto::AngeltrialsEndBuyTreasureRes>(*leave_, proto::AngeltrialsEndBuyTreasureReq(), this, {});
}

}  // namespace zaro
