#include "base/property_vo.h"

#include <gtest/gtest.h>

namespace zaro {

enum class TestKey { hp, energy, max_energy, Count };
class TestRecord : public PropertyVO<TestKey> {};

class PropertyVOTest : public ::testing::Test {
 protected:
  void watch() {
    record->addPropertyChangeHandle(this, [this](auto changes) {
      std::string text;
      for (auto& it : changes) text += std::to_string(int(it.key)) + ":" + std::to_string(int(it.old)) + " ";
      told.push_back(text);
    });
  }
  Ref<TestRecord> record = new TestRecord;
  std::vector<std::string> told;
};

TEST_F(PropertyVOTest, TellsEachChangeOnceAndALockedBatchTogether) {
  record->setValue(TestKey::hp, 10);
  watch();
  record->setValue(TestKey::hp, 8);
  record->setValue(TestKey::hp, 8);
  EXPECT_EQ(told, (std::vector<std::string>{"0:10 "}));
  told.clear();
  record->lock();
  record->lock();
  record->setValue(TestKey::hp, 2);
  record->setValue(TestKey::hp, 3);
  record->addValue(TestKey::energy, 5);
  record->unlock();
  EXPECT_TRUE(told.empty());
  record->unlock();
  record->unlock();
  EXPECT_EQ(told, (std::vector<std::string>{"0:2 1:0 "}));
  told.clear();
  record->announce(TestKey::energy, 5);
  EXPECT_EQ(told, (std::vector<std::string>{"1:5 "}));
}

TEST_F(PropertyVOTest, WholeRecordsAreToldOfAtOnce) {
  record->setValue(TestKey::hp, 10);
  record->setValue(TestKey::energy, 6);
  auto other = record->clone();
  other->setValue(TestKey::energy, 0);
  watch();
  record->add(*other);
  EXPECT_EQ(record->getValue(TestKey::hp), 20);
  record->reduce(*other);
  record->cloneBy(*other);
  EXPECT_EQ(told, (std::vector<std::string>{"0:10 ", "0:20 ", "1:6 "}));
  record->clear();
  EXPECT_EQ(told.size(), 3u);
  record->setValue(TestKey::hp, 6);
  EXPECT_TRUE(record->hasFlag(TestKey::hp, 4) && record->hasFlag2(TestKey::hp, 1));
  EXPECT_FALSE(record->hasFlag(TestKey::hp, 1) || record->hasFlag2(TestKey::hp, 0));
}

TEST_F(PropertyVOTest, WatchersMayLeaveOrChangeTheRecordWhileTheyAreTold) {
  int second = 0;
  record->addPropertyChangeHandle(&second, [&](auto) {
    record->removePropertyChangeHandle(this);
    record->removePropertyChangeHandle(&second);
    record->setValue(TestKey::energy, 1);
  });
  watch();
  record->setValue(TestKey::hp, 1);
  EXPECT_TRUE(told.empty());
}

TEST_F(PropertyVOTest, BindingRunsAHandlerOnceForItsKeysAndEndsWithItsHolder) {
  std::string ran;
  {
    PropertyBinding<TestRecord> binding;
    binding.registPropertyChangeHandle({TestKey::energy, TestKey::max_energy},
                                       [&](bool first) { ran += first ? 'E' : 'e'; });
    binding.registPropertyChangeHandle({TestKey::hp}, [&](bool first) { ran += first ? 'H' : 'h'; });
    binding.initByData(record);
    EXPECT_EQ(ran, "EH");
    record->lock();
    record->setValue(TestKey::energy, 1);
    record->setValue(TestKey::max_energy, 2);
    record->unlock();
    EXPECT_EQ(ran, "EHe");
    binding.initByData(new TestRecord, true);
    record->setValue(TestKey::hp, 1);
    EXPECT_EQ(ran, "EHe");
    binding.initByData(record, true);
  }
  record->setValue(TestKey::hp, 2);
  EXPECT_EQ(ran, "EHe");
}

}  // namespace zaro
