/*
 * Checks the chat from the field where words are typed to the lines that come back, and the
 * developers' commands that are typed into the same field. Lines enter either through the screen,
 * through a push to each session or straight into the server's history, and are then looked for on
 * screen or in the client's chat data. Commands work through global switches that outlive a test,
 * so the tests that turn CONFIG_DEVELOP on turn it off again before they end.
 */
#include "base/chat_markup.h"
#include "battle/scene/developer_switches.h"
#include "battle/view/battle_role.h"
#include "engine/files.h"
#include "engine/find.h"
#include "features/chat/chat_commands.h"
#include "model/chat_data.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/chat_state.pb.h"
#include "proto/record.pb.h"
#include "server/game_server.h"
#include "services/config.h"
#include "services/kinds.h"
#include "shell/function_type.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class ChatTest : public GameTest {
 protected:
  // Lets a stranger speak: the line is pushed from the server to each session, so it takes the
  // same way over the network as a real one. By default he has level 50, no flags and talks to the
  // world.
  void say(const std::string& words, int level = 50, int flags = 0, int channel = proto::ChatLine::WORLD) {
    proto::ChatLine line;
    line.set_channel(channel);
    line.set_speakerid(4711);
    line.set_speaker("路过的人");
    line.set_level(level);
    line.set_flags(flags);
    line.set_avatar(1);
    line.set_avatar_type(proto::AVATAR_BASE);
    line.set_words(chatMarkup(words));
    server_->perform([&] { server_->eachSession([&](server::Session& session) { session.push(line); }); });
    play(0.5f);
  }
};

TEST_F(ChatTest, ALineGoesOutWithAFaceAndComesBack) {
  login("max");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::CHAT_TYPE));
  play(1);
  step("type editor_send 你好'");
  step("tap btn_faces");
  for (int i = 0; i < 3; ++i) {
    step("tap face_1");
    play(0.1f);
  }
  // Each tapped face is added to the field as a word in brackets.
  step("wait [微笑][微笑][微笑]");
  step("back");  // the faces go first
  step("gone face_1");
  step("tap btn_send");
  step("wait 你好'");
  EXPECT_EQ(g_chatData->lines(proto::ChatLine::WORLD).back().speakerid(), g_roleData->player.id);
  play(1);
  // One second after the first line is too soon for the world. The refused words stay in that
  // field, which is why the guild's field is checked for them next.
  step("type editor_send 再说一句");
  step("tap btn_send");
  step("wait 说话太快啦，歇一歇吧");
  step("tap tab_guild");  // has no pause, and doesn't take over what was typed for the world
  EXPECT_FALSE(isShown("再说一句"));
  step("type editor_send 再说一句");
  step("tap btn_send");
  step("wait 再说一句");
  step("tap tab_world");
  step("type editor_send 又一句");
  // Ten seconds are enough for the world's pause to be over.
  play(10);
  step("tap btn_send");
  play(1);
  // Sixteen lines are expected, or kMostLines if the list is limited to fewer.
  EXPECT_EQ(g_chatData->lines(proto::ChatLine::WORLD).size(), ChatData::kMostLines > 16 ? 16u : ChatData::kMostLines);
}

TEST_F(ChatTest, WhatWasSaidLeavesTheFieldAlthoughTheAnswerIsLost) {
  login("mid");
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  step("type editor_send 听得到吗");
  loseAnswer([this] { step("tap btn_send"); });
  // Exactly one: the words stand among the lines, and a second match would mean that they were
  // still in the field too.
  EXPECT_EQ(findShown("听得到吗").size(), 1u);
}

TEST_F(ChatTest, DevelopersCommandsAreWordsForEverybodyElse) {
  login("max");
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  // The developer goes first. In the second round HP_SHOW is still true from the first, so what
  // tells the two apart is whether the words appear as a line.
  for (bool develop : {true, false}) {
    g_config.CONFIG_DEVELOP = develop;
    step("type editor_send ^zq*");
    step("tap btn_send");
    play(1);
    EXPECT_TRUE(HP_SHOW);
    EXPECT_EQ(isShown("^zq*"), !develop);
  }
  HP_SHOW = false;
}

TEST_F(ChatTest, DevelopersSwitchTheLogOfFightsAndTheSides) {
  login("mid");
  g_config.CONFIG_DEVELOP = true;
  // The rows build on each other, as the switches keep their values from row to row; their order
  // matters. The first word after the command sets the file and the second the display, so 1 turns
  // one on and 0 or x turns it off.
  struct {
    const char* words;
    bool file, show, reverse;
  } cases[] = {{"^mossy_dews* 1", true, false, false},
               {"^mossy_dews*  1", true, true, false},  // the empty word leaves the file as it is
               {"^lumaPorkish*", true, true, true},
               {"^mossy_dews* 0 x", false, false, true},
               {"^mossy_dews* 1 0", true, false, true}};
  for (auto& c : cases) {
    EXPECT_TRUE(runChatCommand(c.words)) << c.words;
    EXPECT_EQ(battleLogFile, c.file) << c.words;
    EXPECT_EQ(battleLogShow, c.show) << c.words;
    EXPECT_EQ(SIDE_REVERSE, c.reverse) << c.words;
  }
  // The table has left the log file and the reversed sides switched on, and this fight relies on
  // both.
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::MAIN_LINE_COPY;
  fight->levelEntry = 10000;
  fight->played = true;
  fight->attacker = {{.info = g_roleData->heroes.front(), .pos = 2}};
  g_systemEventManager->openFight(fight);  // the stage's monsters attack him
  play(20);
  auto record = engine_->files().read(engine_->files().writableFolder() + "fightResult_0.txt");
  // A file that wasn't written reads as empty text and fails here.
  EXPECT_NE(record.value_or("").find("\n10000|"), std::string::npos);  // ends with what was fought
  battleLogFile = SIDE_REVERSE = g_config.CONFIG_DEVELOP = false;
}

TEST_F(ChatTest, DevelopersFightWithoutTheServer) {
  login("mid");
  int64_t gold = g_roleData->player.gold, energy = g_roleData->player.energy;
  g_config.CONFIG_DEVELOP = true;
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  step("type editor_send ^mudbrawls* 10000 洛安,2;薇拉,1");
  step("tap btn_send");
  // Switched off as soon as the command is given: the fight has to run to its end without it.
  g_config.CONFIG_DEVELOP = false;
  step("wait stopBtn 30");
  step("wait returnBtn 120");
  play(5);
  step("tap returnBtn");
  step("wait mainBtnGongHui");
  // A fight that the server knows nothing of may neither cost energy nor bring gold.
  EXPECT_EQ(g_roleData->player.gold, gold);
  EXPECT_EQ(g_roleData->player.energy, energy);
}

TEST_F(ChatTest, DialoguesMayBreakEachOtherOff) {
  login("max");
  g_config.CONFIG_DEVELOP = true;
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  step("type editor_send ^blimp*");
  step("tap btn_send");
  step("wait 今天");
  g_config.CONFIG_DEVELOP = false;
  // Long enough for the dialogues to run out; none of them may leave its panel behind.
  play(25);
  EXPECT_FALSE(isShown("StoryPanel"));
}

TEST_F(ChatTest, WhatWasSaidWhileTheLinkWasBrokenIsHeardLater) {
  login("mid");
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  size_t known = g_chatData->lines(proto::ChatLine::WORLD).size();
  step("server stop");
  play(1);
  // With the server stopped, nothing is pushed. The line is only in the history, and the client
  // has to fetch it after connecting again.
  auto& said = *(*server_->players().world().state<proto::TalkHistory>().mutable_said())[0].mutable_speaks();
  proto::ChatLine line = g_chatData->lines(proto::ChatLine::WORLD).back();
  line.set_words(chatMarkup("你们刚才听见了吗"));
  *said.Add() = line;
  step("server start");
  step("wait 你们刚才听见了吗 30");
  // One more than before: lines it already knew must not be added twice.
  EXPECT_EQ(g_chatData->lines(proto::ChatLine::WORLD).size(), known + 1);
}

TEST_F(ChatTest, WhoHasSaidAllHeMayTalksOnWhenThereIsMore) {
  login("mid");
  auto& talk = server_->players().find(g_roleData->player.id)->state<proto::TalkState>();
  // Fifty lines are used up, while the next one is allowed from now on, so the refusal comes from
  // the number and not from the pause. Both are set before the chat opens and reads them.
  talk.set_lines(50);
  talk.set_next(server_->now());
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  EXPECT_STREQ(g_chatData->refusal(proto::ChatLine::WORLD), "m00102");
  step("clock 12:01");
  // A null refusal means that the player may speak.
  EXPECT_EQ(g_chatData->refusal(proto::ChatLine::WORLD), nullptr);
}

TEST_F(ChatTest, WhatAGuildSaysStaysThere) {
  login("mid");
  // Moves the player to the given guild in the server's record only, then asks for the guild's
  // history and tells whether the secret line is in it. The time played before the return lets the
  // answer arrive, as it writes to a local variable.
  auto said = [&](int64_t guild) {
    proto::QueryHistoryTalkReq request;
    request.set_channel(proto::ChatLine::GUILD);
    server_->perform([&] { server_->players().find(g_roleData->player.id)->info().set_guild_id(guild); });
    bool heard = false;
    g_socketManager->request<proto::QueryHistoryTalkRes>(
        request, g_chatData, [&](const proto::QueryHistoryTalkRes& reply) {
          heard = std::ranges::any_of(
              reply.speaks(), [](auto& line) { return line.words().find("只有我们知道") != std::string::npos; });
        });
    play(1);
    return heard;
  };
  int64_t own = g_roleData->player.guild_id;
  g_chatData->speak("只有我们知道", proto::ChatLine::GUILD, [](bool) {});
  play(1);
  EXPECT_TRUE(said(own));
  EXPECT_FALSE(said(own + 1));
}

TEST_F(ChatTest, BeginnersCanBeHiddenFromTheWorldOnly) {
  login("max");
  g_functionType->openUIById(FunctionType::CHAT_TYPE);
  play(1);
  step("tap btn_chat_settings");
  step("press btn_plus 3");
  step("tap btn_ok");
  play(1);
  // The speakers below have level 5, so the limit must lie above that for the test to mean
  // anything.
  ASSERT_GT(g_chatData->shieldingLevel, 5);
  say("我是新手", 5);
  EXPECT_FALSE(isShown("我是新手"));
  say("我是老手", 80, proto::ChatLine::GAME_MASTER);
  step("wait GM_路过的人");
  // The same low level as the hidden line, but in the guild, where the limit must not apply.
  say("公会的新手", 5, 0, proto::ChatLine::GUILD);
  step("tap tab_guild");
  step("wait 公会的新手");
}

}  // namespace
}  // namespace zaro
