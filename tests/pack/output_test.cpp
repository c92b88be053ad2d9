// The resource folder after packs that failed, broke off or met each other.
#include "pack/output.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <stdexcept>

#include "programs/scratch_folder.h"

namespace zaro::pack {
namespace fs = std::filesystem;

// Gives each test a resource folder and a cache of its own in a scratch folder, so that neither
// the user's cache nor another test's files play a part.
class OutputTest : public testing::Test {
 protected:
  // Has to be set before a test makes its first Output. The members below are ready by now, for
  // they are initialised before this body runs.
  OutputTest() { setenv("XDG_CACHE_HOME", (folder_ + "/cache").c_str(), 1); }
  ~OutputTest() override { unsetenv("XDG_CACHE_HOME"); }
  // Files with their content; one that begins with "bad" can't be made.
  void pack(const std::map<std::string, std::string>& files) {
    Output output(res_);
    for (auto& file : files) {
      // The content goes in twice: as the second argument, and in the function that makes the
      // file. A file with other content thus also differs in that argument.
      output.add(file.first, file.second, [content = file.second] {
        if (content.starts_with("bad")) throw std::runtime_error(content);
        return content;
      });
    }
    output.finish();
  }
  // Gives the message of the exception, or an empty string if the pack succeeded.
  std::string failureOf(const std::map<std::string, std::string>& files) {
    try {
      pack(files);
    } catch (const std::exception& error) {
      return error.what();
    }
    return "";
  }

  ScratchFolder scratch_{"output-test"};
  // The & belongs to folder_ alone; res_ is a string of its own. Both are built from scratch_,
  // which must stay declared before them.
  const std::string &folder_ = scratch_.path, res_ = folder_ + "/res";
};

TEST_F(OutputTest, AFailedPackChangesNothing) {
  pack({{"a", "1"}, {"old", "1"}});
  // Both failures are told, one in each line. The good "a" isn't put in place either, and "old"
  // stays although the new list lacks it.
  EXPECT_EQ(failureOf({{"a", "2"}, {"b", "bad"}, {"c", "bad too"}}), "b: bad\nc: bad too");
  EXPECT_EQ(readFile(res_ + "/a"), "1");
  EXPECT_TRUE(fs::exists(res_ + "/old"));
}

TEST_F(OutputTest, APackFinishesWhatAnotherBegan) {
  pack({{"a", "1"}, {"b", "1"}, {"old", "1"}});
  fs::remove(res_ + "/b");
  // A folder with something in it can't be replaced by a file, so the next pack breaks off while
  // it puts its files in place.
  fs::create_directories(res_ + "/b/in-the-way");
  EXPECT_ANY_THROW(pack({{"a", "2"}, {"b", "2"}}));
  fs::remove_all(res_ + "/b");
  pack({{"a", "1"}, {"b", "2"}});
  // "12" is the 1 of a and the 2 of b: the last list counts, whatever the broken pack had already
  // changed.
  EXPECT_EQ(readFile(res_ + "/a") + readFile(res_ + "/b"), "12");
  EXPECT_FALSE(fs::exists(res_ + "/old"));
}

TEST_F(OutputTest, AFullDiskIsToldOnceAndLeavesNothingHalf) {
  std::map<std::string, std::string> files;
  // Each file is longer than the 4000 bytes allowed below, and its number at the end makes it
  // differ from the others.
  for (int i = 0; i < 100; ++i) files[std::to_string(i)] = std::string(5000, 'x') + std::to_string(i);
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  rlimit small{4000, before.rlim_max};
  // Going over the size limit raises this signal, which ends the process by default. Ignored, it
  // lets the write fail with "File too large" instead.
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  std::string told = failureOf(files);
  // The limit holds for the whole process, so it is lifted before anything else is written. That
  // works because only the soft limit was lowered.
  setrlimit(RLIMIT_FSIZE, &before);
  std::string cache = folder_ + "/cache/zaro/packed";
  // What stands before the first colon isn't compared. The rest must be this one message, not a
  // hundred of them.
  EXPECT_EQ(told.substr(told.find(':')), ": can't write into " + cache + ": File too large");
  EXPECT_TRUE(fs::is_empty(cache));
  pack(files);
  EXPECT_EQ(readFile(res_ + "/7"), files["7"]);
}

TEST_F(OutputTest, ASecondPackWaitsAndFindsEverythingDone) {
  std::future<void> second;
  Output output(res_);
  output.add("a", "1", [&] {
    // The second pack starts while the first is at work on "a". It must still be waiting after 100
    // ms; waiting for its end here would block both.
    second = std::async(std::launch::async, [&] { pack({{"a", "1"}}); });
    EXPECT_EQ(second.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    return "1";
  });
  output.finish();
  // Passes on an exception of the second pack, which would otherwise go unnoticed.
  second.get();
  EXPECT_EQ(readFile(res_ + "/a"), "1");
}

TEST_F(OutputTest, WhatAnotherCheckoutIsAboutToUseStays) {
  pack({{"a", "1"}});
  // Now only the cache holds "a", and below it is made eight days old.
  fs::remove_all(res_);
  for (auto& kept : fs::directory_iterator(folder_ + "/cache/zaro/packed"))
    fs::last_write_time(kept, fs::file_time_type::clock::now() - std::chrono::days(8));
  Output other(folder_ + "/other");
  other.add("a", "1", [] { return "1"; });
  other.add("b", "2", [&] {
    // A whole pack of another folder runs between the moment "a" was added here and the moment it
    // is put in place. Its tidying up must not take the old "a" away.
    pack({{"c", "3"}});
    return "2";
  });
  other.finish();
  EXPECT_EQ(readFile(folder_ + "/other/a"), "1");
}

TEST_F(OutputTest, WhatOtherCheckoutsShareCantBeWrittenTo) {
  pack({{"a", "1"}});
  EXPECT_EQ(fs::status(res_ + "/a").permissions() & fs::perms::owner_write, fs::perms::none);
}

}  // namespace zaro::pack
