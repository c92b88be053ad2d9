/*
 * Shows the store as a row of product cards and, on its other side, pages that tell what the VIP
 * levels bring. isView_ says which side is visible; each is built when first shown and then kept,
 * while showVip builds the header anew. A purchase goes from RechargeBox::buy through purchaseOf
 * to the SDK, and the card stays held until updateCard redraws it or two seconds have passed. A
 * tap on a card leads straight to a payment, so several checks on touches stand before it.
 */
#include "features/recharge/recharge_ui.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/scroll_view.h"
#include "engine/touch.h"
#include "features/recharge/products.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/game_news.h"
#include "shell/open/recharge_open.h"
#include "tables/vip.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/scroll_arrows.h"

namespace zaro {

constexpr Size kWindow{960, 620}, kFrame{880, 420}, kCard{240, 388};
constexpr ActionTag kGivesUp;      // waits no longer for an order
constexpr int64_t kTapsOn = 1000;  // milliseconds

// --- a product

class RechargeBox : public MMNode {
 public:
  // The button and its handler stay for the life of the card; only content_ on top of them is
  // replaced by updateCard.
  void ctor(const Row& product, int place) {
    product_ = product;
    setContentSize(kCard);
    card_ =
        add_btn(g_load_ui + "vip_card.png", "vip_card_" + toText(place + 1), kCard.width / 2, kCard.height / 2, this);
    card_->setPressScale(1.02f);
    card_->setOnClickHandlerWithSound([this] { buy(); });
    updateCard();
  }

  // Draws the face from the current player data and ends the hold of an order. Call it whenever
  // purchases or card days may have changed, since the bonus, ribbon and price all depend on them.
  void updateCard() {
    order_ = nullptr;
    // A press begun on the old face must not buy what the new one offers.
    engine().touches().forget(*card_);
    if (content_) content_->removeFromParent();
    content_ = make<MMNode>();
    card_->addChild(content_);
    // Days are counted for the month card only; 0 for the others keeps them out of the renewal
    // cases below.
    int entry = int(product_.integer("entry")), days = entry == kMonthCard ? g_roleData->getMoonCardLeftDay() : 0;
    float middle = kCard.width / 2;
    add_img(g_load_ui + "recharge_ban_" + toText(banner(entry)) + ".png", "", middle, 350, content_.get())
        ->setScale(0.92f);
    std::string name = days > 0 ? getTxt("z00606") + toText(days) + getTxt("z00607") : product_.text("name");
    add_txt(22, name, middle, 354, content_.get(), {.color = C3_YELLOW_2, .maxWidth = 200});
    add_img(g_load_ui + "recharge_diamond_" + toText(entry) + ".png", "", middle, 236, content_.get())->setScale(0.8f);
    auto amount = make<ResIconNum>(COST_CASH_TYPE, product_.integer("amount"), 26.f);
    amount->label().setColor(C3_YELLOW_GOLD);
    amount->setPosition(middle - amount->width() / 2, 130);
    content_->addChild(amount);
    std::string bonus = product_.text("description");
    // For the month card the description stands alone. Elsewhere it leads the rebate, so a
    // description "+" with a rebate of 60 reads "+60", and without a rebate the line is empty. A
    // description of "0" stands for no text.
    if (entry != kMonthCard) bonus = getRebate(product_) > 0 && bonus != "0" ? bonus + toText(getRebate(product_)) : "";
    if (bonus != "0") add_txt(22, bonus, middle, 106, content_.get(), {.color = C3_PURPLE_BLUE, .maxWidth = 220});
    add_img(g_load_ui + "btn_green.png", "", middle, 46, content_.get());
    // The limit is the same as in buy and must stay so: with 6 days left the card shows a notice
    // in smaller type, with 5 it shows the price again.
    std::string price = days > kRenewalDays ? getTxt("z00519") : getTxt("z00520") + "￥" + product_.text("price");
    add_txt(days > kRenewalDays ? 20 : 28, price, middle, 49, content_.get(), {.maxWidth = 160});
    bool firstCounts = !isOff(Recharge_Reward_One) || !isOff(Recharge_Reward_Two);
    // Marks a product not bought before, as long as at least one of the two reward functions is
    // on.
    if (firstCounts && entry != kMonthCard && g_roleData->getProductBuyTimes(entry) == 0)
      add_img(g_load_ui + "recharge_tip_one.png", "", 62, 306, content_.get());
  }

 private:
  static bool isOff(int function) { return g_roleData->isFunctionBlack(function); }

  // The ribbon tells how good the next purchase is: 1 the best.
  static int banner(int entry) {
    if (entry == kMonthCard) return 1;
    int bought = g_roleData->getProductBuyTimes(entry);
    bool one = isOff(Recharge_Reward_One), two = isOff(Recharge_Reward_Two);
    // Before the first purchase: 1 if the first reward is on, 2 if only the second is, 3 if
    // neither. After one purchase it is 2 only with both on, and from the second purchase on it is
    // 3.
    if (bought == 0) return !one ? 1 : two ? 3 : 2;
    return bought == 1 && !one && !two ? 2 : 3;
  }

  // The game server credits what the store has sold, and tells.
  void buy() {
    // Renewal opens at 5 days left. The check is made at the tap, as the face may have been drawn
    // earlier.
    if (product_.integer("entry") == kMonthCard && g_roleData->getMoonCardLeftDay() > kRenewalDays) {
      g_alertManager->popupMsg(getTxt("z00605"), C3_YELLOW);
      return;
    }
    order_ = card_->hold();  // one at a time: the card tells what the next one brings
    // The timer of an earlier order must go first. Order at 0 s, credit at 0.5 s, order again at 1
    // s: the old timer would release the new hold at 2 s, after one second instead of two.
    stopActionByTag(kGivesUp);
    performWithDelay([this] { order_ = nullptr; }, 2)->setTag(kGivesUp);
    engine().touches().loseAll();              // another thumb on another card orders nothing,
    engine().touches().stretchHaste(kTapsOn);  // nor does who taps on
    // The payment starts last, when the card is held and the other touches are dealt with.
    g_sdkManager->pay(purchaseOf(product_));
  }

  Row product_;
  Ref<MMSButton> card_;
  std::shared_ptr<void> order_;  // until it is credited, or was given up
  Ref<MMNode> content_;
};

// A tap on a card costs money: nobody hits one while the window still grows, and who has just stopped them with a
// finger hasn't read yet what lies there.
class ProductList : public MMListView {
 public:
  // Only a touch that really stopped a glide starts the pause. Caught at 5000 ms, the list lets
  // taps through to the cards from 6000 on.
  bool catchGlide() override {
    if (!MMListView::catchGlide()) return false;
    readAt_ = engine().clock().millis() + 1000;
    return true;
  }
  // All three must hold: the list's own rule, the pause after a caught glide, and the list having
  // been in view for long enough. readAt_ starts at 0, so there is no pause before the first
  // glide.
  bool passesTouch(Vec2 world) const override {
    return MMListView::passesTouch(world) && engine().clock().millis() >= readAt_ &&
           engine().touches().isNoticed(*this, 400);
  }

 private:
  int64_t readAt_ = 0;
};

// --- the screen

void RechargeUI::ctor(const OpenArgs& data) {
  showScale = true;
  BaseUI::ctor(data, {.background = "vip_bg",
                      .backgroundSize = kWindow,
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  auto frame = createScale9Sprite(g_load_ui + "bg/vip_bg_3.png", {40, 40, 40, 40}, kFrame, {0, 0});
  frame->setPosition((kWindow.width - kFrame.width) / 2, 28);
  addChild(frame);
  // Opened without data, or with data of another kind, the window starts with the products.
  auto* open = data.get<RechargeOpen>();
  isView_ = open && open->vipView;
  if (isView_) showPages();
  else showProducts();
  // Comes after isView_ is set, because the label of the switch button depends on it.
  showVip();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &RechargeUI::onPlayerChange);
  addEventListener(Recharge_Suc, this, &RechargeUI::onRecharge);
  // A purchase may have been counted while the connection was down, so the cards are drawn again
  // after a login.
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &RechargeUI::updateList);
}

// Removes the old header and builds a new one, so it can be called as often as the data changes.
void RechargeUI::showVip() {
  if (vip_) vip_->removeFromParent();
  vip_ = make<MMNode>();
  addChild(vip_);
  auto& player = g_roleData->player;
  // At the top level next equals level: the bar then measures against the top level's own points,
  // and the tip below keeps its single closing text. At level 3 the next is 4, and with 500 needed
  // and 320 collected the tip says 180.
  int level = int(std::min<int64_t>(player.vip, kTopVip)), next = std::min(level + 1, kTopVip);
  int64_t needed = g_dataManager->getVipExp(next);
  constexpr float y = 546;
  add_img(g_load_ui + "vip_word_1.png", "", 90, y, vip_.get());
  add_img(g_load_ui + "vip_num_" + toText(level) + ".png", "", 152, y, vip_.get());
  auto bar = make<MMProgressBar>(g_load_ui + "vip_bar_img2.png", g_load_ui + "vip_bar_img1.png", 420.f, y);
  bar->setPercent(player.vip_xp, needed);
  vip_->addChild(bar);
  std::vector<ContentItem> items{{.text = getTxt("z00604"), .fontSize = 22}};
  if (level < kTopVip) {
    items = {{.text = getTxt("z00602"), .fontSize = 22, .gap = 4},
             {.picture = ClientPlayer::getCostIcon(COST_CASH_TYPE), .scale = 0.6f, .gap = 2},
             {.text = toText(needed - player.vip_xp), .fontSize = 22, .color = C3_YELLOW_GOLD, .gap = 4},
             {.text = getTxt("z00603"), .fontSize = 22, .gap = 4},
             {.text = "VIP" + toText(next), .fontSize = 22, .color = C3_VIP_YELLOW}};
  }
  auto tip = createContentNode(items);
  tip->setAnchor(0.5f, 0.5f);
  tip->setPosition(420, y - 46);
  vip_->addChild(tip);
  auto other = add_btn(g_load_ui + "btn_red.png", "btn_red", kWindow.width - 150, y - 18, vip_.get(),
                       getTxt(isView_ ? "d00176" : "c00104"));
  other->setOnClickHandlerWithSound([this] { switchUI(); });
  TouchDispatcher::setQuick(*other);  // there and back
}

// isView_ is turned first, as every step below reads it. A side not built yet is skipped when
// setting visibility and built by its show method, which returns at once if it already exists.
void RechargeUI::switchUI() {
  isView_ = !isView_;
  if (products_) products_->setVisible(!isView_);
  // The shades are children of the window, not of the list, and must be hidden along with it.
  for (auto& shade : shades_) shade->setVisible(!isView_);
  if (pagesPanel_) pagesPanel_->setVisible(isView_);
  if (isView_) showPages();
  else showProducts();
  showVip();
}

void RechargeUI::showProducts() {
  if (products_) return;
  engine().touches().stretchHaste(kTapsOn);  // orders nothing where he has opened it
  // 860 wide for cards of 240: three fit and part of a fourth shows that there is more.
  products_ = make<ProductList>(Size{kFrame.width - 20, kCard.height + 8});
  products_->setPosition((kWindow.width - kFrame.width) / 2 + 10, 40);
  products_->setDirection(ScrollView::Direction::Horizontal);
  products_->setCellSize(kCard);
  // The products are chosen once, when the list is built. updateList redraws the cards but neither
  // adds nor removes any.
  products_->reloadByData(listedProducts(),
                          [](const Row& product, int place) { return make<RechargeBox>(product, place); });
  addChild(products_);
  for (float end : {0.f, products_->width()}) {  // what goes on there lies in shade
    auto shade = createSprite(g_load_ui + "recharge_cover.png", products_->x() + end, products_->y(), {1, 0});
    // The picture hangs by its right edge. At the right end it covers the list inwards as it is;
    // at the left end it is mirrored around that edge and so also points inwards.
    shade->setScaleX(end ? 1 : -1);
    addChild(shade);
    shades_.push_back(shade);
  }
  addScrollArrows(*products_, 21);
}

// A place without a card is skipped: a card made later reads the current data in its constructor.
// Before the products were first shown there is nothing to do.
void RechargeUI::updateList() {
  if (!products_) return;
  for (int i = 0; i < products_->count(); ++i)
    if (auto* card = products_->cell<RechargeBox>(i)) card->updateCard();
}

// Points and level concern the header, vvip1 the cards; other fields redraw neither.
void RechargeUI::onPlayerChange(const FieldChanges& changes) {
  if (changes.has("vip_xp") || changes.has("vip")) showVip();
  if (changes.has("vvip1")) updateList();
}

// --- what the levels bring

static Ref<Node> privilegePage(int level) {
  // Builds one page for a level, counted from 1. The page scrolls, as the number of lines depends
  // on the table.
  auto page = make<MMScrollPanel>(0.f, 0.f, kFrame.width - 160, kFrame.height - 30);
  auto add = [&](const std::string& text, float size, Color color, HAlign align) {
    page->addScrollNode(
        createMMLabel(text, size, {},
                      {.dimensions = {page->width(), 0}, .hAlign = align, .anchor = {0, 0}, .color = color}),
        14);
  };
  add("VIP " + toText(level) + " " + getTxt("c00067"), 34, C3_VIP_YELLOW, HAlign::Center);
  // The table has a row for each kind of text and a column for each level. The cell holds the
  // lines parted by "|"; an empty cell leaves only the heading.
  std::string lines = g_dataManager->getRow("vip_info", VipRow::Description, "entry").text(vipColumn(level));
  if (!lines.empty())
    for (auto& line : split(lines, "|")) add("◆ " + line, 24, C3_WHITE, HAlign::Left);
  return page;
}

// Pages count from 0 and levels from 1, so page 0 tells of VIP 1. There is no page for level 0.
void RechargeUI::showPages() {
  if (pagesPanel_) return;
  pagesPanel_ = make<MMNode>();
  pagesPanel_->setPosition((kWindow.width - kFrame.width) / 2, 28);
  addChild(pagesPanel_);
  pages_ = make<PageView>(Size{kFrame.width - 160, kFrame.height - 30});
  pages_->setPosition(80, 15);
  pages_->setScrollSpeed(0.75f);
  pages_->setPages(kTopVip, [](int index) { return privilegePage(index + 1); });
  pages_->onTurn([this](int) { showArrows(); });
  pagesPanel_->addChild(pages_);
  // The pages reach from 80 to 800, so arrows at 40 and 840 stand in the margins beside them.
  TurnArrows places{"left_arrow", "right_arrow", 40, kFrame.width - 40, kFrame.height / 2};
  auto arrows = addTurnArrows(*pagesPanel_, places, [this](int step) { pages_->turnTo(pages_->currentPage() + step); });
  left_ = arrows[0];
  right_ = arrows[1];
  // A child of the right arrow, so it disappears together with it.
  nextLevel_ = add_txt(20, "", right_->width() / 2, -16, right_.get(), {.color = C3_VIP_YELLOW});
  // Opens at the player's own level without a glide: VIP 5 gives page 4, VIP 0 page 0. This must
  // follow the arrows, because a turn calls showArrows, which needs all three nodes.
  pages_->turnTo(int(std::clamp<int64_t>(g_roleData->player.vip, 1, kTopVip)) - 1, false);
  showArrows();
}

void RechargeUI::showArrows() {
  left_->setVisible(pages_->currentPage() > 0);
  right_->setVisible(pages_->currentPage() + 1 < pages_->pageCount());
  // Names the level of the following page: page 2 is VIP 3, so the text says VIP4. On the last
  // page it names a level past the top, but there the arrow that carries it is hidden.
  nextLevel_->setText("VIP" + toText(pages_->currentPage() + 2));
}

}  // namespace zaro
