/*
 * Raises one rune of a hero with items, gold or diamonds, and previews the outcome. A change of
 * choice in the grid runs showChoice(), which works out the new value and the costs; the buttons
 * turn the same choice into a request that send() gives to spend(). The reply arrives through a
 * listener, onChangeSuccess(), which clears the choice and plays the rise while the buttons are
 * locked. rune_ is only a snapshot of hero_, so it is read again wherever the hero may have
 * changed.
 */
#include "features/runes/enchanting_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "tables/row_kinds.h"
#include "tables/vip.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/mm_alert.h"
#include "widgets/scroll_arrows.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kFoodSteps[] = {12650, 12660}, kGoldSteps[] = {12670, 13000};
constexpr Size kInfo{440, 610}, kBox{690, 610};

// Lower and wider, twice, and back.
static void squeezeIn(Node& box) {
  // The second number is in points and is divided by the size of kBox. So 40 widens by 40/690,
  // about 5.8 percent, and lowers by 40/610, about 6.6 percent; a step with 0 returns to the
  // normal size. The whole takes 0.38 seconds.
  act::ActionList steps;
  for (auto& [seconds, by] : {std::pair{0.08f, 40.f}, {0.09f, 0.f}, {0.1f, 20.f}, {0.11f, 0.f}})
    steps.push_back(act::scaleTo(seconds, 1 + by / kBox.width, 1 - by / kBox.height));
  box.runAction(act::sequence(std::move(steps)));
}

// The order matters: rune_ comes first because buildInfo() takes the icon from it, and showRune()
// follows the builders and the arrows because it fills the labels, clears the grid and unlocks
// buttons and arrows.
void EnchantingPanel::ctor(const Ref<ClientHero>& hero, int idx, std::function<void(int)> toOther) {
  hero_ = hero;
  rune_ = RuneInfo(*hero, idx);
  buildInfo();
  buildFood();
  buildButtons();
  arrows_ = addTurnArrows(*this, {"btn_rune_last", "btn_rune_next", 40, 1248, 335}, toOther);
  for (auto& box : {info_, box_}) squeezeIn(*box);
  showRune(idx);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &EnchantingPanel::onRecord);
  g_socketListener->addEventListener(this, &EnchantingPanel::onChangeSuccess);
}

// Turns the panel to a rune of the same hero. The choice is cleared before the refresh, since it
// was made for the rune shown before and showChoice() would count it for this one.
void EnchantingPanel::showRune(int idx) {
  rune_ = RuneInfo(*hero_, idx);
  name_->setText(RoleData::getHeroName(hero_->entry) + " · " + rune_.name);
  runeIcon_->setPicture(g_load_assets + "img/icon/rune/" + rune_.icon + ".png");
  equipList_->clearChoice();
  refreshRuneInfo();
}

// Locks whatever could send a request or turn to another rune, so that nothing of the kind starts
// while the bar is still rising.
void EnchantingPanel::letTap(bool may) {
  for (auto& button : {goldChangeBtn_, diamondChangeBtn_, arrows_[0], arrows_[1]}) button->setLocked(!may);
  leadToFood(may);  // the guide's hand waits as well
}

// Ties the guide's steps to the first food cell, or clears them when tapping is locked or the grid
// has no cell yet. Its tap handler holds that cell, so buildFood() calls this again once the first
// cell has been added.
void EnchantingPanel::leadToFood(bool may) {
  auto* first = equipList_->cell<FoodCell>(0);
  for (int step : kFoodSteps) {
    if (may && first) g_newGuideManager->setCheckPoint(step, first, "EquipList", [first] { first->add(); });
    else g_newGuideManager->clearPoint(step);
  }
}

// The rune may have grown although no answer came: then what was chosen for it is used up.
void EnchantingPanel::onRecord() {
  RuneInfo now(*hero_, rune_.idx);
  // With level and experience unchanged the choice still holds, so the player keeps it.
  if (now.curLevel == rune_.curLevel && now.runeExp == rune_.runeExp) return;
  rune_ = now;
  equipList_->clearChoice();
  refreshRuneInfo();
}

void EnchantingPanel::buildInfo() {
  constexpr float circle = 406;
  info_ = make<MMNode>();
  info_->setPosition(76, 30);
  info_->addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kInfo, {0, 0}));
  addChild(info_);
  add_img(g_load_ui + "rune_magic_bg2.png", "", kInfo.width / 2, circle, info_.get())->setScale(0.62f);
  runeIcon_ = createSprite(g_load_assets + "img/icon/rune/" + rune_.icon + ".png", kInfo.width / 2, circle);
  runeIcon_->setScale(1.25f);
  info_->addChild(runeIcon_);
  name_ = add_txt(28, "", kInfo.width / 2, 574, info_.get(), {.color = C3_GOLD, .maxWidth = 380});
  runeValue_ = add_txt(28, "", kInfo.width / 2, 246, info_.get());
  runeAddValue_ = add_txt(28, "", 0, 246, info_.get(), {.anchor = {0, 0.5f}, .color = C3_GREEN});
  runeAddValue_->setVisible(false);
  expBar_ = make<GrowthBar>(400.f, " (MAX)");
  expBar_->setScale(0.94f);
  expBar_->setPosition(30, 118);
  info_->addChild(expBar_);
}

void EnchantingPanel::buildFood() {
  box_ = make<MMNode>();
  box_->setPosition(528, 30);
  box_->addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kBox, {0, 0}));
  addChild(box_);
  add_txt(22, getTxt("m00402"), kBox.width / 2, kBox.height - 38, box_.get(), {.color = C3_WHITE2});
  auto inset = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {650, 410}, {0, 0});
  inset->setPosition((kBox.width - inset->width()) / 2, 140);
  box_->addChild(inset);
  // A full rune rises by gold alone.
  Feeding feeding{.worth = "rune_val",
                  .gain = [this](int64_t exp) { return rune_.gain(rune_.isFull() ? 0 : exp); },
                  .fullKey = "m00410",
                  .unfit = [this](const Food& food) { return whyUnfit(food); },
                  .stops = [this](const LevelGain& gain) { return gain.level >= rune_.maxLevel; },
                  .chosenSound = "rune_click_equip",
                  .fullSound = "heroSkillUpFail"};
  // The callbacks read rune_ through this when they are called, so they follow showRune() and the
  // grid needn't be built again for another rune.
  equipList_ = make<FeedGrid>(Size{612, 396}, *this, *expBar_, feeding, [this] { showChoice(); });
  equipList_->setPosition((kBox.width - equipList_->width()) / 2, 147);
  // Only the first cell matters to the guide. Its points are set before check() asks for the step,
  // because they need the cell.
  equipList_->onAddChildComplete([this](Node&, int index) {
    if (index > 0) return;
    leadToFood(true);
    g_newGuideManager->check(kFoodSteps[0]);
  });
  box_->addChild(equipList_);

  // The pointers lead into the inventory and are used only within this method; foods then holds
  // copies of entry and amount.
  std::vector<const ClientStock*> stocks;
  for (auto& stock : g_roleData->inventory)
    if (RuneDataHelp::isUsable(stock)) stocks.push_back(&stock);
  auto key = [](const ClientStock* stock) {  // rune stones first, then what gives least
    bool stone = stock->itemClass == ItemClass::RuneStone;
    // Stones get a rank below zero: arg1 is capped at 9999 and 10000 is taken off, so 10 gives
    // -9990 and 20000 gives -1. Other items rank by rune_val, which puts them behind the stones as
    // long as it isn't negative. Quality and then id settle ties, so the order doesn't hang on
    // that of the inventory.
    int64_t rank =
        stone ? std::min<int64_t>(stock->itemVo.integer("arg1"), 9999) - 10000 : stock->itemVo.integer("rune_val");
    return std::tuple(rank, stock->quality, stock->id);
  };
  std::sort(stocks.begin(), stocks.end(), [&](auto* a, auto* b) { return key(a) < key(b); });
  std::vector<Food> foods;
  for (auto* stock : stocks) foods.push_back({.entry = stock->entry, .amount = stock->amount});
  equipList_->showFood(std::move(foods));
}

void EnchantingPanel::buildButtons() {
  std::string vip = vipColumn(g_roleData->player.vip);
  // The row is read at the column for the player's VIP level, and any number but 0 brings the
  // diamond button. It is read once, so a level that changes later doesn't alter an open panel.
  bool forDiamonds = g_dataManager->getRow("vip_info", VipRow::RuneDiamonds, "entry").integer(vip) != 0;
  // Returns the button and hands the price back through its last parameter. The price starts at 0
  // and gets its number from showChoice().
  auto add = [this](const char* picture, const char* name, const char* title, int cost, float x,
                    Ref<ResIconNum>& price) {
    auto button = add_btn(g_load_ui + "btn/" + picture + ".png", name, x, 92, box_.get(), getTxt(title));
    price = make<ResIconNum>(cost, int64_t(0), 22.f);
    price->setAnchor(0.5f, 0.5f);
    price->setPosition(x, 40);
    box_->addChild(price);
    return button;
  };
  // With diamonds the buttons stand at 205 and 485, otherwise both at 345 with the diamond one
  // hidden. That one is made in either case, so letTap() and showChoice() needn't test for null.
  float middle = kBox.width / 2, apart = forDiamonds ? 140 : 0;
  goldChangeBtn_ = add("btn_gold", "btn_rune_gold", "m00403", COST_COIN_TYPE, middle - apart, goldCost_);
  goldChangeBtn_->setOnClickHandlerWithSound([this] { onGoldChangeClick(); });
  for (int step : kGoldSteps)
    g_newGuideManager->setCheckPoint(step, goldChangeBtn_.get(), "EnchantingPanel", [this] { onGoldChangeClick(); });
  diamondChangeBtn_ = add("btn_blue", "btn_rune_diamond", "m00404", COST_CASH_TYPE, middle + apart, diamondCost_);
  diamondChangeBtn_->setOnClickHandlerWithSound([this] { onDiamondChangeClick(); });
  diamondChangeBtn_->setVisible(forDiamonds);
  diamondCost_->setVisible(forDiamonds);
}

// --- the rune as it is, and as it would be

void EnchantingPanel::refreshRuneInfo() {
  letTap(true);
  // The function for the bar holds its own copy of the rune and so doesn't depend on later changes
  // to rune_.
  expBar_->show(rune_.curLevel, rune_.runeExp, rune_.maxLevel, [rune = rune_](int level) { return rune.need(level); });
  showChoice();
}

// Rune stones only suit some levels.
std::string EnchantingPanel::whyUnfit(const Food& food) const {
  // An empty text means no objection. A stone is judged at the level that the present choice would
  // reach, not at the current one, so the answer can change as food is added.
  Row item = g_dataManager->getItemData(food.entry);
  if (rune_.isFull() || RuneDataHelp::suits(item, equipList_->gain().level)) return "";
  // The upper level shown is arg1 - 1, but no more than the rune allows: with arg1 at 20 and a
  // limit of 15 the text says 15, with arg1 at 10 it says 9.
  return format(getTxt("m00416").c_str(), int(item.integer("arg0")),
                std::min(int(item.integer("arg1")) - 1, rune_.maxRuneLevel));
}

// Brings all that depends on the choice up to date: the bar, the added value, both prices and the
// buttons. It runs when the choice changes, after a refresh and at the end of a rise, so it has to
// undo what an earlier call has set.
void EnchantingPanel::showChoice() {
  LevelGain gain = equipList_->gain();
  bool chosen = gain.taken > 0, rises = chosen && gain.level > rune_.curLevel, full = rune_.isFull();
  expBar_->preview(gain);
  runeValue_->setText(rune_.name + " +" + toText(rune_.value(rune_.curLevel)));
  // Value grows by level, so experience that doesn't reach the next one adds nothing here. With
  // 100 now and 130 at the level to come the text is "+ 30".
  int64_t more = rises ? rune_.value(gain.level) - rune_.value(rune_.curLevel) : 0;
  runeAddValue_->setText("+ " + toText(more));
  // Follows the new width of the value, so it comes after setText(). With the centre at 220 and a
  // width of 200 the addition starts at 340.
  runeAddValue_->setX(runeValue_->x() + runeValue_->width() / 2 + 20);
  promise(*runeAddValue_, more > 0);
  goldCost_->updateNum(chosen ? rune_.goldCost(gain) : 0);
  goldCost_->markIfMissing();
  diamondCost_->updateNum(rune_.diamondCost());
  diamondCost_->markIfMissing();
  diamondChangeBtn_->setEnabled(!full);
  // The old movement is stopped and the size reset first. Otherwise endless actions would pile up,
  // and a button stopped halfway would keep an odd size.
  goldChangeBtn_->stopAllActions();
  goldChangeBtn_->setScale(1);
  if (rises || full) breath(goldChangeBtn_.get(), {.forever = true});
}

// --- what the buttons ask for

void EnchantingPanel::onGoldChangeClick() {
  // A full rune takes no food: at its highest level the player is told of the limit, below it a
  // RISE request goes out without items. A rune that isn't full needs at least one chosen item.
  if (rune_.isFull()) {
    if (rune_.curLevel >= rune_.maxLevel) {
      g_alertManager->popupMsg(rune_.limitText());
      return;
    }
    return send(requestTo(proto::RuneEnchantReq::RISE), *goldChangeBtn_);
  }
  auto choices = equipList_->choices();
  if (choices.empty()) {
    g_alertManager->popupMsg(getTxt("m00413"));
    return;
  }
  // One item that needs a higher level than the hero has is enough to ask first. For a hero of
  // level 30, an item for level 35 brings the question and one for level 30 doesn't.
  bool forLater = std::any_of(choices.begin(), choices.end(), [&](auto& choice) {
    return g_dataManager->getItemData(choice.food.entry).integer("required_level") > hero_->level;
  });
  if (!forLater) return feed();
  MMAlert::show(getTxt("m00419"), {.ok = [this] { feed(); }, .isCancel = true, .target = this});
}

// Reads the choice from the grid again, as the OK may come some time after the tap.
void EnchantingPanel::feed() {
  auto feeding = requestTo(proto::RuneEnchantReq::FEED);
  for (auto& [food, count] : equipList_->choices()) {
    auto& item = *feeding.add_items();
    item.set_refer(food.entry);
    item.set_amount(count);
  }
  send(feeding, *goldChangeBtn_);
}

void EnchantingPanel::onDiamondChangeClick() {
  if (rune_.curLevel >= rune_.maxLevel) {
    g_alertManager->popupMsg(rune_.limitText());
    return;
  }
  std::string price = ClientPlayer::getCostIcon(COST_CASH_TYPE);
  auto cost = createContentNode({{.text = getTxt("m00009"), .fontSize = 26},
                                 {.picture = price, .scale = 0.8f},
                                 {.text = toText(rune_.diamondCost()), .fontSize = 26}});
  auto question = createMMLabel(format(getTxt("m00418").c_str(), rune_.curLevel + 1), 26);
  auto content = make<MMNode>();
  // Places are counted from the middle of the content, so a row 120 wide starts at -60.
  cost->setPosition(-cost->width() / 2, 16);
  question->setPosition(0, -20);
  content->addChild(cost);
  content->addChild(question);
  // Built before the question is shown, so it carries the level that the player was asked about
  // even if rune_ is renewed before he agrees. At level 4 he is asked about level 5, and the
  // request is for that one level.
  auto buying = requestTo(proto::RuneEnchantReq::BUY);
  buying.set_up_level(1);
  MMAlert::show(content,
                {.ok = [this, buying] { send(buying, *diamondChangeBtn_); }, .isCancel = true, .target = this});
}

// Fills in what the three operations share. The part under seen holds the level and experience of
// the snapshot, that is, the state on which the player decided.
proto::RuneEnchantReq EnchantingPanel::requestTo(int operation) const {
  proto::RuneEnchantReq request;
  request.set_op(operation);
  request.set_hero(hero_->entry);
  request.set_idx(rune_.idx);
  request.mutable_seen()->set_level(rune_.curLevel);
  request.mutable_seen()->set_rune_val(int(rune_.runeExp));
  return request;
}

// The reply handler is left empty because onChangeSuccess() already listens for this reply;
// handling it here as well would play the rise twice.
void EnchantingPanel::send(const proto::RuneEnchantReq& request, MMSButton& button) {
  spend<proto::RuneEnchantRes>(button, request, this, {});
}

void EnchantingPanel::onChangeSuccess(const proto::RuneEnchantRes& reply) {
  if (reply.hero() != hero_->entry || reply.rune().idx() != rune_.idx) return;  // of the one that was here before
  // Compares with the old snapshot and so has to stand before rune_ is renewed.
  bool rises = reply.rune().level() > rune_.curLevel;
  equipList_->clearChoice();
  // Read from hero_ and not from the reply, so it counts on the hero having been updated before
  // this listener runs.
  rune_ = RuneInfo(*hero_, rune_.idx);
  letTap(false);
  // The buttons stay locked until the bar has arrived. Only then does showChoice() work out the
  // prices and the preview for the new level.
  expBar_->rise(rune_.curLevel, rune_.runeExp, [this] {
    letTap(true);
    showChoice();
  });
  g_mediaManager->playEffect("rune_exp_up");
  playEffect(*info_, "gem_levelup", "effect", runeIcon_->position(), 5);
  // The value changes at once while the bar is still moving, and the promised addition goes
  // because it is now part of the value.
  runeValue_->setText(rune_.name + " +" + toText(rune_.value(rune_.curLevel)));
  promise(*runeAddValue_, false);
  if (rises) runeValue_->runAction(act::sequence({act::scaleTo(0.25f, 1.2f), act::scaleTo(0.25f, 1)}));
}

}  // namespace zaro
