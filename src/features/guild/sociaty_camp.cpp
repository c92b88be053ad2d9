/*
 * Shows the guild's camp on two tabs: the player's own slots, where he sends heroes and calls them
 * back, and the mercenaries of all members. The data lives in g_guild: a tab asks for its part,
 * and the lists are filled when GUILD_CAMP_TOLD or GUILD_MERCENARIES_TOLD arrives. Sending goes
 * from a free slot through the hero selector and a question to the request; calling back first
 * asks for fresh earnings and then shows them in a question. The replies to both requests are not
 * handled here, so the slots change only when the camp is told again.
 */
#include "features/guild/sociaty_camp.h"

#include <algorithm>

#include "features/guild/own_guild.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/role_open.h"
#include "widgets/alert_manager.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/hero_cell.h"
#include "widgets/list_refresh.h"
#include "widgets/mm_alert.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kWindow{1040, 604}, kSlot{920, 186}, kCard{234, 214};

Ref<MMHeroItem> createHead(const proto::Mercenary& hero, float scale) {
  auto head = make<MMHeroItem>(HeroFace(hero.entry(), hero.hero_quality(), hero.hero_star()));
  head->showLevel(hero.hero_level());
  head->setScale(scale);
  return head;
}

// The variable is in seconds, so 1800 gives 30. recall() multiplies by 60 again to compare with
// the server's clock.
int64_t leastStay() { return g_dataManager->getVariableInt("MERCENARIES_LEAST_STAY") / 60; }  // minutes

// From seconds to whole hours: 86400 gives 24.
int64_t paidStay() { return g_dataManager->getVariableInt("MERCENARIES_PAID_STAY") / 3600; }  // hours

ContentItem coin() { return {.picture = g_load_ui + "img/costIcon1.png", .scale = 0.8f, .gap = 6}; }

// --- an own slot, free or taken

class SociatyCampSelfRender : public MMWidget {
 public:
  void ctor(int number) {
    setContentSize(kSlot);
    setName("camp_slot_" + toText(number));
    auto ground = createScale9Sprite(g_load_ui + "socialcamp_myhero_bg.png", {30, 30, 30, 30},
                                     {kSlot.width, kSlot.height - 10}, {0, 0});
    ground->setY(5);
    addChild(ground);
  }

  // Fills an empty slot. Either this or showHero() is called once on a new slot, since both only
  // add children and remove nothing.
  void showFree(std::function<void()> choose) {
    const float middle = kSlot.height / 2;
    auto button = add_btn(g_load_ui + "sociaty/sociaty_start_btn_yaoqing.png", "btn_send", 110, middle, this);
    auto plus =
        createSprite(g_load_ui + "sociaty/sociaty_start_btn_yaoqing2.png", button->width() / 2, button->height() / 2);
    button->addChild(plus);
    breath(plus.get(), {.forever = true, .scale = 0.9f});
    button->setOnClickHandlerWithSound(std::move(choose));
    auto invitation =
        add_txt(28, getTxt("p00101"), 200, middle + 20, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    // Widens the touch area so that a tap on the invitation counts as one on the button. The sum
    // is the label's right end measured from the button's left edge: with a label 150 wide and a
    // button 100 wide it is 200 + 150 - 110 + 50 = 290.
    float right = invitation->x() + invitation->width() - button->x() + button->width() / 2;
    button->setTouchRect({0, 0, right, button->height()});
    add_txt(24, getTxt("p00102"), 200, middle - 22, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  }

  // Fills a taken slot with the hero, three rows of figures and the button that calls him back.
  void showHero(const proto::Mercenary& hero, std::function<void()> recall) {
    auto head = createHead(hero, 1);
    head->setPosition(110, kSlot.height / 2);
    addChild(head);
    add_txt(26, getHeroName(hero.entry(), hero.hero_quality()), 210, 148, this,
            {.anchor = {0, 0.5f}, .color = getHeroColor(hero.hero_quality())});
    float y = 112;
    // Puts the label before the value and moves y down by 36 for the next row, so the rows lie at
    // 112, 76 and 40 in the order of the calls.
    auto row = [&](const char* key, std::vector<ContentItem> value) {
      value.insert(value.begin(), {.text = getTxt(key), .color = C3_WHITE2, .gap = 8});
      auto line = createContentNode(value);
      line->setAnchor(0, 0.5f);
      line->setPosition(210, y);
      addChild(line);
      y -= 36;
    };
    auto green = [](const std::string& text) { return ContentItem{.text = text, .color = C3_GREEN}; };
    std::vector<ContentItem> stay{green(getTimeStr2_2(hero.rent_time()))};
    // For a hero who is full, the time is replaced by a red text that names the paid hours.
    if (hero.full()) stay = {{.text = getTxt("guild_camp_full", paidStay()), .color = C3_RED1}};
    row("c00263", stay);
    // Both incomes are shown as one sum, widened to 64 bits first so that adding them cannot
    // overflow an int. askToRecall() lists them apart.
    row("c00262", {coin(), green(toText(int64_t(hero.incoming()) + hero.rent_incoming()))});
    row("c00261", {green(toText(hero.rent_day_count()) + "/" + g_dataManager->getVariables("MERCENARIES_RENT_TIMES"))});
    auto button =
        add_btn(g_load_ui + "btn_blue.png", "btn_recall", kSlot.width - 130, kSlot.height / 2, this, getTxt("c00264"));
    button->setOnClickHandlerWithSound(std::move(recall));
  }
};

// --- a mercenary of the guild

class SociatyCampHeroRender : public MMWidget {
 public:
  void ctor(const proto::Mercenary& hero, std::function<void(MMSButton&)> inspect) {
    setContentSize(kCard);
    const float middle = kCard.width / 2;
    auto card = createButton(g_load_ui + "sociaty_card.png", "", {middle, kCard.height / 2}, "camp_hero");
    card->setMargins({30, 30, 30, 30});
    card->setContentSize({kCard.width - 12, kCard.height - 10});
    card->setCoolTime(5);
    // The handler keeps a plain pointer to the button that owns it. A Ref here would make the
    // button hold itself and never be freed.
    card->setOnClickHandlerWithSound([inspect = std::move(inspect), card = card.get()] { inspect(*card); });
    addChild(card);
    // An entry without a renter's name is shown under the player's own nickname.
    add_txt(22, hero.renter_name().empty() ? g_roleData->player.nickname : hero.renter_name(), middle,
            kCard.height - 30, this, {.maxWidth = 190});
    auto head = createHead(hero, 0.85f);
    head->setPosition(middle, 110);
    addChild(head);
    add_txt(22, getTxt("m00414") + toText(hero.hero_ability()), middle, 28, this,
            {.color = C3_YELLOW_GOLD, .maxWidth = 200});
  }
};

// --- whom to send

class SociatyCampHeroSelector : public MMDialog {
 public:
  void ctor(const std::vector<Ref<ClientHero>>& heroes, std::function<void(int entry)> chosen) {
    constexpr Size size{960, 620}, cell{HeroCell::kSize.width + 8, HeroCell::kSize.height + 8};
    MMDialog::ctor(size, getTxt("c00045"));
    auto list = createListView((size.width - 2 * cell.width) / 2, 30, 2 * cell.width, size.height - 120);
    list->setCellSize(cell);
    list->setRowNum(2);
    addChild(list);
    // Each button copies the callback and the hero's entry, so a click needs neither the list of
    // heroes nor this function's arguments.
    list->reloadByData(heroes, [chosen](const Ref<ClientHero>& hero, int index) {
      auto card = make<HeroCell>(*hero);
      auto button = createButton(g_load_ui + "zaro_rolePanelUI/HeroListPanelBg1.png", "",
                                 {card->width() / 2, card->height() / 2}, "camp_choose_" + toText(index));
      button->setPressScale(1.02f);
      button->showAlert(hero->checkIsHadTake(), Vec2{card->width() - 12, card->height() - 12});
      button->setOnClickHandlerWithSound([chosen, entry = hero->entry] { chosen(entry); });
      // The button lies behind the cell's own contents and serves as its background.
      card->addChild(button, -1);
      return card;
    });
  }
};

}  // namespace

// --- the screen

void SociatyCampUI::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("c00268"));
  self_ = createListView((kWindow.width - kSlot.width) / 2, 90, kSlot.width, 390);
  self_->setCellSize(kSlot);
  addChild(self_);
  heros_ = createListView((kWindow.width - 4 * kCard.width) / 2, 34, 4 * kCard.width, 446);
  heros_->setCellSize(kCard);
  heros_->setRowNum(4);
  addChild(heros_);
  note_ = add_txt(22, getTxt("p00104", leastStay(), paidStay()), kWindow.width / 2, 58, this, {.color = C3_WHITE2});
  none_ = add_txt(28, getTxt("x04020"), kWindow.width / 2, 260, this, {.color = C3_WHITE2});
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int tab, int) { select(tab); });
  auto tab = [this](const char* key, float x) { tabs_->addTab(createTab(key), x, kWindow.height - 66); };
  tab("c00269", 140);
  tab("c00270", 300);
  addChild(tabs_);
  addEventListener(GUILD_CAMP_TOLD, this, &SociatyCampUI::updateSelf);
  addEventListener(GUILD_MERCENARIES_TOLD, this, &SociatyCampUI::updateHeros);
  // Comes after the lists, texts and listeners, because select() uses the first two and its
  // request is answered through the last.
  tabs_->setSelectIndex(1);
  schedule([] { g_guild->camp.ask({}, true); }, 60);  // their gold grows by the minute
}

// Tab 1 is the player's own camp, any other the guild's mercenaries. Each switch asks for the data
// of the tab it shows.
void SociatyCampUI::select(int tab) {
  bool own = tab == 1;
  self_->setVisible(own);
  note_->setVisible(own);
  heros_->setVisible(!own);
  // Hidden on every switch. Only updateHeros() can tell whether the list is empty, and shows the
  // text again if so.
  none_->setVisible(false);
  if (own) g_guild->camp.ask();
  else g_guild->mercenaries.ask();
}

void SociatyCampUI::updateSelf() {
  auto& rents = g_guild->camp->rents();
  // The red point is worked out anew each time the camp is told: it is on while at least one hero
  // is full, and goes out once none is.
  g_roleData->btnDataManager.updateBtnDataHdr(
      RedPointOf::GuildCamp, std::any_of(rents.begin(), rents.end(), [](auto& rent) { return rent.full(); }));
  // Positions count from 0 and slot names from 1, so position 0 becomes camp_slot_1. A position
  // that no mercenary holds yields a free slot.
  auto slotAt = [this](int pos) {
    auto slot = make<SociatyCampSelfRender>(pos + 1);
    for (auto& rent : g_guild->camp->rents()) {
      if (rent.pos() == pos) {
        // The mercenary is captured by value, since the camp's reply may be replaced by a newer
        // one before the player clicks.
        slot->showHero(rent, [this, rent] { recall(rent); });
        return slot;
      }
    }
    slot->showFree([this, pos] { createHeroSelector(pos); });
    return slot;
  };
  self_->load(int(g_dataManager->getVariableInt("MERCENARIES_SLOTS")), slotAt, false);
}

void SociatyCampUI::updateHeros() {
  auto& rents = g_guild->mercenaries->rents();
  std::vector<proto::Mercenary> heroes(rents.begin(), rents.end());
  // Strongest first. Those of equal ability keep the order in which the server sent them.
  std::stable_sort(heroes.begin(), heroes.end(), [](auto& a, auto& b) { return a.hero_ability() > b.hero_ability(); });
  // The answer may come after the player has gone back to the first tab, where this text must not
  // appear; hence the check of the tab.
  none_->setVisible(heroes.empty() && tabs_->getSelectIndex() == 2);
  refreshList(*heros_, heroes, [this](const proto::Mercenary& hero, int) {
    return make<SociatyCampHeroRender>(hero, [this, hero](MMSButton& button) { inspect(button, hero); });
  });
}

// --- sending and calling back

void SociatyCampUI::createHeroSelector(int pos) {
  std::vector<Ref<ClientHero>> heroes;
  auto& rents = g_guild->camp->rents();
  for (auto& hero : g_roleData->heroes) {
    // A hero who already serves in any slot is left out. He is recognised by his entry.
    if (std::none_of(rents.begin(), rents.end(), [&](auto& rent) { return rent.entry() == hero->entry; }))
      heroes.push_back(hero);
  }
  // Negated values put the higher ones first, and each field decides only when those before it are
  // equal. Level 50 with quality 3 thus comes before level 49 with quality 5, as -50 < -49. The
  // entry, not negated, settles full ties.
  auto rank = [](const Ref<ClientHero>& hero) {
    return std::tuple(-hero->level, -hero->quality, -hero->star, -hero->ability, -hero->xp, hero->entry);
  };
  std::sort(heroes.begin(), heroes.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });
  // The selector stays open under the question, so a player who cancels can choose another hero.
  // send() closes it.
  auto selector = make<SociatyCampHeroSelector>(heroes, [this, pos](int hero) {
    MMAlert::show(getTxt("guild_camp_send", leastStay()),
                  {.ok = [this, pos, hero] { send(pos, hero); }, .isCancel = true, .target = this});
  });
  selector->setName("camp_selector");
  selector->show(*this);
}

void SociatyCampUI::send(int pos, int hero) {
  // Found by the name that createHeroSelector() gave it; the two strings must stay equal.
  if (auto* selector = childByName<MMDialog>("camp_selector")) selector->close();
  proto::SendMercenaryReq request;
  request.set_entry(hero);
  request.set_pos(pos);
  g_socketManager->request<proto::SendMercenaryRes>(request, this, {});
}

// The question tells what he has earned by now.
void SociatyCampUI::recall(const proto::Mercenary& mercenary) {
  // Here rent_time is the moment of sending, in seconds. With a least stay of 30 minutes, a hero
  // sent 1200 seconds ago is refused, as 1200 < 1800.
  if (g_timeManager->getTime() - mercenary.rent_time() < leastStay() * 60)
    return g_alertManager->floatMsg(getTxt("guild_camp_stay", leastStay()), C3_YELLOW);
  // The player may leave the screen before the answer comes, so it is held weakly and checked.
  // Only the entry is passed on, because the amounts in this copy may be out of date by then.
  g_guild->camp.ask([screen = Weak<SociatyCampUI>(this), hero = mercenary.entry()] {
    if (screen) screen->askToRecall(hero);
  });
}

void SociatyCampUI::askToRecall(int hero) {
  auto& rents = g_guild->camp->rents();
  auto rent = std::find_if(rents.begin(), rents.end(), [&](auto& one) { return one.entry() == hero; });
  // The fresh data may no longer hold the hero; then there is nothing to ask about.
  if (rent == rents.end()) return;
  auto lines = make<MMNode>();
  lines->setContentSize({300, 130});
  float y = 110;
  // Adds one line and moves y down by 44, giving 110, 66 and 22 within the height of 130. The coin
  // is put only before amounts of gold, not before the number of hirings.
  auto line = [&](const char* key, bool gold, int amount) {
    std::vector<ContentItem> items{{.text = getTxt(key), .gap = 6}};
    if (gold) items.push_back(coin());
    items.push_back({.text = toText(amount), .color = C3_GREEN});
    auto content = createContentNode(items);
    content->setAnchor(0, 0.5f);
    content->setPosition(30, y);
    lines->addChild(content);
    y -= 44;
  };
  line("c00265", true, rent->incoming());
  line("c00266", false, rent->rent_count());
  line("c00267", true, rent->rent_incoming());
  auto callBack = [this, hero] {
    proto::RecallMercenaryReq request;
    request.set_entry(hero);
    g_socketManager->request<proto::RecallMercenaryRes>(request, this, {});
  };
  MMAlert::show(lines, {.ok = callBack, .isCancel = true, .target = this});
}

// Asks for the one hero of that member and opens the hero screen with the first in the reply. An
// empty reply opens nothing.
void SociatyCampUI::inspect(MMSButton& button, const proto::Mercenary& mercenary) {
  proto::MemberHeroesReq request;
  request.set_player_id(mercenary.renter_id());
  request.add_heroes(mercenary.entry());
  spend<proto::MemberHeroesRes>(button, request, this, [](const proto::MemberHeroesRes& reply) {
    if (reply.heroes().empty()) return;
    auto hero = make<ClientHero>(reply.heroes(0));
    hero->cannot = true;
    g_functionType->openUIById(FunctionType::HERO_TYPE, RoleOpen{.hero = hero});
  });
}

}  // namespace zaro
