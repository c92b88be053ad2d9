/*
 * Tests how short change records from the server alter the client's player, heroes, angels, bag
 * and tasks, and what is announced afterwards. A record names its kind, the entry it refers to,
 * the fields by bits and their new values in the order of those bits. Tests build one with
 * change(), hand it to receiveChange() and compare both the model and the events caught by Heard.
 * The last test does the same for an answer that updates stored data.
 */
#include "fixture.h"
#include "proto/change.pb.h"
#include "proto/purchases.pb.h"
#include "support/tell.h"

namespace zaro {
namespace {

// Bit n of byte b stands for field 8 * b + n + 1, counted from one. Bytes are added singly,
// because a zero is a valid byte and would end a literal string.
proto::ChangeNotification change(int ident, int refer, std::initializer_list<int> flags,
                                 std::initializer_list<double> data) {
  proto::ChangeNotification record;
  record.set_ident(ident);
  record.set_refer(refer);
  for (int byte : flags) record.mutable_flags()->push_back(char(byte));
  for (double value : data) record.add_data(value);
  return record;
}

class ChangeTest : public ModelTest {
 protected:
  // Changes need something to apply to, so each test starts with the fixture's record loaded.
  ChangeTest() { role_->updateData(record()); }
};

TEST_F(ChangeTest, PlayerFieldsAreSetAndAnnouncedTogether) {
  Heard heard(INFO_CHANGE_NTF_PLAYER);
  // 0x09 has bits 0 and 3 set, so the first value goes to vip and the second to xp. Both arrive in
  // one event.
  role_->receiveChange(change(1, 0, {0x09, 0, 0, 0}, {3, 12}));
  EXPECT_EQ(role_->player.vip, 3);
  EXPECT_EQ(role_->player.xp, 12);
  ASSERT_EQ(heard.all.size(), 1u);
  EXPECT_EQ(heard.all[0].values.size(), 2u);
}

// A record that names more fields than it brings values for must not be applied in part.
TEST_F(ChangeTest, DamagedRecordsChangeNothing) {
  Heard player(INFO_CHANGE_NTF_PLAYER);
  Heard hero(INFO_CHANGE_NTF_HERO);
  // Two fields with one value, the same for a hero, a rune with two values instead of three, and
  // progress without a value. Each is one expected error, and no event may be sent.
  role_->receiveChange(change(1, 0, {0x09}, {3}));
  role_->receiveChange(change(2, 1, {0x06}, {20}));
  role_->receiveChange(change(12, 1, {}, {0, 1}));
  role_->receiveChange(change(6, 7, {2}, {}));
  expectedErrors = 4;
  EXPECT_EQ(role_->player.vip, 0);
  EXPECT_EQ(role_->getHeroByEntry(1)->quality, 10);
  EXPECT_TRUE(role_->events.empty());
  EXPECT_TRUE(player.all.empty() && hero.all.empty());
}

// A field that the dictionary names and the player lacks would be lost without a word.
TEST_F(ChangeTest, ThePlayerKnowsEveryFieldThatIsTold) {
  for (auto field : PLAYER_FIELD_DIC) EXPECT_TRUE(ClientPlayer::numbers().contains(field)) << field;
}

TEST_F(ChangeTest, GrownAttributesOfAHeroAreTold) {
  Heard heard(INFO_CHANGE_NTF_HERO);
  // power and defence: fields 22 and 23; hp_recovery, field 41, lies in the sixth byte
  role_->receiveChange(change(2, 1, {0, 0, 0x60, 0, 0, 0x01}, {220, 40, 7.5}));
  ClientHero* hero = role_->getHeroByEntry(1);
  EXPECT_EQ(hero->unit.get("power"), 220);
  EXPECT_EQ(hero->unit.get("defence"), 40);
  EXPECT_EQ(hero->unit.get("hp_recovery"), 7.5);
  ASSERT_EQ(heard.all.size(), 1u);
  // Only the first two are announced as grown. The hero had a power of 100 and a defence of 32,
  // hence 120 and 8.
  EXPECT_EQ(heard.all[0].grown, (std::vector<std::string>{"+120", "+8"}));  // the test has no texts
  role_->receiveChange(change(2, 99, {1}, {1}));
  EXPECT_EQ(heard.all.size(), 2u);  // told even for a hero that isn't owned
}

TEST_F(ChangeTest, EquipmentSkillsAndRunes) {
  // 0x40 is bit 6, field 7. 0x98 is bits 3, 4 and 7 of the second byte, fields 12, 13 and 16.
  role_->receiveChange(change(2, 1, {0x40, 0x98}, {201, 206, 11, 14}));  // item0, item5, spell0, spell3
  ClientHero* hero = role_->getHeroByEntry(1);
  EXPECT_EQ(hero->items, (std::array{201, 0, 0, 0, 0, 206}));
  EXPECT_EQ(hero->spells, (std::array{11, 0, 0, 14}));
  // Rune records carry no flags: the values are place 2, level 5 and a third number.
  role_->receiveChange(change(12, 1, {}, {2, 5, 300}));
  EXPECT_EQ(hero->runes.at(2).level, 5);
  // Kind 9 changes the base values alone, so the hero's own max_hp stays 0.
  role_->receiveChange(change(9, 1, {1}, {999}));
  EXPECT_EQ(hero->base_unit.get("max_hp"), 999);
  EXPECT_EQ(hero->unit.get("max_hp"), 0);
}

TEST_F(ChangeTest, BagStacksChangeVanishAndAppear) {
  // There must be a stack of 1002 first, for an amount of 0 to remove.
  role_->updateItemNum(1002, 3);
  Heard heard(INFO_CHANGE_NTF_ITEM);
  // The values are pairs of item and amount. The last item has no amount and is left out, of the
  // bag as well as of the event.
  role_->receiveChange(change(4, 0, {}, {1001, 5, 1002, 0, 1003}));
  EXPECT_EQ(role_->getItemNum(1001), 5);
  EXPECT_EQ(role_->getItemDataById(1002), nullptr);
  EXPECT_EQ(heard.all[0].entries, (std::vector{1001, 1002}));
  EXPECT_EQ(heard.all[0].amounts, (std::vector<int64_t>{5, 0}));
}

TEST_F(ChangeTest, TasksProgressAndGetDone) {
  Heard heard(INFO_TASK_CHANGE);
  role_->receiveChange(change(6, 7, {2}, {4}));
  // 6 sets two bits but brings one value: progress takes it, and done is told by the bit alone.
  role_->receiveChange(change(6, 8, {6}, {9}));  // progress and done in one record
  ASSERT_EQ(role_->events.size(), 2u);
  EXPECT_EQ(role_->events[0].entry, 8);  // what can be handed in comes first
  EXPECT_EQ(role_->events[0].done, 1);
  EXPECT_EQ(role_->events[0].cur_progress, 9);
  EXPECT_EQ(role_->events[1].cur_progress, 4);
  EXPECT_TRUE(heard.all[0].newTask && !heard.all[0].addNew);
  EXPECT_TRUE(heard.all[1].newTask && heard.all[1].addNew);
}

TEST_F(ChangeTest, AngelRecordsTouchOwnedAngelsOnly) {
  auto owner = record();
  auto* angel = owner.add_angels();
  angel->set_angel_entry(9001);
  angel->set_star(2);
  angel->set_level(3);
  role_->updateData(owner);
  Heard heard(INFO_CHANGE_NTF_ANGEL);
  role_->receiveChange(change(3, 9001, {0x82, 0x10}, {30, 4001, 5001}));  // level, aura3, spell1
  // This angel exists but isn't owned. The event is sent, yet the change must not make the angel
  // count as called.
  role_->receiveChange(change(3, 9011, {2}, {30}));
  role_->receiveChange(change(3, 1, {2}, {30}));  // no such angel: not even told
  auto& own = *role_->getAngelByEntry(9001)->serverInfo;
  EXPECT_EQ(own.level(), 30);
  EXPECT_EQ(own.auras(3), 4001);
  EXPECT_EQ(own.spells(1), 5001);
  EXPECT_FALSE(role_->getAngelByEntry(9011)->called());
  EXPECT_EQ(heard.all.size(), 2u);
}

TEST_F(ChangeTest, MailAndWhatScreensReadThemselves) {
  role_->receiveChange(change(7, 0, {0}, {}));
  // A record without the bit set leaves the mark for new mail off.
  EXPECT_EQ(role_->mail_new, 0);
  role_->receiveChange(change(7, 0, {1}, {}));
  EXPECT_EQ(role_->mail_new, 1);
  Heard points(MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT), rank(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT);
  Heard drops(DOUBLE_ACTIVITY_CHANGE_EVENT), war(GUILD_WAR_EVENT_NTF), war2(GUILD_SPARDA_EVENT_NTF);
  // These kinds change no field checked here. Each of the five events is heard once, and the
  // unknown kind 99 causes none.
  for (int ident : {5, 8, 10, 11, 13, 14, 15, 99}) role_->receiveChange(change(ident, 0, {1}, {1}));
  for (auto* heard : {&points, &rank, &drops, &war, &war2}) EXPECT_EQ(heard->all.size(), 1u);
}

TEST_F(ChangeTest, ANewHeroComesFirstAndIsLackingNoMore) {
  // The list of heroes still lacking loses the one that arrives.
  EXPECT_EQ(role_->otherHeroes.size(), 2u);
  proto::ServerHero hero;
  hero.set_entry(2);
  role_->getHero(hero);
  EXPECT_EQ(role_->heroes[0]->entry, 2);
  EXPECT_EQ(role_->otherHeroes.size(), 1u);
}

// A refused purchase has an empty answer.
TEST_F(ChangeTest, ARefusalLeavesTheNumbersThatAnAnswerTells) {
  constexpr Event<> told{"SALE_TOLD_IN_A_TEST"};
  Told<proto::QueryBuyGoldReq, proto::QueryBuyGoldRes> sale(told);
  // Names the fields that are copied from the answer to a purchase into the stored answer to the
  // query.
  sale.changedBy<proto::BuyGoldRes>({"used", "max"});
  proto::QueryBuyGoldRes known;
  known.set_used(2);
  known.set_max(10);
  tell(sale, known);
  auto answer = [&](const proto::BuyGoldRes& reply, int status) {
    dispatcher_.onNetMessage(messageId(reply.GetDescriptor()), reply, status, true);
  };
  // The empty answer has zeros in both fields. Copying them despite the status would leave 0 of 0
  // instead of 2 of 10.
  answer({}, 5);
  EXPECT_EQ(sale->used(), 2);
  EXPECT_EQ(sale->max(), 10);
  proto::BuyGoldRes bought;
  bought.set_used(3);
  bought.set_max(10);
  answer(bought, 0);
  EXPECT_EQ(sale->used(), 3);
}

}  // namespace
}  // namespace zaro
