// What texts of the tables promise is what other rows give.
#include <gmock/gmock.h>

#include "base/text.h"
#include "sim/rule_names.h"
#include "tables/sql_manager.h"
#include "tables/vip.h"

namespace zaro::pack {
namespace {

class Promises : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(tables_.openDB("res/data/split")) << "run build/zaro-pack"; }
  // Reads the whole table anew at each call.
  RowList table(const char* name) const {
    RowList rows;
    tables_.getTable(name, rows);
    return rows;
  }
  // Gives the first row with this value in the column, or an empty Row if there is none.
  Row row(const char* name, const char* column, const std::string& value) const {
    for (auto& row : table(name))
      if (row.text(column) == value) return row;
    return {};
  }
  // In vip_info a row is a right and a column is a level. The parameter hides the method of the
  // same name, hence this->.
  int64_t vip(int row, int level) const {
    return this->row("vip_info", "entry", toText(row)).integer(vipColumn(level));
  }

  SqlManager tables_;
};

TEST_F(Promises, EveryVipLevelBringsWhatItSaysAndSaysWhatItBrings) {
  // These rights are told by fixed words, without a number, at the level where their value grows.
  const std::pair<int, const char*> rights[] = {
      {VipRow::Sweeps, "开放关卡扫荡"},           {VipRow::ManyGoldPurchases, "开放批量点金"},
      {VipRow::ManySweeps, "开放十次扫荡"},       {VipRow::RuneDiamonds, "开放符文钻石强化"},
      {VipRow::TavernCard, "可预览酒馆尊享召唤"}, {VipRow::TavernDraw, "开放酒馆尊享召唤"}};
  for (int level = 0; level <= kTopVip; ++level) {
    // How often gold and energy can be bought is told at each level, 0 included, even if it is the
    // same as before.
    std::vector<std::string> brings{format("每日可点金%d次", int(vip(VipRow::GoldPurchases, level))),
                                    format("每日可购买体力%d次", int(vip(VipRow::EnergyPurchases, level)))};
    // Level 0 has no level before it to compare with, so it is left out.
    for (auto& [right, words] : rights)
      if (level > 0 && vip(right, level) > vip(right, level - 1)) brings.push_back(words);
    // The text names the new total and not the gain: from 2 mines to 3 it says 3.
    if (level > 0 && vip(VipRow::IslandMines, level) > vip(VipRow::IslandMines, level - 1))
      brings.push_back(format("群岛矿位增加至%d个", int(vip(VipRow::IslandMines, level))));
    if (row("variables", "key", "VIP_REQUEST_OF_DELUXE_BANQUET").integer("value") == level)
      brings.push_back("开放豪华盛宴");
    if (row("store_info", "entry", "2").integer("vip_buy_level") == level) brings.push_back("可召唤神秘商人进城");
    for (auto& slot : table("train_info")) {
      // A place with vip_need 0 is open to everybody and so is no gift of level 0.
      if (level > 0 && slot.integer("vip_need") == level)
        brings.push_back(slot.text("level_need") + "级起可开放第" + slot.text("entry") + "个训练位");
    }
    Row texts = row("vip_info", "entry", toText(VipRow::Description));
    // The order of the pieces is free, but each must have its match. A promise without a right
    // fails as much as a right without its promise.
    EXPECT_THAT(split(texts.text(vipColumn(level)), "|"), testing::UnorderedElementsAreArray(brings))
        << "VIP " << level;
  }
}

// Who shares in his caller's attack must strike by the same one, power or magic: the other is 0.
TEST_F(Promises, WhoeverIsCalledCanStrike) {
  // Leads from a spell to the entry of whoever it calls, taken from arg12. If a spell has several
  // such effects, the last one counts.
  std::map<std::string, std::string> called;  // by spell
  for (auto& effect : table("spell_initiative_effect")) {
    if (int64_t type = effect.integer("effect_type"); type == EFFECT_SUMMON_ALIKE || type == EFFECT_FORM_ALIKE)
      called[effect.text("spell")] = toText(effect.integer("arg12"));
  }
  // Filled before the callers are looked at, since the one who is called may stand further down in
  // the table.
  std::map<std::string, int64_t> attacks;
  for (auto& npc : table("npc_info")) attacks[npc.text("entry")] = npc.integer("attack_type");
  int found = 0;
  for (auto& npc : table("npc_info")) {
    for (const char* skill : {"skill1", "skill2", "skill3"}) {
      // ++found comes last, so it counts only skills that do call somebody, and being at least 1
      // it never makes the condition false.
      if (auto it = called.find(npc.text(skill)); it != called.end() && ++found)
        EXPECT_EQ(npc.integer("attack_type"), attacks[it->second]) << npc.text("name");
    }
  }
  // Without this the test would also pass if no caller were found at all.
  EXPECT_GT(found, 0);
}

TEST_F(Promises, NoTaskComesBeforeTheFeatureThatItNeeds) {
  for (auto& task : table("event_info")) {
    // where holds the entry of the feature in functions. Both may open at the same level.
    EXPECT_GE(task.integer("unlock_level"), row("functions", "entry", task.text("where")).integer("unlock_level"))
        << task.text("name");
  }
}

// Sweeps pay heroes with scrolls, and the training ground's first lesson fills two places.
TEST_F(Promises, WhoSweepsCanSoonTrainHisHeroes) {
  int64_t sweeping = row("functions", "entry", "10440").integer("unlock_level");
  int64_t training = row("functions", "entry", "10040").integer("unlock_level");
  // Training may open one level after sweeping at the latest: with sweeping at 10, training at 11
  // still passes.
  EXPECT_LE(training, sweeping + 1);
  // Both places must open exactly with the training ground, neither later nor earlier.
  for (const char* place : {"1", "2"}) EXPECT_EQ(row("train_info", "entry", place).integer("level_need"), training);
}

}  // namespace
}  // namespace zaro::pack
