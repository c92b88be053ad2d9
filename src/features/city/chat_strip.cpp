/*
 * Shows chat lines as small text on the main screen, with a button that opens the full chat. The
 * panel first fills its list from g_chatData, then adds a row for each new line and starts over
 * when the whole set changes. Both ways go through the same method, so old and new lines look
 * alike.
 */
#include "features/city/chat_strip.h"

#include "model/chat_data.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/chat_open.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr Size kList{300, 81};  // three lines
constexpr Color kOwn{152, 199, 57}, kOther{0, 142, 247}, kVip{217, 217, 25};
constexpr Color kGuide{127, 0, 255}, kGameMaster{255, 36, 0};

}  // namespace

void GameMainChatPanel::ctor() {
  MMNode::ctor();
  setPosition(g_gameManager->getLeftBottomPos());
  auto open = createButton(g_load_ui + "mainSceneImg/mainSceneMsgBtn.png", "", {50, 50}, "open_chat");
  open->setOnClickHandlerWithSound([] {
    // The channel is chosen at the tap, so the same button opens the guild's chat in the guild
    // scene and the world's elsewhere.
    int channel = isGuildScene() ? proto::ChatLine::GUILD : proto::ChatLine::WORLD;
    g_functionType->openUIByIdNotCheck(FunctionType::CHAT_TYPE, ChatOpen{.channel = channel});
  });
  addChild(open, 1);
  auto ground = createSprite(g_load_ui + "chat_left_bottom.png", 100, 0, {0, 0});
  addChild(ground);
  list_ = make<ChatText>(kList, 8, 4.f, true);
  list_->setPosition(112, 10);
  addChild(list_);
  showAll();
  addEventListener(CHAT_LINE_EVENT, this, &GameMainChatPanel::dealWithTalkSpeakNotify);
  addEventListener(CHAT_LINES_EVENT, this, &GameMainChatPanel::showAll);
  showHdr(true);
}

void GameMainChatPanel::showAll() {
  // Without clearing first, the lines already shown would appear twice.
  list_->clear();
  for (auto& line : g_chatData->lines()) dealWithTalkSpeakNotify(line);
}

void GameMainChatPanel::showHdr(bool show) {
  setVisible(show && !g_roleData->isFunctionBlack(FunctionType::CHAT_TYPE));
}

void GameMainChatPanel::dealWithTalkSpeakNotify(const proto::ChatLine& line) {
  std::string name = line.speaker();
  Color color = line.vip() > 0 ? kVip : kOther;
  // The first match decides: the player's own colour beats VIP, and a game master who is also a
  // guide shows as "GM_" only.
  if (line.speakerid() == g_roleData->player.id) {
    color = kOwn;
  } else if (line.flags() & proto::ChatLine::GAME_MASTER) {
    color = kGameMaster;
    name = "GM_" + name;
  } else if (line.flags() & proto::ChatLine::GUIDE) {
    color = kGuide;
    name = getTxt("c00037") + "_" + name;
  }
  // Parts, not markup: nobody can borrow another's name or colour.
  std::vector<RichPart> parts;
  if (line.channel() == proto::ChatLine::GUILD)
    parts.push_back({.text = "(" + getTxt("m00110") + ")", .color = kOwn, .size = 20});
  parts.push_back({.text = name + ": ", .color = color, .size = 20});
  for (auto& part : chatParts(line.words(), 20)) parts.push_back(part);
  list_->addRow(make<RichText>(parts, kList.width, 2.f));
}

}  // namespace zaro
