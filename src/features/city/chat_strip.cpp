#include "features/city/chat_strip.h"

#include "engine/rich_text.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/chat_markup.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr size_t kMostLines = 8;
constexpr Size kList{300, 92};
constexpr Color kOwn{152, 199, 57}, kOther{0, 142, 247}, kVip{217, 217, 25}, kGuide{127, 0, 255}, kGameMaster{255, 36, 0};
enum Flags { kIsGameMaster = 256, kIsGuide = 512 };

}  // namespace

void GameMainChatPanel::ctor() {
  MMNode::ctor();
  setPosition(g_gameManager->getLeftBottomPos());
  auto open = createButton(g_load_ui + "mainSceneImg/mainSceneMsgBtn.png", "", {50, 50}, "open_chat");
  open->setOnClickHandlerWithSound([] { g_functionType->openUIById(FunctionType::CHAT_TYPE); });
  addChild(open, 1);
  auto ground = createSprite(g_load_ui + "chat_left_bottom.png", 100, 0, {0, 0});
  addChild(ground);
  list_ = make<ScrollView>(kList);
  list_->setPosition(112, 10);
  addChild(list_);
  g_socketListener->addEventListener<proto::ChatLine>(this, &GameMainChatPanel::dealWithTalkSpeakNotify);
  for (int channel : {0, 1}) {
    proto::QueryHistoryTalkReq request;
    request.set_channel(channel);
    g_socketManager->request<proto::QueryHistoryTalkRes>(
        request, this,
        [this](const proto::QueryHistoryTalkRes& reply) {
          for (auto& line : reply.speaks()) dealWithTalkSpeakNotify(line);
        },
        {}, {.noWait = true, .ownErrors = true});
  }
  showHdr(true);
}

void GameMainChatPanel::showHdr(bool show) { setVisible(show && !g_roleData->isFunctionBlack(FunctionType::CHAT_TYPE)); }

void GameMainChatPanel::dealWithTalkSpeakNotify(const proto::ChatLine& line) {
  std::string name = line.speaker();
  Color color = line.vip() > 0 ? kVip : kOther;
  if (line.speakerid() == g_roleData->player.id) {
    color = kOwn;
  } else if (line.flags() & kIsGameMaster) {
    color = kGameMaster;
    name = "GM_" + name;
  } else if (line.flags() & kIsGuide) {
    color = kGuide;
    name = getTxt("c00037") + "_" + name;
  }
  // Parts, not markup: nobody can borrow another's name or colour.
  std::vector<RichPart> parts;
  if (line.channel() == 1) parts.push_back({.text = "(" + getTxt("m00110") + ")", .color = kOwn, .size = 20});
  parts.push_back({.text = name + ": ", .color = color, .size = 20});
  parts.push_back({.text = chatText(line.words()), .size = 20});
  auto row = make<RichText>(parts, kList.width, 2.f);
  lines_.push_back(row);
  list_->inner().addChild(row);
  if (lines_.size() > kMostLines) {
    lines_.front()->removeFromParent();
    lines_.pop_front();
  }
  float height = 0;
  for (auto at = lines_.rbegin(); at != lines_.rend(); ++at) {
    (*at)->setPosition(0, height);
    height += (*at)->height() + 4;
  }
  list_->setInnerSize({kList.width, height});
  list_->scrollToPercent(100);
}

}  // namespace zaro
