/*
 * Shows the world and guild channels in one window and sends what the player types. The lines
 * themselves live in g_chatData; ChatRoom keeps only the channel on view and rebuilds or extends
 * its list when the chat events come. Typed text goes from the field through trimming, a command
 * check and refusal() to speak(), and stays in the field until clearSaid() finds it among the
 * received lines. Switching channels touches the list, the tabs and the input, so those have to be
 * built first.
 */
#include "features/chat/chat_room.h"

#include "base/chat_markup.h"
#include "engine/action.h"
#include "features/chat/chat_commands.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/chat_open.h"
#include "widgets/alert_manager.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/number_picker.h"

namespace zaro {
namespace {

constexpr Size kWindow{1090, 600}, kList{1010, 450};
constexpr float kLeft = 40;
constexpr size_t kLongest = 32;  // characters
constexpr ActionTag kRefill;

// Below which level the player doesn't want to hear anybody.
void openSettings(ChatRoom& screen) {
  // The picker starts at 1 even if no level was set before, since its range is 1 to
  // PLAY_MAX_LEVEL.
  auto box = make<MMDialog>(Size{560, 380}, getTxt("f00186"), DialogStyle{.closeOutside = false});
  box->addChild(createMMLabel(getTxt("f00229"), 24, {280, 250}, {.dimensions = {480, 0}, .hAlign = HAlign::Center}));
  int most = int(g_dataManager->getVariableInt("PLAY_MAX_LEVEL"));
  auto level = make<NumberPicker>(std::max(1, g_chatData->shieldingLevel), 1, most);
  level->setPace(0.2f, 0.2f);
  level->setPosition(280, 170);
  box->addChild(level);
  // The dialog and picker are captured as plain pointers, because a Ref to the box inside its own
  // button's handler would keep the box alive. The screen is held by reference, so the dialog must
  // not outlive it.
  auto save = [&screen, box = box.get(), level = level.get()] {
    proto::IgnoreLevelReq request;
    request.set_ignorelevel(level->value());
    // The level is stored from the reply, not from the picker, so without an answer the old level
    // stays in force. The dialog closes without waiting for it.
    g_socketManager->request<proto::IgnoreLevelRes>(request, &screen, [](const proto::IgnoreLevelRes& reply) {
      g_chatData->setShieldingLevel(reply.ignorelevel());
    });
    box->close();
  };
  addAnswers(*box, {120, 70}, {"btn_ok", getTxt("d00298"), save},
             {"btn_cancel", getTxt("f00029"), [box = box.get()] { box->close(); }});
  box->show(screen);
}

}  // namespace

void ChatRoom::ctor(const OpenArgs& data) {
  BaseUI::ctor(
      data, {.background = "", .backgroundSize = kWindow, .backButton = true, .closeButton = false, .resources = {}});
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kList, {0, 0});
  ground->setPosition(kLeft, 112);
  addChild(ground);
  list_ = make<ChatText>(Size{kList.width - 40, kList.height - 24}, ChatData::kMostLines, 12.f);
  list_->setPosition(kLeft + 20, 124);
  addChild(list_);
  auto tab = [this](const char* picture, float y, int channel) {
    auto button = createButton(g_load_ui + format("chat_switch_%s_dark.png", picture), "", {-20, y},
                               format("tab_%s", picture), "", 26, g_load_ui + format("chat_switch_%s.png", picture));
    button->setOnClickHandlerWithSound([this, channel] { switchChannel(channel); });
    addChild(button, -101);
    return button;
  };
  worldTab_ = tab("world", 440, proto::ChatLine::WORLD);
  guildTab_ = tab("guild", 290, proto::ChatLine::GUILD);
  addInput();
  addFaces();
  // The world comes first so that a refused switch to the guild still leaves a channel on view.
  // curChannel_ starts at -1, which keeps this first call from being taken for a repeat. A channel
  // of 0 in the opening data means no wish.
  switchChannel(proto::ChatLine::WORLD);
  if (int channel = data.getOr<ChatOpen>().channel) switchChannel(channel);
  addEventListener(CHAT_LINE_EVENT, this, &ChatRoom::onLine);
  addEventListener(CHAT_LINES_EVENT, this, &ChatRoom::onLines);
  addEventListener(CHAT_ALLOWANCE_EVENT, this, &ChatRoom::refreshTalkTimes);
  g_chatData->askForAllowance();
  dispatchEvent(SUVO_GAME_CLOSE_CHAT_EVENT, false);
}

void ChatRoom::close() {
  dispatchEvent(SUVO_GAME_CLOSE_CHAT_EVENT, true);
  BaseUI::close();
}

void ChatRoom::onBackHandler() {
  // Going back first puts away the panel of faces; only the next press reaches the window.
  if (faces_->isVisible()) faces_->setVisible(false);
  else BaseUI::onBackHandler();
}

// --- what is said

void ChatRoom::switchChannel(int channel) {
  // Both guild checks come before anything changes, so a player who is turned away keeps the
  // channel and the draft he had. Without a guild he is asked whether to go to the guild feature,
  // and the chat closes before that opens.
  if (channel == proto::ChatLine::GUILD) {
    if (!g_functionType->checkIsOpend(FunctionType::FRACTION_TYPE)) return;
    if (g_roleData->player.guild_id <= 0) {
      auto join = [this] {
        onCloseHandler();
        g_functionType->openUIById(FunctionType::FRACTION_TYPE);
      };
      MMAlert::show(getTxt("m00108"), {.ok = join, .isCancel = true, .target = this});
      return;
    }
  }
  if (channel == curChannel_) return;
  curChannel_ = channel;
  input_->setText("");  // it was meant for the others
  worldTab_->setTabSelectStyle(channel == proto::ChatLine::WORLD);
  guildTab_->setTabSelectStyle(channel == proto::ChatLine::GUILD);
  showLines();
  refreshTalkTimes();
}

void ChatRoom::showLines() {
  list_->clear();
  for (auto& line : g_chatData->lines(curChannel_)) showLine(line);
}

void ChatRoom::onLines() {
  // A player who is no longer in a guild is moved to the world channel; switchChannel() then fills
  // the list itself.
  if (curChannel_ == proto::ChatLine::GUILD && g_roleData->player.guild_id <= 0) switchChannel(proto::ChatLine::WORLD);
  else showLines();
  clearSaid();
}

void ChatRoom::onLine(const proto::ChatLine& line) {
  // A line of the other channel adds no row. clearSaid() reads g_chatData rather than this line,
  // so the data must hold the line before the event goes out.
  showLine(line);
  clearSaid();
}

// Empties the field when its words are the latest line: they were said, whether or not the answer came.
void ChatRoom::clearSaid() {
  // The draft goes through the same trim and chatMarkup() before it is compared, because the
  // stored words are in markup form. A draft that was changed after sending no longer matches and
  // stays.
  auto lines = g_chatData->lines(curChannel_);
  if (!lines.empty() && lines.back().speakerid() == g_roleData->player.id &&
      lines.back().words() == chatMarkup(trim(input_->text())))
    input_->setText("");
}

void ChatRoom::showLine(const proto::ChatLine& line) {
  if (line.channel() != curChannel_) return;
  list_->addRow(rowOf(line));
  // The player's own words scroll the list to its end, even if he was reading further up.
  if (line.speakerid() == g_roleData->player.id) list_->scrollToPercent(100);
}

Ref<Node> ChatRoom::rowOf(const proto::ChatLine& line) const {
  constexpr float head = 76, widest = 620, text = 26, edge = 18;
  constexpr Color vip{217, 217, 25}, other{0, 142, 247}, guide{178, 102, 255}, master{255, 36, 0};
  bool own = line.speakerid() == g_roleData->player.id;
  std::string name = line.speaker();
  const char* bubble = own ? "right" : "left";
  Color color = line.vip() > 0 ? vip : other;
  if (!own) {
    // The flags are tested in rising order of weight, and a later one overwrites name, colour and
    // bubble. A guide who is also a game master appears as "GM_" and his name; a red name drops
    // either prefix. The player's own lines skip all this, as they carry no name label.
    if (line.flags() & proto::ChatLine::GUIDE) {
      name = getTxt("c00037") + "_" + line.speaker();
      color = guide;
      bubble = "guider";
    }
    if (line.flags() & proto::ChatLine::GAME_MASTER) {
      name = "GM_" + line.speaker();
      color = master;
      bubble = "gm";
    }
    if (line.flags() & proto::ChatLine::RED_NAME) {
      name = line.speaker();
      color = master;
      bubble = "gm";
    }
  }
  auto parts = chatParts(line.words(), text, C3_WHITE2);
  // Short words keep their natural width, so the bubble fits them closely. Only words wider than
  // 620 are laid out a second time, wrapped at that width.
  auto words = make<RichText>(parts, 0.f);
  if (words->width() > widest) words = make<RichText>(parts, widest);
  // Words 26 high would need 26 + 25.2 = 51.2, so the box takes its minimum of 52. With 30 above
  // it for the name, another speaker's row is 82 high; an own row would be 60 and is raised to 76,
  // the height of the head.
  Size box{words->width() + 2 * edge, std::max(52.f, words->height() + 1.4f * edge)};
  const float above = own ? 8 : 30;
  auto row = make<Node>();
  row->setContentSize({list_->width(), std::max(head, above + box.height)});
  // Own lines take the picture from the player's record, so older ones also show his present face.
  // The level comes from the line in both cases.
  auto face = createHeadImg(
      own ? g_roleData->player.getGroupHeadUrl() : ClientPlayer::getGroupHeadUrl(line.avatar(), line.avatar_type()),
      line.level());
  face->setScale(head / face->width());
  face->setPosition(own ? row->width() - head / 2 : head / 2, row->height() - head / 2);
  row->addChild(face);
  auto ground =
      createScale9Sprite(g_load_ui + format("chat_%s_bubble.png", bubble), {20, 20, 20, 20}, box, {own ? 1.f : 0.f, 1});
  ground->setPosition(own ? row->width() - head - 12 : head + 12, row->height() - above);
  row->addChild(ground);
  words->setAnchor(0, 0.5f);
  words->setPosition(edge, box.height / 2);
  ground->addChild(words);
  if (!own)
    row->addChild(createMMLabel(name, 20, {head + 16, row->height() - 14}, {.anchor = {0, 0.5f}, .color = color}));
  return row;
}

// --- what the player says

void ChatRoom::addInput() {
  constexpr float y = 62;
  auto button = [&](const char* picture, const char* name, float x, std::function<void()> click) {
    auto made = add_btn(g_load_ui + picture + ".png", name, x, y, this);
    made->setOnClickHandlerWithSound(std::move(click));
    return made;
  };
  button("chat_setting_btn", "btn_chat_settings", kLeft + 34, [this] { openSettings(*this); });
  constexpr Size field{680, 60};
  auto frame = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {16, 16, 16, 16}, field, {0, 0.5f});
  frame->setPosition(kLeft + 82, y);
  addChild(frame);
  input_ = createMMTextField(26, getTxt("c00033"), {kLeft + 100, y}, int(kLongest), {0, 0.5f}, {field.width - 36, 48});
  input_->setName("editor_send");
  input_->onEvent([this](TextField::Event event) {
    if (event == TextField::Event::Returned) onSend();
  });
  addChild(input_);
  // faces_ is still null while this button is made. It is read only at the tap, by when addFaces()
  // has filled it.
  button("chat_expression_btn", "btn_faces", kLeft + 812, [this] { faces_->setVisible(!faces_->isVisible()); });
  send_ = button("chat_send_msg", "btn_send", kWindow.width - kLeft - 72, [this] { onSend(); });
}

void ChatRoom::addFaces() {
  constexpr float step = 78, columns = 12;
  Size size{step * columns + 24, step * 3 + 24};
  faces_ = createScale9Sprite(g_load_ui + "tip_bg.png", {30, 30, 30, 30}, size, {1, 0});
  faces_->setPosition(kWindow.width - kLeft - 20, 104);
  faces_->setTouchHandler(keepTouch);
  faces_->setVisible(false);
  addChild(faces_, 10);
  for (size_t i = 0; i < chatFaces().size(); ++i) {
    // Faces run from the top left in rows of twelve. Face 13 (i = 13) is in column 1 of row 1: x =
    // 12 + 78 * 1.5 = 129 and y = 258 - 12 - 117 = 129. The panel has room for three rows, that is
    // 36 faces.
    Vec2 place{12 + step * (float(i % size_t(columns)) + 0.5f),
               size.height - 12 - step * (float(i / size_t(columns)) + 0.5f)};
    auto face = add_btn(chatFacePicture(i), "face_" + toText(i + 1), place.x, place.y, faces_.get());
    face->setCoolTime(0);  // three hearts are three taps
    face->setOnClickHandlerWithSound([this, i] {
      // A face is written as its name in brackets at the end of the draft, and the brackets count
      // towards the limit. One that doesn't fit is refused whole, so no half name is left in the
      // field.
      std::string words = input_->text() + "[" + chatFaces()[i] + "]";
      if (characterCount(words) > kLongest) g_alertManager->popupMsg(getTxt("m00107"), C3_YELLOW);
      else input_->setText(words);
    });
  }
}

// How many lines are left, and when there will be more. Then the server is asked again.
void ChatRoom::refreshTalkTimes() {
  auto now = g_timeManager->getDate();
  // Refills come at 5, 12 and 18 o'clock. From 18:00 until 4:59 the next is at 5, which may be
  // tomorrow.
  int refill = now.hour < 5 || now.hour >= 18 ? 5 : now.hour < 12 ? 12 : 18;
  std::string more = getTxt("m00106", format("%d:00", refill));
  bool counted = curChannel_ == proto::ChatLine::WORLD && g_chatData->talkTimes != -1;
  input_->setPlaceholder(counted ? getTxt("m00105", g_chatData->talkTimes, more) : getTxt("c00033"));
  // At 19:30 this gives (5 - 19 + 24) % 24 = 10 hours, less 30 minutes: 570 minutes. The refill
  // hour is never the present one, so the result is at least 1. The seconds of the clock are left
  // out and five are added, so the question always falls just after the refill.
  int minutes = (refill - now.hour + 24) % 24 * 60 - now.min;
  // This runs at each switch and each answer, so the old timer has to go or several would ask at
  // once.
  stopActionByTag(kRefill);
  performWithDelay([] { g_chatData->askForAllowance(); }, float(minutes * 60 + 5))->setTag(kRefill);
}

const char* ChatRoom::refusal(const std::string& words) const {
  // Returns the key of the message to show, or null if the words may go. The first reason wins,
  // and the words must already be trimmed, or blanks alone would not count as empty.
  if (curChannel_ == proto::ChatLine::GUILD && g_roleData->player.guild_id <= 0) return "m00109";
  if (characterCount(words) > kLongest) return "m00107";
  if (words.empty()) return "m00101";
  return g_chatData->refusal(curChannel_);
}

void ChatRoom::onSend() {
  faces_->setVisible(false);
  std::string words = trim(input_->text());
  // Commands come before the checks, so neither the length nor the allowance stops them.
  if (runChatCommand(words)) return input_->setText("");
  if (const char* why = refusal(words)) {
    g_alertManager->popupMsg(getTxt(why), C3_YELLOW);
    return;
  }
  if (int unlock = FunctionIds::getOpenLevel(FunctionIds::CHAT_TYPE); g_roleData->player.level < unlock) {
    g_alertManager->popupMsg({getTxt("m00104", unlock), getTxt("c00036")}, C3_YELLOW);
    return;
  }
  // The field isn't emptied here: words that fail to arrive can be sent again. What hold() returns
  // lives in the callback and lasts as long as it does.
  g_chatData->speak(words, curChannel_, [off = send_->hold()](bool) {});
}

}  // namespace zaro
