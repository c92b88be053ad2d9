/*
 * Two dialogs of the hero market: one hires a mercenary for the arena, the other lends the
 * player's own heroes. Both draw from shared session data, g_crossArena and g_heroMarket, and
 * redraw when its event is told, so the requests sent here need no answer handler of their own.
 * The lending dialog switches content_ between the slots and a hero picker; choosing_ holds the
 * slot being filled, or 0 while the slots are shown, and picked_ the heroes marked so far.
 */
#include "features/crossarena/hero_market.h"

#include <algorithm>

#include "model/role_data.h"
#include "proto/asset_type.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/mm_list_view.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kBox{680, 610}, kCard{200, 236};
constexpr Color kName{254, 244, 48}, kHero{119, 254, 53};

// One line of text, diamond icon, amount and closing text; `what` is the key of that last text.
Ref<Node> priceQuestion(int64_t diamonds, const char* what) {
  return createContentNode({{.text = getTxt("m00009")},
                            {.picture = ClientPlayer::getCostIcon(COST_CASH_TYPE), .scale = 0.8f},
                            {.text = toText(diamonds)},
                            {.text = getTxt(what)}});
}

// --- for hire

void KFArenaHireHeroPanel::ctor(std::function<void(const proto::BattlefieldMercenary&)> chosen) {
  // Called without a check when a card is tapped, so it must not be empty.
  chosen_ = std::move(chosen);
  MMDialog::ctor(kBox, getTxt("c00045"));
  // Three cards of 200 make a list 600 wide, which leaves 40 on either side of the box.
  list_ = createListView((kBox.width - 3 * kCard.width) / 2, 104, 3 * kCard.width, kBox.height - 104 - 90);
  list_->setRowNum(3);
  list_->setCellSize(kCard);
  addChild(list_);
  refreshBtn_ =
      add_btn(g_load_ui + "btn/btn_green.png", "btn_refresh_hire", kBox.width / 2, 60, this, getTxt("c00046"));
  refreshBtn_->setOnClickHandlerWithSound([this] { askForOthers(); });
  price_ = make<ResIconNum>(COST_CASH_TYPE, 0);
  price_->setPosition(kBox.width / 2 + 106, 43);
  addChild(price_);
  addEventListener(CROSS_ARENA_TOLD, this, &KFArenaHireHeroPanel::reload);
  reload();
}

// Rebuilds the list from the arena's current data, at the start and after each CROSS_ARENA_TOLD.
void KFArenaHireHeroPanel::reload() {
  auto& offered = (*g_crossArena)->mercenaries();
  std::vector<proto::BattlefieldMercenary> shown(offered.begin(), offered.end());
  auto hired = std::find_if(shown.begin(), shown.end(),
                            [](auto& hero) { return hero.status() == proto::BattlefieldMercenary::HIRED; });
  // Once somebody is hired, only he is offered. The list in braces holds its own copy before the
  // assignment destroys the elements that `hired` points into.
  if (hired != shown.end()) shown = {proto::BattlefieldMercenary(*hired)};
  list_->reloadByData(shown, [this](const proto::BattlefieldMercenary& hero, int index) {
    constexpr float middle = kCard.width / 2;
    auto card = make<MMNode>();
    card->setContentSize(kCard);
    auto ground = add_btn(g_load_ui + "kfarena_hire_hero_bg.png", "hire_hero_" + toText(index + 1), middle,
                          kCard.height / 2, card.get());
    // The hero is captured by value, because the list it comes from is gone when reload() returns.
    ground->setOnClickHandlerWithSound([this, hero] {
      close();
      chosen_(hero);
    });
    add_txt(20, hero.nickname(), middle, 208, card.get(), {.maxWidth = 160});
    auto portrait = make<MMHeroItem>(HeroFace(hero.entry(), hero.quality(), hero.star(), hero.level()));
    portrait->showLevel(hero.level());
    portrait->setScale(0.9f);
    portrait->setPosition(middle, 126);
    card->addChild(portrait);
    bool isPaid = hero.status() == proto::BattlefieldMercenary::HIRED;
    // A hero already hired costs nothing more, so his card shows 0.
    int64_t due = isPaid ? 0 : hero.price();
    auto price = createContentNode({{.picture = ClientPlayer::getCostIcon(COST_COIN_TYPE), .scale = 0.5f, .gap = 4},
                                    {.text = toText(due), .fontSize = 22, .color = kName}});
    price->setAnchor(0.5f, 0.5f);
    price->setPosition(middle, 36);
    card->addChild(price);
    return card;
  });
  // The price of other mercenaries comes with the same data and may differ after each refresh.
  price_->updateNum((*g_crossArena)->diamond());
}

void KFArenaHireHeroPanel::askForOthers() {
  int64_t price = (*g_crossArena)->diamond();
  // Runs after the player has agreed. The check uses the price he was shown, even if new data
  // arrives while the question is open.
  auto ask = [this, price] {
    if (!canPay(COST_CASH_TYPE, price)) return;
    proto::RefreshMercenariesReq request;
    request.set_module(1);
    spend<proto::RefreshMercenariesRes>(*refreshBtn_, request, this, {});
  };
  MMAlert::show(priceQuestion(price, "m00011"), {.ok = ask, .isCancel = true, .target = this});
}

// Text for the hiring question, laid out around its own zero point, so the caller places its
// middle.
Ref<Node> KFArenaHireHeroPanel::getMsgNode(const proto::BattlefieldMercenary& hired) {
  auto text = make<Node>();
  Ref<Node> lines[] = {createContentNode({{.text = getTxt("m00009")},
                                          {.picture = ClientPlayer::getCostIcon(COST_COIN_TYPE), .scale = 0.8f},
                                          {.text = toText(hired.price()), .color = kName}}),
                       createContentNode({{.text = getTxt("m00014")},
                                          {.text = hired.nickname(), .color = kName},
                                          {.text = getTxt("m00013")},
                                          {.text = RoleData::getHeroName(hired.entry()), .color = kHero}}),
                       createSprite(g_load_ui + "train_line.png"), createMMLabel(getTxt("m00012"), 24)};
  // Heights of the four lines from top to bottom; the loop runs over this array, so it must not
  // grow longer than `lines`.
  constexpr float places[] = {66, 24, -6, -36};
  for (size_t i = 0; i < std::size(places); ++i) {
    lines[i]->setAnchor(0.5f, 0.5f);
    lines[i]->setPosition(0, places[i]);
    text->addChild(lines[i]);
  }
  return text;
}

// --- to lend

void KFArenaRentHeroPanel::ctor() {
  MMDialog::ctor(kBox, getTxt("m00016"));
  const ClientPlayer& player = g_roleData->player;
  for (auto& row : g_dataManager->getWholeTable("mercenarise_info")) {
    // Either condition is enough: with vip_need 3 and level_need 50, a player at level 50 without
    // vip may use the slot. This is worked out once, when the dialog opens.
    confTable_.push_back({int(row.integer("entry")),
                          row.integer("vip_need") <= player.vip || row.integer("level_need") <= player.level, row});
  }
  std::stable_sort(confTable_.begin(), confTable_.end(),
                   [](auto& a, auto& b) { return a.conf.integer("idx") < b.conf.integer("idx"); });
  count_ = add_txt(24, "", kBox.width / 2, 496, this, {.color = C3_GOLD});
  addEventListener(HERO_MARKET_TOLD, this, &KFArenaRentHeroPanel::refreshData);
  refreshData();
}

// Takes over the market's state and decides whether the view may change with it.
void KFArenaRentHeroPanel::refreshData() {
  auto& rent = (*g_heroMarket)->rent();
  rent_.clear();
  // Keeps only slots with a hero whom the player still owns. makeSlot relies on this when it uses
  // the hero without a null check.
  std::copy_if(rent.begin(), rent.end(), std::back_inserter(rent_),
               [](auto& slot) { return slot.hero() && g_roleData->getHeroByEntry(slot.hero()); });
  auto isOut = [this](int hero) {
    return std::ranges::any_of(rent_, [hero](auto& rent) { return rent.hero() == hero; });
  };
  // The picker stays while its slot is free and none of the marked heroes is out. With hero 7
  // marked, news about hero 9 leaves it open, while news that 7 is lent leads back to the slots;
  // that is also how a successful sendOut ends.
  if (choosing_ && !rentOf(choosing_) && std::ranges::none_of(picked_, isOut)) return;  // the player is still choosing
  showSlots();
}

// Null for a free slot. The pointer leads into rent_ and is good only until the next refreshData.
const proto::HeroRentInfo* KFArenaRentHeroPanel::rentOf(int slot) const {
  auto found = std::find_if(rent_.begin(), rent_.end(), [slot](auto& rent) { return rent.entry() == slot; });
  return found == rent_.end() ? nullptr : &*found;
}

void KFArenaRentHeroPanel::showSlots() {
  // Going back to the slots drops all marks, so the next picker starts with none.
  picked_.clear();
  choosing_ = 0;
  if (content_) content_->removeFromParent();
  content_ = make<Node>();
  addChild(content_);
  count_->setText(format(getTxt("m00015").c_str(), int(rent_.size())));
  // Centres the row: three slots with a step of 208 stand at 132, 340 and 548 in the 680 wide box.
  float step = kCard.width + 8, left = kBox.width / 2 - step * float(confTable_.size() - 1) / 2;
  for (size_t i = 0; i < confTable_.size(); ++i) {
    auto slot = makeSlot(confTable_[i]);
    slot->setAnchor(0.5f, 0.5f);
    slot->setPosition(left + step * float(i), 262);
    content_->addChild(slot);
  }
}

// A slot has three faces: lent, free to use, or locked. Lent is tested first, so a hero who is out
// can be called back whatever the slot's conditions say.
Ref<Node> KFArenaRentHeroPanel::makeSlot(const Slot& slot) {
  constexpr Size size{200, 400};
  constexpr float middle = size.width / 2;
  const proto::HeroRentInfo* rent = rentOf(slot.entry);
  auto card =
      createScale9Sprite(g_load_ui + (rent ? "kfarena_rent_hero_item_red.png" : "kfarena_rent_hero_item_normal.png"),
                         {30, 30, 30, 30}, size);
  auto text = [&](const std::string& text, float y, Color color) {
    add_txt(22, text, middle, y, card.get(), {.dimensions = {170, 0}, .hAlign = HAlign::Center, .color = color});
  };
  if (rent) {
    int entry = slot.entry;
    const ClientHero& own = *g_roleData->getHeroByEntry(rent->hero());
    auto hero = make<MMHeroItem>(own);
    hero->showLevel(own.level);
    hero->setPosition(middle, 310);
    card->addChild(hero);
    text(getTxt("m00018"), 216, C3_WHITE2);
    auto gold = make<ResIconNum>(COST_COIN_TYPE, rent->incoming(), 22.f);
    // Moved left by half its width to centre it, which depends on the number and so can't be a
    // constant.
    gold->setPosition(middle - gold->width() / 2, 170);
    gold->label().setColor(kName);
    card->addChild(gold);
    std::string since = getTimeStr6(rent->rent_time());  // nothing in the first minute
    text(getTxt("m00019") + (since.empty() ? getTxt("c00161") : since), 134, C3_GREEN);
    auto back = add_btn(g_load_ui + "btn/btn_green.png", "btn_call_back_" + toText(entry), middle, 52, card.get(),
                        getTxt("c00227"));
    // The handler gets a plain pointer: a Ref to the button inside its own handler would keep the
    // button alive for good.
    back->setOnClickHandlerWithSound([this, back = back.get(), entry] { callBack(*back, entry); });
  } else if (slot.usable) {
    auto add = add_btn(g_load_ui + "gameBigerAddBtn.png", "btn_rent_" + toText(slot.entry), middle, 236, card.get());
    add->setOnClickHandlerWithSound([this, entry = slot.entry] { showPicker(entry); });
    breath(add.get(), {.forever = true, .scale = 1.1f});
    text(getTxt("m00017"), 150, C3_WHITE);
  } else {
    add_img(g_load_ui + "lock.png", "", middle, 320, card.get());
    auto plate = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, {size.width - 16, 84});
    plate->setPosition(middle, 236);
    card->addChild(plate);
    text(format(getTxt("m00026").c_str(), int(slot.conf.integer("vip_need")), int(slot.conf.integer("level_need"))),
         236, C3_WHITE2);
    auto pay = add_btn(g_load_ui + "btn/btn_green.png", "", middle, 52, card.get(), getTxt("m00027"));
    pay->setOnClickHandlerWithSound([] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); });
  }
  return card;
}

// Replaces the slots with the heroes who aren't lent yet, highest level first. It expects content_
// to be there, as it is reached from a slot.
void KFArenaRentHeroPanel::showPicker(int slot) {
  choosing_ = slot;
  content_->removeFromParent();
  content_ = make<Node>();
  content_->setContentSize(kBox);
  addChild(content_);
  // A copy of the list, so that erasing and sorting leave the player's own order alone.
  auto heroes = g_roleData->heroes;
  std::erase_if(heroes, [this](auto& hero) {
    return std::any_of(rent_.begin(), rent_.end(), [&](auto& rent) { return rent.hero() == hero->entry; });
  });
  std::stable_sort(heroes.begin(), heroes.end(), [](auto& a, auto& b) { return a->level > b->level; });
  offered_.clear();
  // Remembers the order shown, in which sendOut names the heroes.
  for (auto& hero : heroes) offered_.push_back(hero->entry);
  constexpr float cell = 150;
  auto list = createListView((kBox.width - 4 * cell) / 2, 104, 4 * cell, 370);
  list->setRowNum(4);
  list->setCellSize({cell, cell});
  list->reloadByData(heroes, [this](const Ref<ClientHero>& hero, int) {
    auto card = make<Node>();
    card->setContentSize({cell, cell});
    auto portrait = make<MMHeroItem>(*hero);
    portrait->showLevel(hero->level);
    portrait->setPosition(cell / 2, cell / 2);
    card->addChild(portrait);
    auto touch = createTransparentButton(cell / 2, cell / 2, 131, 131);
    touch->setName("rent_hero_" + toText(hero->entry));
    touch->setOnClickHandlerWithSound(
        [this, entry = hero->entry, portrait = portrait.get()] { pick(entry, *portrait); });
    card->addChild(touch);
    return card;
  });
  content_->addChild(list);
  auto ok = addAnswers(*content_, {120, 60}, {"btn_rent_ok", getTxt("c00031")},
                       {"btn_rent_cancel", getTxt("f00014"), [this] { showSlots(); }});
  ok->setOnClickHandlerWithSound([this, ok = ok.get(), slot] { sendOut(*ok, slot); });
}

// Marks a hero, or takes the mark off at a second tap; picked_ and the look of the card must
// change together.
void KFArenaRentHeroPanel::pick(int hero, MMHeroItem& card) {
  constexpr int kMark = 1;
  if (auto at = std::find(picked_.begin(), picked_.end(), hero); at != picked_.end()) {
    picked_.erase(at);
    card.dark(false);
    card.childByTag(kMark)->removeFromParent();
    return;
  }
  size_t usable = size_t(std::count_if(confTable_.begin(), confTable_.end(), [](auto& slot) { return slot.usable; }));
  // Lent and marked heroes together may not exceed the usable slots: with three usable and one
  // lent, two can be marked and the third tap only brings the message.
  if (rent_.size() + picked_.size() >= usable) {
    g_alertManager->popupMsg(getTxt("m00024"));
    return;
  }
  picked_.push_back(hero);
  card.dark(true);
  auto mark = createSprite(g_load_ui + "btn/ui_checkBox_bg1.png", card.width() / 2, card.height() / 2);
  mark->setTag(kMark);
  card.addChild(mark, 10);
}

// One hero goes where the player tapped, several to the free places in their order.
void KFArenaRentHeroPanel::sendOut(MMSButton& button, int slot) {
  // Confirming without a choice works like cancelling and sends nothing.
  if (picked_.empty()) return showSlots();
  proto::HeroRentOutReq request;
  // Goes through offered_, not picked_, so the heroes are sent in the order of the list and not of
  // the taps.
  for (int hero : offered_)
    if (std::ranges::count(picked_, hero)) request.add_hero(hero);
  if (picked_.size() == 1) {
    request.add_entry(slot);
  } else {
    for (auto& place : confTable_) {
      // Stops at one place for each hero. With slots 1, 2 and 3 usable and 2 taken, two heroes get
      // 1 and 3, whichever slot was tapped.
      if (place.usable && !rentOf(place.entry) && request.entry_size() < request.hero_size())
        request.add_entry(place.entry);
    }
  }
  spend<proto::HeroRentOutRes>(button, request, this, {});
}

// The slot is freed on screen only when the market's data is told anew; until then the card stays
// as it is.
void KFArenaRentHeroPanel::callBack(MMSButton& button, int slot) {
  proto::HeroCallbackReq request;
  request.set_entry(slot);
  spend<proto::HeroCallBackRes>(button, request, this, {});
}

}  // namespace zaro
