/*
 * Holds the small dialogs behind the settings and the name button. InputPanel lays out a question,
 * a text field and two answers; ChangeNamePanel and ExchangePanel add their own texts and decide
 * in onSure() what is checked and sent. The sound and reminder dialogs are rows of switches made
 * by addSwitch(), where a tap takes effect at once, with nothing to confirm or undo.
 */
#include "features/playerinfo/setting_panels.h"

#include "engine/engine.h"
#include "engine/platform.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "proto/asset_type.h"
#include "proto/profile.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "tables/names.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kBox{600, 400};

// Two pictures, and what a tap does: it tells the new state.
void addSwitch(Node& panel, const std::string& name, Vec2 at, bool on, std::function<void(bool)> changed) {
  auto button =
      add_btn(g_load_ui + (on ? "group_info_set_switch1.png" : "group_info_set_switch2.png"), name, at.x, at.y, &panel);
  // Shared because the handler is not mutable and could not change a bool it held by value; copies
  // of the handler also see one and the same state.
  auto state = std::make_shared<bool>(on);
  // Holds a bare pointer: the button owns this handler, and a Ref in it would make the button keep
  // itself alive.
  button->setOnClickHandlerWithSound([button = button.get(), state, changed = std::move(changed)] {
    *state = !*state;
    // The state is flipped before this, so picture and callback both get the new one.
    button->setNormalPicture(g_load_ui + (*state ? "group_info_set_switch1.png" : "group_info_set_switch2.png"));
    changed(*state);
  });
}

}  // namespace

// --- name and gift code

void InputPanel::ctor(const Texts& texts, int maxLength) {
  MMDialog::ctor(kBox, texts.title);
  constexpr float middle = kBox.width / 2, fieldWidth = 420;
  auto girl = add_img(g_load_ui + "group_small_girl.png", "", -40, 188, this);
  // Below the dialog's other parts, as the picture starts left of the edge and would otherwise
  // cover them.
  girl->setZOrder(-1);
  add_txt(24, texts.question, middle, 282, this);
  auto box = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {fieldWidth, 58});
  box->setPosition(middle, 226);
  addChild(box);
  inputTfd_ = createMMTextField(24, texts.placeholder, {middle - fieldWidth / 2 + 16, 226}, maxLength, {0, 0.5f},
                                {fieldWidth - 32, 54});
  inputTfd_->setName("input");
  inputTfd_->label().setColor(C3_YELLOW_2);
  addChild(inputTfd_);
  // The button is kept because the panels pass it to spend() with their request.
  okBtn_ = addAnswers(*this, {120, 76}, {"btn_ok", getTxt("d00140"), [this] { onSure(); }},
                      {"btn_cancel", getTxt("d00139"), [this] { close(); }});
}

void ChangeNamePanel::ctor() {
  InputPanel::ctor({getTxt("d00130"), getTxt("d00134"), getTxt("d00135")}, 12);
  // The price can change while the panel is open, for change_nickname decides whether the new name
  // costs anything.
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &ChangeNamePanel::onPlayerChange);
  showPrice();
}

// Rebuilds the line from scratch: a text saying so while change_nickname is false, otherwise the
// cost with its icon. The old node goes first, or both would lie on top of each other.
void ChangeNamePanel::showPrice() {
  constexpr float middle = kBox.width / 2, y = 158;
  if (price_) price_->removeFromParent();
  price_ = make<Node>();
  addChild(price_);
  if (!g_roleData->player.change_nickname) {
    add_txt(24, getTxt("d00132"), middle, y, price_.get(), {.color = C3_GREEN});
    return;
  }
  add_txt(24, getTxt("d00131"), middle + 20, y, price_.get(), {.anchor = {1, 0.5f}});
  auto price = make<ResIconNum>(COST_CASH_TYPE, g_dataManager->getVariableInt("CHANGE_NAME_COST"));
  price->markIfMissing();
  // Lowered by half its height to sit on the text's middle line: a height of 40 puts it at 158 -
  // 20 = 138.
  price->setPosition(middle + 30, y - price->height() / 2);
  price_->addChild(price);
}

// The checks run from cheap to final, and each one that fails leaves the panel open with the text
// still in it. Only a name that passes them all is sent, and the panel closes when the reply has
// come.
void ChangeNamePanel::onSure() {
  // Trimmed first, so a name of nothing but blanks counts as empty and outer blanks do not use up
  // the length.
  std::string name = trim(inputTfd_->text());
  if (name.empty()) return g_alertManager->floatMsg(getTxt("d00133"), C3_VIP_YELLOW_LIGHT);
  // Measured with characterCount rather than size(), which would count bytes; a name exactly at
  // the limit passes.
  if (int64_t(characterCount(name)) > g_dataManager->getVariableInt("PLAYER_NAME_LENGTH")) {
    g_alertManager->popupMsg(getTxt("c00062"));
    return;
  }
  // Stands before the letter check, so the present name closes the panel without a request even if
  // that check would refuse it.
  if (name == g_roleData->player.nickname) return close();  // after a lost answer, too
  if (!isReadableName(name)) {
    g_alertManager->popupMsg(getTxt("playerinfo_name_letters"));
    return;
  }
  proto::RenameReq request;
  request.set_nickname(name);
  spend<proto::RenameRes>(*okBtn_, request, this, [this](const proto::RenameRes&) {
    g_alertManager->floatMsg(getTxt("d00151"), C3_VIP_YELLOW_LIGHT);
    close();
  });
}

void ExchangePanel::ctor() {
  InputPanel::ctor({getTxt("d00136"), getTxt("d00137"), getTxt("d00137")}, 30);
  // The field works without the paste button, so on Android, or with the setting off, the panel is
  // complete at this point.
  if (!g_config.SYSTEM_IS_PASTE || engine().platform().os == Os::Android) return;
  add_btn(g_load_ui + "btn/btn_red_mini.png", "btn_paste", 452, 158, this, getTxt("playerinfo_paste"), 20)
      ->setOnClickHandlerWithSound([this] { inputTfd_->setText(engine().platform().clipboard()); });
}

void ExchangePanel::onSure() {
  if (inputTfd_->text().empty()) return g_alertManager->floatMsg(getTxt("d00133"), C3_VIP_YELLOW_LIGHT);
  proto::ExchangePackageReq request;
  request.set_code(inputTfd_->text());
  // The reply shows the rewards but does not close the panel, so another code can be entered right
  // away.
  spend<proto::ExchangePackageRes>(*okBtn_, request, this,
                                   [](const proto::ExchangePackageRes& reply) { showRewards(reply.prizes()); });
}

// --- sounds and reminders

void AudioSettingPanel::ctor() {
  MMDialog::ctor(kBox, getTxt("b00032"));
  // One row for both kinds of sound; the member pointer tells which MediaPlayer switch the tap
  // calls. Picture and text are captured so that the handler can change them along with the sound.
  auto row = [this](float y, const char* label, const char* name, const char* picture, bool on,
                    void (MediaPlayer::*change)(bool)) {
    // Keeps `picture` as a bare pointer inside a handler that outlives this call, which holds
    // because both rows pass string literals.
    auto icon = [picture](bool on) { return g_load_ui + "group_info_" + picture + (on ? "_open" : "_close") + ".png"; };
    auto image = add_img(icon(on), "", 130, y, this);
    add_txt(26, getTxt(label), 200, y, this, {.anchor = {0, 0.5f}});
    auto state = add_txt(24, getTxt(on ? "d00282" : "d00281"), 500, y, this, {.color = C3_WHITE2});
    addSwitch(*this, name, {410, y}, on, [image, icon, state, change](bool on) {
      (g_mediaManager->*change)(on);
      image->setPicture(icon(on));
      state->setText(getTxt(on ? "d00282" : "d00281"));
    });
  };
  row(258, "d00279", "SWITCH_EFFECT", "effect", g_mediaManager->isOnAllEffect(), &MediaPlayer::switchEffect);
  row(166, "d00280", "SWITCH_MUS", "mus", g_mediaManager->isOnBackMus(), &MediaPlayer::switchBgMus);
  add_btn(g_load_ui + "btn/btn_green.png", "btn_ok", kBox.width / 2, 64, this, getTxt("d00140"))
      ->setOnClickHandlerWithSound([this] { close(); });
}

void SystemSetPanel::ctor() {
  MMDialog::ctor(kBox, getTxt("d00152"));
  // One row for each entry of kReminders, 66 apart from the top: the third lies at y = 276 - 132 =
  // 144.
  for (size_t i = 0; i < MyGroupInfoData::kReminders.size(); ++i) {
    auto& reminder = MyGroupInfoData::kReminders[i];
    float y = 276 - 66 * float(i);
    add_txt(24, getTxt(reminder.name), 70, y, this, {.anchor = {0, 0.5f}, .maxWidth = 320});
    // The key is both the end of the switch's name and what the flag is read and stored under, so
    // a changed key loses touch with the stored flag.
    addSwitch(*this, std::string("SETTING_BTN_CLICK") + reminder.key, {470, y},
              g_groupInfo->getGroupInfoRemindFlag(reminder.key), [key = reminder.key](bool on) {
                g_groupInfo->setGroupInfoRemindFlag(key, on);
                g_groupInfo->resetNotification();
              });
  }
}

}  // namespace zaro
