#include "shell/guide/guide.h"

#include "engine/find.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "shell/guide/story_manager.h"
#include "support/game_test.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

class GuideTest : public GameTest, public EventTarget {
 protected:
  GuideTest() {
    login("mid");
    qx_eventManager->addEventListener<GuideClick>(NewGuide_Click_Event, this, [this](const GuideClick& click) {
      clicked_.push_back(click.id);
      if (opens_) addTarget(std::exchange(opens_, 0), {800, 300});
    });
  }
  // A button somewhere on the display that a step points at.
  void addTarget(int step, Vec2 at) {
    auto node = make<MMNode>();
    node->setPosition(at);
    g_LayerManager->uiLayer->addChild(node);
    g_guide->setCheckPoint(step, node.get(), "test");
  }
  void resumeAfter(int step) {
    g_roleData->player.guide_id = step;
    g_guide->check(0);
    play(1);
  }
  static bool shows(const std::string& text) { return !findShown(text).empty(); }

  std::vector<int> clicked_;
  int opens_ = 0;
};

TEST_F(GuideTest, OnlyATapOnTheTargetGoesOnToTheNextStep) {
  addTarget(10050, {500, 400});
  resumeAfter(10041);
  EXPECT_TRUE(shows("酒馆里藏着不少英雄"));
  step("tap 100 100");
  EXPECT_TRUE(clicked_.empty());
  opens_ = 10060;  // the tap opens a screen with the next target
  step("tap 500 400");
  EXPECT_EQ(clicked_, std::vector{10050});
  play(1);
  EXPECT_TRUE(shows("欢迎光临"));
  MMAlert::show("等一下");
  play(0.5f);
  step("tap btn_ok");  // a box over the guide is answered first
  EXPECT_TRUE(shows("欢迎光临"));
  g_guide->reset();
  play(1);
  EXPECT_FALSE(shows("欢迎光临"));
}

TEST_F(GuideTest, AStepWaitsForTheScreenThatHasItsTarget) {
  resumeAfter(10050);
  EXPECT_FALSE(shows("欢迎光临"));
  addTarget(10060, {500, 400});
  g_guide->check(10060);
  play(1);
  EXPECT_TRUE(shows("欢迎光临"));
  g_guide->check(10072);  // another way than the player is on
  play(1);
  EXPECT_TRUE(shows("欢迎光临"));
}

TEST_F(GuideTest, DialoguesPlayRowByRowAndATapHurriesThem) {
  float saved = 0;
  int done = 0;
  qx_eventManager->addEventListener<float>(talk_jump, this, [&](const float& seconds) { saved += seconds; });
  g_storyManager->show({{.talk = "第一句话", .time = 1, .last = 1}, {.talk = "第二句话", .time = 1, .last = 1}},
                       [&] { ++done; });
  play(0.9f);
  EXPECT_TRUE(shows("第"));
  EXPECT_FALSE(shows("第一句话"));
  step("tap 600 400");
  EXPECT_TRUE(shows("第一句话"));
  EXPECT_NEAR(saved, 0.4f, 0.15f);
  play(2.2f);
  EXPECT_TRUE(shows("第二句话"));
  EXPECT_EQ(done, 0);
  play(1.5f);
  EXPECT_EQ(done, 1);
  EXPECT_FALSE(shows("第二句话"));
}

TEST_F(GuideTest, ADialogueWaitsForTheBoxThatCoversIt) {
  bool done = false;
  g_storyManager->show({{.talk = "一", .time = 0.1f, .last = 0.1f}}, [&] { done = true; });
  qx_eventManager->dispatchEvent(Alert_Box_Show);
  play(2);
  EXPECT_FALSE(done);
  qx_eventManager->dispatchEvent(Alert_Box_Close);
  play(2);
  EXPECT_TRUE(done);
}

TEST_F(GuideTest, ADialogueThatBeginsWithTheEndOfAnotherIsEndedAsWell) {
  std::string ended;
  g_storyManager->show({{.talk = "一"}}, [&] {
    ended += "a";
    g_storyManager->show({{.talk = "二"}}, [&] { ended += "b"; });
  });
  g_storyManager->show({{.talk = "三", .time = 0.1f, .last = 0.1f}}, [&] { ended += "c"; });
  EXPECT_EQ(ended, "ab");
  play(2);
  EXPECT_EQ(ended, "abc");
  EXPECT_TRUE(findShown("StoryPanel").empty());
}

}  // namespace
}  // namespace zaro
