// What a player does with heroes, by taps, against the development server.
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "features/heroes/role_equip_panel.h"
#include "model/hero_order.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/open/role_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Plays the screens of the heroes by taps and compares the client's data before and after.
// openHero() logs in and opens the first hero's screen. Things given on the server reach the
// client only with a later answer or heartbeat, so give() is followed by some question or by a
// longer wait before the client can use them. One test changes the client's data alone, since it
// checks a calculation that needs no server. The others cover equipment, stars, skills, summoning,
// the list, and fingers or links that misbehave.
class HeroesTest : public GameTest {
 protected:
  ClientHero& openHero(const std::string& player = "mid") {
    login(player);
    Ref<ClientHero> hero = heroesInOrder().front();
    g_functionType->openUIById(FunctionType::HERO_TYPE, RoleOpen{.hero = hero});
    play(1);
    return *hero;
  }
  // On the server, as a player would have got it.
  void give(int item, int64_t amount) {
    int64_t id = g_roleData->player.id;
    // Runs inside the server's own turn, and the player is looked up there by his number.
    server_->perform([&] { server_->players().find(id)->give(ITEM_TYPE, amount, item); });
  }
};

TEST_F(HeroesTest, OneKeyEquipsAllThatThereIsAndSixThingsLeadToTheNextQuality) {
  ClientHero& hero = openHero();
  int quality = hero.quality, ability = hero.ability;
  // The plan is made before the tap, to know which piece will leave the bag. A cost of 0 means
  // that nothing has to be combined for it.
  OneKeyEquip plan = planOneKeyEquip(hero);
  ASSERT_FALSE(plan.pieces.empty());
  EXPECT_EQ(plan.cost, 0);
  int item = plan.pieces[0].item;
  int64_t had = g_roleData->getItemNum(item);
  step("tap ROLE_UI_JINGHUA_BTN");
  play(2);
  EXPECT_LT(g_roleData->getItemNum(item), had) << "what is worn is in the bag no more";
  // No place is empty after the first tap. The second tap uses up the six things for the next
  // quality, so afterwards six places are empty again.
  EXPECT_EQ(std::count(hero.items.begin(), hero.items.end(), 0), 0);
  step("tap ROLE_UI_JINGHUA_BTN");
  step("wait btn_success_ok");
  EXPECT_GT(hero.quality, quality);
  EXPECT_GT(hero.ability, ability);
  EXPECT_EQ(std::count(hero.items.begin(), hero.items.end(), 0), 6);
  play(5);
  step("tap btn_success_ok");
  step("gone btn_success_ok");
}

TEST_F(HeroesTest, AStarTakesSoulStonesAndGold) {
  ClientHero& hero = openHero();
  int star = hero.star, stone = int(g_dataManager->getRow("hero_info", hero.entry, "entry").integer("item"));
  int64_t stones = g_roleData->getItemNum(stone);
  // Noted before the step, because the number needed belongs to the present star.
  int64_t needed = g_roleData->getNeededSouls(stone);
  int64_t gold = g_roleData->player.gold;
  ASSERT_GE(stones, needed);
  step("tap ROLE_TAB_3");
  step("gone ROLE_UPSTAR_UP_BTN");  // that page only tells
  step("tap ROLE_TAB_1");
  step("tap ROLE_UPSTAR_UP_BTN");
  play(1);
  step("tap 确定");
  step("wait btn_success_ok");
  EXPECT_EQ(hero.star, star + 1);
  EXPECT_EQ(g_roleData->getItemNum(stone), stones - needed);
  EXPECT_EQ(g_roleData->player.gold,
            gold - g_dataManager->getVariableInt("HERO_STAR_UP_COST_" + std::to_string(star + 1)));
}

TEST_F(HeroesTest, ASkillCostsWhatItsRowSaysAndASecondTapOffersAllLevels) {
  ClientHero& hero = openHero();
  step("tap ROLE_TAB_2");
  play(1);
  // Reads the row anew each time: a higher level is another entry, which then stands in
  // hero.spells[0].
  auto spell = [&] { return g_dataManager->getRow("spell_info", hero.spells[0], "entry"); };
  int64_t level = spell().integer("level"), gold = g_roleData->player.gold;
  step("tap ROLEUI_SKILL_ADD1");
  play(0.2f);
  EXPECT_EQ(spell().integer("level"), level + 1);
  // The price is that of the row reached, not of the one before, as spell() already finds the new
  // level here.
  EXPECT_EQ(g_roleData->player.gold, gold - spell().integer("upgrade_cost"));
  // The second tap raises nothing and brings up the offer of all levels, so the level must stay
  // where it was.
  step("tap ROLEUI_SKILL_ADD1");
  play(0.2f);
  EXPECT_EQ(spell().integer("level"), level + 1);
  step("tap ROLEUI_SKILL_UPBTN1");
  play(0.5f);
  step("tap 确定");
  play(1);
  EXPECT_EQ(spell().integer("level"), hero.level);  // as far as the hero's level allows
}

TEST_F(HeroesTest, TheSecondTapOffersAllLevelsAlsoOnASlowLink) {
  ClientHero& hero = openHero();
  step("tap ROLE_TAB_2");
  play(1);
  int spell = hero.spells[0];
  step("server delay 0.4");
  step("tap ROLEUI_SKILL_ADD1");
  step("tap ROLEUI_SKILL_ADD1");
  // The answer is still on its way, so the skill hasn't changed yet, but the offer must be there
  // already. After the delay exactly one level has been gained, the next one of the old row.
  EXPECT_EQ(hero.spells[0], spell);
  EXPECT_TRUE(isShown("ROLEUI_SKILL_UPBTN1"));
  play(0.8f);
  EXPECT_EQ(g_dataManager->getRow("spell_info", spell, "entry").integer("next"), hero.spells[0]);
}

// One finger rests on something, another taps elsewhere, the first lifts, and what has opened is answered.
TEST_F(HeroesTest, TwoFingersBreakNothing) {
  openHero();
  // What he can wear must be combined first.
  Ref<ClientHero> hero = heroesInOrder().front();
  ASSERT_FALSE(planOneKeyEquip(*hero).pieces.empty());
  auto [slot, item, combined] = planOneKeyEquip(*hero).pieces.front();
  // Parts are given in plenty, and the finished piece is then taken from the bag to the last one.
  // One-key equipping now has to combine it, which costs gold and brings up the question that this
  // test needs.
  for (auto& part : g_dataManager->getCombineItemAry(item)) give(part.itemId, 50);
  // The name from the structured binding is copied into the capture by hand, because not every
  // compiler lets a lambda take it directly.
  server_->perform([&, item = item] {
    server::Player& player = *server_->players().find(g_roleData->player.id);
    player.payItem(item, player.amount(ITEM_TYPE, item));
  });
  play(31);  // the next heartbeat tells it
  ASSERT_GT(planOneKeyEquip(*hero).cost, 0);
  const std::string all[] = {"ROLE_LATER_BTN",
                             "EQUIP_ITEM_CLICK_EVENT1",
                             "ROLE_UI_JINGHUA_BTN",
                             "ROLE_UPSTAR_UP_BTN",
                             "ROLE_UPSTAR_ADD_BTN",
                             "EQUIP_LIST_BTN",
                             "ROLE_TAB_2",
                             "baseUIBackBtn",
                             "ROLE_UI_TAKE_EQUIP_BTN_EVENT",
                             "btn_combine",
                             "beside"};
  struct Finger {
    int id;
    Vec2 at;
  };
  // Puts a finger down on the first thing of that name. What isn't shown gets no finger, except
  // "beside", which stands for a fixed place next to the controls.
  auto put = [&](int id, const std::string& name) -> std::optional<Finger> {
    auto found = findShown(name);
    if (found.empty() && name != "beside") return {};
    Finger finger{id, found.empty() ? Vec2{24, 150} : found[0]->worldRect().center()};
    engine_->touches().handle(id, TouchPhase::Began, finger.at);
    return finger;
  };
  auto lift = [&](const std::optional<Finger>& finger) {
    if (finger) engine_->touches().handle(finger->id, TouchPhase::Ended, finger->at);
  };
  int questions = 0, recipes = 0;
  // Eleven names held times eleven tapped, once on the hero's screen and once with the piece's
  // window open, make 242 rounds. Those whose held thing isn't shown are skipped.
  for (bool aboutEquipment : {false, true}) {
    for (auto& held : all) {
      for (auto& tapped : all) {
        SCOPED_TRACE(held + " held, " + tapped + " tapped");
        // Each round starts from a fresh screen, so that one pair of fingers can't spoil the next.
        g_systemEventManager->closeAllUI();
        g_functionType->openUIById(FunctionType::HERO_TYPE, RoleOpen{.hero = hero});
        play(0.1f);
        if (aboutEquipment) {
          step("tap EQUIP_ITEM_CLICK_EVENT" + std::to_string(slot));
          step("tap ROLE_UI_TAKE_EQUIP_BTN_EVENT");
          play(0.4f);
        }
        auto first = put(0, held);
        if (!first) continue;
        // One frame passes between the two fingers, so that the first is really held when the
        // second comes.
        frame();
        recipes += isShown("btn_combine");
        // The second finger goes down and up at the same place while the first still rests.
        // Whatever it opens must bear the first one's lifting.
        lift(put(1, tapped));
        questions += isShown("one_equip_ok");
        lift(first);
        play(0.4f);
        // A question that has opened is answered, so that the way behind it is tried as well.
        for (auto* answer : {"one_equip_ok", "btn_ok"})
          if (isShown(answer)) step(std::string("tap ") + answer);
        play(0.4f);
      }
    }
  }
  // These show that the rounds reached the question and the recipe at all; otherwise the loops
  // could pass without having tested them.
  EXPECT_GT(questions, 0);
  EXPECT_GT(recipes, 0);
}

TEST_F(HeroesTest, APieceIsCombinedFromItsPartsAndASourceLeadsToTheCampaign) {
  ClientHero& hero = openHero();
  int item = int(hero.getQualityRow().integer("item0"));
  auto parts = g_dataManager->getCombineItemAry(item);
  ASSERT_FALSE(parts.empty());
  // Exactly as many parts as one piece needs.
  for (auto& part : parts) give(part.itemId, part.num);
  g_functionType->openUIById(FunctionType::MAIL_TYPE);  // any answer brings the changes along
  play(1);
  g_systemEventManager->closeUI();
  int64_t owned = g_roleData->getItemNum(item);
  step("tap EQUIP_ITEM_CLICK_EVENT1");
  play(1);
  step("tap ROLE_UI_TAKE_EQUIP_BTN_EVENT");
  play(1);
  step("tap btn_combine");
  play(1);
  EXPECT_EQ(g_roleData->getItemNum(item), owned + 1);
  // From a part the way leads to its sources, and the first source opens the description of a
  // campaign level.
  step("tap COMBINE_PART_" + std::to_string(parts.front().itemId));
  play(1);
  step("tap ENTER_CHARATER_EVENT1");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_LEVEL_DES);
}

TEST_F(HeroesTest, SoulStonesSummonAHeroWhoThenIsInTheList) {
  login("mid");
  auto missing = missingHeroes();
  // The heroes who can be summoned come first, so the first row of the list is the one to tap.
  ASSERT_TRUE(missing.front().callable());
  int entry = int(missing.front().info.integer("entry"));
  step("tap mainBtnYinXiong");
  play(1);
  step("tap ROLE_LIST_RENDER_CLICK_NAME1");
  play(1);
  step("tap 确定");
  step("tap 640 360");  // the painting
  step("wait btn_hero_ok");
  step("tap btn_hero_ok");
  play(1);
  ASSERT_TRUE(g_roleData->getHeroByEntry(entry));
  step("tap ROLE_LIST_RENDER_CLICK_NAME1");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_ROLE);
}

TEST_F(HeroesTest, ATabShowsItsHeroesWhereTheFirstViewHasThem) {
  login("early");
  g_systemEventManager->openUI(ROLE_LIST);
  play(3);
  // The height of the first row is read again after each tab, as the list is built anew and must
  // not begin higher or lower.
  auto first = [] { return findShown("ROLE_LIST_RENDER_CLICK_NAME1")[0]->worldRect().y; };
  float before = first();
  for (const char* tab : {"法师", "全部"}) {
    step(std::string("tap ") + tab);
    play(1);
    EXPECT_FLOAT_EQ(first(), before) << tab;
  }
}

TEST_F(HeroesTest, TheArrowsLeadOnFromAHeroWhoWasSummonedFromTheLowerBlock) {
  login("early");
  g_systemEventManager->openUI(ROLE_LIST);
  play(1);
  auto missing = missingHeroes();
  // The first one whose stones don't suffice stands in the block below the player's own heroes.
  auto far = std::ranges::find_if(missing, [](auto& hero) { return !hero.callable(); });
  // Rows count from 1: first those who can be summoned, then the player's own, then the rest. With
  // two of the first kind and twenty own heroes, far has index 2 and row 2 + 20 + 1 = 23.
  int entry = int(far->info.integer("entry")), number = int(far - missing.begin() + std::ssize(g_roleData->heroes)) + 1;
  // He joins while the list is open, and the row worked out before is still used for him. The
  // arrow must then find a neighbour for him too.
  server_->perform([&] { server_->players().find(g_roleData->player.id)->give(HERO_TYPE, 1, entry); });
  play(31);  // the next heartbeat tells it
  step("drag ROLE_LIST_RENDER_CLICK_NAME3 0 300");
  play(1);
  step("tap ROLE_LIST_RENDER_CLICK_NAME" + std::to_string(number));
  step("wait ROLE_LATER_BTN");
  std::string name = far->info.text("name");
  EXPECT_TRUE(isShown(name));
  step("tap ROLE_LATER_BTN");
  play(1);
  EXPECT_FALSE(isShown(name));
}

TEST_F(HeroesTest, QuickTapsOnAnArrowLeadOnAndOn) {
  openHero();
  // Each tap comes 0.2 seconds after the last, faster than a calm player would, and each must
  // count: from index 0 four steps lead to index 4.
  for (int i = 0; i < 4; ++i) {
    step("tap ROLE_LATER_BTN");
    play(0.2f);
  }
  EXPECT_TRUE(isShown(RoleData::getHeroName(heroesInOrder()[4]->entry)));
}

TEST_F(HeroesTest, ASummonedHeroEntersOnceAlthoughTheLinkBroke) {
  login("mid");
  g_systemEventManager->openUI(ROLE_LIST);
  step("wait 可召唤");
  play(1);
  step("tap ROLE_LIST_RENDER_CLICK_NAME1");
  // The server has done its work, but the client doesn't hear of it and has to ask again. The
  // painting must still appear just once, and the window behind it must follow.
  loseAnswer([this] { step("tap 确定"); });
  step("wait btn_hero_ok");
  step("tap btn_hero_ok");
  play(2);
  EXPECT_FALSE(isShown("btn_hero_ok"));
  step("wait 恭喜获得");
}

TEST_F(HeroesTest, TheGuideFindsAnOwnHeroBelowAllWhoCanBeSummoned) {
  login("mid");
  step("guide 11300");
  step("wait GuideHand");
  step("tap GuideHand");
  step("wait 可召唤");
  play(1);
  // The hand now has to point at an own hero, below those who can be summoned. Following it to the
  // wrong row would offer a summoning instead of his screen.
  step("tap GuideHand");
  step("wait ROLE_TAB_2");  // his own screen
}

TEST_F(HeroesTest, ThePriceOfOneKeyEquipCountsEveryRecipeOnTheWay) {
  login("mid");
  ClientHero& hero = *heroesInOrder().front();
  // Only the client's copy is changed. With nothing worn and an empty bag, the plan rests on what
  // gather() puts in.
  hero.items = {};
  hero.level = 80;
  g_roleData->inventory.clear();
  int item = int(hero.getQualityRow().integer("item0"));
  int64_t cost = 0;
  // Enough of what can't be combined, for one piece.
  std::function<void(int, int64_t)> gather = [&](int wanted, int64_t amount) {
    auto parts = g_dataManager->getCombineItemAry(wanted);
    // The price is added at each stage for as many as are needed there. If a piece takes two parts
    // and each of them three of something simple, this counts the piece's recipe once and the
    // part's recipe twice.
    cost += amount * g_dataManager->getCombineItemData(wanted).integer("cost");
    for (auto& part : parts) gather(part.itemId, part.num * amount);
    // What has no parts of its own goes into the bag, in the example six of it; anything else is
    // left to be combined.
    if (!parts.empty()) return;
    proto::ServerStock stock;
    stock.set_entry(wanted);
    stock.set_amount(amount);
    g_roleData->inventory.emplace_back(stock);
  };
  gather(item, 1);
  OneKeyEquip plan = planOneKeyEquip(hero);
  // The bag holds enough for this one piece, so no other place can be filled, and the whole cost
  // is that of its recipes.
  ASSERT_EQ(plan.pieces.size(), 1u);
  EXPECT_TRUE(plan.pieces[0].combined);
  EXPECT_EQ(plan.cost, cost);
}

}  // namespace
}  // namespace zaro
