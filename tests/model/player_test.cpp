// What the model answers from the login's record.
#include "fixture.h"
#include "model/attr_manager.h"
#include "proto/player.pb.h"
#include "proto/record.pb.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

// Feeds the role a login record, a server message or plain field values, then checks its answers.
// Many of the expected numbers follow from the rows in ModelTest, so the two have to change
// together.
class PlayerTest : public ModelTest {};

TEST_F(PlayerTest, ASilentLoginKeepsWhatScreensHoldAnotherAccountGetsNothing) {
  auto first = record();
  first.mutable_player()->set_angel_money(500);
  first.mutable_hero_double_switch()->set_e_time(99);
  auto* angel = first.add_angels();
  angel->set_angel_entry(9001);
  angel->set_star(1);
  role_->updateData(first);
  ClientHero* hero = role_->getHeroByEntry(1);
  ClientAngel* held = role_->getAngelByEntry(9001);
  role_->btnDataManager.updateBtnDataHdr(RedPointOf::GuildApplications, 1);

  auto again = record();
  again.mutable_heroes(0)->set_level(9);
  // With true the role refreshes its objects in place, since screens hold pointers to them. The
  // angel is missing from this record, so it is no longer called, yet its object remains.
  role_->updateData(again, true);
  EXPECT_EQ(role_->getHeroByEntry(1), hero);
  EXPECT_EQ(hero->level, 9);
  EXPECT_EQ(role_->getAngelByEntry(9001), held);
  EXPECT_FALSE(held->called());
  EXPECT_TRUE(role_->record().has_hero_double_switch() && role_->btnDataManager.isShowGuildRedPoint());

  role_->updateData(record());
  EXPECT_FALSE(role_->record().has_hero_double_switch() || role_->btnDataManager.isShowGuildRedPoint());
  EXPECT_EQ(role_->player.angel_money, 0);
}

TEST_F(PlayerTest, TheBagIsSortedByClassQualityAndEntry) {
  auto player = record();
  for (int item : {301, 201, 999, 204, 203, 202}) addItem(player, item, 1);
  role_->updateData(player);
  std::vector<int> order;
  for (auto& stock : role_->inventory) order.push_back(stock.entry);
  // Class goes up, quality and entry go down: 203 and 202 have quality 3 and 2, then 204 precedes
  // 201. 301 is of class 6, and 999 has no row.
  EXPECT_EQ(order, (std::vector{203, 202, 204, 201, 301, 999}));
}

TEST_F(PlayerTest, EquipmentIsWornHeldOrCombined) {
  auto player = record();
  for (auto [item, amount] : {std::pair{201, 1}, {202, 1}, {301, 2}}) addItem(player, item, amount);
  player.mutable_heroes(0)->add_items(0);
  for (int i = 1; i < 6; ++i) player.mutable_heroes(0)->add_items(i == 5 ? 206 : 0);
  role_->updateData(player);
  ClientHero* hero = role_->getHeroByEntry(1);
  // Slots 1 to 6 stand for items 201 to 206. Hero level 5 is too low for the 20 of 202, and 203
  // can be made from the two 301.
  EquipState expected[] = {EquipState::InBag, EquipState::InBagEarly, EquipState::Combinable,
                           EquipState::None,  // its recipe needs itself
                           EquipState::None,  EquipState::Worn};
  for (int slot = 1; slot <= 6; ++slot) EXPECT_EQ(hero->checkEquipItemState(slot), expected[slot - 1]) << slot;
  EXPECT_TRUE(hero->checkIsHadTake());
  // Both copies are taken before a check uses up parts, so each starts with enough for one 203.
  // The role's own stock must stay.
  BagCopy direct(role_->inventory), bag = direct;
  EXPECT_TRUE(direct.checkCombine_Direct(203));
  EXPECT_FALSE(direct.checkCombine_Direct(203));
  EXPECT_TRUE(bag.checkCombine(203));
  EXPECT_FALSE(bag.checkCombine(203));  // the parts are gone from the copy
  EXPECT_EQ(role_->getItemNum(301), 2);
}

TEST_F(PlayerTest, SoulStonesForSummoningAndForTheNextStar) {
  auto player = record();
  addItem(player, 501, 19);
  role_->updateData(player);
  // Hero 1 has one star, and its row for star 2 asks for 20, so 19 in the bag are one short. Item
  // 777 belongs to no hero.
  EXPECT_EQ(role_->getHeroNeedSoulNumHdr(501), 20);
  EXPECT_EQ(role_->getHeroNeedSoulNumHdr(502), 30);  // not owned, starts with two stars
  EXPECT_EQ(role_->getHeroNeedSoulNumHdr(777), 0);
  EXPECT_FALSE(role_->getHeroByEntry(1)->checkIsCouldUpStar());
  role_->updateItemNum(501, 20);
  EXPECT_TRUE(role_->getHeroByEntry(1)->checkIsCouldUpStar());
  role_->player.level = 21;
  role_->getHeroByEntry(1)->level = 1;
  EXPECT_FALSE(role_->getHeroByEntry(1)->checkIsHadTake());
}

TEST_F(PlayerTest, TimedTasksAreDoneAcrossMidnight) {
  proto::TaskRecord task;
  task.set_entry(kEveningMeal);
  // Done from 17:30 until just before 2:00, so the end is smaller than the start. The cases stand
  // on both sides of each edge; 17:30 is 63000 seconds.
  for (auto [hour, minute, done] : {std::tuple{17, 29, 0}, {17, 30, 1}, {23, 59, 1}, {1, 59, 1}, {2, 0, 0}}) {
    time_->setTime(hour * 3600 + minute * 60, 0);
    EXPECT_EQ(ClientEvent(task).done, done) << hour << ":" << minute;
  }
}

TEST_F(PlayerTest, SevenDays) {
  struct Case {
    int64_t bits;
    int today, first;
    bool award;
  };
  // The low byte has a bit for each day logged in, the next one a bit for each award taken.
  // 0b1'0000'0111 is three days with one award taken, so 2 is next; with three taken it is 4,
  // which can't be had yet.
  for (auto& c : {Case{0, 1, 0, false}, Case{0b1, 1, 1, true}, Case{0b1'0000'0111, 3, 2, true},
                  Case{0b111'0000'0111, 3, 4, false}, Case{0b111'1111'0111'1111, 7, 5, false}}) {
    role_->player.login_award = c.bits;
    EXPECT_EQ(role_->getToday(), c.today) << c.bits;
    EXPECT_EQ(role_->getFirstGettable(), c.first) << c.bits;
    EXPECT_EQ(role_->hasSevenAward(), c.award) << c.bits;
  }
  EXPECT_FALSE(role_->isShowSeven());
}

TEST_F(PlayerTest, MoonCardDaysAndGoldTrialAwards) {
  for (auto [left, days] : {std::pair{0, 0}, {1, 1}, {86400, 1}, {86400 + 61, 2}, {30 * 86400 + 5, 30}}) {
    role_->player.vvip1 = time_->getTime() + left;
    EXPECT_EQ(role_->getMoonCardLeftDay(), days);
  }
  // Damage 600 reaches the prizes for 100 and 500. Bit 0 marks the lower as taken, which leaves
  // one, at index 1. The table's rows are unsorted, so this also needs them put in order.
  role_->goldTryAward.damage = 600;
  role_->goldTryAward.flags = 1;
  auto award = role_->getCanGetGoldTryAward();
  EXPECT_EQ(award.count, 1);
  EXPECT_EQ(award.first, 1);
}

TEST_F(PlayerTest, AttributesAsPlayersReadThem) {
  // Exact halves go up: 0.25 to 0.3, 12.5 to 13 and 1234.5 to 1235, where printf would by default
  // pick the even neighbour. Zero and negative values give no text.
  for (auto [key, value, text] : {std::tuple{"crit_base", 0.25, "0.3"},
                                  {"spell_damage_add_scale", 0.125, "13%"},
                                  {"max_hp", 0., ""},
                                  {"max_hp", 1234.5, "1235"},
                                  {"hit_rate", 5., ""},
                                  {"power", -3., ""}})
    EXPECT_EQ(g_attrManager->getAttrValue(key, value), text) << key;
}

TEST_F(PlayerTest, ActivityButtonsComeAndGo) {
  Heard heard(SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT);
  auto tell = [&](std::initializer_list<std::pair<int, int>> buttons) {
    proto::ActivityButtonsNtf message;
    for (auto [entry, status] : buttons) {
      auto* button = message.add_activitys();
      button->set_entry(entry);
      button->set_show_status(status);
    }
    dispatcher_.onNetMessage("5_2046", message, 0);
  };
  tell({});
  EXPECT_TRUE(heard.all.empty());
  tell({{10100, 1}, {10101, 1}, {10102, 0}});
  tell({{10100, 1}, {10101, 0}});
  EXPECT_EQ(role_->activity_function, (std::vector{10100}));
  // The empty list raised no event, and the last one reports just the change of 10101. ASSERT
  // keeps the lines below from indexing past the end.
  ASSERT_EQ(heard.all.size(), 2u);
  ASSERT_EQ(heard.all[1].size(), 1u);
  EXPECT_EQ(heard.all[1][0].funId, 10101);
  EXPECT_FALSE(heard.all[1][0].shown);
}

TEST_F(PlayerTest, TheGalleryShowsSummonableAngelsThenTheOwned) {
  auto player = record();
  for (int entry : {9001, 9031}) {  // 9031 isn't offered by the game
    auto* angel = player.add_angels();
    angel->set_angel_entry(entry);
    angel->set_star(2);
  }
  addItem(player, 603, 10);
  role_->updateData(player);
  auto& angels = role_->angelManager;
  // 9021 leads as its ten 603 are in the bag, 9001 is owned, and 9011 lacks its 602. 9031 is left
  // out, although the record has it.
  EXPECT_EQ(angels.godMap, (std::vector{9021, 9001, 9011}));
  EXPECT_TRUE(angels.showRedDot());
  EXPECT_EQ(angels.getCalledAngelNum(), 1);
  EXPECT_EQ(angels.getAngelByID(9001)->quality, 3);  // of its star
  EXPECT_EQ(angels.getNextCalledAngelInfoByEntry(9001)->angel_entry, 9001);
  EXPECT_FALSE(angels.getAngelNew(9001));
  angels.setAngelNew(9001, true);
  EXPECT_TRUE(angels.getAngelNew(9001));
}

TEST_F(PlayerTest, LineUpsAreKeptForEachUse) {
  role_->updateData(record());
  EXPECT_EQ(readLayInfo_line("STORE_TYPE_LEVEL").heroes[0], 0);
  // Six places, 0 for an empty one, kept under the name of the use: saving for levels leaves the
  // arena without an angel.
  saveLayInfo("STORE_TYPE_LEVEL", {9001, {1, 0, 0, 0, 2, 0}});
  EXPECT_EQ(readLayInfo_line("STORE_TYPE_LEVEL").heroes, (std::array{1, 0, 0, 0, 2, 0}));
  EXPECT_EQ(readLayInfoFromFront("STORE_TYPE_LEVEL").angel, 9001);
  EXPECT_EQ(readLayInfoFromFront("STORE_TYPE_ARENA").angel, 0);
}

TEST_F(PlayerTest, ALineUpOnScreen) {
  LineData line("STORE_TYPE_LEVEL");
  auto own = make<LineUnit>(), hired = make<LineUnit>();
  // With the same entry twice, the lookup by entry prefers the hired unit. Places count from 1, so
  // isHeroUp answers 0 for a unit that isn't lined up.
  own->entry = hired->entry = 5;
  hired->hire = true;
  line.hired = hired;
  line.initLeftData({own}, {});
  EXPECT_EQ(line.getHeroByEntry(5), hired.get());
  line.lineupHero(2, own);
  line.swapRightPoses(2, 6);
  EXPECT_EQ(line.isHeroUp(own.get()), 6);
  EXPECT_EQ(line.isHeroUp(hired.get()), 0);
  EXPECT_FALSE(line.rightHeroes[2]);
}

TEST_F(PlayerTest, ADraggedIconGoesToTheFirstPlaceOfItsKindOrSlidesBack) {
  std::vector<int> taken;
  std::vector<Ref<Node>> places;
  for (int i = 0; i < 3; ++i) {
    auto place = make<Node>();
    place->setContentSize({100, 100});
    place->setAnchor(0.5f, 0.5f);
    // Places 1 and 2 cover each other and share a kind, so the one added first must win. They
    // reach from 150 to 250, and the edge still counts.
    place->setPosition(i == 0 ? Vec2{500, 500} : Vec2{200, 200});
    top().addChild(place);
    drag_.addReceiveDrag(place.get(), i == 0 ? "other" : "slot",
                         [&taken, i](Node*, const DragManager::Load&) { taken.push_back(i); });
    places.push_back(place);
  }
  auto icon = make<Node>();
  drag_.startDrag(icon, {}, "slot", {10, 10});
  EXPECT_TRUE(drag_.endDrag({250, 250}));  // the very corner
  EXPECT_EQ(taken, (std::vector{1}));
  EXPECT_EQ(icon->parent(), nullptr);
  drag_.startDrag(icon, {}, "slot", {10, 10});
  // Place 0 is hit but of another kind. The drag lasts until the icon has slid back, which 0.3
  // seconds cover.
  EXPECT_FALSE(drag_.endDrag({500, 500}));
  EXPECT_TRUE(drag_.isDragging());
  play(0.3f);
  EXPECT_FALSE(drag_.isDragging());
}

}  // namespace
}  // namespace zaro
