// The resource folder after packs that failed or broke off.
#include "pack/output.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "programs/scratch_folder.h"

namespace zaro::pack {
namespace fs = std::filesystem;

class OutputTest : public testing::Test {
 protected:
  OutputTest() { setenv("XDG_CACHE_HOME", (folder_ + "/cache").c_str(), 1); }
  ~OutputTest() override { unsetenv("XDG_CACHE_HOME"); }
  // Files with their content; one that is to be "bad" can't be made.
  void pack(const std::map<std::string, std::string>& files) {
    Output output(res_);
    for (auto& file : files)
      output.add(file.first, file.second, [content = file.second] {
        if (content == "bad") throw std::runtime_error(content);
        return content;
      });
    output.finish();
  }

  ScratchFolder scratch_{"output-test"};
  const std::string &folder_ = scratch_.path, res_ = folder_ + "/res";
};

TEST_F(OutputTest, AFailedPackChangesNothing) {
  pack({{"a", "1"}, {"old", "1"}});
  EXPECT_THROW(pack({{"a", "2"}, {"b", "bad"}}), std::runtime_error);
  EXPECT_EQ(readFile(res_ + "/a"), "1");
  EXPECT_TRUE(fs::exists(res_ + "/old"));
}

TEST_F(OutputTest, APackFinishesWhatAnotherBegan) {
  pack({{"a", "1"}, {"b", "1"}, {"old", "1"}});
  fs::remove(res_ + "/b");
  fs::create_directories(res_ + "/b/in-the-way");
  EXPECT_ANY_THROW(pack({{"a", "2"}, {"b", "2"}}));
  fs::remove_all(res_ + "/b");
  pack({{"a", "1"}, {"b", "2"}});
  EXPECT_EQ(readFile(res_ + "/a") + readFile(res_ + "/b"), "12");
  EXPECT_FALSE(fs::exists(res_ + "/old"));
}

TEST_F(OutputTest, WhatOtherCheckoutsShareCantBeWrittenTo) {
  pack({{"a", "1"}});
  EXPECT_EQ(fs::status(res_ + "/a").permissions() & fs::perms::owner_write, fs::perms::none);
}

}  // namespace zaro::pack
